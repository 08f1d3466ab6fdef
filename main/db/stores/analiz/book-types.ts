// How a period's books were kept. A company may change its kind of books (VUK md. 179, 180); the years before stay
// what they were.
import { and } from 'drizzle-orm';
import { BOOK_TYPE_CODES, type BookType, isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../connection.ts';
import { bookEntries, bookSummaries, trialBalances } from '../../schema/index.ts';
import { ofPeriod, onlyActive } from '../conditions.ts';
import { listRecordHistory } from '../history.ts';
import { type CompanyRow, getCompany } from '../sirket/companies.ts';
import { isUsableMizan } from './trial-balances.ts';

const bookTypeIn = (stored: unknown): BookType | null =>
  BOOK_TYPE_CODES.find((code) => code === stored) ?? null;

/** Of the card now, or of the last time that it named a single-entry book. */
function singleEntryTypeOf(db: Db, { id, companyType, bookType }: CompanyRow): BookType {
  const versions = listRecordHistory(db, 'companies', id).map(({ payloadJson }) => parseJson(payloadJson));
  const types = [{ bookType }, ...versions].flatMap((card) =>
    card && typeof card === 'object' && 'bookType' in card ? (bookTypeIn(card.bookType) ?? []) : [],
  );
  const last = types.find((type) => !isBalanceSheetBook(type));
  return last ?? (companyType === 'SERBEST_MESLEK' ? 'serbest_meslek' : 'isletme');
}

/** What the records themselves tell; nothing where there are both kinds or neither. */
export function recordedBooks(hasBook: boolean, hasTrialBalance: boolean): 'tek-tarafli' | 'bilanco' | null {
  if (hasBook === hasTrialBalance) return null;
  return hasBook ? 'tek-tarafli' : 'bilanco';
}

/** By period, where its records tell; elsewhere the company's card decides. */
export function recordedBookTypes(db: Db, companyId: string, periodId?: string): Map<string, BookType> {
  const company = getCompany(db, companyId);
  if (!company) return new Map();
  const periodsIn = (table: typeof bookEntries | typeof bookSummaries) =>
    db
      .selectDistinct({ periodId: table.periodId })
      .from(table)
      .where(and(ofPeriod(table, companyId, periodId), onlyActive(table.status)))
      .all();
  const books = new Set([bookEntries, bookSummaries].flatMap(periodsIn).map((row) => row.periodId));
  const balances = new Set(
    db
      .selectDistinct({ periodId: trialBalances.periodId })
      .from(trialBalances)
      .where(and(ofPeriod(trialBalances, companyId, periodId), isUsableMizan))
      .all()
      .map((row) => row.periodId),
  );
  const types = new Map<string, BookType>();
  for (const id of new Set([...books, ...balances])) {
    const recorded = recordedBooks(books.has(id), balances.has(id));
    if (recorded) types.set(id, recorded === 'bilanco' ? recorded : singleEntryTypeOf(db, company));
  }
  return types;
}

/** Without a period, as the company's card has it now. */
export const bookTypeOfPeriod = (db: Db, companyId: string, periodId?: string | null): BookType =>
  (periodId && recordedBookTypes(db, companyId, periodId).get(periodId)) ||
  (bookTypeIn(getCompany(db, companyId)?.bookType) ?? 'bilanco');
