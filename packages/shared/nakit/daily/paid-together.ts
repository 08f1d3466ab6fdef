// One movement often pays several debts to the same party: none of them has its amount.
import { addDays } from '../../dates/iso-date.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS, STATEMENT_MAX_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { namerOf } from './debt-names.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import type { PartlyPaid, UnexplainedMovement } from './paid-in-parts.ts';

/** The movements that are to the kuruş what several debts of their party ask for, each debt and movement once. */
export function paidTogether<Debt extends PartlyPaid>(
  debts: readonly Debt[],
  movements: readonly UnexplainedMovement[],
): { debts: readonly Debt[]; movement: UnexplainedMovement }[] {
  const keyOf = ({ companyId, currency }: Debt | UnexplainedMovement) => `${companyId}:${currency}`;
  const left = Map.groupBy(
    debts
      .toSorted((a, b) => a.date.localeCompare(b.date))
      .map((debt) => ({ debt, amountMinor: debt.amountMinor, isNamed: namerOf(debt) })),
    ({ debt }) => keyOf(debt),
  );
  const found = new Map<UnexplainedMovement, readonly Debt[]>();
  // Many debts have a title such as a month's rent: whoever is named himself has paid his own, and the rest is one party's.
  for (const byTitle of [false, true])
    for (const movement of movements) {
      if (movement.standsAlone || found.has(movement)) continue;
      const [key, amountMinor, day] = [keyOf(movement), BigInt(movement.amountMinor), movement.txDate];
      const open = left.get(key) ?? [];
      const own = open.filter(
        ({ debt: { date, settledOn, ...debt }, isNamed }) =>
          debt.amountMinor > 0n === amountMinor > 0n &&
          day >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value) &&
          // What is paid late is often paid with the next one.
          (!settledOn || day <= addDays(settledOn, STATEMENT_MATCH_TOLERANCE_DAYS.value)) &&
          isNamed(movement, byTitle),
      );
      if (own.some((one) => one.amountMinor === amountMinor)) continue;
      const groups = byTitle ? Map.groupBy(own, ({ debt }) => debt.counterparty ?? '').values() : [own];
      const paid = Array.from(groups, (group) => fewestThatAddUp(group, amountMinor)).find(
        ({ length }) => length > 0,
      );
      if (!paid) continue;
      left.set(
        key,
        open.filter((one) => !paid.includes(one)),
      );
      found.set(
        movement,
        paid.map(({ debt }) => debt),
      );
    }
  return Array.from(found, ([movement, paid]) => ({ debts: paid, movement }));
}
