/*
 * Runs a synchronous write in one transaction under the scheduler's name, with a null user id. The
 * write gets a full write context, whose events and follow-up steps go into a queue instead of
 * happening at once. The queue is started only after the transaction has returned, so a write that
 * throws leaves no event behind.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { withTransaction, writesClosedReason } from '../../db/connection.ts';
import { AfterCommitQueue } from '../../router/after-commit.ts';
import type { WriteContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const SCHEDULER = 'zamanlayıcı';
const ACTION = 'kaynak.senkron';

/** One transaction of work that no user started. */
export function inJobContext<Result>(
  { database: handle, logger, emit, yonetim }: ServiceDeps,
  write: (ctx: WriteContext) => Result,
): Result {
  const closed = writesClosedReason(handle);
  if (closed) throw new ZvError('DOGRULAMA', closed);
  const { db } = handle;
  // Read once, so that rows and audit entries of one job carry the same time.
  const now = yonetim.clock().toISOString();
  const who = { userId: null, username: SCHEDULER };
  const queue = new AfterCommitQueue(ACTION, logger);
  const result = withTransaction(handle, () =>
    write({
      handle,
      db,
      now,
      logger,
      repo: { db, now, ...who },
      // The entry may replace the name or action, but the time comes last and always wins.
      audit: (entry) => void appendAudit(db, { ...who, action: ACTION, ...entry, at: now }),
      afterCommit: (step) => queue.add(step),
      beforeAnswer: (step) => queue.addAwaited(step),
      emit: (event, payload) => queue.add(() => emit(event, payload)),
    }),
  );
  queue.runAll();
  // Not waited for: the caller gets the result while these steps may still be running.
  void queue.runAwaited();
  return result;
}
