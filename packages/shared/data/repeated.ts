// What two people may have entered as two records, in other words or with a rounded amount.
import { daysBetween } from '../dates/iso-date.ts';
import { serialKey, valueKey } from '../text/folding.ts';

/** A record that may be another one once more, with the reason and the way to settle it. */
export interface Doubted {
  doubt?: string | undefined;
}

export interface Repeated<Row> {
  /** The earlier one in the list. */
  first: Row;
  row: Row;
}

/** One writes down the day of the agreement or the due day, another the business day on which the money moved. */
const DAYS_APART = 3;
const FIRST_DAY = '2000-01-01';
export const isNear = (a: string, b: string): boolean =>
  Math.abs(daysBetween(a, b) ?? Infinity) <= DAYS_APART;

/** Neither of them says otherwise. */
export const mayEqual = (a: string | null | undefined, b: string | null | undefined): boolean =>
  !a || !b || a === b;

/** Who rounds loses less than a hundredth. */
const ROUNDING = 100;
/** From one lira on, in kuruş. */
const ROUNDED_TO = [100, 1_000, 10_000, 100_000, 1_000_000, 10_000_000, 100_000_000];

/** The same amount, or one of them is the other without its last digits. */
export function isSameAmount(one: number | bigint, other: number | bigint): boolean {
  const [a, b] = [Number(one), Number(other)];
  if (a === b) return true;
  const apart = Math.abs(a - b);
  const least = Math.min(a, b);
  return ROUNDED_TO.some(
    (unit) => apart < unit && unit * ROUNDING <= least && (a % unit === 0) !== (b % unit === 0),
  );
}

/** Each row with the first before it that may be the same one. Only rows with one key and one amount are compared. */
export function repeatedIn<Row>(
  rows: readonly Row[],
  {
    keyOf,
    dayOf,
    amountsOf,
    isSame,
  }: {
    keyOf(row: Row): string;
    /** Where they have to be near: then only those of neighbouring days are compared. */
    dayOf?(row: Row): string;
    /** Some records have several: what was borrowed, and what is owed. */
    amountsOf(row: Row): readonly (number | bigint)[];
    isSame(a: Row, b: Row): boolean;
  },
): Repeated<Row>[] {
  const firsts = new Map<Row, number>();
  const entries = rows.flatMap((row, index) => {
    const key = keyOf(row);
    const day = dayOf ? (daysBetween(FIRST_DAY, dayOf(row)) ?? 0) : 0;
    const span = Math.floor(day / (DAYS_APART + 1));
    // Near days lie in one span or in two that follow each other, so each row stands in its own and in the next one.
    const places = dayOf ? [`${key}:${span}`, `${key}:${span + 1}`] : [key];
    return amountsOf(row).flatMap((minor) =>
      places.map((place) => ({ place, row, index, day, amount: Number(minor) })),
    );
  });
  for (const group of Map.groupBy(entries, ({ place }) => place).values()) {
    group.sort((a, b) => a.amount - b.amount);
    group.forEach((one, place) => {
      for (let before = place - 1; before >= 0; before--) {
        const other = group[before];
        if (!other || other.amount * (ROUNDING + 1) < one.amount * ROUNDING) break;
        if (other.row === one.row || Math.abs(other.day - one.day) > DAYS_APART) continue;
        if (!isSameAmount(other.amount, one.amount)) continue;
        const [first, later] = other.index < one.index ? [other, one] : [one, other];
        const known = firsts.get(later.row);
        if ((known === undefined || first.index < known) && isSame(first.row, later.row))
          firsts.set(later.row, first.index);
      }
    });
  }
  return rows.flatMap((row) => {
    const first = rows[firsts.get(row) ?? -1];
    return first ? [{ first, row }] : [];
  });
}

/** The first record that says the same as one before it. Where both bear a reference of their own, they are two. */
export const copyAmong = <Row>(
  rows: readonly Row[],
  told: (row: Row) => readonly (string | number | null)[],
  referencesOf: (row: Row) => readonly (string | null)[] = () => [],
): Row | undefined =>
  repeatedIn(rows, {
    keyOf: (row) =>
      JSON.stringify(told(row).map((value) => (typeof value === 'string' ? valueKey(value) : value))),
    amountsOf: () => [0],
    isSame(a, b) {
      const others = referencesOf(b);
      return referencesOf(a).every((one, index) =>
        mayEqual(one && serialKey(one), others[index] && serialKey(others[index])),
      );
    },
  })[0]?.row;

/** The rows, with a doubt on each that repeats another one. */
export function withDoubts<Row extends object>(
  rows: readonly Row[],
  repeated: readonly Repeated<Row>[],
  doubtOf: (pair: Repeated<Row>) => string,
): (Row & Doubted)[] {
  const doubts = new Map(repeated.map((pair) => [pair.row, doubtOf(pair)]));
  return rows.map((row) => (doubts.has(row) ? { ...row, doubt: doubts.get(row) } : row));
}
