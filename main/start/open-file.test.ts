/*
 * Checks the way of a file from the command line to the screen that loads it: picking the
 * argument, holding the request until a dialog can take it, and sending the window there. File
 * check, clock and window are passed in, so no real file or page is needed.
 */
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { createOpenFileQueue } from '../files/open-file-queue.ts';
import { navigateWhenReady } from './navigate.ts';
import { findOpenFileRequest } from './open-file.ts';

test('the first argument that is an existing file of a known kind is the one to open', () => {
  const existing = [resolve('klasör/Mizan 2025.XLSX'), resolve('notlar.md'), resolve('fatura.xml')];
  const find = (...args: string[]) => findOpenFileRequest(args, (path) => existing.includes(path));
  // The option is skipped although it ends in .pdf, notlar.md exists but is of no known kind, and
  // yok.pdf isn't there. The quotes are stripped, and the extension is lowered for the lookup
  // alone: the path keeps its .XLSX.
  expect(find('--data-dir=x.pdf', 'notlar.md', 'yok.pdf', '"klasör/Mizan 2025.XLSX"')).toEqual({
    kind: 'belge',
    route: '/veri/belge-yukle',
    path: existing[0],
  });
  expect(find('', 'notlar.md')).toBeNull();
  expect(find('fatura.xml')?.path).toBe(existing[2]);
});

test('an opened file waits for a dialog that names its extension, but not for ever', () => {
  let now = 0;
  const queue = createOpenFileQueue(1000, () => new Date(now));
  const request = { kind: 'belge', route: '/veri', path: '/tmp/Mizan.XLSX' };
  queue.set(request);
  expect(queue.take(['*', 'pdf'])).toBeNull();
  expect(queue.take(['.XLSX'])).toBe(request.path);
  expect(queue.peek()).toBeNull();

  queue.set(request);
  now = 1000;
  expect(queue.peek()).toBe(request);
  // The limit itself still counts as in time: at 1000 ms the request is there, at 1001 it is gone.
  now = 1001;
  expect(queue.take(['xlsx'])).toBeNull();
});

test('the window is sent to a screen once its page shows one', async () => {
  // Each try uses up one answer: false and a rejection both lead to another try, true ends the
  // wait. The second call finds the list empty and gets undefined until its 2 ms are over.
  const answers = [() => false, () => Promise.reject(new Error('sayfa değişiyor')), () => true];
  const window = { closed: false, run: async <T>() => (await answers.shift()?.()) as T };
  expect(await navigateWhenReady(window, '/veri', { intervalMs: 1 })).toBe(true);
  expect(await navigateWhenReady(window, '/veri', { timeoutMs: 2, intervalMs: 1 })).toBe(false);
});
