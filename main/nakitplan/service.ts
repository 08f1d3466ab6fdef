/*
 * Connects the cash plan with the rest of the program in one call: the plan, snapshot and
 * statement services go to the router, the report to the report registry, its summary to the
 * assessment providers and the scanner to the alerts.
 */
import { registerStatementServices } from '../nakit/statements/service.ts';
import { registerOzetSaglayici } from '../rapor/assessment/providers.ts';
import { offerReports } from '../rapor/definitions/registry.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { nakitPlanAlertScanner } from './plan/scanner.ts';
import { registerPlanService } from './plan/service.ts';
import { registerSnapshotService } from './plan/snapshots.ts';
import { cashPlanReport } from './report/document.ts';
import { nakitPlaniOzeti } from './report/summary.ts';

export function registerNakitPlanService(router: Router, deps: ServiceDeps): void {
  const { database, yonetim } = deps;
  registerPlanService(router);
  registerSnapshotService(router);
  registerStatementServices(router, deps);
  offerReports(cashPlanReport);
  // Keyed by the code of the report offered above, so that the summary is found under the same
  // code as the report.
  registerOzetSaglayici(cashPlanReport.code, ({ params, ctx }) => nakitPlaniOzeti(params, ctx));
  yonetim.alerts.registerScanner(nakitPlanAlertScanner(database));
}
