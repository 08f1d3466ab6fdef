import { and, asc, eq, sql } from 'drizzle-orm';
import type { TuretmeTetikleyeni } from '#shared/data/derivation-nodes.ts';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { derivationQueue } from '../../schema/index.ts';

/**
 * The queue writes its rows without history. Their version counts the requests alone, so that the version read when
 * work starts tells whether another request came in meanwhile.
 */
export type DerivationQueueRow = typeof derivationQueue.$inferSelect;

const EVERY_PERIOD = '*';

const sortedUnion = (...lists: (readonly string[])[]) => [...new Set(lists.flat())].sort();

export function getDerivationQueueRow(
  db: Db,
  companyId: string,
  periodId: string | null,
): DerivationQueueRow | undefined {
  return db
    .select()
    .from(derivationQueue)
    .where(
      and(eq(derivationQueue.companyId, companyId), eq(derivationQueue.periodKey, periodId ?? EVERY_PERIOD)),
    )
    .get();
}

/** The oldest request first. */
export function pendingDerivationQueue(db: Db): DerivationQueueRow[] {
  return db
    .select()
    .from(derivationQueue)
    .where(eq(derivationQueue.status, 'bekliyor'))
    .orderBy(asc(derivationQueue.requestedAt), asc(derivationQueue.id))
    .all();
}

interface DerivationScope {
  /** The kinds of data that changed. */
  turler: string[];
  /** The nodes asked for by name, beside those that follow from the kinds of data. */
  dugumler: string[] | null;
}

export function derivationQueueScope(row: DerivationQueueRow): DerivationScope {
  return {
    turler: JSON.parse(row.turlerJson),
    dugumler: row.dugumlerJson === null ? null : JSON.parse(row.dugumlerJson),
  };
}

interface DerivationRequest {
  companyId: string;
  /** null asks for every period of the company. */
  periodId: string | null;
  turler: readonly string[];
  dugumler?: readonly string[];
  /** Derive also what an earlier run has derived from the same input. */
  zorla: boolean;
  trigger: TuretmeTetikleyeni;
}

/** Adds the request to the waiting work of its company and period, or starts that work afresh. */
export function enqueueDerivation(repo: RepoContext, request: DerivationRequest): DerivationQueueRow {
  const { companyId, periodId, trigger } = request;
  const known = getDerivationQueueRow(repo.db, companyId, periodId);
  const waiting = known?.status === 'bekliyor' ? known : undefined;
  const { turler, dugumler } = mergedScope(request, waiting);
  const values = {
    turlerJson: JSON.stringify(turler),
    dugumlerJson: dugumler && JSON.stringify(dugumler),
    zorla: request.zorla || waiting?.zorla === true,
    trigger,
    requestedAt: repo.now,
    finishedAt: null,
    status: 'bekliyor',
    updatedAt: repo.now,
    updatedBy: repo.userId,
  } as const;
  if (!known) {
    const created = { id: newId(), createdAt: repo.now, createdBy: repo.userId };
    const scope = { companyId, periodId, periodKey: periodId ?? EVERY_PERIOD };
    return repo.db
      .insert(derivationQueue)
      .values({ ...created, ...scope, ...values })
      .returning()
      .get();
  }
  const afresh = waiting ? {} : { attempts: 0, lastError: null, note: null };
  return repo.db
    .update(derivationQueue)
    .set({ ...values, ...afresh, version: known.version + 1 })
    .where(eq(derivationQueue.id, known.id))
    .returning()
    .get();
}

function mergedScope(request: DerivationRequest, waiting: DerivationQueueRow | undefined): DerivationScope {
  const asked = {
    turler: sortedUnion(request.turler),
    dugumler: request.dugumler?.length ? sortedUnion(request.dugumler) : null,
  };
  if (!waiting) return asked;
  const { turler, dugumler } = derivationQueueScope(waiting);
  return {
    turler: sortedUnion(turler, asked.turler),
    dugumler: dugumler ? sortedUnion(dugumler, asked.dugumler ?? []) : asked.dugumler,
  };
}

/** Counts a start of work. The count stays when the program closes before the work ends. */
export function startDerivationQueueAttempt(
  repo: RepoContext,
  companyId: string,
  periodId: string | null,
): DerivationQueueRow | undefined {
  const row = getDerivationQueueRow(repo.db, companyId, periodId);
  if (row?.status !== 'bekliyor') return undefined;
  return repo.db
    .update(derivationQueue)
    .set({ attempts: sql`${derivationQueue.attempts} + 1`, updatedAt: repo.now })
    .where(eq(derivationQueue.id, row.id))
    .returning()
    .get();
}

/**
 * Ends an attempt; a request that came in meanwhile leaves the row waiting. True when nothing is left to do: the row
 * is closed and its work ended without an error, so that its alert may be closed as well.
 */
export function completeDerivationQueue(
  repo: RepoContext,
  started: Pick<DerivationQueueRow, 'id' | 'version'>,
  lastError: string | null = null,
): boolean {
  const { db, now } = repo;
  const row = db.select().from(derivationQueue).where(eq(derivationQueue.id, started.id)).get();
  if (row?.status !== 'bekliyor') return false;
  const closes = row.version === started.version;
  db.update(derivationQueue)
    // Only starts that the program's closing cut off count against the row.
    .set({
      lastError,
      updatedAt: now,
      ...(closes ? { status: 'islendi', finishedAt: now } : { attempts: 0 }),
    })
    .where(eq(derivationQueue.id, row.id))
    .run();
  return closes && lastError === null;
}

/** Closes a row whose work will not be done, with the sentence that says why. */
export function closeDerivationQueue(
  { db, now }: RepoContext,
  id: string,
  status: 'islendi' | 'durduruldu',
  reason: string,
): void {
  db.update(derivationQueue)
    .set({ status, note: reason, finishedAt: now, updatedAt: now })
    .where(eq(derivationQueue.id, id))
    .run();
}
