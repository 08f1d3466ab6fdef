/*
 * Starts an analysis in two steps. `prepareStart` does the slow part: it waits for a pending
 * automatic analysis, obtains the results from an earlier check or a job, and writes the sources
 * of the statement lines ahead. `storeRun` then reads the trial balance again and stores the run
 * only if its version is still the one prepared from. `ReadyRun` carries everything from one step
 * to the other, or just the run that made a new one unnecessary.
 */
import type { AnalysisRecords } from '#engine/calistirma/records/analysis-records.ts';
import type { analizBaslat } from '#shared/contracts/analiz/analiz.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { requireRun, requireTrialBalance } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { blockedError, computeAsJob } from '../../analiz/runs/compute.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { type RowsAhead, writingAhead } from '../../db/rows-ahead.ts';
import { type AnalysisRunRow, latestRunForPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { otomatikAnalizBekle } from './automatic.ts';
import { takeChecked } from './dry-run.ts';
import { persistRun } from './persist.ts';
import { type PreparedAnalysis, prepareAnalysis } from './prepare.ts';
import { type SourcedStatement, writeSourcesAhead } from './statements.ts';

type StartInput = InputOf<typeof analizBaslat>;

/** The run that an automatic analysis has just stored, or all that the next run needs. */
type ReadyRun =
  | { existing: AnalysisRunRow }
  | {
      /**
       * Lets `ready.existing` tell the two shapes apart, so that after the check in `storeRun` the
       * other fields are known to be there.
       */
      existing?: undefined;
      /**
       * The version the results were computed from. `storeRun` compares it with the current one.
       */
      version: number;
      /** The trial balance's run before this one. */
      formerId: string | undefined;
      prepared: PreparedAnalysis;
      records: AnalysisRecords;
      statements: SourcedStatement[];
    };

export const prepareStart = (runtime: AnalizRuntime, input: StartInput, ctx: HandlerContext) =>
  writingAhead(ctx, (rows) => prepareRun(runtime, input, ctx, rows));

async function prepareRun(
  runtime: AnalizRuntime,
  input: StartInput,
  ctx: HandlerContext,
  rows: RowsAhead,
): Promise<ReadyRun> {
  const { trialBalanceId, jobId, acceptWarnings, compareRunId } = input;
  // Fails on an unusable id before any waiting. The row is read again after the wait, because an
  // automatic analysis may have changed its status and version.
  requireTrialBalance(ctx, trialBalanceId);
  const waited = await otomatikAnalizBekle(runtime, trialBalanceId);
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  // An existing run is the answer only when this start waited for it. Otherwise the user is asking
  // for a new one, and run 1 must lead to run 2.
  const existing = waited && runOf(ctx, trialBalance);
  if (existing) return { existing };
  if (trialBalance.status === 'reddedildi')
    throw new ZvError('DOGRULAMA', 'Reddedilmiş mizan analiz edilemez. Yeni bir taslak oluşturun.');

  // Remembered so that `storeRun` can tell a run made in the meantime from one that was there
  // already.
  const formerId = runOf(ctx, trialBalance)?.id;
  const compareRun = compareRunId ? requireRunOf(ctx, trialBalance, compareRunId) : undefined;
  const prepared = await prepareAnalysis(ctx.db, trialBalance, { acceptWarnings, compareRun });
  // Results of an earlier check are used if they still fit what was prepared; only otherwise is a
  // job run under `jobId`.
  const checked = await takeChecked(ctx.db, prepared);
  const records = checked ?? (await computed(runtime, jobId, ctx, prepared));
  const statements = await writeSourcesAhead(rows, records.statements);
  return { version: trialBalance.version, formerId, prepared, records, statements };
}

async function computed(
  runtime: AnalizRuntime,
  jobId: string,
  ctx: HandlerContext,
  prepared: PreparedAnalysis,
): Promise<AnalysisRecords> {
  // The job belongs to the user as well as to its id, which is how its status and cancellation
  // find it. A blocked answer becomes an error, so no run is stored for it.
  const answer = await computeAsJob(runtime, jobId, ctx.requireUser().id, prepared);
  if (answer.blocked) throw blockedError(answer);
  return answer.records;
}

/** The period's latest run, when it was made from this trial balance. */
function runOf(
  { db }: HandlerContext,
  { id, companyId, periodId }: TrialBalanceRow,
): AnalysisRunRow | undefined {
  // The search is by period, so once another trial balance of the same period has the latest run,
  // this one counts as having none.
  const latest = latestRunForPeriod(db, companyId, periodId);
  return latest?.trialBalanceId === id ? latest : undefined;
}

function requireRunOf(ctx: HandlerContext, { companyId }: TrialBalanceRow, runId: string): AnalysisRunRow {
  // A run of another company is refused even if the user may see it, since its figures would be no
  // basis for comparison.
  const run = requireRun(ctx, runId);
  if (run.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Karşılaştırma çalıştırması aynı şirkete ait olmalıdır.');
  return run;
}

/**
 * Stores the prepared results as a run, or returns the summary of a run that already answers the
 * request.
 */
export function storeRun(
  { deps }: AnalizRuntime,
  { trialBalanceId, compareRunId, warningReason }: StartInput,
  ctx: HandlerContext,
  ready: ReadyRun,
) {
  if (ready.existing) return runSummary(ctx.db, ready.existing);
  const { version, formerId, prepared, records, statements } = ready;
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  // Any change since preparation makes the results outdated, so they are not stored.
  if (trialBalance.version !== version) {
    // Another analysis, such as the automatic one of newly loaded data, was faster: its run is the answer.
    const faster = trialBalance.status === 'analiz_edildi' && !compareRunId && runOf(ctx, trialBalance);
    // If run 1 was there at preparation and run 2 is the latest now, run 2 is returned. If run 1
    // is still the latest, something else changed the trial balance and the user has to start
    // again. A start with a chosen comparison run gets the conflict too, as the faster run may
    // have been compared with another.
    if (faster && faster.id !== formerId) return runSummary(ctx.db, faster);
    throw new ZvError('SURUM_CAKISMASI', 'Mizan analiz sürerken değişti. Analizi yeniden başlatın.');
  }
  // `startedAt` is the time of this request and `finishedAt` is read from the clock only now.
  const run = persistRun(ctx.repo, {
    trialBalance,
    prepared,
    records,
    statements,
    warningReason,
    startedAt: ctx.now,
    startedBy: ctx.repo.userId,
    finishedAt: deps.yonetim.clock().toISOString(),
    onAlerts: (count) => ctx.emit('alert.raised', { count }),
  });
  const { id, companyId, periodId, runNo, periodLabel } = run;
  auditRecord(ctx, {
    table: 'analysis_runs',
    id,
    companyId,
    after: { trialBalanceId, runNo, periodLabel },
    reason: warningReason,
  });
  // Tells listeners that both the analyses and the findings of this period have changed.
  veriDegisti(ctx, { companyId, periodId, turler: ['analiz', 'bulgu'] });
  return runSummary(ctx.db, run);
}
