/*
 * Passes the given router to five registration functions from three neighbouring folders. Only the
 * consolidation handlers also receive the runtime; nothing is returned or kept here, so its whole
 * effect is on the router.
 */
import type { AnalizRuntime } from '../belge/uploads/runtime.ts';
import type { Router } from '../router/router.ts';
import { registerDonemKarsilastirma } from './donem/service.ts';
import { registerConsolidationHandlers, registerGroupHandlers, registerIncomePlans } from './grup/service.ts';
import { registerKurDegerlemeHandlers } from './kur-degerleme/service.ts';

/** The closing and group operations of the analysis module. */
export function registerKapanisAndGroup(router: Router, runtime: AnalizRuntime): void {
  registerKurDegerlemeHandlers(router);
  registerDonemKarsilastirma(router);
  registerConsolidationHandlers(router, runtime);
  registerGroupHandlers(router);
  registerIncomePlans(router);
}
