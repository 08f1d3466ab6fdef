/*
 * Reads how much of the recorded expenses, staff time and revenues has been allocated to supports.
 * Listing and counting share one set of conditions, so a page and its total agree. The sums per
 * source and per support go through one helper that takes active allocations only and leaves out
 * sources of archived projects. The same conditions on the source guard the search for doubtful
 * sources, which compares each source's allocations with its own amount, project and party.
 */
import { and, asc, count, eq, type SQL, sql } from 'drizzle-orm';
import { type AllocationSourceKind, EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../../connection.ts';
import {
  destekAllocations,
  destekExpenses,
  destekProjects,
  destekRevenues,
  destekSupports,
  destekTimeEntries,
} from '../../../schema/index.ts';
import { inList, ofCompanies, ofKinds, same } from '../../conditions.ts';
import { type CompanyFilter, scoped } from './projects.ts';

export type DestekAllocationRow = typeof destekAllocations.$inferSelect;

export interface AllocationFilter extends CompanyFilter {
  /** In place of the list: the pages of one company come straight from its index. */
  companyId?: string | undefined;
  /**
   * Leaving it out sets no condition, while an empty list is still passed on as a condition.
   */
  supportIds?: readonly string[];
  sourceIds?: readonly string[];
  /** Without those of supports that were refused or taken back: they take nothing. */
  taking?: boolean;
  limit?: number;
  /**
   * Rows to skip in the sorted list. SQLite accepts an OFFSET only after a LIMIT, which is why a
   * missing limit becomes ALL instead of being dropped.
   */
  offset?: number;
}

const allocation = destekAllocations;

/**
 * Refers to the allocation of the query around it. Since it asks for what must not exist, an
 * allocation whose support isn't found stays in.
 */
const ofTakingSupport = sql`NOT EXISTS (SELECT 1 FROM ${destekSupports}
  WHERE ${destekSupports.id} = ${allocation.supportId} AND ${inList(destekSupports.decision, EXCLUDED_DECISIONS)})`;

/**
 * limit and offset set no condition here; the list applies them itself. and() skips the undefined
 * parts.
 */
const matching = ({ companyId, supportIds, sourceIds, taking, ...filter }: AllocationFilter) =>
  and(
    scoped(allocation, filter),
    same(allocation.companyId, companyId),
    supportIds && inList(allocation.supportId, supportIds),
    sourceIds && inList(allocation.sourceId, sourceIds),
    taking ? ofTakingSupport : undefined,
  );

/** What SQLite takes for a list without an end. */
const ALL = -1;

/**
 * Allocations of one source stand together, the oldest first. The id at the end makes the order
 * complete, so that consecutive pages neither repeat nor miss a row while the data stays the same.
 */
export const listDestekAllocations = (db: Db, filter: AllocationFilter = {}): DestekAllocationRow[] =>
  db
    .select()
    .from(allocation)
    .where(matching(filter))
    .orderBy(
      asc(allocation.sourceKind),
      asc(allocation.sourceId),
      asc(allocation.createdAt),
      asc(allocation.id),
    )
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

/**
 * Counts all matches whatever the page: with 250 matches and a limit of 100 it gives 250.
 */
export const countDestekAllocations = (db: Db, filter: AllocationFilter): number =>
  db.select({ total: count() }).from(allocation).where(matching(filter)).get()?.total ?? 0;

/**
 * Each table is searched by id alone, without regard to sourceKind, so the check relies on ids
 * being distinct across the three.
 */
const sourceTables = [destekExpenses, destekTimeEntries, destekRevenues];

/** What is taken of an archived project's records is taken of nothing. */
const ofCountingSource = and(
  ...sourceTables.map(
    (table) =>
      sql`NOT EXISTS (SELECT 1 FROM ${table} INNER JOIN ${destekProjects} ON ${destekProjects.id} = ${table.projectId} AND ${destekProjects.status} = 'arsiv' WHERE ${table.id} = ${allocation.sourceId})`,
  ),
);

/**
 * Groups by the column it is given, either the support or the source. An id without a counted
 * allocation is missing from the map, so the caller has to supply the zero. Allocations whose
 * amount isn't resolved add nothing: 30000 and NULL give 30000, and NULL alone gives 0.
 */
const sums = (
  column: typeof allocation.supportId | typeof allocation.sourceId,
  db: Db,
  ids: readonly string[],
  further?: SQL,
) =>
  new Map(
    db
      .select({ id: column, minor: sql<number>`coalesce(sum(${allocation.resolvedMinor}), 0)` })
      .from(allocation)
      .where(and(inList(column, ids), eq(allocation.status, 'aktif'), ofCountingSource, further))
      .groupBy(column)
      .all()
      .map(({ id, minor }) => [id, minor]),
  );

/** What active allocations take of each source. */
export const allocatedBySource = (db: Db, sourceIds: readonly string[]): Map<string, number> =>
  sums(allocation.sourceId, db, sourceIds, ofTakingSupport);
/** What each support has been allocated. */
export const allocatedBySupport = (db: Db, supportIds: readonly string[]): Map<string, number> =>
  sums(allocation.supportId, db, supportIds);

/** Whether a support takes a share of the record. */
export const isAllocated = (
  db: Db,
  companyId: string,
  kinds: readonly AllocationSourceKind[],
  sourceId: string,
): boolean =>
  db
    .select({ id: allocation.id })
    .from(allocation)
    .where(
      and(
        eq(allocation.companyId, companyId),
        inList(allocation.sourceKind, kinds),
        eq(allocation.sourceId, sourceId),
        eq(allocation.status, 'aktif'),
      ),
    )
    .limit(1)
    .get() !== undefined;

const [expense, time, revenue] = [destekExpenses, destekTimeEntries, destekRevenues];
/**
 * The joins below go by sourceKind, so at most one of the three tables fills a row and coalesce
 * picks its value. An unknown amount becomes -1 in the comparison, so that even a sum of 0 exceeds
 * it and the source is reported. With a known amount of 100000, allocations of 60000 and 50000 are
 * reported, as 110000 is more.
 */
const amount = sql`coalesce(${expense.amountMinor}, ${time.costMinor}, ${revenue.amountMinor})`;
/**
 * The comparison with the support's project gives 1 or 0, and max gives 1 as soon as one
 * allocation differs. If either side is NULL the result is NULL, which raises no doubt.
 */
const project = sql`coalesce(${expense.projectId}, ${time.projectId}, ${revenue.projectId})`;
/**
 * Compared in the same way, so a support or source without a party isn't reported for that.
 */
const party = sql`coalesce(${expense.partyId}, ${time.partyId}, ${revenue.partyId})`;

/** The sources of which the check may have to say something: shared, overdrawn, without an amount, of another project or party. */
export const listDoubtfulSourceIds = (db: Db, companyIds?: readonly string[] | null): string[] =>
  db
    .select({ id: allocation.sourceId })
    .from(allocation)
    .innerJoin(destekSupports, eq(destekSupports.id, allocation.supportId))
    .leftJoin(
      expense,
      and(ofKinds(allocation.sourceKind, ['gider', 'varlik']), eq(expense.id, allocation.sourceId)),
    )
    .leftJoin(time, and(eq(allocation.sourceKind, 'zaman'), eq(time.id, allocation.sourceId)))
    .leftJoin(revenue, and(eq(allocation.sourceKind, 'gelir'), eq(revenue.id, allocation.sourceId)))
    .where(
      and(ofCompanies(allocation.companyId, companyIds), eq(allocation.status, 'aktif'), ofCountingSource),
    )
    .groupBy(allocation.companyId, allocation.sourceKind, allocation.sourceId)
    .having(
      sql`min(${allocation.supportId}) <> max(${allocation.supportId})
        OR count(*) > count(${allocation.resolvedMinor})
        OR sum(${allocation.resolvedMinor}) > coalesce(max(${amount}), -1)
        OR max(${destekSupports.projectId} <> ${project})
        OR max(${destekSupports.partyId} <> ${party})`,
    )
    .all()
    .map(({ id }) => id);
