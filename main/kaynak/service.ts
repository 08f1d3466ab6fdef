/*
 * Connects the work on data sources to the router at program start. The runtime is created first,
 * because nearly all that follows takes it. Then come the built-in profiles, the leftovers of an
 * earlier run, the request handlers, and last the scheduled sync and the two job calls. Requests
 * and the scheduler thus work on the same jobs and sessions.
 */
import { kaynakIsDurum, kaynakIsIptal } from '#shared/contracts/kaynak/kaynak.ts';
import { teknikAyrinti } from '#shared/errors/user-message.ts';
import { withTransaction } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { removeAbandonedRows } from '../db/rows-ahead.ts';
import { otherYears } from '../musteri/muavin/links.ts';
import type { Router } from '../router/router.ts';
import { addBackgroundWork } from '../runtime/background-work.ts';
import { fillReferenceData } from '../runtime/reference-data.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerToolHandlers } from './araclar/service.ts';
import { dropAbandonedCopies } from './backups/copies.ts';
import { registerBackupHandlers } from './backups/service.ts';
import { refreshFromWatchFolder } from './backups/watch-folder.ts';
import { registerCrossCheckHandlers } from './capraz/service.ts';
import { registerFirmaBilgisiHandlers } from './firms/card.ts';
import { registerTopluHandlers } from './firms/service.ts';
import { registerIsletmeDefteriHandlers } from './gelir-gider/service.ts';
import { registerGmsYedekHandlers } from './gms/service.ts';
import { registerZirveKlasorHandlers } from './klasor/service.ts';
import { registerOrtamHandlers } from './ortam/service.ts';
import { seedBuiltinProfiles } from './profiles/profile.ts';
import { registerDiscoveryHandlers } from './profiles/service.ts';
import { createKaynakRuntime, type KaynakRuntime } from './runtime.ts';
import { registerSourceHandlers } from './sources/service.ts';
import { missingLedgers } from './sync/ledger.ts';
import { linkInAllYears } from './sync/renumbered.ts';
import { runScheduledSyncs, SYNC_JOB_DEFINITION } from './sync/scheduled.ts';
import { registerSyncHandlers } from './sync/service.ts';

export function registerKaynakService(router: Router, deps: ServiceDeps): void {
  const runtime = createKaynakRuntime(router, deps);
  const { database, yonetim } = deps;
  // One transaction around the seeding, so a failure halfway doesn't leave part of the profiles
  // behind.
  fillReferenceData(deps, (now) =>
    withTransaction(database, () => seedBuiltinProfiles(systemContext(database.db, now))),
  );
  // `goOn` deletes rows and copies and resumes work, so it is skipped where the program may only
  // read. The handlers are registered in either case.
  if (!deps.onlyReads) goOn(runtime);
  // Hands the function over at run time: this module imports the one in musteri, which can then
  // call back without importing this one.
  otherYears.provide({ link: linkInAllYears });
  registerSourceHandlers(runtime);
  registerBackupHandlers(runtime);
  registerToolHandlers(runtime);
  registerOrtamHandlers(runtime);
  registerDiscoveryHandlers(runtime);
  registerSyncHandlers(runtime);
  registerGmsYedekHandlers(runtime);
  registerCrossCheckHandlers(router);
  registerTopluHandlers(runtime);
  registerFirmaBilgisiHandlers(runtime);
  registerZirveKlasorHandlers(runtime);
  registerIsletmeDefteriHandlers(runtime);
  yonetim.scheduler.register({
    ...SYNC_JOB_DEFINITION,
    // The sync gets the refresh as a callback and passes it the source, so the watch folder is
    // looked at as part of a run and not at registration.
    run: () => runScheduledSyncs(runtime, (source) => refreshFromWatchFolder(runtime, source, yonetim.clock)),
  });
  // `requireUser` is evaluated before the registry is asked, so a job id alone isn't enough. The
  // user's id goes along with it, here and for cancelling.
  router.handle(kaynakIsDurum, ({ jobId }, ctx) => runtime.jobs.status(jobId, ctx.requireUser().id));
  router.handle(kaynakIsIptal, ({ jobId }, ctx) => runtime.jobs.cancel(jobId, ctx.requireUser().id));
}

/** What an earlier run, or a restored backup, left unfinished. */
function goOn(runtime: KaynakRuntime): void {
  const { database, yonetim, logger } = runtime.deps;
  removeAbandonedRows({ handle: database, logger });
  // Not awaited: start-up goes on while copies are being deleted, and a failure ends as a warning
  // instead of an unhandled rejection.
  dropAbandonedCopies(runtime).catch((error) =>
    logger.warn('Yarım kalan yedek kopyaları silinemedi.', teknikAyrinti(error)),
  );
  const ledgers = missingLedgers(database, yonetim.clock, logger);
  // Registered before `resume`, so the work is already known for this database when it starts.
  addBackgroundWork(database.db, ledgers);
  ledgers.resume();
}
