/**
 * Names the kinds and ranges of the maturity calendar with their labels; the types are drawn from
 * the lists, so a new entry without a label fails to compile.
 */
export const MATURITY_KINDS = [
  'taksit',
  'urun_vade',
  'cek_alinan',
  'cek_yazilan',
  'borc_senedi',
  'sigorta',
  'yenileme',
  'teminat',
] as const;
export type MaturityKind = (typeof MATURITY_KINDS)[number];

export const MATURITY_KIND_LABELS: Readonly<Record<MaturityKind, string>> = {
  taksit: 'Taksit',
  urun_vade: 'Ürün vadesi',
  cek_alinan: 'Alınan çek',
  cek_yazilan: 'Yazılan çek',
  borc_senedi: 'Borç senedi',
  sigorta: 'Sigorta bitişi',
  yenileme: 'Yenileme',
  teminat: 'Teminat vadesi',
};

export const MATURITY_RANGES = ['upcoming', '30', 'all'] as const;
export type MaturityRange = (typeof MATURITY_RANGES)[number];

export const MATURITY_RANGE_LABELS: Readonly<Record<MaturityRange, string>> = {
  upcoming: 'Bugün ve sonrası',
  '30': 'Önümüzdeki 30 gün',
  all: 'Vadesi geçenler dahil tümü',
};

/**
 * Takes anything, such as a query value: unknown input, and the number 30 instead of the text
 * '30', gives 'upcoming'.
 */
export const maturityRangeOf = (value: unknown): MaturityRange =>
  MATURITY_RANGES.find((range) => range === value) ?? 'upcoming';
