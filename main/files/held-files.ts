import { renameSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { hataKodu } from '#shared/errors/system-errors.ts';

/** What Windows answers for a file that another program has open. */
const HELD_CODES = new Set(['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY']);
const PATIENCE_MS = 5000;
/** The whole program stands still meanwhile. */
const PATIENCE_AT_ONCE_MS = 1000;
const PAUSE_MS = 50;

const isHeld = (error: unknown) => HELD_CODES.has(hataKodu(error) ?? '');

/** Virus scanners and cloud folders open a new file for a moment: the step is tried again until they let go of it. */
export async function whenReleased<Result>(step: () => Promise<Result>): Promise<Result> {
  const end = performance.now() + PATIENCE_MS;
  for (;;)
    try {
      return await step();
    } catch (error) {
      if (!isHeld(error) || performance.now() > end) throw error;
      await setTimeout(PAUSE_MS);
    }
}

export const moveFile = (from: string, to: string): Promise<void> => whenReleased(() => rename(from, to));

/** Removes a file or a folder with all that it holds, if it is there. */
export const removePath = (path: string): Promise<void> =>
  whenReleased(() => rm(path, { recursive: true, force: true }));

/** For a step that must not wait for anything else. */
export function moveFileAtOnce(from: string, to: string, move = renameSync): void {
  const end = performance.now() + PATIENCE_AT_ONCE_MS;
  const pause = new Int32Array(new SharedArrayBuffer(4));
  for (;;)
    try {
      move(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || performance.now() > end) throw error;
      Atomics.wait(pause, 0, 0, PAUSE_MS);
    }
}
