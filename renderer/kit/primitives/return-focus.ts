import { useState } from 'react';

/** What has the focus now; for an entry of a menu, which is about to go, the button that opened the menu. */
function focusOrigin(): HTMLElement | null {
  let origin = document.activeElement;
  for (let menu = origin?.closest('[role="menu"]'); menu; menu = origin?.closest('[role="menu"]')) {
    origin = document.getElementById(menu.getAttribute('aria-labelledby') ?? '');
  }
  return origin instanceof HTMLElement ? origin : null;
}

/**
 * Gives the focus back to where it came from when a dialog closes. The dialogs themselves know only their
 * trigger, and those that a screen opens have none. Call it in what is drawn only while the dialog is open.
 */
export function useReturnFocus() {
  const [origin] = useState(focusOrigin);
  return (event: Event) => {
    event.preventDefault();
    // The next step's dialog has opened meanwhile and keeps it.
    const next = document.activeElement?.closest('[role="dialog"], [role="alertdialog"]');
    if (next && !next.contains(origin)) return;
    if (origin?.isConnected) origin.focus();
    // A question closed together with its drawer must not take what the drawer has just given back.
    else if (document.activeElement === document.body) document.querySelector('main')?.focus();
  };
}
