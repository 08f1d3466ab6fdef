/*
 * Computes the current ratio from balance sheet totals and explains its distance from the good
 * band. currentRatioFromSnapshot makes the light form and decides status, value and band;
 * computeCurrentRatio builds on it, adding the item lines and the target amounts. From there a
 * result can be converted to the common RatioResult, or examined for the cause of an excess, which
 * depends on the composition that only the full form fills in.
 */
import { findBand, type RatioBand, resolveBand } from '../analiz/bands.ts';
import { lacksBalances, type RatioSnapshot } from '../analiz/snapshot/amounts.ts';
import type { BalanceSheet } from '../analiz/tablolar/balance/balance-sheet.ts';
import { sectionTotal } from '../analiz/tablolar/balance/read.ts';
import { tabloRef } from '../analiz/tablolar/lines/source-refs.ts';
import { sumOf } from '../analiz/tablolar/lines/sums.ts';
import { type Decimal, decimalText, toMoney, toRatio, ZERO } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { type Figure, figure, missing } from '../money/figure.ts';
import { capitalized } from '../text/folding.ts';
import type { RatioDefinition, RatioUnit } from './definitions/definition.ts';
import { applyOverride, type ThresholdOverrides } from './definitions/overrides.ts';
import { changeFrom, noValue, type RatioResult, type RatioStatus } from './evaluation/result.ts';
import { libraryBand } from './library/library.ts';
import { CURRENT_RATIO_DEF } from './library/liquidity.ts';

/** An item of the balance sheet inside a term or the composition of current assets. */
export interface CurrentRatioItem {
  groupCode: string;
  label: string;
  amount: Decimal;
}

/** What separates the ratio from its good band, as decimal text; null where nothing does. */
export interface CurrentRatioTargets {
  /**
   * The three amounts stay null in the light form. In the full form they are set only when the
   * value lies on the matching side of the good band.
   */
  assetIncreaseToGood: string | null;
  liabilityDecreaseToGood: string | null;
  assetReleaseFromExcess: string | null;
  goodBandFloor: string | null;
  /**
   * The lower bound of the ASIRI band, which is where the excess begins.
   */
  excessBandCeiling: string | null;
  /**
   * The upper bound of the KRITIK band.
   */
  criticalCeiling: string | null;
}

interface CurrentRatioTerm {
  label: string;
  value: Decimal;
  lines: readonly CurrentRatioItem[];
}

export interface CurrentRatioResult {
  code: string;
  name: string;
  formulaText: string;
  unit: RatioUnit;
  def: RatioDefinition;
  numerator: CurrentRatioTerm;
  denominator: CurrentRatioTerm;
  netWorkingCapital: Decimal;
  composition: readonly CurrentRatioItem[];
  targets: CurrentRatioTargets;
  notes: readonly string[];
  status: RatioStatus;
  value: Decimal | null;
  band: RatioBand | null;
  figure: Figure;
}

/**
 * The item codes go into the source references and are later matched against their ids, to give
 * each term its own sources.
 */
const ASSETS = { itemCode: 'AKTIF.DONEN', label: 'Dönen Varlıklar' };
const LIABILITIES = { itemCode: 'PASIF.KVYK', label: 'Kısa Vadeli Yabancı Kaynaklar' };
/**
 * Written in lower case without a full stop, to fit inside a sentence; notes capitalise it and add
 * the stop.
 */
const NO_LIABILITIES = 'kısa vadeli yabancı kaynak sıfır veya negatif';
const NO_BALANCES = 'dönemin bilançosu yüklenmemiş';

/** The light form: without composition, lines and the amounts of the targets. */
export function currentRatioFromSnapshot(
  snapshot: Pick<RatioSnapshot, 'donen' | 'kvyk'> & Partial<RatioSnapshot>,
  overrides: ThresholdOverrides | null | undefined,
  estimated: boolean,
): CurrentRatioResult {
  const { donen, kvyk } = snapshot;
  // Sector bands must be in place before anything reads def, since both the targets and the
  // resolved band come from it.
  const def = applyOverride(CURRENT_RATIO_DEF, overrides?.[CURRENT_RATIO_DEF.code]);
  const sources = [
    tabloRef(ASSETS.itemCode, ASSETS.label, donen),
    tabloRef(LIABILITIES.itemCode, LIABILITIES.label, kvyk),
  ];
  const { code, name, formulaText, unit } = def;
  // Shared by all three outcomes, so even a ratio without a value still shows its terms, working
  // capital and band limits.
  const common = {
    code,
    name,
    formulaText,
    unit,
    def,
    numerator: { label: ASSETS.label, value: donen, lines: [] },
    denominator: { label: LIABILITIES.label, value: kvyk, lines: [] },
    netWorkingCapital: toMoney(donen.minus(kvyk)),
    composition: [],
    targets: {
      assetIncreaseToGood: null,
      liabilityDecreaseToGood: null,
      assetReleaseFromExcess: null,
      goodBandFloor: findBand(def, 'IYI')?.min ?? null,
      excessBandCeiling: findBand(def, 'ASIRI')?.min ?? null,
      criticalCeiling: findBand(def, 'KRITIK')?.max ?? null,
    },
    notes: [],
  };
  // Checked before the liabilities, so that a balance sheet that was never loaded is reported as
  // missing data and not as liabilities of zero.
  if (lacksBalances(snapshot))
    return {
      ...common,
      notes: [`${capitalized(NO_BALANCES)}.`],
      status: 'INSUFFICIENT_DATA',
      value: null,
      band: null,
      figure: missing(`Cari oran hesaplanamadı: ${NO_BALANCES}.`, [], ['dönemin bilançosu'], 'kat'),
    };
  // Besides avoiding division by zero, this rejects negative liabilities, whose quotient would
  // have a sign that says nothing about liquidity.
  if (kvyk.lessThanOrEqualTo(0)) {
    const note = `Cari oran hesaplanamadı: ${NO_LIABILITIES}.`;
    return {
      ...common,
      status: 'NOT_CALCULABLE',
      value: null,
      band: null,
      figure: { ...missing(note, sources, [], 'kat'), notCalculable: true },
    };
  }
  const value = toRatio(donen.dividedBy(kvyk));
  return {
    ...common,
    status: estimated ? 'ESTIMATED' : 'CALCULATED',
    value,
    band: resolveBand(def, value),
    figure: figure(value, sources, { unit: 'kat', status: estimated ? 'tahmini' : 'kesin' }),
  };
}

/** The full form of a run: with what current assets consist of and how far the good band is. */
export function computeCurrentRatio(
  sheet: BalanceSheet,
  overrides?: ThresholdOverrides | null,
): CurrentRatioResult {
  // The ratio itself uses only donen and kvyk; the other totals are there for the check on missing
  // balances, which receives the whole snapshot.
  const snapshot = {
    donen: sectionTotal(sheet, 'DONEN'),
    kvyk: sectionTotal(sheet, 'KVYK'),
    uvyk: sectionTotal(sheet, 'UVYK'),
    ozkaynak: sectionTotal(sheet, 'OZKAYNAK'),
    aktif: sheet.totalAssets,
  };
  const light = currentRatioFromSnapshot(snapshot, overrides, false);
  // A section may be spread over several parts of the sheet, so the groups of every matching part
  // are gathered.
  const itemsOf = (section: string): CurrentRatioItem[] =>
    sheet.sections
      .filter((part) => part.section === section)
      .flatMap(({ groups }) => groups.map(({ groupCode, label, amount }) => ({ groupCode, label, amount })));
  const assets = itemsOf('DONEN');
  // Spreads the light result first, so that only lines, composition, amounts and notes are
  // replaced and the status and value stay as computed.
  return {
    ...light,
    numerator: { ...light.numerator, lines: assets },
    denominator: { ...light.denominator, lines: itemsOf('KVYK') },
    composition: assets,
    targets: { ...light.targets, ...targetAmounts(light) },
    notes: light.status === 'NOT_CALCULABLE' ? [`${capitalized(NO_LIABILITIES)}.`] : light.notes,
  };
}

/**
 * Returns only the amounts that apply; the caller spreads them over the nulls of the light form.
 */
function targetAmounts({
  numerator,
  denominator,
  targets,
  value,
}: CurrentRatioResult): Partial<CurrentRatioTargets> {
  const { goodBandFloor, excessBandCeiling } = targets;
  if (!value) return {};
  const assets = numerator.value;
  const liabilities = denominator.value;
  const money = (amount: Decimal) => decimalText(toMoney(amount));
  // With assets of 120, liabilities of 100 and a floor of 1.5, assets must rise by 100 × 1.5 − 120
  // = 30, or liabilities fall by 100 − 120 / 1.5 = 20. Each amount assumes the other side stays
  // unchanged. If the excess began at 3, assets of 400 would have 400 − 100 × 3 = 100 to release.
  return {
    ...(goodBandFloor &&
      value.lessThan(goodBandFloor) && {
        assetIncreaseToGood: money(liabilities.times(goodBandFloor).minus(assets)),
        liabilityDecreaseToGood: money(liabilities.minus(assets.dividedBy(goodBandFloor))),
      }),
    ...(excessBandCeiling &&
      value.greaterThanOrEqualTo(excessBandCeiling) && {
        assetReleaseFromExcess: money(assets.minus(liabilities.times(excessBandCeiling))),
      }),
  };
}

/** The current ratio in the form of the other 27. */
export function currentRatioAsLibraryResult(
  ratio: CurrentRatioResult,
  previous: Pick<RatioResult, 'value'> | null = null,
): RatioResult {
  const { def, value, band, status } = ratio;
  // Keeps just the source whose id is the item code of this term, as the figure lists the sources
  // of both together.
  const term = ({ label, value: amount }: CurrentRatioTerm, { itemCode }: typeof ASSETS) => ({
    label,
    value: amount,
    sources: ratio.figure.sources.filter(({ id }) => id === itemCode),
  });
  const numerator = term(ratio.numerator, ASSETS);
  const denominator = term(ratio.denominator, LIABILITIES);
  const prevValue = previous?.value ?? null;
  if (!value) {
    // The reason is the last note without its full stop. The light form leaves its notes empty
    // when liabilities are zero or negative, which is the case the fallback words.
    const reason = ratio.notes.at(-1)?.replace(/\.$/, '') ?? NO_LIABILITIES;
    // The figure comes after the spread so that the one already built for this ratio, with its own
    // explanation, replaces the one from noValue.
    return {
      ...noValue(def, status, reason, numerator, denominator, prevValue),
      figure: ratio.figure,
    };
  }
  return {
    def,
    code: def.code,
    status,
    value,
    band,
    numerator,
    denominator,
    prevValue,
    change: changeFrom(value, prevValue),
    figure: ratio.figure,
  };
}

/** Cash that lies idle, stock and receivables that pile up, or long-term money in short-term assets. */
export type ExcessDriver = 'nakit_fazlasi' | 'donusum_kalitesi' | 'finansman_yapisi';

export interface CurrentRatioExcess {
  driver: ExcessDriver;
  cash: Decimal;
  /**
   * Cash divided by short-term liabilities, while workingCapitalShare is receivables and stock
   * divided by current assets.
   */
  cashRatio: Decimal;
  cashThreshold: string | null;
  workingCapitalShare: Decimal;
  receivables: Decimal;
  inventory: Decimal;
}

/**
 * The groups are matched against the groupCode of the composition items, and workingCapitalShare
 * is the share from which assets count as tied up.
 */
export const CURRENT_RATIO_EXCESS_RULES = defined(
  {
    cashGroups: ['10', '11'],
    receivableGroups: ['12'],
    inventoryGroups: ['15'],
    workingCapitalShare: '0.6',
  },
  'Zevra kuralı: dönen varlıkların çoğu alacak ve stoksa yüksek cari oran nakit fazlasından gelmez.',
  '2026-10-17',
);

/** Why the current ratio lies above what the business needs. Wants the full form. */
export function analyseCurrentRatioExcess(ratio: CurrentRatioResult): CurrentRatioExcess {
  const rules = CURRENT_RATIO_EXCESS_RULES.value;
  // Sums the composition items of the given groups. The light form has an empty composition, so
  // nothing would be found there.
  const held = (groups: readonly string[]) =>
    toMoney(
      sumOf(
        ratio.composition.filter(({ groupCode }) => groups.includes(groupCode)),
        ({ amount }) => amount,
      ),
    );
  // A whole of zero or less gives a share of zero instead of a division that means nothing.
  const shareOf = (part: Decimal, whole: Decimal) =>
    whole.greaterThan(0) ? toRatio(part.dividedBy(whole)) : ZERO;
  const cash = held(rules.cashGroups);
  const receivables = held(rules.receivableGroups);
  const inventory = held(rules.inventoryGroups);
  const cashRatio = shareOf(cash, ratio.denominator.value);
  // Comes from the library's cash ratio, not from ratio.def, so overrides applied to the current
  // ratio do not move it. Without such a band the cash driver cannot be chosen.
  const cashThreshold = libraryBand('NAKIT_ORANI', 'ASIRI')?.min ?? null;
  const workingCapitalShare = shareOf(receivables.plus(inventory), ratio.numerator.value);
  const figures = { cash, cashRatio, cashThreshold, workingCapitalShare, receivables, inventory };
  // Cash is judged first and wins even where receivables and stock also pass their limit.
  if (cashThreshold && cashRatio.greaterThanOrEqualTo(cashThreshold))
    return { driver: 'nakit_fazlasi', ...figures };
  // Receivables of 150 and stock of 50 in assets of 300 make 0.67, which reaches 0.6 and points to
  // donusum_kalitesi. Below that share, finansman_yapisi remains as the explanation when neither
  // cash nor tied-up assets account for the excess.
  const tiedUp = workingCapitalShare.greaterThanOrEqualTo(rules.workingCapitalShare);
  return { driver: tiedUp ? 'donusum_kalitesi' : 'finansman_yapisi', ...figures };
}
