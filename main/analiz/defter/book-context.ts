/*
 * Gathers the company and period that a write to a single-entry book works on, and refuses the
 * write where the period's books are kept on the balance sheet. Access is asserted before anything
 * of the company is read, and the book type is judged last, as it depends on both the company and
 * the period.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { toCompany } from '../../sirket/companies/company.ts';
import { periodInUse } from '../context/records.ts';

export interface BookContext {
  /** With the kind of books that the period was kept in. */
  company: ReturnType<typeof toCompany>;
  period: FiscalPeriodRow;
}

const BALANCE_SHEET_COMPANY =
  'Bu şirket bilanço esasına göre defter tutar; gelir ve gider kaydı yerine mizan yükleyin. Defter türünü Veri > Şirketler ekranından değiştirebilirsiniz.';

/**
 * Whatever is not 'bilanco' passes, so a book type added later is let in without a change here.
 */
export const keepsSingleEntryBook = (bookType: BookType): boolean => bookType !== 'bilanco';

/** The company and period of a write to a single-entry book. */
export function requireBookContext(
  { db, assertCompanyAccess }: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  companyId: string,
  periodId: string,
): BookContext {
  assertCompanyAccess(companyId);
  const stored = requireActiveCompany({ db }, companyId);
  const period = periodInUse(db, periodId, companyId);
  // The keys after the spread replace those of the company's card: the type is the one on the
  // period's last day, and the books are those of this period.
  const company = {
    ...toCompany(stored),
    companyType: taxedTypeOn(stored, period.endDate),
    bookType: bookTypeOfPeriod(db, companyId, periodId),
  };
  if (!keepsSingleEntryBook(company.bookType)) throw new ZvError('DOGRULAMA', BALANCE_SHEET_COMPANY);
  return { company, period };
}
