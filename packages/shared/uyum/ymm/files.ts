// The words of sworn advisers' files.
import { destekRaporCode } from '../../tesvik/destek/raporlar.ts';

export const YMM_PATH = '/tesvik/ymm-dosyasi';
/** The report and evaluation of the screen. */
export const YMM_NOTE_KODU = destekRaporCode('denetim-ymm');

/**
 * Stored words are kept apart from their labels, so a label can be reworded without touching the
 * values.
 */
export const YMM_FILE_PHASES = ['hazirlik', 'inceleme', 'kapandi'] as const;
export type YmmFilePhase = (typeof YMM_FILE_PHASES)[number];
export const YMM_FILE_PHASE_LABELS: Readonly<Record<YmmFilePhase, string>> = {
  hazirlik: 'Hazırlık',
  inceleme: 'YMM incelemesinde',
  kapandi: 'Kapandı',
};

/**
 * Only `var` satisfies the paper check in `evaluateYmmKalem`, and then only together with a
 * reference. `bekliyor` and `istendi` differ for the user but lead to the same verdict.
 */
export const YMM_DOC_STATES = ['bekliyor', 'istendi', 'var'] as const;
export type YmmDocState = (typeof YMM_DOC_STATES)[number];
export const YMM_DOC_STATE_LABELS: Readonly<Record<YmmDocState, string>> = {
  bekliyor: 'Bekliyor',
  istendi: 'İstendi, gelmedi',
  var: 'Belge var',
};

export const YMM_TARGETS = ['dosya', 'kalem'] as const;
export type YmmTarget = (typeof YMM_TARGETS)[number];

/**
 * The limit it states matches the code: the evaluation compares amounts and papers, and certifies
 * nothing.
 */
export const YMM_UYARISI =
  'YMM dosyası bir hazırlık kaydıdır: beyannameye yazılan tutarları modüllerin kayıtlı sonuçlarıyla karşılaştırır. Tasdik raporu yerine geçmez; YMM kendi incelemesini yapar.';

/** Snapshots are found by it: it never changes. */
export const YMM_DOSYA_ANLIK_TABLOSU = 'ymm_dosyalari';
export const YMM_HESAP_SURUMU = 'ymm-dosya-1';
