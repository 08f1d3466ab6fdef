// The tools that look at debt and at dealings with partners and related parties.
import { ADAT_KAYNAGI_ADLARI, ADAT_YONU_ADLARI, EMSAL_KAYNAGI_ADLARI } from '#shared/vergi/adat/input.ts';
import { KDV_ORAN_ADLARI } from '#shared/vergi/kdv/inputs.ts';
import {
  ILISKI_TURU_ADLARI,
  ILISKILI_KAYNAK_ADLARI,
  TRANSFER_ISLEM_ADLARI,
  TRANSFER_YONTEMI_ADLARI,
} from '#shared/vergi/uyum/inputs.ts';
import { type Input, toValues } from '../form/conversion.ts';
import {
  choice,
  date,
  flag,
  group,
  is,
  list,
  money,
  rate,
  required,
  rowsOf,
  sourceRun,
  text,
  textOf,
  year,
} from '../form/fields.ts';
import { amountOffers, type FormOf } from '../form/tool-form.ts';
import { gunEsasi } from './valuation.ts';

/**
 * Equity is signed because accumulated losses can push it below zero; the other amounts are not. A
 * blank exchange loss and a typed 0 are different answers, hence the hint.
 */
export const finansman: FormOf<'finansman'> = {
  fields: [
    sourceRun,
    year(),
    money('toplamYabanciKaynakMinor', 'Toplam yabancı kaynak', required),
    money('ozKaynakMinor', 'Öz kaynak', { ...required, signed: true }),
    money('finansmanGideriMinor', 'Finansman gideri', {
      ...required,
      hint: 'Örtülü sermayeye isabet eden faiz katılmaz; zaten KKEG’dir.',
    }),
    money('kurFarkiGideriMinor', 'Borçlardan doğan kur farkı gideri', { hint: 'Yoksa 0 yazın.' }),
    money('yatirimMaliyetineEklenenMinor', 'Yatırım maliyetine eklenen kısım'),
    flag('kapsamDisiMukellef', 'Kısıtlamanın dışında', {
      hint: 'Banka, finans, kiralama ve faktoring şirketleri.',
    }),
  ],
  blank: (yil) => ({ yil }),
  sample: {
    yil: 2026,
    toplamYabanciKaynakMinor: 48_000_000_00,
    ozKaynakMinor: 18_000_000_00,
    finansmanGideriMinor: 7_350_000_00,
    kurFarkiGideriMinor: 1_120_000_00,
  },
  offers: amountOffers,
};

/**
 * `kaynak` decides where the balances come from: typed periods or an uploaded ledger, with the
 * other part hidden. A period's end day isn't counted, so consecutive periods share a date. In the
 * sample the first runs from 1 January to 16 February, 46 days, and the second from 16 February to
 * 31 March, 43 days; together they make the 89 days between the outer dates.
 */
export const adat: FormOf<'adat'> = {
  fields: [
    choice('yon', 'Bakiyenin yönü', ADAT_YONU_ADLARI),
    choice('kaynak', 'Bakiyeler', ADAT_KAYNAGI_ADLARI),
    choice('emsalKaynagi', 'Emsal faiz', EMSAL_KAYNAGI_ADLARI),
    rate('yillikFaizOrani', 'Yıllık oran', { ...required, ...is('emsalKaynagi', 'elle') }),
    text('emsalDayanagi', 'Oranın dayanağı', is('emsalKaynagi', 'elle')),
    gunEsasi('365'),
    choice('kdvOranTuru', 'Faizin KDV oranı', KDV_ORAN_ADLARI),
    date('hesapTarihi', 'Fatura tarihi', { hint: 'Boşsa dönemin son günü alınır.' }),
    list(
      'donemler',
      'Bakiye dönemleri',
      [
        date('baslangic', 'Başlangıç', required),
        date('bitis', 'Bitiş', required),
        money('bakiyeMinor', 'Bakiye', required),
        text('aciklama', 'Açıklama'),
      ],
      { row: 'Dönem', hint: 'Başlangıç günü sayılır, bitiş günü sayılmaz.', ...is('kaynak', 'donemler') },
    ),
    group(
      'muavin',
      'Muavin',
      [
        year(),
        text('hesapGrubu', 'Hesap', { ...required, hint: '131, 231, 331, 431 ya da bir alt hesap.' }),
        choice(
          'batchId',
          'Yükleme',
          ({ oneriler }) => (oneriler?.muavinler ?? []).map(({ id, label }) => ({ value: id, label })),
          { empty: 'Bütün muavinler birlikte' },
        ),
      ],
      is('kaynak', 'muavin'),
    ),
  ],
  // Both sources get starting values, so switching `kaynak` finds a period row or a year and
  // account already there.
  blank: (yil) => ({ donemler: [{}], muavin: { yil, hesapGrubu: '131' } }),
  sample: {
    yon: 'ortaklardanAlacak',
    donemler: [
      { baslangic: '2026-01-01', bitis: '2026-02-16', bakiyeMinor: 750_000_00 },
      { baslangic: '2026-02-16', bitis: '2026-03-31', bakiyeMinor: 1_120_000_00 },
    ],
  },
  // Nothing is offered as a figure here; the suggested ledgers reach the form as the options of
  // `batchId` instead.
  offers: () => [],
};

/**
 * Also the template for the rows that `offers` builds with `toValues`, so a field added here
 * reaches those rows too. `ad` doubles as the key by which transactions point to a party.
 */
const PARTY = [
  text('ad', 'Ad ya da unvan', required),
  choice('iliskiTuru', 'İlişki', ILISKI_TURU_ADLARI),
  text('vkn', 'Vergi numarası'),
  choice('kaynak', 'Nereden alındı', ILISKILI_KAYNAK_ADLARI),
  flag('yurtDisi', 'Yurt dışında'),
  // A foreign country beside an empty box would leave its party out of the yearly report.
  text('ulke', 'Ülke', { ...required, ...is('yurtDisi', true) }),
  flag('serbestBolge', 'Serbest bölgede'),
];

/** What the trial balance's account says of its party; company cards are those of the group. */
const relationOf = (account: string | null) =>
  account ? (/^[1-4]31/.test(account) ? 'ortak' : 'istirak') : 'grup';

/**
 * Lets `toInput` and `fromInput` run on input whose lists are absent: a blank form, for one,
 * starts without `islemler`.
 */
const listOf = (rows: unknown): Input[] => (Array.isArray(rows) ? rows : []);

/**
 * The party options of a transaction are read from the names typed in the same form, without
 * blanks or repeats. Two parties with the same name therefore give one option, and `toInput`
 * resolves it to the first of them. The form works with names while the calculation's input works
 * with positions; `toInput` and `fromInput` translate between the two and must be changed
 * together.
 */
export const transferFiyat: FormOf<'transferFiyat'> = {
  fields: [
    year(),
    money('aktifToplamiMinor', 'Önceki dönem aktif toplamı'),
    money('netSatisHasilatiMinor', 'Önceki dönem net satışları'),
    flag('buyukMukellef', 'Büyük mükellef'),
    flag('serbestBolgede', 'Serbest bölgede faaliyet gösteriyor'),
    list('iliskiliKisiler', 'İlişkili kişiler', PARTY, { row: 'Kişi' }),
    list(
      'islemler',
      'İşlemler',
      [
        choice('iliskili', 'İlişkili kişi', ({ form }) =>
          [...new Set(rowsOf(form, 'iliskiliKisiler').map((row) => textOf(row, 'ad').trim()))]
            .filter(Boolean)
            .map((ad) => ({ value: ad, label: ad })),
        ),
        choice('tur', 'İşlem türü', TRANSFER_ISLEM_ADLARI),
        money('tutarMinor', 'Yıllık tutar', required),
        choice('yontem', 'Fiyat belirleme yöntemi', TRANSFER_YONTEMI_ADLARI, { empty: 'Seçilmedi' }),
        text('gerekce', 'Yöntemin gerekçesi'),
      ],
      { row: 'İşlem' },
    ),
  ],
  blank: (yil) => ({ yil, iliskiliKisiler: [{}] }),
  // The form knows a transaction's party by name: by its place, removing a row would hand it to the next party.
  toInput: (input) => ({
    ...input,
    islemler: listOf(input.islemler).map((islem) => ({
      ...islem,
      iliskili: listOf(input.iliskiliKisiler).findIndex(({ ad }) => ad === islem.iliskili),
    })),
  }),
  // The reverse of `toInput`, also needed for the sample, whose transactions give positions: 0
  // becomes `Örnek Holding A.Ş.`. An unmatched name was stored as -1, and reading position -1
  // gives undefined, so the party comes back unset instead of failing.
  fromInput: (input) => ({
    ...input,
    islemler: listOf(input.islemler).map((islem) => ({
      ...islem,
      iliskili: listOf(input.iliskiliKisiler)[Number(islem.iliskili)]?.ad,
    })),
  }),
  sample: {
    yil: 2026,
    iliskiliKisiler: [
      { ad: 'Örnek Holding A.Ş.', iliskiTuru: 'ortak' },
      { ad: 'Örnek Handel GmbH', iliskiTuru: 'grup', ulke: 'Almanya', yurtDisi: true },
    ],
    islemler: [
      { iliskili: 0, tur: 'hizmetAlis', tutarMinor: 1_450_000_00 },
      {
        iliskili: 1,
        tur: 'malSatis',
        tutarMinor: 9_800_000_00,
        yontem: 'karsilastirilabilirFiyat',
        gerekce: 'İlişkisiz alıcılara aynı fiyat uygulanıyor.',
      },
    ],
  },
  // Candidates may be absent from the suggestions, which then yields no offers. Those from the
  // trial balance show their account before the name.
  offers: ({ iliskiliAdaylari = [] }) =>
    iliskiliAdaylari.map(({ ad, kaynak, hesap, bakiye }) => ({
      label: hesap ? `${hesap} ${ad}` : ad,
      figure: bakiye,
      // Unnamed rows are dropped and a row with the same name is replaced, so taking a candidate
      // twice doesn't list it twice. The other parties stay. Transactions refer to parties by
      // name, so moving the row to the end doesn't break them. The relation comes from the
      // account: 131 or 331 gives `ortak`, another account `istirak`, and none `grup`.
      take: (values) => ({
        iliskiliKisiler: [
          ...rowsOf(values, 'iliskiliKisiler').filter((row) => row.ad && row.ad !== ad),
          toValues(PARTY, { ad, kaynak, iliskiTuru: relationOf(hesap) }),
        ],
      }),
    })),
};
