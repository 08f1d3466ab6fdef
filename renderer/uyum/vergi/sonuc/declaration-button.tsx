/*
 * Shows a button that has the server derive a draft return from a saved calculation, and a toast
 * for how it went.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

/** Turns a company's saved VAT month or provisional period into a draft of its return. */
export function DeclarationButton({
  saved: { id, kind, companyId, input, status },
  outOfDate,
}: {
  saved: TaxCalculation;
  /**
   * A text turns the button off and gives the reason; null leaves it usable.
   */
  outOfDate: string | null;
}) {
  const derive = useApiMutation('beyanname.hesaptanTuret', {
    onSuccess: () => notifySuccess('Taslak beyanname kaydı oluşturuldu.'),
    onError: notifyError,
  });
  // A `kdv` record only qualifies in the mode `donem`, whereas `geciciVergi` needs no further
  // check.
  const isReturn = kind === 'geciciVergi' || (kind === 'kdv' && input.mod === 'donem');
  // Stands below the mutation hook because React needs the same hooks to run on each render.
  if (!companyId || !isReturn || status !== 'aktif') return null;
  return (
    <ActionButton
      variant="outline"
      permission="create"
      disabled={derive.isPending}
      disabledReason={outOfDate}
      onClick={() => derive.mutate({ taxCalculationId: id, status: 'taslak' })}
    >
      Taslak beyanname oluştur
    </ActionButton>
  );
}
