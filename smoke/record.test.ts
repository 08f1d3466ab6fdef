/*
 * Plays one run of SmokeRecord in a temporary folder and reads its result file at three moments:
 * after the constructor, after the last step and after finish.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { RESULT_FILE } from './progress.ts';
import { SmokeRecord } from './record.ts';

test('a step that raises or says nothing fails the run, the next goes on, and no password is kept', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'zevra-smoke-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  const written = () => readFileSync(join(dataDir, RESULT_FILE), 'utf8');
  const record = new SmokeRecord(dataDir, { mode: 'basic' });
  expect(JSON.parse(written())).toMatchObject({ ok: false, partial: true });
  await record.setUp('kurulum', async () => ({ password: 'gizli-parola' }));
  await record.step('düşen', () => Promise.reject(new Error('Olmadı.')));
  // JSON.parse gives any, so an answer without ok gets past the type checker and is judged at run
  // time.
  await record.step('susan', async () => JSON.parse('{ "count": 3 }'));
  await record.step('geçen', async () => ({ ok: true }));
  // A step that raises writes no partial result; this note comes from the one that passed last.
  expect(JSON.parse(written())).toMatchObject({ ok: false, partial: true, partialNote: 'adım: geçen' });
  expect(record.finish()).toBe(false);
  expect(JSON.parse(written())).toMatchObject({ ok: false, partial: false, failed: ['düşen', 'susan'] });
  expect(written()).not.toContain('gizli-parola');
});
