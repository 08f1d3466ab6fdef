// One order that paid several planned wages, and which estimate a payment comes nearest to.
import { payDayOf } from '../../../dates/due-day.ts';
import { addDays } from '../../../dates/iso-date.ts';
import { sumMinor } from '../../../money/minor.ts';
import { NEAR_ESTIMATE } from '../../ekstre/limits.ts';
import type { EngineCashflowItem } from '../../records/engine-records.ts';
import { fewestThatAddUp } from '../fewest-that-add-up.ts';
import type { LiraMovement } from '../paid-in-lira.ts';
import { advancesOf } from './in-parts.ts';
import { type Paid, type PlannedWages, paidBy, TOLERANCE_DAYS } from './planned-wages.ts';

/** Each item's amount of the movements that paid them all: one that paid two of them is divided. The first takes the rest. */
function sharedOut(
  first: EngineCashflowItem,
  others: readonly EngineCashflowItem[],
  movements: readonly LiraMovement[],
): Paid[] {
  let end = paidBy(movements);
  return [...others, first].map((item) => {
    const to = end;
    end = item === first ? 0 : end - Number(item.amountMinor);
    const own = movements.flatMap((movement, at) => {
      const before = paidBy(movements.slice(0, at));
      const part = Math.min(to, before - movement.amountMinor) - Math.max(end, before);
      return part > 0 ? { ...movement, amountMinor: -part } : [];
    });
    return [item, own];
  });
}

/** What left until each of its first days, with the others that were planned apart and may have been paid with it. */
function untilItsDays(wages: PlannedWages, item: EngineCashflowItem) {
  const near = wages.near(item).toSorted((a, b) => a.txDate.localeCompare(b.txDate));
  const lastDay = near[0] && addDays(near[0].txDate, TOLERANCE_DAYS);
  const days = new Set(near.map(({ txDate }) => txDate).filter((day) => day <= (lastDay ?? '')));
  return [...days].map((day) => {
    const own = near.filter(({ txDate }) => txDate <= day);
    const others = wages.planned.filter((one) => {
      const itsNear = new Set(one === item || wages.paid.has(one) ? [] : wages.near(one));
      return own.every((movement) => itsNear.has(movement));
    });
    return { own, others, moreMinor: BigInt(paidBy(own)) - item.amountMinor };
  });
}

/** The month's wages with a bonus, a leaver's severance or those of another branch, as they were planned. */
export function addingUpWith(wages: PlannedWages, item: EngineCashflowItem): Paid[] {
  for (const { own, others, moreMinor } of untilItsDays(wages, item)) {
    // The order may leave out what was advanced.
    const advances = advancesOf(wages, item).filter((one) => !own.includes(one));
    for (const before of [[], advances]) {
      const paidToo = fewestThatAddUp(others, moreMinor + BigInt(paidBy(before)));
      if (paidToo.length) return sharedOut(item, paidToo, [...before, ...own]);
    }
  }
  return [];
}

/** What was due with wages that were estimated, and not the week before. */
const isDueWith =
  (item: EngineCashflowItem) =>
  ({ amountMinor, dueDate }: EngineCashflowItem): boolean =>
    amountMinor <= item.amountMinor &&
    dueDate >= addDays(item.dueDate, -TOLERANCE_DAYS) &&
    dueDate <= item.dueDate;
const explains = (due: readonly EngineCashflowItem[], moreMinor: bigint): boolean =>
  due.length > 0 && sumMinor(due.map(({ amountMinor }) => amountMinor)) < 2n * moreMinor;

export function estimatedWith(wages: PlannedWages, item: EngineCashflowItem): Paid[] {
  const paid = untilItsDays(wages, item)
    .map(({ others, ...one }) => ({ ...one, due: others.filter(isDueWith(item)) }))
    .findLast(({ due, moreMinor }) => explains(due, moreMinor));
  return paid ? sharedOut(item, paid.due, paid.own) : [];
}

/** Each estimate with the payment of its days that comes nearest to it. */
export function nearestPayments(wages: PlannedWages): Paid[] {
  const open = wages.planned.filter((item) => !wages.paid.has(item));
  const pairs = open
    .flatMap((item) => {
      const from = addDays(item.dueDate, -TOLERANCE_DAYS);
      const to = addDays(payDayOf(item.dueDate), TOLERANCE_DAYS);
      return wages.near(item).flatMap((movement) => {
        const isLate = movement.txDate < from || movement.txDate > to;
        const isOfDay = movement.txDate === item.settledOn;
        const off = Math.abs(movement.amountMinor / Number(item.amountMinor) + 1);
        return isLate && !isOfDay ? [] : { item, movement, isLate, isSure: isOfDay && !isLate, off };
      });
    })
    .filter(({ off }) => off <= NEAR_ESTIMATE.value)
    // Who pays a month late has paid those of the month before; others only note them when the next are paid.
    .sort(
      (a, b) =>
        Number(b.isSure) - Number(a.isSure) ||
        a.item.dueDate.slice(0, 7).localeCompare(b.item.dueDate.slice(0, 7)) ||
        Number(a.isLate) - Number(b.isLate) ||
        a.off - b.off,
    );
  const paidApart = new Set(pairs.map(({ item }) => item));
  const taken = new Set<EngineCashflowItem | LiraMovement>();
  return pairs.flatMap(({ item, movement }): Paid[] => {
    if (taken.has(item) || taken.has(movement)) return [];
    const dueToo = open.filter((one) => !paidApart.has(one)).filter(isDueWith(item));
    if (explains(dueToo, BigInt(-movement.amountMinor) - item.amountMinor)) return [];
    taken.add(item).add(movement);
    return [[item, [movement]]];
  });
}
