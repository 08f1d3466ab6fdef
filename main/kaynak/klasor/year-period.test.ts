import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { folderYearDays } from './year-period.ts';

const FROM_JULY = { startDate: '2025-07-01', endDate: '2026-06-30' };

test("a data file is read for the fiscal year of its vouchers, which the company's periods tell", async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const daysOf = (yil: number, ilkTarih?: string, sonTarih?: string) =>
    folderYearDays(core.database.db, id, { yil, ilkTarih, sonTarih });
  const calendar = { startDate: '2025-01-01', endDate: '2025-12-31' };
  expect(daysOf(2025, '2025-01-01', '2025-12-31')).toEqual(calendar);
  expect(daysOf(2025, '2025-01-01', '2026-01-02')).toEqual(calendar);
  expect(daysOf(2026, '2025-07-01', '2026-06-30')).toEqual(FROM_JULY);
  // Copied for the new year, and not emptied yet.
  const next = { startDate: '2026-01-01', endDate: '2026-12-31' };
  expect(daysOf(2026, '2025-01-01', '2025-11-30')).toEqual(next);

  const before = { startDate: '2024-07-01', endDate: '2025-06-30' };
  await owner.call('periods.create', { companyId: id, year: 2024, interimMonths: 12, ...before });
  expect(daysOf(2025)).toEqual(FROM_JULY);
  expect(daysOf(2025, '2025-07-03', '2025-12-28')).toEqual(FROM_JULY);
  expect(daysOf(2026, '2025-07-03', '2026-06-30')).toEqual(FROM_JULY);
});
