import { addDays, isWeekend } from './iso-date.ts';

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

function isHoliday(date: string): boolean {
  const religious = RELIGIOUS_HOLIDAYS.get(date.slice(0, 4));
  // A calendar without them would name days on which nothing is due.
  if (!religious) throw new Error(`${date.slice(0, 4)} yılının dinî bayramları bilinmiyor.`);
  return FIXED_HOLIDAYS.has(date.slice(5)) || religious.some(([from, to]) => date >= from && date <= to);
}

/** A last day on a weekend or a public holiday becomes the next working day (VUK md. 18/4). */
export const movedDueDate = (date: string): string =>
  isWeekend(date) || isHoliday(date) ? movedDueDate(addDays(date, 1)) : date;

/** None for a year whose holidays aren't known. */
export const movedDueDateIfKnown = (date: string): string | null =>
  RELIGIOUS_HOLIDAYS.has(date.slice(0, 4)) ? movedDueDate(date) : null;
