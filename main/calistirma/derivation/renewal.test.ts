/*
 * Runs the automatic derivation on a test core and checks what it leaves behind: estimated
 * returns, analysis runs, findings and notes. A test puts books in place, directly or through the
 * API, then lets a change, a scan or a retry set the queue to work, and reads the outcome through
 * the API or the database. Between the two it has to wait for queue.bosta(), or it would read the
 * state from before the derivation. Amounts whose names end in Minor are in hundredths, so
 * 80_000_00 stands for 80,000.00.
 */
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import {
  argeIncentiveRuns,
  argePersonnel,
  bankAccounts,
  declarations,
  derivationRuns,
  fiscalPeriods,
  trialBalances,
} from '../../db/schema/index.ts';
import { listAnalysisRuns } from '../../db/stores/analiz/analysis-runs.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { turetmeKuyruguOf } from './queue/queue.ts';

/**
 * Each call builds its own core, database and company, so tests and repeated loads within one test
 * share no state. The helpers returned here all work on that one company.
 */
async function office() {
  const core = await testCore({ turetme: true });
  const books = testBooks(core.database);
  const { db } = books;
  const owner = await core.signedIn('sahip');
  const companyId = books.company('ADA').id;
  const queue = turetmeKuyruguOf(db);
  if (!queue) throw new Error('Kuyruk yok.');
  type Period = ReturnType<typeof books.period>;
  // Announces that the period's trial balance changed and hands back the wait for the queue, so a
  // caller that awaits it sees the finished result.
  const changed = ({ id: periodId }: Period) => {
    veriDegisti({ db }, { companyId, periodId, turler: ['mizan'] });
    return queue.bosta();
  };
  /** A trial balance that counts as analysed: movements of 391 and 191, and what 190 carries forward. */
  const vatBooks = (period: Period, minute: number, [calculated, deductible, carried]: number[]) => {
    // The minute tells apart several trial balances of one period; the tests rely on the later one
    // taking the place of the earlier. VAT is read from the turnovers, as the balances of 391 and
    // 191 are 0 here. Without a carried amount, 190 has a balance of 0.
    const mizan = books.mizan(period, minute, { status: 'analiz_edildi' });
    books.lines(mizan.id, [['391', 0]], { rowNo: 1, creditTotalMinor: calculated });
    books.lines(mizan.id, [['191', 0]], { rowNo: 2, debitTotalMinor: deductible });
    books.lines(mizan.id, [['190', carried ?? 0]], { rowNo: 3, debitTotalMinor: carried });
    return mizan;
  };
  // Only estimates of kind kdv1 pass, as pairs of label and amount due. A filed or archived return
  // is left out, so an empty list means that no estimate stands.
  const payable = async () =>
    (await owner.call('beyanname.liste', { companyId })).flatMap(({ kind, status, periodLabel, totals }) =>
      kind === 'kdv1' && status === 'turetilmis' ? [[periodLabel, totals.odenecekMinor]] : [],
    );
  /** Its balances are those of the turnovers alone, unless an account is said to have opened with one. */
  const load = (period: Period, rows: [code: string, debit: number, credit: number, opened?: number][]) => {
    // The totals in the head are fixed at 1000 on both sides, whatever the rows add up to.
    const { id } = books.mizan(period, 0, { totalDebitMinor: 1000, totalCreditMinor: 1000 });
    for (const [accountCode, debitTotalMinor, creditTotalMinor, opened = 0] of rows) {
      // A positive balance is a debit and a negative one a credit. A row of 0 debit and 100 credit
      // gives -100, which is stored as 0 on the debit side and 100 as creditBalanceMinor. With 350
      // opened and 150 debited the balance is 500.
      const balance = opened + debitTotalMinor - creditTotalMinor;
      books.lines(id, [[accountCode, Math.max(0, balance)]], {
        accountName: 'Ücret gelir vergisi',
        debitTotalMinor,
        creditTotalMinor,
        creditBalanceMinor: Math.max(0, -balance),
      });
    }
  };
  // Asks for both estimates of a period by way of the user's retry, so the test needs no change
  // event. The requests go out together, and the wait covers the work of both.
  const estimates = async (period: { id: string }) => {
    await Promise.all(
      (['beyanname_muhtasar', 'beyanname_kdv'] as const).map((dugum) =>
        owner.call('turetme.yenidenDene', { companyId, periodId: period.id, dugum }),
      ),
    );
    await queue.bosta();
  };
  return { core, books, db, owner, companyId, queue, changed, vatBooks, payable, load, estimates };
}

// The quarter's own VAT is 500,000 - 420,000 = 80,000 throughout. Only what the year before
// carries forward on 190 moves the result.
test('an estimate follows the year before, whenever that comes, changes or goes', async () => {
  const { books, companyId, changed, vatBooks, payable } = await office();
  const [last, first] = [books.period(companyId, 2025), books.period(companyId, 2026, 3)];
  saveWithHistory(fiscalPeriods, { id: last.id, version: last.version, endDate: '2025-12-31' }, books.repo);
  saveWithHistory(fiscalPeriods, { id: first.id, version: first.version, endDate: '2026-03-31' }, books.repo);
  // Picks the quarter by its label, because the year before may have an estimate in the same list.
  const quarter = async () => (await payable()).find(([label]) => label === '2026-Q1')?.[1];
  vatBooks(first, 1, [500_000_00, 420_000_00]);
  await changed(first);
  expect(await quarter()).toBe(80_000_00);
  // The signal names only the year before, yet the quarter has to follow: 80,000 - 15,000 =
  // 65,000.
  vatBooks(last, 2, [0, 0, 15_000_00]);
  await changed(last);
  expect(await quarter()).toBe(65_000_00);
  // A later trial balance of the same year replaces the first: 80,000 - 40,000 = 40,000.
  const corrected = vatBooks(last, 3, [0, 0, 40_000_00]);
  await changed(last);
  expect(await quarter()).toBe(40_000_00);
  // Once the later one is rejected, the earlier trial balance counts again and its 15,000 brings
  // the quarter back to 65,000.
  saveWithHistory(
    trialBalances,
    { id: corrected.id, version: corrected.version, status: 'reddedildi' },
    books.repo,
  );
  await changed(last);
  expect(await quarter()).toBe(65_000_00);
});

// Two scans over the same wrong amount. The first must leave it alone because nothing in the
// inputs changed; the second must replace it because the run seems to come from another engine
// version.
test('what an earlier version of the program estimated is calculated anew', async () => {
  const { books, db, companyId, queue, changed, vatBooks, payable } = await office();
  const period = books.period(companyId, 2026, 3);
  vatBooks(period, 1, [500_000_00, 420_000_00]);
  await changed(period);
  const [right] = await payable();
  // Written past the history and without a signal, so the derivation has no way to notice it.
  // There is no condition: each declaration in this database gets the amount 1.
  db.update(declarations).set({ totalsJson: '{"odenecekMinor":1}' }).run();
  queue.gozdenGecir(companyId);
  await queue.bosta();
  // Shows that the scan skips a run whose fingerprint still fits. Without this step the last check
  // couldn't tell a renewal by version from one that happens at every scan.
  expect(await payable()).not.toContainEqual(right);
  // Works only as long as the fingerprint holds the engine version as plain text. Otherwise
  // nothing would be replaced and the last check would fail.
  db.update(derivationRuns)
    .set({ inputFingerprint: sql`replace(input_fingerprint, ${ENGINE_VERSION}, '0')` })
    .run();
  queue.gozdenGecir(companyId);
  await queue.bosta();
  expect(await payable()).toEqual([right]);
});

// The gain is 1,000.00 and the tax of a sole trader 150.00, which is 15%. The change to LTD takes
// effect on 2026-01-01, after the period's end on 2025-09-30, so the amount has to stay.
test('a sole trader’s provisional tax keeps his rate after he became a company', async () => {
  const { books, owner, companyId, changed } = await office();
  const become = async (companyType: 'SAHIS' | 'LTD', companyTypeSince?: string) => {
    // The card is read anew for each change, since the update sends all of it back and the first
    // update has already altered it.
    const card = await owner.call('companies.get', { id: companyId });
    await owner.call('companies.update', { ...card, companyType, companyTypeSince });
  };
  await become('SAHIS');
  const period = books.period(companyId, 2025, 9);
  const days = { startDate: '2025-01-01', endDate: '2025-09-30' };
  saveWithHistory(fiscalPeriods, { id: period.id, version: period.version, ...days }, books.repo);
  const mizan = books.mizan(period, 1, { status: 'analiz_edildi' });
  // Positive amounts are debits and negative ones credits: 1,000.00 in cash against 1,000.00 of
  // sales, with no cost to lessen the gain.
  books.lines(mizan.id, [
    ['100', 1_000_00],
    ['600', -1_000_00],
  ]);
  const estimated = async () => {
    // Signals a change before reading, so that the second reading would show a new rate if the
    // company's present type were used.
    await changed(period);
    const returns = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return returns.map(({ totals }) => totals.hesaplananMinor);
  };
  expect(await estimated()).toEqual([150_00]);
  await become('LTD', '2026-01-01');
  expect(await estimated()).toEqual([150_00]);
});

test.each([
  [0, 220_00],
  [10_00, 250_00],
])(
  'a quarter’s estimate takes off what a bank withheld where the year before left %d on 193',
  async (left, due) => {
    const { books, owner, companyId, changed } = await office();
    // Serves for both periods: twelve months for the year before, three for the quarter. It
    // returns only after the queue is idle.
    const load = async (year: number, months: number, withheld: number) => {
      const period = books.period(companyId, year, months);
      const days = { startDate: `${year}-01-01`, endDate: months === 3 ? `${year}-03-31` : `${year}-12-31` };
      saveWithHistory(fiscalPeriods, { id: period.id, version: period.version, ...days }, books.repo);
      const mizan = books.mizan(period, 1, { status: 'analiz_edildi' });
      const cash = { debitTotalMinor: 1_000_00, creditTotalMinor: withheld + 1 };
      books.lines(mizan.id, [['100', 1_000_00 - withheld]], cash);
      // The quarter books its 1,000.00 as sales, which makes the profit. The year before books it
      // as capital, so that it has no income and differs only in what it leaves on 193.
      books.lines(mizan.id, [[months === 3 ? '600' : '500', -1_000_00]], { rowNo: 2 });
      const values = { rowNo: 3, accountName: 'Mevduat stopajı', debitTotalMinor: withheld };
      books.lines(mizan.id, [['193', withheld]], values);
      await changed(period);
    };
    // The year before comes first, so its balance on 193 is already there when the quarter is
    // estimated.
    await load(2025, 12, left);
    await load(2026, 3, 30_00);
    const returns = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    expect(returns.find(({ periodLabel }) => periodLabel === '2026-Q1')?.totals.odenecekMinor).toBe(due);
  },
);

// The same amounts as in the test above, but here the company has no earlier period. What was left
// on 193 can be known only from the opening voucher in the ledger.
test.each([
  [0, 220_00],
  [10_00, 250_00],
])(
  'a client’s first estimate does so where the ledger’s opening voucher has %d on 193',
  async (left, due) => {
    const { books, owner, companyId, changed } = await office();
    const period = books.period(companyId, 2026, 3);
    const days = { startDate: '2026-01-01', endDate: '2026-03-31' };
    saveWithHistory(fiscalPeriods, { id: period.id, version: period.version, ...days }, books.repo);
    const { id } = books.ledger(companyId, 0, { periodStart: days.startDate, periodEnd: days.endDate });
    // The three lines cancel out for either case: with 10.00 left they are 40.00 + 10.00 - 50.00 =
    // 0.
    const opening = [
      ['100', 50_00 - left],
      ['193', left],
      ['500', -50_00],
    ] as const;
    // Turns each signed amount into the two columns of a ledger entry: -50.00 becomes 0 debit and
    // 50.00 credit. The entries are dated on the first day of the period.
    insertLedgerEntries(
      books.db,
      id,
      opening.map(([accountCode, net], rowNo) => ({
        rowNo,
        txDate: days.startDate,
        accountCode,
        description: 'Açılış fişi',
        debitMinor: Math.max(net, 0),
        creditMinor: Math.max(-net, 0),
      })),
    );
    const mizan = books.mizan(period, 1, { status: 'analiz_edildi' });
    // The trial balance is the same in both cases, so only the voucher can make the results
    // differ. It balances as 1,020.00 + 30.00 = 50.00 + 1,000.00.
    books.lines(mizan.id, [['100', 1_020_00]], { debitTotalMinor: 1_020_00, creditTotalMinor: 1 });
    books.lines(
      mizan.id,
      [
        ['500', -50_00],
        ['600', -1_000_00],
      ],
      { rowNo: 2 },
    );
    books.lines(mizan.id, [['193', 30_00]], {
      rowNo: 3,
      accountName: 'Mevduat stopajı',
      debitTotalMinor: 30_00,
    });
    await changed(period);
    const returns = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    expect(returns.find(({ periodLabel }) => periodLabel === '2026-Q1')?.totals.odenecekMinor).toBe(due);
  },
);

// Follows one estimate of 500 - 100 = 400 through filing and archiving. It gives way to a filed
// return and comes back when that is archived, but stays away when the user archives the estimate
// itself.
test('an estimate comes back when the return in its place is archived, not when its user archived it', async () => {
  const { core, books, owner, companyId, queue, changed, vatBooks, payable } = await office();
  // Sets the clock to a day after January has ended.
  core.setNow('2026-02-20T09:00:00.000Z');
  const period = books.period(companyId, 2026, 1);
  saveWithHistory(
    fiscalPeriods,
    { id: period.id, version: period.version, endDate: '2026-01-31' },
    books.repo,
  );
  vatBooks(period, 1, [500, 100]);
  await changed(period);
  // Archives the one return that has the given status, then waits and tells which estimates stand.
  // It throws if there is none, so a step can't pass without having archived anything.
  const archive = async (status: string) => {
    const live = (await owner.call('beyanname.liste', { companyId })).find((row) => row.status === status);
    if (!live) throw new Error(`${status} yok.`);
    const { id, version } = live;
    await owner.call('beyanname.sil', { id, version, status: 'arsiv', reason: 'Yanlış kayıt' });
    await queue.bosta();
    return payable();
  };
  // Files a return for the same month and kind, with an amount of 1 that can't be mistaken for the
  // estimate of 400.
  const file = async () => {
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: '2026-01',
      status: 'verildi',
      totals: { odenecekMinor: 1 },
    });
    await queue.bosta();
    return payable();
  };
  const estimate = [['2026-01', 400]];
  expect(await payable()).toEqual(estimate);
  expect(await file()).toEqual([]);
  // What was filed needs no estimate again.
  const derived = () =>
    books.db
      .select()
      .from(derivationRuns)
      .all()
      .map(({ id, version }) => [id, version]);
  // Ids with versions show both a new run and a rewrite of an old one, so equality means that the
  // signal caused no derivation to be saved.
  const before = derived();
  await changed(period);
  expect([await payable(), derived()]).toEqual([[], before]);
  expect(await archive('verildi')).toEqual(estimate);
  // With no filed return in its place the estimate could stand, but the user put it away, and the
  // derivation respects that.
  expect(await archive('turetilmis')).toEqual([]);
  // Filing once more and archiving that return brings the estimate back, although the user had
  // archived the earlier one.
  await file();
  expect(await archive('verildi')).toEqual(estimate);
  // None is left that says that a real one took its place.
  expect(await owner.call('beyanname.liste', { companyId })).toHaveLength(1);
});

/** Cash that went below zero, and a customer who owes more each year. */
const yearBooks = (year: number) => [
  { accountCode: '100', credit: `${year - 2000}` },
  { accountCode: '120', debit: `${(year - 2000) * 10}` },
  { accountCode: '500', credit: '150' },
  { accountCode: '570', credit: `${(year - 2000) * 9 - 150}` },
];

// The books of 2025 are analysed before those of 2024, and then 2024 is withdrawn. Both events
// change what 2025 is compared with, so the program renews its analysis without being asked.
test('an analysis that the program renewed isn’t called one that a user started', async () => {
  const { core, owner, companyId, run } = await testAnalyses({ turetme: true });
  const books = [
    ['102', '90'],
    ['500', '', '90'],
  ] as const;
  await run(2025, books);
  const { id: runId, version } = await run(2024, books);
  const queue = turetmeKuyruguOf(core.database.db);
  await queue?.bosta();
  await owner.call('analiz.geriCek', { runId, version, reason: 'Yanlış dosya' });
  await queue?.bosta();
  const [last] = (await owner.call('periods.list', { companyId })).filter(({ year }) => year === 2025);
  const { dugumler } = await owner.call('turetme.durum', { companyId, periodId: last?.id ?? '' });
  // The pattern allows no opening bracket after the dot, so any addition in brackets to the state
  // of the analysis makes the test fail.
  expect(dugumler.find(({ dugum }) => dugum === 'analiz')?.metin).toMatch(/^Analiz hazır · [^(]*$/);
});

// Loads the same three years oldest first, newest first and all at once. Figures and findings must
// agree; only the number of runs may differ, as it shows how often an analysis had to be renewed.
test('years give the same figures and findings in whatever order they came', async () => {
  const load = async (years: readonly number[], together = false) => {
    const { books, db, owner, companyId, queue } = await office();
    for (const year of years) {
      const period = books.period(companyId, year);
      // The books balance in each year. For 2023 the credits are 23 + 150 + 57 = 230, which is the
      // debit of 120.
      await owner.call('analizYukleme.elleGiris', { companyId, periodId: period.id, rows: yearBooks(year) });
      // Waiting here lets each year settle before the next one arrives. With together set, the
      // years pile up and the queue can merge their work.
      if (!together) await queue.bosta();
    }
    await queue.bosta();
    const runs = listAnalysisRuns(db, { companyIds: [companyId] });
    // Keeps the first run listed for each period, which is the latest only because the list has
    // the newest run first.
    const latest = runs.filter(
      ({ run }, index) => runs.findIndex((one) => one.run.periodId === run.periodId) === index,
    );
    const figures = await Promise.all(
      latest.map(async ({ run: { id: runId }, period: { year } }) => {
        const { ratios } = await owner.call('analiz.oranlar', { runId });
        return [year, ratios.map(({ code, value }) => [code, value])];
      }),
    );
    const { rows } = listBulgular(db, { companyId }, { limit: 500, offset: 0 });
    // A finding is named by its year and not by an id, because ids differ from one load to the
    // next. Sorting further down removes the order in which the findings were saved.
    const findings = rows.map(({ title, severity, status, periodId }) =>
      [latest.find(({ run }) => run.periodId === periodId)?.period.year, severity, status, title].join(' '),
    );
    return { runs: runs.length, figures, findings: findings.sort() };
  };
  // Oldest first, each year finds its predecessor in place, so three runs are enough.
  const inOrder = await load([2023, 2024, 2025]);
  // Makes sure that there are findings to compare at all: the cash account below zero must show as
  // critical and open in 2025.
  expect(inOrder.findings).toContainEqual(expect.stringMatching(/^2025 kritik acik .*100/));
  const { runs, ...backwards } = await load([2025, 2024, 2023]);
  // Putting 3 in place of the count leaves the figures and findings to be compared, and it also
  // pins the count of the ordered load to 3.
  expect({ ...backwards, runs: 3 }).toEqual(inOrder);
  // Each older year renews the later ones: 1 run for 2025, 2 when 2024 arrives and 3 when 2023
  // arrives make 6.
  expect(runs).toBe(6);
  const atOnce = await load([2025, 2024, 2023], true);
  // Without waits the three first runs need only two renewals, one fewer than before, and the
  // outcome is still the same.
  expect(atOnce).toEqual({ ...inOrder, runs: 5 });
});

// The years come newest first, so each new one would renew the next. 2026 is closed before 2025
// arrives and keeps its single run; 2025 is renewed when 2024 arrives and must keep the reason
// given for its warnings.
test('an analysis is renewed with the warnings that its user accepted; a closed period keeps what it has', async () => {
  const { core, books, run, companyId } = await testAnalyses({ turetme: true });
  const { db } = books;
  const indebted = [
    ['100', '5'],
    ['320', '', '9'],
    ['580', '4'],
  ] as const;
  const { periodId } = await run(2026, indebted);
  // Has to come before the run of 2025, since otherwise 2026 would still be open when its
  // predecessor appears. The version 1 assumes that the period was not saved again after it was
  // created.
  saveWithHistory(fiscalPeriods, { id: periodId, version: 1, status: 'kapali' }, books.repo);
  await run(2025, indebted);
  await run(2024, indebted);
  await turetmeKuyruguOf(core.database.db)?.bosta();
  const runs = listAnalysisRuns(db, { companyIds: [companyId] });
  // The list goes by year and then by run, newest first. A prevRunId marks the renewal of 2025;
  // the other three are first runs.
  expect(runs.map(({ run, period }) => [period.year, run.prevRunId !== null, run.warningReason])).toEqual([
    [2026, false, 'Deneme verisi'],
    [2025, true, 'Deneme verisi'],
    [2025, false, 'Deneme verisi'],
    [2024, false, 'Deneme verisi'],
  ]);
});

test('the risk desk names the controls of a run until they are done', async () => {
  const { books, owner, companyId, queue } = await office();
  // The run is put into the database without a signal, so none of its controls has been done yet.
  // That is the state whose names the desk must show.
  books.run(books.mizan(books.period(companyId, 2025)));
  const toCome = async () => (await owner.call('bulgu.ozet', { companyId })).bekleyenKontroller;
  expect(await toCome()).toContain('Hesap risk taraması');
  queue.gozdenGecir(companyId);
  await queue.bosta();
  // When nothing is left to wait for, the field is missing altogether and not an empty list.
  expect(await toCome()).toBeUndefined();
});

// The audit is saved once, against books with 260,000 in cash. The new books hold the same sum at
// the bank, and the finding has to end although the audit isn't run again.
test('what an audit found ends with the books that no longer hold it, without saving it again', async () => {
  // Shared by both versions of the books. Debits of 260,000 + 720,000 equal credits of 80,000 +
  // 900,000, whether the 260,000 stands on 100 or on 102.
  const rest = [
    ['500', '', '80000'],
    ['600', '', '900000'],
    ['621', '720000'],
  ] as const;
  const { core, owner, companyId, run } = await testAnalyses({ turetme: true });
  await run(2025, [['100', '260000'], ...rest]);
  const { id } = await owner.call('denetim.analiz', { companyId });
  const open = async () => {
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] });
    return items.map(({ title }) => title);
  };
  expect(await open()).toContain('Kasa bakiyesi satışlara göre yüksek');
  await run(2025, [['102', '260000'], ...rest]);
  expect(await open()).not.toContain('Kasa bakiyesi satışlara göre yüksek');
  expect((await owner.call('bulgu.ozet', { companyId })).eskiyenDenetimler).toEqual([]);
  // The history still has only the first audit, which shows that the finding ended without a
  // second one being saved.
  expect((await owner.call('denetim.gecmis', { companyId })).map((saved) => saved.id)).toEqual([id]);
});

// The letter is there before the audit runs, so the audit reports it. Answering it later must take
// the finding away without another audit.
test('a letter that was answered no longer waits among the findings of a saved audit', async () => {
  const { core, owner, companyId, run } = await testAnalyses({ turetme: true });
  await run(2025, [
    ['100', '9'],
    ['500', '', '9'],
  ]);
  const payload = {
    kind: 'izaha_davet',
    subject: 'KDV',
    receivedOn: '2026-01-05',
    dueOn: '2026-02-04',
  } as const;
  const letter = { companyId, periodLabel: '2025', kind: 'yazi' } as const;
  const { id, version } = await owner.call('denetim.yanitKaydet', { ...letter, payload });
  await owner.call('denetim.analiz', { companyId });
  // Counts by exact title, so other findings of the same audit don't disturb the result.
  const waiting = async () => {
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] });
    return items.filter(({ title }) => title === 'Yanıt bekleyen izaha davet yazısı').length;
  };
  expect(await waiting()).toBe(1);
  const answered = { ...payload, status: 'yanitlandi' } as const;
  // Sends the id and version of the saved letter, so that the answer changes that record and
  // doesn't add a second letter.
  await owner.call('denetim.yanitKaydet', { ...letter, id, version, payload: answered });
  expect(await waiting()).toBe(0);
});

test('what came before its period, or after its analysis, counts there without being asked for', async () => {
  const core = await testCore({ turetme: true, seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const settled = () => turetmeKuyruguOf(core.database.db)?.bosta();
  // The entry is of March 2023, for which the company has no period yet. The import therefore
  // can't start an estimate for it.
  await importLedger(core, companyId, [
    'Tarih;Evrak No;Hesap Kodu;Cari Kodu;Cari Unvanı;Borç;Alacak',
    '10.03.2023;F-1;120.01;C1;Çelik Yapı;25.000,00;',
  ]);
  await settled();
  // Creating the period is the only step between the import and the check, so the estimate has to
  // find the older ledger by itself.
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2023, interimMonths: 12 });
  await settled();
  // Its limit is in no ledger of legal values yet, which is what the estimate found out.
  const { dugumler } = await owner.call('turetme.durum', { companyId, periodId });
  expect(dugumler.find(({ dugum }) => dugum === 'beyanname_babs')?.metin).toContain('bildirim haddi');

  const owed = { accountCode: '320', credit: '9' };
  const rows = [{ accountCode: '102', debit: '20' }, owed, { accountCode: '500', credit: '11' }];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await settled();
  // The alarm is added after the analysis. Current assets of 20 over debts of 9 give about 2.2,
  // which is above the threshold of 0, so one finding is due without a new analysis.
  await owner.call('kpiAlarm.ekle', { companyId, ratioCode: 'CARI_ORAN', operator: 'gt', threshold: '0' });
  await settled();
  const { items } = await owner.call('bulgu.liste', { companyId, periodId, sourceTypes: ['kpi'] });
  expect(items).toHaveLength(1);
});

// A return filed while its period is archived can't be compared at that time. Restoring the period
// has to make up for it.
test('a period that comes back from the archive hears of the returns filed meanwhile', async () => {
  const { books, owner, companyId, queue } = await office();
  const { id: periodId, version } = books.period(companyId, 2025);
  const rows = [
    { accountCode: '102', debit: '5' },
    { accountCode: '500', credit: '5' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await queue.bosta();
  const reason = 'Yanlış seçildi';
  await owner.call('periods.bulkArchive', { items: [{ id: periodId, version }], reason });
  // The totals are left empty on purpose for the check: the comparison can complain of a missing
  // amount only if it has seen this return.
  const filed = { kind: 'muhtasar', periodLabel: '2025-Q1', status: 'verildi', totals: {} } as const;
  await owner.call('beyanname.kaydet', { ...filed, companyId });
  // Archiving raised the version by one, so the restore has to name version + 1.
  await owner.call('periods.bulkRestore', { items: [{ id: periodId, version: version + 1 }], reason });
  await queue.bosta();
  const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
  expect(sonuc?.neden).toContain('tutar alanı yazılmamış');
});

// 100 dollars are booked at 2,500, which is a rate of 25. With that rate there is no difference;
// at 42 they are worth 4,200 and a finding has to open.
test('a rate that is corrected judges a revaluation anew, however old it is', async () => {
  const { core, books, db, owner, companyId, queue } = await office();
  const { id: periodId } = books.period(companyId, 2025);
  const rows = [
    { accountCode: '102', debit: '2500' },
    { accountCode: '500', credit: '2500' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await queue.bosta();
  const runId = listAnalysisRuns(db, { companyIds: [companyId] })[0]?.run.id ?? '';
  const hesaplar = [{ accountCode: '102', currency: 'USD', foreignAmount: '100' }];
  await owner.call('kurDegerleme.kaydet', { runId, hesaplar, secenekler: {}, version: null });
  // Enters a rate for the same currency and day each time, so the second call corrects the first.
  // The clock moves on an hour to make the correction the later entry.
  const findingsAt = async (hour: string, forexBuying: string) => {
    core.setNow(`2026-01-15T${hour}:00:00.000Z`);
    const rate = { currency: 'USD', rateDate: '2025-12-01', forexBuying, forexSelling: '43' };
    await owner.call('kur.manualEntry', rate);
    queue.gozdenGecir(companyId);
    await queue.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, periodId, sourceTypes: ['kapanis'] });
    return items.filter(({ title }) => /kur/i.test(title)).map(({ status }) => status);
  };
  expect(await findingsAt('10', '25')).toEqual([]);
  expect(await findingsAt('11', '42')).toEqual(['acik']);
});

// The dollars alone would give a difference, 4,200 against the 2,500 booked. An account in euros
// without an amount withholds that judgement until its currency is changed.
test('a bank account in another currency judges the revaluation of a closed checklist anew', async () => {
  const { core, books, db, owner, companyId, queue } = await office();
  const { id: periodId, endDate: rateDate } = books.period(companyId, 2025);
  const rows = [
    { accountCode: '102', debit: '2500' },
    { accountCode: '108', debit: '700' },
    { accountCode: '500', credit: '3200' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await queue.bosta();
  const runId = listAnalysisRuns(db, { companyIds: [companyId] })[0]?.run.id ?? '';
  const hesaplar = [{ accountCode: '102', currency: 'USD', foreignAmount: '100' }];
  await owner.call('kur.manualEntry', { currency: 'USD', rateDate, forexBuying: '42', forexSelling: '43' });
  await owner.call('kurDegerleme.kaydet', { runId, hesaplar, secenekler: {}, version: null });
  const { id: bankId } = await owner.call('banks.create', { name: 'Ziraat Bankası', shortName: 'Ziraat' });
  // Ties the euro account to 108, which the saved revaluation doesn't mention. The account is
  // saved without a signal, so the scan in found() has to notice it.
  const account = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Avro', currency: 'EUR', ledgerCode: '108' },
    books.repo,
  );
  const found = async () => {
    queue.gozdenGecir(companyId);
    await queue.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, periodId, sourceTypes: ['kapanis'] });
    return items.filter(({ title }) => /kur/i.test(title)).map(({ status }) => status);
  };
  // While the amount in euros is missing nobody knows the difference.
  expect(await found()).toEqual([]);
  core.setNow('2026-01-15T10:00:00.000Z');
  // With the account in lira no foreign amount is missing any more, and the difference on the
  // dollars can be judged.
  saveWithHistory(bankAccounts, { ...account, currency: 'TRY' }, books.repo);
  expect(await found()).toEqual(['acik']);
});

// The first quarter shows no 190, though 20 was carried over from 2024. The second must still take
// it off: 100 - 10 - 20 = 70. Withheld tax is the whole credit of each quarter, 130, 140 and 150,
// not that credit less the debit beside it.
test.each([
  300,
  // More than all equity before.
  1000,
])(
  'turnovers that were printed without their opening leave the withheld tax whole, and VAT is carried through them, though %d of capital are raised',
  async (raised) => {
    const { books, owner, companyId, load, estimates } = await office();
    load(books.period(companyId, 2024), [
      ['190', 20, 0],
      ['360.01', 0, 100],
      ['500', 0, 880],
    ]);
    const quarter = books.period(companyId, 2025, 3);
    load(quarter, [['360.01', 100, 130]]);
    // The period is saved again with its own start and a length of three months, so that it covers
    // one quarter and not the year up to that month.
    const quarterUntil = (month: number, startDate: string) => {
      const { id, version } = books.period(companyId, 2025, month);
      return saveWithHistory(fiscalPeriods, { id, version, startDate, interimMonths: 3 }, books.repo);
    };
    const second = quarterUntil(6, '2025-04-01');
    // The capital is raised within it.
    load(second, [
      ['191', 10, 0],
      ['360.01', 130, 140],
      ['391', 0, 100],
      ['500', 0, raised],
    ]);
    const third = quarterUntil(9, '2025-07-01');
    load(third, [['360.01', 140, 150]]);
    // The quarters are estimated oldest first, each one finished before the next begins.
    await estimates(quarter);
    await estimates(second);
    await estimates(third);
    const kept = await owner.call('beyanname.liste', { companyId, year: 2025 });
    const amount = (periodLabel: string, kind: string, key: string) =>
      kept.find((one) => one.periodLabel === periodLabel && one.kind === kind)?.totals[key];
    expect(amount('2025-Q1', 'muhtasar', 'toplamMinor')).toBe(130);
    expect(amount('2025-Q2', 'muhtasar', 'toplamMinor')).toBe(140);
    expect(amount('2025-Q2', 'kdv1', 'odenecekMinor')).toBe(70);
    expect(amount('2025-Q3', 'muhtasar', 'toplamMinor')).toBe(150);
  },
);

// The tax due stays at the full 100.00; the incentive appears only in a note. Of the three saved
// results just one belongs there, the 80.00 of the person who stays, for January.
test('a month’s withheld tax tells what of it the wage incentives of research staff waive', async () => {
  const { books, owner, companyId, load, estimates } = await office();
  const january = books.periodOfDays(companyId, '2026-01-01', '2026-01-31');
  load(january, [
    ['102', 500_00, 300_00],
    ['360.01', 0, 100_00],
  ]);
  const pathway = '5746';
  const person = (personRef: string, exitDate: string | null = null) =>
    saveWithHistory(argePersonnel, { companyId, personRef, pathway, exitDate }, books.repo).id;
  const stays = person('AR-1');
  // The first result is of December and so of another month. The last is of January, but of a
  // person who left on 2025-12-31, so neither 70.00 nor 90.00 may enter the sum.
  for (const [personnelId, periodKey, withholdingMinor] of [
    [stays, '2025-12', 70_00],
    [stays, '2026-01', 80_00],
    // His move to another record was noted after January's result had been saved.
    [person('TK-1', '2025-12-31'), '2026-01', 90_00],
  ] as const) {
    const ofPerson = { companyId, personnelId, pathway, periodKey, snapshotJson: '{}' } as const;
    const result = { grossMinor: 900_00, withholdingMinor, resultStatus: 'kesin', basisJson: '' } as const;
    saveWithHistory(argeIncentiveRuns, { ...ofPerson, ...result }, books.repo);
  }
  await estimates(january);
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['muhtasar'] });
  expect(estimate?.totals.odenecekMinor).toBe(100_00);
  expect(estimate?.turetme?.notlar.join()).toContain('ücret teşvikleri (80,00 ₺)');
});

// The credit of 3200 includes what was owed when the year began. The ledger's opening gives 9,50,
// so 3200 - 950 = 2250. The return of December tells of only 750, so 3200 - 750 = 2450.
test.each([
  ['the ledger’s opening', true, 2250],
  // Of which an older debt of 200 may still be in it.
  ['the return of December', false, 2450],
])(
  'a first quarter’s withheld tax leaves out what the year opened with, as %s tells',
  async (_, isLedger, withheld) => {
    const { core, books, owner, companyId, load, estimates } = await office();
    core.setNow('2026-04-20T09:00:00.000Z');
    const quarter = books.periodOfDays(companyId, '2026-01-01', '2026-03-31');
    load(quarter, [
      ['360.01', 2250, 3200],
      ['500', 0, 9000],
    ]);
    // Filed in both cases. The case with the ledger therefore also shows that its opening goes
    // before the return.
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'muhtasar',
      periodLabel: '2025-12',
      status: 'verildi',
      totals: { toplamMinor: 750 },
    });
    // The opening balances as 99,50 = 9,50 + 90. The payment later in January settles the 7,50 of
    // December and isn't part of what the year opened with.
    if (isLedger)
      await importLedger(core, companyId, [
        'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
        '01.01.2026;1;102;Banka;Açılış;99,50;',
        '01.01.2026;1;360.01;Ücret gelir vergisi;Açılış;;9,50',
        '01.01.2026;1;500;Sermaye;Açılış;;90',
        '26.01.2026;2;360.01;Ücret gelir vergisi;Aralık ödemesi;7,50;',
        '26.01.2026;2;102;Banka;Aralık ödemesi;;7,50',
      ]);
    await estimates(quarter);
    const [estimate] = await owner.call('beyanname.liste', { companyId, year: 2026, kinds: ['muhtasar'] });
    expect(estimate?.totals.toplamMinor).toBe(withheld);
  },
);

// January's turnovers already contain its opening entry, so what was brought forward has to be
// taken from there and not from December's balances.
test('a new year whose months are printed without earlier balances knows them by its opening entry', async () => {
  const { books, owner, companyId, load, estimates } = await office();
  const december = books.periodOfDays(companyId, '2025-12-01', '2025-12-31');
  load(december, [
    ['190', 5, 0],
    ['191', 30, 30],
    ['360.01', 100, 100],
    ['391', 25, 25],
    ['600', 0, 200],
  ]);
  const january = books.periodOfDays(companyId, '2026-01-01', '2026-01-31');
  // For withheld tax, 220 - 100 = 120 is January's own. For VAT, the 42 debited to 190 counts as
  // carried in, so 10 + 42 = 52 can be deducted, and 52 - 22 = 30 goes on to the next month.
  load(january, [
    ['190', 42, 12],
    ['191', 10, 10],
    ['360.01', 100, 220],
    ['391', 22, 22],
    ['500', 0, 900],
    ['600', 0, 300],
  ]);
  await estimates(december);
  await estimates(january);
  const ofJanuary = (await owner.call('beyanname.liste', { companyId })).filter(
    ({ periodLabel }) => periodLabel === '2026-01',
  );
  expect(Object.fromEntries(ofJanuary.map(({ kind, totals }) => [kind, totals]))).toMatchObject({
    muhtasar: { toplamMinor: 120 },
    kdv1: { indirilecekMinor: 52, devredenMinor: 30 },
  });
});

// October ends with 70 on 191 and 58 on 391, not yet set off against each other. The surplus of 12
// shows only as the opening of 190 in November.
test('a month’s VAT is its own where the month before was printed before its VAT was netted', async () => {
  const { books, owner, companyId, load, estimates } = await office();
  const october = books.periodOfDays(companyId, '2025-10-01', '2025-10-31');
  load(october, [
    ['191', 70, 0],
    ['391', 0, 58],
    ['500', 0, 0, -900],
    ['740', 350, 0],
  ]);
  const november = books.periodOfDays(companyId, '2025-11-01', '2025-11-30');
  // The fourth value is the opening balance, which is not part of the month's turnover. Hence 60
  // is calculated, 30 + 12 = 42 is deductible and 18 is due; the 350 on 740 opened with October's
  // costs.
  load(november, [
    ['190', 0, 0, 12],
    ['191', 30, 0],
    ['391', 0, 60],
    ['500', 0, 0, -900],
    ['740', 150, 0, 350],
  ]);
  await estimates(october);
  await estimates(november);
  const found = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  expect(found.find(({ periodLabel }) => periodLabel === '2025-11')?.totals).toMatchObject({
    hesaplananMinor: 60,
    indirilecekMinor: 42,
    odenecekMinor: 18,
  });
});

// The credit of 391 includes what the quarter before had left open, and that has to come off. The
// fourth quarter is 120 - (60 - 20) = 80, and the first of 2026 is 70 - (120 - 90) = 40.
test('a quarter’s VAT is its own where the last month of the quarter before was netted within it', async () => {
  const { books, owner, companyId, load, estimates } = await office();
  const quarters = [
    ['2025-07-01', '2025-09-30', 20, 60, 300],
    ['2025-10-01', '2025-12-31', 90, 120, 400],
    ['2026-01-01', '2026-03-31', 55, 70, 200],
  ] as const;
  const periods = quarters.map(([first, last, netted, reckoned, sold]) => {
    const quarter = books.periodOfDays(companyId, first, last);
    load(quarter, [
      ['391', netted, reckoned],
      ['500', 0, 900],
      ['600', 0, sold],
    ]);
    return quarter;
  });
  // Estimates one quarter after the other, oldest first, once the books of all three are in place.
  for (const quarter of periods) await estimates(quarter);
  const found = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  // Sorted by label, so the check doesn't depend on the order in which the returns are listed.
  expect(found.map(({ periodLabel, totals }) => [periodLabel, totals.hesaplananMinor]).sort()).toEqual([
    ['2025-Q3', 60],
    ['2025-Q4', 80],
    ['2026-Q1', 40],
  ]);
});
