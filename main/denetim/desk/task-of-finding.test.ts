/*
 * Runs analyses on small trial balances and checks, through the service calls a client would use,
 * how findings, their tasks and their acceptance follow the books. Each step depends on the state
 * left by the one before it, and the first test also on the clock it moves forward.
 */
import { expect, test } from 'vitest';
import { testAnalyses } from '../../testing/test-analyses.ts';

/**
 * Rows are account, debit and credit. Capital of 100,000 less a loss of 70,000 leaves 30,000,
 * which is below a third of the capital.
 */
const CAPITAL_LOST = [
  ['102', '30000'],
  ['500', '', '100000'],
  ['580', '70000'],
] as const;
const SOUND = [
  ['102', '100000'],
  ['500', '', '100000'],
] as const;

test('a task is late as long as its finding holds, and one that comes back can become a task again', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  await run(2025, CAPITAL_LOST);
  // Read anew on each call, because a run or a conversion may have raised the version that the
  // next action must send.
  const finding = async () => {
    const { items } = await owner.call('bulgu.liste', {
      companyId,
      sourceTypes: ['uyum'],
    });
    return items[0];
  };
  const found = await finding();
  if (!found) throw new Error('Bulgu yok.');
  const { id } = found;
  const convert = async () =>
    owner.call('bulgu.goreveDonustur', { id, version: (await finding())?.version ?? 0, vade: '2026-01-20' });
  const { taskId } = await convert();
  const task = async () =>
    (await owner.call('gorev.liste', { companyId, durum: 'tumu' })).items.find(
      ({ task }) => task?.id === taskId,
    );

  // Moves past the due date of 20 January, so the task is late while the finding still holds.
  core.setNow('2026-02-01T09:00:00.000Z');
  expect(await task()).toMatchObject({ overdue: true, open: true });
  // With the loss gone the finding ends; the task stays open but is no longer overdue.
  await run(2025, SOUND);
  expect(await task()).toMatchObject({
    overdue: false,
    open: true,
    detail: expect.stringContaining('sona erdi'),
  });

  await owner.call('tasks.setStatus', { id: taskId, version: 1, status: 'tamamlandi' });
  core.setNow('2026-03-01T09:00:00.000Z');
  // The loss returns on 1 March, after the task was completed on 1 February, so the first
  // conversion creates a task and the second finds that one open.
  await run(2025, CAPITAL_LOST);
  expect(await convert()).toMatchObject({ durum: 'olusturuldu' });
  expect(await convert()).toMatchObject({ durum: 'zaten-var' });
});

test('who accepted a loss of capital is told when the company owes more than it has', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const findings = async (status: 'acik' | 'kabul') => {
    const sourceTypes = ['uyum' as const, 'vergi_riski' as const];
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes, statuses: [status] });
    return items.filter(({ basis }) => basis === 'TTK md. 376');
  };
  await run(2025, CAPITAL_LOST);
  for (const { id, version } of await findings('acik'))
    await owner.call('bulgu.kabulEt', { id, version, reason: 'Genel kurul toplandı' });
  // Equity falls from 30,000 to 29,000, still positive, so the acceptance has to survive this run.
  await run(2025, [
    ['102', '29000'],
    ['500', '', '100000'],
    ['580', '71000'],
  ]);
  expect([await findings('acik'), await findings('kabul')].map(({ length }) => length)).toEqual([0, 2]);
  // Debts of 60,000 now stand against assets of 30,000, which leaves equity at minus 30,000; both
  // accepted findings must open again.
  await run(2025, [
    ['102', '30000'],
    ['320', '', '60000'],
    ['500', '', '100000'],
    ['580', '130000'],
  ]);
  expect((await findings('acik')).map(({ action }) => action.includes('376/3'))).toEqual([true, true]);
});
