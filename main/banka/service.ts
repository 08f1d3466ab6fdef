/*
 * Starts up the banking part of the program: one call passes the router to the registration
 * function of each area, from bank records and limits to risk analysis and files. Reports are
 * registered first and need no router. Last, two scanners are added to the shared alerts.
 */
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { bankAlertScanner } from './alerts.ts';
import { covenantScanner } from './covenants/findings.ts';
import { registerCovenantService } from './covenants/service.ts';
import { registerBankFileHandlers } from './gorusme/service.ts';
import { registerHistoryService } from './history/service.ts';
import { registerImportService } from './imports/service.ts';
import { registerProductService } from './products/service.ts';
import { registerBankaRatingService } from './rating/service.ts';
import { registerBankService } from './records/banks.ts';
import { registerCollateralServices } from './records/collaterals.ts';
import { registerCostService } from './records/costs.ts';
import { registerLimitService } from './records/limits.ts';
import { registerTeklifAktarimService } from './records/offer-transfer.ts';
import { registerOfferService } from './records/offers.ts';
import { registerProcessService } from './records/processes.ts';
import { registerBankaReports } from './reports/register.ts';
import { registerAnalysisService } from './risk/service.ts';

export function registerBankaService(router: Router, deps: ServiceDeps): void {
  registerBankaReports();
  registerBankService(router);
  registerLimitService(router);
  registerProductService(router);
  // Imports need the service dependencies besides the router, as the ratings further down do.
  registerImportService(router, deps);
  registerCollateralServices(router);
  registerCovenantService(router);
  registerProcessService(router);
  registerOfferService(router);
  registerCostService(router);
  registerAnalysisService(router);
  registerHistoryService(router);
  registerTeklifAktarimService(router);
  registerBankaRatingService(router, deps);
  registerBankFileHandlers(router);
  // The alerts are reached through deps at this moment, so they must exist before this function is
  // called.
  deps.yonetim.alerts.registerScanner(bankAlertScanner);
  deps.yonetim.alerts.registerScanner(covenantScanner);
}
