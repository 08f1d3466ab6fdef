/*
 * Connects the incentive contracts to their handlers: writes go to the save functions and the
 * status change, reads to the view builders. Each read first turns its input and request context
 * into the same view options, so the views agree on companies, archive and day. Registration also
 * adds the alert scanner and the report.
 */
import {
  girisFinansmanKaydet,
  girisPayKaydet,
  girisRozetKaydet,
} from '#shared/contracts/tesvik/girisim/financing.ts';
import {
  girisFikriHakKaydet,
  girisFikriHaklar,
  girisIpGelirKaydet,
  girisIpGorevKaydet,
} from '#shared/contracts/tesvik/girisim/intellectual-property.ts';
import {
  girisYatirimKaydet,
  girisYukumluluk,
  girisYukumlulukKaydet,
} from '#shared/contracts/tesvik/girisim/obligations.ts';
import { girisDurumDegistir, girisGirisimler } from '#shared/contracts/tesvik/girisim/operations.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { girisAlertScanner } from './alerts.ts';
import { buildFikriHaklarView } from './ip-view.ts';
import { buildYukumlulukView } from './obligation-view.ts';
import {
  saveAsset,
  saveBadge,
  saveDeal,
  saveIncome,
  saveInvestment,
  saveObligation,
  saveShare,
  saveTask,
} from './records.ts';
import { registerGirisReport } from './report.ts';
import { buildGirisimlerView } from './startup-view.ts';
import { setGirisStatus } from './status.ts';
import type { ViewOptions } from './summary.ts';

interface Scope {
  companyId?: string | undefined;
  includeArchived: boolean;
}

/**
 * Resolves the optional company against what the caller can reach, so a view receives a list of
 * companies and not the raw input. The day comes from the context, which lets tests move it.
 */
export const viewOptions = ({ companyId, includeArchived }: Scope, ctx: HandlerContext): ViewOptions => ({
  companyIds: companyIdsInReach(ctx, companyId),
  includeArchived,
  today: todayOf(ctx),
});

export function registerGirisService(router: Router, { yonetim }: ServiceDeps): void {
  yonetim.alerts.registerScanner(girisAlertScanner);
  registerGirisRecordHandlers(router);
  registerGirisReport();
  registerGirisOverview(router);
  router.handle(girisFikriHaklar, (input, ctx) => buildFikriHaklarView(ctx.db, viewOptions(input, ctx)));
  router.handle(girisYukumluluk, (input, ctx) => buildYukumlulukView(ctx.db, viewOptions(input, ctx)));
}

/**
 * Exported separately, so this one view can be registered without the record handlers, the scanner
 * or the report.
 */
export const registerGirisOverview = (router: Router): void =>
  router.handle(girisGirisimler, (input, ctx) => buildGirisimlerView(ctx.db, viewOptions(input, ctx)), {
    aside: true,
  });

/**
 * The functions are passed as they are, so each must accept the router's input and context in that
 * order. Archiving and restoring go through a single handler for every kind of record.
 */
function registerGirisRecordHandlers(router: Router): void {
  router.handle(girisFinansmanKaydet, saveDeal);
  router.handle(girisRozetKaydet, saveBadge);
  router.handle(girisPayKaydet, saveShare);
  router.handle(girisYukumlulukKaydet, saveObligation);
  router.handle(girisYatirimKaydet, saveInvestment);
  router.handle(girisFikriHakKaydet, saveAsset);
  router.handle(girisIpGelirKaydet, saveIncome);
  router.handle(girisIpGorevKaydet, saveTask);
  router.handle(girisDurumDegistir, setGirisStatus);
}
