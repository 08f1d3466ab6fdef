/** What may happen to an incentive certificate. The program learns of it only from the user. */
export const LIFECYCLE_EVENT_LABELS = {
  basvuru: 'Başvuru yapıldı',
  belge_verildi: 'Teşvik belgesi verildi',
  revizyon: 'Belge revizyonu',
  makine_listesi_onayi: 'Makine-teçhizat listesi onayı',
  gerceklesme_bildirimi: 'Gerçekleşme bildirimi',
  tamamlama_vizesi: 'Tamamlama vizesi',
  devir: 'Belgenin devri',
  iptal_karari: 'İptal kararı',
  geri_alma: 'Desteklerin geri alınması',
  etuys_hazir: 'E-TUYS maddesi hazır',
} as const;
export type LifecycleEventKind = keyof typeof LIFECYCLE_EVENT_LABELS;
export const LIFECYCLE_EVENT_KINDS = Object.keys(LIFECYCLE_EVENT_LABELS) as LifecycleEventKind[];

/** They hold only with the number and the date of the ministry's approval. */
export const OFFICIAL_EVENT_KINDS: readonly LifecycleEventKind[] = LIFECYCLE_EVENT_KINDS.filter(
  (kind) => kind !== 'basvuru' && kind !== 'etuys_hazir',
);

/** A cancelled certificate still gets these. */
export const EVENTS_AFTER_CANCELLATION: readonly LifecycleEventKind[] = ['iptal_karari', 'geri_alma'];
