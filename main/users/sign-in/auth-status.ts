/*
 * Works out who is signed in, whether that session is locked, and what the sign-in screen may
 * offer. A user already in the context comes first; without one, a remembered sign-in is tried,
 * and its outcome feeds the user, the lock and the second factor. The other fields follow from
 * that user and the login settings.
 */
import type { AuthStatus } from '#shared/contracts/users/auth.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { countUsers, listRecentLoginUsers } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import { idleLockMinutesOf } from '../../security/session-user.ts';
import { rememberedState } from '../remember/device-token.ts';
import { readLoginSettings, rememberPolicy } from '../remember/login-settings.ts';
import { tryRememberedLogin } from '../remember/remembered-sign-in.ts';

const RECENT_USER_LIMIT = 5;

/** From this one answer the window chooses what to show. A remembered user is signed in by it. */
export function authStatusOf(ctx: HandlerContext, keys: SignInKeys): AuthStatus {
  const setupRequired = countUsers(ctx.db) === 0;
  const settings = readLoginSettings(ctx.db);
  // Not tried when there are no users yet. The kind 'oturum' brings a user, while 'ikinci_adim'
  // leaves the user null and hands over just the second factor.
  const remembered = ctx.user || setupRequired ? null : tryRememberedLogin(ctx, keys, settings);
  const user = ctx.user ?? (remembered?.kind === 'oturum' ? remembered.user : null);
  // Names are read only while nobody is signed in and the setting allows it; otherwise
  // lastUsername is null too.
  const recentUsers =
    user || !settings.showRecentUsers ? [] : listRecentLoginUsers(ctx.db, RECENT_USER_LIMIT);
  // Undefined stands for no limit by company. It is undefined without a user as well, but then
  // hasCompanies is false before the list is read.
  const companyIds = user?.allCompanies ? undefined : user?.companyIds;
  return {
    setupRequired,
    authenticated: user !== null,
    locked: remembered?.kind === 'oturum' ? remembered.locked : ctx.user !== null && ctx.sessions.isLocked(),
    user,
    // Archived ones count: whoever archived his last company must still reach the archive.
    hasCompanies: user !== null && listCompanies(ctx.db, { includeArchived: true, companyIds }).length > 0,
    idleLockMinutes: idleLockMinutesOf(ctx.db),
    recentUsers,
    lastUsername: recentUsers[0]?.username ?? null,
    remembered: user && rememberedState(ctx, keys, user.id),
    rememberPolicy: rememberPolicy(settings, keys),
    secondFactor: remembered?.kind === 'ikinci_adim' ? remembered.secondFactor : null,
  };
}
