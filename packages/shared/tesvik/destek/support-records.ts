// What a support record, and the catalogue of support programmes behind it, may say.

/** What has not been compared with its source yet is in no calculation. */
export const VERIFICATION_STATES = ['dogrulanmali', 'dogrulandi'] as const;
export type VerificationState = (typeof VERIFICATION_STATES)[number];
/**
 * `Record` demands a label for each state, so a state added to the list without one fails to
 * compile. The other label tables here work the same way.
 */
export const VERIFICATION_STATE_LABELS: Readonly<Record<VerificationState, string>> = {
  dogrulanmali: 'Doğrulanmalı',
  dogrulandi: 'Doğrulandı',
};

/**
 * `recordedTwice` compares these codes for equality: two supports of different kinds are never
 * taken for the same grant.
 */
export const BENEFIT_KIND_CODES = [
  'matrahtan_indirim',
  'kazanc_istisnasi',
  'stopaj_tesviki',
  'sgk_primi_destegi',
  'kdv_istisnasi',
  'kdv_iadesi',
  'hibe',
  'geri_odemeli_destek',
  'faiz_kar_payi_destegi',
  'kredi',
  'teminat',
  'sermaye_yatirimi',
] as const;
export type BenefitKind = (typeof BENEFIT_KIND_CODES)[number];

/** The totals into which benefits are added, in their order. */
export const SUMMED_BUCKETS = ['hibe', 'vergi', 'sgk', 'finansman_destegi'] as const;
export type SummedBucket = (typeof SUMMED_BUCKETS)[number];
/**
 * "haric" is added to the type only. It stays out of `SUMMED_BUCKETS`, so code that walks the
 * totals doesn't meet it, yet it still needs a label.
 */
export type SummaryBucket = SummedBucket | 'haric';
export const SUMMARY_BUCKET_LABELS: Readonly<Record<SummaryBucket, string>> = {
  hibe: 'Hibeler',
  vergi: 'Vergi avantajı',
  sgk: 'SGK primi destekleri',
  finansman_destegi: 'Finansman destekleri',
  haric: 'Toplam dışında',
};

/**
 * "basvuru" is in neither of the two lists below: not approved, but not excluded either.
 * `recordedTwice` therefore still considers an active application that has an amount.
 */
export const SUPPORT_DECISIONS = ['basvuru', 'onaylandi', 'kismi_onay', 'reddedildi', 'geri_alindi'] as const;
export type SupportDecision = (typeof SUPPORT_DECISIONS)[number];
export const SUPPORT_DECISION_LABELS: Readonly<Record<SupportDecision, string>> = {
  basvuru: 'Başvuru',
  onaylandi: 'Onaylandı',
  kismi_onay: 'Kısmen onaylandı',
  reddedildi: 'Reddedildi',
  geri_alindi: 'Geri alındı',
};
/** Under these there is no support at all. */
export const EXCLUDED_DECISIONS: readonly SupportDecision[] = ['reddedildi', 'geri_alindi'];
/**
 * A partial approval counts as an approval. Not the complement of `EXCLUDED_DECISIONS`, because an
 * application lies between them.
 */
export const APPROVED_DECISIONS: readonly SupportDecision[] = ['onaylandi', 'kismi_onay'];

export const AMOUNT_STATES = ['bilinmiyor', 'on_hesap', 'kesin'] as const;
export type AmountState = (typeof AMOUNT_STATES)[number];

export const AMOUNT_STATE_LABELS: Readonly<Record<AmountState, string>> = {
  bilinmiyor: 'Bilinmiyor',
  on_hesap: 'Ön hesap',
  kesin: 'Kesinleşti',
};

/**
 * "yok" is a value of its own, so a support without a contract needs no null. "sozlesme" is also a
 * project phase; the compiler accepts that text for either type.
 */
export const CONTRACT_PHASES = ['yok', 'sozlesme', 'izleme', 'odeme', 'kapanis'] as const;
export type ContractPhase = (typeof CONTRACT_PHASES)[number];
export const CONTRACT_PHASE_LABELS: Readonly<Record<ContractPhase, string>> = {
  yok: 'Sözleşme yok',
  sozlesme: 'Sözleşme imzalandı',
  izleme: 'İzleme',
  odeme: 'Ödeme',
  kapanis: 'Kapanış',
};

/** From what a support takes its share. */
export const ALLOCATION_SOURCE_KINDS = ['gider', 'varlik', 'zaman', 'gelir'] as const;
/**
 * `sourceKeyOf` puts the kind before the id, as in "gider:7", so an expense and an asset with the
 * same id stay apart. Renaming a kind changes those keys.
 */
export type AllocationSourceKind = (typeof ALLOCATION_SOURCE_KINDS)[number];
export const ALLOCATION_SOURCE_LABELS: Readonly<Record<AllocationSourceKind, string>> = {
  gider: 'Gider',
  varlik: 'Varlık',
  zaman: 'Personel-zaman',
  gelir: 'Gelir',
};

/**
 * Decides which field of a claim `resolveAllocation` reads: "tutar" takes `amountMinor` as it is,
 * "yuzde" takes `percent` of the source's total. 33.5 % of 10000 kuruş gives 3350.
 */
export const ALLOCATION_MODES = ['tutar', 'yuzde'] as const;
export type AllocationMode = (typeof ALLOCATION_MODES)[number];
export const ALLOCATION_MODE_LABELS: Readonly<Record<AllocationMode, string>> = {
  tutar: 'Tutar',
  yuzde: 'Yüzde',
};

/** What a changed support asks of a saved calculation. */
export const IMPACT_ACTIONS = ['yeniden_hesapla', 'kapali_donem'] as const;
export type ImpactAction = (typeof IMPACT_ACTIONS)[number];
export const IMPACT_ACTION_LABELS: Readonly<Record<ImpactAction, string>> = {
  yeniden_hesapla: 'Yeniden hesaplanmalı',
  kapali_donem: 'Kapalı dönem, değiştirilmedi',
};
