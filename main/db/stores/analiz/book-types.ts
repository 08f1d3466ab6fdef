// How a period's books were kept. A company may change its kind of books (VUK md. 179, 180); the years before stay
// what they were.
import { and, eq } from 'drizzle-orm';
import { BOOK_TYPE_CODES, type BookType, isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import { bookTypeOn } from '#shared/sirket/companies/company-types.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../connection.ts';
import { bookEntries, bookSummaries, fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { ofPeriod, onlyActive, same } from '../conditions.ts';
import { listRecordHistory } from '../history.ts';
import { type CompanyRow, getCompany } from '../sirket/companies.ts';
import { isUsableMizan } from './trial-balances.ts';

const bookTypeIn = (stored: unknown): BookType | null =>
  BOOK_TYPE_CODES.find((code) => code === stored) ?? null;

/**
 * Which of the single-entry books was kept on a day. A change holds from the fiscal year in which it was made, or from the
 * day that its user named.
 */
export function singleEntryTypes(
  db: Db,
  { id, companyType, ...card }: CompanyRow,
): (day: string) => BookType {
  const versions = listRecordHistory(db, 'companies', id).map(({ payloadJson }) => parseJson(payloadJson));
  const cards = [card, ...versions].flatMap((version) => {
    if (!version || typeof version !== 'object' || !('bookType' in version)) return [];
    const type = bookTypeIn(version.bookType);
    const since = 'bookTypeSince' in version ? version.bookTypeSince : null;
    return type && !isBalanceSheetBook(type) ? { type, since: typeof since === 'string' ? since : '' } : [];
  });
  const usual = companyType === 'SERBEST_MESLEK' ? 'serbest_meslek' : 'isletme';
  return (day) => (cards.find(({ since }) => since <= day) ?? cards.at(-1))?.type ?? usual;
}

/** What the records themselves tell; nothing where there are both kinds or neither. */
export function recordedBooks(hasBook: boolean, hasTrialBalance: boolean): 'tek-tarafli' | 'bilanco' | null {
  if (hasBook === hasTrialBalance) return null;
  return hasBook ? 'tek-tarafli' : 'bilanco';
}

/** By period, where its records tell, or the card that the company had before a change; elsewhere its present card decides. */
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
  const typeOn = books.size ? singleEntryTypes(db, company) : null;
  for (const id of new Set([...books, ...balances])) {
    const recorded = recordedBooks(books.has(id), balances.has(id));
    if (recorded === 'bilanco') types.set(id, recorded);
    else if (recorded && typeOn) types.set(id, typeOn(lastDayOf(db, id)));
  }
  for (const { id, endDate } of company.bookTypeSince ? periodsOf(db, companyId, periodId) : []) {
    const held = endDate < (company.bookTypeSince ?? '') && bookTypeIn(bookTypeOn(company, endDate));
    if (held && !types.has(id)) types.set(id, held);
  }
  return types;
}

const periodsOf = (db: Db, companyId: string, periodId?: string) =>
  db
    .select({ id: fiscalPeriods.id, endDate: fiscalPeriods.endDate })
    .from(fiscalPeriods)
    .where(and(eq(fiscalPeriods.companyId, companyId), same(fiscalPeriods.id, periodId)))
    .all();

const lastDayOf = (db: Db, periodId: string): string =>
  db.select({ day: fiscalPeriods.endDate }).from(fiscalPeriods).where(eq(fiscalPeriods.id, periodId)).get()
    ?.day ?? '9999-12-31';

/** Without a period, as the company's card has it now. */
export function bookTypeOfPeriod(db: Db, companyId: string, periodId?: string | null): BookType {
  const recorded = periodId && recordedBookTypes(db, companyId, periodId).get(periodId);
  if (recorded) return recorded;
  const company = getCompany(db, companyId);
  const type = bookTypeIn(company?.bookType) ?? 'bilanco';
  return company && periodId && !isBalanceSheetBook(type)
    ? singleEntryTypes(db, company)(lastDayOf(db, periodId))
    : type;
}
