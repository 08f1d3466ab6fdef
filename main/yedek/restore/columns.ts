import type { DatabaseSync } from 'node:sqlite';

/** A table's columns by name: two files that grew up differently may have them in another order. */
export const columnList = (sqlite: DatabaseSync, table: string): string =>
  sqlite
    .prepare("SELECT name FROM pragma_table_info(?, 'main')")
    .all(table)
    .map(({ name }) => `"${name}"`)
    .join(', ');
