import { and, eq, isNotNull, sql } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { ZvError } from '#shared/errors/zv-error.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { Db } from '../connection.ts';
import { newId } from '../ids.ts';
import { type Fields, type RecordTable, recordTable, rowOf } from '../record-table.ts';
import { findings, recordHistory } from '../schema/index.ts';
import type { TableName } from '../schema/table-name.ts';
import { redactSensitive } from './sensitive.ts';

/** Who writes, where, and at what time: every row of one operation carries the same time. */
export interface RepoContext {
  db: Db;
  userId: string | null;
  username: string | null;
  now: string;
}

/** The write context of work that the program does by itself. */
export const systemContext = (db: Db, now: string): RepoContext => ({
  db,
  userId: null,
  username: 'sistem',
  now,
});

/** Any table with the record columns. */
export type VersionedTable = SQLiteTable & {
  id: SQLiteColumn;
  version: SQLiteColumn;
  $inferSelect: { id: string; version: number };
  _: { name: TableName };
};

type Stamped = 'id' | 'version' | 'createdAt' | 'createdBy' | 'updatedAt' | 'updatedBy';

/** The values of a record that is yet to be written. */
export type NewRecord<T extends VersionedTable> = Omit<T['$inferInsert'], Stamped>;

export type StatusOf<T extends VersionedTable> = T['$inferSelect'] extends { status: infer Status }
  ? Status
  : never;

/** All values of a record, created when it has no id yet, or an id, the version that was read and what changes. */
export type RecordValues<T extends VersionedTable> =
  | (NewRecord<T> & { id?: string | null; version?: number | null })
  | (Partial<NewRecord<T>> & { id: string; version: number })
  | { id: string; version: number; status: StatusOf<T>; closedFrom?: string | null | undefined };

export interface SaveOptions {
  /** The id of a new record; by default a fresh one. */
  createId?: string;
  /** The first version of a record that has a history of its own from elsewhere. */
  createVersion?: number;
  /** By default "create" or "update". */
  action?: string;
  /** Fields that only the history row shows. */
  historyExtra?: Fields;
}

/** Creates or changes a record, with its version checked and raised and its history row written. */
export function saveWithHistory<T extends VersionedTable>(
  table: T,
  row: RecordValues<T>,
  repo: RepoContext,
  reason: string | null = null,
  { createId, createVersion = 1, action, historyExtra }: SaveOptions = {},
): T['$inferSelect'] {
  const records = recordTable(repo.db, table);
  const { id }: Fields = row;
  const saved = id
    ? updateRecord(records, String(id), row, repo)
    : records.insert({
        ...row,
        id: createId ?? newId(),
        version: createVersion,
        createdAt: repo.now,
        createdBy: repo.userId,
        updatedAt: repo.now,
        updatedBy: repo.userId,
      });
  insertHistory(repo, {
    tableName: records.name,
    recordId: saved.id,
    version: saved.version,
    action: action ?? (id ? 'update' : 'create'),
    payloadJson: historyJson(records, saved, historyExtra),
    reason,
  });
  if (id && isWithdrawal(records.name, row)) resolveFindingsOn(repo, String(saved.id));
  return rowOf(table, saved);
}

const WITHDRAWN: readonly unknown[] = ['arsiv', 'iptal', 'reddedildi'];

/**
 * What was replaced by a newer record isn't withdrawn: whoever reads the new one writes its findings. A data source whose
 * login is refused keeps what it has given.
 */
const isWithdrawal = (table: string, { status, archivedAt }: Fields): boolean =>
  typeof archivedAt === 'string' ||
  (WITHDRAWN.includes(status) && !(table === 'data_sources' && status === 'reddedildi'));

/** What a record gave rise to ends with it, whoever withdraws it. */
function resolveFindingsOn(repo: RepoContext, recordId: string): void {
  const { id, version, status, restsOn } = findings;
  const resting = repo.db
    .select({ id, version })
    .from(findings)
    .where(and(eq(status, 'acik'), isNotNull(restsOn), sql`instr(${restsOn}, ${JSON.stringify(recordId)})`))
    .all();
  for (const finding of resting)
    saveWithHistory(
      findings,
      { ...finding, status: 'cozuldu', resolvedAt: repo.now },
      repo,
      'Bulgunun dayandığı kayıt geri çekildi',
      { action: 'status' },
    );
}

function historyJson(records: RecordTable, saved: Fields, extra: Fields | undefined): string {
  if (!extra) return records.historyJson(saved);
  const shown = { ...saved, ...extra };
  return Object.keys(extra).every((name) => Object.hasOwn(saved, name))
    ? records.historyJson(shown)
    : canonicalJson(redactSensitive(shown));
}

function updateRecord(records: RecordTable, id: string, row: Fields, repo: RepoContext): Fields {
  const { version } = row;
  if (typeof version !== 'number')
    throw new ZvError('DOGRULAMA', 'Güncelleme için kaydın sürüm bilgisi gereklidir.');
  const saved = records.update(id, version, {
    ...row,
    // An id that is set, even to itself, has SQLite look at every row that refers to it.
    id: undefined,
    version: version + 1,
    createdAt: undefined,
    createdBy: undefined,
    updatedAt: repo.now,
    updatedBy: repo.userId,
  });
  if (saved) return saved;
  const current = records.find(id);
  if (!current) throw new ZvError('BULUNAMADI', 'Güncellenmek istenen kayıt bulunamadı.');
  throw versionConflict(records.name, id, version, current);
}

/** Appends one history row with the payload's secrets hidden. */
export function writeHistory(
  repo: RepoContext,
  tableName: string,
  recordId: string,
  version: number,
  action: string,
  payload: unknown,
  reason: string | null = null,
): void {
  const payloadJson = canonicalJson(redactSensitive(payload));
  insertHistory(repo, { tableName, recordId, version, action, payloadJson, reason });
}

function insertHistory(repo: RepoContext, row: Fields): void {
  recordTable(repo.db, recordHistory).insert({
    ...row,
    id: newId(),
    changedBy: repo.userId,
    changedAt: repo.now,
  });
}

function versionConflict(
  table: string,
  id: unknown,
  expectedVersion: unknown,
  current?: Fields | null,
): ZvError {
  return new ZvError('SURUM_CAKISMASI', null, {
    table,
    id,
    expectedVersion,
    currentVersion: current?.version ?? null,
    current: redactSensitive(current) ?? null,
  });
}

/** For records that are created at their first save: `null` is the version of a record that nobody has saved yet. */
export function assertExpectedVersion(
  table: string,
  current: { id: string; version: number } | null | undefined,
  expected: number | null | undefined,
): void {
  if ((current?.version ?? null) !== expected) throw versionConflict(table, current?.id, expected, current);
}

/** The record of that id, or none. */
export function findById<T extends VersionedTable>(
  { db }: { db: Db },
  table: T,
  id: string,
): T['$inferSelect'] | undefined {
  const found = recordTable(db, table).find(id);
  return found && rowOf(table, found);
}
