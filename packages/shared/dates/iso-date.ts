import { defined } from '../money/defined.ts';

const DAY_MS = 86_400_000;
const ISO_DATE = /^\d{4}-\d{2}-\d{2}$/;

/** Dates outside are slips of the keyboard. */
export const DATE_RANGE = defined(
  { from: '1900-01-01', to: '2199-12-31' },
  'Yazım hatası sayılacak yılları eler; yasal bir sınır değildir.',
  '1900-01-01',
);

export const isoFromUtcMs = (time: number): string => new Date(time).toISOString().slice(0, 10);

/** UTC midnight of a year-month-day text in milliseconds; none for a day that doesn't exist. */
export function parseIsoDate(text: string): number | null {
  const date = text.trim();
  const time = ISO_DATE.test(date) ? Date.parse(`${date}T00:00:00Z`) : Number.NaN;
  // A day beyond its month's end is read as one of the next month.
  return new Date(time).getUTCDate() === Number(date.slice(8)) ? time : null;
}

/** A day of the calendar, written exactly as year-month-day. */
export const isValidIsoDate = (text: string): boolean => ISO_DATE.test(text) && parseIsoDate(text) !== null;

export const isIsoDate = (value: unknown): value is string =>
  typeof value === 'string' &&
  value >= DATE_RANGE.value.from &&
  value <= DATE_RANGE.value.to &&
  isValidIsoDate(value);

function requireTime(date: string): number {
  const time = parseIsoDate(date);
  if (time === null) throw new RangeError(`Geçersiz tarih: ${date}`);
  return time;
}

export const addDays = (date: string, days: number): string =>
  isoFromUtcMs(requireTime(date) + days * DAY_MS);

/** Whole days from the first date to the second, negative when it is earlier; none when one can't be read. */
export function daysBetween(from: string, to: string): number | null {
  const start = parseIsoDate(from);
  const end = parseIsoDate(to);
  return start === null || end === null ? null : (end - start) / DAY_MS;
}

export function isWeekend(date: string): boolean {
  const weekday = new Date(requireTime(date)).getUTCDay();
  return weekday === 0 || weekday === 6;
}

/** The Monday of the date's week. */
export const weekStart = (date: string): string =>
  addDays(date, -((new Date(requireTime(date)).getUTCDay() + 6) % 7));

export function previousBusinessDay(date: string): string {
  const before = addDays(date, -1);
  return isWeekend(before) ? previousBusinessDay(before) : before;
}

/** The calendar date that the user's clock shows at a point in time. */
export function localDateIso(time: Date): string {
  const [month, day] = [time.getMonth() + 1, time.getDate()].map((part) => String(part).padStart(2, '0'));
  return `${String(time.getFullYear()).padStart(4, '0')}-${month}-${day}`;
}

/** A point in time by the user's clock, for file names: "20260115-120000". */
export function fileStamp(time: Date): string {
  const clock = time.toTimeString().slice(0, 'hh:mm:ss'.length);
  return `${localDateIso(time).replaceAll('-', '')}-${clock.replaceAll(':', '')}`;
}
