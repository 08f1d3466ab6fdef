/*
 * Reads and saves the settings that govern remembered sign-ins and turns them into a policy.
 * Saving compares the new limit with the stored one and, where it became stricter, revokes tokens
 * through the store and audits them. The policy combines the settings with what the key store can
 * do at that moment, and a sign-in's asked days are checked against it before a token is issued.
 */
import { rememberDayOptions, rememberDayOptionsText } from '#shared/access/sign-in.ts';
import { type LoginSettings, loginSettings } from '#shared/contracts/users/auth.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import { revokeActiveRememberTokens } from '../../db/stores/users/sign-in.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import { auditRevoked, daysFromNow } from './device-token.ts';

export const LOGIN_SETTINGS_KEY = 'login.settings';

const DEFAULT_LOGIN_SETTINGS: LoginSettings = {
  rememberEnabled: true,
  rememberMaxDays: 30,
  rememberRequiresSecondFactor: true,
  showRecentUsers: true,
};

export function readLoginSettings(db: Db): LoginSettings {
  const stored = loginSettings.safeParse(getSetting(db, LOGIN_SETTINGS_KEY));
  // A stored value that fails the schema is replaced as a whole by the defaults; its valid fields
  // aren't merged in.
  return stored.success ? stored.data : DEFAULT_LOGIN_SETTINGS;
}

/** Stores the settings and ends every remembering that they no longer allow. */
export function saveLoginSettings(ctx: HandlerContext, settings: LoginSettings): void {
  // Must be read before the write, or the limit below would be compared with itself.
  const before = readLoginSettings(ctx.db);
  putSetting(ctx.repo, LOGIN_SETTINGS_KEY, settings);
  ctx.audit({ entityTable: 'settings', entityId: LOGIN_SETTINGS_KEY, before, after: settings });
  const { rememberEnabled, rememberMaxDays } = settings;
  if (rememberEnabled && rememberMaxDays >= before.rememberMaxDays) return;
  // Lowering 30 days to 7 sets the bound at now plus 7 days: a token with 20 days left exceeds it,
  // one with 5 doesn't. Switching remembering off sets no bound.
  const tooLong = rememberEnabled ? { expiresAfter: daysFromNow(ctx, rememberMaxDays) } : {};
  auditRevoked(ctx.audit, revokeActiveRememberTokens(ctx.repo, tooLong, 'yonetici'));
}

export function rememberPolicy(settings: LoginSettings, keys: SignInKeys) {
  const { rememberEnabled, rememberMaxDays: maxDays } = settings;
  return {
    enabled: rememberEnabled && keys.available(),
    lasting: keys.lasting(),
    maxDays,
    options: rememberDayOptions(maxDays),
  };
}

/** For how many of the asked days a sign-in may make this computer remember its user. */
export function acceptedRememberDays(
  ctx: HandlerContext,
  keys: SignInKeys,
  asked: number | null,
): number | null {
  const { enabled, maxDays, options } = rememberPolicy(readLoginSettings(ctx.db), keys);
  // With remembering off or the key store unavailable, even too large a number is dropped quietly
  // instead of refused.
  if (!asked || !enabled) return null;
  if (asked <= maxDays) return asked;
  throw fieldError(
    'rememberDays',
    `Yöneticinizin ayarına göre bu bilgisayar en fazla ${maxDays} gün hatırlanabilir. ${rememberDayOptionsText(options)} gün seçeneklerinden birini seçin.`,
  );
}
