// A month is its key, "2025-03": keys sort as the months do.

const MONTHS_IN_YEAR = 12;
const twoDigits = (number: number) => String(number).padStart(2, '0');

export const monthOf = (date: string): string => date.slice(0, 'yyyy-mm'.length);

export const monthKey = (year: number, month: number): string =>
  `${String(year).padStart(4, '0')}-${twoDigits(month)}`;

const partsOf = (month: string) => ({ year: Number(month.slice(0, 4)), number: Number(month.slice(5, 7)) });

export function addMonths(month: string, count: number): string {
  const { year, number } = partsOf(month);
  const index = year * MONTHS_IN_YEAR + number - 1 + count;
  return monthKey(Math.floor(index / MONTHS_IN_YEAR), (index % MONTHS_IN_YEAR) + 1);
}

export function daysInMonth(month: string): number {
  const { year, number } = partsOf(month);
  return new Date(Date.UTC(year, number, 0)).getUTCDate();
}

/** The month with which a screen opens: today's if it lies in the chosen period, else the period's last. */
export function openingMonth(period: { endDate: string } | null | undefined, today: string): string {
  return monthOf(period && period.endDate < today ? period.endDate : today);
}

/** The last day of a month, as a date. */
export const monthEnd = (month: string): string => `${month}-${daysInMonth(month)}`;

/** Keeps the day of the month, unless the month that it reaches is too short: 31 January gives 28 February. */
export function addMonthsClamped(date: string, count: number): string {
  const month = addMonths(monthOf(date), count);
  return `${month}-${twoDigits(Math.min(Number(date.slice(-2)), daysInMonth(month)))}`;
}

/** Every month from the first to the last, both included. */
export function monthRange(first: string, last: string): string[] {
  const [from, to] = [partsOf(first), partsOf(last)];
  const length = (to.year - from.year) * MONTHS_IN_YEAR + to.number - from.number + 1;
  return Array.from({ length: Math.max(length, 0) }, (_, index) => addMonths(first, index));
}

const FULL_DATE = /^(\d{4})-(\d{2})-(\d{2})$/;

/** Whole months from the first date to the second, negative when it is earlier; none unless both are full dates. */
export function monthsBetween(from: string, to: string): number | null {
  const [start, end] = [FULL_DATE.exec(from), FULL_DATE.exec(to)].map((parts) => parts?.slice(1).map(Number));
  if (!start || !end) return null;
  const [[year = 0, month = 0, day = 0], [toYear = 0, toMonth = 0, toDay = 0]] = [start, end];
  return (toYear - year) * MONTHS_IN_YEAR + toMonth - month - (toDay < day ? 1 : 0);
}

/** The days from the first to the last month by month, the latest first. */
export const daysByMonth = (from: string, to: string): { from: string; to: string }[] =>
  monthRange(monthOf(from), monthOf(to))
    .reverse()
    .map((month) => {
      const [first, last] = [`${month}-01`, monthEnd(month)];
      return { from: first > from ? first : from, to: last < to ? last : to };
    });
