/*
 * Totals the amounts of cashflow items, whatever their status; none give 0.
 */
import type { CashflowItemRow } from '../../nakit/cashflow-items.ts';

export const sumOf = (items: readonly CashflowItemRow[]): number =>
  items.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
