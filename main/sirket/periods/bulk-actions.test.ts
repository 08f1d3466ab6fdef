/*
 * Checks how closed months, closed periods and closed companies hold up bulk archiving, restoring
 * and deletion. The bulk calls answer with one result per item, so a refused period doesn't stop
 * the others. Versions are written out by hand and grow with each successful change of a period.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

const REASON = 'Yanlış açıldı';

async function coreWithPeriods() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const add = (year: number) =>
    owner.call('periods.create', { companyId: company.id, year, interimMonths: 12 });
  // Created one after another, so the array holds 2023, 2024 and 2025 in this order.
  const periods = [await add(2023), await add(2024), await add(2025)];
  const items = periods.map(({ id, version }) => ({ id, version }));
  return { owner, company, items };
}

test('a closed month keeps its period from the archive and from deletion until it is reopened', async () => {
  const { owner, company, items } = await coreWithPeriods();
  const month = { companyId: company.id, month: '2024-03', reason: REASON };
  await owner.call('periods.closeMonth', month);
  // The defaults are there for the type checker, which regards array elements as possibly missing;
  // the helper supplies three items.
  const [y2023, y2024 = { id: '', version: 1 }, y2025 = { id: '', version: 1 }] = items;
  await owner.call('periods.setStatus', { ...y2025, status: 'kapali', reason: REASON });

  const deletion = { reason: REASON, confirm: 'TOPLU SİL' } as const;
  // Closing the period raised it from version 1 to 2.
  const closed = { ...y2025, version: 2 };
  const outcome = await owner.call('periods.bulkDelete', {
    items: [y2024, closed, ...items.slice(0, 1)],
    ...deletion,
  });
  // Results keep the order of the items sent: 2024 is held by its closed March, 2025 by its own
  // status, and 2023 is deleted all the same.
  expect(outcome.results).toMatchObject([
    { id: y2024.id, ok: false, message: expect.stringContaining('kapatılmış bir ay (Mart 2024)') },
    {
      id: y2025.id,
      ok: false,
      message: expect.stringContaining('2025 dönemi kapalı; kapalı dönem silinmez.'),
    },
    { id: y2023?.id, ok: true },
  ]);
  await owner.call('periods.reopenMonth', month);
  // With March open again 2024 can go, still at version 1. The closed 2025 may be archived
  // although it may not be deleted.
  expect(await owner.call('periods.bulkArchive', { items: [y2024, closed], reason: REASON })).toMatchObject({
    done: 2,
  });
  // The archive doesn't lift the closing: the period went in as 'kapali' and has to be restored
  // and reopened before deletion.
  const archived = await owner.call('periods.bulkDelete', {
    items: [{ ...closed, version: 3 }],
    ...deletion,
  });
  expect(archived.results).toMatchObject([
    { ok: false, message: expect.stringContaining('arşivden çıkarıp yeniden açın') },
  ]);
  // The newest entry is still the archiving, so the deletion that achieved nothing left none of
  // its own.
  expect((await owner.call('denetim.list', { limit: 1 })).rows).toMatchObject([
    { action: 'periods.bulkArchive' },
  ]);
  await owner.call('periods.bulkRestore', { items: [{ ...closed, version: 3 }], reason: REASON });
  // 2023 is deleted and 2024 is in the archive, which leaves 2025, closed as it was when it went
  // in.
  expect(await owner.call('periods.list', { companyId: company.id })).toMatchObject([
    { id: y2025.id, status: 'kapali' },
  ]);
});

test('a company whose closed period was archived is not deleted', async () => {
  const { owner, company, items } = await coreWithPeriods();
  const [first = { id: '', version: 1 }] = items;
  await owner.call('periods.setStatus', { ...first, status: 'kapali', reason: REASON });
  await owner.call('periods.bulkArchive', { items: [{ ...first, version: 2 }], reason: REASON });
  // The company is still at version 1, since changes to its periods don't raise its own.
  const deletion = { id: company.id, version: 1, reason: REASON, confirm: 'SİL' } as const;
  await expect(owner.call('companies.sil', deletion)).rejects.toThrow('1 kapalı dönemi var');
});

test('the periods of a closed company stay as they are', async () => {
  const { owner, company, items } = await coreWithPeriods();
  await owner.call('companies.setStatus', { id: company.id, version: 1, status: 'kapali', reason: REASON });
  const outcome = await owner.call('periods.bulkArchive', { items, reason: REASON });
  // The call itself succeeds; the closed company shows up as three skipped items, with the reason
  // in the results.
  expect(outcome).toMatchObject({ done: 0, skipped: 3 });
  expect(outcome.results[0]?.message).toContain('Ada kapalı olduğu için dönemleri değiştirilemez');
});
