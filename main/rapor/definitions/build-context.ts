import type { Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { Db } from '../../db/connection.ts';
import {
  assertInScope,
  type CompanyScope,
  type HandlerContext,
  holdsPermission,
  scopeOf,
} from '../../router/context.ts';

/** What a report is built from. It is built outside any transaction and only reads. */
export interface ReportBuildContext {
  db: Db;
  user: SessionUser;
  scope: CompanyScope;
  now: Date;
  appVersion: string;
  hasPermission(permission: Permission): boolean;
  /** Also notes the company: only who may reach all noted companies sees the saved report. */
  assertCompanyAccess(companyId: string): void;
  touchedCompanyIds(): string[];
}

/** The user with the reach of his call: whoever opened the temporary company reaches it, whatever his own are. */
export const readerOf = (call: HandlerContext): SessionUser => ({
  ...call.requireUser(),
  allCompanies: call.scope.all,
});

/** Whom a report on no single company tells of: what its producer sees needn't be all. */
export const everyCompanyText = ({ scope }: Pick<ReportBuildContext, 'scope'>): string =>
  scope.all ? 'Tüm şirketler' : 'Yetkili olduğunuz şirketler';

export function createBuildContext(
  db: Db,
  user: SessionUser,
  now: Date,
  appVersion: string,
): ReportBuildContext {
  const scope = scopeOf(user);
  const touched = new Set<string>();
  return {
    db,
    user,
    scope,
    now,
    appVersion,
    hasPermission: (permission) => holdsPermission(user, permission),
    assertCompanyAccess(companyId) {
      assertInScope(scope, companyId);
      touched.add(companyId);
    },
    touchedCompanyIds: () => [...touched].sort(),
  };
}
