/*
 * Reads data source rows by id, by optional filters or by schedule, and writes nothing. The
 * filtered list checks only the source's own status, while the scheduled one also joins the
 * company and checks that status too.
 */
import { and, asc, eq, getTableColumns, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { companies, dataSources } from '../../schema/index.ts';
import { ofCompanies, same, unlessArchived } from '../conditions.ts';

export type DataSourceRow = typeof dataSources.$inferSelect;

export const getDataSource = (db: Db, id: string): DataSourceRow | undefined =>
  findById({ db }, dataSources, id);

/**
 * The conditions are joined with AND, so giving both company fields narrows the result to rows
 * that satisfy both.
 */
export interface DataSourceFilter {
  companyIds?: readonly string[];
  companyId?: string;
  includeArchived?: boolean;
}

/**
 * Names may repeat, so the id breaks ties and keeps the order the same from call to call.
 */
export const listDataSources = (
  db: Db,
  { companyIds, companyId, includeArchived }: DataSourceFilter = {},
): DataSourceRow[] =>
  db
    .select()
    .from(dataSources)
    .where(
      and(
        ofCompanies(dataSources.companyId, companyIds),
        same(dataSources.companyId, companyId),
        unlessArchived(dataSources.status, includeArchived),
      ),
    )
    .orderBy(asc(dataSources.name), asc(dataSources.id))
    .all();

/** The sources that are read by themselves. */
export const listScheduledSources = (db: Db): DataSourceRow[] =>
  db
    .select(getTableColumns(dataSources))
    .from(dataSources)
    .innerJoin(companies, eq(companies.id, dataSources.companyId))
    .where(
      and(
        ne(dataSources.schedule, 'kapali'),
        unlessArchived(dataSources.status),
        unlessArchived(companies.status),
      ),
    )
    .orderBy(asc(dataSources.id))
    .all();
