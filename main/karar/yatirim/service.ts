/*
 * Connects the investment contracts to their handlers and offers the case list, its summary and
 * the case document to the reporting side. Calculations run in a handler's prepare step, and the
 * handler then receives their outcome as its third argument. Saving depends on this split:
 * computeCase prepares, saveCase writes.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import {
  yatirimAyrinti,
  yatirimDurum,
  yatirimHassasiyet,
  yatirimHesapla,
  yatirimKaydet,
  yatirimListe,
  yatirimOneri,
  yatirimPdf,
  yatirimSenaryo,
} from '#shared/contracts/karar/yatirim.ts';
import { YATIRIM_CENTRE_ROUTE } from '#shared/karar/yatirim/kinds.ts';
import { investmentCases } from '../../db/schema/index.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerOwnDocument } from '../../rapor/definitions/own-documents.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled } from '../../rapor/definitions/settled-records.ts';
import { finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { computeAnalysis, listCases, loadCase } from './cases.ts';
import { preparePdf, yatirimListReport, yatirimOnizlemeBelgesi } from './documents.ts';
import { onProject } from './project.ts';
import { computeCase, saveCase, setCaseStatus } from './save.ts';
import { outdatedCase } from './settled.ts';
import { buildSuggestions } from './suggestions.ts';

export function registerYatirimService(router: Router, deps: ServiceDeps): void {
  // Lets the shared check of settled records ask outdatedCase about investment cases.
  judgeSettled(investmentCases, outdatedCase);
  offerReports(yatirimListReport);
  registerBelgeOzeti({
    kod: yatirimListReport.code,
    konu: 'Yatırım ve değerleme dosyaları',
    rota: YATIRIM_CENTRE_ROUTE,
    dayanak: ['Kayıtlı yatırım dosyaları'],
  });
  offerOwnDocument('yatirim', yatirimPdf, yatirimOnizlemeBelgesi);

  // The answer is already complete after prepare, so the handler only hands it on; nothing is
  // stored.
  router.handle(yatirimHesapla, (_input, _ctx, result: ResultOf<typeof yatirimHesapla>) => result, {
    prepare: ({ analysis }, ctx) => computeAnalysis(ctx, analysis),
  });
  router.handle(yatirimSenaryo, (_input, _ctx, compared: ResultOf<typeof yatirimSenaryo>) => compared, {
    prepare: (request) => onProject('senaryo', request),
  });
  // Everything in the request besides the input says which sensitivity is wanted. A save passes no
  // such wish.
  router.handle(yatirimHassasiyet, (_input, _ctx, answer: ResultOf<typeof yatirimHassasiyet>) => answer, {
    prepare: ({ input, ...wanted }) => onProject('hassasiyet', { input, wanted }),
  });
  router.handle(yatirimOneri, buildSuggestions);
  // saveCase gets the prepared case even if it has errors, and refuses it there.
  router.handle(yatirimKaydet, saveCase, {
    prepare: ({ analysis }, ctx) => computeCase(ctx, analysis),
  });
  router.handle(yatirimListe, listCases);
  router.handle(yatirimAyrinti, (input, ctx) => ({ case: loadCase(ctx, input) }));
  router.handle(yatirimDurum, setCaseStatus);
  // Prepare builds the document and yields a choice of output or null, with which finishOutput
  // completes the call.
  router.handle(yatirimPdf, (_, ctx, choice: OutputChoice | null) => finishOutput(ctx, deps, choice), {
    prepare: (input, ctx) => preparePdf(input, ctx, deps),
  });
}
