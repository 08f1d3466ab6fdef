/*
 * Declares the calculators for break-even, real return, asset comparison and currency conversion.
 * Three of them can hold a list of rows, and small factory functions create a blank or prefilled
 * row both for the starting values and for rows added later. Field keys, row factories and samples
 * are tied together by plain strings, so a renamed key has to be changed in each of them. Some
 * fields are shared between tools or between a form and its rows. Rates and limits are taken from
 * shared constants.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { MAX_ASSETS } from '#shared/karar/araclar/asset-return.ts';
import { MAX_PRODUCTS } from '#shared/karar/araclar/breakeven.ts';
import { ASSET_TYPE_LABELS } from '#shared/karar/araclar/holdings.ts';
import { MAX_RETURN_OPTIONS } from '#shared/karar/araclar/real-return.ts';
import { FX_HISTORY_DAYS, FX_MAX_HISTORY_DAYS } from '#shared/karar/hesap/constants.ts';
import { labelOptions } from '#shared/text/options.ts';
import {
  CURRENCIES,
  choice,
  currency,
  type FieldItem,
  field,
  is,
  needed,
  not,
  only,
  options,
  type Scalars,
  tool,
} from '../form/config.ts';
import { DAY_BOUNDS, dayBasisField, FX_FIELD, stopajFields } from './shared.ts';

/**
 * A factory and not a constant, so that each row is its own object and editing one product cannot
 * alter another. Its keys must match the fields of the products list.
 */
const productItem = (): Scalars => ({ name: '', unitPriceMinor: '', unitVariableCostMinor: '', share: '' });
const seriesItem = (): Scalars => ({ label: '', nominal: '', inflation: '' });

/**
 * A single product is described by top-level fields, a mix by rows that reuse the keys
 * unitPriceMinor and unitVariableCostMinor. Fixed cost stays outside both because the products
 * carry it jointly. Share is a weight and need not add up to 100: weights 3 and 1 mean 3 ÷ 4 = 75%
 * and 25%.
 */
export const basabas = tool({
  kind: 'basabas',
  description:
    'Başabaş miktarı ve cirosu, katkı payı, güvenlik marjı, faaliyet kaldıracı, hedef kâr için satış ve çoklu ürün karması.',
  explainer: {
    purpose:
      'Sabit giderleri karşılamak için kaç adet satmanız gerektiğini ve hedef kâr için gereken satışı gösterir; birden çok ürünlü işletmede karmaya göre başabaşı bulur.',
    data: 'Sabit giderler (kira, maaş, abonelik) gider planınızdan; birim fiyat ve değişken maliyet (hammadde, ambalaj, birim işçilik) ürün maliyet kartınızdan gelir.',
    read: 'Başabaş üzerindeki her satış birim katkı payı kadar kâr getirir. Güvenlik marjı, satışın başabaşın ne kadar üstünde olduğunu; faaliyet kaldıracı satıştaki %1 değişimin kârı kaç kat etkilediğini gösterir.',
    example:
      'Sabit gider 1.200.000 ₺, birim fiyat 1.000 ₺, değişken maliyet 600 ₺: başabaş 3.000 adet (3.000.000 ₺ ciro); 4.000 adet satışta güvenlik marjı %25, faaliyet kaldıracı 4.',
  },
  items: [
    currency(),
    choice('mode', 'Hesap', options(['tek', 'Tek ürün'], ['karma', 'Çoklu ürün karması'])),
    needed('fixedCostsMinor', 'Sabit gider', 'money', {
      hint: 'Satıştan bağımsız giderler: kira, maaş, abonelik.',
    }),
    ...only(
      is('mode', 'tek'),
      needed('unitPriceMinor', 'Birim satış fiyatı', 'money', { hint: 'KDV hariç önerilir.' }),
      needed('unitVariableCostMinor', 'Birim değişken maliyet', 'money'),
      field('actualUnits', 'Gerçekleşen / planlanan satış (adet)', 'quantity', {
        hint: 'İsteğe bağlı: güvenlik marjı ve kaldıraç için.',
      }),
      field('targetProfitMinor', 'Hedef kâr', 'money', {
        hint: 'İsteğe bağlı: bu kâr için gereken satış hesaplanır.',
      }),
    ),
    {
      kind: 'list',
      key: 'products',
      label: 'Ürünler',
      itemLabel: 'Ürün',
      min: 2,
      max: MAX_PRODUCTS,
      newItem: productItem,
      when: is('mode', 'karma'),
      hint: 'Karma payı adet ağırlığıdır (ör. 3 ve 1 yazılırsa satışların %75’i birinci üründür).',
      fields: [
        field('name', 'Ürün adı', 'text'),
        needed('unitPriceMinor', 'Birim fiyat', 'money'),
        needed('unitVariableCostMinor', 'Birim değişken maliyet', 'money'),
        needed('share', 'Karma payı', 'quantity'),
      ],
    },
  ],
  // The mix starts with two rows because the list's minimum is two, even though the form opens in
  // the single-product mode.
  initial: () => ({ currency: 'TRY', mode: 'tek', products: [productItem(), productItem()] }),
  // Each unit contributes 1,000 − 600 = 400, so 1,200,000 ÷ 400 = 3,000 units break even. At 4,000
  // units the safety margin is 1,000 ÷ 4,000 = 25%, and the leverage is 1,600,000 contribution ÷
  // 400,000 profit = 4.
  example: () => ({
    fixedCostsMinor: '1.200.000,00',
    unitPriceMinor: '1.000,00',
    unitVariableCostMinor: '600,00',
    actualUnits: '4000',
  }),
});

/**
 * Used both as a top-level input and inside the rows of the comparison list, so its key must also
 * stay equal to the one in seriesItem.
 */
const nominalField = needed('nominal', 'Nominal getiri', 'signedPercent');
/**
 * Shared by the real-return and asset tools. The text is a note on where the figure came from,
 * shown in the report and not used as a number.
 */
const inflationSourceField = field('inflationSource', 'Enflasyonun kaynağı', 'text', {
  wide: true,
  hint: 'Ör. "TÜİK TÜFE yıllık, Eylül 2026". Kaynak raporda ve PDF’te gösterilir.',
});

/**
 * One option is entered at the top level, several as rows, each with its own inflation so that
 * options from different periods can be compared. The inflation source sits outside the mode
 * conditions and applies to both.
 */
export const reelGetiri = tool({
  kind: 'reel_getiri',
  description:
    'Nominal getiriyi enflasyondan arındırır (Fisher ilişkisi); birden çok seçeneği reel getiriye göre karşılaştırır.',
  explainer: {
    purpose:
      'Yatırımınızın veya mevduatınızın enflasyonun üstünde kalıp kalmadığını, yani alım gücünüzün artıp artmadığını gösterir.',
    data: 'Nominal getiri hesap ekstrenizden veya teklif yazısından; enflasyon TÜİK veya TCMB yayınlarından gelir. Enflasyonun kaynağını ve dönemini yazın; program enflasyon uydurmaz.',
    read: 'Reel getiri negatifse alım gücü azalmıştır. Yaklaşık fark (nominal − enflasyon) yüksek enflasyonda yanıltıcıdır; karar için Fisher sonucunu kullanın.',
    example: 'Nominal %30, enflasyon %20: reel getiri %8,33 (yaklaşık hesap %10 derdi).',
  },
  items: [
    currency(),
    choice('mode', 'Hesap', options(['tek', 'Tek seçenek'], ['seri', 'Seçenekleri karşılaştır'])),
    ...only(
      is('mode', 'tek'),
      nominalField,
      needed('inflation', 'Enflasyon', 'signedPercent', {
        hint: 'Aynı dönem için enflasyon (ör. %40 için 40).',
      }),
    ),
    inflationSourceField,
    field('amountMinor', 'Tutar', 'money', {
      when: is('mode', 'tek'),
      hint: 'İsteğe bağlı: tutarın reel karşılığı da hesaplanır.',
    }),
    {
      kind: 'list',
      key: 'series',
      label: 'Seçenekler',
      itemLabel: 'Seçenek',
      min: 2,
      max: MAX_RETURN_OPTIONS,
      newItem: seriesItem,
      when: is('mode', 'seri'),
      fields: [
        field('label', 'Seçenek', 'text'),
        nominalField,
        needed('inflation', 'Enflasyon', 'signedPercent'),
      ],
    },
  ],
  initial: () => ({ currency: 'TRY', mode: 'tek', series: [seriesItem(), seriesItem()] }),
  // The Fisher relation divides instead of subtracting: 1.30 ÷ 1.20 − 1 = 8.33%, against 10% for
  // the plain difference. The gap widens as inflation rises.
  example: () => ({ nominal: '30', inflation: '20', inflationSource: 'Örnek oran' }),
});

/**
 * The two values are tested literally in sideFields and set in assetItem, so all three places must
 * agree.
 */
const RATE_SOURCE = options(['kayit', 'Kayıtlı kur (TCMB / elle)'], ['elle', 'Kuru elle gir']);

/**
 * Holds defaults for the deposit and currency types together, so changing a row's type finds its
 * choices already filled. Buying starts at the selling rate and selling at the buying rate, since
 * a customer pays the bank's higher price and receives its lower one. The dates are read at each
 * call, so a row added after midnight gets the new day.
 */
const assetItem = (): Scalars => ({
  type: 'mevduat',
  dayBasis: '365',
  'stopaj.mode': 'yok',
  'stopaj.bucket': 'tl_6ay',
  fxCurrency: 'USD',
  'buy.mode': 'kayit',
  'buy.date': todayLocal(),
  'buy.field': 'forexSelling',
  'sell.mode': 'kayit',
  'sell.date': todayLocal(),
  'sell.field': 'forexBuying',
});

/**
 * Builds one leg of a currency trade under its own prefix. The source mode decides between picking
 * a kind of stored rate and typing the rate in. These conditions test the mode alone, and a new
 * deposit row also has 'buy.mode' set, so hiding the fields for other asset types depends on the
 * enclosing only() in the caller.
 */
const sideFields = (side: string, name: string): FieldItem[] => [
  needed(`${side}.date`, `${name} tarihi`, 'date'),
  choice(`${side}.mode`, `${name} kurunun kaynağı`, RATE_SOURCE),
  choice(`${side}.field`, `${name} kurunun türü`, FX_FIELD, { when: is(`${side}.mode`, 'kayit') }),
  needed(`${side}.rate`, `${name} kuru`, 'exchangeRate', { when: is(`${side}.mode`, 'elle') }),
];

/**
 * Conditions inside the list test the row's own type, as the form has no top-level type. A day
 * count is asked for deposits and gold; a currency row has buying and selling dates instead. The
 * inflation source appears once inflation has text, so an entered 0 shows it too. TRY is removed
 * from the currency choices, leaving foreign currencies to buy and sell.
 */
export const varlikGetiri = tool({
  kind: 'varlik_getiri',
  description: 'Mevduat, döviz ve altının net kazancını; dönem, yıllık ve reel getirisini yan yana gösterir.',
  explainer: {
    purpose: 'Farklı sürelerle tutulan varlıkları masraf ve vergiden sonra aynı ölçüye getirir.',
    data: 'Tutarlar ve fiyatlar dekontlardan gelir. Kurlar kayıtlı kurlardan okunur veya elle girilir; stopaj Parametreler defterinden okunabilir.',
    read: 'Süreler farklıysa yıllıklandırılmış getirileri karşılaştırın. Yıllıklandırma aynı getirinin yıl boyunca süreceğini varsayar.',
    example:
      '100.000,00 ₺ mevduat, yıllık %40, 90 gün, stopajsız: net kazanç 9.863,01 ₺. 4.000,00 ₺’den alınıp 4.300,00 ₺’den satılan 25 gram altın: 7.500,00 ₺.',
  },
  items: [
    currency(),
    field('inflation', 'Dönem enflasyonu', 'signedPercent', {
      hint: 'İsteğe bağlı: elde tutma süresinin enflasyonu; bütün varlıklara uygulanır.',
    }),
    ...only((values) => Boolean(values.inflation), inflationSourceField),
    {
      kind: 'list',
      key: 'assets',
      label: 'Varlıklar',
      itemLabel: 'Varlık',
      min: 1,
      max: MAX_ASSETS,
      newItem: assetItem,
      fields: [
        choice('type', 'Varlık türü', labelOptions(ASSET_TYPE_LABELS)),
        field('label', 'Varlık adı', 'text'),
        needed('days', 'Süre (gün)', 'integer', { ...DAY_BOUNDS, when: not('type', 'doviz') }),
        ...only(
          is('type', 'mevduat'),
          needed('principalMinor', 'Anapara', 'money'),
          needed('rate', 'Yıllık faiz oranı', 'percent'),
          dayBasisField,
          ...stopajFields('stopaj'),
        ),
        ...only(
          is('type', 'doviz'),
          choice(
            'fxCurrency',
            'Döviz cinsi',
            CURRENCIES.filter(({ value }) => value !== 'TRY'),
          ),
          needed('fxAmountMinor', 'Döviz tutarı', 'money', { currencyKey: 'fxCurrency' }),
          ...sideFields('buy', 'Alış'),
          ...sideFields('sell', 'Satış'),
        ),
        ...only(
          is('type', 'altin'),
          needed('grams', 'Miktar (gram)', 'quantity'),
          needed('buyPriceMinor', 'Gram alış fiyatı', 'money'),
          needed('sellPriceMinor', 'Gram satış fiyatı', 'money'),
        ),
        field('costsMinor', 'Masraf', 'money'),
        field('taxMinor', 'Vergi', 'money', { hint: 'Stopaj dışında ödenen vergi.' }),
      ],
    },
  ],
  initial: () => ({ currency: 'TRY', assets: [assetItem()] }),
  // The spread comes first so that the listed values override the defaults; the deposit row needs
  // no type because assetItem already sets it. Results are 100,000 × 0.40 × 90 ÷ 365 = 9,863.01
  // for the deposit and (4,300 − 4,000) × 25 = 7,500.00 for the gold.
  example: () => ({
    assets: [
      { ...assetItem(), label: 'Mevduat', principalMinor: '100.000,00', rate: '40', days: '90' },
      {
        ...assetItem(),
        type: 'altin',
        label: 'Altın',
        grams: '25',
        buyPriceMinor: '4.000,00',
        sellPriceMinor: '4.300,00',
        days: '90',
      },
    ],
  }),
});

/**
 * The amount follows the source currency through currencyKey, so it is labelled in whatever 'from'
 * holds. A pair of two foreign currencies is crossed through TRY, which means both need a stored
 * rate. A date without a record falls back to the nearest earlier one. The history length may be
 * blank, in which case the shared default applies.
 */
export const kur = tool({
  kind: 'kur',
  description: 'Bir tutarı seçtiğiniz tarihin kayıtlı kuruyla çevirir ve paritenin geçmişini gösterir.',
  explainer: {
    purpose: 'Geçmiş tarihli bir faturanın veya ödemenin başka bir para birimindeki karşılığını bulur.',
    data: 'Kurlar TCMB’den alınan veya elle girilen kur kayıtlarından okunur; o günün kaydı yoksa en yakın önceki kayıt kullanılır.',
    read: 'İki döviz arasındaki parite Türk lirası üzerinden çaprazlanır. Kayıtlı kur yoksa sonuç boş kalır; program kur uydurmaz.',
    example:
      '1.000,00 USD, o günün döviz satış kuru 40,0000 ise 40.000,00 ₺ eder. Örnek, bugünün kayıtlı kuruyla hesaplanır.',
  },
  items: [
    choice('from', 'Kaynak para birimi', CURRENCIES),
    choice('to', 'Hedef para birimi', CURRENCIES),
    needed('amountMinor', 'Tutar', 'money', { currencyKey: 'from' }),
    needed('date', 'Kur tarihi', 'date'),
    choice('field', 'Kur türü', FX_FIELD),
    field('historyDays', 'Geçmiş gün sayısı', 'integer', {
      min: 0,
      max: FX_MAX_HISTORY_DAYS.value,
      hint: `Boş kalırsa ${FX_HISTORY_DAYS.value} gün gösterilir.`,
    }),
  ],
  // The date is taken at call time, so the form opens on the current day.
  initial: () => ({ from: 'USD', to: 'TRY', date: todayLocal(), field: 'forexSelling' }),
  // No date or rate is fixed here, so the result moves with the stored rate of the day. The
  // 40,000.00 in the explainer is 1,000 × 40.0000, an illustration and not an expected output.
  example: () => ({ amountMinor: '1.000,00' }),
});
