// What a support record, and the catalogue of support programmes behind it, may say.

/** What has not been compared with its source yet is in no calculation. */
export const VERIFICATION_STATES = ['dogrulanmali', 'dogrulandi'] as const;
export type VerificationState = (typeof VERIFICATION_STATES)[number];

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

export const SUPPORT_DECISIONS = ['basvuru', 'onaylandi', 'kismi_onay', 'reddedildi', 'geri_alindi'] as const;
export type SupportDecision = (typeof SUPPORT_DECISIONS)[number];

export const AMOUNT_STATES = ['bilinmiyor', 'on_hesap', 'kesin'] as const;
export type AmountState = (typeof AMOUNT_STATES)[number];

export const AMOUNT_STATE_LABELS: Readonly<Record<AmountState, string>> = {
  bilinmiyor: 'Bilinmiyor',
  on_hesap: 'Ön hesap',
  kesin: 'Kesinleşti',
};

export const CONTRACT_PHASES = ['yok', 'sozlesme', 'izleme', 'odeme', 'kapanis'] as const;
export type ContractPhase = (typeof CONTRACT_PHASES)[number];
