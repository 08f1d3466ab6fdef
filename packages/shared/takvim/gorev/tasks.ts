/**
 * Holds the fixed vocabulary of tasks: their states, their priorities and the screens they come
 * from, with a label and a default number of days for each screen. The types are derived from the
 * lists, and both tables are records over the screen type, so a screen added to the list doesn't
 * compile until it has a label and a number of days.
 */
export const TASK_STATUSES = ['acik', 'tamamlandi', 'iptal'] as const;
export type TaskStatus = (typeof TASK_STATUSES)[number];

export const TASK_PRIORITIES = ['dusuk', 'normal', 'yuksek'] as const;
export type TaskPriority = (typeof TASK_PRIORITIES)[number];

/** The screens that turn their steps into tasks. */
export const GOREV_KAYNAKLARI = [
  'risk-masasi',
  'vergi-riski',
  'hesap-risk',
  'sgk-tesvik',
  'ofis-is',
  'cari-mutabakat',
  'doviz-donusum',
] as const;
export type TaskSourceScreen = (typeof GOREV_KAYNAKLARI)[number];

export const GOREV_KAYNAK_ETIKETLERI: Readonly<Record<TaskSourceScreen, string>> = {
  'risk-masasi': 'Risk Masası',
  'vergi-riski': 'Vergi inceleme riski',
  'hesap-risk': 'Hesap risk taraması',
  'sgk-tesvik': 'SGK teşvikleri',
  'ofis-is': 'Ofis işleri',
  'cari-mutabakat': 'Cari mutabakat',
  'doviz-donusum': 'Döviz dönüşüm desteği',
};

/** In how many days a task falls due whose step names no day. */
export const GOREV_VARSAYILAN_UFUK_GUN: Readonly<Record<TaskSourceScreen, number>> = {
  'risk-masasi': 15,
  'vergi-riski': 30,
  'hesap-risk': 30,
  'sgk-tesvik': 15,
  'ofis-is': 7,
  'cari-mutabakat': 15,
  'doviz-donusum': 7,
};
