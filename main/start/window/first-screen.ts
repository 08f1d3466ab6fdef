import { setTimeout as wait } from 'node:timers/promises';
import type { MainWindow } from '#shell/types.ts';

/** A window out of sight paints nothing, and one whose page failed may never. */
const LONGEST_WAIT_MS = 5000;

/** Ends when the user has a screen before him, not only the sign that one is coming. Runs inside the page. */
async function firstScreenPainted(): Promise<void> {
  const nextFrame = () => new Promise(requestAnimationFrame);
  do await nextFrame();
  while (document.body.dataset.zvScreen === 'yukleniyor');
  await new Promise((resolve) => setTimeout(resolve));
}

/** Resolves when the user sees the first screen; false when he still doesn't after some seconds. */
export const firstScreenShown = (window: Pick<MainWindow, 'run'>): Promise<boolean> =>
  Promise.race([
    window.run(`(${firstScreenPainted})()`).then(
      () => true,
      () => false,
    ),
    wait(LONGEST_WAIT_MS, false, { ref: false }),
  ]);
