import { createHash } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ShellPage } from '#shell/types.ts';
import {
  type BoxProbe,
  type PageProbe,
  type ReadyProbe,
  readBox,
  readPage,
  readReadiness,
  readSignature,
  readWideTexts,
} from './page-scripts.ts';
import { PATIENCE_MS } from './patience.ts';
import { scanBadText } from './text/bad-text.ts';

const READY_POLL_MS = 50;
const SIGNATURE_POLL_MS = 250;
const MOST_CAPTURES = 6;

export type Readiness = 'hazir' | 'isaret-yok' | 'zaman-asimi';

/** Shared by all waits of a run. */
let markerSeen = false;
export const readyCounts: Record<Readiness, number> = { hazir: 0, 'isaret-yok': 0, 'zaman-asimi': 0 };

/** Runs a self-contained function in the page. */
export const inPage = <T>(page: ShellPage, script: () => T) => page.run<T>(`(${script})()`);

export const probePage = (page: ShellPage): Promise<PageProbe> => page.run(`(${readPage})(${readWideTexts})`);
export const probeReady = (page: ShellPage): Promise<ReadyProbe> => inPage(page, readReadiness);

/** How a dialog or a popover stands in the window. */
export const probeBox = (page: ShellPage, selector: string): Promise<BoxProbe> =>
  page.run(`(${readBox})(${JSON.stringify(selector)}, ${readWideTexts})`);

/** What a scenario judges of a screen. */
export async function probeScreen(page: ShellPage) {
  const { text, values, title: _title, fxStrip: _fxStrip, ...judged } = await probePage(page);
  return { ...judged, badText: scanBadText(`${text}\n${values}`) };
}

/** Whether the script came true in time. */
export async function waitUntil(page: ShellPage, script: string): Promise<boolean> {
  const deadline = Date.now() + PATIENCE_MS;
  while (!(await page.run(script))) {
    if (Date.now() > deadline) return false;
    await sleep(READY_POLL_MS);
  }
  return true;
}

export const afterPaint = (page: ShellPage): Promise<unknown> =>
  page.run(
    'new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(() => painted(true))))',
  );

/** Shows the page in the dark or the light theme until it is loaded anew. */
export const setDark = (page: ShellPage, dark: boolean): Promise<unknown> =>
  page.run(`(({ classList, style }) => {
    classList.toggle('dark', ${dark});
    style.colorScheme = '${dark ? 'dark' : 'light'}';
  })(document.documentElement)`);

/** Waits until one of the window's main screens ("giris", "ana" …) is there and ready. */
export async function waitScreen(page: ShellPage, wanted: string): Promise<{ ok: boolean; screen: string }> {
  await waitUntil(page, `document.body?.dataset.zvScreen === ${JSON.stringify(wanted)}`);
  const readiness = await settle(page);
  const { screen } = await probeScreen(page);
  return { ok: screen === wanted && readiness !== 'zaman-asimi', screen: screen ?? '' };
}

export async function reloadAndWait(
  page: ShellPage,
  wanted: string,
): Promise<{ ok: boolean; screen: string }> {
  await page.reload();
  return waitScreen(page, wanted);
}

export async function waitForReady(page: ShellPage, graceMs = 500): Promise<Readiness> {
  const startedAt = Date.now();
  const elapsed = () => Date.now() - startedAt;
  while (elapsed() < PATIENCE_MS) {
    const { routerIdle, marked, ready } = await probeReady(page);
    if (marked) markerSeen = true;
    if (routerIdle && ready) return 'hazir';
    if (routerIdle && !marked && elapsed() >= graceMs) return 'isaret-yok';
    await sleep(markerSeen || elapsed() >= graceMs ? READY_POLL_MS : graceMs - elapsed());
  }
  return 'zaman-asimi';
}

/** Waits until a screen is ready to be looked at: the standard wait after every navigation. */
export async function settle(page: ShellPage, leastMs = 500, longestMs = 5000): Promise<Readiness> {
  const outcome = await waitForReady(page, leastMs);
  const startedAt = Date.now();
  let last = '';
  let repeats = 0;
  while (Date.now() - startedAt < longestMs) {
    const signature = await inPage(page, readSignature);
    repeats = signature === last ? repeats + 1 : 0;
    if (repeats === 2) break;
    last = signature;
    await sleep(SIGNATURE_POLL_MS);
  }
  readyCounts[outcome]++;
  return outcome;
}

/** Takes the picture once two captures agree. */
export async function capturePng(page: ShellPage, file: string): Promise<{ bytes: number; sha256: string }> {
  // A blinking caret would make each capture differ from the last.
  await page.run(`document.documentElement.style.caretColor = 'transparent'`);
  let png = Buffer.alloc(0);
  for (let capture = 0; capture < MOST_CAPTURES; capture++) {
    await sleep(capture === 0 ? 150 : 250);
    const next = Buffer.from(await page.capturePng());
    const stable = next.equals(png);
    png = next;
    if (stable) break;
  }
  await page.run(`document.documentElement.style.caretColor = ''`);
  writeFileSync(file, png);
  return { bytes: png.length, sha256: createHash('sha256').update(png).digest('hex') };
}
