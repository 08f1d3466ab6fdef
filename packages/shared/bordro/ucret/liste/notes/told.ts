// What was read of a staff list, for those who tell its user how it was taken.
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import type { Columns } from '../columns/layout.ts';
import { minorIn } from '../columns/table.ts';
import type { BaseBefore } from '../columns/tax-base.ts';
import type { Earnings } from '../earnings/earnings.ts';
import { partOf } from '../earnings/part-of-month.ts';
import type { BestReading } from '../reading/best-reading.ts';
import type { FoundList, StaffRows } from '../reading/found-list.ts';
import type { PayrollMonth } from '../reading/month.ts';
import type { Taken } from '../reading/people.ts';

export interface Told extends BestReading {
  found: FoundList;
  list: StaffRows;
  month: PayrollMonth;
  /** Who has his premium days from his last payroll. */
  partTimers: ReadonlyMap<string, number>;
  /** Whom the list's own sums contradict. */
  ownSums: readonly string[];
  taken: readonly Taken[];
  titles: readonly Cell[];
  headings: readonly string[];
  columns: Columns;
  earnings: Earnings;
  base: BaseBefore | null;
}

type Said = string | false | null | undefined;
/** A sentence, several, or none. */
export type Note = (told: Told) => Said | readonly Said[];

const NAMES_SHOWN = 3;

export const few = (items: readonly (string | { name: string })[]): string =>
  listeMetni(
    items.map((item) => (typeof item === 'string' ? item : item.name)),
    NAMES_SHOWN,
  );

export const titleOf = ({ titles }: Pick<Told, 'titles'>, column: number | undefined): string =>
  `“${cellText(titles[column ?? -1])}”`;

/** What stands in the column of the gross pay. */
export const wageIn = ({ earnings }: Told, row: Row): number => minorIn(row[earnings.column]);

export const ofWholeMonth = ({ taken }: Told): Taken[] => taken.filter(({ days }) => partOf(days) === 1);
