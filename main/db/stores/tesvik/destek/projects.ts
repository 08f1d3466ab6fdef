import { and, asc, type SQL, sql } from 'drizzle-orm';
import { alias, type SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { PARTNER_ROLES } from '#shared/tesvik/destek/projects.ts';
import type { Db } from '../../../connection.ts';
import {
  destekParties,
  destekProjects,
  destekWorkPackages,
  destekWorkplaces,
} from '../../../schema/index.ts';
import { inList, ofCompanies, ofKinds } from '../../conditions.ts';

export type DestekWorkplaceRow = typeof destekWorkplaces.$inferSelect;
export type DestekProjectRow = typeof destekProjects.$inferSelect;
export type DestekPartyRow = typeof destekParties.$inferSelect;
export type DestekWorkPackageRow = typeof destekWorkPackages.$inferSelect;

export interface CompanyFilter {
  /** Without a list of every company, with an empty one of none. */
  companyIds?: readonly string[] | null;
  /** Without any named, rows of every status. */
  statuses?: readonly ('aktif' | 'arsiv')[];
}
export interface ProjectFilter extends CompanyFilter {
  projectIds?: readonly string[];
}
/** Of support files at an institution. */
export interface FileFilter extends CompanyFilter {
  fileIds?: readonly string[];
}
interface ScopedTable {
  companyId: SQLiteColumn;
  status: SQLiteColumn;
  projectId?: SQLiteColumn;
}

/** Rows of these companies, statuses and, where the table has one, projects. */
export const scoped = (table: ScopedTable, { companyIds, statuses, projectIds }: ProjectFilter) =>
  and(
    ofCompanies(table.companyId, companyIds),
    ofKinds(table.status, statuses),
    table.projectId && projectIds && inList(table.projectId, projectIds),
  );

/** What belongs to an archived project counts nowhere. */
export const notOfArchivedProject = (projectId: SQLiteColumn): SQL =>
  sql`NOT EXISTS (SELECT 1 FROM ${destekProjects} WHERE ${destekProjects.id} = ${projectId} AND ${destekProjects.status} = 'arsiv')`;

const ownParty = alias(destekParties, 'own_party');

/**
 * Partners bear their own part of a project; whom else a record names, the company has paid or been paid by. Until one of the
 * parties is marked as the company itself, any of them may be it.
 */
export const notOfPartner = (partyId: SQLiteColumn): SQL =>
  sql`NOT EXISTS (SELECT 1 FROM ${destekParties} INNER JOIN ${destekParties} AS own_party ON ${ownParty.projectId} = ${destekParties.projectId} AND ${ownParty.isOwn} AND ${ownParty.status} = 'aktif' WHERE ${destekParties.id} = ${partyId} AND ${inList(destekParties.role, PARTNER_ROLES)} AND NOT ${destekParties.isOwn})`;

interface OfFile extends ScopedTable {
  fileId: SQLiteColumn;
}
export const ofFiles = (table: OfFile, filter: FileFilter) =>
  and(scoped(table, filter), filter.fileIds && inList(table.fileId, filter.fileIds));

export const listDestekWorkplaces = (db: Db, filter: CompanyFilter = {}): DestekWorkplaceRow[] =>
  db
    .select()
    .from(destekWorkplaces)
    .where(scoped(destekWorkplaces, filter))
    .orderBy(asc(destekWorkplaces.name), asc(destekWorkplaces.id))
    .all();

export const listDestekProjects = (db: Db, filter: ProjectFilter = {}): DestekProjectRow[] =>
  db
    .select()
    .from(destekProjects)
    .where(
      and(scoped(destekProjects, filter), filter.projectIds && inList(destekProjects.id, filter.projectIds)),
    )
    .orderBy(asc(destekProjects.code), asc(destekProjects.id))
    .all();

export const listDestekParties = (db: Db, filter: ProjectFilter = {}): DestekPartyRow[] =>
  db
    .select()
    .from(destekParties)
    .where(scoped(destekParties, filter))
    .orderBy(asc(destekParties.name), asc(destekParties.id))
    .all();

export const listDestekWorkPackages = (db: Db, filter: ProjectFilter = {}): DestekWorkPackageRow[] =>
  db
    .select()
    .from(destekWorkPackages)
    .where(scoped(destekWorkPackages, filter))
    .orderBy(asc(destekWorkPackages.code), asc(destekWorkPackages.id))
    .all();
