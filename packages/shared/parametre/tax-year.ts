/**
 * The day whose legal values hold for a year: rates and limits are set for the fiscal years that begin in a calendar
 * year (KVK geçici md. 13; VUK mükerrer md. 298/Ç). It is no company's last day.
 */
export const lawDayOf = (year: number | string): string => `${year}-12-31`;

/** The same for a company's fiscal year, which may be named for the calendar year in which it ends. */
export const lawDayOfYear = ({ startDate }: { startDate: string }): string => lawDayOf(startDate.slice(0, 4));

/** The same for a part of a fiscal year, which may end in the next calendar year. */
export function lawDayWithin(year: { startDate: string }, endDate: string): string {
  const last = lawDayOfYear(year);
  return endDate < last ? endDate : last;
}
