/*
 * Builds what the handlers for data sources share and keeps it per router, so that code holding
 * just the router can get it back through `kaynakRuntimeOf`. Test hooks lie in a second map under
 * the same key. They are looked up when a tool, driver or dialog is asked for, not when the
 * runtime is built, so a hook set later still counts. Creation also directs the program log to the
 * logger and adds a probe that tells why a company is busy.
 */
import type { SqlDriver } from '#workers/sql/driver.ts';
import { type ProgramLog, setProgramLogSink } from '#workers/sql/program-log.ts';
import type { OpenOptions } from '../files/dialogs.ts';
import { addCompanyActivityProbe } from '../router/company-activity.ts';
import type { Router } from '../router/router.ts';
import { JobRegistry } from '../runtime/threads/job-registry.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { createInstallDeps, type InstallDeps } from './araclar/install.ts';
import { BackupSessions } from './backups/sessions.ts';
import { createOrtam, type Ortam } from './ortam/surroundings.ts';
import { SqlWorkerClient } from './sql/worker-client.ts';
import { createToolEnvironment, type ToolEnvironment } from './tools.ts';

/** What all work on data sources shares; it ends with the program. */
export interface KaynakRuntime {
  router: Router;
  deps: ServiceDeps;
  jobs: JobRegistry;
  sql: SqlWorkerClient;
  sessions: BackupSessions;
  /**
   * A function, as are the next two: each call builds the environment anew with the hooks of that
   * moment. A result that is kept misses later hooks.
   */
  tools(): ToolEnvironment;
  installDeps(): InstallDeps;
  ortam(): Ortam;
  /** null when cancelled. */
  pickFile(title: string, filters: Filters): Promise<string | null>;
  pickFiles(title: string, filters: Filters): Promise<string[]>;
  pickFolder(title: string): Promise<string | null>;
  saveFile(title: string, defaultFileName: string, filters?: Filters): Promise<string | null>;
}

type Filters = OpenOptions['filters'];

const PROFILE_FILTERS: Filters = [{ name: 'Kaynak profili (JSON)', extensions: ['json'] }];

/** What stands in for the outside where there is no SQL Server, and for the user at a dialog. */
export interface KaynakTestHooks {
  driver?: SqlDriver | undefined;
  /** What one of these three leaves out stays real. */
  tools?: Partial<ToolEnvironment> | undefined;
  installDeps?: Partial<InstallDeps>;
  ortam?: Partial<Ortam> | undefined;
  /** Each answer is used once. */
  nextPickedFiles?: string[];
  /**
   * null counts as no answer, as if the hook were left out: the dialog of `deps` is asked.
   */
  nextPickedFolder?: string | null;
  nextSavePath?: string | null;
}

/**
 * Weak keys: an entry doesn't keep its router alive, and two routers in one process don't see each
 * other's hooks.
 */
const hooks = new WeakMap<Router, KaynakTestHooks>();
const runtimes = new WeakMap<Router, KaynakRuntime>();

/** Adds to the hooks that are set; they take effect at once. */
export function setKaynakTestHooks(router: Router, given: KaynakTestHooks): void {
  // The merge is one level deep: a new `tools` object replaces the earlier one whole, while hooks
  // that `given` doesn't name stay.
  hooks.set(router, { ...hooks.get(router), ...given });
}

/**
 * undefined until `createKaynakRuntime` has run for this router.
 */
export const kaynakRuntimeOf = (router: Router): KaynakRuntime | undefined => runtimes.get(router);

function dialogsOf(router: Router, deps: ServiceDeps) {
  // Takes up to `most` paths from the front and puts the rest back. Of ['a', 'b'], `takeFiles(1)`
  // gives ['a'] and leaves ['b']; with Infinity both go and the queue is empty.
  function takeFiles(most: number): string[] {
    const queued = hooks.get(router)?.nextPickedFiles ?? [];
    setKaynakTestHooks(router, { nextPickedFiles: queued.slice(most) });
    return queued.slice(0, most);
  }
  function take(answer: 'nextPickedFolder' | 'nextSavePath') {
    const path = hooks.get(router)?.[answer];
    // Cleared before it is returned, so a second dialog doesn't get the same answer.
    setKaynakTestHooks(router, { [answer]: null });
    return path;
  }
  return {
    pickFile: async (title, filters) => takeFiles(1)[0] ?? deps.pickFile({ title, filters }),
    async pickFiles(title, filters) {
      const queued = takeFiles(Infinity);
      // An empty queue falls through to the real dialog, so a hook can't stand for a user who
      // picks nothing.
      return queued.length ? queued : deps.pickFiles({ title, filters });
    },
    pickFolder: async (title) => take('nextPickedFolder') ?? deps.pickFolder({ title }),
    saveFile: async (title, defaultFileName, filters = PROFILE_FILTERS) =>
      take('nextSavePath') ?? deps.saveFile({ title, filters, defaultFileName }),
  } satisfies Partial<KaynakRuntime>;
}

export function createKaynakRuntime(router: Router, deps: ServiceDeps): KaynakRuntime {
  // Level 'hata' is logged as an error and any other level as a warning. A null detail becomes
  // undefined.
  const programLogaYaz: ProgramLog = (level, message, detail) =>
    deps.logger[level === 'hata' ? 'error' : 'warn'](message, detail ?? undefined);
  setProgramLogSink(programLogaYaz);
  const tools = () => ({ ...createToolEnvironment(deps.app.dataDir), ...hooks.get(router)?.tools });
  const sessions = new BackupSessions();
  const jobs = new JobRegistry(() => deps.yonetim.clock().getTime());
  // Running jobs are asked first because they block whichever company it is. With 2 running, the
  // text names 2; with 0, `activityOf` gives null and the company's own open selections decide.
  // null from both means that nothing is in the way.
  addCompanyActivityProbe(
    router,
    (companyId, nowMs) =>
      activityOf(jobs.runningCount()) ?? (sessions.countForCompany(companyId, nowMs) ? OPEN_SELECTION : null),
  );
  const runtime: KaynakRuntime = {
    router,
    deps,
    jobs,
    sql: new SqlWorkerClient({ driverOverride: () => hooks.get(router)?.driver, onLog: programLogaYaz }),
    sessions,
    tools,
    // `tools()` already carries the hooked tools, so a hook for a tool reaches the installer too.
    // The hooks for `installDeps` are spread last and win.
    installDeps: () => ({
      ...createInstallDeps(deps.yonetim.platform.fetchImpl ?? fetch, tools()),
      ...hooks.get(router)?.installDeps,
    }),
    ortam: () => ({ ...createOrtam(tools(), deps.yonetim.clock), ...hooks.get(router)?.ortam }),
    ...dialogsOf(router, deps),
  };
  // A second call for the same router replaces the entry; whoever holds the earlier runtime keeps
  // its separate jobs and sessions.
  runtimes.set(router, runtime);
  return runtime;
}

const OPEN_SELECTION =
  'Bu şirket için açık bir yedek seçimi (geri yükleme sihirbazı) var; sihirbazı tamamlayın ya da kapatın, sonra yeniden deneyin.';

/** Running jobs count for every company. */
const activityOf = (running: number) =>
  running
    ? `Veri kaynağı işlemlerinden ${running} tanesi sürüyor (yedek geri yükleme, senkron, aktarım); bitmesini bekleyip yeniden deneyin.`
    : null;
