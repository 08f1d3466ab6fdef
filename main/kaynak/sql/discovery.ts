// The tables and columns of a database, read only over a connection that can't write.
import { type CatalogueTable, isSensitiveColumn } from '#shared/kaynak/catalogue.ts';
import type { DiscoveredTable } from '#shared/kaynak/mapping/suggestions.ts';
import { type ConnectionTestResult, permissionStep } from '#shared/kaynak/sql/permissions.ts';
import { numberOf, QUERY_IDS, type ReadStep, type SqlRow, textOf } from '#shared/kaynak/sql/task.ts';
import { whitelistKey } from '#shared/kaynak/sql/whitelist.ts';
import { defined } from '#shared/money/defined.ts';
import { type ReadContext, requireReadOnly, runRead } from './read.ts';
import type { SqlConnectionSpec } from './target.ts';

/**
 * With this value listStep asks for 2001 rows; a 2001st row shows that the list was cut.
 */
export const SQL_MAX_TABLES = defined(
  2000,
  'Muhasebe programlarının bir veri tabanında birkaç yüz tablo bulunur; sınır, okumanın belleği doldurmasını önler.',
  '2026-10-18',
);
/**
 * An average for the overall limit, not a cap on one table: 2000 × 60 allows 120,000 columns in
 * total, and a wide table may use far more than 60 of them.
 */
const COLUMNS_PER_TABLE = 60;

/**
 * The query has no TOP of its own, so this cap is passed as the step's maxRows.
 */
const MOST_DATABASES = 2000;

/** Without the server's own four, and those that the login can't open. */
const DATABASES =
  'SELECT name FROM sys.databases WHERE database_id > 4 AND state = 0 AND HAS_DBACCESS(name) = 1 ORDER BY name';

/**
 * Index ids 0 and 1 are the heap and the clustered index. A table has one or the other, so its
 * rows are summed over its partitions but not once more for every further index. The order makes a
 * cut list end at a predictable place.
 */
const TABLES = `SELECT TOP (@limit) s.name AS schemaName, t.name AS tableName,
  (SELECT SUM(p.rows) FROM sys.partitions p WHERE p.object_id = t.object_id AND p.index_id IN (0, 1)) AS rowEstimate
FROM sys.tables t JOIN sys.schemas s ON s.schema_id = t.schema_id
WHERE t.is_ms_shipped = 0
ORDER BY s.name, t.name`;

/**
 * This view lists the columns of views as well. They count towards the limit, but discover drops
 * them because no table has their key. Ordinal position keeps a table's columns in their defined
 * order.
 */
const COLUMNS = `SELECT TOP (@limit) TABLE_SCHEMA AS schemaName, TABLE_NAME AS tableName, COLUMN_NAME AS columnName,
  DATA_TYPE AS dataType, IS_NULLABLE AS isNullable
FROM INFORMATION_SCHEMA.COLUMNS
ORDER BY TABLE_SCHEMA, TABLE_NAME, ORDINAL_POSITION`;

export interface DiscoveryResult {
  tables: DiscoveredTable[];
  /** There are more tables or columns. */
  truncated: boolean;
  durationMs: number;
  database: string | null;
  /**
   * The verdict on the login's permissions, drawn from the same run as the tables.
   */
  guard: ConnectionTestResult;
}

/** Asks for one row more than is kept, to learn whether there are more. */
const listStep = (id: string, sql: string, maxRows: number, label: string): ReadStep => ({
  id,
  sql,
  params: { limit: maxRows + 1 },
  maxRows,
  label,
});

/**
 * Tables and columns come from separate queries, so both sides must build the key here to find
 * each other.
 */
const tableKey = ({ schemaName, tableName }: SqlRow) =>
  whitelistKey(textOf(schemaName) ?? '', textOf(tableName) ?? '');

/**
 * Anything but a plain NO counts as nullable, a missing value too.
 */
const columnOf = ({ columnName, dataType, isNullable }: SqlRow) => ({
  name: textOf(columnName) ?? '',
  dataType: textOf(dataType) ?? '',
  nullable: isNullable !== 'NO',
});

/**
 * The spec's own database is set aside, so the list can be read before one has been chosen. Rows
 * without a usable name are dropped.
 */
export async function listDatabases(read: ReadContext, spec: SqlConnectionSpec): Promise<string[]> {
  const { results } = await runRead(read, { ...spec, database: null }, [
    {
      id: QUERY_IDS.databases,
      sql: DATABASES,
      maxRows: MOST_DATABASES,
      label: 'Veri tabanları listeleniyor',
    },
  ]);
  return (results[QUERY_IDS.databases] ?? []).flatMap(({ name }) => textOf(name) || []);
}

export async function discover(
  read: ReadContext,
  spec: SqlConnectionSpec,
  now: string,
): Promise<DiscoveryResult> {
  const { results, truncated, durationMs } = await runRead(read, spec, [
    permissionStep,
    listStep(QUERY_IDS.tables, TABLES, SQL_MAX_TABLES.value, 'Tablolar okunuyor'),
    listStep(QUERY_IDS.columns, COLUMNS, SQL_MAX_TABLES.value * COLUMNS_PER_TABLE, 'Sütunlar okunuyor'),
  ]);
  // Judges the rows of permissionStep, which must therefore stay among the steps above. It comes
  // before the result is built, so an error from it keeps the tables from being handed on.
  const guard = requireReadOnly({ results, durationMs }, spec, now);
  // Grouped once, so that each table looks up its columns by key instead of searching the full
  // list. A table without any, for instance one past the column limit, gets an empty list.
  const columns = Map.groupBy(results[QUERY_IDS.columns] ?? [], tableKey);
  return {
    tables: (results[QUERY_IDS.tables] ?? []).map((row) => ({
      schema: textOf(row.schemaName) ?? 'dbo',
      table: textOf(row.tableName) ?? '',
      rowEstimate: numberOf(row.rowEstimate),
      columns: columns.get(tableKey(row))?.map(columnOf) ?? [],
    })),
    truncated: Object.values(truncated).includes(true),
    durationMs,
    database: guard.database,
    guard,
  };
}

/** A copy's tables without the columns of passwords and user names, which are only counted. */
export async function kopyaKatalogu(
  read: ReadContext,
  spec: SqlConnectionSpec,
  now: string,
): Promise<{ katalog: CatalogueTable[]; yasakSutunSayisi: number }> {
  const { tables } = await discover(read, spec, now);
  let yasakSutunSayisi = 0;
  const katalog = tables.map(({ columns, ...table }) => {
    // From here on a column is just its name; data type and nullability are left behind.
    const kept = columns.map(({ name }) => name).filter((name) => !isSensitiveColumn(name));
    // The count grows as the tables are mapped: 12 columns of which 10 are kept add 2. The map has
    // finished by the time the total is returned.
    yasakSutunSayisi += columns.length - kept.length;
    return { ...table, columns: kept };
  });
  return { katalog, yasakSutunSayisi };
}
