/** What a formation process is about; each has a wizard of its own. */
export const KURULUS_KIND_LABELS = {
  sahis_isletmesi: 'Şahıs işletmesi kuruluşu',
  sermaye_sirketi: 'Limited / anonim şirket kuruluşu',
  sube: 'Şube açılışı',
  merkez_nakli: 'Merkez nakli',
  tur_degisikligi: 'Tür değişikliği',
  birlesme_bolunme: 'Birleşme / bölünme',
  sermaye_artirimi: 'Sermaye artırımı',
} as const;
export type KurulusKind = keyof typeof KURULUS_KIND_LABELS;
/**
 * Object.keys returns plain strings, hence the cast; the order is that of the labels above.
 */
export const KURULUS_KINDS = Object.keys(KURULUS_KIND_LABELS) as readonly KurulusKind[];

/** The last two end a process. */
export const KURULUS_PHASE_LABELS = {
  hazirlik: 'Hazırlık',
  tescil: 'Başvuru ve tescil',
  tescil_sonrasi: 'Tescil sonrası işlemler',
  tamamlandi: 'Tamamlandı',
  vazgecildi: 'Vazgeçildi',
} as const;
export type KurulusPhase = keyof typeof KURULUS_PHASE_LABELS;
export const KURULUS_PHASES = Object.keys(KURULUS_PHASE_LABELS) as readonly KurulusPhase[];

/**
 * Kept by hand: a phase added to the labels counts as ended until it is listed here too.
 */
export const KURULUS_RUNNING_PHASES = ['hazirlik', 'tescil', 'tescil_sonrasi'] as const;

/**
 * Uses some because includes on this tuple would accept only the three running phases as an
 * argument. 'tescil' gives true, 'vazgecildi' false.
 */
export const isRunningPhase = (phase: KurulusPhase): boolean =>
  KURULUS_RUNNING_PHASES.some((running) => running === phase);

/**
 * A new area needs at least one step template for each kind, or the tests fail.
 */
export const KURULUS_AREA_LABELS = {
  sicil: 'Ticaret sicili',
  vergi: 'Vergi dairesi',
  sgk: 'SGK',
  defter: 'Defterler',
  e_belge: 'e-Belge',
  tesvik: 'Teşvik ve destek',
} as const;
export type KurulusArea = keyof typeof KURULUS_AREA_LABELS;

/**
 * Planning assigns only 'bekliyor' and 'uygulanmaz'. 'tamam' alone doesn't close a step: without
 * evidence the evaluation still counts it as open.
 */
export const KURULUS_STEP_STATE_LABELS = {
  bekliyor: 'Bekliyor',
  suruyor: 'Sürüyor',
  tamam: 'Tamam',
  uygulanmaz: 'Uygulanmaz',
} as const;
export type KurulusStepState = keyof typeof KURULUS_STEP_STATE_LABELS;
export const KURULUS_STEP_STATES = Object.keys(KURULUS_STEP_STATE_LABELS) as readonly KurulusStepState[];

/** Whether an incentive goes on after the company has changed. */
export const KURULUS_DEVAM_ANSWER_LABELS = {
  bekliyor: 'Yanıtlanmadı',
  devam_belgeli: 'Devam eder (kurum yazısı / izni var)',
  yeni_basvuru: 'Bildirim, izin ya da yeni belge gerekir',
  sona_erer: 'Devam etmez',
  bilinmiyor: 'Bilmiyorum / belge bekleniyor',
} as const;
export type KurulusDevamAnswer = keyof typeof KURULUS_DEVAM_ANSWER_LABELS;
/**
 * Includes 'bekliyor', so a list of choices built from it also offers the unanswered state.
 */
export const KURULUS_DEVAM_ANSWERS = Object.keys(
  KURULUS_DEVAM_ANSWER_LABELS,
) as readonly KurulusDevamAnswer[];

/** The kinds after which incentives may not simply go on. */
export const KURULUS_DEVAM_KINDS: readonly KurulusKind[] = [
  'merkez_nakli',
  'tur_degisikligi',
  'birlesme_bolunme',
];

/**
 * Must stay true of the step texts: a template that stated a deadline or a fee would contradict
 * it.
 */
export const KURULUS_DISCLAIMER =
  'Kontrol listesi hazırlık içindir; Zevra hiçbir kuruma başvuru göndermez, süre ya da ücret bildirmez. Güncel koşulları ilgili kurumdan ve mali müşavirinizden doğrulayın.';

export const KURULUS_REPORT_CODE = 'tesvik.kurulus';
