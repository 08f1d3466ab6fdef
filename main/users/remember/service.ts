/*
 * Registers the operations with which a user lists or forgets remembered computers and the login
 * settings are read or changed. The handlers hold little logic: they take the user from the
 * context, delegate to the token and settings functions, and shape the answer.
 */
import {
  authForgetDevice,
  authLoginSettings,
  authRememberTokens,
  authUpdateLoginSettings,
} from '#shared/contracts/users/auth.ts';
import { countActiveRememberTokens, listRememberTokens } from '../../db/stores/users/sign-in.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import { rememberTokenSummaries, revokeDeviceToken } from './device-token.ts';
import { readLoginSettings, saveLoginSettings } from './login-settings.ts';

const REMEMBER_LIST_LIMIT = 50;

export function registerRememberOperations(router: Router, keys: SignInKeys): void {
  router.handle(authForgetDevice, (_input, ctx) => forgetDevice(ctx, keys));
  router.handle(authRememberTokens, (_input, ctx) => {
    const tokens = listRememberTokens(ctx.db, ctx.requireUser().id, REMEMBER_LIST_LIMIT);
    return rememberTokenSummaries(ctx, keys, tokens);
  });
  router.handle(authLoginSettings, (_input, ctx) => loginSettingsView(ctx));
  router.handle(authUpdateLoginSettings, (input, ctx) => {
    saveLoginSettings(ctx, input);
    // Built after saving, so the count of active tokens reflects those the new settings have just
    // revoked.
    return loginSettingsView(ctx);
  });
}

function forgetDevice(ctx: HandlerContext, keys: SignInKeys) {
  // False when no active token belonged to this computer, though a leftover device secret is
  // cleared even then. The audit row is written in both cases.
  const forgotten = revokeDeviceToken(ctx, keys, 'cihaz_unutuldu');
  ctx.audit({ entityTable: 'users', entityId: ctx.requireUser().id, after: { forgotten } });
  return { forgotten };
}

const loginSettingsView = (ctx: HandlerContext) => ({
  ...readLoginSettings(ctx.db),
  activeRememberTokens: countActiveRememberTokens(ctx.db, { now: ctx.now }),
});
