/*
 * Declares three growth ratios and two ratios of operating cash flow as data for the core library.
 * The growth entries go through `growthOf`, which needs just a definition and the key of one
 * amount, because both sides are that amount in two periods. The cash entries spell out numerator,
 * denominator and bands themselves. The list is spread at the end of `CORE_RATIOS`, so its order
 * is also the order in which these results come out.
 */
import { bandScale } from '../../analiz/bands.ts';
import { generalThresholds } from '../definitions/definition.ts';
import { amount, growthOf, type RatioFormula } from '../evaluation/formula.ts';

/**
 * Empty bands because the growth is nominal. `as const` keeps group, unit and direction as literal
 * types, which plain object inference would widen to `string`.
 */
const GROWTH = {
  group: 'BUYUME',
  unit: '%',
  direction: 'yuksek_iyi',
  bands: [],
  ...generalThresholds('Büyüme nominaldir; enflasyon ayrıştırılmadığı için genel eşik uygulanmaz.'),
} as const;

/**
 * Leaves out `bands`, so each cash ratio has to bring its own scale.
 */
const CASH = {
  group: 'NAKIT',
  unit: 'kat',
  direction: 'yuksek_iyi',
  ...generalThresholds('Finansal analizde yaygın kullanılan genel nakit üretimi eşiği.'),
} as const;

/**
 * Total assets that go from 2.000 to 3.000 grow by (3.000 − 2.000) / 2.000 = 0,5. Without a
 * previous period there is no value. `NAKIT_KALITESI` divides two flows of the same period and is
 * not annualized: 292 / 365 = 0,8 lies on a bound and counts as `IYI`. `FAAL_NAKIT_KVYK` sets a
 * flow against a balance, so its numerator is brought to a year first.
 */
export const GROWTH_AND_CASH_RATIOS: readonly RatioFormula[] = [
  growthOf(
    {
      ...GROWTH,
      code: 'SATIS_BUYUME',
      name: 'Satış Büyümesi',
      shortDescription: 'Net satışların önceki döneme göre değişimidir.',
      formulaText: '(Net Satışlar − Önceki Dönem Net Satışları) / Önceki Dönem Net Satışları',
      meaning: 'satışların önceki döneme göre değişimini',
    },
    'netSales',
  ),
  growthOf(
    {
      ...GROWTH,
      code: 'AKTIF_BUYUME',
      name: 'Aktif Büyümesi',
      shortDescription: 'Varlık toplamının önceki döneme göre değişimidir.',
      formulaText: '(Aktif Toplamı − Önceki Dönem Aktif Toplamı) / Önceki Dönem Aktif Toplamı',
      meaning: 'varlıkların önceki döneme göre değişimini',
    },
    'aktif',
  ),
  growthOf(
    {
      ...GROWTH,
      code: 'OZKAYNAK_BUYUME',
      name: 'Özkaynak Büyümesi',
      shortDescription: 'Özkaynakların önceki döneme göre değişimidir.',
      formulaText: '(Özkaynaklar − Önceki Dönem Özkaynakları) / Önceki Dönem Özkaynakları',
      meaning: 'özkaynakların önceki döneme göre değişimini',
    },
    'ozkaynak',
  ),
  {
    def: {
      ...CASH,
      code: 'NAKIT_KALITESI',
      name: 'Kâr Kalitesi (Nakit / Kâr)',
      shortDescription: 'Dönem kârının ne kadarının nakde dönüştüğünü gösterir.',
      formulaText: 'Faaliyetlerden Nakit Akışı / Dönem Net Kârı',
      meaning: 'kârın nakde dönüşen payını',
      bands: bandScale(
        ['KRITIK', 'Faaliyet kâr ettiği hâlde nakit tüketiyor'],
        '0',
        ['ZAYIF', 'Kârın yarısından azı nakde dönüşüyor'],
        '0.5',
        ['KABUL', 'Kârın çoğu nakde dönüşüyor'],
        '0.8',
        ['IYI', 'Kâr nakde dönüşüyor'],
      ),
    },
    num: amount('operatingCashflow'),
    den: amount('netProfit'),
  },
  {
    def: {
      ...CASH,
      code: 'FAAL_NAKIT_KVYK',
      name: 'Faaliyet Nakdi / Kısa Vadeli Borç Oranı',
      shortDescription:
        'Faaliyetin yılda ürettiği nakdin kısa vadeli borçların ne kadarını ödediğini gösterir.',
      formulaText: 'Faaliyetlerden Nakit Akışı / Kısa Vadeli Yabancı Kaynaklar',
      meaning: 'kısa vadeli borçları faaliyetin ürettiği nakitle ödeme gücünü',
      bands: bandScale(
        ['KRITIK', 'Faaliyet nakit tüketiyor'],
        '0',
        ['ZAYIF', 'Faaliyet nakdi borçların beşte birine yetmiyor'],
        '0.2',
        ['KABUL', 'Faaliyet nakdi borçların bir bölümünü ödüyor'],
        '0.4',
        ['IYI', 'Faaliyet nakdi borç ödemesini taşıyor'],
      ),
    },
    num: amount('operatingCashflow'),
    den: amount('kvyk'),
    annualize: 'num',
  },
];
