/*
 * Runs the data health matrix through the service calls that a signed-in user makes, against a
 * test database. The first test follows readiness, stale analyses, last arrivals and access; the
 * second checks how returns fall into periods; the third checks that the matrix and newerDraft
 * agree about an outdated analysis. Each test builds its own core, but the steps inside a test
 * build on one another, so their order matters.
 */
import { expect, test } from 'vitest';
import { newerDraft } from '#shared/analiz/newer-draft.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bookEntries, companies } from '../../db/schema/index.ts';
import { insertSourceSync } from '../../db/stores/kaynak/source-syncs.ts';
import { jobId, liveSourceCore } from '../../testing/sql/live-source.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';

test('a period is ready with an analysis of its newest trial balance, or with books where there is none', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const books = testBooks(core.database);
  const ada = books.company('ADA');
  // 2025 is to end up ready and 2024 stale, while 2023 below gets no data at all. Together they
  // give the summary's counts: three periods, one ready, one old analysis, one lacking required
  // data.
  const [ready, stale] = [books.period(ada.id, 2025), books.period(ada.id, 2024)];
  books.period(ada.id, 2023);
  books.run(books.mizan(ready, 1), 2);
  books.run(books.mizan(stale, 1), 2);
  // This trial balance, at 3, comes after the run at 2, so the analysis of 2024 is of an older
  // one. In 2025 nothing follows the run.
  books.mizan(stale, 3);
  books.journalImport(ready);
  // A company with this book type needs no trial balance: its recorded entry fills the defter
  // cell, and mizan becomes 'gerekmez'. Its period is still not ready, because no analysis has
  // been run.
  const shop = saveWithHistory(companies, { code: 'CAN', name: 'Can', bookType: 'isletme' }, books.repo);
  const year = books.period(shop.id, 2025);
  const entry = { companyId: shop.id, periodId: year.id, entryDate: '2025-01-05', description: 'Satış' };
  saveWithHistory(
    bookEntries,
    { ...entry, documentType: 'fatura', kind: 'gelir', amountMinor: 100, source: 'elle' },
    books.repo,
  );

  const { sirketler } = await owner.call('veriSagligi.matris', {});
  expect(sirketler).toMatchObject([
    {
      code: 'ADA',
      ozet: '3 dönemden 1 tanesi hazır; 1 hücredeki analiz eski; 1 dönemde zorunlu veri (mizan, analiz ya da defter kaydı) eksik.',
      donemler: [
        {
          etiket: '2025',
          hazir: true,
          hucreler: { yevmiye: { durum: 'var' }, defter: { durum: 'gerekmez' } },
        },
        { etiket: '2024', hazir: false, hucreler: { analiz: { durum: 'bayat' } } },
        { etiket: '2023', hazir: false, hucreler: { mizan: { durum: 'yok' } } },
      ],
      kaynaklar: [{ programAdi: 'Zirve' }],
      sonAktarim: null,
    },
    {
      donemler: [{ hazir: false, hucreler: { mizan: { durum: 'gerekmez' }, defter: { durum: 'var' } } }],
    },
  ]);

  const [source] = sirketler[0]?.kaynaklar ?? [];
  if (!source) throw new Error('Kaynak yok.');
  const sync = { companyId: ada.id, dataSourceId: source.id, kind: 'mizan' } as const;
  insertSourceSync(books.repo, {
    ...sync,
    status: 'basarili',
    startedAt: '2026-01-02',
    finishedAt: '2026-01-03',
  });
  // A later sync that failed must not move the last arrival, which stays at the successful one's
  // 2026-01-03.
  insertSourceSync(books.repo, { ...sync, status: 'hata', startedAt: '2026-01-05' });
  const again = await owner.call('veriSagligi.matris', { companyId: ada.id });
  expect(again.sirketler).toMatchObject([{ code: 'ADA', sonAktarim: '2026-01-03' }]);

  const shopAnalysis = async () =>
    (await owner.call('veriSagligi.matris', { companyId: shop.id })).sirketler[0]?.donemler[0]?.hucreler
      .analiz;
  // For this company the analysis comes from its book entries, so running the book is what fills
  // the analiz cell.
  await owner.call('defter.calistir', { companyId: shop.id, periodId: year.id, span: 'yil' });
  expect(await shopAnalysis()).toMatchObject({ durum: 'var' });
  // The far-future updated_at puts the change after the run just made, whatever the test clock
  // says, and so the analysis turns stale.
  core.database.sqlite.exec("UPDATE book_entries SET status = 'iptal', updated_at = '2099-01-01'");
  expect(await shopAnalysis()).toMatchObject({ durum: 'bayat' });

  // The year's book goes on through its periods.
  await owner.call('periods.create', { companyId: shop.id, year: 2025, interimMonths: 3 });
  // Takes back the cancellation made above, so that the entry is active when the periods count it.
  core.database.sqlite.exec("UPDATE book_entries SET status = 'aktif'");
  const shopBooks = async () =>
    (await owner.call('veriSagligi.matris', { companyId: shop.id })).sirketler[0]?.donemler.map(
      ({ hucreler }) => hucreler.defter.kunye,
    );
  // The single entry of 2025-01-05 lies both in the whole year and in its first three months, so
  // each period shows it.
  expect(await shopBooks()).toEqual(['1 kayıt', '1 kayıt']);

  // The clerk asks without a companyId, and ADA must still be absent because only the shop is in
  // the clerk's scope.
  const clerk = await core.signedIn('personel', { allCompanies: false, companyIds: [shop.id] });
  expect((await clerk.call('veriSagligi.matris', {})).sirketler).toMatchObject([{ code: 'CAN' }]);
});

test('a period has the returns of its months, also those that were entered before it', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // A return is filed by its label alone, with no period named, so the matrix has to work out from
  // the label where it belongs.
  const file = (kind: 'kdv1' | 'gecici' | 'kurumlar', periodLabel: string) =>
    owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals: {} });
  // Filed while the company has no period yet; the 2025 period created next must still pick it up.
  await file('kurumlar', '2025');
  for (const [year, interimMonths] of [
    [2024, 12],
    [2025, 6],
    [2025, 12],
  ] as const)
    await owner.call('periods.create', { companyId, year, interimMonths });
  await file('kdv1', '2025-06');
  await file('gecici', '2025-Q3');
  const [company] = (await owner.call('veriSagligi.matris', { companyId })).sirketler;
  const found = company?.donemler.map(({ etiket, hucreler }) => [etiket, hucreler.beyanname.kunye]);
  // The full year holds the annual return, June and the third quarter, which makes 3. The
  // six-month period holds only June, since the third quarter ends in September and the annual
  // return covers twelve months. 2024 has none.
  expect(Object.fromEntries(found ?? [])).toEqual({
    '2025': '3 beyanname',
    '2025 (6 aylık)': '1 beyanname',
    '2024': undefined,
  });
});

test('an analysis of an older trial balance is offered to be renewed where it is called old', async () => {
  const { core, owner, companyId, periodId, map, sync } = await liveSourceCore(undefined, { seeded: true });
  await map();
  const { trialBalanceId } = await sync();
  // The clock moves between the syncs and the run, so the second trial balance is from 09:10 and
  // the analysis from 09:20.
  core.setNow('2026-01-15T09:10:00.000Z');
  const { trialBalanceId: newest } = await sync(true);
  core.setNow('2026-01-15T09:20:00.000Z');
  const accepted = { acceptWarnings: true, warningReason: 'Deneme' };
  // Analyses the first trial balance although a second exists. The run is later than both, yet its
  // cell must read 'bayat': what counts is which trial balance was analysed, not when.
  await owner.call('analiz.baslat', { trialBalanceId: trialBalanceId ?? '', jobId, ...accepted });
  const { sirketler } = await owner.call('veriSagligi.matris', {});
  expect(sirketler[0]?.donemler[0]?.hucreler.analiz.durum).toBe('bayat');
  const runs = await owner.call('analiz.calistirmalar', { companyId });
  const drafts = await owner.call('analizYukleme.liste', { companyId, periodId });
  expect(newerDraft(drafts, runs, periodId)?.id).toBe(newest);
  // Drafts whose totals are zero, or that were detected as a return, are not offered for a renewed
  // analysis, even when they are the newest.
  const closed = drafts.map((draft) => ({ ...draft, totalDebitMinor: 0, totalCreditMinor: 0 }));
  const returns = drafts.map((draft) => ({ ...draft, detectedKind: 'BEYANNAME' }));
  expect([closed, returns].map((others) => newerDraft(others, runs, periodId))).toEqual([
    undefined,
    undefined,
  ]);
});
