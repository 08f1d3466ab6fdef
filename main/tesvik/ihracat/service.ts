/*
 * Connects the export incentive contracts to the code that answers them. Reads build a view from
 * the database as of the request's day, while saves and status changes go straight to their
 * functions. The report is registered in the same call, so one call at start-up sets up the whole
 * area.
 */
import { ihracDurumDegistir } from '#shared/contracts/tesvik/ihracat/operations.ts';
import { ihracHizmet, ihracHizmetKaydet } from '#shared/contracts/tesvik/ihracat/services.ts';
import {
  ihracDestekKaydet,
  ihracDestekler,
  ihracKullanimKaydet,
  ihracProfilKaydet,
  ihracProfiller,
  ihracUluslararasiKaydet,
} from '#shared/contracts/tesvik/ihracat/supports.ts';
import { todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { viewOptions } from '../girisim/service.ts';
import { saveIntl, saveProfile, saveService, saveSupport, saveUsage } from './records.ts';
import { registerIhracReport } from './report.ts';
import { buildHizmetView } from './service-view.ts';
import { setIhracStatus } from './status.ts';
import { buildDesteklerView, buildProfillerView } from './views.ts';

export function registerIhracService(router: Router): void {
  registerIhracReport();
  // This view is about one company, which is checked before anything is built. The two list views
  // below take their companies from viewOptions instead and can span several.
  router.handle(ihracHizmet, (input, ctx) => {
    requireCompany(ctx.db, input.companyId);
    return buildHizmetView(ctx.db, { ...input, today: todayOf(ctx) });
  });
  router.handle(ihracDestekler, (input, ctx) => buildDesteklerView(ctx.db, viewOptions(input, ctx)));
  router.handle(ihracProfiller, (input, ctx) => buildProfillerView(ctx.db, viewOptions(input, ctx)));
  router.handle(ihracHizmetKaydet, saveService);
  router.handle(ihracDestekKaydet, saveSupport);
  router.handle(ihracKullanimKaydet, saveUsage);
  router.handle(ihracUluslararasiKaydet, saveIntl);
  router.handle(ihracProfilKaydet, saveProfile);
  router.handle(ihracDurumDegistir, setIhracStatus);
}
