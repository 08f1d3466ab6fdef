import type { SqlDriver } from '#workers/sql/driver.ts';
import { type ProgramLog, setProgramLogSink } from '#workers/sql/program-log.ts';
import { addCompanyActivityProbe } from '../router/company-activity.ts';
import type { Router } from '../router/router.ts';
import { JobRegistry } from '../runtime/threads/job-registry.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { SqlWorkerClient } from './sql/worker-client.ts';
import { createToolEnvironment, type ToolEnvironment } from './tools.ts';

/** What all work on data sources shares; it ends with the program. */
export interface KaynakRuntime {
  router: Router;
  deps: ServiceDeps;
  jobs: JobRegistry;
  sql: SqlWorkerClient;
  tools(): ToolEnvironment;
}

/** What stands in for the outside where there is no SQL Server. */
export interface KaynakTestHooks {
  driver?: SqlDriver;
  tools?: ToolEnvironment;
}

const hooks = new WeakMap<Router, KaynakTestHooks>();

/** Adds to the hooks that are set; they take effect at once. */
export function setKaynakTestHooks(router: Router, given: KaynakTestHooks): void {
  hooks.set(router, { ...hooks.get(router), ...given });
}

export function createKaynakRuntime(router: Router, deps: ServiceDeps): KaynakRuntime {
  const programLogaYaz: ProgramLog = (level, message, detail) =>
    deps.logger[level === 'hata' ? 'error' : 'warn'](message, detail ?? undefined);
  setProgramLogSink(programLogaYaz);
  const tools = createToolEnvironment(deps.app.dataDir);
  const jobs = new JobRegistry(() => deps.yonetim.clock().getTime());
  addCompanyActivityProbe(router, () => activityOf(jobs.runningCount()));
  return {
    router,
    deps,
    jobs,
    sql: new SqlWorkerClient({ driverOverride: () => hooks.get(router)?.driver, onLog: programLogaYaz }),
    tools: () => hooks.get(router)?.tools ?? tools,
  };
}

/** Running jobs count for every company. */
const activityOf = (running: number) =>
  running
    ? `Veri kaynağı işlemlerinden ${running} tanesi sürüyor (yedek geri yükleme, senkron, aktarım); bitmesini bekleyip yeniden deneyin.`
    : null;
