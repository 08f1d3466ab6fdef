import { setImmediate } from 'node:timers/promises';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../connection.ts';
import { AuditChainWalker, fromRaw, GENESIS_HASH } from './chain.ts';

export interface AuditChainHead {
  count: number;
  hash: string;
  at: string | null;
}

export const countAuditEntries = (db: Db): number =>
  Number(db.statements.prepare('SELECT count(*) AS n FROM audit_log').get()?.n);

export function auditChainHead(db: Db): AuditChainHead {
  const last = db.statements.prepare('SELECT hash, at FROM audit_log ORDER BY rowid DESC LIMIT 1').get();
  if (!last) return { count: 0, hash: GENESIS_HASH, at: null };
  return { count: countAuditEntries(db), hash: String(last.hash), at: String(last.at) };
}

/** The hash of the n-th row of the chain, counted from 1. */
export function auditHashAt(db: Db, position: number): string | null {
  // In a log without gaps the n-th row has the rowid n; only a log that someone cut has to be counted through.
  const ends = db.statements
    .prepare('SELECT (SELECT min(rowid) FROM audit_log) AS first, (SELECT max(rowid) FROM audit_log) AS last')
    .get();
  const isWhole = ends?.first === 1 && ends.last === countAuditEntries(db);
  const row = db.statements
    .prepare(
      `SELECT hash FROM audit_log ${isWhole ? 'WHERE rowid = 1 + ?' : 'ORDER BY rowid LIMIT 1 OFFSET ?'}`,
    )
    .get(position - 1);
  return row ? String(row.hash) : null;
}

export interface AuditVerification {
  ok: boolean;
  count: number;
  brokenAtId: string | null;
  message: string;
}

const ROWS_AT_ONCE = 200;

/** Walks the whole log, a few rows at a time: the program goes on meanwhile, and rows written by then are walked too. */
export async function verifyAuditChain(db: Db): Promise<AuditVerification> {
  const walker = new AuditChainWalker();
  const broken = (brokenAtId: string, message: string) => {
    return { ok: false, count: countAuditEntries(db), brokenAtId, message };
  };
  const next = db.statements.prepare(
    `SELECT rowid AS position, * FROM audit_log WHERE rowid > ? ORDER BY rowid LIMIT ${ROWS_AT_ONCE}`,
  );
  for (let rows = next.all(0); rows.length; rows = next.all(Number(rows.at(-1)?.position))) {
    for (const raw of rows) {
      const row = fromRaw(raw);
      const message = walker.push(row);
      if (message) return broken(row.id, message);
    }
    await setImmediate();
  }
  const unfinished = walker.finish();
  if (unfinished) return broken(unfinished.id, unfinished.message);
  const { count } = walker;
  const message = count
    ? `Denetim izindeki ${formatInteger(count)} kaydın tamamı doğrulandı.`
    : 'Denetim izinde henüz kayıt yok.';
  return { ok: true, count, brokenAtId: null, message };
}

export type AnchorComparison =
  | { ok: true; current: AuditChainHead }
  | { ok: false; reason: 'eksik_satir' | 'ozet_farkli'; current: AuditChainHead; message: string };

/** Whether the chain still begins with what it was when the head was taken. Later rows don't matter. */
export function compareAuditAnchor(db: Db, anchor: Pick<AuditChainHead, 'count' | 'hash'>): AnchorComparison {
  const current = auditChainHead(db);
  if (current.count < anchor.count)
    return {
      ok: false,
      reason: 'eksik_satir',
      current,
      message: `Denetim izinde ${formatInteger(anchor.count)} kayıt olması gerekirken ${formatInteger(current.count)} kayıt var; kayıtlar silinmiş olabilir.`,
    };
  const hash = anchor.count === 0 ? GENESIS_HASH : auditHashAt(db, anchor.count);
  if (hash === anchor.hash) return { ok: true, current };
  return {
    ok: false,
    reason: 'ozet_farkli',
    current,
    message: `Denetim izinin ${anchor.count}. kaydının özeti sabitlenen değerle aynı değil; zincir yeniden hesaplanmış olabilir.`,
  };
}
