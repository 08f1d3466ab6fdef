/*
 * Checks what the history and audit stores read back after known writes: archivings, versions, the
 * data version and the audit trail. The tests share one in-memory database, so rows of one are
 * there for the next. The last test counts exactly four audit entries, so an audited action added
 * to an earlier test would break it.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../../testing/test-core.ts';
import { appendAudit } from '../audit/log.ts';
import { openDatabase } from '../connection.ts';
import { type RepoContext, saveWithHistory } from '../history/save.ts';
import { initializeDatabase } from '../initialize.ts';
import { companies } from '../schema/index.ts';
import { auditFacets, lastAuditedCompanyId, listAuditEntries, summarizeAuditByAction } from './audit-log.ts';
import { dataVersionOf, latestArchiveEvents, listHistoryForRecords, listRecordHistory } from './history.ts';

const { handle } = initializeDatabase(':memory:');
const { db, sqlite } = handle;
/**
 * Works for days 1 to 9 only, as the zero before the digit is fixed.
 */
const repoAt = (day: number): RepoContext => ({
  db,
  userId: 'ayse',
  username: 'ayse',
  now: `2026-01-0${day}`,
});

test('the last archiving of a record is found, without what a restore has voided', () => {
  const company = saveWithHistory(companies, { code: 'A', name: 'Ada' }, repoAt(1));
  const { id } = company;
  // `version` is the one the change starts from: the company is saved as version 1, and the four
  // changes lead to versions 2 to 5.
  const change = (day: number, version: number, status: 'aktif' | 'arsiv', reason: string) =>
    saveWithHistory(companies, { id, version, status }, repoAt(day), reason, { action: 'status' });
  change(2, 1, 'arsiv', 'ilk');
  change(3, 2, 'aktif', 'geri');
  change(4, 3, 'arsiv', 'ikinci');
  change(5, 4, 'aktif', 'geri');
  const archived = () => latestArchiveEvents(db, 'companies', [id, 'yok']);
  // The company is active again by now, yet its last archiving is still reported; the unknown id
  // 'yok' gets no entry.
  expect([...archived()]).toEqual([[id, { recordId: id, at: '2026-01-04', by: 'ayse', reason: 'ikinci' }]]);
  // Voids versions 4 and 5, the second archiving and its undoing, which leaves version 2 with the
  // reason 'ilk' as the last archiving.
  sqlite.prepare("UPDATE record_history SET superseded_by_restore = 'x' WHERE version >= 4").run();
  expect(archived().get(id)?.reason).toBe('ilk');
  expect(listHistoryForRecords(db, ['yok', id], 2).map(({ version }) => version)).toEqual([3, 2]);
  expect(listRecordHistory(db, 'companies', id).map(({ version }) => version)).toEqual([3, 2, 1]);
});

test('the data version changes with every write, also of tables without history', () => {
  const before = dataVersionOf(db);
  expect(dataVersionOf(db)).toBe(before);
  sqlite.exec("INSERT INTO login_attempts (id, username, at, ok) VALUES ('1', 'a', '', 1)");
  expect(dataVersionOf(db)).not.toBe(before);

  // The second half needs a file: a write by another connection must be noticed too, and each
  // connection to ':memory:' would get a database of its own.
  const file = join(testFolder(), 'veri.sqlite');
  const { handle } = initializeDatabase(file);
  const restored = dataVersionOf(handle.db);
  openDatabase(file).sqlite.exec(
    "INSERT INTO login_attempts (id, username, at, ok) VALUES ('1', 'a', '', 1)",
  );
  expect(dataVersionOf(handle.db)).not.toBe(restored);
});

test('the audit trail is narrowed to companies, always with the rows of none', () => {
  const entries: [string, string | null, number][] = [
    ['a.sil', 'A', 3],
    ['a.yaz', 'B', 1],
    ['a.yaz', null, 4],
    ['a.yaz', 'A', 2],
  ];
  for (const [action, companyId, day] of entries)
    appendAudit(db, { at: `2026-01-0${day}`, userId: 'u', username: 'ayse', action, companyId });
  // Gives the total followed by the day digit of each row, so [4, 4, 1] means four matches and a
  // page with the days 4 and 1.
  const found = (filter: Parameters<typeof listAuditEntries>[1]) => {
    const { rows, total } = listAuditEntries(db, filter);
    return [total, ...rows.map(({ at }) => Number(at.slice(-1)))];
  };
  // The latest appended comes first, whatever its time: the days were appended as 3, 1, 4, 2, so
  // the list reads 2, 4, 1, 3, and skipping one leaves 4 and 1.
  expect(found({ limit: 2, offset: 1 })).toEqual([4, 4, 1]);
  expect(found({ companyScope: ['A'], action: 'a.yaz' })).toEqual([2, 2, 4]);
  // An empty scope is not the same as none: it leaves only the entry without a company.
  expect(found({ companyScope: [] })).toEqual([1, 4]);
  expect(found({ from: '2026-01-02', to: '2026-01-03' })).toEqual([2, 2, 3]);
  expect([lastAuditedCompanyId(db, ['B', 'A']), lastAuditedCompanyId(db, ['yok'])]).toEqual(['A', null]);
  expect(auditFacets(db)).toMatchObject({
    actions: ['a.sil', 'a.yaz'],
    tables: [],
    users: [{ userId: 'u' }],
  });
  // The first and last times go by `at`, not by order of appending: the last 'a.yaz' appended is
  // of day 2, but `lastAt` is day 4.
  expect(summarizeAuditByAction(db)).toMatchObject([
    { action: 'a.yaz', total: 3, firstAt: '2026-01-01', lastAt: '2026-01-04' },
    { action: 'a.sil', total: 1 },
  ]);
});
