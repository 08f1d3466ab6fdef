import { setTimeout as sleep } from 'node:timers/promises';
import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import { clickButton, pressKey, typeInto } from './fields.ts';

const DIALOG_WAIT_MS = 8000;
/** A dialog that asks for a reason may stand over another one. */
const REASON_DIALOG = '[role="dialog"]:has(textarea)';

/** Gives the reason that a dialog asks for, and its phrase, and confirms; tells whether there was what to press. */
export async function confirmDialog(
  page: ShellPage,
  confirmLabel: string,
  reason: string,
  phrase?: string,
): Promise<boolean> {
  const asked = await waitUntil(page, `document.querySelector('${REASON_DIALOG}') !== null`, DIALOG_WAIT_MS);
  if (!asked) return false;
  await typeInto(page, `${REASON_DIALOG} textarea`, reason);
  if (phrase) await typeInto(page, `${REASON_DIALOG} input`, phrase);
  await sleep(200);
  return clickButton(page, confirmLabel, REASON_DIALOG);
}

/** Closes what is open and gives up what was typed there. */
export async function closeDialog(page: ShellPage): Promise<void> {
  await pressKey(page, 'Escape');
  await sleep(500);
  await clickButton(page, 'Değişiklikleri bırak', '[role="alertdialog"]');
  await sleep(400);
}
