/*
 * Declares the life of a user's second factor, from setting it up to signing in with it and taking
 * it away. Setup only prepares it; confirming with a first code switches it on and yields the
 * recovery codes. At sign-in the verifying call takes the challenge id handed out by the password
 * step or the status call. Users manage their own factor with a code, while a manager's reset
 * works with a reason and a record version.
 */
import { z } from 'zod';
import { ROLES } from '../../access/roles.ts';
import { defineProcedure } from '../define.ts';
import { reasonSchema, versionSchema } from '../fields.ts';
import { signInFailure, typedPassword } from './auth.ts';

const NO_MONTH = 'İki faktörlü doğrulama kaydı muhasebe tutarını değiştirmez.';

/**
 * Trimmed first, so spaces alone count as empty. No digit pattern is applied: '123 456' and codes
 * with letters pass this check and are judged later.
 */
const code = z.string().trim().min(1, 'Doğrulama kodunu yazın.').max(20);
/** Shown once; only their digests are kept. */
const newRecoveryCodes = z.object({ recoveryCodes: z.array(z.string()) });

/**
 * Asks for the password although a session is open, so an unattended screen isn't enough to start.
 * `manualKey` is there for typing in when the picture can't be scanned.
 */
export const ikifaktorSetup = defineProcedure({
  name: 'ikifaktor.setup',
  description:
    'Kullanıcının iki faktörlü doğrulama kurulumunu başlatır ve telefona okutulacak kodu verir. Doğrulama ancak onaydan sonra açılır.',
  input: z.object({ password: typedPassword }),
  output: z.object({
    qrDataUrl: z.string(),
    manualKey: z.string(),
    issuer: z.string(),
    label: z.string(),
    /** false where the system has no key store: after a restart only recovery codes are accepted. */
    lasting: z.boolean(),
  }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Only the code is sent, without an id of the setup, so the pending setup has to be found through
 * the signed-in user. The recovery codes must be shown from this answer.
 */
export const ikifaktorConfirm = defineProcedure({
  name: 'ikifaktor.confirm',
  description: 'Telefondaki ilk kodla kurulumu tamamlar, doğrulamayı açar ve kurtarma kodlarını verir.',
  input: z.object({ code }),
  output: newRecoveryCodes,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

export const ikifaktorRegenerateCodes = defineProcedure({
  name: 'ikifaktor.regenerateCodes',
  description: 'Yeni kurtarma kodları üretir; eskileri geçersiz olur.',
  input: z.object({ code }),
  output: newRecoveryCodes,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

export const ikifaktorDisable = defineProcedure({
  name: 'ikifaktor.disable',
  description: 'Kullanıcının kendi iki faktörlü doğrulamasını parola ve kodla kapatır.',
  input: z.object({ password: typedPassword, code }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Public, as the session doesn't exist before this succeeds. It doesn't use the shared `code`: a
 * recovery code may be longer than 20 characters, so 100 are allowed, and nothing is trimmed.
 * Success brings no user, so a client has to fetch him, for example through auth.status.
 */
export const ikifaktorVerifyLogin = defineProcedure({
  name: 'ikifaktor.verifyLogin',
  description: 'Girişin ikinci adımını doğrulama kodu veya kurtarma koduyla tamamlar ve oturumu açar.',
  input: z.object({ challengeId: z.string().max(100), code: z.string().max(100) }),
  output: z.discriminatedUnion('status', [z.object({ status: z.literal('ok') }), signInFailure]),
  permission: 'public',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * `version` is listed because the reset below must send it back.
 */
export const ikifaktorUsers = defineProcedure({
  name: 'ikifaktor.users',
  description: 'Kullanıcıların iki faktörlü doğrulama durumunu listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(
    z.object({
      id: z.string(),
      username: z.string(),
      displayName: z.string(),
      role: z.enum(ROLES),
      enabled: z.boolean(),
      recoveryCodesRemaining: z.int(),
      version: z.int(),
    }),
  ),
  permission: 'manageUsers',
  module: 'yonetim',
});

/**
 * Takes neither password nor code, since the user has lost the means to give one; a reason stands
 * in their place. The version lets a change made since the list was read be noticed.
 */
export const ikifaktorReset = defineProcedure({
  name: 'ikifaktor.reset',
  description:
    'Telefonunu ve kurtarma kodlarını kaybeden kullanıcının iki faktörlü doğrulamasını gerekçeyle sıfırlar.',
  input: z.object({
    userId: z.string(),
    version: versionSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

export const ikifaktorContracts = [
  ikifaktorSetup,
  ikifaktorConfirm,
  ikifaktorRegenerateCodes,
  ikifaktorDisable,
  ikifaktorVerifyLogin,
  ikifaktorUsers,
  ikifaktorReset,
] as const;
