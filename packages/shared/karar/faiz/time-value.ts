// Moving amounts and rates through time.
import { D, type Decimal, type DecimalInput, ONE, ZERO } from '../../money/decimal.ts';
import { ANNUALIZATION_DAYS } from '../hesap/constants.ts';

/** What one becomes over some periods, whole or not. */
export const growthFactor = (rate: Decimal, periods: DecimalInput): Decimal => rate.plus(1).pow(D(periods));

/** The present value of one paid at the end of each period. */
export const annuityFactor = (rate: Decimal, periods: number): Decimal =>
  rate.isZero() ? D(periods) : ONE.minus(growthFactor(rate, -periods)).div(rate);

export const effectiveAnnualRate = (nominal: Decimal, perYear: number): Decimal =>
  growthFactor(nominal.div(perYear), perYear).minus(1);

export const annualized = (periodReturn: Decimal, days: number): Decimal =>
  growthFactor(periodReturn, D(ANNUALIZATION_DAYS.value).div(days)).minus(1);

/** Fisher's relation. */
export const realRate = (nominal: Decimal, inflation: Decimal): Decimal =>
  nominal.plus(1).div(inflation.plus(1)).minus(1);

/** Payments at the end of each period. */
export function growingAnnuityPresentValue(
  first: Decimal,
  growth: Decimal,
  rate: Decimal,
  periods: number,
): Decimal {
  if (periods <= 0) return ZERO;
  if (rate.equals(growth)) return first.times(periods).div(rate.plus(1));
  return first.div(rate.minus(growth)).times(ONE.minus(growth.plus(1).div(rate.plus(1)).pow(periods)));
}

/** Each flow's present value; period 0 stays as it is. */
export function discountedFlows(flows: readonly Decimal[], rate: Decimal): Decimal[] {
  let factor = ONE;
  return flows.map((flow) => {
    const value = flow.div(factor);
    factor = factor.times(rate.plus(1));
    return value;
  });
}

export const total = (amounts: readonly Decimal[]): Decimal =>
  amounts.reduce((sum, amount) => sum.plus(amount), ZERO);

export function runningTotals(amounts: readonly Decimal[]): Decimal[] {
  let sum = ZERO;
  return amounts.map((amount) => {
    sum = sum.plus(amount);
    return sum;
  });
}
