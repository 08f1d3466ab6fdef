import { useState } from 'react';

/** How the rows of a table are told from what fills its room. */
export const TABLE_ROWS = 'tr[data-index]';

/** The row at a place that another one has left; the last one when it was the last. */
function rowAt(table: Element | null | undefined, index: string | undefined): HTMLElement | null {
  if (!table?.isConnected || index === undefined) return null;
  const rows = [...table.querySelectorAll<HTMLElement>(TABLE_ROWS)];
  return rows.find((row) => row.dataset.index === index) ?? rows.at(-1) ?? null;
}

/** For a row that is gone: the one in its place has the focus, without one the screen, unless something else has it. */
export function focusRowAt(table: Element | null | undefined, index: string | undefined): void {
  if (document.activeElement === document.body)
    (rowAt(table, index) ?? document.querySelector('main'))?.focus();
}

/** Remembers an element, to give it the focus later; once it is gone, the row in its place has it, else the screen. */
export function wayBackTo(origin: HTMLElement | null): () => void {
  const row = origin?.closest<HTMLElement>(TABLE_ROWS);
  const table = row?.closest('table');
  const index = row?.dataset.index;
  return () => {
    if (origin?.isConnected) origin.focus();
    // A question closed together with its drawer must not take what the drawer has just given back.
    else focusRowAt(table, index);
  };
}

/** What has the focus now; for an entry of a menu, which is about to go, the button that opened the menu. */
function focusOrigin(): HTMLElement | null {
  let origin = document.activeElement;
  for (let menu = origin?.closest('[role="menu"]'); menu; menu = origin?.closest('[role="menu"]')) {
    origin = document.getElementById(menu.getAttribute('aria-labelledby') ?? '');
  }
  return origin instanceof HTMLElement && origin !== document.body ? origin : null;
}

/** For a dialog that opened out of one now gone: the way back from that one. */
const furtherBack = new WeakMap<EventTarget, () => void>();

/**
 * Gives the focus back to where it came from when a dialog closes. The dialogs themselves know only their
 * trigger, and those that a screen opens have none. Call it in what is drawn only while the dialog is open.
 */
export function useReturnFocus() {
  const [{ origin, goBack }] = useState(() => {
    const element = focusOrigin();
    return { origin: element, goBack: wayBackTo(element) };
  });
  return (event: Event) => {
    event.preventDefault();
    const further = event.currentTarget && furtherBack.get(event.currentTarget);
    const back = (!origin?.isConnected && further) || goBack;
    // The next step's dialog has opened meanwhile and keeps it.
    const next = document.activeElement?.closest('[role="dialog"], [role="alertdialog"]');
    if (!next || next.contains(origin)) back();
    else furtherBack.set(next, back);
  };
}
