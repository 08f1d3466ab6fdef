// The tables of law 6183, articles 48 and 48/A, which the ledger keeps as texts. One wrong part refuses a whole table.
import type { Decimal } from '../../money/decimal.ts';
import { parameterDecimal } from '../../parametre/versions.ts';

/**
 * One step of the table: an amount and the number of months that goes with it.
 */
export interface SureBandi {
  limit: Decimal;
  months: number;
}

export interface DereceSatiri {
  /** None for the open row. */
  bound: Decimal | null;
  /**
   * A whole number of at least 1, since countOf refuses zero.
   */
  degree: number;
}

/**
 * A range of degrees with both ends included. A single number such as "3" gives min 3 and max 3.
 */
export interface SureFaizBandi {
  min: number;
  max: number;
  /** The longest first. */
  rows: { months: number; factor: Decimal }[];
}

const numberOf = (value: string) => parameterDecimal({ value });
/**
 * Accepts digits only, so "1,5" and "-1" give null. Zero gives null too, through the `||`.
 */
const countOf = (text: string) => (/^\d+$/.test(text) && Number(text)) || null;

/** Reads a list whose parts have two halves. */
function pairs<Row>(
  text: string,
  between: string,
  within: string,
  read: (left: string, right: string) => Row | null,
): Row[] | null {
  // Blank parts are dropped before counting, so a semicolon at the end does no harm.
  const parts = text.split(between).filter((part) => part.trim());
  const rows = parts.flatMap((part) => {
    // A part without the inner separator leaves `right` undefined, and one with two of them fills
    // `more`; both are refused.
    const [left = '', right, ...more] = part.split(within).map((half) => half.trim());
    return (right === undefined || more.length ? null : read(left, right)) ?? [];
  });
  // A refused part adds no row, so unequal counts reveal it. A text without parts gives null as
  // well, not an empty table.
  return rows.length && rows.length === parts.length ? rows : null;
}

/** "0.5|36; 1|18" */
export const parseSureBantlari = (text: string): SureBandi[] | null =>
  pairs(text, ';', '|', (left, right) => {
    const [limit, months] = [numberOf(left), countOf(right)];
    return limit && months ? { limit, months } : null;
  })?.sort((a, b) => a.limit.comparedTo(b.limit)) ?? null;

/** "1|1; 2|2; +|3" */
export const parseDereceler = (text: string): DereceSatiri[] | null =>
  pairs(text, ';', '|', (left, right) => {
    const [bound, degree] = [numberOf(left), countOf(right)];
    return degree && (bound || left === '+') ? { bound, degree } : null;
  });

/** "0-2:36@1/12@2; 3:24@1" */
export const parseSureFaizTablosu = (text: string): SureFaizBandi[] | null =>
  pairs(text, ';', ':', (range, terms) => {
    // A range that doesn't match leaves both ends undefined. They become NaN, and the `min <= max`
    // test below then fails, as it does for "3-1".
    const [, first, last = first] = /^(\d+)(?:\s*-\s*(\d+))?$/.exec(range) ?? [];
    const [min, max] = [Number(first), Number(last)];
    const rows = pairs(terms, '/', '@', (left, right) => {
      const [months, factor] = [countOf(left), numberOf(right)];
      return months && factor ? { months, factor } : null;
    });
    return rows && min <= max ? { min, max, rows: rows.sort((a, b) => b.months - a.months) } : null;
  });

/**
 * Bounds are inclusive and the rows may stand in any order. With "2|2; +|3; 1|1" a ratio of 1
 * gives 1, 1.5 gives 2 and 7 falls to the open row, 3. Without an open row, 7 gives null.
 */
export function kaldiracDerecesi(ratio: Decimal, rows: readonly DereceSatiri[]): number | null {
  const reached = rows.flatMap(({ bound, degree }) =>
    bound?.greaterThanOrEqualTo(ratio) ? { bound, degree } : [],
  );
  const [lowest] = reached.sort((a, b) => a.bound.comparedTo(b.bound));
  return (lowest ?? rows.find(({ bound }) => !bound))?.degree ?? null;
}
