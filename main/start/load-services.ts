import { setImmediate as turn } from 'node:timers/promises';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';

/**
 * The largest parts that services share. Each is read in one go, in which nothing else runs; in between the window is
 * answered. Every further part gives the build many small files.
 */
const PARTS: readonly (() => Promise<unknown>)[] = [
  () => import('#shared/contracts/registry.ts'),
  () => import('../denetim/audit/service.ts'),
  () => import('../kaynak/service.ts'),
  () => import('../mevzuat/service.ts'),
];

/** Reads the services and binds their operations. */
export async function loadServices(router: Router, deps: ServiceDeps): Promise<void> {
  for (const read of PARTS) {
    await read();
    await turn();
  }
  const { SERVICES, requireEveryHandler } = await import('../services.ts');
  for (const register of SERVICES) {
    await turn();
    register(router, deps);
  }
  requireEveryHandler(router);
}
