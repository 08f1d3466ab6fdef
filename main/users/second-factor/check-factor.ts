import { z } from 'zod';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { UserRow } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KeyProtector } from '../../security/key-protector.ts';
import { actingAs } from '../../security/sign-in.ts';
import { consumeRecoveryCode, type RecoveryCodeStore } from './recovery-codes.ts';
import { verifyTotp } from './totp.ts';

const SEALED_ELSEWHERE =
  'Bu bilgisayarda doğrulama anahtarı açılamadı (veri başka bilgisayardan geri yüklenmiş olabilir). Kurtarma kodlarınızdan birini kullanın.';

export type FactorCheck =
  | { ok: true; via: 'totp'; timeStep: number }
  | { ok: true; via: 'kurtarma'; store: RecoveryCodeStore }
  /** The message tells why no code of this kind can be right here. */
  | { ok: false; message?: string };

export const sealTotpSecret = (keys: KeyProtector, secret: string): string =>
  Buffer.from(keys.protect(Buffer.from(secret))).toString('base64');

/** null for a secret that another computer has sealed. */
export function openTotpSecret(keys: KeyProtector, sealed: string): string | null {
  try {
    return Buffer.from(keys.unprotect(Buffer.from(sealed, 'base64'))).toString();
  } catch {
    return null;
  }
}

function lastUsedStep(ctx: HandlerContext, userId: string): number | null {
  const stored = z.int().safeParse(getSetting(ctx.db, YONETIM_SETTING_KEYS.totpStep(userId)));
  return stored.success ? stored.data : null;
}

/**
 * Weighs a typed code: six digits come from the telephone, which shows them in two groups; anything else can only be a
 * recovery code.
 */
export function checkFactor(
  ctx: HandlerContext,
  keys: KeyProtector,
  user: UserRow,
  typed: string,
  { recoveryAllowed }: { recoveryAllowed: boolean },
): FactorCheck {
  const code = typed.replace(/\s/g, '');
  if (/^\d{6}$/.test(code)) {
    const secret = user.totpSecretEnc && openTotpSecret(keys, user.totpSecretEnc);
    if (!secret) return { ok: false, message: SEALED_ELSEWHERE };
    const timeStep = verifyTotp(secret, code, ctx.nowDate.getTime(), lastUsedStep(ctx, user.id));
    return timeStep === null ? { ok: false } : { ok: true, via: 'totp', timeStep };
  }
  const store = recoveryAllowed ? consumeRecoveryCode(user.recoveryCodesJson, code, ctx.now) : null;
  return store ? { ok: true, via: 'kurtarma', store } : { ok: false };
}

/** A new secret has no used codes: the telephone may show its first within the step of the last secret's last one. */
export function forgetUsedStep(ctx: HandlerContext, userId: string): void {
  putSetting(ctx.repo, YONETIM_SETTING_KEYS.totpStep(userId), null, { history: false });
}

/** Spends an accepted code, so that it never works again; gives the user's row as it then stands. */
export function spendFactor(
  ctx: HandlerContext,
  user: UserRow,
  accepted: Extract<FactorCheck, { ok: true }>,
): UserRow {
  const repo = actingAs(ctx, user);
  if (accepted.via === 'totp') {
    putSetting(repo, YONETIM_SETTING_KEYS.totpStep(user.id), accepted.timeStep, { history: false });
    return user;
  }
  const { id, version } = user;
  const recoveryCodesJson = JSON.stringify(accepted.store);
  return saveWithHistory(users, { id, version, recoveryCodesJson }, repo, 'Kurtarma kodu kullanıldı');
}
