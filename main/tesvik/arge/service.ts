/*
 * Connects the Ar-Ge contracts to their handlers on the router. Record saves go straight to
 * functions that take the request and its context. The larger views and the finalising of a period
 * first run a prepare step, whose result is there by the time the handler runs. Calculations that
 * depend on the date or the legal parameters get both through one Moment, taken from the context
 * of the request.
 */
import { setImmediate } from 'node:timers/promises';
import {
  argeIndDurumDegistir,
  argeIndMerkezKaydet,
  argeIndMerkezOlayKaydet,
  argeIndMerkezPersonelAl,
  argeIndMerkezPersonelKaydet,
} from '#shared/contracts/tesvik/arge/centers.ts';
import { argeIndGiderSinifiKaydet, argeIndHibeEtkisiKaydet } from '#shared/contracts/tesvik/arge/expenses.ts';
import {
  argeIndDonemKaydet,
  argeIndDonemKesinlestir,
  argeIndGostergeKaydet,
} from '#shared/contracts/tesvik/arge/periods.ts';
import { argeIndProjeBagiKaydet, argeIndSiparisKaydet } from '#shared/contracts/tesvik/arge/projects.ts';
import {
  type ArgeHarcamaView,
  type ArgeHesapView,
  argeIndHarcama,
  argeIndHesap,
  argeIndMerkezler,
  argeIndMutabakat,
} from '#shared/contracts/tesvik/arge/views.ts';
import { withPauses } from '#shared/data/steps.ts';
import { argeIndPeriods, destekProjects } from '../../db/schema/index.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { argeAlertScanner } from './alerts.ts';
import { buildHarcamaView, type Moment } from './base-view.ts';
import { buildMerkezlerView } from './centers-view.ts';
import { finalizePeriod, prepareResult } from './finalize.ts';
import { buildMutabakatView } from './grants-view.ts';
import {
  saveCenter,
  saveCenterEvent,
  saveCenterStaff,
  saveExpenseClass,
  saveGrantEffect,
  saveIndicator,
  saveOrder,
  savePeriod,
  saveProjectLink,
  takeKnownStaff,
} from './records.ts';
import { registerArgeReport } from './report.ts';
import { buildHesapView } from './settled.ts';
import { setArgeStatus } from './status.ts';

/**
 * Taken once per request, as the arguments of a builder are evaluated before it starts. Date and
 * parameter set thus stay the same through a calculation, even when it pauses midway.
 */
const momentOf = (ctx: HandlerContext): Moment => ({
  today: todayOf(ctx),
  set: legalParameterSet(ctx.db).set,
});

export const registerArgeCenters = (router: Router): void =>
  router.handle(
    argeIndMerkezler,
    ({ companyId, includeArchived }, ctx) =>
      buildMerkezlerView(ctx.db, {
        companyIds: companyIdsInReach(ctx, companyId),
        includeArchived,
        ...momentOf(ctx),
      }),
    { aside: true },
  );

export function registerArgeIndService(router: Router, { yonetim }: ServiceDeps): void {
  yonetim.alerts.registerScanner(argeAlertScanner);
  registerArgeReport();
  registerArgeIndRecordHandlers(router);
  registerArgeCenters(router);
  // The handler only returns what prepare has built. The building is done in steps, and each pause
  // waits on setImmediate, which lets the event loop take up other pending work before the next
  // step.
  router.handle(argeIndHarcama, (_input, _ctx, view: ArgeHarcamaView) => view, {
    prepare: (input, ctx) => withPauses(buildHarcamaView(ctx.db, input, momentOf(ctx)), setImmediate),
  });
  router.handle(argeIndMutabakat, (input, ctx) => {
    const { companyId, projectId } = input;
    // A request without a project skips this check. With one, the project is looked up together
    // with the company of the request, so a project id of another company does not pass.
    if (projectId) requireOwned(ctx, destekProjects, { id: projectId, companyId }, 'Proje');
    return buildMutabakatView(ctx.db, input, todayOf(ctx));
  });
  router.handle(argeIndHesap, (_input, _ctx, view: ArgeHesapView) => view, {
    prepare({ companyId, periodId: id }, ctx) {
      // Ownership is settled before the calculation is created, so a refused request costs no
      // calculation. The row read here is the one the whole view is built from.
      const period = requireOwned(ctx, argeIndPeriods, { id, companyId }, 'Dönem');
      return withPauses(buildHesapView(ctx.db, period, momentOf(ctx)), setImmediate);
    },
  });
}

function registerArgeIndRecordHandlers(router: Router): void {
  router.handle(argeIndMerkezKaydet, saveCenter);
  router.handle(argeIndMerkezOlayKaydet, saveCenterEvent);
  router.handle(argeIndMerkezPersonelKaydet, saveCenterStaff);
  router.handle(argeIndMerkezPersonelAl, takeKnownStaff);
  router.handle(argeIndProjeBagiKaydet, saveProjectLink);
  router.handle(argeIndSiparisKaydet, saveOrder);
  router.handle(argeIndGiderSinifiKaydet, saveExpenseClass);
  router.handle(argeIndHibeEtkisiKaydet, saveGrantEffect);
  router.handle(argeIndDonemKaydet, savePeriod);
  router.handle(argeIndGostergeKaydet, saveIndicator);
  // Finalising needs a calculated result, so prepareResult works it out beforehand with the same
  // kind of Moment that the views use. The other handlers in this function need no such step.
  router.handle(argeIndDonemKesinlestir, finalizePeriod, {
    prepare: (request, ctx) => prepareResult(request, ctx, momentOf(ctx)),
  });
  // One contract serves all kinds of record here; the target named in the request decides which
  // table is changed.
  router.handle(argeIndDurumDegistir, setArgeStatus);
}
