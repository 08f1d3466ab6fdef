/*
 * Measures covenants against the ratios of analysis runs and stores the results.
 * measureCompanyCovenants takes one run whose ratios the caller has already loaded, and its output
 * is what storeCovenantMeasurements expects. measureCovenants serves many companies at once: it
 * gathers covenants and stored ratios in bulk, then measures each covenant on the run that the
 * caller's function gives for its company. Both hand the actual judgement to measureCovenant, with
 * stored, extended and adjusted ratios side by side.
 */
import { duzeltilmisTabanOranlari } from '#engine/banka/adjusted-ratios.ts';
import { duzeltilmisBilanco } from '#shared/analiz/tablolar/balance/adjusted.ts';
import { type CovenantMeasurement, measureCovenant } from '#shared/banka/kovenant/measure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { CORE_CODES } from '#shared/oran/library/library.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults, listRatioResultsForRuns } from '../../db/stores/analiz/run-results.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import {
  addCovenantMeasurement,
  findCovenantMeasurement,
} from '../../db/stores/banka/covenant-measurements.ts';
import { type CovenantRow, listCovenants } from '../../db/stores/banka/covenants.ts';
import { type DebtReader, extendedRatiosByRun, loadExtended } from '../../oran/advanced/debt-service.ts';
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
  // Adjusted ratios need the trial balance's lines and a rebuilt balance sheet, so they are worked
  // out only if at least one covenant asks for that base.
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

/** Whoever sees covenants sees the bank's loans. */
export const loansOn = (db: Db, today: string): DebtReader => ({
  db,
  today,
  access: { allowed: true, reason: null },
});

export interface LatestMeasure {
  covenant: CovenantRow;
  bankName: string | null;
  run: AnalysisRunRow | undefined;
  /** None without a run. */
  measurement: CovenantMeasurement | null;
}

/** Whoever reads the measure learns that the company's later books may keep or break the covenant. */
const withOutdated = (measurement: CovenantMeasurement, outdated: string | null): CovenantMeasurement => ({
  ...measurement,
  figure: settledFigure(measurement.figure, outdated),
  leftOut: [measurement.leftOut, outdated].filter(Boolean).join(' ') || null,
});

/** The active covenants of the companies with today's loans, each on the run that is given for its company. */
export function measureCovenants(
  reader: DebtReader,
  companyIds: readonly string[],
  runOf: (companyId: string) => AnalysisRunRow | undefined,
): LatestMeasure[] {
  const { db } = reader;
  const byCompany = Map.groupBy(
    listCovenants(db, { companyIds, statuses: ['aktif'] }),
    ({ companyId }) => companyId,
  );
  // Without active covenants there is nothing to measure, and the labels and ratios needn't be
  // loaded.
  if (!byCompany.size) return [];
  const labeler = loadLabeler(db);
  // flatMap drops a company without a run, as `[]` adds nothing; its covenants still appear in the
  // result, with a null measurement.
  const runIds = [...byCompany.keys()].flatMap((companyId) => runOf(companyId)?.id ?? []);
  const metrics = new Set([...byCompany.values()].flat().map(({ metricCode }) => metricCode));
  // Only ratios that some covenant uses are kept, grouped by run so that each company finds its
  // own below.
  const stored = Map.groupBy(
    listRatioResultsForRuns(db, runIds).filter(({ ratioCode }) => metrics.has(ratioCode)),
    ({ runId }) => runId,
  );
  // Only a covenant that a stored ratio doesn't answer has its company's statements read.
  const extended = extendedRatiosByRun(
    reader,
    [...byCompany].flatMap(([companyId, covenants]) =>
      covenants.some(({ metricCode }) => !CORE_CODES.has(metricCode)) ? (runOf(companyId) ?? []) : [],
    ),
  );
  // What depends on the run alone is prepared once for each company and shared by its covenants.
  // The result follows the order of the companies in the map, not that of `companyIds`, so callers
  // should match by covenant id.
  return [...byCompany].flatMap(([companyId, covenants]) => {
    const run = runOf(companyId);
    const ratios = run && {
      outdated: outdatedByBooks(db, run),
      stored: (stored.get(run.id) ?? []).map(ratioFromRow),
      extended: extended.get(run.id) ?? [],
      adjusted: covenants.some(({ basis }) => basis === 'duzeltilmis') ? adjustedRatiosForRun(db, run) : [],
    };
    return covenants.map((covenant) => {
      const bankName = covenant.bankId && labeler.bank(covenant.bankId);
      // `ratios` also serves as the third argument, for its extended and adjusted lists. The
      // notice on later books is added after measuring, so it changes the figure and the left-out
      // text but not the value or result.
      const measurement =
        ratios &&
        withOutdated(measureCovenant({ ...covenant, bankName }, ratios.stored, ratios), ratios.outdated);
      return { covenant, bankName, run, measurement: measurement ?? null };
    });
  });
}

/** A covenant is stored once for each run, each of its own versions and each result: today's loans may give another. */
export function storeCovenantMeasurements(
  repo: RepoContext,
  runId: string,
  measured: readonly MeasuredCovenant[],
) {
  // Six decimals are the stored form, and the comparison below must use the same one: a value of
  // 1.5 has to become '1.500000' to equal what was saved before.
  const storedValue = ({ value }: CovenantMeasurement) => value?.toFixed(6) ?? null;
  // The lookup includes the covenant's version, so an edited covenant is stored again even if its
  // value and result stay the same. The filter runs to its end before the first write.
  const fresh = measured.filter(({ covenant, measurement }) => {
    const last = findCovenantMeasurement(repo.db, covenant.id, runId, covenant.version);
    return !last || last.value !== storedValue(measurement) || last.result !== measurement.result;
  });
  for (const { covenant, measurement } of fresh)
    addCovenantMeasurement(repo, {
      covenantId: covenant.id,
      covenantVersion: covenant.version,
      runId,
      value: storedValue(measurement),
      result: measurement.result,
      threshold: covenant.threshold,
      warnBufferPct: covenant.warnBufferPct,
      basis: measurement.basis,
    });
  // Each measured covenant is counted once: with two measured and one unchanged, this gives one
  // saved and one skipped.
  return { saved: fresh.length, skipped: measured.length - fresh.length };
}
