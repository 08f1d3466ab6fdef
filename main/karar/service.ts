/*
 * Registers the decision module's request handlers with the router and offers its report of saved
 * trials. The report is offered along with a document summary that takes its code from the same
 * definition, so the two can't drift apart.
 */
import { YATIRIM_CENTRE_ROUTE } from '#shared/karar/yatirim/kinds.ts';
import { registerBelgeOzeti } from '../rapor/assessment/document-summary.ts';
import { offerReports } from '../rapor/definitions/registry.ts';
import type { Router } from '../router/router.ts';
import { registerTrialTools } from './deneme/service.ts';
import { registerSavedTrials } from './kayitli/service.ts';
import { decisionTrialsReport } from './kayitli/trials-report.ts';
import { registerFinanceQuery } from './sorgu/service.ts';
import { registerForecast } from './tahmin/service.ts';

export function registerKararService(router: Router): void {
  offerReports(decisionTrialsReport);
  registerBelgeOzeti({
    kod: decisionTrialsReport.code,
    konu: 'Karar denemeleri',
    rota: YATIRIM_CENTRE_ROUTE,
    dayanak: ['Kayıtlı denemeler'],
  });
  registerTrialTools(router);
  registerForecast(router);
  registerFinanceQuery(router);
  registerSavedTrials(router);
}
