/**
 * Derives the type of a training level from one list, so that a level without a label fails to
 * compile.
 */
export const KOS_TRAINING_LEVELS = [
  'ilkogretim',
  'lise',
  'on_lisans',
  'lisans',
  'yuksek_lisans',
  'doktora',
] as const;
export type KosTrainingLevel = (typeof KOS_TRAINING_LEVELS)[number];
export const KOS_TRAINING_LABELS: Readonly<Record<KosTrainingLevel, string>> = {
  ilkogretim: 'İlköğretim',
  lise: 'Lise',
  on_lisans: 'Ön lisans',
  lisans: 'Lisans',
  yuksek_lisans: 'Yüksek lisans',
  doktora: 'Doktora',
};
