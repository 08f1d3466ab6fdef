// One movement often pays several debts to the same party: none of them has its amount.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS, STATEMENT_MAX_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { keywordsOf } from '../ekstre/matching/similarity.ts';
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
  for (const by of ['party', 'title', 'nobody'] as const)
    for (const movement of movements) {
      if (movement.standsAlone || found.has(movement) || (by === 'nobody' && !namesNobody(movement)))
        continue;
      const [key, amountMinor, day] = [keyOf(movement), BigInt(movement.amountMinor), movement.txDate];
      const open = left.get(key) ?? [];
      const own = open.filter(
        ({ debt: { date, settledOn, ...debt }, isNamed }) =>
          debt.amountMinor > 0n === amountMinor > 0n &&
          day >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value) &&
          // What is paid late is often paid with the next one.
          (!settledOn || day <= addDays(settledOn, STATEMENT_MATCH_TOLERANCE_DAYS.value)) &&
          (by === 'nobody' ? settledOn && debt.counterparty : isNamed(movement, by === 'title')),
      );
      if (own.some((one) => one.amountMinor === amountMinor)) continue;
      const groups =
        by === 'party' ? [own] : Map.groupBy(own, ({ debt }) => debt.counterparty ?? '').values();
      const [paid, another] = Array.from(groups, (group) => fewestThatAddUp(group, amountMinor)).filter(
        (some) => some.length > 0 && (by !== 'nobody' || some.some(({ debt }) => isNear(debt, day))),
      );
      if (!paid || (by === 'nobody' && another)) continue;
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

const namesNobody = ({ text }: UnexplainedMovement): boolean =>
  [...keywordsOf(text)].every((word) => /\d/.test(word));

const isNear = ({ date }: PartlyPaid, day: string): boolean =>
  Math.abs(daysBetween(date, day) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value;
