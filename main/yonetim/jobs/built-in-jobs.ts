/*
 * Registers four jobs with the runtime's scheduler: the alert scan, the parameter check, the
 * retention pruning and the audit trail verification. Every registration spreads its fixed entry
 * of `JOBS` and adds the `run` that does the work. Three runs hand on to other modules. The audit
 * run is written here: it walks the chain, stores the outcome, then checks the anchor and throws
 * if either disagrees.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AlertService } from '../../bildirim/alert-service.ts';
import { ALERT_SCAN_JOB } from '../../bildirim/last-scan.ts';
import { toggleAlert } from '../../bildirim/raise.ts';
import { AUDIT_ANCHOR, type AuditAnchorDeps, checkAuditAnchor } from '../../db/audit/anchor.ts';
import { verifyAuditChain } from '../../db/audit/verify.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { putSetting } from '../../db/stores/settings.ts';
import type { JobDefinition } from '../../jobs/job.ts';
import { checkParameters } from '../../jobs/parameter-check.ts';
import { runRetentionPrune } from '../../jobs/retention.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import type { YonetimRuntime } from '../../start/runtime.ts';

const MINUTES_PER_HOUR = 60;
/**
 * 24 * 60 = 1440; the audit job takes seven times that, 10080 minutes.
 */
const MINUTES_PER_DAY = 24 * MINUTES_PER_HOUR;

/** The jobs that belong to no service of their own. */
export const JOBS = {
  alertsScan: {
    id: ALERT_SCAN_JOB,
    title: 'Alarm taraması ve bildirimler',
    intervalMinutes: MINUTES_PER_HOUR,
  },
  paramsWeekly: {
    id: 'params.weekly',
    title: 'Yasal parametre paketi denetimi',
    intervalMinutes: MINUTES_PER_DAY,
    runAtStartup: true,
  },
  retentionPrune: {
    id: 'retention.prune',
    title: 'Günlük saklama budaması',
    intervalMinutes: MINUTES_PER_DAY,
  },
  auditVerify: {
    id: 'audit.verify',
    title: 'Denetim izi zinciri doğrulaması',
    intervalMinutes: 7 * MINUTES_PER_DAY,
  },
} as const satisfies Record<string, Omit<JobDefinition, 'run'>>;

export function registerYonetimJobs(runtime: YonetimRuntime, handle: DatabaseHandle, logger: Logger): void {
  const { scheduler, alerts, platform, clock } = runtime;
  scheduler.register({
    ...JOBS.alertsScan,
    // One entry in `failed` is enough for 'kismen', which is still a result and not an error.
    // `notes` stays apart from `message`, as not every reader may see it.
    async run() {
      const { message, notes, failed } = await alerts.scan();
      return { status: failed.length ? 'kismen' : 'basarili', message, notes };
    },
  });
  scheduler.register({
    ...JOBS.paramsWeekly,
    run: (trigger) =>
      checkParameters({ db: handle.db, feed: runtime.paramsFeed, hooks: runtime.paramsHooks }, trigger),
  });
  scheduler.register({
    ...JOBS.retentionPrune,
    run: () => runRetentionPrune(handle, clock()).message,
  });
  scheduler.register({
    ...JOBS.auditVerify,
    run: () => verifyAuditTrail({ handle, logger, clock, keyProtector: platform.keyProtector }, alerts),
  });
}

/** Walks the whole chain and compares it with its sealed head; tells of it and fails when the trail was changed. */
async function verifyAuditTrail(deps: AuditAnchorDeps, alerts: AlertService): Promise<string> {
  const { handle, clock } = deps;
  const chain = await verifyAuditChain(handle.db);
  // Fault and alert change in one transaction, so neither can stand without the other. The throw
  // comes after it, which is why a failed run still leaves both behind.
  withTransaction(handle, () => {
    const repo = systemContext(handle.db, clock().toISOString());
    // A null clears the fault of an earlier run. While a text stands here, the system status
    // reports 'uyusmazlik'.
    putSetting(repo, AUDIT_ANCHOR.faultKey, chain.ok ? null : chain.message, { history: false });
    toggleAlert(
      repo,
      !chain.ok,
      {
        kind: 'butunluk',
        entityTable: 'audit_log',
        entityId: 'kayitlar',
        severity: 'kritik',
        title: 'Denetim izi kayıtları doğrulanamadı',
        body: `${chain.message} Veri tabanı dosyası program dışında değiştirilmiş olabilir. Yönetim > Denetim izi ekranını inceleyin; gerekirse son doğrulanmış yedeği geri yükleyin.`,
      },
      'Denetim izi kayıtları yeniden doğrulandı.',
    );
  });
  // Comes after the transaction, so a new alert is already stored when it is told.
  alerts.notifyNew();
  const anchor = checkAuditAnchor(deps);
  const message = `${chain.message} ${anchor.message}`;
  if (!chain.ok || anchor.status === 'uyusmazlik') throw new ZvError('IC_HATA', message);
  return message;
}
