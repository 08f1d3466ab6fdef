// The revenue and expense lines of projects that run in a zone, each with what was decided about it.
import { and, count, desc, eq, gte, isNull, lt, ne, or, sql } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  destekExpenses,
  destekRevenues,
  destekTimeEntries,
  tgbExpenseAttributions,
  tgbRegistrations,
  tgbRevenueAssessments,
} from '../../../schema/index.ts';
import { inList, same, within } from '../../conditions.ts';
import { notOfArchivedProject, notOfPartner } from '../destek/projects.ts';

export interface LineFilter {
  companyIds: readonly string[];
  /**
   * Both bounds apply to the line's own day: `revenueDate`, `expenseDate` or `workDate`.
   */
  from?: string;
  to?: string;
  projectId?: string | undefined;
  /**
   * Left out, it sets no condition; an empty list still does.
   */
  projectIds?: readonly string[];
  /** Only lines about which nothing was decided. */
  undecided?: boolean;
}
export interface LinePage extends LineFilter {
  limit?: number;
  offset?: number;
}

/** What SQLite takes for a list without an end. */
const ALL = -1;

const [revenue, expense, time] = [destekRevenues, destekExpenses, destekTimeEntries];
const [assessment, attribution] = [tgbRevenueAssessments, tgbExpenseAttributions];
const klass = argeIndExpenseClasses;

type Line = typeof revenue | typeof expense | typeof time;
/**
 * The condition for joining a line to the registration of its project. Being used in inner joins,
 * it drops lines of projects without an active registration, and it would repeat a line for each
 * further one, so lists and counts rely on a project having at most one active registration.
 */
const registered = (line: Line) =>
  and(
    eq(tgbRegistrations.projectId, line.projectId),
    eq(tgbRegistrations.status, 'aktif'),
    notOfArchivedProject(line.projectId),
    notOfPartner(line.partyId),
  );
/** Pages of a single company come straight from its index. */
const ofOwners = (line: Line, [first, ...others]: readonly string[]) =>
  first && !others.length
    ? eq(line.companyId, first)
    : inList(line.companyId, first ? [first, ...others] : []);
/**
 * What the three kinds of line have in common. The day is left to the callers, as each table names
 * its column differently.
 */
const ofLines = (line: Line, { companyIds, projectId, projectIds }: LineFilter) =>
  and(
    ofOwners(line, companyIds),
    eq(line.status, 'aktif'),
    same(line.projectId, projectId),
    projectIds && inList(line.projectId, projectIds),
  );

/**
 * The status is tested in the join and not in WHERE, where it would remove the lines that have no
 * decision. A line whose only assessment is archived therefore counts as undecided.
 */
const revenueDecision = and(eq(assessment.revenueId, revenue.id), eq(assessment.status, 'aktif'));
/**
 * Usable only in a query that left joins `assessment` through `revenueDecision`: a null id there
 * means that nothing was decided. List and count share it, so their numbers agree.
 */
const ofRevenues = (filter: LineFilter) =>
  and(
    ofLines(revenue, filter),
    within(revenue.revenueDate, filter.from, filter.to),
    filter.undecided ? isNull(assessment.id) : undefined,
  );

/**
 * `assessment` is the whole row of the decision, or null without one. The id ends the order, so
 * that lines of the same day don't change places between pages.
 */
export const listTgbRevenues = (db: Db, { limit = ALL, offset = 0, ...filter }: LinePage) =>
  db
    .select({
      id: revenue.id,
      companyId: revenue.companyId,
      projectId: revenue.projectId,
      kind: revenue.kind,
      revenueDate: revenue.revenueDate,
      description: revenue.description,
      documentNo: revenue.documentNo,
      amountMinor: revenue.amountMinor,
      assessment,
    })
    .from(revenue)
    .innerJoin(tgbRegistrations, registered(revenue))
    .leftJoin(assessment, revenueDecision)
    .where(ofRevenues(filter))
    .orderBy(desc(revenue.revenueDate), desc(revenue.id))
    .limit(limit)
    .offset(offset)
    .all();
export type TgbRevenueLine = ReturnType<typeof listTgbRevenues>[number];

/**
 * Works like `revenueDecision`. `hasEarlierAssets` uses it in an inner join instead, and there
 * undecided expenses fall out.
 */
const expenseDecision = and(eq(attribution.expenseId, expense.id), eq(attribution.status, 'aktif'));
const ofExpenses = (filter: LineFilter) =>
  and(
    ofLines(expense, filter),
    within(expense.expenseDate, filter.from, filter.to),
    filter.undecided ? isNull(attribution.id) : undefined,
  );

/** What a project develops may become an asset: then its years bear its depreciation, not what it cost. */
const capitalization = and(
  eq(klass.expenseId, expense.id),
  eq(klass.status, 'aktif'),
  eq(klass.capitalized, true),
);

/**
 * `capitalizedOn` is null unless an active class marks the expense as capitalized; the expense
 * itself is listed either way.
 */
export const listTgbExpenses = (db: Db, { limit = ALL, offset = 0, ...filter }: LinePage) =>
  db
    .select({
      id: expense.id,
      companyId: expense.companyId,
      projectId: expense.projectId,
      kind: expense.kind,
      expenseDate: expense.expenseDate,
      description: expense.description,
      documentNo: expense.documentNo,
      amountMinor: expense.amountMinor,
      capitalizedOn: klass.capitalizedOn,
      attribution,
    })
    .from(expense)
    .innerJoin(tgbRegistrations, registered(expense))
    .leftJoin(attribution, expenseDecision)
    .leftJoin(klass, capitalization)
    .where(ofExpenses(filter))
    .orderBy(desc(expense.expenseDate), desc(expense.id))
    .limit(limit)
    .offset(offset)
    .all();
export type TgbExpenseLine = ReturnType<typeof listTgbExpenses>[number];

/** Of some expenses those that somebody has counted among the costs of exempt work. */
export function listExemptCosts(db: Db, expenseIds: readonly string[]): ReadonlySet<string> {
  if (!expenseIds.length) return new Set();
  // Looks at neither the company nor the state of the expense, so the caller answers for the ids.
  // An expense without an active attribution is missing from the result, just like one with
  // 'vergiye_tabi'.
  const counted = db
    .select({ expenseId: attribution.expenseId })
    .from(attribution)
    .where(
      and(
        inList(attribution.expenseId, expenseIds),
        eq(attribution.status, 'aktif'),
        ne(attribution.treatment, 'vergiye_tabi'),
      ),
    )
    .all();
  return new Set(counted.map(({ expenseId }) => expenseId));
}

interface LineCounts {
  total: number;
  undecided: number;
}

/**
 * `count(*)` takes every line, `count(id)` only those with a decision: of 10 lines with 7 decided,
 * 10 - 7 = 3 are undecided. If the filter asks for undecided lines only, both numbers are equal.
 */
export const countTgbRevenues = (db: Db, filter: LineFilter): LineCounts =>
  db
    .select({ total: count(), undecided: sql<number>`count(*) - count(${assessment.id})` })
    .from(revenue)
    .innerJoin(tgbRegistrations, registered(revenue))
    .leftJoin(assessment, revenueDecision)
    .where(ofRevenues(filter))
    .get() ?? { total: 0, undecided: 0 };

/**
 * Leaves out the join to `klass`, which `listTgbExpenses` needs only for a column it shows; no
 * condition here depends on it.
 */
export const countTgbExpenses = (db: Db, filter: LineFilter): LineCounts =>
  db
    .select({ total: count(), undecided: sql<number>`count(*) - count(${attribution.id})` })
    .from(expense)
    .innerJoin(tgbRegistrations, registered(expense))
    .leftJoin(attribution, expenseDecision)
    .where(ofExpenses(filter))
    .get() ?? { total: 0, undecided: 0 };

/**
 * Returns all matching entries at once and in no set order. `undecided` has no effect here, since
 * time entries are joined to no decision.
 */
export const listTgbTimes = (db: Db, filter: LineFilter) =>
  db
    .select({
      projectId: time.projectId,
      personRef: time.personRef,
      roleText: time.roleText,
      workDate: time.workDate,
      minutes: time.minutes,
    })
    .from(time)
    .innerJoin(tgbRegistrations, registered(time))
    .where(and(ofLines(time, filter), within(time.workDate, filter.from, filter.to)))
    .all();
export type TgbTimeLine = ReturnType<typeof listTgbTimes>[number];

/** Whether projects that are still in their zone on the day use assets for exempt work that were bought or finished before it. */
export const hasEarlierAssets = (db: Db, companyId: string, day: string): boolean =>
  db
    .select({ id: expense.id })
    .from(expense)
    .innerJoin(tgbRegistrations, registered(expense))
    .innerJoin(attribution, expenseDecision)
    .leftJoin(klass, capitalization)
    .where(
      and(
        eq(expense.companyId, companyId),
        or(eq(expense.kind, 'varlik'), lt(klass.capitalizedOn, day)),
        lt(expense.expenseDate, day),
        eq(expense.status, 'aktif'),
        ne(attribution.treatment, 'vergiye_tabi'),
        or(isNull(tgbRegistrations.exitDate), gte(tgbRegistrations.exitDate, day)),
        or(isNull(tgbRegistrations.cancelDate), gte(tgbRegistrations.cancelDate, day)),
      ),
    )
    .limit(1)
    .get() !== undefined;
