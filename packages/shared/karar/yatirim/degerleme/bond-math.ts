// `w` is the time to the first flow, in coupon periods; yields are those of one period.
import { type Decimal, ONE } from '../../../money/decimal.ts';
import { IRR_SOLVER } from '../settings.ts';
import { bisectRoot } from '../solvers/bisection.ts';
import { type Flows, npvOf } from '../solvers/npv.ts';

export const bondPresentValue = (flows: Flows, rate: Decimal, w: Decimal): Decimal =>
  npvOf(flows, rate).dividedBy(rate.plus(1).pow(w));

export function solveYieldToMaturity(flows: Flows, price: Decimal, w = ONE): Decimal | null {
  const { bisectionLow, bisectionHigh, bisectionIterations, tolerance } = IRR_SOLVER.value;
  const gap = (rate: Decimal) => bondPresentValue(flows, rate, w).minus(price);
  return bisectRoot(gap, bisectionLow, bisectionHigh, bisectionIterations, tolerance);
}

/** The mean of a function of time, each flow weighing as its present value. */
function weightedMean(flows: Flows, rate: Decimal, w: Decimal, of: (time: Decimal) => Decimal): Decimal {
  const weighted = flows.map((flow, index) => flow.times(of(w.plus(index))));
  return npvOf(weighted, rate).dividedBy(npvOf(flows, rate));
}

export const macaulayDurationYears = (flows: Flows, rate: Decimal, perYear: number, w = ONE): Decimal =>
  weightedMean(flows, rate, w, (time) => time).dividedBy(perYear);

export const convexityYears = (flows: Flows, rate: Decimal, perYear: number, w = ONE): Decimal =>
  weightedMean(flows, rate, w, (time) => time.times(time.plus(1))).dividedBy(
    rate.plus(1).times(perYear).pow(2),
  );
