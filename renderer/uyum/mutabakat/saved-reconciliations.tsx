/*
 * Lists the saved reconciliations of a company and lets the user open or archive one. The list
 * holds summaries only, so opening fetches the full record by id and hands it to the parent
 * through onOpen. Archiving first asks for a reason in a dialog, then runs the mutation and
 * reports the archived id to the parent. Loading and error state of the list query reach the table
 * through tabloDurumu.
 */
import { notifyError } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { MutabakatKaydi } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { call } from '../../app/api/call.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import type { ShownResult } from './result-view.tsx';

const column = columnsOf<MutabakatKaydi>();
/**
 * The title column has two forms. Its text value joins title and outdated on one line, such as
 * "Mart · note", and drops outdated when it is empty; the cell draws them on separate lines.
 */
const COLUMNS = [
  {
    ...column.text('Başlık', ({ title, outdated }) => [title, outdated].filter(Boolean).join(' · '), {
      wrap: true,
    }),
    // Must come after the spread, since it replaces any cell that column.text supplies.
    cell: ({ title, outdated }: MutabakatKaydi) => (
      <>
        {title}
        {outdated && <span className="block text-danger text-xs">{outdated}</span>}
      </>
    ),
  },
  column.date('Kayıt tarihi', ({ createdAt }) => createdAt),
  column.count('Eşleşen', ({ matchedCount }) => matchedCount),
  column.count('Tutarı farklı', ({ partialCount }) => partialCount),
  column.count('Tek tarafta', ({ unmatchedCount }) => unmatchedCount),
  column.money('Fark', ({ differenceMinor }) => differenceMinor),
];

interface Props {
  companyId: string;
  onOpen(saved: ShownResult): void;
  /**
   * Lets the parent react when the record it is showing has been archived.
   */
  onArchived(id: string): void;
}

export function SavedReconciliations({ companyId, onOpen, onArchived }: Props) {
  const saved = useApiQuery('mutabakat.kayitlar', { companyId });
  const { reasonFor } = usePermission();
  // The id is taken from the answer of the call, so onArchived runs only after the archive has
  // succeeded.
  const archive = useApiMutation('mutabakat.kayitArsivle', { onSuccess: ({ id }) => onArchived(id) });
  // Works in two steps: the row action calls ask with the record, and run follows with the reason.
  // The dialog element has to stay rendered below the table for this to work.
  const archiving = useReasonAction<MutabakatKaydi>({
    title: () => 'Mutabakatı arşive al',
    description: ({ title }) => title,
    confirmLabel: 'Arşive al',
    success: 'Kayıt arşive alındı.',
    // The version sent is the one from the listed row, so it is as old as the last load of the
    // list.
    run: ({ id, version }, reason) => archive.mutateAsync({ id, version, reason, status: 'arsiv' }),
  });
  // Serves both the row click and the "Aç" action. Passing notifyError as the second argument of
  // then means it handles a failed call, but not an error thrown inside onOpen.
  const open = ({ id }: MutabakatKaydi) => void call('mutabakat.kayit', { id }).then(onOpen, notifyError);
  return (
    <>
      <DataTable
        caption="Kayıtlı mutabakatlar"
        storageKey="uyum.mutabakatlar"
        exportCompanyIds={[companyId]}
        data={saved.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(saved)}
        onRowOpen={open}
        rowActions={() => [
          { label: 'Aç', onSelect: open },
          { label: 'Arşive al', disabledReason: reasonFor('delete', 'uyum'), onSelect: archiving.ask },
        ]}
        emptyState={
          <EmptyState
            compact
            title="Kayıtlı mutabakat yok"
            description="Eşleştirme sekmesinde bir listeyi eşleştirip kaydedin."
          />
        }
      />
      {archiving.dialog}
    </>
  );
}
