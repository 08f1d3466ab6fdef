import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import { clickScript, pressKey, typeInto } from './fields.ts';

/** A dialog that asks for a reason may stand over another one. */
const REASON_DIALOG = '[role="dialog"]:has(textarea)';

/** Gives the reason that a dialog asks for, and its phrase, and confirms; tells whether there was what to press. */
export async function confirmDialog(
  page: ShellPage,
  confirmLabel: string,
  reason: string,
  phrase?: string,
): Promise<boolean> {
  const asked = await waitUntil(page, `document.querySelector('${REASON_DIALOG}') !== null`);
  if (!asked) return false;
  await typeInto(page, `${REASON_DIALOG} textarea`, reason);
  if (phrase) await typeInto(page, `${REASON_DIALOG} input`, phrase);
  // It can be pressed once the form has heard of the reason.
  return waitUntil(page, clickScript({ label: confirmLabel }, REASON_DIALOG));
}

/** Closes the dialog on top and gives up what was typed there. */
export async function closeDialog(page: ShellPage): Promise<void> {
  const dialogs = `document.querySelectorAll('[role="dialog"]').length`;
  const before = await page.run<number>(dialogs);
  await pressKey(page, 'Escape');
  const giveUp = clickScript({ label: 'Değişiklikleri bırak' }, '[role="alertdialog"]');
  if (before) await waitUntil(page, `(${giveUp}, ${dialogs} < ${before})`);
}
