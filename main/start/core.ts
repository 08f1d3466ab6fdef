import { join } from 'node:path';
import type { Shell } from '#shell/types.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { createFileDialogs, type FileDialogs } from '../files/dialogs.ts';
import { FileStore } from '../files/file-store.ts';
import { PreviewTokenStore } from '../files/preview-tokens.ts';
import type { Emit } from '../router/context.ts';
import { Router } from '../router/router.ts';
import { stopBackgroundWork } from '../runtime/background-work.ts';
import { kuyrukOf } from '../runtime/data-changed.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { createShellPlatform, type PlatformAdapters } from '../runtime/platform/platform.ts';
import { SessionManager } from '../security/session-manager.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { GeciciStore } from '../sirket/temporary-company/store.ts';
import { noteLock } from '../users/remember/locked-end.ts';
import { registerAuthService } from '../users/sign-in/auth-service.ts';
import type { FabrikaSifirlama } from '../yonetim/factory-reset/service.ts';
import { loadServices } from './load-services.ts';
import { createReader } from './reading/reader.ts';
import { createYonetimRuntime, type YonetimRuntime } from './runtime.ts';

export interface CoreOptions {
  /** Opened and migrated; the core closes it. */
  database: DatabaseHandle;
  paths: DataPaths;
  shell: Shell;
  dialogs?: FileDialogs;
  logger: Logger;
  clock?: () => Date;
  emit?: Emit;
  /** What the run has beyond the desktop: its identity, the network. */
  platform?: Partial<PlatformAdapters>;
  appVersion: string;
  development?: boolean;
  seedReferenceData?: boolean;
  turetme?: boolean;
  /** A core of a thread that reads for the program's own: it has every service, and none of them begins any work. */
  onlyReads?: boolean;
  /** Lets users reset the program; without it the reset is not offered. */
  fabrikaSifirla?: FabrikaSifirlama;
}

/** The running program without its window. */
export interface Core {
  router: Router;
  sessions: SessionManager;
  database: DatabaseHandle;
  yonetim: YonetimRuntime;
  deps: ServiceDeps;
  /**
   * Resolves when every service stands. Only signing in does from the start, so that the window needn't wait. Calls
   * wait by themselves; whoever works on jobs, scanners or reports waits here.
   */
  loadServices(): Promise<void>;
  /** Closes the data once running work has ended or the time is up. */
  close(waitMs: number): Promise<void>;
}

export function createCore(options: CoreOptions): Core {
  const { database, paths, shell, logger, appVersion } = options;
  const { clock = () => new Date(), emit = () => {}, platform = {}, onlyReads = false } = options;
  const files = new FileStore(paths.filesDir);
  const gecici = new GeciciStore({
    dir: join(paths.windowDir, 'gecici'),
    main: database,
    logger,
    clock,
    files,
  });
  if (!onlyReads) gecici.cleanStale();
  const sessions = new SessionManager({
    clock,
    emit,
    onStart: (userId) => void gecici.resetIfOwnerDiffers(userId),
    ...(!onlyReads && { onLock: (locked) => noteLock(database, locked, logger) }),
  });
  let services: Promise<void> | undefined;
  const reader = onlyReads ? undefined : createReader({ database, paths, appVersion, logger });
  const loadServicesOnce = () => {
    if (!services) reader?.start();
    services ??= loadServices(router, deps);
    return services;
  };
  const router = new Router({
    database,
    sessions,
    logger,
    clock,
    emit,
    gecici,
    readAside: reader?.calls,
    repairData: () => yonetim.backups.repairData(),
    loadServices: loadServicesOnce,
  });
  const yonetim = createYonetimRuntime({
    handle: database,
    logger,
    clock,
    emit,
    platform: createShellPlatform(shell, platform),
    viewer: () => (sessions.isLocked() ? null : sessions.current()),
    backupDir: paths.backupDir,
    filesDir: paths.filesDir,
    appVersion,
    onlyReads,
  });
  const deps: ServiceDeps = {
    ...(options.dialogs ?? createFileDialogs(shell)),
    yonetim,
    database,
    logger,
    app: {
      ...paths,
      appName: 'Zevra',
      appVersion,
      versions: { node: process.versions.node },
      platform: process.platform,
      development: options.development ?? false,
      startedAt: clock(),
    },
    emit,
    files,
    reportsAside: reader?.reports,
    previews: new PreviewTokenStore(clock),
    gecici,
    openPath: (path) => shell.openPath(path),
    documentsDir: shell.documentsDir,
    fabrikaSifirla: options.fabrikaSifirla,
    seedReferenceData: options.seedReferenceData ?? !onlyReads,
    turetme: options.turetme ?? !onlyReads,
    onlyReads,
  };
  registerAuthService(router, deps);
  return {
    router,
    sessions,
    database,
    yonetim,
    deps,
    loadServices: loadServicesOnce,
    async close(waitMs) {
      yonetim.scheduler.halt();
      await Promise.all([
        yonetim.scheduler.drain(waitMs),
        router.drain(waitMs),
        kuyrukOf(database.db)?.durdur(waitMs),
        stopBackgroundWork(database.db, waitMs),
      ]);
      await reader?.close();
      // The computer may have slept past the time of the lock.
      sessions.stopWatching();
      database.close();
    },
  };
}
