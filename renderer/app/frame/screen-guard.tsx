import { useBlocker, useRouter } from '@tanstack/react-router';
import { useEffect } from 'react';
import { mayLeave, useUnsavedOn } from '#kit/form/open-forms.ts';

/** Asks before another screen takes the place of unsaved entries. */
export function ScreenGuard() {
  useOutsideAddresses();
  return useUnsavedOn('ekran') && <AskBeforeLeaving />;
}

function AskBeforeLeaving() {
  useBlocker({
    shouldBlockFn: async ({ current, next }) =>
      !(await mayLeave('ekran', current.pathname === next.pathname)),
    enableBeforeUnload: false,
  });
  return null;
}

/**
 * The application menu and buttons outside the router set the address themselves. The router would take that for a
 * step back in its history, which it can't hold up and doesn't know again; so it is asked for the address as a link asks.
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
