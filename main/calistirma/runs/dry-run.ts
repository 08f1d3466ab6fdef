/*
 * Computes an analysis ahead of its real start and keeps the result, so that a start with the same
 * input can take it over instead of computing again. `dryRun` prepares, hashes the preparation,
 * computes, and remembers hash and records under the database. `takeChecked` hashes the
 * preparation it is given and hands the records out when both hashes agree. One result is held per
 * database, so a newer check replaces an older one.
 */
import { createHash } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import type { AnalysisRecords } from '#engine/calistirma/records/analysis-records.ts';
import { isPacked } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import { checkDto } from '#shared/belge/taninma/kontroller/check.ts';
import type { yuklemeKontrol } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { toWire } from '#shared/wire/worker-wire.ts';
import { requireTrialBalance } from '../../analiz/context/records.ts';
import { computeAsJob } from '../../analiz/runs/compute.ts';
import { olderMonthsText } from '../../analiz/runs/corrected-uploads.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import type { Db } from '../../db/connection.ts';
import type { HandlerContext } from '../../router/context.ts';
import { type PreparedAnalysis, prepareAnalysis } from './prepare.ts';

interface Checked {
  /**
   * Hash from `traceOf` of the preparation that the records were computed from.
   */
  trace: string;
  records: AnalysisRecords;
}

/** The analysis that was computed for the last check: mostly its user starts it next. */
const lastChecked = new WeakMap<Db, Checked>();

/**
 * Leaves the options out of the hash, since a check is prepared with warnings accepted and must
 * still match a start that does not accept them. The three sets of lines are hashed after the
 * rest, packed ones part by part and others as one JSON text.
 */
async function traceOf({ input, context }: PreparedAnalysis): Promise<string> {
  const { options: _, lines, openingLines, comparativeLines, ...rest } = input;
  const hash = createHash('sha256').update(JSON.stringify(toWire({ rest, context })));
  for (const own of [lines, openingLines, comparativeLines]) {
    for (const part of isPacked(own) ? own : [JSON.stringify(toWire(own))]) {
      hash.update(part);
      // Hashing blocks the event loop, so other work gets a turn after each part.
      await setImmediate();
    }
  }
  return hash.digest('hex');
}

const openWarnings = ({ checks }: AnalysisRecords): string[] =>
  checks.filter(({ passed, severity }) => !passed && severity === 'WARNING').map(({ message }) => message);

/** What the last check computed, when the analysis would compute the same. */
export async function takeChecked(db: Db, prepared: PreparedAnalysis): Promise<AnalysisRecords | undefined> {
  const checked = lastChecked.get(db);
  if (!checked || checked.trace !== (await traceOf(prepared))) return undefined;
  // The records were computed with warnings accepted, so they may not serve a start that has not
  // accepted them. The entry stays, and a later start that accepts can still use it.
  if (!prepared.input.options.acceptWarnings && openWarnings(checked.records).length) return undefined;
  // Each result is handed out once.
  lastChecked.delete(db);
  return checked.records;
}

/** Computes the analysis without storing it, and tells what would stand in its way. */
export async function dryRun(
  runtime: AnalizRuntime,
  { trialBalanceId, jobId }: InputOf<typeof yuklemeKontrol>,
  ctx: HandlerContext,
): Promise<ResultOf<typeof yuklemeKontrol>> {
  const trialBalance = requireTrialBalance(ctx, trialBalanceId);
  // Accepting the warnings here lets the computation go through, so that they can be listed as
  // reasons.
  const prepared = await prepareAnalysis(ctx.db, trialBalance, { acceptWarnings: true });
  const trace = await traceOf(prepared);
  const answer = await computeAsJob(runtime, jobId, ctx.requireUser().id, prepared);
  // A blocked answer has no records to keep. An older entry then stays, but is only taken when its
  // own hash matches.
  if (!answer.blocked) lastChecked.set(ctx.db, { trace, records: answer.records });
  // Two failed checks of severity WARNING in an answer that is not blocked give two reasons,
  // `blocking` false and `requiresAcceptance` true.
  const reasons = answer.blocked ? answer.reasons : openWarnings(answer.records);
  const { previousRun, thresholds, parameters } = prepared;
  const checks = (answer.blocked ? answer.checks : answer.records.checks).map(checkDto);
  // Added as an INFO check after the reasons were drawn, so it neither blocks nor asks for
  // acceptance.
  const message = olderMonthsText(ctx.db, trialBalance);
  return {
    checks: message
      ? [...checks, { code: 'SONRAKI_AYLAR_ESKI', severity: 'INFO', passed: false, message, detail: null }]
      : checks,
    blocking: answer.blocked,
    requiresAcceptance: !answer.blocked && reasons.length > 0,
    reasons,
    previousRun: previousRun && {
      runId: previousRun.id,
      periodLabel: previousRun.periodLabel,
      runNo: previousRun.runNo,
    },
    thresholds,
    parameters,
  };
}
