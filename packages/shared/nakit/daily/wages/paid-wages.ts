// Wages leave an account by person or in parts, and a plan rarely knows their sum to the kuruş: no single movement has the
// amount of the payment that was planned for them.
import { payDayOf } from '../../../dates/due-day.ts';
import { addDays } from '../../../dates/iso-date.ts';
import { addMonthsClamped } from '../../../dates/months.ts';
import type { EngineCashflowItem } from '../../records/engine-records.ts';
import { isOpenCashflowItem } from '../../records/statuses.ts';
import { fewestThatAddUp } from '../fewest-that-add-up.ts';
import type { LiraMovement } from '../paid-in-lira.ts';
import { isBatch } from '../paid-together.ts';
import { advancesOf, paidEarly, takeParts, WAGE_MONTH_DAYS } from './in-parts.ts';
import { addingUpWith, estimatedWith, nearestPayments } from './one-order.ts';
import { isRound, PlannedWages, paidBy, TOLERANCE_DAYS } from './planned-wages.ts';
import { isAdvance, isWageAdvance, namesWages, plansAdvances } from './wage-names.ts';

export interface PaidWages {
  item: EngineCashflowItem;
  movements: readonly [LiraMovement, ...LiraMovement[]];
}

/**
 * Payments of wages, and the movements without a record that seem to have paid them: first of those that were settled by
 * hand. `isMatched` are the records for which a movement stands, `known` all that are planned beside them.
 */
export function paidWages(
  items: readonly EngineCashflowItem[],
  movements: () => readonly LiraMovement[],
  isMatched: (id: string) => boolean,
  known = items,
): PaidWages[] {
  const unmatched = items.filter(
    ({ id, kind, currency }) => kind === 'odeme' && currency === 'TRY' && !isMatched(id),
  );
  const planned = unmatched.filter(({ title, counterparty }) => namesWages(title, counterparty));
  const advances = unmatched.filter(plansAdvances);
  if (!planned.length && !advances.length) return [];
  const paidOut = movements().filter(({ amountMinor }) => amountMinor < 0);
  const wages = new PlannedWages(planned, items, known, paidOut);
  for (const order of unnamedOrders(wages)) wages.left.add(order);
  const advanced = settleAdvances(wages, advances);
  wages.settleEach((item) => justPaid(wages, item));
  wages.settleEach((item) => addingUpWith(wages, item));
  const nearest = new Map(nearestPayments(wages));
  wages.settle([...nearest]);
  wages.settleEach((item) => estimatedWith(wages, item));
  const inParts = new Map(
    wages.planned.filter((item) => !wages.paid.has(item)).map((item) => [item, takeParts(wages, item)]),
  );
  for (const item of inParts.keys()) {
    const early = paidEarly(wages, item, inParts);
    if (early.length) wages.settle([[item, early]]);
  }
  return [...new Set([...advanced, ...wages.planned])].flatMap((item) => {
    const own = nearest.get(item);
    const [first, ...more] =
      (own ? takeParts(wages, item, own) : wages.paid.get(item)) ?? inParts.get(item) ?? [];
    return first ? [{ item, movements: [first, ...more] }] : [];
  });
}

/** An order that names nobody pays wages where it is just what was planned, or what an advance has left of it. */
const unnamedOrders = (wages: PlannedWages): LiraMovement[] =>
  wages.planned.flatMap((item) => {
    const sums = [[], advancesOf(wages, item)].map((before) => Number(item.amountMinor) - paidBy(before));
    return wages.paidOut.filter(
      (movement) =>
        movement.companyId === item.companyId &&
        sums.includes(-movement.amountMinor) &&
        isBatch(movement) &&
        !isRound(movement.amountMinor) &&
        !wages.isOfOther(movement),
    );
  });

const thatAddUp = (movements: readonly LiraMovement[], totalMinor: bigint): LiraMovement[] =>
  fewestThatAddUp(
    movements.map((movement) => ({ movement, amountMinor: BigInt(-movement.amountMinor) })),
    totalMinor,
  ).map(({ movement }) => movement);

/** Advances that add up to those that were planned are these, whether or not the bank says that they were wages. */
function settleAdvances(wages: PlannedWages, planned: readonly EngineCashflowItem[]): EngineCashflowItem[] {
  const advances = new Set(wages.paidOut.filter(isAdvance));
  return planned.filter((item) => {
    const own = thatAddUp(wages.near(item, advances), item.amountMinor);
    if (own.length < 2) return false;
    wages.settle([[item, own]]);
    for (const movement of own) advances.delete(movement);
    return true;
  });
}

/** What is just one's amount belongs to no other, nor what makes that of wages which were settled, as from two banks. */
function justPaid(wages: PlannedWages, item: EngineCashflowItem) {
  const near = wages.near(item);
  const own = isOpenCashflowItem(item)
    ? near.filter(({ amountMinor }) => BigInt(-amountMinor) === item.amountMinor).slice(0, 1)
    : thatAddUp(near, item.amountMinor);
  return own.length ? [[item, own] as const] : [];
}

/** Whether what is planned is what was left to pay a month before, after that month's advance. */
export function isPlannedWithoutAdvance(
  item: EngineCashflowItem,
  movements: readonly LiraMovement[],
): boolean {
  const day = payDayOf(addMonthsClamped(item.dueDate, -1));
  const lastMonth = { ...item, dueDate: day, status: 'gerceklesti' as const, settledOn: day };
  const [from, to] = [addDays(day, -WAGE_MONTH_DAYS.value), addDays(day, TOLERANCE_DAYS)];
  const ofMonth = movements.filter(({ txDate }) => txDate > from && txDate <= to);
  const [paid] = paidWages(
    [lastMonth],
    () => ofMonth,
    () => false,
  );
  return ofMonth.some(isWageAdvance) && paid !== undefined && !paid.movements.some(isWageAdvance);
}
