import { ZvError } from '#shared/errors/zv-error.ts';
import type { DatabaseHandle } from '../../db/connection.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { SessionManager } from '../../security/session-manager.ts';
import type { ReportBuildContext } from '../definitions/build-context.ts';

/** What a build context lacks of a call's. */
interface ScreenReportRuntime {
  handle: DatabaseHandle;
  logger: Logger;
}

let runtime: ScreenReportRuntime | null = null;

export function startScreenReports(started: ScreenReportRuntime): void {
  runtime = started;
}

function screenReportRuntime(): ScreenReportRuntime {
  if (!runtime) throw new ZvError('IC_HATA', 'Rapor servisi başlatılmadı.');
  return runtime;
}

/**
 * A context in which the functions behind a screen only read. Some of them record findings for a user who may
 * edit, so that right is withheld; `refusal` answers every other attempt to leave a trace.
 */
export function readOnlyContext(ctx: Omit<HandlerContext, Trace>, refusal: string): HandlerContext {
  const refuse = (): never => {
    throw new ZvError('IC_HATA', refusal);
  };
  return {
    ...ctx,
    hasPermission: (permission) => permission !== 'edit' && ctx.hasPermission(permission),
    assertMonthOpen: refuse,
    audit: refuse,
    afterCommit: refuse,
    beforeAnswer: refuse,
    emit: refuse,
  };
}

type Trace = 'assertMonthOpen' | 'audit' | 'afterCommit' | 'beforeAnswer' | 'emit';

/** Lets a report be built from the same functions as its screen. */
export function readContext(
  { db, user, scope, now: nowDate, hasPermission, assertCompanyAccess }: ReportBuildContext,
  refusal = 'Analizler raporları salt okunurdur; kayıt değiştiremez.',
): HandlerContext {
  const now = nowDate.toISOString();
  return readOnlyContext(
    {
      ...screenReportRuntime(),
      db,
      user,
      scope,
      now,
      nowDate,
      hasPermission,
      assertCompanyAccess,
      sessions: new SessionManager(),
      repo: { db, userId: user.id, username: user.username, now },
      requireUser: () => user,
    },
    refusal,
  );
}
