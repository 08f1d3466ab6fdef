import { addDays } from '#shared/dates/iso-date.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { bookTypeOn } from '#shared/sirket/companies/company-types.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { singleEntryTypes } from '../../db/stores/analiz/book-types.ts';
import { hadVatOnSales } from '../../db/stores/analiz/books.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';

/**
 * A company that began after a day brought no VAT along to it, nor did who left the simple method then: he had sold without
 * VAT. Null where there may have been some.
 */
export function nothingCarriedInto(
  db: Db,
  companyId: string,
  firstDay: string,
): { tutar: Decimal; kaynak: SourceRef; neden: string } | null {
  const { beganOn } = companyYears(db, companyId);
  const began = beganOn && beganOn >= firstDay ? beganOn : null;
  if (!began && !leftSimpleMethod(db, companyId, firstDay)) return null;
  const neden = began ? 'şirket daha sonra başladı' : 'önceki ay basit usuldeydi';
  const label = began
    ? `Şirket ${formatDateTR(began)} gününde başladı; önceki dönemden devreden KDV yok`
    : `${formatDateTR(firstDay)} gününe kadar basit usulde satışlar KDV’den müstesnaydı (KDVK md. 17/4-a); önceki dönemden devreden KDV yok`;
  return { tutar: ZERO, kaynak: src('kayit', companyId, label, { amount: ZERO, table: 'companies' }), neden };
}

/** On a day, and not having given up the exemption from VAT, as who did files returns and sells with VAT. */
function leftSimpleMethod(db: Db, companyId: string, day: string): boolean {
  const company = getCompany(db, companyId);
  if (!company) return false;
  const typeOn = singleEntryTypes(db, company);
  return (
    typeOn(addDays(day, -1)) === 'basit_usul' &&
    (typeOn(day) !== 'basit_usul' || bookTypeOn(company, day) === 'bilanco') &&
    !hadVatOnSales(db, companyId, day) &&
    !listDeclarations(db, { companyId, kinds: ['kdv1'], statuses: ['verildi'] }).some(
      ({ periodLabel }) => periodLabel < day,
    )
  );
}
