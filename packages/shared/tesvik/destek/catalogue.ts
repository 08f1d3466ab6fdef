// What the entries of a support programme's catalogue may say.

/** The programme's own standing, whatever becomes of its calls and of old contracts. */
export const PROGRAM_STATUSES = ['yururlukte', 'yeni_basvuruya_kapali', 'kaldirildi'] as const;
export type ProgramStatus = (typeof PROGRAM_STATUSES)[number];
export const PROGRAM_STATUS_LABELS: Readonly<Record<ProgramStatus, string>> = {
  yururlukte: 'Yürürlükte',
  yeni_basvuruya_kapali: 'Yeni başvuruya kapalı',
  kaldirildi: 'Kaldırıldı',
};

export const CALL_STATUSES = ['yaklasan', 'acik', 'sonuc_bekleniyor', 'kapandi'] as const;
export type CallStatus = (typeof CALL_STATUSES)[number];
export const CALL_STATUS_LABELS: Readonly<Record<CallStatus, string>> = {
  yaklasan: 'Yaklaşıyor',
  acik: 'Açık',
  sonuc_bekleniyor: 'Başvurular kapandı, sonuç bekleniyor',
  kapandi: 'Kapandı',
};

/** Whether two programmes may support the same expense, share or period. */
export const COMPAT_RELATIONS = [
  'dogrulanmali',
  'birlikte_kullanilabilir',
  'farkli_gider_pay_donem',
  'birlikte_kullanilamaz',
] as const;
export type CompatRelation = (typeof COMPAT_RELATIONS)[number];
export const COMPAT_RELATION_LABELS: Readonly<Record<CompatRelation, string>> = {
  dogrulanmali: 'Kaynak doğrulaması gerekiyor',
  birlikte_kullanilabilir: 'Birlikte kullanılabilir',
  farkli_gider_pay_donem: 'Farklı gider, pay ya da dönem için birlikte kullanılabilir',
  birlikte_kullanilamaz: 'Birlikte kullanılamaz',
};

/** The stage at which a document is asked for. */
export const DOC_PHASES = ['basvuru', 'sozlesme', 'izleme', 'donem_raporu', 'odeme', 'kapanis'] as const;
export type DocPhase = (typeof DOC_PHASES)[number];
export const DOC_PHASE_LABELS: Readonly<Record<DocPhase, string>> = {
  basvuru: 'Başvuru',
  sozlesme: 'Sözleşme',
  izleme: 'İzleme',
  donem_raporu: 'Dönem raporu',
  odeme: 'Ödeme',
  kapanis: 'Kapanış',
};

export const DOC_REQUIREMENTS = ['zorunlu', 'kosullu', 'istege_bagli'] as const;
export type DocRequirement = (typeof DOC_REQUIREMENTS)[number];
export const DOC_REQUIREMENT_LABELS: Readonly<Record<DocRequirement, string>> = {
  zorunlu: 'Zorunlu',
  kosullu: 'Koşula bağlı',
  istege_bagli: 'İsteğe bağlı',
};

/** What an application criterion looks at. */
export const CRITERION_KINDS = ['isletme', 'proje', 'gider', 'basvuru'] as const;
export type CriterionKind = (typeof CRITERION_KINDS)[number];
export const CRITERION_KIND_LABELS: Readonly<Record<CriterionKind, string>> = {
  isletme: 'İşletme',
  proje: 'Proje',
  gider: 'Gider',
  basvuru: 'Başvuru',
};

/** What a term of a programme gives. */
export const SUPPORT_KINDS = [
  'geri_odemesiz',
  'geri_odemeli',
  'faiz_kar_payi',
  'performans',
  'sermaye_yatirimi',
] as const;
export type SupportKind = (typeof SUPPORT_KINDS)[number];
export const SUPPORT_KIND_LABELS: Readonly<Record<SupportKind, string>> = {
  geri_odemesiz: 'Geri ödemesiz destek',
  geri_odemeli: 'Geri ödemeli destek',
  faiz_kar_payi: 'Faiz / kâr payı desteği',
  performans: 'Performansa bağlı destek',
  sermaye_yatirimi: 'Sermaye yatırımı',
};

/** In the order in which they fall due. */
export const TKD_DEADLINE_KINDS = ['on_kayit', 'kurulus_on_onayi', 'basvuru', 'imzali_belge'] as const;
export type DeadlineKind = (typeof TKD_DEADLINE_KINDS)[number];
export const TKD_DEADLINE_LABELS: Readonly<Record<DeadlineKind, string>> = {
  on_kayit: 'Ön kayıt',
  kurulus_on_onayi: 'Kuruluş ön onayı',
  basvuru: 'Başvuru',
  imzali_belge: 'İmzalı belgelerin gönderilmesi',
};

/** The two codes in the order in which a rule stores them. */
export const sortedPair = (first: string, second: string): readonly [string, string] =>
  first <= second ? [first, second] : [second, first];

/** The codes of a stored list. */
export const splitCodes = (list: string | null): string[] =>
  (list ?? '')
    .split(/[,;]/)
    .map((code) => code.trim())
    .filter(Boolean);

/** A stored list after a programme got a new code; the same text when the old one isn't in it. */
export const renamedCodes = (list: string | null, from: string, to: string): string | null => {
  const codes = splitCodes(list);
  return codes.includes(from) ? codes.map((code) => (code === from ? to : code)).join(', ') : list;
};
