import type { MonthGroup, TabloOkumasi } from './reading.ts';
import { BOOK_SIDES, type BookSide } from './tables.ts';

/** A table that was read, with what belongs to one year. */
export interface YearTable extends TabloOkumasi {
  side: BookSide;
  groups: MonthGroup[];
  /** Records whose group lay beyond the cap of the monthly query. */
  unread: number;
}

export const recordsOf = (groups: readonly { adet: number }[]): number =>
  groups.reduce((sum, { adet }) => sum + adet, 0);

export function tablesOfYear(yil: number, readings: Record<BookSide, TabloOkumasi | null>): YearTable[] {
  const read = BOOK_SIDES.flatMap((side) => (readings[side] ? [{ side, ...readings[side] }] : []));
  // A copy holds one year's book: that is the year of its records without a date.
  const bookYear = busiestYear(read.flatMap(({ aylik }) => aylik)) ?? yil;
  return read.map((table) => ({
    ...table,
    groups: table.aylik.filter((group) => (group.yil ?? bookYear) === yil),
    unread: Math.max(table.kontrol.satir - recordsOf(table.aylik), 0),
  }));
}

function busiestYear(groups: readonly MonthGroup[]): number | undefined {
  const records = new Map<number, number>();
  for (const { yil, adet } of groups) if (yil !== null) records.set(yil, (records.get(yil) ?? 0) + adet);
  return [...records].sort(([yearA, a], [yearB, b]) => b - a || yearB - yearA)[0]?.[0];
}
