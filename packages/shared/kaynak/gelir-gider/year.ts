import { monthKey, monthOf } from '../../dates/months.ts';
import type { Days } from '../../sirket/periods/fiscal-year.ts';
import type { MonthGroup, TabloOkumasi } from './reading.ts';
import { BOOK_SIDES, type BookSide } from './tables.ts';

/** A fiscal year by the calendar year and the month in which it begins. */
interface BookYear {
  begins: number;
  firstMonth: number;
  days: Days;
}

/** A short year is shown in the calendar year in which it lies. */
export function bookYearOf(days: Days): BookYear {
  const [begins, ends] = [days.startDate, days.endDate].map((day) => Number(day.slice(0, 4)));
  return {
    begins: Number(begins),
    firstMonth: begins === ends ? 1 : Number(days.startDate.slice(5, 7)),
    days,
  };
}

/** The other months of a short year's twelve belong to the years around it. */
function isOfYear(year: BookYear, ay: number | null): boolean {
  const { begins, days } = year;
  const month = ay && monthKey(begins + yearsInto(year, ay), ay);
  return !month || (monthOf(days.startDate) <= month && month <= monthOf(days.endDate));
}

/** "2025-07" */
export function firstMonthOf(days: Days): string {
  const { begins, firstMonth } = bookYearOf(days);
  return `${begins}-${String(firstMonth).padStart(2, '0')}`;
}

/** 1 for a month that lies in the fiscal year's second calendar year. */
export const yearsInto = ({ firstMonth }: BookYear, ay: number | null): number =>
  ay !== null && ay < firstMonth ? 1 : 0;

/** A table that was read, with what belongs to one year. */
export interface YearTable extends TabloOkumasi {
  side: BookSide;
  year: BookYear;
  groups: MonthGroup[];
  /** Records whose group lay beyond the cap of the monthly query. */
  unread: number;
}

export const recordsOf = (groups: readonly { adet: number }[]): number =>
  groups.reduce((sum, { adet }) => sum + adet, 0);

export function tablesOfYear(year: BookYear, readings: Record<BookSide, TabloOkumasi | null>): YearTable[] {
  const beginOf = ({ yil, ay }: MonthGroup) => (yil === null ? null : yil - yearsInto(year, ay));
  const read = BOOK_SIDES.flatMap((side) => (readings[side] ? [{ side, ...readings[side] }] : []));
  // A copy holds one year's book: that is the year of its records without a date.
  const copyYear = busiestYear(
    read.flatMap(({ aylik }) => aylik.map((group) => ({ yil: beginOf(group), adet: group.adet }))),
  );
  return read.map((table) => ({
    ...table,
    year,
    groups: table.aylik.filter(
      (group) => (beginOf(group) ?? copyYear ?? year.begins) === year.begins && isOfYear(year, group.ay),
    ),
    unread: Math.max(table.kontrol.satir - recordsOf(table.aylik), 0),
  }));
}

function busiestYear(groups: readonly Pick<MonthGroup, 'yil' | 'adet'>[]): number | undefined {
  const records = new Map<number, number>();
  for (const { yil, adet } of groups) if (yil !== null) records.set(yil, (records.get(yil) ?? 0) + adet);
  return [...records].sort(([yearA, a], [yearB, b]) => b - a || yearB - yearA)[0]?.[0];
}
