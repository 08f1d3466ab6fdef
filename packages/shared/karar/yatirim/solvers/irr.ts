/*
 * Finds the rate per period at which a series of flows is worth nothing, and the modified rate,
 * which needs no search. Without a change of sign in the flows solveIrr ends at once; otherwise it
 * scans a grid for roots, then takes the first answer out of Newton's method, bisection and the
 * scanned roots. Rates are fractions, 0.1 for ten per cent.
 */
import { D, Decimal, type DecimalInput, ONE, ZERO } from '../../../money/decimal.ts';
import { cashflowSignChanges, IRR_SEARCH } from '../../../money/rate-of-return.ts';
import { IRR_SOLVER } from '../settings.ts';
import { bisectRoot } from './bisection.ts';
import { type Flows, npvDerivative, npvOf } from './npv.ts';

export const IRR_METHODS = ['newton', 'ikiye_bolme', 'tarama'] as const;
export const IRR_REASONS = ['isaret_yok', 'bulundu', 'kok_yok'] as const;

export interface IrrSearch {
  rate: Decimal | null;
  method: (typeof IRR_METHODS)[number] | null;
  converged: boolean;
  signChanges: number;
  /** Ascending. */
  roots: Decimal[];
  reason: (typeof IRR_REASONS)[number];
}

/**
 * Follows the slope of the net present value towards zero until a step is shorter than the
 * tolerance. For -100 and 110 from a guess of 0, the value is 10 and the slope -110, so the next
 * rate is 0.0909, then 0.0999. Null means that the search gave up, not that no root exists.
 */
export function newton(flows: Flows, guess: DecimalInput): Decimal | null {
  const { maxIterations, floorRate, tolerance } = IRR_SOLVER.value;
  let rate = D(guess);
  for (let round = 0; round < maxIterations; round++) {
    const slope = npvDerivative(flows, rate);
    if (slope.isZero() || !slope.isFinite()) return null;
    const next = rate.minus(npvOf(flows, rate).dividedBy(slope));
    if (!next.isFinite()) return null;
    // A step that the floor cut short says nothing about a root.
    if (next.gte(floorRate) && next.minus(rate).abs().lt(tolerance)) return next;
    rate = Decimal.max(next, floorRate);
  }
  return null;
}

export const bisect = (flows: Flows, low: DecimalInput, high: DecimalInput, iterations: number) =>
  bisectRoot((rate) => npvOf(flows, rate), low, high, iterations, IRR_SOLVER.value.tolerance);

/** Every rate at which the series is worth nothing, found along a geometric grid over 1 + rate. */
export function scanIrrRoots(flows: Flows): Decimal[] {
  // `stepFactor` must exceed 1 by enough to survive the rounding to six digits, or the factor
  // would stand still and the loop would not end.
  const { lowerFactor, upperFactor, stepFactor, maxIterations } = IRR_SEARCH.value;
  let factor = D(lowerFactor);
  let value = npvOf(flows, factor.minus(1));
  const roots = value.isZero() ? [factor.minus(1)] : [];
  while (factor.lt(upperFactor)) {
    // Short factors keep the products cheap.
    const nextFactor = factor.times(stepFactor).toSignificantDigits(6);
    const nextValue = npvOf(flows, nextFactor.minus(1));
    if (nextValue.isZero()) roots.push(nextFactor.minus(1));
    else if (!value.isZero() && value.isNegative() !== nextValue.isNegative()) {
      // The signs differ at the two ends, as bisectRoot requires. A zero at the left end is
      // already in `roots`, so the condition above keeps it from being counted twice.
      const root = bisect(flows, factor.minus(1), nextFactor.minus(1), maxIterations);
      if (root) roots.push(root);
    }
    factor = nextFactor;
    value = nextValue;
  }
  return roots;
}

export function solveIrr(flows: Flows, guess?: DecimalInput | null): IrrSearch {
  const signChanges = cashflowSignChanges(flows);
  const none = { rate: null, method: null, converged: false, signChanges };
  if (!signChanges) return { ...none, roots: [], reason: 'isaret_yok' };

  const { initialGuess, bisectionLow, bisectionHigh, bisectionIterations } = IRR_SOLVER.value;
  const start = D(guess ?? initialGuess);
  const roots = scanIrrRoots(flows);
  // A Decimal is an object and so truthy: a rate of zero counts as found.
  const found = (rate: Decimal | null | undefined, method: IrrSearch['method']): IrrSearch | null =>
    rate ? { rate, method, converged: true, signChanges, roots, reason: 'bulundu' } : null;
  // Sorting a copy keeps `roots` ascending. On a tie the lower rate wins; an empty list gives
  // undefined, which `found` turns into null.
  const nearest = () => roots.toSorted((a, b) => a.minus(start).abs().comparedTo(b.minus(start).abs()))[0];
  return (
    found(newton(flows, start), 'newton') ??
    found(bisect(flows, bisectionLow, bisectionHigh, bisectionIterations), 'ikiye_bolme') ??
    found(nearest(), 'tarama') ?? { ...none, roots, reason: 'kok_yok' }
  );
}

/** Per period: outflows are financed at one rate, inflows reinvested at the other. */
export function modifiedIrr(flows: Flows, financeRate: Decimal, reinvestRate: Decimal): Decimal | null {
  // Flows of -100, 0 and 121 make `last` 2, and (121 / 100)^(1/2) - 1 = 0.1 at any pair of rates.
  // A single flow spans no period.
  const last = flows.length - 1;
  if (last < 1) return null;
  const outflows = npvOf(
    flows.map((flow) => Decimal.min(flow, 0)),
    financeRate,
  );
  const inflows = flows.reduce(
    (sum, flow) => sum.times(reinvestRate.plus(1)).plus(Decimal.max(flow, 0)),
    ZERO,
  );
  if (outflows.isZero() || inflows.lte(0)) return null;
  return inflows.dividedBy(outflows.negated()).pow(ONE.dividedBy(last)).minus(1);
}
