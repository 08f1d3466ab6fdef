import { Decimal, toMoney } from '../../../money/decimal.ts';
import { toRate } from '../figures.ts';
import { NPV_PROFILE } from '../settings.ts';
import { type Flows, npvOf, type PeriodUnit, periodicRate } from './npv.ts';

/** The net present value along a range of yearly rates that holds the discount rate and the series' own. */
export function profilePoints(
  { discountRate, periodUnit }: { discountRate: Decimal; periodUnit: PeriodUnit },
  flows: Flows,
  annualIrr: Decimal | null,
): { rate: Decimal; npv: Decimal }[] {
  const { minUpper, rateFactor, irrFactor, steps } = NPV_PROFILE.value;
  const upper = Decimal.max(minUpper, discountRate.times(rateFactor), annualIrr?.times(irrFactor) ?? 0);
  return Array.from({ length: steps + 1 }, (_, step) => {
    const rate = toRate(upper.times(step).dividedBy(steps));
    return { rate, npv: toMoney(npvOf(flows, periodicRate(rate, periodUnit))) };
  });
}
