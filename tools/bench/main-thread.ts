// Reading a large file must not hold up the window: how long the main thread is busy at a stretch meanwhile.
import { ParseWorkerClient } from '#main/runtime/threads/parse-worker-client.ts';
import { threadFile } from '#main/runtime/threads/run-thread.ts';
import type { TestTasks } from '#main/testing/task-thread.ts';
import type { Measurement } from './run.ts';

/** A user notices what takes longer. */
const NOTICEABLE_MS = 50;
const ROUNDS = 5;
const FILE_BYTES = 20 * 1024 * 1024;
const ROWS = 200_000;

/** The longest time between two turns of the main thread while the work goes on. */
async function longestBlock(work: () => Promise<unknown>): Promise<number> {
  let last = performance.now();
  let longest = 0;
  let running = true;
  const turn = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (running) setImmediate(turn);
  };
  setImmediate(turn);
  await work();
  running = false;
  turn();
  return longest;
}

export default async function measure(): Promise<Measurement[]> {
  const worker = new ParseWorkerClient<TestTasks>(console, threadFile('main/testing/task-thread.ts', ''));
  const bytes = new Uint8Array(FILE_BYTES).fill(1);
  const blocks: number[] = [];
  for (let round = 0; round < ROUNDS; round++)
    blocks.push(await longestBlock(() => worker.run('read', { bytes, rowCount: ROWS })));
  const ratio = Math.min(...blocks) / NOTICEABLE_MS;
  return [{ name: 'büyük dosya okunurken en uzun duraklama, fark edilene göre', ratio, goal: 1 }];
}
