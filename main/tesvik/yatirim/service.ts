import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { tesvikAlertScanner } from './alerts.ts';
import { registerCertificateHandlers } from './certificates.ts';
import { registerDiibHandlers } from './diib.ts';
import { registerLedgerHandlers } from './katki/handlers.ts';
import { registerLifecycleHandlers } from './yasam/handlers.ts';

export function registerTesvikService(router: Router, { yonetim }: ServiceDeps): void {
  registerCertificateHandlers(router);
  registerDiibHandlers(router);
  registerLedgerHandlers(router);
  registerLifecycleHandlers(router);
  yonetim.alerts.registerScanner(tesvikAlertScanner);
}
