/*
 * Writes the rows of the audit log. `appendAudit` masks sensitive values, reads the newest row's
 * hash and hashes the new fields together with it, by the same function that the later walk uses.
 * No other append may come between that read and the insert, or two rows would name the same
 * predecessor and the walk would report a break.
 */
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { Db } from '../connection.ts';
import { redactSensitive } from '../history/sensitive.ts';
import { newId } from '../ids.ts';
import { recordTable } from '../record-table.ts';
import { auditLog } from '../schema/index.ts';
import type { AuditedTable } from '../schema/table-name.ts';
import { type AuditRow, computeAuditHash, GENESIS_HASH } from './chain.ts';

export interface AuditEntry {
  at: string;
  userId: string | null;
  username: string | null;
  action: string;
  entityTable?: AuditedTable | null;
  entityId?: string | null;
  companyId?: string | null;
  before?: unknown;
  after?: unknown;
  reason?: string | null;
}

const jsonOf = (value: unknown) =>
  value === undefined || value === null ? null : canonicalJson(redactSensitive(value));

/** Appends one row to the chain, inside the transaction of the write that it tells of. */
export function appendAudit(db: Db, entry: AuditEntry): AuditRow {
  const { at, userId, username, action, entityTable, entityId, companyId, before, after, reason } = entry;
  // Missing values become null before hashing, as the walk hashes what the database gives back,
  // where they are null. Null source hashes mark a row that no backup brought.
  const fields = {
    id: newId(),
    at,
    userId,
    username,
    action,
    entityTable: entityTable ?? null,
    entityId: entityId ?? null,
    companyId: companyId ?? null,
    beforeJson: jsonOf(before),
    afterJson: jsonOf(after),
    reason: reason ?? null,
    sourcePrevHash: null,
    sourceHash: null,
  };
  const prevHash = lastHash(db);
  const row = { ...fields, prevHash, hash: computeAuditHash(prevHash, fields) };
  recordTable(db, auditLog).insert(row);
  return row;
}

function lastHash(db: Db): string {
  // The newest row is the one with the highest rowid, the order in which the walk reads; times may
  // be equal.
  const last = db.statements.prepare('SELECT hash FROM audit_log ORDER BY rowid DESC LIMIT 1').get();
  return last ? String(last.hash) : GENESIS_HASH;
}

/** What the trail keeps of an operation's input: the contract's audit fields, else only the names of the set fields. */
export function defaultAuditPayload(
  input: unknown,
  auditFields?: readonly string[],
): Record<string, unknown> {
  const isRecord = typeof input === 'object' && input !== null && !Array.isArray(input);
  const set = new Map(Object.entries(isRecord ? input : {}).filter(([, value]) => value !== undefined));
  // Sorted, so the order of the input's keys doesn't matter: `{ c: null, a: 1 }` gives `a`, `c`.
  if (!auditFields) return { alanlar: [...set.keys()].sort() };
  return Object.fromEntries(auditFields.filter((name) => set.has(name)).map((name) => [name, set.get(name)]));
}
