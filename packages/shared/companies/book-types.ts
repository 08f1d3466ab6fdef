/** The kind of books that a company keeps. */
export const BOOK_TYPE_CODES = ['bilanco', 'isletme', 'serbest_meslek', 'basit_usul'] as const;
export type BookType = (typeof BOOK_TYPE_CODES)[number];

export const BOOK_TYPE_LABELS: Readonly<Record<BookType, string>> = {
  bilanco: 'Bilanço esası',
  isletme: 'İşletme hesabı esası',
  serbest_meslek: 'Serbest meslek kazanç defteri',
  basit_usul: 'Basit usul',
};
