/*
 * Serves the direct cash flow view of a stored run, which requireRun first looks up and checks for
 * company access.
 */
import { analizNakitAkimDogrudan } from '#shared/contracts/analiz-nakit.ts';
import type { Router } from '../../router/router.ts';
import { requireRun } from '../context/records.ts';
import { directCashflowView } from './direct.ts';

export function registerNakitAkimHandlers(router: Router): void {
  router.handle(analizNakitAkimDogrudan, ({ runId }, ctx) =>
    directCashflowView(ctx.db, requireRun(ctx, runId)),
  );
}
