/*
 * Connects the bell to the API: a query supplies its items, and its callbacks become navigation or
 * mutations.
 */
import { notifyError } from '#kit/messages/toasts.ts';
import { useApiMutation, useApiQuery, useZvEvent } from '../../api/hooks.ts';
import { useGoTo } from '../../links/use-links.ts';
import { NotificationBell } from './notification-bell.tsx';

/** The bell with what the signed-in user is told. */
export function Notifications() {
  const goTo = useGoTo();
  // Until the first answer arrives, `data` is undefined and the bell gets an empty list.
  const { data, refetch } = useApiQuery('bildirim.list', {});
  const refresh = () => void refetch();
  // The same refetch also runs when the panel opens, through `onOpen`.
  useZvEvent('alert.raised', refresh);
  const read = useApiMutation('bildirim.markRead', { onError: notifyError });
  const close = useApiMutation('bildirim.close', { onError: notifyError });
  return (
    <NotificationBell
      items={data?.items ?? []}
      onOpen={refresh}
      onAction={({ link, linkSearch, companyId }) => {
        // Without a link the click just closes the panel; with one, the company goes along to
        // `goTo`.
        if (link) void goTo({ path: link, search: linkSearch ?? {} }, companyId);
      }}
      onRead={({ id, version }) => read.mutate({ id, version })}
      onClose={({ id, version }) => close.mutate({ id, version })}
    />
  );
}
