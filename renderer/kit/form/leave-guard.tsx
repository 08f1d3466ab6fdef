import { useBlocker, useRouter } from '@tanstack/react-router';
import { useEffect } from 'react';
import { ConfirmDialog } from '../record/alert-dialog.tsx';

interface Props {
  /** What would be lost. */
  description: string;
  /** The screen's other addresses, such as its tabs, would lose it too. */
  withinScreen?: boolean;
}

/** Drawn while there are unsaved entries: asks before another screen takes their place. */
export function LeaveGuard(props: Props) {
  // The kit's parts are also drawn without a router, and there is no other screen then.
  return useRouter({ warn: false }) ? <AskBeforeLeaving {...props} /> : null;
}

function AskBeforeLeaving({ description, withinScreen = false }: Props) {
  useOutsideAddresses();
  const leaving = useBlocker({
    shouldBlockFn: ({ current, next }) => withinScreen || current.pathname !== next.pathname,
    enableBeforeUnload: false,
    withResolver: true,
  });
  return (
    <ConfirmDialog
      open={leaving.status === 'blocked'}
      onOpenChange={() => leaving.reset?.()}
      title="Kaydedilmemiş değişiklikler var"
      description={description}
      confirmLabel="Değişiklikleri bırak"
      destructive
      onConfirm={() => leaving.proceed?.()}
    />
  );
}

/**
 * The application menu and buttons outside the router set the address themselves. The router would take that for a
 * step back in its history, which it can't hold up; so it is asked for the address as a link asks.
 */
function useOutsideAddresses() {
  const { history } = useRouter();
  useEffect(() => {
    const ask = (event: PopStateEvent) => {
      if (event.state) return;
      event.stopImmediatePropagation();
      const asked = window.location.hash.slice(1) || '/';
      const { href, state } = history.location;
      // The entry that the address made stands for the screen that is shown, until that may be left.
      const shown = { ...state, __TSR_index: state.__TSR_index + 1 };
      window.history.replaceState(shown, '', history.createHref(href));
      history.replace(asked);
    };
    window.addEventListener('popstate', ask, { capture: true });
    return () => window.removeEventListener('popstate', ask, { capture: true });
  }, [history]);
}
