import type { ErrorShape } from '../errors/zv-error.ts';

/** The envelope in which every answer crosses to the window. */
export type IpcResult<T = unknown> = { ok: true; data: T } | { ok: false; error: ErrorShape };

/** What the window adds to a call. */
export interface CallContext {
  /** The temporary company is selected. */
  gecici?: true;
  /** The key of work that was begun before the session was locked and goes on behind the lock. */
  work?: string;
}
