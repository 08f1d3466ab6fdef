import { and, asc, desc, eq, isNull, max, ne } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { recordHistory } from '../schema/index.ts';
import { inList } from './conditions.ts';

export type HistoryRow = typeof recordHistory.$inferSelect;

const inForce = isNull(recordHistory.supersededByRestore);

/** The newest versions of any of the records, whatever their tables. */
export const listHistoryForRecords = (db: Db, recordIds: readonly string[], limit = 500): HistoryRow[] =>
  db
    .select()
    .from(recordHistory)
    .where(and(inList(recordHistory.recordId, recordIds), inForce))
    .orderBy(desc(recordHistory.changedAt), desc(recordHistory.id))
    .limit(limit)
    .all();

/** All versions of one record, newest first. */
export const listRecordHistory = (db: Db, tableName: string, recordId: string): HistoryRow[] =>
  db
    .select()
    .from(recordHistory)
    .where(and(eq(recordHistory.tableName, tableName), eq(recordHistory.recordId, recordId), inForce))
    .orderBy(desc(recordHistory.version), desc(recordHistory.id))
    .all();

/** All versions of several records of one table, oldest first. */
export const listHistoryOfTable = (db: Db, tableName: string, recordIds: readonly string[]): HistoryRow[] =>
  db
    .select()
    .from(recordHistory)
    .where(and(eq(recordHistory.tableName, tableName), inList(recordHistory.recordId, recordIds), inForce))
    .orderBy(asc(recordHistory.changedAt), asc(recordHistory.version), asc(recordHistory.id))
    .all();

/** When somebody last wrote what a record says, which nobody does who finalises, opens or archives it. */
export const lastWrittenAt = (db: Db, tableName: string, recordId: string): string | null =>
  db
    .select({ at: max(recordHistory.changedAt) })
    .from(recordHistory)
    .where(
      and(
        eq(recordHistory.tableName, tableName),
        eq(recordHistory.recordId, recordId),
        ne(recordHistory.action, 'status'),
        inForce,
      ),
    )
    .get()?.at ?? null;

export interface ArchiveEvent {
  recordId: string;
  at: string;
  by: string | null;
  reason: string | null;
}

function statusIn(payloadJson: string): unknown {
  try {
    return JSON.parse(payloadJson).status;
  } catch {
    return undefined;
  }
}

/** When, by whom and why each record was archived last, also when it was restored since. */
export function latestArchiveEvents(
  db: Db,
  tableName: string,
  recordIds: readonly string[],
): Map<string, ArchiveEvent> {
  const changes = db
    .select()
    .from(recordHistory)
    .where(
      and(
        eq(recordHistory.tableName, tableName),
        eq(recordHistory.action, 'status'),
        inList(recordHistory.recordId, recordIds),
        inForce,
      ),
    )
    .orderBy(desc(recordHistory.version))
    .all();
  const events = new Map<string, ArchiveEvent>();
  for (const { recordId, payloadJson, changedAt, changedBy, reason } of changes)
    if (!events.has(recordId) && statusIn(payloadJson) === 'arsiv')
      events.set(recordId, { recordId, at: changedAt, by: changedBy, reason });
  return events;
}

/** Differs after every write, also by another connection, as a restore has one: what was computed from the data is stale when this text has changed. */
export function dataVersionOf(db: Db): string {
  const row = db.statements
    .prepare(
      `SELECT coalesce((SELECT max(rowid) FROM record_history), 0) || '|' ||
         (SELECT coalesce(max(updated_at), '') || '#' || total(version) || '#' || count(*) FROM settings) || '|' ||
         total_changes() || '|' || (SELECT data_version FROM pragma_data_version) AS version`,
    )
    .get();
  return String(row?.version);
}
