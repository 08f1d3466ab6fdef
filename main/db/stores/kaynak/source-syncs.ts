import { and, desc, eq, inArray, isNotNull, lte, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { sourceSyncs, trialBalances } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

export type SourceSyncRow = typeof sourceSyncs.$inferSelect;

const newestFirst = [desc(sourceSyncs.startedAt), desc(sourceSyncs.id)];

export const insertSourceSync = (
  { db, now, userId }: RepoContext,
  sync: Omit<typeof sourceSyncs.$inferInsert, 'id' | 'createdAt' | 'createdBy'>,
): SourceSyncRow =>
  db
    .insert(sourceSyncs)
    .values({ ...sync, id: newId(), createdAt: now, createdBy: userId })
    .returning()
    .get();

export const getSourceSync = (db: Db, id: string): SourceSyncRow | undefined =>
  db.select().from(sourceSyncs).where(eq(sourceSyncs.id, id)).get();

export const listSourceSyncs = (
  db: Db,
  dataSourceId: string,
  limit = Number.MAX_SAFE_INTEGER,
): SourceSyncRow[] =>
  db
    .select()
    .from(sourceSyncs)
    .where(eq(sourceSyncs.dataSourceId, dataSourceId))
    .orderBy(...newestFirst)
    .limit(limit)
    .all();

/** The runs that brought a trial balance, newest first: those that found nothing new since may be hundreds. */
export const listTrialBalanceSyncs = (db: Db, dataSourceId: string) =>
  db
    .select()
    .from(sourceSyncs)
    .where(and(eq(sourceSyncs.dataSourceId, dataSourceId), isNotNull(sourceSyncs.trialBalanceId)))
    .orderBy(...newestFirst)
    .all();

const RECENT_SYNCS = 5;

/** For each source: when data last came from it, as far as its latest runs tell. */
export function lastArrivals(db: Db, dataSourceIds: readonly string[]): Map<string, string> {
  const { dataSourceId, startedAt, finishedAt, status, id } = sourceSyncs;
  const recent = db
    .select({
      dataSourceId,
      status,
      at: sql<string>`coalesce(${finishedAt}, ${startedAt})`.as('at'),
      place:
        sql<number>`row_number() OVER (PARTITION BY ${dataSourceId} ORDER BY ${startedAt} DESC, ${id} DESC)`.as(
          'place',
        ),
    })
    .from(sourceSyncs)
    .where(inList(dataSourceId, dataSourceIds))
    .as('recent');
  const rows = db
    .select({ dataSourceId: recent.dataSourceId, at: sql<string>`max(${recent.at})` })
    .from(recent)
    .where(and(lte(recent.place, RECENT_SYNCS), inArray(recent.status, ['basarili', 'degisiklik_yok'])))
    .groupBy(recent.dataSourceId)
    .all();
  return new Map(rows.map((row) => [row.dataSourceId, row.at]));
}

/** The last run that found out what the source holds for the period. */
export const latestFingerprintSync = (
  db: Db,
  dataSourceId: string,
  periodId: string,
): SourceSyncRow | undefined =>
  db
    .select()
    .from(sourceSyncs)
    .where(
      and(
        eq(sourceSyncs.dataSourceId, dataSourceId),
        eq(sourceSyncs.periodId, periodId),
        inList(sourceSyncs.status, ['basarili', 'degisiklik_yok']),
      ),
    )
    .orderBy(...newestFirst)
    .limit(1)
    .get();

/** The status of the last trial balance that the source gave for the period. */
export const latestSyncedBalanceStatus = (db: Db, dataSourceId: string, periodId: string) =>
  db
    .select({ status: trialBalances.status })
    .from(sourceSyncs)
    .innerJoin(trialBalances, eq(trialBalances.id, sourceSyncs.trialBalanceId))
    .where(and(eq(sourceSyncs.dataSourceId, dataSourceId), eq(sourceSyncs.periodId, periodId)))
    .orderBy(...newestFirst)
    .limit(1)
    .get()?.status;

/** The run whose trial balance the given run's is compared with: of the same period, else of another. */
export const previousTrialBalanceSync = (
  db: Db,
  { id, dataSourceId, periodId, startedAt }: SourceSyncRow,
): SourceSyncRow | undefined =>
  db
    .select()
    .from(sourceSyncs)
    .where(
      and(
        eq(sourceSyncs.dataSourceId, dataSourceId),
        eq(sourceSyncs.status, 'basarili'),
        isNotNull(sourceSyncs.trialBalanceId),
        sql`(${sourceSyncs.startedAt}, ${sourceSyncs.id}) < (${startedAt}, ${id})`,
      ),
    )
    .orderBy(desc(sql`${sourceSyncs.periodId} IS ${periodId}`), ...newestFirst)
    .limit(1)
    .get();
