// Where a file has its staff list, and its rows as the payroll of the month takes them.
import { sumMinor } from '../../../../money/minor.ts';
import { bestSheetLayout } from '../../../../sheets/best-sheet.ts';
import { isEmptyRow, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { HEADER_SEARCH_ROWS, type Layout, layoutOf } from '../columns/layout.ts';
import { withDecimalHours } from '../columns/overtime-hours.ts';
import { amountsBelow } from '../columns/table.ts';
import { withJanuarysBase } from '../columns/tax-base.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import {
  withDaysInHeadings,
  withoutColumnNumbers,
  withPlainDays,
  withPlainShifts,
} from '../sheet/attendance.ts';
import { correctedRows } from '../sheet/corrected-rows.ts';
import { isOfOtherMonth } from '../sheet/month-names.ts';
import { withWagesOfMonths } from '../sheet/months-apart.ts';
import { rowsOfNobody } from '../sheet/no-person.ts';
import { withRaisesInTime } from '../sheet/of-period.ts';
import { asOneTable } from '../sheet/one-table.ts';
import { withoutWithdrawn } from '../sheet/withdrawn-rows.ts';
import { withWordedWages } from '../sheet/worded-wages.ts';
import { besideOneAnother, isTitledOwn, withAllWorkplaces } from '../sheet/workplaces.ts';
import type { PayrollMonth } from './month.ts';
import { nameOf } from './sum-rows.ts';

export interface FoundList {
  sheets: readonly SheetData[];
  /** What stands on them, each list by itself; several workplaces' also as one. */
  lists: readonly SheetData[];
  sheet: SheetData;
  layout: Layout & { sheetIndex: number };
  /** The sheet's rows as its user has them. */
  raw: readonly Row[];
  /** The payroll's month, or the one that the list has in its place. */
  month: string;
  /** The column that tells which declarations were withdrawn, and whose were. */
  nature: number;
  withdrawn: readonly string[];
}

const withPlainCells = ({ rows, ...sheet }: SheetData): SheetData => ({
  ...sheet,
  rows: withPlainShifts(
    withDaysInHeadings(
      withoutColumnNumbers(rows).map((row, at) => (at < HEADER_SEARCH_ROWS ? withPlainDays(row) : row)),
    ),
  ),
});

/** None when no sheet has a column of gross wages. */
export function findList(given: readonly SheetData[], period: string): FoundList | null {
  const sheets = given.map(withPlainCells);
  // Where a workbook has a sheet for each month, only the payroll's own counts.
  const own = sheets.filter(({ name }) => !isOfOtherMonth(name, period));
  const apart = (own.some(({ rows }) => layoutOf(rows)) ? own : sheets).flatMap(besideOneAnother);
  const asGiven = ownMonthFirst(apart, period);
  const tables = asGiven.map((list) => {
    const table = asOneTable(list.rows, period);
    return { ...list, ...table, ...withoutWithdrawn(table.rows) };
  });
  const lists = withAllWorkplaces(tables, period);
  const layout = bestSheetLayout(lists, layoutOf);
  const sheet = layout && lists[layout.sheetIndex];
  if (sheet) {
    const { month = period, nature = -1, withdrawn = [] } = tables[layout.sheetIndex] ?? {};
    const raw = asGiven[layout.sheetIndex]?.rows ?? [];
    return { sheets, lists, sheet, layout, raw, month, nature, withdrawn };
  }
  // Amounts below months alone may be anything beside a sheet that names its wages.
  const named = [own, sheets]
    .map((some) => some.map(withWagesOfMonths))
    .find((some) => some.some((one) => !sheets.includes(one)));
  return named ? findList(named, period) : null;
}

/** The list whose title names the payroll's month is read, unless it has only some of the wages: an advance, a bonus, who is new. */
function ownMonthFirst(sheets: readonly SheetData[], period: string): readonly SheetData[] {
  const sums = sheets.map(({ rows }) => {
    const { headings = [], headerRow = 0 } = layoutOf(rows) ?? {};
    return Number(sumMinor(amountsBelow(rows, headerRow, headings.findIndex(isGrossHeading))));
  });
  const most = Math.max(...sums);
  const own = sheets.filter(({ rows }, at) => (sums[at] ?? 0) * 2 >= most && isTitledOwn(rows, period));
  return [...own, ...sheets.filter((sheet) => !own.includes(sheet))];
}

export interface StaffRows {
  layout: Layout;
  /** All of the sheet; those that are nobody's are empty. */
  rows: readonly Row[];
  /** The filled ones below the headings. */
  below: readonly Row[];
  /** Further columns that were read for them. */
  read: readonly (number | undefined)[];
  /** Sums of others beside a name. */
  heads: readonly Row[];
  /** How many days of work a full month has, where the list counts these. */
  workdays: number | null;
}

export function staffRows({ sheet, layout }: FoundList, { period, least }: PayrollMonth): StaffRows {
  const { headerRow } = layout;
  const listed = sheet.rows.slice(headerRow + 1);
  const headings = withJanuarysBase(layout.headings, listed, period, isGrossHeading);
  const found = { ...layout, headings };
  const raises = withRaisesInTime(withWordedWages(sheet.rows, found, least.gross), found, period);
  const { read, heads, workdays, ...corrected } = correctedRows(
    withDecimalHours(raises.rows, headings),
    found,
  );
  const nobody = rowsOfNobody(corrected.rows.slice(headerRow + 1), (row) => nameOf(row, found.columns));
  const rows = corrected.rows.map((row) => (nobody.has(row) ? [] : row));
  const below = rows.slice(headerRow + 1).filter((row) => !isEmptyRow(row));
  return { layout: found, rows, below, read: [...read, raises.column], heads, workdays };
}
