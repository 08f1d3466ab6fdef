import { enflasyonBulgulari, kapanisBulgulari } from '#engine/bulgu/of-views.ts';
import { analizEnflasyonEtkisi, analizKapanisKontrol } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { writeViewFindings } from '../../calistirma/runs/findings.ts';
import type { Router } from '../../router/router.ts';
import { buildEnflasyonView } from '../enflasyon/view.ts';
import { buildKapanisView } from './view.ts';

export function registerKapanisHandlers(router: Router): void {
  router.handle(analizKapanisKontrol, (request, ctx) => {
    const view = buildKapanisView(ctx, request);
    if (view.run && view.state === 'var')
      writeViewFindings(ctx, view.run, { sourceType: 'kapanis', items: kapanisBulgulari(view) });
    return view;
  });
  router.handle(analizEnflasyonEtkisi, ({ runId }, ctx) => {
    const view = buildEnflasyonView(ctx, runId);
    if (view.checks.length)
      writeViewFindings(ctx, view.run, { sourceType: 'enflasyon', items: enflasyonBulgulari(view) });
    return view;
  });
}
