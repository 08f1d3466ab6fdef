import type { AccountView } from '#shared/nakit/daily/balances.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { NakitData } from './cash-data.ts';

/** How much moved for each record that nobody has settled with its bank movements yet. */
export function matchedMinor(data: NakitData): ReadonlyMap<string, number> {
  const moved = new Map<string, number>();
  for (const { recordId, amountMinor, wasApplied } of data.unappliedMatches())
    if (!wasApplied) moved.set(recordId, (moved.get(recordId) ?? 0) + Math.abs(amountMinor));
  return moved;
}

/** The payments and collections that are still to come or late. What pays a tax is known without a match, and a tax that isn't paid has its own alert. */
export function awaitedRecords(data: NakitData) {
  const matched = matchedMinor(data);
  return [
    ...duePayments(data).map(({ installmentId, productId, currency, dueDate }) => ({
      id: installmentId ?? productId,
      currency,
      dueDate,
      isPaidOut: true,
    })),
    ...data.cheques.filter(isOpenCheque).map(({ direction, ...cheque }) => ({
      ...cheque,
      isPaidOut: direction === 'yazilan',
    })),
    ...data.cashflowWithPromises
      .filter((item) => isOpenCashflowItem(item) && item.source !== 'vergi' && !taxesNamedIn(item.title).size)
      .map(({ kind, ...item }) => ({ ...item, isPaidOut: kind === 'odeme' })),
  ].filter(({ id }) => !matched.has(id));
}

/**
 * The balances that a forecast should start from, but which are too old. Whoever loads a statement each month to see which taxes
 * are paid, and keeps nothing else, forecasts nothing.
 */
export function staleBalances(data: NakitData, accounts: readonly AccountView[]): AccountView[] {
  const stale = accounts.filter((account) => account.stale);
  const isKept = stale.some(({ row }) => row.source === 'ekstre') && awaitedRecords(data).length > 0;
  return stale.filter(({ row }) => isKept || row.source !== 'ekstre');
}
