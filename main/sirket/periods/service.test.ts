import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { getFiscalPeriod, isMonthClosed } from '../../db/stores/sirket/periods.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { archivePeriod, restorePeriod } from './archive.ts';

const REASON = 'Beyanname verildi';

async function coreWithCompany() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  return { core, owner, companyId };
}

test('a company has one period of each year and length; labels and dates are filled in', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const year = { companyId, year: 2025, interimMonths: 12 };
  const period = await owner.call('periods.create', { ...year, label: '  ' });
  expect(period).toMatchObject({ label: '2025', startDate: '2025-01-01', endDate: '2025-12-31' });
  const half = await owner.call('periods.create', { companyId, year: 2024, interimMonths: 2 });
  expect(half).toMatchObject({ label: '2024 (2 aylık)', endDate: '2024-02-29' });

  await expect(owner.call('periods.create', year)).rejects.toMatchObject({
    message: 'Bu şirket için aynı yıl ve uzunlukta bir dönem zaten var.',
    details: { issues: [{ path: 'year' }] },
  });
  const stored = getFiscalPeriod(core.database.db, period.id);
  if (stored) archivePeriod(systemContext(core.database.db, TEST_TIME), stored, REASON);
  await expect(owner.call('periods.create', year)).rejects.toMatchObject({
    details: { issues: [{ message: 'Bu dönem arşivde; geri alın.' }] },
  });
});

test('a month is closed, reopened and closed again in one record; the last reopening stays readable', async () => {
  const { owner, companyId } = await coreWithCompany();
  const month = { companyId, month: '2025-03', reason: REASON };
  await expect(owner.call('periods.reopenMonth', month)).rejects.toThrow('Mart 2025 kapalı değil.');
  const closed = await owner.call('periods.closeMonth', month);
  await expect(owner.call('periods.closeMonth', month)).rejects.toThrow('Mart 2025 zaten kapalı.');
  await owner.call('periods.reopenMonth', { ...month, reason: 'Eksik fatura' });
  await owner.call('periods.closeMonth', { ...month, reason: 'Düzeltildi' });
  expect(await owner.call('periods.locks', { year: 2025 })).toMatchObject([
    { id: closed.id, closed: true, reason: 'Düzeltildi', reopenReason: 'Eksik fatura', version: 3 },
  ]);
});

test('the months of a closed period are closed with it, also while it is in the archive', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const { db } = core.database;
  const { id } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 6 });
  await owner.call('periods.setStatus', { id, version: 1, status: 'kapali', reason: REASON });
  const month = { companyId, month: '2025-06', reason: REASON };
  const inside = 'Haziran 2025 zaten kapalı: kapatılmış 2025 (6 aylık) mali döneminin içinde.';
  await expect(owner.call('periods.closeMonth', month)).rejects.toThrow(inside);
  await expect(owner.call('periods.reopenMonth', month)).rejects.toThrow('ay tek başına açılamaz');
  expect(['2025-06-30', '2025-07'].map((date) => isMonthClosed(db, companyId, date))).toEqual([true, false]);

  const repo = systemContext(db, TEST_TIME);
  const closed = getFiscalPeriod(db, id);
  const archived = closed && archivePeriod(repo, closed, REASON);
  expect(isMonthClosed(db, companyId, '2025-06')).toBe(true);
  const setOpen = { id, version: 3, status: 'acik', reason: REASON } as const;
  await expect(owner.call('periods.setStatus', setOpen)).rejects.toThrow('Dönem arşivde.');
  expect(archived && restorePeriod(repo, archived, REASON)).toMatchObject({ status: 'kapali' });
});

test('a period named by its id alone is out of reach for users without its company', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const { id } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  const close = { id, version: 1, status: 'kapali', reason: REASON } as const;
  await expect(manager.call('periods.setStatus', close)).rejects.toMatchObject({ code: 'YETKI_YOK' });
});
