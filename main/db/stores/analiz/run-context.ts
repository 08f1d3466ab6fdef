/*
 * Picks the analysis run to work with from a company, an optional period and an optional run id,
 * and gives either the run with its period or a reason and the periods to choose from instead.
 * runAskedFor follows a single path by the ids it gets: a named run that isn't found doesn't fall
 * back to the period or to the latest run. Only after such a failure does runForContext look at
 * the book type, which may replace the reason.
 */
import {
  CALISTIRMA_BULUNAMADI_NEDENI,
  calistirmaYokNedeni,
  SIRKET_ANALIZ_YOK_NEDENI,
  tekTarafliDefterNedeni,
} from '#shared/analiz/no-run-reason.ts';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import type { Db } from '../../connection.ts';
import {
  getAnalysisRun,
  latestRunForPeriod,
  latestRunsForCompanies,
  listAnalysisRuns,
  type RunOfPeriod,
} from './analysis-runs.ts';
import { bookTypeOfPeriod } from './book-types.ts';
import { heldPeriod } from './held-period.ts';

export interface PeriodWithRun {
  periodId: string;
  label: string;
}

/** The run that a screen shows and what chose it, or why there is none and where there are some. */
export type RunContext =
  | ({ status: 'tamam'; secim: 'calistirma' | 'donem' | 'sirketin-sonu' } & RunOfPeriod)
  | { status: 'eksik'; neden: string; mevcutDonemler: PeriodWithRun[] };

/** The periods that have a completed run, the oldest first. */
export function periodsWithRuns(db: Db, companyId: string): PeriodWithRun[] {
  // A Map keeps a key where it was first set, so a period with several completed runs is listed
  // once, at the place of the first one met, with the label of the last.
  const labels = new Map<string, string>();
  for (const { run, period } of listAnalysisRuns(db, { companyIds: [companyId] }).reverse())
    if (run.status === 'tamamlandi') labels.set(period.id, period.label);
  return Array.from(labels, ([periodId, label]) => ({ periodId, label }));
}

/** A run that is named wins over a period, a period over the company's latest run. */
export function runForContext(
  db: Db,
  companyId: string,
  periodId?: string | null,
  runId?: string | null,
): RunContext {
  const found = runAskedFor(db, companyId, periodId, runId);
  if (found.status === 'tamam') return found;
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  // Only the reason changes; the periods on offer stay those that were found.
  return isBalanceSheetBook(bookType) ? found : { ...found, neden: tekTarafliDefterNedeni(bookType) };
}

function runAskedFor(db: Db, companyId: string, periodId?: string | null, runId?: string | null): RunContext {
  // An empty id counts as not given, just like null or undefined.
  if (runId) return namedRun(db, companyId, runId);
  if (periodId) return runOfPeriod(db, companyId, periodId);
  const latest = latestRunsForCompanies(db, [companyId]).get(companyId);
  return latest
    ? { status: 'tamam', secim: 'sirketin-sonu', ...latest }
    : { status: 'eksik', neden: SIRKET_ANALIZ_YOK_NEDENI, mevcutDonemler: [] };
}

/** Also one of single-entry books: the user chose it. */
function namedRun(db: Db, companyId: string, runId: string): RunContext {
  const run = getAnalysisRun(db, runId);
  const period = run && heldPeriod(db, run.trialBalanceId);
  // The run was fetched by its id alone, so the company has to be compared here. A run of another
  // company, or one that isn't completed, gets the same answer as an unknown id.
  if (period && run.companyId === companyId && run.status === 'tamamlandi')
    return { status: 'tamam', secim: 'calistirma', run, period };
  const mevcutDonemler = periodsWithRuns(db, companyId);
  return { status: 'eksik', neden: CALISTIRMA_BULUNAMADI_NEDENI, mevcutDonemler };
}

function runOfPeriod(db: Db, companyId: string, periodId: string): RunContext {
  const run = latestRunForPeriod(db, companyId, periodId);
  const period = run && heldPeriod(db, run.trialBalanceId);
  // A period is set only if there is a run, so this one test covers both.
  if (period) return { status: 'tamam', secim: 'donem', run, period };
  const mevcutDonemler = periodsWithRuns(db, companyId);
  const neden = calistirmaYokNedeni(mevcutDonemler.map(({ label }) => label));
  return { status: 'eksik', neden, mevcutDonemler };
}
