/*
 * Tests how the engine starts with a browser that hangs and with a profile that a dead browser
 * left locked, and how prepareProfile cleans the saved preferences. The first two tests start real
 * processes and are skipped on Windows; the last only works on files.
 */
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowsers } from '../browser.ts';
import { startEngine } from './engine.ts';
import { prepareProfile } from './profile.ts';

const size = { width: 300, height: 200 };
const OPTIONS = { title: 'Deneme', size, backgroundColor: 'white', show: false, network: 'yok' } as const;

test.skipIf(process.platform === 'win32')(
  'a browser that never answers is ended, and the next one is taken',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'zevra-tarayici-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const silent = join(folder, 'sessiz');
    // The script writes down its process number, and exec keeps that number for the sleep, so the
    // test can look for it later.
    writeFileSync(silent, `#!/bin/sh\necho $$ > "$0.pid"\nexec sleep 600\n`, { mode: 0o755 });

    await expect(startEngine(OPTIONS, { browsers: [silent], waitMs: 1000 })).rejects.toThrow(
      'tarayıcı ilkesi',
    );
    // Signal 0 sends nothing and only asks whether the process exists; ESRCH shows that it was
    // gone by the time the start failed.
    expect(() => process.kill(Number(readFileSync(`${silent}.pid`, 'utf8')), 0)).toThrow('ESRCH');
    // The silent browser comes first again, so a started engine proves that the search went on
    // past it.
    const engine = await startEngine(OPTIONS, { browsers: [silent, ...findBrowsers()] });
    await engine.close();
  },
);

test.skipIf(process.platform === 'win32')(
  'the lock that a browser left in a power cut keeps no window from opening on a renamed computer',
  async () => {
    const profileDir = mkdtempSync(join(tmpdir(), 'zevra-tarayici-'));
    onTestFinished(() => rmSync(profileDir, { recursive: true, maxRetries: 5 }));
    // Chromium's lock is a link to the computer's name and a process number. This one names
    // another computer, and the socket link leads nowhere.
    symlinkSync('eski-adi-1234', join(profileDir, 'SingletonLock'));
    symlinkSync('/tmp/yok/SingletonSocket', join(profileDir, 'SingletonSocket'));
    const engine = await startEngine({ ...OPTIONS, profileDir });
    await engine.close();
  },
);

test('the size that the browser gave its pages is forgotten at the next start, and nothing else', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-tarayici-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  prepareProfile(folder, false);
  const file = join(folder, 'Default', 'Preferences');
  const laid = JSON.parse(readFileSync(file, 'utf8'));
  const partition = { per_host_zoom_levels: { x: { 'app.zv.invalid': { zoom_level: 8.8 } } } };
  // The zoom is added beside what the first call laid down, so equality with laid shows that it
  // alone was removed.
  writeFileSync(file, JSON.stringify({ ...laid, partition }));
  prepareProfile(folder, false);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(laid);
});
