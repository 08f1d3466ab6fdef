import { useMemo, useState } from 'react';
import { readStored, writeStored } from '../stored.ts';
import type { DataColumn } from './columns.ts';
import { nextSort, type PageOrder, type SortState, sortRows } from './sorting.ts';

const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

const keyOf = (storageKey: string) => `zv.tablo.${storageKey}`;

/** The columns that the user has put away, remembered for each table that has a storage key. */
function useHiddenColumns(storageKey: string | undefined) {
  const [hidden, setHidden] = useState<readonly string[]>(() =>
    storageKey ? readStored<readonly string[]>(keyOf(storageKey), [], isTextList) : [],
  );
  const toggle = (id: string) => {
    const next = hidden.includes(id) ? hidden.filter((other) => other !== id) : [...hidden, id];
    setHidden(next);
    if (storageKey) writeStored(keyOf(storageKey), next);
  };
  return { hidden, toggle };
}

export interface TableState<Row> {
  /** In the order in which they are shown. */
  rows: readonly Row[];
  visibleColumns: readonly DataColumn<Row>[];
  hiddenColumnIds: readonly string[];
  toggleColumn(id: string): void;
  sort: SortState | null;
  /** What the table holds is a page of a list that is sorted as a whole. */
  isWhole: boolean;
  sortBy(columnId: string): void;
}

export function useTableState<Row>(
  data: readonly Row[],
  columns: readonly DataColumn<Row>[],
  storageKey: string | undefined,
  pageOrder?: PageOrder,
): TableState<Row> {
  const [own, setOwn] = useState<SortState | null>(null);
  const sort = pageOrder ? pageOrder.sort : own;
  const setSort = pageOrder?.onSort ?? setOwn;
  const isWhole = sort !== null && pageOrder?.isOfAllPages(sort.columnId) === true;
  const { hidden, toggle } = useHiddenColumns(storageKey);
  const rows = useMemo(
    () => (isWhole ? data : sortRows(data, columns, sort)),
    [data, columns, sort, isWhole],
  );
  const visibleColumns = useMemo(() => columns.filter(({ id }) => !hidden.includes(id)), [columns, hidden]);
  return {
    rows,
    visibleColumns,
    hiddenColumnIds: hidden,
    toggleColumn: toggle,
    sort,
    isWhole,
    sortBy: (columnId) => setSort(nextSort(sort, columnId)),
  };
}
