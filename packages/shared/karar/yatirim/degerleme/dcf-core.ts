/*
 * Holds the arithmetic of a discounted cash flow valuation, without reading input or wording
 * errors. dcfCore builds one row per forecast year, puts a terminal value on the last row and adds
 * up the present values. buildMatrix runs the same function again for each pair of discount rate
 * and terminal assumption, so the grid can't drift from the main formulas. A case that can't be
 * computed gives null.
 */
import { type Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import { total } from '../figures.ts';
import type { DCF_APPROACHES, TERMINAL_METHODS } from '../kinds.ts';
import { DCF_MATRIX } from '../settings.ts';

/**
 * The margin and the tax rate are fractions; the other fields are amounts of money. A positive
 * workingCapitalChange uses up cash, and a positive netBorrowing brings it in for the owners.
 */
export interface ForecastYear {
  sales: Decimal;
  ebitdaMargin: Decimal;
  depreciation: Decimal;
  taxRate: Decimal;
  capex: Decimal;
  workingCapitalChange: Decimal;
  interest: Decimal;
  netBorrowing: Decimal;
}

export interface DcfModel {
  years: readonly ForecastYear[];
  approach: (typeof DCF_APPROACHES)[number];
  discountRate: Decimal;
  terminal: { method: (typeof TERMINAL_METHODS)[number]; growth: Decimal | null; multiple: Decimal | null };
  netDebt: Decimal;
  minorityInterest: Decimal;
}

/**
 * Sales of 1000 at a 20% margin, depreciation 50, tax 25%, capex 60 and a working capital change
 * of 10 give EBIT 150, NOPAT 112.5 and FCFF 92.5. Interest of 20 costs 15 after tax, so with
 * borrowing of 5 FCFE is 82.5.
 */
function rowOf(forecast: ForecastYear, year: number, { approach, discountRate }: DcfModel) {
  const { sales, depreciation, taxRate, capex, workingCapitalChange, netBorrowing } = forecast;
  const ebitda = sales.times(forecast.ebitdaMargin);
  const ebit = ebitda.minus(depreciation);
  const operatingTax = ebit.times(taxRate);
  const nopat = ebit.minus(operatingTax);
  const fcff = nopat.plus(depreciation).minus(capex).minus(workingCapitalChange);
  const interestAfterTax = forecast.interest.times(ONE.minus(taxRate));
  const fcfe = fcff.minus(interestAfterTax).plus(netBorrowing);
  const cashFlow = approach === 'fcff' ? fcff : fcfe;
  // Year counts from 1, which places each flow at the end of its year: at 10% the second factor is
  // 1 ÷ 1.21 ≈ 0.826.
  const discountFactor = ONE.dividedBy(discountRate.plus(1).pow(year));
  return {
    year,
    sales,
    ebitda,
    depreciation,
    ebit,
    operatingTax,
    nopat,
    capex,
    workingCapitalChange,
    fcff,
    interestAfterTax,
    netBorrowing,
    fcfe,
    cashFlow,
    discountFactor,
    presentValue: cashFlow.times(discountFactor),
  };
}
export type DcfRow = ReturnType<typeof rowOf>;

function terminalValueOf(last: DcfRow, { terminal, approach, discountRate }: DcfModel): Decimal | null {
  const { method, growth, multiple } = terminal;
  // An EBITDA multiple values the whole firm, so it can't be combined with flows that belong to
  // the owners alone.
  if (method === 'carpan') return multiple && approach === 'fcff' ? last.ebitda.times(multiple) : null;
  // Growth must be strictly below the rate, or the divisor is zero or negative. A last flow of
  // 100, growth of 5% and a rate of 15% give 105 ÷ 0.10 = 1050.
  return growth?.lt(discountRate)
    ? last.cashFlow.times(growth.plus(1)).dividedBy(discountRate.minus(growth))
    : null;
}

/** Unrounded; none for a combination that the formulas can't serve. */
export function dcfCore(model: DcfModel) {
  // At −100% the discount base is zero and the factor would divide by it.
  if (model.discountRate.lte(-1)) return null;
  const rows = model.years.map((forecast, index) => rowOf(forecast, index + 1, model));
  const last = rows.at(-1);
  const terminalValue = last && terminalValueOf(last, model);
  if (!terminalValue) return null;
  const pvExplicit = total(rows.map(({ presentValue }) => presentValue));
  // The terminal value stands at the end of the last forecast year, so it takes that year's
  // factor.
  const pvTerminal = terminalValue.times(last.discountFactor);
  const claims = model.netDebt.plus(model.minorityInterest);
  // Discounted FCFE is already equity value, so the claims are added here and cancel out in
  // equityValue. With present values of 800 and claims of 300, FCFF gives 800 and 500, FCFE gives
  // 1100 and 800.
  const enterpriseValue = pvExplicit.plus(pvTerminal).plus(model.approach === 'fcfe' ? claims : ZERO);
  return {
    rows,
    last,
    pvExplicit,
    terminalValue,
    pvTerminal,
    enterpriseValue,
    equityValue: enterpriseValue.minus(claims),
  };
}

/**
 * cells is indexed by row rate first, then by column; null marks a pair without a value.
 */
export interface DcfMatrix {
  rowRates: Decimal[];
  columns: Decimal[];
  columnKind: 'buyume' | 'carpan';
  cells: (Decimal | null)[][];
}

/** The equity value around the entered discount rate and terminal assumption. */
export function buildMatrix(model: DcfModel): DcfMatrix {
  const { discountSteps, growthSteps, multipleSteps } = DCF_MATRIX.value;
  const { method, growth, multiple } = model.terminal;
  const gordon = method === 'gordon';
  // Steps are added, not multiplied: a rate of 0.10 with a step of −0.01 gives 0.09.
  const rowRates = discountSteps.map((step) => model.discountRate.plus(step));
  const middle = (gordon ? growth : multiple) ?? ZERO;
  const columns = (gordon ? growthSteps : multipleSteps).map((step) => middle.plus(step));
  const cellAt = (discountRate: Decimal, column: Decimal) => {
    // Stricter than dcfCore, which accepts rates between −1 and 0. Negative growth is allowed;
    // growth at or above the row's rate comes back from dcfCore as null.
    if (discountRate.lte(0) || (!gordon && column.lte(0))) return null;
    const terminal = { method, growth: gordon ? column : null, multiple: gordon ? null : column };
    const value = dcfCore({ ...model, discountRate, terminal });
    return value && toMoney(value.equityValue);
  };
  const cells = rowRates.map((rate) => columns.map((column) => cellAt(rate, column)));
  return { rowRates, columns, columnKind: gordon ? 'buyume' : 'carpan', cells };
}
