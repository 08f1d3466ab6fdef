/*
 * Holds the rules that a company's card must meet before it is saved: a free code, a book type
 * that suits the company type, and a reason for changing the book type once records exist. The
 * assertions return nothing when the rule is met and otherwise throw an error tied to the field at
 * fault.
 */
import { fieldError } from '#shared/errors/field-issues.ts';
import {
  BALANCE_SHEET_REQUIRED_MESSAGE,
  type BookType,
  mustKeepBalanceSheet,
} from '#shared/sirket/companies/book-types.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { countPeriodRecords, hasReadBook } from '../../db/stores/analiz/books.ts';
import { type CompanyRow, findCompanyByCode } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

/** An archived company keeps its code. */
export function assertCodeAvailable(ctx: Pick<HandlerContext, 'db'>, code: string, exceptId?: string): void {
  // A company being edited passes its own id as `exceptId`, or its own code would count as taken;
  // for a new one any holder is a conflict.
  const holder = findCompanyByCode(ctx.db, code);
  if (holder && holder.id !== exceptId)
    throw fieldError('code', 'Bu şirket kodu başka bir şirkette kullanılıyor.');
}

export function assertBookTypeAllowed(companyType: CompanyType, bookType: BookType): void {
  // 'bilanco' suits any company type, so only the other book types are checked.
  if (bookType !== 'bilanco' && mustKeepBalanceSheet(companyType))
    throw fieldError('bookType', BALANCE_SHEET_REQUIRED_MESSAGE);
}

const REASON_REQUIRED =
  'Bu şirkette dönem kayıtları (mizan, analiz veya defter kaydı) var; defter türünü değiştirmek için gerekçe yazın.';

/** What a company recorded was made for the book type that it had; a single-entry book that was read tells of no other. */
export const hasRecordsOfItsBooks = (
  { db }: Pick<HandlerContext, 'db'>,
  { id, bookType }: Pick<CompanyRow, 'id' | 'bookType'>,
): boolean => countPeriodRecords(db, id) > 0 || (bookType !== 'bilanco' && hasReadBook(db, id));

export function assertBookTypeReason(ctx: HandlerContext, company: CompanyRow, reason?: string | null): void {
  // An empty reason counts as none. With a reason given, the records aren't even counted;
  // `requiresReason` tells the caller that the same change can pass once one is written.
  if (!reason && hasRecordsOfItsBooks(ctx, company))
    throw fieldError('bookTypeReason', REASON_REQUIRED, { details: { requiresReason: true } });
}
