/*
 * Collects for one run what the advanced views need beyond its stored ratios: its statement
 * amounts, those of the run it is compared with, and the flags that tell how reliable they are.
 * loadAdvancedContext fetches the run, refuses one that kept no statements and then reads the rest
 * from the database. The lack of an earlier run isn't an error; its fields are then null or false.
 */
import type { ExtendedRatioSnapshot } from '#shared/analiz/snapshot/amounts.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { type Access, requireRun } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { previousRunOf } from '../../analiz/views/compare-run.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults } from '../../db/stores/analiz/run-results.ts';
import { statementsOfRun } from '../ratios/extended-ratios.ts';
import { ratioFromRow } from '../ratios/stored-ratio.ts';

/** What the views beyond the stored ratios read of a run. */
export interface AdvancedContext {
  run: AnalysisRunRow;
  summary: AnalysisRunSummary;
  current: ExtendedRatioSnapshot;
  /** Of the run with which this one was compared. */
  previous: ExtendedRatioSnapshot | null;
  previousLabel: string | null;
  /** The earlier run's result was an estimate. */
  previousEstimated: boolean;
  /** As the run stored them. */
  ratios: readonly RatioResult[];
  incomeAvailable: boolean;
  estimated: boolean;
  netProfitReliable: boolean;
}

export function loadAdvancedContext(ctx: Access, runId: string): AdvancedContext {
  const { db } = ctx;
  const run = requireRun(ctx, runId);
  const statements = statementsOfRun(db, run);
  if (!statements)
    throw new ZvError(
      'DOGRULAMA',
      'Bu çalıştırmada mali tablo özeti kayıtlı değil; analizi yeniden çalıştırın.',
    );
  const previousRun = previousRunOf(db, run);
  // An earlier run that kept no statements leaves previous null although previousLabel still names
  // its period, so a reader must test previous itself.
  const earlier = previousRun && statementsOfRun(db, previousRun);
  // The spread supplies current and the flags for income, estimate and net profit.
  return {
    ...statements,
    run,
    summary: runSummary(db, run),
    previous: earlier?.current ?? null,
    previousEstimated: earlier?.estimated ?? false,
    previousLabel: previousRun?.periodLabel ?? null,
    ratios: listRatioResults(db, run.id).map(ratioFromRow),
  };
}
