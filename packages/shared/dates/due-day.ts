import { addDays, daysBetween, isWeekend } from './iso-date.ts';

/** Month and day (2429 md. 1 ve 2). An eve is half a day and moves nothing. */
const FIXED_HOLIDAYS = new Set(['01-01', '04-23', '05-01', '05-19', '07-15', '08-30', '10-29']);

/** First and last day of Ramazan and Kurban Bayramı by year. */
const RELIGIOUS_HOLIDAYS: ReadonlyMap<string, readonly (readonly [from: string, to: string])[]> = new Map([
  [
    '2025',
    [
      ['2025-03-30', '2025-04-01'],
      ['2025-06-06', '2025-06-09'],
    ],
  ],
  [
    '2026',
    [
      ['2026-03-20', '2026-03-22'],
      ['2026-05-27', '2026-05-30'],
    ],
  ],
  [
    '2027',
    [
      ['2027-03-09', '2027-03-11'],
      ['2027-05-16', '2027-05-19'],
    ],
  ],
]);

/** Beyond the years whose religious holidays are known, weekends and fixed holidays alone decide. */
export const isWorkingDay = (date: string): boolean =>
  !isWeekend(date) &&
  !FIXED_HOLIDAYS.has(date.slice(5)) &&
  !RELIGIOUS_HOLIDAYS.get(date.slice(0, 4))?.some(([from, to]) => date >= from && date <= to);

/** The day on which a bank cashes what falls due: the date itself, or the next working day. */
export const payDayOf = (dueDate: string): string =>
  isWorkingDay(dueDate) ? dueDate : payDayOf(addDays(dueDate, 1));

/** Days until a last day. One on a weekend or a holiday isn't over before the next working day is (VUK md. 18/4). */
export const daysLeftUntil = (lastDay: string, today: string): number =>
  daysBetween(today, lastDay < today && payDayOf(lastDay) >= today ? payDayOf(lastDay) : lastDay) ?? 0;

/** The date itself, or the last working day before it: no exchange rate is published on other days. */
export const lastWorkingDay = (date: string): string =>
  isWorkingDay(date) ? date : lastWorkingDay(addDays(date, -1));

/** A last day on a weekend or a public holiday becomes the next working day (VUK md. 18/4). */
export function movedDueDate(date: string): string {
  const day = payDayOf(date);
  // A calendar without them would name days on which nothing is due.
  for (const year of [date.slice(0, 4), day.slice(0, 4)])
    if (!RELIGIOUS_HOLIDAYS.has(year)) throw new Error(`${year} yılının dinî bayramları bilinmiyor.`);
  return day;
}

/** None for a year whose holidays aren't known. */
export const movedDueDateIfKnown = (date: string): string | null =>
  RELIGIOUS_HOLIDAYS.has(date.slice(0, 4)) ? movedDueDate(date) : null;
