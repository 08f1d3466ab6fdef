// Whom a staff list names, and whose wage of them is no month's gross one.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { provesNetWages } from '../columns/net-pay.ts';
import { cellIn, type Listed, minorIn } from '../columns/table.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { FULL_MONTH, partOf } from '../earnings/part-of-month.ts';
import { type Person, PersonReader } from '../person/person.ts';
import { REMARKED_DAYS } from '../person/remarks.ts';
import { paidDays } from './days.ts';
import { employerOf, titlesOf } from './employer.ts';
import type { FoundList, StaffRows } from './found-list.ts';
import type { PayrollMonth } from './month.ts';
import { HALF_LIRA, nameOf, SumRows } from './sum-rows.ts';

interface ListedPeople {
  people: PersonReader;
  persons: ReadonlyMap<Row, Person>;
  listed: readonly Listed[];
  /** Those who are paid gross wages by the month, as far as the list tells. */
  typical: readonly Listed[];
}

export function listedPeople(found: FoundList, rows: StaffRows, month: PayrollMonth): ListedPeople {
  const { titles, headings, columns } = rows.layout;
  const names = [columns.name, columns.firstName, columns.surname];
  const employer = employerOf(found.sheet, month.companyType);
  const people = new PersonReader(titles, headings, names, month.period, rows.below, employer);
  const wageColumn = headings.findIndex(isGrossHeading);
  const sums = new SumRows(columns, wageColumn, false);
  const read = rows.below.flatMap((row) => (sums.isSum(row) ? [] : listedIn(row, people, rows, month)));
  const listed = read.map(({ person: _, ...one }) => one);
  let persons = new Map(read.map(({ row, person }) => [row, person]));
  const net = saysNetWages(found, rows, listed, persons, wageColumn, month);
  if (net) persons = new Map([...persons].map(([row, one]) => [row, { ...one, net: one.net ?? net }]));
  const typical = listed.filter(({ row }) => {
    const { excluded, net, byTime, foreign } = persons.get(row) ?? {};
    return !(excluded ?? net ?? byTime ?? foreign);
  });
  // Nobody earns so little in a month: it is a day's wage or an hour's.
  const isLess = ({ row, days }: Listed, times: number) =>
    minorIn(row[wageColumn]) * times < month.least.gross * partOf(days);
  const areAllLess = typical.length > 0 && typical.every((one) => isLess(one, 5));
  const byTime = `${cellText(titles[wageColumn])}: asgari ücretin çok altında`;
  for (const one of typical) {
    const person = persons.get(one.row);
    if (person && minorIn(one.row[wageColumn]) > 0 && isLess(one, areAllLess ? 5 : 10))
      persons.set(one.row, { ...person, byTime });
  }
  return { people, persons, listed, typical };
}

function listedIn(
  row: Row,
  people: PersonReader,
  { layout: { titles, columns }, workdays }: StaffRows,
  { length, paidBefore }: PayrollMonth,
): Listed & { person: Person } {
  const missing = readNumber(cellIn(row, columns.missingDays)).value?.toNumber();
  const counted = readNumber(cellIn(row, columns.days)).value?.toNumber() ?? null;
  const paidOf = (absent = 0) => {
    if (counted !== null) return paidDays(counted, absent, length);
    return missing ? FULL_MONTH - missing : null;
  };
  const person = people.read(row, paidOf());
  const { daysThere, pensioner, isNew } = person;
  const isPart = daysThere > 0 && daysThere < length;
  return {
    row,
    person,
    days: paidOf(daysThere === length ? missing : 0) ?? (isPart ? daysThere : null),
    premiumDays: counted,
    // Days of work tell the payroll who was there; their pay is still to be worked out.
    isCounted:
      counted !== null && workdays === null && cellText(titles[columns.days ?? -1]) !== REMARKED_DAYS,
    pensioner,
    isNew,
    wageBefore: paidBefore(nameOf(row, columns))?.wholeMonthMinor ?? undefined,
  };
}

const SAYS_NET = /\bnet (maas|ucret|odeme)|\b(maas|ucret|odeme)\w*( \w+)? net$|\bnettir\b/;

/** What shows that all wages are net ones. */
function saysNetWages(
  { sheet }: FoundList,
  { layout: { titles, headings, columns, headerRow } }: StaffRows,
  listed: readonly Listed[],
  persons: ReadonlyMap<Row, Person>,
  wageColumn: number,
  { least }: PayrollMonth,
): string | null {
  if (headings.some((heading) => isGrossHeading(heading) && /\bbrut\b/.test(heading))) return null;
  const people = listed.map(({ row }) => row);
  const titleOf = (column: number) => cellText(titles[column]);
  const paidOut = provesNetWages(headings, people, wageColumn);
  if (paidOut >= 0) return `${titleOf(paidOut)}: vergi ve prim düşülmemiş`;
  // "(Net TL)" below the heading
  const units = sheet.rows[headerRow + 1] ?? [];
  const unit = cellText(units[wageColumn]);
  if (/^\(?net\b/i.test(unit) && !nameOf(units, columns)) return `${titleOf(wageColumn)} ${unit}`;
  // "NET MAAŞ LİSTESİ" above a list, or "Tutarlar nettir" below it.
  const title = titlesOf(sheet).find((one) => SAYS_NET.test(normalizeImportText(one)));
  if (title || !least.net) return title ?? null;
  const isLeastNet = (row: Row, column: number) =>
    Math.abs(minorIn(row[column]) - least.net) <= HALF_LIRA + 1;
  // No days' share of the gross minimum wage is as much as its net; whose wage is called net tells nothing of the others'.
  const isWageNet = people.some((row) => !persons.get(row)?.net && isLeastNet(row, wageColumn));
  // Through the bank goes the net minimum wage, the rest by hand: together they are a net wage, too.
  const isBeside = (row: Row, column: number) =>
    minorIn(row[wageColumn]) > least.gross + HALF_LIRA && isLeastNet(row, column);
  const column = isWageNet
    ? wageColumn
    : headings.findIndex((_, at) => at !== wageColumn && people.some((row) => isBeside(row, at)));
  return column < 0 ? null : `${titleOf(column)}: net asgari ücret`;
}
