// Reading a large file must not hold up the window: how long the main thread is busy at a stretch meanwhile.
import { setImmediate as nextTurn } from 'node:timers/promises';
import { fromLongWire } from '#shared/wire/worker-wire.ts';
import { builtWorker } from './parts/built-worker.ts';
import { largeTrialBalance } from './parts/large-trial-balance.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/** A user notices what takes longer. */
const NOTICEABLE_MS = 50;
const ROUNDS = 5;
const ROWS = 100_000;

export default async function measure(): Promise<Measurement[]> {
  const worker = builtWorker();
  const input = { bytes: largeTrialBalance(ROWS), fileName: 'mizan.xlsx', hints: {} };
  const blocks: number[] = [];
  for (let round = 0; round < ROUNDS; round++)
    blocks.push(
      await longestStretch(async () => fromLongWire(await worker.run('parseFile', input), nextTurn)),
    );
  const ratio = Math.min(...blocks) / NOTICEABLE_MS;
  return [{ name: 'büyük mizan okunurken en uzun duraklama, fark edilene göre', ratio, goal: 1 }];
}
