import { D, type Decimal, ONE, ZERO } from '../../money/decimal.ts';
import { IRR_SEARCH } from '../yatirim/settings.ts';
import { cashflowSignChanges } from '../yatirim/solvers/npv.ts';

export interface RateSearch {
  rate: Decimal | null;
  rootCount: number;
  reason: 'isaret' | 'kok_yok' | 'bulundu';
}

/** The sign of the present value at a growth factor, by Horner's rule: one power for each flow is too slow. */
function signAt(flows: readonly Decimal[], factor: Decimal): number {
  const discount = ONE.div(factor);
  return flows.reduceRight((sum, flow) => sum.times(discount).plus(flow), ZERO).comparedTo(0);
}

function bisect(flows: readonly Decimal[], from: Decimal, to: Decimal, lowSign: number): Decimal {
  const { tolerance, maxIterations } = IRR_SEARCH.value;
  let [low, high] = [from, to];
  for (let step = 0; step < maxIterations && high.minus(low).greaterThan(tolerance); step++) {
    const middle = low.plus(high).div(2);
    const sign = signAt(flows, middle);
    if (sign === 0) return middle;
    if (sign === lowSign) low = middle;
    else high = middle;
  }
  return low.plus(high).div(2);
}

/** The rate nearest to zero at which the flows of periods 0 to n are worth nothing. */
export function internalRateOfReturn(flows: readonly Decimal[]): RateSearch {
  const changes = cashflowSignChanges(flows);
  if (!changes) return { rate: null, rootCount: 0, reason: 'isaret' };

  const { lowerFactor, upperFactor, stepFactor } = IRR_SEARCH.value;
  let previous = D(lowerFactor);
  let previousSign = signAt(flows, previous);
  const roots = previousSign === 0 ? [previous] : [];
  while (previous.lessThan(upperFactor)) {
    // One change of sign, as in every loan, leaves room for one root only: the whole range is its bracket.
    const current = changes === 1 ? D(upperFactor) : previous.times(stepFactor);
    const sign = signAt(flows, current);
    if (sign === 0) roots.push(current);
    else if (sign === -previousSign) roots.push(bisect(flows, previous, current, previousSign));
    [previous, previousSign] = [current, sign];
  }
  const [rate] = roots.map((root) => root.minus(1)).sort((a, b) => a.abs().comparedTo(b.abs()));
  return rate
    ? { rate, rootCount: roots.length, reason: 'bulundu' }
    : { rate: null, rootCount: 0, reason: 'kok_yok' };
}
