/*
 * Kills a separate process with SIGKILL while it writes records, then opens its data file. Each id
 * that the child reported must be found there, and the numbers of records, history rows and audit
 * entries must agree.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../testing/test-core.ts';
import { countAuditEntries, verifyAuditChain } from './audit/verify.ts';
import { openDatabase } from './connection.ts';
import { companies, recordHistory } from './schema/index.ts';

test('a program killed while it writes loses no committed record and leaves the audit chain whole', async () => {
  const file = join(testFolder(), 'zevra.sqlite');
  const writer = spawn(process.execPath, [join(import.meta.dirname, '../testing/endless-writer.ts'), file]);
  let output = '';
  for await (const chunk of writer.stdout) {
    output += chunk;
    // With ids of 26 characters and a line break each, 10,000 characters are about 370 lines,
    // hence the bound of 300 below.
    if (output.length > 10_000) writer.kill('SIGKILL');
  }
  // The output can end before the exit is reported. Once it has been, signalCode is set, and
  // waiting for the past event would never end.
  if (writer.signalCode === null) await once(writer, 'exit');
  // The kill may cut the last line short, and after a whole line the split leaves an empty piece,
  // so the last piece goes either way.
  const committed = output.split('\n').slice(0, -1);

  const { db, close } = openDatabase(file);
  const found = new Set(
    db
      .select({ id: companies.id })
      .from(companies)
      .all()
      .map((row) => row.id),
  );
  expect(committed.length).toBeGreaterThan(300);
  expect(committed.filter((id) => !found.has(id))).toEqual([]);
  const histories = db.select({ id: recordHistory.recordId }).from(recordHistory).all();
  // Compared with what was found, not with what was reported: the kill can fall between a commit
  // and its output.
  expect([histories.length, countAuditEntries(db)]).toEqual([found.size, found.size]);
  expect((await verifyAuditChain(db)).ok).toBe(true);
  close();
});
