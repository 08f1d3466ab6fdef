// What the queue takes up again when the program starts.

import { VERI_TURLERI } from '#shared/data/data-kinds.ts';
import { TURETME_DUGUMLERI } from '#shared/data/derivation-nodes.ts';
import type { Db } from '../../../db/connection.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import { turetilmemisTaslakMizanDonemleri } from '../../../db/stores/analiz/trial-balances.ts';
import { donemOf } from '../../../db/stores/belge/current-ledger.ts';
import {
  closeDerivationQueue,
  type DerivationQueueRow,
  derivationQueueScope,
  getDerivationQueueRow,
  pendingDerivationQueue,
} from '../../../db/stores/beyanname/derivation-queue.ts';
import { failInterruptedDerivations } from '../../../db/stores/beyanname/derivation-runs.ts';
import { raiseAlert } from '../../../db/stores/bildirim/alerts.ts';
import { getCompany } from '../../../db/stores/sirket/companies.ts';
import type { DerivationBag } from '../node.ts';
import type { TuretmeKuyrugu } from './queue.ts';
import { alertOfRow, type JobScope, kalicilastir, type QueueRequest, tryWrite } from './rows.ts';

/** Work that was started this often and never ended is likely what ends the program. */
export const TURETME_DENEME_SINIRI = 3;

/**
 * A row that was closed as 'islendi' is not exhausted, however many attempts it counts. A stopped
 * row stays exhausted: with a limit of 3, a row with 2 attempts may run again and one with 3 may
 * not.
 */
const isExhausted = (row: DerivationQueueRow | undefined) =>
  row !== undefined && row.status !== 'islendi' && row.attempts >= TURETME_DENEME_SINIRI;

/**
 * Returns the text under which the row is closed, or null when the work may run. The company is
 * looked at before the period, so work for every period of a company (periodId null) depends on
 * the company alone.
 */
function atlamaNedeni(db: Db, { companyId, periodId }: JobScope): string | null {
  const company = getCompany(db, companyId);
  if (!company)
    return 'Şirket bulunamadığı için bekleyen türetme atlandı. Şirketler listesini yenileyip gerekirse türetmeyi yeniden başlatın.';
  if (company.status === 'arsiv') return 'Şirket arşivde olduğu için bekleyen türetme atlandı.';
  if (company.status === 'kapali') return 'Şirket kapalı olduğu için bekleyen türetme atlandı.';
  if (!periodId) return null;
  const period = donemOf(db, companyId, periodId);
  if (!period) return 'Dönem bulunamadığı için bekleyen türetme atlandı.';
  if (period.status === 'arsiv') return 'Dönem arşivde olduğu için bekleyen türetme atlandı.';
  return period.status === 'kapali' ? 'Dönem kapalı olduğu için bekleyen türetme atlandı.' : null;
}

/**
 * Closes the row and tells the user why. The alert carries the row's id through alertOfRow, which
 * is the same key by which kayitKapat resolves it once the work has been completed after all.
 */
function stop(repo: RepoContext, row: DerivationQueueRow): void {
  const { id, companyId, periodId, attempts, lastError } = row;
  const company = getCompany(repo.db, companyId)?.name ?? 'Şirket';
  const period = (periodId && donemOf(repo.db, companyId, periodId)?.label) ?? 'bütün dönemler';
  const reason = `Türetme ${attempts} kez başladı ama tamamlanamadı (program her seferinde iş bitmeden kapandı); otomatik deneme durduruldu.`;
  closeDerivationQueue(repo, id, 'durduruldu', reason);
  raiseAlert(repo, {
    ...alertOfRow(row),
    severity: 'uyari',
    companyId,
    title: `Türetme durduruldu: ${company} · ${period}`,
    body: `${reason}${lastError ? ` Son hata: ${lastError}` : ''} Veri > Veri Sağlığı ekranında ilgili satırda "Yeniden dene" deyin; sorun sürerse günlük dosyasını destekle paylaşın.`,
  });
}

/** The request of a row that is still to be run; any other row is closed. */
function requestOf(repo: RepoContext, row: DerivationQueueRow): QueueRequest | null {
  // A reason to skip wins over the limit: an exhausted row of an archived company is closed as
  // 'islendi' and raises no alert.
  const skipped = atlamaNedeni(repo.db, row);
  if (skipped) closeDerivationQueue(repo, row.id, 'islendi', skipped);
  else if (isExhausted(row)) stop(repo, row);
  if (skipped || isExhausted(row)) return null;
  const { turler, dugumler } = derivationQueueScope(row);
  // Kinds and nodes are picked from the program's own lists, so a name in the row that those lists
  // lack drops out, and the order is that of the lists. A row without nodes gives an empty list.
  return {
    companyId: row.companyId,
    periodId: row.periodId,
    zorla: row.zorla,
    tetikleyen: 'acilis',
    kalici: false,
    turler: VERI_TURLERI.filter((kind) => turler.includes(kind)),
    dugumler: TURETME_DUGUMLERI.filter((node) => dugumler?.includes(node)),
  };
}

/**
 * Each row has its own tryWrite, so one that can't be closed is logged and passed over while the
 * rest still load. The jobs are not awaited.
 */
function kaliciBekleyenleriYukle(bag: DerivationBag, queue: TuretmeKuyrugu): void {
  for (const row of pendingDerivationQueue(bag.db)) {
    const request = tryWrite(bag, (repo) => requestOf(repo, row));
    if (request) void queue.ekle(request);
  }
}

/** Drafts from which nothing was ever derived, such as those of a restored backup. */
const acilisTaramasi = (db: Db): QueueRequest[] =>
  turetilmemisTaslakMizanDonemleri(db).map((scope) => ({ ...scope, turler: ['mizan'] }));

/**
 * The order matters: interrupted runs are marked first, then written to the queue, then the queue
 * is read.
 */
export function resumeDerivation(bag: DerivationBag, queue: TuretmeKuyrugu): void {
  const { db } = bag;
  const interrupted = (tryWrite(bag, failInterruptedDerivations) ?? []).map(
    ({ companyId, periodId, node }): QueueRequest => ({ companyId, periodId, dugumler: [node] }),
  );
  // Everything goes through its row, so that nothing escapes the count of attempts.
  for (const request of [...interrupted, ...acilisTaramasi(db)]) {
    // Both the row of the period and the one for the whole company count. If either is exhausted
    // the request is dropped, so that a restart doesn't bring back work that was stopped.
    const rows = [request.periodId, null].map((periodId) =>
      getDerivationQueueRow(db, request.companyId, periodId),
    );
    if (!rows.some(isExhausted)) kalicilastir(bag, { ...request, tetikleyen: 'acilis' });
  }
  // Has to follow the loop, because it reads the pending rows that the loop has just written.
  kaliciBekleyenleriYukle(bag, queue);
  // Also what changed shortly before the program ended, or came with its new version.
  queue.gozdenGecir(null);
}
