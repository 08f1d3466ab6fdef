import { createHash } from 'node:crypto';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { auditLog } from '../schema/index.ts';

export type AuditRow = typeof auditLog.$inferSelect;

/** What a row's hash covers: everything but its place in the chain. */
export type HashedAuditFields = Omit<AuditRow, 'prevHash' | 'hash'>;

/** The hash before the first row. Stored logs and backups rest on it and on `computeAuditHash`: never change either. */
export const GENESIS_HASH = '0'.repeat(64);

export function computeAuditHash(prevHash: string, row: HashedAuditFields): string {
  return createHash('sha256')
    .update(prevHash)
    .update(canonicalJson(hashPayload(row)))
    .digest('hex');
}

function hashPayload(row: HashedAuditFields) {
  const { sourcePrevHash, sourceHash, id, at, userId, username, action } = row;
  const { entityTable, entityId, companyId, beforeJson, afterJson, reason } = row;
  return {
    // Left out of a row that no backup brought, so that it hashes the same in every chain.
    ...((sourcePrevHash ?? sourceHash) !== null && { sourcePrevHash, sourceHash }),
    ...{ id, at, userId, username, action, entityTable, entityId, companyId, beforeJson, afterJson, reason },
  };
}
