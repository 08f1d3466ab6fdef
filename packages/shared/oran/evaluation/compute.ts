import { type RatioBand, resolveBand } from '../../analiz/bands.ts';
import { AMOUNT_LABELS, type AmountKey } from '../../analiz/snapshot/amounts.ts';
import { isUntaxed, profitObstacle } from '../../analiz/snapshot/ratio-snapshot.ts';
import type { Decimal } from '../../money/decimal.ts';
import { annualizationText } from '../../sirket/periods/period-length.ts';
import { uncapitalized } from '../../text/folding.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import { applyOverride, type ThresholdOverride } from '../definitions/overrides.ts';
import { type PeriodAmounts, partsOf, type RatioFormula, type Term } from './formula.ts';
import { notApplicableResult } from './not-applicable.ts';
import { annualizeParts, evaluate, lacksBase, type RatioParts } from './parts.ts';
import { isTiered, profitabilityTier } from './profitability-tier.ts';
import {
  changeFrom,
  ESTIMATED_INPUT_NOTE,
  noValue,
  type RatioResult,
  type RatioTerm,
  termSources,
  valuedFigure,
} from './result.ts';

export interface RatioContext {
  current: PeriodAmounts;
  previous: PeriodAmounts | null;
  /** At least a year lies between the two, whose growth would pass for that of one. */
  previousIsOlder?: boolean | undefined;
  overrides: ReadonlyMap<string, ThresholdOverride>;
  incomeAvailable: boolean;
  netProfitReliable: boolean;
  /** The result of the period is derived, and with it the equity. */
  estimated: boolean;
  /** Why the ratio means nothing for this business, or null. */
  notApplicable(code: string): string | null;
  /** A year's consumer-price inflation, which the return on equity has to beat. */
  inflation?: Decimal | null | undefined;
}

export function computeRatio(formula: RatioFormula, context: RatioContext): RatioResult {
  const { current, previous, inflation } = context;
  const def = applyOverride(formula.def, context.overrides.get(formula.def.code));
  const { parts, annualized, periodValue } = annualizeParts(
    partsOf(formula, current, previous),
    current.months,
  );
  const numerator = termOf(formula.num, parts.numLabel, parts.num, current);
  const denominator = termOf(formula.den, parts.denLabel, parts.den, current);
  const incomparable = previous && obstacleToProfit(previous, formula, current);
  const prevValue =
    previous &&
    !incomparable &&
    !reversedIn(formula, previous) &&
    (!isOfLength(formula) || previous.months === current.months)
      ? evaluate(annualizeParts(partsOf(formula, previous, null), previous.months).parts)
      : null;

  const reason = context.notApplicable(def.code);
  if (reason) return notApplicableResult(def, reason, numerator, denominator, prevValue);
  const hidden = keysOf(formula).flatMap((key) => current.obstacles?.[key] ?? [])[0];
  if (hidden) return noValue(def, 'NOT_CALCULABLE', hidden, numerator, denominator, prevValue);
  const missingInput = missingInputOf(formula, parts, context);
  if (missingInput) return noValue(def, 'INSUFFICIENT_DATA', missingInput, numerator, denominator, prevValue);
  const value = evaluate(parts);
  if (!value) {
    const unknown = [formula.num, formula.den].find((_, side) => !(side ? parts.den : parts.num));
    const obstacle =
      unknown && !lacksBase(parts)
        ? `${uncapitalized(unknown.label)} hesaplanamadı`
        : `${uncapitalized(formula.den.label)} sıfır veya negatif`;
    return noValue(def, 'NOT_CALCULABLE', obstacle, numerator, denominator, prevValue);
  }
  const reversed = reversedIn(formula, current);
  if (reversed) {
    const obstacle = `${AMOUNT_LABELS[reversed]} ters bakiye veriyor`;
    return noValue(def, 'NOT_CALCULABLE', obstacle, numerator, denominator, prevValue);
  }

  const unopened = restsOnBalance(formula) && current.open?.balances;
  const open = [
    ...((annualized || def.unit === 'gün') && current.open?.length ? [current.open.length] : []),
    ...(unopened ? [unopened] : []),
    ...(restsOnIncome(formula) && current.open?.income ? [current.open.income] : []),
  ];
  const hasEstimates =
    (context.estimated && restsOnResult(formula)) ||
    keysOf(formula).some((key) => current.estimatedKeys.includes(key));
  const withoutTax = keysOf(formula).includes('netProfit') && isUntaxed(current.values);
  const notes = [
    ...(withoutTax ? [UNTAXED_NOTE] : []),
    ...(hasEstimates ? [ESTIMATED_INPUT_NOTE] : []),
    ...open,
    ...(annualized ? [`Ara dönem değeri yıllıklandırıldı (${annualizationText(current.months)}).`] : []),
  ];
  return {
    def,
    code: def.code,
    status: hasEstimates || withoutTax || open.length ? 'ESTIMATED' : 'CALCULATED',
    value,
    // What only moved says nothing of what a company has and owes.
    band: unopened ? null : bandOf(def, value, prevValue, inflation),
    numerator,
    denominator,
    prevValue,
    change: changeFrom(value, prevValue),
    figure: valuedFigure(def, value, termSources(numerator, denominator), notes.length > 0, notes.join(' ')),
    ...(def.code === 'ROE' && inflation && { inflation }),
    ...(incomparable && { incomparable }),
    ...(annualized && { annualized, periodValue }),
    ...(parts.mode === 'DAYS' && { periodMonths: current.months }),
  };
}

const UNTAXED_NOTE = 'Vergi karşılığı kaydedilmediği için net kâr vergi öncesidir.';

const keysOf = ({ num, den }: RatioFormula): AmountKey[] => [...num.keys, ...den.keys];

/** Stock, receivables and debts: below zero they hold advances or wrong entries, and no ratio of them is a good one. */
const ONE_SIDED_KEYS: readonly AmountKey[] = [
  'kvyk',
  'uvyk',
  'finansalBorc',
  'stoklar',
  'dsoAlacak',
  'dioStok',
  'dpoBorc',
];

/** The amount that stands on the wrong side; a difference in money is right all the same. */
const reversedIn = (formula: RatioFormula, { values }: PeriodAmounts): AmountKey | undefined =>
  formula.mode === 'DIFF'
    ? undefined
    : keysOf(formula).find((key) => ONE_SIDED_KEYS.includes(key) && values[key]?.lessThan(0));

const termOf = (
  term: Term,
  label: string,
  value: Decimal | null,
  { sourcesOf }: PeriodAmounts,
): RatioTerm => ({
  label,
  value,
  sources: sourcesOf(term.keys),
});

function bandOf(
  def: RatioDefinition,
  value: Decimal,
  previous: Decimal | null,
  inflation: Decimal | null | undefined,
): RatioBand | null {
  if (!isTiered(def)) return resolveBand(def, value);
  return profitabilityTier(value, previous, def.code === 'ROE' ? inflation : null);
}

const INCOME_KEYS: readonly AmountKey[] = [
  'netSales',
  'smm',
  'operatingProfit',
  'profitBeforeTax',
  'financeExpense',
  'grossSales',
  'salesDeductions',
  'operatingExpenses',
  'taxProvision',
];
const PROFIT_KEYS: readonly AmountKey[] = ['operatingProfit', 'profitBeforeTax', 'netProfit', 'taxProvision'];

/** What the period sold, spent or earned goes into the ratio. */
export const restsOnIncome = (formula: RatioFormula): boolean =>
  keysOf(formula).some((key) => key === 'netProfit' || INCOME_KEYS.includes(key));

/** All that the balance sheet holds as owed goes into the ratio, or what it leaves of the assets. */
export const restsOnLiabilities = (formula: RatioFormula): boolean => {
  const keys = keysOf(formula);
  const holdsRest = keys.includes('ozkaynak') && keys.includes('aktif');
  return !restsOnIncome(formula) && (keys.includes('kvyk') || keys.includes('uvyk') || holdsRest);
};

const restsOnResult = (formula: RatioFormula): boolean =>
  formula.def.group === 'KARLILIK' ||
  keysOf(formula).some((key) => key === 'ozkaynak' || PROFIT_KEYS.includes(key));

/** What a period brings about, in place of what it ends with. */
const FLOW_KEYS: readonly AmountKey[] = [...INCOME_KEYS, 'netProfit', 'depreciation', 'debtService'];

const restsOnBalance = (formula: RatioFormula): boolean =>
  keysOf(formula).some((key) => !FLOW_KEYS.includes(key));

const CASHFLOW_KEYS: readonly AmountKey[] = ['operatingCashflow', 'investingCashflow', 'financingCashflow'];

/** Why the profit behind the ratio can't be set against that of the earlier period. */
const obstacleToProfit = (
  previous: PeriodAmounts,
  formula: RatioFormula,
  current: PeriodAmounts,
): string | null =>
  formula.def.group !== 'KARLILIK'
    ? null
    : previous.months !== current.months
      ? OTHER_LENGTH
      : profitObstacle(
          current.values,
          previous.values,
          keysOf(formula).includes('netProfit') ? 'net' : 'beforeTax',
        );

/** A season earns otherwise than its year. */
const OTHER_LENGTH = 'önceki dönemin uzunluğu bu dönemden farklı olduğu için kârlılık karşılaştırılamaz';

/** An amount of cash grows with the length of its period. */
const isOfLength = (formula: RatioFormula): boolean =>
  formula.mode === 'DIFF' && keysOf(formula).some((key) => CASHFLOW_KEYS.includes(key));

/** What stands between the formula and a value: an input that the period doesn't give. */
function missingInputOf(formula: RatioFormula, parts: RatioParts, context: RatioContext): string | null {
  const { current, previous, incomeAvailable, netProfitReliable } = context;
  const keys = keysOf(formula);
  const needs = (some: readonly AmountKey[]) => keys.some((key) => some.includes(key));
  if (!netProfitReliable && (formula.def.group === 'KARLILIK' || needs(PROFIT_KEYS)))
    return 'dönem sonu maliyet aktarımı yapılmadığı için dönem kârı güvenilir değil';
  if (!incomeAvailable && needs(INCOME_KEYS)) return 'gelir tablosu yok';
  if (lacksBase(parts)) return null;
  const missing = [...new Set(keys)].filter((key) => !current.values[key]).map((key) => AMOUNT_LABELS[key]);
  if (missing.length) return `${missing.join(', ')} eksik`;
  if (!formula.growth) return null;
  if (!previous || keys.some((key) => !previous.values[key])) return 'önceki dönem verisi yok';
  if (context.previousIsOlder) return 'bir önceki yılın dönemi yok, karşılaştırma dönemi daha eski';
  return needs(INCOME_KEYS) && previous.months !== current.months
    ? 'önceki dönemin uzunluğu bu dönemden farklı'
    : null;
}
