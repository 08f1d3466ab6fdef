// Lists are sorted by a column in the window and, where only a page of them is sent there, in the program: both alike.
import { type Decimal, isDecimal } from '../money/decimal.ts';
import { compareText } from '../text/folding.ts';
import { type Steps, sortedInSteps } from './steps.ts';

/** What a row has in the column by which it is sorted. */
export type SortValue = string | number | bigint | boolean | Date | Decimal | null | undefined;

export interface ListOrder<Column extends string = string> {
  by: Column;
  descending: boolean;
}

const isEmpty = (value: SortValue) => value === null || value === undefined || value === '';

function compareValues(a: SortValue, b: SortValue): number {
  if (isDecimal(a) && isDecimal(b)) return a.comparedTo(b);
  if (typeof a === 'string' && typeof b === 'string') return compareText(a, b);
  if (a === b || isEmpty(a) || isEmpty(b)) return 0;
  return Number(a) - Number(b);
}

/** Rows without a value stand last either way. */
export const byValue =
  (descending: boolean) =>
  (a: { value: SortValue }, b: { value: SortValue }): number =>
    Number(isEmpty(a.value)) - Number(isEmpty(b.value)) ||
    (descending ? -1 : 1) * compareValues(a.value, b.value);

/** Without an order the rows stay as they came; equal ones always do. */
export function* orderedInSteps<Row, Column extends string>(
  rows: readonly Row[],
  order: ListOrder<Column> | null,
  values: Readonly<Record<Column, (row: Row) => SortValue>>,
): Steps<readonly Row[]> {
  if (!order) return rows;
  const read = values[order.by];
  const sorted = yield* sortedInSteps(
    rows.map((row) => ({ row, value: read(row) })),
    byValue(order.descending),
  );
  return sorted.map(({ row }) => row);
}
