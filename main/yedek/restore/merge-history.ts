import type { DatabaseSync } from 'node:sqlite';
import { getTableConfig } from 'drizzle-orm/sqlite-core';
import { allTables } from '../../db/schema/initial-step.ts';
import { columnList } from './columns.ts';
import { KEPT_SETTINGS_SQL } from './kept-data.ts';

/** The key column of each table whose records carry a version. */
const versionedKeys = new Map(
  allTables.flatMap((table) => {
    const { name, columns } = getTableConfig(table);
    const keys = columns.filter((column) => column.primary);
    const hasVersion = columns.some((column) => column.name === 'version');
    return hasVersion && keys.length === 1 ? keys.map((key) => [name, key.name] as const) : [];
  }),
);

export interface HistoryMerge {
  /** The backup's rows that the live history lacked. */
  added: number;
  /** Live rows that the restore undid. */
  superseded: number;
  /** Added rows that lost against data which the restore left as it was. */
  addedSuperseded: number;
}

/**
 * Joins the live history, attached as "canli", to the restored one. Versions that were written after the backup stay
 * readable, marked with the restore that undid them.
 */
export function mergeRecordHistory(sqlite: DatabaseSync, restoreId: string): HistoryMerge {
  const columns = columnList(sqlite, 'record_history');
  sqlite.exec(`
    CREATE TEMP TABLE yalniz_yedekte AS SELECT id, table_name, record_id, version FROM main.record_history
      WHERE id NOT IN (SELECT id FROM canli.record_history);
    CREATE TEMP TABLE yalniz_canlida AS SELECT id, table_name, record_id, version FROM canli.record_history
      WHERE id NOT IN (SELECT id FROM main.record_history);
    CREATE INDEX temp.yedekte_kayit ON yalniz_yedekte (record_id, version);
    CREATE INDEX temp.canlida_kayit ON yalniz_canlida (record_id, version);
    CREATE TEMP TABLE geri_gelen (table_name TEXT, record_id TEXT, version INTEGER, PRIMARY KEY (table_name, record_id));
    INSERT INTO main.record_history (${columns}) SELECT ${columns} FROM canli.record_history
      WHERE id IN (SELECT id FROM yalniz_canlida) ORDER BY rowid;`);
  for (const { name } of sqlite.prepare('SELECT DISTINCT table_name AS name FROM yalniz_canlida').all()) {
    const key = versionedKeys.get(String(name));
    if (key)
      sqlite.exec(`INSERT INTO geri_gelen SELECT '${name}', "${key}", version FROM main."${name}"
        WHERE "${key}" IN (SELECT record_id FROM yalniz_canlida WHERE table_name = '${name}')`);
  }

  const isKept = `(table_name = 'settings' AND record_id IN (${KEPT_SETTINGS_SQL}))`;
  const hasTwinIn = (
    other: string,
  ) => `EXISTS (SELECT 1 FROM ${other} AS twin WHERE twin.record_id = record_history.record_id
    AND twin.version = record_history.version AND twin.table_name = record_history.table_name)`;
  const mark = (condition: string) =>
    Number(
      sqlite
        .prepare(
          `UPDATE main.record_history SET superseded_by_restore = ? WHERE superseded_by_restore IS NULL AND ${condition}`,
        )
        .run(restoreId).changes,
    );
  const superseded =
    mark(`id IN (SELECT id FROM yalniz_canlida) AND NOT ${isKept} AND (${hasTwinIn('yalniz_yedekte')}
    OR version > coalesce((SELECT version FROM geri_gelen AS now WHERE now.table_name = record_history.table_name
      AND now.record_id = record_history.record_id), 0))`);
  const addedSuperseded = mark(
    `id IN (SELECT id FROM yalniz_yedekte) AND ${isKept} AND ${hasTwinIn('yalniz_canlida')}`,
  );
  const added = Number(sqlite.prepare('SELECT count(*) AS n FROM yalniz_yedekte').get()?.n);
  return { added, superseded, addedSuperseded };
}
