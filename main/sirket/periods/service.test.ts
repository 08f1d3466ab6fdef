/*
 * Runs the period handlers through signed-in users against a test core and checks the stored rows,
 * the refusals and their field paths. The cases cover the days and labels of new periods,
 * overlapping fiscal years, corrections, month locks and access by company. Versions are written
 * out as numbers, so each step relies on the saves before it. A few cases reach past the router to
 * the store or to archivePeriod and restorePeriod, to set up or read a state directly.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { getFiscalPeriod, isMonthClosed } from '../../db/stores/sirket/periods.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { archivePeriod, restorePeriod } from './archive.ts';

const REASON = 'Beyanname verildi';

/**
 * Each test calls this for a core of its own with an owner signed in and one company, so periods
 * made in one test don't stand in the way of another.
 */
async function coreWithCompany() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  return { core, owner, companyId };
}

test('a company has one period of the same days; labels and dates are filled in', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const year = { companyId, year: 2025, interimMonths: 12 };
  // A label of blanks counts as none, so the standard label '2025' is used.
  const period = await owner.call('periods.create', { ...year, label: '  ' });
  expect(period).toMatchObject({ label: '2025', startDate: '2025-01-01', endDate: '2025-12-31' });
  // Two months of 2024 end on 29 February, as 2024 is a leap year; a fixed number of days would
  // miss this.
  const half = await owner.call('periods.create', { companyId, year: 2024, interimMonths: 2 });
  expect(half).toMatchObject({ label: '2024 (2 aylık)', endDate: '2024-02-29' });

  await expect(owner.call('periods.create', year)).rejects.toMatchObject({
    message: 'Bu şirket için aynı yıl ve uzunlukta bir dönem zaten var.',
    details: { issues: [{ path: 'year' }] },
  });
  const stored = getFiscalPeriod(core.database.db, period.id);
  // The period is archived without the router. It still holds its year and length, but the refusal
  // now points to restoring it.
  if (stored) archivePeriod(systemContext(core.database.db, TEST_TIME), stored, REASON);
  await expect(owner.call('periods.create', year)).rejects.toMatchObject({
    details: { issues: [{ message: 'Bu dönem arşivde; geri alın.' }] },
  });
});

test.each([
  ['2025-07-01', '2026-06-30', { interimMonths: 12, label: '07/2025–06/2026' }],
  ['2024-07-01', null, { interimMonths: 12, endDate: '2025-06-30' }],
  ['2026-05-12', null, { interimMonths: 8, endDate: '2026-12-31', label: '05/2026–12/2026' }],
  ['2026-02-01', '2026-02-28', { interimMonths: 1, label: '02/2026' }],
  ['2026-01-01', '2026-11-30', { interimMonths: 11, label: '2026 (11 aylık)' }],
  [null, '2026-10-31', { startDate: '2025-11-01' }],
])(
  'a period from %s to %s has the length of its days, whatever was chosen',
  async (startDate, endDate, made) => {
    const { owner, companyId } = await coreWithCompany();
    // The last row has no start, so the year comes from its end: '2026-10-31' gives 2026, and
    // twelve months back from there the period starts on 2025-11-01.
    const year = Number((startDate ?? endDate)?.slice(0, 4));
    // Twelve months are asked for in each row, and the days overrule it. From 2026-05-12 to the
    // end of the year, May counts as a whole month, which makes 8.
    const period = { companyId, year, interimMonths: 12, startDate, endDate };
    expect(await owner.call('periods.create', period)).toMatchObject(made);
  },
);

test('a year from July goes on in July; two halves of one year stand side by side', async () => {
  const { owner, companyId } = await coreWithCompany();
  const year = { companyId, year: 2025, interimMonths: 12 };
  await owner.call('periods.create', { ...year, startDate: '2025-07-01', endDate: '2026-06-30' });
  const half = { companyId, year: 2026, interimMonths: 6 };
  // No days are given. The previous fiscal year ended on 2026-06-30, so the half year starts the
  // day after, not in January.
  const first = await owner.call('periods.create', half);
  expect(first).toMatchObject({ startDate: '2026-07-01', endDate: '2026-12-31' });
  const days = { startDate: '2027-01-01', endDate: '2027-06-30' };
  // Year and length equal those of the first half, but the days differ, so both may exist. The
  // name 2026 fits days in 2027 because the fiscal year that they end began in July 2026.
  expect(await owner.call('periods.create', { ...half, ...days })).toMatchObject(days);
  await expect(owner.call('periods.create', half)).rejects.toThrow('aynı yıl ve uzunlukta');
});

test('two fiscal years of twelve months never overlap, also when one comes from the archive', async () => {
  const { owner, companyId } = await coreWithCompany();
  const year = { companyId, year: 2025, interimMonths: 12 };
  const { id } = await owner.call('periods.create', year);
  // July to December 2025 would belong to two fiscal years of twelve months.
  const july = { ...year, startDate: '2025-07-01', endDate: '2026-06-30' };
  await expect(owner.call('periods.create', july)).rejects.toThrow('2025 dönemiyle çakışıyor');
  // Six months within the same year are accepted, because the overlap rule compares full years of
  // twelve months and leaves shorter periods aside.
  await owner.call('periods.create', { ...year, interimMonths: 6 });
  await owner.call('periods.bulkArchive', { items: [{ id, version: 1 }], reason: REASON });
  // With 2025 in the archive, its days no longer block the year from July.
  const { id: julyId } = await owner.call('periods.create', july);
  const restore = (items: { id: string; version: number }[]) =>
    owner.call('periods.bulkRestore', { items, reason: REASON });
  const inTheWay = { id, ok: false, message: expect.stringContaining('07/2025–06/2026') };
  // Archiving raised the version from 1 to 2. The restore is refused because the year from July is
  // now in use.
  expect((await restore([{ id, version: 2 }])).results).toMatchObject([inTheWay]);

  await owner.call('periods.bulkArchive', { items: [{ id: julyId, version: 1 }], reason: REASON });
  // Both are archived at this point, so neither blocks the other in the database. July is named
  // first and accepted, and 2025 then fails against it within the same request. The results list
  // the refused period first.
  const both = await restore([
    { id: julyId, version: 2 },
    { id, version: 2 },
  ]);
  expect(both.results).toMatchObject([inTheWay, { id: julyId, ok: true }]);
});

test("a period's days are corrected, unless an entry of its book would lie outside", async () => {
  const { owner } = await coreWithCompany();
  const book = { code: 'BORA', name: 'Bora', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', book);
  const { id } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const days = { year: 2026, startDate: '2026-05-12', endDate: '2026-12-31' };
  // The label sent, '2026', is the standard one for the old days. It therefore isn't kept as the
  // user's own but gives way to '05/2026–12/2026'.
  const corrected = await owner.call('periods.update', {
    id,
    version: 1,
    label: '2026',
    ...days,
    reason: REASON,
  });
  expect(corrected).toMatchObject({ ...days, interimMonths: 8, label: '05/2026–12/2026' });

  // The correction was saved as version 2. The refused attempts below save nothing, so the same
  // version serves them all.
  const change = { id, version: 2, ...days, reason: REASON };
  const until = (fiscalYearEnd: string) => owner.call('periods.update', { ...change, fiscalYearEnd });
  // A fiscal year can't end before the period does, here on 2026-12-31.
  await expect(until('2026-11-30')).rejects.toThrow('Mali yılın son günü');
  // From 2026-05-12, a year's last day is 2027-05-11; this is one day too many.
  await expect(until('2027-05-12')).rejects.toThrow('Mali yılın son günü');
  await expect(owner.call('periods.update', { ...change, year: 2025 })).rejects.toThrow('2026 yılında');
  await owner.call('defter.kayitEkle', {
    companyId,
    periodId: id,
    rows: [
      {
        entryDate: '2026-06-01',
        documentNo: 'A-1',
        documentType: 'fatura',
        kind: 'emtia_satis',
        description: 'Satış',
        amountMinor: 100_00,
        vatRate: '0.2',
        vatMinor: 20_00,
        withholdingMinor: 0,
        collected: true,
      },
    ],
  });
  // The entry of 1 June would fall before the new first day, so the error belongs to the start and
  // not to the end.
  await expect(owner.call('periods.update', { ...change, startDate: '2026-07-01' })).rejects.toMatchObject({
    message: expect.stringContaining('01.06.2026 tarihli defter kaydı'),
    details: { issues: [{ path: 'startDate' }] },
  });
});

test('a month is closed, reopened and closed again in one record; the last reopening stays readable', async () => {
  const { owner, companyId } = await coreWithCompany();
  const month = { companyId, month: '2025-03', reason: REASON };
  // No lock exists yet, and reopening doesn't create one.
  await expect(owner.call('periods.reopenMonth', month)).rejects.toThrow('Mart 2025 kapalı değil.');
  const closed = await owner.call('periods.closeMonth', month);
  await expect(owner.call('periods.closeMonth', month)).rejects.toThrow('Mart 2025 zaten kapalı.');
  await owner.call('periods.reopenMonth', { ...month, reason: 'Eksik fatura' });
  await owner.call('periods.closeMonth', { ...month, reason: 'Düzeltildi' });
  // The id is that of the first closing. Its three saves make version 3, and the second closing
  // replaced the reason but left the reopening's reason alone.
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
  // The month has no lock of its own, yet the refusal names the period, which has to be reopened
  // instead.
  await expect(owner.call('periods.reopenMonth', month)).rejects.toThrow('ay tek başına açılamaz');
  expect(await owner.call('periods.closed', { year: 2025 })).toEqual([
    { companyId, label: '2025 (6 aylık)', startDate: '2025-01-01', endDate: '2025-06-30' },
  ]);
  expect(await owner.call('periods.closed', { year: 2026 })).toEqual([]);
  // A full date and a bare month are both accepted. June ends the closed period; July lies outside
  // it.
  expect(['2025-06-30', '2025-07'].map((date) => isMonthClosed(db, companyId, date))).toEqual([true, false]);

  const repo = systemContext(db, TEST_TIME);
  const closed = getFiscalPeriod(db, id);
  // The lookup may find nothing, so the row is narrowed before it is archived.
  const archived = closed && archivePeriod(repo, closed, REASON);
  expect(isMonthClosed(db, companyId, '2025-06')).toBe(true);
  // Closing and archiving have brought the version from 1 to 3, so the refusal comes from the
  // archive and not from an outdated version.
  const setOpen = { id, version: 3, status: 'acik', reason: REASON } as const;
  await expect(owner.call('periods.setStatus', setOpen)).rejects.toThrow('Dönem arşivde.');
  // Restoring brings back the status from before the archive, so a closed period doesn't come back
  // open.
  expect(archived && restorePeriod(repo, archived, REASON)).toMatchObject({ status: 'kapali' });
});

test('a liquidation in the middle of a month goes on when the period before it is closed', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const part = { companyId, year: 2025, interimMonths: 6 };
  const before = { ...part, startDate: '2025-01-01', endDate: '2025-06-14' };
  const { id } = await owner.call('periods.create', before);
  await owner.call('periods.setStatus', { id, version: 1, status: 'kapali', reason: REASON });
  const closed = () =>
    ['2025-06-14', '2025-06-15'].map((date) => isMonthClosed(core.database.db, companyId, date));
  // The closed period ends on 14 June. While no other period takes up the rest of the month, the
  // whole of June counts as closed.
  expect(closed()).toEqual([true, true]);
  await owner.call('periods.create', { ...part, startDate: '2025-06-15', endDate: '2025-12-31' });
  // The new period begins on 15 June and is open, so its days are open too, while the 14th stays
  // closed.
  expect(closed()).toEqual([true, false]);
});

test('a period named by its id alone is out of reach for users without its company', async () => {
  const { core, owner, companyId } = await coreWithCompany();
  const { id } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  // The request holds no company id, so access has to be judged by the company of the stored
  // period.
  const close = { id, version: 1, status: 'kapali', reason: REASON } as const;
  await expect(manager.call('periods.setStatus', close)).rejects.toMatchObject({ code: 'YETKI_YOK' });
});
