/*
 * Connects the eligibility code to the application: two calls on the router, two reports in the
 * registry and a summary for each report. The summaries come about differently: one is evaluated
 * from the report's parameters, the other is described by fixed texts and a path derived from the
 * finished document.
 */
import { tesvikEligibility, tesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import {
  TESVIK_ASSESSMENTS_REPORT_CODE,
  TESVIK_ELIGIBILITY_REPORT_CODE,
} from '#shared/tesvik/veri/report-code.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import { assessmentsReport } from './assessments-report.ts';
import { evaluateInvestment, referenceData } from './evaluation.ts';
import { eligibilityEvaluation, eligibilityReport } from './report.ts';

/**
 * Used both as the summary's route and as the base of the next-step path, so the two can't drift
 * apart.
 */
const ASSESSMENTS_ROUTE = '/tesvik/yasam-dongusu';

export function registerUygunlukService(router: Router): void {
  // Wrapped because referenceData takes the context alone; evaluateInvestment below already has
  // the handler's two arguments.
  router.handle(tesvikReference, (_, ctx) => referenceData(ctx));
  router.handle(tesvikEligibility, evaluateInvestment);
  offerReports(eligibilityReport, assessmentsReport);
  registerOzetSaglayici(TESVIK_ELIGIBILITY_REPORT_CODE, eligibilityEvaluation);
  registerBelgeOzeti({
    kod: TESVIK_ASSESSMENTS_REPORT_CODE,
    konu: 'Kayıtlı teşvik değerlendirmeleri',
    rota: ASSESSMENTS_ROUTE,
    sabitParametreler: { sekme: 'degerlendirme' },
    dayanak: ['Kayıtlı değerlendirmeler, teşvik kararının listeleri ve yasal parametreler'],
    // Derives the path from the built document, whose next-steps section is absent when nothing is
    // open.
    yol: ({ document }) => sonrakiAdimYolu(document, ASSESSMENTS_ROUTE),
  });
}
