/*
 * Answers the summary request and offers the matching report. The view is computed in the prepare
 * step, under a read-only context and with a pause between steps, so the handler itself merely
 * passes the finished view on.
 */
import { setImmediate } from 'node:timers/promises';
import { type CompanySummaryView, ozetGetir } from '#shared/contracts/ozet/ozet.ts';
import { withPauses } from '#shared/data/steps.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { readOnlyContext } from '../../rapor/screens/read-context.ts';
import type { Router } from '../../router/router.ts';
import { createGenelOzetReport } from './report.ts';
import { genelOzetInSteps, SUMMARY_READS_ONLY } from './view.ts';

export function registerGenelOzetService(router: Router): void {
  router.handle(ozetGetir, (_input, _ctx, view: CompanySummaryView) => view, {
    prepare: ({ runId }, ctx) =>
      withPauses(genelOzetInSteps(readOnlyContext(ctx, SUMMARY_READS_ONLY), runId), setImmediate),
  });
  offerReports(createGenelOzetReport());
}
