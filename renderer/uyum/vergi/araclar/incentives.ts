/*
 * Describes two incentive forms as data: one projects the use of an investment incentive over
 * several years, the other works out reduced corporate tax for a period with one or more
 * certificates. They share the certificate choice and the expansion investment block. Both can
 * offer known figures that fill fields on request. The second form also converts between what the
 * user types and what is stored, and its two conversions must stay each other's inverse.
 */
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { amountField } from '#shared/vergi/hesap/inputs.ts';
import { ASGARI_KV_KALEMLERI } from '#shared/vergi/minimum-tax-items.ts';
import { ZARARSIZ_TOPLAM } from '#shared/vergi/tesvik/limits.ts';
import { INCENTIVE_PROGRAM_NAMES } from '#shared/vergi/tesvik/parameter-codes.ts';
import { TESVIK_ORAN_KAYNAGI_ADLARI } from '#shared/vergi/tesvik-input.ts';
import type { Input } from '../form/conversion.ts';
import {
  choice,
  date,
  flag,
  group,
  is,
  list,
  money,
  number,
  optional,
  rate,
  required,
  rowsOf,
  section,
  text,
  year,
} from '../form/fields.ts';
import { type FormOf, moneyText } from '../form/tool-form.ts';
import { kurumTuru, MAHSUP_ALANLARI, MATRAH_ALANLARI, ORAN_ALANLARI } from './income-taxes.ts';

/**
 * The options are read from the suggestions when the field is evaluated; without suggestions the
 * list is empty. The tesvik form spreads this object into a new one to add a condition, which
 * leaves the unconditional field used in CERTIFICATE unchanged.
 */
const belge = choice('belgeId', 'Teşvik belgesi', ({ oneriler }) =>
  (oneriler?.belgeler ?? []).map(({ id, label }) => ({ value: id, label })),
);

const tevsi = optional('tevsi', 'Tevsi yatırımı: kazanç ayrı izlenemiyor', [
  money('tevsiYatirimMinor', 'Tevsi yatırım tutarı', required),
  money('donemSonuToplamSabitKiymetMinor', 'Dönem sonu toplam sabit kıymet', required),
  money('donemKazanciMinor', 'Dönem kazancı', required),
]);

/**
 * For rates that are asked, and then required, only when the user chose to type them by hand.
 */
const typedRates = { ...required, ...is('oranKaynagi', 'elle') };
/**
 * Yields the keys "1" to "6" with their labels. Integer-like keys are enumerated in ascending
 * order, so the regions stay sorted.
 */
const REGIONS = Object.fromEntries([1, 2, 3, 4, 5, 6].map((region) => [region, `${region}. bölge`]));

/**
 * The oranKaynagi answer decides which rate questions follow: 'program' asks for program and
 * region, 'bolge3305' for region and scale, 'belge' for a certificate, and 'elle' for the two main
 * rates. The share for other earnings is open to each of these except 'program'. Each row of
 * donemler is one year counted from hesapDonemiYili, so the three sample rows cover 2026, 2027 and
 * 2028, with investment earnings starting in the second.
 */
export const tesvik: FormOf<'tesvik'> = {
  fields: [
    section('Oranlar', [
      choice('oranKaynagi', 'Oranların kaynağı', TESVIK_ORAN_KAYNAGI_ADLARI),
      choice('program', 'Program', INCENTIVE_PROGRAM_NAMES, is('oranKaynagi', 'program')),
      choice('bolge', 'Bölge', REGIONS, {
        literal: true,
        empty: 'Seçilmedi',
        ...is('oranKaynagi', 'program', 'bolge3305'),
      }),
      flag('buyukOlcekli', 'Büyük ölçekli yatırım', is('oranKaynagi', 'bolge3305')),
      { ...belge, ...is('oranKaynagi', 'belge') },
      rate('elleYatirimaKatkiOrani', 'Yatırıma katkı oranı', typedRates),
      rate('elleVergiIndirimOrani', 'Vergi indirim oranı', typedRates),
      rate('elleDigerFaaliyetOrani', 'Diğer kazançlara düşen katkı payı', {
        hint: 'Belgede yazıyorsa.',
        ...is('oranKaynagi', 'elle', 'belge', 'bolge3305'),
      }),
      kurumTuru,
      rate('elleGenelOran', 'Genel vergi oranı', { hint: 'Boşsa defterdeki oran alınır.' }),
    ]),
    section('Yatırım', [
      money('sabitYatirimMinor', 'Sabit yatırım tutarı', required),
      year('hesapDonemiYili', 'İlk hesap dönemi'),
      date('belgeTarihi', 'Belge tarihi'),
      date('basvuruTarihi', 'Başvuru tarihi'),
      money('faizDestegiMinor', 'Alınan faiz desteği'),
      money('makineDestegiMinor', 'Alınan makine desteği'),
      tevsi,
    ]),
    section(
      'Rejim (tarih girilmediyse ya da değiştirmek için)',
      [
        flag('yeniRejim', '24.07.2025 ve sonrası belge', { initial: true }),
        flag('belge2024SonrasiAlindi', '02.08.2024 ve sonrası belge', { initial: true }),
        text('rejimGerekcesi', 'Değiştirme gerekçesi', { hint: 'Yazılırsa kutular tarihlerin önüne geçer.' }),
      ],
      { folded: true },
    ),
    list(
      'donemler',
      'Beklenen kazançlar',
      [
        money('yatirimKazanciMinor', 'Yatırımdan kazanç', required),
        money('digerKazancMinor', 'Diğer faaliyet kazancı', required),
        rate('yenidenDegerlemeOrani', 'Yeniden değerleme oranı'),
        flag('yatirimTamamlandi', 'Yatırım tamamlandı'),
      ],
      { row: 'Dönem', hint: 'İlk hesap döneminden başlayarak her yıl için bir satır.' },
    ),
  ],
  blank: (hesapDonemiYili) => ({ hesapDonemiYili }),
  sample: {
    oranKaynagi: 'program',
    program: 'oncelikli',
    sabitYatirimMinor: 60_000_000_00,
    hesapDonemiYili: 2026,
    belgeTarihi: '2026-02-10',
    donemler: [
      { yatirimKazanciMinor: 0, digerKazancMinor: 22_000_000_00, yatirimTamamlandi: false },
      { yatirimKazanciMinor: 18_000_000_00, digerKazancMinor: 25_000_000_00, yatirimTamamlandi: true },
      { yatirimKazanciMinor: 31_000_000_00, digerKazancMinor: 27_000_000_00, yatirimTamamlandi: true },
    ],
  },
  // Turns each known certificate into an offer. The amount is formatted for reading in detail, and
  // converted separately for the form when the offer is taken.
  offers: ({ belgeler }) =>
    belgeler.map(({ id, label, sabitYatirimMinor }) => ({
      label,
      detail: formatMoneyMinor(sabitYatirimMinor),
      // Sets the rate source along with the id, because the certificate field is shown only for
      // 'belge'. The amount goes in as text, not as a minor-unit number.
      take: () => ({
        oranKaynagi: 'belge',
        belgeId: id,
        sabitYatirimMinor: minorToMoneyText(sabitYatirimMinor),
      }),
    })),
};

/**
 * For the two regime choices in a certificate: leaving them empty is an answer of its own, meaning
 * that the dates decide.
 */
const DERIVED = { literal: true, empty: 'Tarihlerden türetilsin' };

/**
 * The fields of one certificate row in indirimliKv. Dates and regime are folded away because they
 * are needed just to override what the certificate already supplies.
 */
const CERTIFICATE = [
  belge,
  number('oncelik', 'Öncelik', { initial: '1', hint: 'Küçük olan kazancı önce alır.' }),
  flag('yatirimDonemi', 'Yatırım sürüyor', {
    hint: 'Eski rejimde diğer faaliyet kazancı indirimli orana yalnız yatırım sürerken girer.',
  }),
  money('yatirimKazanciMinor', 'Bu belgeye düşen yatırım kazancı', {
    hint: 'Boşsa dönem kazancından dağıtılır.',
  }),
  money('digerKazanciMinor', 'Bu belgeye düşen diğer kazanç'),
  number('ilkDonemYili', 'İndirimin kullanılabileceği ilk yıl'),
  rate('yenidenDegerlemeOrani', 'Devreden katkıya yeniden değerleme'),
  tevsi,
  section(
    'Tarihler ve rejim (boş olanlar belgeden alınır)',
    [
      date('basvuruTarihi', 'Başvuru'),
      date('belgeTarihi', 'Belge'),
      date('revizyonTarihi', 'Revizyon'),
      date('yatirimBaslangicTarihi', 'Yatırıma başlama'),
      date('kismiIsletmeTarihi', 'Kısmi işletme'),
      date('tamIsletmeTarihi', 'Tam işletme'),
      date('devirTarihi', 'Belgeyi devrettiğiniz gün'),
      choice('rejimYeni', 'Rejim', { true: 'Yeni rejim (7555)', false: 'Eski rejim' }, DERIVED),
      choice(
        'rejimAsgari',
        'Alınmayan vergi',
        { true: 'Asgari vergiden düşülmez', false: 'Asgari vergiden düşülür' },
        DERIVED,
      ),
      text('rejimGerekcesi', 'Değiştirme gerekçesi'),
    ],
    { folded: true },
  ),
];

/**
 * This one list serves as the form's fields, as the source of the empty labels on saving and as
 * the lookup on reopening. Labels act as stored identifiers here: renaming one means that earlier
 * saved records no longer match it, and their zeros would reopen as typed zeros. Labels must also
 * stay distinct within the list.
 */
const TAX_FIELDS = [...MATRAH_ALANLARI, ...ORAN_ALANLARI, ...MAHSUP_ALANLARI];

/**
 * Collects the labels of money fields whose key is absent. A key that is present with 0 counts as
 * typed, which is how a deliberate zero is told apart from an empty field. Object() turns null or
 * undefined into an empty object, so the money fields are then all listed.
 */
const emptyAmounts = (typed: unknown) =>
  TAX_FIELDS.filter(({ kind, key }) => kind === 'money' && !Object.hasOwn(Object(typed), key)).map(
    ({ label }) => label,
  );

/** What was left empty was saved as zero; it opens empty again. */
function asTyped({ kurumlar, bosOpsiyonelAlanlar: empty }: Input): Input {
  // A record without the list of empty labels matches nothing, so its amounts open exactly as
  // saved.
  const left = TAX_FIELDS.filter(({ label }) => Array.isArray(empty) && empty.includes(label));
  // The nulls are spread last so that they replace the saved zeros; in the reverse order the zeros
  // would win.
  return { ...Object(kurumlar), ...Object.fromEntries(left.map(({ key }) => [key, null])) };
}

/**
 * The corporate tax amounts form a group under the key kurumlar, and the conversions and offers
 * below rely on that nesting. The itemised asgariKalemleri list lives in the same group but is not
 * in TAX_FIELDS, so it plays no part in the tracking of empty amounts.
 */
export const indirimliKv: FormOf<'indirimliKv'> = {
  wizard: true,
  related: {
    arac: 'kurumlar',
    text: 'Teşvik belgesi olmayan şirket için kısa yol:',
  },
  fields: [
    section('Dönem', [
      year(),
      choice(
        'ceyrek',
        'Dönem',
        {
          Q1: '1. geçici vergi dönemi',
          Q2: '2. geçici vergi dönemi',
          Q3: '3. geçici vergi dönemi',
          Q4: '4. geçici vergi dönemi',
        },
        { empty: 'Yıllık beyan' },
      ),
      choice('senaryo', 'Senaryo', { projeksiyon: 'Projeksiyon', gerceklesen: 'Gerçekleşen' }),
      kurumTuru,
      group(
        'donemKazanci',
        'Dönem kazancı',
        [
          money('yatirimMinor', 'Yatırımlardan elde edilen'),
          money('digerMinor', 'Diğer faaliyetlerden elde edilen'),
        ],
        {
          hint: `Yılbaşından dönem sonuna kadar. Belgelere dağıtılan toplam bunu aşamaz. ${ZARARSIZ_TOPLAM}`,
        },
      ),
    ]),
    group('kurumlar', 'Kurumlar vergisi', [
      ...TAX_FIELDS,
      list(
        'asgariKalemleri',
        'Kalem kalem istisna ve indirimler',
        [
          choice(
            'kalem',
            'Kalem',
            ASGARI_KV_KALEMLERI.value.map(({ kod, ad }) => ({ value: kod, label: ad })),
            { wide: true },
          ),
          money('tutarMinor', 'Tutar', required),
          text('not', 'Not'),
        ],
        {
          row: 'Kalem',
          hint: 'Yukarıdaki iki toplama yazmadıklarınız; asgari matrahtan düşülüp düşülmeyeceğini program bilir.',
        },
      ),
    ]),
    section('Belgeler', [
      list('belgeler', 'Hesaba katılan belgeler', CERTIFICATE, { row: 'Belge' }),
      text('siraGerekcesi', 'Sıranın gerekçesi'),
    ]),
  ],
  blank: (yil) => ({ yil }),
  // Joins year and quarter into donem: 2026 with Q2 gives "2026-Q2", and without a quarter the
  // filter drops the empty part and leaves "2026". ceyrek itself is taken out of the result. The
  // list of empty labels comes after the spread, so a list loaded with an older record is
  // replaced.
  toInput: ({ ceyrek, ...input }: Input) => ({
    ...input,
    donem: [input.yil, ceyrek].filter(Boolean).join('-'),
    bosOpsiyonelAlanlar: emptyAmounts(input.kurumlar),
  }),
  // Undoes toInput: "2026-Q2" gives Q2, while "2026" has no second part and gives undefined, which
  // stands for the yearly return. The overrides follow the spread so that the restored kurumlar
  // replaces the saved one.
  fromInput: (input) => ({ ...input, ceyrek: String(input.donem).split('-')[1], kurumlar: asTyped(input) }),
  sample: {
    yil: 2026,
    donem: '2026',
    senaryo: 'projeksiyon',
    kurumlar: {
      ticariBilancoKariMinor: 24_000_000_00,
      kkegMinor: 520_000_00,
      odenenGeciciVergiMinor: 3_900_000_00,
    },
    donemKazanci: { yatirimMinor: 9_000_000_00, digerMinor: 15_000_000_00 },
  },
  // Each offer shows its figure beside the label and writes it into one corporate tax field when
  // taken.
  offers: ({ alanlar }) =>
    alanlar.map(({ key, label, figure }) => ({
      label,
      figure,
      // Rebuilds the kurumlar rows from the current values and replaces a single amount, whose
      // field name comes from amountField. Copying the row first matters: returning the new amount
      // alone would drop what the user had already typed in that group.
      take: (values) => ({
        kurumlar: rowsOf(values, 'kurumlar').map((row) => ({
          ...row,
          [amountField(key)]: moneyText(figure),
        })),
      }),
    })),
};
