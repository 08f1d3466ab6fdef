/*
 * Shows a card with a table of watched rows, their row menu and the form for adding or editing
 * one. The caller owns the query, the columns, the form and the saving; the state kept here is
 * which form is open and whether archived rows are shown. A status change goes from the row menu
 * through a reason dialog to setStatus, while edit and add open the caller's form inside the card.
 */
import { PlusIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { WatchStatus } from '#shared/denetim/kpi.ts';
import { useExportScope } from '../frame/export-scope.ts';

interface Watch {
  id: string;
  version: number;
  status: WatchStatus;
}

const VERBS = { aktif: 'Etkinleştir', pasif: 'Durdur', arsiv: 'Arşive al' } as const;
/**
 * The menu offers exactly these moves, so a new status needs an entry here and a verb above; the
 * Record type makes the compiler insist on this one.
 */
const NEXT: Readonly<Record<WatchStatus, readonly WatchStatus[]>> = {
  aktif: ['pasif', 'arsiv'],
  pasif: ['aktif', 'arsiv'],
  arsiv: ['aktif'],
};

interface Props<Row> {
  title: string;
  description: string;
  addLabel: string;
  caption: string;
  storageKey: string;
  /**
   * One query object serves twice: its data gives the rows, and the whole of it goes to
   * tabloDurumu.
   */
  query: Parameters<typeof tabloDurumu>[0] & { data: readonly Row[] | undefined };
  columns: readonly DataColumn<Row>[];
  empty: { title: string; description: string };
  nameOf(row: Row): string;
  /** Said once a row is paused, archived or started again. */
  success: string;
  setStatus(change: Watch & { reason: string }): Promise<unknown>;
  /** The form of a row, or of a new one. */
  form(row: Row | null, onClose: () => void): ReactNode;
}

/** The KPI thresholds or risk rules of a company: each can be edited, paused, archived and started again. */
export function WatchSection<Row extends Watch>({
  title,
  description,
  addLabel,
  query,
  empty,
  nameOf,
  success,
  setStatus,
  form,
  ...table
}: Props<Row>) {
  const scope = useExportScope();
  const { reasonFor } = usePermission();
  // Archived rows are filtered out of what is already loaded, so switching the toggle sends no
  // query of its own. Undefined data stays undefined and doesn't turn into an empty list.
  const [withArchived, setWithArchived] = useState(false);
  // Null means that no form is open, which is why a new row needs the marker 'new'; the form
  // callback then gets null for it. An edited row is kept as it was when clicked, even if the
  // query brings a newer one meanwhile.
  const [edited, setEdited] = useState<Row | 'new' | null>(null);
  const change = useReasonAction<{ row: Row; status: WatchStatus }>({
    title: ({ row, status }) => `${VERBS[status]}: ${nameOf(row)}`,
    confirmLabel: ({ status }) => VERBS[status],
    success,
    run: ({ row: { id, version }, status }, reason) => setStatus({ id, version, status, reason }),
  });
  // A null reason means that the action is allowed; a text both disables it and explains why.
  const locked = (reason: string | null) => ({ disabled: reason !== null, disabledReason: reason });
  // An active row gets Düzenle, Durdur and Arşive al; an archived one gets only Etkinleştir, since
  // it can't be edited until it is active again. Archiving asks for the delete right on top of the
  // edit right.
  const actionsOf = (row: Row): RowAction<Row>[] => [
    ...(row.status === 'arsiv'
      ? []
      : [{ label: 'Düzenle', onSelect: () => setEdited(row), ...locked(reasonFor('edit')) }]),
    ...NEXT[row.status].map((status) => ({
      label: VERBS[status],
      onSelect: () => change.ask({ row, status }),
      ...locked(reasonFor('edit') ?? (status === 'arsiv' ? reasonFor('delete') : null)),
    })),
  ];
  return (
    <Card
      title={title}
      description={description}
      actions={
        <ActionButton permission="edit" size="sm" onClick={() => setEdited('new')}>
          <PlusIcon />
          {addLabel}
        </ActionButton>
      }
    >
      <DataTable
        {...table}
        data={query.data?.filter(({ status }) => withArchived || status !== 'arsiv')}
        getRowId={({ id }) => id}
        rowActions={actionsOf}
        toolbar={<ArchiveToggle checked={withArchived} onChange={setWithArchived} />}
        emptyState={<EmptyState compact {...empty} />}
        {...tabloDurumu(query)}
        {...scope}
      />
      {edited && form(edited === 'new' ? null : edited, () => setEdited(null))}
      {change.dialog}
    </Card>
  );
}
