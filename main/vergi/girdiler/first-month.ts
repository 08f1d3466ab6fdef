import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';

/** A company that began after a day brought no VAT along to it; null where it may have. */
export function nothingCarriedInto(
  db: Db,
  companyId: string,
  firstDay: string,
): { tutar: Decimal; kaynak: SourceRef } | null {
  const { beganOn } = companyYears(db, companyId);
  if (!beganOn || beganOn < firstDay) return null;
  const label = `Şirket ${formatDateTR(beganOn)} gününde başladı; önceki dönemden devreden KDV yok`;
  return { tutar: ZERO, kaynak: src('kayit', companyId, label, { amount: ZERO, table: 'companies' }) };
}
