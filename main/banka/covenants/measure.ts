import { duzeltilmisTabanOranlari } from '#engine/banka/adjusted-ratios.ts';
import { duzeltilmisBilanco } from '#shared/analiz/tablolar/balance/adjusted.ts';
import { type CovenantMeasurement, measureCovenant } from '#shared/banka/kovenant/measure.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults } from '../../db/stores/analiz/run-results.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import {
  addCovenantMeasurement,
  findCovenantMeasurement,
} from '../../db/stores/banka/covenant-measurements.ts';
import { type CovenantRow, listCovenants } from '../../db/stores/banka/covenants.ts';
import { loadExtended } from '../../oran/advanced/debt-service.ts';
import { ratioFromRow } from '../../oran/ratios/stored-ratio.ts';
import type { HandlerContext } from '../../router/context.ts';
import { loadLabeler } from '../risk/risk-data.ts';

export type RunRatios = Record<'ratios' | 'extended', readonly RatioResult[]>;

export const ratiosOfRun = (ctx: HandlerContext, run: AnalysisRunRow): RunRatios => ({
  ratios: listRatioResults(ctx.db, run.id).map(ratioFromRow),
  extended: loadExtended(ctx, run.id).extended,
});

/** None for a run without a trial balance's lines. */
export function adjustedRatiosForRun(db: Db, run: AnalysisRunRow): RatioResult[] {
  const lines = mainAccountLines(db, run.trialBalanceId);
  if (!lines.length) return [];
  return duzeltilmisTabanOranlari(duzeltilmisBilanco(lines), periodOfStoredRun(db, run).interimMonths);
}

export interface MeasuredCovenant {
  covenant: CovenantRow;
  measurement: CovenantMeasurement;
}

/** The active covenants of the run's company, each measured on the run. */
export function measureCompanyCovenants(
  db: Db,
  run: AnalysisRunRow,
  { ratios, extended }: RunRatios,
): MeasuredCovenant[] {
  const rows = listCovenants(db, { companyIds: [run.companyId], statuses: ['aktif'] });
  const adjusted = rows.some(({ basis }) => basis === 'duzeltilmis') ? adjustedRatiosForRun(db, run) : [];
  const labeler = loadLabeler(db);
  return rows.map((covenant) => {
    const bankName = covenant.bankId && labeler.bank(covenant.bankId);
    return {
      covenant,
      measurement: measureCovenant({ ...covenant, bankName }, ratios, { extended, adjusted }),
    };
  });
}

/** A covenant is stored once for each run and each of its own versions. */
export function storeCovenantMeasurements(
  repo: RepoContext,
  runId: string,
  measured: readonly MeasuredCovenant[],
) {
  const fresh = measured.filter(
    ({ covenant }) => !findCovenantMeasurement(repo.db, covenant.id, runId, covenant.version),
  );
  for (const { covenant, measurement } of fresh)
    addCovenantMeasurement(repo, {
      covenantId: covenant.id,
      covenantVersion: covenant.version,
      runId,
      value: measurement.value?.toFixed(6) ?? null,
      result: measurement.result,
      threshold: covenant.threshold,
      warnBufferPct: covenant.warnBufferPct,
      basis: measurement.basis,
    });
  return { saved: fresh.length, skipped: measured.length - fresh.length };
}
