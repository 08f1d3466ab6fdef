/*
 * Connects the contracts for checking, starting, withdrawing and listing analyses, and for
 * following their jobs, to the functions that do the work. Check and start do their asynchronous
 * part in `prepare`, whose result reaches the handler as its third argument. Work that depends on
 * the stored outcome runs in `finish`.
 */
import {
  analizBaslat,
  analizCalistirmalar,
  analizGeriCek,
  analizOzet,
} from '#shared/contracts/analiz/analiz.ts';
import { analizIsDurum, analizIsIptal } from '#shared/contracts/analiz/analiz-is.ts';
import { yuklemeKontrol } from '#shared/contracts/belge/analiz-yukleme.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { runSummaries } from '../../analiz/context/summaries.ts';
import { runDetail } from '../../analiz/runs/detail.ts';
import { karsilastirmaArdindan } from '../../belge/comparisons.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { dryRun } from './dry-run.ts';
import { prepareStart, storeRun } from './start.ts';
import { afterWithdrawal, withdrawRun } from './withdraw.ts';

export function registerRunHandlers(runtime: AnalizRuntime): void {
  const { router, jobs } = runtime;
  // The dry run happens entirely in `prepare`; the handler only passes its findings on.
  router.handle(yuklemeKontrol, (_input, _ctx, found: Awaited<ReturnType<typeof dryRun>>) => found, {
    prepare: (input, ctx) => dryRun(runtime, input, ctx),
  });
  router.handle(
    analizBaslat,
    (input, ctx, ready: Awaited<ReturnType<typeof prepareStart>>) => storeRun(runtime, input, ctx, ready),
    {
      prepare: (input, ctx) => prepareStart(runtime, input, ctx),
      // Gives back the rows that `prepareStart` wrote ahead of the run.
      release: ({ rows }) => rows.release(),
      async finish(_input, ctx, run) {
        // The comparison needs the id of the run, so it can't come before `storeRun`.
        await karsilastirmaArdindan(ctx, run.periodId, ['mizan_yevmiye', 'mali_tablo_mizan'], run.id);
        return run;
      },
    },
  );
  router.handle(analizGeriCek, withdrawRun, {
    async finish(_input, ctx, withdrawn) {
      await afterWithdrawal(runtime, ctx, withdrawn);
      return withdrawn;
    },
  });
  router.handle(analizCalistirmalar, ({ companyId }, { db }) => runSummaries(db, companyId));
  router.handle(analizOzet, ({ runId }, ctx) => runDetail(ctx, requireRun(ctx, runId)));
  // Jobs are looked up by job id and user id together, here and for cancelling.
  router.handle(analizIsDurum, ({ jobId }, ctx) => jobs.status(jobId, ctx.requireUser().id));
  router.handle(analizIsIptal, ({ jobId }, ctx) => jobs.cancel(jobId, ctx.requireUser().id));
}
