import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerStatementRuleHandlers } from '../flow-classes/rules.ts';
import { registerFlowClassHandlers } from '../flow-classes/service.ts';
import { registerStatementImport } from './import.ts';
import { registerLineService } from './lines.ts';
import { statementReport } from './report.ts';
import { registerStoredStatements } from './stored.ts';

export function registerStatementServices(router: Router, deps: ServiceDeps): void {
  registerStatementImport(router, deps);
  registerStoredStatements(router);
  registerLineService(router);
  offerReports(statementReport);
  registerFlowClassHandlers(router);
  registerStatementRuleHandlers(router);
}
