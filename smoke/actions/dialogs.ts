import { setTimeout as sleep } from 'node:timers/promises';
import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import { pressKey, typeInto } from './fields.ts';

const DIALOG_WAIT_MS = 8000;
/** A dialog that asks for a reason may stand over another one. */
const REASON_DIALOG = '[role="dialog"]:has(textarea)';

/** Presses the first usable button within `scope` whose text the condition, a script on `text`, accepts. */
const pressButton = (page: ShellPage, scope: string, condition: string): Promise<boolean> =>
  page.run(`(() => {
    const button = [...document.querySelectorAll('${scope} button:not(:disabled)')].find((one) => {
      const text = one.textContent.trim();
      return ${condition};
    });
    button?.click();
    return button !== undefined;
  })()`);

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
  return pressButton(page, REASON_DIALOG, `text === ${JSON.stringify(confirmLabel)}`);
}

/** Closes what is open and gives up what was typed there. */
export async function closeDialog(page: ShellPage): Promise<void> {
  await pressKey(page, 'Escape');
  await sleep(500);
  await pressButton(page, '[role="alertdialog"]', `text === 'Değişiklikleri bırak'`);
  await sleep(400);
}
