/*
 * Joins declarations to the rest of the program in two ways. It fills slots that the analysis,
 * document and tax folders own with functions from this folder, so that code there can reach them
 * through the slot instead of importing them. It also binds each declaration contract to its
 * handler on the router. Listing is the one request answered here; the others go to imported
 * handlers.
 */
import { setImmediate } from 'node:timers/promises';
import { beyannameAyristir } from '#shared/beyanname/reading/read-declaration.ts';
import { DECLARATION_STATUSES } from '#shared/beyanname/records/statuses.ts';
import { type AnnexView, uyumBeyanname } from '#shared/contracts/beyanname/annex.ts';
import {
  beyannameDosyaOku,
  beyannameHesaptanTuret,
  beyannameKaydet,
  beyannameListe,
  beyannameSil,
} from '#shared/contracts/beyanname/beyanname.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { withPauses } from '#shared/data/steps.ts';
import { filedIncome } from '../../analiz/defter/filed-income.ts';
import { filedVat } from '../../analiz/defter/filed-vat.ts';
import { declarationReader } from '../../belge/declarations/read-totals.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireUyumRun } from '../../uyum/compliance/run.ts';
import { declaredTaxes } from '../../vergi/girdiler/declared.ts';
import { createAnnexReport } from '../annex/report.ts';
import { beyannameInSteps } from '../annex/view.ts';
import {
  beyanEdilenKdv,
  beyanEdilenKdvDevri,
  changedBeforeGap,
  filedReturns,
  tahminEdilenKdvDevri,
} from './carried-vat.ts';
import { filedIncomeReturns } from './filed-income.ts';
import { hesaptanTuret } from './from-calculation.ts';
import { beyanEdilenZarar } from './past-losses.ts';
import { beyanEdilenGeciciVergi, bookedGeciciVergi, oncekiGeciciVergi } from './provisional-tax.ts';
import { dosyaHazirla, dosyaOkumaSonucu } from './read-file.ts';
import { reducedRateRefund } from './reduced-rate-refund.ts';
import { changeDeclarationStatus, saveDeclaration } from './save.ts';
import { declarationViewer } from './view.ts';

export function registerBeyannameService(router: Router, deps: ServiceDeps): void {
  offerReports(createAnnexReport());
  declarationReader.provide({ read: beyannameAyristir });
  filedVat.provide({ of: filedReturns, estimatedCarry: tahminEdilenKdvDevri });
  filedIncome.provide({ of: filedIncomeReturns });
  // The functions are handed over uncalled, so registering computes no tax figure; the work
  // happens when a consumer calls one with its own arguments.
  declaredTaxes.provide({
    gecici: beyanEdilenGeciciVergi,
    oncekiGecici: oncekiGeciciVergi,
    defterdekiGecici: bookedGeciciVergi,
    zarar: beyanEdilenZarar,
    kdv: beyanEdilenKdv,
    kdvDevri: beyanEdilenKdvDevri,
    yillikKdvIadesi: reducedRateRefund,
    kdvBosluktanOnce: changedBeforeGap,
  });
  // The handler only passes on the view, since `prepare` has already built it.
  router.handle(uyumBeyanname, (_input, _ctx, view: AnnexView) => view, {
    // The run is resolved from `runId` before the first step is made. `setImmediate` is the
    // promise form from `node:timers/promises`, which can be awaited to give the event loop a
    // turn; the global one takes a callback and wouldn't do here.
    prepare: ({ runId }, ctx) =>
      withPauses(beyannameInSteps(ctx.db, requireUyumRun(ctx, runId)), setImmediate),
  });
  router.handle(beyannameListe, listOfCompany);
  router.handle(beyannameKaydet, saveDeclaration);
  router.handle(beyannameSil, changeDeclarationStatus);
  router.handle(beyannameHesaptanTuret, hesaptanTuret);
  // `deps` is bound here by closure, as `prepare` takes neither the input nor the context.
  router.handle(beyannameDosyaOku, dosyaOkumaSonucu, { prepare: () => dosyaHazirla(deps) });
}

/**
 * `includeArchived` is split off because the store is asked for statuses, not for this flag.
 */
function listOfCompany({ includeArchived, ...filter }: InputOf<typeof beyannameListe>, ctx: HandlerContext) {
  // A missing flag counts as false: everything but `arsiv` is listed.
  const statuses = DECLARATION_STATUSES.filter((status) => includeArchived || status !== 'arsiv');
  const rows = listDeclarations(ctx.db, { ...filter, statuses });
  // The viewer is made once from the whole list, then applied to each row in the store's order.
  return rows.map(declarationViewer(ctx, filter.companyId, rows));
}
