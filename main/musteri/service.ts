import { offerReports } from '../rapor/definitions/registry.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerCustomerHandlers } from './dosya/customers.ts';
import { registerDocumentHandlers } from './dosya/documents.ts';
import { registerFileRecordHandlers } from './dosya/file-records.ts';
import { customerFileReport } from './dosya/report.ts';
import { agingReport } from './muavin/aging-report.ts';
import { registerLedgerCalculations } from './muavin/calculations.ts';
import { registerLinkHandlers } from './muavin/links.ts';
import { registerLedgerHandlers } from './muavin/upload.ts';

export function registerMusteriService(router: Router, deps: ServiceDeps): void {
  registerCustomerHandlers(router);
  registerFileRecordHandlers(router);
  registerDocumentHandlers(router, deps);
  registerLedgerHandlers(router, deps);
  registerLinkHandlers(router);
  registerLedgerCalculations(router);
  offerReports(customerFileReport, agingReport);
}
