/*
 * Keeps the results of calculations as numbered revisions of the records they came from, and reads
 * them back. Source table and source id together name a record, as one table holds the snapshots
 * of several kinds. A new result is added as a further row with the next revision, and the rows
 * before it stay as they are. Most readers pick single columns, so that long JSON texts aren't
 * loaded for a list.
 */
import { and, asc, desc, eq, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { calcSnapshots, calculations, companies, ddFiles } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

export type CalcSnapshotRow = typeof calcSnapshots.$inferSelect;

/** The rows come newest first. */
function newestOfEach<Row extends Pick<CalcSnapshotRow, 'sourceTable' | 'sourceId'>>(
  rows: readonly Row[],
): Row[] {
  // The table is part of the key, so equal ids in two tables stay apart. Groups and their rows
  // keep the order of the input: a3, b1, a2 gives a3 and b1, still newest first.
  const bySource = Map.groupBy(rows, ({ sourceTable, sourceId }) => `${sourceTable}:${sourceId}`);
  // A group has at least one row; the empty list only satisfies the type.
  return [...bySource.values()].flatMap(([newest]) => newest ?? []);
}

/** Nobody works any more with what was put away. */
const ofRecordInUse = and(
  ...[calculations, ddFiles].map(
    (table) =>
      sql`NOT EXISTS (SELECT 1 FROM ${table} WHERE ${table.id} = ${calcSnapshots.sourceId} AND ${table.status} = 'arsiv')`,
  ),
);

/** What the company's saved calculations in use are and when they hold, without what they say. */
export const listCurrentCalculations = (db: Db, companyId: string) =>
  newestOfEach(
    db
      .select({
        id: calcSnapshots.id,
        kind: calcSnapshots.calcKind,
        asOf: calcSnapshots.asOf,
        sourceTable: calcSnapshots.sourceTable,
        sourceId: calcSnapshots.sourceId,
      })
      .from(calcSnapshots)
      .where(and(eq(calcSnapshots.companyId, companyId), ofRecordInUse))
      .orderBy(desc(calcSnapshots.createdAt), desc(calcSnapshots.revision))
      .all(),
  );

/**
 * Reads the whole row with its JSON texts, and gives undefined for an unknown id.
 */
export const findCalcSnapshot = (db: Db, id: string): CalcSnapshotRow | undefined =>
  db.select().from(calcSnapshots).where(eq(calcSnapshots.id, id)).get();

/** Nobody looks for an older one in a list. */
const MOST_COPIES = 100;

/** The newest snapshots of some kinds of records. */
export const listNewestSnapshots = (
  db: Db,
  sourceTables: readonly string[],
  companyIds: readonly string[] | undefined,
) =>
  db
    .select({
      id: calcSnapshots.id,
      revision: calcSnapshots.revision,
      createdAt: calcSnapshots.createdAt,
      company: companies.code,
      sourceTable: calcSnapshots.sourceTable,
      sourceId: calcSnapshots.sourceId,
    })
    .from(calcSnapshots)
    .innerJoin(companies, eq(companies.id, calcSnapshots.companyId))
    .where(
      and(
        inList(calcSnapshots.sourceTable, sourceTables),
        companyIds && inList(calcSnapshots.companyId, companyIds),
      ),
    )
    .orderBy(desc(calcSnapshots.createdAt), desc(calcSnapshots.id))
    .limit(MOST_COPIES)
    .all();

/** All revisions of one record, oldest first. */
export const listCalcSnapshotsOf = (db: Db, sourceTable: string, sourceId: string): CalcSnapshotRow[] =>
  db
    .select()
    .from(calcSnapshots)
    .where(and(eq(calcSnapshots.sourceTable, sourceTable), eq(calcSnapshots.sourceId, sourceId)))
    .orderBy(asc(calcSnapshots.revision))
    .all();

/**
 * What a caller provides. The fields left out here are set on insert, so nobody can choose a
 * revision number or a time.
 */
type NewSnapshot = Omit<CalcSnapshotRow, 'id' | 'revision' | 'supersedesId' | 'createdAt' | 'createdBy'> & {
  /** By default the revision before. */
  supersedesId?: string | null;
};

/**
 * Counts the elements of a JSON list within SQLite: '["a","b"]' gives 2. Text that isn't valid
 * JSON counts as 0, where json_array_length alone would make the whole query fail.
 */
const entries = (list: typeof calcSnapshots.parameterRefsJson | typeof calcSnapshots.documentLinksJson) =>
  sql<number>`CASE WHEN json_valid(${list}) THEN json_array_length(${list}) ELSE 0 END`;

/** All revisions of some records with a text field of their results, oldest first; the results stay unread. */
export const listCalcSnapshotHeads = (
  db: Db,
  sourceTable: string,
  sourceIds: readonly string[],
  field: string,
) =>
  db
    .select({
      sourceId: calcSnapshots.sourceId,
      id: calcSnapshots.id,
      revision: calcSnapshots.revision,
      asOf: calcSnapshots.asOf,
      engineVersion: calcSnapshots.engineVersion,
      resultHash: calcSnapshots.resultHash,
      reason: calcSnapshots.reason,
      createdAt: calcSnapshots.createdAt,
      createdBy: calcSnapshots.createdBy,
      parameterCount: entries(calcSnapshots.parameterRefsJson),
      documentCount: entries(calcSnapshots.documentLinksJson),
      field: sql<string | null>`CASE WHEN json_valid(${calcSnapshots.resultJson})
        THEN CAST(json_extract(${calcSnapshots.resultJson}, ${`$.${field}`}) AS TEXT) END`,
    })
    .from(calcSnapshots)
    .where(and(eq(calcSnapshots.sourceTable, sourceTable), inList(calcSnapshots.sourceId, sourceIds)))
    .orderBy(asc(calcSnapshots.sourceId), asc(calcSnapshots.revision))
    .all();

/** Keeps a result as the next revision of its record. */
export function insertCalcSnapshot(repo: RepoContext, snapshot: NewSnapshot): CalcSnapshotRow {
  // The record's latest revision is looked up first, as both the new number and the link to the
  // one replaced come from it.
  const { sourceTable, sourceId } = snapshot;
  // Ordered by revision and not by time, since snapshots written with the same `repo.now` have
  // equal times.
  const current = repo.db
    .select({ id: calcSnapshots.id, revision: calcSnapshots.revision })
    .from(calcSnapshots)
    .where(and(eq(calcSnapshots.sourceTable, sourceTable), eq(calcSnapshots.sourceId, sourceId)))
    .orderBy(desc(calcSnapshots.revision))
    .limit(1)
    .get();
  // The first snapshot of a record gets revision 1 and replaces nothing. After revision 2 comes 3,
  // which replaces 2 unless the caller names another; null counts like no value here. The spread
  // has to stand first, or an undefined `supersedesId` from the caller would overwrite the one
  // found.
  const row = {
    ...snapshot,
    id: newId(),
    revision: (current?.revision ?? 0) + 1,
    supersedesId: snapshot.supersedesId ?? current?.id ?? null,
    createdAt: repo.now,
    createdBy: repo.userId,
  };
  insertRows(repo.db, calcSnapshots, [row]);
  // This is the object built above, not a row read back from the database.
  return row;
}
