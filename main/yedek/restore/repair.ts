import { mkdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { isSound } from '#workers/backup/pack.ts';
import { INTEGRITY_STATE_KEY } from '../../bildirim/scanners/integrity.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { type DatabaseHandle, type Db, openDatabase, runQuickCheck } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { isDamage, nameSqliteError } from '../../db/sqlite-error.ts';
import { doldurMevzuatAramasi } from '../../db/stores/mevzuat/depo/search.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { removePath } from '../../files/held-files.ts';
import { columnList } from './columns.ts';
import { keepDamagedFile } from './damaged-copy.ts';
import { placeDatabase } from './place-database.ts';

export interface RepairInput {
  /** To which nobody else writes meanwhile. */
  file: string;
  tempDir: string;
  backupDir: string;
  now: string;
}

/**
 * Copies every table of a damaged data file into a fresh one, which takes its place. Gives the name under which the
 * damaged file is kept in the backups folder; null when the file is sound. Fails when a row can't be read.
 */
export async function repairDatabase({ file, tempDir, backupDir, now }: RepairInput): Promise<string | null> {
  if (isSound(file)) return null;
  const folder = join(tempDir, newId());
  try {
    await mkdir(folder, { recursive: true });
    const handle = openDatabase(join(folder, 'onarilan.sqlite'));
    try {
      copyTables(file, handle);
      const kept = basename(await keepDamagedFile(file, backupDir, new Date(now)));
      noteRepair(handle.db, kept, now);
      await placeDatabase(handle.sqlite, file);
      return kept;
    } finally {
      handle.close();
    }
  } catch (error) {
    throw nameSqliteError(error);
  } finally {
    // What stays is removed at the next start.
    await removePath(folder).catch(() => {});
  }
}

function noteRepair(db: Db, hasarliDosya: string, at: string): void {
  const system = { userId: null, username: null };
  appendAudit(db, { ...system, at, action: 'yedek.onarim', after: { hasarliDosya } });
  // What the last check found is no longer true.
  putSetting(systemContext(db, at), INTEGRITY_STATE_KEY, null, { history: false });
}

/** All of the schema; what SQLite makes by itself has no text or a name of its own. */
const SCHEMA = `SELECT type, name, rootpage, sql FROM hasarli.sqlite_master
  WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%'
    AND name NOT IN (SELECT name FROM pragma_table_list WHERE schema = 'hasarli' AND type = 'shadow')`;

/** A table's indexes with an entry for every row, each with its first column. */
const FULL_INDEXES = `SELECT name,
    (SELECT name FROM pragma_index_info(list.name, 'hasarli') WHERE seqno = 0) AS first
  FROM pragma_index_list(?, 'hasarli') AS list
  WHERE NOT partial`;

function copyTables(damaged: string, { sqlite, db }: DatabaseHandle): void {
  sqlite.exec('PRAGMA foreign_keys = OFF; PRAGMA synchronous = OFF');
  sqlite.prepare('ATTACH ? AS hasarli').run(damaged);
  const parts = sqlite.prepare(SCHEMA).all();
  const tables = parts.filter(({ type }) => type === 'table');
  // The search tables keep no rows of their own. Within a transaction SQLite writes nothing more once it has met damage.
  const full = tables.filter(
    ({ name, rootpage }) => rootpage && holdsRows(sqlite, String(name), Number(rootpage)),
  );
  sqlite.exec('BEGIN');
  for (const { sql } of tables) sqlite.exec(String(sql));
  for (const { name } of full) {
    const columns = columnList(sqlite, String(name));
    sqlite.exec(`INSERT INTO main."${name}" (rowid, ${columns})
      SELECT rowid, ${columns} FROM hasarli."${name}" NOT INDEXED ORDER BY rowid`);
  }
  for (const { type, sql } of parts) if (type !== 'table') sqlite.exec(String(sql));
  sqlite.exec('COMMIT; DETACH hasarli');
  doldurMevzuatAramasi(db);
  const problems = runQuickCheck(db);
  if (problems.length) throw new Error(problems[0]);
}

/**
 * A half-written page may still hand out rows: only the check of the table's own tree tells that all are there. Where it
 * fails, nothing is lost if the table was empty, which its indexes know: each that isn't partial has an entry for every row.
 */
function holdsRows(sqlite: DatabaseSync, table: string, rootpage: number): boolean {
  const problem = treeProblem(sqlite, table, rootpage);
  if (!problem) return true;
  const indexes = sqlite.prepare(FULL_INDEXES).all(table);
  // An index whose page can't be read fails here.
  const isEmpty = ({ name, first }: (typeof indexes)[number]) =>
    !sqlite.prepare(`SELECT "${first}" FROM hasarli."${table}" INDEXED BY "${name}" LIMIT 1`).get();
  if (!indexes.length || !indexes.every(isEmpty)) throw new Error(`${table}: ${problem}`);
  return false;
}

function treeProblem(sqlite: DatabaseSync, table: string, rootpage: number): string | undefined {
  try {
    return sqlite
      .prepare(`PRAGMA hasarli.quick_check("${table}")`)
      .all()
      .flatMap((row) => String(row.quick_check).split('\n'))
      .find((line) => line.startsWith(`Tree ${rootpage} `));
  } catch (error) {
    // The check itself fails where the table's first page can't be read.
    if (!isDamage(error)) throw error;
    return String(error);
  }
}
