import { type RouterHistory, useBlocker, useRouter } from '@tanstack/react-router';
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

/** Of the router that is shown. */
let shownHistory: RouterHistory | null = null;

/**
 * The application menu and buttons outside the router set the address themselves. The router would take that for a
 * step back in its history, which it can't hold up and doesn't know again; so it is asked for the address as a link asks.
 */
function askForAddress(event: PopStateEvent): void {
  if (event.state || !shownHistory) return;
  event.stopImmediatePropagation();
  const asked = window.location.hash.slice(1) || '/';
  const { href, state } = shownHistory.location;
  // The entry that the address made stands for the screen that is shown, until that may be left.
  const shown = { ...state, __TSR_index: state.__TSR_index + 1 };
  window.history.replaceState(shown, '', shownHistory.createHref(href));
  shownHistory.replace(asked);
}

// The window calls its listeners in the order in which they came: this one comes before any router's.
window.addEventListener('popstate', askForAddress);

function useOutsideAddresses() {
  const { history } = useRouter();
  useEffect(() => {
    shownHistory = history;
    return () => {
      shownHistory = null;
    };
  }, [history]);
}
