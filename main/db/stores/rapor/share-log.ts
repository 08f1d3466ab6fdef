/*
 * Adds entries to the share log and lists them, newest first, as far as a viewer may see them. An
 * entry that belongs to a report is judged by the report's own visibility condition, which is
 * evaluated on the joined report row; the other entries are judged by their own columns.
 */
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
import { generatedReportVisibility, type ReportViewer } from './generated-reports.ts';

export type ShareLogRow = typeof shareLog.$inferSelect;

/**
 * The new id is set after the spread, so it wins over one that a row might carry.
 */
export const insertShareLog = (db: Db, row: Omit<typeof shareLog.$inferInsert, 'id'>): ShareLogRow =>
  db
    .insert(shareLog)
    .values({ ...row, id: newId() })
    .returning()
    .get();

export interface ShareLogFilter extends ReportViewer {
  userId?: string;
  channel?: ShareChannel;
  result?: ShareResult;
  /** From this time on. */
  fromIso?: string;
  /** Up to this time, which is no longer included. */
  toIso?: string;
  limit: number;
}

export interface ShareLogEntry extends ShareLogRow {
  userName: string | null;
  /**
   * Null for a share that belongs to no report.
   */
  reportTitle: string | null;
}

/** Who may see the report may see its shares; a share of anything else follows its company or the one who made it. */
function shareVisibility(viewer: ReportViewer): SQL | undefined {
  const { scope, viewerId } = viewer;
  // This condition names columns of the reports table, so a query that uses it has to join that
  // table.
  const ofReport = generatedReportVisibility(viewer);
  // Without a scope, shares of other things are all let through, even when the reports are limited
  // by what the viewer may produce.
  const ofOther = scope
    ? sql`CASE WHEN ${shareLog.companyId} IS NOT NULL THEN ${inList(shareLog.companyId, scope)}
        ELSE ${shareLog.userId} = ${viewerId ?? null} END`
    : sql`1`;
  // Stays undefined when the viewer has neither a scope nor limits on producing, and then adds no
  // condition.
  return (
    ofReport && sql`CASE WHEN ${shareLog.generatedReportId} IS NOT NULL THEN ${ofReport} ELSE ${ofOther} END`
  );
}

/**
 * What remains in `viewer` after the log's own filters is taken out decides on visibility. The
 * left joins keep shares that have no user or no report.
 */
export const listShareLog = (
  db: Db,
  { userId, channel, result, fromIso, toIso, limit, ...viewer }: ShareLogFilter,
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
        shareVisibility(viewer),
      ),
    )
    .orderBy(...newestFirst(shareLog))
    .limit(limit)
    .all();
