import { setTimeout as sleep } from 'node:timers/promises';
import { HELP_HTML_NAME } from '#kit/help/address.ts';
import type { ShellPage } from '#shell/types.ts';
import { PATIENCE_MS } from '../patience.ts';

const POLL_MS = 250;

/** The booklet's section in view, once it is the wanted one or, without one, any; the last that was seen at the time-out. */
export async function activeSection(page: ShellPage, wanted?: string): Promise<string | null> {
  const deadline = Date.now() + PATIENCE_MS;
  let last: string | null = null;
  while (Date.now() < deadline) {
    const seen = await inBooklet<string>(page, 'document.body.dataset.activeSection ?? null');
    last = seen ?? last;
    if (seen && (!wanted || seen === wanted)) return seen;
    await sleep(POLL_MS);
  }
  return last;
}

/** Runs a script in the booklet's page; null while it isn't there. */
export async function inBooklet<T>(page: ShellPage, script: string): Promise<T | null> {
  try {
    return await page.run<T | null>(
      `document.body.dataset.zvHelp === 'hazir' ? (${script}) : null`,
      HELP_HTML_NAME,
    );
  } catch {
    // The frame isn't there yet, or on its way to another page.
    return null;
  }
}
