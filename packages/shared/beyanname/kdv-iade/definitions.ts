/*
 * Holds the fixed vocabulary of a VAT refund file: which lists it consists of, how ready each can
 * be, which columns each shows, and the Turkish texts that go with them. The code tuples come
 * first, the union types are derived from them, and the records keyed by those types supply the
 * wording. The column layouts are put together from shared fragments when the module loads.
 * Nothing here reads invoices or works out amounts. What is wrapped with `defined` carries its
 * basis and a date beside the value, which is read through `.value`.
 */
import { defined } from '../../money/defined.ts';

export const KDV_IADE_LISTELERI = ['indirilecek', 'satis', 'yuklenilen', 'iade', 'gumruk'] as const;
/**
 * Derived from the tuple, so a code added there fails to compile until KDV_IADE_LISTE_TANIMLARI
 * describes it.
 */
export type IadeListeKodu = (typeof KDV_IADE_LISTELERI)[number];

export const IADE_DURUMLARI = ['hazir', 'dogrulanmali', 'eksik'] as const;
export type IadeDurumu = (typeof IADE_DURUMLARI)[number];

export const IADE_DURUM_ADLARI: Readonly<Record<IadeDurumu, string>> = {
  hazir: 'Hazır',
  dogrulanmali: 'Doğrulanmalı',
  eksik: 'Eksik',
};

export const IADE_YONU_ADLARI = { satistanIade: 'Satıştan iade', alistanIade: 'Alıştan iade' } as const;

/**
 * The key identifies the column and `ad` is its heading. Keys are plain strings, so the compiler
 * won't notice one that is misspelt or used twice within a list.
 */
export interface ListeKolonu {
  key: string;
  ad: string;
  tur: 'tarih' | 'metin' | 'para';
}

/**
 * Text is the default kind; dates and amounts must say so.
 */
const column = (key: string, ad: string, tur: ListeKolonu['tur'] = 'metin'): ListeKolonu => ({
  key,
  ad,
  tur,
});

/**
 * Kept apart from FATURA_KOLONLARI because the sales list starts with the same two columns but
 * then names the buyer and adds the exemption code and the withheld part.
 */
const INVOICE = [column('tarih', 'Fatura tarihi', 'tarih'), column('belgeNo', 'Seri ve sıra no')];
/**
 * Spread first into two lists, each of which appends one column of its own: seven here, eight
 * there. A column added here appears in both, before that last one.
 */
const FATURA_KOLONLARI = [
  ...INVOICE,
  column('karsiUnvan', 'Karşı taraf unvanı'),
  column('karsiVkn', 'VKN / TCKN'),
  column('malHizmet', 'Mal / hizmet'),
  column('matrah', 'Matrah', 'para'),
  column('kdv', 'KDV', 'para'),
];

export const LISTE_DAYANAGI = 'KDV Genel Uygulama Tebliği, iade taleplerinde aranan belgeler.';

/**
 * The headings may differ where the key is the same: `kdv` is “KDV” in the purchase columns and
 * “Hesaplanan KDV” in the sales list.
 */
export const KDV_IADE_LISTE_TANIMLARI = defined<
  Readonly<Record<IadeListeKodu, { ad: string; aciklama: string; kolonlar: readonly ListeKolonu[] }>>
>(
  {
    indirilecek: {
      ad: 'İndirilecek KDV listesi',
      aciklama:
        'Dönemde alınan mal ve hizmetlerin faturalarını (alış faturaları) KDV tutarıyla listeler. İndirim dönemi, faturanın düzenlendiği aydır; faturanın beyannamede hangi ayda indirildiği doğrulanmalıdır.',
      kolonlar: [...FATURA_KOLONLARI, column('indirimDonemi', 'İndirim dönemi (doğrulanmalı)')],
    },
    satis: {
      ad: 'Satış faturaları listesi (iadeye konu teslimler)',
      aciklama:
        'İade hakkı doğuran teslim ve hizmetlerin faturalarını istisna kodu, matrah, hesaplanan KDV ve tevkifat tutarıyla listeler.',
      kolonlar: [
        ...INVOICE,
        column('karsiUnvan', 'Alıcı unvanı'),
        column('karsiVkn', 'Alıcı VKN / TCKN'),
        column('istisnaKodu', 'İstisna kodu'),
        column('matrah', 'Matrah', 'para'),
        column('kdv', 'Hesaplanan KDV', 'para'),
        column('tevkifat', 'Tevkifat', 'para'),
      ],
    },
    yuklenilen: {
      ad: 'Yüklenilen KDV hesap tablosu',
      aciklama:
        'Mevcut KDV iade analizinin yüklenilen KDV dökümüdür (doğrudan yüklenilen, genel gider payı ve ATİK payı). Paket bu sayıları yeniden hesaplamaz; analizden alır.',
      kolonlar: [column('kalem', 'Kalem'), column('tutar', 'Tutar', 'para')],
    },
    iade: {
      ad: 'İade faturaları (doğrulanmalı)',
      aciklama:
        'Dönemdeki bütün iade faturalarını (IADE, TEVKIFATIADE) ve hangi listeye eksi kalem olarak yazıldıklarını gösterir. Müşterinin bize kestiği iade faturası satıştan iade (satış listesine eksi kalem), bizim kestiğimiz iade faturası alıştan iade (indirilecek KDV listesine eksi kalem) sayılır; bu kural doğrulanmalıdır.',
      kolonlar: [...FATURA_KOLONLARI, column('iadeYonu', 'İade yönü')],
    },
    gumruk: {
      ad: 'Gümrük beyannamesi listesi',
      aciklama:
        'İhracat ve ihraç kayıtlı tesliminde iadeye konu gümrük çıkış beyannamelerinin (GÇB) listesidir. Programda gümrük beyannamesi kaydı bulunmaz; liste dışarıdan eklenir.',
      kolonlar: [column('beyannameNo', 'Beyanname no'), column('tarih', 'Tescil tarihi', 'tarih')],
    },
  },
  LISTE_DAYANAGI,
  '2014-05-01',
);

/**
 * In kuruş, so 100 is 1 TL; an amount in lira has to be converted before it is compared.
 */
export const KDV_IADE_DOSYA_TOLERANS = defined(
  { kurus: 100 },
  'Teknik tolerans: yuvarlama ve kur çevrimi için 1 TL.',
  '2026-01-01',
);

/**
 * Limits the display alone: of 250 rows the screen shows 200, while the files hold 250.
 */
export const KDV_IADE_DOSYA_EKRAN_SATIRI = defined(
  { satir: 200 },
  'Teknik sınır: ekran listenin başını gösterir; dosyalar bütün satırları taşır.',
  '2026-01-01',
);

/** An e-invoice tells all of its VAT; a list may have only what was paid to the seller. */
export const alisKapsamNotu = (hasLists: boolean): string =>
  `Liste yalnız programa yüklenmiş faturaları kapsar; kâğıt fatura, fiş, ithalat ve yurt dışından alınan hizmetlerin KDV’si ayrıca eklenmelidir (${
    hasLists
      ? 'tevkifatlı XML faturalarının KDV’si tevkif edilen kısmıyla birlikte listededir; Excel listesinden gelenlerde o listenin KDV tutarı alınır, tevkif edilen kısmı içerdiğini kontrol edin'
      : 'tevkifatlı faturaların KDV’si, tevkif edilen kısmıyla birlikte listededir'
  }).`;

export const XML_YUKLE =
  'Dönemin faturalarını Risk ve Uyum > Mutabakat ekranının XML faturaları sekmesinden içe aktarın.';

/**
 * The description of the `iade` list states the same rule in other words, so a change to the rule
 * has to reach both texts.
 */
export const IADE_YONU_KURALI =
  'Müşterinin bize kestiği iade faturası satış listesine, bizim kestiğimiz iade faturası indirilecek KDV listesine eksi yazıldı; bu kural doğrulanmalıdır.';
