// What customers pay by card comes from the bank day by day, less its commission, while a plan expects it by week or month.
import { daysBetween } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';
import { type CardAgreement, cardMoney, cardPayout, namesCard } from '../ekstre/card-money.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import type { PartlyPaid, UnexplainedMovement } from './paid-in-parts.ts';

export const isPaidByCard = ({ title, counterparty, currency, amountMinor }: PartlyPaid): boolean =>
  amountMinor > 0 && currency === 'TRY' && namesCard(`${title} ${counterparty ?? ''}`);

interface CardItem extends PartlyPaid {
  id: string;
  settledOn: string | null;
}

/** What of the settled collections stood in a balance before the day on which they were settled: it came day by day. */
export function heldOfCardItems(
  items: readonly CardItem[],
  movements: readonly UnexplainedMovement[],
  agreements: readonly CardAgreement[],
  isHeldBefore: (movement: UnexplainedMovement, day: string) => boolean,
): Map<string, bigint> {
  const isMoneyOf = cardMoney(agreements);
  return new Map(
    paidByCard(items, movements, agreements).flatMap(({ debt, movements: [first, ...others] }) => {
      const day = debt.settledOn;
      // One that brought the whole is known as its money.
      if (!day || (!others.length && isMoneyOf(first, Number(debt.amountMinor)))) return [];
      const held = [first, ...others].filter((movement) => isHeldBefore(movement, day));
      const heldMinor = sumMinor(held.map(({ amountMinor }) => amountMinor));
      const isWhole =
        heldMinor >= debt.amountMinor ||
        isMoneyOf({ ...first, amountMinor: Number(heldMinor) }, Number(debt.amountMinor));
      return heldMinor ? [[debt.id, isWhole ? debt.amountMinor : heldMinor]] : [];
    }),
  );
}

/**
 * The movements that seem to have brought what is collected by card: the one that is the whole of a collection, else those
 * that came since the collection before it was due, whenever that was settled. What was settled by hand, or is late, takes its own ones and none is told.
 */
export function paidByCard<Debt extends PartlyPaid>(
  debts: readonly Debt[],
  movements: readonly UnexplainedMovement[],
  agreements: readonly CardAgreement[],
): { debt: Debt; movements: readonly [UnexplainedMovement, ...UnexplainedMovement[]] }[] {
  const [isPayout, isMoneyOf] = [cardPayout(agreements), cardMoney(agreements)];
  const inOrder = debts.filter(isPaidByCard).toSorted((a, b) => a.date.localeCompare(b.date));
  const left = new Set(
    movements
      .filter((one) => one.currency === 'TRY' && one.amountMinor > 0 && !one.standsAlone && isPayout(one))
      .toSorted((a, b) => a.txDate.localeCompare(b.txDate)),
  );
  const wholeOf = (debt: Debt) => {
    const whole = [...left].find(
      (movement) =>
        movement.companyId === debt.companyId &&
        [debt.date, debt.settledOn ?? debt.date].some(
          (day) =>
            Math.abs(daysBetween(movement.txDate, day) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
        ) &&
        isMoneyOf(movement, Number(debt.amountMinor)),
    );
    if (whole) left.delete(whole);
    return whole;
  };
  const whole = new Map(inOrder.map((debt) => [debt, wholeOf(debt)]));
  const inParts = Map.groupBy(left, ({ companyId, txDate }) =>
    inOrder.find((debt) => debt.companyId === companyId && debt.date >= txDate),
  );
  return inOrder.flatMap((debt) => {
    const own = whole.get(debt);
    // What came before it was planned is none of it.
    const [first, ...others] = own
      ? [own]
      : (inParts.get(debt) ?? []).filter(({ txDate }) => txDate >= (debt.plannedOn ?? ''));
    return first && !debt.isUncounted ? [{ debt, movements: [first, ...others] }] : [];
  });
}
