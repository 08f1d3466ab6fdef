import { D, type Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';

export const DAYS_IN_YEAR = defined<number>(
  365,
  'Finansal analizde gün hesapları 365 günlük yıl esasıyla yapılır; bankacılıkta kullanılan 360 gün esası uygulanmaz.',
  '2026-10-17',
);

/** The length of a period in months; a period without one is a whole year. */
export const periodMonthsOf = (months: number | null | undefined): number => months || FULL_YEAR_MONTHS;

export const isInterimPeriod = (months: number | null | undefined): boolean =>
  periodMonthsOf(months) < FULL_YEAR_MONTHS;

export const periodDaysOf = (months: number | null | undefined): Decimal =>
  D(DAYS_IN_YEAR.value).times(periodMonthsOf(months)).dividedBy(FULL_YEAR_MONTHS);

/** "365", "182,5", "91,25" */
export function periodDaysText(months: number | null | undefined): string {
  const days = periodDaysOf(months).toDecimalPlaces(2);
  return formatNumberTR(days, days.decimalPlaces());
}

/** What makes a year's amount of one that an interim period brought about. */
export const annualizationFactor = (months: number | null | undefined): Decimal =>
  D(FULL_YEAR_MONTHS).dividedBy(periodMonthsOf(months));

export const annualizationText = (months: number | null | undefined): string =>
  `${periodMonthsOf(months)} aylık tutar × 12 / ${periodMonthsOf(months)}`;
