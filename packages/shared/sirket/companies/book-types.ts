import { defined } from '../../money/defined.ts';
import type { CompanyType } from './company-types.ts';

/** The kind of books that a company keeps. */
export const BOOK_TYPE_CODES = ['bilanco', 'isletme', 'serbest_meslek', 'basit_usul'] as const;
export type BookType = (typeof BOOK_TYPE_CODES)[number];

export const BOOK_TYPE_LABELS: Readonly<Record<BookType, string>> = {
  bilanco: 'Bilanço esası',
  isletme: 'İşletme hesabı',
  serbest_meslek: 'Serbest meslek',
  basit_usul: 'Basit usul',
};

/** Commercial companies (TTK md. 124) are first-class merchants whatever their turnover (VUK md. 177/4). */
export const BALANCE_SHEET_ONLY_COMPANY_TYPES: readonly CompanyType[] = [
  'AS',
  'LTD',
  'KOOP',
  'KOLLEKTIF',
  'KOMANDIT',
];

export const BALANCE_SHEET_REQUIRED_MESSAGE =
  'Ticaret şirketleri bilanço esasına göre defter tutar (VUK md. 177); defter türünü "Bilanço esası" seçin.';

export const mustKeepBalanceSheet = (companyType: CompanyType): boolean =>
  BALANCE_SHEET_ONLY_COMPANY_TYPES.includes(companyType);

export const SUGGESTED_BOOK_TYPE_FOR_PERSON = defined<BookType>(
  'isletme',
  'şahıs işletmesi ve diğer türlerde defter türü zorunlu seçimdir; VUK md. 177 hadlerini aşmayan gerçek kişi tacirler için öneri işletme hesabı esasıdır.',
  '2026-10-18',
);

/** The book type that is usual for a kind of company; none where only its tax record can tell. */
export function suggestedBookTypeFor(companyType: CompanyType): BookType | null {
  if (mustKeepBalanceSheet(companyType)) return 'bilanco';
  if (companyType === 'SERBEST_MESLEK') return 'serbest_meslek';
  return companyType === 'DIGER' ? null : SUGGESTED_BOOK_TYPE_FOR_PERSON.value;
}

/** What a form starts with: nothing where the user has to choose. */
export const initialBookType = (companyType: CompanyType): BookType | '' =>
  mustKeepBalanceSheet(companyType) ? 'bilanco' : '';

export const isBalanceSheetBook = (bookType: BookType): boolean => bookType === 'bilanco';

const BOOK_TYPE_SENTENCES: Readonly<Record<BookType, string>> = {
  bilanco: 'Bu mükellef bilanço esasına göre defter tutar.',
  isletme: 'Bu mükellef işletme hesabı esasına göre defter tutar.',
  serbest_meslek: 'Bu mükellef serbest meslek kazanç defteri tutar.',
  basit_usul: 'Bu mükellef basit usulde vergilendirilir.',
};

/** Says of a taxpayer how it keeps its books. */
export const bookTypeSentence = (bookType: BookType): string => BOOK_TYPE_SENTENCES[bookType];
