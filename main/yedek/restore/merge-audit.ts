import type { DatabaseSync } from 'node:sqlite';
import {
  AUDIT_IMPORT_ACTION,
  AuditChainWalker,
  computeAuditHash,
  fromRaw,
  type ImportSegment,
} from '../../db/audit/chain.ts';
import { appendAudit } from '../../db/audit/log.ts';
import type { DatabaseHandle } from '../../db/connection.ts';
import { recordTable } from '../../db/record-table.ts';
import { auditLog } from '../../db/schema/index.ts';
import { columnList } from './columns.ts';

export interface AuditMerge {
  /** The rows that only the other log had. */
  added: number;
  segments: number;
  /** Runs of rows that don't verify: they were changed outside the program and stay out. */
  skipped: number;
}

/**
 * Puts the live audit trail, attached as "canli", in the place of the restored one. Rows that only the backup has go
 * to its end, each run of them chained anew behind a marker that keeps where it stood in the backup's chain.
 */
export function mergeAuditLog(handle: DatabaseHandle, restoreId: string, now: string): AuditMerge {
  takeLiveLog(handle.sqlite);
  return appendRuns(handle, 'yedekteki', restoreId, now);
}

/** A damaged trail has gaps and can't be the chain: the restored one stays, and the live rows that it lacks follow it. */
export function mergeSalvagedAuditLog(handle: DatabaseHandle, restoreId: string, now: string): AuditMerge {
  handle.sqlite.exec(`
    CREATE TEMP TABLE yedek_izi AS SELECT rowid AS sira, * FROM canli.audit_log
      WHERE id NOT IN (SELECT id FROM main.audit_log);
    CREATE UNIQUE INDEX temp.yedek_izi_sira ON yedek_izi (sira);`);
  return appendRuns(handle, 'bozuk veri dosyasından okunabilen', restoreId, now);
}

/** `origin` tells, in the marker's sentence, where the waiting rows come from. */
function appendRuns(handle: DatabaseHandle, origin: string, restoreId: string, now: string): AuditMerge {
  const { sqlite } = handle;
  const result: AuditMerge = { added: 0, segments: 0, skipped: 0 };
  const runs = sqlite
    .prepare(
      `SELECT min(sira) AS first, max(sira) AS last FROM
         (SELECT sira, sira - row_number() OVER (ORDER BY sira) AS island FROM yedek_izi)
       GROUP BY island ORDER BY first`,
    )
    .all();
  for (const { first, last } of runs) {
    const rows = () => backupRows(sqlite, Number(first), Number(last));
    const segment = verifiedSegment(rows());
    if (segment) {
      appendSegment(handle, rows(), segment, { origin, restoreId, now });
      result.added += segment.count;
      result.segments++;
    } else result.skipped++;
  }
  return result;
}

function takeLiveLog(sqlite: DatabaseSync): void {
  const columns = columnList(sqlite, 'audit_log');
  const guards = sqlite
    .prepare("SELECT name, sql FROM main.sqlite_master WHERE type = 'trigger' AND tbl_name = 'audit_log'")
    .all();
  for (const { name } of guards) sqlite.exec(`DROP TRIGGER main."${name}"`);
  sqlite.exec(`
    CREATE TEMP TABLE yedek_izi AS SELECT * FROM
      (SELECT row_number() OVER (ORDER BY rowid) AS sira, * FROM main.audit_log)
      WHERE id NOT IN (SELECT id FROM canli.audit_log);
    CREATE UNIQUE INDEX temp.yedek_izi_sira ON yedek_izi (sira);
    DELETE FROM main.audit_log;
    INSERT INTO main.audit_log (${columns}) SELECT ${columns} FROM canli.audit_log ORDER BY rowid;`);
  for (const { sql } of guards) sqlite.exec(String(sql));
}

function* backupRows(sqlite: DatabaseSync, first: number, last: number) {
  const rows = sqlite.prepare('SELECT * FROM yedek_izi WHERE sira BETWEEN ? AND ? ORDER BY sira');
  for (const raw of rows.iterate(first, last)) yield fromRaw(raw);
}

interface VerifiedSegment extends ImportSegment {
  firstId: string;
  lastId: string;
}

/** null for rows that are no unbroken chain. */
function verifiedSegment(rows: ReturnType<typeof backupRows>): VerifiedSegment | null {
  let walker: AuditChainWalker | undefined;
  let ends = { startPrevHash: '', firstId: '', lastId: '' };
  for (const row of rows) {
    if (!walker) {
      walker = new AuditChainWalker(row.prevHash);
      ends = { startPrevHash: row.prevHash, firstId: row.id, lastId: row.id };
    }
    if (walker.push(row)) return null;
    ends.lastId = row.id;
  }
  return walker && !walker.finish() ? { ...ends, count: walker.count, endHash: walker.lastHash } : null;
}

function appendSegment(
  { db }: DatabaseHandle,
  rows: ReturnType<typeof backupRows>,
  parca: VerifiedSegment,
  { origin, restoreId, now }: { origin: string; restoreId: string; now: string },
): void {
  const marker = appendAudit(db, {
    at: now,
    userId: null,
    username: 'sistem',
    action: AUDIT_IMPORT_ACTION,
    entityTable: 'audit_log',
    entityId: restoreId,
    after: { parca, geriYukleme: restoreId },
    reason: `Geri yükleme: ${origin} ${parca.count} denetim izi kaydı zincirin sonuna eklendi.`,
  });
  let prevHash = marker.hash;
  for (const row of rows) {
    const copied = { ...row, sourcePrevHash: row.prevHash, sourceHash: row.hash, prevHash };
    const hash = computeAuditHash(prevHash, copied);
    recordTable(db, auditLog).insert({ ...copied, hash });
    prevHash = hash;
  }
}
