import { tesvikEligibility, tesvikReference } from '#shared/contracts/tesvik/tesvik-uygunluk.ts';
import { TESVIK_ELIGIBILITY_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import { assessmentsReport } from './assessments-report.ts';
import { evaluateInvestment, referenceData } from './evaluation.ts';
import { eligibilityEvaluation, eligibilityReport } from './report.ts';

export function registerUygunlukService(router: Router): void {
  router.handle(tesvikReference, (_, ctx) => referenceData(ctx));
  router.handle(tesvikEligibility, evaluateInvestment);
  offerReports(eligibilityReport, assessmentsReport);
  registerOzetSaglayici(TESVIK_ELIGIBILITY_REPORT_CODE, eligibilityEvaluation);
}
