/*
 * Declares the ways back into an account whose password is forgotten, and the upkeep those ways
 * need. One way spends a recovery key in a single call. The other goes by e-mail in two calls: the
 * first returns a request id, and the second takes it back with the code and the new password.
 * Both ways end in the same result union and share the password fields and their comparison. The
 * remaining calls manage keys, the recovery address and the switch for the e-mail way.
 */
import { z } from 'zod';
import { RECOVERY_KEY_STATUS_LABELS, type RecoveryKeyStatus } from '../../access/sign-in.ts';
import { lowerCaseEnglish } from '../../text/folding.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, reasonSchema, versionSchema } from '../fields.ts';
import { newPassword, PASSWORDS_DIFFER, signInFailure, typedPassword } from './auth.ts';

const NO_MONTH = 'Hesap kurtarma kaydı muhasebe tutarını değiştirmez.';

/**
 * The cast is needed because Object.keys returns string[]; the labels decide which statuses are
 * accepted.
 */
const keyStatuses = Object.keys(RECOVERY_KEY_STATUS_LABELS) as RecoveryKeyStatus[];

/**
 * What may be told about a key: its status and dates, never the key. The user's own status and the
 * manager's list both use it.
 */
const keyInfo = z.object({
  status: z.enum(keyStatuses),
  createdAt: z.string().nullable(),
  usedAt: z.string().nullable(),
  revokedAt: z.string().nullable(),
});

export type RecoveryKeyInfo = z.infer<typeof keyInfo>;

/**
 * Its refusal arm has the fields of `signInFailure` plus `restart`, so it's written out here. With
 * `restart` true, trying the same request again is pointless; with false the user may correct his
 * input once `waitSeconds` is over. The success arm holds no user: a reset opens no session by
 * this answer, and the user signs in next.
 */
const resetResult = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('ok'),
    message: z.string(),
    /** The next sign-in also asks for the second factor. */
    secondFactor: z.boolean(),
  }),
  z.object({
    status: z.literal('hata'),
    message: z.string(),
    waitSeconds: z.int().nullable(),
    /** The way by e-mail must begin anew with a new code. */
    restart: z.boolean(),
  }),
]);

export type PasswordResetResult = z.infer<typeof resetResult>;

/**
 * Plain fields for spreading into the two reset inputs. A refinement on a z.object can't be spread
 * along, so the comparison is kept apart below.
 */
const newPasswords = { newPassword, newPasswordConfirm: z.string() };
/**
 * Exact comparison without trimming, so 'abc' and 'abc ' differ. The parameter names just the two
 * fields it reads, which lets inputs with further fields use it.
 */
const samePasswords = (input: { newPassword: string; newPasswordConfirm: string }) =>
  input.newPassword === input.newPasswordConfirm;
/**
 * The path places the message at the confirmation field; without it the issue would belong to the
 * whole input.
 */
const PASSWORDS_DIFFER_ISSUE = { path: ['newPasswordConfirm'], error: PASSWORDS_DIFFER };

/**
 * Public, since the user can't sign in. Name and key are limited only in length, so a key of the
 * wrong form isn't a form error but gets the same kind of answer as a wrong one.
 */
export const authKurtarmaAnahtariIleSifirla = defineProcedure({
  name: 'auth.kurtarmaAnahtariIleSifirla',
  description:
    'Parolasını unutan kullanıcıya kurtarma anahtarıyla yeni parola verir. Anahtar bir kez kullanılır; hatalı denemeler giriş denemeleriyle birlikte sayılır.',
  input: z
    .object({ username: z.string().max(200), recoveryKey: z.string().max(200), ...newPasswords })
    .refine(samePasswords, PASSWORDS_DIFFER_ISSUE),
  output: resetResult,
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The schema can't know how recent the sign-in was, so a missing password passes here and the need
 * for it is decided later. An empty string doesn't count as missing: it fails min(1). The answer
 * holds the key itself, which the status calls don't return.
 */
export const usersGenerateRecoveryKey = defineProcedure({
  name: 'users.generateRecoveryKey',
  description:
    'Kullanıcıya yeni kurtarma anahtarı üretir; önceki anahtar geçersiz olur. Kullanıcı az önce parolayla girmediyse parolası istenir.',
  input: z.object({ password: typedPassword.optional() }),
  output: z.object({ recoveryKey: z.string(), createdAt: z.string() }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * For managers, with a reason. `userId` comes from the recovery list; no version is asked for.
 */
export const usersRevokeRecoveryKey = defineProcedure({
  name: 'users.revokeRecoveryKey',
  description: 'Bir kullanıcının etkin kurtarma anahtarını gerekçeyle iptal eder.',
  input: z.object({
    userId: z.string(),
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The address is given in full because it's the user's own, unlike the masked one in the public
 * call. A null `emailObstacle` means no obstacle is reported, not that an address is present;
 * `recoveryEmail` tells that separately.
 */
export const usersRecoveryStatus = defineProcedure({
  name: 'users.recoveryStatus',
  description:
    'Kullanıcının kendi kurtarma anahtarı ve e-postasının durumunu verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    key: keyInfo,
    recoveryEmail: z.string().nullable(),
    /** Why no code would come to the address: switched off, or the maker's service isn't open in this edition. */
    emailObstacle: z.enum(['kapali', 'hizmet_yok']).nullable(),
    /** The user had a key and has none that works any more. */
    promptNewKey: z.boolean(),
  }),
  permission: 'read',
});

export const usersRecoveryList = defineProcedure({
  name: 'users.recoveryList',
  description: 'Kullanıcıların parola kurtarma durumunu listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(z.object({ userId: z.string(), key: keyInfo, recoveryEmail: z.string().nullable() })),
  permission: 'manageUsers',
  module: 'yonetim',
});

/**
 * The steps run in order, so the length is measured on the trimmed and folded text. `overwrite`
 * keeps the schema a string schema, which is why `max` here and `refine` further down can still
 * follow; a `transform` would end that chain. The form of the address isn't checked, and empty
 * text passes.
 */
const typedEmail = z
  .string()
  .trim()
  .overwrite(lowerCaseEnglish)
  .max(200, 'E-posta adresi en çok 200 karakter olabilir.');

/**
 * The shape has no arm for an unknown name, so such a name has to be answered with the same three
 * fields as a known one. The address leaves only in masked form, because the caller hasn't proved
 * who he is.
 */
export const authKurtarmaSecenekleri = defineProcedure({
  name: 'auth.kurtarmaSecenekleri',
  description:
    'Bir kullanıcı adı için açık olan parola kurtarma yollarını verir. Hangi adların kayıtlı olduğunu belli etmez, hiçbir kaydı değiştirmez.',
  input: z.object({ username: z.string().max(200) }),
  output: z.object({
    keyAvailable: z.boolean(),
    maskedEmail: z.string().nullable(),
    emailResetEnabled: z.boolean(),
  }),
  permission: 'public',
});

/**
 * Keep `requestId`: the confirming call needs it together with the code. No new password is taken
 * at this step. A refusal has the sign-in shape, so a waiting time can be shown the same way.
 */
export const authEpostaSifirlamaIste = defineProcedure({
  name: 'auth.epostaSifirlamaIste',
  description:
    'Kullanıcının kayıtlı kurtarma e-postasına tek kullanımlık kod gönderilmesini ister. Parola bilgisayardan çıkmaz.',
  input: z.object({ username: z.string().max(200), email: typedEmail }),
  output: z.discriminatedUnion('status', [
    z.object({
      status: z.literal('gonderildi'),
      requestId: z.string(),
      expiresInSec: z.number(),
      maskedEmail: z.string(),
      message: z.string(),
    }),
    signInFailure,
  ]),
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Second half of the e-mail way. The user name is sent again beside the request id. The code is
 * trimmed, as pasted text often brings spaces; it has no minimum length, so an empty one is left
 * for the handler to refuse.
 */
export const authEpostaSifirlamaDogrula = defineProcedure({
  name: 'auth.epostaSifirlamaDogrula',
  description: 'E-postayla gelen kodu doğrulatır ve imzalı onayla yeni parolayı bu bilgisayarda kaydeder.',
  input: z
    .object({
      username: z.string().max(200),
      requestId: z.string().max(200),
      code: z.string().trim().max(20),
      ...newPasswords,
    })
    .refine(samePasswords, PASSWORDS_DIFFER_ISSUE),
  output: resetResult,
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Three spaces are trimmed to empty text, pass the refinement through `!text` and become null,
 * which means removing the address. A text that isn't empty must look like an address. `nullable`
 * stands before `transform`, so a null sent directly also ends as null, but the field itself may
 * not be left out. `userId`, `version` and `password` are optional because changing one's own
 * address and changing another user's need different ones.
 */
export const usersSetRecoveryEmail = defineProcedure({
  name: 'users.setRecoveryEmail',
  description:
    'Kullanıcının kurtarma e-postasını kaydeder veya kaldırır. Kendi adresi için az önceki parolalı giriş ya da parola, başkasınınki için kullanıcı yönetimi yetkisi gerekir.',
  input: z.object({
    email: typedEmail
      .refine((text) => !text || z.regexes.email.test(text), 'E-posta adresini ad@ornek.com biçiminde yazın.')
      .nullable()
      .transform((text) => text || null),
    userId: idSchema.optional(),
    version: versionSchema.optional(),
    password: typedPassword.optional(),
  }),
  output: z.object({ recoveryEmail: z.string().nullable() }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Input and output of the update are the same shape, so the answer can replace the client's copy.
 */
const recoverySettings = z.object({ emailResetEnabled: z.boolean() });

/**
 * Reading needs only 'read', while changing the switch needs 'manageUsers'.
 */
export const settingsPasswordRecovery = defineProcedure({
  name: 'settings.passwordRecovery',
  description: 'E-posta ile parola sıfırlamanın açık olup olmadığını söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: recoverySettings,
  permission: 'read',
});

export const settingsUpdatePasswordRecovery = defineProcedure({
  name: 'settings.updatePasswordRecovery',
  description: 'E-posta ile parola sıfırlamayı açar veya kapatır.',
  input: recoverySettings,
  output: recoverySettings,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The names carry three prefixes, auth, users and settings, so a contract's prefix doesn't tell
 * which list it belongs to.
 */
export const kurtarmaContracts = [
  authKurtarmaAnahtariIleSifirla,
  usersGenerateRecoveryKey,
  usersRevokeRecoveryKey,
  usersRecoveryStatus,
  usersRecoveryList,
  authKurtarmaSecenekleri,
  authEpostaSifirlamaIste,
  authEpostaSifirlamaDogrula,
  usersSetRecoveryEmail,
  settingsPasswordRecovery,
  settingsUpdatePasswordRecovery,
] as const;
