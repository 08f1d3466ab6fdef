import type { ComponentProps } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { formatInteger } from '#shared/text/display.ts';
import { useBulkActions } from '../use-bulk-actions.tsx';
import { type ArchivedRow, deleteRefusal, planPermanentDelete } from './archived-rows.ts';
import { DELETE_ACTION } from './arsiv-ozeti.ts';

interface Props<Row>
  extends Pick<ComponentProps<typeof DataTable<Row>>, 'loading' | 'error' | 'onRetry' | 'toolbar'> {
  namespace: 'companies' | 'periods';
  /** What a row is: "şirket". */
  noun: string;
  /** Nothing of the kind is archived at all. */
  isEmpty: boolean;
  /** The rows that the filters leave. */
  shown: readonly Row[];
  columns: readonly DataColumn<Row>[];
  labelOf(row: Row): string;
}

/** Archived records of one kind, to restore or to delete for good. */
export function ArchiveTable<Row extends ArchivedRow>({
  namespace,
  noun,
  isEmpty,
  shown,
  columns,
  labelOf,
  ...table
}: Props<Row>) {
  const bulk = useBulkActions<Row>({
    namespace,
    noun,
    object: `${noun}i`,
    shown,
    labelOf,
    actions: {
      geri: {
        describe: () => 'Seçtikleriniz yeniden seçicilerde görünür ve kullanıma açılır.',
        // A company comes back open, also one that was closed before; a period keeps its state.
        done: namespace === 'companies' ? 'arşivden çıkarıldı; yeniden açık' : 'arşivden çıkarıldı',
      },
      sil: {
        label: DELETE_ACTION,
        describe: (rows) => <Plan {...planPermanentDelete(rows)} noun={noun} labelOf={labelOf} />,
        refusalOf: deleteRefusal,
        done: 'kalıcı silindi',
      },
    },
    extraSelection: {
      label: 'Boş olanları seç',
      ids: shown.filter(({ deletable }) => deletable).map(({ id }) => id),
    },
  });
  return (
    <>
      <DataTable
        {...table}
        storageKey={`yonetim.arsiv.${namespace}`}
        data={shown}
        columns={[bulk.column, ...columns]}
        getRowId={({ id }) => id}
        bulkBar={bulk.bar}
        emptyState={
          <EmptyState compact title={isEmpty ? `Arşivde ${noun} yok` : `Süzgeçlere uyan ${noun} yok`} />
        }
      />
      {bulk.dialogs}
    </>
  );
}

type PlanProps<Row extends ArchivedRow> = ReturnType<typeof planPermanentDelete<Row>> &
  Pick<Props<Row>, 'noun' | 'labelOf'>;

/** Says what will be deleted and what stays, before the user agrees. */
function Plan<Row extends ArchivedRow>({ deletable, blocked, noun, labelOf }: PlanProps<Row>) {
  return (
    <span className="grid gap-2">
      <span>{`${formatInteger(deletable.length)} boş ${noun} silinir; bu işlem geri alınamaz.`}</span>
      {blocked.length > 0 && (
        <span>{`Bağlı kaydı olduğu için arşivde kalacak: ${blocked.map(({ row }) => labelOf(row)).join(', ')}`}</span>
      )}
    </span>
  );
}
