// Premiums that only a ledger shows: many a bookkeeper notes all payments of a month on its last day.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthEnd, monthOf } from '#shared/dates/months.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import { DAYS_BOOKED_LATER, type MovedPayment, PREMIUM_DUE_DAYS } from './moved-taxes.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

const dayOf = ({ settledOn, dueDate }: CashflowItemRow) => settledOn ?? dueDate;
const isNear = (one: string, other: string) =>
  Math.abs(daysBetween(one, other) ?? Infinity) <= DAYS_BOOKED_LATER;

/** Whether a ledger's payment of a day may be for the premium that was due on another. */
export const isPremiumPaidOn = (on: string, dueDate: string): boolean =>
  addDays(dueDate, -PREMIUM_DUE_DAYS) <= on && (on <= dueDate || isNear(on, dueDate));

/** Without those of which something else tells, each of one: in the same sum, on a day near it or noted later in its month. */
function withoutKnown(
  ledger: readonly MovedPayment[],
  known: readonly CashflowItemRow[],
): readonly MovedPayment[] {
  const left = ledger.toSorted((a, b) => a.item.dueDate.localeCompare(b.item.dueDate));
  for (const payment of known.toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)))) {
    const paidOn = dayOf(payment);
    const at = left.findIndex(
      ({ item: { amountMinor, dueDate: on } }) =>
        amountMinor === payment.amountMinor &&
        (isNear(on, paidOn) || (paidOn < on && monthOf(paidOn) === monthOf(on))),
    );
    if (at >= 0) left.splice(at, 1);
  }
  return left.filter((one) => !known.some((payment) => isNear(dayOf(payment), one.item.dueDate)));
}

interface Premiums {
  /** The earliest first. */
  deadlines: readonly TaxDeadlineRow[];
  /** The month whose premium is paid on a day. */
  turnOn(day: string): TaxDeadlineRow | undefined;
  /** Whether the ledgers hold the days on which a premium is paid. */
  isHeld(dueDate: string): boolean;
}

/** What is noted on a month's last day has paid what was due earlier in that month, unless something else did. */
function onDueDays(
  /** The earliest first. */
  shown: readonly MovedPayment[],
  known: readonly CashflowItemRow[],
  { deadlines, turnOn, isHeld }: Premiums,
): readonly MovedPayment[] {
  const isAtEnd = ({ item: { dueDate }, isNotedAtEnd }: MovedPayment) =>
    dueDate === monthEnd(monthOf(dueDate)) && isNotedAtEnd?.() !== false;
  const others = shown.flatMap((one) => (isAtEnd(one) ? [] : one.item));
  const paid = new Set([...known, ...others].map((item) => turnOn(dayOf(item))));
  return [...Map.groupBy(shown, ({ item }) => item.dueDate).values()].flatMap((ofDay) => {
    const [first] = ofDay;
    if (!first || !isAtEnd(first)) return ofDay;
    const month = monthOf(first.item.dueDate);
    const open = deadlines.filter(
      (deadline) => monthOf(deadline.dueDate) === month && !paid.has(deadline) && isHeld(deadline.dueDate),
    );
    // Who has paid one of two that were due then has mostly paid the later one.
    const own = open.slice(-ofDay.length);
    return ofDay.map((one, at) => {
      const { item } = one;
      const deadline = own[at];
      paid.add(deadline ?? turnOn(item.dueDate));
      return deadline
        ? { ...one, item: { ...item, dueDate: deadline.dueDate, settledOn: deadline.dueDate } }
        : one;
    });
  });
}

/** What only ledgers show of the staff's premiums, beside all that else is known to have paid some. */
export const premiumsShownInLedger = (
  ledger: readonly MovedPayment[],
  known: readonly CashflowItemRow[],
  premiums: Premiums,
): readonly MovedPayment[] => onDueDays(withoutKnown(ledger, known), known, premiums);
