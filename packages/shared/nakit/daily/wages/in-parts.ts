// Wages that left an account by person or in parts: when they were due, as advances before, or all of them early.
import { payDayOf } from '../../../dates/due-day.ts';
import { addDays } from '../../../dates/iso-date.ts';
import { defined } from '../../../money/defined.ts';
import { NEAR_ESTIMATE, STATEMENT_MAX_TOLERANCE_DAYS } from '../../ekstre/limits.ts';
import type { EngineCashflowItem } from '../../records/engine-records.ts';
import { isOpenCashflowItem } from '../../records/statuses.ts';
import type { LiraMovement } from '../paid-in-lira.ts';
import {
  isRound,
  LATEST_DAYS,
  PAID_SHARE,
  type PlannedWages,
  paidBy,
  TOLERANCE_DAYS,
} from './planned-wages.ts';
import {
  isAdvance,
  isBesideSalary,
  isBonus,
  isSalary,
  isWageAdvance,
  namesAdvance,
  namesWages,
} from './wage-names.ts';

export const WAGE_MONTH_DAYS = defined(
  30,
  '4857 md. 32: ücret en geç ayda bir ödenir; avansı o ay içinde verilir.',
  '2003-06-10',
);
/** One worker's advance changes little of what was planned for all. */
const LEAST_ADVANCE = defined(
  0.1,
  'Planlanan ücretlerin onda birinden küçük avans tahmini değiştirmez; programın kendi ölçütüdür.',
  '2026-01-01',
);

/** No part of these wages was advanced before. */
export const firstAdvanceDay = ({ dueDate }: Pick<EngineCashflowItem, 'dueDate'>): string =>
  addDays(payDayOf(dueDate), -WAGE_MONTH_DAYS.value);

const isInAdvance = (item: EngineCashflowItem, day: string): boolean =>
  day > firstAdvanceDay(item) && day < addDays(payDayOf(item.dueDate), -TOLERANCE_DAYS);

/** What was paid of a month's wages before they were due, where no record of its own stands for it. */
export function advancesOf(wages: PlannedWages, item: EngineCashflowItem): LiraMovement[] {
  const { companyId, title, dueDate } = item;
  // Nothing of a bonus or a severance is advanced with the month's wages.
  if (isBonus(title) && !isSalary(title)) return [];
  // "Avans" may stand for those of all, who were paid one by one.
  const isPlannedApart = wages.others.some(
    (one) =>
      one.companyId === companyId &&
      !one.counterparty &&
      namesAdvance(one.title) &&
      one.dueDate > firstAdvanceDay(item) &&
      one.dueDate < payDayOf(dueDate),
  );
  if (isPlannedApart) return [];
  return [...wages.left].filter(
    (one) =>
      one.companyId === companyId &&
      isInAdvance(item, one.txDate) &&
      isWageAdvance(one) &&
      !wages.isOfOther(one),
  );
}

/** Advances are those of the month's wages, not of a bonus or a leaver's severance that is due in the same days. */
const isOfLargerWages = (wages: PlannedWages, item: EngineCashflowItem, { txDate }: LiraMovement): boolean =>
  wages.known.some(
    (one) =>
      one.companyId === item.companyId &&
      one.currency === 'TRY' &&
      one.amountMinor > item.amountMinor &&
      isInAdvance(one, txDate) &&
      namesWages(one.title, one.counterparty),
  );

/** Wages of weeks are paid between an advance and later ones: it was one of those that came next. */
function isOfEarlierWages(wages: PlannedWages, item: EngineCashflowItem, advance: LiraMovement): boolean {
  const last = addDays(firstAdvanceDay(item), LATEST_DAYS.value);
  return [...wages.left].some(
    (one) =>
      one.companyId === item.companyId &&
      one.txDate > advance.txDate &&
      one.txDate <= last &&
      !isAdvance(one) &&
      -one.amountMinor >= Number(item.amountMinor) * PAID_SHARE.value.least,
  );
}

/** `own` is the payment that comes near the estimate: a worker may have been paid apart from it. */
function paidWhenDue(
  wages: PlannedWages,
  item: EngineCashflowItem,
  own: readonly LiraMovement[],
): readonly LiraMovement[] {
  const amount = Number(item.amountMinor);
  const isTooMuch = (some: readonly LiraMovement[]) => paidBy(some) > amount * PAID_SHARE.value.most;
  const untilNoted = wages.near(item).filter(({ text }) => !own.length || !isBesideSalary(text));
  // What is noted weeks later stands between those of its month and the next ones.
  const lastDay = addDays(payDayOf(item.dueDate), LATEST_DAYS.value);
  const near = isTooMuch(untilNoted) ? untilNoted.filter(({ txDate }) => txDate <= lastDay) : untilNoted;
  if (!own.length && (paidBy(near) < amount * PAID_SHARE.value.least || isTooMuch(near))) return [];
  const inOrder = [...own, ...near.toSorted((a, b) => a.txDate.localeCompare(b.txDate))];
  const paid = inOrder.filter((_, at) => paidBy(inOrder.slice(0, at)) < amount);
  return own.length && paidBy(paid) > amount * (1 + NEAR_ESTIMATE.value) ? own : paid;
}

/** Takes what paid an item in parts from what is left. */
export function takeParts(
  wages: PlannedWages,
  item: EngineCashflowItem,
  own: readonly LiraMovement[] = [],
): readonly LiraMovement[] {
  const whenDue = paidWhenDue(wages, item, own);
  const advances = advancesOf(wages, item).filter(
    (one) =>
      !whenDue.includes(one) &&
      (whenDue.length > 0 || !(isOfLargerWages(wages, item, one) || isOfEarlierWages(wages, item, one))),
  );
  const amount = Number(item.amountMinor);
  const lacking = amount - paidBy(whenDue);
  const advanced = paidBy(advances);
  // Some plan only what is left to pay after the advance.
  const isPart = advanced >= amount * LEAST_ADVANCE.value && Math.abs(lacking - advanced) < lacking;
  const taken = isPart ? [...advances, ...whenDue] : whenDue;
  for (const movement of taken) wages.left.delete(movement);
  return taken;
}

const isOtherTime = (day: string, other: string): boolean =>
  (other < addDays(day, -TOLERANCE_DAYS) && other > addDays(day, -LATEST_DAYS.value)) ||
  (other > addDays(day, TOLERANCE_DAYS) && other < addDays(day, LATEST_DAYS.value));

/**
 * Salaries that left days before they were due, as before a holiday or the end of a year, perhaps less what was advanced.
 * Until then the month before may still have been paid, as that which is left in `taken` without a payment, and who pays by
 * the week has paid the last one.
 */
export function paidEarly(
  wages: PlannedWages,
  item: EngineCashflowItem,
  taken: ReadonlyMap<EngineCashflowItem, readonly LiraMovement[]>,
): readonly LiraMovement[] {
  const advances = taken.get(item) ?? [];
  if (isBesideSalary(item.title) || !advances.every(isAdvance) || wages.near(item).length) return [];
  const due = payDayOf(item.dueDate);
  const amount = Number(item.amountMinor);
  const isMuch = (minor: number) => minor >= amount * PAID_SHARE.value.least;
  const isLate = (one: EngineCashflowItem) =>
    one.dueDate < item.dueDate && isOpenCashflowItem(one) && taken.get(one)?.length === 0;
  const isPlannedOften = wages.known.some(
    (one) =>
      one.companyId === item.companyId &&
      namesWages(one.title, one.counterparty) &&
      isMuch(Number(one.amountMinor)) &&
      (isOtherTime(due, payDayOf(one.dueDate)) || isLate(one)),
  );
  const [early, another] = isPlannedOften ? [] : earlyPaymentsOf(wages, item, advances);
  if (!early || another) return [];
  // Who pays by the fortnight has paid as much before.
  const { one: payment, paid, isJust } = early;
  const last = isJust ? addDays(payment.txDate, -STATEMENT_MAX_TOLERANCE_DAYS.value) : '';
  const isPaidOften = wages.paidOut.some(
    (one) =>
      one.companyId === item.companyId &&
      isOtherTime(payment.txDate, one.txDate) &&
      one.txDate >= last &&
      namesWages(one.text) &&
      !isAdvance(one) &&
      isMuch(-one.amountMinor),
  );
  return isPaidOften ? [] : paid;
}

/** With the advances, where both come nearer to the amount. */
function earlyPaymentsOf(wages: PlannedWages, item: EngineCashflowItem, advances: readonly LiraMovement[]) {
  const due = payDayOf(item.dueDate);
  const amount = Number(item.amountMinor);
  const offBy = (paid: readonly LiraMovement[]) => Math.abs(paidBy(paid) / amount - 1);
  return [...wages.left]
    .filter((one) => wages.mayPay(one, item) && one.txDate < due && !isBesideSalary(one.text))
    .map((one) => {
      const paid = offBy([...advances, one]) < offBy([one]) ? [...advances, one] : [one];
      return { one, paid, isJust: BigInt(paidBy(paid)) === item.amountMinor && !isRound(amount) };
    })
    .filter(({ one, paid, isJust }) =>
      isJust
        ? one.txDate >= addDays(due, -STATEMENT_MAX_TOLERANCE_DAYS.value)
        : one.txDate > addDays(firstAdvanceDay(item), LATEST_DAYS.value) &&
          isSalary(`${item.title} ${one.text}`) &&
          offBy(paid) <= NEAR_ESTIMATE.value,
    );
}
