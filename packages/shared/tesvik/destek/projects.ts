// What a support project and its records may say.

export const PROJECT_PHASES = [
  'taslak',
  'basvuruldu',
  'degerlendirmede',
  'kabul_edildi',
  'sozlesme',
  'yurutuluyor',
  'tamamlandi',
  'iptal_edildi',
] as const;
export type ProjectPhase = (typeof PROJECT_PHASES)[number];
export const PROJECT_PHASE_LABELS: Readonly<Record<ProjectPhase, string>> = {
  taslak: 'Taslak',
  basvuruldu: 'Başvuruldu',
  degerlendirmede: 'Değerlendirmede',
  kabul_edildi: 'Kabul edildi',
  sozlesme: 'Sözleşme imzalandı',
  yurutuluyor: 'Yürütülüyor',
  tamamlandi: 'Tamamlandı',
  iptal_edildi: 'İptal edildi',
};
/** To have applied is not to be accepted: these need an approval with number and date. */
export const ACCEPTED_PROJECT_PHASES: readonly ProjectPhase[] = [
  'kabul_edildi',
  'sozlesme',
  'yurutuluyor',
  'tamamlandi',
];
/** For whoever put a project away because it was over. */
export const IF_FINISHED = `Proje bittiği için arşive alındıysa yeniden etkinleştirip aşamasını “${PROJECT_PHASE_LABELS.tamamlandi}” yapın.`;

export const isAccepted = (phase: ProjectPhase): boolean => ACCEPTED_PROJECT_PHASES.includes(phase);

export const WORKPLACE_KINDS = [
  'sube',
  'teknokent_subesi',
  'arge_merkezi',
  'tasarim_merkezi',
  'diger',
] as const;
export type WorkplaceKind = (typeof WORKPLACE_KINDS)[number];
export const WORKPLACE_KIND_LABELS: Readonly<Record<WorkplaceKind, string>> = {
  sube: 'Şube',
  teknokent_subesi: 'Teknokent şubesi',
  arge_merkezi: 'Ar-Ge merkezi',
  tasarim_merkezi: 'Tasarım merkezi',
  diger: 'Diğer işyeri',
};

export const PARTY_ROLES = [
  'yurutucu',
  'ortak',
  'siparis_veren',
  'siparis_yapan',
  'tedarikci',
  'danisman',
  'yatirimci',
  'diger',
] as const;
export type PartyRole = (typeof PARTY_ROLES)[number];
/** They carry out the project with the company and pay their own share of it; the company pays all others. */
export const PARTNER_ROLES: readonly PartyRole[] = ['yurutucu', 'ortak'];
export const PARTY_ROLE_LABELS: Readonly<Record<PartyRole, string>> = {
  yurutucu: 'Yürütücü',
  ortak: 'Ortak kuruluş',
  siparis_veren: 'Sipariş veren',
  siparis_yapan: 'Siparişi yapan',
  tedarikci: 'Tedarikçi',
  danisman: 'Danışman',
  yatirimci: 'Yatırımcı',
  diger: 'Diğer',
};

export const EXPENSE_KINDS = [
  'personel',
  'malzeme',
  'hizmet',
  'seyahat',
  'genel_gider',
  'varlik',
  'diger',
] as const;
export type ExpenseKind = (typeof EXPENSE_KINDS)[number];
export const EXPENSE_KIND_LABELS: Readonly<Record<ExpenseKind, string>> = {
  personel: 'Personel gideri',
  malzeme: 'Malzeme ve sarf',
  hizmet: 'Hizmet ve danışmanlık',
  seyahat: 'Seyahat',
  genel_gider: 'Genel gider',
  varlik: 'Makine, teçhizat ve diğer varlık',
  diger: 'Diğer gider',
};

export const REVENUE_KINDS = ['urun_satisi', 'hizmet', 'lisans', 'fikri_hak', 'diger'] as const;
export type RevenueKind = (typeof REVENUE_KINDS)[number];
export const REVENUE_KIND_LABELS: Readonly<Record<RevenueKind, string>> = {
  urun_satisi: 'Ürün satışı',
  hizmet: 'Hizmet geliri',
  lisans: 'Lisans ve kiralama',
  fikri_hak: 'Fikrî hak satışı',
  diger: 'Diğer gelir',
};

/** The records of a project whose status is changed in one place. */
export const DESTEK_STATUS_TARGETS = [
  'isyeri',
  'proje',
  'taraf',
  'is-paketi',
  'zaman',
  'gider',
  'gelir',
  'destek',
  'tahsis',
] as const;
export type DestekTarget = (typeof DESTEK_STATUS_TARGETS)[number];
