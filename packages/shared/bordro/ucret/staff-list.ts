// Reads a staff list from a spreadsheet. Its own sums tell what its columns hold. A cell that can't be read leaves its
// row out, as does whatever hides somebody's gross pay of the month; neither ever becomes an amount.

import type { StaffRow } from '../../contracts/bordro/inputs.ts';
import { daysInMonth } from '../../dates/months.ts';
import { cellText, type SheetData } from '../../sheets/sheet.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { hasOwnSums } from './liste/columns/own-sums.ts';
import { notesOf } from './liste/notes/all.ts';
import { withOpenDegree } from './liste/notes/of-bases.ts';
import { readFrom } from './liste/notes/of-columns.ts';
import type { Told } from './liste/notes/told.ts';
import { type PaidBeforeOf, partTimeDays } from './liste/person/paid-before.ts';
import { readPartMonths } from './liste/person/part-month.ts';
import { type BestReading, bestReading } from './liste/reading/best-reading.ts';
import { findList, staffRows } from './liste/reading/found-list.ts';
import { leastPayOf, type PayrollMonth, type PayrollsOf } from './liste/reading/month.ts';
import { type People, sumsOf } from './liste/reading/people.ts';
import { type Reading, readingsOf } from './liste/reading/readings.ts';
import { rowNames } from './liste/sheet/workplaces.ts';

/** What changes somebody's premiums or taxes from month to month alike. */
export type StaffTrait =
  'sgdp' | 'disabilityDegree' | 'exemptWork' | 'applyMinimumWageExemption' | 'treasuryDiscount';

interface StaffList {
  rows: StaffRow[];
  skippedRows: number;
  /** Which columns its amounts were taken from. */
  readFrom: string;
  warnings: string[];
  /** What its sheet is called and what stands above its headings: whose list it is. */
  titles: string[];
  /** What it leaves open of its people. */
  untold: StaffTrait[];
  /** Who is disabled in a degree that it doesn't tell. */
  openDegrees: string[];
  /** Its cumulative bases hold the month's own, which was reckoned from what somebody is paid. */
  reckonsBases: boolean;
}

/**
 * None when no sheet has a column of gross wages. `period` is the payroll's month, "2026-01", and `disabilityMinor` what
 * is deducted in it for each degree of disability. What `payrollsOf` makes of the rows is held against the list itself.
 */
export function readStaffList(
  given: readonly SheetData[],
  period: string,
  disabilityMinor: readonly number[] = [],
  payrollsOf: PayrollsOf = () => [],
  companyType: CompanyType | null = null,
  paidBefore: PaidBeforeOf = () => undefined,
): StaffList | null {
  const found = findList(given, period);
  if (!found) return null;
  const [length, least] = [daysInMonth(period), leastPayOf(payrollsOf)];
  const month = { period, length, payrollsOf, least, disabilityMinor, companyType, paidBefore };
  const list = staffRows(found, month);
  const best = bestReading(list.rows, readingsOf(found, list, month), rowNames(found.lists, found.sheet));
  if (!best) return null;
  const { people, partTimers } = withFormerDays(best.people, month);
  const { rows, notes: ownSums } = inPartMonths(people, best.reading);
  const { layout, earnings, base } = best.reading;
  const { taken } = people;
  const told: Told = {
    ...best,
    ...layout,
    found,
    list,
    month,
    people,
    partTimers,
    taken,
    earnings,
    base,
    ownSums,
  };
  const above = found.sheet.rows.slice(0, layout.headerRow).flat().map(cellText);
  return {
    rows,
    skippedRows: people.skipped.length,
    readFrom: readFrom(rows, told),
    warnings: notesOf(told),
    titles: [found.sheet.name, ...above].filter(Boolean),
    untold: untoldIn(best, rows),
    openDegrees: withOpenDegree(taken, layout),
    reckonsBases: best.reading.holdsMonth || typeof base?.less === 'function',
  };
}

/** Whoever works part time has the days of his last payroll, where the list counts none. */
function withFormerDays(people: People, { least, paidBefore }: PayrollMonth) {
  const partTimers = new Map(
    people.rows.flatMap((row) => {
      const days = partTimeDays(row, paidBefore(row.name), least.gross);
      return days ? [[row.name, days] as const] : [];
    }),
  );
  const withDays = <One extends Pick<StaffRow, 'name' | 'days'>>(one: One): One => ({
    ...one,
    days: partTimers.get(one.name) ?? one.days,
  });
  return {
    partTimers,
    people: { ...people, rows: people.rows.map(withDays), taken: people.taken.map(withDays) },
  };
}

/** With the days that follow from the net pay, where the list counts none, and what its sums still contradict. */
function inPartMonths({ rows, sources, sums }: People, reading: Reading) {
  const { layout, base, month } = reading;
  const { headings, columns } = layout;
  if ((columns.days ?? columns.missingDays) !== undefined || base?.isMonthEnd)
    return { rows, notes: sums.notes };
  const corrected = [...rows];
  const { isCorrected, notes } = readPartMonths(corrected, sources, headings, month.payrollsOf);
  const open = isCorrected ? sumsOf(corrected, sources, reading) : sums;
  return { rows: corrected, notes: [...open.notes, ...notes] };
}

/** Which of it a list leaves open: taxes and premiums of its own would show all but the discount. */
function untoldIn({ reading }: BestReading, rows: readonly StaffRow[]): StaffTrait[] {
  const { columns, headings } = reading.layout;
  const showsTaxes = hasOwnSums(headings, reading.bonuses);
  const tellsDegrees =
    (columns.disability ?? columns.disabledShare) !== undefined ||
    rows.some(({ disabilityDegree }) => disabilityDegree);
  const tells: Readonly<Record<StaffTrait, boolean>> = {
    sgdp: showsTaxes || reading.people.tellsPensions() || rows.some(({ sgdp }) => sgdp),
    disabilityDegree: showsTaxes || tellsDegrees,
    exemptWork: showsTaxes || rows.some(({ exemptWork }) => exemptWork !== 'yok'),
    applyMinimumWageExemption:
      showsTaxes || rows.some(({ applyMinimumWageExemption }) => !applyMinimumWageExemption),
    treasuryDiscount: columns.treasury !== undefined,
  };
  return (Object.keys(tells) as StaffTrait[]).filter((trait) => !tells[trait]);
}
