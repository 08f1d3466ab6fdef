/*
 * Turns stored rows of analysis runs and trial balances into the summaries that the contracts
 * describe. Each kind has one mapper, and the lookup by id and the list both go through it, so a
 * record has the same shape either way. The database is only read here, through the stores.
 */
import { sourceTypeOf } from '#shared/analiz/trial-balance.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { TrialBalanceSummary } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { Db } from '../../db/connection.ts';
import { getRunSummary, listRunSummaries, type RunSummaryRow } from '../../db/stores/analiz/run-summaries.ts';
import {
  getTrialBalanceSummary,
  listTrialBalanceSummaries,
  type TrialBalanceSummaryRow,
} from '../../db/stores/analiz/trial-balance-summaries.ts';
import { onlyRow } from '../../db/stores/totals.ts';

/**
 * The spread comes first so that the fields after it win over the row's. With prevPeriodLabel
 * "2024" and prevRunNo 2 the label is "2024 · sürüm 2"; without a period label it is null,
 * whatever prevRunNo holds.
 */
const runSummaryOf = (row: RunSummaryRow): AnalysisRunSummary => ({
  ...row,
  sourceType: sourceTypeOf(row.sourceType),
  archived: row.archivedAt !== null,
  prevRunLabel: row.prevPeriodLabel === null ? null : `${row.prevPeriodLabel} · sürüm ${row.prevRunNo}`,
});

export const runSummary = (db: Db, { id }: { id: string }): AnalysisRunSummary =>
  runSummaryOf(onlyRow(getRunSummary(db, id)));

/** The company's runs: the latest period first, then the highest run number. */
export const runSummaries = (db: Db, companyId: string): AnalysisRunSummary[] =>
  listRunSummaries(db, companyId).map(runSummaryOf);

const trialBalanceSummaryOf = (row: TrialBalanceSummaryRow): TrialBalanceSummary => ({
  ...row,
  sourceType: sourceTypeOf(row.sourceType),
});

export const trialBalanceSummary = (db: Db, { id }: { id: string }): TrialBalanceSummary =>
  trialBalanceSummaryOf(onlyRow(getTrialBalanceSummary(db, id)));

/**
 * Keeps the store's order; an omitted periodId reaches the store as undefined.
 */
export const trialBalanceSummaries = (db: Db, companyId: string, periodId?: string): TrialBalanceSummary[] =>
  listTrialBalanceSummaries(db, companyId, periodId).map(trialBalanceSummaryOf);
