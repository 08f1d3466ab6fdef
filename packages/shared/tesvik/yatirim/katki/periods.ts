// The periods of the contribution ledger: a fiscal year, or a provisional-tax quarter that counts from its start.
import { lawDayWithin } from '../../../parametre/tax-year.ts';
import type { Days, FiscalYears } from '../../../sirket/periods/fiscal-year.ts';

export const TESVIK_PERIOD_PATTERN = /^\d{4}(-Q[1-4])?$/;
export const isValidPeriod = (text: string): boolean => TESVIK_PERIOD_PATTERN.test(text);

export const periodYear = (period: string): number => Number(period.slice(0, 4));
const quarterOf = (period: string): number | null => Number(period.split('-Q')[1]) || null;

export const isQuarter = (period: string): boolean => quarterOf(period) !== null;

/** The days of a year or of one of its quarters, in a company's fiscal years. */
export function periodDays(period: string, years: FiscalYears): Days {
  const year = years.numberedFrom(periodYear(period)).yearOf(periodYear(period));
  const quarter = quarterOf(period);
  // A short year may lack its first quarters or its last.
  const quarters = quarter ? years.taxQuartersOf(year) : [];
  return quarters.findLast(({ number }) => number <= (quarter ?? 0)) ?? quarters[0] ?? year;
}

export const periodEndDate = (period: string, years: FiscalYears): string =>
  periodDays(period, years).endDate;

/** The day whose legal values hold. */
export const periodLawDate = (period: string, years: FiscalYears): string =>
  lawDayWithin(periodDays(period.slice(0, 4), years), periodEndDate(period, years));

/** The place within its year: the four quarters, then the year itself. */
const placeOf = (period: string): number => quarterOf(period) ?? 5;

/** Below zero when the first is the earlier one. */
export const comparePeriods = (a: string, b: string): number =>
  periodYear(a) - periodYear(b) || placeOf(a) - placeOf(b);

export function periodLabel(period: string): string {
  const quarter = quarterOf(period);
  return quarter
    ? `${periodYear(period)} ${quarter}. geçici vergi dönemi`
    : `${periodYear(period)} hesap dönemi`;
}
