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
import { computeScenarios, computeSensitivity } from '#shared/karar/yatirim/analysis/compute.ts';
import { YATIRIM_CENTRE_ROUTE } from '#shared/karar/yatirim/kinds.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerOwnDocument } from '../../rapor/definitions/own-documents.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { computeAnalysis, listCases, loadCase } from './cases.ts';
import { preparePdf, yatirimListReport, yatirimOnizlemeBelgesi } from './documents.ts';
import { saveCase, setCaseStatus } from './save.ts';
import { buildSuggestions } from './suggestions.ts';

export function registerYatirimService(router: Router, deps: ServiceDeps): void {
  offerReports(yatirimListReport);
  registerBelgeOzeti({
    kod: yatirimListReport.code,
    konu: 'Yatırım ve değerleme dosyaları',
    rota: YATIRIM_CENTRE_ROUTE,
    dayanak: ['Kayıtlı yatırım dosyaları'],
  });
  offerOwnDocument('yatirim', yatirimPdf, yatirimOnizlemeBelgesi);

  router.handle(yatirimHesapla, ({ analysis }, ctx) => computeAnalysis(ctx, analysis));
  router.handle(yatirimSenaryo, ({ input }) => computeScenarios(input));
  router.handle(yatirimHassasiyet, ({ input, ...wanted }) => computeSensitivity(input, wanted));
  router.handle(yatirimOneri, buildSuggestions);
  router.handle(yatirimKaydet, saveCase);
  router.handle(yatirimListe, listCases);
  router.handle(yatirimAyrinti, (input, ctx) => ({ case: loadCase(ctx, input) }));
  router.handle(yatirimDurum, setCaseStatus);
  router.handle(yatirimPdf, (_, ctx, choice: OutputChoice | null) => finishOutput(ctx, deps, choice), {
    prepare: (input, ctx) => preparePdf(input, ctx, deps),
  });
}
