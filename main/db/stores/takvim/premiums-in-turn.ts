// Which month's premium each payment is where its words don't tell: all of them together, each month paid once.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { DAYS_BOOKED_LATER, PREMIUM_DUE_DAYS } from './moved-taxes.ts';

/** Who pays in time does so on the last day now and then, or the bank books it then. */
export const DAYS_BEFORE_LAST = 3;
/** Less than this share of another one is but a part of a month's premium. */
const LEAST_WHOLE = 0.6;
/** From this share of two months' premiums on a payment is for both. */
const LEAST_OF_TWO = 0.8;
const DAYS_OF_MONTH = 30;
/** Who pays later than that has deferred it. */
const MONTHS_LATE = 12;

/** A month whose premium was forgotten, or paid twice, is rarer than a payment that was late. */
const FORGOTTEN = 2;
const EARLY = 1;
/** Of two habits that explain as much: whoever is always late has forgotten none. */
const LATE = 0.99;
const FEW_DAYS_LATE = 0.5;

export interface PremiumMonth {
  periodLabel: string;
  dueDate: string;
  /** The day on which its staff was declared: nobody pays the premium before. */
  declaredOn: string | null;
  /** Something else tells how it was paid. */
  isClosed: boolean;
  /** Whatever paid it would be on record, and its staff is declared. */
  isOwed: boolean;
  /** The same, but for the staff. */
  isSeen: boolean;
}

export interface PremiumPayment {
  on: string;
  minor: number;
}

/** How unlikely it is that a month's premium was paid on a day. */
function unlikelihood({ periodLabel, dueDate, declaredOn }: PremiumMonth, on: string): number {
  const daysLate = daysBetween(dueDate, on) ?? Infinity;
  if (monthOf(on) <= periodLabel || monthOf(on) > addMonths(monthOf(dueDate), MONTHS_LATE)) return Infinity;
  if (declaredOn && declaredOn <= dueDate && on < declaredOn) return Infinity;
  if (daysLate <= 0) return -daysLate < DAYS_BEFORE_LAST ? 0 : EARLY;
  return daysLate <= DAYS_BOOKED_LATER ? FEW_DAYS_LATE : LATE * Math.ceil(daysLate / DAYS_OF_MONTH);
}

/** Whether a payment is as much as those before and after it for two months. */
function isOfTwo(payments: readonly PremiumPayment[], at: number): boolean {
  const [before, own, after] = [payments[at - 1], payments[at], payments[at + 1]];
  if (!before || !own) return false;
  return [before, after].every((other) => !other || own.minor >= 2 * other.minor * LEAST_OF_TWO);
}

interface Path {
  cost: number;
  /** For each payment so far the places of its months. */
  taken: readonly (readonly number[])[];
}

/**
 * The places of the months that each payment, the earliest first, is for; none where they are no whole months' premiums, or more
 * than one for each month, as of several workplaces.
 */
export function premiumsInTurn(
  months: readonly PremiumMonth[],
  payments: readonly PremiumPayment[],
): readonly (readonly number[])[] | null {
  const whole = payments.filter((_, at) => !isOfTwo(payments, at)).map(({ minor }) => minor);
  if (payments.length < 2 || Math.min(...whole) < Math.max(...whole) * LEAST_WHOLE) return null;
  /** The best way to explain the first payments by the months so far. */
  let paths: (Path | undefined)[] = [{ cost: 0, taken: [] }];
  /** The same with the first half of a payment for two months in the last one. */
  let halves: (Path | undefined)[] = [];
  const better = (some: (Path | undefined)[], at: number, path: Path) => {
    if (path.cost < (some[at]?.cost ?? Infinity)) some[at] = path;
  };
  for (const [place, month] of months.entries()) {
    const next: typeof paths = [];
    const nextHalves: typeof paths = [];
    const costOf = (at: number) => {
      const { on = '' } = payments[at] ?? {};
      const isTooEarly = (daysBetween(on, month.dueDate) ?? Infinity) > PREMIUM_DUE_DAYS;
      return month.isClosed || isTooEarly ? Infinity : unlikelihood(month, on);
    };
    for (const [at, path] of paths.entries()) {
      if (!path) continue;
      const { cost, taken } = path;
      const isForgotten = !month.isClosed && (month.isOwed || (at > 0 && month.isSeen));
      better(next, at, { cost: cost + (isForgotten ? FORGOTTEN : 0), taken });
      if (at >= payments.length) continue;
      // What fell due where nothing would show it was mostly paid then.
      const isUnknown = !isForgotten && (payments[at]?.on ?? '') > month.dueDate;
      const firstCost = cost + costOf(at) + (isUnknown ? FORGOTTEN : 0);
      const isTwo = isOfTwo(payments, at);
      better(next, at + 1, { cost: firstCost + (isTwo ? FORGOTTEN : 0), taken: [...taken, [place]] });
      if (isTwo) better(nextHalves, at + 1, { cost: firstCost, taken: [...taken, [place]] });
      if (at + 1 < payments.length)
        better(next, at + 2, {
          cost: firstCost + costOf(at + 1) + FORGOTTEN,
          taken: [...taken, [place], [place]],
        });
    }
    for (const [at, path] of halves.entries()) {
      const { on = '' } = payments[at - 1] ?? {};
      if (!path || month.isClosed || monthOf(on) <= month.periodLabel) continue;
      const both = [...(path.taken.at(-1) ?? []), place];
      better(next, at, { cost: path.cost, taken: [...path.taken.slice(0, -1), both] });
    }
    paths = next;
    halves = nextHalves;
  }
  const taken = paths[payments.length]?.taken ?? null;
  const paid = new Set(taken?.flat());
  // Several workplaces pay for each month.
  return payments.length - paid.size >= paid.size / 2 ? null : taken;
}
