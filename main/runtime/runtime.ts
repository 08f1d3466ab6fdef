import { AlertService, type AlertServiceOptions } from '../alerts/alert-service.ts';
import { backupAlertScanner } from '../alerts/scanners/backup.ts';
import { findingsAlertScanner } from '../alerts/scanners/findings.ts';
import { integrityAlertScanner } from '../alerts/scanners/integrity.ts';
import { securityAlertScanner } from '../alerts/scanners/security.ts';
import { sourceSyncAlertScanner } from '../alerts/scanners/source-sync.ts';
import { BackupManager } from '../backup/manager.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { runOutsideGeciciKimlik } from '../db/ids.ts';
import { FxService } from '../kur/fx-service.ts';
import type { Logger } from '../log/logger.ts';
import { createNetworkClient } from '../net/network-client.ts';
import type { Emit } from '../router/context.ts';
import { UpdateService } from '../updates/update-service.ts';
import type { ParameterFeed, ParameterHook } from './jobs/parameter-check.ts';
import { JobScheduler } from './jobs/scheduler.ts';
import type { PlatformAdapters } from './platform/platform.ts';

export interface RuntimeOptions {
  handle: DatabaseHandle;
  logger: Logger;
  clock: () => Date;
  emit: Emit;
  platform: PlatformAdapters;
  viewer: AlertServiceOptions['viewer'];
  backupDir: string;
  filesDir: string;
  appVersion: string;
}

/** The long-lived services of a run: they outlive every request. */
export interface YonetimRuntime {
  platform: PlatformAdapters;
  backups: BackupManager;
  fx: FxService;
  alerts: AlertService;
  updates: UpdateService;
  scheduler: JobScheduler;
  /** Set by the service that keeps the legal parameters. */
  paramsFeed?: ParameterFeed;
  /** Services add the checks that follow the parameters' own. */
  paramsHooks: ParameterHook[];
  clock: () => Date;
}

/** Builds the services and starts none of them. */
export function createYonetimRuntime(options: RuntimeOptions): YonetimRuntime {
  const { handle, logger, clock, platform } = options;
  const backups = new BackupManager({ ...options, keyProtector: platform.keyProtector });
  const network = createNetworkClient({ enabled: platform.networkEnabled, fetchImpl: platform.fetchImpl });
  const alerts = new AlertService({ ...options, notify: platform.notify });
  const scanners = [
    backupAlertScanner(backups),
    securityAlertScanner(),
    integrityAlertScanner(handle),
    sourceSyncAlertScanner(),
    findingsAlertScanner(),
  ];
  for (const scanner of scanners) alerts.registerScanner(scanner);
  const updates = new UpdateService({
    ...options,
    updater: platform.updater,
    onAvailable: ({ version }) => alerts.raiseUpdateAvailable(version),
    onUpToDate: () => alerts.resolveUpdates('Program güncellendi.'),
  });
  return {
    platform,
    backups: yonetimBaglamDisi(backups),
    fx: yonetimBaglamDisi(new FxService({ handle, clock, logger, network })),
    alerts: yonetimBaglamDisi(alerts),
    updates: yonetimBaglamDisi(updates),
    scheduler: yonetimBaglamDisi(new JobScheduler(handle, logger, clock)),
    paramsHooks: [],
    clock,
  };
}

/**
 * The same service, each of whose operations leaves the call that asked for it: what a call of the temporary
 * company sets going works on the real data, so its ids must not carry the temporary mark.
 */
export function yonetimBaglamDisi<Service extends object>(service: Service): Service {
  return new Proxy(service, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return (...args: unknown[]) => runOutsideGeciciKimlik(() => member.apply(target, args));
    },
  });
}
