import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { getUser, type UserRow } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { type ProvenHash, proveHash } from '../../security/passwords.ts';

/** For the prepare step: checks the password if one was typed. */
export async function proveOwnPassword(
  { password }: { password?: string | undefined },
  ctx: HandlerContext,
): Promise<ProvenHash | undefined> {
  const user = getUser(ctx.db, ctx.requireUser().id);
  return password === undefined ? undefined : proveHash(password, user?.passwordHash ?? '');
}

/**
 * Recovery data opens the account, so whoever changes it proves who he is: by the password, or by having just signed
 * in with one. A session that a remembered computer opened proves nothing.
 */
export function assertPasswordOrRecentLogin(
  ctx: HandlerContext,
  user: UserRow,
  proven: ProvenHash | undefined,
): void {
  if (proven !== undefined) {
    if (proven !== user.passwordHash) throw fieldError('password', 'Parola hatalı.');
    return;
  }
  const signedInMs = ctx.sessions.isRemembered() || !user.lastLoginAt ? 0 : Date.parse(user.lastLoginAt);
  const age = ctx.nowDate.getTime() - signedInMs;
  // A sign-in ahead of now was noted under a wrong clock.
  if (age < 0 || age > PASSWORD_RECOVERY.recentLoginMinutes * 60_000)
    throw fieldError('password', 'Güvenliğiniz için parolanızı girin.');
}
