import { and, asc, desc } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../../connection.ts';
import { findById } from '../../../history/save.ts';
import {
  destekExpenses,
  destekParties,
  destekProjects,
  destekRevenues,
  destekTimeEntries,
  destekWorkPackages,
  destekWorkplaces,
} from '../../../schema/index.ts';
import { inList, ofCompanies, ofKinds, within } from '../../conditions.ts';

export type DestekWorkplaceRow = typeof destekWorkplaces.$inferSelect;
export type DestekProjectRow = typeof destekProjects.$inferSelect;
export type DestekPartyRow = typeof destekParties.$inferSelect;
export type DestekWorkPackageRow = typeof destekWorkPackages.$inferSelect;
export type DestekTimeEntryRow = typeof destekTimeEntries.$inferSelect;
export type DestekExpenseRow = typeof destekExpenses.$inferSelect;
export type DestekRevenueRow = typeof destekRevenues.$inferSelect;

export interface CompanyFilter {
  /** Without a list of every company, with an empty one of none. */
  companyIds?: readonly string[] | null;
  /** Without any named, rows of every status. */
  statuses?: readonly ('aktif' | 'arsiv')[];
}
export interface ProjectFilter extends CompanyFilter {
  projectIds?: readonly string[];
}
/** One company's years hold a hundred thousand entries: ask for days and for a page of them. */
export interface EntryFilter extends ProjectFilter {
  /** Of the rows themselves. */
  ids?: readonly string[];
  from?: string;
  to?: string;
  limit?: number;
  offset?: number;
}

interface ScopedTable {
  id: SQLiteColumn;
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

const entries = (table: ScopedTable, date: SQLiteColumn, filter: EntryFilter) =>
  and(
    scoped(table, filter),
    filter.ids && inList(table.id, filter.ids),
    within(date, filter.from, filter.to),
  );

/** What SQLite takes for a list without an end. */
const ALL = -1;

export const getDestekWorkplace = (db: Db, id: string) => findById({ db }, destekWorkplaces, id);
export const getDestekProject = (db: Db, id: string) => findById({ db }, destekProjects, id);
export const getDestekParty = (db: Db, id: string) => findById({ db }, destekParties, id);
export const getDestekWorkPackage = (db: Db, id: string) => findById({ db }, destekWorkPackages, id);
export const getDestekTimeEntry = (db: Db, id: string) => findById({ db }, destekTimeEntries, id);
export const getDestekExpense = (db: Db, id: string) => findById({ db }, destekExpenses, id);
export const getDestekRevenue = (db: Db, id: string) => findById({ db }, destekRevenues, id);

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

const [time, expense, revenue] = [destekTimeEntries, destekExpenses, destekRevenues];

/** The latest day first, as are the expenses and revenues. */
export const listDestekTimeEntries = (db: Db, filter: EntryFilter = {}): DestekTimeEntryRow[] =>
  db
    .select()
    .from(time)
    .where(entries(time, time.workDate, filter))
    .orderBy(desc(time.workDate), desc(time.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

export const listDestekExpenses = (db: Db, filter: EntryFilter = {}): DestekExpenseRow[] =>
  db
    .select()
    .from(expense)
    .where(entries(expense, expense.expenseDate, filter))
    .orderBy(desc(expense.expenseDate), desc(expense.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

export const listDestekRevenues = (db: Db, filter: EntryFilter = {}): DestekRevenueRow[] =>
  db
    .select()
    .from(revenue)
    .where(entries(revenue, revenue.revenueDate, filter))
    .orderBy(desc(revenue.revenueDate), desc(revenue.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();
