// A project's flows period by period, in the prices of each period.
import { Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import { total } from '../figures.ts';
import type { FlowItem } from '../kinds.ts';
import { npvOf, PERIODS_IN_YEAR, periodicRate } from '../solvers/npv.ts';
import type { Prepared } from './prepare.ts';

export interface PeriodFlow {
  net: Decimal;
  /** None when the net flows were typed. Working capital is negative where it comes back. */
  items: Record<FlowItem, Decimal> | null;
}

/** 1, 1 + rate, (1 + rate)², … for periods 0 to `last`. */
export function growthFactors(rate: Decimal, last: number): Decimal[] {
  const step = rate.plus(1);
  let factor = ONE;
  const factors = [factor];
  while (factors.length <= last) {
    factor = factor.times(step);
    factors.push(factor);
  }
  return factors;
}

export const priceIndex = ({ inflationRate, periodUnit, periodCount }: Prepared): Decimal[] | null =>
  inflationRate && growthFactors(periodicRate(inflationRate, periodUnit), periodCount);

type Tranches = Prepared['investments'];

/** Straight-line on each tranche's cost, from the period after it was spent; the last period takes the rounding. */
function depreciationOf(
  tranches: Tranches,
  { depreciationYears, periodUnit, periodCount }: Prepared,
): Decimal[] {
  const charges = Array.from({ length: periodCount + 1 }, () => ZERO);
  const life = (depreciationYears ?? 0) * PERIODS_IN_YEAR[periodUnit];
  for (const { period, amount } of life ? tranches : []) {
    const share = toMoney(amount.dividedBy(life));
    for (let age = 1; age <= life && period + age <= periodCount; age++) {
      const charge = age === life ? amount.minus(share.times(life - 1)) : share;
      charges[period + age] = charge.plus(charges[period + age] ?? 0);
    }
  }
  return charges;
}

/** Gives the tax on each result in turn; a loss either lowers other taxes at once or waits for a profit. */
function taxCounter({ taxRate, lossTreatment }: Prepared): (result: Decimal) => Decimal {
  let carried = ZERO;
  return (result) => {
    if (!taxRate) return ZERO;
    if (lossTreatment === 'kalkan') return toMoney(result.times(taxRate));
    const base = result.minus(carried);
    carried = base.lt(0) ? base.negated() : ZERO;
    return base.lt(0) ? ZERO : toMoney(base.times(taxRate));
  };
}

export function periodFlows(project: Prepared): PeriodFlow[] {
  const index = project.flowBasis === 'reel' ? priceIndex(project) : null;
  const nominal = (amount: Decimal | undefined, period: number) =>
    amount ? toMoney(index ? amount.times(index[period] ?? 1) : amount) : ZERO;
  if (project.mode === 'net')
    return project.netFlows.map((flow, period) => ({ net: nominal(flow, period), items: null }));

  const { periodCount: last, workingCapital: tied } = project;
  const tranches = project.investments.map(({ period, amount }) => ({
    period,
    amount: nominal(amount, period),
  }));
  const charges = depreciationOf(tranches, project);
  const taxOn = taxCounter(project);
  const salvageAfterTax = () => {
    const price = nominal(project.salvageValue, last);
    const bookValue = total(tranches.map(({ amount }) => amount)).minus(total(charges));
    return price.minus(taxOn(Decimal.max(price.minus(bookValue), 0)));
  };

  return charges.map((depreciation, period) => {
    const investment = total(tranches.filter((one) => one.period === period).map(({ amount }) => amount));
    const put = tied?.period === period ? nominal(tied.amount, period) : ZERO;
    const workingCapital = tied?.recover && period === last ? put.minus(nominal(tied.amount, last)) : put;
    const revenue = nominal(project.revenues[period - 1], period);
    const operatingCost = nominal(project.operatingCosts[period - 1], period);
    const ebitda = revenue.minus(operatingCost);
    const tax = taxOn(ebitda.minus(depreciation));
    const salvage = period === last ? salvageAfterTax() : ZERO;
    return {
      net: ebitda.minus(tax).minus(investment).minus(workingCapital).plus(salvage),
      items: { investment, workingCapital, revenue, operatingCost, ebitda, depreciation, tax, salvage },
    };
  });
}

/** Unrounded. */
export const feasibilityNpv = (project: Prepared): Decimal =>
  npvOf(
    periodFlows(project).map(({ net }) => net),
    periodicRate(project.discountRate, project.periodUnit),
  );
