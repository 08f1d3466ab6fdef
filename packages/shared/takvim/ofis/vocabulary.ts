/**
 * Fixes the codes in which the office's records and alerts are written, and their Turkish wording.
 * A list of codes is a constant array from which its type is derived, and a label table is keyed
 * by such a type, so a code added to a labelled list won't compile until it has a label. The rules
 * for work items take their stages, approvals, phases and the shape of an issue from here.
 */
export const OFIS_REPORT_CODE = 'ofis.yonetici-ozeti';
export const OFIS_PATHS = {
  portfoy: '/ofis/portfoy',
  donemIsleri: '/ofis/donem-isleri',
  belgeIsteme: '/ofis/belge-isteme',
  sozlesmeAlacak: '/ofis/sozlesme-alacak',
} as const;

/** So many days before its due date a work item counts as approaching. */
export const OFIS_YAKLASAN_GUN = 7;

/** Unless dates are chosen, the office's lists reach so far ahead that next month's returns show. */
export const OFIS_LISTE_GUN = 45;

/**
 * The quoted "İstendi" is the label of the document state `istendi`. Nothing ties the two
 * together, so a new label there has to be written here as well.
 */
export const OFIS_SEND_NOTE =
  'Program bu metinleri kendiliğinden göndermez. İlettikten sonra satırları "İstendi" yapın; tarih ve kanal kayda geçer.';

/**
 * `kontrolde` and `tamamlandi` carry rules: `endOfWork` doesn't turn work in these stages away for
 * being due before the client came, and `assessWork` misses a reviewer in either.
 */
export const OFIS_WORK_STAGES = [
  'bekliyor',
  'belge_bekleniyor',
  'hazirlaniyor',
  'kontrolde',
  'tamamlandi',
] as const;
export type WorkStage = (typeof OFIS_WORK_STAGES)[number];
export const OFIS_WORK_STAGE_LABELS: Readonly<Record<WorkStage, string>> = {
  bekliyor: 'Bekliyor',
  belge_bekleniyor: 'Belge bekleniyor',
  hazirlaniyor: 'Hazırlanıyor',
  kontrolde: 'Kontrolde',
  tamamlandi: 'Tamamlandı',
};

/**
 * `bekliyor` is a work stage too, with another label. Here it means an open question to the
 * client, which, like `reddedildi`, keeps settled work from counting as over.
 */
export const OFIS_APPROVALS = ['gerekmiyor', 'bekliyor', 'onaylandi', 'reddedildi'] as const;
export type ClientApproval = (typeof OFIS_APPROVALS)[number];
export const OFIS_APPROVAL_LABELS: Readonly<Record<ClientApproval, string>> = {
  gerekmiyor: 'Onay gerekmiyor',
  bekliyor: 'Onay bekleniyor',
  onaylandi: 'Müşteri onayladı',
  reddedildi: 'Müşteri onaylamadı',
};

export const OFIS_FILING_STATES = ['hazirlandi', 'gonderildi', 'odendi'] as const;
export type FilingState = (typeof OFIS_FILING_STATES)[number];
export const OFIS_FILING_STATE_LABELS: Readonly<Record<FilingState, string>> = {
  hazirlandi: 'Hazırlandı',
  gonderildi: 'Gönderildi',
  odendi: 'Ödendi',
};

export const OFIS_DOC_STATES = ['taslak', 'istendi', 'alindi'] as const;
export type DocState = (typeof OFIS_DOC_STATES)[number];
export const OFIS_DOC_STATE_LABELS: Readonly<Record<DocState, string>> = {
  taslak: 'Taslak',
  istendi: 'İstendi',
  alindi: 'Alındı',
};

export const OFIS_DOC_CHANNELS = ['eposta', 'telefon', 'mesaj', 'elden', 'diger'] as const;
export type DocChannel = (typeof OFIS_DOC_CHANNELS)[number];
export const OFIS_DOC_CHANNEL_LABELS: Readonly<Record<DocChannel, string>> = {
  eposta: 'E-posta',
  telefon: 'Telefon',
  mesaj: 'Mesaj',
  elden: 'Elden',
  diger: 'Diğer',
};

export const OFIS_FEE_CYCLES = ['aylik', 'uc_aylik', 'yillik', 'tek_seferlik'] as const;
export type FeeCycle = (typeof OFIS_FEE_CYCLES)[number];
export const OFIS_FEE_CYCLE_LABELS: Readonly<Record<FeeCycle, string>> = {
  aylik: 'Aylık',
  uc_aylik: 'Üç aylık',
  yillik: 'Yıllık',
  tek_seferlik: 'Tek seferlik',
};

export const OFIS_STATUS_TARGETS = [
  'mukellef',
  'yukumluluk',
  'is',
  'beyan',
  'belge',
  'sozlesme',
  'ucret',
  'tahsilat',
] as const;
export type OfisTarget = (typeof OFIS_STATUS_TARGETS)[number];

export const OFIS_SEVERITIES = ['kritik', 'uyari', 'bilgi'] as const;
/**
 * `ofisDuePhase` picks one by the days left. With a window of 7, work due today or in 7 days is
 * `yaklasiyor`, in 8 days `ileride`, and a day late `gecikmis`.
 */
export const OFIS_PHASES = ['gecikmis', 'yaklasiyor', 'ileride'] as const;
export type OfisPhase = (typeof OFIS_PHASES)[number];
export const OFIS_PHASE_LABELS: Readonly<Record<OfisPhase, string>> = {
  gecikmis: 'Gecikmiş',
  yaklasiyor: 'Yaklaşıyor',
  ileride: 'İleride',
};

export interface OfisIssue {
  code: string;
  severity: (typeof OFIS_SEVERITIES)[number];
  message: string;
}

export const ofisIssue = (code: string, severity: OfisIssue['severity'], message: string): OfisIssue => ({
  code,
  severity,
  message,
});
