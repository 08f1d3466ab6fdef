import { randomBytes } from 'node:crypto';
import { hostname } from 'node:os';
import { z } from 'zod';
import type { RememberRevokeReason } from '#shared/access/sign-in.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import {
  createRememberToken,
  getRememberToken,
  type RememberTokenRow,
  revokeActiveRememberTokens,
  revokeRememberToken,
} from '../../db/stores/users/sign-in.ts';
import type { UserRow } from '../../db/stores/users/users.ts';
import type { AuditRequest, HandlerContext } from '../../router/context.ts';
import { digestOf, fitsDigest } from '../../security/digest.ts';
import type { SignInKeys } from '../../security/key-protector.ts';
import { clearSecret, hasSecret, storeSecret, tryReadSecret } from '../../security/sealed-secrets.ts';
import { actingAs } from '../../security/sign-in.ts';

/** Where an installation keeps its one remembered sign-in: the last that was asked for. */
const REMEMBER_SECRET_KEY = 'remember.device';
const REMEMBER_TOKEN_BYTES = 32;
const MS_PER_DAY = 86_400_000;
const KEY_STORE_CLOSED =
  'İşletim sisteminin anahtar deposu kullanılamadığı için bu bilgisayar hatırlanamıyor. "Beni hatırla" seçeneğini kaldırıp yeniden giriş yapın.';

export type AuditWriter = (entry: AuditRequest) => void;

export const daysFromNow = (ctx: HandlerContext, days: number): string =>
  new Date(ctx.nowDate.getTime() + days * MS_PER_DAY).toISOString();

export const isActive = (token: RememberTokenRow, now: string): boolean =>
  !token.revokedAt && token.expiresAt > now;

const deviceSecret = z.object({ tokenId: z.string(), secret: z.string() });

/** This computer's token, active or not. `present`: a device secret is stored, readable or not. */
export function deviceToken(
  ctx: HandlerContext,
  keys: SignInKeys,
): { token: RememberTokenRow | null; present: boolean } {
  const { value, unreadable } = tryReadSecret(ctx.db, keys, REMEMBER_SECRET_KEY);
  // What the closed key store sealed waits for it.
  if (value === null) return { token: null, present: unreadable && keys.lasting() };
  const device = deviceSecret.safeParse(parseJson(value));
  const row = device.success && getRememberToken(ctx.db, device.data.tokenId);
  return { token: row && fitsDigest(device.data.secret, row.tokenHash) ? row : null, present: true };
}

/** Whether this computer may know its user at the next start: his token can have run out. */
export const remembersUser = (db: Db): boolean => hasSecret(db, REMEMBER_SECRET_KEY);

export function clearDeviceSecret(repo: RepoContext): void {
  clearSecret(repo, REMEMBER_SECRET_KEY);
}

/** Makes this computer remember the user who is signing in. */
export function issueToken(
  ctx: HandlerContext,
  keys: SignInKeys,
  user: UserRow,
  days: number,
): RememberTokenRow {
  const repo = actingAs(ctx, user);
  const secret = randomBytes(REMEMBER_TOKEN_BYTES).toString('base64url');
  const token = createRememberToken(repo, {
    userId: user.id,
    tokenHash: digestOf(secret),
    deviceLabel: hostname(),
    expiresAt: daysFromNow(ctx, days),
  });
  storeSecret(repo, keys, REMEMBER_SECRET_KEY, JSON.stringify({ tokenId: token.id, secret }), {
    unavailableMessage: KEY_STORE_CLOSED,
  });
  ctx.audit({
    userId: user.id,
    username: user.username,
    action: 'auth.remember.olustur',
    entityTable: 'remember_tokens',
    entityId: token.id,
    after: { gun: days, bitis: token.expiresAt, cihaz: token.deviceLabel },
  });
  return token;
}

/** One audit row for each revoked token; without an actor the session's user stands in it. */
export function auditRevoked(
  audit: AuditWriter,
  tokens: readonly RememberTokenRow[],
  actor?: Pick<RepoContext, 'userId' | 'username'>,
): void {
  for (const { id, revokeReason, deviceLabel, userId } of tokens)
    audit({
      ...(actor && { userId: actor.userId, username: actor.username }),
      action: 'auth.remember.iptal',
      entityTable: 'remember_tokens',
      entityId: id,
      after: { neden: revokeReason, cihaz: deviceLabel, kullaniciId: userId },
    });
}

/** Makes all computers forget the user; tells how many did. */
export function revokeUserRememberTokens(
  ctx: HandlerContext,
  userId: string,
  reason: RememberRevokeReason,
  repo: RepoContext = ctx.repo,
): number {
  const revoked = revokeActiveRememberTokens(repo, { userId }, reason);
  auditRevoked(ctx.audit, revoked, repo);
  return revoked.length;
}

/** Makes this computer forget its user; tells whether it still remembered one. */
export function revokeDeviceToken(
  ctx: HandlerContext,
  keys: SignInKeys,
  reason: RememberRevokeReason,
  repo: RepoContext = ctx.repo,
): boolean {
  const { token, present } = deviceToken(ctx, keys);
  if (present) clearDeviceSecret(repo);
  if (!token || !isActive(token, ctx.now)) return false;
  auditRevoked(ctx.audit, [revokeRememberToken(repo, token, reason)], repo);
  return true;
}

export function rememberTokenSummaries(
  ctx: HandlerContext,
  keys: SignInKeys,
  tokens: readonly RememberTokenRow[],
) {
  const thisToken = deviceToken(ctx, keys).token?.id;
  return tokens.map((token) => ({
    ...token,
    active: isActive(token, ctx.now),
    thisDevice: token.id === thisToken,
  }));
}

/** Until when this computer remembers the signed-in user. */
export function rememberedState(ctx: HandlerContext, keys: SignInKeys, userId: string) {
  const { token } = deviceToken(ctx, keys);
  if (token?.userId !== userId || !isActive(token, ctx.now)) return null;
  return { expiresAt: token.expiresAt, deviceLabel: token.deviceLabel };
}
