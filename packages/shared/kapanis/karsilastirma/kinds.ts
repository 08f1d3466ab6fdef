/** The five ways in which the books of a company and period are checked against each other. */
export const KARSILASTIRMA_TURLERI = [
  'mizan_yevmiye',
  'beyan_muavin',
  'ekstre_102',
  'efatura_muavin',
  'mali_tablo_mizan',
] as const;

export type KarsilastirmaTuru = (typeof KARSILASTIRMA_TURLERI)[number];
