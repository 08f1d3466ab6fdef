// What the records of a TÜBİTAK file may say.

/** From the application to the end. */
export const TKD_STAGES = [
  'basvuru',
  'degerlendirme',
  'reddedildi',
  'sozlesme',
  'yurutme',
  'kapanis',
  'tamamlandi',
  'sonlandirildi',
] as const;
export type TkdStage = (typeof TKD_STAGES)[number];
export const TKD_STAGE_LABELS: Readonly<Record<TkdStage, string>> = {
  basvuru: 'Başvuru',
  degerlendirme: 'Değerlendirme',
  reddedildi: 'Reddedildi',
  sozlesme: 'Sözleşme',
  yurutme: 'Yürütme',
  kapanis: 'Kapanış',
  tamamlandi: 'Tamamlandı',
  sonlandirildi: 'Sözleşme sonlandırıldı',
};
/** There is, or was, a contract: claims and payments belong to it. */
export const TKD_CONTRACTED_STAGES: readonly TkdStage[] = [
  'sozlesme',
  'yurutme',
  'kapanis',
  'tamamlandi',
  'sonlandirildi',
];
/** The contract, or the application itself, came to nothing: no more money is to come. */
export const TKD_FAILED_STAGES: readonly TkdStage[] = ['reddedildi', 'sonlandirildi'];

/** Nothing more is set off against an advance. */
export const TKD_ENDED_STAGES: readonly TkdStage[] = ['tamamlandi', 'sonlandirildi'];

export const isContracted = ({ stage }: { stage: TkdStage }): boolean =>
  TKD_CONTRACTED_STAGES.includes(stage);

/** Some programmes count a project only for the company that supplies its result. */
export const TKD_APPLICANT_ROLES = ['basvuran', 'ortak', 'musteri', 'tedarikci'] as const;
export type TkdApplicantRole = (typeof TKD_APPLICANT_ROLES)[number];
export const TKD_APPLICANT_ROLE_LABELS: Readonly<Record<TkdApplicantRole, string>> = {
  basvuran: 'Başvuran',
  ortak: 'Proje ortağı',
  musteri: 'Müşteri kuruluş',
  tedarikci: 'Tedarikçi / sağlayıcı kuruluş',
};

export const TKD_CLAIM_STATUSES = [
  'hazirlaniyor',
  'gonderildi',
  'inceleniyor',
  'karar_verildi',
  'odendi',
  'kapandi',
] as const;
export type TkdClaimStatus = (typeof TKD_CLAIM_STATUSES)[number];
export const TKD_CLAIM_STATUS_LABELS: Readonly<Record<TkdClaimStatus, string>> = {
  hazirlaniyor: 'Hazırlanıyor',
  gonderildi: 'Kuruma gönderildi',
  inceleniyor: 'İnceleniyor',
  karar_verildi: 'Karar verildi',
  odendi: 'Ödendi',
  kapandi: 'Kapandı',
};
export const isOpenClaim = ({ claimStatus }: { claimStatus: TkdClaimStatus }): boolean =>
  claimStatus !== 'odendi' && claimStatus !== 'kapandi';

export const TKD_REPORT_STATUSES = [
  'taslak',
  'imza_bekliyor',
  'imzali',
  'gonderildi',
  'duzeltme_istendi',
  'kabul_edildi',
] as const;
export type TkdReportStatus = (typeof TKD_REPORT_STATUSES)[number];
export const TKD_REPORT_STATUS_LABELS: Readonly<Record<TkdReportStatus, string>> = {
  taslak: 'Taslak',
  imza_bekliyor: 'İmza bekliyor',
  imzali: 'İmzalandı',
  gonderildi: 'Kuruma gönderildi',
  duzeltme_istendi: 'Düzeltme istendi',
  kabul_edildi: 'Kabul edildi',
};
/** The institution has the report, and has not given it back. */
export const TKD_SUBMITTED_REPORT_STATUSES: readonly TkdReportStatus[] = ['gonderildi', 'kabul_edildi'];

/** The sworn adviser's report on the period's expenses. */
export const TKD_ADVISOR_REPORT_STATUSES = ['hazirlaniyor', 'imzalandi', 'gonderildi'] as const;
export type TkdAdvisorReportStatus = (typeof TKD_ADVISOR_REPORT_STATUSES)[number];
export const TKD_ADVISOR_REPORT_STATUS_LABELS: Readonly<Record<TkdAdvisorReportStatus, string>> = {
  hazirlaniyor: 'Hazırlanıyor',
  imzalandi: 'İmzalandı',
  gonderildi: 'Kuruma gönderildi',
};

export const TKD_REVIEW_OUTCOMES = ['kabul', 'kismi_kabul', 'ret', 'ek_belge'] as const;
export type TkdReviewOutcome = (typeof TKD_REVIEW_OUTCOMES)[number];
export const TKD_REVIEW_OUTCOME_LABELS: Readonly<Record<TkdReviewOutcome, string>> = {
  kabul: 'Kabul edildi',
  kismi_kabul: 'Kısmen kabul edildi',
  ret: 'Reddedildi',
  ek_belge: 'Ek belge istendi',
};

export const TKD_PAYMENT_DIRECTIONS = ['giris', 'cikis', 'nakitsiz'] as const;
export type TkdPaymentDirection = (typeof TKD_PAYMENT_DIRECTIONS)[number];
export const TKD_PAYMENT_DIRECTION_LABELS: Readonly<Record<TkdPaymentDirection, string>> = {
  giris: 'Para girişi',
  cikis: 'Para çıkışı',
  nakitsiz: 'Nakit hareketi yok',
};

export const TKD_PAYMENT_STATES = ['beklenen', 'gerceklesti', 'iptal'] as const;
export type TkdPaymentState = (typeof TKD_PAYMENT_STATES)[number];
export const TKD_PAYMENT_STATE_LABELS: Readonly<Record<TkdPaymentState, string>> = {
  beklenen: 'Bekleniyor',
  gerceklesti: 'Gerçekleşti',
  iptal: 'İptal edildi',
};

export interface TkdPaymentKind {
  label: string;
  /** Those that the kind allows; the first is taken when none is chosen. */
  directions: readonly [TkdPaymentDirection, ...TkdPaymentDirection[]];
}
/** A set-off and a letter of guarantee move no cash. */
export const TKD_PAYMENT_KIND_BY_CODE: Readonly<Partial<Record<string, TkdPaymentKind>>> = {
  avans: { label: 'Avans', directions: ['giris'] },
  donem_odemesi: { label: 'Dönem ödemesi', directions: ['giris'] },
  avans_mahsubu: { label: 'Avans mahsubu', directions: ['nakitsiz'] },
  borc_mahsubu: { label: 'Vergi / SGK borcuna mahsup', directions: ['nakitsiz'] },
  teminat_mektubu: { label: 'Teminat mektubu', directions: ['nakitsiz'] },
  iade: { label: "TÜBİTAK'a iade", directions: ['cikis', 'nakitsiz'] },
  diger: { label: 'Diğer', directions: ['giris', 'cikis', 'nakitsiz'] },
};
export const paymentKindOf = (code: string): TkdPaymentKind | undefined =>
  Object.hasOwn(TKD_PAYMENT_KIND_BY_CODE, code) ? TKD_PAYMENT_KIND_BY_CODE[code] : undefined;

/** The kinds of records of a file, as they are archived. */
export const TKD_TARGETS = ['dosya', 'butce', 'donem', 'talep', 'talep-satiri', 'odeme'] as const;
export type TkdTarget = (typeof TKD_TARGETS)[number];
