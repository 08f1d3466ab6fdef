/*
 * Turns the Drizzle table definitions into the SQL text that creates the database. The exports of
 * the schema module are gathered, sorted by table name and divided into data tables and search
 * tables. Each data table yields its CREATE TABLE, then its indexes and, unless its rows may be
 * deleted, a trigger. Tables needn't stand after those they refer to, since SQLite accepts a
 * foreign key to a table that doesn't exist yet.
 */
import { getTableName, is, SQL } from 'drizzle-orm';
import { getTableConfig, type SQLiteColumn, SQLiteSyncDialect, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { UNSEARCHED } from './columns.ts';
import * as schema from './index.ts';
import { isSearchTable, refusesDeletes } from './table.ts';

const dialect = new SQLiteSyncDialect();
const quoted = (name: string) => `"${name}"`;
const list = (columns: readonly SQLiteColumn[]) => columns.map((column) => quoted(column.name)).join(', ');

/** Writes an expression of a definition as plain SQL: no parameters, no table names before its columns. */
function plainSql(expression: SQL): string {
  // Schema statements can't bind values, so a parameter that is left stops the build here.
  const { sql, params } = dialect.sqlToQuery(expression.inlineParams());
  if (params.length) throw new Error(`Şema ifadesinde parametre kaldı: ${sql}`);
  // `"notes"."status" = 'aktif'` becomes `"status" = 'aktif'`; the lookahead removes a quoted name
  // only where another follows the dot.
  return sql.replace(/"\w+"\.(?=")/g, '');
}

function literal(value: unknown): string {
  if (is(value, SQL)) return `(${plainSql(value)})`;
  if (typeof value === 'string') return `'${value.replaceAll("'", "''")}'`;
  return typeof value === 'boolean' ? String(Number(value)) : String(value);
}

/**
 * Absent parts are `false` and drop out. A default of 0 or of empty text stays, because it is
 * compared with `undefined`: a flag that defaults to `false` is mapped to 0 and gives `DEFAULT 0`.
 */
function columnSql(column: SQLiteColumn): string {
  return [
    quoted(column.name),
    column.getSQLType(),
    column.primary && 'PRIMARY KEY',
    column.notNull && 'NOT NULL',
    column.default !== undefined && `DEFAULT ${literal(column.mapToDriverValue(column.default))}`,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * The columns that refer to another table and lead no index of the definition. Without one, the removal of a
 * referred row, and the question what refers to it, would read the whole table.
 */
function unindexedReferences(table: SQLiteTable): SQLiteColumn[] {
  const { primaryKeys, foreignKeys, uniqueConstraints, indexes } = getTableConfig(table);
  // A partial index lacks the rows outside its condition, so it can't answer for all references.
  const whole = indexes.map(({ config }) => config).filter(({ where }) => !where);
  // Only the first column counts: an index on (`run_id`, `created_at`) finds rows by `run_id`, not
  // by `created_at` alone.
  const leading = new Set([...primaryKeys, ...uniqueConstraints, ...whole].map(({ columns }) => columns[0]));
  return foreignKeys.flatMap((key) => key.reference().columns).filter((column) => !leading.has(column));
}

function tableStatements(table: SQLiteTable): string[] {
  const { name, columns, primaryKeys, foreignKeys, uniqueConstraints, checks, indexes } =
    getTableConfig(table);
  // SQLite wants all column definitions before the table's constraints.
  const parts = [
    ...columns.map(columnSql),
    ...primaryKeys.map((key) => `PRIMARY KEY (${list(key.columns)})`),
    ...uniqueConstraints.map((unique) => `UNIQUE (${list(unique.columns)})`),
    ...checks.map((check) => `CONSTRAINT ${quoted(check.name)} CHECK (${plainSql(check.value)})`),
    ...foreignKeys.map((key) => {
      const { columns: own, foreignTable, foreignColumns } = key.reference();
      return `FOREIGN KEY (${list(own)}) REFERENCES ${quoted(getTableConfig(foreignTable).name)} (${list(foreignColumns)})`;
    }),
  ];
  const statements = [`CREATE TABLE ${quoted(name)} (\n  ${parts.join(',\n  ')}\n);`];
  for (const { config } of indexes) {
    const on = config.columns.map((column) => (is(column, SQL) ? plainSql(column) : quoted(column.name)));
    const where = config.where ? ` WHERE ${plainSql(config.where)}` : '';
    statements.push(
      `CREATE ${config.unique ? 'UNIQUE ' : ''}INDEX ${quoted(config.name)} ON ${quoted(name)} (${on.join(', ')})${where};`,
    );
  }
  for (const column of unindexedReferences(table))
    statements.push(
      `CREATE INDEX ${quoted(`${name}_${column.name}_ref_idx`)} ON ${quoted(name)} (${quoted(column.name)});`,
    );
  // The trigger aborts any DELETE on the table, whichever code sends it.
  if (refusesDeletes(table))
    statements.push(
      `CREATE TRIGGER ${quoted(`${name}_silinmez`)} BEFORE DELETE ON ${quoted(name)} BEGIN SELECT RAISE(ABORT, 'kayıt silinemez'); END;`,
    );
  return statements;
}

/**
 * Begins with `--`, so SQL reads it as a comment. Splitting at semicolons instead would cut a
 * trigger's body apart.
 */
export const STATEMENT_BREAKPOINT = '--> statement-breakpoint';

const definedTables = Object.values<unknown>(schema)
  .filter((value): value is SQLiteTable => is(value, SQLiteTable))
  .sort((a, b) => (getTableName(a) < getTableName(b) ? -1 : 1));

/** Every table that holds data. */
export const allTables: readonly SQLiteTable[] = definedTables.filter((table) => !isSearchTable(table));

/**
 * FTS5 has this column by itself and refuses a declaration of it.
 */
const ROW_NUMBER = 'rowid';

function searchTableStatement(table: SQLiteTable): string {
  const { name, columns } = getTableConfig(table);
  const parts = columns
    .filter((column) => column.name !== ROW_NUMBER)
    .map((column) => quoted(column.name) + (column.getSQLType() === UNSEARCHED ? ` ${UNSEARCHED}` : ''));
  // With empty `content` the index stores no text. `contentless_delete` still lets rows be deleted
  // by number, and `contentless_unindexed` keeps the values of the unsearched columns, which would
  // otherwise read as null.
  const options = [
    "tokenize = 'unicode61 remove_diacritics 2'",
    "content = ''",
    'contentless_delete = 1',
    'contentless_unindexed = 1',
  ];
  return `CREATE VIRTUAL TABLE ${quoted(name)} USING fts5(${[...parts, ...options].join(', ')});`;
}

/** The schema as one step, written from the table definitions. */
export function initialStepSql(): string {
  // The marker follows each statement's semicolon directly, with none after the last.
  return [
    ...allTables.flatMap(tableStatements),
    ...definedTables.filter(isSearchTable).map(searchTableStatement),
  ].join(`${STATEMENT_BREAKPOINT}\n`);
}
