/*
 * Answers the calls for a period's derivation state and for a retry by hand, and starts the queue
 * that derives anew when data changes. The queue is tied to the database: changes are fed to it
 * there, and the retry finds it there.
 */
import { turetmeDurum, turetmeYenidenDene } from '#shared/contracts/beyanname/turetme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { analizRuntimeOf } from '../../belge/uploads/runtime.ts';
import { donemOf } from '../../db/stores/belge/current-ledger.ts';
import { addCompanyActivityProbe } from '../../router/company-activity.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { addBackgroundWork } from '../../runtime/background-work.ts';
import { feedChangesTo, kuyrukOf } from '../../runtime/data-changed.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { TuretmeKuyrugu, turetmeKuyruguOf } from './queue/queue.ts';
import { resumeDerivation } from './queue/recovery.ts';
import { turetmeDurumu } from './states.ts';

export function registerTuretmeService(router: Router, deps: ServiceDeps): void {
  router.handle(turetmeDurum, ({ companyId, periodId }, { db }) => turetmeDurumu(db, companyId, periodId));
  router.handle(turetmeYenidenDene, retry);
  // A database that already has a queue gets no second one, so registering again can't derive the
  // same data twice.
  if (deps.turetme && !kuyrukOf(deps.database.db)) startQueue(router, deps);
}

function startQueue(router: Router, { database: handle, emit, logger, yonetim }: ServiceDeps): void {
  const bag = {
    db: handle.db,
    handle,
    emit,
    logger,
    clock: yonetim.clock,
    // Looked up at each call, not at start, so the analysis runtime may be registered later.
    runtime: () => analizRuntimeOf(router),
  };
  const queue = new TuretmeKuyrugu(bag);
  feedChangesTo(handle.db, queue);
  addCompanyActivityProbe(router, (companyId) =>
    queue.isDeriving(companyId)
      ? 'Bu şirketin analizi ve tahminleri yenileniyor; bitmesini bekleyip yeniden deneyin.'
      : null,
  );
  addBackgroundWork(handle.db, {
    stop: () => queue.beklet(),
    // The queue has to run again before the stored jobs are handed back to it.
    resume() {
      queue.devam();
      resumeDerivation(bag, queue);
    },
  });
  // Takes up what an earlier process left unfinished.
  resumeDerivation(bag, queue);
}

function retry({ companyId, periodId, dugum }: InputOf<typeof turetmeYenidenDene>, ctx: HandlerContext) {
  if (!donemOf(ctx.db, companyId, periodId))
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Dönem bu şirkete ait değil ya da'));
  const queue = turetmeKuyruguOf(ctx.db);
  // Covers both a missing queue and one that is closed; nothing is audited or queued then.
  if (!queue?.acik)
    return {
      kuyrugaAlindi: false,
      mesaj: 'Türetme bu çalışma ortamında kapalı; veri yüklenince kendiliğinden başlamaz.',
    };
  ctx.audit({ companyId, entityTable: 'derivation_runs', after: { dugum: dugum ?? 'tümü', periodId } });
  // The job outlives this request, so it takes the user and the permission check along.
  const kullanici = { user: ctx.requireUser(), izin: ctx.hasPermission };
  // The job starts on a timer, so never before this transaction has ended.
  void queue.ekle({
    companyId,
    periodId,
    dugumler: dugum && [dugum],
    zorla: true,
    tetikleyen: 'elle',
    kullanici,
  });
  return {
    kuyrugaAlindi: true,
    mesaj: 'Türetme kuyruğa alındı; sonuçlar hazır olunca ekran kendiliğinden yenilenir.',
  };
}
