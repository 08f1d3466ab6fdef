/** Whether an investment's earnings are told apart from the others. */
export const INCOME_TRACKING_LABELS = {
  ayri: 'Kazanç ayrı izleniyor',
  oranlama: 'Ayrı izlenemiyor; sabit kıymet oranıyla bulunuyor',
} as const;
export type IncomeTracking = keyof typeof INCOME_TRACKING_LABELS;
export const INCOME_TRACKINGS = Object.keys(INCOME_TRACKING_LABELS) as IncomeTracking[];

/** Where the earnings can't be told apart, only the investment's share of them gets the reduced rate. */
export const apportionedNotes = (certificateNo: string, tracking: string | undefined): string[] =>
  tracking === ('oranlama' satisfies IncomeTracking)
    ? [
        `${certificateNo}: belgenin kazancı ayrı izlenemiyor; indirimli oran yalnız yatırım tutarının toplam sabit kıymetlere oranı kadar kazanca uygulanır (KVK md. 32/A-4). Yazılan yatırım kazancı bu oranla bulunmadıysa düzeltin.`,
      ]
    : [];
