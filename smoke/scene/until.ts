import { setTimeout as sleep } from 'node:timers/promises';
import { PATIENCE_MS } from '../patience.ts';

const POLL_MS = 50;

/** Waits until what the program does by itself is done; ends the scenario with `failure` when it isn't in time. */
export async function until(
  done: () => boolean | Promise<boolean>,
  failure = 'Beklenen iş zamanında bitmedi.',
): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS;
  while (!(await done())) {
    if (Date.now() > deadline) throw new Error(failure);
    await sleep(POLL_MS);
  }
}
