/*
 * Drives the `sgkTesvik` calls as signed-in users on a test core, from imports, answers and rights
 * to saved months and their totals. `setUp` gives a test its own company, workplace and employee.
 * Several tests follow one path: answer the conditions, save a month, change a record behind it,
 * then read `kullanim` to see which alerts and which status of the total the change brings. Record
 * versions are passed by hand, so the order of the writes matters.
 */
import { expect, test } from 'vitest';
import { criteriaOf } from '#shared/bordro/uygunluk/catalog.ts';
import { findings, sgkWorkplaces } from '../../db/schema/index.ts';
import { testCore } from '../../testing/test-core.ts';

const reason = 'İşten ayrıldı';

/**
 * The workplace starts with a prior-year average of 3 (300 in hundredths) for June 2025, and with
 * employee B, hired on 2 June 2025. Both records are at version 1, which the tests send with their
 * first change.
 */
async function setUp() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', {
    companyId,
    name: 'Merkez',
    baselinePriorYearAvgX100: 300,
    averagesMonth: '2025-06',
  });
  const { id: employeeId } = await owner.call('sgkTesvik.calisanKaydet', {
    workplaceId,
    code: 'B',
    hireDate: '2025-06-02',
  });
  return { core, owner, companyId, workplaceId, employeeId };
}

test('an import skips the codes that stand, and only who may add or archive does so', async () => {
  const { core, owner, companyId, workplaceId, employeeId } = await setUp();
  const imported = (...codes: string[]) =>
    owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows: codes.map((code) => ({ code })) });
  // B stands already and the second A repeats the row just added, so one is added and two are
  // skipped, in the order of the list.
  expect(await imported('A', 'B', 'A')).toEqual({
    added: 1,
    left: 0,
    skippedCodes: ['B', 'A'],
    returnedCodes: [],
  });
  // A code is held by one active employee at a time, so B can't be renamed to the A that was
  // imported.
  await expect(
    owner.call('sgkTesvik.calisanKaydet', { workplaceId, id: employeeId, version: 1, code: 'A' }),
  ).rejects.toThrow('A kodlu bir çalışan zaten var');

  // The same object serves the refused attempt and the two by the owner. A refusal writes nothing,
  // so version 1 still fits when the owner archives.
  const employee = { target: 'calisan', id: employeeId, version: 1, reason } as const;
  // May read and edit but neither create nor delete. Archiving asks for the delete permission, and
  // a new employee asks for the create permission, whether he is entered singly or by import.
  const editor = await core.signedIn('finans', { allCompanies: true, permissions: ['read', 'edit'] });
  await expect(editor.call('sgkTesvik.arsivle', employee)).rejects.toMatchObject({
    details: { permission: 'delete' },
  });
  const mayCreate = { details: { permission: 'create' } };
  await expect(editor.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'D' })).rejects.toMatchObject(
    mayCreate,
  );
  await expect(
    editor.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows: [{ code: 'D' }] }),
  ).rejects.toMatchObject(mayCreate);
  await owner.call('sgkTesvik.arsivle', employee);
  await expect(owner.call('sgkTesvik.arsivle', employee)).rejects.toThrow('Kayıt zaten arşivde.');
  // The code became free with the archiving, so the same B that was skipped above is now added as
  // a new record.
  expect(await imported('B')).toMatchObject({ added: 1 });
  // The payroll of another module lists B once, although two records bear the code by now.
  const { employees } = await owner.call('argeBordro.personel', { companyId, period: '2026-01' });
  expect(employees.map(({ label }) => label)).toEqual(['A', 'B']);
  const successor = { id: employees[1]?.id, version: 1, code: 'B' };
  await owner.call('sgkTesvik.calisanKaydet', { workplaceId, ...successor });
  // The workplace is still at version 1: saving, importing and archiving employees doesn't touch
  // its record.
  await owner.call('sgkTesvik.arsivle', { target: 'isyeri', id: workplaceId, version: 1, reason });
  await expect(imported('C')).rejects.toThrow('Arşivdeki işyerine');
});

test('the next list tells who has left, and brings back nobody who was archived', async () => {
  const { owner, workplaceId, employeeId } = await setUp();
  // Sends a single row for code B, so that the calls differ only in dates and name.
  const list = (row: { hireDate?: string; exitDate?: string; displayName?: string }) =>
    owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows: [{ code: 'B', ...row }] });
  const left = { hireDate: '2025-06-02', exitDate: '2025-12-31', displayName: 'Bora' };
  // The row has the hire date of the standing record, so its exit date is written there and no
  // second employee is added.
  expect(await list(left)).toMatchObject({ added: 0, left: 1 });
  // A row without an exit date doesn't erase the one that was entered; B counts as skipped.
  expect(await list({ hireDate: '2025-06-02' })).toMatchObject({ left: 0, skippedCodes: ['B'] });
  // Version 2, because of the two imports only the first one wrote to the record.
  await owner.call('sgkTesvik.arsivle', { target: 'calisan', id: employeeId, version: 2, reason });
  // The archived record has this employment with its exit date already, so the repeated row
  // neither adds nor changes anything.
  expect(await list(left)).toMatchObject({ added: 0, left: 0 });
  // The name stays null, which shows that the import took the exit date from the row but not the
  // name.
  expect(await owner.call('sgkTesvik.calisanlar', { workplaceId, includeArchived: true })).toMatchObject([
    { exitDate: '2025-12-31', displayName: null },
  ]);
  // A hire date after the stored exit is a new employment, so here a record is added even though B
  // was archived.
  expect(await list({ hireDate: '2026-01-05' })).toMatchObject({ added: 1 });
});

test('who left and was hired again has a record for each of his times', async () => {
  const { owner, workplaceId } = await setUp();
  // Two rows with one code are no repetition here, because their hire dates tell two employments
  // apart.
  const rows = [
    { code: 'B', hireDate: '2025-06-02', exitDate: '2026-03-31' },
    { code: 'B', hireDate: '2026-06-01' },
  ];
  const list = () => owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows });
  // The first row ends the standing record and the second opens a new one, so the same call counts
  // one left and one added.
  expect(await list()).toMatchObject({ added: 1, left: 1, skippedCodes: [] });
  // Sending the list again changes nothing, because both employments are on record with their
  // dates.
  expect(await list()).toMatchObject({ added: 0, left: 0 });
  expect(await owner.call('sgkTesvik.calisanlar', { workplaceId, includeArchived: true })).toMatchObject([
    { status: 'arsiv', exitDate: '2026-03-31' },
    { status: 'aktif', hireDate: '2026-06-01', exitDate: null },
  ]);
});

test('whoever may not archive an old record learns who was hired again, and prolongs no ended employment', async () => {
  const { core, owner, workplaceId } = await setUp();
  // Lacks the delete permission, and the standing record of B would have to be archived before his
  // second employment could be entered.
  const clerk = await core.signedIn('finans', {
    allCompanies: true,
    permissions: ['read', 'create', 'edit'],
  });
  const rows = [
    { code: 'B', hireDate: '2025-06-02', exitDate: '2025-12-31' },
    { code: 'B', hireDate: '2026-03-02', exitDate: '2026-05-31' },
  ];
  // The exit is still entered, as that is an edit. The new employment isn't, and B is reported in
  // `returnedCodes` so that somebody with the permission can see to it.
  expect(await clerk.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows })).toMatchObject({
    left: 1,
    returnedCodes: ['B'],
  });
  // The exit date is that of the first row. Had the second row been taken for the same employment,
  // it would read 2026-05-31.
  expect(await owner.call('sgkTesvik.calisanlar', { workplaceId })).toMatchObject([
    { exitDate: '2025-12-31' },
  ]);
});

test('a list without hire dates tells when somebody left who was archived before', async () => {
  const { owner, workplaceId, employeeId } = await setUp();
  await owner.call('sgkTesvik.arsivle', { target: 'calisan', id: employeeId, version: 1, reason });
  // With no hire date to compare, the row is matched by its code to the archived record, which has
  // no exit date yet. It gets one and nobody is added.
  const rows = [{ code: 'B', exitDate: '2026-01-09' }];
  expect(await owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows })).toMatchObject({
    added: 0,
    left: 1,
  });
});

// One case for each refusal: an unknown id, an employee's condition without an employee, a
// workplace's condition with one, and a condition that is judged automatically. The last is sent
// with an employee so that it gets past the check of its scope.
test.each([
  ['05510#6', false, 'katalogda yok'],
  ['06111#3', false, 'çalışan seçin'],
  ['05510#1', true, 'çalışan seçmeyin'],
  ['14857#1', true, 'otomatik değerlendirilir'],
])('an answer to %s (with an employee: %s) is refused', async (criterionId, withEmployee, words) => {
  const { owner, workplaceId, employeeId } = await setUp();
  const input = {
    workplaceId,
    criterionId,
    employeeId: withEmployee ? employeeId : null,
    answer: 'saglandi',
  } as const;
  await expect(owner.call('sgkTesvik.sartKaydet', input)).rejects.toThrow(words);
});

test('a month’s answer is a row of its own, and a finding for as long as it isn’t met', async () => {
  const { core, owner, workplaceId } = await setUp();
  // A null period is the general answer; a month such as '2026-03' is an answer for that month
  // alone.
  const answer = (periodKey: string | null, value: 'saglandi' | 'saglanmadi') =>
    owner.call('sgkTesvik.sartKaydet', { workplaceId, criterionId: '05510#3', periodKey, answer: value });
  const statuses = () =>
    core.database.db
      .select()
      .from(findings)
      .all()
      .map(({ status }) => status);
  await answer(null, 'saglandi');
  await answer('2026-03', 'saglanmadi');
  // Two answers but one finding: the general one is met and gives none, the one for March isn't
  // met and gives an open one.
  expect(statuses()).toEqual(['acik']);
  // Version 2 shows that the second answer for March updated its row and added none.
  expect(await answer('2026-03', 'saglandi')).toMatchObject({ version: 2 });
  // The finding is kept and marked as resolved rather than deleted, and the answers are still two:
  // the general one and the one for March.
  expect([statuses(), (await owner.call('sgkTesvik.sartlar', { workplaceId })).length]).toEqual([
    ['cozuldu'],
    2,
  ]);
});

test('an archived company takes no employee, answer, right or month', async () => {
  const { owner, companyId, workplaceId, employeeId } = await setUp();
  const rows = [{ employeeId, fullMonthWageMinor: 6_000_000 }];
  const month = { workplaceId, period: '2026-01', insuredCount: 4, rows };
  // Saved while the company is still active, because changing a usage row later needs one that
  // exists.
  await owner.call('sgkTesvik.aylikKaydet', month);
  const { items } = await owner.call('sgkTesvik.kullanim', { workplaceId });
  const { id = '', version = 0 } = items[0] ?? {};
  await owner.call('companies.archive', { id: companyId, version: 1, reason });
  const right = { employeeId, incentiveKey: '03294', entitledMonths: 12, usedBeforeMonths: 0 };
  // `allSettled` waits for all the writes although each of them is expected to fail; `Promise.all`
  // would stop at the first refusal and leave the rest unchecked.
  const writes = await Promise.allSettled([
    owner.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'C' }),
    owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows: [{ code: 'C' }] }),
    owner.call('sgkTesvik.sartKaydet', { workplaceId, criterionId: '05510#3', answer: 'saglandi' }),
    owner.call('sgkTesvik.hakKaydet', right),
    owner.call('sgkTesvik.aylikKaydet', month),
    owner.call('sgkTesvik.kullanimGuncelle', { id, version, usedKey: null, accruedSupportMinor: null }),
  ]);
  const refused = { reason: { message: expect.stringContaining('Arşivdeki şirkete') } };
  expect(writes).toMatchObject(writes.map(() => refused));
});

test.each(['sart', 'calisan', 'isyeri'] as const)(
  'an archived record (%s) ends the finding',
  async (target) => {
    const { core, owner, workplaceId, employeeId } = await setUp();
    // The condition belongs to an employee, so the finding rests on the answer, the employee and
    // the workplace, and archiving whichever of them has to end it.
    const answer = { workplaceId, employeeId, criterionId: '06111#3', answer: 'saglanmadi' } as const;
    const { id: answerId } = await owner.call('sgkTesvik.sartKaydet', answer);
    const id = { sart: answerId, calisan: employeeId, isyeri: workplaceId }[target];
    const stored = () => core.database.db.select().from(findings).all();
    await owner.call('sgkTesvik.arsivle', { target, id, version: 1, reason });
    expect(stored()).toMatchObject([{ status: 'cozuldu' }]);
    // An answer about something else makes the workplace's findings be written anew. The ended
    // finding must not come back by that, even though its answer may still be in the database.
    const other = { workplaceId, criterionId: '05510#3', answer: 'saglandi' } as const;
    await owner.call('sgkTesvik.sartKaydet', other);
    // Still one row, resolved. The new answer is met and adds no finding of its own, also where
    // the workplace is archived.
    expect(stored()).toMatchObject([{ status: 'cozuldu' }]);
  },
);

test('a saved month says so once its records recommend another incentive', async () => {
  const { core, owner, workplaceId, employeeId } = await setUp();
  const answer = (criterionId: string, scope: string, value: 'saglandi' | 'saglanmadi') =>
    owner.call('sgkTesvik.sartKaydet', {
      workplaceId,
      criterionId,
      employeeId: scope === 'calisan' ? employeeId : null,
      answer: value,
    });
  // Conditions that are judged automatically are left out, because answering them is refused.
  const asked = criteriaOf({ key: '03294' }).filter(({ auto }) => !auto);
  for (const { id, scope } of asked) await answer(id, scope, 'saglandi');
  await owner.call('sgkTesvik.hakKaydet', { employeeId, incentiveKey: '03294', entitledMonths: 12 });
  const month = { workplaceId, period: '2026-01' };
  const rows = [{ employeeId, fullMonthWageMinor: 6_000_000 }];
  await owner.call('sgkTesvik.aylikKaydet', { ...month, insuredCount: 4, rows });
  const alerts = async () => (await owner.call('sgkTesvik.kullanim', month)).items[0]?.alerts;
  // Right after the save the stored recommendation and a fresh evaluation agree, so there is
  // nothing to report.
  expect(await alerts()).toEqual([]);
  // Moves the clock past the save before the records behind it change.
  core.setNow('2026-01-16T09:00:00.000Z');
  const [first] = asked;
  // Turning a single condition is enough for the incentive to fall away, so the saved month no
  // longer matches what would be recommended today.
  if (first) await answer(first.id, first.scope, 'saglanmadi');
  expect(await alerts()).toMatchObject([{ message: expect.stringContaining('bugün') }]);
});

test('whoever was archived after leaving keeps his place among the added staff of his months', async () => {
  const { owner, workplaceId, employeeId: leaver } = await setUp();
  const hired = { workplaceId, code: 'C', hireDate: '2025-06-02' };
  const { id: other } = await owner.call('sgkTesvik.calisanKaydet', hired);
  // An automatic condition gives an empty list and is skipped, an employee's condition is answered
  // for both people, and a workplace's condition is answered once, with null.
  for (const { id: criterionId, scope, auto } of criteriaOf({ key: '03294' }))
    for (const employeeId of auto ? [] : scope === 'calisan' ? [leaver, other] : [null])
      await owner.call('sgkTesvik.sartKaydet', { workplaceId, criterionId, employeeId, answer: 'saglandi' });
  const month = { workplaceId, period: '2026-01' };
  const rows = [leaver, other].map((employeeId) => ({ employeeId, fullMonthWageMinor: 6_000_000 }));
  const { result } = await owner.call('sgkTesvik.aylikKaydet', { ...month, insuredCount: 4, rows });
  // Four insured against an average of 3 leave room for one added employee. The first row takes
  // the place, and the second gets nothing although his conditions are met as well.
  expect(result.employees.map(({ chosenKey }) => chosenKey)).toEqual(['03294', null]);
  // The exit is in February, so he did work in the January that was saved. His place in that month
  // has to remain his.
  const left = { ...hired, code: 'B', exitDate: '2026-02-10' };
  await owner.call('sgkTesvik.calisanKaydet', { ...left, id: leaver, version: 1 });
  await owner.call('sgkTesvik.arsivle', { target: 'calisan', id: leaver, version: 2, reason });
  const { items } = await owner.call('sgkTesvik.kullanim', month);
  // If the leaver's place were given up, the other employee would now be recommended the incentive
  // and January would show an alert. There is none.
  expect(items.flatMap(({ alerts }) => alerts)).toEqual([]);
});

// Both changes make the saved January doubtful but are worded differently: one has an exit date
// before the month, the other is archived with no exit date at all.
test.each([
  ['left', '31.12.2025 tarihinde işten ayrıldığı'],
  ['archived', 'işten çıkış tarihi girilmeden'],
])('a saved month says so once it turns out that its employee had %s before', async (change, words) => {
  const { owner, workplaceId, employeeId: id } = await setUp();
  for (const { id: criterionId, scope } of criteriaOf({ key: '05510' }))
    await owner.call('sgkTesvik.sartKaydet', {
      workplaceId,
      criterionId,
      employeeId: scope === 'calisan' ? id : null,
      answer: 'saglandi',
    });
  const month = { workplaceId, period: '2026-01' };
  const rows = [{ employeeId: id, fullMonthWageMinor: 6_000_000 }];
  await owner.call('sgkTesvik.aylikKaydet', { ...month, insuredCount: 4, rows });
  // The exit on 31 December 2025 comes before the saved month, so he wasn't employed in it at all.
  const left = { workplaceId, id, version: 1, code: 'B', hireDate: '2025-06-02', exitDate: '2025-12-31' };
  if (change === 'left') await owner.call('sgkTesvik.calisanKaydet', left);
  else await owner.call('sgkTesvik.arsivle', { target: 'calisan', id, version: 1, reason });
  const { items, summary } = await owner.call('sgkTesvik.kullanim', month);
  expect(items[0]?.alerts[0]?.message).toContain(words);
  // The total goes down to 'kismi', a partial sum, instead of still passing for a sure one.
  expect(summary.calculatedSupport.status).toBe('kismi');
});

test('declared months use up a right; saving a month again keeps what was declared', async () => {
  const { owner, workplaceId, employeeId } = await setUp();
  for (const { id, scope } of criteriaOf({ key: '03294' }).filter(({ auto }) => !auto))
    await owner.call('sgkTesvik.sartKaydet', {
      workplaceId,
      criterionId: id,
      employeeId: scope === 'calisan' ? employeeId : null,
      answer: 'saglandi',
    });
  // 10 of the 12 months are entered as used, which leaves room for two more to be declared.
  await owner.call('sgkTesvik.hakKaydet', {
    employeeId,
    incentiveKey: '03294',
    entitledMonths: 12,
    usedBeforeMonths: 10,
  });
  // Has no wage in the rows below, so he can't be evaluated. He shows that one incomplete employee
  // doesn't keep the others from being saved.
  const { id: unpaid } = await owner.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'C' });
  const rows = [{ employeeId, fullMonthWageMinor: 6_000_000 }, { employeeId: unpaid }];
  const save = (period: string) =>
    owner.call('sgkTesvik.aylikKaydet', { workplaceId, period, insuredCount: 4, rows });
  const usage = (period?: string) => owner.call('sgkTesvik.kullanim', { workplaceId, period });
  // Does what a user does with the declaration: takes the month's usage row, first in the list,
  // and enters the incentive and the accrued amount on it. Null means that the amount isn't known
  // yet.
  async function declare(period: string, accruedSupportMinor: number | null) {
    const [item] = (await usage(period)).items;
    return owner.call('sgkTesvik.kullanimGuncelle', {
      id: item?.id ?? '',
      version: item?.version ?? 0,
      usedKey: '03294',
      accruedSupportMinor,
    });
  }

  // Two rows go in and one is saved. The error about the second employee's missing wage comes back
  // as the note.
  expect(await save('2026-01')).toMatchObject({
    saved: 1,
    result: { parameterNote: expect.stringContaining('referans ücret') },
  });
  // 718403 in minor units is 7184.03, exactly the calculated support, so the difference is 0.00.
  expect(await declare('2026-01', 718_403)).toMatchObject({
    reconcile: { status: 'uyumlu', difference: '0.00' },
  });
  await save('2026-02');
  // A month counts as used once its incentive is declared, even without an amount.
  await declare('2026-02', null);
  // January is updated and not added a second time. It still recommends '03294', because the
  // February declared since isn't counted for a month before it.
  expect(await save('2026-01')).toMatchObject({
    saved: 0,
    updated: 1,
    result: { employees: { 0: { chosenKey: '03294' } } },
  });
  // 10 typed months with January and February make 12 of 12. Nothing is left for March, so no
  // incentive is chosen and two critical alerts appear.
  expect((await save('2026-03')).result.employees[0]).toMatchObject({
    chosenKey: null,
    alerts: [{ level: 'kritik' }, { level: 'kritik' }],
  });
  // The accrued sum holds January's 7184.03 alone and is partial, since February was declared
  // without its amount. That January is still reconciled shows that saving it again kept the
  // declaration.
  expect((await usage()).summary).toMatchObject({
    total: 3,
    reconciled: 1,
    notDeclared: 1,
    criticalAlerts: 2,
    accruedSupport: { value: '7184.03', status: 'kismi' },
  });
  // In March nothing is left that could accrue.
  await declare('2026-02', 718_403);
  // With February's amount entered the sum is twice 7184.03, which is 14368.06, and it is sure
  // now.
  expect((await usage()).summary.accruedSupport).toMatchObject({ value: '14368.06', status: 'kesin' });
  // He leaves on the last day of March, so in April he isn't insured any more.
  const left = { hireDate: '2025-06-02', exitDate: '2026-03-31' };
  await owner.call('sgkTesvik.calisanKaydet', {
    workplaceId,
    id: employeeId,
    version: 1,
    code: 'B',
    ...left,
  });
  // The right is just as spent as in March, yet no alert is raised, because somebody who has left
  // can't lose it.
  expect((await save('2026-04')).result.employees[0]?.alerts).toEqual([]);
});

test('who was hired again has only the months that his earlier employment left of a right that is given once', async () => {
  const { owner, workplaceId, employeeId } = await setUp();
  // Two rights with 4 months typed as used on each. The first is meant to be reduced by what was
  // used in the earlier employment, the second only to bring a warning.
  for (const [incentiveKey, entitledMonths] of [
    ['06111', 24],
    ['02828', 60],
  ] as const)
    await owner.call('sgkTesvik.hakKaydet', {
      employeeId,
      incentiveKey,
      entitledMonths,
      usedBeforeMonths: 4,
    });
  // July and August 2025 are saved and then declared for '06111', which makes 2 declared months
  // besides the 4 that were typed.
  for (const period of ['2025-07', '2025-08']) {
    await owner.call('sgkTesvik.aylikKaydet', {
      workplaceId,
      period,
      rows: [{ employeeId, fullMonthWageMinor: 6_000_000 }],
    });
    const [item] = (await owner.call('sgkTesvik.kullanim', { workplaceId, period })).items;
    await owner.call('sgkTesvik.kullanimGuncelle', {
      id: item?.id ?? '',
      version: item?.version ?? 0,
      usedKey: '06111',
      accruedSupportMinor: null,
    });
  }
  const rows = [
    { code: 'B', hireDate: '2025-06-02', exitDate: '2025-08-31' },
    { code: 'B', hireDate: '2026-03-02' },
  ];
  // Ends the first employment on 31 August 2025 and adds a second record with the same code, which
  // is what links the two.
  await owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows });
  // The archived record isn't listed here, so the one result is the new employment.
  const [back] = await owner.call('sgkTesvik.calisanlar', { workplaceId });
  const ofBack = { employeeId: back?.id ?? '' };
  // No used months are entered on the new record, so whatever is taken off the 24 for past use has
  // to come from the earlier one.
  await owner.call('sgkTesvik.hakKaydet', { ...ofBack, incentiveKey: '06111', entitledMonths: 24 });
  const { employees } = await owner.call('sgkTesvik.degerlendir', {
    workplaceId,
    period: '2026-04',
    rows: [{ ...ofBack, fullMonthWageMinor: 6_000_000 }],
  });
  // The 4 typed and 2 declared months of the earlier record are both taken off the 24.
  expect(employees[0]?.options.find(({ key }) => key === '06111')?.remainingMonths).toBe(17);
  // For '02828' the 4 earlier months are mentioned but not deducted, as the wording of the warning
  // says.
  expect(employees[0]?.warnings).toContainEqual(
    expect.stringContaining('4 ay kullanıldı, süreden düşülmedi'),
  );
});

test('each month keeps its average; a wrong one is put right for its own month', async () => {
  const { core, owner, companyId, workplaceId: id } = await setUp();
  let version = 1;
  // Takes over the version that each save returns, so that the next save doesn't send an outdated
  // one. Without `averagesMonth` the average counts for the month of the test clock.
  const enter = async (baselineSixMonthAvgX100: number, averagesMonth?: string) => {
    const input = { companyId, id, version, name: 'Merkez', baselineSixMonthAvgX100, averagesMonth };
    ({ version } = await owner.call('sgkTesvik.isyeriKaydet', input));
  };
  // Evaluates with no employees, since the number of free places depends on the insured count and
  // the average alone. There are 12 insured throughout.
  const slotsIn = async (period: string) => {
    const month = { workplaceId: id, period, insuredCount: 12, rows: [] };
    const { quotas } = await owner.call('sgkTesvik.degerlendir', month);
    return quotas.map(({ slots }) => slots);
  };
  core.setNow('2026-02-15T09:00:00.000Z');
  await enter(1000);
  core.setNow('2026-05-10T09:00:00.000Z');
  await enter(1100);
  // February has 12 − 10 = 2 places, and April has the same because an average holds until a later
  // one is entered. May has 12 − 11 = 1.
  expect([await slotsIn('2026-02'), await slotsIn('2026-04'), await slotsIn('2026-05')]).toEqual([
    [2, null],
    [2, null],
    [1, null],
  ]);
  // The clock still stands in May, so the month has to be named for February's average to be
  // corrected.
  await enter(800, '2026-02');
  // April rests on February's corrected average and goes to 12 − 8 = 4. May has an average of its
  // own and stays at 1.
  expect([await slotsIn('2026-04'), await slotsIn('2026-05')]).toEqual([
    [4, null],
    [1, null],
  ]);
  // The record shows the average of the current month, May, and not the one that was typed last.
  expect(await owner.call('sgkTesvik.isyerleri', { companyId })).toMatchObject([
    { baselineSixMonthAvgX100: 1100, baselinePriorYearAvgX100: null },
  ]);
  // A record of before the months were kept has them in its versions.
  core.database.db.update(sgkWorkplaces).set({ averagesJson: null }).run();
  // Rebuilt from the versions, February has the 10 that was saved then, so April is back at 2. A
  // correction made in May isn't dated to February there.
  expect(await slotsIn('2026-04')).toEqual([2, null]);
});

test('what several incentives ask for is answered once and gives one finding', async () => {
  const { core, owner, workplaceId } = await setUp();
  const answer = (criterionId: string) =>
    owner.call('sgkTesvik.sartKaydet', { workplaceId, criterionId, answer: 'saglanmadi' });
  const { id } = await answer('05510#2');
  // Both ids stand for the same text, so the second answer finds the first row: same id, still
  // under '05510#2', now at version 2.
  expect(await answer('06111#6')).toMatchObject({ id, criterionId: '05510#2', version: 2 });
  // One finding names the three incentives that ask for the condition, instead of one finding for
  // each of them.
  expect(core.database.db.select().from(findings).all()).toMatchObject([
    { status: 'acik', basis: expect.stringContaining('05510, 06486, 06111') },
  ]);
});

test('a saved month tells both amounts once its workplace earns another one', async () => {
  const { owner, companyId, workplaceId, employeeId } = await setUp();
  for (const { id, scope } of criteriaOf({ key: '05510' }).filter(({ auto }) => !auto))
    await owner.call('sgkTesvik.sartKaydet', {
      workplaceId,
      criterionId: id,
      employeeId: scope === 'calisan' ? employeeId : null,
      answer: 'saglandi',
    });
  const month = { workplaceId, period: '2026-01' };
  const rows = [{ employeeId, fullMonthWageMinor: 6_000_000 }];
  await owner.call('sgkTesvik.aylikKaydet', { ...month, insuredCount: 4, rows });
  // Puts the alert texts and the status of the total side by side: no text and 'kesin' mean that
  // the saved month still agrees with its records.
  const read = async () => {
    const { items, summary } = await owner.call('sgkTesvik.kullanim', month);
    return [items[0]?.alerts.map(({ message }) => message).join(), summary.calculatedSupport.status];
  };
  expect(await read()).toEqual(['', 'kesin']);
  // The average is sent again with its own month so that it stays as it was. What changes for the
  // workplace is `manufacturing`.
  await owner.call('sgkTesvik.isyeriKaydet', {
    companyId,
    id: workplaceId,
    version: 1,
    name: 'Merkez',
    manufacturing: true,
    baselinePriorYearAvgX100: 300,
    averagesMonth: '2025-06',
  });
  // The alert tells the saved amount and today's, 1.200,00 and 3.000,00, and the total is only
  // partial from then on.
  expect(await read()).toEqual([expect.stringMatching(/1\.200,00.*3\.000,00/), 'kismi']);
});

test('a saved month’s total says that somebody who worked in it was entered since', async () => {
  const { core, owner, workplaceId, employeeId } = await setUp();
  for (const { id, scope } of criteriaOf({ key: '05510' }).filter(({ auto }) => !auto))
    await owner.call('sgkTesvik.sartKaydet', {
      workplaceId,
      criterionId: id,
      employeeId: scope === 'calisan' ? employeeId : null,
      answer: 'saglandi',
    });
  const month = { workplaceId, period: '2026-01' };
  const rows = [{ employeeId, fullMonthWageMinor: 6_000_000 }];
  await owner.call('sgkTesvik.aylikKaydet', { ...month, insuredCount: 4, rows });
  const total = async () => (await owner.call('sgkTesvik.kullanim', month)).summary.calculatedSupport;
  core.setNow('2026-02-02T09:00:00.000Z');
  // Hired on 1 February, so he isn't among those who worked in January, and its total stays sure.
  await owner.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'D', hireDate: '2026-02-01' });
  expect(await total()).toMatchObject({ status: 'kesin' });
  // Hired on 12 January and entered after the save: the month was saved with 1 person at work and
  // now has 2.
  await owner.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'C', hireDate: '2026-01-12' });
  expect(await total()).toMatchObject({
    status: 'kismi',
    note: expect.stringContaining('ayda çalışan 1 idi, bugün 2'),
  });
});

test('the support of a person who stands on two lists is no sure sum', async () => {
  const { owner, workplaceId } = await setUp();
  for (const { id, scope } of criteriaOf({ key: '05510' }).filter(({ auto }) => !auto))
    if (scope !== 'calisan')
      await owner.call('sgkTesvik.sartKaydet', {
        workplaceId,
        criterionId: id,
        employeeId: null,
        answer: 'saglandi',
      });
  // Adds a person, saves January again with everybody listed so far, and returns the total. The
  // hire date is the same for all, so the name alone decides who passes for a twin.
  const statusWith = async (code: string, displayName: string) => {
    const { id } = await owner.call('sgkTesvik.calisanKaydet', {
      workplaceId,
      code,
      displayName,
      hireDate: '2024-06-03',
    });
    // `rows` is declared further down, which works because the function is first called after that
    // line.
    rows.push({ employeeId: id, fullMonthWageMinor: 60_000_00 });
    await owner.call('sgkTesvik.aylikKaydet', { workplaceId, period: '2026-01', insuredCount: 3, rows });
    const { summary } = await owner.call('sgkTesvik.kullanim', { workplaceId, period: '2026-01' });
    return [summary.calculatedSupport.value, summary.calculatedSupport.status];
  };
  const rows: { employeeId: string; fullMonthWageMinor: number }[] = [];
  // Each person brings 1200. Bora has the hire date of Ayşe but another name, so two people make a
  // sure 2400.
  expect(await statusWith('101', 'Ayşe Kaya')).toEqual(['1200', 'kesin']);
  expect(await statusWith('102', 'Bora Kaya')).toEqual(['2400', 'kesin']);
  // The name differs in capitals only and counts as the same one. The third 1200 is still added,
  // but the sum is an estimate, since it may be one person counted twice.
  expect(await statusWith('10000000146', 'AYŞE KAYA')).toEqual(['3600', 'tahmini']);
});

test('the support for completed investments is sure only where the new decree rules them all', async () => {
  const { owner, companyId, workplaceId, employeeId } = await setUp();
  const supportOf = async () => {
    const rows = [{ employeeId, fullMonthWageMinor: 45_000_00, days: 30, realizedPekMinor: null }];
    const input = { workplaceId, period: '2026-01', insuredCount: null, rows };
    const [result] = (await owner.call('sgkTesvik.degerlendir', input)).employees;
    return result?.options.find(({ key }) => key === '25510')?.support;
  };
  // Unless another date is given, the investment was completed in November 2025, before the month
  // that is evaluated.
  const complete = (regime: '9903' | '3305', region: number, completionVisaDate = '2025-11-20') =>
    owner.call('tesvik.certificateAdd', {
      companyId,
      certificateNo: `${regime}-${region}`,
      regime,
      region,
      investmentMinor: 20_000_000_00,
      contributionRate: '0.2',
      discountRate: '0.6',
      completionVisaDate,
    });
  // With no completed investment on record nothing tells which decree applies, so the amount is
  // there but only as an estimate.
  expect(await supportOf()).toMatchObject({ value: '3592.01', status: 'tahmini' });
  await complete('9903', 4);
  // Completed in February 2026, after the evaluated January, so this certificate of the older
  // decree doesn't count yet and the amount is sure.
  await complete('3305', 2, '2026-02-01');
  expect(await supportOf()).toMatchObject({ status: 'kesin' });
  // The same regime with the default date was completed before January. One such certificate is
  // enough to make the amount an estimate again.
  await complete('3305', 3);
  expect(await supportOf()).toMatchObject({ status: 'tahmini', note: expect.stringContaining('eski belge') });
});
