// The periods of the contribution ledger: a year, or a provisional-tax quarter that counts from the year's start.
import { QUARTER_LENGTH_MONTHS } from '../definitions.ts';

export const TESVIK_PERIOD_PATTERN = /^\d{4}(-Q[1-4])?$/;
export const isValidPeriod = (text: string): boolean => TESVIK_PERIOD_PATTERN.test(text);

const MONTHS_OF_YEAR = 12;

export const periodYear = (period: string): number => Number(period.slice(0, 4));
const quarterOf = (period: string): number | null => Number(period.split('-Q')[1]) || null;

export const isQuarter = (period: string): boolean => quarterOf(period) !== null;

/** The last month, as "2026-06"; none for what is no period. */
export function periodEndMonth(period: string): string | null {
  if (!isValidPeriod(period)) return null;
  const quarter = quarterOf(period);
  const month = quarter ? quarter * QUARTER_LENGTH_MONTHS.value : MONTHS_OF_YEAR;
  return `${period.slice(0, 4)}-${String(month).padStart(2, '0')}`;
}

/** The last day; the legal values of that day hold. */
export function periodEndDate(period: string): string | null {
  const month = periodEndMonth(period);
  return (
    month &&
    new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)), 0)).toISOString().slice(0, 10)
  );
}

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
