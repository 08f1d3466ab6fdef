/** The tax calculators. */
export const VERGI_ARACLARI = [
  'kurumlar',
  'gelir',
  'kdv',
  'damga',
  'mtv',
  'yenidenDegerleme',
  'finansman',
  'binekOto',
  'tesvik',
  'makbuz',
  'adat',
  'geciciVergi',
  'kdvIade',
  'amortisman',
  'reeskont',
  'transferFiyat',
  'indirimliKv',
] as const;
export type VergiAraci = (typeof VERGI_ARACLARI)[number];
