/*
 * Exercises the upgrade of SQLite data files: pending steps applied in one transaction, files of
 * an earlier build caught up with a changed schema, and the copies taken beforehand. The earlier
 * tests hand small invented steps to `runMigrations`, while the later ones prepare the program's
 * own schema through `initializeDatabase`, often as real files in a test folder. Within a test one
 * database is usually carried through several calls, so each expectation rests on what the calls
 * before it left behind.
 */
import { readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { damageTree } from '../../testing/damage.ts';
import { testFolder } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { openDatabase } from '../connection.ts';
import { systemContext } from '../history/save.ts';
import { initializeDatabase } from '../initialize.ts';
import { companies } from '../schema/index.ts';
import { STATEMENT_BREAKPOINT } from '../schema/initial-step.ts';
import { araMevzuat } from '../stores/mevzuat/depo/search.ts';
import { getSetting, putSetting } from '../stores/settings.ts';
import {
  backupBeforeMigrations,
  copyOfFailedUpgrade,
  PRE_MIGRATION_BACKUP_KEEP,
  preMigrationBackupName,
} from './copy-before.ts';
import { currentSchemaVersion, listAppliedMigrations, MigrationError, runMigrations } from './run.ts';

const TIME = '2026-01-15T09:00:00.000Z';
const clock = () => TIME;
const FIRST = { name: '0001', sql: 'CREATE TABLE "a" (x);' };

const tablesOf = ({ sqlite }: ReturnType<typeof openDatabase>) =>
  sqlite.prepare("SELECT name FROM sqlite_master WHERE type = 'table' AND name <> 'schema_steps'").all();

test('a file that can’t grow says so', () => {
  const { sqlite } = openDatabase();
  // Two pages can't hold the schema page, `schema_steps` and the index behind its text primary
  // key. The upgrade therefore fails inside its transaction, and SQLite's code must survive the
  // wrapping in a `MigrationError`.
  sqlite.exec('PRAGMA max_page_count = 2');
  expect(() => runMigrations(sqlite, [FIRST], clock)).toThrow(
    expect.objectContaining({ code: 'SQLITE_FULL' }),
  );
});

test('pending steps are applied together after one copy, or not at all', () => {
  const database = openDatabase();
  const copies: string[] = [];
  const beforeApply = () => {
    copies.push('kopya');
    return 'kopya';
  };
  const apply = (...later: string[]) => {
    // Numbers the later steps from 0002 and hands them over backwards, with 0001 last: they can
    // only succeed if the runner sorts them by name.
    const steps = later.map((sql, index) => ({ name: `000${index + 2}`, sql })).toReversed();
    return runMigrations(database.sqlite, [...steps, FIRST], clock, { beforeApply });
  };
  // Neither call takes a copy: the first meets a file with no recorded step, the second finds
  // nothing pending and returns before `beforeApply`.
  expect([apply(), apply(), copies]).toEqual([['0001'], [], []]);

  const failure = expect.objectContaining({
    name: 'MigrationError',
    kind: 'uygulanamadi',
    backupPath: 'kopya',
  });
  // Step 0002 succeeds and 0003 fails because "a" exists already. The rollback must take "b" away
  // too, leaving the file at 0001, and the error must carry the path of the copy.
  expect(() => apply('CREATE TABLE "b" (x);', 'CREATE TABLE "a" (x);')).toThrow(failure);
  expect([tablesOf(database), currentSchemaVersion(database.sqlite)]).toEqual([[{ name: 'a' }], '0001']);

  // Two statements in one step, parted by the marker. The step after it alters "b", so it also
  // depends on this one having run first.
  const two = `CREATE TABLE "b" (x);${STATEMENT_BREAKPOINT}\nCREATE TABLE "c" (x);`;
  expect(apply(two, 'ALTER TABLE "b" ADD COLUMN y;')).toEqual(['0002', '0003']);
  expect(listAppliedMigrations(database.sqlite).map(({ name }) => name)).toEqual(['0001', '0002', '0003']);
  // One copy for the attempt that failed and one for the attempt that succeeded.
  expect(copies).toHaveLength(2);
  // The file now records 0002 and 0003, which this call doesn't pass, so it is refused as written
  // by a newer program.
  expect(() => apply()).toThrow(expect.objectContaining({ kind: 'bilinmeyen' }));
});

// Each case holds a title, the wanted columns of "t", and the columns expected afterwards, or null
// where the upgrade must be refused. The default `'x,"('` puts a comma, a quote and a bracket
// inside a literal: splitting the definition must treat it as one token, or "b" would be cut in
// two.
test.each([
  [
    'a new table, index and column',
    `"a" text, "b" text NOT NULL DEFAULT 'x,"(', "c" integer`,
    ['a', 'b', 'c'],
  ],
  ['a new column without a value for the rows that exist', '"a" text, "b" text NOT NULL', null],
  ['a column of another kind', '"a" integer', null],
  ['a column that is gone', '"b" text', null],
])('a data file of an earlier build and %s', (_, columns, expected) => {
  const { sqlite } = openDatabase();
  // The name stays 0001 whatever the text. Only the checksum differs, which sends the recorded
  // step down the catch-up path instead of running it whole.
  const step = (table: string, ...more: string[]) => ({
    name: '0001',
    sql: [`CREATE TABLE "t" (\n  ${table}\n);`, ...more].join(`${STATEMENT_BREAKPOINT}\n`),
  });
  runMigrations(sqlite, [step('"a" text', 'CREATE INDEX "i" ON "t" ("a");')], clock);
  // With a row in it the table can't be dropped and made anew, so columns can only be added.
  sqlite.exec("INSERT INTO t VALUES ('eski')");
  const wanted = step(columns, 'CREATE UNIQUE INDEX "i" ON "t" ("a");', 'CREATE TABLE "u" (\n  x\n);');
  const upgrade = () => runMigrations(sqlite, [wanted], clock);
  if (!expected) return expect(upgrade).toThrow(MigrationError);
  expect([upgrade(), upgrade()]).toEqual([['0001'], []]);
  // The subquery fails unless "u" was created too. It adds a column of its own to the row, hence
  // the loose comparison.
  expect(Object.keys(sqlite.prepare('SELECT * FROM t, (SELECT count(*) FROM u)').get() ?? {})).toEqual(
    expect.arrayContaining(expected),
  );
  // A column that was added once stands elsewhere in the table's text.
  expect(runMigrations(sqlite, [step(`${columns}, "d" text`, 'CREATE TABLE "u" (\n  x\n);')], clock)).toEqual(
    ['0001'],
  );
});

test('a table without rows is made anew, with its indexes, whatever changed', () => {
  const { sqlite } = openDatabase();
  const tables = (...columns: string[]) => [
    {
      name: '0001',
      sql: `CREATE TABLE "t" (\n  ${columns}\n);${STATEMENT_BREAKPOINT}\nCREATE INDEX "i" ON "t" ("a");`,
    },
  ];
  runMigrations(sqlite, tables('"a" text', '"b" text'), clock);
  // Changes the kind of "a" and drops "b", which would be refused if the table held a row.
  runMigrations(sqlite, tables('"a" integer'), clock);
  expect(sqlite.prepare("SELECT name FROM pragma_table_info('t')").all()).toEqual([{ name: 'a' }]);
  // The index text didn't change, but dropping the table takes the index along. It must be
  // forgotten as existing, or it would be skipped as up to date and lost.
  expect(sqlite.prepare("SELECT name FROM pragma_index_list('t')").all()).toEqual([{ name: 'i' }]);
});

test('a data file of an earlier build is searched again, whether it had no search table, an older one or the same', () => {
  const file = join(testFolder(), 'zevra.sqlite');
  initializeDatabase(file).handle.close();
  const reopen = (...changes: string[]) => {
    const { sqlite, close } = openDatabase(file);
    // The overwritten checksum makes the recorded step pending again at the next start, even when
    // nothing else changed.
    for (const change of [...changes, "UPDATE schema_steps SET sha256 = 'eski'"]) sqlite.exec(change);
    close();
    return initializeDatabase(file).handle;
  };
  const law = reopen();
  storeLaw(systemContext(law.db, TIME), '193', { 'madde:1': 'Ücret geliri' });
  law.close();
  const none = [
    'DROP TABLE mevzuat_arama',
    'PRAGMA writable_schema = RESET',
    'DROP TABLE mevzuat_arama_content',
  ];
  const older = [
    ...none,
    `CREATE VIRTUAL TABLE "mevzuat_arama" USING fts5("a" UNINDEXED, content = '', contentless_unindexed = 1)`,
  ];
  // The law is stored only once, before the loop. Where the search table was dropped, a hit
  // therefore shows that it was filled again from the kept texts.
  for (const changes of [[], none, older]) {
    const { db, close } = reopen(...changes);
    expect(araMevzuat(db, '"ucret"')).toHaveLength(1);
    close();
  }
});

test('copies are named after version and local time; only the newest stay beside the one just made', () => {
  const date = new Date(2026, 0, 5, 7, 8, 9);
  expect(preMigrationBackupName('1.4.0 beta+2', date)).toBe('oncesi-1.4.0_beta_2-20260105-070809.sqlite');
  expect(preMigrationBackupName('', date)).toContain('oncesi-surum-');

  const folder = join(testFolder(), 'Yedekler');
  const { sqlite } = initializeDatabase(':memory:').handle;
  // The fixed date makes every call want the same name, which forces the numbered suffix.
  const copy = () => backupBeforeMigrations(sqlite, folder, '1', date);
  const first = copy();
  expect(copy()).toBe(first.replace('.sqlite', '-2.sqlite'));
  const opened = openDatabase(first, { readonly: true });
  expect(tablesOf(opened).length).toBeGreaterThan(3);
  opened.close();

  const newer = Array.from({ length: 7 }, (_, index) => `oncesi-9-${index}.sqlite`);
  for (const [index, name] of [...newer, 'başka.sqlite'].entries()) {
    writeFileSync(join(folder, name), '');
    // These times lie far in the future, so the two real copies count as the oldest. The file with
    // the foreign name is the newest of all, yet must not use up a place among those kept.
    utimesSync(join(folder, name), 5_000_000_000 + index, 5_000_000_000 + index);
  }
  const third = copy();
  const kept = [...newer.slice(-PRE_MIGRATION_BACKUP_KEEP), 'başka.sqlite', third.slice(folder.length + 1)];
  expect(readdirSync(folder).sort()).toEqual(kept.sort());
});

test('an upgrade that is tried again needs no second copy of the same data', () => {
  const folder = testFolder();
  const { sqlite, db, close } = initializeDatabase(join(folder, 'zevra.sqlite')).handle;
  onTestFinished(close);
  const backups = join(folder, 'Yedekler');
  const again = (version = '2') => copyOfFailedUpgrade(sqlite, backups, version);
  expect(again()).toBeNull();
  const copy = backupBeforeMigrations(sqlite, backups, '2');
  // The copy is found again only for the same version and unchanged data; the setting written next
  // makes it stale.
  expect([again(), again('3')]).toEqual([copy, null]);
  putSetting({ db, userId: null, username: null, now: TIME }, 'deneme', 1);
  expect(again()).toBeNull();
  expect(readdirSync(backups)).toHaveLength(1);
});

test('a copy that fails leaves nothing behind', () => {
  const folder = testFolder();
  const { handle } = initializeDatabase(join(folder, 'zevra.sqlite'));
  damageTree(handle, 'role_permissions');
  const backups = join(folder, 'Yedekler');
  expect(() => backupBeforeMigrations(handle.sqlite, backups, '1')).toThrow();
  // The listing would throw if the folder were missing, so it exists but holds no partial copy.
  expect(readdirSync(backups)).toEqual([]);
  handle.close();
});

test('a data file is prepared once; what users changed stays, and a failure closes the file', () => {
  const folder = testFolder();
  const file = join(folder, 'zevra.sqlite');
  const prepare = () => initializeDatabase(file, { backupDir: join(folder, 'Yedekler') });
  const first = prepare();
  const repo = { db: first.handle.db, userId: null, username: null, now: TIME };
  putSetting(repo, 'deneme', { b: 1, a: 2 });
  // The same value with its keys in another order is no change, so the version stays 1.
  expect(putSetting(repo, 'deneme', { a: 2, b: 1 }).version).toBe(1);
  first.handle.close();

  const second = prepare();
  expect([first.migrations, second.migrations]).toEqual([['0001-ilk-sema'], []]);
  expect(getSetting(second.handle.db, 'deneme')).toEqual({ a: 2, b: 1 });
  second.handle.sqlite.exec("INSERT INTO schema_steps VALUES ('9999-yeni', '', '')");
  second.handle.close();
  expect(prepare).toThrow(expect.objectContaining({ kind: 'bilinmeyen' }));
  // No backup folder appears: the first start had no recorded step, the second nothing pending,
  // and the third was refused before the copy.
  expect(readdirSync(folder)).toEqual(['zevra.sqlite']);
  expect(second.handle.db.select().from(companies).all).toThrow();
});
