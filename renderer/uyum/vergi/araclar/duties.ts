/*
 * Describes the forms of three tax tools as data: stamp duty, motor vehicle tax and passenger car
 * expenses. Each form lists its fields, gives the values a blank form starts with and carries a
 * filled sample. Conditions attached to fields read the current values, so an answer such as the
 * vehicle type decides which later questions appear. Amounts in the samples are in minor units, so
 * 1_000_000_00 stands for 1,000,000.00.
 */
import { isPanelVan, MTV_II_SATIRLARI, MTV_IV_SATIRLARI } from '#shared/parametre/mtv-tariffs.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import {
  BINEK_GIDER_HESAPLARI,
  EDINME_ADLARI,
  SATIS_YILI_ADLARI,
  YUVARLAMA_ADLARI,
} from '#shared/vergi/binek/input.ts';
import { DAMGA_KAGITLARI, damgaKagidiOf } from '#shared/vergi/damga/papers.ts';
import { KDV_ORAN_ADLARI } from '#shared/vergi/kdv/inputs.ts';
import { TASIT_TURU_ADLARI } from '#shared/vergi/mtv/input.ts';
import { accountName } from '#shared/vergi/yevmiye/account-names.ts';
import { JOURNAL_CHOICES } from '#shared/vergi/yevmiye/choices.ts';
import {
  amounts,
  choice,
  date,
  flag,
  is,
  list,
  money,
  number,
  optional,
  rate,
  required,
  section,
  text,
  type Values,
  year,
} from '../form/fields.ts';
import type { FormOf } from '../form/tool-form.ts';

/**
 * Spread into the options of a field so that it appears just for papers whose tur is 'nispi'. An
 * unknown or empty paper code finds no paper, the comparison is false and the field stays hidden.
 */
const proportional = { when: ({ kagitKodu }: Values) => damgaKagidiOf(kagitKodu)?.tur === 'nispi' };

/**
 * The paper chosen first steers the rest: the amount and the comparison scenarios share one
 * condition, so they appear and disappear together, and the gross minimum wage is asked for UCRET
 * alone. In the sample the scenarios of 500,000.00 and 2,000,000.00 lie on either side of the main
 * amount of 1,000,000.00.
 */
export const damga: FormOf<'damga'> = {
  note: 'Maktu vergi her nüsha için ayrı, nispi vergi nüsha sayısı ne olursa olsun bir kez alınır (488 sayılı Kanun md. 5). Bir kâğıdın vergisi defterdeki azami tutarı aşamaz (md. 14/1); ücret ödemelerinde asgari ücrete düşen vergi istisnadır.',
  fields: [
    choice(
      'kagitKodu',
      'Kâğıt',
      DAMGA_KAGITLARI.map(({ kod, ad, tur }) => ({ value: kod, label: `${ad} (${tur})` })),
      { wide: true },
    ),
    date('hesapTarihi', 'Kâğıdın tarihi', required),
    money('tutarMinor', 'Kâğıttaki tutar', { ...required, ...proportional }),
    number('nushaSayisi', 'Nüsha sayısı', { initial: '1' }),
    money('asgariUcretBrutMinor', 'Aylık brüt asgari ücret', {
      ...is('kagitKodu', 'UCRET'),
      hint: 'Boşsa defterdeki tutar alınır.',
    }),
    amounts('senaryoTutarlariMinor', 'Başka tutarlarla karşılaştır', [money('tutar', 'Tutar', required)], {
      row: 'Senaryo',
      ...proportional,
    }),
  ],
  // The first argument is not needed here; the second becomes the date of the paper.
  blank: (_, hesapTarihi) => ({ hesapTarihi }),
  sample: {
    hesapTarihi: '2026-03-16',
    kagitKodu: 'MUKAVELE',
    tutarMinor: 1_000_000_00,
    nushaSayisi: 3,
    senaryoTutarlariMinor: [500_000_00, 2_000_000_00],
  },
  subject: ({ kagitKodu }) => `Damga vergisi — ${damgaKagidiOf(kagitKodu)?.ad}`,
};

/**
 * Gives the condition for the engine field of one drive type: cylinder capacity for false, motor
 * power for true. A car or motorcycle matches when elektrikli equals the argument, so the two
 * fields exclude each other. A karaTasiti is asked for motor power only if it is electric and its
 * row is a panel van; satirNo is converted with Number for that check.
 */
const byEngine = (electric: boolean) => ({
  when: ({ tur, elektrikli, satirNo }: Values) =>
    elektrikli === electric &&
    (tur === 'otomobil' ||
      tur === 'motosiklet' ||
      (electric && tur === 'karaTasiti' && isPanelVan(Number(satirNo)))),
});

/**
 * Decides whether the tariff row question is shown, and through findsRow whether the value at
 * first registration is needed.
 */
const isNewCar = ({ tur, tescil2018Sonrasi }: Values) => tur === 'otomobil' && tescil2018Sonrasi === true;

/** The value at first registration leads to the row, unless that is known. */
const findsRow = (row: Values) => isNewCar(row) && !row.tescilSatiri;

/**
 * The fields of a car depend on whether its tariff row is known. With tur 'otomobil',
 * tescil2018Sonrasi true and no tescilSatiri, findsRow holds, so the registration date and the
 * vehicle value are required. Entering row 3 makes it false: the value disappears and the date
 * becomes optional. For karaTasiti and havaTasiti the row is picked from the list of that type,
 * and its option value is the list position plus one, so the order of those lists matters.
 */
export const mtv: FormOf<'mtv'> = {
  note: 'Dört tarife ayrı mantıkla çalışır: (I) otomobil = silindir hacmi × taşıt değeri dilimi × beş yaş grubu; (I/A) 31.12.2017 ve öncesi tescilli otomobillerde taşıt değeri dikkate alınmaz; (II) diğer kara taşıtlarında yaş grupları 1-6 / 7-15 / 16+; (IV) hava taşıtlarında 1-3 / 4-5 / 6-10 / 11+. Elektrikli otomobilde motor gücü (kW) tarife satır aralığını, taşıt değeri satırı belirler ve tutarın defterdeki oranı alınır. Engellilik oranı eşiğin üstündeyse taşıt istisnadır; altında yalnız özel tertibatlı taşıt istisnadır.',
  fields: [
    choice('tur', 'Taşıt türü', TASIT_TURU_ADLARI),
    year('hesapYili'),
    year('modelYili', 'Model yılı'),
    number('silindirHacmi', 'Silindir hacmi (cm³)', { ...required, ...byEngine(false) }),
    number('motorGucuKw', 'Motor gücü (kW)', { ...required, ...byEngine(true) }),
    date('tescilTarihi', 'İlk tescil tarihi', {
      ...required,
      hint: 'Tarife satırını o günkü değer sınırları belirler.',
      when: findsRow,
    }),
    date('tescilTarihi', 'İlk tescil tarihi', {
      hint: 'Hesap yılında tescil edildiyse gerekir.',
      // The exact negation of the condition on the field above. Both fields use the key
      // tescilTarihi, so exactly one of them may be visible at a time; changing one condition
      // without the other would show the date twice or not at all.
      when: (row) => !findsRow(row),
    }),
    money('tasitDegeriMinor', 'Taşıt değeri', {
      ...required,
      hint: 'İlk tescildeki vergisiz değer; satır sonraki yıllarda değişmez.',
      when: findsRow,
    }),
    number('tescilSatiri', 'Tarife satırı (biliniyorsa)', {
      hint: 'İlk tescil yılının sınırları defterde yoksa gerekir.',
      when: isNewCar,
    }),
    choice(
      'satirNo',
      'Tarife satırı',
      ({ form }) =>
        (form.tur === 'karaTasiti' ? MTV_II_SATIRLARI : MTV_IV_SATIRLARI).map((label, index) => ({
          value: String(index + 1),
          label,
        })),
      { literal: true, initial: '1', wide: true, ...is('tur', 'karaTasiti', 'havaTasiti') },
    ),
    number('engellilikOrani', 'Sahibinin engellilik oranı (%)'),
    flag('tescil2018Sonrasi', '31.12.2017’den sonra tescilli', { initial: true, ...is('tur', 'otomobil') }),
    flag('elektrikli', 'Yalnız elektrik motorlu', is('tur', 'otomobil', 'motosiklet', 'karaTasiti')),
    flag('ozelTertibatli', 'Özel tertibatlı'),
  ],
  blank: (hesapYili) => ({ hesapYili }),
  sample: {
    tur: 'otomobil',
    hesapYili: 2026,
    modelYili: 2026,
    tescilTarihi: '2026-02-10',
    silindirHacmi: 1200,
    tasitDegeriMinor: 250_000_00,
  },
};

/**
 * Nested as the optional satis block within a car's acquisition section, so it is offered for
 * bought cars and not for rented ones.
 */
const SALE = [
  date('tarih', 'Satış tarihi', required),
  money('bedelMinor', 'Satış bedeli (KDV hariç)', required),
  choice('kdvTuru', 'Satışın KDV oranı', KDV_ORAN_ADLARI, { empty: 'Hesaplanmasın' }),
  choice('satisYiliAmortismani', 'Satış yılının amortismanı', SATIS_YILI_ADLARI),
  flag('yenilemeFonu', 'Kâr yenileme fonuna alınsın'),
];

/**
 * The fields of one vehicle. The edinme answer opens either the rent section, for 'kiralama', or
 * the acquisition section, for 'sifir' and 'ikinciEl'; the yearly expenses have no condition. The
 * kendiCalistirir question depends on kiralamaIstisnasi being true. ÖTV and KDV can be given
 * separately or as one total. Month values count from 1, so iktisapAyi 4 is the fourth name in
 * MONTH_NAMES.
 */
const CAR = [
  text('ad', 'Araç ya da plaka'),
  choice('edinme', 'Edinme', EDINME_ADLARI),
  flag('kdvMukellefi', 'İşletme KDV mükellefi', { initial: true }),
  flag('kiralamaIstisnasi', 'İşletme araç kiralıyor ya da işletiyor', { hint: 'Hadler uygulanmaz.' }),
  flag('kendiCalistirir', 'İşletme aracı kendi çalıştırıyor', {
    hint: 'Taksi ve dolmuşta olduğu gibi; MTV’si gider yazılmaz.',
    ...is('kiralamaIstisnasi', true),
  }),
  section(
    'Kira',
    [
      money('aylikKiraMinor', 'Aylık kira (KDV hariç)', required),
      number('ayAdedi', 'Yıl içindeki ay sayısı', { initial: '12' }),
      choice('kiraKdvOranTuru', 'Kiranın KDV oranı', KDV_ORAN_ADLARI, { empty: 'Hesaplanmasın' }),
    ],
    is('edinme', 'kiralama'),
  ),
  section(
    'İktisap',
    [
      money('iktisapBedeliVergisizMinor', 'Bedel (ÖTV ve KDV hariç)', required),
      year('iktisapYili', 'İktisap yılı'),
      choice(
        'iktisapAyi',
        'İktisap ayı',
        MONTH_NAMES.map((label, index) => ({ value: String(index + 1), label })),
        { literal: true },
      ),
      money('otvMinor', 'ÖTV'),
      money('iktisapKdvMinor', 'KDV'),
      money('otvKdvToplamiMinor', 'ÖTV ve KDV toplamı', { hint: 'İkisini ayrı bilmiyorsanız.' }),
      rate('amortismanOrani', 'Amortisman oranı', { hint: 'Boşsa defterdeki oran alınır.' }),
      flag('otvKdvMaliyeteEklendi', 'ÖTV ve KDV maliyete eklendi'),
      optional('satis', 'Araç satıldı', SALE),
    ],
    is('edinme', 'sifir', 'ikinciEl'),
  ),
  section('Yılın giderleri', [
    money('genelGiderlerMinor', 'Cari giderler (KDV hariç)', { hint: 'Yakıt, bakım, sigorta, otopark.' }),
    money('genelGiderKdvMinor', 'Cari giderlerin KDV’si'),
    money('mtvMinor', 'Motorlu taşıtlar vergisi'),
  ]),
];

/**
 * The year, the expense account and the booking choices are asked once and sit beside the list,
 * while what differs per vehicle is in its rows. The sample has one car for each branch: the
 * rented one fills the rent fields, the new one the acquisition fields. Its KDV of 540,000.00 is
 * 20% of price plus ÖTV, 1,500,000.00 + 1,200,000.00.
 */
export const binekOto: FormOf<'binekOto'> = {
  fields: [
    year(),
    choice(
      'giderHesabi',
      'Gider hesabı',
      BINEK_GIDER_HESAPLARI.map((value) => ({ value, label: `${value} ${accountName(value)}` })),
    ),
    choice('kkegIzleme', JOURNAL_CHOICES.kkegIzleme.label, JOURNAL_CHOICES.kkegIzleme.options),
    choice('yuvarlama', 'Amortismanı yuvarlama', YUVARLAMA_ADLARI),
    list('araclar', 'Araçlar', CAR, { row: 'Araç' }),
  ],
  // Starts with one vehicle row already open and puts the same year in both places, as the
  // acquisition year of that row and as the year of the form.
  blank: (yil) => ({ yil, araclar: [{ iktisapYili: yil }] }),
  sample: {
    yil: 2026,
    araclar: [
      {
        ad: 'Satış aracı',
        edinme: 'kiralama',
        aylikKiraMinor: 58_000_00,
        kiraKdvOranTuru: 'genel',
        genelGiderlerMinor: 96_000_00,
        genelGiderKdvMinor: 19_200_00,
      },
      {
        ad: 'Müdür aracı',
        edinme: 'sifir',
        iktisapBedeliVergisizMinor: 1_500_000_00,
        otvMinor: 1_200_000_00,
        iktisapKdvMinor: 540_000_00,
        iktisapYili: 2026,
        iktisapAyi: 4,
      },
    ],
  },
};
