// Statements that reach a firm's card in any database of the server.
import type { BuiltQuery } from '../sql/mapped-queries.ts';
import { NOLOCK, quoteIdent } from '../sql/quoting.ts';
import { type SqlRow, textOf } from '../sql/task.ts';
import { sameText } from './database-names.ts';

export interface CardTable {
  database: string;
  schema: string;
  table: string;
}

/**
 * The three-part name reaches a database other than the connection's own. Each part is quoted by
 * itself, since quoting the joined name would make it a single identifier.
 */
const from = ({ database, schema, table }: CardTable) =>
  `FROM ${[database, schema, table].map(quoteIdent).join('.')} ${NOLOCK}`;
/**
 * A column name can't be a parameter, so it is quoted instead. The cast lets numeric codes be
 * trimmed and compared as text, and cuts longer text to the length.
 */
const text = (column: string, length: number) => `CAST(${quoteIdent(column)} AS nvarchar(${length}))`;

/**
 * Unquoted, so it is for reading and not for use in a statement.
 */
export const originOf = ({ database, schema, table }: CardTable, column?: string): string =>
  [database, schema, table, ...(column ? [column] : [])].join('.');

export const buildCandidateColumnsQuery = (database: string, tables: readonly string[]): BuiltQuery => ({
  sql: `SELECT c.TABLE_SCHEMA AS schemaName, c.TABLE_NAME AS tableName, c.COLUMN_NAME AS columnName FROM ${quoteIdent(database)}.INFORMATION_SCHEMA.COLUMNS AS c WHERE c.TABLE_NAME IN (${tables.map((_, index) => `@t${index}`).join(', ')})`,
  params: Object.fromEntries(tables.map((table, index) => [`t${index}`, table])),
});

export const buildFirstTextQuery = (table: CardTable, column: string): BuiltQuery => ({
  sql: `SELECT TOP (1) ${text(column, 400)} AS title ${from(table)} WHERE ${quoteIdent(column)} IS NOT NULL AND LEN(LTRIM(RTRIM(${text(column, 400)}))) > 0`,
  params: {},
});

/**
 * Without a filter the server may return any row, which suits a table that holds a single card.
 */
export function buildFirmCardQuery(
  table: CardTable,
  columns: readonly string[],
  filter?: { column: string; value: string },
): BuiltQuery {
  // Each column keeps its own name as alias, so that cellOf can find it in the row.
  const sql = `SELECT TOP (1) ${columns.map((column) => `${text(column, 500)} AS ${quoteIdent(column)}`).join(', ')} ${from(table)}`;
  if (!filter) return { sql, params: {} };
  return {
    sql: `${sql} WHERE UPPER(LTRIM(RTRIM(${text(filter.column, 128)}))) = UPPER(@firmCode)`,
    params: { firmCode: filter.value },
  };
}

/**
 * `nace` is left out of the rows when no activity column is given.
 */
export const buildCodeTitleQuery = (
  table: CardTable,
  code: string,
  title: string,
  limit: number,
  activity?: string,
): BuiltQuery => ({
  sql: `SELECT TOP (@limit) ${text(code, 128)} AS code, ${text(title, 400)} AS title${activity ? `, ${text(activity, 100)} AS nace` : ''} ${from(table)}`,
  params: { limit },
});

/**
 * A missing row, a missing column, null and blank text all give null, while a number 0 gives "0".
 * Runs of blanks and line breaks shrink to one space.
 */
export function cellOf(row: SqlRow | undefined, column: string): string | null {
  const value = Object.entries(row ?? {}).find(([name]) => sameText(name, column))?.[1];
  return (
    String(value ?? '')
      .replace(/\s+/g, ' ')
      .trim() || null
  );
}

/** The wanted tables that the catalogue's rows show, in the wanted order and the catalogue's spelling. */
export const tablesFound = (database: string, wanted: readonly string[], rows: readonly SqlRow[] = []) =>
  wanted.flatMap((name) => {
    const named = rows.filter(({ tableName }) => sameText(textOf(tableName), name));
    // One table name can occur in several schemas; each becomes a result of its own, so columns of
    // different tables never mix.
    return [...Map.groupBy(named, ({ schemaName }) => textOf(schemaName) ?? 'dbo')].map(([schema, own]) => {
      const columns = own.flatMap(({ columnName }) => textOf(columnName) ?? []);
      // The candidates' order decides, not the table's: with columns VKN and VERGINO, the
      // candidates VERGI_NO, VERGINO, VKN give VERGINO.
      const firstOf = (candidates: readonly string[]): string | undefined =>
        candidates.flatMap((candidate) => columns.filter((column) => sameText(column, candidate)))[0];
      return { database, schema, table: textOf(own[0]?.tableName) ?? name, firstOf };
    });
  });
export type FoundTable = ReturnType<typeof tablesFound>[number];
