/*
 * Connects the direct cash flow and the Beneish view to the router, and offers Beneish as a
 * control that can run without a request. The prepare step of both requests does the long
 * computation, with pauses that let other work in, and the handler gets the finished view. The
 * request and the control share the same two Beneish steps, one that computes and one that records
 * findings.
 */
import { setImmediate } from 'node:timers/promises';
import { analizNakitAkimDogrudan, type DirectCashflowDto } from '#shared/contracts/analiz/analiz-nakit.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { analizBeneish, type BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import { withPauses } from '#shared/data/steps.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { beneishBulgusu } from '../../oran/beneish/finding.ts';
import { beneishViewInSteps } from '../../oran/beneish/view.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { directCashflowInSteps } from './direct.ts';

export function registerNakitAkimHandlers(router: Router): void {
  router.handle(analizNakitAkimDogrudan, (_input, _ctx, view: DirectCashflowDto) => view, {
    prepare: ({ runId }, ctx) =>
      withPauses(directCashflowInSteps(ctx.db, requireRun(ctx, runId)), setImmediate),
  });
  router.handle(analizBeneish, recordBeneish, { prepare: beneishOfRun });
  offerRunControl({
    ad: 'Beneish',
    // The view is computed before the write function is returned. That function is synchronous, so
    // the caller can run it inside a transaction that doesn't stay open during the computation.
    async hazirla({ id: runId }, ctx) {
      const view = await beneishOfRun({ runId }, ctx);
      return () => recordBeneish({ runId }, ctx, view);
    },
  });
}

const beneishOfRun = ({ runId }: InputOf<typeof analizBeneish>, ctx: HandlerContext) =>
  withPauses(beneishViewInSteps(ctx.db, requireRun(ctx, runId)), setImmediate);

function recordBeneish(
  { runId }: InputOf<typeof analizBeneish>,
  ctx: HandlerContext,
  view: BeneishDto,
): BeneishDto {
  const items = beneishBulgusu(view);
  // Without items nothing is written, but the view is returned all the same.
  if (items)
    writeViewFindings(ctx, requireRun(ctx, runId), {
      sourceType: 'beneish_benford',
      scopeKey: 'beneish',
      items,
      unjudged: [],
    });
  return view;
}
