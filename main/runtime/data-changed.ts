import type { SessionUser } from '#shared/access/session-user.ts';
import type { VeriTuru } from '#shared/data/data-kinds.ts';
import type { TuretmeDugumu, TuretmeTetikleyeni } from '#shared/data/derivation-nodes.ts';
import type { Db } from '../db/connection.ts';
import type { HandlerContext } from '../router/context.ts';

export interface DataChange {
  /** null for a change that concerns no single company. */
  companyId: string | null;
  periodId: string | null;
  turler: readonly VeriTuru[];
}

/** Who changed the data, with a test of what he may do. */
export interface ChangingUser {
  user: SessionUser;
  izin: HandlerContext['hasPermission'];
}

/** A wish to derive again what depends on a kind of data, whatever was signalled. */
export interface DerivationRequest {
  companyId: string;
  periodId: string;
  turler: readonly VeriTuru[];
  tetikleyen: TuretmeTetikleyeni;
  kullanici: ChangingUser | null;
}

/** How one node of the derivation ended. */
export interface DerivationResult {
  dugum: TuretmeDugumu;
  periodId: string;
  durum: 'basarili' | 'basarisiz' | 'uygulanmaz' | 'atlandi';
  mesaj: string;
  runId?: string | null;
  /** There was nothing to derive. */
  zatenGuncel?: boolean;
}

/** What derives further figures from changed data. */
export interface ChangeQueue {
  readonly acik: boolean;
  /** Notes the change inside the transaction that makes it. */
  olayKaydet(change: DataChange, user: ChangingUser | null): void;
  /** Begins the work, once the change has been committed. */
  olayAl(change: DataChange, user: ChangingUser | null): void;
  /** Renews what no longer fits the data that it was derived from: of one company, or of all. */
  gozdenGecir?(companyId: string | null): void;
  /** Gives the results once the work is done; none when the queue closes before. */
  ekle(request: DerivationRequest): Promise<readonly DerivationResult[]>;
  /** Closes it for good; resolves when the running work has ended or the time is up. */
  durdur(waitMs: number): Promise<void>;
}

/** A request's context, or the little that a job has. */
export type ChangeContext = Pick<HandlerContext, 'db'> &
  Partial<Pick<HandlerContext, 'handle' | 'user' | 'hasPermission' | 'afterCommit' | 'emit'>>;

const versions = new WeakMap<Db, number>();
const queues = new WeakMap<Db, ChangeQueue>();

/** Grows with every signalled change; what is computed from a database is kept under it. */
export const veriSurumuOf = (db: Db): number => versions.get(db) ?? 0;

/** From now on changes of this database reach the queue. */
export const feedChangesTo = (db: Db, queue: ChangeQueue): void => void queues.set(db, queue);

export const kuyrukOf = (db: Db): ChangeQueue | undefined => queues.get(db);

/** Tells the window and everything derived that data has changed: after the commit, when one is awaited. */
export function veriDegisti(ctx: ChangeContext, change: DataChange): void {
  const { db, handle, user, hasPermission, afterCommit, emit } = ctx;
  const committed = handle?.sqlite.isTransaction ? afterCommit : undefined;
  const later = committed ?? ((step: () => void) => step());
  later(() => void versions.set(db, veriSurumuOf(db) + 1));
  emit?.('veri.degisti', { ...change });

  const queue = kuyrukOf(db);
  if (!queue?.acik) return;
  const changedBy = user && hasPermission ? { user, izin: hasPermission } : null;
  if (committed) queue.olayKaydet(change, changedBy);
  later(() => queue.olayAl(change, changedBy));
}
