import type { AccountView } from '#shared/nakit/daily/balances.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { NakitData } from './cash-data.ts';

/** The payments and collections that are still to come or late. What pays a tax is known without a match, and a tax that isn't paid has its own alert. */
export function awaitedRecords(data: NakitData) {
  const matched = new Set(
    data.unappliedMatches().flatMap(({ recordId, wasApplied }) => (wasApplied ? [] : recordId)),
  );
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
