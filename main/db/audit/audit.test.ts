/*
 * Tests how the audit log is chained, walked and pinned, with a database in memory. `logOf` makes
 * a fresh log, a helper or raw SQL then changes it behind the program's back, and
 * `verifyAuditChain` or `checkAuditAnchor` tells what it finds. The walk sees only breaks inside
 * the chain, while the pinned head also shows a chain that was rebuilt or cut at its end. Findings
 * are matched by parts of their Turkish messages, so a reworded message in the checked code fails
 * here.
 */
import { expect, test } from 'vitest';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { newId } from '../ids.ts';
import { initializeDatabase } from '../initialize.ts';
import { auditLog } from '../schema/index.ts';
import { findActiveAlert } from '../stores/bildirim/alerts.ts';
import { getSetting, getSettingRow } from '../stores/settings.ts';
import { AUDIT_ANCHOR, type AuditAnchorDeps, checkAuditAnchor, pinAuditAnchor } from './anchor.ts';
import { AUDIT_IMPORT_ACTION, type AuditRow, computeAuditHash, GENESIS_HASH } from './chain.ts';
import { appendAudit, defaultAuditPayload } from './log.ts';
import { auditChainHead, compareAuditAnchor, verifyAuditChain } from './verify.ts';

const TIME = '2026-01-15T09:00:00.000Z';

/**
 * `added` holds the rows as `appendAudit` returned them, in chain order, so a test can take ids
 * and hashes from it: with three rows, `added[1]` is the middle one.
 */
function logOf(rows: number) {
  const { handle } = initializeDatabase(':memory:');
  handle.sqlite.exec('DROP TRIGGER audit_log_silinmez'); // what someone with the file can do
  const add = (action = 'a.b') =>
    appendAudit(handle.db, {
      at: TIME,
      userId: null,
      username: 'ayse',
      action,
      after: { parola: 'x', tutar: 5 },
    });
  const added = Array.from({ length: rows }, () => add());
  const run = (sql: string, ...params: string[]) => handle.sqlite.prepare(sql).run(...params);
  return { ...handle, handle, add, added, run };
}

/** Writes the rows as a restore does: copied from another chain, after a marker that tells how many there are. */
function importRows(log: ReturnType<typeof logOf>, rows: AuditRow[], parca: unknown): AuditRow {
  const marker = appendAudit(log.db, {
    at: TIME,
    userId: null,
    username: 'sistem',
    action: AUDIT_IMPORT_ACTION,
    after: { parca },
  });
  // The first copied row follows the marker, so its new previous hash is the marker's own.
  let prevHash = marker.hash;
  for (const row of rows) {
    // The old hashes move to the source columns before the row gets its new place. The hash covers
    // the id and both source columns, so it can only be computed once they are set.
    const copied = { ...row, id: newId(), sourcePrevHash: row.prevHash, sourceHash: row.hash, prevHash };
    prevHash = computeAuditHash(prevHash, copied);
    log.db
      .insert(auditLog)
      .values({ ...copied, hash: prevHash })
      .run();
  }
  return marker;
}

test('each row names the hash of the row before it and keeps no secret', async () => {
  const log = logOf(0);
  expect(await verifyAuditChain(log.db)).toMatchObject({
    ok: true,
    message: 'Denetim izinde henüz kayıt yok.',
  });
  const [first, second] = [log.add(), log.add()];
  // The password is masked before hashing, so the hash covers the masked text.
  expect(first).toMatchObject({ prevHash: GENESIS_HASH, afterJson: '{"parola":"[gizli]","tutar":5}' });
  expect(second.prevHash).toBe(first.hash);
  expect(await verifyAuditChain(log.db)).toEqual({
    ok: true,
    count: 2,
    brokenAtId: null,
    message: 'Denetim izindeki 2 kaydın tamamı doğrulandı.',
  });
});

test('a changed, a removed and a wrongly copied row are found', async () => {
  const source = logOf(2).added;
  // A true description of the source chain: two rows, from the genesis hash to the second row's
  // hash. The cases below bend either this or the rows.
  const parca = { count: 2, startPrevHash: GENESIS_HASH, endHash: source[1]?.hash };
  // Each case pairs a part of the expected message with the change that causes it. Deleting the
  // middle row leaves the third naming a hash that the walk never met. With `slice(1)` the first
  // copied row names `source[0]`'s hash where the segment expects the genesis hash. With `count:
  // 1` the segment closes after one row, so the second copied row belongs to no marker.
  const cases: [string, (log: ReturnType<typeof logOf>) => unknown][] = [
    [
      'özet tutmuyor',
      ({ run, added }) => run("UPDATE audit_log SET reason = 'x' WHERE id = ?", `${added[1]?.id}`),
    ],
    [
      'önceki özet eşleşmiyor',
      ({ run, added }) => run('DELETE FROM audit_log WHERE id = ?', `${added[1]?.id}`),
    ],
    ['tamamı doğrulandı', (log) => [importRows(log, source, parca), log.add()]],
    ['1 kaydı eksik', (log) => importRows(log, source.slice(0, 1), parca)],
    ['yedekten gelmeyen', (log) => [importRows(log, source.slice(0, 1), parca), log.add()]],
    ['yedekteki zincirle uyuşmuyor', (log) => importRows(log, source.slice(1), parca)],
    ['mühürlenen son özetle bitmiyor', (log) => importRows(log, source, { ...parca, endHash: 'x' })],
    [
      'birleştirme işaretine bağlı değil',
      (log) => importRows(log, source, { ...parca, count: 1, endHash: source[0]?.hash }),
    ],
    ['içeriği okunamıyor', (log) => importRows(log, source, { ...parca, count: 0 })],
  ];
  for (const [message, tamper] of cases) {
    // A new log for each case, so that one change can't hide behind another.
    const log = logOf(3);
    tamper(log);
    expect((await verifyAuditChain(log.db)).message).toContain(message);
  }
});

function anchored(log: ReturnType<typeof logOf>) {
  const logged: string[] = [];
  const line = (message: string) => void logged.push(message);
  // The key store below reads `available` at each call, so a test can switch it off and on midway.
  const deps: AuditAnchorDeps & { available: boolean } = {
    available: true,
    handle: log.handle,
    logger: { dir: '', info: line, warn: line, error: line },
    clock: () => new Date(TIME),
    keyProtector: {
      available: () => deps.available,
      // Reversing twice gives the same bytes back. `reverse` works in place, hence the copy.
      protect: (bytes) => Buffer.from(bytes).reverse(),
      unprotect: (bytes) => Buffer.from(bytes).reverse(),
    },
  };
  return { deps, logged, status: () => checkAuditAnchor(deps).status };
}

/** Removes the reason of the first row and makes the whole chain anew. */
function forge(log: ReturnType<typeof logOf>) {
  // Every row gets the same new reason and a hash over it, and each hash is handed to the next
  // row, so the chain holds together again with the same ids and count.
  let prevHash = GENESIS_HASH;
  for (const row of log.db.select().from(auditLog).all()) {
    const hash = computeAuditHash(prevHash, { ...row, reason: 'başka' });
    log.run(
      'UPDATE audit_log SET reason = ?, prev_hash = ?, hash = ? WHERE id = ?',
      'başka',
      prevHash,
      hash,
      row.id,
    );
    prevHash = hash;
  }
}

test('a log that was made anew verifies, but not against the pinned head, which stays until a restore', async () => {
  const log = logOf(3);
  const { deps, logged, status } = anchored(log);
  // The first check pins three rows; the second has something to compare with.
  expect([status(), status()]).toEqual(['ilk', 'tamam']);
  log.add();
  const pinned = getSettingRow(log.db, AUDIT_ANCHOR.settingKey);
  forge(log);
  expect((await verifyAuditChain(log.db)).ok).toBe(true);
  // Asked twice, because a mismatch must not pin the forged head: if it did, the second check
  // would say "tamam".
  expect([status(), status()]).toEqual(['uyusmazlik', 'uyusmazlik']);
  expect(getSettingRow(log.db, AUDIT_ANCHOR.settingKey)).toEqual(pinned);
  // The count is 3 although the log has four rows: no check ran after the last `add`.
  expect(getSetting(log.db, AUDIT_ANCHOR.statusKey)).toMatchObject({ status: 'uyusmazlik', pinnedCount: 3 });
  expect(logged).toContain('Denetim izi zinciri sabitlenen başla uyuşmuyor.');

  // Whoever removes the pinned head doesn't get rid of the alert.
  const isAlerted = () => findActiveAlert(log.db, AUDIT_ANCHOR.alert) !== undefined;
  log.run('DELETE FROM settings WHERE key = ?', AUDIT_ANCHOR.settingKey);
  // Nothing is left to compare with, so the check pins the forged head as a first one and leaves
  // the alert open.
  expect([status(), isAlerted()]).toEqual(['ilk', true]);
  pinAuditAnchor(deps);
  // Only a comparison that succeeds closes the alert.
  expect([status(), isAlerted()]).toEqual(['tamam', false]);
});

test('rows missing at the end, an unreadable head and a missing key store each have their status', () => {
  const log = logOf(3);
  const { deps, status } = anchored(log);
  deps.available = false;
  expect([status(), getSetting(log.db, AUDIT_ANCHOR.settingKey)]).toEqual(['korumasiz', undefined]);
  deps.available = true;
  status();
  const head = auditChainHead(log.db);
  // The two rows left still form a whole chain, so only the count, 2 against the pinned 3, gives
  // the loss away.
  log.run('DELETE FROM audit_log WHERE id = ?', `${log.added[2]?.id}`);
  expect(compareAuditAnchor(log.db, head)).toMatchObject({ ok: false, reason: 'eksik_satir' });
  // A head of an empty log is compared with the genesis hash without reading a row, so any log
  // continues it.
  expect(compareAuditAnchor(log.db, { count: 0, hash: GENESIS_HASH }).ok).toBe(true);
  expect(status()).toBe('uyusmazlik');
  log.run(
    'UPDATE settings SET value_json = ? WHERE key = ?',
    canonicalJson({ v: 1, blob: 'eA==' }),
    AUDIT_ANCHOR.settingKey,
  );
  // An unreadable head is replaced by the current one, so the second check compares again.
  expect([status(), status()]).toEqual(['okunamadi', 'tamam']);
});

test('by default the trail keeps the names of the set fields, never their values', () => {
  // `b` is undefined and counts as not set; `c` is null and counts as set.
  const input = { b: undefined, c: null, a: 1 };
  expect(defaultAuditPayload(input)).toEqual({ alanlar: ['a', 'c'] });
  expect(defaultAuditPayload(input, ['c', 'b'])).toEqual({ c: null });
  expect(defaultAuditPayload([1])).toEqual({ alanlar: [] });
});
