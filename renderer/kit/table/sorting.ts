import { useState } from 'react';
import { byValue, type ListOrder } from '#shared/data/list-order.ts';
import type { DataColumn } from './columns.ts';

export interface SortState {
  columnId: string;
  descending: boolean;
}

/** Upwards, then downwards, then as the rows came. */
export function nextSort(sort: SortState | null, columnId: string): SortState | null {
  if (sort?.columnId !== columnId) return { columnId, descending: false };
  return sort.descending ? null : { columnId, descending: true };
}

/** The rows in the order of a column; those without a value stand last either way. */
export function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly DataColumn<Row>[],
  sort: SortState | null,
): readonly Row[] {
  const read = sort && columns.find(({ id }) => id === sort.columnId)?.accessorFn;
  if (!read) return rows;
  return rows
    .map((row) => ({ row, value: read(row) }))
    .sort(byValue(sort.descending))
    .map(({ row }) => row);
}

/** How a table of one page is sorted. */
export interface PageOrder {
  sort: SortState | null;
  /** By this column the program sorts all pages; by any other the table sorts the rows that it holds. */
  isOfAllPages(columnId: string): boolean;
  onSort(sort: SortState | null): void;
}

/** For a list that comes in pages: its operation is asked with `order`, its table gets `pageOrder`. `columns` names those of the operation by their ids in the table. */
export function usePageOrder<Column extends string>(columns: Readonly<Record<string, Column>>) {
  const [sort, onSort] = useState<SortState | null>(null);
  const isOfAllPages = (columnId: string) => Object.hasOwn(columns, columnId);
  const by = sort && isOfAllPages(sort.columnId) ? columns[sort.columnId] : undefined;
  const order: ListOrder<Column> | null = by && sort ? { by, descending: sort.descending } : null;
  const pageOrder: PageOrder = { sort, isOfAllPages, onSort };
  return { order, pageOrder };
}
