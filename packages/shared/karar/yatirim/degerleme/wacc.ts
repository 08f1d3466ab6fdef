import { type Decimal, type DecimalInput, ONE, ZERO } from '../../../money/decimal.ts';
import {
  calcSource,
  failedFigure,
  numberText,
  percentText,
  rateFigure,
  ratioFigure,
  type Sources,
  toDecimalOrNull,
  toRate,
} from '../figures.ts';
import type { BETA_TYPES } from '../kinds.ts';
import { amountOrError, quotient, type Value } from '../readers.ts';
import { YATIRIM_DISCLAIMER, YATIRIM_LIMITS } from '../settings.ts';

export interface WaccInput {
  riskFreeRate: Value;
  equityRiskPremium: Value;
  countryRiskPremium: Value;
  beta: Value;
  betaType: (typeof BETA_TYPES)[number];
  /**
   * Replaces the CAPM result in the WACC; the CAPM inputs are still read and must still be valid.
   */
  costOfEquityOverride: Value;
  /** Before tax. */
  costOfDebt: Value;
  taxRate: Value;
  taxSources: Sources;
  /**
   * Either two amounts, from which the weight is derived, or the debt weight itself.
   */
  structure: { mode: 'tutar'; equity: Value; debt: Value } | { mode: 'oran'; debtWeight: Value };
  sources: Sources;
}

const LARGEST_BETA = 10;

/**
 * Accepts 0 and the upper limit themselves. Unreadable or out-of-range input adds a message and
 * yields zero, which lets the caller go on reading; that zero must not reach a result, so the
 * error list has to be checked first.
 */
function rate(
  errors: string[],
  value: Value,
  label: string,
  upper: DecimalInput = YATIRIM_LIMITS.value.maxRate,
) {
  const read = toDecimalOrNull(value);
  if (read?.gte(0) && read.lte(upper)) return read;
  errors.push(`${label} 0 ile ${percentText(upper, 0)} arasında bir oran olmalıdır.`);
  return ZERO;
}

function readDebtWeight(errors: string[], structure: WaccInput['structure']): Decimal {
  if (structure.mode === 'oran') {
    const weight = rate(errors, structure.debtWeight, 'Hedef borç ağırlığı', 1);
    // rate accepts 1, but full debt would leave an equity weight of zero, by which evaluateWacc
    // divides.
    if (weight.eq(1)) errors.push('Hedef borç ağırlığı %100’den küçük olmalıdır.');
    return weight;
  }
  // Remembering the count keeps a failed equity reading from drawing a second message about zero
  // equity.
  const before = errors.length;
  const equity = amountOrError(errors, structure.equity, 'Özkaynak değeri');
  if (errors.length === before && equity.isZero()) errors.push('Özkaynak değeri sıfırdan büyük olmalıdır.');
  const debt = amountOrError(errors, structure.debt, 'Borç değeri');
  // Equity of 600 and debt of 400 give 0.4. The zero fallback keeps the return type a Decimal when
  // no quotient exists.
  return quotient(debt, equity.plus(debt)) ?? ZERO;
}

/**
 * Has the same keys as the successful result, so readers of WaccResult need no separate failure
 * shape.
 */
function failedWacc(errors: string[]) {
  const [share, times] = [failedFigure(errors, 'yuzde'), failedFigure(errors, 'kat')];
  return {
    errors,
    components: [],
    structure: [],
    notes: [],
    disclaimer: YATIRIM_DISCLAIMER,
    equityWeight: share,
    debtWeight: share,
    debtToEquity: times,
    leveredBeta: times,
    unleveredBeta: times,
    costOfEquityCapm: share,
    costOfEquity: share,
    afterTaxCostOfDebt: share,
    taxShield: share,
    wacc: share,
  };
}

export function evaluateWacc(input: WaccInput) {
  const errors: string[] = [];
  const riskFree = rate(errors, input.riskFreeRate, 'Risksiz faiz oranı');
  const premium = rate(errors, input.equityRiskPremium, 'Piyasa risk primi');
  // A missing country premium counts as zero, unlike the other rates, which are required.
  const country = rate(errors, input.countryRiskPremium ?? 0, 'Ülke risk primi');
  const beta = toDecimalOrNull(input.beta);
  if (!beta || beta.lt(0) || beta.gt(LARGEST_BETA))
    errors.push(`Beta 0 ile ${LARGEST_BETA} arasında olmalıdır.`);
  // A falsy value means no override; one that is given goes through the same range check as the
  // other rates.
  const override = input.costOfEquityOverride
    ? rate(errors, input.costOfEquityOverride, 'Özkaynak maliyeti')
    : null;
  const costOfDebt = rate(errors, input.costOfDebt, 'Borç maliyeti');
  const taxRate = rate(errors, input.taxRate, 'Vergi oranı', 1);
  const debtWeight = readDebtWeight(errors, input.structure);
  // The beta test narrows the type for the compiler; a missing beta has already added an error.
  if (errors.length || !beta) return failedWacc(errors);

  const equityWeight = ONE.minus(debtWeight);
  const debtToEquity = debtWeight.dividedBy(equityWeight);
  // A debt weight of 0.4 gives debt to equity of about 0.667; at 25% tax the factor is 1 + 0.75 ×
  // 0.667 = 1.5. It is at least 1, so dividing by it later cannot fail.
  const leverage = ONE.minus(taxRate).times(debtToEquity).plus(1);
  // With that factor an unlevered beta of 0.8 becomes 1.2. A beta entered as levered is used
  // unchanged.
  const levered = input.betaType === 'kaldiracli' ? beta : beta.times(leverage);
  // The country premium is added outside the beta product: 10% + 1.2 × 5% + 2% = 18%.
  const capm = riskFree.plus(levered.times(premium)).plus(country);
  const costOfEquity = override ?? capm;
  const afterTax = costOfDebt.times(ONE.minus(taxRate));
  // Shared by the WACC note, the components and the structure list, so they show the same weights
  // and costs. With equity at 0.6 × 18% and debt at 0.4 × 9% the total is 14.4%.
  const parts = [
    { label: 'Özkaynak', weight: equityWeight, cost: costOfEquity },
    { label: 'Borç', weight: debtWeight, cost: afterTax },
  ];

  const sources = [
    ...input.sources,
    ...input.taxSources,
    calcSource('wacc', 'Girilen oranlar ve sermaye yapısı'),
  ];
  const p = percentText;
  const capmText = `${p(riskFree)} + ${numberText(levered)} × ${p(premium)}${country.isZero() ? '' : ` + ${p(country)}`}.`;
  const leverageText = `(1 + (1 − ${p(taxRate)}) × ${numberText(debtToEquity)})`;
  return {
    errors,
    equityWeight: rateFigure(equityWeight, sources, '1 − borç ağırlığı.'),
    debtWeight: rateFigure(debtWeight, sources, 'Borç ÷ (özkaynak + borç).'),
    debtToEquity: ratioFigure(debtToEquity, sources, 'Borç ağırlığı ÷ özkaynak ağırlığı.'),
    leveredBeta: ratioFigure(levered, sources, `Kaldıraçsız beta × ${leverageText}.`),
    unleveredBeta: ratioFigure(levered.dividedBy(leverage), sources, `Kaldıraçlı beta ÷ ${leverageText}.`),
    costOfEquityCapm: rateFigure(capm, sources, capmText),
    costOfEquity: rateFigure(costOfEquity, sources, override ? 'Elle girilen oran.' : 'CAPM sonucu.'),
    afterTaxCostOfDebt: rateFigure(afterTax, sources, `${p(costOfDebt)} × (1 − ${p(taxRate)}).`),
    taxShield: rateFigure(costOfDebt.times(taxRate), sources, `${p(costOfDebt)} × ${p(taxRate)}.`),
    wacc: rateFigure(
      equityWeight.times(costOfEquity).plus(debtWeight.times(afterTax)),
      sources,
      `${parts.map(({ weight, cost }) => `${p(weight)} × ${p(cost)}`).join(' + ')}.`,
    ),
    components: parts.map(({ label, weight, cost }) => ({
      label,
      cost: toRate(cost),
      contribution: toRate(weight.times(cost)),
    })),
    structure: parts.map(({ label, weight }) => ({ label, weight: toRate(weight) })),
    notes: [
      'Bütün oranlar aynı para biriminde ve nominal olmalıdır.',
      ...(override ? ['Özkaynak maliyeti elle girildiği için CAPM girdileri WACC’ı etkilemez.'] : []),
    ],
    disclaimer: YATIRIM_DISCLAIMER,
  };
}
export type WaccResult = ReturnType<typeof evaluateWacc>;
