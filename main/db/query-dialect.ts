import { Param, type Query, SQL, StringChunk, sql } from 'drizzle-orm';
import { SQLiteColumn, SQLiteSyncDialect, SQLiteTable } from 'drizzle-orm/sqlite-core';

type BuildSelection = (fields: readonly { field: unknown }[], options?: { isSingleTable?: boolean }) => SQL;

interface KnownSelection {
  columns: readonly SQLiteColumn[];
  written: SQL;
}

type Write = (query: SQL) => Query;

/** Neither a placeholder nor a part of SQL. */
const isPlain = (value: unknown) => typeof value !== 'object' || value === null;

/**
 * Writes queries without asking each of their parts which of a dozen kinds it is, which costs more than most of the
 * queries themselves. What is rare is left to the query builder's own `write`.
 */
function queryWriter(write: Write): Write {
  const names = new WeakMap<object, string>();

  function nameOf(part: SQLiteColumn | SQLiteTable): string {
    const name = names.get(part) ?? write(sql`${part}`).sql;
    names.set(part, name);
    return name;
  }

  return (query) => {
    const written: Query = { sql: '', params: [] };
    const add = (part: unknown): void => {
      if (part instanceof StringChunk) written.sql += part.value.join('');
      else if (part instanceof SQL && !Reflect.get(part, 'shouldInlineParams')) part.queryChunks.forEach(add);
      else if (part instanceof SQLiteColumn || part instanceof SQLiteTable) written.sql += nameOf(part);
      else if (part instanceof Param && isPlain(part.value))
        addValue(part.value === null ? null : part.encoder.mapToDriverValue(part.value), part);
      else if (part !== undefined) addValue(part, part);
    };
    const addValue = (value: unknown, part: unknown) => {
      const { sql: text, params } = isPlain(value) ? { sql: '?', params: [value] } : write(sql`${part}`);
      written.sql += text;
      written.params.push(...params);
    };
    add(query);
    return written;
  };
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
  Object.defineProperty(dialect, 'sqlToQuery', { value: queryWriter(dialect.sqlToQuery.bind(dialect)) });
  return dialect;
}
