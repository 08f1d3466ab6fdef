import { payDayOf } from '#shared/dates/due-day.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { heldOfCardItems } from '#shared/nakit/daily/paid-by-card.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { type CardAgreement, namesCard } from '#shared/nakit/ekstre/card-money.ts';
import type { EngineBalance } from '#shared/nakit/records/engine-records.ts';
import type { CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';

/** What a bank paid of a week's card sales stands in the balance already when the week is settled by hand. */
export function heldOfCards(
  items: readonly CashflowItemRow[],
  from: string,
  balances: readonly EngineBalance[],
  movements: () => readonly UnexplainedMovement[],
  agreements: () => readonly CardAgreement[],
): ReadonlyMap<string, bigint> {
  const byCard = items
    .filter(({ kind, currency, title }) => kind === 'tahsilat' && currency === 'TRY' && namesCard(title))
    .map((item) => ({
      ...item,
      bankId: null,
      date: item.settledOn ?? payDayOf(item.dueDate),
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
  return heldOfCardItems(byCard, movements(), agreements(), ({ bankAccountId, txDate }, settledOn) => {
    const last = lastDays.get(bankAccountId) ?? '';
    return txDate <= last && last < settledOn;
  });
}
