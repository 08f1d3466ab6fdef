import type { Router } from '../router/router.ts';
import { JobRegistry } from '../runtime/threads/job-registry.ts';
import { ParseWorkerClient } from '../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../services.ts';
import { OpenWizards } from './drafts/open-wizards.ts';

/** What uploads, drafts and analyses share in memory; it ends with the program. */
export interface AnalizRuntime {
  router: Router;
  deps: ServiceDeps;
  /** Uploads, dry runs and analyses that users started. */
  jobs: JobRegistry;
  /** Reads files and computes analyses. */
  worker: ParseWorkerClient;
  wizards: OpenWizards;
}

const runtimes = new WeakMap<Router, AnalizRuntime>();

export const analizRuntimeOf = (router: Router): AnalizRuntime | undefined => runtimes.get(router);

export function createAnalizRuntime(router: Router, deps: ServiceDeps): AnalizRuntime {
  const runtime: AnalizRuntime = {
    router,
    deps,
    jobs: new JobRegistry(() => deps.yonetim.clock().getTime()),
    worker: new ParseWorkerClient(deps.logger),
    wizards: new OpenWizards(() => router.sessionIdentity()),
  };
  runtimes.set(router, runtime);
  return runtime;
}
