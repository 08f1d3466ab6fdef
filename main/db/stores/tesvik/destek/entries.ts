// The dated records of projects: staff time, expenses and revenues. A large centre writes a hundred thousand a year.
import { and, count, desc, eq, getTableName, isNotNull, ne, or, sql } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { monthEnd } from '#shared/dates/months.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  destekExpenses,
  destekProjects,
  destekRevenues,
  destekTimeEntries,
} from '../../../schema/index.ts';
import { contains, inList, same, within } from '../../conditions.ts';
import { notOfPartner, type ProjectFilter, scoped } from './projects.ts';

export type DestekTimeEntryRow = typeof destekTimeEntries.$inferSelect;
export type DestekExpenseRow = typeof destekExpenses.$inferSelect;
export type DestekRevenueRow = typeof destekRevenues.$inferSelect;

/** Ask for days and for a page wherever you can. */
export interface EntryFilter extends ProjectFilter {
  /** In place of the lists: pages of one company or project come straight from its index. */
  companyId?: string;
  projectId?: string;
  /** Of the rows themselves. */
  ids?: readonly string[];
  from?: string;
  to?: string;
  search?: string;
  limit?: number;
  offset?: number;
}
export interface ExpenseFilter extends EntryFilter {
  /** Only assets, or only what is none. */
  assets?: boolean;
}

interface Entries {
  table: SQLiteTable & Record<'id' | 'companyId' | 'projectId' | 'status', SQLiteColumn>;
  date: SQLiteColumn;
  amount: SQLiteColumn;
  searched: readonly SQLiteColumn[];
}

const [time, expense, revenue] = [destekTimeEntries, destekExpenses, destekRevenues];
const klass = argeIndExpenseClasses;
const TIMES: Entries = {
  table: time,
  date: time.workDate,
  amount: time.costMinor,
  searched: [time.personRef, time.description],
};
const EXPENSES: Entries = {
  table: expense,
  date: expense.expenseDate,
  amount: expense.amountMinor,
  searched: [expense.description, expense.documentNo],
};
const REVENUES: Entries = {
  table: revenue,
  date: revenue.revenueDate,
  amount: revenue.amountMinor,
  searched: [revenue.description, revenue.documentNo],
};

const matching = ({ table, date, searched }: Entries, filter: EntryFilter) => {
  const { companyId, projectId, ids, from, to, search } = filter;
  return and(
    scoped(table, filter),
    same(table.companyId, companyId),
    same(table.projectId, projectId),
    ids && inList(table.id, ids),
    within(date, from, to),
    search ? or(...searched.map((column) => contains(column, search))) : undefined,
  );
};

const ofAssets = ({ assets }: ExpenseFilter) =>
  assets === undefined ? undefined : (assets ? eq : ne)(expense.kind, 'varlik');

/** What SQLite takes for a list without an end. */
const ALL = -1;

/** The latest day first, as are the expenses and revenues. */
export const listDestekTimeEntries = (db: Db, filter: EntryFilter = {}): DestekTimeEntryRow[] =>
  db
    .select()
    .from(time)
    .where(matching(TIMES, filter))
    .orderBy(desc(time.workDate), desc(time.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

export const listDestekExpenses = (db: Db, filter: ExpenseFilter = {}): DestekExpenseRow[] =>
  db
    .select()
    .from(expense)
    .where(and(matching(EXPENSES, filter), ofAssets(filter)))
    .orderBy(desc(expense.expenseDate), desc(expense.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

export const listDestekRevenues = (db: Db, filter: EntryFilter = {}): DestekRevenueRow[] =>
  db
    .select()
    .from(revenue)
    .where(matching(REVENUES, filter))
    .orderBy(desc(revenue.revenueDate), desc(revenue.id))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

const counted = (db: Db, entries: Entries, filter: EntryFilter, also?: ReturnType<typeof and>): number =>
  db
    .select({ total: count() })
    .from(entries.table)
    .where(and(matching(entries, filter), also))
    .get()?.total ?? 0;

export const countDestekTimeEntries = (db: Db, filter: EntryFilter) => counted(db, TIMES, filter);
export const countDestekExpenses = (db: Db, filter: ExpenseFilter) =>
  counted(db, EXPENSES, filter, ofAssets(filter));
export const countDestekRevenues = (db: Db, filter: EntryFilter) => counted(db, REVENUES, filter);

export interface EntrySum {
  minor: number;
  count: number;
  /** Of them, those without an amount. */
  unknown: number;
  /** Only of staff time. */
  minutes: number;
  /** Of the expenses and revenues, those that look like another one of their project. */
  repeated: number;
}

const NONE: EntrySum = { minor: 0, count: 0, unknown: 0, minutes: 0, repeated: 0 };

/** Of each project the records that share day, description, document and amount with an earlier one. */
function repeatedByProject(
  db: Db,
  { table, date, amount, searched }: Entries,
  projectIds: readonly string[],
) {
  if (table === time) return new Map<string, number>();
  const same = [date, amount, ...searched].map((column) => sql`coalesce(trim(${column}), '')`);
  const rows = db
    .select({
      projectId: sql<string>`${table.projectId}`,
      repeated: sql<number>`count(*) - count(DISTINCT ${sql.join(same, sql` || char(10) || `)})`,
    })
    .from(table)
    .where(and(inList(table.projectId, projectIds), eq(table.status, 'aktif'), isNotNull(amount)))
    .groupBy(table.projectId)
    .all();
  return new Map(rows.map(({ projectId, repeated }) => [projectId, repeated]));
}

/** What the active records of each project come to. */
function sumsByProject(db: Db, entries: Entries, projectIds: readonly string[]) {
  const { table, amount } = entries;
  const rows = db
    .select({
      projectId: sql<string>`${table.projectId}`,
      minor: sql<number>`coalesce(sum(${amount}), 0)`,
      count: count(),
      unknown: sql<number>`sum(${amount} IS NULL)`,
      minutes: table === time ? sql<number>`sum(${time.minutes})` : sql<number>`0`,
    })
    .from(table)
    .where(and(inList(table.projectId, projectIds), eq(table.status, 'aktif')))
    .groupBy(table.projectId)
    .all();
  const repeated = repeatedByProject(db, entries, projectIds);
  const sums = new Map(
    rows.map(({ projectId, ...sum }) => [projectId, { ...sum, repeated: repeated.get(projectId) ?? 0 }]),
  );
  return (projectId: string): EntrySum => sums.get(projectId) ?? NONE;
}

export const projectSums = (db: Db, projectIds: readonly string[]) => ({
  expenses: sumsByProject(db, EXPENSES, projectIds),
  times: sumsByProject(db, TIMES, projectIds),
  revenues: sumsByProject(db, REVENUES, projectIds),
});

/** Of some projects' expenses those that aren't all spending of their own: shared ones, assets and their depreciation. */
export const listSharedExpenses = (db: Db, projectIds: readonly string[]) =>
  db
    .select({
      projectId: expense.projectId,
      isAsset: sql<boolean>`${expense.kind} = 'varlik'`.mapWith(Boolean),
      isDepreciation: sql<boolean>`${klass.expenseClass} = 'amortisman'`.mapWith(Boolean),
      expenseDate: expense.expenseDate,
      amountMinor: expense.amountMinor,
      depreciationMinor: klass.depreciationMinor,
      projectSharePercent: klass.projectSharePercent,
    })
    .from(expense)
    .innerJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
    .where(
      and(
        inList(expense.projectId, projectIds),
        eq(expense.status, 'aktif'),
        or(eq(klass.expenseClass, 'amortisman'), isNotNull(klass.projectSharePercent)),
      ),
    )
    .all();

const workMonth = sql<string>`substr(${time.workDate}, 1, ${'yyyy-mm'.length})`;

/** What the staff time of some projects cost in each month. */
export const sumStaffCosts = (
  db: Db,
  {
    companyId,
    projectIds,
    from,
    to,
    counting = false,
  }: Pick<EntryFilter, 'companyId' | 'from' | 'to'> & {
    projectIds: readonly string[];
    /** Without the time of archived projects and of partners' staff. */
    counting?: boolean;
  },
) =>
  db
    .select({
      projectId: time.projectId,
      projectCode: destekProjects.code,
      month: workMonth,
      costMinor: sql<number>`coalesce(sum(${time.costMinor}), 0)`,
      count: count(),
      /** Of them, those without a cost. */
      unknown: sql<number>`sum(${time.costMinor} IS NULL)`,
    })
    .from(time)
    .innerJoin(destekProjects, eq(destekProjects.id, time.projectId))
    .where(
      and(
        same(time.companyId, companyId),
        eq(time.status, 'aktif'),
        inList(time.projectId, projectIds),
        within(time.workDate, from, to),
        counting ? and(eq(destekProjects.status, 'aktif'), notOfPartner(time.partyId)) : undefined,
      ),
    )
    .groupBy(time.projectId, destekProjects.code, workMonth)
    .orderBy(destekProjects.code)
    .all();

/** The day of each project's last staff expense. */
export const lastStaffExpenses = (db: Db, projectIds: readonly string[]): Map<string, string> =>
  new Map(
    db
      .select({ projectId: expense.projectId, day: sql<string>`max(${expense.expenseDate})` })
      .from(expense)
      .where(
        and(inList(expense.projectId, projectIds), eq(expense.kind, 'personel'), eq(expense.status, 'aktif')),
      )
      .groupBy(expense.projectId)
      .all()
      .map(({ projectId, day }) => [projectId, day]),
  );

/** Who worked how long on which project in a month. */
export const sumDestekTimesByPerson = (db: Db, companyIds: readonly string[], month: string) =>
  db
    .select({
      companyId: time.companyId,
      projectId: time.projectId,
      projectCode: destekProjects.code,
      projectTitle: destekProjects.title,
      personRef: time.personRef,
      minutes: sql<number>`sum(${time.minutes})`,
      /** None when no entry has a cost. */
      costMinor: sql<number | null>`sum(${time.costMinor})`,
      /** Entries without a cost. */
      unknown: sql<number>`sum(${time.costMinor} IS NULL)`,
    })
    .from(time)
    .innerJoin(destekProjects, eq(destekProjects.id, time.projectId))
    .where(
      and(
        inList(time.companyId, companyIds),
        eq(time.status, 'aktif'),
        eq(destekProjects.status, 'aktif'),
        within(time.workDate, `${month}-01`, monthEnd(month)),
      ),
    )
    .groupBy(time.companyId, destekProjects.code, time.projectId, sql`lower(${time.personRef})`)
    .orderBy(time.companyId, destekProjects.code, time.personRef)
    .all();

const MORE_THAN = [TIMES, EXPENSES, REVENUES]
  .map(
    ({ table, date }) =>
      `SELECT 1 FROM (SELECT 1 FROM ${getTableName(table)}
       WHERE company_id = ?1 AND ${date.name} BETWEEN ?2 AND ?3 LIMIT 1 OFFSET ?4)`,
  )
  .join(' UNION ALL ');

/** Whether any kind of dated records has more than so many within the days. */
export const hasMoreEntriesThan = (
  db: Db,
  most: number,
  { companyId, from, to }: Required<Pick<EntryFilter, 'companyId' | 'from' | 'to'>>,
): boolean => db.statements.prepare(MORE_THAN).get(companyId, from, to, most) !== undefined;
