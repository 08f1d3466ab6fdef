/*
 * Holds the pieces that customer screens share: archiving with a reason, the add button, and small
 * helpers for text and options. useArchive gives back a row action and a dialog; the screen must
 * render that dialog, because the action only opens the question and the mutation runs from its
 * answer.
 */
import { PlusIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DESTRUCTIVE, rowAction } from '#kit/table/row-actions.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

interface Archivable {
  id: string;
  /**
   * Sent back with the change, along with the id, so the server is told which state of the row the
   * user acted on.
   */
  version: number;
  status: 'aktif' | 'arsiv';
}

type StatusOperation =
  | `musteri.${'entry' | 'limit' | 'financial' | 'document' | 'ledgerBatch' | 'ledgerLink'}Status`
  | 'cariMutabakat.arsivle'
  | 'tahsilatSozu.arsivle';

/** Archives a row or brings it back, after asking why. `subject` begins what is said of it. */
export function useArchive(operation: StatusOperation, subject: string, archiveLabel = 'Arşive al') {
  const { reasonFor } = usePermission();
  const setStatus = useApiMutation(operation);
  // The single test for direction. Wording, styling, rights and the status sent all follow from
  // it: an 'aktif' row is sent 'arsiv', any other is sent 'aktif'.
  const archives = ({ status }: Archivable) => status === 'aktif';
  const { ask, dialog } = useReasonAction<Archivable>({
    title: (row) => `${subject} ${archives(row) ? 'arşive alınsın mı?' : 'arşivden çıkarılsın mı?'}`,
    // Yields false when a row is brought back, so the remark about leaving lists and totals
    // appears for archiving alone.
    description: (row) => archives(row) && 'Kayıt silinmez; listelerden ve hesaplardan çıkar.',
    confirmLabel: (row) => (archives(row) ? 'Arşive al' : 'Arşivden çıkar'),
    destructive: archives,
    success: (row) => `${subject} ${archives(row) ? 'arşive alındı.' : 'arşivden çıkarıldı.'}`,
    // Returns the mutation's promise, so the reason dialog can follow its success or failure.
    run: (row, reason) =>
      setStatus.mutateAsync({
        id: row.id,
        version: row.version,
        status: archives(row) ? 'arsiv' : 'aktif',
        reason,
      }),
  });
  const editReason = reasonFor('edit', 'musteri');
  // Archiving needs both the delete and the edit right, and the delete reason is shown first.
  // Bringing a row back needs the edit right alone.
  const action = <Row extends Archivable>(row: Row) =>
    archives(row)
      ? rowAction<Row>(archiveLabel, ask, reasonFor('delete', 'musteri') ?? editReason, DESTRUCTIVE)
      : rowAction<Row>('Arşivden çıkar', ask, editReason);
  return { action, dialog, editReason };
}

export const ARCHIVE_LABELS = { aktif: 'Etkin', arsiv: 'Arşivde' };

/**
 * The spread comes last, so a caller can override the default permission and module.
 */
export function AddAction({ label, ...button }: Parameters<typeof ActionButton>[0] & { label: string }) {
  return (
    <ActionButton permission="create" module="musteri" {...button}>
      <PlusIcon />
      {label}
    </ActionButton>
  );
}

export const customerOptions = (
  customers: readonly { id: string; title: string; taxNo: string | null }[] = [],
) => customers.map(({ id, title, taxNo }) => ({ value: id, label: joinFacts(title, taxNo) }));

/**
 * Drops empty, null and false parts before joining, so no stray separator is left: ('Acme', null,
 * 'İzmir') gives 'Acme · İzmir'.
 */
export const joinFacts = (...facts: (string | null | undefined | false)[]): string =>
  facts.filter(Boolean).join(' · ');

/** The sentences whose condition holds. */
export const holding = <Item,>(...items: (Item | false | 0)[]): Item[] =>
  items.flatMap((item) => (item ? [item] : []));

/**
 * Repeated notes are merged because the text serves as the React key; null notes are skipped.
 */
export const NoteLines = ({ notes }: { notes: readonly (string | null)[] }) => (
  <ul className="grid gap-1 text-muted text-xs">
    {[...new Set(notes)].map((note) => note && <li key={note}>{note}</li>)}
  </ul>
);

/** A remark below a cell's value, cut to one line. */
export const Remark = ({ text }: { text: string | null | false }) =>
  text && (
    <span className="block max-w-56 truncate text-muted text-xs" title={text}>
      {text}
    </span>
  );
