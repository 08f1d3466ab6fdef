/*
 * Carries out setup, sign-in, locking, unlocking, sign-out and a user's own password change.
 * Prepare steps hash or check what was typed and hand over a ProvenHash, which the synchronous
 * handlers compare with the user row as it stands then. login and unlock share checkPassword,
 * which knows the wait and the failure counter; a user with a second factor gets a challenge in
 * place of a session. Changes to a running session are queued with afterCommit, so they take
 * effect once the database work has held.
 */
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  authChangePassword,
  authHeartbeat,
  authLock,
  authLogin,
  authLogout,
  authSetupOwner,
  authStatus,
  authUnlock,
  authWorkKey,
  type LoginResult,
} from '#shared/contracts/users/auth.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { recordLoginAttempt } from '../../db/stores/users/sign-in.ts';
import { replaceUserPermissions } from '../../db/stores/users/user-access.ts';
import {
  countUsers,
  getUser,
  getUserByUsername,
  type UserRow,
  updateLoginState,
} from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import {
  countFailure,
  failure,
  refuseWhileWaiting,
  type SignInFailure,
  waitSecondsUntil,
} from '../../security/lockout.ts';
import {
  burnPasswordCheck,
  hashPassword,
  type PasswordHashString,
  type ProvenHash,
  proveHash,
} from '../../security/passwords.ts';
import { buildSessionUser, startSession } from '../../security/session-user.ts';
import { auditSubject, completeSignIn, normalizeUsername, openSecondStep } from '../../security/sign-in.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { revokeDeviceToken, revokeUserRememberTokens } from '../remember/device-token.ts';
import { acceptedRememberDays } from '../remember/login-settings.ts';
import { completePasswordLogin } from '../remember/remembered-sign-in.ts';
import { registerRememberOperations } from '../remember/service.ts';
import { authStatusOf } from './auth-status.ts';

export const WRONG_CREDENTIALS = 'Kullanıcı adı veya parola hatalı.';
const CLOSED_USER = 'Bu kullanıcı kapatılmış. Yeniden açılması için yöneticinize başvurun.';
const SECOND_FACTOR_MESSAGE =
  'Parola doğrulandı. Kimlik doğrulama uygulamanızdaki 6 haneli kodu veya kurtarma kodlarınızdan birini girin.';

/** Passwords are hashed in the prepare steps, beside the main thread; the handlers only weigh the outcome. */
export function registerAuthService(router: Router, { yonetim, app }: ServiceDeps): void {
  // One set of keys is shared by the sign-in handlers here and the remember operations registered
  // at the end.
  const keys = yonetim.platform.signInKeys;
  router.handle(authStatus, (_input, ctx) => authStatusOf(ctx, keys));
  router.handle<typeof authSetupOwner, PasswordHashString>(
    authSetupOwner,
    (input, ctx, hash) => setupOwner(input, ctx, hash, app.appVersion),
    {
      prepare: ({ password }) => hashPassword(password),
    },
  );
  router.handle<typeof authLogin, ProvenHash>(
    authLogin,
    (input, ctx, proven) => login(input, ctx, keys, proven),
    {
      prepare: checkTypedLogin,
    },
  );
  router.handle<typeof authUnlock, ProvenHash>(
    authUnlock,
    (_input, ctx, proven) => unlock(ctx, keys, proven),
    {
      prepare: ({ password }, ctx) => checkOwnPassword(ctx, password),
    },
  );
  router.handle(authLogout, (_input, ctx) => logout(ctx, keys));
  router.handle(authLock, lock);
  router.handle(authHeartbeat, heartbeat);
  router.handle(authWorkKey, workKey);
  router.handle(authChangePassword, changePassword, {
    // Both run whatever the first one finds; the handler turns a null proof into a refusal. The
    // new hash is then at hand without any waiting inside the handler.
    prepare: async ({ currentPassword, newPassword }, ctx) => ({
      current: await checkOwnPassword(ctx, currentPassword),
      newHash: await hashPassword(newPassword),
    }),
  });
  registerRememberOperations(router, keys);
}

function setupOwner(
  { username, displayName }: InputOf<typeof authSetupOwner>,
  ctx: HandlerContext,
  passwordHash: PasswordHashString,
  version: string,
) {
  // Open only while there is no user at all. Counted in the handler and not in the prepare step,
  // so that a second setup sent meanwhile finds the owner already there.
  if (countUsers(ctx.db) > 0)
    throw new ZvError('YETKI_YOK', 'İlk kurulum zaten tamamlanmış. Giriş ekranından oturum açın.');
  const owner = saveWithHistory(
    users,
    {
      username: normalizeUsername(username),
      displayName,
      role: 'sahip',
      passwordHash,
      passwordChangedAt: ctx.now,
      mustChangePassword: false,
      allCompanies: true,
      lastLoginAt: ctx.now,
    },
    ctx.repo,
    'İlk kurulum: sahip kullanıcı',
  );
  // Needs the id of the saved owner, whose permissions are stored apart from his row.
  replaceUserPermissions(ctx.db, owner.id, PERMISSIONS);
  putSetting(ctx.repo, SETTING_KEYS.firstVersion, { version, at: ctx.now }, { history: false });
  recordLoginAttempt(ctx.db, { username: owner.username, at: ctx.now, ok: true, reason: 'ilk_kurulum' });
  ctx.audit({
    ...auditSubject(owner),
    after: { username: owner.username, displayName, role: owner.role },
    reason: 'İlk kurulum',
  });
  // No earlier sign-in exists, hence null, although lastLoginAt already holds this one.
  const user = buildSessionUser(ctx.db, owner, null);
  startSession(ctx, user);
  return { user };
}

/** Costs the same whether the user exists or not. */
async function checkTypedLogin(
  { username, password }: InputOf<typeof authLogin>,
  ctx: HandlerContext,
): Promise<ProvenHash> {
  const user = getUserByUsername(ctx.db, normalizeUsername(username));
  // The result names the hash that was proven and not just a yes. If the password changes before
  // the handler runs, the proof no longer matches the row.
  if (user?.status === 'aktif') return proveHash(password, user.passwordHash);
  // Does the work of a real check for an unknown or closed user, so the time taken does not tell
  // which names exist.
  await burnPasswordCheck(password);
  return null;
}

/**
 * Reads the hash of the signed-in user and leaves his status aside; unlock looks at that itself.
 */
async function checkOwnPassword(ctx: HandlerContext, password: string): Promise<ProvenHash> {
  const user = getUser(ctx.db, ctx.requireUser().id);
  return user ? proveHash(password, user.passwordHash) : null;
}

function login(
  input: InputOf<typeof authLogin>,
  ctx: HandlerContext,
  keys: SignInKeys,
  proven: ProvenHash,
): LoginResult {
  // Comes before the user is looked up: a period the settings do not allow is refused as a form
  // error and costs no try.
  const days = acceptedRememberDays(ctx, keys, input.rememberDays);
  const username = normalizeUsername(input.username);
  // Read again, since the row may have changed while the password was being checked. The counter
  // in particular must be the current one, or guesses sent together would all see the same number.
  const user = getUserByUsername(ctx.db, username);
  if (user?.status !== 'aktif') return refuseUnknown(ctx, username, user);
  const refused = checkPassword(ctx, user, proven, 'auth.login');
  if (refused) return refused;
  // The right password opens no session yet. The accepted days travel along in the challenge, to
  // be used when the second step succeeds.
  if (user.totpEnabled) return beginSecondFactor(ctx, user, days);
  ctx.audit({ ...auditSubject(user), after: { yontem: 'parola', hatirlamaGun: days } });
  const rememberedUntil = completePasswordLogin(ctx, keys, user, days);
  return { status: 'ok', user: completeSignIn(ctx, user), rememberedUntil };
}

function refuseUnknown(ctx: HandlerContext, username: string, user: UserRow | undefined): SignInFailure {
  // A row that gets here exists but is not active; without a row the name is unknown. The same
  // distinction picks the message below.
  const reason = user ? 'kapali' : 'kullanici_yok';
  recordLoginAttempt(ctx.db, { username, at: ctx.now, ok: false, reason });
  ctx.audit({ action: 'auth.login.hata', userId: user?.id ?? null, username, after: { reason } });
  return failure(user ? CLOSED_USER : WRONG_CREDENTIALS);
}

/** Weighs a proven password under the wait and the counter; null lets the user in. */
function checkPassword(
  ctx: HandlerContext,
  user: UserRow,
  proven: ProvenHash,
  action: 'auth.login' | 'auth.unlock',
): SignInFailure | null {
  // The wait is asked before the password, so even the right one is refused during it. With
  // lockedUntil 09:05 and the clock at 09:04 this is 60; zero lets the check go on.
  const seconds = waitSecondsUntil(user.lockedUntil, ctx.now);
  if (seconds) return refuseWhileWaiting(ctx, user, action, seconds);
  // A failed check left null, which equals no stored hash, so a wrong password and an outdated
  // proof both fall through to the counter.
  if (proven === user.passwordHash) return null;
  // Gives either the tries left or, when this failure used up the last one, the wait that now
  // begins.
  const counted = countFailure(ctx, user, { action, reason: 'parola' });
  if ('wait' in counted) return counted.wait;
  return failure(`${WRONG_CREDENTIALS} Kalan deneme hakkı: ${counted.triesLeft}.`);
}

function beginSecondFactor(ctx: HandlerContext, user: UserRow, days: number | null): LoginResult {
  ctx.audit({ ...auditSubject(user), action: 'auth.login.ikinci_adim' });
  const { id } = openSecondStep(ctx, user, { kind: 'parola', days });
  return { status: 'ikinci_adim', challengeId: id, message: SECOND_FACTOR_MESSAGE };
}

function unlock(ctx: HandlerContext, keys: SignInKeys, proven: ProvenHash): LoginResult {
  const sessionUser = ctx.requireUser();
  const user = getUser(ctx.db, sessionUser.id);
  // He may have been closed or removed while his screen was locked. The session then ends without
  // weighing the password.
  if (user?.status !== 'aktif') {
    ctx.afterCommit(() => ctx.sessions.end('kullanici_kapatildi'));
    return failure('Kullanıcı artık etkin değil. Oturum kapatıldı.');
  }
  const refused = checkPassword(ctx, user, proven, 'auth.unlock');
  // Set both by the failure that starts a wait and by a try made during one. A plain wrong
  // password has null here and leaves the session locked but alive.
  if (refused?.waitSeconds) {
    // A remembered computer would sign the guesser in as soon as the session has ended.
    revokeDeviceToken(ctx, keys, 'cihaz_unutuldu');
    ctx.afterCommit(() => ctx.sessions.end('kilit_hatasi'));
  }
  if (refused) return refused;
  // Earlier failures at the lock screen must not count against the next lock or sign-in.
  updateLoginState(ctx.db, user.id, { failedLogins: 0, lockedUntil: null });
  ctx.audit({ entityTable: 'users', entityId: user.id });
  ctx.afterCommit(() => ctx.sessions.unlock());
  // The session goes on with the user it had, and an unlock grants no new remembered period.
  return { status: 'ok', user: sessionUser, rememberedUntil: null };
}

function logout(ctx: HandlerContext, keys: SignInKeys) {
  ctx.audit({ entityTable: 'users', entityId: ctx.requireUser().id });
  // Without this the next status request on a remembered computer would sign the user straight
  // back in.
  revokeDeviceToken(ctx, keys, 'cikis');
  ctx.afterCommit(() => ctx.sessions.end('cikis'));
  return { ok: true } as const;
}

function lock(_input: unknown, ctx: HandlerContext) {
  ctx.requireUser();
  ctx.afterCommit(() => ctx.sessions.lock());
  return { ok: true } as const;
}

function heartbeat(_input: unknown, ctx: HandlerContext) {
  ctx.requireUser();
  // Counts as a sign of life for the session; the answer then tells the window whether it has been
  // locked meanwhile.
  ctx.sessions.touch();
  return { locked: ctx.sessions.isLocked() };
}

function workKey(_input: unknown, ctx: HandlerContext) {
  // The key stands for the session it was taken from. Work that carries it can go on behind a
  // lock, but not after another session has taken that one's place.
  const key = ctx.sessions.identity();
  if (!key) throw new ZvError('OTURUM_YOK');
  return { key };
}

function changePassword(
  { currentPassword, newPassword }: InputOf<typeof authChangePassword>,
  ctx: HandlerContext,
  { current, newHash }: { current: ProvenHash; newHash: PasswordHashString },
) {
  const { id, previousLoginAt } = ctx.requireUser();
  const user = getUser(ctx.db, id);
  if (!user) throw new ZvError('OTURUM_YOK');
  // Null after a wrong password, and a stale hash if the password was changed meanwhile; both are
  // refused. This path leaves the failure counter alone.
  if (current !== user.passwordHash) {
    throw fieldError('currentPassword', 'Mevcut parola hatalı.');
  }
  // Whoever gave a temporary password knows it.
  if (newPassword === currentPassword)
    throw fieldError('newPassword', 'Yeni parola mevcut paroladan farklı olmalıdır.');
  const changed = saveWithHistory(
    users,
    {
      id,
      version: user.version,
      passwordHash: newHash,
      passwordChangedAt: ctx.now,
      mustChangePassword: false,
    },
    ctx.repo,
    'Parola değişikliği',
  );
  ctx.audit({ entityTable: 'users', entityId: id, after: { passwordChangedAt: ctx.now } });
  // Covers every computer that remembers him, this one included; the current session goes on.
  revokeUserRememberTokens(ctx, id, 'parola_degisti');
  // Built from the saved row, so mustChangePassword is already false in the session and in the
  // answer.
  const sessionUser = buildSessionUser(ctx.db, changed, previousLoginAt);
  ctx.afterCommit(() => ctx.sessions.refreshUser(sessionUser));
  return { user: sessionUser };
}
