import { fieldError } from '#shared/errors/field-issues.ts';
import {
  BALANCE_SHEET_REQUIRED_MESSAGE,
  type BookType,
  mustKeepBalanceSheet,
} from '#shared/sirket/companies/book-types.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { countPeriodRecords } from '../../db/stores/analiz/books.ts';
import { findCompanyByCode } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

/** An archived company keeps its code. */
export function assertCodeAvailable(ctx: Pick<HandlerContext, 'db'>, code: string, exceptId?: string): void {
  const holder = findCompanyByCode(ctx.db, code);
  if (holder && holder.id !== exceptId)
    throw fieldError('code', 'Bu şirket kodu başka bir şirkette kullanılıyor.');
}

export function assertBookTypeAllowed(companyType: CompanyType, bookType: BookType): void {
  if (bookType !== 'bilanco' && mustKeepBalanceSheet(companyType))
    throw fieldError('bookType', BALANCE_SHEET_REQUIRED_MESSAGE);
}

const REASON_REQUIRED =
  'Bu şirkette dönem kayıtları (mizan, analiz veya defter kaydı) var; defter türünü değiştirmek için gerekçe yazın.';

/** What a company recorded was made for the book type that it had. */
export function assertBookTypeReason(ctx: HandlerContext, companyId: string, reason?: string | null): void {
  if (!reason && countPeriodRecords(ctx.db, companyId))
    throw fieldError('bookTypeReason', REASON_REQUIRED, { details: { requiresReason: true } });
}
