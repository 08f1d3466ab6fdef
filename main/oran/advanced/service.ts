/*
 * Binds the requests of the advanced analysis to their handlers and offers three reports. Requests
 * that name a run go through viewOfRun, which loads the run with its extended ratios and hands it
 * to a view builder; those on sector entries go straight to the functions that read or write the
 * company's list.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import {
  analizGelismisBorcNakit,
  analizGelismisGostergeler,
  analizGelismisOranlar,
  analizGelismisSektor,
  analizGelismisSektorDurum,
  analizGelismisSektorEkle,
  analizGelismisSektorGuncelle,
  analizGelismisSektorKayitlari,
} from '#shared/contracts/oran/analiz-gelismis.ts';
import { ALL_RATIO_DEFS, CORE_CODES, EXTENDED_RATIO_DEFS } from '#shared/oran/library/library.ts';
import { ofItsBooks } from '../../analiz/runs/result.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { evaluationReport } from '../reports/evaluation-report.ts';
import { healthReport } from '../reports/health-report.ts';
import { ratiosReport } from '../reports/ratios-report.ts';
import { type ExtendedRun, loadExtended } from './debt-service.ts';
import {
  createSectorEntry,
  listStoredSectorEntries,
  setSectorStatus,
  updateSectorEntry,
} from './sector-entries.ts';
import { advancedRatiosView, debtAndCashView, sectorView } from './views.ts';

export function registerAnalizGelismisService(router: Router): void {
  router.handle(analizGelismisOranlar, ({ runId }, ctx) => viewOfRun(ctx, runId, advancedRatiosView));
  router.handle(analizGelismisBorcNakit, ({ runId }, ctx) => viewOfRun(ctx, runId, debtAndCashView));
  // Unlike the two views above, this one needs the context as well, to read the company and its
  // sector entries.
  router.handle(analizGelismisSektor, ({ runId }, ctx) =>
    viewOfRun(ctx, runId, (loaded) => sectorView(ctx, loaded)),
  );
  router.handle(analizGelismisSektorKayitlari, ({ companyId }, ctx) =>
    listStoredSectorEntries(ctx, companyId),
  );
  router.handle(analizGelismisSektorEkle, createSectorEntry);
  router.handle(analizGelismisSektorGuncelle, updateSectorEntry);
  router.handle(analizGelismisSektorDurum, setSectorStatus);
  router.handle(analizGelismisGostergeler, metricOptionsFor);
  offerReports(ratiosReport(), healthReport(), evaluationReport());
}

/**
 * The view is built from a single load, and ofItsBooks then gets it together with the run it came
 * from. A new view of a run belongs on this path so that its answer passes through there too.
 */
function viewOfRun<View>(ctx: HandlerContext, runId: string, viewOf: (loaded: ExtendedRun) => View): View {
  const loaded = loadExtended(ctx, runId);
  return ofItsBooks(loaded.context.run, viewOf(loaded));
}

/**
 * The source depends on CORE_CODES, not on which of the two lists a definition came from.
 */
const metricOptionsFor = (): ResultOf<typeof analizGelismisGostergeler> =>
  [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].map(({ code, name, unit, group }) => ({
    code,
    name,
    unit,
    group,
    source: CORE_CODES.has(code) ? 'temel' : 'ek',
  }));
