/*
 * Runs the file logger on a real temporary folder, new for each test, and reads back what it left
 * on the disk. Where the day matters, a clock handed in sets it, since the day names the file and
 * starts the pruning.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createFileLogger } from './logger.ts';

let dir = '';
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'zevra-log-'));
});
afterEach(() => rmSync(dir, { recursive: true, force: true }));

test('every call leaves one line, whatever its detail is', () => {
  const logger = createFileLogger(join(dir, 'log'), () => new Date('2025-03-07T08:00:00.123Z'));
  const unprintable = new Proxy({}, { ownKeys: () => expect.fail(), getPrototypeOf: () => expect.fail() });
  // A bigint and a cycle would each make `JSON.stringify` throw; the logger's `inspect` prints
  // both.
  const circular: Record<string, unknown> = { tutar: 10n };
  circular.kendisi = circular;

  logger.info('Başladı.');
  logger.warn('İki\nsatır', { adet: 1 });
  logger.error('Yazılamadı.', Object.assign(new Error('disk\ndolu'), { code: 'ENOSPC' }));
  logger.error('Ayrıntı', circular);
  logger.error('Ayrıntı', unprintable);

  const lines = readFileSync(join(logger.dir, 'zevra-2025-03-07.log'), 'utf8').split('\n');
  // Five calls, each line closed by a line break, so the split gives an empty sixth element.
  expect(lines).toHaveLength(6);
  expect(lines[0]).toBe('2025-03-07T08:00:00.123Z [BILGI] Başladı.');
  expect(lines[1]).toBe('2025-03-07T08:00:00.123Z [UYARI] İki ⏎ satır | { adet: 1 }');
  expect(lines[2]).toMatch(/^2025-03-07T08:00:00.123Z \[HATA\] Yazılamadı\. \| .*Error: disk ⏎ dolu.*ENOSPC/);
});

test('a new day begins a new file and removes the oldest ones, but nothing else', () => {
  let now = new Date('2025-03-07T23:59:59Z');
  for (let day = 1; day <= 31; day++)
    writeFileSync(join(dir, `zevra-2025-01-${String(day).padStart(2, '0')}.log`), '');
  writeFileSync(join(dir, 'zevra-notlar.txt'), '');
  const logger = createFileLogger(dir, () => now);
  logger.info('Eski gün');
  now = new Date('2025-03-08T00:00:00Z');
  logger.info('Yeni gün');

  const names = readdirSync(dir).sort();
  // The first write finds 31 older files and removes two, keeping 29 beside its own; the second
  // finds 30 and removes one. That leaves 30 logs, from 4 January on, and the text file, whose
  // name doesn't match the log pattern.
  expect(names).toHaveLength(31);
  expect(names[0]).toBe('zevra-2025-01-04.log');
  expect(names.slice(-3)).toEqual(['zevra-2025-03-07.log', 'zevra-2025-03-08.log', 'zevra-notlar.txt']);
});

test('a folder that has gone is made anew; one that can’t be made costs the line, not the caller', () => {
  const logger = createFileLogger(join(dir, 'log'));
  expect(existsSync(logger.dir)).toBe(false);
  logger.info('Yeni günlük');
  // The day hasn't to change for the folder to return: every write makes it before appending.
  rmSync(logger.dir, { recursive: true });
  logger.info('Yeniden');
  expect(readdirSync(logger.dir)).toHaveLength(1);
  rmSync(logger.dir, { recursive: true });
  // A plain file now holds the folder's name, so making the folder fails and the logger swallows
  // the error.
  writeFileSync(logger.dir, '');
  expect(() => logger.error('Kayıp satır')).not.toThrow();
});
