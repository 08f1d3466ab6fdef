import type { MonthOfBooks } from '../../../belge/taninma/outcome.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { fromMinor, sumMinor } from '../../../money/minor.ts';

export interface UncostedSales {
  /** The last month whose cost of sales is booked. */
  costedUntil: string;
  sales: Decimal;
}

export type MonthOfCost = Pick<MonthOfBooks, 'month' | 'sales' | 'costOfSales'>;

/** Offices take goods out of stock once a month or a quarter, as a rule just before its return: until then sales are all profit. */
export function uncostedSales(months: readonly MonthOfCost[]): UncostedSales | null {
  const costedUntil = months.findLast(({ costOfSales = 0 }) => costOfSales !== 0)?.month;
  if (!costedUntil) return null;
  const sales = sumMinor(months.flatMap(({ month, sales = 0 }) => (month > costedUntil ? [sales] : [])));
  return sales > 0 ? { costedUntil, sales: fromMinor(sales) } : null;
}
