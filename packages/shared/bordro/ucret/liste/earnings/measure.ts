// Whether whoever worked a part of the month stands in a column with the wage of a full one, or with that of his days.
import type { Amount, StaffTable } from '../columns/table.ts';
import { isGrossHeading } from './gross-headings.ts';
import { FULL_MONTH, partOf, saysPartTime } from './part-of-month.ts';

type Measure = 'month' | 'days';

/** Wages are agreed in hundreds of lira; those of some days come to them by chance only. */
const WHOLE_LIRA = 1_00;
const TEN_LIRA = 10_00;
export const ROUND_WAGE = 100_00;
const ROUNDEST_WAGE = 1000_00;
const MUCH_MORE = 1.5;
const HALF_MONTH = 0.5;
const HALF_LIRA = 50;
const isNearMultiple = (amount: number, unit: number, slack: number): boolean =>
  Math.abs(amount - Math.round(amount / unit) * unit) <= slack;

/** Whether the column has agreed wages, of which the days' share is still to be paid. */
export const isAgreed = (table: StaffTable, column: number): boolean => measureOf(table, column) === 'month';

/** A wage in tens of lira may be somebody's full one, though it happens to look like the share of another. */
export function mayBeAgreed(table: StaffTable, column: number): boolean {
  const wage = table.amounts(column);
  return (
    !shownByLastWage(table, wage) &&
    table.places.some(
      (place) => table.part(place) < 1 && wage(place) >= table.leastWage && wage(place) % TEN_LIRA === 0,
    )
  );
}

/** What somebody was last paid for a whole month shows whether a part of one stands there with it, or with its share. */
function shownByLastWage({ staff, part }: StaffTable, wage: Amount): Measure | null {
  const whole = staff.flatMap(({ wageBefore }, place) =>
    part(place) === 1 && wageBefore ? [wage(place) > wageBefore] : [],
  );
  // 25 days of a wage that was raised by a fifth come to the former one. Fewer would take more than any raise.
  const areRaised = whole.length > 0 && whole.every(Boolean);
  const told = staff.flatMap(({ wageBefore = 0 }, place) => {
    const share = part(place);
    if (share === 1 || !wageBefore) return [];
    if (wage(place) === wageBefore) return areRaised && share * MUCH_MORE >= 1 ? [] : 'month';
    return Math.abs(wage(place) - wageBefore * share) <= HALF_LIRA ? 'days' : [];
  });
  const [only, another] = new Set(told);
  return another ? null : (only ?? null);
}

/** Null where the amounts don't show it. */
export function measureOf(table: StaffTable, column: number): Measure | null {
  const places = table.places.filter(
    (place) => table.amounts(column)(place) > 0 && Number.isInteger(table.staff[place]?.days ?? 0),
  );
  if (isBesideAgreed(table, column, places)) return 'days';
  const wages = new WagesOfParts(table, column, places);
  return shownByLastWage(table, table.amounts(column)) ?? wages.measure();
}

/** Another column has more than this one of just those who worked a part of the month. */
function isBesideAgreed(table: StaffTable, column: number, places: readonly number[]): boolean {
  const wage = table.amounts(column);
  return table.filled().some((other) => {
    const agreed = table.amounts(other);
    return (
      isGrossHeading(table.headings[other] ?? '') &&
      places.every((place) =>
        table.part(place) === 1 ? agreed(place) <= wage(place) : agreed(place) > wage(place),
      )
    );
  });
}

class WagesOfParts {
  readonly #table: StaffTable;
  readonly #wage: Amount;
  readonly #inPart: readonly number[];
  /** What colleagues have for the whole month. */
  readonly #fullWages: readonly number[];
  /** No colleague works part time, and nobody has a full wage for a part of the month. */
  readonly #areAllFull: boolean;

  constructor(table: StaffTable, column: number, places: readonly number[]) {
    this.#table = table;
    this.#wage = table.amounts(column);
    this.#inPart = places.filter((place) => table.part(place) < 1);
    this.#fullWages = places.filter((place) => table.part(place) === 1).map(this.#wage);
    this.#areAllFull =
      this.#fullWages.length > 1 &&
      this.#fullWages.every((one) => one >= table.leastWage) &&
      !this.#inPart.some((place) => this.#hasFullWage(place));
  }

  measure(): Measure | null {
    const { leastWage, staff } = this.#table;
    const [wage, inPart] = [this.#wage, this.#inPart];
    const isLess = (place: number) => wage(place) < leastWage;
    if (this.#areAllFull && inPart.some((place) => isLess(place) && !this.#isPartTimer(place))) return 'days';
    const told = inPart.flatMap((place) => this.#toldBy(place) ?? []);
    if (told.includes('month')) {
      // Hardly anybody's days come to just the least wage.
      const isLeast = inPart.some((place) => wage(place) === leastWage);
      // By chance an agreed wage is what a colleague's comes to for those days.
      const countsNobody = !staff.some(({ isCounted }) => isCounted);
      return isLeast || countsNobody || !told.includes('days') ? 'month' : null;
    }
    // A round amount may be agreed all the same, and less than the least wage is the days' or a part-timer's.
    const isSure = (place: number) => isLess(place) || wage(place) % ROUND_WAGE !== 0;
    const isSettled = inPart.filter((place) => !isLess(place)).length <= told.length;
    return leastWage > 0 && isSettled && inPart.every(isSure) ? 'days' : null;
  }

  #hasFullWage(place: number): boolean {
    return this.#fullWages.includes(this.#wage(place)) || this.#wage(place) === this.#table.leastWage;
  }

  #isPartTimer(place: number): boolean {
    return saysPartTime(this.#table.staff[place]?.row ?? []);
  }

  /** What one who worked a part of the month shows beside his colleagues. */
  #toldBy(place: number): Measure | 'perhaps days' | null {
    const { leastWage, staff, part } = this.#table;
    const own = this.#wage(place);
    const parts = [part(place), partOf(staff[place]?.premiumDays ?? null)].filter((one) => one < 1);
    // The pay of the days may have been rounded to whole lira.
    const isNear = (full: number) => parts.some((one) => Math.abs(own / one - full) <= HALF_LIRA / one);
    if (this.#hasFullWage(place)) return 'month';
    if (this.#isPartTimer(place)) return null;
    // So little is a part-timer's wage, or that of the days: it says nothing of the others.
    if (own < leastWage)
      return this.#areAllFull || (part(place) !== HALF_MONTH && isNear(leastWage)) ? 'days' : null;
    return this.#fullWages.some(isNear) ? 'days' : this.#toldByRoundness(place);
  }

  /** A round amount was agreed, unless a round wage's share for the days comes to it. */
  #toldByRoundness(place: number): Measure | 'perhaps days' | null {
    const { leastWage, staff, part, monthLength } = this.#table;
    const [own, full] = [this.#wage(place), this.#wage(place) / part(place)];
    const isRound = own % ROUND_WAGE === 0;
    const isRoundest = own % ROUNDEST_WAGE === 0;
    const isCounted = staff[place]?.isCounted === true;
    // "60.000" for ten days among wages of 45.000: nobody there earns 180.000.
    const isTooMuch = this.#fullWages.length > 0 && full > MUCH_MORE * Math.max(...this.#fullWages, own);
    const isShareOf = (unit: number, share: number) => isNearMultiple(own / share, unit, HALF_LIRA / share);
    // Of 31 days with three missing 28 are counted, and 27 of 30 are paid: 48.600 of 54.000.
    const paidPart = part(place) - (monthLength - FULL_MONTH) / FULL_MONTH;
    // An agreed wage comes to such a share by chance, too.
    if (isCounted && !isTooMuch && !isRoundest && isShareOf(ROUNDEST_WAGE, paidPart))
      return isRound ? 'perhaps days' : 'days';
    // A list that counts nobody's days of pay holds agreed wages.
    if (isRound && !isCounted) return 'month';
    if (isRound !== isShareOf(ROUND_WAGE, part(place))) return isRound ? 'month' : 'days';
    // Wages that were raised by a rate are agreed in kuruş, and hardly any days come to whole lira.
    const areRaised =
      leastWage > 0 && this.#fullWages.some((one) => one > leastWage && one % ROUND_WAGE !== 0);
    const isWhole = leastWage > 0 && own % WHOLE_LIRA === 0;
    if (!isRound) return (areRaised || isWhole) && !isCounted ? 'month' : null;
    // Of 58.000 and 72.500 the first was agreed.
    return isTooMuch || (isRoundest && !isShareOf(ROUNDEST_WAGE, part(place))) ? 'month' : null;
  }
}
