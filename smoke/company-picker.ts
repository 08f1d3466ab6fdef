/*
 * Drives the company picker by sending key events and clicks from scripts in the page, and
 * switches to the temporary company or away from it. Each switch counts as done only when the
 * strip of the temporary company has appeared or gone.
 */
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from './probes.ts';

/**
 * An expression in text form; the Boolean call around it lets a caller negate the whole by putting
 * "!" in front.
 */
export const GECICI_SERIT = "Boolean(document.querySelector('[data-gecici-serit]'))";

/**
 * The script tells whether the element was there, so when polled it does nothing until the element
 * appears, presses once and ends the wait.
 */
const pressEnterOn = (selector: string) => `(() => {
  const element = document.querySelector(${JSON.stringify(selector)});
  element?.focus();
  element?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  return element !== null;
})()`;

const SECICI_ACMA = pressEnterOn('[data-sirket-secici]');

/** Opens the company picker and chooses the item that `selector` finds. */
export async function seciciOgesiSec(page: ShellPage, selector: string): Promise<boolean> {
  await page.run(SECICI_ACMA);
  return waitUntil(page, pressEnterOn(selector));
}

export async function geciciAyrilmayiOnayla(page: ShellPage): Promise<boolean> {
  // Gives false while the dialog isn't drawn yet, which makes the wait try again.
  const script = `(() => {
    const button = [...document.querySelectorAll('[role="alertdialog"] button')]
      .find((one) => one.textContent.trim().startsWith('Devam et ve sil'));
    button?.click();
    return button !== undefined;
  })()`;
  return waitUntil(page, script);
}

/**
 * The id stands in double quotes, which lets the same selector be used inside :not() as well.
 */
const itemOf = (companyId: string) => `[data-sirket-ogesi="${companyId}"]`;

export const geciciSirketSec = async (page: ShellPage): Promise<boolean> =>
  (await seciciOgesiSec(page, itemOf(GECICI_SIRKET_ID))) && waitUntil(page, GECICI_SERIT);

/** Goes over to the first real company. */
export const geciciSirketiBirak = async (page: ShellPage): Promise<boolean> =>
  (await seciciOgesiSec(page, `[data-sirket-ogesi]:not(${itemOf(GECICI_SIRKET_ID)})`)) &&
  (await geciciAyrilmayiOnayla(page)) &&
  waitUntil(page, `!${GECICI_SERIT}`);
