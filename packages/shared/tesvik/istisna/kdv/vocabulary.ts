/*
 * Holds the fixed words of the VAT wizards: their kinds, the labels shown for them, their legal
 * basis and the codes of their rates. Each list of kinds is a constant array from which its type
 * is derived, and the input and result schemas build their enums from several of the same arrays.
 * The label tables are keyed by those types, so a new kind doesn't compile until it has a label.
 * Kinds are stored with the runs, so renaming one would leave saved data that the schemas no
 * longer accept.
 */
import { formatDateTR } from '../../../text/dates.ts';
import { KDV_ORAN_KODLARI } from '../../../vergi/parameter-codes.ts';
import { ISTISNA_ERISIM_TARIHI, ISTISNA_KATALOG_SURUMU } from '../catalogue.ts';

/**
 * A new wizard also needs its own shape in the input schema, where these names are repeated as
 * literals; nothing here enforces that.
 */
export const KDV_WIZARDS = ['gecici20', 'm13', 'd13', 'hizmet_ihracati', 'ithalat'] as const;
export type KdvWizard = (typeof KDV_WIZARDS)[number];

/**
 * filingOf builds the label of the return's line from these, so a change of wording shows there as
 * well.
 */
export const KDV_WIZARD_LABELS: Readonly<Record<KdvWizard, string>> = {
  gecici20: 'Teknokent yazılım satışı (geçici md. 20)',
  m13: 'Ar-Ge için yeni makine alımı (md. 13/m)',
  d13: 'Yatırım teşvik belgeli alım (md. 13/d)',
  hizmet_ihracati: 'Hizmet ihracı (md. 11/1-a)',
  ithalat: 'İstisnalı ithalat (md. 16/1-a)',
};

/**
 * The laws named under m13 are the ones whose numbers appear in the labels of its recipients, so
 * the two texts have to change together.
 */
export const KDV_WIZARD_BASIS: Readonly<Record<KdvWizard, readonly string[]>> = {
  gecici20: [
    'KDVK geçici md. 20: teknoloji geliştirme bölgesinde üretilen yazılım şeklindeki teslim ve hizmetler',
    'KDV Genel Uygulama Tebliği II/G-2: güncelleme, lisans, bakım ve iade',
    '4691 sayılı Kanun geçici md. 2: kazanç istisnası süresi',
  ],
  m13: [
    'KDVK md. 13/m: Ar-Ge, yenilik ve tasarım faaliyetinde kullanılacak yeni makine ve teçhizat',
    '4691, 5746 ve 6550 sayılı Kanunlar: alıcının niteliği',
  ],
  d13: [
    'KDVK md. 13/d: yatırım teşvik belgesi kapsamındaki makine, teçhizat, yazılım ve gayri maddi hak',
    'Yatırım teşvik belgesi ve eki makine listesi',
  ],
  hizmet_ihracati: [
    'KDVK md. 11/1-a ve 12/2: yurt dışındaki müşteri için yapılan ve yurt dışında yararlanılan hizmet',
    'KDVK md. 32: indirilemeyen verginin iadesi',
  ],
  ithalat: [
    'KDVK md. 16/1-a: yurt içinde teslimi istisna olan malın ithali',
    'KDVK md. 21: ithalatta matrah',
  ],
};

/**
 * Put together once, when the module is loaded.
 */
export const CATALOGUE_BASIS = `Katalog sürümü ${ISTISNA_KATALOG_SURUMU}; kaynak erişimi ${formatDateTR(ISTISNA_ERISIM_TARIHI.value)}.`;

/** The line of the return stays the user's to read and to write down: none was verified. */
export const filingOf = (wizard: KdvWizard) => ({
  version: ISTISNA_KATALOG_SURUMU,
  asOf: ISTISNA_ERISIM_TARIHI.value,
  code: null,
  label: `${KDV_WIZARD_LABELS[wizard]} — KDV beyannamesi istisna satırı`,
  status: 'dogrulanmali' as const,
  note: 'Beyanname satır kodu GİB e-Beyan KDV beyannamesi rehberinden doğrulanmadığı için üretilmedi. Doğru dönem satırını rehberden okuyup aşağıdaki alana kaynağıyla yazın.',
});

/**
 * These name a choice of rate, not a percentage. rateCodeOf turns the choice into a parameter
 * code, and the percentage valid on the transaction's date is read through that code.
 */
export const EXEMPTION_RATE_KINDS = ['genel', 'indirimli10', 'indirimli1'] as const;
export type ExemptionRateKind = (typeof EXEMPTION_RATE_KINDS)[number];

export const EXEMPTION_RATE_LABELS: Readonly<Record<ExemptionRateKind, string>> = {
  genel: 'Genel oran',
  indirimli10: '(II) sayılı liste',
  indirimli1: '(I) sayılı liste',
};

/** Components that name no rate are taxed at the general one. */
export const rateCodeOf = (kind: ExemptionRateKind = 'genel'): string => KDV_ORAN_KODLARI[kind];

/**
 * Kept apart from the other components because these are the kinds counted as named in the law;
 * software not confirmed as one of them goes under diger_yazilim.
 */
export const G20_SOFTWARE_KINDS = [
  'sistem_yonetimi',
  'veri_yonetimi',
  'is_uygulamalari',
  'sektorel',
  'internet',
  'oyun',
  'mobil',
  'askeri_komuta_kontrol',
] as const;

/**
 * Spreads the software kinds in, so one added above is at once accepted as a component and demands
 * a label.
 */
export const G20_COMPONENT_KINDS = [
  ...G20_SOFTWARE_KINDS,
  'diger_yazilim',
  'guncelleme',
  'bakim_destek',
  'danismanlik',
  'egitim',
  'donanim',
] as const;
export type G20ComponentKind = (typeof G20_COMPONENT_KINDS)[number];

export const G20_COMPONENT_LABELS: Readonly<Record<G20ComponentKind, string>> = {
  sistem_yonetimi: 'Sistem yönetimi uygulama yazılımı',
  veri_yonetimi: 'Veri yönetimi uygulama yazılımı',
  is_uygulamalari: 'İş uygulamaları yazılımı',
  sektorel: 'Sektörel uygulama yazılımı',
  internet: 'İnternet uygulama yazılımı',
  oyun: 'Oyun yazılımı',
  mobil: 'Mobil uygulama yazılımı',
  askeri_komuta_kontrol: 'Askeri komuta kontrol uygulama yazılımı',
  diger_yazilim: 'Kanun metnindeki türlerden birine girdiği doğrulanmamış diğer yazılım',
  guncelleme: 'Yazılımın güncellenmesi ya da süreli lisansının yenilenmesi',
  bakim_destek: 'Bakım, destek ve lisans yenileme hizmeti',
  danismanlik: 'Danışmanlık ve uyarlama hizmeti',
  egitim: 'Eğitim hizmeti',
  donanim: 'Donanım ve cihaz teslimi',
};

/**
 * The last entry, diger, is a definite answer that bars the exemption. A buyer whose kind isn't
 * known is null in the input and has no entry here.
 */
export const M13_RECIPIENT_KINDS = [
  'tgb',
  'ihtisas_tgb',
  'arge_merkezi',
  'tasarim_merkezi',
  'arastirma_laboratuvari',
  'diger',
] as const;
export type M13RecipientKind = (typeof M13_RECIPIENT_KINDS)[number];

export const M13_RECIPIENT_LABELS: Readonly<Record<M13RecipientKind, string>> = {
  tgb: 'Teknoloji geliştirme bölgesi (4691)',
  ihtisas_tgb: 'İhtisas teknoloji geliştirme bölgesi (4691)',
  arge_merkezi: 'Ar-Ge merkezi (5746)',
  tasarim_merkezi: 'Tasarım merkezi (5746)',
  arastirma_laboratuvari: 'Araştırma laboratuvarı (6550)',
  diger: 'Bunlardan biri değil',
};

/**
 * Just hizmet is judged by the export conditions. In judgeOther everything but mal falls into the
 * taxed branch, so a further kind would be taxed there until it gets a case of its own.
 */
export const SERVICE_EXPORT_KINDS = ['hizmet', 'yurt_ici_hizmet', 'mal'] as const;
export type ServiceExportKind = (typeof SERVICE_EXPORT_KINDS)[number];

export const SERVICE_EXPORT_LABELS: Readonly<Record<ServiceExportKind, string>> = {
  hizmet: 'Yurt dışındaki müşteriye verilen hizmet',
  yurt_ici_hizmet: 'Türkiye’de yararlanılan hizmet',
  mal: 'Birlikte satılan mal',
};

/**
 * evaluateIthalat looks up its judgement by these names, so a new kind needs an entry in that
 * table too. The first two rest on conditions; diger is taxed.
 */
export const IMPORT_LINE_KINDS = ['yeni_makine', 'belge_kapsami', 'diger'] as const;
export type ImportLineKind = (typeof IMPORT_LINE_KINDS)[number];

export const IMPORT_LINE_LABELS: Readonly<Record<ImportLineKind, string>> = {
  yeni_makine: 'Ar-Ge için yeni makine ve teçhizat (md. 13/m)',
  belge_kapsami: 'Teşvik belgesindeki makine, yazılım ve gayri maddi hak (md. 13/d)',
  diger: 'Diğer eşya',
};

/**
 * The same names serve as the part kinds in evaluate13m, whose table accepts any string as a key,
 * so a renaming here isn't caught there by the compiler.
 */
export const MACHINE_KINDS = ['yeni', 'kullanilmis', 'aksam'] as const;
export type MachineKind = (typeof MACHINE_KINDS)[number];

export const MACHINE_KIND_LABELS: Readonly<Record<MachineKind, string>> = {
  yeni: 'Yeni makine / teçhizat',
  kullanilmis: 'Kullanılmış makine',
  aksam: 'Kapsam dışı aksam / parça',
};

/**
 * What can happen to a machine after the purchase. The input schema accepts these for m13
 * purchases; the other wizards have no field for events.
 */
export const MACHINE_EVENT_KINDS = ['satis', 'devir', 'amac_disi'] as const;
export type MachineEventKind = (typeof MACHINE_EVENT_KINDS)[number];

export const MACHINE_EVENT_LABELS: Readonly<Record<MachineEventKind, string>> = {
  satis: 'Satış',
  devir: 'Devir',
  amac_disi: 'Amaç dışı kullanım',
};

/** The wizards that rest on an investment incentive certificate. */
export const CERTIFICATE_WIZARDS: readonly KdvWizard[] = ['d13', 'ithalat'];
