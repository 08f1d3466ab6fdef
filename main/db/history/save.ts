import { and, eq, getTableName } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../connection.ts';
import { newId } from '../ids.ts';
import { recordHistory } from '../schema/index.ts';

/** Who writes, where, and at what time: every row of one operation carries the same time. */
export interface RepoContext {
  db: Db;
  userId: string | null;
  username: string | null;
  now: string;
}

/** Any table with the record columns. */
export type VersionedTable = SQLiteTable & {
  id: SQLiteColumn;
  version: SQLiteColumn;
  $inferSelect: { id: string; version: number };
};

type Stamped = 'id' | 'version' | 'createdAt' | 'createdBy' | 'updatedAt' | 'updatedBy';
type Values<T extends VersionedTable> = Omit<T['$inferInsert'], Stamped>;
export type NewRecord<T extends VersionedTable> = Values<T> & { id?: undefined };
export type ChangedRecord<T extends VersionedTable> = Partial<Values<T>> & { id: string; version: number };

/** Creates or changes a record, with its version checked and raised and its history row written. */
export function saveWithHistory<T extends VersionedTable>(
  table: T,
  row: NewRecord<T> | ChangedRecord<T>,
  repo: RepoContext,
  reason: string | null = null,
): T['$inferSelect'] {
  const { id, version, ...values } = row as Record<string, unknown>;
  const stamp = { updatedAt: repo.now, updatedBy: repo.userId };
  let saved: T['$inferSelect'] | undefined;
  if (!id) {
    const created = {
      ...values,
      ...stamp,
      id: newId(),
      version: 1,
      createdAt: repo.now,
      createdBy: repo.userId,
    };
    saved = repo.db
      .insert(table as VersionedTable)
      .values(created)
      .returning()
      .get();
  } else {
    const expected = Number(version);
    saved = repo.db
      .update(table as VersionedTable)
      .set({ ...values, ...stamp, version: expected + 1 })
      .where(and(eq(table.id, id), eq(table.version, expected)))
      .returning()
      .get();
  }
  if (!saved) throw new ZvError('SURUM_CAKISMASI');
  repo.db
    .insert(recordHistory)
    .values({
      id: newId(),
      tableName: getTableName(table),
      recordId: saved.id,
      version: saved.version,
      action: id ? 'update' : 'create',
      payloadJson: JSON.stringify(saved),
      changedBy: repo.userId,
      changedAt: repo.now,
      reason,
    })
    .run();
  return saved;
}
