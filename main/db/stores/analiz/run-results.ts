// What was stored with an analysis run.
import { and, asc, eq, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { noteBooks } from '../../noted-books.ts';
import { insertRows } from '../../record-table.ts';
import {
  analysisFindings,
  dataQualityChecks,
  financialScores,
  financialStatementLines,
  financialStatements,
  ratioResults,
  statementLineSources,
} from '../../schema/index.ts';
import { inList, same, sameOrEmpty } from '../conditions.ts';

/**
 * The row types are derived from the tables, so a changed column in the schema reaches all code
 * that uses these rows.
 */
export type DataQualityCheckRow = typeof dataQualityChecks.$inferSelect;
export type StatementRow = typeof financialStatements.$inferSelect;
export type StatementLineRow = typeof financialStatementLines.$inferSelect;
export type StatementLineSourceRow = typeof statementLineSources.$inferSelect;
export type RatioResultRow = typeof ratioResults.$inferSelect;
export type FinancialScoreRow = typeof financialScores.$inferSelect;
export type AnalysisFindingRow = typeof analysisFindings.$inferSelect;

export interface CheckFilter {
  trialBalanceId?: string;
  /** None asks for the checks that were made when the trial balance was read. */
  runId?: string | null;
}

/**
 * An absent runId sets no condition on the run, while null goes to sameOrEmpty, which keeps the
 * checks of the reading apart from those of runs made from the same trial balance. Checks inserted
 * together share one createdAt, so the id settles their order.
 */
export const listChecks = (db: Db, { trialBalanceId, runId }: CheckFilter): DataQualityCheckRow[] =>
  db
    .select()
    .from(dataQualityChecks)
    .where(
      and(
        same(dataQualityChecks.trialBalanceId, trialBalanceId),
        runId === undefined ? undefined : sameOrEmpty(dataQualityChecks.runId, runId),
      ),
    )
    .orderBy(asc(dataQualityChecks.createdAt), asc(dataQualityChecks.id))
    .all();

/** Of the reading of a trial balance, or of a run that was made from it. */
export const insertChecks = (
  { db, now, userId }: RepoContext,
  owner: Pick<DataQualityCheckRow, 'trialBalanceId' | 'runId'>,
  checks: readonly Pick<
    DataQualityCheckRow,
    'checkCode' | 'severity' | 'passed' | 'message' | 'detailJson'
  >[],
): void =>
  insertRows(
    db,
    dataQualityChecks,
    checks.map((check) => ({ ...check, ...owner, id: newId(), createdAt: now, createdBy: userId })),
  );

export const listStatements = (db: Db, runId: string): StatementRow[] => {
  // The run is noted before the query and even if it has no statements. listStatementLines gets
  // only statement ids and notes nothing itself.
  noteBooks(runId);
  return db
    .select()
    .from(financialStatements)
    .where(eq(financialStatements.runId, runId))
    .orderBy(asc(financialStatements.type))
    .all();
};

/** Those of the runs whose statement of this type has lines. */
export const runsWithStatements = (db: Db, runIds: readonly string[], type: StatementRow['type']): string[] =>
  db
    .selectDistinct({ runId: financialStatements.runId })
    .from(financialStatements)
    .innerJoin(financialStatementLines, eq(financialStatementLines.statementId, financialStatements.id))
    .where(and(inList(financialStatements.runId, runIds), eq(financialStatements.type, type)))
    .all()
    .map(({ runId }) => runId);

/**
 * Lines of one statement stay together in their own order, but the statements follow their ids,
 * not the types by which listStatements sorts. Match lines to statements by statementId, not by
 * position.
 */
export const listStatementLines = (db: Db, statementIds: readonly string[]): StatementLineRow[] =>
  db
    .select()
    .from(financialStatementLines)
    .where(inList(financialStatementLines.statementId, statementIds))
    .orderBy(asc(financialStatementLines.statementId), asc(financialStatementLines.orderNo))
    .all();

/** The lines without the sources of their figures: thousands of accounts take long to read. */
export const listStatementAmounts = (db: Db, runId: string, type: StatementRow['type']) => {
  // As in listStatements, the run is noted first. SQLite then takes the status out of figureJson,
  // so the rest of the JSON never reaches JavaScript; the status is null where the figure has
  // none. A run without a statement of this type gives an empty list.
  noteBooks(runId);
  return db
    .select({
      itemCode: financialStatementLines.itemCode,
      label: financialStatementLines.label,
      amountMinor: financialStatementLines.amountMinor,
      status: sql<string | null>`${financialStatementLines.figureJson} ->> 'status'`,
    })
    .from(financialStatementLines)
    .innerJoin(financialStatements, eq(financialStatements.id, financialStatementLines.statementId))
    .where(and(eq(financialStatements.runId, runId), eq(financialStatements.type, type)))
    .orderBy(asc(financialStatementLines.orderNo))
    .all();
};

/**
 * The rows come in no set order, so group them by statementLineId where it matters.
 */
export const listStatementLineSources = (db: Db, lineIds: readonly string[]): StatementLineSourceRow[] =>
  db.select().from(statementLineSources).where(inList(statementLineSources.statementLineId, lineIds)).all();

/** For rows by the ten thousand: the statement is built once. */
export function lineSourceWriter(db: Db) {
  // Prepared once for each writer, so get one writer and call it for all rows instead of asking
  // for a new one within the loop.
  const insert = db.statements.prepare(
    'INSERT INTO statement_line_sources (statement_line_id, trial_balance_line_id, amount_minor) VALUES (?, ?, ?)',
  );
  // The values are bound by position and must keep the order of the columns above. Each call
  // inserts one row and opens no transaction, so a caller who needs all rows or none has to
  // provide one.
  return (statementLineId: string, trialBalanceLineId: string, amountMinor: number): void =>
    void insert.run(statementLineId, trialBalanceLineId, amountMinor);
}

/**
 * Sorted run by run, with the ratios of each run in their order; listRatioValuesForRuns sorts the
 * other way round.
 */
export const listRatioResultsForRuns = (db: Db, runIds: readonly string[]): RatioResultRow[] => {
  noteBooks(...runIds);
  return db
    .select()
    .from(ratioResults)
    .where(inList(ratioResults.runId, runIds))
    .orderBy(asc(ratioResults.runId), asc(ratioResults.orderNo))
    .all();
};

/** Values and bands alone, ratio by ratio in their order. */
export const listRatioValuesForRuns = (db: Db, runIds: readonly string[]) => {
  // orderNo is taken out only for sorting and isn't part of the result. With runs A and B the rows
  // go 1 of A, 1 of B, 2 of A, 2 of B, so the values of one ratio stand side by side for
  // comparison, provided both runs number their ratios alike.
  const { runId, ratioCode, ratioName, ratioGroup, unit, value, band, orderNo } = ratioResults;
  const { numeratorValue, denominatorValue } = ratioResults;
  return db
    .select({
      runId,
      ratioCode,
      ratioName,
      ratioGroup,
      unit,
      value,
      numeratorValue,
      denominatorValue,
      band,
    })
    .from(ratioResults)
    .where(inList(runId, runIds))
    .orderBy(asc(orderNo), asc(runId))
    .all();
};

/**
 * Going through the function for several runs also notes the run; with a single one, only orderNo
 * decides the order.
 */
export const listRatioResults = (db: Db, runId: string): RatioResultRow[] =>
  listRatioResultsForRuns(db, [runId]);

/** The health scores by run; a run without one is absent. */
export const listFinancialScoresForRuns = (
  db: Db,
  runIds: readonly string[],
): Map<string, FinancialScoreRow> => {
  // All runs asked for are noted, including those that turn out to have no score. The Map holds
  // one score for each run, so a second row of the same run would replace the first.
  noteBooks(...runIds);
  return new Map(
    db
      .select()
      .from(financialScores)
      .where(inList(financialScores.runId, runIds))
      .all()
      .map((score) => [score.runId, score]),
  );
};

/**
 * Undefined if the run has no score, which callers must tell apart from a score of zero.
 */
export const getFinancialScore = (db: Db, runId: string): FinancialScoreRow | undefined =>
  listFinancialScoresForRuns(db, [runId]).get(runId);

/**
 * Findings keep the order in which they were numbered, and a run without any gives an empty list.
 */
export const listFindings = (db: Db, runId: string): AnalysisFindingRow[] =>
  db
    .select()
    .from(analysisFindings)
    .where(eq(analysisFindings.runId, runId))
    .orderBy(asc(analysisFindings.orderNo))
    .all();
