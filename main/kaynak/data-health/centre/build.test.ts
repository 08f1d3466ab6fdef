/*
 * Checks the data centre's report for a company and period: which kinds of data are there, which
 * are partial, and what each row offers as a next step. Data is put in through handlers or written
 * straight to the tables, then the rows are read back through `veriMerkezi.durum`.
 * `buildVeriMerkezi` is called directly where a test needs a changed user or a fixed trial
 * balance. Rows are mostly found by key, but some checks rely on position: the trial balance comes
 * first and the old program's data last.
 */
import { expect, test } from 'vitest';
import { saveWithHistory, systemContext } from '../../../db/history/save.ts';
import { bankAccounts, bankStatements, banks, uploadedFiles } from '../../../db/schema/index.ts';
import { guncelMizan } from '../../../db/stores/analiz/trial-balances.ts';
import { insertSourceSync } from '../../../db/stores/kaynak/source-syncs.ts';
import { jobId, liveSourceCore } from '../../../testing/sql/live-source.ts';
import { TEST_TIME, testCore } from '../../../testing/test-core.ts';
import { buildVeriMerkezi } from './build.ts';

test('the rows follow the data as it comes, and those of a closed module are locked', async () => {
  const { core, owner, companyId, periodId, sourceId, map, sync } = await liveSourceCore();
  // The fixture's source is registered but not yet tested, so its row is already 'kismi' while
  // every other row is 'eksik'.
  const before = await owner.call('veriMerkezi.durum', { companyId, periodId });
  expect(before.rows.filter(({ status }) => status !== 'eksik')).toMatchObject([
    { key: 'program_baglantisi', status: 'kismi' },
  ]);

  // The order matters: the test makes the source ready, the mapping tells it what to read, and the
  // two syncs then leave two trial balances in the period.
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  await map();
  await sync();
  await sync(true);
  // Works on a copy of the user without 'yonetim', so that just the row bound to that module gets
  // locked.
  const user = { ...owner.user, modules: owner.user.modules.filter((id) => id !== 'yonetim') };
  const { rows, summary } = buildVeriMerkezi({ db: core.database.db, user }, { companyId, periodId });
  expect(rows[0]).toMatchObject({
    status: 'var',
    detail: 'Mizan · Taslak · bu dönemde 2 yükleme var, en yenisi gösteriliyor',
  });
  // The second action of the trial balance row must open this very source at its sync, with the
  // period already chosen.
  expect(rows[0]?.actions[1]?.params).toEqual({ kaynak: sourceId, detay: 'senkron', donem: periodId });
  expect(rows.at(-1)?.lockedReason).toBe('Yönetim modülü kullanıcınız için açık değil.');
  // The five are the rows of category 'kaynak': trial balance and ledger are ready, while returns,
  // bank statements and limits are missing. The locked row is `eski_veri`, of category 'baglanti',
  // so it adds to `locked` but not to `total`.
  expect(summary).toEqual({ total: 5, ready: 2, partial: 0, missing: 3, locked: 1, empty: false });
});

test('each year is fetched from its own source, and a report speaks of the trial balance on which it rests', async () => {
  const { core, owner, companyId, periodId, sourceId, fields, map, sync } = await liveSourceCore();
  // Same connection fields as the fixture's source. The year in the name is what ties this one to
  // 2025.
  const other = { companyId, ...fields, name: 'Zirve 2025' };
  const { id: lastYears } = await owner.call('kaynak.olustur', other);
  const { id: lastYear } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Both sources must be tested, since the sync action is offered just for sources that are ready.
  for (const id of [sourceId, lastYears]) await owner.call('kaynak.test', { companyId, sourceId: id, jobId });
  const fetched = async (period: string) =>
    (await owner.call('veriMerkezi.durum', { companyId, periodId: period })).rows[0]?.actions[1]?.params;
  expect(await fetched(periodId)).toMatchObject({ kaynak: sourceId, donem: periodId });
  expect(await fetched(lastYear)).toMatchObject({ kaynak: lastYears, donem: lastYear });
  // Neither source names 2027, so the period gets no sync action, and the connection row has to
  // say which year lacks a database.
  const { id: nextYear } = await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 });
  expect(await fetched(nextYear)).toBeUndefined();
  const { rows } = await owner.call('veriMerkezi.durum', { companyId, periodId: nextYear });
  expect(rows.find(({ key }) => key === 'program_baglantisi')?.detail).toContain('2027');

  await map();
  // Keeps the first trial balance, which the second sync then replaces as the newest. The last
  // check below needs the two to differ.
  const { trialBalanceId } = await sync();
  await sync(true);
  const ledger = async (period: string) =>
    (await owner.call('veriMerkezi.durum', { companyId, periodId: period })).rows.find(
      ({ key }) => key === 'cari_muavin',
    )?.status;
  // The sync brought the ledger for the first period. It must not count for 2027, although it
  // belongs to the same company.
  expect([await ledger(periodId), await ledger(nextYear)]).toEqual(['var', 'eksik']);
  const context = { db: core.database.db, user: owner.user };
  const run = { companyId, periodId, trialBalanceId: trialBalanceId ?? '' };
  // With a trial balance given, the row speaks of that one and says the report rests on it, even
  // though a newer one exists.
  expect(buildVeriMerkezi(context, run).rows[0]?.detail).toContain('bu sürümün dayandığı mizan');
});

test('a reading that failed and a trial balance without balances are no data', async () => {
  const { core, owner, companyId, periodId, sourceId } = await liveSourceCore();
  await owner.call('kaynak.test', { companyId, sourceId, jobId });
  // Types in a balanced trial balance of two accounts. An amount of '0' gives one that has rows
  // but no balances.
  const typed = (amount: string) =>
    owner.call('analizYukleme.elleGiris', {
      companyId,
      periodId,
      rows: [
        { accountCode: '100', debit: amount, credit: '' },
        { accountCode: '500', debit: '', credit: amount },
      ],
    });
  const rowOf = async (wanted: string) =>
    (await owner.call('veriMerkezi.durum', { companyId, periodId })).rows.find(({ key }) => key === wanted);
  // The zero entry comes before and after the one with 10. Alone it yields 'kismi'. Afterwards it
  // must not push the real one aside, and the detail mentions no second upload.
  await typed('0');
  expect(await rowOf('mizan')).toMatchObject({
    status: 'kismi',
    detail: expect.stringContaining('kapanış öncesi'),
  });
  await typed('10');
  await typed('0');
  expect(await rowOf('mizan')).toMatchObject({ status: 'var', detail: 'Elle giriş · Taslak' });

  // A tested source that was never synced already counts as connected.
  expect(await rowOf('program_baglantisi')).toMatchObject({ status: 'var' });
  const repo = systemContext(core.database.db, TEST_TIME);
  const run = { companyId, dataSourceId: sourceId, startedAt: TEST_TIME };
  // A failed run lowers the row to 'kismi'. No run has brought data yet, so there is no date to
  // show, and the time of the failure is not used as one.
  insertSourceSync(repo, { ...run, status: 'hata' });
  expect(await rowOf('program_baglantisi')).toMatchObject({ status: 'kismi', updatedAt: null });
  const trialBalanceId = guncelMizan(core.database.db, companyId, periodId)?.id;
  // The run with a trial balance is followed by one that found nothing new. The row is 'var' again
  // and keeps the label of the run that brought the data.
  insertSourceSync(repo, { ...run, status: 'basarili', trialBalanceId, sourceLabel: 'Zirve 2026' });
  insertSourceSync(repo, { ...run, status: 'degisiklik_yok' });
  expect(await rowOf('program_baglantisi')).toMatchObject({ status: 'var', sourceLabel: 'Zirve 2026' });
});

test('the returns of a sole trader are whole without a corporate tax return', async () => {
  const { owner } = await liveSourceCore();
  const card = { code: 'ALI', name: 'Ali Kaya', companyType: 'SAHIS', bookType: 'bilanco' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Files one month's VAT return. The month is padded to two digits, so 3 becomes '2025-03'.
  const file = (month: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: `2025-${String(month).padStart(2, '0')}`,
      status: 'verildi',
      totals: { matrahMinor: 5 },
    });
  const status = async () =>
    (await owner.call('veriMerkezi.durum', { companyId, periodId })).rows.find(
      ({ key }) => key === 'beyanname',
    )?.status;
  // Eleven of twelve months leave the row partial. The twelfth completes it, with no corporate tax
  // return filed, because the company is a sole trader.
  for (let month = 1; month < 12; month++) await file(month);
  expect(await status()).toBe('kismi');
  await file(12);
  expect(await status()).toBe('var');
});

test('a single-entry book has rows of its own', async () => {
  const { owner } = await liveSourceCore();
  const { id: companyId } = await owner.call('companies.create', {
    code: 'AV',
    name: 'Avukat',
    companyType: 'SERBEST_MESLEK',
    bookType: 'serbest_meslek',
  });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const { rows, summary } = await owner.call('veriMerkezi.durum', { companyId, periodId });
  // The three rows that replace those of the balance-sheet books come first, and the first action
  // of each leads to the same screen.
  expect(rows.slice(0, 3).map(({ key, actions }) => [key, actions[0]?.route])).toEqual(
    ['defter_kayitlari', 'donem_ozeti', 'analiz'].map((key) => [key, '/analiz/serbest-meslek-ozeti']),
  );
  // This new company has no source of its own, so even the connection row is 'eksik'. With a
  // registered source, `empty` would be false.
  expect(summary.empty).toBe(true);
});

test('a year of which one month’s bank statement is there is only partly covered', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const repo = systemContext(core.database.db, TEST_TIME);
  // Bank, account, file and statement are saved in this order because each needs the id of the one
  // before. No file is read, so the dates are exactly those given.
  const bankId = saveWithHistory(banks, { name: 'Kuzey', shortName: 'Kuzey' }, repo).id;
  const account = { companyId, bankId, label: 'Vadesiz', currency: 'TRY' };
  const { id: bankAccountId } = saveWithHistory(bankAccounts, account, repo);
  // The `sha256` argument doubles as file name and storage key, so one letter is enough to tell
  // two statements apart.
  const addStatement = (sha256: string, periodStart: string, periodEnd: string) => {
    const facts = {
      purpose: 'ekstre',
      originalName: sha256,
      storageKey: sha256,
      sizeBytes: 1,
      mime: 'text/csv',
    } as const;
    const { id: fileId } = saveWithHistory(uploadedFiles, { ...facts, sha256 }, repo);
    const place = { companyId, bankAccountId, fileId, sha256, format: 'csv', currency: 'TRY' } as const;
    saveWithHistory(bankStatements, { ...place, periodStart, periodEnd }, repo);
  };
  const row = async () =>
    (await owner.call('veriMerkezi.durum', { companyId, periodId })).rows.find(
      ({ key }) => key === 'banka_ekstre',
    );
  // Touches January alone, which leaves February to December: 11 months, the first of them
  // February. The statement was saved after the year had ended, so all twelve months are due.
  addStatement('a', '2025-01-03', '2025-01-29');
  expect(await row()).toMatchObject({
    status: 'kismi',
    detail: expect.stringContaining('11 ayın ekstresi yok (ilki Şubat 2025)'),
  });
  // Stops a day short of the end of December. Touching a month is enough, so nothing is missing
  // any more.
  addStatement('b', '2025-02-01', '2025-12-30');
  expect((await row())?.status).toBe('var');
});
