/*
 * Tests saving with history, and savepoints around it, on in-memory databases. The context carries
 * a fixed time and user, so the stamps can be compared exactly. Refused saves are followed by a
 * look at what is stored, to show that neither the record nor its history moved.
 */
import { expect, test } from 'vitest';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { openDatabase, withTransaction } from '../connection.ts';
import { initializeDatabase } from '../initialize.ts';
import { companies, recordHistory } from '../schema/index.ts';
import { assertExpectedVersion, findById, type RepoContext, saveWithHistory } from './save.ts';
import { savepointIcinde } from './savepoint.ts';
import { redactSensitive } from './sensitive.ts';

const TIME = '2026-01-15T09:00:00.000Z';

/**
 * Each call opens a new database, so no test meets another's rows.
 */
function repoInMemory(): RepoContext {
  const { db } = initializeDatabase(':memory:').handle;
  return { db, userId: 'ayse', username: 'ayse', now: TIME };
}

const historyOf = ({ db }: RepoContext, recordId: string) =>
  db
    .select()
    .from(recordHistory)
    .all()
    .filter((row) => row.recordId === recordId);

test('a record is created, changed at the version that was read, and keeps every version in its history', () => {
  const repo = repoInMemory();
  // A caller can't set the stamps: a whole row may be handed back as it was read.
  const foreignStamps = { createdAt: 'x', createdBy: 'x', updatedAt: 'x', updatedBy: 'x' };
  // An empty id counts as none, so this creates a record. The code has the form of a one-time
  // code, three digits, a space and three digits, so history must hide it. The quotes and the line
  // break in the name try the escaping in the payload's JSON.
  const created = saveWithHistory(
    companies,
    { id: '', code: '123 456', name: 'Ada "1"\n', ...foreignStamps },
    repo,
    'Açılış',
  );
  expect(created).toMatchObject({
    version: 1,
    status: 'aktif',
    sortOrder: 0,
    note: null,
    createdAt: TIME,
    createdBy: 'ayse',
    updatedAt: TIME,
    updatedBy: 'ayse',
  });
  expect(created).toEqual(findById(repo, companies, created.id));

  // Another user and time tell the stamps that move with a change from those that must stay with
  // the creator.
  const later = { ...repo, userId: 'can', now: '2026-02-01T09:00:00.000Z' };
  // The whole row goes back with version 1, which the update checks before it stores 1 + 1 = 2.
  const changed = saveWithHistory(companies, { ...created, name: 'Ada A.Ş.' }, later, null, {
    action: 'status',
    historyExtra: { ek: [1], parola: 'gizli' },
  });
  expect(changed).toEqual({
    ...created,
    name: 'Ada A.Ş.',
    version: 2,
    updatedAt: later.now,
    updatedBy: 'can',
  });
  // Only history is redacted; the returned record keeps its code. The record has no field ek or
  // parola, so historyJson takes its path through redactSensitive, where parola is hidden for its
  // name and code for its value.
  expect(historyOf(repo, created.id)).toMatchObject([
    {
      version: 1,
      action: 'create',
      reason: 'Açılış',
      payloadJson: canonicalJson(redactSensitive(created)),
      changedBy: 'ayse',
    },
    {
      version: 2,
      action: 'status',
      payloadJson: canonicalJson({ ...changed, code: '[gizli]', ek: [1], parola: '[gizli]' }),
    },
  ]);
});

test('a stale, a missing and a versionless record are refused and leave nothing behind', () => {
  const repo = repoInMemory();
  const { id } = saveWithHistory(companies, { code: '123456', name: 'Ada' }, repo);
  const save = (row: { id: string; version: number }) => () =>
    saveWithHistory(companies, { ...row, name: 'B' }, repo);
  // The stored version is 1, so an update that expects 7 changes no row. The record is then read
  // again to tell a conflict from a missing record, and the details carry it redacted.
  expect(save({ id, version: 7 })).toThrow(
    expect.objectContaining({
      code: 'SURUM_CAKISMASI',
      details: {
        table: 'companies',
        id,
        expectedVersion: 7,
        currentVersion: 1,
        current: expect.objectContaining({ name: 'Ada', code: '[gizli]' }),
      },
    }),
  );
  expect(save({ id: 'yok', version: 1 })).toThrow('Güncellenmek istenen kayıt bulunamadı.');
  expect(() => saveWithHistory(companies, { id, code: 'x', name: 'B' }, repo)).toThrow(
    'Güncelleme için kaydın sürüm bilgisi gereklidir.',
  );
  // The update throws before insertHistory is reached, so the one history row is that of the
  // creation.
  expect(findById(repo, companies, id)?.name).toBe('Ada');
  expect(historyOf(repo, id)).toHaveLength(1);

  // null says that nobody has saved the record yet, which matches a missing one. undefined is a
  // caller who gave no version, and the strict comparison refuses it.
  expect(() => assertExpectedVersion('x', null, null)).not.toThrow();
  expect(() => assertExpectedVersion('x', null, undefined)).toThrow(
    expect.objectContaining({ code: 'SURUM_CAKISMASI' }),
  );
});

test('an optional step that fails takes back only its own writes', () => {
  const handle = initializeDatabase(':memory:').handle;
  const repo = { db: handle.db, userId: null, username: null, now: TIME };
  withTransaction(handle, () => {
    saveWithHistory(companies, { code: '1', name: 'kalır' }, repo);
    // The first save in the step succeeds and the second breaks the unique code, so there is a
    // good row to undo.
    const failed = savepointIcinde(repo.db, 'bulgu_yaz', () => {
      saveWithHistory(companies, { code: '2', name: 'gider' }, repo);
      saveWithHistory(companies, { code: '1', name: 'çift' }, repo);
    });
    expect(failed).toMatchObject({ ok: false, error: { code: 'SQLITE_CONSTRAINT_UNIQUE' } });
    // The same name serves again, because a failed savepoint is released after its rollback and
    // the outer transaction stays open.
    expect(savepointIcinde(repo.db, 'bulgu_yaz', () => 5)).toEqual({ ok: true, value: 5 });
  });
  expect(repo.db.select({ name: companies.name }).from(companies).all()).toEqual([{ name: 'kalır' }]);
  // The name is put into the SQL text as it stands, so only lower-case letters and underscores
  // pass.
  expect(() => savepointIcinde(openDatabase().db, 'a; drop', () => 1)).toThrow('Geçersiz savepoint adı.');
});
