/*
 * Resets a lost password with a code sent by e-mail, over two routes: one has the reset service
 * send a code, the other takes that code together with a new password. Each route first runs an
 * asynchronous prepare step, which checks the setting, the network, the user and the lock before
 * it asks the service. A synchronous handler then turns the finding into counted failures, audit
 * entries, database writes and an answer. The Prepared union carries the finding between them, and
 * its kind tells how far the step got. The password changes only after a signed approval was
 * verified and recorded as used.
 */
import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  authEpostaSifirlamaDogrula,
  authEpostaSifirlamaIste,
  type PasswordResetResult,
} from '#shared/contracts/users/kurtarma.ts';
import { usedResetApprovals } from '../../db/schema/index.ts';
import { activeRecoveryKey, isResetApprovalUsed } from '../../db/stores/users/recovery-keys.ts';
import { getUser, getUserByUsername, type UserRow } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { createNetworkClient } from '../../runtime/net/network-client.ts';
import { waitSecondsUntil } from '../../security/lockout.ts';
import { hashPassword, type PasswordHashString } from '../../security/passwords.ts';
import { auditSubject, normalizeUsername } from '../../security/sign-in.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { verifyResetApproval } from './approval.ts';
import {
  CODE_INVALID,
  codeSentMessage,
  EMAIL_DISABLED,
  EMAIL_MISMATCH,
  OFFLINE,
  requestFailureMessage,
  verifyFailureMessage,
  wrongCodeMessage,
} from './email-messages.ts';
import { isEmailResetEnabled } from './email-setting.ts';
import {
  applyNewPassword,
  auditSuccess,
  failed,
  lockedOut,
  registerFailure,
  SECOND_FACTOR_NOTE,
  unknownUserFailure,
} from './password-reset.ts';
import {
  createResetServerClient,
  type RequestOutcome,
  type ResetServerClient,
  type VerifyOutcome,
} from './reset-server.ts';

/**
 * Goes to applyNewPassword as the reason for the saved change of the user row.
 */
const RESET_BY_EMAIL = 'E-posta onayıyla parola sıfırlandı';

/** What a prepare step found out before the transaction. */
type Prepared<Outcome> =
  | { kind: 'kapali' }
  | { kind: 'cevrimdisi' }
  | { kind: 'bekleme'; userId: string; seconds: number }
  /** The typed data fit no active user, or not this one; nobody was asked. */
  | { kind: 'eslesmedi'; userId: string | null }
  | { kind: 'sunucu'; userId: string; outcome: Outcome };

/**
 * Both routes go through the one prepare function below and differ only in what they ask, so the
 * checks ahead of a network call stay the same for both.
 */
export function registerEmailReset(router: Router, { yonetim, app }: ServiceDeps): void {
  const { platform } = yonetim;
  /** Asks the reset service about a user who may be helped; the network may take its time. */
  async function prepare<Outcome>(
    ctx: HandlerContext,
    username: string,
    ask: (server: ResetServerClient, user: UserRow & { recoveryEmail: string }) => Promise<Outcome> | null,
  ): Promise<Prepared<Outcome>> {
    // The setting and the network come before any look at the user, so a closed way gives the same
    // answer for every name.
    if (!isEmailResetEnabled(ctx.db)) return { kind: 'kapali' };
    const network = createNetworkClient({ enabled: platform.networkEnabled, fetchImpl: platform.fetchImpl });
    if (!network.enabled) return { kind: 'cevrimdisi' };
    const user = getUserByUsername(ctx.db, normalizeUsername(username));
    // The lookup may find nothing; a missing user and an inactive one both leave here with a null
    // id.
    if (user?.status !== 'aktif') return { kind: 'eslesmedi', userId: null };
    const seconds = waitSecondsUntil(user.lockedUntil, ctx.now);
    // A user who must wait ends here, before the service is asked, so no code is sent and no
    // attempt is spent at the service during the wait. Zero seconds is falsy and lets the request
    // go on.
    if (seconds) return { kind: 'bekleme', userId: user.id, seconds };
    const { recoveryEmail } = user;
    // Without a recovery address the ask function is not even called. It may also decline by
    // returning null; a promise is truthy, so the next line catches both cases and nothing else.
    const asked = recoveryEmail && ask(createResetServerClient(network), { ...user, recoveryEmail });
    if (!asked) return { kind: 'eslesmedi', userId: user.id };
    return { kind: 'sunucu', userId: user.id, outcome: await asked };
  }

  router.handle<typeof authEpostaSifirlamaIste, Prepared<RequestOutcome>>(
    authEpostaSifirlamaIste,
    requestCode,
    {
      prepare: ({ username, email }, ctx) =>
        prepare(ctx, username, (server, user) => {
          // The typed address must equal the stored one exactly. Returning null makes prepare
          // answer 'eslesmedi', and no request leaves the installation.
          if (user.recoveryEmail !== email) return null;
          const { appId } = PASSWORD_RECOVERY;
          const { installationId } = platform;
          // Sends the stored user name, not the typed one. The approval is later compared with the
          // stored name too, so the two have to agree.
          return server.requestCode({
            appId,
            version: app.appVersion,
            installationId,
            username: user.username,
            email,
          });
        }),
    },
  );
  router.handle<typeof authEpostaSifirlamaDogrula, VerifyStep>(
    authEpostaSifirlamaDogrula,
    (input, ctx, step) => verifyCode(input, ctx, step, platform),
    {
      // The service is asked first and the hash is made afterwards, whatever the service answered.
      // Hashing belongs here because it is awaited, while verifyCode runs synchronously.
      prepare: async ({ username, requestId, code, newPassword }, ctx) => ({
        found: await prepare(ctx, username, (server) => server.verifyCode({ requestId, code })),
        newHash: await hashPassword(newPassword),
      }),
    },
  );
}

/** Answers when the way by e-mail is closed for everybody; nobody's failures are counted. */
function refuseClosedWay(
  ctx: HandlerContext,
  action: string,
  username: string,
  kind: 'kapali' | 'cevrimdisi',
) {
  // The typed name is kept for the audit trail, but the user id stays null, since prepare stopped
  // before it looked anybody up.
  ctx.audit({ action: `${action}.hata`, userId: null, username, after: { neden: kind } });
  return failed(kind === 'kapali' ? EMAIL_DISABLED : OFFLINE);
}

/** Tells of an answer of the service that is not about the code. */
function noteServerAnswer(
  ctx: HandlerContext,
  user: UserRow,
  action: string,
  outcome: RequestOutcome | VerifyOutcome,
  logMessage: string,
): void {
  // Only an unexpected answer is worth a warning in the log; the other kinds are known states and
  // go to the audit trail alone. A status 500, for example, warns with 500 and is audited as
  // 'sunucu_beklenmeyen'.
  if (outcome.kind === 'beklenmeyen') ctx.logger.warn(logMessage, { status: outcome.status });
  ctx.audit({ ...auditSubject(user), action: `${action}.hata`, after: { neden: `sunucu_${outcome.kind}` } });
}

/**
 * Reads the row again by id, because the user may have changed while the service was being asked.
 * An active row comes back as user and an inactive one as closed, which is for the audit trail
 * only; a null id or a vanished row gives neither.
 */
function activeUser(ctx: HandlerContext, id: string | null): { user?: UserRow; closed?: UserRow } {
  const row = id === null ? undefined : getUser(ctx.db, id);
  return row?.status === 'aktif' ? { user: row } : { closed: row };
}

/**
 * Turns what prepare found into the answer to a code request. The checks take away one kind after
 * another, until only 'sunucu' with its outcome is left.
 */
function requestCode(
  input: InputOf<typeof authEpostaSifirlamaIste>,
  ctx: HandlerContext,
  found: Prepared<RequestOutcome>,
): ResultOf<typeof authEpostaSifirlamaIste> {
  const action = authEpostaSifirlamaIste.name;
  const username = normalizeUsername(input.username);
  // These two kinds carry no user id, so they must be handled before activeUser reads one.
  if (found.kind === 'kapali' || found.kind === 'cevrimdisi')
    return refuseClosedWay(ctx, action, username, found.kind);
  const { user, closed } = activeUser(ctx, found.userId);
  // An unknown name gets the same text as a wrong address further down.
  if (!user) return unknownUserFailure(ctx, action, username, closed, EMAIL_MISMATCH);
  if (found.kind === 'bekleme') return lockedOut(ctx, user, action, found.seconds);
  if (found.kind === 'eslesmedi')
    return registerFailure(ctx, user, action, 'eposta_eslesmedi', EMAIL_MISMATCH);

  const { outcome } = found;
  // Trouble at the service is audited but not counted against the user, who did nothing wrong.
  // Only 'oran' can bring a waiting time along.
  if (outcome.kind !== 'gonderildi') {
    const logMessage = 'Parola sıfırlama kod isteğine sunucu beklenmeyen yanıt verdi.';
    noteServerAnswer(ctx, user, action, outcome, logMessage);
    return failed(requestFailureMessage(outcome), outcome.kind === 'oran' ? outcome.retryAfterSec : null);
  }
  const { requestId, expiresInSec, maskedEmail } = outcome;
  // The audit entry takes the masked address out of the service's answer, so the full address is
  // not written there.
  ctx.audit({ ...auditSubject(user), after: { sonuc: 'kod_gonderildi', maskeliEposta: maskedEmail } });
  const message = codeSentMessage(maskedEmail, expiresInSec);
  return { status: 'gonderildi', requestId, expiresInSec, maskedEmail, message };
}

/**
 * Carries the finding and the finished hash from the prepare step into verifyCode.
 */
interface VerifyStep {
  found: Prepared<VerifyOutcome>;
  newHash: PasswordHashString;
}

/** Of the platform: who this installation is, and whose approvals it believes. */
interface ResetIdentity {
  installationId: string;
  /**
   * Used as the PEM public key against which the signature of an approval is checked.
   */
  resetServiceKey: string;
}

function verifyCode(
  input: InputOf<typeof authEpostaSifirlamaDogrula>,
  ctx: HandlerContext,
  { found, newHash }: VerifyStep,
  identity: ResetIdentity,
): PasswordResetResult {
  const action = authEpostaSifirlamaDogrula.name;
  const username = normalizeUsername(input.username);
  if (found.kind === 'kapali' || found.kind === 'cevrimdisi')
    return refuseClosedWay(ctx, action, username, found.kind);
  const { user, closed } = activeUser(ctx, found.userId);
  // The last argument sets restart in the answer, here and in the other refusals that leave
  // nothing to retry with the same code.
  if (!user) return unknownUserFailure(ctx, action, username, closed, CODE_INVALID, true);
  if (found.kind === 'bekleme') return lockedOut(ctx, user, action, found.seconds);
  const { recoveryEmail } = user;
  // The address is tested again because it comes from the freshly read row and may have been
  // removed since prepare. The approval is compared with it below, so it must exist.
  if (found.kind === 'eslesmedi' || !recoveryEmail)
    return registerFailure(ctx, user, action, 'eposta_yok', CODE_INVALID, true);

  const { outcome } = found;
  if (outcome.kind === 'kod_yanlis') {
    const { remainingAttempts } = outcome;
    const message = wrongCodeMessage(remainingAttempts);
    // A code is used up once no attempts remain: 2 left gives false, 0 gives true and asks for a
    // restart. Null means the service gave no number, and the user may try again.
    const used = remainingAttempts !== null && remainingAttempts <= 0;
    return registerFailure(ctx, user, action, 'kod', message, used);
  }
  // Apart from a wrong code, no answer of the service counts as a failure of the user. An expired
  // code alone asks for a restart.
  if (outcome.kind !== 'onay') {
    const logMessage = 'Parola sıfırlama kod doğrulamasına sunucu beklenmeyen yanıt verdi.';
    noteServerAnswer(ctx, user, action, outcome, logMessage);
    return failed(verifyFailureMessage(outcome), null, outcome.kind === 'suresi_doldu');
  }
  // Must come before the password is changed: it both checks the approval and records it as used.
  // Null means it was accepted; a refusal is counted like any other failure.
  const refused = spendApproval(ctx, { ...user, recoveryEmail }, input.requestId, outcome, identity);
  if (refused) return registerFailure(ctx, user, action, refused.reason, refused.message, true);

  applyNewPassword(ctx, user, newHash, RESET_BY_EMAIL);
  auditSuccess(ctx, user, 'eposta');
  const hint = activeRecoveryKey(ctx.db, user.id)
    ? ''
    : ' Kurtarma anahtarınız yoksa girişten sonra bir anahtar üretmeniz önerilir.';
  return {
    status: 'ok',
    message: `Parolanız değişti. Yeni parolanızla giriş yapın.${hint}${user.totpEnabled ? SECOND_FACTOR_NOTE : ''}`,
    secondFactor: user.totpEnabled,
  };
}

/** Takes an approval for this user, once; else tells why not. */
function spendApproval(
  ctx: HandlerContext,
  user: UserRow & { recoveryEmail: string },
  requestId: string,
  { approval, signature }: Extract<VerifyOutcome, { kind: 'onay' }>,
  { installationId, resetServiceKey }: ResetIdentity,
): { reason: string; message: string } | null {
  // The expected values come from this request, this installation and the stored user, not from
  // the service. An approval given for another request, name or address therefore does not fit.
  const checked = verifyResetApproval({
    approval,
    signature,
    publicKeyPem: resetServiceKey,
    expected: { requestId, installationId, username: user.username, email: user.recoveryEmail },
    now: ctx.nowDate,
  });
  if (!checked.ok) return { reason: `onay_${checked.problem}`, message: checked.message };
  // A valid signature alone does not show that an approval is fresh, since the same one could be
  // handed in twice. The request id is what identifies it.
  if (isResetApprovalUsed(ctx.db, requestId))
    return {
      reason: 'onay_tekrar',
      message: 'Bu sıfırlama onayı daha önce kullanılmış; parola değiştirilmedi. Yeni kod isteyin.',
    };
  const { issuedAt, expiresAt } = checked.approval;
  // This row is what isResetApprovalUsed looks for the next time the same request id comes in.
  ctx.db
    .insert(usedResetApprovals)
    .values({ requestId, userId: user.id, installationId, issuedAt, expiresAt, usedAt: ctx.now })
    .run();
  return null;
}
