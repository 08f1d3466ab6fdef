// Return on equity as the product of margin, efficiency and leverage, on period-end balances.

import {
  type BaseKey,
  EMPTY_EXTRAS,
  type ExtendedRatioSnapshot,
  type RatioSnapshot,
} from '../../analiz/snapshot/amounts.ts';
import { extendedSources } from '../../analiz/snapshot/extended-snapshot.ts';
import { ebitOf } from '../../analiz/tablolar/income/ebit.ts';
import { type Decimal, HUNDRED, ONE, toRatio, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { type FigureUnit, figure, missing } from '../../money/figure.ts';
import {
  annualizationFactor,
  annualizationText,
  isInterimPeriod,
} from '../../sirket/periods/period-length.ts';
import { formatRatio } from '../../text/display.ts';
import { formatFraction } from '../../text/numbers.ts';

/**
 * The order has meaning: factors are listed in it, the bridge replaces them in it, and
 * computeDupont takes its three values by position. Reordering would change the bridge's effects
 * and mix up the names there.
 */
export const ORDER3 = ['NET_MARJ', 'AKTIF_DEVIR', 'OZKAYNAK_CARPANI'] as const;
/**
 * The first three multiply to NET_MARJ, as profit before tax and EBIT cancel out. The last two are
 * the same as in ORDER3, so both splits give the same return.
 */
export const ORDER5 = ['VERGI_YUKU', 'FAIZ_YUKU', 'FVOK_MARJ', 'AKTIF_DEVIR', 'OZKAYNAK_CARPANI'] as const;
export type DupontCode = (typeof ORDER3)[number] | (typeof ORDER5)[number];
export type DupontStages = 3 | 5;

export const orderOf = (stages: DupontStages): readonly DupontCode[] => (stages === 3 ? ORDER3 : ORDER5);

interface FactorLabel {
  label: string;
  formula: string;
  unit: FigureUnit;
  /**
   * The snapshot amounts whose sources are shown with the factor. EBIT has no key of its own in
   * the table below and is represented by profit before tax and finance expense.
   */
  keys: readonly BaseKey[];
}

/**
 * The formulas are text for display. The calculation itself stands in rawFactors, so a change to
 * one has to be made in the other as well.
 */
export const DUPONT_LABELS: Readonly<Record<DupontCode, FactorLabel>> = {
  NET_MARJ: {
    label: 'Net kâr marjı',
    formula: 'Net kâr / Net satışlar',
    unit: 'yuzde',
    keys: ['netProfit', 'netSales'],
  },
  VERGI_YUKU: {
    label: 'Vergi yükü',
    formula: 'Net kâr / Vergi öncesi kâr',
    unit: 'kat',
    keys: ['netProfit', 'profitBeforeTax'],
  },
  FAIZ_YUKU: {
    label: 'Faiz yükü',
    formula: 'Vergi öncesi kâr / FVÖK',
    unit: 'kat',
    keys: ['profitBeforeTax', 'financeExpense'],
  },
  FVOK_MARJ: {
    label: 'FVÖK marjı',
    formula: 'FVÖK / Net satışlar',
    unit: 'yuzde',
    keys: ['profitBeforeTax', 'financeExpense', 'netSales'],
  },
  AKTIF_DEVIR: {
    label: 'Aktif devir hızı',
    formula: 'Net satışlar / Aktif toplamı',
    unit: 'kat',
    keys: ['netSales', 'aktif'],
  },
  OZKAYNAK_CARPANI: {
    label: 'Özkaynak çarpanı',
    formula: 'Aktif toplamı / Özkaynaklar',
    unit: 'kat',
    keys: ['aktif', 'ozkaynak'],
  },
};

export type FactorValues = ReadonlyMap<DupontCode, Decimal>;

/** What makes a year's flow of the period's; a period of a year or more stays as it is. */
export const yearFactor = (months: number): Decimal =>
  isInterimPeriod(months) ? annualizationFactor(months) : ONE;

/** The unrounded factors and their product, or why the period has none. */
export function rawFactors(
  snapshot: ExtendedRatioSnapshot,
  stages: DupontStages,
): { values: FactorValues; roe: Decimal } | { reason: string; notCalculable?: true } {
  const { netProfit, netSales, aktif, ozkaynak, periodMonths } = snapshot.base;
  // Null is what stops here. A profit of zero or a loss goes on and gives a zero or negative
  // margin and return.
  if (!netProfit || !netSales)
    return { reason: 'DuPont ayrıştırması için gelir tablosu (net satış ve dönem net kârı) gerekir.' };
  // From here the inputs are known but can't serve as divisors. notCalculable tells callers this
  // apart from missing input, so that they name nothing to be supplied.
  if (netSales.lte(0))
    return {
      notCalculable: true,
      reason: 'Net satışlar sıfır veya negatif olduğu için DuPont ayrıştırması yapılamadı.',
    };
  if (aktif.lte(0))
    return {
      notCalculable: true,
      reason: 'Aktif toplamı sıfır olduğu için DuPont ayrıştırması yapılamadı.',
    };
  // A loss over negative equity would come out as a good return: −50 / −100 = 0.5.
  if (ozkaynak.lte(0))
    return {
      notCalculable: true,
      reason:
        'Özkaynak sıfır veya negatif olduğu için özkaynak çarpanı ve ROE anlamlı değildir; DuPont ayrıştırması yapılmadı.',
    };

  // Only flows are brought to a year; assets and equity are balances and stay. The margin needs no
  // factor, since it would cancel out. With a factor of 2, profit 60, sales 600, assets 1000 and
  // equity 400 give 0.3, which is 0.1 × 1.2 × 2.5.
  const roe = netProfit.times(yearFactor(periodMonths)).dividedBy(ozkaynak);
  const values = new Map<DupontCode, Decimal>([
    ['AKTIF_DEVIR', netSales.times(yearFactor(periodMonths)).dividedBy(aktif)],
    ['OZKAYNAK_CARPANI', aktif.dividedBy(ozkaynak)],
  ]);
  // Returns before profit before tax is looked at, so a period without it still has its three
  // factors. The map isn't filled in display order; callers go through orderOf.
  if (stages === 3) return { roe, values: values.set('NET_MARJ', netProfit.dividedBy(netSales)) };

  const { profitBeforeTax } = snapshot.extras;
  const ebit = ebitOf(snapshot);
  if (!profitBeforeTax || !ebit)
    return {
      reason: '5 aşamalı ayrıştırma için gelir tablosunda vergi öncesi kâr ve finansman giderleri gerekir.',
    };
  // Two losses would divide into a harmless-looking ratio, −20 / −40 = 0.5, so both amounts must
  // be positive. Net profit may still be negative here and then makes the tax factor negative.
  if (profitBeforeTax.lte(0) || ebit.lte(0))
    return {
      notCalculable: true,
      reason:
        'Vergi öncesi kâr veya FVÖK sıfır ya da negatif olduğunda vergi ve faiz yükü bileşenleri anlamlı değildir; 3 aşamalı ayrıştırmaya bakın.',
    };
  // Profit 60, before tax 80, EBIT 100 and sales 600 give 0.75 × 0.8 × 1/6 = 0.1, the plain net
  // margin.
  values.set('VERGI_YUKU', netProfit.dividedBy(profitBeforeTax));
  values.set('FAIZ_YUKU', profitBeforeTax.dividedBy(ebit));
  return { roe, values: values.set('FVOK_MARJ', ebit.dividedBy(netSales)) };
}

/**
 * Either available with a full list of factors, or not available with a reason and an empty list.
 */
export interface DupontDecomposition {
  stages: DupontStages;
  available: boolean;
  reason: string | null;
  roe: Figure;
  factors: { code: DupontCode; label: string; formula: string; figure: Figure }[];
}

export const roeSources = (snapshot: ExtendedRatioSnapshot) =>
  extendedSources(snapshot, ['netProfit', 'ozkaynak']);

/**
 * Ends without a full stop because callers continue the sentence.
 */
export const annualisedText = (months: number): string =>
  `Ara dönem: aktif devir hızı ve ROE yıllıklandırıldı (${annualizationText(months)})`;

export function decompose(
  snapshot: ExtendedRatioSnapshot,
  stages: DupontStages,
  estimated: boolean,
): DupontDecomposition {
  const raw = rawFactors(snapshot, stages);
  if ('reason' in raw) {
    const { notCalculable } = raw;
    // For a period that can't be calculated the list of missing inputs stays empty, as entering
    // more data wouldn't help.
    const roe = {
      ...missing(raw.reason, roeSources(snapshot), notCalculable ? [] : ['DuPont girdileri'], 'yuzde'),
      ...(notCalculable && { notCalculable }),
    };
    return { stages, available: false, reason: raw.reason, roe, factors: [] };
  }
  const { periodMonths } = snapshot.base;
  const note = isInterimPeriod(periodMonths)
    ? `${annualisedText(periodMonths)}; değer tahminidir.`
    : undefined;
  // An interim period makes each figure an estimate, even the margins that aren't annualised. The
  // note itself goes just to the return and the asset turnover.
  const status = estimated || note ? 'tahmini' : 'kesin';
  return {
    stages,
    available: true,
    reason: null,
    roe: figure(toRatio(raw.roe), roeSources(snapshot), { unit: 'yuzde', status, note }),
    factors: orderOf(stages).map((code) => {
      const { label, formula, unit, keys } = DUPONT_LABELS[code];
      // Looking up the values with the same stages that rawFactors got means each code is present;
      // ZERO merely satisfies the type of get.
      const options = { unit, status, note: code === 'AKTIF_DEVIR' ? note : undefined } as const;
      return {
        code,
        label,
        formula,
        figure: figure(toRatio(raw.values.get(code) ?? ZERO), extendedSources(snapshot, keys), options),
      };
    }),
  };
}

/**
 * Without a result the four numbers are null, and narrative holds the reason instead of the
 * equation.
 */
export interface DupontSummary {
  available: boolean;
  roe: Decimal | null;
  netMargin: Decimal | null;
  assetTurnover: Decimal | null;
  equityMultiplier: Decimal | null;
  narrative: string;
  figure: Figure;
}

/** The three factors in one paragraph. */
export function computeDupont(snapshot: RatioSnapshot): DupontSummary {
  // The three-factor split reads nothing but the base amounts, so empty extras are enough to make
  // a plain snapshot fit rawFactors.
  const extended = { base: snapshot, extras: EMPTY_EXTRAS, extraSources: {}, estimatedKeys: [] };
  const sources = extendedSources(extended, ['netProfit', 'netSales', 'aktif', 'ozkaynak']);
  const raw = rawFactors(extended, 3);
  if ('reason' in raw) {
    const narrative = raw.reason;
    return {
      available: false,
      roe: null,
      netMargin: null,
      assetTurnover: null,
      equityMultiplier: null,
      narrative,
      figure: {
        ...missing(narrative, sources, raw.notCalculable ? [] : ['net satış / net kâr'], 'yuzde'),
        ...(raw.notCalculable && { notCalculable: true }),
      },
    };
  }
  // Bound in the order of ORDER3 and rounded at once.
  const [netMargin = ZERO, assetTurnover = ZERO, equityMultiplier = ZERO] = ORDER3.map((code) =>
    toRatio(raw.values.get(code) ?? ZERO),
  );
  // Multiplies the rounded factors instead of taking raw.roe, so the last digits can differ from
  // the return that decompose gives.
  const roe = toRatio(netMargin.times(assetTurnover).times(equityMultiplier));
  // The margin is weighed in percent and the other two as plain ratios. A margin of 0.05 counts as
  // 5 and beats a turnover of 1.2 and a multiplier of 2.5; on a tie the earlier entry stays.
  const driver = [
    { name: 'kâr marjı', size: netMargin.times(HUNDRED).abs() },
    { name: 'aktif devri', size: assetTurnover },
    { name: 'kaldıraç çarpanı', size: equityMultiplier },
  ].reduce((largest, next) => (next.size.gt(largest.size) ? next : largest));
  const months = snapshot.periodMonths;
  // False for a full year, which drops both the closing sentence of the narrative and the
  // estimated status with its note.
  const interim =
    isInterimPeriod(months) &&
    `Ara dönem: aktif devri ve ROE yıllıklandırıldı (${annualizationText(months)})`;
  return {
    available: true,
    roe,
    netMargin,
    assetTurnover,
    equityMultiplier,
    narrative: `ROE ${formatFraction(roe, 2)} = net marj ${formatFraction(netMargin, 2)} × aktif devri ${formatRatio(assetTurnover)} × özkaynak çarpanı ${formatRatio(equityMultiplier)}. Getirinin baskın sürücüsü: ${driver.name}. Kaldıraç kaynaklı ROE, marj kaynaklı ROE ile aynı kalitede değildir; sürdürülebilirlik için marj ve devir bileşenleri izlenmelidir.${interim ? ` ${interim}.` : ''}`,
    figure: figure(roe, sources, {
      unit: 'yuzde',
      ...(interim && { status: 'tahmini', note: `${interim}; değer tahminidir.` }),
    }),
  };
}
