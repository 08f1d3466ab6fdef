/*
 * Turns one cash-plan operation into two things a caller can place, a button and a list of notes.
 * A click sends the file's company and id, and the answer decides which toast appears. Before any
 * run the notes come from the skipped list that was passed in; afterwards those of the answer are
 * merged into it.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useApiMutation } from '../../app/api/hooks.ts';

interface Props {
  file: { id: string; companyId: string };
  cash: { entries: readonly unknown[]; skipped: readonly string[] };
  /**
   * A text here disables the button and wins over the reason for an empty list.
   */
  frozen: string | null;
}

/** The step that puts a file's expected payments into the cash plan, and why some stay out. */
export function useCashTransfer(
  operation: 'tkd.nakitPlaninaAktar' | 'kos.nakitPlaninaAktar',
  { file, cash, frozen }: Props,
) {
  const transfer = useApiMutation(operation);
  const plan = () =>
    transfer.mutate(
      { companyId: file.companyId, fileId: file.id },
      {
        // Zero is a success as well: created 3 gives "3 ödeme nakit planına eklendi.", created 0
        // says there was nothing new.
        onSuccess: ({ created }) =>
          notifySuccess(
            created ? `${created} ödeme nakit planına eklendi.` : 'Nakit planına eklenecek yeni ödeme yok.',
          ),
        onError: notifyError,
      },
    );
  // The Set shows a note once when both skipped lists carry it.
  return {
    button: (
      <ActionButton
        variant="outline"
        permission="edit"
        module="tesvik"
        disabledReason={
          frozen ?? (cash.entries.length ? null : 'Nakit planına eklenecek beklenen ödeme yok.')
        }
        disabled={transfer.isPending}
        onClick={plan}
      >
        Nakit planına aktar
      </ActionButton>
    ),
    notes: [...new Set([...cash.skipped, ...(transfer.data?.skipped ?? [])])],
  };
}
