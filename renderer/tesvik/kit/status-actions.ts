// The menu entries that change a record's status, each after a reason was given.
import type { ReactNode } from 'react';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { useWrite, type Write } from '../../app/api/write.ts';

/** A change in the words of its screen. */
export interface WordedChange {
  title: string;
  description?: string;
  confirmLabel: string;
  success: string;
}

interface StatusRecord<Status extends string> {
  id: string;
  version: number;
  companyId: string;
  status: Status;
}

/** They close a record, which takes the right to archive. */
const CLOSING: readonly string[] = ['iptal', 'arsiv'];
export const isClosing = (status: string): boolean => CLOSING.includes(status);

/** `changes` names the statuses in the order of the menu, which leaves out the record's own. */
export function useStatusActions<Status extends string, Row extends StatusRecord<Status>>(
  setStatus: Write,
  changes: readonly (readonly [Status, string])[],
  word: (row: Row, next: Status) => WordedChange,
): { actionsOf(row: Row): RowAction<Row>[]; dialog: ReactNode } {
  const { reasonFor } = usePermission();
  const write = useWrite(setStatus);
  const { ask, dialog } = useReasonAction<WordedChange & { row: Row; next: Status }>({
    title: ({ title }) => title,
    description: ({ description }) => description,
    confirmLabel: ({ confirmLabel }) => confirmLabel,
    destructive: ({ next }) => isClosing(next),
    success: ({ success }) => success,
    run: ({ row: { id, version, companyId }, next: status }, reason) =>
      write({ id, version, companyId, status, reason }),
  });
  return {
    dialog,
    actionsOf: (row) =>
      changes
        .filter(([next]) => next !== row.status)
        .map(([next, label], index) => ({
          label,
          separatorBefore: index === 0,
          destructive: isClosing(next),
          disabledReason:
            reasonFor('edit', 'tesvik') ?? (isClosing(next) ? reasonFor('delete', 'tesvik') : null),
          onSelect: () => ask({ ...word(row, next), row, next }),
        })),
  };
}
