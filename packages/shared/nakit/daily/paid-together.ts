// One movement often pays several debts to the same party, or a batch of them: none of them has its amount.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { foldText } from '../../text/folding.ts';
import { isWithLateInterest } from '../ekstre/late-interest.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS, STATEMENT_MAX_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { namesAnybody } from '../ekstre/matching/named-party.ts';
import { keywordsOf } from '../ekstre/matching/similarity.ts';
import { namerOf } from './debt-names.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import type { PartlyPaid, UnexplainedMovement } from './paid-in-parts.ts';

/**
 * The movements that are to the kuruş what several debts of their party ask for, or late taxes with their interest: each debt
 * and movement once.
 */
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
  for (const by of ['party', 'title', 'batch', 'nobody', 'late'] as const)
    for (const movement of movements) {
      if (movement.standsAlone || found.has(movement)) continue;
      if ((by === 'nobody' && !namesNobody(movement)) || (by === 'batch' && !isBatch(movement))) continue;
      const [key, amountMinor, day] = [keyOf(movement), BigInt(movement.amountMinor), movement.txDate];
      const open = left.get(key) ?? [];
      const own = open.filter(
        ({ debt: { date, settledOn, ...debt }, isNamed }) =>
          debt.amountMinor > 0n === amountMinor > 0n &&
          day >= addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value) &&
          // What is paid late is often paid with the next one.
          (!settledOn || day <= addDays(settledOn, STATEMENT_MATCH_TOLERANCE_DAYS.value)) &&
          (by === 'late'
            ? taxesNamedIn(debt.title).size > 0 && (debt.dueDate ?? date) <= day && isNamed(movement, false)
            : by === 'batch'
              ? !debt.bankId
              : by === 'nobody'
                ? settledOn && debt.counterparty
                : isNamed(movement, by === 'title')),
      );
      if (own.some((one) => one.amountMinor === amountMinor)) continue;
      const groups =
        by === 'party' || by === 'late'
          ? [own]
          : by === 'batch'
            ? batchesOf(own, day)
            : Map.groupBy(own, ({ debt }) => debt.counterparty ?? '').values();
      const [paid, another] = Array.from(groups, (group) =>
        by === 'late'
          ? isWithLateInterest(
              group.map(({ debt }) => ({ ...debt, dueDate: debt.dueDate ?? debt.date })),
              day,
              amountMinor,
            )
            ? group
            : []
          : by === 'batch'
            ? allThatAddUp(group, amountMinor)
            : fewestThatAddUp(group, amountMinor),
      ).filter((some) => some.length > 0 && (by !== 'nobody' || some.some(({ debt }) => isNear(debt, day))));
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

/** One order, or a bank's collection, for many parties: "Toplu ödeme talimatı", "DBS tahsilatı 3 adet". */
const BATCH = /\btoplu\b|\b\d+ ?(?:adet|ad)\b/;
const OF_BATCH =
  /\b(?:toplu|adet|dbs|(?:dosya|liste|tedarikci|satici|bayi|musteri|cek(?!im)|sene[td]|teminat)\w*)\b/g;

export function isBatch({ text }: Pick<UnexplainedMovement, 'text'>): boolean {
  const folded = foldText(text);
  return BATCH.test(folded) && !namesAnybody(folded.replace(OF_BATCH, ''));
}

/** What was noted on one day or due on one, and all that was due by then: some of them add up to any round sum. */
const batchesOf = <One extends { debt: PartlyPaid }>(
  own: readonly One[],
  day: string,
): (readonly One[])[] => [
  ...Map.groupBy(own, ({ debt }) => debt.settledOn ?? debt.date).values(),
  ...Map.groupBy(own, ({ debt }) => debt.dueDate ?? debt.date).values(),
  own.filter(({ debt }) => !debt.settledOn && debt.date <= day),
];

/** All of them, or all but one that was paid by itself. */
function allThatAddUp<One extends { amountMinor: bigint }>(
  group: readonly One[],
  totalMinor: bigint,
): readonly One[] {
  const more = sumMinor(group.map(({ amountMinor }) => amountMinor)) - totalMinor;
  const other = group.find(({ amountMinor }) => amountMinor === more);
  return more && !(other && group.length > 2) ? [] : group.filter((one) => one !== other);
}

const namesNobody = ({ text }: UnexplainedMovement): boolean =>
  [...keywordsOf(text)].every((word) => /\d/.test(word));

const isNear = ({ date }: PartlyPaid, day: string): boolean =>
  Math.abs(daysBetween(date, day) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value;
