/*
 * Gets a newly loaded trial balance analysed along one of two routes. While the change queue of
 * the database is open, the period is queued as a change and the outcome is read back from the
 * queue's results. Otherwise the analysis starts directly on the router's runtime, unless an
 * obstacle found for the requesting user turns it into a failure. Both routes answer in the same
 * result type; undefined means that there was neither an open queue nor a runtime.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import { analizRuntimeOf } from '../../belge/uploads/runtime.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { latestRunForPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { type ChangeQueue, kuyrukOf } from '../../runtime/data-changed.ts';
import {
  failed,
  MIZAN_YOK,
  type OtomatikAnalizSonucu,
  otomatikAnalizBaslat,
  otomatikAnalizEngeli,
  renewed,
  upToDate,
} from './automatic.ts';

interface LoadedTrialBalance {
  router: Router;
  db: Db;
  trialBalanceId: string;
  /** Of the request that loaded it, when a user did. */
  ctx?: Pick<HandlerContext, 'db' | 'user' | 'hasPermission'> | null;
  /**
   * Reaches the queue only together with `ctx`; a user without a request is dropped there.
   */
  user?: SessionUser | null;
  clock: () => Date;
}

/** Has a trial balance analysed that was just loaded: together with all else that is derived from it, if possible. */
export async function mizanAnalizZinciri(
  loaded: LoadedTrialBalance,
): Promise<OtomatikAnalizSonucu | undefined> {
  const queue = kuyrukOf(loaded.db);
  if (queue?.acik) return deriveThrough(queue, loaded);
  const runtime = analizRuntimeOf(loaded.router);
  if (!runtime) return undefined;
  // Without a request there is nobody to check for, so the analysis starts at once.
  const obstacle = loaded.ctx && otomatikAnalizEngeli(loaded.ctx, loaded.trialBalanceId);
  return obstacle ? failed(obstacle) : otomatikAnalizBaslat(runtime, loaded);
}

async function deriveThrough(
  queue: ChangeQueue,
  { db, trialBalanceId, ctx, user }: LoadedTrialBalance,
): Promise<OtomatikAnalizSonucu> {
  const trialBalance = findById({ db }, trialBalances, trialBalanceId);
  if (!trialBalance) return MIZAN_YOK;
  const { companyId, periodId } = trialBalance;
  const results = await queue.ekle({
    companyId,
    periodId,
    turler: ['mizan'],
    tetikleyen: ctx ? 'veri' : 'zamanlayici',
    kullanici: ctx && user ? { user, izin: ctx.hasPermission } : null,
  });
  // An empty answer counts as a failure only when the queue has closed meanwhile. From a queue
  // that is still open it falls through to the latest run below.
  if (!results.length && !queue.acik)
    return {
      durum: 'basarisiz',
      runId: null,
      mesaj:
        'Analiz başlatılamadı: program kapanıyor. Mizan korundu; program açılınca analiz yeniden denenecek.',
    };
  // The queue may answer for other nodes and other periods too, so both must match.
  const node = results.find(({ dugum, periodId: derived }) => dugum === 'analiz' && derived === periodId);
  if (node?.durum === 'basarisiz') return { durum: 'basarisiz', runId: null, mesaj: node.mesaj };
  if (node?.durum === 'basarili')
    return {
      durum: node.zatenGuncel ? 'zaten_guncel' : 'yenilendi',
      runId: node.runId ?? null,
      mesaj: node.mesaj,
    };
  // The latest run of the period may belong to another trial balance, so it is reported as renewed
  // only when it is of this one.
  const run = latestRunForPeriod(db, companyId, periodId);
  return run?.trialBalanceId === trialBalanceId
    ? renewed(run)
    : upToDate(node?.mesaj ?? 'Bu mizan için analiz zaten güncel; yeni çalıştırma üretilmedi.');
}
