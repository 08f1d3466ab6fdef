import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import { pressKey, typeInto } from './fields.ts';

const SEARCH = 'input[aria-label="Arama"]';
const OPEN = `document.querySelector('${SEARCH}') !== null`;
const FOUND = "document.getElementById('arama-sonuclari').innerText.replace(/\\s+/g, ' ')";

/** Opens the command palette from the keyboard and searches until `wanted` is found: records come later than screens. */
export async function openPalette(page: ShellPage, query: string, wanted: string): Promise<void> {
  await page.run(`window.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'k', ctrlKey: true, bubbles: true, cancelable: true }))`);
  await waitUntil(page, OPEN);
  const before = JSON.stringify(await page.run(FOUND));
  await typeInto(page, SEARCH, query);
  await waitUntil(page, `${FOUND} !== ${before} && ${FOUND}.includes(${JSON.stringify(wanted)})`);
}

/** What the open palette offers, one text for each row. */
export const paletteRows = (page: ShellPage): Promise<string[]> =>
  page.run(`[...document.querySelectorAll('#arama-sonuclari [role="option"]')]
    .map((row) => row.innerText.replace(/\\s+/g, ' ').trim())`);

export const choosePaletteRow = (page: ShellPage): Promise<unknown> => pressKey(page, 'Enter', SEARCH);

export async function closePalette(page: ShellPage): Promise<void> {
  await pressKey(page, 'Escape', SEARCH);
  await pressKey(page, 'Escape');
  await waitUntil(page, `!(${OPEN})`);
}
