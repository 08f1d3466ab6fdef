import type { SessionUser } from '#shared/access/session-user.ts';

/** A read as its user asked for it. */
export interface AsideRead {
  name: string;
  payload: unknown;
  user: SessionUser;
  now: Date;
}

/** Reads on another thread; null when the call is to be answered on this one. */
export type ReadAside = (read: AsideRead) => Promise<{ output: unknown } | null>;
