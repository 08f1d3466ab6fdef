/** The kinds of software that the law names (KDVK geçici md. 20). */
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

/** What a delivery under that article may consist of. */
export const G20_COMPONENT_KINDS = [
  ...G20_SOFTWARE_KINDS,
  'diger_yazilim',
  'bakim_destek',
  'danismanlik',
  'egitim',
  'donanim',
] as const;
/**
 * Covers the eight software kinds and the five added after them, because the spread keeps their
 * literal types. A software kind added to the first list therefore also needs a label below.
 */
export type G20ComponentKind = (typeof G20_COMPONENT_KINDS)[number];

/**
 * `diger_yazilim` is labelled as software not confirmed to be of a kind in the law, which is why
 * it is missing from the software list and appears only among the components. Keep that
 * distinction in the wording.
 */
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
  bakim_destek: 'Bakım, destek ve lisans yenileme hizmeti',
  danismanlik: 'Danışmanlık ve uyarlama hizmeti',
  egitim: 'Eğitim hizmeti',
  donanim: 'Donanım ve cihaz teslimi',
};

/** Who may buy machinery free of VAT for R&D (KDVK md. 13/m). */
export const M13_RECIPIENT_KINDS = [
  'tgb',
  'ihtisas_tgb',
  'arge_merkezi',
  'tasarim_merkezi',
  'arastirma_laboratuvari',
  'diger',
] as const;
/**
 * Includes `diger`, so a recipient outside the named kinds still has a value and needs no null.
 */
export type M13RecipientKind = (typeof M13_RECIPIENT_KINDS)[number];

/**
 * Complete by type: a new recipient kind won't compile until it has a label. The two zone kinds
 * cite the same law, 4691, so only the words tell them apart.
 */
export const M13_RECIPIENT_LABELS: Readonly<Record<M13RecipientKind, string>> = {
  tgb: 'Teknoloji geliştirme bölgesi (4691)',
  ihtisas_tgb: 'İhtisas teknoloji geliştirme bölgesi (4691)',
  arge_merkezi: 'Ar-Ge merkezi (5746)',
  tasarim_merkezi: 'Tasarım merkezi (5746)',
  arastirma_laboratuvari: 'Araştırma laboratuvarı (6550)',
  diger: 'Bunlardan biri değil',
};
