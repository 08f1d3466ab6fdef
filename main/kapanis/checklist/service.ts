import { enflasyonBulgulari, kapanisBulgulari } from '#engine/bulgu/of-views.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { analizEnflasyonEtkisi, analizKapanisKontrol } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { fxRatesTrace } from '../../db/stores/kur/fx-rates.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { buildEnflasyonView } from '../enflasyon/view.ts';
import { revaluationKey } from '../kur-degerleme/record.ts';
import { buildKapanisView } from './view.ts';

export function registerKapanisHandlers(router: Router): void {
  router.handle(analizKapanisKontrol, closingChecklist);
  router.handle(analizEnflasyonEtkisi, inflationEffect);
  offerRunControl({
    ad: 'Kapanış kontrolü',
    okunan: ({ db, company, period }) => [
      getSettingRow(db, revaluationKey({ companyId: company.id, periodId: period.id }))?.version,
      fxRatesTrace(db, period.endDate),
    ],
    hazirla:
      ({ id: runId }, ctx) =>
      () =>
        closingChecklist({ runId }, ctx),
  });
  offerRunControl({
    ad: 'Enflasyon muhasebesi',
    hazirla:
      ({ id: runId }, ctx) =>
      () =>
        inflationEffect({ runId }, ctx),
  });
}

function closingChecklist(request: InputOf<typeof analizKapanisKontrol>, ctx: HandlerContext) {
  const view = buildKapanisView(ctx, request);
  if (view.run && view.state === 'var')
    writeViewFindings(ctx, view.run, { sourceType: 'kapanis', items: kapanisBulgulari(view) });
  return view;
}

function inflationEffect({ runId }: InputOf<typeof analizEnflasyonEtkisi>, ctx: HandlerContext) {
  const view = buildEnflasyonView(ctx, runId);
  if (view.checks.length)
    writeViewFindings(ctx, view.run, { sourceType: 'enflasyon', items: enflasyonBulgulari(view) });
  return view;
}
