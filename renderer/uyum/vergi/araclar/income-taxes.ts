/*
 * Describes the input forms of three Turkish income tax calculations: yearly corporate tax,
 * provisional tax by quarter and personal income tax. Each form is one object with its fields, the
 * values of a blank form, a sample and a function that turns suggested figures into offers. An
 * offer with a `take` function receives the current form values and returns just the top-level
 * keys it changes; an offer without one only shows something. When a list changes, the returned
 * list carries its untouched rows too. Some fields are shared between the forms, so a change to
 * them reaches more than one.
 */
import { formatDateTR, MONTH_NAMES } from '#shared/text/dates.ts';
import { KURUM_TURU_ADLARI, MUKELLEF_ADLARI } from '#shared/vergi/corporation-kinds.ts';
import { GELIR_TURU_ADLARI, isFaaliyetKazanci, KAZANC_INDIRIMLERI } from '#shared/vergi/gelir/input.ts';
import { toValues } from '../form/conversion.ts';
import {
  choice,
  flag,
  is,
  list,
  money,
  required,
  rowsOf,
  section,
  sourceRun,
  text,
  textOf,
  type Values,
  year,
} from '../form/fields.ts';
import { amountOffers, type FormOf, moneyText, type Offer } from '../form/tool-form.ts';

/**
 * Has no condition of its own here; `geciciVergi` spreads it and adds one, while `kurumlar` shows
 * it as it stands.
 */
export const kurumTuru = choice('kurumTuru', 'Kurum türü', KURUM_TURU_ADLARI);

const ilkHesapDonemleri = flag('ilkHesapDonemleri', 'İlk üç hesap döneminde', {
  hint: 'Asgari kurumlar vergisi uygulanmaz.',
});

/**
 * Only the balance sheet profit is required, and it is the one amount here that may be negative,
 * because a year can close with a loss.
 */
export const MATRAH_ALANLARI = [
  money('ticariBilancoKariMinor', 'Ticari bilanço kârı', {
    ...required,
    signed: true,
    hint: 'Vergi karşılığından önce; zarar eksi.',
  }),
  money('kkegMinor', 'Kanunen kabul edilmeyen giderler'),
  money('gecmisYilZararlariMinor', 'Geçmiş yıl zararları', {
    hint: 'Yalnız son beş yıldan kalan (KVK md. 9).',
  }),
  money('asgaridenDusulebilirIstisnalarMinor', 'Asgariden düşülebilen istisnalar', {
    hint: 'İştirak kazancı, Ar-Ge, teknopark gibi.',
  }),
  money('asgaridenDusulemeyenIstisnalarMinor', 'Asgariden düşülemeyen istisnalar', {
    hint: 'Yalnız normal matrahı azaltır. Bağış, o yılın kazancının en çok %5’i kadardır (KVK md. 10/1-c).',
  }),
];

/**
 * Shared by the yearly form, through `ORAN_ALANLARI`, and by each quarter row. `QUARTER` spreads a
 * condition over these fields, so a `when` given to one of them here would be overwritten there.
 */
const INDIRIMLI_KAZANC = [
  money('ihracatKazanciMinor', 'İhracat kazancı', {
    hint: 'Teknokentte ya da patentle istisna edilen, hizmet ihracında indirilen kazanç yazılmaz.',
  }),
  money('uretimKazanciMinor', 'Üretim kazancı', { hint: 'İhracata yazılan kısım hariç.' }),
  flag('halkaArzIndirimiVar', 'Halka arz indirimi var'),
];

/**
 * `ilkHesapDonemleri` is added here rather than to `INDIRIMLI_KAZANC`, because `geciciVergi` asks
 * it once for the whole form and not per quarter.
 */
export const ORAN_ALANLARI = [...INDIRIMLI_KAZANC, ilkHesapDonemleri];

export const MAHSUP_ALANLARI = [
  money('odenenGeciciVergiMinor', 'Ödenen geçici vergi'),
  money('tevkifatMinor', 'Kesinti yoluyla ödenen vergi'),
];

/**
 * Sample amounts are in minor units, grouped so that the last two digits are the kuruş:
 * `12_450_000_00` is 12,450,000.00 lira.
 */
export const kurumlar: FormOf<'kurumlar'> = {
  related: {
    arac: 'indirimliKv',
    text: 'Teşvik belgesi olan şirkette alınmayan vergiyi belge belge şu araç hesaplar:',
  },
  fields: [
    sourceRun,
    section('Matrah', [year(), kurumTuru, ...MATRAH_ALANLARI]),
    section('İndirimli oranlar', [
      money('eskiTesvikIndirimliKvAlinmayanVergiMinor', 'Eski teşvikle alınmayan vergi', {
        hint: '02.08.2024 öncesi belgeler.',
      }),
      money('yeniTesvikAlinmayanVergiMinor', 'Yeni teşvikle alınmayan vergi', {
        hint: '02.08.2024 ve sonrası belgeler; asgari vergiden düşülmez.',
      }),
      ...ORAN_ALANLARI,
    ]),
    section('Mahsuplar', MAHSUP_ALANLARI),
  ],
  blank: (yil) => ({ yil }),
  sample: {
    yil: 2026,
    ticariBilancoKariMinor: 12_450_000_00,
    kkegMinor: 385_000_00,
    asgaridenDusulebilirIstisnalarMinor: 600_000_00,
    ihracatKazanciMinor: 3_200_000_00,
    odenenGeciciVergiMinor: 2_310_000_00,
    tevkifatMinor: 47_500_00,
  },
  // Calendar entries carry no `take`: a due date is information beside the form, with no field to
  // fill.
  offers: (oneriler) => [
    ...amountOffers(oneriler),
    ...oneriler.takvim.map(({ title, dueDate }) => ({ label: title, detail: formatDateTR(dueDate) })),
  ],
};

/**
 * `when` gets the row first and the whole form second, so a field inside a quarter row can still
 * ask about the taxpayer. An unset `mukellef` counts as a corporation, since only `kisi` is
 * excluded.
 */
const forCorporations = { when: (_: Values, form: Values) => form.mukellef !== 'kisi' };

/**
 * Stands in when the suggestions bring no quarters of their own. The ranges all start in January
 * because the amounts are cumulative: index 1 gives quarter 2 with the label "2. dönem
 * (Ocak–Haziran)".
 */
const CALENDAR_QUARTERS = ['Ocak–Mart', 'Ocak–Haziran', 'Ocak–Eylül', 'Ocak–Aralık'].map((months, index) => ({
  donem: index + 1,
  etiket: `${index + 1}. dönem (${months})`,
}));

/**
 * The quarter is held as text (`'1'`, `'2'`), which is what `inQuarter` and `startsLater` compare
 * with; a number there would never match under `===`.
 */
const QUARTER = [
  choice(
    'donem',
    'Dönem',
    ({ oneriler }) =>
      (oneriler?.ceyrekler ?? CALENDAR_QUARTERS).map(({ donem, etiket }) => ({
        value: String(donem),
        label: etiket,
      })),
    { literal: true, initial: '1' },
  ),
  money('ticariKarMinor', 'Ticari kâr', { ...required, signed: true }),
  money('kkegMinor', 'Kanunen kabul edilmeyen giderler'),
  money('gecmisYilZarariMinor', 'Geçmiş yıl zararları', {
    hint: 'Yalnız son beş yıldan kalan (KVK md. 9, GVK md. 88).',
  }),
  money('asgaridenDusulebilirMinor', 'Asgariden düşülebilen istisnalar'),
  money('asgaridenDusulemeyenMinor', 'Asgariden düşülemeyen istisnalar'),
  money('kesintiMinor', 'Kesinti yoluyla ödenen vergi'),
  ...INDIRIMLI_KAZANC.map((field) => ({ ...field, ...forCorporations })),
];

/** Changes the row of the run's quarter. Without one, a row that is still empty is taken before a new one. */
function inQuarter(values: Values, donem: string | null | undefined, change: Values): Values {
  const rows = rowsOf(values, 'donemler');
  // Without a quarter the last row is meant; with no rows at all this is -1, as it is when no row
  // has the quarter.
  const own = donem ? rows.findIndex((row) => row.donem === donem) : rows.length - 1;
  const found = own >= 0 ? own : rows.findIndex((row) => !row.ticariKarMinor);
  // An index equal to the length makes `toSpliced` append. With quarters 1 and 2 filled in and
  // `donem` `'3'`, both searches give -1, `at` is 2 and a third row is added.
  const at = found >= 0 ? found : rows.length;
  // The spread order matters: the row's present values come first, so amounts that `change`
  // doesn't name survive. A missing `donem` leaves the row's own quarter alone. `toSpliced`
  // copies, so the list passed in isn't altered.
  return {
    donemler: rows.toSpliced(at, 1, {
      ...(rows[at] ?? toValues(QUARTER)),
      ...(donem && { donem }),
      ...change,
    }),
  };
}

/**
 * Quarter 1 has nothing before it, so the fields for earlier quarters appear only while no row is
 * quarter 1. For a top-level field the first argument is the form itself.
 */
const startsLater = { when: (form: Values) => !rowsOf(form, 'donemler').some(({ donem }) => donem === '1') };

export const geciciVergi: FormOf<'geciciVergi'> = {
  fields: [
    sourceRun,
    year(),
    choice('mukellef', 'Mükellef', MUKELLEF_ADLARI, { empty: 'Şirketin türüne göre' }),
    { ...kurumTuru, ...forCorporations },
    { ...ilkHesapDonemleri, ...forCorporations },
    flag('gencGirisimci', 'Genç girişimci istisnası', {
      // Needs an explicit `kisi`, so this flag and the fields under `forCorporations` are never
      // shown together.
      when: (_: Values, form: Values) => form.mukellef === 'kisi',
    }),
    list('donemler', 'Dönemler', QUARTER, {
      row: 'Dönem',
      hint: 'Bütün tutarlar yılbaşından dönem sonuna kadardır; zararı eksi yazın.',
    }),
    money('oncekiHesaplananMinor', 'Önceki dönemlerde hesaplanan', {
      ...startsLater,
      hint: 'Yoksa 0 yazın.',
    }),
    money('oncekiMahsupEdilenKesintiMinor', 'Önceki dönemlerde mahsup edilen kesinti', startsLater),
  ],
  blank: (yil) => ({ yil, donemler: [{}] }),
  sample: {
    yil: 2026,
    donemler: [
      { donem: 1, ticariKarMinor: 1_850_000_00, kkegMinor: 64_000_00, kesintiMinor: 12_000_00 },
      { donem: 2, ticariKarMinor: 4_320_000_00, kkegMinor: 141_000_00, kesintiMinor: 27_500_00 },
    ],
  },
  offers({ alanlar, run }, form) {
    // The quarter the figures belong to; undefined if the run names none, and then `inQuarter`
    // falls back to the last row.
    const donem = alanlar.find(({ key }) => key === 'donem')?.figure.value;
    // Rows for quarters 2 and 3 give 2. An empty list gives `Infinity`, which matches no
    // earlier-quarter figure below.
    const first = Math.min(...rowsOf(form, 'donemler').map((row) => Number(row.donem)));
    return alanlar.flatMap(({ key, label, figure }): Offer | Offer[] => {
      const amount = moneyText(figure);
      // What came before the form's first quarter.
      const [name, before] = key.split('.');
      // A key of the form `name.2` belongs to a form whose first quarter is 2 and fills the
      // top-level field `nameMinor`. For another first quarter the empty array makes `flatMap`
      // drop it.
      if (before)
        return Number(before) === first ? { label, figure, take: () => ({ [`${name}Minor`]: amount }) } : [];
      if (key === 'h690' || key === 'ticariKar')
        return {
          label,
          figure,
          // The profit is the figure that ties the form to its run, so the run's id is stored
          // along with it.
          take: (values) => ({
            ...inQuarter(values, donem, { ticariKarMinor: amount }),
            kaynakRunId: run?.id,
          }),
        };
      if (key === 'arge' || key === 'teknokent' || key === 'istirak')
        return {
          label,
          figure,
          take: (values) => inQuarter(values, donem, { asgaridenDusulebilirMinor: amount }),
        };
      if (key === 'asgaridenDusulemeyen')
        return {
          label,
          figure,
          take: (values) => inQuarter(values, donem, { asgaridenDusulemeyenMinor: amount }),
        };
      // These keys equal their field's name without the `Minor` ending: `kesinti` fills
      // `kesintiMinor`.
      if (key === 'kesinti' || key === 'gecmisYilZarari')
        return { label, figure, take: (values) => inQuarter(values, donem, { [`${key}Minor`]: amount }) };
      if (key.startsWith('kkeg'))
        return { label, figure, take: (values) => inQuarter(values, donem, { kkegMinor: amount }) };
      // Whatever has no matching field, the `donem` entry included, is shown but can't be taken.
      return { label, figure };
    });
  },
};

const AYLAR = MONTH_NAMES.map((label, index) => ({ value: `${index + 1}`, label }));

/**
 * Kinds of income where the tax withheld also bears on whether the item is declared. It is used
 * below both as a condition and, negated, through its `when`.
 */
const mayStayOut = is('tur', 'ucret', 'kira', 'menkul');

/**
 * Several fields share one key under conditions that exclude each other, so label, hint and place
 * can vary by income type while the value stays in one spot. For `ucret`, `brutMinor` is labelled
 * as the tax base and `aciklama` comes before the months. A new type must meet exactly one
 * condition per shared key, or the field shows twice or not at all.
 */
const GELIR_KALEMI = [
  choice('tur', 'Gelir türü', GELIR_TURU_ADLARI),
  money('brutMinor', 'Gayrisafi tutar', {
    ...required,
    when: (row) => row.tur !== 'menkul' && row.tur !== 'ucret',
  }),
  money('brutMinor', 'Gelir vergisi matrahı', {
    ...required,
    ...is('tur', 'ucret'),
    hint: 'Yılın toplamı; bordroda ya da ücret pusulasında yazar. Engellilik indirimi varsa ondan önceki tutarı yazın.',
  }),
  money('brutMinor', 'Gayrisafi tutar', {
    ...required,
    ...is('tur', 'menkul'),
    hint: 'Tam mükellef şirketin kâr payında yalnız vergiye tabi yarısı.',
  }),
  text('aciklama', 'Açıklama', {
    ...is('tur', 'ucret'),
    hint: 'Her işverenin ücretini ayrı kaleme yazın.',
  }),
  choice('ilkAy', 'Ücretin ilk ayı', AYLAR, { ...is('tur', 'ucret'), literal: true }),
  choice('sonAy', 'Ücretin son ayı', AYLAR, { ...is('tur', 'ucret'), literal: true, initial: '12' }),
  money('gercekGiderMinor', 'Gerçek gider', {
    // The type is tested along with the flag, so a `goturuGider` still set on a row of another
    // type doesn't hide the actual expense.
    when: (row) => !(row.tur === 'kira' && row.goturuGider),
  }),
  money('stopajMinor', 'Kesilen stopaj', { when: (row) => !mayStayOut.when(row) }),
  money('stopajMinor', 'Kesilen stopaj', {
    ...mayStayOut,
    hint: 'Kalemin beyan edilip edilmeyeceği buna da bağlıdır.',
  }),
  text('aciklama', 'Açıklama', { when: (row) => row.tur !== 'ucret' }),
  flag('meskenKirasi', 'Konut kirası', is('tur', 'kira')),
  flag('goturuGider', 'Götürü gider', is('tur', 'kira')),
  flag('gencGirisimci', 'Genç girişimci istisnası', {
    when: (row) => isFaaliyetKazanci(textOf(row, 'tur')),
  }),
];

export const gelir: FormOf<'gelir'> = {
  fields: [
    year(),
    list('kalemler', 'Gelir kalemleri', GELIR_KALEMI, { row: 'Kalem' }),
    section('İndirimler ve mahsuplar', [
      money('gecmisYilZararlariMinor', 'Geçmiş yıl zararları', {
        hint: 'Yalnız son beş yıldan kalan (GVK md. 88).',
      }),
      money('kazancIndirimleriMinor', KAZANC_INDIRIMLERI, {
        hint: 'Yalnız ticari, zirai ya da mesleki kazançtan düşülenler: teknokent ve patent istisnası, Ar-Ge ve hizmet ihracatı indirimi.',
      }),
      money('digerIndirimlerMinor', 'Diğer indirimler', {
        hint: 'Beyan edilen gelirin sigorta priminde en çok %15’i, eğitim ve sağlıkta %10’u, bağışta %5’i (GVK md. 89).',
      }),
      choice(
        'engellilikDerecesi',
        'Engellilik derecesi',
        { 0: 'Yok', 1: '1. derece', 2: '2. derece', 3: '3. derece' },
        { literal: true },
      ),
      money('odenenGeciciVergiMinor', 'Ödenen geçici vergi'),
      flag('uyumluMukellefIndirimi', 'Vergiye uyumlu mükellef indirimi'),
    ]),
  ],
  blank: (yil) => ({ yil, kalemler: [{}] }),
  offers(oneriler) {
    const { defterKazanci: found } = oneriler;
    if (!found) return amountOffers(oneriler);
    const { tur, kazanc, brutMinor, giderMinor, stopajMinor } = found;
    // The ledger's expense goes to `gercekGiderMinor`; `toValues` brings the amounts into the
    // form's own representation, ready to be used as a row.
    const item = toValues(GELIR_KALEMI, { tur, brutMinor, gercekGiderMinor: giderMinor, stopajMinor });
    const take = (values: Values): Values => {
      const rows = rowsOf(values, 'kalemler');
      // A row of the same type, or one without a gross amount, makes way for the ledger's item. On
      // a blank form that is the single empty row at 0.
      const at = rows.findIndex((row) => row.tur === tur || !row.brutMinor);
      // -1 has to become the length: `toSpliced` counts negative positions from the end and would
      // replace the last row instead of appending.
      return { kalemler: rows.toSpliced(at < 0 ? rows.length : at, 1, item) };
    };
    return [{ label: GELIR_TURU_ADLARI[tur], figure: kazanc, take }, ...amountOffers(oneriler)];
  },
  sample: {
    yil: 2026,
    kalemler: [
      { tur: 'ticari', brutMinor: 2_640_000_00, gercekGiderMinor: 1_715_000_00 },
      { tur: 'kira', brutMinor: 360_000_00, goturuGider: true, stopajMinor: 72_000_00, aciklama: 'Dükkân' },
    ],
    odenenGeciciVergiMinor: 118_000_00,
  },
};
