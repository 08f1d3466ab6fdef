/*
 * Exercises opening, transactions and the closing of writes on real SQLite connections, in files
 * or in memory. Failures are provoked for real, for instance by a duplicate key or a page limit,
 * and recognised by the SQLite code name on the thrown error. The two rollback tests also read the
 * table again, since the error alone doesn't prove that nothing was kept.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../testing/test-core.ts';
import {
  closeForWrites,
  type Db,
  openDatabase,
  reopenForWrites,
  runQuickCheck,
  withTransaction,
  writesClosedReason,
} from './connection.ts';
import { savepointIcinde } from './history/savepoint.ts';

const folder = testFolder();

function attempt(step: () => void): void {
  try {
    step();
  } catch {
    // As a caller that goes on without it.
  }
}

test('each kind of connection gets its settings', () => {
  const file = join(folder, 'a.sqlite');
  const pragmas = (handle: ReturnType<typeof openDatabase>) =>
    ['journal_mode', 'synchronous', 'foreign_keys', 'busy_timeout'].map((name) =>
      Object.values(handle.sqlite.prepare(`PRAGMA ${name}`).get() ?? {}).at(0),
    );
  const [written, read, memory] = [
    openDatabase(file),
    openDatabase(file, { readonly: true }),
    openDatabase(),
  ];
  // For synchronous, 1 is NORMAL and 2 is FULL, so only the writable file connection lowers it.
  // The read-only one reports wal because that mode is stored in the file, which is why the writer
  // is opened first.
  expect([written, read, memory].map(pragmas)).toEqual([
    ['wal', 1, 1, 5000],
    ['wal', 2, 1, 5000],
    ['memory', 2, 1, 5000],
  ]);
  // The writer stands twice in the list: a second close must do nothing, though node's own close
  // throws on a connection that isn't open.
  for (const handle of [written, read, memory, written]) handle.close();

  expect(runQuickCheck(openDatabase(file, { readonly: true }).db)).toEqual([]);
  writeFileSync(join(folder, 'b.sqlite'), 'bu bir veri tabanı değil, düz bir metin'.repeat(50));
  expect(() => openDatabase(join(folder, 'b.sqlite'))).toThrow(
    expect.objectContaining({ code: 'SQLITE_NOTADB' }),
  );
});

test('a failed transaction leaves nothing; one inside another belongs to it', () => {
  const handle = openDatabase();
  handle.sqlite.exec('CREATE TABLE t (x UNIQUE)');
  const add = (x: number) => handle.sqlite.prepare('INSERT INTO t VALUES (?)').run(x);
  const write = () =>
    withTransaction(handle, () => {
      // The inner call finds a transaction open and just runs its step, so it commits nothing. The
      // second add(1) then breaks UNIQUE and takes the first row with it.
      withTransaction(handle, () => add(1));
      add(1);
    });
  expect(write).toThrow(expect.objectContaining({ code: 'SQLITE_CONSTRAINT_UNIQUE' }));
  expect(handle.sqlite.prepare('SELECT * FROM t').all()).toEqual([]);
});

test.each([
  ['caught', (_: Db, write: () => void) => attempt(write)],
  ['in a savepoint', (db: Db, write: () => void) => savepointIcinde(db, 'adim', write)],
])('a full disk takes the whole transaction back and says so, also when its error is %s', (_, step) => {
  const { sqlite, db } = openDatabase();
  // At the usual 4096 bytes a page, three pages are 12,288 bytes, so the text of 20,000 characters
  // can't fit.
  sqlite.exec('CREATE TABLE t (x); PRAGMA max_page_count = 3');
  const add = (x: string) => db.statements.prepare('INSERT INTO t VALUES (?)').run(x);
  const write = () =>
    withTransaction({ sqlite }, () => {
      add('önce');
      step(db, () => void add('x'.repeat(20_000)));
      // When the step swallows the error, this insert still runs, although SQLite has ended the
      // transaction. It lands in the one that keepTogether opened in its place, which
      // withTransaction rolls back.
      add('sonra');
    });
  expect(write).toThrow(expect.objectContaining({ code: 'SQLITE_FULL' }));
  expect(sqlite.prepare('SELECT * FROM t').all()).toEqual([]);
});

test('while writes are closed reading goes on and a write is refused', () => {
  const handle = openDatabase();
  handle.sqlite.exec('CREATE TABLE t (x)');
  closeForWrites(handle, 'Program sıfırlanıyor.');
  expect(writesClosedReason(handle)).toBe('Program sıfırlanıyor.');
  const send = (sql: string) => () => withTransaction(handle, () => handle.sqlite.exec(sql));
  // While writes are closed withTransaction sends a plain BEGIN, so a step that only reads passes
  // and the refusal comes at the writing statement.
  expect(send('SELECT * FROM t')).not.toThrow();
  expect(send('INSERT INTO t VALUES (1)')).toThrow(expect.objectContaining({ code: 'SQLITE_READONLY' }));
  reopenForWrites(handle);
  expect(writesClosedReason(handle)).toBeNull();
  expect(send('INSERT INTO t VALUES (1)')).not.toThrow();
});
