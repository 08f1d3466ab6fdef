/*
 * Declares four engineering-economy calculators as data: equivalence conversion, growing series,
 * investment valuation and asset replacement. Each declaration lists its form items, the values a
 * blank form starts with and a sample input. Conditions on the mode field decide which inputs
 * apply, so one tool covers several calculations. The sample inputs leave out the choices that the
 * starting values already hold, so the two must be read together. No arithmetic happens here; the
 * explainer texts quote results that must keep agreeing with the samples.
 */
import { CONVERSION_TEXT } from '#shared/karar/muhendislik/factors.ts';
import {
  choice,
  currency,
  type FormItem,
  field,
  is,
  needed,
  not,
  only,
  options,
  tool,
} from '../form/config.ts';
import { flowsList, PERIOD_BOUNDS, TIMING, withFlatFlows } from './shared.ts';

/**
 * Shared by the two tools that count in plain periods. The rate must belong to the same period as
 * n: with monthly periods, 10 means 10% a month. The yearly tools below declare their own rate
 * field with a yearly hint instead.
 */
const rateField = needed('rate', 'Faiz oranı (i)', 'percent', {
  hint: 'Bir dönemin oranı; %10 için 10 yazın.',
});
const periodsField = needed('periods', 'Dönem sayısı (n)', 'integer', PERIOD_BOUNDS);

/**
 * The choice stores the key of CONVERSION_TEXT and shows its from and to texts, so renaming a key
 * there also affects the starting conversion set below.
 */
export const esdegerlik = tool({
  kind: 'ee_esdegerlik',
  description: 'Bugünkü, gelecekteki, eşit ve artan tutarları eşdeğerlik faktörleriyle birbirine çevirir.',
  explainer: {
    purpose:
      'Farklı zamanlardaki ödemeleri aynı faiz oranında eşdeğer tek bir tutara veya eşit ödemelere çevirir.',
    data: 'Tutar teklifinizden veya bütçenizden gelir; oran, bir dönem için beklediğiniz getiridir.',
    read: 'Sonuç, bilinen tutar ile faktörün çarpımıdır. Seriler dönem sonunda ödenir; artış (G) ikinci dönemde başlar.',
    example:
      'Bugünkü 100.000,00 ₺, %10 ile 5 dönem boyunca dönemde 26.379,75 ₺’ye eşdeğerdir (A/P = 0,263797).',
  },
  items: [
    currency(),
    choice(
      'conversion',
      'Dönüşüm',
      Object.entries(CONVERSION_TEXT).map(([value, { from, to }]) => ({ value, label: `${from} → ${to}` })),
      { wide: true },
    ),
    needed('amountMinor', 'Bilinen tutar', 'signedMoney'),
    rateField,
    periodsField,
  ],
  initial: () => ({ currency: 'TRY', conversion: 'P_A' }),
  // The A/P factor in the explainer is 0.1 × 1.1⁵ ÷ (1.1⁵ − 1) = 0.2637975. Multiplying 100,000.00
  // by it gives 26,379.75, while the six-digit factor shown in the text would give 26,379.70.
  example: () => ({ amountMinor: '100.000,00', rate: '10', periods: '5' }),
});

/**
 * The mode splits the form in two: a series needs a first payment, a rate, a period count and a
 * timing, while the three-point estimate needs just its three amounts. Within the series part,
 * growth is a percentage for the geometric mode and a money amount for the arithmetic one, hence
 * two keys. Both accept a minus sign for a falling series.
 */
export const seriler = tool({
  kind: 'ee_seriler',
  description:
    'Oranla veya sabit tutarla artan serilerin bugünkü, gelecek ve eşit değerini; üç nokta tahminini hesaplar.',
  explainer: {
    purpose:
      'Her dönem artan kira veya bakım gideri gibi serileri tek tutara indirger; belirsiz bir tutarın beklenen değerini bulur.',
    data: 'İlk ödeme ve artış sözleşmeden veya bütçeden gelir; azalan seride artışı eksi yazın.',
    read: 'Bugünkü değer, gelecek değer ve eşit ödeme aynı serinin üç eşdeğeridir. Tablo birikimi dönem dönem gösterir.',
    example: 'İlk ödeme 10.000,00 ₺, her dönem %5 artış, %10 faiz, 3 dönem: gelecek değer 34.675,00 ₺.',
  },
  items: [
    currency(),
    choice(
      'mode',
      'Seri',
      options(
        ['geometrik', 'Geometrik (oranla artan)'],
        ['aritmetik', 'Aritmetik (tutarla artan)'],
        ['uc_nokta', 'Üç nokta tahmini'],
      ),
    ),
    ...only(
      not('mode', 'uc_nokta'),
      needed('firstMinor', 'İlk ödeme', 'signedMoney'),
      needed('growth', 'Dönemlik artış oranı (k)', 'signedPercent', { when: is('mode', 'geometrik') }),
      needed('gradientMinor', 'Dönemlik artış tutarı (G)', 'signedMoney', { when: is('mode', 'aritmetik') }),
      rateField,
      periodsField,
      choice('timing', 'Ödeme zamanı', TIMING),
    ),
    ...only(
      is('mode', 'uc_nokta'),
      needed('pessimisticMinor', 'Kötümser tahmin', 'signedMoney'),
      needed('mostLikelyMinor', 'En olası tahmin', 'signedMoney'),
      needed('optimisticMinor', 'İyimser tahmin', 'signedMoney'),
    ),
  ],
  initial: () => ({ currency: 'TRY', mode: 'geometrik', timing: 'son' }),
  // With k = 5%, i = 10% and n = 3, the future value is 10,000 × (1.157625 − 1.331) ÷ (0.05 −
  // 0.10) = 34,675.00. This relies on the geometric mode and end-of-period timing from initial.
  example: () => ({ firstMinor: '10.000,00', growth: '5', rate: '10', periods: '3' }),
});

/**
 * The regular mode describes the whole investment with a few yearly figures; the irregular one
 * takes a list of cash flows. Income, cost and salvage are optional because an investment may lack
 * any of them.
 */
export const degerleme = tool({
  kind: 'ee_degerleme',
  description:
    'Bir yatırımın bugünkü, gelecek ve yıllık eşdeğer değerini, İVO’sunu, fayda / maliyet oranını ve geri ödeme sürelerini bulur.',
  explainer: {
    purpose:
      'Bir yatırımın beklediğiniz getiriyi karşılayıp karşılamadığını birbirini doğrulayan ölçütlerle gösterir.',
    data: 'Yatırım, gelir, gider ve hurda değeri tekliflerden ve bütçeden gelir; oran, yıllık sermaye maliyetinizdir.',
    read: 'NBD artıysa gelecek değer ve yıllık eşdeğer de artı, fayda / maliyet oranı 1’den büyüktür. Geri ödeme süresi sonraki akışları görmez.',
    example:
      '100.000,00 ₺ yatırım, 5 yıl boyunca yılda 30.000,00 ₺ gelir, %10: NBD 13.723,60 ₺, İVO %15,24, geri ödeme 3,33 yıl.',
  },
  items: [
    currency(),
    choice(
      'mode',
      'Akış',
      options(['duzenli', 'Her yıl aynı gelir ve gider'], ['duzensiz', 'Yıl yıl nakit akımı']),
    ),
    needed('rate', 'Beklenen getiri (i)', 'percent', { hint: 'Yıllık oran.' }),
    ...only(
      is('mode', 'duzenli'),
      needed('investmentMinor', 'İlk yatırım', 'money'),
      field('annualIncomeMinor', 'Yıllık gelir', 'money'),
      field('annualCostMinor', 'Yıllık gider', 'money'),
      field('salvageMinor', 'Hurda değeri', 'money'),
      needed('periods', 'Ömür (yıl)', 'integer', PERIOD_BOUNDS),
    ),
    flowsList,
  ],
  // Two separate newItem calls give the flow list two distinct rows, ready for a switch to the
  // irregular mode.
  initial: () => ({
    currency: 'TRY',
    mode: 'duzenli',
    flowsMinor: [flowsList.newItem(), flowsList.newItem()],
  }),
  // Cost and salvage stay blank and count as nothing in the quoted result: 30,000 × 3.790787 −
  // 100,000 = 13,723.60. The plain payback is 100,000 ÷ 30,000 = 3.33 years.
  example: () => ({
    rate: '10',
    investmentMinor: '100.000,00',
    annualIncomeMinor: '30.000,00',
    periods: '5',
  }),
  finalize: withFlatFlows,
});

/**
 * Produces the same set of inputs for either side of the comparison. The prefix becomes part of a
 * dotted key, such as existing.life, so changing a prefix means changing the sample keys too.
 */
const assetItems = (prefix: string, title: string, valueLabel: string, lifeLabel: string): FormItem[] => [
  { kind: 'section', title },
  needed(`${prefix}.valueMinor`, valueLabel, 'money'),
  needed(`${prefix}.annualCostMinor`, 'Yıllık işletme gideri', 'money'),
  field(`${prefix}.salvageMinor`, 'Ömür sonu hurda değeri', 'money'),
  needed(`${prefix}.life`, lifeLabel, 'integer', PERIOD_BOUNDS),
];

/**
 * The first amount means different things on the two sides: what the old asset would fetch today,
 * and what the new one costs to buy. Lives may differ because the comparison is made on cost per
 * year.
 */
export const yenileme = tool({
  kind: 'ee_yenileme',
  description:
    'Mevcut varlığı kullanmayı sürdürmek ile yenisini almayı yıllık eşdeğer maliyetle karşılaştırır.',
  explainer: {
    purpose:
      'Ömürleri farklı iki makine veya araçtan hangisinin yıllık olarak daha ucuza geldiğini gösterir.',
    data: 'Mevcut varlık için defter değerini değil, bugün satılsa getireceği tutarı yazın. Yeni varlığın bedeli tekliften gelir.',
    read: 'Yıllık eşdeğer maliyeti düşük olan seçilir. Kazanç artıysa yenilemek, eksiyse mevcut varlığı tutmak daha ucuzdur.',
    example:
      '%10 ile: 50.000 ₺ eden, yılda 40.000 ₺ giderli, 3 yıllık varlığın maliyeti 60.105,74 ₺; 150.000 ₺’lik, 20.000 ₺ giderli, 8 yıllık yenisininki 48.116,60 ₺.',
  },
  items: [
    currency(),
    needed('rate', 'Faiz oranı (i)', 'percent', { hint: 'Yıllık oran.' }),
    ...assetItems('existing', 'Mevcut varlık', 'Bugünkü piyasa değeri', 'Kalan ömür (yıl)'),
    ...assetItems('challenger', 'Yeni varlık', 'Alış bedeli', 'Ömür (yıl)'),
  ],
  initial: () => ({ currency: 'TRY' }),
  // Old asset: 50,000 × 0.402115 + 40,000 = 60,105.74 a year. New asset: 150,000 × 0.187444 +
  // 20,000 = 48,116.60, so replacing saves about 11,989 a year. Both salvage values are left
  // blank.
  example: () => ({
    rate: '10',
    'existing.valueMinor': '50.000,00',
    'existing.annualCostMinor': '40.000,00',
    'existing.life': '3',
    'challenger.valueMinor': '150.000,00',
    'challenger.annualCostMinor': '20.000,00',
    'challenger.life': '8',
  }),
});
