import type { PeriodDays } from '#shared/sirket/periods/fiscal-year.ts';
import { isTwelveMonths } from '#shared/sirket/periods/year-days.ts';
import type { Db } from '../../db/connection.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';

/**
 * Why the days can't be a fiscal year of twelve months: a company has one at a time (VUK md. 174). `coming` holds the
 * periods that come into use with it.
 */
export function yearInTheWay(
  db: Db,
  companyId: string,
  days: PeriodDays & { id?: string },
  coming: readonly FiscalPeriodRow[] = [],
): string | null {
  const other =
    isTwelveMonths(days) &&
    [...listFiscalPeriods(db, companyId), ...coming.filter((period) => period.companyId === companyId)].find(
      (period) =>
        period.id !== days.id &&
        isTwelveMonths(period) &&
        period.startDate <= days.endDate &&
        days.startDate <= period.endDate,
    );
  return other
    ? `Bu günler ${other.label} dönemiyle çakışıyor; bir şirketin iki tam mali yılı üst üste binmez. Mali yılınız takvim yılı değilse önce o dönemin günlerini düzeltin ya da dönemi arşive alın.`
    : null;
}
