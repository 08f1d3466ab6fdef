import { index, text } from 'drizzle-orm/sqlite-core';
import type { RememberRevokeReason } from '#shared/access/sign-in.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';

export const loginAttempts = removableTable(
  'login_attempts',
  {
    id: idColumn(),
    /** As it was tried, also when no user has that name. */
    username: text().notNull(),
    at: text().notNull(),
    ok: flagColumn().notNull(),
    reason: text(),
  },
  (t) => [index('login_attempts_at_idx').on(t.at)],
);

/** Computers that sign their user in without a password. */
export const rememberTokens = table(
  'remember_tokens',
  {
    id: idColumn(),
    userId: text().notNull(),
    tokenHash: text().notNull(),
    deviceLabel: text().notNull(),
    expiresAt: text().notNull(),
    lastUsedAt: text(),
    revokedAt: text(),
    revokeReason: text().$type<RememberRevokeReason>(),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [index('remember_tokens_user_idx').on(t.userId, t.createdAt)],
);

export const recoveryKeys = table(
  'recovery_keys',
  {
    id: idColumn(),
    userId: text().notNull(),
    keyHash: text().notNull(),
    usedAt: text(),
    revokedAt: text(),
    ...recordColumns<'aktif' | 'kullanildi' | 'iptal'>(),
  },
  (t) => [index('recovery_keys_user_idx').on(t.userId, t.createdAt)],
);

/** Approvals of the online reset service that have changed a password; none is accepted twice. */
export const usedResetApprovals = table('used_reset_approvals', {
  requestId: text().primaryKey(),
  userId: text().notNull(),
  installationId: text().notNull(),
  issuedAt: text().notNull(),
  expiresAt: text().notNull(),
  usedAt: text().notNull(),
});
