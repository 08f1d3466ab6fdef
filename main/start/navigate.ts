import { setTimeout as wait } from 'node:timers/promises';
import type { MainWindow } from '#shell/types.ts';

const LOADING = 'yukleniyor';

/** Sends the window to a screen as soon as its page shows any; false when it never does. */
export async function navigateWhenReady(
  window: Pick<MainWindow, 'closed' | 'run'>,
  route: string,
  { timeoutMs = 20_000, intervalMs = 200 } = {},
): Promise<boolean> {
  const target = JSON.stringify(`#${route}`);
  const script = `(() => {
    const screen = document.body?.dataset.zvScreen;
    if (!screen || screen === '${LOADING}') return false;
    location.hash = ${target};
    return true;
  })()`;
  for (let waited = 0; waited <= timeoutMs; waited += intervalMs) {
    if (window.closed) return false;
    // A page that is being replaced can't answer; it counts as not ready.
    if (await window.run<boolean>(script).catch(() => false)) return true;
    await wait(intervalMs);
  }
  return false;
}
