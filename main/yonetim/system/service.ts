import {
  auditChainStatus,
  type SystemStatus,
  systemCopyPath,
  systemPing,
  systemStatus,
} from '#shared/contracts/yonetim/system.ts';
import { AUDIT_ANCHOR } from '../../db/audit/anchor.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting } from '../../db/stores/settings.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';

export function registerSystemService(router: Router, { app, yonetim }: ServiceDeps): void {
  router.handle(systemPing, () => ({ version: app.appVersion }));
  router.handle(systemStatus, (_input, ctx) => ({
    version: app.appVersion,
    startedAt: app.startedAt.toISOString(),
    paths: app,
    auditChain: auditChainOf(ctx.db),
    jobs: yonetim.scheduler.list(ctx.scope),
  }));
  router.handle(systemCopyPath, () => ({ ok: true }) as const, {
    // The window names the path; it never sends one.
    prepare: ({ target }) => yonetim.platform.copyToClipboard(app[target]),
  });
}

/** The chain holds only when its head is the pinned one and no row within it was changed. */
function auditChainOf(db: Db): SystemStatus['auditChain'] {
  const status = auditChainStatus.safeParse(getSetting(db, AUDIT_ANCHOR.statusKey)).data ?? null;
  const fault = getSetting(db, AUDIT_ANCHOR.faultKey);
  return status && typeof fault === 'string' ? { ...status, status: 'uyusmazlik', message: fault } : status;
}
