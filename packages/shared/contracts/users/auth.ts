/*
 * Declares the calls that open, lock, unlock and close a session, together with the sign-in
 * settings and the rules for names and passwords that the neighbouring contracts import. A client
 * starts with the status call and then goes to first setup, sign-in or unlocking. Signing in and
 * unlocking answer with one union, whose second-step arm carries a challenge id to be completed
 * elsewhere. Refusals travel as ordinary results with an optional waiting time, not as a separate
 * error shape. Calls marked for audit here also give a reason for being exempt from the accounting
 * period.
 */
import { z } from 'zod';
import { MODULE_IDS } from '../../access/modules.ts';
import { PERMISSIONS } from '../../access/permissions.ts';
import { ROLES } from '../../access/roles.ts';
import {
  PASSWORD_MIN_LENGTH,
  REMEMBER_MAX_DAYS_LIMIT,
  REMEMBER_REVOKE_REASON_LABELS,
  type RememberRevokeReason,
} from '../../access/sign-in.ts';
import { defineProcedure } from '../define.ts';

/**
 * The sentence given as `periodExempt` by the audited contracts below. The ones without `audit`
 * don't pass it.
 */
const NO_MONTH = 'Oturum ve kullanıcı kayıtları muhasebe tutarını değiştirmez.';
/**
 * Shared by typed and new passwords on purpose of agreement: if typing allowed only 100
 * characters, a password of 150 could be set but never entered again.
 */
const PASSWORD_MAX_LENGTH = 200;

/**
 * The signed-in user as the client sees him. The same shape comes back from status, sign-in, first
 * setup and a password change, so a client can replace its copy whole. `allCompanies` and
 * `companyIds` are separate fields and the schema doesn't tie them together: an empty list isn't
 * by itself a user without companies.
 */
export const sessionUser = z.object({
  id: z.string(),
  username: z.string(),
  displayName: z.string(),
  role: z.enum(ROLES),
  permissions: z.array(z.enum(PERMISSIONS)),
  allCompanies: z.boolean(),
  companyIds: z.array(z.string()),
  modules: z.array(z.enum(MODULE_IDS)),
  mustChangePassword: z.boolean(),
  previousLoginAt: z.string().nullable(),
});

/** A password as typed to prove who is there: never trimmed, its form not judged. */
export const typedPassword = z.string().min(1, 'Parolayı yazın.').max(PASSWORD_MAX_LENGTH);

/**
 * Not trimmed, just as `typedPassword` isn't. Trimming only here would store 'abc' for a typed '
 * abc ', and the later sign-in with the spaces would no longer match. Zod counts UTF-16 units, so
 * an emoji may count as two characters or more.
 */
export const newPassword = z
  .string()
  .min(PASSWORD_MIN_LENGTH, `Parola en az ${PASSWORD_MIN_LENGTH} karakter olmalıdır.`)
  .max(PASSWORD_MAX_LENGTH, `Parola en çok ${PASSWORD_MAX_LENGTH} karakter olabilir.`);

/**
 * Exported so that the forms for accounts and recovery report a mismatch in the same words.
 */
export const PASSWORDS_DIFFER = 'Parolalar birbirini tutmuyor.';

/**
 * Trimming comes before the pattern, so ' ali.k ' is accepted as 'ali.k', while 'al' fails with
 * two characters. The anchors make the pattern cover the whole name; Turkish letters such as 'ş'
 * and inner spaces fail. Letter case is kept as typed, so 'Ali' and 'ali' leave here as different
 * strings.
 */
export const newUsername = z
  .string()
  .trim()
  .regex(
    /^[a-zA-Z0-9._-]{3,40}$/,
    'Kullanıcı adı 3 ile 40 karakter arasında olmalı; yalnız İngilizce harf, rakam, nokta, tire ve alt çizgi içerebilir.',
  );

/**
 * Trimmed before the length is tested: a name of three spaces becomes empty and is refused by
 * min(1).
 */
export const displayName = z
  .string()
  .trim()
  .min(1, 'Ad soyad yazın.')
  .max(120, 'Ad soyad en çok 120 karakter olabilir.');

/**
 * The literal true leaves no room for { ok: false }, so a caller never has to test for it; failure
 * has to travel another way.
 */
const done = z.object({ ok: z.literal(true) });

/** A refused sign-in step. With `waitSeconds` nothing is examined until that time has passed. */
export const signInFailure = z.object({
  status: z.literal('hata'),
  message: z.string(),
  waitSeconds: z.int().nullable(),
});

/**
 * `status` decides which other fields exist, so the user can be read only after checking for 'ok'.
 * The arm 'ikinci_adim' means the password step is over but no user is handed out yet; its
 * `challengeId` goes to ikifaktor.verifyLogin. Each arm needs its own literal, because Zod can't
 * build a discriminated union in which two arms share one.
 */
export const loginResult = z.discriminatedUnion('status', [
  z.object({ status: z.literal('ok'), user: sessionUser, rememberedUntil: z.string().nullable() }),
  z.object({ status: z.literal('ikinci_adim'), challengeId: z.string(), message: z.string() }),
  signInFailure,
]);

export type LoginResult = z.infer<typeof loginResult>;

/**
 * Public because it has to answer before anybody has signed in, hence the nullable `user`.
 * `authenticated` and `locked` are separate flags, since a locked session still belongs to a user.
 * A non-null `secondFactor` plays the part of the 'ikinci_adim' result without a password having
 * been typed, and its `challengeId` is used the same way.
 */
export const authStatus = defineProcedure({
  name: 'auth.status',
  description:
    'Pencerenin neyi göstereceğini söyler: ilk kurulum, giriş, kilit veya ana çerçeve. Bu bilgisayar hatırlanıyorsa kullanıcının oturumunu açar.',
  input: z.object({}),
  output: z.object({
    setupRequired: z.boolean(),
    authenticated: z.boolean(),
    locked: z.boolean(),
    user: sessionUser.nullable(),
    hasCompanies: z.boolean(),
    idleLockMinutes: z.int(),
    recentUsers: z.array(
      z.object({ username: z.string(), displayName: z.string(), lastLoginAt: z.string() }),
    ),
    lastUsername: z.string().nullable(),
    /** Set while this computer remembers the signed-in user. */
    remembered: z.object({ expiresAt: z.string(), deviceLabel: z.string() }).nullable(),
    rememberPolicy: z.object({
      enabled: z.boolean(),
      /** false where the system has no key store: the end of the program ends the remembering too. */
      lasting: z.boolean(),
      maxDays: z.int(),
      options: z.array(z.int()),
    }),
    /** Set when this computer is remembered but its user must still give the second factor. */
    secondFactor: z
      .object({
        challengeId: z.string(),
        message: z.string(),
        username: z.string(),
        displayName: z.string(),
      })
      .nullable(),
  }),
  permission: 'public',
  atStart: true,
});

export type AuthStatus = z.infer<(typeof authStatus)['output']>;

/**
 * The confirmation is a bare string because equality already binds it to the rules of `password`.
 * The comparison is exact, so a trailing space in one field counts as a difference. `path` puts
 * the message on the confirmation field instead of on the form as a whole.
 */
export const authSetupOwner = defineProcedure({
  name: 'auth.setupOwner',
  description: 'İlk kurulumda sahip kullanıcıyı oluşturur ve oturumunu açar. Kullanıcı varken çalışmaz.',
  input: z
    .object({
      username: newUsername,
      displayName,
      password: newPassword,
      passwordConfirm: z.string(),
    })
    .refine((input) => input.password === input.passwordConfirm, {
      path: ['passwordConfirm'],
      error: PASSWORDS_DIFFER,
    }),
  output: z.object({ user: sessionUser }),
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The name is checked only for length, not against `newUsername`, so a malformed name gets the
 * ordinary sign-in answer instead of a form error. `rememberDays` may be left out and then arrives
 * as null; 0 is accepted, -1 and 1.5 are refused.
 */
export const authLogin = defineProcedure({
  name: 'auth.login',
  description:
    'Kullanıcı adı ve parolayla oturum açar. Art arda hatalı denemeler bekleme süresi başlatır; iki faktörlü doğrulaması açık kullanıcıdan kod istenir.',
  input: z.object({
    username: z.string().max(200),
    password: typedPassword,
    rememberDays: z.int().min(0).nullable().default(null),
  }),
  output: loginResult,
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Needs 'read' and not 'public', as a locked session still has its user. `allowWhenLocked` matters
 * here most: the call that ends the lock has to be reachable behind it. It returns the full
 * sign-in union, so callers must handle each arm, the second step included.
 */
export const authUnlock = defineProcedure({
  name: 'auth.unlock',
  description: 'Kilitli oturumu kullanıcının parolasıyla açar. Deneme hakkı bitince oturum kapanır.',
  input: z.object({ password: typedPassword }),
  output: loginResult,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
  allowWhenLocked: true,
});

export const authLogout = defineProcedure({
  name: 'auth.logout',
  description: 'Oturumu kapatır ve bu bilgisayarın hatırlanmasına son verir.',
  input: z.object({}),
  output: done,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
  allowWhenLocked: true,
});

/**
 * Without `audit`, unlike unlocking, and without `allowWhenLocked`, since there is nothing left to
 * lock in a locked session.
 */
export const authLock = defineProcedure({
  name: 'auth.lock',
  description: 'Oturumu kilitler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: done,
  permission: 'read',
});

/**
 * Answers with the lock state, so a client that reports activity also learns that the session has
 * been locked meanwhile. That answer is useful only because the call is allowed behind the lock.
 */
export const authHeartbeat = defineProcedure({
  name: 'auth.heartbeat',
  description: 'Kullanıcının çalıştığını bildirir; boşta kalma süresi yeniden başlar. Kilidi açmaz.',
  input: z.object({}),
  output: z.object({ locked: z.boolean() }),
  permission: 'read',
  allowWhenLocked: true,
});

/**
 * Not marked `allowWhenLocked`, so a long job has to fetch its key at the start, while the session
 * is still open.
 */
export const authWorkKey = defineProcedure({
  name: 'auth.workKey',
  description:
    'Birçok adımdan oluşan uzun bir işin, oturum kilitlenirse kilidin arkasında sürmesini sağlayan anahtarı verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ key: z.string() }),
  permission: 'read',
});

/**
 * The current password has the bounds of `typedPassword` but its own message, so the user sees
 * which of the three fields is empty. The refreshed user comes back because `mustChangePassword`
 * is part of him. That the new password differs from the current one isn't checked by this schema.
 */
export const authChangePassword = defineProcedure({
  name: 'auth.changePassword',
  description:
    'Kullanıcının kendi parolasını değiştirir. Kullanıcıyı hatırlayan bütün bilgisayarlar yeniden parola ister.',
  input: z
    .object({
      currentPassword: z.string().min(1, 'Mevcut parolayı yazın.').max(PASSWORD_MAX_LENGTH),
      newPassword,
      newPasswordConfirm: z.string(),
    })
    .refine((input) => input.newPassword === input.newPasswordConfirm, {
      path: ['newPasswordConfirm'],
      error: PASSWORDS_DIFFER,
    }),
  output: z.object({ user: sessionUser }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Ends the remembering alone, whereas logging out ends the session too. A boolean instead of
 * `done` lets the answer say that nothing was forgotten.
 */
export const authForgetDevice = defineProcedure({
  name: 'auth.forgetDevice',
  description: 'Bu bilgisayarın hatırlanmasına son verir; oturum açık kalır.',
  input: z.object({}),
  output: z.object({ forgotten: z.boolean() }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Object.keys is typed as string[], so the cast restores the union that z.enum needs. The labels
 * are the single source: a reason added there is accepted here too.
 */
const revokeReasons = Object.keys(REMEMBER_REVOKE_REASON_LABELS) as RememberRevokeReason[];

/**
 * Revoked entries can appear too, which is why the revoking date and reason are nullable. `active`
 * is given ready-made, so a client needn't work it out from the dates. The `id` names an entry; no
 * token value is in the answer.
 */
export const authRememberTokens = defineProcedure({
  name: 'auth.rememberTokens',
  description: 'Kullanıcıyı hatırlayan bilgisayarları listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(
    z.object({
      id: z.string(),
      deviceLabel: z.string(),
      createdAt: z.string(),
      expiresAt: z.string(),
      lastUsedAt: z.string().nullable(),
      revokedAt: z.string().nullable(),
      revokeReason: z.enum(revokeReasons).nullable(),
      active: z.boolean(),
      thisDevice: z.boolean(),
    }),
  ),
  permission: 'read',
});

/**
 * The input of the update as it stands, so the four settings are saved together and none may be
 * missing. Remembering is switched off with `rememberEnabled`, not with 0 days, which min(1)
 * refuses.
 */
export const loginSettings = z.object({
  rememberEnabled: z.boolean(),
  rememberMaxDays: z
    .int()
    .min(1, 'Hatırlama süresi en az 1 gün olmalıdır.')
    .max(REMEMBER_MAX_DAYS_LIMIT, `Hatırlama süresi en çok ${REMEMBER_MAX_DAYS_LIMIT} gün olabilir.`),
  /** A remembered computer still asks users with two-factor authentication for their code. */
  rememberRequiresSecondFactor: z.boolean(),
  showRecentUsers: z.boolean(),
});

export type LoginSettings = z.infer<typeof loginSettings>;

/**
 * The count is added only to the answer. Keeping it out of `loginSettings` keeps it out of the
 * update's input.
 */
const loginSettingsView = loginSettings.extend({ activeRememberTokens: z.int() });

export const authLoginSettings = defineProcedure({
  name: 'auth.loginSettings',
  description:
    'Giriş güvenliği ayarlarını ve hatırlanan bilgisayar sayısını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: loginSettingsView,
  permission: 'manageUsers',
  module: 'yonetim',
});

/**
 * Returns the view with the count and not just the settings, because saving a stricter setting can
 * revoke remembered computers and so change that number.
 */
export const authUpdateLoginSettings = defineProcedure({
  name: 'auth.updateLoginSettings',
  description:
    'Giriş güvenliği ayarlarını kaydeder. Yeni ayarın izin vermediği hatırlama kayıtları iptal edilir.',
  input: loginSettings,
  output: loginSettingsView,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

export const authContracts = [
  authStatus,
  authSetupOwner,
  authLogin,
  authUnlock,
  authLogout,
  authLock,
  authHeartbeat,
  authWorkKey,
  authChangePassword,
  authForgetDevice,
  authRememberTokens,
  authLoginSettings,
  authUpdateLoginSettings,
] as const;
