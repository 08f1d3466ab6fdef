// R&D and design centres and their deduction (Law 5746).

export const ARGE_IND_CENTER_KINDS = ['arge_merkezi', 'tasarim_merkezi'] as const;
export type ArgeCenterKind = (typeof ARGE_IND_CENTER_KINDS)[number];

/** To have applied is not to be certified. */
export const ARGE_IND_FILE_PHASES = [
  'hazirlaniyor',
  'basvuruldu',
  'eksiklik_giderme',
  'belgelendi',
  'denetimde',
  'askida',
  'iptal',
  'yenileme_bekliyor',
] as const;
export type ArgeFilePhase = (typeof ARGE_IND_FILE_PHASES)[number];

/** Whether the centre is kept apart from the rest of the company. */
export const ARGE_IND_SEPARATION_STATES = ['var', 'yok', 'belirsiz'] as const;
export type ArgeSeparation = (typeof ARGE_IND_SEPARATION_STATES)[number];

export const ARGE_IND_STAFF_ROLES = ['arastirmaci', 'tasarimci', 'teknisyen', 'destek_personeli'] as const;

export const ARGE_IND_DEDUCTION_KINDS = ['arge', 'tasarim'] as const;
export type ArgeDeductionKind = (typeof ARGE_IND_DEDUCTION_KINDS)[number];

export const ARGE_IND_PERIOD_KINDS = ['yillik', 'gecici'] as const;
export type ArgePeriodKind = (typeof ARGE_IND_PERIOD_KINDS)[number];

export const ARGE_IND_MERGER_KINDS = ['yok', 'birlesme', 'bolunme', 'devir'] as const;
export type ArgeMergerKind = (typeof ARGE_IND_MERGER_KINDS)[number];
