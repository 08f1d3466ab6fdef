// Days, months and years of which fiscal years are made.
import { addDays } from '../../dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import type { Days } from './fiscal-year.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';

export const before = (day: string) => addDays(day, -1);
export const after = (day: string) => addDays(day, 1);
export const yearLater = (firstDay: string) => addMonthsClamped(firstDay, FULL_YEAR_MONTHS);
export const contains = (outer: Days, { startDate, endDate }: Days): boolean =>
  outer.startDate <= startDate && endDate <= outer.endDate;
export const sameDays = (a: Days, b: Days) => a.startDate === b.startDate && a.endDate === b.endDate;
export const calendarYear = (day: string): Days => ({
  startDate: `${day.slice(0, 4)}-01-01`,
  endDate: `${day.slice(0, 4)}-12-31`,
});

/** Whether a year begins and ends with the calendar's. */
export const isCalendarYear = (year: Days): boolean => sameDays(year, calendarYear(year.startDate));

/** The length of a period: a month that has begun counts. */
export const monthsOfDays = ({ startDate, endDate }: Days): number =>
  Math.min(monthRange(monthOf(startDate), monthOf(endDate)).length, FULL_YEAR_MONTHS);

export const beginsMonth = (day: string) => day.endsWith('-01');

export const isTwelveMonths = ({ startDate, endDate }: Days) => endDate === before(yearLater(startDate));

/** A whole month or three: what an office also loads one by one. */
export const isMonthOrQuarter = (days: Days) =>
  beginsMonth(days.startDate) &&
  days.endDate === monthEnd(monthOf(days.endDate)) &&
  [1, 3].includes(monthsOfDays(days));

/** Whether a day begins a quarter of the calendar other than the first. */
export const beginsLaterQuarter = (day: string) =>
  beginsMonth(day) && [4, 7, 10].includes(Number(day.slice(5, 7)));

/** The days of so many months from a first day on. */
export const daysFrom = (startDate: string, months: number): Days => ({
  startDate,
  endDate: monthEnd(addMonths(monthOf(startDate), months - 1)),
});

/** The year in which a day lies, between the days on which fiscal years are known to begin. */
export function yearBetween(begins: readonly string[], day: string): Days {
  const next = begins.find((begin) => begin > day);
  let startDate = begins.findLast((begin) => begin <= day);
  if (startDate) {
    while (yearLater(startDate) <= day) startDate = yearLater(startDate);
    const end = before(yearLater(startDate));
    return { startDate, endDate: next && next <= end ? before(next) : end };
  }
  if (!next) return calendarYear(day);
  startDate = addMonthsClamped(next, -FULL_YEAR_MONTHS);
  while (startDate > day) startDate = addMonthsClamped(startDate, -FULL_YEAR_MONTHS);
  return { startDate, endDate: before(yearLater(startDate)) };
}

export const sorted = (days: Iterable<string>) => [...new Set(days)].sort();
export const earlierOf = (a: string, b: string) => sorted([a, b])[0] ?? a;
export const laterOf = (a: string, b: string) => sorted([a, b]).at(-1) ?? a;
