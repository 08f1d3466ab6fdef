import { and, eq } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../connection.ts';
import { companies } from '../schema/index.ts';
import { newestFirst, ofCompaniesOrNone, onlyActive } from './conditions.ts';

type RecordTable = SQLiteTable &
  Record<'id' | 'companyId' | 'createdAt' | 'status', SQLiteColumn> & { kind?: SQLiteColumn };

interface Filter {
  /** All companies without a list; records of no company come in any case. */
  companyIds?: readonly string[] | undefined;
  kind?: string;
}

/** Nobody looks for an older one in a list. */
const MOST = 100;

/** The newest active records of a table with the column that names them. */
export const newestRecords = (
  db: Db,
  table: RecordTable,
  name: SQLiteColumn,
  { companyIds, kind }: Filter,
): { id: string; name: string | null; createdAt: string; company: string | null }[] =>
  db
    .select({ id: table.id, name, createdAt: table.createdAt, company: companies.code })
    .from(table as SQLiteTable)
    .leftJoin(companies, eq(companies.id, table.companyId))
    .where(
      and(
        ofCompaniesOrNone(table.companyId, companyIds),
        onlyActive(table.status),
        kind && table.kind ? eq(table.kind, kind) : undefined,
      ),
    )
    .orderBy(...newestFirst(table))
    .limit(MOST)
    .all() as { id: string; name: string | null; createdAt: string; company: string | null }[];

/** Of a record that isn't there nothing is said. */
export const isArchivedRecord = (db: Db, table: RecordTable, id: string): boolean =>
  db
    .select({ id: table.id })
    .from(table as SQLiteTable)
    .where(and(eq(table.id, id), eq(table.status, 'arsiv')))
    .get() !== undefined;
