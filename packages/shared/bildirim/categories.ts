/*
 * Sorts alerts into the categories that users are notified by, and finds the screen and the
 * scanner that belong to an alert. An alert's kind, table and id are held against one ordered list
 * of rules; the first that fits decides, and the category's own entry supplies the link where the
 * rule has none. The types of scanners and of their sources are drawn from the same list, so a new
 * rule changes both lookup and types. Order matters: a narrow rule has to stand before a wider one
 * of its kind.
 */
import { EVERY_PERIOD } from '../sirket/periods/periods.ts';
import type { NotificationKlass } from './badge.ts';

/** What users can be notified of, in the order of the preferences. */
export const CATEGORY_CODES = [
  'guncelleme',
  'guvenlik',
  'butunluk',
  'hesap_guvenlik',
  'yedek',
  'yedek_hatirlatma',
  'belge_dosyasi',
  'musteri_belgesi',
  'kaynak_senkron',
  'parametre_paketi',
  'odeme_vade',
  'bakiye',
  'nakit_plani',
  'ekstre',
  'tahsilat_sozu',
  'yenileme',
  'findeks',
  'police',
  'vergi_takvimi',
  'kpi_alarm',
  'bulgu',
  'tesvik',
  'destek_dosyasi',
  'bolge_raporu',
  'kosgeb_dosyasi',
  'oneri',
  'bilgi_genel',
] as const;
/**
 * Drawn from the list above, so a code added there has to get an entry in NOTIFICATION_CATEGORIES
 * before the code compiles.
 */
export type CategoryCode = (typeof CATEGORY_CODES)[number];

/**
 * Leaves "kritik", "uyari" and "bilgi". The system class can't be given as a severity, which is
 * why system categories have an empty list of them.
 */
export type AlertSeverity = Exclude<NotificationKlass, 'sistem'>;

/** The screen where something can be done about a notification. */
interface CategoryLink {
  path: string;
  /**
   * Kept apart from the path, such as { sekme: 'guncellemeler' } beside '/yonetim/ayarlar'; no
   * path in these tables has a query in it.
   */
  search?: Readonly<Record<string, string>>;
  label: string;
}

/**
 * The part of a category that comes from a shared preset. Label, description and link are left to
 * each entry, so a preset alone is not yet a category.
 */
interface CategoryDefaults {
  /** Pinned until the cause is gone; nobody can switch it off. */
  system: boolean;
  /** The severities that its alerts can have. */
  severities: readonly AlertSeverity[];
  defaultEnabled: boolean;
  defaultInapp: boolean;
  /**
   * The one default that differs between the presets' results: it is on for system categories, and
   * for others only where ordinary() gets true as its second argument.
   */
  defaultDesktop: boolean;
  /** Only for users who may manage users. */
  managersOnly: boolean;
  /** Names customers, whose data is closed to most users. */
  namesCustomers?: boolean;
}

export interface NotificationCategory extends CategoryDefaults {
  label: string;
  description: string;
  /**
   * Left out for "oneri" and "bilgi_genel", which have no single screen here; whoever shows a link
   * has to cope with none.
   */
  link?: CategoryLink;
}

/**
 * Spread into "guncelleme", "guvenlik" and "butunluk". The object is shared, so a change here
 * reaches all three.
 */
const SYSTEM_DEFAULTS: CategoryDefaults = {
  system: true,
  severities: [],
  defaultEnabled: true,
  defaultInapp: true,
  defaultDesktop: true,
  managersOnly: false,
};

/** Shown in the notification centre; a desktop notification comes only where waiting costs money or data. */
const ordinary = (severities: readonly AlertSeverity[], defaultDesktop = false): CategoryDefaults => ({
  system: false,
  severities,
  defaultEnabled: true,
  defaultInapp: true,
  defaultDesktop,
  managersOnly: false,
});

/**
 * The preset is spread first in each entry, so that what follows can override it:
 * "yedek_hatirlatma" sets managersOnly to true after ordinary() has set it to false. With the
 * spread last, the preset would win and the reminder would no longer be limited to managers. The
 * table is keyed by CategoryCode, so an entry can be neither forgotten nor invented.
 */
export const NOTIFICATION_CATEGORIES: Readonly<Record<CategoryCode, NotificationCategory>> = {
  guncelleme: {
    ...SYSTEM_DEFAULTS,
    label: 'Program güncellemesi',
    description: 'Kurulmayı bekleyen yeni sürümler.',
    link: {
      path: '/yonetim/ayarlar',
      search: { sekme: 'guncellemeler' },
      label: 'Güncellemeleri aç',
    },
  },
  guvenlik: {
    ...SYSTEM_DEFAULTS,
    label: 'Güvenlik',
    description: 'Başarısız giriş denemeleri ve değişen parolalar.',
    link: { path: '/yonetim/denetim-izi', label: 'Denetim izini aç' },
  },
  butunluk: {
    ...SYSTEM_DEFAULTS,
    label: 'Veri bütünlüğü',
    description: 'Veri dosyasında ya da denetim izinde bulunan bozukluklar.',
    link: { path: '/yonetim/sistem-durumu', label: 'Sistem durumunu aç' },
  },
  hesap_guvenlik: {
    ...ordinary(['uyari'], true),
    label: 'Hesap güvenliği',
    description: 'Bir yöneticinin sizin hesabınızda yaptığı parola, doğrulama ve kurtarma değişiklikleri.',
    link: { path: '/yonetim/ayarlar', search: { sekme: 'hesabim' }, label: 'Hesabımı aç' },
  },
  yedek: {
    ...ordinary(['kritik'], true),
    label: 'Otomatik yedek',
    description: 'Alınamayan ya da geciken otomatik yedekler.',
    link: { path: '/yonetim/yedekleme', label: 'Yedeklemeyi aç' },
  },
  yedek_hatirlatma: {
    ...ordinary(['uyari']),
    managersOnly: true,
    label: 'Parolalı yedek hatırlatması',
    description: 'Başka bilgisayarda da açılabilen parolalı yedeğin zamanı.',
    link: { path: '/yonetim/yedekleme', label: 'Yedeklemeyi aç' },
  },
  belge_dosyasi: {
    ...ordinary(['kritik'], true),
    label: 'Saklanan belgeler',
    description: 'Diskte eksik ya da bozuk bulunan belge dosyaları.',
    link: { path: '/yonetim/yedekleme', label: 'Yedeklemeyi aç' },
  },
  musteri_belgesi: {
    ...ordinary(['kritik'], true),
    namesCustomers: true,
    label: 'Saklanan müşteri belgeleri',
    description: 'Diskte eksik ya da bozuk bulunan müşteri belgeleri.',
    link: { path: '/musteri/belgeler', label: 'Müşteri belgelerini aç' },
  },
  kaynak_senkron: {
    ...ordinary(['kritik', 'uyari'], true),
    label: 'Veri kaynağı senkronu',
    description: 'Muhasebe programından zamanında okunamayan veriler.',
    link: { path: '/veri/kaynaklar', label: 'Kaynakları aç' },
  },
  parametre_paketi: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Yasal parametreler',
    description: 'Onay bekleyen ya da süresi dolan yasal oranlar ve tutarlar.',
    link: { path: '/uyum/yasal-parametreler', label: 'Güncellemeyi aç' },
  },
  odeme_vade: {
    ...ordinary(['kritik', 'uyari'], true),
    label: 'Ödeme vadeleri',
    description: 'Yaklaşan ve geciken taksitler, kredi ve ürün vadeleri.',
    link: { path: '/nakit/vade-takvimi', label: 'Vade takvimini aç' },
  },
  bakiye: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Hesap bakiyeleri',
    description: 'Güncel olmayan banka ve kasa bakiyeleri.',
    link: { path: '/nakit/bakiye-ve-bloke', label: 'Bakiyeleri aç' },
  },
  nakit_plani: {
    ...ordinary(['kritik', 'uyari', 'bilgi'], true),
    label: 'Nakit planı',
    description: '13 haftalık planda görünen açıklar ve güncellenmeyen planlar.',
    link: { path: '/nakit/nakit-plani', label: 'Nakit planını aç' },
  },
  ekstre: {
    ...ordinary(['uyari', 'bilgi']),
    label: 'Banka ekstreleri',
    description: 'Eksik ya da eşleşmeyen banka ekstreleri.',
    link: { path: '/nakit/ekstre', label: 'Ekstreleri aç' },
  },
  tahsilat_sozu: {
    ...ordinary(['kritik', 'uyari', 'bilgi'], true),
    namesCustomers: true,
    label: 'Tahsilat sözleri',
    description: 'Müşterilerin günü gelen ve tutulmayan ödeme sözleri.',
    link: { path: '/musteri/tahsilat-plani', label: 'Tahsilat planını aç' },
  },
  yenileme: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Banka yenilemeleri',
    description: 'Yenilenmesi gereken limitler ve sözleşmeler.',
    link: { path: '/banka/yenileme-takvimi', label: 'Yenileme takvimini aç' },
  },
  findeks: {
    ...ordinary(['uyari', 'bilgi']),
    label: 'Findeks raporları',
    description: 'Eskiyen Findeks raporları.',
    link: { path: '/banka/limit-ve-findeks', label: 'Limit ve Findeks ekranını aç' },
  },
  police: {
    ...ordinary(['kritik', 'uyari']),
    label: 'Sigorta poliçeleri',
    description: 'Bitmek üzere olan ve biten poliçeler.',
    link: { path: '/banka/sigortalar', label: 'Sigortaları aç' },
  },
  vergi_takvimi: {
    ...ordinary(['kritik', 'uyari', 'bilgi'], true),
    label: 'Vergi takvimi',
    description:
      'Yaklaşan ve geçen beyan ve ödeme günleri, tasdik raporlarının ve vergi dairesi yazılarının son günleri.',
    link: { path: '/uyum/vergi-takvimi', label: 'Vergi takvimini aç' },
  },
  kpi_alarm: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Oran alarmları',
    description: 'Sizin koyduğunuz sınırı aşan finansal oranlar.',
    link: { path: '/analiz/trend-ve-kpi', label: 'Trend ve KPI Alarmları ekranını aç' },
  },
  bulgu: {
    ...ordinary(['kritik', 'uyari']),
    label: 'Denetim bulguları',
    description: 'Şirketlerin açık kritik ve yüksek önemli bulguları.',
    link: { path: '/uyum/risk-masasi', search: { donem: EVERY_PERIOD }, label: 'Risk Masasını aç' },
  },
  tesvik: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Teşvik ve destek süreleri',
    description:
      'Teşvik, muafiyet ve izin belgelerinin, Ar-Ge merkezlerinin, rozet, patent ve fon yükümlülüklerinin biten süreleri.',
    link: { path: '/tesvik/yasam-dongusu', label: 'Teşvikleri aç' },
  },
  destek_dosyasi: {
    ...ordinary(['kritik', 'uyari']),
    label: 'TÜBİTAK dosyaları',
    description: 'TÜBİTAK dosyalarının yaklaşan ve geciken başvuruları ile raporları, geciken ödemeleri.',
    link: { path: '/tesvik/destek/tubitak', label: 'Dosyaları aç' },
  },
  bolge_raporu: {
    ...ordinary(['kritik', 'uyari']),
    label: 'Teknokent raporları',
    description: 'Yönetici şirkete verilecek raporların yaklaşan ve geçen son günleri.',
    link: { path: '/tesvik/destek/teknokent-rapor', label: 'Raporları aç' },
  },
  kosgeb_dosyasi: {
    ...ordinary(['kritik', 'uyari']),
    label: 'KOSGEB dosyaları',
    description: 'KOSGEB başvurularının yaklaşan son günleri, geciken destek ödemeleri ve iadeleri.',
    link: { path: '/tesvik/destek/kosgeb', label: 'Dosyaları aç' },
  },
  oneri: {
    ...ordinary(['bilgi']),
    label: 'Öneriler',
    description: 'Programı daha güvenli ve kolay kullanmak için yapılabilecekler.',
  },
  bilgi_genel: {
    ...ordinary(['kritik', 'uyari', 'bilgi']),
    label: 'Diğer bildirimler',
    description: 'Başka bir başlığa girmeyen bildirimler.',
  },
};

/** What tells of the days that incentives and supports depend on. */
export const INCENTIVE_CATEGORIES: readonly CategoryCode[] = [
  'tesvik',
  'destek_dosyasi',
  'kosgeb_dosyasi',
  'bolge_raporu',
];

/**
 * For sources that no rule fits at run time, where kind and table are plain strings. "vade"
 * without a table is such a case, since each rule for "vade" names one.
 */
export const FALLBACK_CATEGORY: CategoryCode = 'bilgi_genel';

/**
 * Holds for categories with system set to true: it tells the user that the notification goes away
 * once its cause is gone, not by a switch.
 */
export const SYSTEM_CATEGORY_LOCK_REASON =
  'Güvenlik ve bütünlük bildirimleri kapatılamaz. Bu bildirimler verinizin korunması ve programın güvenli çalışması için gereklidir; sorun giderilince kendiliğinden kalkar.';

/**
 * One line of the lookup. A field that narrows the match is optional, and leaving it out means
 * "whatever it is", not "none": a rule with a kind alone also fits alerts that do name a table.
 */
interface CategoryRule {
  kind: string;
  entityTable?: string;
  /**
   * Narrows a rule to a single record; only the rule for "parolali" in "backup_log" uses it.
   */
  entityId?: string;
  category: CategoryCode;
  /** The scanner that opens these alerts and closes those whose cause is gone. */
  scanner?: string;
  /** Where the records of one category stand on several screens. */
  link?: CategoryLink;
}

/**
 * Shared by the three rules of the "arge-merkezi" scanner, whose alerts would otherwise open the
 * general incentives screen of "tesvik".
 */
const ARGE_MERKEZI = { path: '/tesvik/destek/arge-merkezi', label: 'Ar-Ge merkezlerini aç' };

/**
 * Many of these share the kind "tesvik_sure" and differ by table, so the rule for that kind
 * without a table has to stay behind them; moved up, it would catch their alerts and take away
 * their scanner and link. It still gives a table unknown here the category "tesvik", with that
 * category's link and no scanner. "as const" keeps the literal names that the types below are
 * built from, while "satisfies" checks each rule's shape without widening it.
 */
const INCENTIVE_RULES = [
  { kind: 'arge_faaliyet_raporu', category: 'tesvik', scanner: 'arge-merkezi', link: ARGE_MERKEZI },
  { kind: 'arge_yenileme', category: 'tesvik', scanner: 'arge-merkezi', link: ARGE_MERKEZI },
  { kind: 'arge_dosya_islemi', category: 'tesvik', scanner: 'arge-merkezi', link: ARGE_MERKEZI },
  {
    kind: 'tesvik_sure',
    entityTable: 'dd_files',
    category: 'tesvik',
    scanner: 'doviz-belgeleri',
    link: { path: '/uyum/doviz-donusum', search: { sekme: 'basvuru' }, label: 'Döviz dönüşüm dosyasını aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'istisna_gumruk_files',
    category: 'tesvik',
    scanner: 'gumruk-muafiyeti',
    link: { path: '/tesvik/istisna/gumruk', label: 'Gümrük dosyalarını aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'giris_badges',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: { path: '/tesvik/girisim/teknogirisim', search: { sekme: 'rozet' }, label: 'Rozetleri aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'giris_ip_tasks',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: {
      path: '/tesvik/girisim/fikri-haklar',
      search: { sekme: 'gorevler' },
      label: 'Fikrî hak görevlerini aç',
    },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'giris_vc_obligations',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: { path: '/tesvik/girisim/sermaye-yukumlulugu', label: 'Yükümlülükleri aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'ihrac_service_exports',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: { path: '/tesvik/ihracat/hizmet', label: 'Hizmet ihracatını aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'arge_ind_periods',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: { path: '/tesvik/girisim/sermaye-yukumlulugu', label: 'Yükümlülükleri aç' },
  },
  {
    kind: 'tesvik_sure',
    entityTable: 'tgb_calculations',
    category: 'tesvik',
    scanner: 'girisim-sureleri',
    link: { path: '/tesvik/girisim/sermaye-yukumlulugu', label: 'Yükümlülükleri aç' },
  },
  { kind: 'tesvik_sure', entityTable: 'incentive_certificates', category: 'tesvik', scanner: 'tesvik-sure' },
  { kind: 'tesvik_sure', category: 'tesvik' },
  {
    kind: 'diib_sure',
    category: 'tesvik',
    scanner: 'tesvik-sure',
    link: { path: '/tesvik/belgeler', search: { sekme: 'diib' }, label: 'İzin belgelerini aç' },
  },
] as const satisfies readonly CategoryRule[];

/** The first rule that fits an alert's source gives its category. An alert that no rule fits doesn't compile. */
export const ALERT_CATEGORY_RULES = [
  { kind: 'guncelleme', category: 'guncelleme' },
  { kind: 'yedek', entityTable: 'backup_log', entityId: 'parolali', category: 'yedek_hatirlatma' },
  { kind: 'yedek', category: 'yedek' },
  { kind: 'belge_dosyasi', entityTable: 'customer_documents', category: 'musteri_belgesi' },
  { kind: 'belge_dosyasi', entityTable: 'uploaded_files', category: 'belge_dosyasi' },
  { kind: 'butunluk', category: 'butunluk' },
  { kind: 'guvenlik', category: 'guvenlik' },
  { kind: 'hesap_parola', entityTable: 'users', category: 'hesap_guvenlik' },
  { kind: 'hesap_ikifaktor', entityTable: 'users', category: 'hesap_guvenlik' },
  { kind: 'hesap_kurtarma_eposta', entityTable: 'users', category: 'hesap_guvenlik' },
  { kind: 'hesap_kurtarma_anahtari', entityTable: 'users', category: 'hesap_guvenlik' },
  { kind: 'kaynak_senkron', category: 'kaynak_senkron' },
  {
    kind: 'parametre_paketi',
    entityTable: 'legal_parameters',
    category: 'parametre_paketi',
    scanner: 'yasal-degerler',
    link: { path: '/uyum/yasal-parametreler', search: { sekme: 'kontrol' }, label: 'Kontrolü aç' },
  },
  { kind: 'parametre_paketi', category: 'parametre_paketi' },
  { kind: 'vade', entityTable: 'installments', category: 'odeme_vade', scanner: 'nakit' },
  { kind: 'vade', entityTable: 'products', category: 'odeme_vade', scanner: 'nakit' },
  { kind: 'veri', entityTable: 'account_balances', category: 'bakiye', scanner: 'nakit' },
  { kind: 'kpi', entityTable: 'cash_plan', category: 'nakit_plani', scanner: 'nakit-plani' },
  { kind: 'veri', entityTable: 'cash_plan', category: 'nakit_plani', scanner: 'nakit-plani' },
  { kind: 'veri', entityTable: 'bank_statements', category: 'ekstre', scanner: 'nakit-plani' },
  { kind: 'vade', entityTable: 'collection_promises', category: 'tahsilat_sozu', scanner: 'tahsilat-sozu' },
  { kind: 'vade', entityTable: 'renewals', category: 'yenileme', scanner: 'banka' },
  { kind: 'findeks_yasi', category: 'findeks', scanner: 'banka' },
  { kind: 'police', category: 'police', scanner: 'banka' },
  { kind: 'vade', entityTable: 'tax_calendar', category: 'vergi_takvimi' },
  {
    kind: 'vade',
    entityTable: 'audit_risk_answers',
    category: 'vergi_takvimi',
    scanner: 'gelen-yazi',
    link: { path: '/uyum/denetim-riski', search: { sekme: 'yazi' }, label: 'Gelen yazıları aç' },
  },
  {
    kind: 'vade',
    entityTable: 'companies',
    category: 'vergi_takvimi',
    scanner: 'asgari-sermaye',
    link: { path: '/uyum/uyum-testleri', label: 'Uyum testlerini aç' },
  },
  {
    kind: 'vade',
    entityTable: 'findings',
    category: 'vergi_takvimi',
    scanner: 'tasdik-raporu',
    link: { path: '/uyum/risk-masasi', label: 'Risk Masasını aç' },
  },
  { kind: 'kpi', entityTable: 'kpi_alerts', category: 'kpi_alarm' },
  { kind: 'bulgu', entityTable: 'findings', category: 'bulgu' },
  { kind: 'vade', entityTable: 'tgb_reports', category: 'bolge_raporu', scanner: 'teknokent-raporu' },
  ...INCENTIVE_RULES,
  {
    kind: 'destek_dosyasi',
    entityTable: 'kos_support_lines',
    category: 'kosgeb_dosyasi',
    scanner: 'destek-dosyalari',
  },
  {
    kind: 'destek_dosyasi',
    entityTable: 'kos_files',
    category: 'kosgeb_dosyasi',
    scanner: 'destek-dosyalari',
  },
  { kind: 'destek_dosyasi', category: 'destek_dosyasi', scanner: 'destek-dosyalari' },
  {
    kind: 'veri',
    entityTable: 'derivation_queue',
    category: 'bilgi_genel',
    link: { path: '/veri/saglik', label: 'Veri sağlığını aç' },
  },
  { kind: 'oneri', category: 'oneri' },
] as const satisfies readonly CategoryRule[];

/**
 * A union with one member per rule, each with its literal kind, table and scanner. It works only
 * while the list keeps "as const" and has no annotation of its own; typed as CategoryRule[], the
 * names would widen to string and the types below would check nothing.
 */
type ListedRule = (typeof ALERT_CATEGORY_RULES)[number];
/**
 * Applied to a union, it is worked out for each rule by itself. A rule with a table gives exactly
 * that pair, as "vade" with "installments"; one without, like "findeks_yasi", gives its kind with
 * any table, but a table still has to be named.
 */
type SourceOf<Rule extends CategoryRule> = Rule extends { entityTable: string }
  ? Pick<Rule, 'kind' | 'entityTable'>
  : { kind: Rule['kind']; entityTable: string };
/** What the alerts of each scanner can be about. */
export type ScannedSources = {
  /**
   * Rules without a scanner are left out, and those that share one are merged under its name. So
   * "nakit" maps to three possible sources: "vade" on "installments", "vade" on "products" and
   * "veri" on "account_balances".
   */
  [Rule in Extract<ListedRule, { scanner: string }> as Rule['scanner']]: SourceOf<Rule>;
};

/** What an alert can be about. */
export type ListedSource = SourceOf<ListedRule>;
/**
 * A scanner exists as a type once a rule names it; a misspelt name handed to the functions below
 * doesn't compile.
 */
export type ScannerId = keyof ScannedSources;

/**
 * Deliberately wider than ListedSource: any strings are accepted, and null or a missing table or
 * id too. Such a gap fits only rules that don't ask for that field.
 */
interface AlertSource {
  kind: string;
  entityTable?: string | null;
  entityId?: string | null;
}

/**
 * The same rules under their wide type, so that the lookup can read the optional fields on each of
 * them; the literal types stay with ALERT_CATEGORY_RULES.
 */
const RULES: readonly CategoryRule[] = ALERT_CATEGORY_RULES;

/**
 * The kind must match, table and id only where the rule names them, and the first hit ends the
 * search. A "yedek" alert on "backup_log" with the id "parolali" stops at "yedek_hatirlatma"; with
 * another id it fails there and falls to the next rule, "yedek". In the opposite order the
 * reminder would never be reached.
 */
const ruleOf = ({ kind, entityTable, entityId }: AlertSource): CategoryRule | undefined =>
  RULES.find(
    (rule) =>
      rule.kind === kind &&
      (!rule.entityTable || rule.entityTable === entityTable) &&
      (!rule.entityId || rule.entityId === entityId),
  );

/**
 * Always gives a code: "kpi" on "kpi_alerts" becomes "kpi_alarm", while "kpi" with a null table
 * fits no rule and becomes "bilgi_genel".
 */
export const categoryCodeOf = (source: AlertSource): CategoryCode =>
  ruleOf(source)?.category ?? FALLBACK_CATEGORY;

/**
 * The rule's link goes before the category's. Both "vade" on "companies" and "vade" on
 * "tax_calendar" are "vergi_takvimi", but the first opens '/uyum/uyum-testleri' by its rule and
 * the second '/uyum/vergi-takvimi' by its category. Undefined where neither has one, as for
 * "oneri" or a source without a rule.
 */
export const alertLinkOf = (source: AlertSource): CategoryLink | undefined =>
  ruleOf(source)?.link ?? NOTIFICATION_CATEGORIES[categoryCodeOf(source)].link;

/**
 * Judged by the first fitting rule alone, so a source belongs to one scanner at most.
 * "tesvik_sure" on "giris_badges" is that of "girisim-sureleri" and not of "tesvik-sure"; on a
 * table without a rule of its own it belongs to none.
 */
export const isScannedBy = (scanner: ScannerId, source: AlertSource): boolean =>
  ruleOf(source)?.scanner === scanner;

/**
 * One kind per rule, so repeats occur: "nakit" gives "vade", "vade", "veri". Scanners also share
 * kinds, as "banka" has "vade" too, so a kind from here narrows a search but doesn't prove whose
 * alert it is; isScannedBy, which looks at the table as well, settles that.
 */
export const kindsScannedBy = (scanner: ScannerId): string[] =>
  RULES.filter((rule) => rule.scanner === scanner).map(({ kind }) => kind);
