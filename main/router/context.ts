import type { Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AuditEntry } from '../db/audit/log.ts';
import type { DatabaseHandle, Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { companiesInUse } from '../db/stores/sirket/companies.ts';
import type { Logger } from '../runtime/log/logger.ts';
import type { SessionManager } from '../security/session-manager.ts';
import type { AfterCommitQueue, AfterCommitStep } from './after-commit.ts';
import { assertMonthOpen } from './month-check.ts';

/** Sends an event to the window. No answer comes back, and nobody relies on its arrival. */
export type Emit = (event: string, payload: Record<string, unknown>) => void;

/** One audit row as a handler asks for it. What it leaves out, the router fills from the call. */
export type AuditRequest = Partial<Omit<AuditEntry, 'at'>> & {
  /** Nothing has changed, or the row was committed with work that has a transaction of its own. */
  withoutRow?: true;
};

/** The companies that a user may reach. */
export interface CompanyScope {
  all: boolean;
  /** Read only when `all` is false. */
  ids: ReadonlySet<string>;
}

/** A handler's whole view of the system, made for one call. */
export interface HandlerContext {
  handle: DatabaseHandle;
  db: Db;
  user: SessionUser | null;
  scope: CompanyScope;
  sessions: SessionManager;
  /** The call's one clock reading; every row that the call writes carries it. */
  now: string;
  nowDate: Date;
  repo: RepoContext;
  logger: Logger;
  requireUser(): SessionUser;
  hasPermission(permission: Permission): boolean;
  assertCompanyAccess(companyId: string): void;
  assertMonthOpen(companyId: string, monthOrDate: string): void;
  audit(entry: AuditRequest): void;
  /** Runs the step once the transaction has committed; at once when it already has. */
  afterCommit(step: AfterCommitStep): void;
  /** As `afterCommit`, but the answer waits for it: long work whose result the next call expects. */
  beforeAnswer(step: () => Promise<void>): void;
  /** Sends an event to the window, in order with the after-commit steps. */
  emit: Emit;
}

/** What writing takes of a call; work that no user started has as much. */
export type WriteContext = Pick<
  HandlerContext,
  'handle' | 'db' | 'now' | 'repo' | 'audit' | 'afterCommit' | 'beforeAnswer' | 'emit'
> & { logger: Pick<Logger, 'warn' | 'error'> };

export interface ContextParts {
  handle: DatabaseHandle;
  user: SessionUser | null;
  scope: CompanyScope;
  sessions: SessionManager;
  nowDate: Date;
  logger: Logger;
  auditRequests: AuditRequest[];
  queue: AfterCommitQueue;
  emit: Emit;
}

export function createContext(parts: ContextParts): HandlerContext {
  const { handle, user, scope, sessions, nowDate, logger, auditRequests, queue } = parts;
  const { db } = handle;
  const now = nowDate.toISOString();
  return {
    handle,
    db,
    user,
    scope,
    sessions,
    now,
    nowDate,
    repo: { db, userId: user?.id ?? null, username: user?.username ?? null, now },
    logger,
    requireUser() {
      if (!user) throw new ZvError('OTURUM_YOK');
      return user;
    },
    hasPermission: (permission) => user !== null && holdsPermission(user, permission),
    assertCompanyAccess: (companyId) => assertInScope(scope, companyId),
    assertMonthOpen: (companyId, monthOrDate) => assertMonthOpen(db, companyId, monthOrDate),
    audit: (entry) => void auditRequests.push(entry),
    afterCommit: (step) => queue.add(step),
    beforeAnswer: (step) => queue.addAwaited(step),
    emit: (event, payload) => queue.add(() => parts.emit(event, payload)),
  };
}

/** The owner holds every permission, whatever is written in his record. */
export const holdsPermission = (user: Pick<SessionUser, 'role' | 'permissions'>, permission: Permission) =>
  user.role === 'sahip' || user.permissions.includes(permission);

export const scopeOf = (user: SessionUser | null): CompanyScope => ({
  all: user?.allCompanies ?? false,
  ids: new Set(user?.companyIds),
});

export function assertInScope(scope: CompanyScope, companyId: string): void {
  if (!scope.all && !scope.ids.has(companyId))
    throw new ZvError('YETKI_YOK', 'Bu şirketin kayıtlarına erişim yetkiniz yok.');
}

type Reach = Pick<HandlerContext, 'db' | 'scope'>;

/**
 * The companies of a view: the named one, else the user's own, of which archived ones are silent. No list stands for
 * all companies of the system.
 */
export const companyIdsInReach = (reach: Reach, companyId?: string | null): readonly string[] | undefined =>
  companyId ? [companyId] : companiesInUse(reach.db, companyIdsEvenArchived(reach));

/** The user's companies with the archived ones: for the archive, the audit trail and the search for a known company. */
export const companyIdsEvenArchived = ({ scope }: Pick<Reach, 'scope'>): string[] | undefined =>
  scope.all ? undefined : [...scope.ids];

/** The day of the call by the user's calendar. */
export const todayOf = ({ nowDate }: Pick<HandlerContext, 'nowDate'>): string => localDateIso(nowDate);
