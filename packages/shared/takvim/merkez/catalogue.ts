/*
 * Lists the duties a company may have, each with the screen where it is done, the key under which
 * its records are counted and the condition on which it applies. Shared conditions are built
 * first, partly from the tax rules of the company types; at, tool and declared then describe
 * places, and group turns short entries into full rows. All of this runs once, when the module is
 * loaded. Nothing is decided here about a particular company: the rows are plain data, and
 * evaluate.ts holds their conditions against a company, its profile answers and its records.
 */
import { BANK_ROUTES } from '../../banka/routes.ts';
import {
  COMPANY_TYPE_CODES,
  type CompanyType,
  isTaxedByPartners,
  MERKEZ_GV_SIRKET_TURLERI,
  MERKEZ_KV_SIRKET_TURLERI,
  WITHOUT_PARTNERS,
} from '../../sirket/companies/company-types.ts';
import { DOVIZ_DONUSUM_ROUTE } from '../../tesvik/doviz/yerler.ts';
import { GIRIS_PATHS } from '../../tesvik/girisim/targets.ts';
import { IHRAC_PATH } from '../../tesvik/ihracat/values.ts';
import { GUMRUK_PATH, KDV_ISTISNA_PATH } from '../../tesvik/istisna/catalogue.ts';
import { ARGE_STAFF_PATH } from '../../tesvik/personel/records.ts';
import { TEKNOKENT_PATHS } from '../../tesvik/teknokent/records.ts';
import { toolPath } from '../../vergi/paths.ts';
import { VERGI_ARAC_TANIMLARI, type VergiAraci } from '../../vergi/tools.ts';
import { type Mukellefiyet, possibleTaxes, sirketMukellefiyeti } from '../calendar-filter.ts';
import type { MerkezGrubu, MerkezSorumlusu } from './vocabulary.ts';

/**
 * Each name is by itself a key into the record summaries, so whoever gathers those must use the
 * same spelling.
 */
export type MerkezKaynagi =
  | 'tesvik_belge'
  | 'sgk_calisan'
  | 'sgk_degerlendirme'
  | 'bordro_hesap'
  | 'dd_dosya'
  | 'istisna_kdv'
  | 'ihrac_hizmet'
  | 'ihrac_destek'
  | 'giris_yukumluluk'
  | 'arge_merkez'
  | 'arge_personel'
  | 'teknokent'
  | 'destek_proje'
  | 'tkd_dosya'
  | 'kos_dosya'
  | 'nakit_plani'
  | 'banka_hesap'
  | 'banka_limit'
  | 'teminat'
  | 'cek'
  | 'mutabakat_dosya'
  | 'mizan'
  | 'defter_ozeti'
  | 'sirketler_arasi'
  | 'gelir_gider_plani'
  | 'musteri'
  | 'tasdik';
/**
 * A key is a plain source, a tax tool or a kind of return; the prefix keeps them apart. The source
 * 'mizan' stays 'mizan', while the tool 'kdv' becomes 'vergi:kdv' and the return 'kdv2' becomes
 * 'beyan:kdv2'.
 */
export type MerkezKayitAnahtari = MerkezKaynagi | `vergi:${VergiAraci}` | `beyan:${'muhtasar' | 'kdv2'}`;

/**
 * Conditions refer to these questions by key. 'kredi', 'cek_senet', 'iliskili_kisi' and
 * 'binek_oto' have no records that could answer in their place, so duties that hang on them stay
 * undecided until somebody says yes or no.
 */
export const MERKEZ_PROFIL_SORULARI = {
  calisan: 'Şirket işçi çalıştırıyor mu?',
  yatirim_belgesi: 'Yatırım teşvik belgesi var mı?',
  ihracat: 'Mal ya da hizmet ihracatı yapıyor mu?',
  ar_ge: 'Ar-Ge, tasarım ya da teknokent faaliyeti var mı?',
  doviz_geliri: 'Yurt dışı kaynaklı döviz geliri var mı?',
  kamu_destegi: 'Kamu desteği alıyor ya da başvuruyor mu?',
  kredi: 'Banka kredisi kullanıyor mu?',
  cek_senet: 'Çek ya da senetle çalışıyor mu?',
  iliskili_kisi: 'Ortaklarıyla ya da grup şirketleriyle işlem yapıyor mu?',
  binek_oto: 'Binek otomobili var mı ya da kiralıyor mu?',
} as const;
export type ProfilAnahtari = keyof typeof MERKEZ_PROFIL_SORULARI;
/**
 * Object.hasOwn looks at the object's own keys alone, so an inherited name such as 'toString'
 * isn't taken for a question.
 */
export const isProfilAnahtari = (key: string): key is ProfilAnahtari =>
  Object.hasOwn(MERKEZ_PROFIL_SORULARI, key);
/**
 * Object.keys is typed as plain strings; filtering with the guard gives the narrow type without a
 * cast. The order is that of the questions above.
 */
export const MERKEZ_PROFIL_ANAHTARLARI = Object.keys(MERKEZ_PROFIL_SORULARI).filter(isProfilAnahtari);

/** The records that answer a question where nobody has. */
export const MERKEZ_KAYITTAN_TURETME: Readonly<Partial<Record<ProfilAnahtari, readonly MerkezKaynagi[]>>> = {
  calisan: ['sgk_calisan'],
  yatirim_belgesi: ['tesvik_belge'],
  ihracat: ['ihrac_hizmet', 'ihrac_destek'],
  ar_ge: ['arge_merkez', 'arge_personel', 'teknokent'],
  doviz_geliri: ['dd_dosya'],
  kamu_destegi: ['destek_proje', 'tkd_dosya', 'kos_dosya'],
};

/** All that is named must hold. */
export interface MerkezKosulu {
  /**
   * Left out, the duty applies whatever the company's type. A type found here counts as certain,
   * even if it stands among the unclear ones too.
   */
  turler?: readonly CompanyType[];
  /** Those whose type alone doesn't tell: an association's business or a limited partnership may or may not be taxed. */
  belirsizTurler?: readonly CompanyType[];
  /**
   * Held against the company's book type; left out, any books will do. These are plain strings, so
   * a misspelt one compiles and simply never matches.
   */
  defterler?: readonly string[];
  /**
   * A "hayir" rules the duty out, and an unclear value leaves it open instead of dropping it.
   */
  profil?: ProfilAnahtari;
  /** Follows from the business itself; all other duties are those of this country's laws. */
  herUlkede?: true;
}

/**
 * One row of the list. Group and responsible role are shared by a whole group call, the three
 * screen fields come together from a Place, and the rest is the entry's own.
 */
export interface Yukumluluk {
  /**
   * Must be unique over all groups. Within one group the compiler rejects a repeated key, but it
   * doesn't notice the same key in two groups. IN_ANY_COUNTRY looks for this key and not for the
   * record source: 'plan' stands there, though its records are counted under 'gelir_gider_plani'.
   */
  kod: string;
  grup: MerkezGrubu;
  baslik: string;
  /**
   * Also decides in whose view the row is shown.
   */
  sorumlu: MerkezSorumlusu;
  /**
   * Null means that the work is done outside the program; the evaluation then stops before it
   * looks for records.
   */
  ekran: string | null;
  ekranAdi: string | null;
  /**
   * Null beside a screen means that the screen only shows or calculates, so that no record is
   * expected. That is another state than a key without records, which reads as missing work.
   */
  kayit: MerkezKayitAnahtari | null;
  /**
   * An empty condition holds for every company that isn't taxed abroad.
   */
  kosul: MerkezKosulu;
  /** Arises only on an occasion or by choice: no record is no omission. */
  kosullu: boolean;
}

/**
 * The types for which sirketMukellefiyeti gives no answer, but for which the taxes that are
 * possible pass the test. They go into belirsizTurler, so that such a company is asked for more
 * information and not told that the duty doesn't apply.
 */
const untold = (isPossible: (taxes: readonly Mukellefiyet[]) => boolean) =>
  COMPANY_TYPE_CODES.filter((type) => !sirketMukellefiyeti(type) && isPossible(possibleTaxes(type)));

/**
 * A type without an answer for which no tax is possible at all is left out, and so the duty is
 * ruled out for it.
 */
const ANY_TAX = untold((taxes) => taxes.length > 0);
/**
 * A type from the first list has the duty for certain. One that is only in the second ends as
 * 'bilgi_eksik', and one in neither as 'uygulanmaz'.
 */
const KURUM = {
  turler: MERKEZ_KV_SIRKET_TURLERI,
  belirsizTurler: untold((taxes) => taxes.includes('kurumlar')),
};
/** Of a partnership each partner declares his own share (GVK md. 37). */
const KENDI_GELIRI = { turler: ['SAHIS', 'SERBEST_MESLEK'], belirsizTurler: ['DIGER'] } as const;
/**
 * No unclear types are named here, so any other type is ruled out at once.
 */
const SERMAYE_SIRKETI = { turler: ['AS', 'LTD'] } as const;
/** TTK 409 and 617; law 1163 art. 45 for cooperatives. Associations hold theirs by the civil code. */
const GENEL_KURULLU = { turler: ['AS', 'LTD', 'KOOP', 'DERNEK'] } as const;
/**
 * This and the next condition share no book type. That is why a company is asked either for its
 * 'mizan' or for its 'defter_ozeti', never for both.
 */
const BILANCO = { defterler: ['bilanco'] };
const DEFTER_DIGER = { defterler: ['isletme', 'serbest_meslek', 'basit_usul'] };
/**
 * Leaves out 'basit_usul' alone of the four book types named here.
 */
const GERCEK_USUL = { defterler: ['bilanco', 'isletme', 'serbest_meslek'] };
/**
 * 'KOMANDIT' stands among the certain types: its income may be taxed in more than one way, but
 * that leaves no doubt about this duty. The certain list is looked at first, so it doesn't matter
 * whether ANY_TAX names the type as well.
 */
const KDV = {
  ...GERCEK_USUL,
  turler: [...MERKEZ_KV_SIRKET_TURLERI, ...MERKEZ_GV_SIRKET_TURLERI, 'KOMANDIT'],
  belirsizTurler: ANY_TAX,
} as const;

/** What lowers a taxable profit is nothing to whoever has none. */
const KAZANC = {
  ...GERCEK_USUL,
  turler: COMPANY_TYPE_CODES.filter((type) => !WITHOUT_PARTNERS.includes(type)),
  belirsizTurler: ['DERNEK', 'VAKIF'],
} as const;

/** What a company looks after in whichever country it has its seat. */
const IN_ANY_COUNTRY: readonly string[] = [
  'nakit_plani',
  'banka_hesap',
  'banka_limit',
  'teminat',
  'cek',
  'mizan',
  'defter_ozeti',
  'mutabakat',
  'plan',
  'sirketler_arasi',
  'musteri',
];

/**
 * The three fields are made together and spread into the row together, so that a route can't lose
 * its name or its record key on the way.
 */
type Place = Pick<Yukumluluk, 'ekran' | 'ekranAdi' | 'kayit'>;
/**
 * Without a third argument the screen keeps nothing that could be counted, as with 'Vergi
 * Takvimi'; its row can then never be reported as lacking a record.
 */
const at = (ekran: string, ekranAdi: string, kayit: MerkezKaynagi | null = null): Place => ({
  ekran,
  ekranAdi,
  kayit,
});
/**
 * Route, name and record key all follow from the one tool id, so a renamed tool needs no change
 * here.
 */
const tool = (arac: VergiAraci): Place => ({
  ekran: toolPath(arac),
  ekranAdi: VERGI_ARAC_TANIMLARI[arac].ad,
  kayit: `vergi:${arac}`,
});
/**
 * Both returns are read on the same screen; only the record key tells them apart, 'beyan:muhtasar'
 * or 'beyan:kdv2'.
 */
const declared = (kind: 'muhtasar' | 'kdv2'): Place => ({
  ekran: '/uyum/beyanname-analizi',
  ekranAdi: 'Beyanname Analizi',
  kayit: `beyan:${kind}`,
});
/** Done at an authority or a notary's: the program has nothing to fill in or to count there. */
const OUTSIDE: Place = { ekran: null, ekranAdi: null, kayit: null };

/**
 * The last place takes the word itself instead of true, which keeps the entries readable. Since
 * the places are fixed, an occasional duty without a condition needs {} in the third one, as
 * 'damga' has.
 */
type Entry = readonly [baslik: string, place: Place, kosul?: MerkezKosulu, kosullu?: 'kosullu'];

/** The keys are kept by the tasks that were made of the rows. */
const group = (
  grup: MerkezGrubu,
  sorumlu: MerkezSorumlusu,
  entries: Readonly<Record<string, Entry>>,
): Yukumluluk[] =>
  Object.entries(entries).map(([kod, [baslik, place, kosul = {}, kosullu]]) => ({
    kod,
    grup,
    baslik,
    sorumlu,
    ...place,
    kosul: IN_ANY_COUNTRY.includes(kod) ? { ...kosul, herUlkede: true } : kosul,
    kosullu: Boolean(kosullu),
  }));

/**
 * Conditions are put together by spreading, and all their parts must hold: 'adat' takes both type
 * lists from KURUM, adds the question 'iliskili_kisi' and is marked as occasional. Where two parts
 * set the same field the later one wins and the lists aren't merged, so put parts together only if
 * their fields differ. Rows keep the order in which they are written.
 */
export const YUKUMLULUKLER: readonly Yukumluluk[] = [
  ...group('A', 'smmm', {
    kurumlar: ['Kurumlar vergisi', tool('kurumlar'), KURUM],
    // What is earned "basit usulde" is exempt (GVK mükerrer md. 20/A).
    gelir: ['Gelir vergisi', tool('gelir'), { ...GERCEK_USUL, ...KENDI_GELIRI }],
    gecici: [
      'Geçici vergi',
      tool('geciciVergi'),
      {
        ...GERCEK_USUL,
        turler: COMPANY_TYPE_CODES.filter((type) => sirketMukellefiyeti(type) && !isTaxedByPartners(type)),
        belirsizTurler: ANY_TAX,
      },
    ],
    kdv: ['Katma değer vergisi', tool('kdv'), KDV],
    // Tax is withheld from wages, rent and fees alike (GVK md. 94).
    muhtasar: ['Muhtasar ve prim hizmet beyannamesi', declared('muhtasar'), GERCEK_USUL],
    kdv2: ['2 No.lu KDV beyannamesi', declared('kdv2'), GERCEK_USUL, 'kosullu'],
    takvim: ['Beyan ve ödeme günlerinin izlenmesi', at('/uyum/vergi-takvimi', 'Vergi Takvimi')],
    damga: ['Sözleşmelerin damga vergisi', tool('damga'), {}, 'kosullu'],
    kdv_iade: ['KDV iadesi', tool('kdvIade'), KDV, 'kosullu'],
    transfer_fiyat: ['Transfer fiyatlandırması', tool('transferFiyat'), { profil: 'iliskili_kisi' }],
    adat: ['Ortak cari hesabının adat faizi', tool('adat'), { ...KURUM, profil: 'iliskili_kisi' }, 'kosullu'],
    binek_oto: ['Binek otomobil gider kısıtlaması', tool('binekOto'), { ...KAZANC, profil: 'binek_oto' }],
    finansman: ['Finansman gider kısıtlaması', tool('finansman'), { ...BILANCO, profil: 'kredi' }, 'kosullu'],
  }),
  ...group('B', 'smmm', {
    bordro: [
      'Aylık ücret bordrosu',
      at('/uyum/bordro/toplu', 'Toplu bordro', 'bordro_hesap'),
      { profil: 'calisan' },
    ],
    sgk_calisan: [
      'Çalışan kayıtları',
      at('/uyum/bordro/sgk-uygunluk', 'SGK uygunluk', 'sgk_calisan'),
      { profil: 'calisan' },
    ],
    sgk_tesvik: [
      'SGK teşviklerinin değerlendirilmesi',
      at('/uyum/bordro/sgk-uygunluk', 'SGK uygunluk', 'sgk_degerlendirme'),
      { profil: 'calisan' },
      'kosullu',
    ],
    sgk_bildirge: ['İşe giriş ve işten ayrılış bildirgeleri', OUTSIDE, { profil: 'calisan' }, 'kosullu'],
  }),
  ...group('C', 'finans', {
    tesvik_belge: [
      'Yatırım teşvik belgesinin izlenmesi',
      at('/tesvik/belgeler', 'Teşvik Belgeleri ve DİİB', 'tesvik_belge'),
      { profil: 'yatirim_belgesi' },
    ],
    indirimli_kv: [
      'İndirimli kurumlar vergisi',
      tool('indirimliKv'),
      { ...KURUM, profil: 'yatirim_belgesi' },
    ],
    istisna_kdv: [
      'Yatırımda KDV istisnası',
      at(KDV_ISTISNA_PATH, 'KDV İstisna Sihirbazları', 'istisna_kdv'),
      { profil: 'yatirim_belgesi' },
      'kosullu',
    ],
    gumruk_muafiyeti: [
      'Araştırma ithalatında gümrük muafiyeti',
      at(GUMRUK_PATH, 'Gümrük Sihirbazı'),
      { profil: 'ar_ge' },
      'kosullu',
    ],
    doviz_donusum: [
      'Döviz dönüşüm desteği',
      at(DOVIZ_DONUSUM_ROUTE, 'TCMB Döviz Dönüşüm Desteği', 'dd_dosya'),
      { profil: 'doviz_geliri' },
      'kosullu',
    ],
    hizmet_ihracati: [
      'Hizmet ihracatı indirimi',
      at(IHRAC_PATH, 'Hizmet İhracatı Desteği', 'ihrac_hizmet'),
      { profil: 'ihracat' },
      'kosullu',
    ],
    ihracat_destegi: [
      'Ticaret Bakanlığı ihracat destekleri',
      at(IHRAC_PATH, 'Hizmet İhracatı Desteği', 'ihrac_destek'),
      { profil: 'ihracat' },
      'kosullu',
    ],
    girisim_sermayesi: [
      'Girişim sermayesi yatırımı yükümlülüğü',
      at(GIRIS_PATHS.yukumluluk, 'Girişim Sermayesi Yükümlülüğü', 'giris_yukumluluk'),
      { profil: 'ar_ge' },
      'kosullu',
    ],
    ar_ge: [
      'Ar-Ge ve tasarım indirimi',
      at('/tesvik/destek/arge-merkezi', 'Ar-Ge / Tasarım Merkezi ve Projeler', 'arge_merkez'),
      { profil: 'ar_ge' },
    ],
    ar_ge_ucret: [
      'Ar-Ge personelinin ücret teşviki',
      at(ARGE_STAFF_PATH, 'Ar-Ge Personeli ve Zaman Kayıtları', 'arge_personel'),
      { profil: 'ar_ge' },
      'kosullu',
    ],
    destek: [
      'Destek projelerinin izlenmesi',
      at('/tesvik/destek/projeler', 'Projeler', 'destek_proje'),
      { profil: 'kamu_destegi' },
    ],
    tubitak: [
      'TÜBİTAK proje dosyaları',
      at('/tesvik/destek/tubitak', 'TÜBİTAK Projeleri ve Destek Talepleri', 'tkd_dosya'),
      { profil: 'kamu_destegi' },
      'kosullu',
    ],
    teknokent: [
      'Teknokent kazanç istisnası ve bölge raporları',
      at(TEKNOKENT_PATHS.projeler, 'Teknokent Projeleri', 'teknokent'),
      { profil: 'ar_ge' },
      'kosullu',
    ],
    kosgeb: [
      'KOSGEB destek dosyaları',
      at('/tesvik/destek/kosgeb', 'KOSGEB Destekleri', 'kos_dosya'),
      { profil: 'kamu_destegi' },
      'kosullu',
    ],
  }),
  ...group('E', 'finans', {
    nakit_plani: ['Nakit planı', at('/nakit/nakit-plani', '13 Haftalık Nakit Planı', 'nakit_plani')],
    banka_hesap: [
      'Banka hesapları ve bakiyeleri',
      at('/nakit/bakiye-ve-bloke', 'Bakiye ve Bloke', 'banka_hesap'),
    ],
    banka_limit: [
      'Kredi limitleri',
      at(BANK_ROUTES.limits, 'Limit ve Findeks', 'banka_limit'),
      { profil: 'kredi' },
    ],
    teminat: [
      'Verilen teminatlar',
      at(BANK_ROUTES.collaterals, 'Teminatlar', 'teminat'),
      { profil: 'kredi' },
      'kosullu',
    ],
    cek: ['Çeklerin vadeleri', at('/nakit/alinan-cekler', 'Alınan Çekler', 'cek'), { profil: 'cek_senet' }],
  }),
  ...group('F', 'smmm', {
    mizan: ['Mizanın yüklenmesi ve analizi', at('/veri/belge-yukle', 'Belge yükle', 'mizan'), BILANCO],
    defter_ozeti: ['Defter özeti', at('/analiz/defter-ozeti', 'Defter Özeti', 'defter_ozeti'), DEFTER_DIGER],
    kapanis: [
      'Kapanış kayıtlarının kontrolü',
      at('/analiz/kapanis-kontrol', 'Kapanış Kontrol Listesi'),
      BILANCO,
    ],
    amortisman: ['Amortisman', tool('amortisman'), KAZANC],
    reeskont: ['Senet reeskontu', tool('reeskont'), { ...BILANCO, profil: 'cek_senet' }, 'kosullu'],
    yeniden_degerleme: ['Yeniden değerleme', tool('yenidenDegerleme'), BILANCO, 'kosullu'],
    mutabakat: [
      'Fatura ve cari hesap mutabakatı',
      at('/uyum/mutabakat', 'Mutabakat', 'mutabakat_dosya'),
      BILANCO,
    ],
    defter_tasdiki: ['Defter onayları ve e-defter beratları', OUTSIDE, BILANCO],
  }),
  ...group('G', 'yonetici', {
    sermaye_kaybi: [
      'Sermaye kaybı ve borca batıklık kontrolü',
      at('/uyum/uyum-testleri', 'Uyum Testleri'),
      SERMAYE_SIRKETI,
    ],
    genel_kurul: ['Olağan genel kurul', OUTSIDE, GENEL_KURULLU],
    plan: [
      'Yıllık gelir-gider planı',
      at('/analiz/gelir-gider-plani', 'Gelir-Gider Planı', 'gelir_gider_plani'),
      {},
      'kosullu',
    ],
    sirketler_arasi: [
      'Grup içi bakiyeler',
      at('/analiz/sirketler-arasi', 'Şirketler Arası Hesap', 'sirketler_arasi'),
      { profil: 'iliskili_kisi' },
      'kosullu',
    ],
    musteri: [
      'Müşteri riskinin izlenmesi',
      at('/musteri/dosyalar', 'Müşteri Dosyaları', 'musteri'),
      {},
      'kosullu',
    ],
    tasdik: [
      'YMM tasdiki gereğinin değerlendirilmesi',
      at('/uyum/tasdik/merkez', "49 No'lu Tebliğ Kontrolü", 'tasdik'),
      GERCEK_USUL,
      'kosullu',
    ],
  }),
];
