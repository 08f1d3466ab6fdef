/*
 * Defines the kinds of VAT refund and, for each, its legal basis, the rule that bounds the amount,
 * the period it is claimed for, the time limit and the papers to hand in. It is a table of data
 * with one small test on it: other code looks a kind up by its key and reads the fields, as the
 * refund deadline does with `sure`. The shared lists of papers are spread into the single kinds,
 * so a change to one of them reaches several refunds at once.
 */
import { defined } from '../../money/defined.ts';

/**
 * The type below is derived from this list and the table of definitions is a full record over that
 * type, so a kind added here doesn't compile until it is defined there.
 */
export const KDV_IADE_TURLERI = [
  'ihracat',
  'hizmetIhracati',
  'ihracKayitli',
  'uluslararasiTasimacilik',
  'diplomatik',
  'indirimliOran',
  'tevkifat',
] as const;
export type KdvIadeTuru = (typeof KDV_IADE_TURLERI)[number];

/**
 * `sinir` does more than describe: yuklenileneBagli decides by it whether a refund depends on the
 * VAT paid on purchases.
 */
export interface KdvIadeTuruTanimi {
  ad: string;
  dayanak: string;
  /** The rule that bounds the refund. */
  sinir: 'genelOran' | 'islemOrani' | 'oranFarki' | 'tevkifEdilen';
  /**
   * Only the reduced-rate refund is yearly here; the others go by month.
   */
  donem: 'ay' | 'yil';
  /** Until the end of which year after its own it must be asked for, and by which article. */
  sure?: { yil: number; madde: string };
  /**
   * The papers the tax office asks for, in Turkish and ready to be shown.
   */
  belgeler: readonly string[];
}

/**
 * Whether the refund depends on the VAT that was paid for the transactions. What was withheld or not collected doesn't, and
 * no list of that VAT is asked for (KDV Genel Uygulama Tebliği I/C-2.1.5.1, II/A-8.13).
 */
export const yuklenileneBagli = ({ sinir }: Pick<KdvIadeTuruTanimi, 'sinir'>): boolean =>
  sinir === 'genelOran' || sinir === 'oranFarki';

/**
 * Asked for with every kind. Kinds bounded by the transaction's own VAT or by the withheld VAT
 * build on this list directly, because they need no list of the VAT paid on purchases.
 */
const HER_IADENIN_BELGELERI = [
  'İnternet vergi dairesinden gönderilen standart iade talep dilekçesi',
  'İndirilecek KDV listesi (e-belge olarak)',
];
/**
 * Belongs to the kinds for which yuklenileneBagli is true. Nothing enforces this, so a change of
 * `sinir` calls for a look at the list of papers too.
 */
const ORTAK_BELGELER = [...HER_IADENIN_BELGELERI, 'Yüklenilen KDV listesi (e-belge olarak)'];
/**
 * Used by the kinds bounded by the general rate.
 */
const HESAPLAMA_TABLOSU = 'İadesi talep edilen KDV hesaplama tablosu';

/**
 * A kind without `sure`, here the delivery registered for export, gets no deadline and no warning
 * from the refund term code. Where it is set, the years are added to the year of the period and
 * the term ends on 31 December: a reduced-rate refund for 2025 with one year runs out at the end
 * of 2026, an export of May 2024 with two years on the same day.
 */
export const KDV_IADE_TURU_TANIMLARI = defined<Readonly<Record<KdvIadeTuru, KdvIadeTuruTanimi>>>(
  {
    ihracat: {
      ad: 'Mal ihracatı (KDVK md. 11/1-a)',
      dayanak: 'KDVK md. 11/1-a ve md. 32; KDV Genel Uygulama Tebliği mal ihracatı istisnası iade bölümü',
      sinir: 'genelOran',
      donem: 'ay',
      sure: { yil: 2, madde: 'KDVK md. 32' },
      belgeler: [
        ...ORTAK_BELGELER,
        'Satış faturaları listesi',
        'Gümrük beyannamesi listesi (GÇB)',
        HESAPLAMA_TABLOSU,
      ],
    },
    hizmetIhracati: {
      ad: 'Hizmet ihracatı (KDVK md. 11/1-a)',
      dayanak:
        'KDVK md. 11/1-a, md. 12/2 ve md. 32; KDV Genel Uygulama Tebliği hizmet ihracatı istisnası iade bölümü',
      sinir: 'genelOran',
      donem: 'ay',
      sure: { yil: 2, madde: 'KDVK md. 32' },
      belgeler: [
        ...ORTAK_BELGELER,
        'Hizmet ihracatı faturaları listesi',
        'Döviz alım belgesi veya banka dekontları',
        HESAPLAMA_TABLOSU,
      ],
    },
    ihracKayitli: {
      ad: 'İhraç kaydıyla teslim (KDVK md. 11/1-c)',
      dayanak: 'KDVK md. 11/1-c ve md. 32; KDV Genel Uygulama Tebliği ihraç kayıtlı teslim iade bölümü',
      sinir: 'islemOrani',
      donem: 'ay',
      belgeler: [
        ...HER_IADENIN_BELGELERI,
        'İhraç kayıtlı satış faturaları listesi',
        'İhracatçıya ait gümrük beyannamesi listesi (GÇB)',
        'İmalatçı belgesi ve meslek odası üyelik belgesi (ilk talepte)',
        'Gümrük beyannamesinde imalatçı yazmıyorsa ihracatçının onaylı yazısı',
      ],
    },
    uluslararasiTasimacilik: {
      ad: 'Uluslararası taşımacılık (KDVK md. 14)',
      dayanak: 'KDVK md. 14 ve md. 32; KDV Genel Uygulama Tebliği taşımacılık istisnası iade bölümü',
      sinir: 'genelOran',
      donem: 'ay',
      sure: { yil: 2, madde: 'KDVK md. 32' },
      belgeler: [
        ...ORTAK_BELGELER,
        'Taşıma faturaları listesi',
        'Taşıma belgeleri (CMR, konşimento vb.) listesi',
        'Taşımacılık yetki belgesi ve taşıt belgesi',
        HESAPLAMA_TABLOSU,
      ],
    },
    diplomatik: {
      ad: 'Diplomatik istisna (KDVK md. 15)',
      dayanak: 'KDVK md. 15 ve md. 32; KDV Genel Uygulama Tebliği diplomatik istisna iade bölümü',
      sinir: 'genelOran',
      donem: 'ay',
      sure: { yil: 2, madde: 'KDVK md. 32' },
      belgeler: [
        ...ORTAK_BELGELER,
        'İstisna kapsamında düzenlenen faturalar listesi',
        'Diplomatik istisna belgesi',
        HESAPLAMA_TABLOSU,
      ],
    },
    indirimliOran: {
      ad: 'İndirimli orana tabi işlemler (KDVK md. 29/2)',
      dayanak:
        'KDVK md. 29/2; 2007/13033 s. BKK; KDV Genel Uygulama Tebliği III/B-3 (yıl içinde indirim yoluyla giderilemeyen vergi, yıllık iade)',
      sinir: 'oranFarki',
      donem: 'yil',
      sure: { yil: 1, madde: 'KDVK md. 29/2' },
      belgeler: [
        ...ORTAK_BELGELER,
        'İndirimli orana tabi satış faturaları listesi',
        'Yıllık iade tutarının aylara göre hesap tablosu',
        'Yıl içinde iade edilen tutarların aylık tablosu',
        'İzleyen yılın ocak ayından iadenin istendiği aya kadar devreden KDV tablosu',
      ],
    },
    tevkifat: {
      ad: 'Kısmi tevkifat uygulanan işlemler (KDVK md. 9/1)',
      dayanak: 'KDVK md. 9/1 ve md. 29/2; KDV Genel Uygulama Tebliği I/C-2.1.5 (tevkifat uygulamasında iade)',
      sinir: 'tevkifEdilen',
      donem: 'ay',
      sure: { yil: 2, madde: 'KDVK md. 9/1; KDV Genel Uygulama Tebliği, iade talep süresi' },
      belgeler: [...HER_IADENIN_BELGELERI, 'Tevkifatlı satış faturaları listesi'],
    },
  },
  'KDV Genel Uygulama Tebliği (RG 26.4.2014/28983) ve değişiklikleri; iade türleri, iade sınırı kuralı ve aranan belgeler tebliğin ilgili bölümlerinden özetlenmiştir. Belge listesi iade türüne ve mükellefin durumuna göre genişleyebilir.',
  '2014-05-01',
);
