/*
 * Wires the analysis part of the program together at start-up. One runtime is created from the
 * router and the dependencies and shared by the upload, draft, run and closing handlers, while
 * handlers that do not need it get the router alone. Two functions are also handed to holders that
 * live in other folders.
 */
import { registerDraftHandlers } from '../belge/drafts/service.ts';
import { draftAnalysis } from '../belge/drafts/wizards.ts';
import { createAnalizRuntime } from '../belge/uploads/runtime.ts';
import { registerUploadHandlers } from '../belge/uploads/service.ts';
import { registerKapanisHandlers } from '../kapanis/checklist/service.ts';
import { registerKapanisAndGroup } from '../kapanis/service.ts';
import { registerOranBilgiHandlers } from '../oran/ratios/service.ts';
import { registerViewHandlers } from '../oran/views/service.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { latestAnalysis } from '../sirket/periods/archive.ts';
import { registerNakitAkimHandlers } from './cash-flow/service.ts';
import { registerAnalizCoreReports } from './reports/core-reports.ts';
import { registerReports } from './reports/register.ts';
import { mizanAnalizZinciri } from './runs/chain.ts';
import { registerRunHandlers } from './runs/service.ts';
import { judgeLatestAnalysis } from './runs/withdraw.ts';

export function registerAnalizService(router: Router, deps: ServiceDeps): void {
  // Has to come first, since the registrations below take this one object.
  const runtime = createAnalizRuntime(router, deps);
  draftAnalysis.provide(mizanAnalizZinciri);
  // The same judgement that ends a withdrawal, made available through the holder in the company
  // folder.
  latestAnalysis.provide({ judge: judgeLatestAnalysis });
  registerUploadHandlers(runtime);
  registerDraftHandlers(runtime);
  registerRunHandlers(runtime);
  registerViewHandlers(router);
  registerNakitAkimHandlers(router);
  registerOranBilgiHandlers(router);
  registerKapanisHandlers(router);
  registerKapanisAndGroup(router, runtime);
  registerReports();
  registerAnalizCoreReports();
}
