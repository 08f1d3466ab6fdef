// How the loan tools turn a typed rate into the rate of a month and of a payment period.

import type { Decimal } from '../../money/decimal.ts';
import { ONE } from '../../money/decimal.ts';
import type { RatePeriod } from './terms.ts';

/** A yearly rate that compounds monthly, or one that is twelve times the monthly rate. */
export const YEARLY_METHODS = ['efektif', 'nominal'] as const;
export type YearlyMethod = (typeof YEARLY_METHODS)[number];

const MONTHS_IN_YEAR = 12;

export function monthlyRateOf(rate: Decimal, unit: RatePeriod, method: YearlyMethod): Decimal {
  if (unit === 'aylik') return rate;
  return method === 'nominal'
    ? rate.dividedBy(MONTHS_IN_YEAR)
    : rate.plus(1).pow(ONE.dividedBy(MONTHS_IN_YEAR)).minus(1);
}

export const periodRateFromMonthly = (monthly: Decimal, months: number, method: YearlyMethod): Decimal =>
  method === 'nominal' ? monthly.times(months) : monthly.plus(1).pow(months).minus(1);

/** The yearly rate of which a period's is the share by its months: the form in which an offer is stored. */
export const nominalYearlyRate = (periodRate: Decimal, months: number): Decimal =>
  periodRate.times(MONTHS_IN_YEAR).dividedBy(months);
