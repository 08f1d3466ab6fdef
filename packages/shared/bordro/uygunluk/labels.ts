/**
 * Fixes the codes that the eligibility check stores and compares, together with the Turkish words
 * shown for them. Each constant tuple is the source of a union type, and that union keys a label
 * record. A code added to a tuple without a label therefore fails to compile, as does a label
 * without a code.
 */
export const CATALOG_STATUSES = [
  'yururlukte',
  'baslamadi',
  'sona-erdi',
  'yeni-alim-kapandi',
  'resmi-teyit-bekliyor',
] as const;
export type CatalogStatus = (typeof CATALOG_STATUSES)[number];
export const CATALOG_STATUS_LABELS: Readonly<Record<CatalogStatus, string>> = {
  yururlukte: 'Yürürlükte',
  baslamadi: 'Henüz başlamadı',
  'sona-erdi': 'Süresi bitti',
  'yeni-alim-kapandi': 'Yeni işe alımlar için süresi doldu',
  'resmi-teyit-bekliyor': 'Resmî teyit bekliyor',
};

export const HAZARD_CLASSES = ['az-tehlikeli', 'tehlikeli', 'cok-tehlikeli'] as const;
export type HazardClass = (typeof HAZARD_CLASSES)[number];
export const HAZARD_CLASS_LABELS: Readonly<Record<HazardClass, string>> = {
  'az-tehlikeli': 'Az tehlikeli',
  tehlikeli: 'Tehlikeli',
  'cok-tehlikeli': 'Çok tehlikeli',
};

export const ANSWERS = ['saglandi', 'saglanmadi', 'bilinmiyor'] as const;
export type Answer = (typeof ANSWERS)[number];
export const ANSWER_LABEL: Readonly<Record<Answer, string>> = {
  saglandi: 'Sağlandı',
  saglanmadi: 'Sağlanmadı',
  bilinmiyor: 'Bilinmiyor',
};

/**
 * An incentive whose catalogue status awaits official confirmation shares its code and label with
 * the outcome.
 */
export const OUTCOMES = ['uygun', 'uygun-degil', 'bilgi-eksik', 'resmi-teyit-bekliyor'] as const;
export type Outcome = (typeof OUTCOMES)[number];
export const OUTCOME_LABELS: Readonly<Record<Outcome, string>> = {
  uygun: 'Uygun',
  'uygun-degil': 'Uygun değil',
  'bilgi-eksik': 'Bilgi eksik',
  'resmi-teyit-bekliyor': 'Resmî teyit bekliyor',
};

export const RECONCILE_STATUSES = [
  'bildirilmedi',
  'uygun-olmayan-kullanim',
  'farkli-tesvik',
  'bilgi-eksik',
  'uyumlu',
  'tutar-farki',
] as const;
export type ReconcileStatus = (typeof RECONCILE_STATUSES)[number];
/**
 * The code bilgi-eksik reads differently here than among the outcomes: what is missing is the
 * accrual that somebody has to enter.
 */
export const SGK_RECONCILE_LABELS: Readonly<Record<ReconcileStatus, string>> = {
  bildirilmedi: 'Bildirilmedi',
  'uygun-olmayan-kullanim': 'Uygun olmayan kullanım',
  'farkli-tesvik': 'Farklı teşvik',
  'bilgi-eksik': 'Tahakkuk girilmedi',
  uyumlu: 'Uyumlu',
  'tutar-farki': 'Tutar farkı',
};
