/**
 * Fixes the statuses, priorities, source screens and list filters of tasks, with their labels and
 * default terms. The union types are derived from the constant lists, and the tables are records
 * over those unions, so a value added to a list doesn't compile until its tables have an entry for
 * it. A screen that comes as a plain string is narrowed by isTaskSource before it can index them.
 */
export const TASK_STATUSES = ['acik', 'tamamlandi', 'iptal'] as const;
export type TaskStatus = (typeof TASK_STATUSES)[number];

export const TASK_PRIORITIES = ['dusuk', 'normal', 'yuksek'] as const;
export type TaskPriority = (typeof TASK_PRIORITIES)[number];

/** The screens that turn their steps into tasks. */
export const GOREV_KAYNAKLARI = [
  'genel-ozet',
  'risk-masasi',
  'vergi-riski',
  'hesap-risk',
  'sgk-tesvik',
  'ofis-is',
  'cari-mutabakat',
  'doviz-donusum',
  'yukumluluk',
  'mevzuat-etki',
  'mevzuat-kart',
] as const;
export type TaskSourceScreen = (typeof GOREV_KAYNAKLARI)[number];

export const GOREV_KAYNAK_ETIKETLERI: Readonly<Record<TaskSourceScreen, string>> = {
  'genel-ozet': 'Genel Özet',
  'risk-masasi': 'Risk Masası',
  'vergi-riski': 'Vergi inceleme riski',
  'hesap-risk': 'Hesap risk taraması',
  'sgk-tesvik': 'SGK teşvikleri',
  'ofis-is': 'Ofis işleri',
  'cari-mutabakat': 'Cari mutabakat',
  'doviz-donusum': 'Döviz dönüşüm desteği',
  yukumluluk: 'Yükümlülük Merkezi',
  'mevzuat-etki': 'Eşleme ve Etki',
  'mevzuat-kart': 'Gazete Analizi',
};

/** In how many days a task falls due whose step names no day. */
export const GOREV_VARSAYILAN_UFUK_GUN: Readonly<Record<TaskSourceScreen, number>> = {
  'genel-ozet': 30,
  'risk-masasi': 15,
  'vergi-riski': 30,
  'hesap-risk': 30,
  'sgk-tesvik': 15,
  'ofis-is': 7,
  'cari-mutabakat': 15,
  'doviz-donusum': 7,
  yukumluluk: 30,
  'mevzuat-etki': 7,
  'mevzuat-kart': 7,
};

/**
 * Looks at own keys only, so an inherited name such as "toString" is refused.
 */
export const isTaskSource = (screen: string): screen is TaskSourceScreen =>
  Object.hasOwn(GOREV_KAYNAK_ETIKETLERI, screen);

/** The id of the office's work for which a task was opened. */
export const workOfTask = ({
  sourceScreen,
  sourceKey,
}: {
  sourceScreen: string | null;
  /**
   * From the office screen "ofis:42" gives "42", and a key without the prefix comes back
   * unchanged. A null key, a bare "ofis:" or another screen gives null, never an empty id.
   */
  sourceKey: string | null;
}): string | null => (sourceScreen === 'ofis-is' && sourceKey?.replace(/^ofis:/, '')) || null;

export const TASK_STATUS_LABELS: Readonly<Record<TaskStatus, string>> = {
  acik: 'Açık',
  tamamlandi: 'Tamamlandı',
  iptal: 'İptal edildi',
};

export const TASK_PRIORITY_LABELS: Readonly<Record<TaskPriority, string>> = {
  dusuk: 'Düşük',
  normal: 'Normal',
  yuksek: 'Yüksek',
};

export const LONGEST_TASK_TITLE = 160;
export const LONGEST_TASK_NOTE = 1000;

/** Which entries the task list shows. */
export const TASK_LIST_STATES = ['acik', 'kapali', 'tumu'] as const;
export type TaskListState = (typeof TASK_LIST_STATES)[number];

/**
 * These are filters, not statuses: "kapali" and "tumu" are never a task's own status.
 */
export const TASK_LIST_STATE_LABELS: Readonly<Record<TaskListState, string>> = {
  acik: 'Açık',
  kapali: 'Sonuçlanmış',
  tumu: 'Tüm durumlar',
};
