import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import { useWrite, type Write } from '../../app/api/write.ts';
import { type ContractForm, useContractForm } from '../form/use-contract-form.tsx';
import { usePermission } from '../session/permission.ts';
import type { RowAction } from '../table/row-actions-menu.tsx';
import { useReasonAction } from './use-reason-action.tsx';

/** A record that is archived instead of deleted; what all companies share has no company. */
export interface ArchivableRecord {
  id: string;
  version: number;
  companyId?: string;
  status: 'aktif' | 'arsiv';
}

/**
 * The ways in which a screen writes records: forms, and `setStatus`, which archives any of them and brings them back
 * by the name of their kind.
 */
export function useRecordActions<Target extends string>(
  module: ModuleId,
  setStatus: Write,
  permission: Permission = 'edit',
) {
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const change = useWrite(setStatus);
  const archives = ({ row }: { row: ArchivableRecord }) => row.status === 'aktif';
  const status = useReasonAction<{
    row: ArchivableRecord;
    target: Target;
    label: string;
    consequence: string;
  }>({
    title: (item) =>
      archives(item) ? `${item.label} arşive alınsın mı?` : `${item.label} yeniden etkinleştirilsin mi?`,
    description: (item) =>
      [
        archives(item) && item.consequence,
        'Kayıt silinmez; arşive alınır. Gerekçe sürüm geçmişine ve denetim izine yazılır.',
      ]
        .filter(Boolean)
        .join(' '),
    confirmLabel: (item) => (archives(item) ? 'Arşive al' : 'Yeniden etkinleştir'),
    destructive: archives,
    success: 'Kayıt güncellendi.',
    run: ({ row, target }, reason) =>
      change({
        companyId: row.companyId,
        id: row.id,
        version: row.version,
        target,
        status: archives({ row }) ? 'arsiv' : 'aktif',
        reason,
      }),
  });
  const writeReason = (row?: Pick<ArchivableRecord, 'status'> | null) =>
    reasonFor(permission, module) ??
    (row?.status === 'arsiv' ? 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.' : null);
  return {
    open: form.open,
    /** The menu entry that opens a form; `row` is the record that must be active for it. */
    formAction: <Row,>(
      label: string,
      row: Pick<ArchivableRecord, 'status'> | null,
      build: () => ContractForm,
    ): RowAction<Row> => ({
      label,
      disabledReason: writeReason(row),
      onSelect: () => form.open(build()),
    }),
    /** `prefix` tells apart the records of one row; `consequence` is what else the archive takes along. */
    statusAction: <Row,>(
      row: ArchivableRecord,
      target: Target,
      label: string,
      prefix = '',
      consequence = '',
    ): RowAction<Row> => ({
      label: `${prefix}${row.status === 'aktif' ? 'Arşive al' : 'Yeniden etkinleştir'}`,
      destructive: row.status === 'aktif',
      disabledReason: writeReason() ?? (row.status === 'aktif' ? reasonFor('delete', module) : null),
      onSelect: () => status.ask({ row, target, label, consequence }),
    }),
    dialogs: (
      <>
        {form.drawer}
        {status.dialog}
      </>
    ),
  };
}
export type RecordActions<Target extends string> = ReturnType<typeof useRecordActions<Target>>;
