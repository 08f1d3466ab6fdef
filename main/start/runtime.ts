import { AlertService, type AlertServiceOptions } from '../bildirim/alert-service.ts';
import { findingsAlertScanner } from '../bildirim/scanners/findings.ts';
import { integrityAlertScanner } from '../bildirim/scanners/integrity.ts';
import { securityAlertScanner } from '../bildirim/scanners/security.ts';
import { sourceSyncAlertScanner } from '../bildirim/scanners/source-sync.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { runOutsideGeciciKimlik } from '../db/ids.ts';
import type { ParameterFeed, ParameterHook } from '../jobs/parameter-check.ts';
import { JobScheduler } from '../jobs/scheduler.ts';
import { FxService } from '../kur/fx-service.ts';
import type { Emit } from '../router/context.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { createNetworkClient } from '../runtime/net/network-client.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import { backupAlertScanner } from '../yedek/alert-scanner.ts';
import { lostFilesScanner } from '../yedek/lost-files.ts';
import { BackupManager } from '../yedek/manager.ts';
import { UpdateService } from '../yonetim/updates/update-service.ts';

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
  onlyReads: boolean;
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
  const network = () =>
    createNetworkClient({ enabled: platform.networkEnabled, fetchImpl: platform.fetchImpl });
  const alerts = new AlertService({ ...options, notify: platform.notify });
  const scanners = [
    backupAlertScanner(backups, platform.lostKey),
    lostFilesScanner(backups.files),
    securityAlertScanner(),
    integrityAlertScanner(handle, () => backups.repairData()),
    sourceSyncAlertScanner(),
    findingsAlertScanner(),
  ];
  for (const scanner of scanners) alerts.registerScanner(scanner);
  const updates = new UpdateService({
    ...options,
    updater: platform.updater,
    onAvailable: ({ version }, failed) => alerts.raiseUpdateAvailable(version, failed),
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
