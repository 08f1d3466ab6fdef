import { seedUyum } from '../parametre/seed.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';

/** The legal values, and the operations of the namespace `uyum`. */
export function registerUyumService(_router: Router, deps: ServiceDeps): void {
  if (deps.seedReferenceData) seedUyum(deps.database, deps.yonetim.clock().toISOString());
}
