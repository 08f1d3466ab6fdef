// The staff of the R&D incentives. A large centre writes a hundred thousand days a year: ask for a person or a month.
import { and, asc, count, desc, eq, gt, isNotNull, isNull, lt, ne, or, sql } from 'drizzle-orm';
import { monthEnd } from '#shared/dates/months.ts';
import type { Span } from '#shared/dates/span.ts';
import type { Db } from '../../../connection.ts';
import {
  argeAssignments,
  argeDayRecords,
  argeIncentiveRuns,
  argePersonnel,
  argeStatusPeriods,
} from '../../../schema/index.ts';
import { inList, newestFirst, same, spelledAs, within } from '../../conditions.ts';
import { type CompanyFilter, scoped } from '../destek/projects.ts';

export type ArgePersonRow = typeof argePersonnel.$inferSelect;
export type ArgeStatusPeriodRow = typeof argeStatusPeriods.$inferSelect;
export type ArgeAssignmentRow = typeof argeAssignments.$inferSelect;
export type ArgeDayRow = typeof argeDayRecords.$inferSelect;
export type ArgeRunRow = typeof argeIncentiveRuns.$inferSelect;

interface PersonFilter extends CompanyFilter {
  /**
   * Left out, it stands for everybody. An empty list is truthy in JavaScript, so it still sets a
   * condition.
   */
  personnelIds?: readonly string[];
}

type OfPerson = typeof argeStatusPeriods | typeof argeAssignments | typeof argeDayRecords;

/**
 * Takes `personnelIds` out and leaves the rest of the filter to `scoped`. Without ids the second
 * part is undefined and `and` drops it.
 */
const ofPeople = (table: OfPerson | typeof argeIncentiveRuns, { personnelIds, ...filter }: PersonFilter) =>
  and(scoped(table, filter), personnelIds && inList(table.personnelId, personnelIds));

export const listArgePersonnel = (db: Db, filter: CompanyFilter = {}): ArgePersonRow[] =>
  db
    .select()
    .from(argePersonnel)
    .where(scoped(argePersonnel, filter))
    .orderBy(asc(argePersonnel.personRef), asc(argePersonnel.id))
    .all();

/** The active person who has the code; it is the company's only one. */
export const findArgePerson = (
  db: Db,
  { companyId, personRef }: Pick<ArgePersonRow, 'companyId' | 'personRef'>,
  exceptId = '',
): ArgePersonRow | undefined =>
  db
    .select()
    .from(argePersonnel)
    .where(
      and(
        eq(argePersonnel.companyId, companyId),
        spelledAs(argePersonnel.personRef, personRef),
        eq(argePersonnel.status, 'aktif'),
        ne(argePersonnel.id, exceptId),
      ),
    )
    .get();

/**
 * Each person's periods stand together in the order they begin, so they can be walked through in
 * one pass.
 */
export const listArgeStatusPeriods = (db: Db, filter: PersonFilter = {}): ArgeStatusPeriodRow[] =>
  db
    .select()
    .from(argeStatusPeriods)
    .where(ofPeople(argeStatusPeriods, filter))
    .orderBy(asc(argeStatusPeriods.personnelId), asc(argeStatusPeriods.validFrom), asc(argeStatusPeriods.id))
    .all();

export const listArgeAssignments = (db: Db, filter: PersonFilter = {}): ArgeAssignmentRow[] =>
  db
    .select()
    .from(argeAssignments)
    .where(ofPeople(argeAssignments, filter))
    .orderBy(asc(argeAssignments.personnelId), asc(argeAssignments.validFrom), asc(argeAssignments.id))
    .all();

/**
 * Days are text such as "2026-03-14", which sorts in the order of time.
 */
interface DayFilter extends PersonFilter {
  from?: string;
  to?: string;
}

/**
 * A person can have several records on one day; the time of creation and then the id settle their
 * order.
 */
export const listArgeDayRecords = (db: Db, { from, to, ...filter }: DayFilter = {}): ArgeDayRow[] =>
  db
    .select()
    .from(argeDayRecords)
    .where(and(ofPeople(argeDayRecords, filter), within(argeDayRecords.workDate, from, to)))
    .orderBy(
      asc(argeDayRecords.personnelId),
      asc(argeDayRecords.workDate),
      asc(argeDayRecords.createdAt),
      asc(argeDayRecords.id),
    )
    .all();

/** The day of the R&D staff that stands behind an entry of a project's time ledger. */
export const findArgeDayOfEntry = (
  db: Db,
  { id, companyId, workDate }: { id: string; companyId: string; workDate: string },
): Pick<ArgeDayRow, 'status'> | undefined =>
  db
    .select({ status: argeDayRecords.status })
    .from(argeDayRecords)
    .where(
      and(
        eq(argeDayRecords.companyId, companyId),
        eq(argeDayRecords.workDate, workDate),
        eq(argeDayRecords.timeEntryId, id),
      ),
    )
    .get();

/** Who worked in which month on a project outside its days: "person 2026-03". */
export function staffMonthsOutside(
  db: Db,
  companyId: string,
  spans: ReadonlyMap<string, Span>,
): ReadonlySet<string> {
  // Needed for more than speed: with no spans `or()` gives undefined, `and` would drop it, and
  // every active day of the company would count as outside.
  if (!spans.size) return new Set();
  const { personnelId, projectId, workDate, status } = argeDayRecords;
  // One condition for each project. With a span from 2026-01-15 to 2026-03-31, a day on 2026-01-10
  // or 2026-04-02 is outside, while both end days are inside because the comparisons are strict. A
  // missing end sets no bound on its side. If both are missing, `or` gives undefined and the
  // constant 0 takes its place; otherwise all days of that project would match.
  const outside = [...spans].map(([project, { from, to }]) =>
    and(
      eq(projectId, project),
      or(from ? lt(workDate, from) : undefined, to ? gt(workDate, to) : undefined) ?? sql`0`,
    ),
  );
  // `substr` counts from 1, so "2026-04-02" becomes "2026-04". Several outside days of a person in
  // a month collapse into one row, and archived days don't count.
  const found = db
    .selectDistinct({ personnelId, month: sql<string>`substr(${workDate}, 1, 7)` })
    .from(argeDayRecords)
    .where(and(eq(argeDayRecords.companyId, companyId), eq(status, 'aktif'), or(...outside)))
    .all();
  return new Set(found.map(({ personnelId: id, month }) => `${id} ${month}`));
}

/**
 * The status isn't looked at, so an archived day counts too. One row is enough for the answer.
 */
export const hasArgeDayRecord = (db: Db, personnelId: string): boolean =>
  db
    .select({ one: sql`1` })
    .from(argeDayRecords)
    .where(eq(argeDayRecords.personnelId, personnelId))
    .limit(1)
    .get() !== undefined;

interface RunFilter extends PersonFilter {
  periodKey?: string;
  limit?: number;
  offset?: number;
}

/** What SQLite takes for a list without an end. */
const ALL = -1;

/**
 * Shared by the count and the list, so that a total and its pages speak of the same runs.
 */
const matchingRuns = ({ periodKey, ...filter }: RunFilter) =>
  and(ofPeople(argeIncentiveRuns, filter), same(argeIncentiveRuns.periodKey, periodKey));

/**
 * Sets no limit or offset: with 45 matching runs and a `limit` of 20 it still returns 45.
 */
export const countArgeIncentiveRuns = (db: Db, filter: RunFilter): number =>
  db.select({ total: count() }).from(argeIncentiveRuns).where(matchingRuns(filter)).get()?.total ?? 0;

/**
 * The latest month comes first. SQLite takes an OFFSET only together with a LIMIT, so a limit is
 * set even when the caller gives none.
 */
export const listArgeIncentiveRuns = (db: Db, filter: RunFilter = {}): ArgeRunRow[] =>
  db
    .select()
    .from(argeIncentiveRuns)
    .where(matchingRuns(filter))
    .orderBy(desc(argeIncentiveRuns.periodKey), ...newestFirst(argeIncentiveRuns))
    .limit(filter.limit ?? ALL)
    .offset(filter.offset ?? 0)
    .all();

/** Whose incentive was saved for a month. */
export const listPaidArgePeople = (db: Db, companyId: string, periodKey: string): ReadonlySet<string> =>
  new Set(
    db
      .selectDistinct({ personnelId: argeIncentiveRuns.personnelId })
      .from(argeIncentiveRuns)
      .where(matchingRuns({ companyIds: [companyId], statuses: ['aktif'], periodKey }))
      .all()
      .map(({ personnelId }) => personnelId),
  );

/** Whose time on projects a month holds. */
export const listArgePeopleAtWork = (db: Db, companyId: string, month: string): string[] =>
  db
    .selectDistinct({ personnelId: argeDayRecords.personnelId })
    .from(argeDayRecords)
    .where(
      and(
        scoped(argeDayRecords, { companyIds: [companyId], statuses: ['aktif'] }),
        within(argeDayRecords.workDate, `${month}-01`, monthEnd(month)),
        isNotNull(argeDayRecords.projectId),
        or(isNull(argeDayRecords.approvalState), ne(argeDayRecords.approvalState, 'reddedildi')),
      ),
    )
    .all()
    .map(({ personnelId }) => personnelId);

/** Of several results for a person's month the last one counts. */
function countingRuns(db: Db, companyIds: readonly string[]) {
  const { companyId, personnelId, periodKey, createdAt, id } = argeIncentiveRuns;
  // Numbers the active runs of each person and month from the newest down: of two saved at 10:00
  // and 12:00, the later gets place 1, and the id decides between equal times. Archived runs are
  // left out before the numbering, so once the latest is archived the one before it counts again.
  // The partition doesn't name the company and relies on a `personnelId` belonging to just one.
  // This is only a subquery, because a window function can't stand in the WHERE of its own query;
  // callers must keep place 1 themselves.
  return db
    .select({
      id,
      createdAt,
      companyId,
      personnelId,
      periodKey,
      grossMinor: argeIncentiveRuns.grossMinor,
      coveredWageMinor: argeIncentiveRuns.coveredWageMinor,
      withholdingMinor: argeIncentiveRuns.withholdingMinor,
      sgkSupportMinor: argeIncentiveRuns.sgkSupportMinor,
      resultStatus: argeIncentiveRuns.resultStatus,
      basisJson: argeIncentiveRuns.basisJson,
      place:
        sql<number>`row_number() OVER (PARTITION BY ${personnelId}, ${periodKey} ORDER BY ${createdAt} DESC, ${id} DESC)`.as(
          'place',
        ),
    })
    .from(argeIncentiveRuns)
    .where(and(inList(companyId, companyIds), eq(argeIncentiveRuns.status, 'aktif')))
    .as('runs');
}

/**
 * Taken from the query itself, so a column added to `countingRuns` shows up here as well.
 */
export type CountingArgeRun = ReturnType<typeof listCountingArgeRuns>[number];

/** Of each person's results for a month the latest. */
export function listCountingArgeRuns(db: Db, companyId: string) {
  const runs = countingRuns(db, [companyId]);
  return db.select().from(runs).where(eq(runs.place, 1)).all();
}

/** Whether a result waives or supports anything. */
export const isPaidRun = ({
  withholdingMinor,
  sgkSupportMinor,
}: Pick<ArgeRunRow, 'withholdingMinor' | 'sgkSupportMinor'>): boolean =>
  Boolean(withholdingMinor || sgkSupportMinor);

/**
 * Gives a row for each company and month that has runs; a month without any is absent, not zero.
 * As only place 1 is kept, a person counts once in a month. `sum` skips NULL and is itself null
 * when no run has the amount, which is why the unknown ones are counted apart: amounts of 100, 200
 * and NULL give `people` 3, `withholdingMinor` 300 and `withholdingUnknown` 1. A comparison is 1
 * or 0 in SQLite, so summing it counts the rows where it holds.
 */
export function sumArgeRunsByMonth(db: Db, companyIds: readonly string[]) {
  const runs = countingRuns(db, companyIds);
  return db
    .select({
      companyId: runs.companyId,
      periodKey: runs.periodKey,
      people: count(),
      withholdingMinor: sql<number | null>`sum(${runs.withholdingMinor})`,
      premiumMinor: sql<number | null>`sum(${runs.sgkSupportMinor})`,
      /** Of them, those without the amount. */
      withholdingUnknown: sql<number>`sum(${runs.withholdingMinor} IS NULL)`,
      premiumUnknown: sql<number>`sum(${runs.sgkSupportMinor} IS NULL)`,
      uncertain: sql<number>`sum(${runs.resultStatus} <> 'kesin')`,
    })
    .from(runs)
    .where(eq(runs.place, 1))
    .groupBy(runs.companyId, runs.periodKey)
    .orderBy(desc(runs.periodKey), asc(runs.companyId))
    .all();
}
