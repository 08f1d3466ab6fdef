/*
 * Puts the handlers of all parts of legislation tracking on one router. The runtime is created
 * first and handed to the parts that need it, so they share one source client, one parse worker
 * client and the same hooks. A new part gets its line here.
 */
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerAciklamaHandlers } from './aciklama/service.ts';
import { registerAnalizHandlers } from './analiz/service.ts';
import { registerArastirmaHandlers } from './arastirma/service.ts';
import { registerBultenHandlers } from './bulten/service.ts';
import { registerBelgeIndirHandler } from './depo/download.ts';
import { registerOzelgeIndirHandler } from './depo/rulings-download.ts';
import { registerDepoHandlers } from './depo/service.ts';
import { registerEslemeHandlers } from './esleme/service.ts';
import { registerEskiPanelHandlers } from './islemler/eski-panel-service.ts';
import { registerPanoHandlers } from './pano/service.ts';
import { createMevzuatRuntime } from './runtime.ts';
import { registerTaramaHandlers } from './tarama/service.ts';
import { registerOzelgeTamHandlers } from './tarama/tam/service.ts';

/** One line for each part of legislation tracking; all of them share one runtime. */
export function registerMevzuatService(router: Router, deps: ServiceDeps): void {
  // Create it once per registration: a second call would make another parse worker client and
  // another source client. Hooks are looked up by router at each use, so they may be set after
  // this.
  const runtime = createMevzuatRuntime(router, deps);
  registerAciklamaHandlers(router, runtime);
  registerAnalizHandlers(router, runtime);
  registerArastirmaHandlers(router, runtime);
  registerBelgeIndirHandler(router, runtime);
  registerBultenHandlers(router, runtime);
  registerEslemeHandlers(router, runtime);
  // Takes the router alone; this part gets nothing from the shared runtime.
  registerDepoHandlers(router);
  registerEskiPanelHandlers(router, runtime);
  registerOzelgeIndirHandler(router, runtime);
  registerPanoHandlers(router, runtime);
  registerTaramaHandlers(router, runtime);
  registerOzelgeTamHandlers(router, runtime);
}
