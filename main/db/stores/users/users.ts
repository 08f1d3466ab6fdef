import { and, asc, between, count, desc, eq, getTableColumns, isNotNull, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { users } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

const { avatarPng, ...columns } = getTableColumns(users);

/** A user without his picture, which only a picture's reader needs. */
export type UserRow = Omit<typeof users.$inferSelect, 'avatarPng'>;

export const countUsers = (db: Db): number => db.select({ n: count() }).from(users).get()?.n ?? 0;

export const listUsers = (db: Db): UserRow[] =>
  db.select(columns).from(users).orderBy(asc(users.username)).all();

export const getUser = (db: Db, id: string): UserRow | undefined =>
  db.select(columns).from(users).where(eq(users.id, id)).get();

export const getAvatarPng = (db: Db, id: string): Uint8Array | null =>
  db.select({ avatarPng }).from(users).where(eq(users.id, id)).get()?.avatarPng ?? null;

/** The name as stored: lower case. */
export const getUserByUsername = (db: Db, username: string): UserRow | undefined =>
  db.select(columns).from(users).where(eq(users.username, username)).get();

export function displayNameOf(db: Db, id: string | null): string | null {
  if (!id) return null;
  return db.select({ name: users.displayName }).from(users).where(eq(users.id, id)).get()?.name ?? null;
}

/** Every user's display name by id. */
export const userNames = (db: Db): Map<string, string> =>
  new Map(
    db
      .select({ id: users.id, name: users.displayName })
      .from(users)
      .all()
      .map(({ id, name }) => [id, name]),
  );

export const countActiveOwners = (db: Db): number =>
  db
    .select({ n: count() })
    .from(users)
    .where(and(eq(users.role, 'sahip'), eq(users.status, 'aktif')))
    .get()?.n ?? 0;

/** The counters of sign-in change without a new version: nobody edits them, and a form stays valid beside them. */
export function updateLoginState(
  db: Db,
  id: string,
  state: Partial<Pick<UserRow, 'failedLogins' | 'lockedUntil' | 'lastLoginAt'>>,
): void {
  db.update(users).set(state).where(eq(users.id, id)).run();
}

export interface RecentLoginUser {
  username: string;
  displayName: string;
  lastLoginAt: string;
}

export const listRecentLoginUsers = (db: Db, limit: number): RecentLoginUser[] =>
  db
    .select({ username: users.username, displayName: users.displayName, lastLoginAt: users.lastLoginAt })
    .from(users)
    .where(and(eq(users.status, 'aktif'), isNotNull(users.lastLoginAt)))
    .orderBy(desc(users.lastLoginAt), asc(users.username))
    .limit(limit)
    .all()
    .map((user) => ({ ...user, lastLoginAt: user.lastLoginAt ?? '' }));

export interface PasswordChange {
  userId: string;
  displayName: string;
  changedAt: string;
}

/** Passwords changed between those times; the one that a user was created with doesn't count. */
export const listPasswordChanges = (db: Db, from: string, to: string): PasswordChange[] =>
  db
    .select({ userId: users.id, displayName: users.displayName, changedAt: users.passwordChangedAt })
    .from(users)
    .where(
      and(
        eq(users.status, 'aktif'),
        between(users.passwordChangedAt, from, to),
        sql`${users.passwordChangedAt} > ${users.createdAt}`,
      ),
    )
    .orderBy(asc(users.displayName))
    .all()
    .map((change) => ({ ...change, changedAt: change.changedAt ?? '' }));

/** The domains of all recovery addresses, sorted. */
export function listRecoveryEmailDomains(db: Db): string[] {
  const rows = db
    .select({ email: users.recoveryEmail })
    .from(users)
    .where(isNotNull(users.recoveryEmail))
    .all();
  const domains = rows.map(({ email }) => email?.split('@')[1]?.trim().toLowerCase() ?? '');
  return [...new Set(domains.filter(Boolean))].sort();
}

/** Display names by user id; ids without a user are absent. */
export function listUserDisplayNames(db: Db, ids: readonly string[]): Map<string, string> {
  const rows = db
    .select({ id: users.id, name: users.displayName })
    .from(users)
    .where(inList(users.id, ids))
    .all();
  return new Map(rows.map(({ id, name }) => [id, name]));
}
