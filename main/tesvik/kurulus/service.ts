/*
 * Connects the formation contracts to their handlers and offers the report with its summary. Reads
 * are put together here, by passing loaded rows to the view builders; writes go straight to the
 * functions that guard and save them. It has to be called once with the router before the
 * contracts can be answered.
 */
import {
  kurulusAdimKaydet,
  kurulusAsamaDegistir,
  kurulusBaslat,
  kurulusDetay,
  kurulusDevamKaydet,
  kurulusDurumDegistir,
  kurulusSurecKaydet,
  kurulusSurecler,
} from '#shared/contracts/tesvik/kurulus/processes.ts';
import { KURULUS_REPORT_CODE } from '#shared/tesvik/kurulus/vocabulary.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import { companiesOf, loadProcess } from './processes.ts';
import {
  requireProcess,
  saveDevam,
  saveProcess,
  saveStep,
  setPhase,
  setProcessStatus,
  startProcess,
} from './records.ts';
import { kurulusEvaluation, kurulusReport } from './report.ts';
import { buildDetayView, buildSureclerView } from './views.ts';

export function registerKurulusService(router: Router): void {
  // Without a company the list covers those in the caller's scope.
  router.handle(kurulusSurecler, ({ companyId, includeArchived }, ctx) =>
    buildSureclerView(ctx.db, { companyIds: companiesOf(ctx, companyId), includeArchived }),
  );
  // Uses the guard that checks the owner alone, so archived and ended processes can still be
  // opened.
  router.handle(kurulusDetay, (input, ctx) =>
    buildDetayView(ctx.db, loadProcess(ctx.db, requireProcess(ctx, input))),
  );
  router.handle(kurulusBaslat, startProcess);
  router.handle(kurulusSurecKaydet, saveProcess);
  router.handle(kurulusAsamaDegistir, setPhase);
  router.handle(kurulusAdimKaydet, saveStep);
  router.handle(kurulusDevamKaydet, saveDevam);
  router.handle(kurulusDurumDegistir, setProcessStatus);
  offerReports(kurulusReport);
  // Registered under the code of the report, which is what ties the summary to it.
  registerOzetSaglayici(KURULUS_REPORT_CODE, kurulusEvaluation);
}
