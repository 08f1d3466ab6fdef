import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ShellPage } from '#shell/types.ts';
import { PATIENCE_MS } from '../patience.ts';
import { afterPaint, waitForReady, waitUntil } from '../probes.ts';
import { type ClickTarget, clickScript, marked } from './fields.ts';

const POLL_MS = 250;

/** Presses it as soon as it is there. */
export const press = (page: ShellPage, target: ClickTarget): Promise<boolean> =>
  waitUntil(page, clickScript(target));

/** Tabs change when the pointer goes down, not when it is let go. */
export const clickTab = (page: ShellPage, label: string): Promise<boolean> =>
  page.run(`(() => {
    const tab = [...document.querySelectorAll('[role="tab"]')]
      .find((one) => one.textContent.trim() === ${JSON.stringify(label)});
    tab?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    tab?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    tab?.click();
    return tab !== undefined;
  })()`);

/** What the marked element shows, once it shows something. */
export async function textBySmokeId(page: ShellPage, id: string): Promise<string | null> {
  const deadline = Date.now() + PATIENCE_MS;
  for (;;) {
    const text = await page.run<string>(
      `document.querySelector(${JSON.stringify(marked(id))})?.innerText.trim() ?? ''`,
    );
    if (text) return text;
    if (Date.now() > deadline) return null;
    await sleep(POLL_MS);
  }
}

export async function go(page: ShellPage, route: string): Promise<void> {
  await page.run(`location.hash = ${JSON.stringify(`#${route}`)}`);
  await waitForReady(page);
}

/** Fills in what a calculator offers as a sample and calculates; tells which of the buttons were there. */
export async function calculateSample(
  page: ShellPage,
  { route, example, calculate }: { route: string; example?: ClickTarget; calculate?: ClickTarget },
): Promise<{ example: boolean; calculate: boolean }> {
  await go(page, route);
  return {
    example: !example || (await press(page, example)),
    calculate: !calculate || (await press(page, calculate)),
  };
}

/** Takes a picture of a screen that has come to rest, scrolled down so far; without `top` as it stands. */
export async function snapshot(page: ShellPage, dataDir: string, name: string, top?: number): Promise<void> {
  if (top !== undefined) await page.run(`document.getElementById('icerik')?.scrollTo(0, ${top})`);
  await afterPaint(page);
  writeFileSync(join(dataDir, name), await page.capturePng());
}
