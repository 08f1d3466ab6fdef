/*
 * Declares the interest calculators: simple, compound, rate conversion, present and future value,
 * and statutory interest between two dates. Each one combines form items, starting values and a
 * sample whose result is quoted in its explainer. Inputs that depend on a chosen mode or unit
 * carry a condition, while the starting values fill the choices beforehand so that the sample only
 * has to supply amounts, rates and lengths. Computation and the statutory rates live elsewhere;
 * these objects describe the input.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { LEGAL_RATE_TYPES } from '#shared/karar/faiz/legal-rate-types.ts';
import { COMPOUNDING_OPTIONS } from '#shared/karar/hesap/constants.ts';
import { choice, currency, field, is, needed, not, only, options, tool } from '../form/config.ts';
import {
  dayBasisField,
  flowsList,
  PERIOD_BOUNDS,
  PRINCIPAL_HINT,
  RATE_HINT,
  RATE_UNIT,
  stopajFields,
  TERM_UNIT,
  TIMING,
  withFlatFlows,
} from './shared.ts';

/**
 * Spread into both the simple and the compound tool, so a change here reaches both forms.
 * Statutory interest does not use it, because its principal is fixed to TRY and its rate is not
 * typed in.
 */
const principalAndRate = [
  currency(),
  needed('principalMinor', 'Anapara', 'money', { hint: PRINCIPAL_HINT }),
  needed('rate', 'Faiz oranı', 'percent', { hint: RATE_HINT }),
  choice('rateUnit', 'Oran birimi', RATE_UNIT),
];

/**
 * Days are offered here in addition to the shared term units, and the 360 or 365 basis applies
 * only to them: a term in months or years involves no day count. If the day option's value
 * changes, the condition on dayBasisField and the starting termUnit must change with it.
 */
export const basitFaiz = tool({
  kind: 'basit_faiz',
  description:
    'Anapara, oran ve süreden basit faizi hesaplar; gün biriminde 360 veya 365 gün esası, isteğe bağlı mevduat stopajı ile net faiz.',
  explainer: {
    purpose:
      'Kısa vadeli mevduat, borç veya alacakta faize faiz yürütülmeden ne kadar faiz işleyeceğini gösterir. Gün sayısıyla çalışan banka hesaplarında 360 ile 365 gün esası arasındaki farkı da görürsünüz.',
    data: 'Anapara ve oran banka dekontundan, sözleşmeden veya teklif yazısından gelir. Gün sayısını valör ve vade tarihi arasından sayın. Stopaj oranı Parametreler defterinden okunur.',
    read: 'Brüt faiz, anaparanın seçilen süredeki getirisidir; stopaj seçildiyse net faiz ve vade sonu toplamı da gösterilir. Oran birimi ile süre birimi farklıysa oran orantılı olarak çevrilir (aylık = yıllık ÷ 12).',
    example:
      '100.000,00 ₺ yıllık %40 ile 90 gün, 365 gün esası: faiz 9.863,01 ₺. Aynı hesap 360 gün esasıyla 10.000,00 ₺ eder.',
  },
  items: [
    ...principalAndRate,
    needed('term', 'Süre', 'quantity', { hint: 'Seçtiğiniz birim cinsinden süre (ör. 90 gün veya 12 ay).' }),
    choice('termUnit', 'Süre birimi', [...options(['gun', 'Gün']), ...TERM_UNIT]),
    ...only(is('termUnit', 'gun'), dayBasisField),
    ...stopajFields('stopaj'),
  ],
  // The stopaj keys are flat strings containing a dot, matching the 'stopaj' prefix passed to
  // stopajFields. They are not nested objects.
  initial: () => ({
    currency: 'TRY',
    rateUnit: 'yillik',
    termUnit: 'gun',
    dayBasis: '365',
    'stopaj.mode': 'yok',
    'stopaj.bucket': 'tl_6ay',
  }),
  // On the starting 365-day basis this gives 100,000 × 0.40 × 90 ÷ 365 = 9,863.01. On a 360-day
  // basis the same input gives exactly 10,000.00.
  example: () => ({ principalMinor: '100.000,00', rate: '40', term: '90' }),
});

/**
 * The first entry means that no yearly frequency is chosen and interest compounds once per term
 * unit. That is why the field using this list is marked as not required.
 */
const COMPOUNDINGS = options(
  ['', 'Her vade biriminde (efektif dönüşüm)'],
  [1, 'Yılda 1 kez'],
  [2, 'Yılda 2 kez'],
  [4, 'Yılda 4 kez'],
  [12, 'Yılda 12 kez (aylık)'],
  [365, 'Yılda 365 kez (günlük)'],
);

/**
 * Choosing a frequency changes how the rate is read: it then counts as a nominal yearly rate, and
 * rate ÷ m is applied at each compounding. The inflation input covers the whole term, not one
 * year, so for a two-year term it must be the two-year figure.
 */
export const bilesikFaiz = tool({
  kind: 'bilesik_faiz',
  description:
    'Bileşik faizle vade sonu değeri hesaplar: kapitalizasyon sıklığı, mevduat stopajı ve enflasyonla reel değer.',
  explainer: {
    purpose:
      'Faize faiz işleyen yatırımın veya borcun vade sonunda ne kadar olacağını gösterir. Yılda kaç kez faiz işletildiği (kapitalizasyon) sonucu değiştirir.',
    data: 'Oran ve vade bankanın ilanından veya sözleşmeden gelir. Enflasyon girilirse kaynağını (TÜİK TÜFE gibi) bilerek yazın; program enflasyon uydurmaz.',
    read: 'Vade sonu değer brüt birikimdir; efektif yıllık oran farklı ürünleri karşılaştırmak için ortak ölçüdür. Reel değer, vade sonu tutarın bugünkü alım gücüdür.',
    example:
      '100.000,00 ₺ yıllık %12 nominal, yılda 12 kez işletme, 1 yıl: vade sonu 112.682,50 ₺, efektif yıllık oran %12,68.',
  },
  items: [
    ...principalAndRate,
    needed('term', 'Vade', 'quantity', { hint: 'Seçtiğiniz birim cinsinden vade (ör. 12).' }),
    choice('termUnit', 'Vade birimi', TERM_UNIT),
    choice('compoundingsPerYear', 'Kapitalizasyon', COMPOUNDINGS, {
      required: false,
      valueType: 'number',
      hint: 'Sıklık seçilirse oran yıllık nominal kabul edilir ve her işletmede oran ÷ m uygulanır.',
    }),
    ...stopajFields('stopaj'),
    field('inflation', 'Vade boyunca enflasyon', 'signedPercent', {
      hint: 'İsteğe bağlı: tüm vade için enflasyon (ör. %40 için 40). Girilirse reel değer hesaplanır.',
    }),
  ],
  // No compounding frequency is set, in line with the optional field. The tax bucket starts at the
  // one-year value to go with a term in years, whereas the simple tool starts at the six-month
  // one.
  initial: () => ({
    currency: 'TRY',
    rateUnit: 'yillik',
    termUnit: 'yil',
    'stopaj.mode': 'yok',
    'stopaj.bucket': 'tl_1yil',
  }),
  // Monthly compounding of 12% gives 1.01¹² = 1.126825, hence 112,682.50 after one year. The
  // frequency is part of the sample because initial leaves it out, and the quoted result depends
  // on it.
  example: () => ({ principalMinor: '100.000,00', rate: '12', term: '1', compoundingsPerYear: '12' }),
});

/**
 * The compounding count and the from/to units have opposite conditions: the nominal and effective
 * modes need the count, the period mode needs the two units. In that last mode 2% a month becomes
 * 1.02¹² − 1 = 26.82% a year by compounding, or 2 × 12 = 24% proportionally. The list of counts is
 * built once, when the module loads.
 */
export const efektifFaiz = tool({
  kind: 'efektif_faiz',
  description:
    'Nominal yıllık orandan efektif yıllık oranı, efektiften nominali bulur; aylık ↔ yıllık oranı bileşik ve orantılı yöntemle çevirir.',
  explainer: {
    purpose:
      'Bankaların ilan ettiği nominal oranın gerçekte yıllık ne kadar maliyet veya getiri anlamına geldiğini gösterir; farklı işletme sıklığındaki ürünleri aynı ölçüye getirir.',
    data: 'Nominal oran ve işletme sıklığı ürün bilgi formunda veya sözleşmede yazar (aylık işleyişte 12, üç aylıkta 4).',
    read: 'Efektif oran nominalden büyüktür; fark işletme sıklığı arttıkça büyür. Bileşik hesaplarda efektif dönüşüm, basit faizde orantılı dönüşüm kullanılır.',
    example:
      'Yıllık %12 nominal, aylık işletme: efektif yıllık %12,68. Aylık %2 efektif olarak yıllık %26,82 eder; orantılı yöntemle %24.',
  },
  items: [
    choice(
      'mode',
      'Hesap',
      options(
        ['nominal_efektif', 'Nominal → efektif yıllık oran'],
        ['efektif_nominal', 'Efektif → nominal yıllık oran'],
        ['donem', 'Aylık ↔ yıllık dönem dönüşümü'],
      ),
    ),
    needed('rate', 'Oran', 'percent', { hint: 'Bankanın ilan ettiği oran; %48 için 48 yazın.' }),
    choice(
      'compoundingsPerYear',
      'Yılda bileşikleme sayısı',
      options(...COMPOUNDING_OPTIONS.value.map((count) => [count, String(count)] as const)),
      {
        valueType: 'number',
        when: not('mode', 'donem'),
        hint: 'Yılda kaç kez faiz işletildiği: aylık işleyişte 12, üç aylıkta 4.',
      },
    ),
    ...only(
      is('mode', 'donem'),
      choice('from', 'Kaynak birim', RATE_UNIT),
      choice('to', 'Hedef birim', RATE_UNIT),
    ),
  ],
  // Choices for every mode are filled in, so switching to the period conversion finds both units
  // already set. The count is text, like other form values, and has to be among
  // COMPOUNDING_OPTIONS.
  initial: () => ({ mode: 'nominal_efektif', compoundingsPerYear: '12', from: 'aylik', to: 'yillik' }),
  example: () => ({ rate: '12' }),
});

/**
 * Amount and period count apply to every mode but the irregular one, where the flow list takes
 * their place. Timing is offered for level payments only, and growth for growing ones only. The
 * rate has its own unit, separate from the period unit, so a yearly rate can be combined with
 * monthly periods.
 */
export const deger = tool({
  kind: 'deger',
  description:
    'Tek tutarın, eşit ödemelerin (dönem başı / sonu), büyüyen ödemelerin veya düzensiz nakit akımının bugünkü ve gelecek değeri.',
  explainer: {
    purpose:
      'Farklı zamanlardaki paraları aynı tarihe taşır: "bugün 100 bin mi, iki yıl sonra 150 bin mi?" gibi soruları cevaplar; birikim planı ve kira akışlarını değerler.',
    data: 'Oran, paranızı değerlendirebileceğiniz alternatif getiri veya borçlanma maliyetinizdir. Tutarlar sözleşme, teklif veya bütçenizden gelir.',
    read: 'Bugünkü değer, gelecekteki tutarların bugün eşdeğeridir; gelecek değer, düzenli ödemelerin vade sonunda ulaşacağı birikimdir. Tabloda dönem dönem birikimi görürsünüz.',
    example:
      'Aylık %1 ile 12 ay boyunca her ay sonunda 10.000,00 ₺: bugünkü değer 112.550,77 ₺, gelecek değer 126.825,03 ₺.',
  },
  items: [
    currency(),
    choice(
      'mode',
      'Yöntem',
      options(
        ['tek', 'Tek tutar'],
        ['anuite', 'Anüite (eşit ödemeler)'],
        ['buyuyen', 'Büyüyen anüite'],
        ['duzensiz', 'Düzensiz nakit akımı'],
      ),
    ),
    choice('solve', 'Bulunacak değer', options(['bd', 'Bugünkü değer'], ['gd', 'Gelecek değer'])),
    needed('amountMinor', 'Tutar / dönem ödemesi', 'money', {
      when: not('mode', 'duzensiz'),
      hint: 'Tek tutarda bugünkü (veya gelecek) tutar; anüitede her dönemin eşit ödemesi; büyüyen anüitede ilk ödeme.',
    }),
    needed('rate', 'Faiz / iskonto oranı', 'percent', { hint: RATE_HINT }),
    choice('rateUnit', 'Oran birimi', RATE_UNIT),
    needed('periods', 'Dönem sayısı', 'integer', { ...PERIOD_BOUNDS, when: not('mode', 'duzensiz') }),
    choice('periodUnit', 'Dönem birimi', TERM_UNIT),
    choice('timing', 'Ödeme zamanı', TIMING, { required: false, when: is('mode', 'anuite') }),
    needed('growth', 'Ödemelerin dönemlik büyümesi', 'signedPercent', {
      when: is('mode', 'buyuyen'),
      hint: 'Her dönem ödemenin artış oranı; azalış için eksi yazın.',
    }),
    flowsList,
  ],
  // The rate unit and the period unit both start as monthly, so the sample's 1% is a monthly rate
  // over twelve months.
  initial: () => ({
    currency: 'TRY',
    mode: 'anuite',
    solve: 'bd',
    rateUnit: 'aylik',
    periodUnit: 'ay',
    timing: 'son',
    flowsMinor: [flowsList.newItem(), flowsList.newItem()],
  }),
  // Present value is 10,000 × (1 − 1.01⁻¹²) ÷ 0.01 = 112,550.77. Carrying it forward by 1.01¹²
  // gives the future value, 126,825.03.
  example: () => ({ amountMinor: '10.000,00', rate: '1', periods: '12' }),
  finalize: withFlatFlows,
});

/**
 * The form asks for no rate, since the rates come from the parameter book by interest type and
 * date. The type list is mapped from LEGAL_RATE_TYPES when the module loads.
 */
export const yasalOran = tool({
  kind: 'yasal_oran',
  description:
    'İki tarih arasında yasal faizi, temerrüt faizini veya gecikme zammını her oran değişikliğinde bölerek hesaplar.',
  explainer: {
    purpose:
      'Geciken bir borca veya alacağa mevzuattaki oranla ne kadar faiz işlediğini gösterir; yeniden değerleme türünde bir tutarı yıl yıl günceller.',
    data: 'Anapara ve tarihler faturadan, sözleşmeden veya tahakkuk fişinden gelir. Oranlar Parametreler defterinden okunur.',
    read: 'Her oran dönemi ayrı bir satırdır ve bitiş günü sayılmaz. Defterde oranı olmayan günler varsa sonuç kısmi gösterilir.',
    example:
      '100.000,00 ₺ için 01.01.2025 – 01.04.2025 arasında 90 gün yasal faiz: defterdeki yıllık %24 oranla 5.917,81 ₺.',
  },
  items: [
    choice(
      'type',
      'Faiz türü',
      LEGAL_RATE_TYPES.value.map(({ type, label }) => ({ value: type, label })),
    ),
    needed('principalMinor', 'Anapara (TRY)', 'money'),
    needed('startDate', 'Başlangıç tarihi', 'date'),
    needed('endDate', 'Bitiş tarihi', 'date'),
  ],
  // Being a function, this reads today's date whenever it is called, not once at load. The start
  // date is left for the user.
  initial: () => ({ type: 'yasal_faiz', endDate: todayLocal() }),
  // The end day is not counted, so January to March give 31 + 28 + 31 = 90 days, and 100,000 ×
  // 0.24 × 90 ÷ 365 = 5,917.81. The sample sets its own end date because today's would change the
  // day count.
  example: () => ({ principalMinor: '100.000,00', startDate: '2025-01-01', endDate: '2025-04-01' }),
});
