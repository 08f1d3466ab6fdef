import { TESVIK_ELIGIBILITY_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { eligibilityEvaluation, eligibilityReport } from './report.ts';

export function registerUygunlukService(): void {
  offerReports(eligibilityReport);
  registerOzetSaglayici(TESVIK_ELIGIBILITY_REPORT_CODE, eligibilityEvaluation);
}
