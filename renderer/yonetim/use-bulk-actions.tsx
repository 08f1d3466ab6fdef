import { ArchiveIcon, ArchiveRestoreIcon, type LucideIcon, Trash2Icon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { BulkBar, type BulkKind } from '#kit/selection/bulk-bar.tsx';
import { BulkResultDialog } from '#kit/selection/bulk-result-dialog.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore } from '#kit/selection/selection-store.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { BULK_DELETE_CONFIRM_TEXT, type BulkItem, type BulkOutcome } from '#shared/contracts/archiving.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../app/api/hooks.ts';

const KINDS: Readonly<Record<BulkKind, { label: string; confirm: string; icon: LucideIcon }>> = {
  arsivle: { label: 'Arşive al', confirm: 'Arşive al', icon: ArchiveIcon },
  geri: { label: 'Seçilileri geri al', confirm: 'Arşivden çıkar', icon: ArchiveRestoreIcon },
  sil: { label: 'Kalıcı sil', confirm: 'Kalıcı sil', icon: Trash2Icon },
};

interface Options<Row> {
  namespace: 'companies' | 'periods';
  /** What a row is, by itself and as an object: "şirket", "şirketi". */
  noun: string;
  object: string;
  /** The rows that the filters leave. */
  shown: readonly Row[];
  labelOf(row: Row): string;
  /** What the action will do to the rows, in the dialog that asks for the reason. */
  describe: Readonly<Record<BulkKind, (rows: readonly Row[]) => ReactNode>>;
}

/** Ticking rows and archiving, restoring or deleting them together: a table's column and bar, and their dialogs. */
export function useBulkActions<Row extends BulkItem>({
  namespace,
  noun,
  object,
  shown,
  labelOf,
  describe,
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
  const { ask, dialog } = useReasonAction<{ kind: BulkKind; rows: readonly Row[] }, BulkOutcome>({
    title: ({ kind, rows }) =>
      `${formatInteger(rows.length)} ${object} ${KINDS[kind].confirm.toLocaleLowerCase('tr')}`,
    description: ({ kind, rows }) => describe[kind](rows),
    confirmLabel: ({ kind }) => KINDS[kind].confirm,
    destructive: ({ kind }) => kind === 'sil',
    async run({ kind, rows }, reason) {
      const outcome = await send(kind, { items: rows.map(({ id, version }) => ({ id, version })), reason });
      store.clear();
      if (outcome.skipped) setResult(outcome);
      return outcome;
    },
    success: (_, { done, skipped }) => (skipped ? null : `${formatInteger(done)} ${noun} işlendi.`),
  });

  const visibleIds = shown.map(({ id }) => id);
  const actionOf = (kind: BulkKind) => ({
    kind,
    ...KINDS[kind],
    disabledReason: reasonFor(kind === 'geri' ? 'edit' : 'delete', 'yonetim'),
    run: () => ask({ kind, rows: shown.filter(({ id }) => store.has(id)) }),
  });
  return {
    column: selectionColumn<Row>({ store, visibleIds, labelOf }),
    bar: (
      <BulkBar
        store={store}
        visibleIds={visibleIds}
        noun={noun}
        actions={[actionOf('arsivle'), actionOf('geri'), actionOf('sil')]}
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
