import { isDecimal } from '#shared/money/decimal.ts';
import { compareText } from '#shared/text/folding.ts';
import type { ColumnValue, DataColumn } from './columns.ts';

export interface SortState {
  columnId: string;
  descending: boolean;
}

/** Upwards, then downwards, then as the rows came. */
export function nextSort(sort: SortState | null, columnId: string): SortState | null {
  if (sort?.columnId !== columnId) return { columnId, descending: false };
  return sort.descending ? null : { columnId, descending: true };
}

const isEmpty = (value: ColumnValue) => value === null || value === undefined || value === '';

function compareValues(a: ColumnValue, b: ColumnValue): number {
  if (isDecimal(a) && isDecimal(b)) return a.comparedTo(b);
  if (typeof a === 'string' && typeof b === 'string') return compareText(a, b);
  if (a === b || isEmpty(a) || isEmpty(b)) return 0;
  return Number(a) - Number(b);
}

/** The rows in the order of a column; those without a value stand last either way. */
export function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly DataColumn<Row>[],
  sort: SortState | null,
): readonly Row[] {
  const read = sort && columns.find(({ id }) => id === sort.columnId)?.accessorFn;
  if (!read) return rows;
  const direction = sort.descending ? -1 : 1;
  return rows
    .map((row) => ({ row, value: read(row) }))
    .sort(
      (a, b) =>
        Number(isEmpty(a.value)) - Number(isEmpty(b.value)) || direction * compareValues(a.value, b.value),
    )
    .map(({ row }) => row);
}
