/**
 * Fixes the values that a declaration's source and status can have: each tuple serves at run time
 * and yields the union type, and the labels are keyed by that type, so a value added without its
 * label doesn't compile.
 */
export const DECLARATION_SOURCES = ['pdf', 'xml', 'elle', 'hesaplayici', 'aktarim', 'turetilmis'] as const;
export type DeclarationSource = (typeof DECLARATION_SOURCES)[number];

export const DECLARATION_SOURCE_LABELS: Readonly<Record<DeclarationSource, string>> = {
  pdf: 'PDF’ten okundu',
  xml: 'XML’den okundu',
  elle: 'Elle girildi',
  hesaplayici: 'Kayıtlı hesaptan',
  aktarim: 'Aktarıldı',
  turetilmis: 'Defterlerden tahmin',
};

/** "turetilmis" is an estimate from the books; "yerini_aldi" one that gave way to a real declaration. */
export const DECLARATION_STATUSES = [
  'taslak',
  'verildi',
  'duzeltme',
  'arsiv',
  'turetilmis',
  'yerini_aldi',
] as const;
export type DeclarationStatus = (typeof DECLARATION_STATUSES)[number];

/**
 * "turetilmis" is a source as well, with a label of its own there.
 */
export const DECLARATION_STATUS_LABELS: Readonly<Record<DeclarationStatus, string>> = {
  taslak: 'Taslak',
  verildi: 'Verildi',
  duzeltme: 'Düzeltildi',
  arsiv: 'Arşivde',
  turetilmis: 'Tahmini',
  yerini_aldi: 'Yerini gerçeği aldı',
};
