/*
 * Registers the handlers for a company's run summaries and for the status and cancelling of a job;
 * both job handlers call requireUser and pass that user's id on beside the jobId.
 */
import { analizCalistirmalar } from '#shared/contracts/analiz.ts';
import { analizIsDurum, analizIsIptal } from '#shared/contracts/analiz-is.ts';
import { runSummaries } from '../context/summaries.ts';
import type { AnalizRuntime } from '../runtime.ts';

export function registerRunHandlers({ router, jobs }: AnalizRuntime): void {
  router.handle(analizCalistirmalar, ({ companyId }, { db }) => runSummaries(db, companyId));
  router.handle(analizIsDurum, ({ jobId }, ctx) => jobs.status(jobId, ctx.requireUser().id));
  router.handle(analizIsIptal, ({ jobId }, ctx) => jobs.cancel(jobId, ctx.requireUser().id));
}
