// What the entries of a support programme's catalogue may say.

/** The stage at which a document is asked for. */
export const DOC_PHASES = ['basvuru', 'sozlesme', 'izleme', 'odeme', 'kapanis'] as const;

export const DOC_REQUIREMENTS = ['zorunlu', 'kosullu', 'istege_bagli'] as const;

/** What an application criterion looks at. */
export const CRITERION_KINDS = ['isletme', 'proje', 'gider', 'basvuru'] as const;

/** In the order in which they fall due. */
export const TKD_DEADLINE_KINDS = ['on_kayit', 'kurulus_on_onayi', 'basvuru', 'imzali_belge'] as const;
