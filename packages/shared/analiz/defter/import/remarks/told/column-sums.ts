// Columns whose figures follow from others: their sides, sums and shares.

import { type Decimal, ZERO } from '../../../../../money/decimal.ts';
import type { Row } from '../../../../../sheets/sheet.ts';
import { formatMoney } from '../../../../../text/display.ts';
import { SALES_KINDS } from '../../../entries.ts';
import { numberIn } from '../../headings/cells.ts';
import type { KindColumn } from '../../kinds/kind-column.ts';

export const isIncome = ({ kind }: KindColumn) => kind !== null && SALES_KINDS.includes(kind);

export const isSpent = ({ kind }: KindColumn) => kind !== null && !SALES_KINDS.includes(kind);

export const LARGEST_SHARE = 0.5;

const ROUNDED = 0.02;

const FEWEST_ALIKE = 3;

/** What is the same share of different sales is a commission, whatever it is called. */
export function isShareOf(rows: readonly Row[], part: number, whole: number): boolean {
  const filled = rows.filter((row) => !numberIn(row, part).isZero() || !numberIn(row, whole).isZero());
  const [first] = filled;
  if (!first || numberIn(first, whole).isZero()) return false;
  const share = numberIn(first, part).div(numberIn(first, whole));
  return (
    share.gt(0) &&
    share.lte(LARGEST_SHARE) &&
    new Set(filled.map((row) => numberIn(row, whole).toString())).size > 1 &&
    filled.every((row) => numberIn(row, whole).times(share).minus(numberIn(row, part)).abs().lte(ROUNDED))
  );
}

/** What a patient paid is his glasses less what the institution paid of them: two rows that agree are no chance. */
export function isLeftOfThree(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const others = all.filter((other) => other.column < one.column && !other.isReturned);
  const whole = rows.map((row) => numberIn(row, one.column));
  if (isSpent(one) || new Set(whole.filter((value) => !value.isZero()).map(String)).size < 2) return false;
  const received = others.filter((other) => !isSpent(other));
  return received.some((less) =>
    received.some((first, at) =>
      received.slice(at + 1).some(
        (second) =>
          first !== less &&
          second !== less &&
          rows.every((row, place) =>
            numberIn(row, first.column)
              .plus(numberIn(row, second.column))
              .minus(numberIn(row, less.column))
              .eq(whole[place] ?? ZERO),
          ),
      ),
    ),
  );
}

/** Those right before a column to which they add up: in two different rows that is no chance. */
export function partsBefore(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
): readonly KindColumn[] {
  const own = rows.map((row) => numberIn(row, one.column));
  const before = all.filter((other) => other.column < one.column);
  const areParts = (parts: readonly KindColumn[]) =>
    parts.filter((part) => !sumOfRows(rows, [part]).isZero()).length > 1 &&
    own.every((value, at) => sumOfRows(rows.slice(at, at + 1), parts).eq(value));
  return new Set(own.filter((value) => !value.isZero()).map(String)).size > 1
    ? (before.map((_, first) => before.slice(first)).find(areParts) ?? [])
    : [];
}

/** "Genel" behind a fee and the way to its client. */
export const isSumOfBefore = (rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean =>
  partsBefore(
    rows,
    one,
    all.filter((other) => isSpent(other) === isSpent(one)),
  ).length > 0;

/** A month's rent as the fee for letting a home: more than chance makes two columns of different amounts the same. */
export function isCopy(rows: readonly Row[], { column }: KindColumn, all: readonly KindColumn[]): boolean {
  const amounts = rows.map((row) => numberIn(row, column));
  return (
    new Set(amounts.filter((amount) => !amount.isZero()).map(String)).size >= FEWEST_ALIKE &&
    all.some(
      (other) =>
        other.column < column && rows.every((row, at) => numberIn(row, other.column).eq(amounts[at] ?? ZERO)),
    )
  );
}

export const sumOfRows = (rows: readonly Row[], columns: readonly { column: number }[]): Decimal =>
  rows.reduce(
    (sum, row) => columns.reduce((whole, { column }) => whole.plus(numberIn(row, column)), sum),
    ZERO,
  );

export const sumIn = (rows: readonly Row[], columns: readonly { column: number }[]): string =>
  formatMoney(sumOfRows(rows, columns));
