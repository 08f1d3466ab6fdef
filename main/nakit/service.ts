/*
 * Connects the cash module to the rest of the program at start-up. One call registers its services
 * on the router, offers its reports, ties summaries to report codes and adds the alert scanner.
 * The summaries are keyed by the codes of the reports, so a changed code carries over where it is
 * read from the definition.
 */
import { registerBelgeOzeti } from '../rapor/assessment/document-summary.ts';
import { registerOzetSaglayici } from '../rapor/assessment/providers.ts';
import { offerReports } from '../rapor/definitions/registry.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { nakitAlertScanner } from './alerts.ts';
import { registerApprovalService } from './payments/approvals.ts';
import { registerPaymentService } from './payments/service.ts';
import { registerBalanceService } from './records/balances.ts';
import { registerCashflowItemService } from './records/cashflow-items.ts';
import { registerChequeService } from './records/cheques.ts';
import { registerCommissionService } from './records/commissions.ts';
import { approvalsReport, attentionReport, dailyFinanceReport } from './reports/daily.ts';
import { financingReport, maturityReport, paymentDensityReport } from './reports/periods.ts';
import { gunlukFinansOzeti } from './reports/summary.ts';
import { NAKIT_BELGE_OZETLERI } from './reports/waiting.ts';
import { registerTaskService } from './tasks/service.ts';
import { registerViewService } from './views/service.ts';

export function registerNakitService(router: Router, { database, yonetim }: ServiceDeps): void {
  registerPaymentService(router);
  registerApprovalService(router);
  registerBalanceService(router);
  registerChequeService(router);
  registerCommissionService(router);
  registerCashflowItemService(router);
  registerTaskService(router);
  registerViewService(router);
  offerReports(
    dailyFinanceReport,
    attentionReport,
    maturityReport,
    paymentDensityReport,
    financingReport,
    approvalsReport,
  );
  // The daily report gets a function that computes its summary from live data, unlike the reports
  // below, whose summaries are described by definitions.
  registerOzetSaglayici(dailyFinanceReport.code, gunlukFinansOzeti);
  // No pending tables are named here, so this summary has a subject, a route and grounds but no
  // list of work to do.
  registerBelgeOzeti({
    kod: financingReport.code,
    konu: 'Faiz ve komisyonlar',
    rota: '/nakit/faiz-ve-komisyonlar',
    dayanak: ['Kredi ürünleri, taksit planları ve elle girilen komisyonlar'],
  });
  // `forEach` also passes the index and the array, so `registerBelgeOzeti` must not gain a second
  // parameter that would take the index for a setting.
  NAKIT_BELGE_OZETLERI.forEach(registerBelgeOzeti);
  yonetim.alerts.registerScanner(nakitAlertScanner(database));
}
