/*
 * Reads trial balances for display, each as one row with its period, its creator's name and
 * figures on its analysis runs. One query builder holds the columns and joins, and its callers add
 * only the condition. The run figures come from subqueries that SQLite evaluates for each row, so
 * the joins never multiply a trial balance by its runs.
 */
import { and, count, desc, eq, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, fiscalPeriods, trialBalances, users } from '../../schema/index.ts';
import { newestFirst, ofPeriod, unlessArchived } from '../conditions.ts';
import { periodLabel } from '../sirket/period-columns.ts';
import { isNoBookAnchor } from './trial-balances.ts';

/**
 * Neither subquery has trial balances in its own FROM, so this column refers to the row of the
 * enclosing query; they work only inside it.
 */
const ofTrialBalance = eq(analysisRuns.trialBalanceId, trialBalances.id);

/**
 * A count without grouping yields a row even when nothing matches, so a trial balance without runs
 * gets 0, not null.
 */
const runCountOf = (db: Db) =>
  db
    .select({ runs: count().as('runs') })
    .from(analysisRuns)
    .where(ofTrialBalance);

/**
 * The run with the highest number; null in the summary when there is none.
 */
const lastRunOf = (db: Db) =>
  db
    .select({ id: analysisRuns.id })
    .from(analysisRuns)
    .where(ofTrialBalance)
    .orderBy(desc(analysisRuns.runNo))
    .limit(1);

/** Trial balances without the source's own records, with their period and the analyses made from them. */
const summaries = (db: Db, where: SQL | undefined) =>
  db
    .select({
      id: trialBalances.id,
      version: trialBalances.version,
      companyId: trialBalances.companyId,
      periodId: trialBalances.periodId,
      periodLabel,
      sourceType: trialBalances.sourceType,
      detectedKind: trialBalances.detectedKind,
      sourceLabel: trialBalances.sourceLabel,
      status: trialBalances.status,
      scale: trialBalances.scale,
      currency: trialBalances.currency,
      rowCount: trialBalances.rowCount,
      totalDebitMinor: trialBalances.totalDebitMinor,
      totalCreditMinor: trialBalances.totalCreditMinor,
      createdAt: trialBalances.createdAt,
      createdByName: users.displayName,
      runCount: sql<number>`(${runCountOf(db)})`,
      lastRunId: sql<string | null>`(${lastRunOf(db)})`,
    })
    .from(trialBalances)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
    .leftJoin(users, eq(users.id, trialBalances.createdBy))
    .where(where)
    .orderBy(...newestFirst(trialBalances));

export type TrialBalanceSummaryRow = ReturnType<ReturnType<typeof summaries>['all']>[number];

/**
 * Looks up by id alone, so archived periods and anchors, which the list leaves out, are found here
 * too.
 */
export const getTrialBalanceSummary = (db: Db, id: string): TrialBalanceSummaryRow | undefined =>
  summaries(db, eq(trialBalances.id, id)).get();

/** The newest first, without those of archived periods and the anchors of single-entry books. */
export const listTrialBalanceSummaries = (
  db: Db,
  companyId: string,
  periodId?: string,
): TrialBalanceSummaryRow[] =>
  summaries(
    db,
    and(ofPeriod(trialBalances, companyId, periodId), unlessArchived(fiscalPeriods.status), isNoBookAnchor),
  ).all();
