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

function daysInMonth(month: string): number {
  const { year, number } = partsOf(month);
  return new Date(Date.UTC(year, number, 0)).getUTCDate();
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
