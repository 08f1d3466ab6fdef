/*
 * Runs the sync of accounting sources end to end against a fixture SQL server whose rows the tests
 * change between two reads. A test maps the tables first, then syncs, and compares the stored
 * trial balance, journal, ledger, warnings and history with sums worked out by hand. The steps of
 * a test build on each other: a later sync is judged against the books that the earlier one left,
 * so their order matters. Amounts in the source are in whole currency units, stored ones in minor
 * units, which the literals show as 100_00 for 100.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { findById, systemContext } from '../../db/history/save.ts';
import { ledgerBatches, ledgerEntries } from '../../db/schema/index.ts';
import { listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { revaluationKey, revaluationRecord } from '../../kapanis/kur-degerleme/record.ts';
import { FIXTURE_MAPPING, fixtureDatabase, fixtureServer } from '../../testing/sql/fixture-server.ts';
import { FIXTURE_CONNECTION, jobId, liveSourceCore, voucherLines } from '../../testing/sql/live-source.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { kaynakRuntimeOf, setKaynakTestHooks } from '../runtime.ts';
import { runScheduledSyncs } from './scheduled.ts';

type Live = Awaited<ReturnType<typeof liveSourceCore>>;

const YEAR = { periodStart: '2026-01-01', periodEnd: '2026-12-31', jobId };
/**
 * Has the same balances as the fixture's vouchers, but by main account: 102.01 there is 102 here,
 * with 90.000,00 − 7.250,25 = 82.749,75. Both columns add up to 167.250,85. The dot groups
 * thousands and the comma starts the decimals.
 */
const MAIN_ACCOUNTS = `Hesap Kodu;Hesap Adı;Borç;Alacak
100;Kasa;10.000,00;0
102;Bankalar;90.000,00;7.250,25
120;Alıcılar;60.000,60;0
391;KDV;0;10.000,10
500;Sermaye;0;100.000,00
600;Satışlar;0;50.000,50
770;Giderler;7.250,25;0`;
/**
 * The same balances again, with what was carried over kept apart from the year's movements: 102
 * has 90.000,00 from the opening, 7.250,25 credit in the period and so 82.749,75 left.
 */
const WITH_OPENING = `Hesap Kodu;Hesap Adı;Devir Borç;Devir Alacak;Dönem Borç;Dönem Alacak;Borç Bakiye;Alacak Bakiye
100;Kasa;10.000,00;0;0;0;10.000,00;0
102;Bankalar;90.000,00;0;0;7.250,25;82.749,75;0
120;Alıcılar;0;0;60.000,60;0;60.000,60;0
391;KDV;0;0;0;10.000,10;0;10.000,10
500;Sermaye;0;100.000,00;0;0;0;100.000,00
600;Satışlar;0;0;0;50.000,50;0;50.000,50
770;Giderler;0;0;7.250,25;0;7.250,25;0`;

/**
 * Gives one signed number per account, debit balances positive and credit balances negative, so
 * that a whole trial balance can be compared with a plain object.
 */
const netsOf = ({ core }: Live, id: string | null) =>
  Object.fromEntries(
    listTrialBalanceLines(core.database.db, id ?? '').map((line) => [
      line.accountCode,
      line.debitBalanceMinor - line.creditBalanceMinor,
    ]),
  );

/**
 * Each call makes a folder of its own, so two files of one name in the same test don't overwrite
 * each other. It has to be called while a test runs, because the clean-up is tied to that test's
 * end.
 */
async function tempFile(name: string, text: string): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'zv-kaynak-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await writeFile(join(folder, name), text);
  return join(folder, name);
}

/**
 * The file is queued as the next pick before the call that asks for one. The answer is null unless
 * the status is 'ok', which is why callers read the result with a question mark.
 */
async function verify({ core, owner, sourceId }: Live, csv: string) {
  setKaynakTestHooks(core.router, { nextPickedFiles: [await tempFile('mizan.csv', csv)] });
  const answer = await owner.call('kaynak.excelDogrula', { sourceId, ...YEAR });
  return answer.status === 'ok' ? answer.comparison : null;
}

test('discovery proposes the tables and hides password columns; a mapping names only what it saw', async () => {
  const { owner, sourceId, map, driver } = await liveSourceCore();
  const { suggestions } = await owner.call('kaynak.kesif', { sourceId, jobId });
  expect([suggestions.lines[0]?.table, suggestions.accounts[0]?.table]).toEqual(['FISSATIR', 'HESAPPLANI']);
  expect(
    await owner.call('kaynak.tabloOnizle', { sourceId, schema: 'dbo', table: 'AYARLAR', jobId }),
  ).toMatchObject({
    columns: ['DEGER'],
    rows: [['1']],
  });
  // It is not enough that the preview leaves the password out of its answer: the column may not
  // even appear in a statement sent to the server.
  expect(driver.readStatements.join()).not.toContain('Sifre');
  await expect(map({ ...FIXTURE_MAPPING, filter: { column: 'YOK', value: '1' } })).rejects.toThrow(
    'YOK sütunu',
  );
});

// Walks one source through its states: first read, nothing new, forced, a renamed account, a moved
// posting, a row that arrives during the read, and an empty table. Each step needs the rows and
// books of the one before.
test('a sync gives the trial balance, the journal and the ledger; later ones only what changed', async () => {
  const live = await liveSourceCore();
  const { core, owner, companyId, periodId, sync, lines } = live;
  await live.map();
  const first = await sync();
  // The values add up to zero, as balanced books must: 160.000,60 in debit balances against the
  // same in credit balances.
  expect(netsOf(live, first.trialBalanceId)).toEqual({
    '100.01': 10_000_00,
    '102.01': 82_749_75,
    '120': 60_000_60,
    '391': -10_000_10,
    '500': -100_000_00,
    '600': -50_000_50,
    '770': 7_250_25,
  });
  // The journal keeps all ten rows. The ledger has eight, since the two closing rows counted below
  // would bring the accounts back to zero.
  expect(first).toMatchObject({
    warnings: [],
    yevmiye: { mesaj: 'Yevmiye saklandı (10 satır). Muavin yevmiyeden türetildi (8 satır).' },
  });
  // The debit sum is that of MAIN_ACCOUNTS: 10.000,00 + 90.000,00 + 60.000,60 + 7.250,25 =
  // 167.250,85.
  expect(await owner.call('yevmiye.ozet', { companyId, periodId })).toMatchObject({
    kayit: { fis: 4, acilisSatiri: 3, kapanisSatiri: 2, borcMinor: 167_250_85 },
    tutarlilik: { durum: 'tutarli' },
  });

  expect(await sync()).toMatchObject({
    unchanged: true,
    trialBalanceId: null,
    sync: { status: 'degisiklik_yok' },
  });
  // Forcing a sync of equal data doesn't derive the ledger a second time; the batch of the first
  // sync stays in use.
  expect(await sync(true)).toMatchObject({
    ledgerBatchId: first.ledgerBatchId,
    yevmiye: { durum: 'guncel' },
  });

  // A letter that is written from the ledger names the account as it is called now.
  live.driver.database.tables[1]?.rows.splice(5, 1, ['391', 'Yeni ad']);
  // Only a name in the chart of accounts differs, not an amount, and still this must not pass as
  // unchanged: the new ledger batch has to carry the new name.
  const renamed = await sync();
  const entries = core.database.db.select().from(ledgerEntries).all();
  expect(
    entries.filter(({ batchId }) => batchId === renamed.ledgerBatchId).map(({ accountName }) => accountName),
  ).toContain('Yeni ad');

  // Counts and sums stay the same.
  lines()[6]?.splice(2, 1, '760');
  // The posting of 7.250,25 went from 770 to 760, so a check by row count or total alone would
  // miss it. The chart has no 760, hence the warning.
  const moved = await sync();
  expect(moved).toMatchObject({
    unchanged: false,
    warnings: [expect.stringContaining('hesap planında bulunamadı (760)')],
  });
  expect((await owner.call('kaynak.senkronFark', { syncId: moved.sync.id })).rows).toMatchObject([
    { accountCode: '760', status: 'yeni', changeMinor: 7_250_25 },
    { accountCode: '770', status: 'kalkti', changeMinor: -7_250_25 },
  ]);

  // Adds a row just as the lines are about to be queried, after the sync has begun. The sync has
  // to notice that the data moved under it and say so.
  live.driver.beforeQuery = (id) => {
    if (id === QUERY_IDS.lines) lines().push(['2026-05-05', '9', '100.01', 1, 0, 'M', '01']);
  };
  expect((await sync(true)).warnings[0]).toContain('Okuma sürerken');
  // Without this reset, the next syncs would go on adding rows, and the table emptied below would
  // not stay empty.
  live.driver.beforeQuery = () => {};

  lines().length = 0;
  expect(await sync()).toMatchObject({
    trialBalanceId: null,
    sync: { message: expect.stringContaining('hiç kayıt bulunamadı') },
  });
  // An empty read must not wipe the stored books: the journal still has the ten rows of the
  // fixture and the one added during the read.
  expect((await owner.call('yevmiye.ozet', { companyId, periodId })).kayit?.satir).toBe(11);

  // Only the last one that was replaced keeps its accounts.
  const difference = () => owner.call('kaynak.senkronFark', { syncId: moved.sync.id });
  // The difference needs the accounts of the trial balance that moved took the place of, and moved
  // has been replaced since. It is polled because those accounts need not be gone at the moment a
  // sync returns.
  await expect.poll(difference).toMatchObject({ replaced: true, rows: [] });
});

test('an earlier year counts only without an opening voucher, and postings on a parent are kept', async () => {
  const live = await liveSourceCore();
  await live.map();
  // Makes a balanced voucher of two lines with the same amount, one in debit and one in credit.
  // The number is '1' throughout, so vouchers differ by date and type only.
  const voucher = (date: string, type: string, debit: string, credit: string, amount: number) => [
    [date, '1', debit, amount, 0, type, '01'],
    [date, '1', credit, 0, amount, type, '01'],
  ];
  // Empties the rows in place and refills them, because the fixture server reads from this same
  // array. Nothing is dated in 2026 yet, so there is no trial balance, only a warning that names
  // the latest voucher.
  live.lines().splice(0, Infinity, ...voucher('2025-06-01', 'M', '120', '500', 100));
  expect(await live.sync()).toMatchObject({
    trialBalanceId: null,
    warnings: [expect.stringContaining('en son fiş tarihi 01.06.2025')],
  });
  live.lines().push(...voucher('2026-02-01', 'M', '120-01', '600', 7));
  // Without an opening voucher the 100 of 2025 is carried over. Account 120 has a child in 120-01,
  // so what was posted on 120 itself moves to 120.0 and doesn't vanish in the parent.
  const nets = { '120.0': 100_00, '120.01': 7_00, '500': -100_00, '600': -7_00 };
  expect(netsOf(live, (await live.sync()).trialBalanceId)).toEqual(nets);

  live
    .lines()
    .push(
      ...voucher('2025-12-31', 'Kapanış', '500', '120', 100),
      ...voucher('2026-01-01', 'Açılış', '120', '500', 100),
    );
  const second = await live.sync();
  // The opening voucher now brings the 100, and the entries of 2025 no longer count beside it;
  // otherwise 120.0 would show 200_00.
  expect(netsOf(live, second.trialBalanceId)).toEqual(nets);
  // Four vouchers make eight journal rows. The ledger takes only four of them, the two of the
  // opening and the two of February. The types are recognised with Turkish letters here and
  // without them in the next test.
  expect(second.yevmiye?.mesaj).toBe('Yevmiye saklandı (8 satır). Muavin yevmiyeden türetildi (4 satır).');
});

test('of several years only what follows the latest opening voucher is carried over', async () => {
  const live = await liveSourceCore();
  await live.map();
  const voucher = (date: string, type: string, debit: string, credit: string, amount: number) => [
    [date, '1', debit, amount, 0, type, '01'],
    [date, '1', credit, 0, amount, type, '01'],
  ];
  // The opening voucher of 2025 is dated after an entry of the same year, which has to count all
  // the same. The vouchers of 2024 must not, as that opening already contains them, and the
  // closing ones are left out.
  live.lines().splice(
    0,
    Infinity,
    ...voucher('2024-06-01', 'M', '120', '500', 100),
    ...voucher('2024-12-31', 'KAPANIS', '500', '120', 100),
    // Cut after the year's first entry.
    ...voucher('2025-01-02', 'M', '102', '120', 30),
    ...voucher('2025-01-05', 'ACILIS', '120', '500', 100),
    ...voucher('2025-12-31', 'KAPANIS', '500', '120', 70),
    ...voucher('2026-01-20', 'M', '102', '120', 10),
  );
  // 102 has 30 + 10 = 40, 120 has 100 − 30 − 10 = 60, and 500 keeps the 100 of the opening. Had
  // 2024 been added too, 120 would stand at 160.
  const nets = { '102': 40_00, '120': 60_00, '500': -100_00 };
  const { trialBalanceId, yevmiye, warnings } = await live.sync();
  expect(netsOf(live, trialBalanceId)).toEqual(nets);
  // Five ledger rows: the balances of 102, 120 and 500 carried into the year, and the two lines of
  // January 2026.
  expect([yevmiye?.mesaj, warnings]).toEqual([expect.stringContaining('(5 satır)'), []]);

  // Dated on the last day before the year that it opens.
  live
    .lines()
    .push(
      ...voucher('2025-12-15', 'M', '120', '500', 5),
      ...voucher('2025-12-31', 'ACILIS', '120', '500', 75),
    );
  // The opening of 31 December belongs to 2026 and replaces all that came before, also the 5 of 15
  // December: 120 has 75 − 10 = 65, and 102 only the 10 of January.
  expect(netsOf(live, (await live.sync()).trialBalanceId)).toEqual({
    '102': 10_00,
    '120': 65_00,
    '500': -75_00,
  });

  // With no opening type in the mapping, an opening voucher can't be told from an ordinary one, so
  // the user has to be warned that sums may rest on that.
  await live.map({ ...FIXTURE_MAPPING, lines: { ...FIXTURE_MAPPING.lines, openingValues: [] } });
  expect((await live.sync()).warnings).toEqual([expect.stringContaining('açılış fişi türü yazılı değil')]);
});

test('a quarter without an opening voucher begins with balances alone, and its income at zero', async () => {
  const live = await liveSourceCore();
  await live.map();
  const { core, companyId } = live;
  const voucher = (date: string, debit: string, credit: string, amount: number) => [
    [date, '1', debit, amount, 0, 'M', '01'],
    [date, '1', credit, 0, amount, 'M', '01'],
  ];
  // At the turn of the year the customer owes 50 + 30 + 6 − 60 = 26, the cash is 60, the VAT 6 and
  // the sales of 2025 are 80. Only the last voucher falls into the period that is read.
  live
    .lines()
    .splice(
      0,
      Infinity,
      ...voucher('2025-03-01', '120-01', '600', 50),
      ...voucher('2025-06-01', '120-01', '600', 30),
      ...voucher('2025-06-02', '120-01', '391', 6),
      ...voucher('2025-08-01', '100', '120-01', 60),
      ...voucher('2026-02-01', '120-01', '600', 10),
    );
  const { trialBalanceId, ledgerBatchId, warnings } = await live.sync();
  const { db } = core.database;
  // The 80 of sales moves to 570 as last year's profit, so 600 begins at zero and shows only the
  // 10 of 2026. The 6 of VAT moves from 391 to 360. Debits and credits are 96 each.
  expect(
    listTrialBalanceLines(db, trialBalanceId ?? '').map((line) => [
      line.accountCode,
      line.debitTotalMinor,
      line.creditTotalMinor,
    ]),
  ).toEqual([
    ['100', 60_00, 0],
    ['120.01', 36_00, 0],
    ['360', 0, 6_00],
    ['570', 0, 80_00],
    ['600', 0, 10_00],
  ]);
  expect(warnings.at(-1)).toContain('570 ya da 580');
  const entries = db.select().from(ledgerEntries).all();
  // The payment of 60 settles the oldest debts first: all 50 of March and 10 of the 30 from 1
  // June. What stays open, 20 and 6, keeps its own date, so that the age of a debt survives the
  // carry-over.
  expect(
    entries
      .filter(({ accountCode }) => accountCode === '120.01')
      .map(({ txDate, debitMinor }) => [txDate, debitMinor])
      .sort(),
  ).toEqual([
    ['2025-06-01', 20_00],
    ['2025-06-02', 6_00],
    ['2026-02-01', 10_00],
  ]);
  // The batch still begins with the year, although some of its entries bear dates before it, and
  // that alone is no cause for a warning.
  expect(findById({ db }, ledgerBatches, ledgerBatchId ?? '')).toMatchObject({
    periodStart: '2026-01-01',
    warningsJson: '[]',
  });
  const scope = { companyId, periodId: live.periodId };
  // The trial balance has moved sums to 570 and 360 that the journal holds on 600 and 391; the
  // comparison of the two has to allow for that.
  expect(await live.owner.call('yevmiye.ozet', scope)).toMatchObject({ tutarlilik: { durum: 'tutarli' } });

  // A preview may begin within the year.
  const half = { sourceId: live.sourceId, periodStart: '2025-07-01', periodEnd: '2025-12-31', jobId };
  const { lines } = await live.owner.call('kaynak.mizanOnizle', half);
  // Both sales are older than 1 July, yet 600 shows 50 + 30 = 80: in the middle of a year income
  // stays on its account and isn't turned into a profit on 570.
  expect(lines.at(-1)).toMatchObject({ accountCode: '600', creditTotalMinor: 80_00 });
  // The program's own trial balance leaves the VAT on its account.
  expect(lines.find(({ accountCode }) => accountCode === '391')).toMatchObject({ creditTotalMinor: 6_00 });
});

test('a customer keeps what he owes under the code that a new chart of accounts gives him', async () => {
  const { owner, driver, companyId, periodId, map, sync, lines } = await liveSourceCore();
  await map();
  const chart = driver.database.tables[1]?.rows ?? [];
  // Plays a program that gives the customer a new code: the chart gets the new row and all
  // postings on 120 accounts, old ones included, move to it. The old chart row stays, as a program
  // may leave it there.
  const renumber = async (code: string, name: string) => {
    chart.push([code, name]);
    for (const line of lines()) if (String(line[2]).startsWith('120')) line[2] = code;
    await sync(true);
  };
  await renumber('120.01', 'Yıldız Makina A.Ş.');
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Yıldız' });
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  // Gives the total that is owed or, when there is no report, the reason for that, so that one
  // expectation can cover both cases.
  const owed = async () => {
    const asked = { companyId, periodId, asOf: '2026-06-30', direction: 'alacak', customerId } as const;
    const { report, reason } = await owner.call('musteri.agingReport', asked);
    return report?.totalBalance.value ?? reason;
  };
  // The new code has the same account name but for upper and lower case. That is enough for the
  // link to follow, although it was saved with 120.01.
  await renumber('120.10.001', 'YILDIZ MAKİNA A.Ş.');
  expect(await owed()).toBe('60000.6');
  // A new customer gets the code that has become free.
  chart.push(['120.01', 'Zeta Gıda']);
  lines().push(...voucherLines('2026-04-01', '9', 'MAHSUP', { '120.01': 50, '600': -50 }));
  await sync();
  // The link has moved on to 120.10.001, so the 50 that the new holder of 120.01 owes must not
  // show up here.
  expect(await owed()).toBe('60000.6');
  // Takes the newcomer's voucher away again. After that both code and name change at once, nothing
  // ties the account to the customer any more, and the report has to say so and not guess.
  lines().splice(-2);
  await renumber('120.20.001', 'Başka ad');
  expect(await owed()).toContain('muavinde yok');
});

// Two codes trade places, the hardest case for following an account: both exist before and after,
// so what was saved under a code would silently point to the other bank. What belongs to a period
// may only turn once that period's own books have been read with the new codes.
test('banks whose codes a new chart of accounts swaps are compared with their own, in other years with the old code', async () => {
  const { core, owner, driver, companyId, periodId, sourceId, map, sync, lines } = await liveSourceCore();
  await map();
  driver.database.tables[1]?.rows.push(['102.02', 'İkinci Banka']);
  lines().push(...voucherLines('2026-04-01', '7', 'MAHSUP', { '102.02': 90, '102.01': -90 }));
  await sync();
  const [earlierId = '', laterId = ''] = await Promise.all(
    [2025, 2027].map(async (year) => {
      const { id } = await owner.call('periods.create', { companyId, year, interimMonths: 12 });
      return id;
    }),
  );
  // Books for 2027 and 2025 are read with the old codes and not again later, so they show what
  // must stay as it was.
  lines().push(...voucherLines('2027-01-01', '1', 'ACILIS', { '102.02': 90, '102.01': 10, '500': -100 }));
  lines().push(...voucherLines('2025-12-01', '1', 'MAHSUP', { '102.02': 9, '102.01': 1, '500': -10 }));
  for (const id of [earlierId, laterId])
    await owner.call('kaynak.senkron', { sourceId, periodId: id, jobId });
  const { id: bankId } = await owner.call('banks.create', { name: 'Banka', shortName: 'B' });
  for (const [label, ledgerKodu] of [
    ['Birinci', '102.01'],
    ['İkinci', '102.02'],
  ] as const) {
    const account = { companyId, bankId, label, currency: 'TRY' };
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version: 1, ledgerKodu });
  }
  const valued = { accountCode: '102.01', currency: 'USD', foreignAmount: '10', balance: null };
  const { db } = core.database;
  const repo = systemContext(db, TEST_TIME);
  // The half year lies inside the year and has a trial balance of its own, so it can be behind
  // while the year is already up to date.
  const half = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 6 });
  await owner.call('kaynak.senkron', { sourceId, periodId: half.id, jobId });
  // The same revaluation is saved for both periods, to see that each is turned with its own books
  // and not with the other's.
  for (const id of [periodId, half.id])
    putSetting(repo, revaluationKey({ companyId, periodId: id }), { hesaplar: [valued] });
  const { id: toCompanyId } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const ofGroup = { periodKey: '2026/12', fromCompanyId: companyId, toCompanyId, reason: 'Grup içi' };
  const taken = { ...ofGroup, accountCode: '102.01', amountMinor: 100 };
  await owner.call('konsolidasyon.eliminasyonKaydet', taken);
  const codes = async (id: string) => {
    const { bankaHesaplari } = await owner.call('karsilastirma.liste', { companyId, periodId: id });
    return bankaHesaplari.map(({ label, ledgerCode }) => `${label} ${ledgerCode}`);
  };
  // Each row is looked up once in this table, so the swap happens in one go. Renaming one code
  // after the other would first put both banks on the same code. Running swap twice restores the
  // first state.
  const swapped: Record<string, string> = { '102.01': '102.02', '102.02': '102.01' };
  const swap = async () => {
    for (const row of driver.database.tables[1]?.rows ?? [])
      row[0] = swapped[String(row[0])] ?? row[0] ?? null;
    for (const line of lines()) line[2] = swapped[String(line[2])] ?? line[2] ?? null;
    return sync(true);
  };
  const { trialBalanceId, warnings } = await swap();
  expect(warnings.join()).toContain('2026 (6 aylık) mizanı ise eski hesap kodlarıyla duruyor');
  // What was saved under 102.01 follows the bank to 102.02; the other fields of the record stay
  // untouched.
  expect(revaluationRecord(db, { companyId, periodId }).hesaplar).toEqual([
    { ...valued, accountCode: '102.02' },
  ]);
  expect(await codes(periodId)).toEqual(['Birinci 102.02', 'İkinci 102.01']);
  // The books of the other years were not read anew.
  expect(await codes(earlierId)).toEqual(['Birinci 102.01', 'İkinci 102.02']);
  expect(await codes(laterId)).toEqual(['Birinci 102.01', 'İkinci 102.02']);

  // The elimination of the group hangs on the period key and not on the trial balance, and has to
  // follow as well.
  expect(await owner.call('konsolidasyon.eliminasyonlar', { periodKey: '2026/12' })).toMatchObject([
    { accountCode: '102.02' },
  ]);

  await owner.call('kaynak.senkron', { sourceId, periodId: half.id, jobId });
  // Reading the half year turns the half year's records only. If it turned the year's bank links
  // again, they would be back at the old codes.
  expect(await codes(periodId)).toEqual(['Birinci 102.02', 'İkinci 102.01']);
  expect(revaluationRecord(db, { companyId, periodId: half.id }).hesaplar).toMatchObject([
    { accountCode: '102.02' },
  ]);

  const rejected = { trialBalanceId: trialBalanceId ?? '', version: 1, reason: 'Yeniden okunacak' };
  await owner.call('analizYukleme.reddet', rejected);
  // A rejected trial balance that is read anew brings the same codes, so nothing may be swapped a
  // second time. Only the next real swap puts the banks back.
  await sync(true);
  expect(await codes(periodId)).toEqual(['Birinci 102.02', 'İkinci 102.01']);
  await swap();
  expect(await codes(periodId)).toEqual(['Birinci 102.01', 'İkinci 102.02']);
});

test('a source that suddenly holds less, and ends earlier, may read an old copy', async () => {
  const { map, sync, lines } = await liveSourceCore();
  await map();
  // This comes before the first sync, so there are no earlier books to compare with. It leaves
  // three vouchers, the last of them on 1 September.
  lines().splice(6, 4, ...voucherLines('2026-09-01', '3', 'MAHSUP', { '770': 7, '102.01': -7 }));
  expect((await sync()).warnings).toEqual([]);
  lines().splice(6, 2);
  // Both signs have to come together: the vouchers went from three to two and the last date from 1
  // September back to 10 March. The message gives both pairs, so that the user can judge whether
  // the copy is old.
  expect((await sync()).sync.message).toContain(
    '3 fiş, son kayıt 01.09.2026 duruyordu; okunan kayıtlarda 2 fiş, son kayıt 10.03.2026 var.',
  );
});

test('an account that the trial balance can’t hold is named', async () => {
  const live = await liveSourceCore();
  await live.map();
  live
    .lines()
    .push(['2026-05-05', '9', 'N900', 70, 0, 'M', '01'], ['2026-05-05', '9', '100.01', 0, 70, 'M', '01']);
  // N900 has no place in the trial balance because its code doesn't begin with a digit group. The
  // other seven accounts are still written, and the code that was left out is named and not
  // dropped in silence.
  const { sync, warnings } = await live.sync();
  expect(warnings.at(-1)).toContain('taslak mizana alınmadı (N900)');
  expect(sync.message).toContain('7 hesaplı');
});

test('of a database that firms share only the filtered firm is read, also by a header and one amount column', async () => {
  // Only the header table says which firm a line belongs to; the lines have just a key, an amount
  // and a side. Firm Z has rows in each shared table so that a leak would change a sum or a name.
  const tables = [
    {
      table: 'B',
      columns: ['ID', 'GUN', 'FIRMA'],
      rows: [
        [1, '2026-12-31T23:59:00', 'A'],
        [2, '2026-01-05', 'Z'],
      ],
    },
    {
      table: 'S',
      columns: ['BID', 'KOD', 'TUTAR', 'YON'],
      rows: [
        [1, '100', 12.345, 'B'],
        [1, '600', 12.345, 'C'],
        [2, '100', 5, 'B'],
      ],
    },
    {
      table: 'H',
      columns: ['KOD', 'AD', 'FIRMA'],
      rows: [
        ['100', 'Kasa', null],
        ['600', 'Satışlar', 'A'],
        ['600', 'Başkasının satışları', 'Z'],
      ],
    },
    {
      table: 'C',
      columns: ['CARI', 'GUN', 'BORC', 'ALACAK', 'FIRMA'],
      rows: [
        ['M1', '2026-02-01', 10, 0, 'A'],
        ['M1', '2026-02-01', 900, 0, 'Z'],
      ],
    },
  ];
  const live = await liveSourceCore(fixtureServer({ databases: [{ tables }] }));
  // Two values stand for credit, and the rows use the second one, 'C'. The filter sits on the
  // header and still has to reach the chart and the customer moves, which have a FIRMA column of
  // their own.
  await live.map({
    lines: {
      table: 'S',
      columns: { accountCode: 'KOD', amount: 'TUTAR', side: 'YON' },
      sideValues: { debit: ['B'], credit: ['A', 'C'] },
      header: { table: 'B', lineKey: 'BID', headerKey: 'ID', columns: { date: 'GUN' } },
    },
    accounts: { table: 'H', columns: { code: 'KOD', name: 'AD' } },
    customerMoves: {
      table: 'C',
      columns: { customerCode: 'CARI', date: 'GUN', debit: 'BORC', credit: 'ALACAK' },
    },
    filter: { column: 'FIRMA', value: 'A', on: 'baslik' },
  });
  const preview = await live.owner.call('kaynak.mizanOnizle', { sourceId: live.sourceId, ...YEAR });
  // 12.345 is rounded up to 12,35. The header with a time of 23:59 on 31 December still falls into
  // the year. Kasa has no firm and counts as shared, while the name of 600 comes from A and not
  // from Z.
  expect(preview.lines).toMatchObject([
    { accountCode: '100', accountName: 'Kasa', debitTotalMinor: 1235 },
    { accountCode: '600', accountName: 'Satışlar', creditTotalMinor: 1235 },
  ]);
  expect(preview.warnings).toEqual([]);
  // Of the two customer moves only the 10 of firm A is read; with the 900 of firm Z the count and
  // the sum would both differ.
  expect((await live.sync()).sync.message).toContain('1 cari hareket okundu (borç 10,00');

  const { id: companyId } = await live.owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const { profileId } = await live.source();
  await live.owner.call('kaynak.olustur', { companyId, ...live.fields });
  // Another company on the same server is fine as long as its source has no profile, since the
  // database may hold several firms. The same profile below means the same filter and thus the
  // same firm's books, and that is worth a warning.
  expect((await live.sync(true)).warnings.join()).not.toContain('Başka bir şirketin');
  await live.owner.call('kaynak.olustur', { companyId, ...live.fields, profileId });
  expect((await live.sync(true)).warnings[0]).toContain('Başka bir şirketin');
});

test('lines that a mapping counts twice, or whose side it doesn’t know, are named', async () => {
  // Header 1 is there twice, so joining doubles both of its lines. The lines of voucher 2 spell
  // the side in a way the mapping doesn't list, and its last line has no side but also no amount.
  const tables = [
    {
      table: 'S',
      columns: ['BNO', 'KOD', 'TUTAR', 'YON'],
      rows: [
        [1, '100', 5, 'B'],
        [1, '600', 5, 'A'],
        [2, '102', 7, 'BORC'],
        [2, '600', 7, 'ALACAK'],
        [2, '120', 0, null],
      ],
    },
    {
      table: 'B',
      columns: ['NO', 'GUN'],
      rows: [
        [1, '2026-01-05'],
        [1, '2026-02-05'],
        [2, '2026-02-06'],
      ],
    },
  ];
  const live = await liveSourceCore(fixtureServer({ databases: [{ tables }] }));
  await live.map({
    lines: {
      table: 'S',
      columns: { accountCode: 'KOD', amount: 'TUTAR', side: 'YON' },
      sideValues: { debit: ['B'], credit: ['A'] },
      header: { table: 'B', lineKey: 'BNO', headerKey: 'NO', columns: { date: 'GUN' } },
    },
  });
  const { warnings } = await live.sync();
  // Two lines times two headers make the four rows. Two lines have an unknown side; the one with a
  // zero amount isn't counted, as it could change nothing.
  expect(warnings.slice(0, 2)).toEqual([
    expect.stringMatching(/^Okunan satırların 4 tanesi birden çok fiş başlığıyla/),
    expect.stringMatching(/^2 fiş satırının tutarı ya da borç \/ alacak yönü/),
  ]);
});

// Each case gives the two database names, what the second filter changes, and the firm that the
// refusal must name. Null means that the second sync is allowed.
test.each<[string, string[], object, string | null]>([
  ['another firm of one database', ['ORTAK', 'ORTAK'], { value: '02' }, '(01)'],
  ['another firm’s own database', ['ADA_2026', 'SUBE_2026'], {}, '(ADA)'],
  ['the same firm’s database under a name that tells nothing', ['ADA_2026', 'KOPYA'], {}, null],
])(
  'a branch’s books don’t replace the head office’s: %s',
  async (_case, [own = '', other = ''], filter, firm) => {
    // Both sources may use one database, as in the first case, and the server should then have it
    // only once.
    const names = [...new Set([own, other])];
    const live = await liveSourceCore(
      fixtureServer({ databases: names.map((name) => fixtureDatabase(name)) }),
    );
    const { owner, companyId, periodId, fields } = live;
    // Makes a separate source with a profile of its own for each call. Discovery comes before the
    // mapping because a mapping may name only what discovery saw, and the version is read again as
    // discovery can have raised it.
    const syncOf = async (database: string, mapping: typeof FIXTURE_MAPPING) => {
      const connection = { ...fields.connection, database };
      const { id: sourceId, version } = await owner.call('kaynak.olustur', {
        companyId,
        ...fields,
        connection,
      });
      await owner.call('kaynak.kesif', { sourceId, jobId });
      const source = (await owner.call('kaynak.liste', { companyId })).find(({ id }) => id === sourceId);
      const saved = { sourceId, version: source?.version ?? version, name: database, mapping };
      await owner.call('kaynak.eslemeKaydet', saved);
      return owner.call('kaynak.senkron', { sourceId, periodId, force: true, jobId });
    };
    await syncOf(own, FIXTURE_MAPPING);
    // Not awaited yet, since the refusal is expected in one case and success in the other; the
    // line that follows takes up the promise at once.
    const second = syncOf(other, {
      ...FIXTURE_MAPPING,
      filter: { ...FIXTURE_MAPPING.filter, ...filter },
    });
    if (firm) await expect(second).rejects.toThrow(firm);
    else expect(await second).toMatchObject({ unchanged: false });
  },
);

// Unlike the test before, this is one and the same source with a changed connection. Even a forced
// sync has to refuse, since forcing is meant for equal data and not for another firm's.
test('a source that is turned to another firm by mistake leaves the period’s books alone', async () => {
  const server = fixtureServer();
  server.databases.push(fixtureDatabase('BORA_2026'));
  const live = await liveSourceCore(server);
  await live.map();
  await live.sync();
  const { id, version, name, program, profileId } = await live.source();
  const connection = { ...FIXTURE_CONNECTION, database: 'BORA_2026' };
  await live.owner.call('kaynak.guncelle', { id, version, name, program, profileId, connection });
  // The new database is discovered first, so that the sync fails because of the firm and not for
  // want of known tables.
  await live.owner.call('kaynak.kesif', { sourceId: id, jobId });
  await expect(live.sync(true)).rejects.toThrow('şimdiye kadar ZIRVE_DENEME firmasını okuyordu');
});

test('a schedule that still reads the old year says so once the new one has begun', async () => {
  const live = await liveSourceCore();
  const { core, owner, sourceId, periodId, companyId } = live;
  await live.map();
  // A schedule is accepted only for a verified profile, so the comparison has to come out even
  // before it is set.
  await verify(live, MAIN_ACCOUNTS);
  const { version } = await live.source();
  await owner.call('kaynak.zamanlama', { sourceId, version, schedule: 'gunluk', periodId });
  await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 });
  const runtime = kaynakRuntimeOf(core.router);
  if (!runtime) throw new Error('Hizmet kayıtlı değil.');
  const messages: unknown[] = [];
  // On 31 December the period of 2027 exists but hasn't begun, so there is no hint yet. Four days
  // later the daily source is due again, and the hint goes into the history with the sync.
  for (const day of ['2026-12-31', '2027-01-04']) {
    core.setNow(`${day}T09:00:00.000Z`);
    await runScheduledSyncs(runtime);
    messages.push((await live.source()).lastSync?.message);
  }
  expect(messages).toEqual([
    expect.not.stringContaining('2027'),
    expect.stringContaining('2027 dönemi kendiliğinden okunmaz'),
  ]);
});

test('only a verified mapping is scheduled; a failing run stays in the history, a difference ends the schedule', async () => {
  const live = await liveSourceCore();
  const { core, owner, driver, sourceId, periodId, source } = live;
  const runtime = kaynakRuntimeOf(core.router);
  if (!runtime) throw new Error('Hizmet kayıtlı değil.');
  await live.map();
  // Reads the version anew each time, as verifying and scheduling change the source and an old
  // version would be turned down.
  const schedule = async () =>
    owner.call('kaynak.zamanlama', {
      sourceId,
      version: (await source()).version,
      schedule: 'saatlik',
      periodId,
    });
  await expect(schedule()).rejects.toThrow('yalnız doğrulanmış profilde');
  // The amount has twenty digits, more than can be kept exactly in minor units, so it has to be
  // reported and not rounded.
  const withReference = `${MAIN_ACCOUNTS}\n780;Finansman;12345678901234567890;0`;
  expect((await verify(live, withReference))?.warnings.join()).toContain('Tutar çok büyük');
  expect((await verify(live, MAIN_ACCOUNTS))?.summary).toMatchObject({
    zero: true,
    compared: 7,
    totalsCompared: true,
  });
  await schedule();
  expect((await verify(live, WITH_OPENING))?.summary.zero).toBe(true);

  const start = runtime.deps.yonetim.clock().getTime();
  // Sets the clock to a number of minutes after the start, so the minutes in the runs below are
  // all counted from one moment. The refresher's text stands for a note that has to reach the
  // history.
  const runAt = (minutes: number) => {
    runtime.deps.yonetim.clock = () => new Date(start + minutes * 60_000);
    return runScheduledSyncs(runtime, async () => 'Klasördeki en yeni dosya tanınmadı.');
  };
  // The run at 0 is due because there was none before. At 58 nothing happens, and 59 is enough
  // thanks to the minute of slack, so these three calls leave only two syncs.
  for (const minutes of [0, 58, 59]) await runAt(minutes);
  driver.server.failConnect = 'Giriş reddedildi.';
  expect(await runAt(120)).toMatchObject({ status: 'kismen' });
  driver.server.failConnect = undefined;
  // The newest comes first: the failure at 120, the unchanged read at 59 with the refresher's note
  // at its end, and the first read at 0. The failed run leaves a row like the others.
  expect(await owner.call('kaynak.senkronlar', { sourceId })).toMatchObject([
    { status: 'hata', message: 'Giriş reddedildi.', triggeredBy: 'zamanlayici' },
    { status: 'degisiklik_yok', message: expect.stringMatching(/^Değişiklik yok.* dosya tanınmadı\.$/) },
    { status: 'basarili', profileVerified: true },
  ]);
  // Another program that is read by itself doesn't take the place of these books.
  const { profileId } = await source();
  const old = { companyId: live.companyId, ...live.fields, program: 'genel_sql', profileId } as const;
  const other = await owner.call('kaynak.olustur', old);
  await owner.call('kaynak.kesif', { sourceId: other.id, jobId });
  const { version } = (await owner.call('kaynak.liste', old)).find(({ id }) => id === other.id) ?? other;
  const hourly = { sourceId: other.id, version, schedule: 'saatlik', periodId } as const;
  await owner.call('kaynak.zamanlama', hourly);
  // Only the new source is due: the first one last started at 120, thirty minutes ago. Taking over
  // a period's books from another program needs a sync by hand first, so the scheduler records a
  // refusal.
  await runAt(150);
  expect(await owner.call('kaynak.senkronlar', { sourceId: other.id })).toMatchObject([
    { status: 'hata', message: expect.stringContaining('bir kez elle senkronlayın') },
  ]);
  // Setting the schedule raised the version by one. The source has to go, or it would run along at
  // 210 and mix with what is checked there.
  await owner.call('kaynak.arsivle', { id: other.id, version: version + 1, reason: 'Eski program' });
  // Nor do this one's own that of a trial balance that somebody corrected since.
  const rows = [
    { accountCode: '102', debit: '5' },
    { accountCode: '500', credit: '5' },
  ];
  // Replaces the period's trial balance by one entered by hand. The voucher added next gives the
  // scheduler something new to write, so that it can't end with no change.
  await owner.call('analizYukleme.elleGiris', { companyId: live.companyId, periodId, rows });
  live.lines().push(...voucherLines('2026-04-01', '9', 'M', { '770': 5, '100.01': -5 }));
  await runAt(210);
  expect(await owner.call('kaynak.senkronlar', { sourceId })).toMatchObject([
    { status: 'hata', message: expect.stringContaining('elle düzeltilmiş') },
    ...Array(3).fill({}),
  ]);
  // What the scheduler refuses, a person may do: a sync by hand takes the place of the corrected
  // trial balance and says so in its message.
  expect((await live.sync()).sync.message).toContain('onun yerine programın kayıtları geçti');
  // Takes the added voucher out again; otherwise the comparison further down would also show
  // differences on 100 and 770 that come from it.
  live.lines().splice(-2);
  const [period] = await owner.call('periods.list', { companyId: live.companyId });
  const closing = { id: periodId, version: period?.version ?? 0, reason: 'Yıl kapandı' };
  await owner.call('periods.setStatus', { ...closing, status: 'kapali' });
  expect(await runAt(240)).toBe('Süresi gelen kaynak yok.');
  await expect(schedule()).rejects.toThrow('kapalı dönemi okumaz');
  expect((await live.sync(true)).sync.message).toContain('Dönem kapalı');

  // Moves one account to another code and takes 0,01 off 120, so that the comparison meets each
  // kind of difference once.
  const comparison = await verify(
    live,
    MAIN_ACCOUNTS.replace('770;', '760;').replace('60.000,60', '60.000,59'),
  );
  // The difference is the source less the file: 60.000,60 − 60.000,59 = 1 in minor units. The
  // moved sum shows as two rows, one on each side.
  expect(comparison?.rows.filter(({ status }) => status !== 'esit')).toMatchObject([
    { accountCode: '120', status: 'farkli', netDiffMinor: 1 },
    { accountCode: '760', status: 'yalniz_excel' },
    { accountCode: '770', status: 'yalniz_kaynak' },
  ]);
  // A comparison that doesn't come out even takes back the verification, and the schedule goes
  // with it, since unverified books may not be read by themselves.
  expect(await source()).toMatchObject({ schedule: 'kapali', profileVerified: 'dogrulanmali' });
});

test('a profile travels as a file, and one that two sources use is never changed for one of them', async () => {
  const { core, owner, companyId, fields, map } = await liveSourceCore();
  const profileId = (await map()).source.profileId ?? '';
  // While one source alone uses the profile, saving the mapping again keeps its id.
  expect((await map()).source.profileId).toBe(profileId);
  await owner.call('kaynak.olustur', { companyId, ...fields, profileId });
  // The second source still relies on the old mapping, so this change has to go into a new
  // profile. The changed mapping has no filter, which tells the two apart below.
  expect((await map({ lines: FIXTURE_MAPPING.lines })).source.profileId).not.toBe(profileId);

  const path = await tempFile('profil.json', '{}');
  // One path serves for saving and for both picks. The first import finds the empty object and
  // fails; the export then overwrites the file, and the second import reads the real profile.
  setKaynakTestHooks(core.router, { nextSavePath: path, nextPickedFiles: [path, path] });
  await expect(owner.call('kaynak.profilIceAktar', {})).rejects.toThrow('Profil dosyası geçersiz: program');
  await owner.call('kaynak.profilDisaAktar', { profileId });
  // The filter shows that the first profile was exported and stayed unchanged. An imported profile
  // has to be verified here before a schedule can use it.
  expect(await owner.call('kaynak.profilIceAktar', {})).toMatchObject({
    profile: { verified: 'dogrulanmali', mapping: { filter: FIXTURE_MAPPING.filter } },
  });
});
