/*
 * Joins the ratio lists of the groups into one core library and a separate extended one, derives
 * definitions and code sets from them, and evaluates them for a snapshot. Both compute functions
 * work alike: they turn snapshots into `PeriodAmounts`, put these with the flags into one context,
 * and run each formula through `computeRatio` with it. The current ratio is present as a
 * definition only and is calculated elsewhere, so it is in the definition list but not among the
 * results.
 */
import { findBand, type RatioBand } from '../../analiz/bands.ts';
import {
  type AmountKey,
  type ExtendedRatioSnapshot,
  knownAmounts,
  type RatioSnapshot,
} from '../../analiz/snapshot/amounts.ts';
import { extendedSources } from '../../analiz/snapshot/extended-snapshot.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import { type ThresholdOverrides, toOverrideMap } from '../definitions/overrides.ts';
import { computeRatio, restsOnIncome, restsOnLiabilities } from '../evaluation/compute.ts';
import type { PeriodAmounts } from '../evaluation/formula.ts';
import { notApplicableReason } from '../evaluation/not-applicable.ts';
import type { RatioResult } from '../evaluation/result.ts';
import { ACTIVITY_RATIOS } from './activity.ts';
import { DEBT_RATIOS } from './debt.ts';
import { EXTENDED_RATIOS } from './extended.ts';
import { GROWTH_AND_CASH_RATIOS } from './growth-and-cash.ts';
import { CURRENT_RATIO_DEF, LIQUIDITY_RATIOS } from './liquidity.ts';
import { PROFITABILITY_RATIOS } from './profitability.ts';

/**
 * The order of the spreads fixes the order of the stored results. These are formulas with their
 * amounts, not bare definitions.
 */
const CORE_RATIOS = [
  ...LIQUIDITY_RATIOS,
  ...DEBT_RATIOS,
  ...ACTIVITY_RATIOS,
  ...PROFITABILITY_RATIOS,
  ...GROWTH_AND_CASH_RATIOS,
];

/**
 * Drops the amounts and keeps the definitions, still without the current ratio.
 */
export const RATIO_LIBRARY: readonly RatioDefinition[] = CORE_RATIOS.map(({ def }) => def);
/** The ratios that every run stores, in their order. */
export const ALL_RATIO_DEFS: readonly RatioDefinition[] = [CURRENT_RATIO_DEF, ...RATIO_LIBRARY];
/**
 * Also decides in `DUVENKA_FORMULA_MAP` whether a code is reported under `zv` or under `ext`.
 */
export const CORE_CODES: ReadonlySet<string> = new Set(ALL_RATIO_DEFS.map(({ code }) => code));
/**
 * Derived from the amounts of each formula, so a new ratio is sorted in without a list to
 * maintain. The current ratio is left out, as it is built from two balance sheet totals.
 */
export const INCOME_BASED_CODES: ReadonlySet<string> = new Set(
  [...CORE_RATIOS, ...EXTENDED_RATIOS].filter(restsOnIncome).map(({ def }) => def.code),
);
/**
 * `restsOnLiabilities` judges formulas, and the current ratio has just a definition here, so its
 * code is added by hand; its denominator is the short-term liabilities.
 */
export const LIABILITY_BASED_CODES: ReadonlySet<string> = new Set([
  CURRENT_RATIO_DEF.code,
  ...[...CORE_RATIOS, ...EXTENDED_RATIOS].filter(restsOnLiabilities).map(({ def }) => def.code),
]);
export const EXTENDED_RATIO_DEFS: readonly RatioDefinition[] = EXTENDED_RATIOS.map(({ def }) => def);

/** Each formula of the Duvenka library that a definition cites, with the ratio that stands for it. */
export const DUVENKA_FORMULA_MAP = [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].flatMap(
  ({ code, libraryFormula }) => {
    // An empty array makes `flatMap` drop the ratio, while a single object is added as one row.
    if (!libraryFormula) return [];
    return CORE_CODES.has(code)
      ? { duvenka: libraryFormula, zv: code, ext: null, note: null }
      : {
          duvenka: libraryFormula,
          zv: null,
          ext: code,
          note: '28 oranda karşılığı yoktur; bantsız ek oran olarak eklendi.',
        };
  },
);

/**
 * Gives undefined for an unknown code, so callers must handle that. Codes have to be unique across
 * both lists, since the search stops at the first match and core definitions come first.
 */
export const findRatioDefinition = (code: string): RatioDefinition | undefined =>
  [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].find((def) => def.code === code);

/**
 * Undefined when the ratio is unknown or `findBand` has no band for that code, as with a ratio
 * whose bands are empty.
 */
export function libraryBand(ratioCode: string, bandCode: string): RatioBand | undefined {
  const def = findRatioDefinition(ratioCode);
  return def && findBand(def, bandCode);
}

/**
 * An unknown amount is expressed by null in place of the whole object; `value` itself is required.
 * Missing `sources` count as an empty list.
 */
interface SourcedAmount {
  value: Decimal;
  sources?: readonly SourceRef[];
}

/**
 * What both evaluations share; they differ in the kind of snapshot, which must be the same for the
 * current and the previous period.
 */
interface RatioInput<Snapshot> {
  current: Snapshot;
  previous: Snapshot | null;
  incomeAvailable: boolean;
  estimated: boolean;
  /**
   * Left out, it counts as true: a caller has to say explicitly that the net profit can't be
   * relied on.
   */
  netProfitReliable?: boolean | undefined;
}

export interface LibraryInput extends RatioInput<RatioSnapshot> {
  previousIsOlder?: boolean | undefined;
  operatingCashflow?: SourcedAmount | null | undefined;
  /** Why it can't be had, whatever else were loaded. */
  cashflowObstacle?: string | null | undefined;
  /** A year's consumer-price inflation as a fraction. */
  inflation?: Decimal | null | undefined;
}

/** The 27 core ratios beside the current ratio, in their order. */
export function computeRatioLibrary(
  input: LibraryInput,
  overrides?: ThresholdOverrides | null,
): RatioResult[] {
  // `netProfitReliable` is not taken out here because it needs its default below.
  const { current, previous, incomeAvailable, estimated, operatingCashflow, inflation } = input;
  // The previous period gets no cash flow, so its `operatingCashflow` is null. An obstacle that is
  // null, missing or empty spreads nothing, and the key `obstacles` is then absent.
  const context = {
    current: {
      ...baseAmounts(current, operatingCashflow),
      ...(input.cashflowObstacle && { obstacles: { operatingCashflow: input.cashflowObstacle } }),
    },
    previous: previous && baseAmounts(previous),
    previousIsOlder: input.previousIsOlder,
    overrides: toOverrideMap(overrides),
    incomeAvailable,
    netProfitReliable: input.netProfitReliable ?? true,
    estimated,
    // Asked with the current snapshot, so what the previous period looked like has no influence on
    // whether a ratio applies.
    notApplicable: (code: string) => notApplicableReason(code, current),
    inflation,
  };
  return CORE_RATIOS.map((formula) => computeRatio(formula, context));
}

export interface ExtendedInput extends RatioInput<ExtendedRatioSnapshot> {
  /** Principal and interest that fall due in the period. */
  debtService: SourcedAmount | null;
}

/**
 * Takes no threshold overrides, inflation or `previousIsOlder`. The debt service belongs to the
 * current period; the previous one gets null for it.
 */
export function computeExtendedRatios(input: ExtendedInput): RatioResult[] {
  const { current, previous, incomeAvailable, estimated, debtService } = input;
  const context = {
    current: extendedAmounts(current, debtService),
    previous: previous && extendedAmounts(previous, null),
    overrides: toOverrideMap(null),
    incomeAvailable,
    netProfitReliable: input.netProfitReliable ?? true,
    estimated,
    // Instalments may be due of a loan that was taken up after the period.
    notApplicable: (code: string) => (debtService ? null : notApplicableReason(code, current.base)),
  };
  return EXTENDED_RATIOS.map((formula) => computeRatio(formula, context));
}

/**
 * Being a `const`, this exists once the module has finished loading; the functions above may use
 * it because they run later.
 */
const baseAmounts = (snapshot: RatioSnapshot, operatingCashflow?: SourcedAmount | null): PeriodAmounts => {
  // The cash flow key comes after the spread, so its sources replace what the snapshot might hold
  // under the same key.
  const sources: Partial<Record<AmountKey, readonly SourceRef[]>> = {
    ...snapshot.sources,
    operatingCashflow: operatingCashflow?.sources ?? [],
  };
  return {
    months: snapshot.periodMonths,
    values: { ...knownAmounts(snapshot), operatingCashflow: operatingCashflow?.value ?? null },
    // Keeps the order of the asked keys; a key without sources adds nothing.
    sourcesOf: (keys) => keys.flatMap((key) => sources[key] ?? []),
    // The indirect cash flow is derived from changes of the balance sheet.
    estimatedKeys: ['operatingCashflow', ...(snapshot.estimatedKeys ?? [])],
    open: snapshot.open,
  };
};

/**
 * Counterpart of `baseAmounts` for extended snapshots. `extras` are spread after the base amounts
 * and win on an equal key; `debtService` comes last.
 */
function extendedAmounts(snapshot: ExtendedRatioSnapshot, debtService: SourcedAmount | null): PeriodAmounts {
  const { base, extras, estimatedKeys } = snapshot;
  return {
    months: base.periodMonths,
    values: { ...knownAmounts(base), ...extras, debtService: debtService?.value ?? null },
    // Asked key by key because the sources of the debt service come from the caller and the rest
    // from the snapshot.
    sourcesOf: (keys) =>
      keys.flatMap((key) =>
        key === 'debtService' ? (debtService?.sources ?? []) : extendedSources(snapshot, [key]),
      ),
    estimatedKeys: [...estimatedKeys, ...(base.estimatedKeys ?? [])],
    obstacles: snapshot.obstacles,
    open: base.open,
  };
}
