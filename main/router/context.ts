import type { Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { DatabaseHandle, Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import type { Logger } from '../log/logger.ts';

/** A handler's whole view of the system, made for one call. */
export interface HandlerContext {
  handle: DatabaseHandle;
  db: Db;
  user: SessionUser | null;
  /** The call's one clock reading; every row that the call writes carries it. */
  now: string;
  nowDate: Date;
  repo: RepoContext;
  logger: Logger;
  requireUser(): SessionUser;
  hasPermission(permission: Permission): boolean;
  /** Runs the step once the transaction has committed; at once when it already has. */
  afterCommit(step: () => void): void;
  /** Sends an event to the window, in order with the after-commit steps. */
  emit(event: string, payload: Record<string, unknown>): void;
}

export interface ContextParts {
  handle: DatabaseHandle;
  user: SessionUser | null;
  nowDate: Date;
  logger: Logger;
  afterCommit(step: () => void): void;
  emit(event: string, payload: Record<string, unknown>): void;
}

export function createContext(parts: ContextParts): HandlerContext {
  const { handle, user, nowDate } = parts;
  const now = nowDate.toISOString();
  return {
    ...parts,
    db: handle.db,
    now,
    repo: { db: handle.db, userId: user?.id ?? null, username: user?.username ?? null, now },
    requireUser() {
      if (!user) throw new ZvError('OTURUM_YOK');
      return user;
    },
    hasPermission: (permission) =>
      user !== null && (user.role === 'sahip' || user.permissions.includes(permission)),
    emit: (event, payload) => parts.afterCommit(() => parts.emit(event, payload)),
  };
}
