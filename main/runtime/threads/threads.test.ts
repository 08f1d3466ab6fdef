/*
 * Runs tasks on real threads and checks what comes back, which threads are used again and how a
 * task is stopped. Most tests share one client, and its idle threads wait in a pool that belongs
 * to the module, so a thread can pass from one test to the next. Clients with other heap limits
 * get threads of their own, since the pool goes by file and heap size.
 */
import { setImmediate } from 'node:timers/promises';
import { deflateSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { pdfFile } from '#workers/parse/testing/sample-files.ts';
import type { TestTasks } from '../../testing/task-thread.ts';
import { KeptThread } from './kept-thread.ts';
import { ParseWorkerClient } from './parse-worker-client.ts';
import { threadFile } from './run-thread.ts';

const warn = vi.fn();
const worker = new ParseWorkerClient<TestTasks>({ warn }, threadFile('main/testing/task-thread.ts', ''));

test('a large file goes to the thread, and a long result comes back whole after its progress', async () => {
  const onProgress = vi.fn();
  // Arrays above 4,000,000 bytes are copied in steps, here 4, 4 and 1 million, and the copy is
  // handed over, so `file` can still be compared below. The pattern repeats every 251 bytes, which
  // doesn't divide the step, so a misplaced piece would show.
  const file = new Uint8Array(9_000_000).map((_, position) => position % 251);
  const { sheets, bytes } = await worker.run('read', { bytes: file, rowCount: 2501 }, { onProgress });
  expect(Buffer.compare(bytes, file)).toBe(0);
  expect(sheets[0]?.rows).toHaveLength(2501);
  expect(sheets[0]?.rows.every(([position], row) => position === row)).toBe(true);
  expect(onProgress.mock.calls).toEqual([
    ['Dosya okunuyor', 0.1],
    ['Satırlar hazırlanıyor', null],
  ]);
});

test('a set in what a task is given arrives as one', async () => {
  // Only plain objects are rebuilt on the way to the thread. A set rebuilt from its fields would
  // arrive as an empty object.
  expect(await worker.run('missingIn', { known: new Set(['a']), asked: ['a', 'b'] })).toEqual(['b']);
});

test('a refusal reaches the caller as it was raised; other failures are logged and told in a sentence', async () => {
  // The tests share this mock, so calls from earlier ones must not count here.
  warn.mockClear();
  await expect(worker.run('refuse', 'Mizan')).rejects.toMatchObject({
    name: 'ZvError',
    code: 'DOGRULAMA',
    details: { sheet: 'Mizan' },
  });
  expect(warn).not.toHaveBeenCalled();
  await expect(worker.run('fail', 'bad offset')).rejects.toMatchObject({
    message: expect.stringContaining('Beklenmeyen bir hata oldu'),
    causeName: 'RangeError',
    detail: 'bad offset',
  });
  expect(warn).toHaveBeenCalledOnce();
});

test.each([0, 1])('a thread that ends with code %s before it answered has failed', async (code) => {
  await expect(worker.run('leave', code)).rejects.toMatchObject({
    causeName: 'Exit',
    detail: `İş parçacığı beklenmedik biçimde sonlandı (kod ${code}).`,
  });
});

test('a thread that has answered waits for the next task, unless it failed or still holds much', async () => {
  const held = async (mb: number) => (await worker.run('hold', mb)).thread;
  const first = await held(0);
  expect(await held(0)).toBe(first);
  // Only one thread rests per file and heap size: the first call takes it and the second has to
  // start another. When both have answered, one rests and the other is ended.
  const [one, other] = await Promise.all([held(0), held(0)]);
  expect(one).not.toBe(other);
  await expect(worker.run('fail', 'bad offset')).rejects.toThrow();
  // The failed task ended the thread that was resting, so this call can't get any of the earlier
  // ones.
  const large = await held(300);
  expect([first, one, other]).not.toContain(large);
  expect(await held(0)).not.toBe(large);
  // One that dies is replaced, while it rests or before all of its answer was taken.
  for (const rowCount of [0, 100_000]) {
    const dying = await held(0);
    // With 0 rows the thread dies while it rests. With 100,000 it may die while its list is still
    // being taken, and then it must not go back to the pool.
    expect(await worker.run('leaveAfterwards', rowCount)).toHaveLength(rowCount);
    // Until it is gone it may still answer.
    await vi.waitFor(async () => expect(await held(0)).toBeGreaterThan(dying));
  }
});

test('a kept thread that dies between two tasks is replaced; a closed one runs nothing more', async () => {
  const kept = new KeptThread(threadFile('main/testing/task-thread.ts', ''), 'Bitti (kod ');
  await kept.run('leaveAfterwards', 0);
  await vi.waitFor(() => expect(kept.isAlive).toBe(false));
  await expect(kept.run('refuse', 'Mizan')).rejects.toMatchObject({ code: 'DOGRULAMA' });
  const hanging = expect(kept.run('hang', null)).rejects.toThrow('Bitti (kod 1).');
  // A task is asked a few promise steps after `run`. Without this pause `close` would come first,
  // and the error would name code 0 instead of the 1 of a terminated thread.
  await setImmediate();
  await kept.close();
  await hanging;
  await expect(kept.run('refuse', 'Mizan')).rejects.toThrow('Bitti');
});

test('cancelling ends a task that hangs', async () => {
  const stop = new AbortController();
  // Aborting from the progress report makes sure that the thread is already at work. The second
  // run gets a signal that is already aborted and fails before any thread is taken.
  const running = worker.run('hang', null, { signal: stop.signal, onProgress: () => stop.abort() });
  await expect(running).rejects.toMatchObject({ name: 'TaskCancelledError' });
  await expect(worker.run('hang', null, { signal: stop.signal })).rejects.toMatchObject({
    name: 'TaskCancelledError',
  });
});

test('a task that takes too long or too much memory ends with a sentence', async () => {
  const file = threadFile('main/testing/task-thread.ts', '');
  const impatient = new ParseWorkerClient<TestTasks>({ warn }, file, { heapMb: 100, bytesMb: 100, ms: 100 });
  await expect(impatient.run('hang', null)).rejects.toMatchObject({ causeName: 'TimeoutError' });
  // The time limit is long here, so that memory is what ends the task.
  const poor = new ParseWorkerClient<TestTasks>({ warn }, file, { heapMb: 100, bytesMb: 100, ms: 60_000 });
  await expect(poor.run('hoard', null)).rejects.toThrow('okunamayacak kadar büyük');
});

test('a small PDF that unpacks to far more is refused', async () => {
  // These are 200 MB of spaces against a limit of 100 MB for byte arrays. The heap limit below
  // stays at 3072 MB, so it isn't what stops the task.
  const content = deflateSync(Buffer.alloc(200 * 2 ** 20, ' '), { level: 1 }).toString('latin1');
  const bytes = pdfFile(
    '<</Type/Catalog /Pages 2 0 R>>',
    '<</Type/Pages /Kids [3 0 R] /Count 1>>',
    '<</Type/Page /Parent 2 0 R /MediaBox [0 0 600 800] /Contents 4 0 R>>',
    `<</Filter/FlateDecode /Length ${content.length}>>\nstream\n${content}\nendstream`,
  );
  const reader = new ParseWorkerClient({ warn }, undefined, { heapMb: 3072, bytesMb: 100, ms: 60_000 });
  await expect(reader.run('pdfText', { bytes })).rejects.toThrow('okunamayacak kadar büyük');
});

test('without a worker file the tasks run in the main process', async () => {
  // Null has to be given: undefined would bring in the default worker file.
  const inProcess = new ParseWorkerClient<{ yok(): void }>({ warn }, null);
  expect(inProcess.threaded).toBe(false);
  await expect(inProcess.run('yok', undefined)).rejects.toMatchObject({ detail: 'Tanımsız görev: yok' });
});
