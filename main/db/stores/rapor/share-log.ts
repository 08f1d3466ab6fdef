import { and, eq, getTableColumns, gte, lt, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import {
  generatedReports,
  type ShareChannel,
  type ShareResult,
  shareLog,
  users,
} from '../../schema/index.ts';
import { inList, newestFirst, same, unlessArchived } from '../conditions.ts';
import { generatedReportVisibility } from './generated-reports.ts';

export type ShareLogRow = typeof shareLog.$inferSelect;

export const insertShareLog = (db: Db, row: Omit<typeof shareLog.$inferInsert, 'id'>): ShareLogRow =>
  db
    .insert(shareLog)
    .values({ ...row, id: newId() })
    .returning()
    .get();

export interface ShareLogFilter {
  userId?: string;
  channel?: ShareChannel;
  result?: ShareResult;
  /** From this time on. */
  fromIso?: string;
  /** Up to this time, which is no longer included. */
  toIso?: string;
  scope?: readonly string[] | null;
  viewerId?: string | null;
  limit: number;
}

export interface ShareLogEntry extends ShareLogRow {
  userName: string | null;
  reportTitle: string | null;
}

/** Who may see the report may see its shares; a share of anything else follows its company or the one who made it. */
function shareVisibility(
  scope: ShareLogFilter['scope'],
  viewerId: ShareLogFilter['viewerId'],
): SQL | undefined {
  const ofReport = generatedReportVisibility(scope, viewerId);
  if (!ofReport || !scope) return undefined;
  return sql`CASE WHEN ${shareLog.generatedReportId} IS NOT NULL THEN ${ofReport}
    WHEN ${shareLog.companyId} IS NOT NULL THEN ${inList(shareLog.companyId, scope)}
    ELSE ${shareLog.userId} = ${viewerId ?? null} END`;
}

export const listShareLog = (
  db: Db,
  { userId, channel, result, fromIso, toIso, scope, viewerId, limit }: ShareLogFilter,
): ShareLogEntry[] =>
  db
    .select({
      ...getTableColumns(shareLog),
      userName: users.displayName,
      reportTitle: generatedReports.title,
    })
    .from(shareLog)
    .leftJoin(users, eq(users.id, shareLog.userId))
    .leftJoin(generatedReports, eq(generatedReports.id, shareLog.generatedReportId))
    .where(
      and(
        unlessArchived(shareLog.status),
        same(shareLog.userId, userId),
        same(shareLog.channel, channel),
        same(shareLog.result, result),
        fromIso === undefined ? undefined : gte(shareLog.createdAt, fromIso),
        toIso === undefined ? undefined : lt(shareLog.createdAt, toIso),
        shareVisibility(scope, viewerId),
      ),
    )
    .orderBy(...newestFirst(shareLog))
    .limit(limit)
    .all();
