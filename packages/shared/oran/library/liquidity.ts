/*
 * Declares how well short-term debts are covered, as data: the current ratio as a bare definition,
 * and three further ratios as formulas with their amounts. All four share group and threshold
 * origin through one spread, and all four set something against the short-term liabilities. The
 * library spreads the formulas into its core list, while the definition goes in front of the
 * stored ones and supplies the bands for the current ratio.
 */
import { bandScale } from '../../analiz/bands.ts';
import { generalThresholds, type RatioDefinition } from '../definitions/definition.ts';
import { amount, type RatioFormula, sum } from '../evaluation/formula.ts';

/**
 * Unit and direction are not shared, because net working capital is an amount in TL and better
 * when high, while the others are multiples with a good range.
 */
const LIQUIDITY = {
  group: 'LIKIDITE',
  ...generalThresholds('Finansal analizde yaygın kullanılan genel likidite eşiği; sektöre göre değişir.'),
} as const;

/**
 * Kept out of `LIQUIDITY_RATIOS`, so `computeRatioLibrary` returns no result for it. Bands and
 * bounds alternate from low to high, and a value on a bound belongs to the band above it: 1.200 /
 * 520 = 2,31 is `IYI`, 1,5 is already `IYI`, and from 2,5 on the cover counts as excessive.
 */
export const CURRENT_RATIO_DEF: RatioDefinition = {
  ...LIQUIDITY,
  code: 'CARI_ORAN',
  name: 'Cari Oran',
  shortDescription: 'Dönen varlıkların kısa vadeli borçları kaç kez karşıladığını gösterir.',
  formulaText: 'Dönen Varlıklar / Kısa Vadeli Yabancı Kaynaklar',
  meaning: 'kısa vadeli borçları dönen varlıklarla ödeme gücünü',
  unit: 'kat',
  direction: 'bant_ici_iyi',
  bands: bandScale(
    ['KRITIK', 'Dönen varlıklar kısa vadeli borçlara yetmiyor'],
    '1',
    ['ZAYIF', 'Kısa vadeli borçlar ancak karşılanıyor'],
    '1.2',
    ['KABUL', 'Kısa vadeli borçlar sınırlı bir payla karşılanıyor'],
    '1.5',
    ['IYI', 'Kısa vadeli borçlar güvenli bir payla karşılanıyor'],
    '2.5',
    ['ASIRI', 'Dönen varlıklar kısa vadeli borçların çok üstünde'],
  ),
};

/**
 * With current assets of 1.200, stock of 400, cash of 200 and short-term debts of 520, the acid
 * test gives 800 / 520 = 1,538 and the cash ratio 200 / 520 = 0,385, both `IYI`. `NIS` uses
 * `DIFF`, so `den` is subtracted instead of divided by: 1.200 − 520 = 680. Its one bound is 0, and
 * exactly 0 falls into the upper band. None is annualized, since both sides are balances on the
 * same date.
 */
export const LIQUIDITY_RATIOS: readonly RatioFormula[] = [
  {
    def: {
      ...LIQUIDITY,
      code: 'ASIT_TEST',
      name: 'Likidite (Asit-Test) Oranı',
      shortDescription: 'Stoklar satılmadan kısa vadeli borçların ne kadarının ödenebileceğini gösterir.',
      formulaText: '(Dönen Varlıklar − Stoklar) / Kısa Vadeli Yabancı Kaynaklar',
      meaning: 'stoklara dayanmadan kısa vadeli borç ödeme gücünü',
      unit: 'kat',
      direction: 'bant_ici_iyi',
      bands: bandScale(
        ['KRITIK', 'Borçların yarısı bile stok satılmadan ödenemiyor'],
        '0.5',
        ['ZAYIF', 'Borç ödemesi stok satışına bağlı'],
        '0.8',
        ['KABUL', 'Borçların çoğu stok satılmadan ödenebiliyor'],
        '1',
        ['IYI', 'Borçlar stok satılmadan ödenebiliyor'],
        '2',
        ['ASIRI', 'Likit varlıklar kısa vadeli borçların çok üstünde'],
      ),
    },
    num: sum('Dönen varlıklar − stoklar', { donen: 1, stoklar: -1 }),
    den: amount('kvyk'),
  },
  {
    def: {
      ...LIQUIDITY,
      code: 'NAKIT_ORANI',
      name: 'Nakit Oranı',
      shortDescription:
        'Eldeki para ve menkul kıymetlerin kısa vadeli borçların ne kadarına yettiğini gösterir.',
      formulaText: '(Hazır Değerler + Menkul Kıymetler) / Kısa Vadeli Yabancı Kaynaklar',
      meaning: 'hiç tahsilat yapılmadan kısa vadeli borç ödeme gücünü',
      unit: 'kat',
      direction: 'bant_ici_iyi',
      bands: bandScale(
        ['KRITIK', 'Eldeki nakit borçların yirmide birine yetmiyor'],
        '0.05',
        ['ZAYIF', 'Eldeki nakit ani ödemelere yetmeyebilir'],
        '0.1',
        ['KABUL', 'Eldeki nakit sınırlı bir güvence sağlıyor'],
        '0.2',
        ['IYI', 'Eldeki nakit ani ödemelere yeter'],
        '0.75',
        ['ASIRI', 'Nakit, kısa vadeli borçların gerektirdiğinden çok'],
      ),
    },
    num: sum('Hazır değerler + menkul kıymetler', { hazirDegerler: 1, menkulKiymetler: 1 }),
    den: amount('kvyk'),
  },
  {
    def: {
      ...LIQUIDITY,
      code: 'NIS',
      negativeIsCritical: true,
      name: 'Net İşletme Sermayesi',
      shortDescription: 'Kısa vadeli borçlar ödendikten sonra dönen varlıklardan kalan tutardır.',
      formulaText: 'Dönen Varlıklar − Kısa Vadeli Yabancı Kaynaklar',
      meaning: 'günlük faaliyeti finanse eden uzun vadeli kaynağı',
      unit: 'TL',
      direction: 'yuksek_iyi',
      bands: bandScale(['KRITIK', 'Kısa vadeli borçlar dönen varlıkları aşıyor'], '0', [
        'IYI',
        'Dönen varlıkların bir bölümü uzun vadeli kaynakla finanse ediliyor',
      ]),
    },
    num: amount('donen'),
    den: amount('kvyk'),
    mode: 'DIFF',
  },
];
