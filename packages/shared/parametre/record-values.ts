// What the fields of a legal parameter's version may hold.

export const PARAMETER_VALUE_TYPES = ['oran', 'tutar', 'tarih', 'metin', 'katsayi'] as const;
export type LegalValueType = (typeof PARAMETER_VALUE_TYPES)[number];

/** "pasif": withdrawn. */
export const PARAMETER_STATUSES = ['dogrulanmali', 'onayli', 'pasif'] as const;
export type LegalParameterStatus = (typeof PARAMETER_STATUSES)[number];

/** Where a version came from; "duzenlenmis" is one that a user changed. */
export const PARAMETER_SOURCE_KINDS = ['yerlesik', 'paket', 'kullanici', 'duzenlenmis'] as const;
export type ParameterSourceKind = (typeof PARAMETER_SOURCE_KINDS)[number];

/** "kaynakli" has a primary source and applies without approval. */
export const PARAMETER_VERIFICATION_LEVELS = ['kaynakli', 'dogrulanmali', 'onayli'] as const;
export type ParameterVerification = (typeof PARAMETER_VERIFICATION_LEVELS)[number];

export const PARAMETER_DOCUMENT_TYPES = [
  'kanun',
  'khk',
  'cb_karari',
  'yonetmelik',
  'teblig',
  'sirkuler',
  'kurum_karari',
  'cagri_rehberi',
  'diger',
] as const;
export type LegalDocumentType = (typeof PARAMETER_DOCUMENT_TYPES)[number];

// Of the support programme, and of its call, from which the value comes.
export const PROGRAM_STATUSES = ['yururlukte', 'yeni_basvuruya_kapali', 'kaldirilmis'] as const;
export type ParameterProgramStatus = (typeof PROGRAM_STATUSES)[number];

export const CALL_STATUSES = ['yaklasan', 'acik', 'kapanmis', 'sonucu_beklenen'] as const;
export type ParameterCallStatus = (typeof CALL_STATUSES)[number];

export const PARAMETER_VALUE_TYPE_LABELS: Readonly<Record<LegalValueType, string>> = {
  oran: 'Oran',
  tutar: 'Tutar',
  tarih: 'Tarih',
  metin: 'Metin',
  katsayi: 'Katsayı',
};

export const DOCUMENT_TYPE_LABELS: Readonly<Record<LegalDocumentType, string>> = {
  kanun: 'Kanun',
  khk: 'Kanun hükmünde kararname',
  cb_karari: 'Cumhurbaşkanı kararı',
  yonetmelik: 'Yönetmelik',
  teblig: 'Tebliğ',
  sirkuler: 'Sirküler',
  kurum_karari: 'Kurum kararı',
  cagri_rehberi: 'Çağrı rehberi',
  diger: 'Diğer',
};

export const PROGRAM_STATUS_LABELS: Readonly<Record<ParameterProgramStatus, string>> = {
  yururlukte: 'Yürürlükte',
  yeni_basvuruya_kapali: 'Yeni başvuruya kapalı',
  kaldirilmis: 'Kaldırılmış',
};

export const CALL_STATUS_LABELS: Readonly<Record<ParameterCallStatus, string>> = {
  yaklasan: 'Yaklaşan',
  acik: 'Açık',
  kapanmis: 'Kapanmış',
  sonucu_beklenen: 'Sonucu beklenen',
};
