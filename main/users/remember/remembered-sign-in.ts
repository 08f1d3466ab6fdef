/*
 * Turns the token stored on this computer into a session, and settles what is remembered once a
 * password or second factor has been accepted. A start-up attempt checks the token against the
 * settings and the user's account, then revokes it, signs the user in or opens a challenge. That
 * challenge carries the token's id in its pending part, which is how the later code entry finds
 * the token again. A password challenge carries the asked days instead, so both kinds end in the
 * same completion function.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import type { RememberRevokeReason } from '#shared/access/sign-in.ts';
import type { AuthStatus, LoginSettings } from '#shared/contracts/users/auth.ts';
import { appendAudit } from '../../db/audit/log.ts';
import {
  getRememberToken,
  markRememberTokenUsed,
  type RememberTokenRow,
  revokeRememberToken,
} from '../../db/stores/users/sign-in.ts';
import { getUser, type UserRow } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import type { Challenge } from '../../security/session-manager.ts';
import { actingAs, auditSubject, completeSignIn, openSecondStep } from '../../security/sign-in.ts';
import {
  type AuditWriter,
  auditRevoked,
  clearDeviceSecret,
  deviceToken,
  isActive,
  issueToken,
  revokeDeviceToken,
} from './device-token.ts';
import { lockAsBefore } from './locked-end.ts';

const REMEMBERED_SECOND_FACTOR_MESSAGE =
  'Bu bilgisayar sizi hatırlıyor. Devam etmek için kimlik doğrulama uygulamanızdaki 6 haneli kodu veya kurtarma kodlarınızdan birini girin.';
const NO_LONGER_REMEMBERED =
  'Bu bilgisayarın hatırlama kaydı artık geçerli değil. Kullanıcı adı ve parolayla yeniden giriş yapın.';

/** Writes the audit rows of an operation that only reads: the router writes none for it. */
const directAudit =
  (ctx: HandlerContext): AuditWriter =>
  (entry) =>
    void appendAudit(ctx.db, { userId: null, username: null, action: 'auth.status', at: ctx.now, ...entry });

const rememberedBy = ({ deviceLabel, expiresAt }: RememberTokenRow) => ({
  yontem: 'hatirlanan',
  cihaz: deviceLabel,
  bitis: expiresAt,
});

export type RememberedLogin =
  | { kind: 'oturum'; user: SessionUser; token: RememberTokenRow; locked: boolean }
  | { kind: 'ikinci_adim'; secondFactor: NonNullable<AuthStatus['secondFactor']> };

/** Signs in the user whom this computer remembers, or opens his second step. */
export function tryRememberedLogin(
  ctx: HandlerContext,
  keys: SignInKeys,
  settings: LoginSettings,
): RememberedLogin | null {
  const audit = directAudit(ctx);
  const { token, present } = deviceToken(ctx, keys);
  // A token that is already revoked gets no second revocation or audit row; just the device secret
  // goes. When `present` is false there is nothing to clear, or the secret waits for a key store
  // that is closed now.
  if (!token || token.revokedAt) {
    if (present) clearDeviceSecret(ctx.repo);
    return null;
  }
  const user = getUser(ctx.db, token.userId);
  const obstacle = obstacleOf(token, user, settings, ctx.now);
  if (!user || obstacle) {
    // A missing user already yields an obstacle, so the fallback reason serves the types. The
    // token is revoked as well as the secret cleared, so the row can't count as active afterwards.
    auditRevoked(audit, [revokeRememberToken(ctx.repo, token, obstacle ?? 'kullanici_pasif')]);
    clearDeviceSecret(ctx.repo);
    return null;
  }
  // The token isn't marked as used here: that waits until the code has been accepted.
  if (user.totpEnabled && settings.rememberRequiresSecondFactor)
    return { kind: 'ikinci_adim', secondFactor: rememberedSecondStep(ctx, user, token, audit) };

  markRememberTokenUsed(ctx.db, token.id, ctx.now);
  audit({ ...auditSubject(user), action: 'auth.login', after: rememberedBy(token) });
  const sessionUser = completeSignIn(ctx, user, 'hatirlanan');
  // The lock is queued for after the commit, so it falls on the session opened above.
  return { kind: 'oturum', user: sessionUser, token, locked: lockAsBefore(ctx) };
}

/**
 * The first obstacle found becomes the recorded reason: an expired token reads 'yonetici' if
 * remembering is also switched off. A token whose expiry equals `now` counts as expired, matching
 * `isActive`.
 */
function obstacleOf(
  token: RememberTokenRow,
  user: UserRow | undefined,
  settings: LoginSettings,
  now: string,
): RememberRevokeReason | null {
  if (!settings.rememberEnabled) return 'yonetici';
  if (token.expiresAt <= now) return 'sure_doldu';
  if (user?.status !== 'aktif') return 'kullanici_pasif';
  // A password changed after the token was issued ends it; one last changed before that, or with
  // no recorded change, doesn't.
  return user.passwordChangedAt && user.passwordChangedAt > token.createdAt ? 'parola_degisti' : null;
}

/** The window reads the status again and again; every answer names one challenge while it is open. */
function rememberedSecondStep(
  ctx: HandlerContext,
  user: UserRow,
  token: RememberTokenRow,
  audit: AuditWriter,
) {
  // The challenge is looked up by token id, so a second status read finds the one opened by the
  // first, returns the same id and adds no audit row.
  const open = ctx.sessions.findChallenge(
    ({ pending }) => pending.kind === 'hatirlanan' && pending.tokenId === token.id,
  );
  if (!open)
    audit({ ...auditSubject(user), action: 'auth.login.ikinci_adim', after: { yontem: 'hatirlanan' } });
  const challenge = open ?? openSecondStep(ctx, user, { kind: 'hatirlanan', tokenId: token.id });
  const { username, displayName } = user;
  return { challengeId: challenge.id, message: REMEMBERED_SECOND_FACTOR_MESSAGE, username, displayName };
}

/** Settles at the end of a password sign-in whom this computer remembers; gives the new expiry. */
export function completePasswordLogin(
  ctx: HandlerContext,
  keys: SignInKeys,
  user: UserRow,
  days: number | null,
): string | null {
  // Runs even when no days were asked, so signing in without remembering ends an earlier user's
  // token here. It must precede `issueToken`: both work on the same device secret, and the reverse
  // order would revoke the new token.
  revokeDeviceToken(ctx, keys, 'cihaz_unutuldu', actingAs(ctx, user));
  return days ? issueToken(ctx, keys, user, days).expiresAt : null;
}

/** The same at the end of a second step whose code was right. */
export function completeSecondFactorLogin(
  ctx: HandlerContext,
  keys: SignInKeys,
  { pending }: Challenge,
  user: UserRow,
): { ok: true; rememberedUntil: string | null } | { ok: false; message: string } {
  const audit = (after: object) =>
    ctx.audit({ ...auditSubject(user), action: 'auth.login', after: { ...after, ikinciAdim: true } });
  // The days were fixed when the challenge was opened, and the token is issued only now that the
  // second step has succeeded.
  if (pending.kind === 'parola') {
    audit({ yontem: 'parola', hatirlamaGun: pending.days });
    return { ok: true, rememberedUntil: completePasswordLogin(ctx, keys, user, pending.days) };
  }
  // Read afresh, since the token can expire or be revoked while the challenge waits for its code.
  const token = getRememberToken(ctx.db, pending.tokenId);
  if (token?.userId !== user.id || !isActive(token, ctx.now))
    return { ok: false, message: NO_LONGER_REMEMBERED };
  markRememberTokenUsed(ctx.db, token.id, ctx.now);
  audit(rememberedBy(token));
  // Use doesn't prolong the token; its original expiry is returned.
  return { ok: true, rememberedUntil: token.expiresAt };
}
