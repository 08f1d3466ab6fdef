import { createHash } from 'node:crypto';
import { getTableColumns } from 'drizzle-orm';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { auditLog } from '../schema/index.ts';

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
    id,
    at,
    userId,
    username,
    action,
    entityTable,
    entityId,
    companyId,
    beforeJson,
    afterJson,
    reason,
  };
}

/** The action of the row that opens a segment of rows copied from a backup. */
export const AUDIT_IMPORT_ACTION = 'yedek.denetimIziBirlestirme';

/** The backup's rows that follow a marker: how many, and where they stood in the backup's chain. */
export interface ImportSegment {
  count: number;
  startPrevHash: string;
  endHash: string;
}

export function parseImportSegment(afterJson: string | null): ImportSegment | null {
  try {
    const { count, startPrevHash, endHash } = JSON.parse(afterJson ?? '').parca;
    const isValid = typeof startPrevHash === 'string' && typeof endHash === 'string';
    return Number.isSafeInteger(count) && count >= 1 && isValid ? { count, startPrevHash, endHash } : null;
  } catch {
    return null;
  }
}

const sqlNames = Object.entries(getTableColumns(auditLog)).map(([field, { name }]) => [field, name] as const);

/** A row as the database gives it, by its field names; a backup of an early version may lack the source columns. */
export const fromRaw = (raw: Record<string, unknown>) =>
  Object.fromEntries(sqlNames.map(([field, name]) => [field, raw[name] ?? null])) as AuditRow;

interface OpenSegment {
  markerId: string;
  remaining: number;
  /** The hash that the next row must name as its previous one in the backup's chain. */
  sourceHash: string;
  endHash: string;
}

/** Checks the rows of a chain one by one, in chain order. */
export class AuditChainWalker {
  /** The hash that the next row must name as its previous one. */
  lastHash: string;
  count = 0;
  #segment: OpenSegment | null = null;

  constructor(startHash = GENESIS_HASH) {
    this.lastHash = startHash;
  }

  /** What is wrong with the row, or null. */
  push(row: AuditRow): string | null {
    this.count++;
    if (row.prevHash !== this.lastHash)
      return `Denetim izi zinciri ${row.id} kimlikli kayıtta kopuk: önceki özet eşleşmiyor.`;
    if (computeAuditHash(row.prevHash, row) !== row.hash)
      return `Denetim izi ${row.id} kimlikli kayıtta değiştirilmiş: özet tutmuyor.`;
    this.lastHash = row.hash;
    if (this.#segment) return this.#pushCopied(this.#segment, row);
    if (row.sourcePrevHash !== null || row.sourceHash !== null)
      return `Denetim izindeki ${row.id} kimlikli kayıt yedekten gelmiş görünüyor ama bir birleştirme işaretine bağlı değil.`;
    return row.action === AUDIT_IMPORT_ACTION ? this.#openSegment(row) : null;
  }

  /** A segment of copied rows that the chain's end cuts off, or null. */
  finish(): { id: string; message: string } | null {
    if (!this.#segment) return null;
    const { markerId, remaining } = this.#segment;
    const message = `Denetim izine geri yüklemeyle eklenen parçanın (${markerId} işaretli) ${remaining} kaydı eksik.`;
    return { id: markerId, message };
  }

  #openSegment({ id, afterJson }: AuditRow): string | null {
    const segment = parseImportSegment(afterJson);
    if (!segment) return `Denetim izindeki ${id} kimlikli birleştirme işaretinin içeriği okunamıyor.`;
    const { count, startPrevHash, endHash } = segment;
    this.#segment = { markerId: id, remaining: count, sourceHash: startPrevHash, endHash };
    return null;
  }

  #pushCopied(segment: OpenSegment, { id, sourcePrevHash, sourceHash }: AuditRow): string | null {
    const { markerId } = segment;
    if (sourcePrevHash === null || sourceHash === null)
      return `Denetim izine geri yüklemeyle eklenen parçada (${markerId} işaretli) yedekten gelmeyen ${id} kimlikli kayıt var.`;
    if (sourcePrevHash !== segment.sourceHash)
      return `Denetim izine geri yüklemeyle eklenen ${id} kimlikli kayıt yedekteki zincirle uyuşmuyor (${markerId} işaretli parça).`;
    segment.sourceHash = sourceHash;
    segment.remaining--;
    if (segment.remaining) return null;
    this.#segment = null;
    return sourceHash === segment.endHash
      ? null
      : `Denetim izine geri yüklemeyle eklenen parça (${markerId} işaretli) mühürlenen son özetle bitmiyor.`;
  }
}
