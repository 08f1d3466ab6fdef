/*
 * Takes an analysis run out of use and repairs what depended on it, in two stages. withdrawRun
 * archives the runs of the trial balance, turns the trial balances of dependent runs back into
 * drafts and returns a Withdrawal. afterWithdrawal takes that Withdrawal and does the slow part:
 * it computes findings again for the run that now counts, starts new analyses where a dependent
 * run was the latest of its period, and judges covenants and KPIs last. The ids in `measured`
 * carry the work from one stage to the other.
 */
import type { AnalysisRunSummary, analizGeriCek } from '#shared/contracts/analiz/analiz.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { requireRun, requireTrialBalance } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { compute } from '../../analiz/runs/compute.ts';
import { judgeCovenants } from '../../banka/covenants/findings.ts';
import { rejectDraft } from '../../belge/drafts/edit.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { type Db, withTransaction } from '../../db/connection.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { analysisRuns, trialBalances } from '../../db/schema/index.ts';
import {
  type AnalysisRunRow,
  getAnalysisRun,
  type LinkedRun,
  latestRunForPeriod,
  latestRunRef,
  noteRunControls,
  runsMeasuredBy,
  runsOfTrialBalance,
} from '../../db/stores/analiz/analysis-runs.ts';
import { giveComparisonsToRun } from '../../db/stores/bulgu/write-findings.ts';
import { evaluateCurrentKpis, evaluateKpiAlerts } from '../../denetim/kpi/evaluate.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { otomatikAnalizBaslat, otomatikAnalizBekle } from './automatic.ts';
import { analizBulgulariniYaz } from './findings.ts';
import { prepareAnalysis } from './prepare.ts';

interface Withdrawal {
  companyId: string;
  periodId: string;
  /** The version that counts again. */
  current: AnalysisRunSummary | null;
  /** Runs that were measured by the withdrawn one, the earliest period first. */
  measured: string[];
}

/** Also those that were measured by them in turn. */
function measuredRuns(db: Db, companyId: string, withdrawn: readonly LinkedRun[]): LinkedRun[] {
  // The map is both the result and the record of what was already seen, so a run reached by two
  // paths is added once and a cycle cannot keep the loop going.
  const known = new Map(withdrawn.map((run) => [run.id, run]));
  // Goes one level deeper per round: with A withdrawn, B measured by A and C measured by B, the
  // rounds find B, then C, then nothing, and the empty list ends the loop.
  for (let next = [...known.keys()]; next.length; ) {
    const found = runsMeasuredBy(db, companyId, next).filter(({ id }) => !known.has(id));
    for (const run of found) known.set(run.id, run);
    next = found.map(({ id }) => id);
  }
  // A Map keeps insertion order and the withdrawn runs went in first, so the slice cuts off
  // exactly those. This relies on their ids being distinct.
  return [...known.values()]
    .slice(withdrawn.length)
    .sort((a, b) => a.periodEnd.localeCompare(b.periodEnd) || a.runNo - b.runNo);
}

/**
 * Archiving is a save with a history entry, so the version passed in has to belong to the same row
 * as the id.
 */
const archive = (repo: RepoContext, { id, version }: Pick<LinkedRun, 'id' | 'version'>, reason: string) =>
  saveWithHistory(analysisRuns, { id, version, archivedAt: repo.now }, repo, reason, { action: 'status' });

/** Takes a trial balance, say that of another company, out of use together with its analyses. */
export function withdrawRun(
  { runId, version, reason }: InputOf<typeof analizGeriCek>,
  ctx: HandlerContext,
): Withdrawal {
  const { db, repo } = ctx;
  const withdrawn = requireRun(ctx, runId);
  const { companyId, periodId, trialBalanceId, runNo } = withdrawn;
  requireActiveCompany(ctx, companyId, 'mizan');
  // Both lists are read before anything is archived, so they describe the state before the
  // withdrawal.
  const own = runsOfTrialBalance(db, trialBalanceId);
  const measured = measuredRuns(db, companyId, own);
  // The run named by the caller is saved with the version the caller sent, its sister runs with
  // the version just read.
  for (const run of own) archive(repo, run.id === runId ? { id: runId, version } : run, reason);
  // As a draft it waits for its new analysis, whatever happens to this one.
  for (const { id, periodId: measuredIn, trialBalanceId: waiting } of measured)
    if (latestRunRef(db, companyId, measuredIn)?.id === id)
      saveWithHistory(
        trialBalances,
        { id: waiting, version: requireTrialBalance(ctx, waiting).version, status: 'taslak' },
        repo,
        `Karşılaştırıldığı analiz geri çekildi: ${reason}`,
        { action: 'status' },
      );
  // Read after the saves above, so that rejectDraft gets the version the row has now.
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  rejectDraft(ctx, trialBalance, trialBalance.version, reason);
  giveComparisonsToRun(db, withdrawn, trialBalance.createdAt);
  auditRecord(ctx, {
    table: 'analysis_runs',
    id: runId,
    companyId,
    before: { archived: false },
    after: { archived: true, trialBalanceId, runNo },
    reason,
  });
  veriDegisti(ctx, { companyId, periodId, turler: ['analiz', 'bulgu'] });
  // Asked again after the archiving; null means that no analysis is left for the period.
  const current = latestRunForPeriod(db, companyId, periodId);
  if (current) noteRunControls(db, current.id, null);
  return {
    companyId,
    periodId,
    current: current ? runSummary(db, current) : null,
    measured: measured.map(({ id }) => id),
  };
}

/** Lets the version speak that counts again, and replaces the analyses that were measured by the withdrawn one. */
export async function afterWithdrawal(
  runtime: AnalizRuntime,
  ctx: HandlerContext,
  { companyId, periodId, measured }: Withdrawal,
): Promise<void> {
  const { db, handle, repo, user } = ctx;
  const current = latestRunForPeriod(db, companyId, periodId);
  if (current) await findAgain(runtime, ctx, current);
  // The ids come earliest period first, so the new analysis of an earlier period is started before
  // that of a later one.
  for (const id of measured) {
    const run = getAnalysisRun(db, id);
    if (!run) continue;
    // A dependent run that is no longer the latest of its period needs no replacement and is only
    // archived.
    if (latestRunRef(db, companyId, run.periodId)?.id === id) {
      const { trialBalanceId } = run;
      await otomatikAnalizBekle(runtime, trialBalanceId);
      await otomatikAnalizBaslat(runtime, { trialBalanceId, user, clock: runtime.deps.yonetim.clock });
    }
    // Comes after the new analysis was started: if the start throws, the old run stays unarchived.
    withTransaction(handle, () => archive(repo, run, 'Karşılaştırıldığı analiz geri çekildi'));
  }
  // No single period is named, because the dependent runs can lie in periods other than the
  // withdrawn one.
  if (measured.length) veriDegisti(ctx, { companyId, periodId: null, turler: ['analiz', 'bulgu'] });
  // Has to stay last, so that the judgement comes after the new findings and the archiving.
  withTransaction(handle, () => judgeLatestAnalysis(repo, companyId));
}

/** Another analysis has become the company's latest one, or none is left. */
export function judgeLatestAnalysis(repo: RepoContext, companyId: string): void {
  judgeCovenants(repo, companyId);
  evaluateCurrentKpis(repo, companyId);
}

/** The findings of a run aren't kept as they were written, but follow from its trial balance. */
async function findAgain(runtime: AnalizRuntime, ctx: HandlerContext, run: AnalysisRunRow): Promise<void> {
  const trialBalance = requireTrialBalance(ctx, run.trialBalanceId);
  const prepared = await prepareAnalysis(ctx.db, trialBalance, { acceptWarnings: true });
  const answer = await compute(runtime, prepared);
  // A blocked computation leaves before the transaction, so nothing is written for the run.
  if (answer.blocked) return;
  // Findings and KPI alerts come from the same answer and are written together or not at all.
  withTransaction(ctx.handle, () => {
    analizBulgulariniYaz(ctx.repo, run, answer.records);
    evaluateKpiAlerts(ctx.repo, run, answer.records.ratios);
  });
}
