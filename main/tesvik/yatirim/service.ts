import type { Router } from '../../router/router.ts';
import { registerCertificateHandlers } from './certificates.ts';
import { registerDiibHandlers } from './diib.ts';
import { registerLedgerHandlers } from './katki/handlers.ts';
import { registerLifecycleHandlers } from './yasam/handlers.ts';

export function registerTesvikService(router: Router): void {
  registerCertificateHandlers(router);
  registerDiibHandlers(router);
  registerLedgerHandlers(router);
  registerLifecycleHandlers(router);
}
