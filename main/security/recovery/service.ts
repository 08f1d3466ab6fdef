/*
 * Answers the calls about recovery keys: resetting a password with one, issuing and revoking them,
 * and showing their state. Hashing and checking passwords is asynchronous, so it runs in
 * `prepare`, and the handler, which works synchronously, gets the result as its third argument.
 * The reset asks for no signed-in user and reports failures as a result, while the other handlers
 * start from the session's user or from a target and throw when something does not fit.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  authKurtarmaAnahtariIleSifirla,
  type PasswordResetResult,
  usersGenerateRecoveryKey,
  usersRecoveryList,
  usersRecoveryStatus,
  usersRevokeRecoveryKey,
} from '#shared/contracts/kurtarma.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { activeRecoveryKey, latestRecoveryKey, latestRecoveryKeys } from '../../db/stores/recovery-keys.ts';
import { getUser, getUserByUsername, listUsers } from '../../db/stores/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { assertCanManageTarget, notifyAccountChange, requireTarget } from '../../users/target.ts';
import { hashPassword, type PasswordHashString, type ProvenHash } from '../passwords.ts';
import { actingAs, normalizeUsername } from '../sign-in.ts';
import { assertPasswordOrRecentLogin, proveOwnPassword } from './confirm-identity.ts';
import {
  applyNewPassword,
  auditSuccess,
  lockedOut,
  registerFailure,
  SECOND_FACTOR_NOTE,
  unknownUserFailure,
} from './password-reset.ts';
import {
  burnRecoveryKeyCheck,
  issueRecoveryKey,
  keyInfo,
  markRecoveryKeyUsed,
  revokeRecoveryKey,
  verifyRecoveryKey,
} from './recovery-key.ts';

/**
 * Names both fields, so the text doesn't tell whether the user name, the key or the lack of a key
 * was the cause.
 */
const WRONG_KEY = 'Kullanıcı adı veya kurtarma anahtarı hatalı.';
const RESET_BY_KEY = 'Kurtarma anahtarıyla parola sıfırlandı';

export function registerKurtarmaService(router: Router): void {
  router.handle(authKurtarmaAnahtariIleSifirla, resetWithKey, {
    // The new password is hashed before anything is known about the key, so this cost also falls
    // on a try that is then refused.
    prepare: ({ newPassword }) => hashPassword(newPassword),
  });
  router.handle(usersGenerateRecoveryKey, generateKey, { prepare: proveOwnPassword });
  router.handle(usersRevokeRecoveryKey, revokeKey);
  router.handle(usersRecoveryStatus, ownStatus);
  router.handle(usersRecoveryList, listRecovery);
}

function resetWithKey(
  input: InputOf<typeof authKurtarmaAnahtariIleSifirla>,
  ctx: HandlerContext,
  newHash: PasswordHashString,
): PasswordResetResult {
  const action = authKurtarmaAnahtariIleSifirla.name;
  const username = normalizeUsername(input.username);
  const user = getUserByUsername(ctx.db, username);
  // Where no user is found the status is undefined, so an unknown name takes the same branch as an
  // account that is not active.
  if (user?.status !== 'aktif') {
    burnRecoveryKeyCheck(input.recoveryKey);
    return unknownUserFailure(ctx, action, username, user, WRONG_KEY);
  }
  // Stands before the key is looked up: during a wait even the right key is refused and is not
  // marked as used.
  const waiting = lockedOut(ctx, user, action);
  if (waiting) return waiting;

  const key = activeRecoveryKey(ctx.db, user.id);
  if (!key) {
    burnRecoveryKeyCheck(input.recoveryKey);
    return registerFailure(ctx, user, action, 'anahtar_yok', WRONG_KEY);
  }
  if (!verifyRecoveryKey(input.recoveryKey, key.keyHash))
    return registerFailure(ctx, user, action, 'anahtar', WRONG_KEY);

  // Reached only with a verified key. As nobody needs to be signed in here, the context for this
  // write is made from the account's own user.
  markRecoveryKeyUsed(actingAs(ctx, user), key, RESET_BY_KEY);
  applyNewPassword(ctx, user, newHash, RESET_BY_KEY);
  auditSuccess(ctx, user, 'kurtarma_anahtari');
  const message =
    'Parolanız değişti ve kullanılan kurtarma anahtarı geçersiz oldu. Yeni parolanızla giriş yapın; girişten sonra yeni bir kurtarma anahtarı üretin.';
  return {
    status: 'ok',
    message: user.totpEnabled ? message + SECOND_FACTOR_NOTE : message,
    secondFactor: user.totpEnabled,
  };
}

function generateKey(_input: unknown, ctx: HandlerContext, proven: ProvenHash | undefined) {
  const user = getUser(ctx.db, ctx.requireUser().id);
  // The session's user carries no password hash, so the full row is read again; a user whose row
  // is gone is treated as not signed in.
  if (!user) throw new ZvError('OTURUM_YOK');
  assertPasswordOrRecentLogin(ctx, user, proven);
  const { key, row } = issueRecoveryKey(ctx.repo, user.id);
  // The audit row names the key's row and its user, but not the key itself, which leaves only in
  // the answer below.
  ctx.audit({ entityTable: 'recovery_keys', entityId: row.id, after: { kullaniciId: user.id } });
  return { recoveryKey: key, createdAt: row.createdAt };
}

function revokeKey({ userId, reason }: InputOf<typeof usersRevokeRecoveryKey>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, userId);
  // The right to manage the target is checked before the key is looked up, so a refused caller
  // doesn't learn whether there is one.
  assertCanManageTarget(ctx, actor, target);
  const key = activeRecoveryKey(ctx.db, userId);
  if (!key) throw new ZvError('DOGRULAMA', 'Kullanıcının etkin bir kurtarma anahtarı yok.');
  revokeRecoveryKey(ctx.repo, key, reason);
  ctx.audit({ entityTable: 'recovery_keys', entityId: key.id, after: { kullaniciId: userId }, reason });
  notifyAccountChange(ctx, actor, target, 'kurtarma_anahtari');
  return { ok: true } as const;
}

function ownStatus(_input: unknown, ctx: HandlerContext) {
  const { id } = ctx.requireUser();
  // Takes the latest key, not just an active one, because `promptNewKey` depends on seeing that
  // the last one was used or revoked.
  const key = keyInfo(latestRecoveryKey(ctx.db, id));
  return {
    key,
    recoveryEmail: getUser(ctx.db, id)?.recoveryEmail ?? null,
    promptNewKey: key.status === 'kullanildi' || key.status === 'iptal',
  };
}

function listRecovery(_input: unknown, ctx: HandlerContext) {
  // One read fetches the keys of all users, and each user is then matched by id; someone without a
  // key hands undefined to `keyInfo`.
  const keys = latestRecoveryKeys(ctx.db);
  return listUsers(ctx.db).map(({ id, recoveryEmail }) => ({
    userId: id,
    key: keyInfo(keys.get(id)),
    recoveryEmail,
  }));
}
