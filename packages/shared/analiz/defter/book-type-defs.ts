/*
 * Gives for each way of keeping books the Turkish texts that describe it and, where a summary
 * replaces the financial statements, the route and title of that summary. The label and the
 * sentence come from the companies' module; the rest is written here.
 */
import { BOOK_TYPE_LABELS, type BookType, bookTypeSentence } from '../../sirket/companies/book-types.ts';

export interface BookTypeDef {
  label: string;
  shortLabel: string;
  /** How the taxpayer keeps its books. */
  sentence: string;
  /** What stands in the place of financial statements. */
  statement: string;
  /** How the profit comes about. */
  profit: string;
  basis: string;
  /**
   * Route and title come as a pair from one of the constants below; “bilanco” has neither, so
   * readers must allow for undefined.
   */
  summaryRoute?: string;
  summaryTitle?: string;
}

/**
 * Shared by “isletme” and “basit_usul”: a change here moves both.
 */
export const ISLETME_OZETI = { summaryRoute: '/analiz/isletme-ozeti', summaryTitle: 'İşletme Hesabı Özeti' };
export const SERBEST_MESLEK_OZETI = {
  summaryRoute: '/analiz/serbest-meslek-ozeti',
  summaryTitle: 'Serbest Meslek Kazanç Özeti',
};

/**
 * Taken from one source so that a book type is called the same here as among the companies.
 */
const namesOf = (bookType: BookType) => ({
  label: BOOK_TYPE_LABELS[bookType],
  sentence: bookTypeSentence(bookType),
});

/**
 * The Record type demands an entry for each BookType, so a new one fails type checking until it is
 * described here.
 */
export const BOOK_TYPE_DEFS: Readonly<Record<BookType, BookTypeDef>> = {
  bilanco: {
    ...namesOf('bilanco'),
    shortLabel: 'Bilanço',
    statement: 'Mali durumu bilanço ve gelir tablosu gösterir.',
    profit: 'Kâr, dönem sonu ile dönem başı öz sermayesinin farkıdır.',
    basis: 'VUK md. 177 ve 182, GVK md. 38',
  },
  isletme: {
    ...namesOf('isletme'),
    ...ISLETME_OZETI,
    shortLabel: 'İşletme',
    statement: 'Bilanço ve gelir tablosunun yerini işletme hesabı özeti tutar.',
    profit: 'Kâr, gelir ile gider tarafının farkıdır; emtia mevcudu iki tarafa da katılır.',
    basis: 'VUK md. 193–196, GVK md. 39',
  },
  serbest_meslek: {
    ...namesOf('serbest_meslek'),
    ...SERBEST_MESLEK_OZETI,
    shortLabel: 'Serbest meslek',
    statement: 'Bilanço ve gelir tablosunun yerini serbest meslek kazanç özeti tutar.',
    profit: 'Kazanç, tahsil edilen hasılattan giderler düşülerek bulunur.',
    basis: 'VUK md. 210, GVK md. 67–68',
  },
  basit_usul: {
    ...namesOf('basit_usul'),
    ...ISLETME_OZETI,
    shortLabel: 'Basit usul',
    statement: 'Bilanço ve gelir tablosunun yerini işletme hesabı özeti tutar.',
    profit: 'Kazanç, hasılat ile giderlerin ve satılan emtia alış bedelinin farkıdır.',
    basis: 'GVK md. 46',
  },
};
