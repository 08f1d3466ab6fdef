/*
 * Reads data sources for two needs: lists that a caller narrows, and the work that runs on a
 * schedule. The scheduled queries join the company, because a source's own status doesn't suffice
 * there. They differ in strictness: the list of scheduled sources only leaves out archived
 * companies, while the periods require the company's status to be 'aktif'.
 */
import { and, asc, count, eq, getTableColumns, ne, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { companies, dataSources, fiscalPeriods } from '../../schema/index.ts';
import { inList, ofCompanies, same, unlessArchived } from '../conditions.ts';
import { periodColumns } from '../sirket/period-columns.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';

export type DataSourceRow = typeof dataSources.$inferSelect;

export interface DataSourceFilter {
  /**
   * Applies together with companyId, not instead of it: an empty list gives no sources even when
   * companyId names a company that has some.
   */
  companyIds?: readonly string[];
  companyId?: string;
  profileId?: string;
  /**
   * Archived sources stay out unless this is true.
   */
  includeArchived?: boolean;
}

/**
 * Sorted by name, with the id as tie-break for sources that share one.
 */
export const listDataSources = (
  db: Db,
  { companyIds, companyId, profileId, includeArchived }: DataSourceFilter = {},
): DataSourceRow[] =>
  db
    .select()
    .from(dataSources)
    .where(
      and(
        ofCompanies(dataSources.companyId, companyIds),
        same(dataSources.companyId, companyId),
        same(dataSources.profileId, profileId),
        unlessArchived(dataSources.status, includeArchived),
      ),
    )
    .orderBy(asc(dataSources.name), asc(dataSources.id))
    .all();

/** How many links to an accounting program whose firm card can be read each company has. */
export function countProgramSources(db: Db, companyIds: readonly string[]): Map<string, number> {
  // A source has to meet all four conditions: one of 'zirve' that isn't of kind 'sql' doesn't
  // count, nor does an archived one.
  const linked = and(
    inList(dataSources.companyId, companyIds),
    inList(dataSources.program, ['zirve', 'gms']),
    eq(dataSources.kind, 'sql'),
    unlessArchived(dataSources.status),
  );
  const rows = db
    .select({ companyId: dataSources.companyId, sources: count() })
    .from(dataSources)
    .where(linked)
    .groupBy(dataSources.companyId)
    .all();
  // A company without a matching source forms no group and so has no entry. Asked for three
  // companies of which one has two such sources, the map holds a single entry with 2; readers must
  // take a missing key as zero.
  return new Map(rows.map(({ companyId, sources }) => [companyId, sources]));
}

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

/** Into which periods the sources of companies in use are read by themselves, by company. */
export const scheduledPeriods = (db: Db): Map<string, FiscalPeriodRow[]> =>
  Map.groupBy(
    db
      .select(periodColumns)
      .from(dataSources)
      .innerJoin(companies, eq(companies.id, dataSources.companyId))
      .innerJoin(
        fiscalPeriods,
        sql`${fiscalPeriods.id} = json_extract(${dataSources.optionsJson}, '$.schedulePeriodId')`,
      )
      .where(
        and(
          ne(dataSources.schedule, 'kapali'),
          unlessArchived(dataSources.status),
          unlessArchived(fiscalPeriods.status),
          eq(companies.status, 'aktif'),
        ),
      )
      .all(),
    ({ companyId }) => companyId,
  );
