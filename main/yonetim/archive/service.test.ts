/*
 * Archives and restores companies and periods through the API, then checks what arsiv.liste tells
 * two users. The owner archives ADA twice with a restore between, so the list has to show the last
 * reason and not the first. The manager, limited to Bora, shows that the answer follows the
 * caller's company scope.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test('archived companies and periods tell who archived them last, why, and what hangs on them', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip', { displayName: 'Ayşe Yılmaz' });
  const create = (code: string) => owner.call('companies.create', { code, name: `${code} A.Ş.` });
  const [ada, bora] = [await create('ADA'), await create('BORA')];
  const year = { year: 2025, interimMonths: 12 };
  const period = await owner.call('periods.create', { companyId: ada.id, ...year });
  await owner.call('periods.closeMonth', { companyId: bora.id, month: '2025-03', reason: 'Kapanış' });
  const boraPeriod = await owner.call('periods.create', { companyId: bora.id, ...year });
  const items = [period, boraPeriod].map(({ id, version }) => ({ id, version }));
  await owner.call('periods.bulkArchive', { items, reason: 'Eski dönem' });
  // Each change must carry the version the one before left: archiving takes ADA from 1 to 2,
  // restoring to 3, archiving again to 4, the version expected below.
  const change = (version: number, reason: string) => ({ id: ada.id, version, reason });
  await owner.call('companies.archive', change(1, 'İlk arşiv'));
  await owner.call('companies.restore', change(2, 'Geri alındı'));
  await owner.call('companies.archive', change(3, 'Faaliyet bitti'));

  // toMatchObject lets unnamed fields pass but still compares array lengths, so Bora's period must
  // not be listed.
  expect(await owner.call('arsiv.liste', {})).toMatchObject({
    companies: [
      {
        code: 'ADA',
        version: 4,
        archivedBy: 'Ayşe Yılmaz',
        archiveReason: 'Faaliyet bitti',
        periodCount: 1,
        recordCount: 0,
        tables: [],
        deletable: true,
      },
    ],
    periods: [{ companyCode: 'ADA', companyArchived: true, archiveReason: 'Eski dönem', deletable: true }],
  });

  // Bora itself was never archived.
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [bora.id] });
  expect(await manager.call('arsiv.liste', {})).toEqual({ companies: [], periods: [] });
});
