/** Whether an investment's earnings are told apart from the others. */
export const INCOME_TRACKING_LABELS = {
  ayri: 'Kazanç ayrı izleniyor',
  oranlama: 'Ayrı izlenemiyor; sabit kıymet oranıyla bulunuyor',
} as const;
export type IncomeTracking = keyof typeof INCOME_TRACKING_LABELS;
export const INCOME_TRACKINGS = Object.keys(INCOME_TRACKING_LABELS) as IncomeTracking[];
