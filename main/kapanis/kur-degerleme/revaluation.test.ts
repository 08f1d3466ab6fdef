/*
 * Tests the year-end valuation of foreign-currency accounts through the application's own calls:
 * foreign amounts are saved, then the computed lines, the proposed journal entry and the checklist
 * item are read back. One helper prepares a 2025 run with rates for two currencies; tests that
 * need several runs, two years or a ledger build their own books. The saved amounts belong to a
 * company and period, not to a run, so a later run of the same period meets what an earlier one
 * saved. Expected differences are the foreign amount times the rate, set against the balance in
 * lira.
 */
import { like } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, trialBalanceLines, trialBalances } from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

async function withForeignAccounts() {
  const { owner, run, companyId, books } = await testAnalyses();
  // Debits and credits both come to 47,000, with 500 closing the gap. Account 302 has a debit
  // balance among the loans, which makes it the contra account of the first test.
  const { id: runId } = await run(2025, [
    ['100', '4000'],
    ['102', '2000'],
    ['120', '40000'],
    ['300', '', '20000'],
    ['302', '1000'],
    ['320', '', '9000'],
    ['500', '', '18000'],
  ]);
  const view = () => owner.call('kurDegerleme.getir', { runId });
  // The rate date is taken from the run itself, so the USD rate falls exactly on the valuation
  // day.
  const { valuationDate: rateDate } = await view();
  await owner.call('kur.manualEntry', {
    currency: 'USD',
    rateDate,
    forexBuying: '42',
    forexSelling: '43',
  });
  // Quoted for 100 units and dated before the valuation day, so whatever uses it covers both the
  // division by the unit and the fallback to an older rate.
  await owner.call('kur.manualEntry', {
    currency: 'JPY',
    unit: 100,
    rateDate: '2025-12-01',
    forexBuying: '25',
    forexSelling: '26',
  });
  // The version is read right before each save, so a test can save repeatedly without a version
  // conflict.
  const save = async (entries: readonly (readonly [string, string, string | null])[], secenekler = {}) =>
    owner.call('kurDegerleme.kaydet', {
      runId,
      secenekler,
      version: (await view()).version,
      hesaplar: entries.map(([accountCode, currency, foreignAmount]) => ({
        accountCode,
        currency,
        foreignAmount,
      })),
    });
  const item = async () =>
    (await owner.call('analiz.kapanisKontrol', { runId })).items.find(({ code }) => code === 'KUR_DEGERLEME');
  return { owner, books, companyId, runId, view, save, item };
}

test('assets, debts and a contra account are valued on their own side, and the entry balances', async () => {
  const { view, save, item } = await withForeignAccounts();
  await save(
    [
      ['100', 'USD', '100'],
      ['102', 'JPY', '10.000'],
      ['120', 'USD', '1.000,50'],
      ['300', 'USD', '500'],
      ['302', 'USD', '25'],
      ['320', 'USD', '200'],
    ],
    { kasaKuru: 'forexBuying', borcKuru: 'forexSelling', krediZararHesabi: '780' },
  );
  const { lines, net, journal } = await view();
  // Assets use the buying rate and debts the selling rate. Account 100 gives 100 × 42 − 4,000 =
  // 200, and 102 gives 10,000 × 25 / 100 − 2,000 = 500, an estimate because its rate is older. The
  // loan on 300 grows to 500 × 43 = 21,500 against 20,000, a loss of 1,500 and so negative. Its
  // contra account 302 gains 25 × 43 − 1,000 = 75, and the debt on 320 shrinks from 9,000 to
  // 8,600, a gain of 400.
  expect(
    lines.map(({ difference, counterAccount, status }) => [Number(difference.value), counterAccount, status]),
  ).toEqual([
    [200, '646', 'hesaplandi'],
    [500, '646', 'tahmini'],
    [2021, '646', 'hesaplandi'],
    [-1500, '780', 'hesaplandi'],
    [75, '646', 'hesaplandi'],
    [400, '646', 'hesaplandi'],
  ]);
  // 200 + 500 + 2,021 − 1,500 + 75 + 400 = 1,696. One estimated line is enough to make the net an
  // estimate.
  expect([Number(net.value), net.status]).toEqual([1696, 'tahmini']);
  // In minor units: the loan's loss of 1,500 goes to the account chosen in the options, and the
  // gains, 3,196 together, go to 646. They aren't netted against each other.
  expect(journal[0]?.lines.slice(-2)).toMatchObject([
    { account: '780', debit: 150_000 },
    { account: '646', credit: 319_600 },
  ]);
  expect(await item()).toMatchObject({ status: 'yapilmamis', message: expect.stringContaining('1.696,00') });
});

test('the checklist follows what is entered; an account that the run lacks keeps its line', async () => {
  const { view, save, item } = await withForeignAccounts();
  await save([['120', 'USD', null]]);
  // An account without an amount doesn't count as an entry yet: kurDegerlemeOf gives null for it.
  expect((await item())?.status).toBe('uygulanmaz');
  await save([['120', 'USD', '952,38']]);
  // 952.38 × 42 = 39,999.96 against a balance of 40,000, so a difference of a few hundredths still
  // counts as done.
  expect((await item())?.status).toBe('yapilmis');
  await save([
    ['120', 'USD', '952,38'],
    ['121.09', 'USD', '1'],
  ]);
  // The run has no 121.09. Since the account was saved for this very period it isn't marked as
  // suggested, and only suggested accounts are dropped for lack of a balance.
  expect((await view()).lines[1]).toMatchObject({ accountCode: '121.09', status: 'dogrulanmali' });
  expect((await item())?.status).toBe('belirlenemedi');
});

test('a bank account in another currency is asked for though its name in the books doesn’t tell', async () => {
  const { owner, books, companyId, runId, view, save } = await withForeignAccounts();
  await save([['120', 'USD', '1.000']]);
  const { id: bankId } = await owner.call('banks.create', { name: 'Ziraat Bankası', shortName: 'Ziraat' });
  // Three cases: 102 has a balance in the run and is asked for; 102.07 has none, so the suggestion
  // is dropped; the account in TRY needs no valuation.
  for (const [ledgerCode, currency] of [
    ['102', 'EUR'],
    ['102.07', 'GBP'],
    ['100', 'TRY'],
  ] as const)
    saveWithHistory(bankAccounts, { companyId, bankId, label: currency, currency, ledgerCode }, books.repo);
  expect((await view()).lines).toMatchObject([
    { accountCode: '102', currency: 'EUR', status: 'eksik' },
    { accountCode: '120', status: 'hesaplandi' },
  ]);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  // The missing amount of 102 leaves the whole item undecided, although 120 is computed.
  expect(items.find(({ code }) => code === 'KUR_DEGERLEME')?.status).toBe('belirlenemedi');
});

test('whoever was paid at another rate, a customer abroad, valued money and a loan repaid in dollars are asked for though no name tells', async () => {
  const { owner, books, companyId, run } = await testAnalyses();
  // Each supplier stands for one case in the postings below. 3204 has a balance but no posting, so
  // nothing in the ledger points to a foreign currency.
  const suppliers = [
    ['3201', '', '300'],
    ['3202', '', '200'],
    ['3203', '', '100'],
    ['3204', '', '50'],
    ['3205', '', '40'],
    ['3206', '', '25'],
  ] as const;
  const customers = [
    ['1201', '30'],
    ['1202', '24'],
  ] as const;
  const { id: runId } = await run(2025, [
    ['102', '671'],
    ['1021', '80'],
    ['3001', '', '80'],
    ['3002', '', '8'],
    ['391', '', '2'],
    ...customers,
    ...suppliers,
  ]);
  // The ledger starts in the year before, so that the payment to 3206 in November 2024 lies within
  // it.
  const { id } = books.ledger(companyId, 0, { periodStart: '2024-11-05', periodEnd: '2025-12-31' });
  // 3201 is settled at 100 while the bank pays 95, and the other 5 go to 646; 3202 is paid 70 for
  // 70, which tells nothing. 3001 is repaid from an account whose name holds USD. The sale to 1201
  // has no line on 391, whereas the one to 1202 has, and this sets the customer abroad apart from
  // the exporter at home.
  const posted = [
    // What he sold since isn't paid yet.
    ['2024-11-05', '3206', 60, 0, 'Havale'],
    ['2024-11-05', '102', 0, 58, 'Havale'],
    ['2024-11-05', '646', 0, 2, 'Havale'],
    ['03-05', '3201', 100, 0, 'Havale'],
    ['03-05', '102', 0, 95, 'Havale'],
    ['03-05', '646', 0, 5, 'Havale'],
    ['03-05', '3202', 70, 0, 'Ödeme'],
    ['03-05', '102', 0, 70, 'Ödeme'],
    ['06-30', '3203', 0, 4, 'Kur değerlemesi'],
    ['06-30', '3201', 0, 6, 'Kur değerlemesi'],
    ['06-30', '656', 10, 0, 'Kur değerlemesi'],
    ['07-01', '3205', 40, 0, 'Avans mahsubu'],
    ['07-01', '1591', 0, 38, 'Avans mahsubu'],
    ['07-01', '646', 0, 2, 'Avans mahsubu'],
    ['06-30', '1021', 8, 0, 'Kur değerlemesi'],
    ['06-30', '102', 9, 0, 'Döviz satışı kur farkı'],
    ['06-30', '646', 0, 9, 'Döviz satışı kur farkı'],
    // In lira.
    ['09-30', '102', 9, 0, 'Forward kur farkı'],
    ['09-30', '646', 0, 9, 'Forward kur farkı'],
    ['09-30', '780', 8, 0, 'Kredi değerlemesi'],
    ['09-30', '3002', 0, 8, 'Kredi değerlemesi'],
    ['09-30', '1201', 12, 0, 'Kur farkı faturası'],
    ['09-30', '646', 0, 10, 'Kur farkı faturası'],
    ['09-30', '391', 0, 2, 'Kur farkı faturası'],
    ['08-01', '3001', 50, 0, 'Kredi taksiti'],
    ['08-01', '1022', 0, 50, 'Kredi taksiti', 'Garanti USD'],
    ['07-02', '1201', 30, 0, 'İhracat'],
    ['07-02', '601', 0, 30, 'İhracat'],
    // An exporter here.
    ['07-03', '1202', 24, 0, 'İhraç kayıtlı'],
    ['07-03', '391', 0, 4, 'İhraç kayıtlı'],
    ['07-03', '601', 0, 20, 'İhraç kayıtlı'],
  ] as const;
  // A day without a year belongs to 2025; the longer form carries its own. Amounts above are in
  // whole lira and are stored in minor units.
  insertLedgerEntries(
    books.db,
    id,
    posted.map(([day, accountCode, debit, credit, description, accountName = null], rowNo) => ({
      rowNo,
      txDate: day.length > 5 ? day : `2025-${day}`,
      accountCode,
      accountName,
      description,
      debitMinor: debit * 100,
      creditMinor: credit * 100,
    })),
  );
  const { lines } = await owner.call('kurDegerleme.getir', { runId });
  // The list is exact, so it also shows who is not asked for: 102, 1202, 3002, 3202 and 3204. The
  // status is 'eksik' throughout because nobody has entered an amount.
  expect(lines.map(({ accountCode, status }) => [accountCode, status])).toEqual([
    ['1021', 'eksik'],
    ['1201', 'eksik'],
    ['3001', 'eksik'],
    ['3201', 'eksik'],
    ['3203', 'eksik'],
    ['3205', 'eksik'],
    ['3206', 'eksik'],
  ]);
});

test('the next period asks for the amounts alone of the accounts that were saved last', async () => {
  const { owner, run } = await testAnalyses();
  const books = [
    ['120', '40000'],
    ['500', '', '40000'],
  ] as const;
  // The loan is repaid before the next year begins.
  const { id: first } = await run(2024, [...books, ['102', '9000'], ['300', '', '9000']]);
  const hesaplar = [
    { accountCode: '120', currency: 'USD', foreignAmount: '1.000' },
    { accountCode: '300', currency: 'USD', foreignAmount: '250' },
  ];
  await owner.call('kurDegerleme.kaydet', { runId: first, hesaplar, secenekler: {}, version: null });
  const { id: runId } = await run(2025, [...books]);
  // The version is null because 2025 has no record of its own yet; account and currency come from
  // 2024 without the amount. toMatchObject also compares the length of arrays, so this proves that
  // 300, which has no balance in 2025, is gone.
  expect(await owner.call('kurDegerleme.getir', { runId })).toMatchObject({
    version: null,
    lines: [{ accountCode: '120', currency: 'USD', foreignAmount: null }],
  });
});

test("an account's amount is found however the next trial balance writes its code", async () => {
  const { books, view, save } = await withForeignAccounts();
  // Changes the stored trial balance directly, as if the next one wrote the same account with
  // another separator. The fixture has a single code that begins with 102.
  const write = (accountCode: string) =>
    books.db
      .update(trialBalanceLines)
      .set({ accountCode })
      .where(like(trialBalanceLines.accountCode, '102%'))
      .run();
  write('102 01');
  await save([['102 01', 'USD', '100']]);
  write('102.01');
  expect((await view()).lines).toMatchObject([
    { accountCode: '102.01', foreignAmount: '100.00', status: 'hesaplandi' },
  ]);
});

test('the same content is saved once; a doubled account, a negative amount, an old version and an archived company are refused', async () => {
  const { owner, companyId, runId, view, save } = await withForeignAccounts();
  await save([['102', 'USD', '1.000']]);
  await save([['102', 'USD', '1000,00']]);
  // Both spellings mean one thousand, so the second save changes nothing and the version stays at
  // 1.
  expect((await view()).version).toBe(1);
  // The leading space doesn't make it another account, so the two entries collide.
  await expect(
    save([
      [' 102', 'USD', '1'],
      ['102', 'USD', '2'],
    ]),
  ).rejects.toThrow('102 hesabı listede iki kez var');
  await expect(save([['102', 'USD', '-1']])).rejects.toThrow('Tutar negatif olamaz.');
  // A null version claims that nothing was saved before, but version 1 exists.
  await expect(
    owner.call('kurDegerleme.kaydet', { runId, hesaplar: [], secenekler: {}, version: null }),
  ).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  // Archiving stands last because the company takes no further saves after it.
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Müşteri ayrıldı' });
  await expect(save([['102', 'USD', '3']])).rejects.toThrow('Arşivdeki şirkete');
});

test('an amount entered for another balance is asked for again, unless only its own entry was booked', async () => {
  const { owner, run } = await testAnalyses();
  const books = (lira: string) =>
    run(2025, [
      ['102', lira],
      ['500', '', lira],
    ]);
  const { id: first } = await books('390000');
  const { valuationDate: rateDate } = await owner.call('kurDegerleme.getir', { runId: first });
  await owner.call('kur.manualEntry', {
    currency: 'USD',
    rateDate,
    forexBuying: '42.84',
    forexSelling: '43',
  });
  const save = async (runId: string, foreignAmount: string) => {
    const { version } = await owner.call('kurDegerleme.getir', { runId });
    const hesaplar = [{ accountCode: '102', currency: 'USD', foreignAmount }];
    await owner.call('kurDegerleme.kaydet', { runId, hesaplar, secenekler: {}, version });
  };
  const lineOf = async (runId: string) => {
    const { lines, journal } = await owner.call('kurDegerleme.getir', { runId });
    return [lines[0]?.status, lines[0]?.difference.value, journal.length];
  };
  await save(first, '10.000');
  // 10,000 × 42.84 = 428,400, which is 38,400 above the balance of 390,000.
  expect(await lineOf(first)).toEqual(['hesaplandi', '38400', 1]);
  const { id: valued } = await books('428400');
  // The balance rose by exactly the proposed 38,400, so the entered amount still holds and nothing
  // is left to book.
  expect(await lineOf(valued)).toEqual(['hesaplandi', '0', 0]);
  // The program valued each customer by himself.
  const { id: rounded } = await books('428399.97');
  expect((await lineOf(rounded)).slice(0, 2)).toEqual(['hesaplandi', '0.03']);
  const { id: more } = await books('602000');
  // 602,000 can't be explained by the valuation entry alone, so the old amount is doubted and no
  // difference is given. Once 15,000 is entered, 642,600 − 602,000 gives 40,600.
  expect(await lineOf(more)).toEqual(['dogrulanmali', null, 0]);
  await save(more, '15.000');
  expect(await lineOf(more)).toEqual(['hesaplandi', '40600', 1]);
});

test.each([
  ['900', false],
  ['400', true],
])(
  'a loan may be a part of what assets cost that the year didn’t begin with: %s of 900',
  async (began, isTold) => {
    const { owner, run } = await testAnalyses();
    // The closing balance of 2024 tells what the next year began with. With 900 nothing was added
    // to 253 in 2025; with 400 another 500 was, and the loan may have paid for it.
    await run(2024, [
      ['253', began],
      ['500', '', began],
    ]);
    const { id: runId } = await run(2025, [
      ['253', '900'],
      ['300', '', '900'],
    ]);
    const { valuationDate: rateDate, version } = await owner.call('kurDegerleme.getir', { runId });
    const rate = { forexBuying: '42', forexSelling: '43' };
    await owner.call('kur.manualEntry', { currency: 'USD', rateDate, ...rate });
    // 30 × 43 = 1,290 against a loan of 900 leaves a loss, so there is an entry that can carry the
    // assumption.
    const hesaplar = [{ accountCode: '300', currency: 'USD', foreignAmount: '30' }];
    await owner.call('kurDegerleme.kaydet', { runId, hesaplar, secenekler: {}, version });
    const { journal } = await owner.call('kurDegerleme.getir', { runId });
    expect(journal[0]?.assumptions?.some((one) => one.includes('varlığın maliyetine'))).toBe(isTold);
  },
);

test('without a rate, an amount entered for another balance isn’t offered to be saved again', async () => {
  const { owner, run } = await testAnalyses();
  const books = (lira: string) =>
    run(2025, [
      ['102', lira],
      ['320', '', lira],
    ]);
  const { id: first } = await books('860000');
  const hesaplar = [{ accountCode: '320', currency: 'EUR', foreignAmount: '17.000' }];
  await owner.call('kurDegerleme.kaydet', { runId: first, hesaplar, secenekler: {}, version: null });
  const amountIn = async (runId: string) =>
    (await owner.call('kurDegerleme.getir', { runId })).lines[0]?.foreignAmount;
  const { id: more } = await books('1300000');
  // No EUR rate is ever entered. The amount comes back for the balance of 860,000 that it was
  // saved with, and is withheld for 1,300,000.
  expect([await amountIn(first), await amountIn(more)]).toEqual(['17000.00', null]);
});

test('books without their opening tell no difference, and propose no entry', async () => {
  const { books, view, save, item } = await withForeignAccounts();
  const sourceInfoJson = JSON.stringify({ held: { opening: null } });
  // There is no filter, so each trial balance in the test's database is marked as lacking its
  // opening.
  books.db.update(trialBalances).set({ sourceInfoJson }).run();
  await save([['120', 'USD', '1.000']]);
  // Amount and rate are both present and would otherwise give 42,000 − 40,000 = 2,000; the missing
  // opening alone holds the result back.
  expect(await view()).toMatchObject({ lines: [{ status: 'dogrulanmali' }], journal: [] });
  expect((await item())?.status).toBe('belirlenemedi');
});
