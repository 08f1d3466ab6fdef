// R&D and design centres and their deduction (Law 5746).

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * `as const` keeps the codes as literals, from which the type below is drawn. Without it the type
 * would widen to string and the label table would no longer be checked. The other code lists here
 * work the same way, so a code is added in the list first.
 */
export const ARGE_IND_CENTER_KINDS = ['arge_merkezi', 'tasarim_merkezi'] as const;
export type ArgeCenterKind = (typeof ARGE_IND_CENTER_KINDS)[number];
/**
 * Labels asks for exactly one text per code: a forgotten or misspelt key fails the type check.
 */
export const ARGE_IND_CENTER_KIND_LABELS: Labels<ArgeCenterKind> = {
  arge_merkezi: 'Ar-Ge merkezi',
  tasarim_merkezi: 'Tasarım merkezi',
};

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
export const ARGE_IND_FILE_PHASE_LABELS: Labels<ArgeFilePhase> = {
  hazirlaniyor: 'Hazırlanıyor',
  basvuruldu: 'Başvuruldu',
  eksiklik_giderme: 'Eksiklik gideriliyor',
  belgelendi: 'Belgelendi',
  denetimde: 'Denetimde',
  askida: 'Askıda',
  iptal: 'İptal edildi',
  yenileme_bekliyor: 'Yenileme bekliyor',
};
/**
 * A centre under inspection or awaiting renewal still counts as certified; a suspended or
 * cancelled one doesn't. The compiler doesn't ask for a decision here when a phase is added, so a
 * new one stays uncertified until it is listed.
 */
export const ARGE_IND_CERTIFIED_PHASES: readonly ArgeFilePhase[] = [
  'belgelendi',
  'denetimde',
  'yenileme_bekliyor',
];

/** Whether the centre is kept apart from the rest of the company. */
export const ARGE_IND_SEPARATION_STATES = ['var', 'yok', 'belirsiz'] as const;
/**
 * 'belirsiz' is a code of its own: an open question is recorded as such and not taken for 'yok'.
 */
export type ArgeSeparation = (typeof ARGE_IND_SEPARATION_STATES)[number];
export const ARGE_IND_SEPARATION_LABELS: Labels<ArgeSeparation> = {
  var: 'Ayrı',
  yok: 'Ayrı değil',
  belirsiz: 'Belirsiz',
};

export const ARGE_IND_STAFF_ROLES = ['arastirmaci', 'tasarimci', 'teknisyen', 'destek_personeli'] as const;
export type ArgeStaffRole = (typeof ARGE_IND_STAFF_ROLES)[number];
export const ARGE_IND_STAFF_ROLE_LABELS: Labels<ArgeStaffRole> = {
  arastirmaci: 'Araştırmacı',
  tasarimci: 'Tasarımcı',
  teknisyen: 'Teknisyen',
  destek_personeli: 'Destek personeli',
};

/**
 * 'lisans_alti' is a known level below a bachelor's degree, while 'belirsiz' says that the level
 * isn't known.
 */
export const ARGE_IND_EDUCATION_LEVELS = [
  'doktora',
  'yuksek_lisans',
  'lisans',
  'lisans_alti',
  'belirsiz',
] as const;
export type ArgeEducationLevel = (typeof ARGE_IND_EDUCATION_LEVELS)[number];
export const ARGE_IND_EDUCATION_LABELS: Labels<ArgeEducationLevel> = {
  doktora: 'Doktora',
  yuksek_lisans: 'Yüksek lisans',
  lisans: 'Lisans',
  lisans_alti: 'Lisans altı',
  belirsiz: 'Belirsiz',
};

/**
 * Events are not phases, though some codes look alike: 'iptal' and 'eksiklik_giderme' are in both
 * lists, but the event 'aski' goes with the phase 'askida' and 'yenileme' with
 * 'yenileme_bekliyor'. A code can't simply be carried over from one to the other.
 */
export const ARGE_IND_EVENT_KINDS = [
  'basvuru',
  'organizasyon_degisikligi',
  'faaliyet_raporu',
  'denetim',
  'eksiklik_giderme',
  'aski',
  'iptal',
  'yenileme',
] as const;
export type ArgeEventKind = (typeof ARGE_IND_EVENT_KINDS)[number];
export const ARGE_IND_EVENT_KIND_LABELS: Labels<ArgeEventKind> = {
  basvuru: 'Başvuru',
  organizasyon_degisikligi: 'Organizasyon değişikliği',
  faaliyet_raporu: 'Faaliyet raporu',
  denetim: 'Denetim',
  eksiklik_giderme: 'Eksiklik giderme',
  aski: 'Askıya alma',
  iptal: 'İptal',
  yenileme: 'Yenileme',
};

/** By which right a project's expenses may be deducted. */
export const ARGE_IND_PATHS = ['arge_merkezi', 'tasarim_merkezi', 'destekli_proje'] as const;
/**
 * The first two codes are spelt as in ArgeCenterKind, so a centre's kind can be assigned to a
 * path; 'destekli_proje' has no counterpart there.
 */
export type ArgePath = (typeof ARGE_IND_PATHS)[number];
export const ARGE_IND_PATH_LABELS: Labels<ArgePath> = {
  arge_merkezi: 'Ar-Ge merkezi',
  tasarim_merkezi: 'Tasarım merkezi',
  destekli_proje: 'Uygun destekli proje',
};

/**
 * Three activities, but only two kinds of deduction: deductionKindOf maps one to the other.
 */
export const ARGE_IND_ACTIVITY_KINDS = ['arge', 'yenilik', 'tasarim'] as const;
export type ArgeActivityKind = (typeof ARGE_IND_ACTIVITY_KINDS)[number];
export const ARGE_IND_ACTIVITY_LABELS: Labels<ArgeActivityKind> = {
  arge: 'Araştırma ve geliştirme',
  yenilik: 'Yenilik',
  tasarim: 'Tasarım',
};

export const ARGE_IND_OUTCOMES = ['devam', 'tamamlandi', 'basarisiz'] as const;
export type ArgeOutcome = (typeof ARGE_IND_OUTCOMES)[number];
export const ARGE_IND_OUTCOME_LABELS: Labels<ArgeOutcome> = {
  devam: 'Sürüyor',
  tamamlandi: 'Tamamlandı',
  basarisiz: 'Başarısız',
};

export const ARGE_IND_SIDES = ['yurt_ici', 'yurt_disi', 'belirsiz'] as const;
/**
 * assessOrder raises a warning while either side is 'belirsiz'.
 */
export type ArgeSide = (typeof ARGE_IND_SIDES)[number];
export const ARGE_IND_SIDE_LABELS: Labels<ArgeSide> = {
  yurt_ici: 'Yurt içi',
  yurt_disi: 'Yurt dışı',
  belirsiz: 'Belirsiz',
};

/** Whether an order has to be notified to the authority. */
export const ARGE_IND_NOTIFICATIONS = ['gerekli', 'yapildi', 'gerekmiyor', 'belirsiz'] as const;
export type ArgeNotification = (typeof ARGE_IND_NOTIFICATIONS)[number];
/**
 * The text for 'gerekli' is also quoted in an issue of assessOrder, so a new wording shows up
 * there too. It says that the duty is still open; once fulfilled, the code is 'yapildi'.
 */
export const ARGE_IND_NOTIFICATION_LABELS: Labels<ArgeNotification> = {
  gerekli: 'Gerekli, yapılmadı',
  yapildi: 'Yapıldı',
  gerekmiyor: 'Gerekmiyor',
  belirsiz: 'Belirsiz',
};

export const ARGE_IND_EXPENSE_CLASSES = [
  'ilk_madde',
  'amortisman',
  'personel',
  'genel_gider',
  'dis_hizmet',
  'vergi_resim_harc',
  'kapsam_disi',
] as const;
/**
 * 'kapsam_disi' is a class like the others, so an expense out of scope can be told from one
 * without a class.
 */
export type ArgeExpenseClass = (typeof ARGE_IND_EXPENSE_CLASSES)[number];
export const ARGE_IND_EXPENSE_CLASS_LABELS: Labels<ArgeExpenseClass> = {
  ilk_madde: 'İlk madde ve malzeme',
  amortisman: 'Amortisman',
  personel: 'Personel',
  genel_gider: 'Genel gider',
  dis_hizmet: 'Dışarıdan sağlanan fayda ve hizmet',
  vergi_resim_harc: 'Vergi, resim ve harç',
  kapsam_disi: 'Kapsam dışı',
};

/**
 * 'esas_degil' is a decision against the expense, 'belirsiz' the lack of one.
 */
export const ARGE_IND_BASES = ['esas', 'esas_degil', 'belirsiz'] as const;
export type ArgeBasis = (typeof ARGE_IND_BASES)[number];
export const ARGE_IND_BASIS_LABELS: Labels<ArgeBasis> = {
  esas: 'İndirime esas',
  esas_degil: 'İndirime esas değil',
  belirsiz: 'Karar verilmedi',
};

/**
 * Tells whether a grant may pay for the expense, which is a separate question from ARGE_IND_BASES.
 * An expense with a grant line gets a critical issue for 'uygun_degil' and a notice for
 * 'belirsiz'.
 */
export const ARGE_IND_GRANT_ELIGIBILITIES = ['uygun', 'uygun_degil', 'belirsiz'] as const;
export type ArgeGrantEligibility = (typeof ARGE_IND_GRANT_ELIGIBILITIES)[number];
export const ARGE_IND_GRANT_ELIGIBILITY_LABELS: Labels<ArgeGrantEligibility> = {
  uygun: 'Hibeye uygun',
  uygun_degil: 'Hibeye uygun değil',
  belirsiz: 'Karar verilmedi',
};

/** Whether the part that a grant pays for leaves the deduction base. */
export const ARGE_IND_GRANT_EFFECTS = ['dogrulanmali', 'dusulur', 'dusulmez'] as const;
/**
 * 'dogrulanmali' means that nobody has decided yet. reconcileGrants warns of each such line and
 * counts it in unverifiedLineCount.
 */
export type ArgeGrantEffect = (typeof ARGE_IND_GRANT_EFFECTS)[number];
export const ARGE_IND_GRANT_EFFECT_LABELS: Labels<ArgeGrantEffect> = {
  dogrulanmali: 'Doğrulanmalı',
  dusulur: 'Tabandan düşülür',
  dusulmez: 'Tabandan düşülmez',
};

export const ARGE_IND_DEDUCTION_KINDS = ['arge', 'tasarim'] as const;
export type ArgeDeductionKind = (typeof ARGE_IND_DEDUCTION_KINDS)[number];
export const ARGE_IND_DEDUCTION_LABELS: Labels<ArgeDeductionKind> = {
  arge: 'Ar-Ge indirimi',
  tasarim: 'Tasarım indirimi',
};
/**
 * Only 'tasarim' leads to the design deduction; 'yenilik' goes with 'arge'. An activity added
 * later would fall to 'arge' as well, without an error from the compiler.
 */
export const deductionKindOf = (activity: ArgeActivityKind): ArgeDeductionKind =>
  activity === 'tasarim' ? 'tasarim' : 'arge';

export const ARGE_IND_PERIOD_KINDS = ['yillik', 'gecici'] as const;
export type ArgePeriodKind = (typeof ARGE_IND_PERIOD_KINDS)[number];
export const ARGE_IND_PERIOD_KIND_LABELS: Labels<ArgePeriodKind> = {
  yillik: 'Yıllık',
  gecici: 'Geçici vergi',
};

/**
 * 'yok' records that there was no merger, so the field needs no null for it.
 */
export const ARGE_IND_MERGER_KINDS = ['yok', 'birlesme', 'bolunme', 'devir'] as const;
export type ArgeMergerKind = (typeof ARGE_IND_MERGER_KINDS)[number];
export const ARGE_IND_MERGER_LABELS: Labels<ArgeMergerKind> = {
  yok: 'Yok',
  birlesme: 'Birleşme',
  bolunme: 'Bölünme',
  devir: 'Devir',
};

export const ARGE_IND_INDICATOR_UNITS = ['oran', 'adet', 'tutar'] as const;
/**
 * Indicator.unit is a plain string, so evaluateIndicator isn't bound to these units and doesn't
 * look at them.
 */
export type ArgeIndicatorUnit = (typeof ARGE_IND_INDICATOR_UNITS)[number];
export const ARGE_IND_INDICATOR_UNIT_LABELS: Labels<ArgeIndicatorUnit> = {
  oran: 'Oran',
  adet: 'Adet',
  tutar: 'Tutar (TL)',
};

/** The kinds of record whose status `argeInd.durumDegistir` changes. */
export const ARGE_IND_TARGETS = [
  'merkez',
  'merkez-personel',
  'merkez-olay',
  'proje-bagi',
  'siparis',
  'gider-sinifi',
  'hibe-etkisi',
  'donem',
  'gosterge',
] as const;
export type ArgeTarget = (typeof ARGE_IND_TARGETS)[number];

export const ARGE_IND_REPORT_CODE = 'tesvik.arge-indirimi';

/**
 * Listed from the gravest to the mildest.
 */
export const ARGE_IND_SEVERITIES = ['kritik', 'uyari', 'bilgi'] as const;
/**
 * An issue has no field for the record that it concerns, so issuesOf and assessOrder put the label
 * at the head of the message.
 */
export interface ArgeIssue {
  /**
   * Names the kind of finding and isn't unique: 'karar_yok' comes once for each undecided grant
   * line, so it won't do as a key in a list.
   */
  code: string;
  severity: (typeof ARGE_IND_SEVERITIES)[number];
  message: string;
}
