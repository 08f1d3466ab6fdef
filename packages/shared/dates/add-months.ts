import { isoFromUtcMs } from './iso-date.ts';

const lastDayOf = (year: number, monthIndex: number): number =>
  new Date(Date.UTC(year, monthIndex + 1, 0)).getUTCDate();

/** A month's last day stays one: 28 February and a month is 31 March. */
export function addMonthsIso(date: string, months: number): string {
  const [year = 1970, month = 1, day = 1] = date.split('-').map(Number);
  const target = month - 1 + months;
  const last = lastDayOf(year, target);
  return isoFromUtcMs(Date.UTC(year, target, day >= lastDayOf(year, month - 1) ? last : Math.min(day, last)));
}
