import { setTimeout as sleep } from 'node:timers/promises';
import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import { pressKey, typeInto } from './fields.ts';

const SEARCH = 'input[aria-label="Arama"]';
const OPEN = `document.querySelector('${SEARCH}') !== null`;
const FOUND = "document.getElementById('arama-sonuclari').innerText";
const OPEN_WAIT_MS = 4000;
const CLOSE_WAIT_MS = 3000;
/** Records are found a little later than screens. */
const SEARCH_MS = 500;

/** Opens the command palette from the keyboard and searches. */
export async function openPalette(page: ShellPage, query: string): Promise<void> {
  await page.run(`window.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'k', ctrlKey: true, bubbles: true, cancelable: true }))`);
  await waitUntil(page, OPEN, OPEN_WAIT_MS);
  const before = await page.run<string>(FOUND);
  await typeInto(page, SEARCH, query);
  await waitUntil(page, `${FOUND} !== ${JSON.stringify(before)}`, OPEN_WAIT_MS);
  await sleep(SEARCH_MS);
}

/** What the open palette offers, one text for each row. */
export const paletteRows = (page: ShellPage): Promise<string[]> =>
  page.run(`[...document.querySelectorAll('#arama-sonuclari [role="option"]')]
    .map((row) => row.innerText.replace(/\\s+/g, ' ').trim())`);

export const choosePaletteRow = (page: ShellPage): Promise<unknown> => pressKey(page, 'Enter', SEARCH);

export async function closePalette(page: ShellPage): Promise<void> {
  await pressKey(page, 'Escape', SEARCH);
  await pressKey(page, 'Escape');
  await waitUntil(page, `!(${OPEN})`, CLOSE_WAIT_MS);
}
