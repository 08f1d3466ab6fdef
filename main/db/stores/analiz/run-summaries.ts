/*
 * Reads analysis runs as short rows for lists and single lookups, joined with their period, trial
 * balance, starter, score and the run they were compared with. Both exported functions use the
 * query in summaries and differ only in its condition and in taking one row or all. A run needs
 * its period and trial balance to appear at all, while a missing user, score or previous run just
 * leaves nulls. Rows start with the latest period end and, within it, the highest run number.
 */
import { and, count, desc, eq, isNull, type SQL, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import {
  analysisRuns,
  financialScores,
  fiscalPeriods,
  ratioResults,
  trialBalances,
  users,
} from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';
import { heldEnd, heldMonths } from './held-period.ts';
import { isNoBookAnchor } from './trial-balances.ts';

/**
 * The query reads analysisRuns twice, so the previous run needs a name of its own to keep its
 * columns apart from those of the run itself.
 */
const previous = alias(analysisRuns, 'previous');

/**
 * Works only inside summaries, whose outer query supplies analysisRuns.id. Joining the ratios
 * there instead would repeat each run once for every ratio and call for grouping.
 */
const ratiosOf = (db: Db) =>
  db
    .select({ ratios: count().as('ratios') })
    .from(ratioResults)
    .where(eq(ratioResults.runId, analysisRuns.id));

/**
 * Counting a column skips its nulls: of 20 ratios with 3 that have no value, this gives 17 where
 * ratiosOf gives 20.
 */
const calculatedRatiosOf = (db: Db) =>
  db
    .select({ ratios: count(ratioResults.value).as('ratios') })
    .from(ratioResults)
    .where(eq(ratioResults.runId, analysisRuns.id));

/** Runs without what they found, which is long, but with what tells them apart. */
const summaries = (db: Db, where: SQL | undefined) =>
  db
    .select({
      id: analysisRuns.id,
      version: analysisRuns.version,
      companyId: analysisRuns.companyId,
      periodId: analysisRuns.periodId,
      periodLabel: analysisRuns.periodLabel,
      periodYear: fiscalPeriods.year,
      interimMonths: heldMonths,
      periodEndDate: heldEnd,
      trialBalanceId: analysisRuns.trialBalanceId,
      sourceType: trialBalances.sourceType,
      sourceLabel: trialBalances.sourceLabel,
      runNo: analysisRuns.runNo,
      status: analysisRuns.status,
      archivedAt: analysisRuns.archivedAt,
      startedAt: analysisRuns.startedAt,
      startedByName: users.displayName,
      finishedAt: analysisRuns.finishedAt,
      engineVersion: analysisRuns.engineVersion,
      formulaPackVersion: analysisRuns.formulaPackVersion,
      thresholdSetVersion: analysisRuns.thresholdSetVersion,
      templateVersion: analysisRuns.templateVersion,
      warningsAccepted: analysisRuns.warningsAccepted,
      warningReason: analysisRuns.warningReason,
      confidenceScore: analysisRuns.confidenceScore,
      healthTotal: financialScores.total,
      prevRunId: analysisRuns.prevRunId,
      prevPeriodLabel: previous.periodLabel,
      prevRunNo: previous.runNo,
      ratioCount: sql<number>`(${ratiosOf(db)})`,
      calculatedRatioCount: sql<number>`(${calculatedRatiosOf(db)})`,
    })
    .from(analysisRuns)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, analysisRuns.periodId))
    .innerJoin(trialBalances, eq(trialBalances.id, analysisRuns.trialBalanceId))
    .leftJoin(users, eq(users.id, analysisRuns.startedBy))
    .leftJoin(financialScores, eq(financialScores.runId, analysisRuns.id))
    .leftJoin(previous, eq(previous.id, analysisRuns.prevRunId))
    .where(where)
    .orderBy(desc(fiscalPeriods.endDate), desc(analysisRuns.runNo));

/**
 * Derived from the query, so a column added to or dropped from summaries changes this type too.
 */
export type RunSummaryRow = ReturnType<ReturnType<typeof summaries>['all']>[number];

/**
 * Looks up by id alone, so it also finds archived runs and others that listRunSummaries leaves
 * out. An unknown id gives undefined.
 */
export const getRunSummary = (db: Db, runId: string): RunSummaryRow | undefined =>
  summaries(db, eq(analysisRuns.id, runId)).get();

/** The company's runs, without archived ones, those of archived periods and of single-entry books. */
export const listRunSummaries = (db: Db, companyId: string): RunSummaryRow[] =>
  summaries(
    db,
    and(
      eq(analysisRuns.companyId, companyId),
      isNull(analysisRuns.archivedAt),
      unlessArchived(fiscalPeriods.status),
      isNoBookAnchor,
    ),
  ).all();
