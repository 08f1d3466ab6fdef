/*
 * Connects the support module to the router: each contract is bound to the function that answers
 * it, and the support report is offered along with its summary entry. One exported function does
 * the registering and passes the router on to the catalogue, record and allocation groups. The
 * handlers hold almost no logic here; they read or save through the neighbouring modules. The
 * project and support lists are the exceptions, since their input must first be turned into view
 * options.
 */
import { setImmediate } from 'node:timers/promises';
import {
  type DesteklerView,
  destekDestekler,
  destekDurumDegistir,
  destekEtkiCoz,
  destekTahsisKaydet,
  destekTahsisKaynaklari,
  destekTahsisler,
} from '#shared/contracts/tesvik/destek/allocations.ts';
import {
  destekGelirKaydet,
  destekGelirler,
  destekGiderKaydet,
  destekGiderler,
  destekZamanKaydet,
  destekZamanlar,
} from '#shared/contracts/tesvik/destek/entries.ts';
import {
  destekIsPaketiKaydet,
  destekIsyeriKaydet,
  destekProjeAyrinti,
  destekProjeKaydet,
  destekProjeler,
  destekTarafKaydet,
} from '#shared/contracts/tesvik/destek/projects.ts';
import { destekDestekKaydet } from '#shared/contracts/tesvik/destek/supports.ts';
import { withPauses } from '#shared/data/steps.ts';
import { DESTEK_REPORT_CODE } from '#shared/tesvik/destek/report-code.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { readAllocations, readSources, saveAllocation } from './allocations.ts';
import { registerCatalogHandlers } from './catalogue.ts';
import {
  pageOfExpenses,
  pageOfRevenues,
  pageOfTimes,
  saveExpense,
  saveRevenue,
  saveTime,
} from './entries.ts';
import { savePackage, saveParty, saveProject, saveWorkplace } from './project-saves.ts';
import { buildProjelerView, readProject } from './projects.ts';
import { registerDestekRaporService } from './rapor/service.ts';
import { supportReport } from './rapor/support-report.ts';
import { setDestekStatus } from './status.ts';
import { buildDesteklerView, resolveImpact, saveSupport } from './supports.ts';

/**
 * Turns a list request into the options that both views take. Without a company id the user's
 * reach decides, so the ids always come from the context's check and not straight from the input.
 * The day is fixed here, once per request.
 */
const viewOptions = (
  { companyId, includeArchived }: { companyId?: string | undefined; includeArchived: boolean },
  ctx: HandlerContext,
) => ({ companyIds: companyIdsInReach(ctx, companyId), includeArchived, today: todayOf(ctx) });

/**
 * The page on which the summary entry for this report opens.
 */
const PROJECTS_ROUTE = '/tesvik/destek/projeler';

/**
 * Meant to be called once per router, at start-up. The version is needed by the report service
 * alone.
 */
export function registerDestekService(router: Router, appVersion: string): void {
  registerDestekRaporService(router, appVersion);
  offerReports(supportReport);
  // Filed under the same code as the report offered above, so the summary and the document belong
  // together.
  registerBelgeOzeti({
    kod: DESTEK_REPORT_CODE,
    konu: 'Destek projeleri ve destekler',
    rota: PROJECTS_ROUTE,
    dayanak: ['Destek projelerinin giderleri, personel-zamanı ve gelirleri; destek kayıtları ve tahsisleri'],
    // The path depends on the finished document, so it is a function and not a fixed route like
    // the one above; the allocations page is handed in with it.
    yol: ({ document }) => sonrakiAdimYolu(document, '/tesvik/destek/tahsisler'),
  });
  registerCatalogHandlers(router);
  registerRecordHandlers(router);
  registerAllocationHandlers(router);
}

/**
 * Reads and saves of projects, their parts and entries, and supports. Functions that already take
 * input and context are passed as they are.
 */
function registerRecordHandlers(router: Router): void {
  router.handle(destekProjeler, (input, ctx) => buildProjelerView(ctx.db, viewOptions(input, ctx)));
  router.handle(destekProjeAyrinti, readProject);
  router.handle(destekZamanlar, pageOfTimes);
  router.handle(destekGiderler, pageOfExpenses);
  router.handle(destekGelirler, pageOfRevenues);
  router.handle(destekIsyeriKaydet, saveWorkplace);
  router.handle(destekProjeKaydet, saveProject);
  router.handle(destekTarafKaydet, saveParty);
  router.handle(destekIsPaketiKaydet, savePackage);
  router.handle(destekZamanKaydet, saveTime);
  router.handle(destekGiderKaydet, saveExpense);
  router.handle(destekGelirKaydet, saveRevenue);
  // The view is built in the prepare step, which may wait: it pauses with setImmediate so that a
  // long list doesn't hold up the event loop. The handler then merely returns what was prepared,
  // so any further work on this list belongs in the builder.
  router.handle(destekDestekler, (_input, _ctx, view: DesteklerView) => view, {
    prepare: (input, ctx) => withPauses(buildDesteklerView(ctx.db, viewOptions(input, ctx)), setImmediate),
  });
  router.handle(destekDestekKaydet, saveSupport);
}

/**
 * Allocations, plus two operations that reach beyond them: the status change serves projects,
 * parties, expenses and supports as well, and the last one resolves the marks that changed
 * supports leave on calculations.
 */
function registerAllocationHandlers(router: Router): void {
  router.handle(destekTahsisler, readAllocations);
  router.handle(destekTahsisKaynaklari, readSources);
  router.handle(destekTahsisKaydet, saveAllocation);
  router.handle(destekDurumDegistir, setDestekStatus);
  router.handle(destekEtkiCoz, resolveImpact);
}
