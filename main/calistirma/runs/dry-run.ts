import { checkDto } from '#shared/belge/taninma/kontroller/check.ts';
import type { yuklemeKontrol } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { requireTrialBalance } from '../../analiz/context/records.ts';
import { computeAsJob } from '../../analiz/runs/compute.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import type { HandlerContext } from '../../router/context.ts';
import { prepareAnalysis } from './prepare.ts';

/** Computes the analysis without storing it, and tells what would stand in its way. */
export async function dryRun(
  runtime: AnalizRuntime,
  { trialBalanceId, jobId }: InputOf<typeof yuklemeKontrol>,
  ctx: HandlerContext,
): Promise<ResultOf<typeof yuklemeKontrol>> {
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  const prepared = prepareAnalysis(ctx.db, trialBalance, { acceptWarnings: false });
  const answer = await computeAsJob(runtime, jobId, ctx.requireUser().id, prepared);
  const { previousRun, thresholds, parameters } = prepared;
  return {
    checks: (answer.blocked ? answer.checks : answer.records.checks).map(checkDto),
    blocking: answer.blocked && !answer.requiresAcceptance,
    requiresAcceptance: answer.blocked && answer.requiresAcceptance,
    reasons: answer.blocked ? answer.reasons : [],
    previousRun: previousRun && {
      runId: previousRun.id,
      periodLabel: previousRun.periodLabel,
      runNo: previousRun.runNo,
    },
    thresholds,
    parameters,
  };
}
