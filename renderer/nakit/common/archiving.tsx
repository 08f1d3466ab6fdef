/*
 * Gives record lists their archive badge and the action that moves a record between 'aktif' and
 * 'arsiv'. The action opens a dialog that asks for a reason, and confirming it sends the opposite
 * status.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { namedRecord, rowAction } from '#kit/table/row-actions.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { badgeColumn } from './columns.tsx';

interface Archivable {
  companyId: string;
  id: string;
  version: number;
  status: 'aktif' | 'arsiv';
}

export const archiveColumn = <Row extends Pick<Archivable, 'status'>>(): DataColumn<Row> =>
  badgeColumn('Durum', ({ status }) =>
    status === 'aktif' ? { label: 'Etkin', tone: 'success' } : { label: 'Arşivde', tone: 'neutral' },
  );

/** Archives a record or brings it back, after asking why. `effect` says what an archived one no longer does. */
export function useArchiving(
  operation:
    | 'bankStatements.setStatus'
    | 'accountBalances.setStatus'
    | 'manualCommissions.setStatus'
    | 'cashPlans.setStatus',
  effect: string,
) {
  const { reasonFor } = usePermission();
  const setStatus = useApiMutation(operation);
  // Decides the label, the texts, the look and the status sent, so they can't disagree: 'aktif' is
  // archived, 'arsiv' is brought back.
  const archives = ({ status }: Archivable) => status === 'aktif';
  const labelOf = (record: Archivable) => (archives(record) ? 'Arşive al' : 'Yeniden etkinleştir');
  const { ask, dialog } = useReasonAction<Archivable>({
    title: labelOf,
    description: (record) => (archives(record) ? `Kayıt silinmez; ${effect}.` : 'Kayıt arşivden çıkar.'),
    confirmLabel: labelOf,
    destructive: archives,
    success: (record) => (archives(record) ? 'Kayıt arşive alındı.' : 'Kayıt yeniden etkinleştirildi.'),
    run: (record, reason) =>
      setStatus.mutateAsync({ ...namedRecord(record), status: archives(record) ? 'arsiv' : 'aktif', reason }),
  });
  // Archiving needs the right to delete as well as to edit; bringing back needs only the latter.
  // The caller's `lockedReason` is shown only if permission gives no reason.
  const action = (record: Archivable, lockedReason?: string | null) =>
    rowAction(
      labelOf(record),
      () => ask(record),
      reasonFor('edit') ?? (archives(record) ? reasonFor('delete') : null) ?? lockedReason,
      {
        separatorBefore: true,
        destructive: archives(record),
      },
    );
  // The caller must draw `dialog`, or choosing the action shows nothing.
  return { action, dialog };
}
