import type { DatabaseSync, SQLInputValue } from 'node:sqlite';
import { getTableColumns, getTableName } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';

interface Selection {
  /** Only the rows that hold one of the values in the column. */
  where?: { column: SQLiteColumn; values: readonly string[] };
  /** By field: what the copy holds, whatever stands in the row. */
  degistir?: Readonly<Record<string, SQLInputValue>>;
}

/**
 * Runs the copies into another database file in one transaction. SQLite carries the rows over by itself: ten years of
 * exchange rates would otherwise hold up the main thread for a second.
 */
export function copyTablesInto(
  main: DatabaseHandle,
  file: string,
  copyAll: (tabloyuKopyala: (table: SQLiteTable, selection?: Selection) => void) => void,
): void {
  const { sqlite } = main;
  sqlite.prepare('ATTACH DATABASE ? AS hedef').run(file);
  try {
    withTransaction(main, () => copyAll((table, selection) => tabloyuKopyala(sqlite, table, selection)));
  } finally {
    sqlite.exec('DETACH DATABASE hedef');
  }
}

/** A row whose key is taken in the other file stays out. */
function tabloyuKopyala(
  sqlite: DatabaseSync,
  table: SQLiteTable,
  { where, degistir = {} }: Selection = {},
): void {
  const name = getTableName(table);
  const columns = Object.entries(getTableColumns(table));
  const targets = columns.map(([, column]) => `"${column.name}"`);
  const values = columns.map(([field, column]) => (field in degistir ? '?' : `"${column.name}"`));
  const params = columns.filter(([field]) => field in degistir).map(([field]) => degistir[field] ?? null);
  const condition = where ? ` WHERE "${where.column.name}" IN (SELECT value FROM json_each(?))` : '';
  if (where) params.push(JSON.stringify(where.values));
  sqlite
    .prepare(
      `INSERT OR IGNORE INTO hedef."${name}" (${targets}) SELECT ${values} FROM main."${name}"${condition}`,
    )
    .run(...params);
}
