import type { PasswordResetResult } from '#shared/contracts/users/kurtarma.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { recordLoginAttempt } from '../../db/stores/users/sign-in.ts';
import { type UserRow, updateLoginState } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { countFailure, refuseWhileWaiting } from '../../security/lockout.ts';
import type { PasswordHashString } from '../../security/passwords.ts';
import { actingAs, auditSubject } from '../../security/sign-in.ts';
import { revokeUserRememberTokens } from '../remember/device-token.ts';

// What both ways to a new password share: they count failures like a sign-in and end everything the old password opened.

export const SECOND_FACTOR_NOTE = ' İki faktörlü doğrulamanız açık; girişte doğrulama kodu da istenecek.';

type FailedReset = Extract<PasswordResetResult, { status: 'hata' }>;

export const failed = (message: string, waitSeconds: number | null = null, restart = false): FailedReset => ({
  status: 'hata',
  message,
  waitSeconds,
  restart,
});

/** Answers a user who still has so many seconds to wait. */
export function lockedOut(ctx: HandlerContext, user: UserRow, action: string, seconds: number): FailedReset {
  return { ...refuseWhileWaiting(ctx, user, action, seconds, 'kurtarma_bekleme'), restart: false };
}

/** Counts one failure of a known user; the reason goes into the logs. */
export function registerFailure(
  ctx: HandlerContext,
  user: UserRow,
  action: string,
  reason: string,
  message: string,
  restart = false,
): FailedReset {
  const counted = countFailure(ctx, user, {
    action,
    reason: `kurtarma_${reason}`,
    after: { neden: reason },
  });
  if ('wait' in counted) return { ...counted.wait, restart };
  return failed(message, null, restart);
}

/** Answers for a name that belongs to no active user like for a wrong secret; only the audit trail knows better. */
export function unknownUserFailure(
  ctx: HandlerContext,
  action: string,
  username: string,
  closedUser: UserRow | undefined,
  message: string,
  restart = false,
): FailedReset {
  recordLoginAttempt(ctx.db, { username, at: ctx.now, ok: false, reason: 'kurtarma_kullanici_yok' });
  ctx.audit({
    action: `${action}.hata`,
    userId: closedUser?.id ?? null,
    username,
    after: { neden: closedUser ? 'kapali' : 'kullanici_yok' },
  });
  return failed(message, null, restart);
}

interface ResetOptions {
  /** Who writes; by default the user himself, who is not signed in. */
  repo?: RepoContext;
  mustChangePassword?: boolean;
}

/** Replaces a lost password and ends everything that the old one had opened. */
export function applyNewPassword(
  ctx: HandlerContext,
  user: UserRow,
  passwordHash: PasswordHashString,
  reason: string,
  { repo = actingAs(ctx, user), mustChangePassword = false }: ResetOptions = {},
): UserRow {
  const { id, version } = user;
  const changed = { id, version, passwordHash, passwordChangedAt: ctx.now, mustChangePassword };
  updateLoginState(ctx.db, id, { failedLogins: 0, lockedUntil: null });
  const saved = saveWithHistory(users, changed, repo, reason);
  revokeUserRememberTokens(ctx, id, 'parola_degisti', repo);
  ctx.afterCommit(() => {
    ctx.sessions.dropChallenges(id);
    ctx.sessions.revokeUser(id, 'oturum_dusuruldu');
  });
  return saved;
}

export function auditSuccess(
  ctx: HandlerContext,
  user: UserRow,
  method: 'kurtarma_anahtari' | 'eposta',
): void {
  ctx.audit({ ...auditSubject(user), after: { yontem: method } });
}
