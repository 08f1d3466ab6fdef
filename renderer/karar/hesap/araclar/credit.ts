/*
 * Declares four credit calculators as data: a loan plan, a comparison of loan offers, an
 * installment price, and the discounting of cheques and notes or early payments. Each `tool` call
 * gives its explanatory texts, form items, starting values and an example; nothing is calculated
 * here. The loan plan and the comparison share their term, cost and tax fields and the defaults
 * from `offerItem`. Field conditions look at other fields' values, so the default of a mode
 * decides what a new form asks for.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { MAX_INSTALLMENT_COUNT, OFFER_FREQUENCY_LABELS } from '#shared/banka/kredi/terms.ts';
import { MAX_OFFERS } from '#shared/karar/araclar/loan-comparison.ts';
import { LOAN_TYPE_LABELS } from '#shared/karar/kredi/schedule.ts';
import { labelOptions } from '#shared/text/options.ts';
import {
  choice,
  currency,
  type FieldItem,
  field,
  is,
  needed,
  only,
  options,
  type Scalars,
  tool,
} from '../form/config.ts';
import { DAY_BOUNDS, dayBasisField, RATE_HINT, RATE_UNIT } from './shared.ts';

/**
 * For a yearly rate of 24% the first gives 24 ÷ 12 = 2% a month, the second 1,24^(1/12) − 1, about
 * 1,81%.
 */
const YEARLY_METHOD = options(['nominal', 'Orantılı (yıllık ÷ 12)'], ['efektif', 'Bileşik eşdeğer']);
const CUSTOMER = options(['ticari', 'Ticari kredi'], ['tuketici', 'Tüketici kredisi']);
const TAX_MODE = options(
  ['yok', 'Uygulanmaz'],
  ['defter', 'Parametreler defterinden'],
  ['elle', 'Oranları elle gir'],
);
/**
 * Shared by the term, the installment count and the interim interval. `gracePeriods` spreads it
 * and then sets `min` to 0, in that order, because zero has to be allowed there.
 */
const TERM_BOUNDS = { min: 1, max: MAX_INSTALLMENT_COUNT.value };

/**
 * `prefix` starts the keys: 'tax' gives 'tax.mode', which `offerItem` must spell the same way for
 * its defaults to reach these fields. The two rates are asked for only in the manual mode.
 */
const taxFields = (prefix: string): FieldItem[] => [
  choice(`${prefix}.customerType`, 'Kredi türü (BSMV / KKDF)', CUSTOMER),
  choice(`${prefix}.mode`, 'BSMV ve KKDF oranları', TAX_MODE, {
    hint: 'Faiz üzerinden alınan vergiler. Defter seçilirse oranlar Parametreler defterinden okunur; defterde yoksa toplamlar kısmi gösterilir. Konut kredisinde, konutu olmayan alıcıdan BSMV alınmaz (6802 sayılı Kanun md. 29/y): oranları elle girin.',
  }),
  ...only(
    is(`${prefix}.mode`, 'elle'),
    needed(`${prefix}.bsmvRate`, 'BSMV oranı', 'percent'),
    needed(`${prefix}.kkdfRate`, 'KKDF oranı', 'percent'),
  ),
];

/**
 * `yearlyMethod` depends on the rate unit, because a monthly rate needs no conversion from a
 * yearly one.
 */
const termFields = [
  needed('principalMinor', 'Kredi tutarı', 'money'),
  needed('rate', 'Faiz oranı', 'percent'),
  choice('rateUnit', 'Oran birimi', RATE_UNIT),
  choice('yearlyMethod', 'Yıllık oranın çevrimi', YEARLY_METHOD, {
    required: false,
    when: is('rateUnit', 'yillik'),
  }),
  needed('termMonths', 'Vade (ay)', 'integer', TERM_BOUNDS),
  choice('frequency', 'Ödeme sıklığı', labelOptions(OFFER_FREQUENCY_LABELS), { required: false }),
];
const costFields = [
  field('feesMinor', 'Peşin masraf / komisyon', 'money', {
    hint: 'Dosya, ekspertiz, sigorta gibi baştan kesilen toplam masraf.',
  }),
  ...taxFields('tax'),
];

/**
 * Makes a new object on each call, so that two offers in a list don't share one. The keys with a
 * dot are flat names, not nested objects.
 */
export const offerItem = (): Scalars => ({
  rateUnit: 'aylik',
  yearlyMethod: 'nominal',
  frequency: 'aylik',
  type: 'esit_taksit',
  'tax.customerType': 'ticari',
  'tax.mode': 'defter',
});

/**
 * Copies each item before marking it, because `kredi` uses the same term and cost fields without
 * the mark.
 */
const ofRecord = (...fields: FieldItem[]) => fields.map((item) => ({ ...item, ofRecord: true }));

/**
 * Sets the tax mode to none, so that the example doesn't depend on rates from the ledger.
 */
const EXAMPLE_LOAN = { principalMinor: '100.000,00', rate: '2', termMonths: '12', 'tax.mode': 'yok' };

/**
 * The balloon share, the interim payments and the grace periods are each asked for only under
 * their own payment type.
 */
export const kredi = tool({
  kind: 'kredi',
  description:
    'Beş ödeme tipinde kredi planını BSMV ve KKDF ile çıkarır; toplam ve efektif yıllık maliyeti hesaplar.',
  explainer: {
    purpose:
      'Bir kredinin taksitlerini, her taksitteki anapara, faiz ve vergiyi ve masraflarla birlikte gerçek maliyetini gösterir.',
    data: 'Tutar, oran, vade ve masraflar bankanın teklif yazısından gelir. BSMV ve KKDF oranları Parametreler defterinden okunur veya elle girilir.',
    read: 'Toplam geri ödeme taksitlerin toplamıdır. Kredileri karşılaştırırken masraf ve vergileri de içeren efektif yıllık maliyete bakın.',
    example:
      '100.000,00 ₺, aylık %2, 12 eşit taksit, vergisiz ve masrafsız: taksit 9.455,96 ₺, efektif yıllık maliyet %26,82.',
  },
  items: [
    currency(),
    ...termFields,
    choice('type', 'Ödeme tipi', labelOptions(LOAN_TYPE_LABELS)),
    needed('balloonShare', 'Balon payı', 'percent', {
      when: is('type', 'balon'),
      hint: 'Anaparanın son taksitle ödenecek kısmı.',
    }),
    ...only(
      is('type', 'ara_odemeli'),
      field('interimAmountMinor', 'Ara ödeme tutarı', 'money', {
        hint: 'Boş kalırsa anaparanın tamamı vadede ödenir.',
      }),
      needed('interimInterval', 'Ara ödeme aralığı', 'integer', {
        ...TERM_BOUNDS,
        // Tests the typed text, not the amount: a blank leaves the interval out, while 0,00 still
        // asks for it.
        when: (values) => Boolean(values.interimAmountMinor),
        hint: 'Kaç ödeme döneminde bir.',
      }),
    ),
    needed('gracePeriods', 'Ödemesiz dönem sayısı', 'integer', {
      ...TERM_BOUNDS,
      min: 0,
      when: is('type', 'odemesiz'),
      hint: 'Vadeye dahildir; bu dönemlerin faizi anaparaya eklenir.',
    }),
    needed('startDate', 'Kullanım tarihi', 'date'),
    ...costFields,
  ],
  // A function, so that today's date is read when the starting values are asked for and not when
  // the module loads.
  initial: () => ({ currency: 'TRY', ...offerItem(), startDate: todayLocal() }),
  // Twelve installments of 9.455,96 pay back 113.471,52, and the effective yearly cost is 1,02^12
  // − 1, about 26,82%.
  example: () => EXAMPLE_LOAN,
});

/**
 * Offers are limited to equal installments and equal principal, and the list has no fields for a
 * balloon, interim payments or grace periods.
 */
export const krediKarsilastirma = tool({
  kind: 'kredi_karsilastirma',
  description:
    '2–5 kredi teklifini masraf, BSMV ve KKDF dahil efektif yıllık maliyete göre sıralar ve en uygun teklifin gerekçesini yazar.',
  explainer: {
    purpose:
      'Yalnız nominal faize göre sıralama yanıltıcı olabilir: yüksek masraflı düşük faizli teklif, masrafsız yüksek faizli tekliften pahalıya gelebilir. Bu araç teklifleri gerçek maliyetle sıralar.',
    data: 'Tekliflerin tutarı, oranı, vadesi ve masrafları bankaların teklif yazılarından gelir; Banka > Teklif Karşılaştırma kayıtlarından da içe aktarabilirsiniz.',
    read: 'Sıralama efektif yıllık maliyete göredir; tablo toplam ödeme, faiz, vergi ve masrafı ayrı ayrı gösterir. Tutar veya vade farklıysa toplamlar doğrudan karşılaştırılamaz.',
    example:
      'A: aylık %1,8 + 15.000 ₺ masraf; B: aylık %2, masrafsız; ikisi de 100.000 ₺ ve 12 ay. Nominal faizi düşük olan A, masraf yüzünden B’den pahalıdır.',
  },
  items: [
    currency(),
    {
      kind: 'list',
      key: 'offers',
      label: 'Teklifler',
      itemLabel: 'Teklif',
      min: 2,
      max: MAX_OFFERS,
      newItem: offerItem,
      fields: [
        field('label', 'Teklif adı', 'text', { hint: 'Teklifi ayırt eden ad; ör. "A Bankası 12 ay".' }),
        ...ofRecord(
          ...termFields,
          choice(
            'type',
            'Ödeme tipi',
            options(['esit_taksit', 'Eşit taksit'], ['esit_anapara', 'Eşit anapara']),
          ),
          ...costFields,
        ),
        field('sourceId', 'Kaynak kayıt', 'hidden'),
      ],
    },
  ],
  // Starts with two offers, the list's minimum; each comes from its own call.
  initial: () => ({ currency: 'TRY', offers: [offerItem(), offerItem()] }),
  // Later keys win, so A's 1,8 replaces the 2 of the shared loan. A then pays about 112.100 in
  // installments plus 15.000 up front, against about 113.500 for B, and is dearer in spite of its
  // lower rate.
  example: () => ({
    offers: [
      { ...offerItem(), ...EXAMPLE_LOAN, label: 'A Bankası', rate: '1,8', feesMinor: '15.000,00' },
      { ...offerItem(), ...EXAMPLE_LOAN, label: 'B Bankası' },
    ],
  }),
});

/**
 * The mode decides what is asked besides the cash price and the count: 'fiyat' needs the total
 * installment price, 'oran' the monthly rate.
 */
export const taksit = tool({
  kind: 'taksit',
  description:
    'Peşin fiyat ile taksitli fiyat arasındaki vade farkını, taksit tutarını ve aylık maliyeti hesaplar; kuruş farkı ilk taksite eklenir.',
  explainer: {
    purpose:
      'Taksitli satın almada veya satışta vade farkının gerçek aylık maliyetini gösterir: "peşin 10.000 ₺ mi, 12 × 1.000 ₺ mi?" sorusunu cevaplar.',
    data: 'Peşin fiyat ve taksitli fiyat satıcı teklifinden veya fiyat listesinden gelir; vade farkı oranı biliniyorsa oran kipiyle taksit hesaplanır.',
    read: 'Aylık maliyet, peşin tutar ile taksitlerin iç verim oranıdır; mevduat getirisi veya kredi maliyetinizle karşılaştırın. Kuruş farkı ilk taksite eklenir, toplam kuruşu kuruşuna tutar.',
    example: 'Peşin 10.000,00 ₺ yerine 12 × 1.000,00 ₺: vade farkı %20, örtük aylık maliyet yaklaşık %2,92.',
  },
  items: [
    currency(),
    choice(
      'mode',
      'Hesap',
      options(['fiyat', 'Peşin ve taksitli fiyattan maliyet'], ['oran', 'Vade farkı oranından taksit']),
    ),
    needed('cashPriceMinor', 'Peşin fiyat', 'money', {
      hint: 'Ürün veya hizmetin vade farksız peşin fiyatı.',
    }),
    field('downPaymentMinor', 'Peşinat', 'money', { hint: 'Baştan ödenen kısım; yoksa boş bırakın.' }),
    needed('count', 'Taksit sayısı', 'integer', TERM_BOUNDS),
    needed('rate', 'Aylık vade farkı oranı', 'percent', { when: is('mode', 'oran') }),
    needed('installmentPriceMinor', 'Taksitli toplam fiyat', 'money', {
      when: is('mode', 'fiyat'),
      hint: 'Peşinat dahil taksitli satış fiyatı.',
    }),
  ],
  // Without a mode neither the rate nor the total price would be asked for.
  initial: () => ({ currency: 'TRY', mode: 'fiyat' }),
  // An installment is 12.000 ÷ 12 = 1.000, and the surcharge is 2.000 on 10.000, or 20%. The down
  // payment stays blank, which means none.
  example: () => ({ cashPriceMinor: '10.000,00', count: '12', installmentPriceMinor: '12.000,00' }),
});

/**
 * Both modes share the face value and the days. A cheque or note also needs the rate and the day
 * basis, and may have costs and a hidden source; early payment needs only the reduced amount.
 */
export const iskonto = tool({
  kind: 'iskonto',
  description: 'Çek ve senette iç ve dış iskontoyu, erken ödeme indiriminin yıllık karşılığını hesaplar.',
  explainer: {
    purpose:
      'Vadeli bir çeki veya senedi bugün kırdırınca elinize ne geçeceğini ya da erken ödeme indiriminin yıllık kaça geldiğini gösterir.',
    data: 'Tutar ve vade çekin veya faturanın üzerinde yazar; oran ve masraf banka veya faktoring teklifinden gelir.',
    read: 'İç iskontoda faiz peşin değer, dış iskontoda nominal değer üzerinden işler; aynı oranda dış iskonto daha pahalıdır.',
    example:
      '100.000,00 ₺ çek, 90 gün, yıllık %40, 360 gün esası: iç iskontoyla 90.909,09 ₺, dış iskontoyla 90.000,00 ₺ ele geçer.',
  },
  items: [
    ...ofRecord(currency()),
    choice(
      'mode',
      'Hesap',
      options(['cek_senet', 'Çek / senet iskontosu'], ['erken_odeme', 'Erken ödeme indirimi']),
    ),
    needed('faceValueMinor', 'Vadedeki tutar', 'money', { ofRecord: true }),
    needed('days', 'Vadeye kalan gün', 'integer', DAY_BOUNDS),
    needed('discountedMinor', 'İndirimli tutar', 'money', {
      when: is('mode', 'erken_odeme'),
      hint: 'Bugün ödenirse istenen tutar.',
    }),
    ...only(
      is('mode', 'cek_senet'),
      needed('rate', 'Yıllık iskonto oranı', 'percent', { hint: RATE_HINT }),
      dayBasisField,
      field('costsMinor', 'Komisyon ve masraf', 'money'),
      field('sourceId', 'Kaynak kayıt', 'hidden'),
      field('sourceLabel', 'Kaynak', 'hidden'),
    ),
  ],
  // The cheque mode is preset, so its day basis gets a value from the start.
  initial: () => ({ currency: 'TRY', mode: 'cek_senet', dayBasis: '360' }),
  // The rate for the period is 0,40 × 90 ÷ 360 = 0,10: inner discount gives 100.000 ÷ 1,10 =
  // 90.909,09 and outer discount 100.000 × 0,90 = 90.000.
  example: () => ({ faceValueMinor: '100.000,00', days: '90', rate: '40' }),
});
