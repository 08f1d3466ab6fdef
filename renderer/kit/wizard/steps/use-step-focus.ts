/*
 * Moves the focus inside the form when the step changes, and returns a function that leads to a
 * given field. If that field can't take the focus yet, its key waits in a ref until the next step
 * change. Refs are used so that remembering a key causes no render.
 */
import { type RefObject, useEffect, useRef } from 'react';

/** Moves the focus along with the steps: to the field that is wanted, else to the first one. */
export function useStepFocus(form: RefObject<HTMLElement | null>, step: number): (fieldKey: string) => void {
  const wanted = useRef<string | null>(null);
  // Starts with the first step given, so that mounting doesn't take the focus.
  const shown = useRef(step);

  // Tells whether an enabled input or button was found; a row with none counts as a miss.
  const focusRow = (selector: string) => {
    const row = form.current?.querySelector(selector);
    const control = row?.querySelector<HTMLElement>('input:not(:disabled), button:not(:disabled)');
    control?.focus();
    return control !== null && control !== undefined;
  };
  const rowOf = (key: string) => `[data-wizard-field="${CSS.escape(key)}"]`;

  // Runs after each render, but goes on only when the step differs from the one last shown.
  useEffect(() => {
    if (shown.current === step) return;
    shown.current = step;
    const selector = wanted.current === null ? '[data-wizard-field]' : rowOf(wanted.current);
    // Cleared before focusing, so that a key serves for one step change only.
    wanted.current = null;
    if (!focusRow(selector)) form.current?.focus();
  });

  return (key) => {
    if (!focusRow(rowOf(key))) wanted.current = key;
  };
}
