import { tmpdir } from 'node:os';
import { expect, test } from 'vitest';
import { moveFileAtOnce, whenReleased } from './held-files.ts';
import { makeFolder, makeFolderAtOnce } from './make-folder.ts';

test('a file that another program holds for a moment is tried again; any other failure is told at once', async () => {
  const tries: string[] = [];
  const failing =
    (...codes: string[]) =>
    () => {
      // Each call uses up one code; once none is left the step succeeds and logs "tamam". The
      // shared `tries` thus shows every attempt in order.
      const code = codes.shift();
      tries.push(code ?? 'tamam');
      if (code) throw Object.assign(new Error(code), { code });
    };
  const step = failing('EBUSY', 'EPERM');
  await whenReleased(async () => step());
  moveFileAtOnce('a', 'b', failing('EACCES'));
  expect(() => moveFileAtOnce('a', 'b', failing('ENOSPC'))).toThrow('ENOSPC');
  expect(tries).toEqual(['EBUSY', 'EPERM', 'tamam', 'EACCES', 'tamam', 'ENOSPC']);
});

test('a folder that is there is not made again, which Windows refuses for a drive', async () => {
  const refused = () => {
    throw new Error('EPERM');
  };
  // The temp folder exists, so `refused` must not run; a single call would fail the test.
  makeFolderAtOnce(tmpdir(), refused);
  await makeFolder(tmpdir(), refused);
});
