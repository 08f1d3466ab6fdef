// The rate at which payments are worth what was received for them.
import { D, type Decimal, ONE, ZERO } from './decimal.ts';
import { defined } from './defined.ts';

/** Neighbouring points lie 8 % apart: close enough to tell a root at 10 % from one at 20 %. */
export const IRR_SEARCH = defined(
  {
    lowerFactor: '0.01',
    upperFactor: '101',
    stepFactor: '1.08',
    tolerance: '0.0000000001',
    maxIterations: 100,
  },
  'Yöntem ayarı: kökler −%99 ile %10.000 arasında geometrik ızgarayla aranır.',
  '2026-01-01',
);

/** A flow of zero has no sign. */
export function cashflowSignChanges(flows: readonly Decimal[]): number {
  const signs = flows.filter((flow) => !flow.isZero()).map((flow) => flow.isNegative());
  return signs.filter((sign, index) => index > 0 && sign !== signs[index - 1]).length;
}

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

/** What a loan costs a year: payments at the end of each period against what the borrower received. */
export function loanCostRates(netProceeds: Decimal, payments: readonly Decimal[], paymentsPerYear: number) {
  const { rate } = internalRateOfReturn([netProceeds, ...payments.map((payment) => payment.negated())]);
  return {
    periodRate: rate,
    annualNominal: rate?.times(paymentsPerYear) ?? null,
    annualEffective: rate?.plus(1).pow(paymentsPerYear).minus(1) ?? null,
  };
}
