import type { BookType } from '../../sirket/companies/book-types.ts';

/** What a line of a single-entry book records. */
export const BOOK_ENTRY_KINDS = ['gelir', 'gider', 'emtia_alis', 'emtia_satis', 'demirbas', 'kkeg'] as const;
export type BookEntryKind = (typeof BOOK_ENTRY_KINDS)[number];

export const BOOK_ENTRY_KIND_DEFS: Readonly<Record<BookEntryKind, { label: string }>> = {
  gelir: { label: 'Gelir' },
  gider: { label: 'Gider' },
  emtia_alis: { label: 'Emtia alışı' },
  emtia_satis: { label: 'Emtia satışı' },
  demirbas: { label: 'Demirbaş alımı' },
  kkeg: { label: 'Kanunen kabul edilmeyen gider' },
};

/** A self-employed person has no goods (GVK md. 65): what is entered as such is a fee or an expense. */
export function kindInBook(kind: BookEntryKind, bookType: BookType): BookEntryKind {
  if (bookType !== 'serbest_meslek') return kind;
  if (kind === 'emtia_satis') return 'gelir';
  return kind === 'emtia_alis' ? 'gider' : kind;
}

/** The sides of the VAT and withholding summaries. The VAT on a fixed asset is deducted at once (KDV Kanunu md. 29). */
export const SALES_KINDS: readonly BookEntryKind[] = ['emtia_satis', 'gelir'];
export const PURCHASE_KINDS: readonly BookEntryKind[] = ['emtia_alis', 'gider', 'demirbas'];
/** With what lowers no profit (GVK md. 41) and gives no VAT to deduct (KDVK md. 30/d). */
export const SPENDING_KINDS: readonly BookEntryKind[] = [...PURCHASE_KINDS, 'kkeg'];

export const BOOK_DOCUMENT_TYPES = [
  'fatura',
  'e_fatura',
  'e_arsiv',
  'e_smm',
  'smm',
  'gider_pusulasi',
  'mustahsil_makbuzu',
  'perakende_fis',
  'banka_dekontu',
  'diger',
] as const;
export type BookDocumentType = (typeof BOOK_DOCUMENT_TYPES)[number];

export const BOOK_DOCUMENT_TYPE_LABELS: Readonly<Record<BookDocumentType, string>> = {
  fatura: 'Fatura',
  e_fatura: 'e-Fatura',
  e_arsiv: 'e-Arşiv fatura',
  e_smm: 'e-Serbest meslek makbuzu',
  smm: 'Serbest meslek makbuzu',
  gider_pusulasi: 'Gider pusulası',
  mustahsil_makbuzu: 'Müstahsil makbuzu',
  perakende_fis: 'Perakende satış fişi',
  banka_dekontu: 'Banka dekontu',
  diger: 'Diğer belge',
};

/** Kinds of expenses that GVK articles 40 and 68 allow. */
export const EXPENSE_CATEGORIES = [
  'kira',
  'personel',
  'sgk',
  'enerji_iletisim',
  'tasit',
  'seyahat',
  'malzeme',
  'bakim_onarim',
  'danismanlik',
  'sigorta',
  'vergi_harc',
  'finansman',
  'amortisman',
  'diger',
] as const;
export type ExpenseCategory = (typeof EXPENSE_CATEGORIES)[number];

export const EXPENSE_CATEGORY_LABELS: Readonly<Record<ExpenseCategory, string>> = {
  kira: 'Kira',
  personel: 'Personel ücretleri',
  sgk: 'Sosyal güvenlik primleri',
  enerji_iletisim: 'Elektrik, su, ısınma ve iletişim',
  tasit: 'Taşıt ve akaryakıt',
  seyahat: 'Seyahat ve konaklama',
  malzeme: 'Büro ve sarf malzemesi',
  bakim_onarim: 'Bakım ve onarım',
  danismanlik: 'Müşavirlik ve danışmanlık',
  sigorta: 'Sigorta',
  vergi_harc: 'Vergi, resim ve harçlar',
  finansman: 'Faiz ve banka giderleri',
  amortisman: 'Amortisman',
  diger: 'Diğer giderler',
};

/** An imported file, typed in, or read from an accounting program. */
export const BOOK_ENTRY_SOURCES = ['dbs_excel', 'elle', 'program'] as const;
export type BookEntrySource = (typeof BOOK_ENTRY_SOURCES)[number];

export const BOOK_ENTRY_SOURCE_LABELS: Readonly<Record<BookEntrySource, string>> = {
  dbs_excel: 'Defter-Beyan dosyası',
  elle: 'Elle girildi',
  program: 'Muhasebe programı',
};

/** A stored code of an older program that this one doesn't know. */
export const expenseCategoryOf = (stored: string | null): ExpenseCategory | null =>
  stored === null ? null : (EXPENSE_CATEGORIES.find((category) => category === stored) ?? 'diger');
