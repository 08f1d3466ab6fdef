// What a payment of withheld taxes is explained by: the law's amounts for each month, and what the book has of it beside its lists.
import type { DutiesByMonth } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Db } from '../../../db/connection.ts';
import { typedWithTax } from '../../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import { dutiesAround } from '../duties.ts';

export function returnsTold(db: Db, period: FiscalPeriodRow): DutiesByMonth {
  const duties = dutiesAround(db, period);
  const [first = monthOf(period.startDate)] = Object.keys(duties).toSorted();
  const typed = Map.groupBy(typedWithTax(db, period.companyId, `${first}-01`), ({ entryDate }) =>
    monthOf(entryDate),
  );
  return Object.fromEntries(
    Object.entries(duties).map(([month, rules]) => [month, { ...rules, typed: typed.get(month) ?? [] }]),
  );
}
