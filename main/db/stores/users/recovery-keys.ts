/*
 * Reads users' recovery keys and tells whether a reset approval has been used; nothing is written
 * here. The active key is chosen by status, while the latest ones ignore it and go by creation
 * time, with the id deciding between equal times.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { recoveryKeys, usedResetApprovals } from '../../schema/index.ts';

export type RecoveryKeyRow = typeof recoveryKeys.$inferSelect;

/**
 * No order is given, so the answer is definite only while a user has at most one key with this
 * status.
 */
export const activeRecoveryKey = (db: Db, userId: string): RecoveryKeyRow | undefined =>
  db
    .select()
    .from(recoveryKeys)
    .where(and(eq(recoveryKeys.userId, userId), eq(recoveryKeys.status, 'aktif')))
    .get();

/** The last key that the user was given, whatever became of it. */
export const latestRecoveryKey = (db: Db, userId: string): RecoveryKeyRow | undefined =>
  db
    .select()
    .from(recoveryKeys)
    .where(eq(recoveryKeys.userId, userId))
    .orderBy(desc(recoveryKeys.createdAt), desc(recoveryKeys.id))
    .get();

/** The same for every user who ever had one. */
export const latestRecoveryKeys = (db: Db): Map<string, RecoveryKeyRow> =>
  new Map(
    db
      .select()
      .from(recoveryKeys)
      .orderBy(recoveryKeys.createdAt, recoveryKeys.id)
      .all()
      .map((key) => [key.userId, key]),
  );

/**
 * The mere presence of a row for the request marks it as used.
 */
export const isResetApprovalUsed = (db: Db, requestId: string): boolean =>
  db.select().from(usedResetApprovals).where(eq(usedResetApprovals.requestId, requestId)).get() !== undefined;
