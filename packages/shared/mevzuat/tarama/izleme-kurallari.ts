/*
 * Holds the table that links headings of the Official Gazette to codes of legal values. Each rule
 * has two sides: phrases and law numbers decide whether a heading concerns it, code prefixes and
 * cited bases decide which values it then names. The subject rules come first, and the rule for
 * omnibus laws is derived from them, so it follows when they change. The two sets of kinds at the
 * end narrow the matching: one kind of heading is skipped altogether, the other is matched by law
 * number alone.
 */
import { defined } from '../../money/defined.ts';
import type { GazeteOgeTuru } from '../gazete/belge/turler.ts';

/** Which legal values a publication in the Official Gazette may touch. */
export interface ParametreIzlemeKurali {
  /**
   * Must be unique: parametreDayanakEslesmeleri keeps the codes it has found under this key, so
   * two rules sharing it would share the first one's values.
   */
  kod: string;
  ad: string;
  /** A title that has one of them concerns the rule. */
  basliktaIfadeler: readonly string[];
  /** So does a title that refers to one of these laws. */
  kanunNumaralari: readonly string[];
  /** The values concerned, by the beginnings of their codes … */
  kodOnekleri: readonly string[];
  /** … and by what their bases cite. */
  dayanakIfadeleri: readonly string[];
}

/** Laws that amend many others at once say so in their titles, but not which. */
export const TORBA_KANUN_KURALI = 'torba-kanun';
/**
 * Phrases are compared after normalising and are open at the end: "Bazı Kanun" also finds "Bazı
 * Kanunlarda". The first one that fits is quoted as the reason.
 */
export const TORBA_KANUN_IFADELERI = [
  'Bazı Kanun',
  'Çeşitli Kanun',
  'Bazı Vergi Kanunlarında',
  'Vergi Kanunları ile',
] as const;

/**
 * The law numbers come before the phrases here, unlike in the interface. Both are lists of
 * strings, so the compiler doesn't notice when they are swapped.
 */
const kural = (
  kod: string,
  ad: string,
  kanunNumaralari: readonly string[],
  basliktaIfadeler: readonly string[],
  kodOnekleri: readonly string[],
  dayanakIfadeleri: readonly string[] = [],
): ParametreIzlemeKurali => ({
  kod,
  ad,
  basliktaIfadeler,
  kanunNumaralari,
  kodOnekleri,
  dayanakIfadeleri,
});

/**
 * Rules may overlap: a heading can match several, and a prefix such as "GIRISIM_" may stand in
 * more than one. Prefixes are compared with the very beginning of a code, so "KV_" doesn't cover
 * "AKV_" and both are listed. Cited bases are found only at the beginning of a word, which keeps
 * "DVK" from matching "KDVK".
 */
const KURALLAR: readonly ParametreIzlemeKurali[] = [
  kural(
    'gelir-vergisi',
    'Gelir vergisi',
    ['193'],
    ['Gelir Vergisi'],
    ['GV_', 'STOPAJ_', 'BINEK_', 'GECICI_VERGI_'],
    ['GVK'],
  ),
  kural(
    'kurumlar-vergisi',
    'Kurumlar vergisi',
    ['5520'],
    ['Kurumlar Vergisi'],
    ['KV_', 'AKV_', 'NAKDI_SERMAYE_', 'ORTULU_SERMAYE_', 'FGK_'],
    ['KVK'],
  ),
  kural(
    'katma-deger-vergisi',
    'Katma değer vergisi',
    ['3065'],
    ['Katma Değer Vergisi'],
    ['KDV_'],
    ['KDVK', 'KDVGUT'],
  ),
  kural('damga-vergisi', 'Damga vergisi', ['488'], ['Damga Vergisi'], ['DAMGA_'], ['DVK']),
  kural(
    'motorlu-tasitlar-vergisi',
    'Motorlu taşıtlar vergisi',
    ['197'],
    ['Motorlu Taşıtlar Vergisi'],
    ['MTV_'],
  ),
  kural(
    'gider-vergileri',
    'Banka ve sigorta muameleleri vergisi',
    ['6802'],
    ['Gider Vergileri', 'Banka ve Sigorta Muameleleri'],
    ['BSMV_'],
  ),
  kural('kkdf', 'Kaynak kullanımını destekleme fonu', [], ['Kaynak Kullanımını Destekleme'], ['KKDF_']),
  kural(
    'vergi-usul',
    'Vergi usulü',
    ['213'],
    ['Vergi Usul', 'Amortisman', 'Enflasyon Düzeltmesi'],
    ['VUK_', 'YENIDEN_DEGERLEME_', 'ENFLASYON_'],
    ['VUK'],
  ),
  kural(
    'yillik-tutarlar',
    'Yıllık had ve tutarlar',
    [],
    ['Yeniden Değerleme'],
    ['YENIDEN_DEGERLEME_', 'VUK_', 'GV_', 'DAMGA_', 'MTV_', 'BINEK_', 'TEBLIG49_', 'KDV_IADE_', 'GIRISIM_'],
  ),
  kural(
    'amme-alacaklari',
    'Gecikme zammı ve tecil',
    ['6183'],
    ['Amme Alacakları', 'Tahsilat Genel Tebliği', 'Gecikme Zammı', 'Tecil Faizi'],
    ['GECIKME_ZAMMI_', 'TECIL_'],
  ),
  kural(
    'faizler',
    'Yasal faizler',
    ['3095'],
    ['Kanuni Faiz', 'Temerrüt Faizi', 'Reeskont', 'Avans İşlemlerinde'],
    ['YASAL_FAIZ_', 'TICARI_TEMERRUT_', 'TCMB_'],
  ),
  kural('asgari-ucret', 'Asgari ücret', [], ['Asgari Ücret'], ['ASGARI_UCRET_', 'SGK_PEK_', 'SGK_YEMEK_']),
  kural(
    'sosyal-guvenlik',
    'Sosyal güvenlik',
    ['5510', '4447'],
    ['Sosyal Sigorta', 'Sosyal Güvenlik', 'İşsizlik Sigortası', 'Sigorta Prim', 'İşveren Uygulama'],
    ['SGK_', 'SGDP_', 'ISSIZLIK_', 'ASGARI_UCRET_DESTEGI_'],
    ['5510 sayılı'],
  ),
  kural(
    'is-hukuku',
    'İş hukuku',
    ['4857', '1475'],
    ['İş Kanunu', 'Kıdem Tazminatı'],
    ['IS_', 'IZIN_', 'IHBAR_', 'KIDEM_'],
  ),
  kural(
    'arge',
    'Ar-Ge ve tasarım',
    ['5746'],
    [
      'Araştırma, Geliştirme',
      'Araştırma ve Geliştirme Faaliyetleri',
      'Ar-Ge',
      'Tasarım Merkezi',
      'Teknogirişim',
    ],
    ['ARGE_', 'TASARIM_', 'GIRISIM_'],
    ['5746 sayılı'],
  ),
  kural(
    'teknopark',
    'Teknoloji geliştirme bölgeleri',
    ['4691'],
    ['Teknoloji Geliştirme Bölge'],
    ['TGB_', 'GIRISIM_'],
    ['4691 sayılı'],
  ),
  kural(
    'nitelikli-hizmet',
    'Nitelikli hizmet merkezleri',
    ['4875'],
    ['Doğrudan Yabancı Yatırımlar', 'Nitelikli Hizmet Merkez'],
    ['NITELIKLI_HIZMET_'],
  ),
  kural(
    'yatirim-tesvik',
    'Yatırım teşvikleri',
    [],
    ['Yatırımlarda Devlet Yardımları', 'Yatırım Teşvik'],
    ['TESVIK_'],
  ),
  kural(
    'sirketler',
    'Ticaret şirketleri',
    ['6102'],
    ['Türk Ticaret Kanunu', 'Asgari Sermaye', 'Sermaye Tutar'],
    ['ASGARI_SERMAYE_', 'TTK376_'],
  ),
  kural('kamu-ihale', 'Kamu ihaleleri', ['4734'], ['Kamu İhale', 'İhaleleri Uygulama Yönetmeli'], ['IHALE_']),
  kural(
    'tasdik',
    'Mali müşavirlik ve tasdik',
    ['3568'],
    ['Yeminli Mali Müşavir', 'Serbest Muhasebeci Mali Müşavir'],
    ['TEBLIG49_', 'VUK_TASDIK_'],
  ),
  kural('fiyat-endeksleri', 'Fiyat endeksleri', [], ['Fiyat Endeksi'], ['YI_UFE', 'TUFE_']),
];

/**
 * The omnibus rule takes the prefixes of the rules that name a law, so "KKDF_" and "TESVIK_" stay
 * out. It has no cited bases: a value known only by its basis joins the finding when its own rule
 * matches the same heading, because the codes of all matches are then merged.
 */
export const PARAMETRE_IZLEME_KURALLARI = defined<readonly ParametreIzlemeKurali[]>(
  [
    ...KURALLAR,
    kural(
      TORBA_KANUN_KURALI,
      'Birden çok kanunda değişiklik',
      [],
      TORBA_KANUN_IFADELERI,
      // What rests on a law.
      KURALLAR.filter(({ kanunNumaralari }) => kanunNumaralari.length).flatMap(
        ({ kodOnekleri }) => kodOnekleri,
      ),
    ),
  ],
  'Program yöntemi: her kural, değerlerin dayandığı kanunu ve o kanunun yayımlarında geçen adı izler.',
  '2026-01-01',
);

/** Notices and treaties set no legal value. */
export const IZLENMEYEN_TURLER: ReadonlySet<string> = new Set<GazeteOgeTuru>(['ilan', 'anlasma']);
/** Of these only the laws that they name by number count. */
export const YALNIZ_KANUN_NO_TURLERI: ReadonlySet<string> = new Set<GazeteOgeTuru>(['yargi']);

/**
 * The matching doesn't apply this bound; etkilenenKodlar returns the complete list.
 */
export const PARAMETRE_IZLEME_KOD_SINIRI = defined(
  12,
  'Program yöntemi: bir bulguda okunabilecek kadar kod.',
  '2026-01-01',
);
