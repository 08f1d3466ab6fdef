/*
 * Keeps the log of login attempts and the tokens that remember a signed-in user. `activeCondition`
 * is the one definition of an active token, shared by the counts and the bulk revocation, so they
 * can't disagree. Creating and revoking a token go through `saveWithHistory`, while attempts and
 * the time of last use are written directly.
 */
import { and, between, count, desc, eq, gt, isNull, lt } from 'drizzle-orm';
import { REMEMBER_REVOKE_REASON_LABELS, type RememberRevokeReason } from '#shared/access/sign-in.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { loginAttempts, rememberTokens } from '../../schema/index.ts';

export interface LoginAttempt {
  username: string;
  at: string;
  ok: boolean;
  reason: string | null;
}

export function recordLoginAttempt(db: Db, attempt: LoginAttempt): void {
  db.insert(loginAttempts)
    .values({ id: newId(), ...attempt })
    .run();
}

/**
 * Both ends count. The times are compared as text, so they must be written in one format.
 */
export const countFailedLogins = (db: Db, from: string, to: string): number =>
  db
    .select({ n: count() })
    .from(loginAttempts)
    .where(and(eq(loginAttempts.ok, false), between(loginAttempts.at, from, to)))
    .get()?.n ?? 0;

/** Removes the attempts before the time and tells how many there were. */
export const pruneLoginAttempts = (db: Db, before: string): number =>
  Number(db.delete(loginAttempts).where(lt(loginAttempts.at, before)).run().changes);

export type RememberTokenRow = typeof rememberTokens.$inferSelect;

export interface ActiveTokenFilter {
  now: string;
  userId?: string;
  /**
   * Narrows the choice to tokens that outlast this time as well; a time before `now` changes
   * nothing, since both bounds apply.
   */
  expiresAfter?: string;
}

/** Selects the tokens that still sign their user in. */
export const activeCondition = ({ now, userId, expiresAfter }: ActiveTokenFilter) =>
  and(
    isNull(rememberTokens.revokedAt),
    gt(rememberTokens.expiresAt, now),
    userId === undefined ? undefined : eq(rememberTokens.userId, userId),
    expiresAfter === undefined ? undefined : gt(rememberTokens.expiresAt, expiresAfter),
  );

export const createRememberToken = (
  repo: RepoContext,
  token: Pick<RememberTokenRow, 'userId' | 'tokenHash' | 'deviceLabel' | 'expiresAt'>,
): RememberTokenRow => saveWithHistory(rememberTokens, token, repo);

export const getRememberToken = (db: Db, id: string): RememberTokenRow | undefined =>
  db.select().from(rememberTokens).where(eq(rememberTokens.id, id)).get();

/** A use is no change of the record: it leaves the version as it is. */
export function markRememberTokenUsed(db: Db, id: string, at: string): void {
  db.update(rememberTokens).set({ lastUsedAt: at }).where(eq(rememberTokens.id, id)).run();
}

/** The user's tokens, newest first. */
export const listRememberTokens = (db: Db, userId: string, limit: number): RememberTokenRow[] =>
  db
    .select()
    .from(rememberTokens)
    .where(eq(rememberTokens.userId, userId))
    .orderBy(desc(rememberTokens.createdAt), desc(rememberTokens.id))
    .limit(limit)
    .all();

/**
 * A token expiring exactly at `now` is no longer counted.
 */
export const countActiveRememberTokens = (db: Db, filter: ActiveTokenFilter): number =>
  db.select({ n: count() }).from(rememberTokens).where(activeCondition(filter)).get()?.n ?? 0;

/**
 * Users without an active token are missing from the map rather than present with 0.
 */
export const countActiveTokensByUser = (db: Db, now: string): Map<string, number> =>
  new Map(
    db
      .select({ userId: rememberTokens.userId, n: count() })
      .from(rememberTokens)
      .where(activeCondition({ now }))
      .groupBy(rememberTokens.userId)
      .all()
      .map(({ userId, n }) => [userId, n]),
  );

export function revokeRememberToken(
  repo: RepoContext,
  token: RememberTokenRow,
  reason: RememberRevokeReason,
): RememberTokenRow {
  // A second revocation keeps the first time and reason and writes no further history.
  if (token.revokedAt) return token;
  const { id, version } = token;
  // Holds just the id, the version as it was read and the fields that change. `revokedAt` is what
  // ends the token for `activeCondition`, which doesn't look at `status`.
  const revoked = { id, version, revokedAt: repo.now, revokeReason: reason, status: 'iptal' } as const;
  return saveWithHistory(rememberTokens, revoked, repo, REMEMBER_REVOKE_REASON_LABELS[reason], {
    action: 'status',
  });
}

/** Revokes every active token that matches and gives the revoked rows. */
export function revokeActiveRememberTokens(
  repo: RepoContext,
  filter: Omit<ActiveTokenFilter, 'now'>,
  reason: RememberRevokeReason,
): RememberTokenRow[] {
  // `all()` reads the matches in full before the first is revoked, so the updates can't disturb
  // the query. Expired tokens don't match and stay unrevoked. An empty filter matches the active
  // tokens of all users.
  return repo.db
    .select()
    .from(rememberTokens)
    .where(activeCondition({ ...filter, now: repo.now }))
    .all()
    .map((token) => revokeRememberToken(repo, token, reason));
}
