/*
 * Asks for an update check on a click and shows the answer as a toast; the button stays disabled
 * until the answer comes, so checks don't overlap.
 */
import { RefreshCwIcon } from 'lucide-react';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';

export function CheckUpdatesButton() {
  const check = useApiMutation('guncelleme.check', {
    // An empty message also gets the default text.
    onSuccess: ({ message }) => notifyInfo(message || 'Denetim tamamlandı.'),
    onError: notifyError,
  });
  return (
    <Button variant="outline" disabled={check.isPending} onClick={() => check.mutate({})}>
      <RefreshCwIcon />
      {check.isPending ? 'Denetleniyor…' : 'Güncellemeleri denetle'}
    </Button>
  );
}
