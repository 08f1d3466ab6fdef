/*
 * Runs audit trail calls against a test core and checks the wording functions with tables of
 * cases. The first test writes entries straight through appendAudit, which lets it choose their
 * times, then reads them back as the owner and as a manager of one company, through the calls and
 * through two reports. The second closes the customer module for a manager and compares what the
 * list and a single entry still give. The last tests guard completeness: an audited contract or a
 * table without wording fails by name.
 */
import { getTableName } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { contracts } from '#shared/contracts/registry.ts';
import { hasTableLabel } from '#shared/data/table-labels.ts';
import { AUDIT_ACTIONS_REPORT_CODE, AUDIT_USERS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { allTables } from '../../db/schema/initial-step.ts';
import { replaceUserModuleOverrides } from '../../db/stores/users/user-access.ts';
import { createBuildContext } from '../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../rapor/definitions/registry.ts';
import { testCore } from '../../testing/test-core.ts';
import { CUSTOMERS_DENIED } from '../../users/customer-access.ts';
import { auditActionLabel, auditRowLabel } from './action-label.ts';

test('the trail is narrowed by local days, filters and the companies of its reader', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const companies = await Promise.all(
    ['A', 'B'].map((code) => owner.call('companies.create', { code, name: code })),
  );
  const [a = '', b = ''] = companies.map(({ id }) => id);
  const note = (at: Date, companyId: string | null, action = 'deneme') =>
    appendAudit(core.database.db, {
      at: at.toISOString(),
      userId: 'u',
      username: 'can',
      action,
      companyId,
      before: { kod: 1 },
    }).id;
  // Months count from 0, so 5 is June. 23:59:30 still belongs to 10 June because the asked day
  // runs to 23:59:59.999 local time.
  const lastMinute = note(new Date(2025, 5, 10, 23, 59, 30), a);
  const hidden = note(new Date(2025, 5, 10, 12), b);
  // Exactly midnight is the first moment of the day and counts as inside.
  const ofNobody = note(new Date(2025, 5, 10), null, 'baska');
  // Midnight of 11 June is the first moment outside the day, so this entry must not turn up in the
  // lists below.
  note(new Date(2025, 5, 11), a);

  const day = { from: '2025-06-10', to: '2025-06-10' };
  const ids = async (caller: typeof owner, filter: object) => {
    const { rows, total } = await caller.call('denetim.list', { ...day, ...filter });
    return [rows.map(({ id }) => id), total];
  };
  // The expected order is the reverse of the order of writing.
  expect(await ids(owner, {})).toEqual([[ofNobody, hidden, lastMinute], 3]);
  // An empty userId counts as no filter, so the action alone narrows three entries to two.
  expect(await ids(owner, { action: 'deneme', userId: '' })).toEqual([[hidden, lastMinute], 2]);
  // A page past the end is empty, while total still counts all three matches.
  expect(await ids(owner, { offset: 5 })).toEqual([[], 3]);

  const reader = await core.signedIn('yonetici', { companyIds: [a] });
  // The entry of company b is missing from total as well as from the rows; the one without a
  // company stays visible.
  expect(await ids(reader, {})).toEqual([[ofNobody, lastMinute], 2]);
  expect(await reader.call('denetim.get', { id: lastMinute })).toMatchObject({
    hasAfter: false,
    before: { kod: 1 },
    after: null,
  });
  const outside = { code: 'YETKI_YOK', message: 'Bu şirketin kayıtlarına erişim yetkiniz yok.' };
  await expect(reader.call('denetim.get', { id: hidden })).rejects.toMatchObject(outside);
  // Asking for a company outside the reader's scope is refused rather than answered with an empty
  // list.
  await expect(ids(reader, { companyId: b })).rejects.toMatchObject(outside);
  await expect(reader.call('denetim.get', { id: 'yok' })).rejects.toMatchObject({ code: 'BULUNAMADI' });
  expect((await reader.call('denetim.facets', {})).actions).toContain('baska');

  // An unregistered code gives undefined here, which the expectations below reject.
  const report = (code: string, sirket: string | null = null) =>
    reportRegistry
      .get(code)
      ?.build(
        { baslangic: day.from, bitis: day.to, sirket },
        createBuildContext(core.database.db, reader.user, new Date(0), '1.0.0'),
      );
  // Both entries open to this reader carry the same username, hence 2.
  expect(await report(AUDIT_USERS_REPORT_CODE)).toMatchObject({
    sections: [{ rows: [{ kullanici: 'can', total: 2 }] }],
  });
  // Naming a company leaves out the entry that belongs to none, so 1 remains.
  expect(await report(AUDIT_ACTIONS_REPORT_CODE, a)).toMatchObject({ sections: [{ totals: { total: 1 } }] });
  // The refusal is thrown by the call itself, not by a promise, so it is wrapped in a function
  // instead of awaited with rejects.
  expect(() => report(AUDIT_ACTIONS_REPORT_CODE, b)).toThrow(outside.message);
});

test('who may not see customers reads that one was changed, but not how', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  await owner.call('musteri.customerCreate', { companyId, title: 'Çelik' });
  const manager = await core.signedIn('yonetici', { allCompanies: true });
  const [row] = (await manager.call('denetim.list', { entityTable: 'customers' })).rows;
  const id = row?.id ?? '';
  expect(await manager.call('denetim.get', { id })).toMatchObject({ after: { title: 'Çelik' } });
  const closed = [{ moduleId: 'musteri', enabled: false }] as const;
  // The override is written while the manager is signed in and must hold from the next call on.
  replaceUserModuleOverrides(core.database.db, manager.user.id, closed);
  expect((await manager.call('denetim.list', { entityTable: 'customers' })).total).toBe(1);
  await expect(manager.call('denetim.get', { id })).rejects.toMatchObject({ message: CUSTOMERS_DENIED });
});

// The suffix .hata keeps the sentence of the operation and appends the failure; an action that no
// operation explains falls back to a general sentence.
test.each([
  ['analizYukleme.taslakOlustur', 'Açılan dosyadan taslak mizan oluşturur ve dosyayı saklar'],
  ['bildirim.markRead', 'Bir bildirimi okundu olarak işaretler'],
  ['auth.login.hata', 'Kullanıcı adı ve parolayla oturum açar (başarısız)'],
  ['kalkmis.islem', 'Programın kendi işlemi'],
])('%s is told as "%s"', (action, label) => {
  expect(auditActionLabel(action)).toBe(label);
});

/**
 * The base row has no earlier state and an empty later one, which reads as an addition. Each case
 * below overrides just the fields it is about.
 */
const ROW = { action: 'musteri.entrySave', entityTable: 'x', beforeJson: null, afterJson: '{}' };
const status = (status: string) => JSON.stringify({ status });

// A status change is told by the pair of values: aktif to arsiv is archiving, kapali to aktif is
// reactivation, and a pair without wording of its own is merely a change.
test.each([
  ['Eklendi', {}],
  ['Düzeltildi', { beforeJson: '{}' }],
  ['Arşive alındı', { action: 'offers.setStatus', beforeJson: status('aktif'), afterJson: status('arsiv') }],
  [
    'Yeniden etkinleştirildi',
    { action: 'offers.setStatus', beforeJson: status('kapali'), afterJson: status('aktif') },
  ],
  ['Durumu değiştirildi', { action: 'cheques.setStatus', beforeJson: status('a'), afterJson: status('b') }],
  ['Başarısız deneme', { action: 'auth.login.hata' }],
  ['Not ekler ya da değiştirir', { entityTable: null }],
])('a row says what was done to its record: %s', (label, row) => {
  expect(auditRowLabel({ ...ROW, ...row })).toBe(label);
});

test('every operation of the trail can be told as done: add its verb to DONE', () => {
  // When the row label equals the general sentence of the action, no done form was found for it,
  // and the contract's name lands in the list.
  const untold = Object.values(contracts).flatMap((contract) =>
    contract?.audit && auditRowLabel({ ...ROW, action: contract.name }) === auditActionLabel(contract.name)
      ? contract.name
      : [],
  );
  expect(untold).toEqual([]);
});

test('whatever the trail may name has a name for users', () => {
  expect(allTables.map(getTableName).filter((table) => !hasTableLabel(table))).toEqual([]);
});
