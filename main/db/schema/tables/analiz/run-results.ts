// What an analysis run found, written once together with the run.
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { RatioGroup, RatioUnit } from '#shared/oran/definitions/definition.ts';
import type { RatioStatus } from '#shared/oran/evaluation/result.ts';
import { flagColumn, idColumn, minorColumn } from '../../columns.ts';
import { table } from '../../table.ts';
import { analysisRuns } from './analysis-runs.ts';
import { trialBalanceLines } from './trial-balances.ts';

export const runColumn = () =>
  text()
    .notNull()
    .references(() => analysisRuns.id);

export type StatementType = 'bilanco' | 'gelir_tablosu' | 'nakit_akim';

export const financialStatements = table(
  'financial_statements',
  {
    id: idColumn(),
    runId: runColumn(),
    type: text().$type<StatementType>().notNull(),
    /** Both totals stand only in the balance sheet. */
    totalAssetsMinor: minorColumn(),
    totalLiabEquityMinor: minorColumn(),
    /** The balance sheet carries a result of the period that was derived from open income accounts. */
    hasSyntheticPnl: flagColumn().notNull().default(false),
  },
  (t) => [uniqueIndex('financial_statements_type_uq').on(t.runId, t.type)],
);

export const financialStatementLines = table(
  'financial_statement_lines',
  {
    id: idColumn(),
    statementId: text()
      .notNull()
      .references(() => financialStatements.id),
    orderNo: integer().notNull(),
    itemCode: text().notNull(),
    /** The item code of the line to which this one belongs. */
    parentCode: text(),
    label: text().notNull(),
    level: integer().notNull(),
    amountMinor: minorColumn(),
    isTotal: flagColumn().notNull().default(false),
    isSynthetic: flagColumn().notNull().default(false),
    sourceGroup: text(),
    figureJson: text().notNull(),
  },
  (t) => [uniqueIndex('financial_statement_lines_order_uq').on(t.statementId, t.orderNo)],
);

/** The lines of the trial balance behind a line of a statement. */
export const statementLineSources = table(
  'statement_line_sources',
  {
    // Thousands of rows are written with each run: the window would notice what longer keys cost.
    id: integer().primaryKey(),
    statementLineId: text()
      .notNull()
      .references(() => financialStatementLines.id),
    trialBalanceLineId: text()
      .notNull()
      .references(() => trialBalanceLines.id),
    amountMinor: minorColumn().notNull(),
  },
  (t) => [index('statement_line_sources_line_idx').on(t.statementLineId)],
);

export const ratioResults = table(
  'ratio_results',
  {
    id: idColumn(),
    runId: runColumn(),
    orderNo: integer().notNull(),
    ratioCode: text().notNull(),
    ratioName: text().notNull(),
    ratioGroup: text().$type<RatioGroup>().notNull(),
    formulaText: text().notNull(),
    unit: text().$type<RatioUnit>().notNull(),
    /** Exact decimal text, as the two parts below it. */
    value: text(),
    status: text().$type<RatioStatus>().notNull(),
    band: text(),
    numeratorLabel: text().notNull(),
    numeratorValue: text(),
    denominatorLabel: text().notNull(),
    denominatorValue: text(),
    /** The bands as they stood for this run. */
    thresholdsJson: text().notNull(),
    detailJson: text().notNull(),
  },
  (t) => [uniqueIndex('ratio_results_order_uq').on(t.runId, t.orderNo)],
);

/** The financial health score of a run. */
export const financialScores = table(
  'financial_scores',
  {
    id: idColumn(),
    runId: runColumn(),
    total: integer(),
    detailJson: text().notNull(),
    componentsJson: text().notNull(),
    topMovesJson: text().notNull(),
  },
  (t) => [uniqueIndex('financial_scores_run_uq').on(t.runId)],
);

/** The comments of a run, each in six steps. */
export const analysisFindings = table(
  'analysis_findings',
  {
    id: idColumn(),
    runId: runColumn(),
    orderNo: integer().notNull(),
    /** What is commented on: "oran" for a ratio. */
    scope: text().notNull(),
    code: text().notNull(),
    title: text().notNull(),
    band: text(),
    durum: text().notNull(),
    kanit: text().notNull(),
    neden: text().notNull(),
    etki: text().notNull(),
    aksiyon: text().notNull(),
    hedef: text().notNull(),
    /** The text of each number that the comment uses. */
    evidenceJson: text().notNull(),
  },
  (t) => [uniqueIndex('analysis_findings_order_uq').on(t.runId, t.orderNo)],
);
