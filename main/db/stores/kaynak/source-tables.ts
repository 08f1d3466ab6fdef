/*
 * Remembers for each data source which tables its discoveries saw. A discovery marks and
 * overwrites rows but deletes none, and the status tells readers which tables were there the last
 * time.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import { sourceTablesCache } from '../../schema/index.ts';

export type SourceTableRow = typeof sourceTablesCache.$inferSelect;
export type SeenTable = Pick<SourceTableRow, 'schemaName' | 'tableName' | 'columnsJson' | 'rowEstimate'>;

/** Keeps what a discovery saw. A table that it didn't see stays, marked as old. */
export function replaceTablesCache(
  db: Db,
  dataSourceId: string,
  tables: readonly SeenTable[],
  fetchedAt: string,
): void {
  const { schemaName, tableName } = sourceTablesCache;
  const ofSource = eq(sourceTablesCache.dataSourceId, dataSourceId);
  // Has to come before the loop: everything becomes old, then each table seen is set active again.
  // After the loop it would mark the fresh rows old, too. An empty discovery leaves all of the
  // source's tables old.
  db.update(sourceTablesCache).set({ status: 'eski' }).where(ofSource).run();
  for (const table of tables) {
    const seen = { ...table, fetchedAt, status: 'aktif' } as const;
    // The new id serves only a table not yet known. On a conflict just the seen values are
    // written, so the row keeps its id.
    db.insert(sourceTablesCache)
      .values({ ...seen, id: newId(), dataSourceId })
      .onConflictDoUpdate({ target: [sourceTablesCache.dataSourceId, schemaName, tableName], set: seen })
      .run();
  }
}

export const listTablesCache = (db: Db, dataSourceId: string, includeStale = false): SourceTableRow[] =>
  db
    .select()
    .from(sourceTablesCache)
    .where(
      and(
        eq(sourceTablesCache.dataSourceId, dataSourceId),
        includeStale ? undefined : eq(sourceTablesCache.status, 'aktif'),
      ),
    )
    .orderBy(asc(sourceTablesCache.schemaName), asc(sourceTablesCache.tableName))
    .all();
