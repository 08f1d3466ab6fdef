/*
 * Checks the search order of `findBrowser` against empty files in a temporary folder, with
 * environment and platform passed in.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from './browser.ts';

test('the named browser wins, then those on PATH; what cannot be run is passed over', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-tarayici-'));
  // Registered right after creation, so the folder goes away even when an expectation fails.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const install = (path: string, mode = 0o755) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), '');
    chmodSync(join(folder, path), mode);
    return join(folder, path);
  };
  // First in the search order but not executable, so finding Chrome below proves it was skipped.
  install('chromium', 0o644);
  const chrome = install('google-chrome');
  // Lies in a subfolder that PATH doesn't name; only the variable can lead to it.
  const own = install('benim/tarayici');
  expect(findBrowser({ PATH: folder, ZV_TARAYICI: own }, 'linux')).toBe(own);
  expect(findBrowser({ PATH: folder, ZV_TARAYICI: join(folder, 'yok') }, 'linux')).toBe(chrome);
  const mac = install('Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge');
  expect(findBrowser({ HOME: folder }, 'darwin')).toBe(mac);
});
