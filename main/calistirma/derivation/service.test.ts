/*
 * Drives the derivation queue from loaded data to the estimates, node states and alerts that a
 * signed-in user reads back. Most tests start from `office`, whose helpers load rows, report the
 * change and wait until the queue is idle. That wait matters: a job runs apart from the call that
 * queued it, so an expectation holds only after `bosta()` has settled. Amounts named Minor are
 * hundredths of a lira, so 400 stands for 4,00.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { ledgerBatches, legalParameters, trialBalances } from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import {
  getDerivationQueueRow,
  startDerivationQueueAttempt,
} from '../../db/stores/beyanname/derivation-queue.ts';
import { startDerivationRun } from '../../db/stores/beyanname/derivation-runs.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { uploadLines } from '../../testing/test-picked-file.ts';
import { estimatedQuarter } from '../../testing/test-provisional-tax.ts';
import { TuretmeKuyrugu, turetmeKuyruguOf } from './queue/queue.ts';
import { resumeDerivation, TURETME_DENEME_SINIRI } from './queue/recovery.ts';
import { kalicilastir } from './queue/rows.ts';

/**
 * Sets up one company with a period of six months and a running queue. The queue exists only
 * because `turetme` is on; without it the helper throws at once, so no test waits on nothing.
 */
async function office(year = 2025) {
  const core = await testCore({ turetme: true });
  const books = testBooks(core.database);
  const { db } = books;
  const owner = await core.signedIn('sahip');
  const companyId = books.company('ADA').id;
  const period = books.period(companyId, year, 6);
  const scope = { companyId, periodId: period.id };
  const queue = turetmeKuyruguOf(db);
  if (!queue) throw new Error('Kuyruk yok.');
  /** A trial balance that counts as analysed, with this much calculated VAT against 1 lira deductible, or without VAT. */
  const load = (minute: number, calculatedMinor: number | null) => {
    // A higher `minute` makes the later balance: after `load(1)` and `load(2)` the second is the
    // one the estimates follow.
    const mizan = books.mizan(period, minute, { status: 'analiz_edildi' });
    // With 500 calculated, 191 holds 100 and 391 holds 500, so 400 is payable. With null the only
    // line is on account 100, so the balance has no VAT account at all.
    books.lines(mizan.id, [[calculatedMinor ? '191' : '100', 0]], { debitTotalMinor: 100 });
    if (calculatedMinor) books.lines(mizan.id, [['391', 0]], { creditTotalMinor: calculatedMinor });
    return mizan;
  };
  // Loading alone tells the queue nothing; this reports the change and returns the promise of an
  // idle queue, which the caller has to await.
  const changed = (turler: ['mizan' | 'muavin'] = ['mizan']) => {
    veriDegisti({ db }, { ...scope, turler });
    return queue.bosta();
  };
  // Estimates without a payable amount, such as Ba-Bs, show their total instead. A payable of 0
  // stays 0, since `??` gives way only to null and undefined.
  const listed = async () =>
    (await owner.call('beyanname.liste', { companyId })).map(({ status, totals }) => [
      status,
      totals.odenecekMinor ?? totals.toplamMinor,
    ]);
  // The states come in the order of the nodes, and tests pick them by position, so a node added or
  // moved shifts what they compare.
  const states = async () => (await owner.call('turetme.durum', scope)).dugumler.map(({ durum }) => durum);
  // What a queue needs to work on this same database, so that a test can build a second one as a
  // restart would. Its clock stands still at the test time, and its events go nowhere.
  const bag = {
    db,
    handle: core.database,
    emit: () => {},
    logger: core.deps.logger,
    clock: () => new Date(TEST_TIME),
    runtime: () => undefined,
  };
  return { core, books, owner, scope, queue, bag, load, changed, listed, states };
}

test('estimates follow the period’s current trial balance, back to an earlier one and to none', async () => {
  const { books, load, changed, listed, states } = await office();
  // Takes a balance out of the choice and waits for the estimates to follow. It needs the version
  // as well as the id, as saved by `load`.
  const reject = ({ id, version }: { id: string; version: number }) => {
    saveWithHistory(trialBalances, { id, version, status: 'reddedildi' }, books.repo);
    return changed();
  };
  const first = load(1, 500);
  await changed();
  expect(await listed()).toEqual([['turetilmis', 400]]);
  expect((await states()).slice(0, 3)).toEqual(['turetildi', 'turetildi', 'kaynak_gerekir']);
  // Each later balance replaces the first: 900 less 100 gives 800, and one without VAT accounts
  // removes the estimate rather than leaving the old 400 or showing a zero.
  for (const [calculated, shown] of [
    [900, [['turetilmis', 800]]],
    [null, []],
  ] as const) {
    const later = load(2, calculated);
    await changed();
    expect(await listed()).toEqual(shown);
    // With the later balance rejected, the first is current again, and its 500 less 100 gives 400
    // once more.
    await reject(later);
    expect(await listed()).toEqual([['turetilmis', 400]]);
  }
  // No usable balance is left now, so the estimate has to go too.
  await reject(first);
  expect(await listed()).toEqual([]);
});

test('a young source, each of whose accounts has one side only, still tells the VAT', async () => {
  const { books, scope, changed, listed } = await office();
  // The totals of 100 and 500 don't balance, and neither account below has moved on both sides.
  // The VAT is still read from them: 500 less 100 gives 400.
  const { id } = saveWithHistory(
    trialBalances,
    {
      ...scope,
      sourceType: 'sql',
      detectedKind: 'MIZAN',
      status: 'analiz_edildi',
      rowCount: 2,
      totalDebitMinor: 100,
      totalCreditMinor: 500,
    },
    books.repo,
  );
  books.lines(id, [['191', 100]], { debitTotalMinor: 100 });
  books.lines(id, [['391', 0]], { creditTotalMinor: 500, creditBalanceMinor: 500 });
  await changed();
  expect(await listed()).toEqual([['turetilmis', 400]]);
});

test('a file that prints turnovers beside the balances tells the VAT, though each account moved on one side only', async () => {
  const { core, scope, queue, listed } = await office();
  // Both sides add up to 13,00 here. The VAT is 2,00 on 391 less 1,00 on 191, so 1,00 or 100 in
  // hundredths.
  await uploadLines(core, scope, [
    'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
    '120;Alıcılar;12,00;0,00;12,00;0,00',
    '191;İndirilecek KDV;1,00;0,00;1,00;0,00',
    '320;Satıcılar;0,00;1,00;0,00;1,00',
    '391;Hesaplanan KDV;0,00;2,00;0,00;2,00',
    '600;Satışlar;0,00;10,00;0,00;10,00',
  ]);
  await queue.bosta();
  // Only the VAT estimate matters here; the file also has sales and other accounts, so further
  // estimates may stand in the list.
  expect(await listed()).toContainEqual(['turetilmis', 100]);
});

// Each case closes the same year, with sales of 100 and costs of 60, to a profit of 40. The first
// keeps it on 690; the second splits it into 30 on 590 and 10 of tax; the third has 40 on 590
// while 690 has turned over 100 on both sides.
test.each([
  ['on 690', ['690;Dönem Kârı;60;100;0;40']],
  [
    'on 590, after its tax',
    ['590;Dönem Net Kârı;0;30;0;30', '691;Vergi Karşılığı;10;10;0;0', '370;Karşılık;0;10;0;10'],
  ],
  [
    'on 590, with costs straight from class 7',
    ['590;Dönem Net Kârı;0;40;0;40', '690;Dönem Kârı;100;100;0;0'],
  ],
])('a year that was closed to a profit %s still tells its last quarter’s tax', async (_, result) => {
  const core = await testCore({ seeded: true, turetme: true, now: '2027-01-20T09:00:00Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  // The closing has left 600 and 770 with balances of zero, so those balances no longer tell the
  // profit; the turnovers and the result accounts do.
  const trialBalanceId = await uploadLines(core, { companyId, periodId }, [
    'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
    '102;Bankalar;140;60;80;0',
    '500;Sermaye;0;40;0;40',
    '600;Satışlar;100;100;0;0',
    '770;Genel Yönetim Giderleri;60;60;0;0',
    ...result,
  ]);
  const accepted = { acceptWarnings: true, warningReason: 'Kontrol edildi' };
  await owner.call('analiz.baslat', { trialBalanceId, jobId: 'is', ...accepted });
  await turetmeKuyruguOf(core.database.db)?.bosta();
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
  // In the second case 40,00 is the profit before tax, 30 plus 10, not the 30 that stands on 590.
  expect([estimate?.periodLabel, estimate?.totals.ticariKarMinor]).toEqual(['2026-Q4', 40_00]);
});

test('the VAT that last year’s other kind of books left over is carried into the new one', async () => {
  const { books, owner, queue } = await office();
  const card = { code: 'CAN', name: 'Can', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const [simple, january, last] = [
    books.period(companyId, 2023, 12),
    books.period(companyId, 2024, 1),
    books.period(companyId, 2025, 12),
  ];
  // The year 2023 is kept as a simple summary and leaves 15,00 of deductible VAT over.
  const vat = { vatCalculatedMinor: 0, vatDeductibleMinor: 15_00 };
  await owner.call('defter.ozetKaydet', { companyId, periodId: simple.id, span: 'yil', ...vat });
  // Each period is settled before the next is loaded, because a later one reads what the earlier
  // ones left.
  for (const [period, deductible, calculated] of [
    [january, 2_00, 20_00],
    [books.period(companyId, 2024, 12), 9_00, 2_00],
  ] as const) {
    const { id } = books.mizan(period, 1, { status: 'analiz_edildi' });
    books.lines(id, [['191', deductible]], { debitTotalMinor: deductible });
    books.lines(id, [['391', -calculated]], { creditTotalMinor: calculated });
    veriDegisti({ db: books.db }, { companyId, periodId: period.id, turler: ['mizan'] });
    await queue.bosta();
  }
  const estimates = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  // January owes 20,00 less its own 2,00 and the 15,00 carried from 2023, which leaves 3,00.
  expect(estimates.find(({ periodLabel }) => periodLabel === '2024-01')?.totals.odenecekMinor).toBe(3_00);
  const sale = { kind: 'gelir', documentType: 'fatura', description: 'Satış', collected: true } as const;
  const amounts = { amountMinor: 150_00, vatRate: '0.2', vatMinor: 30_00, withholdingMinor: 0 };
  const place = { companyId, periodId: last.id };
  await owner.call('defter.kayitEkle', {
    ...place,
    rows: [{ ...sale, ...amounts, entryDate: '2025-01-10' }],
  });
  const { summary } = await owner.call('defter.ozet', place);
  // The twelve months of 2024 add 9,00 less 2,00 to the 15,00 from 2023, so 22,00 is carried into
  // 2025. The sale's 30,00 less that leaves 8.
  expect(summary?.vat.payable.value).toBe('8');
});

test('a company that was founded amid a month files that month’s VAT return', async () => {
  const { books, owner, queue } = await office();
  const { id: companyId } = books.company('CAN');
  // The period begins on the 10th, yet its estimate must bear the label of the whole month,
  // 2025-11.
  const days = { year: 2025, interimMonths: 1, startDate: '2025-11-10', endDate: '2025-11-30' };
  const period = await owner.call('periods.create', { companyId, ...days });
  const { id } = books.mizan({ ...period, archivedFrom: null, note: null }, 1, { status: 'analiz_edildi' });
  books.lines(id, [['391', 0]], { creditTotalMinor: 500 });
  veriDegisti({ db: books.db }, { companyId, periodId: period.id, turler: ['mizan'] });
  await queue.bosta();
  const estimates = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  expect(estimates.map(({ periodLabel }) => periodLabel)).toEqual(['2025-11']);
});

test('a quarter carries on at least what its books tell, as long as none of them told an opening', async () => {
  const { books, owner, queue } = await office();
  const { id: companyId } = books.company('CAN');
  for (const [from, to] of [
    ['2025-04-01', '2025-06-30'],
    ['2025-07-01', '2025-09-30'],
  ] as const) {
    const period = books.periodOfDays(companyId, from, to);
    const { id } = books.mizan(period, 1, { status: 'analiz_edildi' });
    books.lines(id, [['190', 200]], { debitTotalMinor: 200 });
    // 191 and 391 are closed to zero, so only their turnovers show the quarter's VAT: 500 less 300
    // leaves the 200 that stands on 190.
    books.lines(id, [['191', 0]], { debitTotalMinor: 500, creditTotalMinor: 500 });
    books.lines(id, [['391', 0]], { debitTotalMinor: 300, creditTotalMinor: 300 });
    books.lines(id, [['360.01', 0]], { accountName: 'Ödenecek KDV' });
    books.lines(id, [['600', -1500]], { creditTotalMinor: 1500 });
    veriDegisti({ db: books.db }, { companyId, periodId: period.id, turler: ['mizan'] });
    await queue.bosta();
  }
  const estimates = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  const last = estimates.find(({ periodLabel }) => periodLabel === '2025-Q3');
  // The 200 of the second quarter and the 200 of the third make 400. It is marked 'kismi' because
  // an opening that no book told could make it higher.
  expect(last).toMatchObject({
    totals: { devredenMinor: 400 },
    turetme: { alanDurumlari: { devredenMinor: 'kismi' } },
  });
});

test('last year’s loss lowers the provisional tax that is estimated from the books: that of its own books, then that of its return', async () => {
  const core = await testCore({ turetme: true, seeded: true, now: '2026-05-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const estimated = await estimatedQuarter(core, owner, companyId, 2026);
  expect(await estimated()).toBe(250_00);
  const last = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Sales of 100 against costs of 500 make a loss of 400 for 2025. A quarter of that is 100, which
  // brings the tax from 250 down to 150.
  const rows = [
    { accountCode: '500', credit: '1000' },
    { accountCode: '102', debit: '600' },
    { accountCode: '770', debit: '500' },
    { accountCode: '600', credit: '100' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId: last.id, rows });
  expect(await estimated()).toBe(150_00);
  const totals = { ticariKarMinor: -600_00 };
  const filed = { kind: 'kurumlar', periodLabel: '2025', status: 'verildi', totals } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed });
  // The filed loss of 600 takes the place of the 400 from the books and isn't added to it: 250
  // less 150 gives 100.
  expect(await estimated()).toBe(100_00);
});

test('a loaded draft is analysed by itself, and the same input isn’t derived twice', async () => {
  const { owner, scope, queue } = await office();
  const rows = [
    { accountCode: '100', debit: '5' },
    { accountCode: '500', credit: '5' },
  ];
  await owner.call('analizYukleme.elleGiris', { ...scope, rows });
  // Asked before the wait, while the job is still queued; after `bosta()` this would no longer
  // hold.
  expect(await owner.call('turetme.durum', scope)).toMatchObject({ kuyrukta: true });
  await queue.bosta();
  expect(await owner.call('analiz.calistirmalar', { companyId: scope.companyId })).toHaveLength(1);
  // This job covers the whole company and isn't forced, so each node finds its input unchanged and
  // skips. The set folds the results into one value, and an empty list would fail the comparison.
  const again = await queue.ekle({ ...scope, periodId: null, turler: ['mizan'] });
  expect(new Set(again.map(({ durum }) => durum))).toEqual(new Set(['atlandi']));
});

test('what was loaded just before a restore that fails is analysed afterwards', async () => {
  const core = await testCore({ turetme: true, onDisk: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const { entry } = await owner.call('yedek.createNow', {});
  const opened = await owner.call('yedek.open', { source: { entryId: entry.id } });
  const temporary = join(core.paths.backupDir, 'gecici');
  // Spoils the unpacked copy after the backup was opened, so that opening succeeds and only the
  // restore fails.
  for (const name of readdirSync(temporary)) writeFileSync(join(temporary, name, 'zevra.sqlite'), 'bozuk');
  const rows = [
    { accountCode: '100', debit: '5' },
    { accountCode: '500', credit: '5' },
  ];
  // Nothing waits for the queue between this load and the restore, so its job can still be due
  // when the restore begins. A failed restore must not lose it.
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const token = opened.status === 'ok' ? opened.token : '';
  await expect(owner.call('yedek.restore', { token, reason: 'Deneme yapılıyor' })).rejects.toThrow('duruyor');
  await turetmeKuyruguOf(core.database.db)?.bosta();
  expect(await owner.call('analiz.calistirmalar', { companyId })).toHaveLength(1);
});

test('a merged job derives what each of its requests may and would', async () => {
  const { core, scope, queue, load, books } = await office();
  load(1, 500);
  const { user } = await core.signedIn('izleyici', { modules: ['analiz'] });
  const kullanici = { user, izin: () => true };
  // Not awaited, so that the second request meets the first while it still waits, and both end up
  // in one queue row.
  void queue.ekle({ ...scope, turler: ['mizan'], kullanici });
  const results = queue.ekle({ ...scope, dugumler: ['beyanname_kdv'], zorla: true });
  expect(getDerivationQueueRow(books.db, scope.companyId, scope.periodId)).toMatchObject({
    turlerJson: '["mizan"]',
    dugumlerJson: '["beyanname_kdv"]',
  });
  expect((await results).map(({ durum }) => durum)).toEqual([
    'basarili',
    'basarili',
    'basarisiz',
    'basarisiz',
    'basarili',
  ]);
  // A stopped queue answers a new request with an empty list; it neither rejects nor leaves the
  // caller waiting.
  await queue.durdur();
  expect(await queue.ekle(scope)).toEqual([]);
});

test('Ba-Bs is estimated from the ledger’s customers and suppliers, and goes with it', async () => {
  // The year is 2023 because Ba-Bs no longer applies to 2025.
  const { books, scope, changed, listed } = await office(2023);
  const limit = {
    code: 'BA_BS_BILDIRIM_HADDI',
    category: 'vuk',
    name: 'Had',
    valueType: 'tutar',
    value: '5',
  } as const;
  saveWithHistory(
    legalParameters,
    { ...limit, validFrom: '2020-01-01', basis: '', status: 'onayli', enteredBy: 'sistem' },
    books.repo,
  );
  const { id, version } = books.ledger(scope.companyId, 0, { periodId: scope.periodId });
  const entry = { txDate: '2023-02-01', accountCode: '120.01', debitMinor: 1, creditMinor: 0 };
  // All 4001 rows are of 1 each and belong to one customer, so the total of 4001 shows that none
  // was left out.
  insertLedgerEntries(
    books.db,
    id,
    Array.from({ length: 4001 }, (_, rowNo) => ({ ...entry, rowNo })),
  );
  // The period ends in June.
  insertLedgerEntries(books.db, id, [{ ...entry, rowNo: 4001, txDate: '2023-07-01', debitMinor: 900 }]);
  await changed(['muavin']);
  // The July entry of 900 lies after the period; counted, it would make 4901.
  expect(await listed()).toEqual([['turetilmis', 4001]]);
  // A long ledger comes in files for groups of accounts.
  const suppliers = books.ledger(scope.companyId, 1, { periodId: scope.periodId });
  // The row also takes the debit of 1 from `entry`, but the supplier's estimate is 700, the credit
  // alone.
  insertLedgerEntries(books.db, suppliers.id, [
    { ...entry, rowNo: 0, accountCode: '320.01', creditMinor: 700 },
  ]);
  await changed(['muavin']);
  // `sort()` without a comparator compares as text, so 4001 comes before 700.
  expect((await listed()).map(([, minor]) => minor).sort()).toEqual([4001, 700]);
  // Both batches must go: each alone would still carry an estimate.
  for (const batch of [{ id, version }, suppliers])
    saveWithHistory(ledgerBatches, { ...batch, status: 'arsiv' }, books.repo);
  await changed(['muavin']);
  expect(await listed()).toEqual([]);
});

test.each([
  [2023, 'kaynak_gerekir'],
  [2025, 'uygulanmaz'],
])('without a ledger, Ba-Bs of %i is %s', async (year, state) => {
  const { states } = await office(year);
  // Ba-Bs is the fifth node, hence index 4.
  expect((await states())[4]).toBe(state);
});

test('interrupted work is taken up at the next start, unless it was cut off too often', async () => {
  const { books, owner, scope, queue, bag, load, listed } = await office();
  // Loaded without reporting the change, so nothing is derived from it before the first restart.
  load(1, 500);
  // Leaves the database as a process that died would: a stored job, one counted attempt for each
  // crash and a run that never ended. A new queue then takes it up.
  const restartAfter = async (crashes: number) => {
    kalicilastir(bag, { ...scope, dugumler: ['analiz'] });
    for (let crash = 0; crash < crashes; crash++)
      startDerivationQueueAttempt(books.repo, scope.companyId, scope.periodId);
    startDerivationRun(books.repo, { ...scope, node: 'beyanname_kdv', fingerprint: 'x', trigger: 'veri' });
    const next = new TuretmeKuyrugu(bag, 0);
    resumeDerivation(bag, next);
    await next.bosta();
    return [await listed(), listUnresolvedAlerts(books.db, ['veri']).map(({ title }) => title)];
  };
  // With the attempts at the limit the job isn't run again: there is no estimate, and an alert
  // names the company and period.
  expect(await restartAfter(TURETME_DENEME_SINIRI)).toEqual([[], ['Türetme durduruldu: ADA · 2025/6']]);
  // A retry by hand lifts the stop, so the next restart, after a single crash, derives the 400 and
  // leaves no alert open.
  await owner.call('turetme.yenidenDene', { ...scope, dugum: 'beyanname_muhtasar' });
  await queue.bosta();
  expect(await restartAfter(1)).toEqual([[['turetilmis', 400]], []]);
});
