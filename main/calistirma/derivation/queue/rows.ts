// The queue's work as it is kept on disk. A row that can't be written never stops a job: deriving twice does no harm.
import { isDugumleri } from '#shared/beyanname/derivation-graph.ts';
import type { TuretmeTetikleyeni } from '#shared/data/derivation-nodes.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import {
  completeDerivationQueue,
  type DerivationQueueRow,
  enqueueDerivation,
  startDerivationQueueAttempt,
} from '../../../db/stores/beyanname/derivation-queue.ts';
import { resolveAlerts } from '../../../db/stores/bildirim/alerts.ts';
import type { DerivationResult } from '../../../runtime/data-changed.ts';
import { type DerivationBag, writeAsSystem } from '../node.ts';
import type { Wish } from '../period-run.ts';

export interface JobScope {
  companyId: string;
  /** null asks for every period of the company. */
  periodId: string | null;
}

export interface QueueRequest extends JobScope, Wish {
  tetikleyen?: TuretmeTetikleyeni;
  /** false for a request that was read back from its row. */
  kalici?: boolean;
}

export const alertOfRow = ({ id }: DerivationQueueRow) =>
  ({ kind: 'veri', entityTable: 'derivation_queue', entityId: id }) as const;

export function tryWrite<Result>(
  bag: DerivationBag,
  step: (repo: RepoContext) => Result,
): Result | undefined {
  try {
    return writeAsSystem(bag, step);
  } catch (error) {
    bag.logger.warn('Türetme kuyruğunun kaydı yazılamadı.', error);
    return undefined;
  }
}

export function kalicilastir(bag: DerivationBag, request: QueueRequest): void {
  const { companyId, periodId, turler = [], zorla = false, tetikleyen: trigger = 'veri' } = request;
  // "Everything" is spelled out: merged with a narrower request it would be lost.
  const dugumler = zorla ? isDugumleri(request) : request.dugumler;
  tryWrite(bag, (repo) => enqueueDerivation(repo, { companyId, periodId, turler, dugumler, zorla, trigger }));
}

export const startAttempt = (
  bag: DerivationBag,
  { companyId, periodId }: JobScope,
): DerivationQueueRow | undefined =>
  tryWrite(bag, (repo) => startDerivationQueueAttempt(repo, companyId, periodId));

export function kayitKapat(
  bag: DerivationBag,
  row: DerivationQueueRow,
  results: readonly DerivationResult[],
): void {
  const lastError = results.find(({ durum }) => durum === 'basarisiz')?.mesaj;
  tryWrite(bag, (repo) => {
    if (completeDerivationQueue(repo, row, lastError))
      resolveAlerts(repo, alertOfRow(row), 'Bekleyen türetme tamamlandı.');
  });
}
