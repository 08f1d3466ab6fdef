// In which ways a staff list can be read: what its headings name, and what its sums prove.
import { readNumber } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { columnsOfExtras } from '../columns/extras.ts';
import type { Layout } from '../columns/layout.ts';
import { cellIn, StaffTable } from '../columns/table.ts';
import { type BaseBefore, discountsOf, readBaseBefore } from '../columns/tax-base.ts';
import { type Earnings, readEarnings } from '../earnings/earnings.ts';
import type { Person, PersonReader } from '../person/person.ts';
import { missingFrom } from './days.ts';
import type { FoundList, StaffRows } from './found-list.ts';
import { listedPeople } from './listed-people.ts';
import type { PayrollMonth } from './month.ts';

export interface Reading {
  month: PayrollMonth;
  layout: Layout;
  people: PersonReader;
  persons: ReadonlyMap<Row, Person>;
  earnings: Earnings;
  /** The columns of what is paid on top. */
  bonuses: readonly number[];
  base: BaseBefore | null;
  /** What the list has as the base before holds this month's, too. */
  holdsMonth: boolean;
  /** The degree whose discount the list deducts; 0 for none. */
  degreeByDiscount(row: Row): number;
  /** See `missingFrom`. */
  missingOf: number | null;
}

/** The cumulative base as that of the months before. */
export const withoutMonth = (base: BaseBefore): BaseBefore => ({ ...base, assumed: null, less: null });

/** The likeliest first. */
export function readingsOf(found: FoundList, rows: StaffRows, month: PayrollMonth): Reading[] {
  const { layout } = rows;
  const { people, persons, listed, typical } = listedPeople(found, rows, month);
  const told = typical.length ? typical : listed;
  const table = new StaffTable(layout.headings, told, month.least.gross, month.length);
  const missingOf = missingFrom(
    listed.flatMap(({ row }) => {
      const { excluded, daysThere = 0 } = persons.get(row) ?? {};
      const missing = readNumber(cellIn(row, layout.columns.missingDays)).value?.toNumber() ?? 0;
      return excluded ? [] : [{ missing, daysThere }];
    }),
    month.length,
  );
  return readEarnings(table).flatMap((earnings): Reading[] => {
    const bonuses = columnsOfExtras(earnings.extras);
    const discounts = discountsOf(table, earnings.gross, bonuses);
    const base = readBaseBefore(table, earnings.gross, bonuses, month.period);
    const degreeByDiscount = (row: Row) =>
      month.disabilityMinor.findIndex((due) =>
        discounts.get(row)?.some((taken) => Math.abs(taken - due) <= 2),
      ) + 1;
    const read = { month, layout, people, persons, earnings, bonuses, degreeByDiscount, missingOf };
    const reading = { ...read, base, holdsMonth: false };
    if (!base?.assumed) return [reading];
    return base.assumed === 'before'
      ? [reading, { ...read, base: { ...base, assumed: null }, holdsMonth: true }]
      : [reading, { ...reading, base: withoutMonth(base) }];
  });
}
