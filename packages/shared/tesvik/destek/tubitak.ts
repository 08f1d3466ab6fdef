// The stages of a TÜBİTAK file, from the application to its end.

export const TKD_STAGES = [
  'basvuru',
  'degerlendirme',
  'reddedildi',
  'sozlesme',
  'yurutme',
  'kapanis',
  'tamamlandi',
  'sonlandirildi',
] as const;
export type TkdStage = (typeof TKD_STAGES)[number];
export const TKD_STAGE_LABELS: Readonly<Record<TkdStage, string>> = {
  basvuru: 'Başvuru',
  degerlendirme: 'Değerlendirme',
  reddedildi: 'Reddedildi',
  sozlesme: 'Sözleşme',
  yurutme: 'Yürütme',
  kapanis: 'Kapanış',
  tamamlandi: 'Tamamlandı',
  sonlandirildi: 'Sözleşme sonlandırıldı',
};
/** There is, or was, a contract: claims and payments belong to it. */
export const TKD_CONTRACTED_STAGES: readonly TkdStage[] = [
  'sozlesme',
  'yurutme',
  'kapanis',
  'tamamlandi',
  'sonlandirildi',
];
