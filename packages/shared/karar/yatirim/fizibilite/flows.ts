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

/** A loss either lowers other taxes at once or waits for a profit. */
class Taxes {
  readonly #rate: Decimal | null;
  readonly #shields: boolean;
  #carried = ZERO;

  constructor({ taxRate, lossTreatment }: Prepared) {
    this.#rate = taxRate;
    this.#shields = lossTreatment === 'kalkan';
  }

  on(result: Decimal): Decimal {
    if (!this.#rate) return ZERO;
    const base = this.#shields ? result : Decimal.max(result.minus(this.#carried), 0);
    return toMoney(base.times(this.#rate));
  }

  endPeriod(result: Decimal): void {
    this.#carried = Decimal.max(this.#carried.minus(result), 0);
  }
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
  const taxes = new Taxes(project);
  /** What the sale earns or loses is part of the last period's result. */
  const salvageAfterTax = (result: Decimal) => {
    const price = nominal(project.salvageValue, last);
    const gain = price.minus(total(tranches.map(({ amount }) => amount)).minus(total(charges)));
    // What nobody buys is no loss yet, and without depreciation the book value isn't known.
    const counts = gain.gt(0) || (price.gt(0) && project.depreciationYears);
    return counts ? price.minus(taxes.on(result.plus(gain)).minus(taxes.on(result))) : price;
  };

  return charges.map((depreciation, period) => {
    const investment = total(tranches.filter((one) => one.period === period).map(({ amount }) => amount));
    const put = tied?.period === period ? nominal(tied.amount, period) : ZERO;
    const workingCapital = tied?.recover && period === last ? put.minus(nominal(tied.amount, last)) : put;
    const revenue = nominal(project.revenues[period - 1], period);
    const operatingCost = nominal(project.operatingCosts[period - 1], period);
    const ebitda = revenue.minus(operatingCost);
    const result = ebitda.minus(depreciation);
    const tax = taxes.on(result);
    const salvage = period === last ? salvageAfterTax(result) : ZERO;
    taxes.endPeriod(result);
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
