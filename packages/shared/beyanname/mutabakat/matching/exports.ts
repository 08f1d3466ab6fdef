// An export is sold on the days on which its goods leave, at their rates: one invoice may have several bookings.
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { defined } from '../../../money/defined.ts';
import type { Invoice, Movement } from './documents.ts';

/** A digit too many is ten times the amount; months pass at most between an invoice and its customs declaration. */
const RATE_SHIFT = defined(
  0.25,
  'Teknik sınır: fatura ile fiili ihraç günü arasında döviz kuru bundan fazla değişmez.',
  '2026-01-01',
);

/** Whether an export's two amounts differ by no more than the exchange rates of its two days. */
export const isOneExport = (invoiced: number, booked: number): boolean =>
  Math.abs(booked - invoiced) <= Math.abs(invoiced) * RATE_SHIFT.value;

/** The first bookings that come nearest to the invoice. What follows has only changed the claim's value. */
function firstThatAddUp(minor: number, bookings: readonly Movement[]): Movement[] {
  let [sum, nearest, count] = [0, minor, 0];
  for (const [index, booking] of bookings.entries()) {
    sum += booking.minor;
    if (Math.abs(minor - sum) > nearest) continue;
    nearest = Math.abs(minor - sum);
    count = index + 1;
  }
  return bookings.slice(0, count);
}

interface Bookings {
  all: readonly Movement[];
  parts: readonly Movement[];
}

/** By the invoice's number; none where they are no whole export. Of an older invoice some parts were booked before, and others may still be. */
export function* exportBookings(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
): Steps<(invoice: Invoice) => Bookings | undefined> {
  const byNumber = new Map<string, { bearers: number; all: Movement[] }>();
  yield* forEachInSteps(invoices, ({ isExport, number, minor }) => {
    if (!isExport || !number || minor <= 0) return;
    const known = byNumber.get(number);
    if (known) known.bearers++;
    else byNumber.set(number, { bearers: 1, all: [] });
  });
  if (byNumber.size)
    yield* forEachInSteps(movements, (movement) => {
      if (movement.minor > 0) byNumber.get(movement.number)?.all.push(movement);
    });
  return ({ isExport, isNextTo, mayStillLeave, number, minor }) => {
    const { bearers, all = [] } = (isExport && minor > 0 && byNumber.get(number)) || {};
    if (bearers !== 1 || !all.length) return undefined;
    const sold = all
      .filter(({ isRevaluation }) => !isRevaluation)
      .sort((one, other) => (one.tarih < other.tarih ? -1 : 1));
    const parts = firstThatAddUp(minor, sold);
    const booked = parts.reduce((sum, part) => sum + part.minor, 0);
    return isOneExport(minor, booked) || ((isNextTo || mayStillLeave) && booked <= minor)
      ? { all, parts }
      : undefined;
  };
}

/** The numbers under which more may still be booked: none of their goods has left, or not all. */
export function* openNumbersOf(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
): Steps<Set<string>> {
  const booked = new Map<string, number>();
  yield* forEachInSteps(movements, ({ number, minor }) => {
    if (number) booked.set(number, (booked.get(number) ?? 0) + Math.max(minor, 0));
  });
  const open = new Set<string>();
  yield* forEachInSteps(invoices, ({ number, isExport, minor }) => {
    const sum = booked.get(number);
    if (number && (sum === undefined || (isExport && sum < minor && !isOneExport(minor, sum))))
      open.add(number);
  });
  return open;
}
