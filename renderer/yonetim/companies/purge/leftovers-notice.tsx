/*
 * Lists what is still on the disk after companies were deleted and lets the user act on it. Both
 * kinds of button send the same request: an empty dismissIds tries the cleanup again, and one id
 * reports that item as cleaned by hand. The answer says what is left, and a toast passes it on.
 */
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { ZvError } from '#shared/errors/zv-error.ts';

/** What deleted companies left on the disk, until it is gone. */
export function LeftoversNotice() {
  const { data } = useApiQuery('companies.veriliSilTemizlikDurumu', {});
  const cleanUp = useApiMutation('companies.veriliSilTemizlik', {
    // A request that succeeds may still leave items behind. With none left the user gets a success
    // message; with some left after a plain retry, an error that names each one. If something was
    // dismissed, the remaining items raise no toast, since the user dealt with one item and didn't
    // ask for the others.
    onSuccess({ leftovers, dismissed }) {
      const texts = leftovers.map(({ label, message }) => `${label}: ${message ?? 'bekliyor'}`);
      if (!texts.length) notifySuccess('Bekleyen disk öğeleri temizlendi.');
      else if (!dismissed) notifyError(new ZvError('IC_HATA', texts.join(' ')));
    },
    onError: notifyError,
  });
  // Draws nothing while loading, after a failed query without data, or when the list is empty.
  if (!data?.items.length) return null;
  return (
    <Notice tone="warning">
      <div className="flex items-center justify-between gap-4">
        <p className="font-medium">Silinen şirketlerden diskte kalanlar var.</p>
        <Button
          variant="outline"
          size="sm"
          disabled={cleanUp.isPending}
          onClick={() => cleanUp.mutate({ dismissIds: [] })}
        >
          Yeniden dene
        </Button>
      </div>
      <ul className="mt-2 grid gap-2">
        {data.items.map(({ id, companyCode, label, message }) => (
          <li key={id} className="flex items-start justify-between gap-4 border-t pt-2">
            <span className="min-w-0">
              <span className="font-medium">{`${companyCode} · ${label}`}</span>
              <span className="block text-muted">{message ?? 'Silinmeyi bekliyor.'}</span>
            </span>
            <Button
              variant="ghost"
              size="sm"
              disabled={cleanUp.isPending}
              onClick={() => cleanUp.mutate({ dismissIds: [id] })}
            >
              Elle temizlendi
            </Button>
          </li>
        ))}
      </ul>
    </Notice>
  );
}
