import { ArchiveIcon, ArchiveRestoreIcon, type LucideIcon, Trash2Icon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { BulkBar, type BulkBarAction, type BulkKind } from '#kit/selection/bulk-bar.tsx';
import { BulkResultDialog } from '#kit/selection/bulk-result-dialog.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore } from '#kit/selection/selection-store.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import {
  BULK_DELETE_CONFIRM_TEXT,
  type BulkItem,
  type BulkOutcome,
} from '#shared/contracts/sirket/archiving.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../app/api/hooks.ts';

const KINDS: Readonly<Record<BulkKind, { label: string; confirm: string; icon: LucideIcon }>> = {
  arsivle: { label: 'Arşive al', confirm: 'Arşive al', icon: ArchiveIcon },
  geri: { label: 'Seçilileri geri al', confirm: 'Arşivden çıkar', icon: ArchiveRestoreIcon },
  sil: { label: 'Kalıcı sil', confirm: 'Kalıcı sil', icon: Trash2Icon },
};
const KIND_ORDER: readonly BulkKind[] = ['arsivle', 'geri', 'sil'];

interface RowAction<Row> {
  /** Stands on the button in place of the usual words. */
  label?: string;
  /** What the action will do to the ticked rows, in the dialog that asks for the reason. */
  describe(rows: readonly Row[]): ReactNode;
  /** Why a ticked row is left out from the start; null lets it take part. */
  refusalOf?(row: Row): string | null;
  /** What became of the rows: "işlendi". */
  done?: string;
}

interface Options<Row> {
  namespace: 'companies' | 'periods';
  /** What a row is, by itself and as an object: "şirket", "şirketi". */
  noun: string;
  object: string;
  /** The rows that the filters leave. */
  shown: readonly Row[];
  labelOf(row: Row): string;
  actions: Readonly<Partial<Record<BulkKind, RowAction<Row>>>>;
  /** Ticks rows of one kind at once. */
  extraSelection?: { label: string; ids: readonly string[] };
  /** Another way to delete the ticked rows, with a window of its own. */
  furtherDeletion?: { label: string; run(rows: readonly Row[]): void };
}

/** Ticking rows and archiving, restoring or deleting them together: a table's column and bar, and their dialogs. */
export function useBulkActions<Row extends BulkItem>({
  namespace,
  noun,
  object,
  shown,
  labelOf,
  actions,
  extraSelection,
  furtherDeletion,
}: Options<Row>): { column: DataColumn<Row>; bar: ReactNode; dialogs: ReactNode } {
  const [store] = useState(() => new SelectionStore());
  const [result, setResult] = useState<BulkOutcome | null>(null);
  const { reasonFor } = usePermission();
  const archive = useApiMutation(`${namespace}.bulkArchive`);
  const restore = useApiMutation(`${namespace}.bulkRestore`);
  const remove = useApiMutation(`${namespace}.bulkDelete`);

  const send = (kind: BulkKind, change: { items: BulkItem[]; reason: string }) => {
    switch (kind) {
      case 'arsivle':
        return archive.mutateAsync(change);
      case 'geri':
        return restore.mutateAsync(change);
      case 'sil':
        return remove.mutateAsync({ ...change, confirm: BULK_DELETE_CONFIRM_TEXT });
    }
  };
  const takingPart = (kind: BulkKind, rows: readonly Row[]) =>
    rows.filter((row) => !actions[kind]?.refusalOf?.(row));
  const { ask, dialog } = useReasonAction<{ kind: BulkKind; rows: readonly Row[] }, BulkOutcome>({
    title: ({ kind, rows }) =>
      `${formatInteger(takingPart(kind, rows).length)} ${object} ${KINDS[kind].confirm.toLocaleLowerCase('tr')}`,
    description: ({ kind, rows }) => actions[kind]?.describe(rows),
    confirmLabel: ({ kind }) => KINDS[kind].confirm,
    destructive: ({ kind }) => kind === 'sil',
    async run({ kind, rows }, reason) {
      const items = takingPart(kind, rows).map(({ id, version }) => ({ id, version }));
      const outcome = await send(kind, { items, reason });
      store.clear();
      if (outcome.skipped) setResult(outcome);
      return outcome;
    },
    success: ({ kind }, { done, skipped }) =>
      skipped ? null : `${formatInteger(done)} ${noun} ${actions[kind]?.done ?? 'işlendi'}.`,
  });

  const tickedRows = () => shown.filter(({ id }) => store.has(id));
  const run = (kind: BulkKind) => {
    const rows = tickedRows();
    const [first] = rows;
    if (takingPart(kind, rows).length) ask({ kind, rows });
    else if (first) notifyInfo(actions[kind]?.refusalOf?.(first) ?? '');
  };
  const visibleIds = shown.map(({ id }) => id);
  const offered = KIND_ORDER.filter((kind) => actions[kind]).map(
    (kind): BulkBarAction => ({
      kind,
      ...KINDS[kind],
      label: actions[kind]?.label ?? KINDS[kind].label,
      disabledReason: reasonFor(kind === 'geri' ? 'edit' : 'delete', 'yonetim'),
      run: () => run(kind),
    }),
  );
  if (furtherDeletion) {
    const { label, run: runOn } = furtherDeletion;
    offered.push({ kind: 'sil', label, icon: Trash2Icon, run: () => runOn(tickedRows()) });
  }
  return {
    column: selectionColumn<Row>({ store, visibleIds, labelOf }),
    bar: (
      <BulkBar
        store={store}
        visibleIds={visibleIds}
        noun={noun}
        actions={offered}
        extraSelection={extraSelection}
      />
    ),
    dialogs: (
      <>
        {dialog}
        <BulkResultDialog result={result} title="Bazı kayıtlar atlandı" onClose={() => setResult(null)} />
      </>
    ),
  };
}
