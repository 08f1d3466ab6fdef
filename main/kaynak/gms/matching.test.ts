/*
 * Checks, against a real test database, how a backup's firm and year find the company card and the
 * period already there. Days decide before the year's number, and a card in use comes before a
 * closed one.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { companiesByTaxNo, periodOfGmsYear } from './matching.ts';

test("a backup's year goes into the period of its days, whatever either is named", async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const open = (year: number, startDate: string, endDate: string) =>
    owner.call('periods.create', { companyId, year, interimMonths: 12, startDate, endDate });
  // A short first year: it begins in September, and the backup below gives July for the same year.
  const first = await open(2024, '2024-09-16', '2025-06-30');
  const second = await open(2025, '2025-07-01', '2026-06-30');
  const periodOf = (yil: number, baslangic: string | null, bitis: string | null) =>
    periodOfGmsYear(core.database.db, companyId, { yil, baslangic, bitis, veritabani: null })?.id;
  expect(periodOf(2025, '2024-07-01', '2025-06-30')).toBe(first.id);
  expect(periodOf(2026, '2025-07-01', '2026-06-30')).toBe(second.id);
  // A period of the year 2025 exists, but the days lie a year earlier. When days are known, the
  // number isn't used in their place.
  expect(periodOf(2025, '2023-07-01', '2024-06-30')).toBeUndefined();
  // Without days the number is all that is left, so 2025 finds the second period.
  expect(periodOf(2025, null, null)).toBe(second.id);
});

test('of two cards with one tax number the one in use is taken', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const card = (code: string) => owner.call('companies.create', { code, name: code, taxNo: '1234567890' });
  const { id, version } = await card('ESKI');
  const { id: inUse } = await card('YENI');
  // The older card is closed, so taking simply the first card created would fail here.
  await owner.call('companies.setStatus', { id, version, status: 'kapali', reason: 'Yeni kart açıldı' });
  expect(companiesByTaxNo(core.database.db).get('1234567890')?.id).toBe(inUse);
});
