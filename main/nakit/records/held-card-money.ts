/*
 * Works out how much of the card sales noted as income had already reached the bank balances
 * before somebody marked them as settled. heldOfCards picks the lira card items, stops before it
 * reads movements or agreements if none was settled after the given day, and otherwise has
 * heldOfCardItems match them with bank movements. Payouts that a bank still blocks are taken out
 * first by withoutBlockedCards, which spends each account's blocked amount on them.
 */
import { payDayOf } from '#shared/dates/due-day.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { heldOfCardItems } from '#shared/nakit/daily/paid-by-card.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { cardPayout, namesCard } from '#shared/nakit/ekstre/card-money.ts';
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
  // The rows run from old to new, so a later balance replaces an earlier one and each account
  // keeps its newest. blockedMinor stands in an object of its own because isBlocked counts it
  // down; the balance row stays unchanged.
  const accounts = new Map(
    balances
      .toSorted((a, b) => a.balanceDate.localeCompare(b.balanceDate))
      .map((row) => [row.bankAccountId, { row, blockedMinor: row.blockedMinor }]),
  );
  const isBlocked = (movement: UnexplainedMovement): boolean => {
    const account = accounts.get(movement.bankAccountId);
    const amountMinor = BigInt(movement.amountMinor);
    // A payout has to fit whole into what is left. With 500 blocked and payouts of 300, 250 and
    // 200 from the newest back, 300 leaves 200, 250 doesn't fit and stays in, and 200 uses up the
    // rest.
    if (!account || amountMinor <= 0n || account.blockedMinor < amountMinor || !isPayout(movement))
      return false;
    const { companyId, bankId, accountType, balanceDate } = account.row;
    const age = daysBetween(movement.txDate, balanceDate) ?? -1;
    const isKept = agreements.some(
      (own) => own.companyId === companyId && own.bankId === bankId && age < own.valueDays,
    );
    // On any other account something else may be blocked.
    if (age < 0 || !(isKept || accountType === 'pos')) return false;
    account.blockedMinor -= amountMinor;
    return true;
  };
  const newestFirst = movements.toSorted((a, b) => b.txDate.localeCompare(a.txDate));
  const blocked = new Set(newestFirst.filter(isBlocked));
  return movements.filter((movement) => !blocked.has(movement));
}

/** What a bank paid of a week's card sales stands in the balance already when the week is settled by hand. */
export function heldOfCards(
  items: readonly CashflowItemRow[],
  from: string,
  balances: readonly EngineBalance[],
  movements: () => readonly UnexplainedMovement[],
  agreements: () => readonly MerchantRow[],
): ReadonlyMap<string, bigint> {
  const byCard = items
    .filter(({ kind, currency, title }) => kind === 'tahsilat' && currency === 'TRY' && namesCard(title))
    .map((item) => ({
      ...item,
      bankId: null,
      date: payDayOf(item.dueDate),
      plannedOn: localDateIso(new Date(item.createdAt)),
      amountMinor: BigInt(item.amountMinor),
      isUncounted: false,
    }));
  if (!byCard.some(({ settledOn }) => settledOn && settledOn > from)) return new Map();
  const lastDays = new Map(
    balances
      .toSorted((a, b) => a.balanceDate.localeCompare(b.balanceDate))
      .map((row) => [row.bankAccountId, row.balanceDate]),
  );
  const free = withoutBlockedCards(movements(), balances, agreements());
  return heldOfCardItems(byCard, free, agreements(), ({ bankAccountId, txDate }, settledOn) => {
    // An account without a balance gets '', and no day is at or before that, so its movements
    // count as not held.
    const last = lastDays.get(bankAccountId) ?? '';
    return txDate <= last && last < settledOn;
  });
}
