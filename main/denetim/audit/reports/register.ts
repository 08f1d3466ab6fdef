/*
 * Offers six audit and tax risk reports to the report registry, then ties summary providers to
 * five of them by report code. The reply letter is offered without a summary.
 */
import { registerOzetSaglayici } from '../../../rapor/assessment/providers.ts';
import { offerReports } from '../../../rapor/definitions/registry.ts';
import { auditRiskReport, denetimRiskiOzeti } from './audit-risk.ts';
import { actionPlanReport, auditLetterReport, auditReplyReport } from './defence.ts';
import { aksiyonPlaniOzeti, yaziYanitOzeti } from './defence-summary.ts';
import { defenceFileReport, taxRiskReport, vergiRiskiOzeti } from './tax-risk.ts';

export function registerAuditRiskReports(): void {
  offerReports(
    auditRiskReport,
    taxRiskReport,
    defenceFileReport,
    auditLetterReport,
    auditReplyReport,
    actionPlanReport,
  );
  registerOzetSaglayici(auditRiskReport.code, denetimRiskiOzeti);
  registerOzetSaglayici(auditLetterReport.code, yaziYanitOzeti);
  registerOzetSaglayici(actionPlanReport.code, aksiyonPlaniOzeti);
  // Both signal reports use the same provider factory, and the code passed in ends up in the
  // summary it builds.
  for (const { code } of [taxRiskReport, defenceFileReport])
    registerOzetSaglayici(code, vergiRiskiOzeti(code));
}
