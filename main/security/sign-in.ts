import type { SessionUser } from '#shared/access/session-user.ts';
import { SECOND_FACTOR_TTL_MINUTES } from '#shared/access/sign-in.ts';
import { lowerCaseEnglish } from '#shared/text/folding.ts';
import type { RepoContext } from '../db/history/save.ts';
import { recordLoginAttempt } from '../db/stores/users/sign-in.ts';
import { type UserRow, updateLoginState } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Challenge, PendingSecondStep } from './session-manager.ts';
import { buildSessionUser, startSession } from './session-user.ts';

/** User names are stored and compared in this form. */
export const normalizeUsername = (typed: string): string => lowerCaseEnglish(typed.trim());

/** The write context of a user without a session: one who is signing in or has forgotten his password. */
export const actingAs = (ctx: HandlerContext, { id, username }: UserRow): RepoContext => ({
  ...ctx.repo,
  userId: id,
  username,
});

/** Who and whom the audit row of such a user names. */
export const auditSubject = ({ id, username }: Pick<UserRow, 'id' | 'username'>) => ({
  userId: id,
  username,
  entityTable: 'users' as const,
  entityId: id,
});

/** Opens the session of a user who has proved who he is. `reason` tells the attempt log by what, if not a password. */
export function completeSignIn(
  ctx: HandlerContext,
  user: UserRow,
  reason: 'hatirlanan' | null = null,
): SessionUser {
  updateLoginState(ctx.db, user.id, { failedLogins: 0, lockedUntil: null, lastLoginAt: ctx.now });
  recordLoginAttempt(ctx.db, { username: user.username, at: ctx.now, ok: true, reason });
  const sessionUser = buildSessionUser(ctx.db, user, user.lastLoginAt);
  startSession(ctx, sessionUser, { remembered: reason === 'hatirlanan' });
  return sessionUser;
}

export const openSecondStep = (ctx: HandlerContext, user: UserRow, pending: PendingSecondStep): Challenge =>
  ctx.sessions.createChallenge(user.id, SECOND_FACTOR_TTL_MINUTES * 60_000, pending);
