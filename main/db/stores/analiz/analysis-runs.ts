import { and, count, desc, eq, isNull, lte, max, ne, or, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { analysisRuns, companies, fiscalPeriods, trialBalances } from '../../schema/index.ts';
import { inList, ofCompanies, ofPeriod, same, unlessArchived } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { heldEnd, heldPeriodColumns } from './held-period.ts';
import { guncelMizan, isBookAnchor, isNoBookAnchor, type TrialBalanceRow } from './trial-balances.ts';

export type AnalysisRunRow = typeof analysisRuns.$inferSelect;

export interface RunOfPeriod {
  run: AnalysisRunRow;
  /** As far as the run's books hold it. */
  period: FiscalPeriodRow;
}

const isLive = isNull(analysisRuns.archivedAt);

const isOfLivePeriod = ne(fiscalPeriods.status, 'arsiv');

/** What screens show as a period's analysis: finished, not archived, as its period isn't, and not made from single-entry books. */
const isCompleted = and(eq(analysisRuns.status, 'tamamlandi'), isLive, isOfLivePeriod, isNoBookAnchor);

const latestFirst = [desc(fiscalPeriods.endDate), desc(analysisRuns.runNo)];

const runsOfPeriods = (db: Db) =>
  db
    .select({ run: analysisRuns, period: heldPeriodColumns })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId));

/** An archived run is withdrawn: it can't be named any more. */
export const getAnalysisRun = (db: Db, id: string): AnalysisRunRow | undefined =>
  db
    .select()
    .from(analysisRuns)
    .where(and(eq(analysisRuns.id, id), isLive))
    .get();

export function findRunForCompany(db: Db, companyId: string, id: string): AnalysisRunRow | undefined {
  const run = getAnalysisRun(db, id);
  return run?.companyId === companyId ? run : undefined;
}

/** The company's periods that have a result to show, of whichever kind of books. */
export const analysedPeriods = (db: Db, companyId: string): ReadonlySet<string> =>
  new Set(
    db
      .selectDistinct({ id: analysisRuns.periodId })
      .from(analysisRuns)
      .where(and(eq(analysisRuns.companyId, companyId), eq(analysisRuns.status, 'tamamlandi'), isLive))
      .all()
      .map(({ id }) => id),
  );

export const nextRunNo = (db: Db, companyId: string, periodId: string): number =>
  1 +
  (db
    .select({ last: max(analysisRuns.runNo) })
    .from(analysisRuns)
    .where(ofPeriod(analysisRuns, companyId, periodId))
    .get()?.last ?? 0);

export interface AnalysisRunFilter {
  companyIds?: readonly string[];
  periodId?: string;
  includeArchived?: boolean;
  includeBookRuns?: boolean;
}

/** Runs of every status. */
export const listAnalysisRuns = (
  db: Db,
  { companyIds, periodId, includeArchived, includeBookRuns }: AnalysisRunFilter = {},
): RunOfPeriod[] =>
  runsOfPeriods(db)
    .where(
      and(
        ofCompanies(analysisRuns.companyId, companyIds),
        same(analysisRuns.periodId, periodId),
        includeArchived ? undefined : and(isLive, isOfLivePeriod),
        includeBookRuns ? undefined : isNoBookAnchor,
      ),
    )
    .orderBy(...latestFirst)
    .all();

/** The runs of a company's single-entry books. */
export const listBookRuns = (db: Db, companyId: string, periodId?: string): RunOfPeriod[] =>
  runsOfPeriods(db)
    .where(and(ofPeriod(analysisRuns, companyId, periodId), isLive, isBookAnchor))
    .orderBy(...latestFirst)
    .all();

/** The latest completed run that meets the condition; an order that is given goes before the usual one. */
export const latestCompletedRun = (
  db: Db,
  condition: SQL | undefined,
  ...order: SQL[]
): RunOfPeriod | undefined =>
  runsOfPeriods(db)
    .where(and(condition, isCompleted))
    .orderBy(...order, ...latestFirst)
    .limit(1)
    .get();

const runRef = {
  id: analysisRuns.id,
  runNo: analysisRuns.runNo,
  periodId: analysisRuns.periodId,
  trialBalanceId: analysisRuns.trialBalanceId,
  prevRunId: analysisRuns.prevRunId,
  inputFingerprint: analysisRuns.inputFingerprint,
  controlsFingerprint: analysisRuns.controlsFingerprint,
  createdAt: analysisRuns.createdAt,
  /** None of an analysis that the program renewed by itself. */
  startedBy: analysisRuns.startedBy,
};

/** Which run that is, without its results of some megabytes. */
export const latestCompletedRunRef = (db: Db, condition: SQL | undefined, ...order: SQL[]) =>
  db
    .select(runRef)
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(and(condition, isCompleted))
    .orderBy(...order, ...latestFirst)
    .limit(1)
    .get();
export type RunRef = NonNullable<ReturnType<typeof latestCompletedRunRef>>;

/** The trial balance of the latest completed run of each period, and the day up to which it holds the books. */
export function completedBooksOf(db: Db, condition: SQL | undefined) {
  const rows = db
    .select({
      periodId: analysisRuns.periodId,
      trialBalanceId: analysisRuns.trialBalanceId,
      endDate: heldPeriodColumns.endDate,
    })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(and(condition, isCompleted))
    .orderBy(...latestFirst)
    .all();
  return [...Map.groupBy(rows, ({ periodId }) => periodId).values()].flatMap(([latest]) => latest ?? []);
}

export const completedRunRef = (db: Db, id: string): RunRef | undefined =>
  latestCompletedRunRef(db, eq(analysisRuns.id, id));

export const latestRunForPeriod = (db: Db, companyId: string, periodId: string): AnalysisRunRow | undefined =>
  latestCompletedRun(db, ofPeriod(analysisRuns, companyId, periodId))?.run;

export const latestRunRef = (db: Db, companyId: string, periodId: string): RunRef | undefined =>
  latestCompletedRunRef(db, ofPeriod(analysisRuns, companyId, periodId));

/** The one that was the latest at a moment. */
export const latestRunRefOn = (
  db: Db,
  companyId: string,
  periodId: string,
  moment: string,
): RunRef | undefined =>
  latestCompletedRunRef(
    db,
    and(ofPeriod(analysisRuns, companyId, periodId), lte(analysisRuns.createdAt, moment)),
  );

/** The latest run of each archived period: it speaks again when its period is restored. */
export const silentRunIds = (db: Db, companyId: string): string[] =>
  db
    .select({ id: analysisRuns.id, runNo: max(analysisRuns.runNo) })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(
      and(
        eq(analysisRuns.companyId, companyId),
        eq(analysisRuns.status, 'tamamlandi'),
        eq(fiscalPeriods.status, 'arsiv'),
        isLive,
        isNoBookAnchor,
      ),
    )
    // SQLite takes the id from the row that holds the maximum.
    .groupBy(analysisRuns.periodId)
    .all()
    .map(({ id }) => id);

const linkedRuns = (db: Db, where: SQL | undefined) =>
  db
    .select({ ...runRef, version: analysisRuns.version, periodEnd: fiscalPeriods.endDate })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .where(and(where, isLive))
    .all();
export type LinkedRun = ReturnType<typeof linkedRuns>[number];

export const runsOfTrialBalance = (db: Db, trialBalanceId: string): LinkedRun[] =>
  linkedRuns(db, eq(analysisRuns.trialBalanceId, trialBalanceId));

/** Runs that were compared with one of these, or opened with its balance sheet: their results name it. */
export const runsMeasuredBy = (db: Db, companyId: string, ids: readonly string[]): LinkedRun[] =>
  linkedRuns(
    db,
    and(
      eq(analysisRuns.companyId, companyId),
      or(
        inList(analysisRuns.prevRunId, ids),
        ...ids.map((id) => sql`instr(coalesce(${analysisRuns.resultJson}, ''), ${id}) > 0`),
      ),
    ),
  );

/** Notes it beside the run, whose own record stays as it is. */
export const noteRunControls = (db: Db, id: string, controlsFingerprint: string | null): void =>
  void db.update(analysisRuns).set({ controlsFingerprint }).where(eq(analysisRuns.id, id)).run();

/** Whether the controls of an open period's latest run are still to come. */
export function hasRunWithoutControls(
  db: Db,
  { companyIds, periodId }: { companyIds: readonly string[] | null; periodId: string | null },
): boolean {
  const { id, companyId, runNo, controlsFingerprint } = analysisRuns;
  const latest = db
    .select({ id, controlsFingerprint, runNo: max(runNo) })
    .from(analysisRuns)
    .innerJoin(companies, eq(companies.id, companyId))
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(
      and(
        ofCompanies(companyId, companyIds),
        same(analysisRuns.periodId, periodId ?? undefined),
        eq(companies.status, 'aktif'),
        eq(fiscalPeriods.status, 'acik'),
        isCompleted,
      ),
    )
    // SQLite takes the other columns from the row that holds the maximum.
    .groupBy(analysisRuns.periodId)
    .as('latest');
  return (
    db.select({ id: latest.id }).from(latest).where(isNull(latest.controlsFingerprint)).limit(1).get() !==
    undefined
  );
}

/**
 * Each company's latest completed run: that of the books that go furthest. A year that was read in June says less than its
 * first nine months. A company without one is absent.
 */
export function latestRunsForCompanies(db: Db, companyIds: readonly string[]): Map<string, RunOfPeriod> {
  const { id, companyId, periodId, runNo } = analysisRuns;
  const latest = new Map<string, string>();
  const ofPeriods = db
    .select({ id, companyId, runNo: max(runNo) })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(and(inList(companyId, companyIds), isCompleted))
    // SQLite takes the other columns from the row that holds the maximum.
    .groupBy(periodId)
    .orderBy(heldEnd, fiscalPeriods.endDate, id)
    .all();
  for (const run of ofPeriods) latest.set(run.companyId, run.id);
  const rows = runsOfPeriods(db)
    .where(inList(id, [...latest.values()]))
    .all();
  return new Map(rows.map((row) => [row.run.companyId, row]));
}

/** Of companies that are not archived. */
export const countCompletedAnalysisRuns = (
  db: Db,
  { companyIds, periodId }: { companyIds: readonly string[] | null; periodId: string | null },
): number =>
  db
    .select({ runs: count() })
    .from(companies)
    .innerJoin(analysisRuns, eq(analysisRuns.companyId, companies.id))
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .where(
      and(
        unlessArchived(companies.status),
        ofCompanies(companies.id, companyIds),
        same(analysisRuns.periodId, periodId ?? undefined),
        isCompleted,
      ),
    )
    .get()?.runs ?? 0;

/** The draft that came after the trial balance of the period's latest run: the analysis doesn't show what was read last. */
export function newerDraftTrialBalance(
  db: Db,
  companyId: string,
  periodId: string,
): TrialBalanceRow | undefined {
  const newest = guncelMizan(db, companyId, periodId);
  if (newest?.status !== 'taslak') return undefined;
  const run = latestRunRef(db, companyId, periodId);
  const analysed = run && findById({ db }, trialBalances, run.trialBalanceId);
  return !analysed || newest.createdAt > analysed.createdAt ? newest : undefined;
}
