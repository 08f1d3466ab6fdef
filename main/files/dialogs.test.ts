/*
 * Tests that a file opened with the program waits in the queue until it is asked for, and that
 * saving either suggests a path or, in a self-check, picks one silently.
 */
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../testing/test-core.ts';
import { testShell } from '../testing/test-shell.ts';
import { createFileDialogs } from './dialogs.ts';
import { createOpenFileQueue } from './open-file-queue.ts';

const filters = [{ name: 'Excel', extensions: ['xlsx'] }];

test('a file that was opened with the program goes to whoever asks for it, never to another question', async () => {
  const shell = testShell('/belgeler');
  const openFiles = createOpenFileQueue();
  const dialogs = createFileDialogs(shell, { openFiles });
  openFiles.set({ kind: 'belge', route: '/', path: '/masa/mizan.xlsx' });
  // The waiting file matches the filter, yet the dialog is still shown and its cancelled answer
  // stands.
  expect(await dialogs.pickFile({ title: 'Seç', filters })).toBeNull();
  expect(shell.asked.files).toHaveLength(1);
  // Taking the file empties the queue, so the second call gets null.
  expect([dialogs.takeOpenedFile(filters), dialogs.takeOpenedFile(filters)]).toEqual([
    '/masa/mizan.xlsx',
    null,
  ]);
});

test('saving starts in the documents; a self-check gets a path without being asked', async () => {
  const shell = testShell('/belgeler');
  const question = { title: 'Kaydet', defaultFileName: 'rapor.xlsx', filters };
  await createFileDialogs(shell).saveFile(question);
  expect(shell.asked.files).toMatchObject([{ defaultPath: join('/belgeler', 'rapor.xlsx') }]);

  const smokeDir = testFolder();
  const path = await createFileDialogs(shell, { smokeDir }).saveFile(question);
  expect(path).toBe(join(smokeDir, 'smoke-cikti', 'rapor.xlsx'));
  // Only the folder is created; writing the file is left to the caller.
  expect(existsSync(dirname(path ?? ''))).toBe(true);
});
