/*
 * Hands a prepared analysis to the parse worker and returns its answer, either directly or inside
 * a job. The job path wraps the direct one: it adds the job's abort signal and progress callback
 * and passes failures through `taskFailure`, while a direct caller gets the worker's error as
 * thrown. A refusal is no failure here. It comes back as an answer with `blocked` true, which
 * `blockedError` can turn into an error that lists the messages of the failed checks.
 */
import { setImmediate } from 'node:timers/promises';
import { isPacked } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { toWire } from '#shared/wire/worker-wire.ts';
import type { AnalyzeAnswer } from '#workers/parse/analyze.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import type { AnalysisTask } from '../../calistirma/runs/prepare.ts';
import type { ParseOptions } from '../../runtime/threads/parse-worker-client.ts';
import { taskFailure } from '../../runtime/threads/task-errors.ts';

type BlockedAnswer = Extract<AnalyzeAnswer, { blocked: true }>;

/** Runs the prepared analysis on its thread, which takes the packed lines over. */
export async function compute(
  { worker }: AnalizRuntime,
  { input, context }: AnalysisTask,
  options?: ParseOptions,
): Promise<AnalyzeAnswer> {
  const { lines, openingLines, comparativeLines } = input;
  const packed = [lines, openingLines, comparativeLines].flatMap((own) => (isPacked(own) ? own : []));
  // Tables may share one buffer, and a transfer list that names a buffer twice is rejected, so the
  // Set keeps each once. Lines that aren't packed add nothing here and travel only within the
  // task.
  const given = [...new Set(packed.map(({ buffer }) => buffer))];
  const task = { input: toWire(input), context: toWire(context) };
  const answer = await worker.run('analyze', task, { ...options, given });
  // What follows stores the answer: the window is served before that.
  await setImmediate();
  return answer;
}

/** As a job that its user watches and cancels. */
export const computeAsJob = (
  runtime: AnalizRuntime,
  jobId: string,
  userId: string,
  prepared: AnalysisTask,
): Promise<AnalyzeAnswer> =>
  runtime.jobs.run(jobId, userId, async ({ signal, progress }) => {
    // The `await` inside matters: without it a rejection would bypass this catch and reach the job
    // runner unconverted.
    try {
      return await compute(runtime, prepared, { signal, onProgress: progress });
    } catch (error) {
      throw taskFailure(error);
    }
  });

/** Why an analysis was refused, as its user reads it. */
export const blockedError = ({ requiresAcceptance, reasons, checks }: BlockedAnswer): ZvError =>
  new ZvError(
    'DOGRULAMA',
    requiresAcceptance
      ? 'Veri kalite uyarıları var. Uyarıları inceleyip en az 5 karakterlik gerekçeyle kabul ederek analizi başlatabilirsiniz.'
      : 'Kritik veri hatası nedeniyle analiz durduruldu. Önizleme adımında hatayı düzeltin veya dosyayı yeniden yükleyin.',
    {
      requiresAcceptance,
      reasons,
      checks: checks.filter(({ passed }) => !passed).map(({ message }) => message),
    },
  );
