/*
 * Reads a run's health total from its stored financial score and the long-term work flag from its
 * result, with null or false where either is absent.
 */
import type { RunStanding } from '#shared/oran/health/ratio-gravity.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { getFinancialScore } from '../../db/stores/analiz/run-results.ts';

export const runStanding = (db: Db, run: AnalysisRunRow): RunStanding => ({
  health: getFinancialScore(db, run.id)?.total ?? null,
  longTermWork: resultOf(run).longTermWork ?? false,
});
