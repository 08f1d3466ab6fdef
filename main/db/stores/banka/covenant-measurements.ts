/*
 * Keeps the measurements of covenants, each tied to an analysis run and to the version of the
 * covenant it was measured against. Measurements are added and never changed here, so one covenant
 * can have several for the same run, and the readers pick the latest by time.
 */
import { and, asc, desc, eq, getTableColumns, isNull, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { analysisRuns, covenantMeasurements } from '../../schema/index.ts';
import { inList, same } from '../conditions.ts';

export type CovenantMeasurementRow = typeof covenantMeasurements.$inferSelect;

/** The last one. */
export const findCovenantMeasurement = (
  db: Db,
  covenantId: string,
  runId: string,
  covenantVersion: number,
): CovenantMeasurementRow | undefined =>
  db
    .select()
    .from(covenantMeasurements)
    .where(
      and(
        eq(covenantMeasurements.covenantId, covenantId),
        eq(covenantMeasurements.runId, runId),
        eq(covenantMeasurements.covenantVersion, covenantVersion),
      ),
    )
    .orderBy(desc(covenantMeasurements.createdAt), desc(covenantMeasurements.id))
    .get();

export interface MeasurementFilter {
  runId?: string;
  /**
   * An empty list is still a condition, while an absent one doesn't narrow anything. The same goes
   * for `covenantIds`.
   */
  runIds?: readonly string[];
  covenantIds?: readonly string[];
}

export const listCovenantMeasurements = (
  db: Db,
  { runId, runIds, covenantIds }: MeasurementFilter = {},
): CovenantMeasurementRow[] =>
  db
    .select()
    .from(covenantMeasurements)
    .where(
      and(
        same(covenantMeasurements.runId, runId),
        runIds && inList(covenantMeasurements.runId, runIds),
        covenantIds && inList(covenantMeasurements.covenantId, covenantIds),
      ),
    )
    .orderBy(desc(covenantMeasurements.createdAt))
    .all();

/**
 * The id, time and user come from the context, so a caller can't set them. Nothing checks for an
 * earlier measurement of the same run; the new one simply becomes the last.
 */
export function addCovenantMeasurement(
  { db, now, userId }: RepoContext,
  values: Omit<CovenantMeasurementRow, 'id' | 'createdAt' | 'createdBy'>,
): void {
  db.insert(covenantMeasurements)
    .values({ ...values, id: newId(), createdAt: now, createdBy: userId })
    .run();
}

export type DatedMeasurement = CovenantMeasurementRow & {
  runNo: number;
  periodLabel: string;
  measuredAt: string;
};

/** Each covenant's measurement of the run that finished last. */
export function listLastMeasurements(db: Db, covenantIds: readonly string[]): Map<string, DatedMeasurement> {
  const { runNo, periodLabel, finishedAt } = analysisRuns;
  // A run without a finishing time is placed by when the measurement itself was made.
  const measuredAt = sql<string>`coalesce(${finishedAt}, ${covenantMeasurements.createdAt})`;
  // Measurements of archived runs are left out, so an older run can become the last one again.
  const oldestFirst = db
    .select({ ...getTableColumns(covenantMeasurements), runNo, periodLabel, measuredAt })
    .from(covenantMeasurements)
    .innerJoin(analysisRuns, eq(analysisRuns.id, covenantMeasurements.runId))
    .where(and(inList(covenantMeasurements.covenantId, covenantIds), isNull(analysisRuns.archivedAt)))
    .orderBy(
      measuredAt,
      asc(covenantMeasurements.createdAt),
      asc(runNo),
      asc(covenantMeasurements.covenantVersion),
    )
    .all();
  // A later row replaces an earlier one under the same key, which is why the query sorts the
  // oldest first. If versions 1 and 2 tie on everything else, version 2 stays. A covenant without
  // measurements is absent.
  return new Map(oldestFirst.map((row) => [row.covenantId, row]));
}
