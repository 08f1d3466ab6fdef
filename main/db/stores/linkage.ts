import { and, count, eq, getTableColumns, getTableName, gt, lt, or } from 'drizzle-orm';
import { getTableConfig, type SQLiteColumn, type SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../connection.ts';
import {
  alerts,
  auditLog,
  bookEntries,
  companies,
  comparisonResults,
  derivationQueue,
  derivationRuns,
  findingScopes,
  fiscalPeriods,
  userCompanyScope,
} from '../schema/index.ts';
import { allTables } from '../schema/initial-step.ts';
import { inList } from './conditions.ts';

/** The name of a column that holds a company's id, whether or not a foreign key says so. */
export const COMPANY_COLUMN_PATTERN = /(^|_)company_id$/;

/** The trail of what happened: its rows stay when their company is gone. */
export const COMPANY_TRAIL_TABLES: readonly SQLiteTable[] = [auditLog];

/** Who may reach a company: removed with it. */
export const COMPANY_SCOPE_TABLES: readonly SQLiteTable[] = [userCompanyScope];

/**
 * What the program notes by itself, also of a period in which a user has recorded nothing: removed with the company or the
 * period.
 */
export const COMPANY_TECHNICAL_TABLES: readonly SQLiteTable[] = [
  alerts,
  comparisonResults,
  derivationQueue,
  derivationRuns,
  findingScopes,
];

/** A column through which the rows of a table hang on a company or a period. */
export interface LinkedColumn {
  table: SQLiteTable;
  column: SQLiteColumn;
}

/** How many rows of one table hang on a record. */
export interface RecordCount {
  table: string;
  count: number;
}

const byColumnName = (a: SQLiteColumn, b: SQLiteColumn) => (a.name < b.name ? -1 : 1);

let companyLinks: readonly LinkedColumn[] | undefined;
let periodLinks: readonly LinkedColumn[] | undefined;

export function companyLinkedColumns(): readonly LinkedColumn[] {
  companyLinks ??= allTables
    .filter((table) => table !== companies)
    .flatMap((table) =>
      Object.values<SQLiteColumn>(getTableColumns(table))
        .filter(({ name }) => COMPANY_COLUMN_PATTERN.test(name))
        .sort(byColumnName)
        .map((column) => ({ table, column })),
    );
  return companyLinks;
}

export function periodLinkedColumns(): readonly LinkedColumn[] {
  periodLinks ??= allTables
    .filter((table) => table !== fiscalPeriods)
    .flatMap((table) => {
      const { columns, foreignKeys } = getTableConfig(table);
      const toPeriods = foreignKeys
        .map((key) => key.reference())
        .filter(({ foreignTable }) => foreignTable === fiscalPeriods);
      return columns
        .filter((column) => toPeriods.some((reference) => reference.columns.includes(column)))
        .map((column) => ({ table, column }));
    });
  return periodLinks;
}

const recordsWithCompany = allTables
  .filter((table) => {
    const names = Object.values<SQLiteColumn>(getTableColumns(table)).map(({ name }) => name);
    return names.includes('id') && names.includes('company_id');
  })
  .map(getTableName);

/** Joined, not "IN (SELECT …)": that makes a table of the ids for each of the tables, whose memory costs 60 ms a call. */
const companiesOfRecordsSql = [
  { table: 'companies', companyId: 'id' },
  ...recordsWithCompany.map((table) => ({ table, companyId: 'company_id' })),
]
  .map(
    ({ table, companyId }) =>
      `SELECT r.${companyId} AS company_id FROM json_each(?1) i CROSS JOIN "${table}" r ON r.id = i.value`,
  )
  .join(' UNION ALL ');

/** The companies that the records are or to which they belong, whatever their tables. */
export function companyIdsOfRecords(db: Db, ids: readonly string[]): string[] {
  if (!ids.length) return [];
  const rows = db.statements.prepare(companiesOfRecordsSql).all(JSON.stringify(ids));
  const found = rows.flatMap(({ company_id }) => (typeof company_id === 'string' ? company_id : []));
  return [...new Set(found)];
}

/** The day of an entry of the period's single-entry book that lies outside the days; none when all lie inside. */
export const bookEntryOutside = (
  db: Db,
  periodId: string,
  { startDate, endDate }: { startDate: string; endDate: string },
): string | undefined =>
  db
    .select({ day: bookEntries.entryDate })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.periodId, periodId),
        eq(bookEntries.status, 'aktif'),
        or(lt(bookEntries.entryDate, startDate), gt(bookEntries.entryDate, endDate)),
      ),
    )
    .limit(1)
    .get()?.day;

/** What hangs on each company, the fullest table first; an empty list for one that may be removed. */
export function countCompanyRecords(db: Db, ids: readonly string[]): Map<string, RecordCount[]> {
  const leftOut = [...COMPANY_TRAIL_TABLES, ...COMPANY_SCOPE_TABLES, ...COMPANY_TECHNICAL_TABLES];
  return countLinked(db, companyLinkedColumns(), leftOut, ids);
}

/** What refers to each period, counted as for companies. */
export function countPeriodReferences(db: Db, ids: readonly string[]): Map<string, RecordCount[]> {
  return countLinked(db, periodLinkedColumns(), COMPANY_TECHNICAL_TABLES, ids);
}

function countLinked(
  db: Db,
  links: readonly LinkedColumn[],
  leftOut: readonly SQLiteTable[],
  ids: readonly string[],
): Map<string, RecordCount[]> {
  const counts = new Map(ids.map((id): [string, RecordCount[]] => [id, []]));
  if (!ids.length) return counts;
  for (const { table, column } of links) {
    if (leftOut.includes(table)) continue;
    const name = getTableName(table);
    for (const row of countsByOwner(db, table, column, ids)) {
      const ofOwner = counts.get(String(row.owner)) ?? [];
      const known = ofOwner.find((entry) => entry.table === name);
      if (known) known.count += row.rows;
      else ofOwner.push({ table: name, count: row.rows });
    }
  }
  for (const ofOwner of counts.values())
    ofOwner.sort((a, b) => b.count - a.count || (a.table < b.table ? -1 : 1));
  return counts;
}

const countsByOwner = (db: Db, table: SQLiteTable, column: SQLiteColumn, ids: readonly string[]) =>
  db.select({ owner: column, rows: count() }).from(table).where(inList(column, ids)).groupBy(column).all();

/** Deletes the rows of the given tables that hang on the record. */
export function deleteLinkedRows(
  db: Db,
  links: readonly LinkedColumn[],
  tables: readonly SQLiteTable[],
  id: string,
): void {
  for (const { table, column } of links)
    if (tables.includes(table)) db.delete(table).where(eq(column, id)).run();
}
