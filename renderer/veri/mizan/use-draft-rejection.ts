/*
 * Joins the reddet call to an action that asks for a reason: useReasonAction gets the wording and,
 * in run, sends the draft's id, its version and the reason. onRejected is called only when the
 * call succeeds.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { TrialBalanceSummary } from '#shared/contracts/belge/analiz-yukleme.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

/** Rejects a trial balance that nobody has analysed yet. */
export function useDraftRejection(onRejected?: () => void) {
  const reject = useApiMutation('analizYukleme.reddet', { onSuccess: onRejected });
  return useReasonAction<TrialBalanceSummary>({
    title: () => 'Taslak mizanı reddet',
    // An empty sourceLabel is dropped, so no separator stands alone.
    description: ({ sourceLabel }) =>
      [sourceLabel, 'Reddedilen taslak analiz edilmez; dönemin önceki analizleri olduğu gibi kalır.']
        .filter(Boolean)
        .join(' · '),
    confirmLabel: 'Reddet',
    destructive: true,
    success: 'Taslak reddedildi.',
    run: ({ id, version }, reason) => reject.mutateAsync({ trialBalanceId: id, version, reason }),
  });
}
