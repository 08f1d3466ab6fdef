export const SIRKETLER_ARASI_REPORT_CODE = 'analiz.sirketler-arasi';
export const YONETIM_BILANCOSU_REPORT_CODE = 'analiz.yonetim-bilancosu';
export const GELIR_PLANI_REPORT_CODE = 'analiz.gelir-gider-plani';

const USUAL_LENGTHS = [12, 9, 6, 3];

/** The usual lengths and those that the companies' periods have, the longest first. */
export const interimOptions = (lengths: readonly number[] = []) =>
  [...new Set([...USUAL_LENGTHS, ...lengths])]
    .sort((a, b) => b - a)
    .map((months) => ({
      value: String(months),
      label: months === 12 ? 'Yıllık (12 ay)' : `${months} aylık ara dönem`,
    }));

/** Companies share no period records: a year and a length name the period of a group. */
export const periodKeyOf = (year: number, months: number): string => `${year}/${months}`;
export const periodKeyLabel = (key: string): string =>
  key.replace(/\/12$/, '').replace(/\/(\d+)$/, ' ($1 aylık)');

export const RECORD_STATUS_LABELS = { aktif: 'Etkin', arsiv: 'Arşivde' } as const;
export const INTERCOMPANY_STATUS_LABELS = { aktif: 'Açık', kapali: 'Kapalı', arsiv: 'Arşivde' } as const;

export const COST_MODES = ['yuzde', 'tutar'] as const;
export const COST_MODE_LABELS = { yuzde: 'Cironun yüzdesi', tutar: 'Tutar' } as const;
