/*
 * Computes five balance sheet ratios twice, as reported and as an adjustment would leave them. The
 * totals are restated by growing the non-monetary parts with one factor, and equity is then found
 * again as assets less debt. Both passes use the same ratio definitions, so reported and adjusted
 * values stay comparable. A ratio that can't be had comes back as a figure with a note, and the
 * kind of that figure tells whether an index is lacking or the ratio has no meaning.
 */
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toRatio } from '#shared/money/decimal.ts';
import { estimated, type Figure, type FigureUnit, figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { INFLATION_NO_SERIES_MESSAGE, INFLATION_PARAMETER_CODES } from './law.ts';
import type { BalanceTotals } from './records.ts';

/**
 * Amounts before adjustment, as parts of the totals they are added to; the factor gives only their
 * increase.
 */
export interface NonMonetaryAmounts {
  nmCurrentAssets: Decimal;
  nmNonCurrentAssets: Decimal;
  nmCurrentLiabilities: Decimal;
  nmNonCurrentLiabilities: Decimal;
}

export interface RatioRow {
  code: string;
  name: string;
  unit: 'kat' | '%';
  reported: Figure;
  adjusted: Figure;
}

interface Ratio extends Pick<RatioRow, 'code' | 'name' | 'unit'> {
  /**
   * Returned as a pair and not yet divided, so that one place can test the denominator for all
   * ratios. netMonetary is passed separately because the totals don't contain it.
   */
  terms(totals: BalanceTotals, netMonetary: Decimal): readonly [numerator: Decimal, denominator: Decimal];
}

const debt = ({ kvyk, uvyk }: Pick<BalanceTotals, 'kvyk' | 'uvyk'>) => kvyk.plus(uvyk);

const RATIOS: readonly Ratio[] = [
  { code: 'CARI_ORAN', name: 'Cari Oran', unit: 'kat', terms: (sheet) => [sheet.donen, sheet.kvyk] },
  {
    code: 'BORC_AKTIF',
    name: 'Kaldıraç Oranı (Toplam Borç / Aktif)',
    unit: '%',
    terms: (sheet) => [debt(sheet), sheet.aktif],
  },
  {
    code: 'OZKAYNAK_ORANI',
    name: 'Özkaynak Oranı',
    unit: '%',
    terms: (sheet) => [sheet.ozkaynak, sheet.aktif],
  },
  {
    code: 'BORC_OZKAYNAK',
    name: 'Borç / Özkaynak Oranı',
    unit: 'kat',
    terms: (sheet) => [debt(sheet), sheet.ozkaynak],
  },
  {
    code: 'NET_PARASAL_AKTIF',
    name: 'Net Parasal Pozisyon / Aktif',
    unit: '%',
    // Monetary items don't change with the adjustment, so only the denominator grows: 100 of 1,000
    // is 10%, and 100 of 1,250 is 8%.
    terms: (sheet, netMonetary) => [netMonetary, sheet.aktif],
  },
];

const REPORTED = [src('tablo', 'BILANCO', 'Raporlanan bilanço (analiz çalıştırması)')];

/**
 * The adjustment's effect on equity is whatever keeps the balance sheet equal, so equity must be
 * derived after the other totals. Assets of 1,000 and debts of 600 leave 400; if only the assets
 * grow to 1,100, equity becomes 500.
 */
const withEquity = (totals: Omit<BalanceTotals, 'ozkaynak'>): BalanceTotals => ({
  ...totals,
  ozkaynak: totals.aktif.minus(debt(totals)),
});

/**
 * Equity isn't summed from class 5. As the difference, it also includes a result that still lies
 * on the income accounts.
 */
export const totalsFromLines = (lines: readonly ParsedMizanLine[]): BalanceTotals =>
  withEquity({
    donen: accountSum(lines, ['1'], 'borc'),
    aktif: accountSum(lines, ['1', '2'], 'borc'),
    kvyk: accountSum(lines, ['3'], 'alacak'),
    uvyk: accountSum(lines, ['4'], 'alacak'),
  });

/**
 * The factor is the growth alone, 0.25 for a coefficient of 1.25; passing the coefficient itself
 * would count the original amounts twice. With assets of 1,000, of which 400 are non-monetary, it
 * gives 1,000 + 400 × 0.25 = 1,100.
 */
const adjustedTotals = (totals: BalanceTotals, factor: Decimal, amounts: NonMonetaryAmounts): BalanceTotals =>
  withEquity({
    donen: totals.donen.plus(amounts.nmCurrentAssets.times(factor)),
    aktif: totals.aktif.plus(amounts.nmCurrentAssets.plus(amounts.nmNonCurrentAssets).times(factor)),
    kvyk: totals.kvyk.plus(amounts.nmCurrentLiabilities.times(factor)),
    uvyk: totals.uvyk.plus(amounts.nmNonCurrentLiabilities.times(factor)),
  });

/** No ratio, though nothing that somebody could bring is missing. */
const without = (note: string, unit: FigureUnit, sources?: typeof REPORTED): Figure => ({
  ...missing(note, sources, [], unit),
  notCalculable: true,
});

/** The ratios as reported and as an adjustment would leave them; `factor` is what one non-monetary lira grows by. */
export function ratioRows(
  totals: BalanceTotals,
  factor: Decimal | null,
  nonMonetary: NonMonetaryAmounts,
  netMonetary: Decimal,
  alreadyAdjusted: boolean,
): RatioRow[] {
  const quotient = ({ terms }: Ratio, sheet: BalanceTotals) => {
    const [numerator, denominator] = terms(sheet, netMonetary);
    // A negative denominator is refused like zero: with negative equity, debt to equity would turn
    // negative and read as a low ratio.
    return denominator.greaterThan(0) ? toRatio(numerator.dividedBy(denominator)) : null;
  };
  const reported = (ratio: Ratio, unit: FigureUnit) => {
    const value = quotient(ratio, totals);
    return value
      ? figure(value, REPORTED, { unit })
      : without('Payda sıfır veya negatif olduğu için oran hesaplanamadı.', unit, REPORTED);
  };
  const adjusted = (ratio: Ratio, unit: FigureUnit) => {
    // Comes before the test of the factor, so a trial balance that is already adjusted doesn't ask
    // the user for an index it has no use for.
    if (alreadyAdjusted)
      return without('Mizan düzeltilmiş görünüyor; raporlanan değer düzeltilmiş değerdir.', unit);
    // Only null means that no factor is known; a factor of zero is a Decimal object and passes,
    // leaving the totals as they are.
    if (!factor)
      return missing(INFLATION_NO_SERIES_MESSAGE, [], [INFLATION_PARAMETER_CODES.value.yiUfe], unit);
    const value = quotient(ratio, adjustedTotals(totals, factor, nonMonetary));
    // Tested anew, because growing liabilities can bring equity to zero or below although the
    // reported ratio had a valid denominator.
    if (!value)
      return without('Düzeltilmiş paydada sıfır veya negatif değer çıktığı için oran hesaplanamadı.', unit);
    return estimated(
      value,
      REPORTED,
      'Tahmini düzeltilmiş değer: parasal olmayan aktif ve yükümlülükler katsayıyla büyütüldü, özkaynak bilanço denkliğinden bulundu (tek katsayı varsayımı).',
      unit,
    );
  };
  return RATIOS.map((ratio) => {
    const { code, name, unit } = ratio;
    const figureUnit = unit === '%' ? 'yuzde' : 'kat';
    return { code, name, unit, reported: reported(ratio, figureUnit), adjusted: adjusted(ratio, figureUnit) };
  });
}
