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
  return movements.flatMap((movement) => {
    const [key, amountMinor, day] = [keyOf(movement), BigInt(movement.amountMinor), movement.txDate];
    const open = left.get(key) ?? [];
    const own = open.filter(
      ({ debt: { date, settledOn, ...debt }, isNamed }) =>
        debt.amountMinor > 0n === amountMinor > 0n &&
        day >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value) &&
        // What is paid late is often paid with the next one.
        (!settledOn || day <= addDays(settledOn, STATEMENT_MATCH_TOLERANCE_DAYS.value)) &&
        isNamed(movement, true),
    );
    const isOfOne = movement.standsAlone || own.some((one) => one.amountMinor === amountMinor);
    const paid = isOfOne ? [] : fewestThatAddUp(own, amountMinor);
    if (!paid.length) return [];
    left.set(
      key,
      open.filter((one) => !paid.includes(one)),
    );
    return { debts: paid.map(({ debt }) => debt), movement };
  });
}
