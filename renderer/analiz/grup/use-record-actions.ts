/*
 * Builds the row menu of a stored record and the reason dialog behind it. Choosing a status first
 * asks for a reason, then sends the id, version, target status and reason through one write
 * contract; editing goes straight to the caller's `edit`. The caller has to render the returned
 * `dialog`, since asking takes place there.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useWrite, type Write } from '../../app/api/write.ts';

const VERBS = { aktif: 'Yeniden etkinleştir', kapali: 'Kapat', arsiv: 'Arşive al' } as const;
type Status = keyof typeof VERBS;

interface Stored {
  id: string;
  version: number;
  status: Status;
}

/** The row actions of a group record: its correction, and a way to each other status that `told` has a message for. */
export function useRecordActions<Row extends Stored>(
  contract: Write,
  told: Readonly<Partial<Record<Status, string>>>,
  edit: (row: Row) => void,
) {
  const write = useWrite(contract);
  const { reasonFor } = usePermission();
  const { ask, dialog } = useReasonAction<Stored>({
    title: ({ status }) => VERBS[status],
    confirmLabel: ({ status }) => VERBS[status],
    success: ({ status }) => told[status] ?? null,
    run: (change, reason) => write({ ...change, reason }),
  });
  const allowed = (permission: 'edit' | 'delete') => {
    const disabledReason = reasonFor(permission, 'analiz');
    return { disabled: Boolean(disabledReason), disabledReason };
  };
  // A row in `arsiv` whose `told` covers `arsiv` and `aktif` gets one action, 'Yeniden
  // etkinleştir', and no edit.
  const rowActions = ({ id, version, status: current }: Row) => [
    ...(current === 'arsiv' ? [] : [{ label: 'Düzenle', onSelect: edit, ...allowed('edit') }]),
    ...(['aktif', 'kapali', 'arsiv'] as const)
      .filter((status) => told[status] && status !== current)
      .map((status) => ({
        label: VERBS[status],
        // `status` is the target, while the version is the one the row was loaded with.
        onSelect: () => ask({ id, version, status }),
        ...allowed(status === 'aktif' ? 'edit' : 'delete'),
      })),
  ];
  return { rowActions, dialog };
}
