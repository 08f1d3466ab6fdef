/*
 * Holds the model as data: the intercept, seven indices that compare two years, and the accruals,
 * which stand apart. Each index gives the ratio of one period, and dividing the current year's by
 * the previous one's makes the index. Ratios are turned so that a rise is what the index warns of,
 * and a ratio that can't be formed is null instead of a misleading number.
 */
import { type Decimal, ONE } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import type { BeneishAmounts, BeneishField } from './period.ts';

export const BENEISH_SOURCE =
  'M. D. Beneish, "The Detection of Earnings Manipulation", Financial Analysts Journal 55/5 (1999).';

/**
 * Kept as text, like the coefficients, so that it becomes a decimal without passing through a
 * binary fraction.
 */
export const BENEISH_INTERCEPT = defined<string>('-4.84', BENEISH_SOURCE, '1999-09-01');

interface VariableDefinition {
  name: string;
  formula: string;
  coefficient: string;
  /** A company without change stands in for a value that can't be computed. */
  neutralWhenMissing: boolean;
}

/** A variable that compares a ratio of the period with that of the year before. */
interface IndexDefinition extends VariableDefinition {
  code: string;
  fields: readonly BeneishField[];
  /** Turned so that a higher one is the suspicious one. */
  ratio: (period: BeneishAmounts) => Decimal | null;
  /**
   * Puts one period's ratio in words. Where the ratio is held upside down, this must turn it back.
   */
  text: (ratio: Decimal) => string;
  missingText: string;
  /** What an index above 1 says. */
  growth: string;
  /** What one below 1 says, where the coefficient is negative and so that raises the score. */
  decline?: string;
}

/** None when an amount is unknown or the divisor isn't positive. */
const quotient = (a: Decimal | null, b: Decimal | null): Decimal | null =>
  a && b?.greaterThan(0) ? a.dividedBy(b) : null;
/**
 * Null as soon as one amount is unknown, so that a partial sum never passes for a whole one. An
 * amount of zero is known and is added.
 */
const sum = (a: Decimal | null, b: Decimal | null) => a && b && a.plus(b);
const percent = (ratio: Decimal) => formatPercent(ratio);
/**
 * For ratios held upside down: 2.5 is shown as the margin of 40% it stands for. Zero is shown as
 * it is, since it can't be divided by.
 */
const inversePercent = (ratio: Decimal) =>
  ratio.isZero() ? formatPercent(ratio) : percent(ONE.dividedBy(ratio));

export const BENEISH_INDICES: readonly IndexDefinition[] = [
  {
    code: 'DSRI',
    name: 'Alacak gün endeksi',
    formula: '(Alacaklar / Net satışlar) cari ÷ önceki',
    coefficient: '0.920',
    neutralWhenMissing: false,
    fields: ['receivables', 'sales'],
    ratio: ({ receivables, sales }) => quotient(receivables, sales),
    text: percent,
    missingText: 'İki dönemin alacakları ve net satışları gerekir.',
    growth: 'alacaklar satışlardan hızlı büyüdü',
  },
  {
    code: 'GMI',
    name: 'Brüt kâr marjı endeksi',
    formula: '(Brüt kâr / Net satışlar) önceki ÷ cari',
    coefficient: '0.528',
    neutralWhenMissing: false,
    fields: ['sales', 'cogs'],
    // Sales over gross profit, so the ratio rises as the margin falls: 1000 / (1000 - 600) = 2.5,
    // and with costs of 800 it is 5. Without a positive gross profit there is none.
    ratio: ({ sales, cogs }) => quotient(sales, sales && cogs && sales.minus(cogs)),
    text: inversePercent,
    missingText: 'İki dönemde de satışların maliyeti ve pozitif brüt kâr gerekir.',
    growth: 'brüt kâr marjı geriledi',
  },
  {
    code: 'AQI',
    name: 'Varlık kalitesi endeksi',
    formula: '(1 − (Dönen varlıklar + Maddi duran varlıklar) / Aktif) cari ÷ önceki',
    coefficient: '0.404',
    neutralWhenMissing: true,
    fields: ['currentAssets', 'ppe', 'totalAssets'],
    ratio: ({ currentAssets, ppe, totalAssets }) => {
      // The share of current and fixed assets. With (500 + 300) / 1000 = 0.8, the rest is 0.2; an
      // unknown share stays null instead of being taken from 1.
      const tangible = quotient(sum(currentAssets, ppe), totalAssets);
      return tangible && ONE.minus(tangible);
    },
    text: percent,
    missingText: 'İki dönemin aktif toplamı pozitif olmalıdır.',
    growth: 'getirisi belirsiz varlıkların payı arttı',
  },
  {
    code: 'SGI',
    name: 'Satış büyüme endeksi',
    formula: 'Net satışlar cari ÷ önceki',
    coefficient: '0.892',
    neutralWhenMissing: false,
    fields: ['sales'],
    // The amount itself, not a share: the index of sales compares the two years directly, which is
    // why its text is money and not a percentage.
    ratio: ({ sales }) => sales,
    text: (sales) => formatTRY(sales),
    missingText: 'İki dönemin net satışları gerekir.',
    growth: 'satışlar büyüdü',
  },
  {
    code: 'DEPI',
    name: 'Amortisman endeksi',
    formula: '(Amortisman / (Amortisman + Maddi duran varlıklar)) önceki ÷ cari',
    coefficient: '0.115',
    neutralWhenMissing: true,
    fields: ['depreciation', 'ppe'],
    // Upside down as well: (30 + 300) / 30 = 11, which the text shows as about 9%. Slower
    // depreciation makes it larger, and a depreciation of zero gives no ratio.
    ratio: ({ depreciation, ppe }) => quotient(sum(depreciation, ppe), depreciation),
    text: inversePercent,
    missingText: 'İki dönemin amortismanı gerekir.',
    growth: 'amortisman oranı düştü',
  },
  {
    code: 'SGAI',
    name: 'Faaliyet gideri endeksi',
    formula: '(Faaliyet giderleri / Net satışlar) cari ÷ önceki',
    coefficient: '-0.172',
    neutralWhenMissing: true,
    fields: ['sga', 'sales'],
    // The coefficient is negative, so a growing share lowers the score. An index of 0.5 takes off
    // 0.086 instead of 0.172 and so raises it by 0.086 against no change.
    ratio: ({ sga, sales }) => quotient(sga, sales),
    text: percent,
    missingText: 'İki dönemin faaliyet giderleri ve net satışları gerekir.',
    growth: 'faaliyet giderleri satışlardan hızlı büyüdü',
    decline: 'faaliyet giderlerinin satışlardaki payı azaldı; modelde bu azalış skoru yükseltir',
  },
  {
    code: 'LVGI',
    name: 'Kaldıraç endeksi',
    formula: '((Kısa vadeli borçlar + Uzun vadeli mali borçlar) / Aktif) cari ÷ önceki',
    coefficient: '-0.327',
    neutralWhenMissing: false,
    fields: ['currentLiabilities', 'longTermDebt', 'totalAssets'],
    // Also weighed negatively: when debts fall from 0.3 to 0.15 of assets, the index of 0.5 raises
    // the score by 0.1635.
    ratio: ({ currentLiabilities, longTermDebt, totalAssets }) =>
      quotient(sum(currentLiabilities, longTermDebt), totalAssets),
    text: percent,
    missingText: 'İki dönemin aktif toplamı pozitif olmalıdır.',
    growth: 'borçların aktifteki payı arttı',
    decline: 'borçların aktifteki payı azaldı; modelde bu azalış skoru yükseltir',
  },
];

/**
 * Kept out of the list of indices because it is a level within one period: no change means 0 here,
 * not 1, so its coefficient must not enter the neutral baseline.
 */
export const ACCRUALS: VariableDefinition & { code: 'TATA' } = {
  code: 'TATA',
  name: 'Toplam tahakkuk / aktif',
  formula: '(Net kâr − Faaliyetlerden nakit akışı) / Aktif',
  coefficient: '4.679',
  neutralWhenMissing: false,
};
