// Which columns of a list come to the same as others in each of its rows: that holds whatever they are called.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { numberIn } from './cells.ts';

export interface Table {
  texts: readonly string[];
  below: readonly Row[];
  /** The columns of money. */
  money: readonly number[];
  /** What is left in each row is all of another column: nothing was spent. */
  isAllLeft?: boolean;
}

/** Columns of which both sides come to the same in each row. */
export type Relation = readonly [readonly number[], readonly number[]];

/** More of them may come to each other by chance. */
const MOST_COLUMNS = 9;

export const sumOf = (row: Row, columns: readonly number[]): Decimal =>
  columns.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/**
 * All ways in which some columns make others in each row, read from either side, without those that follow from shorter ones. A
 * single row, or the same one again, proves nothing.
 */
export function relationsIn({ below, money: given }: Pick<Table, 'below' | 'money'>): Relation[] {
  // What holds nothing adds up to anything.
  const money = given.filter((column) => below.some((row) => !numberIn(row, column).isZero()));
  const rows = below.map((row) => money.map((column) => Math.round(numberIn(row, column).toNumber() * 100)));
  if (money.length < 3 || money.length > MOST_COLUMNS || new Set(rows.map(String)).size < 2) return [];
  const found = Array.from({ length: 3 ** money.length }, (_, way) =>
    money.map((_column, at) => (Math.floor(way / 3 ** at) % 3) - 1),
  ).filter(
    (signs) =>
      signs.find(Boolean) === 1 &&
      signs.filter(Boolean).length > 2 &&
      signs.includes(-1) &&
      rows.every((row) => row.reduce((sum, value, at) => sum + value * (signs[at] ?? 0), 0) === 0),
  );
  const holds = (signs: readonly number[], others: readonly number[]) =>
    signs !== others && others.every((sign, at) => !sign || signs[at]);
  const sideOf = (signs: readonly number[], side: number) => money.filter((_, at) => signs[at] === side);
  return found
    .filter((signs) => !found.some((others) => holds(signs, others)))
    .flatMap((signs) => [
      [sideOf(signs, 1), sideOf(signs, -1)],
      [sideOf(signs, -1), sideOf(signs, 1)],
    ]);
}
