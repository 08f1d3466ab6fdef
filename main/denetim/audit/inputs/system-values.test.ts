/*
 * Checks the average head count of calisanDegeri against an in-memory flow of real calls: a
 * company, its workplaces and its staff are saved through the core, then the count is read
 * straight from the database. The cases turn on exit dates, archiving and a move between
 * workplaces.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../../testing/test-core.ts';
import { calisanDegeri } from './system-values.ts';

test('who has left counts for his days, archived or not; who was archived without an exit never did', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', { companyId, name: 'Merkez' });
  // A stays, B leaves on the last day of 2025 and is archived, C is archived with no exit date.
  for (const [code, exitDate] of Object.entries({ A: null, B: '2025-12-31', C: null })) {
    const employee = { workplaceId, code, hireDate: '2025-01-01', exitDate };
    const { id, version } = await owner.call('sgkTesvik.calisanKaydet', employee);
    if (code !== 'A')
      await owner.call('sgkTesvik.arsivle', { target: 'calisan', id, version, reason: 'Ayrıldı' });
  }
  const inYear = (year: number) =>
    calisanDegeri(core.database.db, companyId, { startDate: `${year}-01-01`, endDate: `${year}-12-31` });
  // In 2025 A and B are there for all 12 months, so 24 / 12 = 2; in 2026 only A is left.
  expect([inYear(2025), inYear(2026)]).toMatchObject([{ deger: 2 }, { deger: 1 }]);
});

test('who moves to another workplace is one person in the month of his move', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const times = [
    ['2025-01-01', '2025-06-15'],
    ['2025-06-16', null],
  ] as const;
  // Both records share the code 'A', which is what makes them one person; each is held in June, so
  // plain counting would give 2.
  for (const [hireDate, exitDate] of times) {
    const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', { companyId, name: hireDate });
    await owner.call('sgkTesvik.calisanKaydet', { workplaceId, code: 'A', hireDate, exitDate });
  }
  const june = { startDate: '2025-06-01', endDate: '2025-06-30' };
  expect(calisanDegeri(core.database.db, companyId, june)).toMatchObject({ deger: 1 });
});
