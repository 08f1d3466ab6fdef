import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { calcSnapshots } from '../../schema/index.ts';
import { ofCompaniesOrNone } from '../conditions.ts';

export type CalcSnapshotRow = typeof calcSnapshots.$inferSelect;

export interface SnapshotFilter {
  companyIds?: readonly string[] | null;
  /** Only the newest of each record, among those that the limit reaches. */
  latestOnly?: boolean;
  limit?: number;
}

export function listCalcSnapshots(
  db: Db,
  { companyIds, latestOnly, limit = 500 }: SnapshotFilter = {},
): CalcSnapshotRow[] {
  const rows = db
    .select()
    .from(calcSnapshots)
    .where(ofCompaniesOrNone(calcSnapshots.companyId, companyIds))
    .orderBy(desc(calcSnapshots.createdAt), desc(calcSnapshots.revision))
    .limit(limit)
    .all();
  if (!latestOnly) return rows;
  const bySource = Map.groupBy(rows, ({ sourceTable, sourceId }) => `${sourceTable}:${sourceId}`);
  return [...bySource.values()].flatMap(([newest]) => newest ?? []);
}

/** All revisions of one record, oldest first. */
export const listCalcSnapshotsOf = (db: Db, sourceTable: string, sourceId: string): CalcSnapshotRow[] =>
  db
    .select()
    .from(calcSnapshots)
    .where(and(eq(calcSnapshots.sourceTable, sourceTable), eq(calcSnapshots.sourceId, sourceId)))
    .orderBy(asc(calcSnapshots.revision))
    .all();

type NewSnapshot = Omit<CalcSnapshotRow, 'id' | 'revision' | 'supersedesId' | 'createdAt' | 'createdBy'> & {
  /** By default the revision before. */
  supersedesId?: string | null;
};

/** Keeps a result as the next revision of its record. */
export function insertCalcSnapshot(repo: RepoContext, snapshot: NewSnapshot): CalcSnapshotRow {
  const current = listCalcSnapshotsOf(repo.db, snapshot.sourceTable, snapshot.sourceId).at(-1);
  const row = {
    ...snapshot,
    id: newId(),
    revision: (current?.revision ?? 0) + 1,
    supersedesId: snapshot.supersedesId ?? current?.id ?? null,
    createdAt: repo.now,
    createdBy: repo.userId,
  };
  insertRows(repo.db, calcSnapshots, [row]);
  return row;
}
