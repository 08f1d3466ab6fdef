import type { MonthOfBooks } from '../../../belge/taninma/outcome.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { fromMinor, sumMinor } from '../../../money/minor.ts';

export interface UncostedSales {
  /** The last month whose cost of sales is booked. */
  costedUntil: string;
  sales: Decimal;
}

/** Offices take goods out of stock once a month or a quarter, as a rule just before its return: until then sales are all profit. */
export function uncostedSales(
  months: readonly MonthOfBooks[] | undefined,
  firstMonth: string,
  lastMonth: string,
): UncostedSales | null {
  const own = (months ?? []).filter(({ month }) => month >= firstMonth && month <= lastMonth);
  const costedUntil = own.findLast(({ costOfSales = 0 }) => costOfSales !== 0)?.month;
  if (!costedUntil) return null;
  const sales = sumMinor(own.flatMap(({ month, sales = 0 }) => (month > costedUntil ? [sales] : [])));
  return sales > 0 ? { costedUntil, sales: fromMinor(sales) } : null;
}
