import { CURRENCY_HEADINGS } from '../../kur/heading-currency.ts';
import { defined } from '../../money/defined.ts';

const VALID_FROM = '2026-01-01';

export const MUTABAKAT_LIMITLERI = {
  headerSearchRows: defined(
    25,
    'Teknik sınır: başlık satırının üstünde yalnız listenin adı ve süzgeçleri bulunur.',
    VALID_FROM,
  ),
  maxBytes: defined(
    10 * 1024 * 1024,
    'Teknik sınır: on binlerce faturalık liste birkaç MB tutar.',
    VALID_FROM,
  ),
};

/** What a column of a list can tell of an invoice, in the order in which headings are matched. */
export const MUTABAKAT_SUTUNLARI = [
  'tarih',
  'belgeNo',
  'karsiVkn',
  'karsiUnvan',
  'matrah',
  'kdv',
  'toplam',
  'ettn',
  'tip',
  'senaryo',
  'iptal',
  'durum',
  'paraBirimi',
  'kur',
] as const;
export type MutabakatSutunu = (typeof MUTABAKAT_SUTUNLARI)[number];

/** Columns by their index from 0. */
export type MutabakatEslemesi = Readonly<Record<MutabakatSutunu, number | null>>;

export const BOS_ESLEME: MutabakatEslemesi = {
  tarih: null,
  belgeNo: null,
  ettn: null,
  karsiVkn: null,
  karsiUnvan: null,
  tip: null,
  senaryo: null,
  matrah: null,
  kdv: null,
  toplam: null,
  paraBirimi: null,
  kur: null,
  iptal: null,
  durum: null,
};

export const MUTABAKAT_SUTUN_ADLARI: Readonly<Record<MutabakatSutunu, string>> = {
  tarih: 'Fatura tarihi',
  belgeNo: 'Fatura no',
  ettn: 'ETTN',
  karsiVkn: 'Karşı taraf VKN / TCKN',
  karsiUnvan: 'Karşı taraf unvanı',
  tip: 'Fatura tipi',
  senaryo: 'Fatura senaryosu',
  matrah: 'Matrah',
  kdv: 'KDV tutarı',
  toplam: 'Toplam tutar',
  paraBirimi: 'Para birimi',
  kur: 'Döviz kuru',
  iptal: 'İptal bilgisi',
  durum: 'Durum',
};

/** A base may stand for the total. */
export const MUTABAKAT_ZORUNLU_SUTUNLAR: readonly MutabakatSutunu[] = ['tarih', 'toplam'];

export const PAYABLE = 'odenecek';

/** Folded headings. Within a longer heading the longest counts: "KDV hariç toplam" is a base. */
export const MUTABAKAT_BASLIK_ESANLAMLILARI: Readonly<Record<MutabakatSutunu, readonly string[]>> = {
  tarih: ['fatura tarihi', 'belge tarihi', 'duzenleme tarihi', 'duzenlenme tarihi', 'tarih'],
  belgeNo: ['fatura no', 'fatura numarasi', 'belge no', 'belge numarasi', 'evrak no', 'fatura id'],
  ettn: ['ettn', 'uuid', 'evrensel tekil'],
  karsiVkn: ['vkn', 'tckn', 'vergi no', 'vergi numarasi', 'kimlik no', 'kimlik numarasi'],
  karsiUnvan: [
    'unvan',
    'ad soyad',
    'adi soyadi',
    'firma adi',
    'musteri adi',
    'alici adi',
    'kurum adi',
    'cari adi',
    'cari isim',
    'cari hesap adi',
    'tedarikci adi',
    'satici adi',
  ],
  tip: ['fatura tipi', 'fatura turu', 'belge tipi', 'belge turu', 'tip', 'iade'],
  senaryo: ['senaryo', 'fatura senaryosu', 'profil'],
  matrah: [
    'matrah',
    'kdv haric',
    'vergi haric',
    'vergiler haric',
    'mal hizmet toplam',
    'mal hizmet tutar',
    'ara toplam',
    'net tutar',
    'mal bedel',
    'hizmet bedel',
  ],
  kdv: [
    'kdv',
    'kdv tutar',
    'toplam kdv',
    'kdv toplam',
    'hesaplanan kdv',
    'vergi tutar',
    'vergi toplam',
    'toplam vergi',
    'vergiler tutar',
    'vergiler toplam',
  ],
  toplam: [
    PAYABLE,
    'genel toplam',
    'kdv dahil',
    'vergi dahil',
    'vergiler dahil',
    'fatura bedel',
    'yekun',
    'toplam',
    'tutar',
  ],
  paraBirimi: CURRENCY_HEADINGS,
  kur: ['doviz kuru', 'kur'],
  iptal: ['iptal', 'iptal durumu', 'iptal tarihi', 'iptal edildi'],
  durum: ['durum', 'statu', 'gecerli'],
};

/** Within longer headings these words mean other things, such as a code. */
export const WHOLE_HEADINGS: Readonly<Record<string, MutabakatSutunu>> = {
  vergi: 'kdv',
  net: 'toplam',
  gonderen: 'karsiUnvan',
  gonderici: 'karsiUnvan',
  alici: 'karsiUnvan',
  satici: 'karsiUnvan',
  musteri: 'karsiUnvan',
  tedarikci: 'karsiUnvan',
  'musteri tedarikci': 'karsiUnvan',
  firma: 'karsiUnvan',
  cari: 'karsiUnvan',
};

/**
 * Headings that hold a synonym and mean something else: a rate or the share of one rate, a unit's price, another day than
 * the invoice's, a part of its amount or of its VAT, or its envelope.
 */
export const OTHER_HEADINGS =
  /%|oran|fiyat|vade|gonderim|gelis|alinma|odeme|iskonto|indirim|indirilen|tevkif|odenecek kdv|otv|zarf/;
