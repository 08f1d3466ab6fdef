/*
 * Lays a month's payments out by day, each day with its items and totals, and finds the busiest
 * day's count.
 */
import { addDays } from '../../dates/iso-date.ts';
import { monthEnd } from '../../dates/months.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { type DuePayment, inDueOrder } from '../daily/due-payments.ts';
import { type CashScope, inCashScope } from '../daily/scope.ts';
import { type DueTotals, dueTotals } from '../daily/totals.ts';

export interface DensityDay extends DueTotals {
  date: string;
  items: DuePayment[];
}

interface DensityInput extends CashScope {
  dueItems: readonly DuePayment[];
  month: string;
  rateTable: readonly RateTableRow[];
  asOf: string;
}

/** How a month's payments spread over its days; lira values are at today's rates. */
export function paymentDensity({ dueItems, month, rateTable, asOf, ...scope }: DensityInput): {
  month: string;
  days: DensityDay[];
  maxCount: number;
} {
  // Filtering comes first and makes a new array, so the sort leaves the caller's dueItems as they
  // were.
  const byDay = Map.groupBy(
    dueItems.filter((item) => item.payDay?.startsWith(month) && inCashScope(scope, item)).sort(inDueOrder),
    ({ payDay }) => payDay,
  );
  // The month's length is read from its last date: "2024-02-29" gives 29. Days without payments
  // stay in, with no items, so Math.max never gets an empty list.
  const days = Array.from({ length: Number(monthEnd(month).slice(8)) }, (_, index) => {
    const date = addDays(`${month}-01`, index);
    const items = byDay.get(date) ?? [];
    return { date, items, ...dueTotals(items, rateTable, asOf) };
  });
  return { month, days, maxCount: Math.max(...days.map(({ count }) => count)) };
}
