/*
 * Binds one KriptoService to the scheduler and the router. A refresh request runs in two steps:
 * `prepare` fetches a snapshot, then the handler stores it through the request's repo. The
 * scheduled job calls the same service object, so both share its state.
 */
import {
  kriptoLatest,
  kriptoListe,
  kriptoRefresh,
  kriptoUpdateSettings,
} from '#shared/contracts/kur/kripto.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { createNetworkClient } from '../../runtime/net/network-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { type CryptoFetchResult, KriptoService } from './kripto-service.ts';

const KRIPTO_JOB = { id: 'kripto.refresh', title: 'Kripto fiyatlarının yenilenmesi', intervalMinutes: 5 };

export function registerKriptoService(router: Router, { yonetim, database, logger }: ServiceDeps): void {
  const { platform, scheduler, clock } = yonetim;
  const kripto = new KriptoService({
    handle: database,
    clock,
    logger,
    // A new client for each call reads `networkEnabled` at that moment, not at registration.
    network: () => createNetworkClient({ enabled: platform.networkEnabled, fetchImpl: platform.fetchImpl }),
    // A platform that can't tell its focus counts as focused.
    isFocused: () => platform.isAppFocused?.() ?? true,
  });
  scheduler.register({ ...KRIPTO_JOB, run: () => kripto.refreshJob() });
  router.handle(kriptoLatest, () => kripto.latest());
  router.handle(kriptoListe, () => kripto.list());
  router.handle(
    kriptoRefresh,
    (_input, { repo }, result: CryptoFetchResult) => {
      const { status, message } = result;
      // Must come before `kripto.latest()` below, so that the answer can reflect what was just
      // stored.
      const count = kripto.store(repo, result);
      return { status, message, count, latest: kripto.latest() };
    },
    { prepare: () => kripto.fetchSnapshot() },
  );
  router.handle(kriptoUpdateSettings, (input, ctx) => {
    const change = kripto.updateSettings(ctx.repo, input);
    auditRecord(ctx, { table: 'settings', id: 'kripto', ...change });
    return kripto.latest();
  });
}
