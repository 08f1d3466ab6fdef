/*
 * Saves a computed credit as a trial for the company and then opens the trial screen. The input
 * comes ready-made in the result's `creditTrial`; this button only wraps it with a title and note.
 * The screen opens after the save succeeds, while a failure raises a message and stays here.
 */
import { ArrowRight } from 'lucide-react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { HesapSonuc } from '#shared/karar/hesap/result.ts';
import { TRIAL_ROUTES } from '../../deneme/paths.ts';
import type { KararScope } from '../../form/scope.ts';

interface Props {
  result: HesapSonuc | undefined;
  scope: KararScope;
  stale: boolean;
}

export function CreditTrialTransfer({ result, scope: { companyId, companyReason }, stale }: Props) {
  const prefill = result?.extra?.creditTrial;
  const save = useApiMutation('decisionTrials.save', {
    onSuccess() {
      notifySuccess(
        'Kredi Denemesi kaydı oluşturuldu. Kredi Denemesi ekranında "Kayıtlı denemeler" listesinden yükleyebilirsiniz.',
      );
      openScreen(TRIAL_ROUTES.creditTrial);
    },
    onError: notifyError,
  });
  function transfer() {
    // Without a company or a prepared input nothing is sent.
    if (companyId && prefill?.input)
      save.mutate({
        companyId,
        title: 'Hesaplayıcıdan aktarılan kredi',
        note: 'Kredi Hesaplama ekranından aktarıldı.',
        trial: { tool: 'kredi_denemesi', inputs: prefill.input },
      });
  }
  // Stale inputs outrank the reason carried by the result. On the button, the company's reason
  // comes first and a missing result second, so this one shows last.
  const ofResult = stale ? 'Girdiler değişti; önce yeniden hesaplayın.' : prefill?.reason;
  return (
    <ActionButton
      size="sm"
      variant="outline"
      permission="create"
      module="karar"
      disabled={save.isPending}
      disabledReason={companyReason ?? (prefill ? ofResult : 'Önce krediyi hesaplayın.')}
      onClick={transfer}
    >
      <ArrowRight /> Kredi Denemesi’ne aktar
    </ActionButton>
  );
}
