/*
 * Checks tasks made from a risk step, the joint list of tasks and audit actions, and who may see
 * or change them. Each test starts from its own core, built by office, and calls the handlers as a
 * signed-in user; some rows are saved directly through a system context. A change raises the
 * version of a record, so a later call on the same task must name the new number.
 */
import { expect, test } from 'vitest';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { auditRiskActions, cheques, users } from '../../db/schema/index.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

/**
 * step is only returned and not yet turned into a task, so each test starts with an empty task
 * list and can vary the step.
 */
async function office() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const step = {
    companyId,
    kaynak: 'hesap-risk',
    kaynakAnahtari: 'kasa-1',
    baslik: 'Kasayı sayın',
    kaynakBaglantisi: '/uyum/kontroller',
  } as const;
  const repo = systemContext(core.database.db, TEST_TIME);
  return { core, owner, companyId, step, repo };
}

test('a step has one task until that task is cancelled', async () => {
  const { owner, companyId, step } = await office();
  // Of the three keys one is empty and two are the same, yet a single item is expected back.
  const states = () =>
    owner.call('gorev.kaynakDurumu', {
      companyId,
      kaynak: 'hesap-risk',
      anahtarlar: ['', 'kasa-1', 'kasa-1'],
    });
  const { durum, task } = await owner.call('gorev.donustur', step);
  // step carries no due date and no note, so both of these are defaults.
  expect([durum, task.dueDate, task.note]).toEqual([
    'olusturuldu',
    '2026-02-14',
    'Kaynak: Hesap risk taraması.',
  ]);
  // While the first task is open, the same step gives that task back and creates none.
  expect(await owner.call('gorev.donustur', step)).toMatchObject({
    durum: 'zaten-var',
    task: { id: task.id },
  });

  await owner.call('tasks.setStatus', { id: task.id, version: 1, status: 'tamamlandi' });
  expect((await states()).items).toMatchObject([{ anahtar: 'kasa-1', status: 'tamamlandi' }]);
  // A completed task doesn't block a new one: the step gets a second task, and its state then
  // tells of the open one.
  const again = (await owner.call('gorev.donustur', step)).task;
  expect((await states()).items).toMatchObject([{ taskId: again.id, status: 'acik' }]);
  const { id, version } = again;
  await owner.call('tasks.setStatus', { id, version, status: 'iptal', reason: 'Gerek kalmadı' });
  // The version is 2 because completing the task was its first change. With both tasks cancelled
  // the step has no state left.
  await owner.call('tasks.setStatus', { id: task.id, version: 2, status: 'iptal', reason: 'Gerek kalmadı' });
  expect((await states()).items).toEqual([]);
  await owner.call('gorev.donustur', step);
  // The step has a fresh open task by now, so the first one can't be reopened beside it.
  await expect(
    owner.call('tasks.setStatus', { id: task.id, version: 3, status: 'acik', reason: 'Yanlış iptal' }),
  ).rejects.toThrow('açık bir görevi var');
});

test('a long step stands whole in the note, and a date goes before a number of days', async () => {
  const { owner, step } = await office();
  // 26 times six characters and five more make 161. The title keeps the first 155, up to a whole
  // word, and adds the ellipsis.
  const baslik = `${'sayım '.repeat(26)}yapın`;
  // Both ufukGun and vade are given, and the due date expected below is that of vade.
  const { task } = await owner.call('gorev.donustur', { ...step, baslik, ufukGun: 0, vade: '2026-03-01' });
  expect(task.title).toBe(`${'sayım '.repeat(26).trim()}…`);
  expect(task.note?.split('\n')[0]).toBe(`Adım: ${baslik}`);
  expect(task.dueDate).toBe('2026-03-01');
});

test('the list holds tasks of no company, and audit actions only with their module', async () => {
  const { core, owner, companyId, repo } = await office();
  await owner.call('tasks.create', { title: 'Ofis kirası', dueDate: '2026-01-20' });
  saveWithHistory(
    auditRiskActions,
    { companyId, findingCode: 'K1', findingTitle: 'Kasa', title: 'Sayım', dueDate: '2026-01-14' },
    repo,
  );
  // The task has no company but is listed for Ada as well. The action was due on 14 January and is
  // overdue, the task of 20 January is not, so gecikmis is 1.
  expect(await owner.call('gorev.liste', { companyId })).toMatchObject({
    items: [
      { detail: 'Kasa (K1)', overdue: true },
      { title: 'Ofis kirası', companyName: null },
    ],
    counts: { gorev: 1, denetim: 1, gecikmis: 1 },
  });
  const clerk = await core.signedIn('yonetici', { modules: ['nakit'] });
  // toMatchObject wants arrays of equal length, so the single task entry also proves that the
  // action is absent.
  expect(await clerk.call('gorev.liste', {})).toMatchObject({
    items: [{ tur: 'gorev' }],
    denetimDahil: false,
  });
});

test('a task takes the company of its record, and only who reaches that company changes it', async () => {
  const { core, owner, companyId, repo } = await office();
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const cheque = saveWithHistory(
    cheques,
    {
      companyId,
      direction: 'alinan',
      chequeNo: '7',
      bankName: 'Ziraat',
      counterparty: 'Ege',
      dueDate: '2026-02-01',
      amountMinor: 1,
      currency: 'TRY',
    },
    repo,
  );
  // No company is named here, so the task has to take that of the cheque.
  const input = { title: 'Çeki sorun', dueDate: '2026-01-20', linkedTable: 'cheques', linkedId: cheque.id };
  await expect(owner.call('tasks.create', { ...input, companyId: other.id })).rejects.toThrow(
    'bağlı kaydın şirketiyle aynı',
  );
  const task = await owner.call('tasks.create', input);
  expect(task).toMatchObject({ companyId, linkedLabel: 'Alınan çek 7 · Ege' });

  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other.id] });
  // The new company is one that this user does reach, so the refusal must rest on the company the
  // task has now.
  const taken = { id: task.id, version: 1, companyId: other.id, title: 'Benim', dueDate: '2026-01-20' };
  await expect(stranger.call('tasks.update', taken)).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('work that lies with somebody who lost its company is shown as nobody’s', async () => {
  const { core, owner, companyId, repo } = await office();
  const { user } = await core.signedIn('yonetici', { allCompanies: true });
  const assigned = { companyId, assigneeUserId: user.id, title: 'Sayım', dueDate: '2026-01-20' };
  await owner.call('tasks.create', assigned);
  // The same user gets a task and an action, as the list finds the assignee's name separately for
  // each kind.
  saveWithHistory(auditRiskActions, { ...assigned, findingCode: 'K1', findingTitle: 'Kasa' }, repo);
  const assignees = async () =>
    (await owner.call('gorev.liste', {})).items.map(({ assigneeName }) => assigneeName);
  expect(await assignees()).toEqual([user.displayName, user.displayName]);
  // Only the user's reach changes and neither work record is touched, so the name has to be worked
  // out when the list is read.
  saveWithHistory(users, { id: user.id, version: 1, allCompanies: false }, repo);
  expect(await assignees()).toEqual([null, null]);
});
