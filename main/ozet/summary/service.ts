import { ozetGetir } from '#shared/contracts/ozet/ozet.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { readOnlyContext } from '../../rapor/screens/read-context.ts';
import type { Router } from '../../router/router.ts';
import { createGenelOzetReport } from './report.ts';
import { buildGenelOzet, SUMMARY_READS_ONLY } from './view.ts';

export function registerGenelOzetService(router: Router): void {
  router.handle(ozetGetir, ({ runId }, ctx) =>
    buildGenelOzet(readOnlyContext(ctx, SUMMARY_READS_ONLY), runId),
  );
  offerReports(createGenelOzetReport());
}
