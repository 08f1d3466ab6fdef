import type { OtomatikAnalizSonucu } from '../../calistirma/runs/automatic.ts';
import { addCompanyActivityProbe } from '../../router/company-activity.ts';
import type { Router } from '../../router/router.ts';
import { JobRegistry } from '../../runtime/threads/job-registry.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { UploadSessions } from './sessions.ts';

/** What uploads, drafts and analyses share in memory; it ends with the program. */
export interface AnalizRuntime {
  router: Router;
  deps: ServiceDeps;
  /** Opened files that are no trial balance yet. */
  sessions: UploadSessions;
  /** Uploads, dry runs and analyses that users started. */
  jobs: JobRegistry;
  /** Reads files and computes analyses. */
  worker: ParseWorkerClient;
  /** Upload wizards that are open, each with the draft that it shows. */
  wizards: Map<string, string>;
  /** Automatic analyses that run now, by their trial balance. */
  automatic: Map<string, Promise<OtomatikAnalizSonucu>>;
}

const runtimes = new WeakMap<Router, AnalizRuntime>();

export const analizRuntimeOf = (router: Router): AnalizRuntime | undefined => runtimes.get(router);

export function createAnalizRuntime(router: Router, deps: ServiceDeps): AnalizRuntime {
  const runtime: AnalizRuntime = {
    router,
    deps,
    sessions: new UploadSessions(),
    jobs: new JobRegistry(() => deps.yonetim.clock().getTime()),
    worker: new ParseWorkerClient(deps.logger),
    wizards: new Map(),
    automatic: new Map(),
  };
  runtimes.set(router, runtime);
  addCompanyActivityProbe(router, (companyId, nowMs) => activityOf(runtime, companyId, nowMs));
  return runtime;
}

/** Running jobs count for every company: what they will write is not known before they end. */
function activityOf({ jobs, sessions }: AnalizRuntime, companyId: string, nowMs: number): string | null {
  const running = jobs.runningCount();
  if (running)
    return `Veri yükleme ve analiz işlemlerinden ${running} tanesi sürüyor; bitmesini bekleyip yeniden deneyin.`;
  return sessions.countForCompany(companyId, nowMs)
    ? 'Bu şirket için açık bir veri yükleme oturumu var; yükleme sihirbazını tamamlayın ya da kapatın, sonra yeniden deneyin.'
    : null;
}
