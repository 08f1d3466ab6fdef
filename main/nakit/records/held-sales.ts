/*
 * Finds the daily sales, settled by hand after a given day, whose money balances from before that
 * settlement may already hold, and how much of it. settledSales keeps the newest balance of each
 * account and asks only about sales whose company has a lira balance older than the settlement. If
 * there is such a sale, it reads the movements and agreements, drops payouts that are still
 * blocked through withoutBlockedCards, and lets heldOfSales match the rest. The result is keyed by
 * item id.
 */
import { payDayOf } from '#shared/dates/due-day.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { heldOfSales, isDailySales } from '#shared/nakit/daily/daily-sales.ts';
import { lastDayOf } from '#shared/nakit/daily/held-money.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { cardPayout } from '#shared/nakit/ekstre/card-money.ts';
import type { EngineBalance } from '#shared/nakit/records/engine-records.ts';
import type { MerchantRow } from '../../db/stores/banka/merchants.ts';
import type { CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';

/** Leaves out card money that a bank still blocks: it stands in the account's balance, but nobody can spend it yet. */
export function withoutBlockedCards(
  movements: readonly UnexplainedMovement[],
  balances: readonly EngineBalance[],
  agreements: readonly MerchantRow[],
): UnexplainedMovement[] {
  const isPayout = cardPayout(agreements);
  const accounts = new Map(
    balances
      .toSorted((a, b) => a.balanceDate.localeCompare(b.balanceDate))
      .map((row) => [row.bankAccountId, { row, blockedMinor: row.blockedMinor }]),
  );
  const isBlocked = (movement: UnexplainedMovement): boolean => {
    const account = accounts.get(movement.bankAccountId);
    const amountMinor = BigInt(movement.amountMinor);
    if (!account || amountMinor <= 0n || account.blockedMinor < amountMinor || !isPayout(movement))
      return false;
    const { companyId, bankId, accountType, balanceDate } = account.row;
    // Where no day count comes back, -1 makes the movement fail the age check below.
    const age = daysBetween(movement.txDate, balanceDate) ?? -1;
    const isKept = agreements.some(
      (own) => own.companyId === companyId && own.bankId === bankId && age < own.valueDays,
    );
    // On any other account something else may be blocked.
    if (age < 0 || !(isKept || accountType === 'pos')) return false;
    account.blockedMinor -= amountMinor;
    return true;
  };
  // isBlocked lowers the account's remaining amount as it goes, so the order decides the result:
  // the newest payouts use up the blocked money first, and older ones count as free once it is
  // spent.
  const newestFirst = movements.toSorted((a, b) => b.txDate.localeCompare(a.txDate));
  const blocked = new Set(newestFirst.filter(isBlocked));
  return movements.filter((movement) => !blocked.has(movement));
}

/** What the banks paid of a week's sales stands in their balances already when the week is settled by hand. */
export function settledSales(
  items: readonly CashflowItemRow[],
  from: string,
  balances: readonly EngineBalance[],
  movements: () => readonly UnexplainedMovement[],
  agreements: () => readonly MerchantRow[],
): ReadonlyMap<string, bigint> {
  const lastDays = new Map(
    balances
      .toSorted((a, b) => a.balanceDate.localeCompare(b.balanceDate))
      .map((row) => [`${row.companyId}:${row.currency}:${row.bankId}:${row.bankAccountId}`, row]),
  );
  /** Where all balances are as new, they hold the money whatever brought it. */
  const mayLack = (companyId: string, settledOn: string) =>
    [...lastDays.values()].some(
      (row) => row.companyId === companyId && row.currency === 'TRY' && lastDayOf(row) < settledOn,
    );
  const sales = items
    .map((item) => ({
      ...item,
      bankId: null,
      date: payDayOf(item.dueDate),
      plannedOn: localDateIso(new Date(item.createdAt)),
      amountMinor: BigInt(item.amountMinor),
      isUncounted: false,
    }))
    .filter((item) => item.kind === 'tahsilat' && isDailySales(item));
  // A sale without a settlement day, or one settled on the from day itself, isn't asked about.
  // mayLack is also false for a company without any lira balance, since some finds nothing in an
  // empty list.
  const isAsked = ({ companyId, settledOn }: (typeof sales)[number]) =>
    settledOn !== null && settledOn > from && mayLack(companyId, settledOn);
  if (!sales.some(isAsked)) return new Map();
  const dayOf = new Map([...lastDays.values()].map((row) => [row.bankAccountId, lastDayOf(row)]));
  const free = withoutBlockedCards(movements(), balances, agreements());
  // All sales go in, also those that aren't asked about; the filter below leaves their amounts out
  // of the result.
  const held = heldOfSales(sales, free, agreements(), ({ bankAccountId }) => dayOf.get(bankAccountId) ?? '');
  return new Map(
    sales.filter(isAsked).flatMap(({ id }) => {
      // 0n counts as false, so a sale with nothing held gets no entry, just like one that wasn't
      // found.
      const heldMinor = held.get(id);
      return heldMinor ? [[id, heldMinor] as const] : [];
    }),
  );
}
