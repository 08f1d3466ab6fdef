/*
 * Registers the routes of account recovery and handles those for recovery keys, recovery addresses
 * and the e-mail setting, leaving the reset by e-mail to registerEmailReset. Password work that
 * must be awaited runs in prepare steps, whose result reaches the handler as its third argument.
 * The handlers check identity or rights before they change anything, then save and write to the
 * audit trail. Changes to an account also pass through notifyAccountChange where another person
 * may have made them.
 */
import { PERMISSION_LABELS } from '#shared/access/permissions.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  authKurtarmaAnahtariIleSifirla,
  authKurtarmaSecenekleri,
  type PasswordResetResult,
  settingsPasswordRecovery,
  settingsUpdatePasswordRecovery,
  usersGenerateRecoveryKey,
  usersRecoveryList,
  usersRecoveryStatus,
  usersRevokeRecoveryKey,
  usersSetRecoveryEmail,
} from '#shared/contracts/users/kurtarma.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import {
  activeRecoveryKey,
  latestRecoveryKey,
  latestRecoveryKeys,
} from '../../db/stores/users/recovery-keys.ts';
import { getUser, getUserByUsername, listUsers } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { waitSecondsUntil } from '../../security/lockout.ts';
import { hashPassword, type PasswordHashString, type ProvenHash } from '../../security/passwords.ts';
import { actingAs, normalizeUsername } from '../../security/sign-in.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { assertCanEnterAccount } from '../rights.ts';
import { assertCanManageTarget, assertManagesUsers, notifyAccountChange, requireTarget } from '../target.ts';
import { assertPasswordOrRecentLogin, proveOwnPassword } from './confirm-identity.ts';
import { registerEmailReset } from './email-reset.ts';
import { EMAIL_RESET_KEY, isEmailResetEnabled } from './email-setting.ts';
import { decoyOptions, maskEmail, optionsOf } from './options.ts';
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
 * One text for an unknown name, a user without a key and a wrong key, so the wording does not tell
 * which it was.
 */
const WRONG_KEY = 'Kullanıcı adı veya kurtarma anahtarı hatalı.';
const RESET_BY_KEY = 'Kurtarma anahtarıyla parola sıfırlandı';

export function registerKurtarmaService(router: Router, deps: ServiceDeps): void {
  // The new password is hashed for every request, before anybody knows whether the key fits, since
  // the handler itself cannot wait for it.
  router.handle(authKurtarmaAnahtariIleSifirla, resetWithKey, {
    prepare: ({ newPassword }) => hashPassword(newPassword),
  });
  // The prepare step hands on a proof for the typed password or undefined; generateKey decides
  // whether that is enough.
  router.handle(usersGenerateRecoveryKey, generateKey, { prepare: proveOwnPassword });
  router.handle(usersRevokeRecoveryKey, revokeKey);
  // Without a key of the reset service no approval could be verified, so the status then reports
  // the service as not available.
  router.handle(usersRecoveryStatus, (_input, ctx) =>
    ownStatus(ctx, deps.yonetim.platform.resetServiceKey !== ''),
  );
  router.handle(usersRecoveryList, listRecovery);
  // The installation id serves as the secret from which decoys are derived.
  router.handle(authKurtarmaSecenekleri, (input, ctx) =>
    recoveryOptions(input, ctx, deps.yonetim.platform.installationId),
  );
  router.handle(usersSetRecoveryEmail, setRecoveryEmail, { prepare: proveOwnPassword });
  router.handle(settingsPasswordRecovery, readSettings);
  router.handle(settingsUpdatePasswordRecovery, updateSettings);
  registerEmailReset(router, deps);
}

/**
 * Resets a password with a recovery key, in a fixed order: user, lock, key, then the changes.
 * Every refusal returns before the first change to key or password.
 */
function resetWithKey(
  input: InputOf<typeof authKurtarmaAnahtariIleSifirla>,
  ctx: HandlerContext,
  newHash: PasswordHashString,
): PasswordResetResult {
  const action = authKurtarmaAnahtariIleSifirla.name;
  const username = normalizeUsername(input.username);
  const user = getUserByUsername(ctx.db, username);
  if (user?.status !== 'aktif') {
    // Spends the work of a real key check, so that the time taken does not show that the name is
    // unknown.
    burnRecoveryKeyCheck(input.recoveryKey);
    return unknownUserFailure(ctx, action, username, user, WRONG_KEY);
  }
  const seconds = waitSecondsUntil(user.lockedUntil, ctx.now);
  // The lock is tested before the key, so even the right key is refused while the user has to
  // wait.
  if (seconds) return lockedOut(ctx, user, action, seconds);

  const key = activeRecoveryKey(ctx.db, user.id);
  if (!key) {
    // Again the cost of a real check, this time for a user who has no active key. Unlike an
    // unknown name, this failure is counted against the user.
    burnRecoveryKeyCheck(input.recoveryKey);
    return registerFailure(ctx, user, action, 'anahtar_yok', WRONG_KEY);
  }
  if (!verifyRecoveryKey(input.recoveryKey, key.keyHash))
    return registerFailure(ctx, user, action, 'anahtar', WRONG_KEY);

  // Marks the key as used along with the password change, so it cannot open the account a second
  // time. Nobody is signed in here, so the user himself is entered as the one who writes.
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

/**
 * Gives the signed-in user a new recovery key and returns it in plain form, which cannot be read
 * back later.
 */
function generateKey(_input: unknown, ctx: HandlerContext, proven: ProvenHash | undefined) {
  // Reads the full row, as the identity check below works on the stored user rather than on the
  // session's.
  const user = getUser(ctx.db, ctx.requireUser().id);
  if (!user) throw new ZvError('OTURUM_YOK');
  // Must come before the key is issued, because issuing already revokes the previous one. A
  // session opened by a remembered computer is not enough and needs the password.
  assertPasswordOrRecentLogin(ctx, user, proven);
  const { key, row } = issueRecoveryKey(ctx.repo, user.id);
  // Names the row and the user but not the key, which must not end up in the audit trail.
  ctx.audit({ entityTable: 'recovery_keys', entityId: row.id, after: { kullaniciId: user.id } });
  return { recoveryKey: key, createdAt: row.createdAt };
}

function revokeKey({ userId, reason }: InputOf<typeof usersRevokeRecoveryKey>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, userId);
  // Rights are checked before the key is looked up, so somebody without them does not learn
  // whether the user has one.
  assertCanManageTarget(ctx, actor, target);
  const key = activeRecoveryKey(ctx.db, userId);
  // With no active key there is nothing to revoke, and the caller gets an error instead of a
  // silent ok.
  if (!key) throw new ZvError('DOGRULAMA', 'Kullanıcının etkin bir kurtarma anahtarı yok.');
  revokeRecoveryKey(ctx.repo, key, reason);
  ctx.audit({ entityTable: 'recovery_keys', entityId: key.id, after: { kullaniciId: userId }, reason });
  notifyAccountChange(ctx, actor, target, 'kurtarma_anahtari');
  return { ok: true } as const;
}

/**
 * Shows a user the state of his own recovery. The latest key is read, not only an active one, so a
 * used or revoked key can still be reported.
 */
function ownStatus(ctx: HandlerContext, serviceOpen: boolean): ResultOf<typeof usersRecoveryStatus> {
  // The setting outranks this obstacle below: switched off, the answer is 'kapali' whether or not
  // the service is available; switched on, it is 'hizmet_yok' or null.
  const obstacle = serviceOpen ? null : 'hizmet_yok';
  const { id } = ctx.requireUser();
  const key = keyInfo(latestRecoveryKey(ctx.db, id));
  return {
    key,
    recoveryEmail: getUser(ctx.db, id)?.recoveryEmail ?? null,
    emailObstacle: isEmailResetEnabled(ctx.db) ? obstacle : 'kapali',
    promptNewKey: key.status === 'kullanildi' || key.status === 'iptal',
  };
}

function listRecovery(_input: unknown, ctx: HandlerContext) {
  // Reads the keys of all users at once instead of asking for each. A user without an entry in the
  // map gets the status 'yok' from keyInfo.
  const keys = latestRecoveryKeys(ctx.db);
  return listUsers(ctx.db).map(({ id, recoveryEmail }) => ({
    userId: id,
    key: keyInfo(keys.get(id)),
    recoveryEmail,
  }));
}

/** The same form of answer for every name, whether somebody has it or not. */
function recoveryOptions(
  input: InputOf<typeof authKurtarmaSecenekleri>,
  { db }: HandlerContext,
  installationId: string,
) {
  const username = normalizeUsername(input.username);
  const user = getUserByUsername(db, username);
  // Nothing but this installation knows its id, and it outlives every restart: decoys stay the same.
  const options = user?.status === 'aktif' ? optionsOf(db, user) : decoyOptions(db, username, installationId);
  // The setting is the same for all names, so it can be added to real options and decoys alike.
  return { ...options, emailResetEnabled: isEmailResetEnabled(db) };
}

/**
 * Sets the recovery address of the signed-in user or of somebody else. Since codes go to this
 * address, whoever changes it could take over the account, and each case has its own checks.
 */
function setRecoveryEmail(
  { email, userId, version }: InputOf<typeof usersSetRecoveryEmail>,
  ctx: HandlerContext,
  proven: ProvenHash | undefined,
) {
  const actor = ctx.requireUser();
  // Without a user id the change is meant for the signed-in user. His own id sent along leads to
  // the same case, because the ids are compared and not the input.
  const target = requireTarget(ctx, userId ?? actor.id);
  const own = target.id === actor.id;
  if (own) assertPasswordOrRecentLogin(ctx, target, proven);
  else {
    // For somebody else the password proof is not asked for; the right to manage users, the right
    // over this target and the right to enter the account must all hold.
    assertManagesUsers(
      ctx,
      `Başka kullanıcının kurtarma e-postasını değiştirmek için '${PERMISSION_LABELS.manageUsers}' yetkisi gerekir.`,
    );
    assertCanManageTarget(ctx, actor, target);
    assertCanEnterAccount(ctx, actor, target);
  }
  // The caller may send the version it had seen; otherwise the version of the row just read is
  // used.
  const changed = { id: target.id, version: version ?? target.version, recoveryEmail: email };
  const reason = own ? 'Kurtarma e-postası güncellendi' : 'Yönetici kurtarma e-postasını güncelledi';
  saveWithHistory(users, changed, ctx.repo, reason);
  // Null passes through as null, so the audit trail shows that an address was added or removed
  // without holding any in full.
  const maskedOrNone = (address: string | null) => address && maskEmail(address);
  ctx.audit({
    entityTable: 'users',
    entityId: target.id,
    before: { kurtarmaEpostasi: maskedOrNone(target.recoveryEmail) },
    after: { kurtarmaEpostasi: maskedOrNone(email) },
  });
  notifyAccountChange(ctx, actor, target, 'kurtarma_eposta');
  return { recoveryEmail: email };
}

const readSettings = (_input: unknown, ctx: HandlerContext) => ({
  emailResetEnabled: isEmailResetEnabled(ctx.db),
});

function updateSettings(input: InputOf<typeof settingsUpdatePasswordRecovery>, ctx: HandlerContext) {
  // Must be read before the setting is written, or the audit entry would show the new value on
  // both sides. With nothing stored yet it gives the default, which is on.
  const before = readSettings(input, ctx);
  // The input is stored as it came; isEmailResetEnabled reads it back under the same key and
  // expects the same field.
  putSetting(ctx.repo, EMAIL_RESET_KEY, input);
  ctx.audit({ entityTable: 'settings', entityId: EMAIL_RESET_KEY, before, after: input });
  return input;
}
