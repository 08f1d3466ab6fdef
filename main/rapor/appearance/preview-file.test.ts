/*
 * Checks that a second preview of the same name gets another path and leaves the first file's
 * content as it was.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { testFolder } from '../../testing/test-core.ts';
import { writePreviewFile } from './preview-file.ts';

test('a preview leaves the one before alone, which may be open in its viewer', async () => {
  // The system's temporary folder is looked up through this variable.
  vi.stubEnv(process.platform === 'win32' ? 'TEMP' : 'TMPDIR', testFolder());
  const first = await writePreviewFile('onizleme.pdf', Buffer.from('ilk'));
  expect(await writePreviewFile('onizleme.pdf', Buffer.from('yeni'))).not.toBe(first);
  expect(readFileSync(first, 'utf8')).toBe('ilk');
  vi.unstubAllEnvs();
});
