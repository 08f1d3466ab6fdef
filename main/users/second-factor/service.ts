/*
 * Runs a user's second factor from setup to reset, and answers the code step of a sign-in. Setup
 * stores a sealed secret that stays pending until a code from the telephone confirms it;
 * confirming switches the factor on and hands out recovery codes. Codes pass through checkFactor
 * and then spendFactor, and changes to the user's factor fields made here go through saveFactor
 * with a version and a reason. Forms report a bad code by throwing a field error, while the
 * sign-in step returns a result and counts wrong codes toward the lockout.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  ikifaktorConfirm,
  ikifaktorDisable,
  ikifaktorRegenerateCodes,
  ikifaktorReset,
  ikifaktorSetup,
  ikifaktorUsers,
  ikifaktorVerifyLogin,
} from '#shared/contracts/users/ikifaktor.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { getUser, listUsers, type UserRow } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import { countFailure, failure, refuseWhileWaiting, waitSecondsUntil } from '../../security/lockout.ts';
import { type ProvenHash, proveHash } from '../../security/passwords.ts';
import { completeSignIn } from '../../security/sign-in.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { lockAsBefore } from '../remember/locked-end.ts';
import { completeSecondFactorLogin } from '../remember/remembered-sign-in.ts';
import { assertCanManageTarget, notifyAccountChange, requireTarget } from '../target.ts';
import { checkFactor, forgetUsedStep, sealTotpSecret, spendFactor } from './check-factor.ts';
import { issueRecoveryCodes, recoveryCodesRemaining } from './recovery-codes.ts';
import { type Enrolment, newEnrolment } from './totp.ts';

const WRONG_CODE = 'Doğrulama kodu hatalı.';
/**
 * Given both for an unknown challenge and for a user who is missing or not active, so the answer
 * does not tell these apart.
 */
const STEP_EXPIRED = 'Doğrulama süresi doldu. Kullanıcı adı ve parolayla yeniden giriş yapın.';

export function registerIkiFaktorService(router: Router, { yonetim }: ServiceDeps): void {
  const keys = yonetim.platform.signInKeys;
  // The second type argument ties what prepare returns to the step that the handler receives.
  router.handle<typeof ikifaktorSetup, SetupStep>(
    ikifaktorSetup,
    (_input, ctx, step) => setup(ctx, keys, step),
    {
      // Hashing and drawing the QR picture are asynchronous and happen here, so that setup itself
      // can run without awaiting. The row is read again there, since it may have changed
      // meanwhile.
      prepare: async ({ password }, ctx) => {
        const { passwordHash, username } = ownRow(ctx);
        return { proven: await proveHash(password, passwordHash), enrolment: await newEnrolment(username) };
      },
    },
  );
  router.handle(ikifaktorConfirm, (input, ctx) => confirm(input, ctx, keys));
  router.handle(ikifaktorRegenerateCodes, (input, ctx) => regenerateCodes(input, ctx, keys));
  router.handle<typeof ikifaktorDisable, ProvenHash>(
    ikifaktorDisable,
    (input, ctx, proven) => disable(input, ctx, keys, proven),
    { prepare: ({ password }, ctx) => proveHash(password, ownRow(ctx).passwordHash) },
  );
  router.handle(ikifaktorVerifyLogin, (input, ctx) => verifyLogin(input, ctx, keys));
  router.handle(ikifaktorUsers, listStates);
  router.handle(ikifaktorReset, reset);
}

interface SetupStep {
  proven: ProvenHash;
  enrolment: Enrolment;
}

/**
 * Reads the row from the database, not from the session, so flags, hash and version are current. A
 * session whose user has no row counts as no session.
 */
function ownRow(ctx: HandlerContext): UserRow {
  const user = getUser(ctx.db, ctx.requireUser().id);
  if (!user) throw new ZvError('OTURUM_YOK');
  return user;
}

/**
 * Compares with the hash stored now. If the password was changed after prepare ran, the stored
 * hash is another one and the request is refused.
 */
function requirePassword(proven: ProvenHash, user: UserRow): void {
  if (proven !== user.passwordHash) throw fieldError('password', 'Parola hatalı.');
}

type FactorFields = Partial<Pick<UserRow, 'totpSecretEnc' | 'totpEnabled' | 'recoveryCodesJson'>>;

/**
 * The three fields are cleared together, so no secret or recovery code outlives the factor it
 * belonged to.
 */
const FACTOR_OFF = { totpSecretEnc: null, totpEnabled: false, recoveryCodesJson: null } as const;

/**
 * Fields left out of the argument are not passed on: confirm, for instance, names no secret and so
 * keeps the pending one. The version must be the one the caller last saw; a stale one is refused
 * as a conflict.
 */
const saveFactor = (
  ctx: HandlerContext,
  { id, version }: Pick<UserRow, 'id' | 'version'>,
  fields: FactorFields,
  reason: string,
) => saveWithHistory(users, { id, version, ...fields }, ctx.repo, reason);

function setup(ctx: HandlerContext, keys: SignInKeys, { proven, enrolment }: SetupStep) {
  const user = ownRow(ctx);
  // A factor in use is never overwritten from here. A pending one is, so an abandoned setup can
  // simply be started again.
  if (user.totpEnabled)
    throw new ZvError('DOGRULAMA', 'İki faktörlü doğrulama zaten açık. Yeniden kurmak için önce kapatın.');
  requirePassword(proven, user);
  if (!keys.available())
    throw new ZvError(
      'DOGRULAMA',
      'İşletim sisteminin anahtar deposu kullanılamadığı için doğrulama anahtarı güvenle saklanamıyor.',
    );
  // Secret present but flag off is what marks a setup as pending; confirm looks for exactly this
  // pair. Recovery codes are null until then.
  const pending = { ...FACTOR_OFF, totpSecretEnc: sealTotpSecret(keys, enrolment.secret) };
  saveFactor(ctx, user, pending, 'İki faktörlü doğrulama kurulumu başlatıldı');
  // The last used step belongs to the former secret. Were step 101 kept after switching off, the
  // new telephone's code for step 100 or 101 would be refused.
  forgetUsedStep(ctx, user.id);
  // The log notes that a setup began and leaves the secret out.
  ctx.audit({ entityTable: 'users', entityId: user.id, after: { totpSetup: 'baslatildi' } });
  return { ...enrolment, lasting: keys.lasting() };
}

/** Refuses the form unless the code is right; spends it. */
function requireCode(
  ctx: HandlerContext,
  keys: SignInKeys,
  user: UserRow,
  code: string,
  recoveryAllowed: boolean,
): UserRow {
  // A message from the check, such as for a secret that cannot be opened, takes the place of the
  // plain wrong-code text.
  const check = checkFactor(ctx, keys, user, code, { recoveryAllowed });
  if (!check.ok) throw fieldError('code', check.message ?? WRONG_CODE);
  // Spending may change the row, so callers that save afterwards should go on with the row
  // returned here.
  return spendFactor(ctx, user, check);
}

function confirm({ code }: InputOf<typeof ikifaktorConfirm>, ctx: HandlerContext, keys: SignInKeys) {
  const user = ownRow(ctx);
  // Two cases end here: the factor is already on, or no setup was started.
  if (user.totpEnabled || !user.totpSecretEnc)
    throw new ZvError('DOGRULAMA', 'Onaylanacak bir kurulum yok. Kurulumu yeniden başlatın.');
  // Shows that the telephone really holds the secret before sign-in begins to depend on it.
  // Recovery codes are not accepted, as a pending setup has none.
  requireCode(ctx, keys, user, code, false);
  const { codes, store } = issueRecoveryCodes();
  const on = { totpEnabled: true, recoveryCodesJson: JSON.stringify(store) };
  saveFactor(ctx, user, on, 'İki faktörlü doğrulama açıldı');
  ctx.audit({
    entityTable: 'users',
    entityId: user.id,
    before: { totpEnabled: false },
    after: { totpEnabled: true },
  });
  // The one time these codes leave in clear: the store has salted digests, from which they cannot
  // be shown again.
  return { recoveryCodes: codes };
}

function requireFactorOn(ctx: HandlerContext): UserRow {
  const user = ownRow(ctx);
  if (!user.totpEnabled) throw new ZvError('DOGRULAMA', 'İki faktörlü doğrulamanız kapalı.');
  return user;
}

function regenerateCodes(
  { code }: InputOf<typeof ikifaktorRegenerateCodes>,
  ctx: HandlerContext,
  keys: SignInKeys,
) {
  // A recovery code will do as well. Of 10 codes, spending one leaves 9, and the save below
  // replaces the whole set with 10 new ones.
  const user = requireCode(ctx, keys, requireFactorOn(ctx), code, true);
  const { codes, store } = issueRecoveryCodes();
  saveFactor(ctx, user, { recoveryCodesJson: JSON.stringify(store) }, 'Kurtarma kodları yenilendi');
  ctx.audit({ entityTable: 'users', entityId: user.id, after: { kurtarmaKodlari: 'yenilendi' } });
  return { recoveryCodes: codes };
}

function disable(
  { code }: InputOf<typeof ikifaktorDisable>,
  ctx: HandlerContext,
  keys: SignInKeys,
  proven: ProvenHash,
) {
  const own = requireFactorOn(ctx);
  // Before the code, so that a wrong password does not cost the user a code.
  requirePassword(proven, own);
  const user = requireCode(ctx, keys, own, code, true);
  saveFactor(ctx, user, FACTOR_OFF, 'İki faktörlü doğrulama kapatıldı');
  ctx.audit({
    entityTable: 'users',
    entityId: user.id,
    before: { totpEnabled: true },
    after: { totpEnabled: false },
  });
  return { ok: true } as const;
}

function verifyLogin(
  { challengeId, code }: InputOf<typeof ikifaktorVerifyLogin>,
  ctx: HandlerContext,
  keys: SignInKeys,
): ResultOf<typeof ikifaktorVerifyLogin> {
  const challenge = ctx.sessions.findChallenge(({ id }) => id === challengeId);
  const user = challenge && getUser(ctx.db, challenge.userId);
  if (!challenge || user?.status !== 'aktif') return failure(STEP_EXPIRED);
  // Checked before the code is looked at: while the wait lasts, a right code is neither accepted
  // nor spent.
  const seconds = waitSecondsUntil(user.lockedUntil, ctx.now);
  if (seconds) return refuseWhileWaiting(ctx, user, ikifaktorVerifyLogin.name, seconds);

  const check = checkFactor(ctx, keys, user, code, { recoveryAllowed: true });
  if (!check.ok) return refuseCode(ctx, user, check.message);
  // Spent before the sign-in is completed, so a code that was right is used up even if completion
  // is then refused.
  const current = spendFactor(ctx, user, check);
  // Also after a refusal: a challenge whose code was accepted must not open anything a second time.
  ctx.afterCommit(() => ctx.sessions.dropChallenges(user.id));
  const completed = completeSecondFactorLogin(ctx, keys, challenge, current);
  if (!completed.ok) return failure(completed.message);
  completeSignIn(ctx, current);
  // A remembered sign-in may follow a program that ended locked; the code then stands in for the
  // second factor but not for unlocking.
  if (challenge.pending.kind === 'hatirlanan') lockAsBefore(ctx);
  return { status: 'ok' };
}

function refuseCode(ctx: HandlerContext, user: UserRow, unreadable: string | undefined) {
  // A telephone's code that can't be examined here is no guess.
  if (unreadable) return failure(unreadable);
  // Shares its counter with wrong passwords. The failure that reaches the limit returns the wait,
  // earlier ones the number of tries left.
  const counted = countFailure(ctx, user, { action: ikifaktorVerifyLogin.name, reason: 'kod' });
  if ('wait' in counted) return counted.wait;
  return failure(`${WRONG_CODE} Kalan deneme hakkı: ${counted.triesLeft}.`);
}

function listStates(_input: unknown, ctx: HandlerContext) {
  // The stored JSON with salt and digests is taken out of each row, and just the count of unspent
  // codes goes to the caller. A user without codes gets 0.
  return listUsers(ctx.db).map(({ totpEnabled, recoveryCodesJson, ...user }) => ({
    ...user,
    enabled: totpEnabled,
    recoveryCodesRemaining: recoveryCodesRemaining(recoveryCodesJson),
  }));
}

function reset({ userId, version, reason }: InputOf<typeof ikifaktorReset>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, userId);
  // Reset asks for neither password nor code, so for one's own account the way is disable, which
  // asks for both.
  if (target.id === actor.id)
    throw new ZvError('DOGRULAMA', 'Kendi iki faktörlü doğrulamanızı Ayarlar ve Hesabım ekranından kapatın.');
  assertCanManageTarget(ctx, actor, target, {
    ownerMessage: 'Sahip rolündeki kullanıcının doğrulamasını yalnız bir sahip sıfırlayabilir.',
  });
  // A pending setup can be reset too, therefore both the flag and the secret must be absent to
  // refuse.
  if (!target.totpEnabled && !target.totpSecretEnc)
    throw new ZvError('DOGRULAMA', 'Bu kullanıcının iki faktörlü doğrulaması zaten kapalı.');
  // Uses the version from the form, not the one just read, so a decision made on outdated data is
  // refused.
  saveFactor(ctx, { id: userId, version }, FACTOR_OFF, reason);
  ctx.audit({
    entityTable: 'users',
    entityId: userId,
    before: { totpEnabled: target.totpEnabled },
    after: { totpEnabled: false, sifirlandi: true },
    reason,
  });
  notifyAccountChange(ctx, actor, target, 'ikifaktor');
  return { ok: true } as const;
}
