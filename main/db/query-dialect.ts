import { type SQL, sql } from 'drizzle-orm';
import { SQLiteColumn, SQLiteSyncDialect } from 'drizzle-orm/sqlite-core';

type BuildSelection = (fields: readonly { field: unknown }[], options?: { isSingleTable?: boolean }) => SQL;

interface KnownSelection {
  columns: readonly SQLiteColumn[];
  written: SQL;
}

/**
 * The query builder writes every selected column anew for each query, which costs more than most of the queries
 * themselves. Here the columns of one table are written once.
 */
export function queryDialect(): SQLiteSyncDialect {
  const dialect = new SQLiteSyncDialect();
  const build: BuildSelection = Reflect.get(dialect, 'buildSelection').bind(dialect);
  /** By their first column. */
  const known = new WeakMap<SQLiteColumn, KnownSelection[]>();

  const buildSelection: BuildSelection = (fields, options) => {
    const columns = fields.map(({ field }) => field).filter((field) => field instanceof SQLiteColumn);
    const [first] = columns;
    if (!options?.isSingleTable || !first || columns.length < fields.length) return build(fields, options);
    const selections = known.get(first) ?? [];
    const same = selections.find(
      (selection) =>
        selection.columns.length === columns.length &&
        selection.columns.every((column, index) => column === columns[index]),
    );
    if (same) return same.written;
    const written = sql.raw(dialect.sqlToQuery(build(fields, options)).sql);
    known.set(first, [...selections, { columns, written }]);
    return written;
  };
  Object.defineProperty(dialect, 'buildSelection', { value: buildSelection });
  return dialect;
}
