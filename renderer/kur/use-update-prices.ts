/*
 * Runs the rate refresh and, on request, the crypto refresh side by side and waits until they have
 * settled, so the failure of one doesn't hide what the other brought.
 */
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';

/** Fetches rates and, when they are followed, crypto prices; one message tells what came of both. */
export function useUpdatePrices(withCrypto: boolean) {
  const fx = useApiMutation('kur.refresh');
  const crypto = useApiMutation('kripto.refresh');
  const update = async () => {
    const requests = [fx.mutateAsync({}), ...(withCrypto ? [crypto.mutateAsync({})] : [])];
    const outcomes = await Promise.allSettled<{ status: string; message: string }>(requests);
    // When both fail, the later one in the list, crypto, gives the error that is shown.
    const failed = outcomes.findLast((outcome) => outcome.status === 'rejected');
    if (failed) notifyError(failed.reason);
    const answers = outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []));
    if (!answers.length) return;
    // One 'guncellendi' among two answers is enough for the joined message to appear as a success.
    const notify = answers.some(({ status }) => status === 'guncellendi') ? notifySuccess : notifyInfo;
    notify(answers.map(({ message }) => message).join(' '));
  };
  return { update, updating: fx.isPending || crypto.isPending };
}
