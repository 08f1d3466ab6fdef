/*
 * Makes, checks and retires recovery keys. Only a digest of a key is stored, so the key itself can
 * be shown just once, when issueRecoveryKey returns it. Issuing, revoking and using a key each go
 * through saveWithHistory, and a used or revoked key keeps its row under a new status.
 */
import type { RecoveryKeyInfo } from '#shared/contracts/users/kurtarma.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { recoveryKeys } from '../../db/schema/index.ts';
import { activeRecoveryKey, type RecoveryKeyRow } from '../../db/stores/users/recovery-keys.ts';
import { digestOf, fitsDigest } from '../../security/digest.ts';
import { compactCode, group, randomCode } from '../../security/random-code.ts';

/** 100 bits. */
const KEY_LENGTH = 20;
/**
 * Twenty characters in groups of four are shown as five groups.
 */
const GROUP_SIZE = 4;

export const generateRecoveryKey = (): string => group(randomCode(KEY_LENGTH), GROUP_SIZE);

/**
 * Compacts the key first, as verifyRecoveryKey does with the typed one; both sides must do the
 * same or no key would fit.
 */
const digest = (key: string) => digestOf(compactCode(key));

/** Accepts the key as it was shown, in groups. */
export const verifyRecoveryKey = (typed: string, keyHash: string): boolean =>
  fitsDigest(compactCode(typed), keyHash);

/** Costs as much as a real check where there is no key to check. */
export function burnRecoveryKeyCheck(typed: string): void {
  verifyRecoveryKey(typed, digest(''));
}

/**
 * Revokes the active key before it saves the next, so an older key stops working as soon as a new
 * one exists.
 */
export function issueRecoveryKey(repo: RepoContext, userId: string): { key: string; row: RecoveryKeyRow } {
  const previous = activeRecoveryKey(repo.db, userId);
  if (previous) revokeRecoveryKey(repo, previous, 'Yeni kurtarma anahtarı üretildi');
  const key = generateRecoveryKey();
  const row = saveWithHistory(
    recoveryKeys,
    { userId, keyHash: digest(key) },
    repo,
    'Kurtarma anahtarı üretildi',
  );
  return { key, row };
}

export function revokeRecoveryKey(
  repo: RepoContext,
  { id, version }: RecoveryKeyRow,
  reason: string,
): RecoveryKeyRow {
  const revoked = { id, version, status: 'iptal', revokedAt: repo.now } as const;
  return saveWithHistory(recoveryKeys, revoked, repo, reason, { action: 'status' });
}

export function markRecoveryKeyUsed(
  repo: RepoContext,
  { id, version }: RecoveryKeyRow,
  reason: string,
): RecoveryKeyRow {
  // Kept apart from 'iptal', so that the status can tell a used key from a revoked one.
  const used = { id, version, status: 'kullanildi', usedAt: repo.now } as const;
  return saveWithHistory(recoveryKeys, used, repo, reason, { action: 'status' });
}

export function keyInfo(row: RecoveryKeyRow | undefined): RecoveryKeyInfo {
  if (!row) return { status: 'yok', createdAt: null, usedAt: null, revokedAt: null };
  const { createdAt, usedAt, revokedAt, status } = row;
  // The stored 'aktif' is called 'etkin' in the contract; the other states keep their names.
  return { status: status === 'aktif' ? 'etkin' : status, createdAt, usedAt, revokedAt };
}
