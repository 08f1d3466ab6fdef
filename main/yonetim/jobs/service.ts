/*
 * Registers the built-in jobs, then answers two routes: one lists the jobs with their latest runs,
 * the other runs a job at once. Both pass a run's message through the caller's scope before giving
 * it out.
 */
import { islerList, islerRun } from '#shared/contracts/yonetim/isler.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { jobLogStatusOf, listJobLogs } from '../../db/stores/jobs-log.ts';
import { type JobRunResult, jobMessageFor } from '../../jobs/job.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerYonetimJobs } from './built-in-jobs.ts';

const SHOWN_RUNS = 50;

export function registerIslerService(router: Router, { yonetim, database, logger }: ServiceDeps): void {
  const { scheduler } = yonetim;
  registerYonetimJobs(yonetim, database, logger);
  const notFound = () => new ZvError('BULUNAMADI', bulunamadiIletisi('İş'));
  router.handle(islerList, (_input, { db, scope }) => ({
    jobs: scheduler.list(scope),
    runs: listJobLogs(db, SHOWN_RUNS).map((run) => ({
      ...run,
      message: jobMessageFor(scope, run),
      status: jobLogStatusOf(run),
    })),
  }));
  router.handle(
    islerRun,
    ({ jobId }, ctx, { ok, status, message, notes }: JobRunResult) => {
      // Read after the run has ended, so the answer carries the job as the run left it.
      const job = scheduler.list(ctx.scope).find(({ id }) => id === jobId);
      if (!job) throw notFound();
      // The row names no company, so everybody reads it.
      auditRecord(ctx, { table: 'jobs_log', id: jobId, after: { ok, status, message } });
      return { ok, status, message: jobMessageFor(ctx.scope, { message, notes }), job };
    },
    {
      // The run is awaited here, and its result reaches the handler above as the third argument.
      // An unknown id is refused before anything runs.
      async prepare({ jobId }) {
        if (!scheduler.has(jobId)) throw notFound();
        return scheduler.runNow(jobId);
      },
    },
  );
}
