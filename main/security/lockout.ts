import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { recordLoginAttempt } from '../db/stores/users/sign-in.ts';
import { type UserRow, updateLoginState } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';
import { auditSubject } from './sign-in.ts';

const FIRST_WAIT_MINUTES = 5;
const LONGEST_WAIT_MINUTES = 60;

/** The wait after so many failures in a row: none below the limit, then doubling with every further one. */
export function lockoutMinutes(failures: number): number {
  if (failures < LOGIN_MAX_FAILURES) return 0;
  return Math.min(FIRST_WAIT_MINUTES * 2 ** (failures - LOGIN_MAX_FAILURES), LONGEST_WAIT_MINUTES);
}

/** The seconds left of a running wait, or null. One that would outlast the longest began under a wrong clock. */
export function waitSecondsUntil(lockedUntil: string | null, now: string): number | null {
  const left = lockedUntil ? Math.ceil((Date.parse(lockedUntil) - Date.parse(now)) / 1000) : 0;
  return left > 0 && left <= LONGEST_WAIT_MINUTES * 60 ? left : null;
}

export function waitMessage(seconds: number): string {
  const time = seconds < 60 ? `${seconds} saniye` : `${Math.ceil(seconds / 60)} dakika`;
  return `Çok sayıda hatalı deneme yapıldı. ${time} sonra yeniden deneyin.`;
}

export interface SignInFailure {
  status: 'hata';
  message: string;
  waitSeconds: number | null;
}

export const failure = (message: string): SignInFailure => ({ status: 'hata', message, waitSeconds: null });

export const failureWithWait = (waitSeconds: number): SignInFailure => ({
  status: 'hata',
  message: waitMessage(waitSeconds),
  waitSeconds,
});

/** Answers a try during a wait: nothing was looked at, nothing is counted. */
export function refuseWhileWaiting(
  ctx: HandlerContext,
  user: UserRow,
  action: string,
  seconds: number,
  reason = 'bekleme',
): SignInFailure {
  recordLoginAttempt(ctx.db, { username: user.username, at: ctx.now, ok: false, reason });
  ctx.audit({ ...auditSubject(user), action: `${action}.bekleme` });
  return failureWithWait(seconds);
}

export interface FailedTry {
  /** The operation whose audit row tells of the failure. */
  action: string;
  /** For the log of sign-in attempts. */
  reason: string;
  /** Further fields of the audit row. */
  after?: Record<string, unknown>;
}

/**
 * Counts one wrong password, second-step code or recovery secret: all share a counter. Answers the wait when this
 * failure started one, else how many tries are left.
 */
export function countFailure(
  ctx: HandlerContext,
  user: UserRow,
  { action, reason, after }: FailedTry,
): { wait: SignInFailure } | { triesLeft: number } {
  const failedLogins = user.failedLogins + 1;
  const minutes = lockoutMinutes(failedLogins);
  const lockedUntil = minutes ? new Date(ctx.nowDate.getTime() + minutes * 60_000).toISOString() : null;
  updateLoginState(ctx.db, user.id, { failedLogins, lockedUntil });
  recordLoginAttempt(ctx.db, { username: user.username, at: ctx.now, ok: false, reason });
  ctx.audit({
    ...auditSubject(user),
    action: `${action}.hata`,
    after: { ...after, failedLogins, lockedUntil },
  });
  return minutes ? { wait: failureWithWait(minutes * 60) } : { triesLeft: LOGIN_MAX_FAILURES - failedLogins };
}
