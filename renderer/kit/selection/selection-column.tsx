/*
 * Builds a table column whose boxes read and change a shared `SelectionStore`. The boxes subscribe
 * by themselves, so a tick needs no new column definition. A row's box follows its own id, while
 * the header's box counts the ticked ones among the visible rows.
 */
import { Checkbox } from '../primitives/choice.tsx';
import type { DataColumn } from '../table/columns.ts';
import { type SelectionStore, useSelected, useSelectionVersion } from './selection-store.ts';

const SELECT_ALL = 'Görünenlerin tümünü seç';

interface Options<Row> {
  store: SelectionStore;
  visibleIds: readonly string[];
  labelOf(row: Row): string;
}

/** The column of tick boxes with which a table begins. */
export const selectionColumn = <Row extends { id: string }>({
  store,
  visibleIds,
  labelOf,
}: Options<Row>): DataColumn<Row> => ({
  id: 'secim',
  header: <SelectAllBox store={store} visibleIds={visibleIds} />,
  cell: (row) => <RowBox store={store} id={row.id} label={labelOf(row)} />,
  meta: { exportable: false, alwaysShown: true },
});

function RowBox({ store, id, label }: { store: SelectionStore; id: string; label: string }) {
  return (
    <Checkbox
      className="block"
      aria-label={`${label} satırını seç`}
      checked={useSelected(store, id)}
      onCheckedChange={() => store.toggle(id)}
    />
  );
}

function SelectAllBox({ store, visibleIds }: Pick<Options<never>, 'store' | 'visibleIds'>) {
  // The result isn't needed, but the subscription is: without it `store.has` below would not be
  // asked again after a tick.
  useSelectionVersion(store);
  const selected = visibleIds.filter((id) => store.has(id)).length;
  // Of 3 visible rows, 0 ticked gives false, 2 'indeterminate' and 3 true. `selected > 0` keeps an
  // empty table from counting as full. A click on a half-filled box ticks the rest.
  const all = selected > 0 && selected === visibleIds.length;
  return (
    <Checkbox
      className="block"
      aria-label={SELECT_ALL}
      title={SELECT_ALL}
      disabled={!visibleIds.length}
      checked={all || (selected > 0 && 'indeterminate')}
      onCheckedChange={() => store.setMany(visibleIds, !all)}
    />
  );
}
