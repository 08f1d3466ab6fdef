import type { ErrorShape } from '../errors/zv-error.ts';

/** The envelope in which every answer crosses to the window. */
export type IpcResult<T = unknown> = { ok: true; data: T } | { ok: false; error: ErrorShape };

/** What the window adds to a call: set only while the temporary company is selected. */
export interface CallContext {
  gecici: true;
}
