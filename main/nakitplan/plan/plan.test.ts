/*
 * Drives the cash plan through the public calls, mostly `cashPlan.get`, against a freshly seeded
 * test database, and compares openings, weekly closings, lines and issue codes. Each test builds
 * its own company, records loans, cheques, notes, items, taxes and balances, and moves the clock
 * with `setNow`, since the opening depends on which balance was taken before or after a payment.
 * Neighbouring screens such as the daily forecast, the calendar and the home screen are asked the
 * same question where they must agree with the plan. Amounts go in as minor units, so 1_000_00 is
 * a thousand lira, and come back as decimal strings. Within a test the steps build on one another,
 * so their order matters.
 */
import { expect, test } from 'vitest';
import type { PlanSeriesDto } from '#shared/contracts/nakitplan/plan.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { CashflowKind } from '#shared/nakit/records/statuses.ts';
import { BUGUN_DIKKAT_REPORT_CODE, NAKIT_PLANI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, banks, collectionPromises, decisionTrials, products } from '../../db/schema/index.ts';
import { ekleVadeTakvimiSatiri } from '../../db/stores/takvim/tax-calendar.ts';
import { addBankStatement } from '../../testing/test-bank-statement.ts';
import { testCash } from '../../testing/test-cash.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Gives undefined for a missing series instead of throwing, so a currency that is absent shows up
 * as a failed comparison. Values stay strings as the wire carries them, hence '38.5' and '-117' in
 * the expectations.
 */
const closings = (series: PlanSeriesDto | null | undefined, weeks: number) =>
  series?.weeks.slice(0, weeks).map(({ closing }) => closing.value);

/** Lira: 1.000 at the start, week 1 −110 −230 −7, week 2 +500 −370, week 3 −900, week 13 +61. */
async function tightQuarter() {
  // The clock of `testCash` stands on January 15, 2026, so week 1 runs to January 21, week 2 to
  // January 28, week 3 to February 4 and week 13 ends on April 15. Every date below is chosen
  // against these borders.
  const cash = await testCash();
  // The blocked 200 can't be spent, so 1.200 on the account open the plan with 1.000.
  await cash.balance(1_200_00, { blockedMinor: 200_00 });
  // The instalment of January 5 is overdue and is paid in week 1. The one of April 16 lies a
  // single day behind week 13; were the horizon a day longer, its 8.000 would sink the last
  // closing.
  cash.loan({ '2026-01-05': 110_00, '2026-01-21': 230_00, '2026-01-22': 370_00, '2026-04-16': 8_000_00 });
  // This cheque and the next one were both due yesterday, and they part ways: what the company
  // wrote will still be drawn, so 7 comes off week 1, while the 3.000 it should have received
  // can't be relied on and are only counted among the exclusions.
  await cash.cheque({ direction: 'yazilan', dueDate: '2026-01-14', amountMinor: 7_00 });
  await cash.cheque({ dueDate: '2026-01-14', amountMinor: 3_000_00 });
  // Falls on the last day of week 2, so a delay of a single day moves it to week 3. Being merely
  // probable, it also drops out when a request sets `includeProbable` to false.
  await cash.item('tahsilat', '2026-01-28', 500_00, { probability: 'olasi' });
  await cash.item('odeme', '2026-01-29', 900_00);
  await cash.item('tahsilat', '2026-04-15', 61_00);
  // The request is spread after the company, so a test may pass only the options or the scenario
  // that it is about.
  const plan = (request: OperationInput<'cashPlan.get'> = {}) =>
    cash.owner.call('cashPlan.get', { companyId: cash.companyId, ...request });
  return { ...cash, plan };
}

// 1.000 − 110 − 230 − 7 gives 653, then + 500 − 370 gives 783, then − 900 gives −117. The
// collection of 61 in week 13 lifts the last closing to −56, which still is below zero, so the
// first negative week stays 3.
test('overdue payments fall on today, overdue collections are left out, and the first negative week is found', async () => {
  const { plan } = await tightQuarter();
  const {
    currencies: [lira],
    ...rest
  } = await plan();
  expect(closings(lira, 3)).toEqual(['653', '783', '-117']);
  expect(lira).toMatchObject({ firstNegativeWeek: 3, firstNegativeUncertain: false });
  expect(lira?.weeks[12]?.closing).toMatchObject({ value: '-56', status: 'tahmini' });
  expect(rest).toMatchObject({
    tryEquivalent: null,
    exclusions: { overdueReceivedCheques: 1 },
    weekOneCheck: { planCount: 1, matches: true },
  });
  // Without the probable 500 week 2 only loses the instalment: 653 − 370 = 283.
  expect(closings((await plan({ includeProbable: false })).currencies[0], 2)).toEqual(['653', '283']);
});

// A loan that will be used after today is not part of the plan, yet its user may already count on
// the money, so a note says so. It has to count cash loans with a future day of use only.
test('the plan says that a loan of next week is not in it yet, whose money may be expected already', async () => {
  const { owner, companyId, product } = await testCash();
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).notes.filter((note) => note.includes('kullanılmadı'));
  // Used three days ago, so it is an ordinary loan of the plan. The letter of guarantee after it
  // has a future day but brings no cash; neither may raise the note.
  product({ usedAmountMinor: 900_00, usedDate: '2026-01-12', maturityDate: '2026-03-12' });
  product({ productType: 'Teminat mektubu', usedDate: '2026-01-22', cashNoncash: 'gayrinakdi' });
  expect(await told()).toEqual([]);
  product({ usedAmountMinor: 900_00, usedDate: '2026-01-22', maturityDate: '2026-03-23' });
  expect(await told()).toEqual([expect.stringContaining('1 kredi henüz kullanılmadı')]);
});

// Once a tried loan has really been taken, the scenario would pay it a second time. The plan must
// then drop the trial and say so with `senaryo_kredisi_kullanildi`, and the credit trial screen
// must not add it to the month's load either.
test('a tried loan that was taken since is added neither to the plan nor to the payments beside it', async () => {
  const {
    owner: { call },
    companyId,
    loan,
    repo,
  } = await testCash();
  const inputs = {
    currency: 'TRY',
    amountMinor: 90_000_00,
    startDate: '2026-01-12',
    annualRate: '0',
    termMonths: 2,
    principalMethod: 'esit_anapara',
    upfrontFeeMinor: 0,
    taxRate: '0',
  } as const;
  const trial = { tool: 'kredi_denemesi', inputs } as const;
  const { id: loanTrialId } = await call('decisionTrials.save', { companyId, title: 'Deneme', trial });
  // The categories tell where an instalment comes from: `kredi_taksidi` belongs to the scenario's
  // loan, `taksit` to a recorded one. 90.000 over two months without interest make 45.000 a month;
  // counted twice, `combined` would read 90000.00.
  const paid = async () => {
    const { lines, issues } = await call('cashPlan.get', { companyId, scenario: { loanTrialId } });
    const { load } = await call('karar.creditTrial', { companyId, ...inputs });
    return [lines.map(({ category }) => category), load[0]?.combined, issues.map(({ code }) => code)];
  };
  expect(await paid()).toEqual([['kredi_taksidi', 'kredi_taksidi'], '45000.00', []]);
  // The same two days and amounts as the trial's instalments. The loan is then marked as used on
  // January 14, two days after the trial's start, so the match can't depend on an equal start
  // date.
  const [first] = loan({ '2026-02-12': 45_000_00, '2026-03-12': 45_000_00 });
  const used = { usedAmountMinor: 90_000_00, usedDate: '2026-01-14' };
  saveWithHistory(products, { id: first?.productId ?? '', version: 1, ...used }, repo);
  expect(await paid()).toEqual([['taksit', 'taksit'], '45000.00', ['senaryo_kredisi_kullanildi']]);
});

// Follows one loan past its use and its maturity. Before January 22 it changes nothing, from then
// on its repayment with interest weighs on the plan, and after maturity it is overdue and falls
// into the first week.
test('a loan counts from its use on, and its interest is paid with it', async () => {
  const { core, owner, companyId, bankId, balance, product } = await testCash();
  await balance(100_000_00, { bankId });
  product({
    usedAmountMinor: 1_000_000_00,
    currentRiskMinor: 1_000_000_00,
    usedDate: '2026-01-22',
    maturityDate: '2026-03-23',
    interestStartDate: '2026-01-22',
    interestRate: '0.48',
    ratePeriod: 'yillik',
    dayBasis: 360,
  });
  const end = async () => {
    const { currencies } = await owner.call('cashPlan.get', { companyId, includeFinancing: true });
    return currencies[0]?.weeks.map(({ closing }) => closing.value);
  };
  // The set shrinks the thirteen closings to their distinct values: one value means that nothing
  // moves in any week.
  expect(new Set(await end())).toEqual(new Set(['100000']));
  expect((await owner.call('products.list', { companyId }))[0]?.risk.value).toBe('0');
  // 1.000.000 × 0,48 × 60 / 360 = 80.000 of interest, so 100.000 − 1.080.000 = −980.000 from the
  // week of maturity on. The money of the loan itself isn't added, because the last balance
  // doesn't show it.
  core.setNow('2026-01-22T09:00:00.000Z');
  // Sixty days at 48 %.
  expect(new Set(await end())).toEqual(new Set(['100000', '-980000']));
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  // A lease that is used on the same day must not be asked for money in the balance; only one code
  // is expected below although two products were used today.
  product({ productType: 'Finansal kiralama', usedAmountMinor: 5_00, usedDate: '2026-01-22' });
  // The cash box doesn't know of the loan; what was leased brought no money.
  await balance(0, { balanceDate: '2026-01-22' });
  expect(await codes()).toEqual(['kredi_parasi_bakiyede_yok']);
  // The bank's balance now is 1.000.000 higher on the day of use, which shows that the loan has
  // arrived, so the issue goes away.
  await balance(1_100_000_00, { bankId, balanceDate: '2026-01-22' });
  expect(await codes()).toEqual([]);
  // Three days after maturity without a noted payment. The fresh balance of 100.000 keeps the sum
  // the same, but the debt is overdue now and all thirteen closings are −980.000.
  core.setNow('2026-03-26T09:00:00.000Z');
  await balance(100_000_00, { bankId, balanceDate: '2026-03-26' });
  await balance(0, { balanceDate: '2026-03-26' });
  expect(new Set(await end())).toEqual(new Set(['-980000']));
});

// A repayment and a new loan of the same bank on one day are settled against each other, up to the
// amount repaid. 5.000.000 − 3.000.000 + 2.000.000 leave 4.000.000. With 4.000.000 lent anew the
// opening stays at 5.000.000, and the 1.000.000 beyond the repayment is only told. Another bank's
// loan offsets nothing: 2.000.000 are left and its whole amount is told.
test.each([
  ['the same bank', 2_000_000_00, '4000000', []],
  ['the same bank', 4_000_000_00, '5000000', ['1.000.000,00 ₺']],
  ['another bank', 2_000_000_00, '2000000', ['2.000.000,00 ₺']],
])(
  'a loan of 3.000.000 that is repaid on the day on which %s lends anew %i leaves %s',
  async (lender, usedAmountMinor, opening, told) => {
    const { core, owner, companyId, bankId, balance, product } = await testCash();
    await balance(5_000_000_00, { bankId });
    const { id: productId } = product({ usedAmountMinor: 3_000_000_00, maturityDate: '2026-01-19' });
    // The clock moves to the day of maturity before the payment, while the balance still is that
    // of January 15. Both the repayment and the new loan therefore lie behind the balance and have
    // to be worked into the opening.
    core.setNow('2026-01-19T09:00:00.000Z');
    const paid = {
      companyId,
      productId,
      sourceVersion: 1,
      amountMinor: 3_000_000_00,
      paidDate: '2026-01-19',
    };
    await owner.call('payments.pay', paid);
    const other = await owner.call('banks.create', { name: 'Akbank', shortName: 'Akbank' });
    const next = { usedAmountMinor, usedDate: '2026-01-19', maturityDate: '2026-07-20' };
    product({ ...next, bankId: lender === 'the same bank' ? bankId : other.id });
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    expect(currencies[0]?.opening.value).toBe(opening);
    const lacking = issues.filter(({ code }) => code === 'kredi_parasi_bakiyede_yok');
    // Takes the amount out of each message, since the code alone wouldn't show whether the whole
    // new loan or only its surplus is missing from the balance.
    expect(lacking.map(({ message }) => /kullanılan (\S+ ₺)/.exec(message)?.[1])).toEqual(told);
  },
);

// A bank that restructures a loan closes the old one and opens a new one for the same 9.000, and
// no money moves. While the old loan is open the message asks for a newer balance; once it is
// closed the message must allow for this case.
test('a loan that takes the place of one that its bank closed is not said to have brought money', async () => {
  const { owner, companyId, bankId, balance, product } = await testCash();
  await balance(100_000_00, { bankId, balanceDate: '2026-01-14' });
  const { id, version } = product({ usedAmountMinor: 9_000_00, usedDate: '2025-09-10' });
  product({ usedAmountMinor: 9_000_00, usedDate: '2026-01-15', maturityDate: '2026-07-15' });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.map(({ message }) => message).join();
  expect(await told()).toContain('Hesaba geçtiyse güncel');
  const closed = { companyId, id, version, status: 'kapali', reason: 'Yapılandırıldı' } as const;
  await owner.call('products.setStatus', closed);
  expect(await told()).toContain('hesaba para gelmemiştir');
});

// A closed loan vanishes from the plan. If its repayment was neither noted nor can be in the
// balance of January 14, the opening is too high by the repaid sum, and `kredi_odemesi_yok` says
// so. A maturity on the balance's own day counts as taken already, and a loan with no remaining
// debt or without cash has nothing to pay.
test.each([
  ['nobody noted its payment', 'Ödendi', {}, ['kredi_odemesi_yok']],
  ['its bank took it before the last balance', 'Ödendi', { maturityDate: '2026-01-14' }, []],
  ['nothing was owed any more', 'Ödendi', { currentRiskMinor: 0 }, []],
  ['it was a letter of guarantee', 'İade edildi', { cashNoncash: 'gayrinakdi' }, []],
] as const)('a loan that is closed after the last balance, where %s', async (_, reason, terms, told) => {
  const { owner, companyId, bankId, balance, product } = await testCash();
  await balance(500_000_00, { bankId, balanceDate: '2026-01-14' });
  // `terms` is spread last, so each row changes just the one property that silences the issue.
  const { id, version } = product({ usedAmountMinor: 331_000_00, maturityDate: '2026-01-15', ...terms });
  await owner.call('products.setStatus', { companyId, id, version, status: 'kapali', reason });
  expect((await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code)).toEqual(told);
});

// Changing the product type and the maturity in place must not erase the interest that ran until
// then. 360.000 × 0,5 / 360 is 500 a day, and the thirty days from December 17 to January 16 are
// split at the turn of the year.
test('a loan that is turned into instalments when it is due still costs the interest of its first term', async () => {
  const { core, owner, companyId, bankId } = await testCash();
  const terms = { companyId, bankId, currency: 'TRY', usedAmountMinor: 360_000_00, usedDate: '2025-12-17' };
  const interest = { interestRate: '0.5', ratePeriod: 'yillik', dayBasis: 360 } as const;
  const loan = { ...terms, ...interest, productType: 'Spot kredi', interestStartDate: '2025-12-17' };
  const { id, version } = await owner.call('products.create', { ...loan, maturityDate: '2026-01-16' });
  core.setNow('2026-01-16T09:00:00.000Z');
  // Carries over the rate and the interest start of December 17; only the type, the frequency of
  // instalments and the maturity differ, so the first term has to be told from the record's
  // earlier state.
  await owner.call('products.update', {
    ...loan,
    id,
    version,
    productType: 'Taksitli ticari kredi',
    installmentFrequency: 'aylik',
    maturityDate: '2026-07-16',
  });
  const { entries } = await owner.call('financing.get', { companyId, startMonth: '2025-12' });
  // Fourteen days and sixteen.
  expect(entries.map(({ month, nativeMinor }) => [month, nativeMinor])).toEqual([
    ['2025-12', 7_000_00],
    ['2026-01', 8_000_00],
  ]);
});

// Noting the repayment covers the principal only. The interest was taken by the bank as well, but
// no record says so, hence it must stay in the plan until a newer balance can hold it. 10.000 ×
// 0,36 × 31 / 360 = 310, and 100.000 − 10.000 − 310 = 89.690 at each step.
test('interest that a bank took since the last balance leaves the plan only with the next balance', async () => {
  const { core, owner, companyId, bankId, balance, product } = await testCash();
  await balance(100_000_00, { bankId });
  const terms = { interestRate: '0.36', ratePeriod: 'yillik', dayBasis: 360 } as const;
  const from = { usedDate: '2025-12-19', interestStartDate: '2025-12-19', usedAmountMinor: 10_000_00 };
  const { id: productId, version } = product({ ...terms, ...from, maturityDate: '2026-01-19' });
  const firstWeek = async () => {
    const { currencies } = await owner.call('cashPlan.get', { companyId, includeFinancing: true });
    return currencies[0]?.weeks[0]?.closing.value;
  };
  // 31 days at 36 %.
  expect(await firstWeek()).toBe('89690');
  core.setNow('2026-01-19T09:00:00.000Z');
  const payment = { companyId, productId, sourceVersion: version, amountMinor: 10_000_00 };
  await owner.call('payments.pay', { ...payment, paidDate: '2026-01-19' });
  // The principal has moved from the weeks to the opening, which leaves the closing as it was. If
  // the interest left together with the principal, this would read 90000.
  expect(await firstWeek()).toBe('89690');
  core.setNow('2026-01-20T09:00:00.000Z');
  expect(await firstWeek()).toBe('89690');
  // The new balance holds both the principal and the interest. Taking the interest off again would
  // give 89380.
  await balance(89_690_00, { bankId, balanceDate: '2026-01-20' });
  expect(await firstWeek()).toBe('89690');
});

// Two revolving loans of 1.000 and 10.000 owe 31 and 310 for 31 days at 36 %. The bank also takes
// 5 % tax on interest: 32,55 and 325,50, together 358,05. A movement of 32 lies between 31 and
// 32,55 and so pays the smaller one. The last row is exactly 31 + 310, but its text speaks of an
// instalment with principal, so it pays neither.
test.each<[what: string, today: Record<string, number>, expected: number[]]>([
  ['nothing of it', { 'Gelen havale': 5_000_00 }, [31_00, 310_00]],
  ['each by itself, with its tax', { 'ROTATİF KREDİ FAİZİ': -325_50, 'BCH devre faizi': -32_55 }, []],
  ['both at once', { 'Dönem faiz tahsilatı': -358_05 }, []],
  ['the smaller one alone', { 'Dönem faiz tahsilatı': -32_00 }, [310_00]],
  ['an instalment with its interest', { 'Taksit anapara faiz': -341_00 }, [31_00, 310_00]],
])("month-end interest leaves the plan once today's statement shows %s", async (_, today, expected) => {
  const { core, owner, repo, companyId, product, balance } = await testCash();
  // The afternoon of the last day of the year, on which the interest falls due. The statement is
  // of the same day, so plan and statement could both hold the same interest.
  core.setNow('2025-12-31T15:00:00.000Z');
  const lines = Object.entries(today).map(([description, amountMinor], before) => ({
    rowNo: before + 1,
    txDate: '2025-12-31',
    description,
    amountMinor,
  }));
  // Added before any balance is entered. The account is read back from the database afterwards, so
  // that both loans can be tied to the statement's bank; with another bank its movements would say
  // nothing about them.
  addBankStatement(repo, companyId, 10_000_00, lines);
  const [account] = repo.db.select().from(bankAccounts).all();
  const terms = { interestRate: '0.36', ratePeriod: 'yillik', dayBasis: 360 } as const;
  const from = { usedDate: '2025-11-30', interestStartDate: '2025-11-30' };
  for (const usedAmountMinor of [1_000_00, 10_000_00])
    product({
      ...terms,
      ...from,
      usedAmountMinor,
      bankId: account?.bankId,
      productType: 'Rotatif kredi',
      maturityDate: '2026-12-31',
    });
  // Financing has to be asked for, otherwise the plan has no interest lines. Sorting makes the
  // comparison independent of the order in which the loans were created.
  const interest = async () =>
    (await owner.call('cashPlan.get', { companyId, includeFinancing: true })).lines
      .filter(({ category, date }) => category === 'faiz_komisyon' && date === '2025-12-31')
      .map(({ amountMinor }) => amountMinor)
      .sort((a, b) => Number(a) - Number(b));
  // The opening doesn't know of the statement yet.
  expect(await interest()).toEqual([31_00, 310_00]);
  // From here on the opening rests on a balance of the statement's day, so an interest that the
  // statement shows is already in it and must leave the lines.
  await balance(10_000_00, { bankAccountId: account?.id, balanceDate: '2025-12-31' });
  expect(await interest()).toEqual(expected);
});

// The first term costs 360.000 × 0,5 × 30 / 360 = 15.000, whatever is agreed afterwards. The
// second runs for sixty days from January 16 to March 17: 24.000 at 40 %, 30.000 at 50 %, and
// 60.000 where the amount was doubled, too.
test.each([
  ['0.4', 360_000_00, 24_000_00],
  ['0.5', 360_000_00, 30_000_00],
  ['0.5', 720_000_00, 60_000_00],
])(
  'a loan that was renewed at a rate of %s for %i pays the interest of each term on its own day',
  async (interestRate, usedAmountMinor, due) => {
    const { core, owner, companyId, bankId } = await testCash();
    const terms = {
      companyId,
      bankId,
      productType: 'Spot kredi',
      currency: 'TRY',
      usedAmountMinor: 360_000_00,
      usedDate: '2025-12-17',
      interestStartDate: '2025-12-17',
      ratePeriod: 'yillik',
      dayBasis: 360,
    } as const;
    const loan = { ...terms, interestRate: '0.5', maturityDate: '2026-01-16' };
    const { id, version } = await owner.call('products.create', loan);
    core.setNow('2026-01-16T09:00:00.000Z');
    // The renewal leaves the interest start at December 17. Counting the new rate from there would
    // charge the first thirty days twice, once in each term.
    await owner.call('products.update', {
      ...terms,
      id,
      version,
      usedAmountMinor,
      interestRate,
      maturityDate: '2026-03-17',
    });
    const interest = async () =>
      (await owner.call('cashPlan.get', { companyId, includeFinancing: true })).lines
        .filter(({ category }) => category === 'faiz_komisyon')
        .map(({ date, amountMinor }) => [date, amountMinor]);
    expect(await interest()).toEqual([
      ['2026-01-16', 15_000_00],
      ['2026-03-17', due],
    ]);
    // Three days later the first term's interest has left the lines, and that of the renewed term
    // must not change by it.
    core.setNow('2026-01-19T09:00:00.000Z');
    expect(await interest()).toEqual([['2026-03-17', due]]);
  },
);

// Every payment or collection that is noted after the balance moves from the weeks into the
// opening, so the final closing must stay at −250.000 throughout: 1.000.000 − 600.000 − 700.000 +
// 120.000 − 20.000 − 50.000. Only the opening changes from step to step.
test('money that moved after the balance was taken goes into the opening, once', async () => {
  const { core, owner, repo, companyId, bankId, loan, balance, item, cheque } = await testCash();
  await balance(1_000_000_00, { balanceDate: '2026-01-14', bankId });
  // The cash box was counted since.
  await balance(0, { balanceDate: '2026-01-15' });
  const [due] = loan({ '2026-01-15': 600_000_00, '2026-02-16': 700_000_00 });
  const invoice = await item('tahsilat', '2026-01-15', 120_000_00);
  const rent = await item('odeme', '2026-01-15', 20_000_00);
  const written = await cheque({ direction: 'yazilan', dueDate: '2026-01-15', amountMinor: 50_000_00 });
  // Puts three figures side by side: the plan's opening, its last closing and the daily forecast
  // for seven days. The latter sees neither February's instalment nor the open cheque, hence
  // 1.000.000 − 600.000 + 120.000 − 20.000 = 500.000.
  const seen = async () => {
    const { currencies } = await owner.call('cashPlan.get', { companyId });
    const { forecast } = await owner.call('dailyFinance.get', { companyId, range: '7' });
    const [lira] = currencies;
    return [lira?.opening.value, lira?.weeks.at(-1)?.closing.value, forecast.byCurrency[0]?.projected.value];
  };
  expect(await seen()).toEqual(['1000000', '-250000', '500000']);

  // The helper returns a list, so the type allows for a missing instalment; stopping here gives a
  // clearer failure than a rejected payment would.
  if (!due) throw new Error('Taksit yok.');
  await owner.call('payments.pay', {
    ...due,
    amountMinor: 600_000_00,
    paidDate: '2026-01-15',
    sourceVersion: 1,
  });
  expect(await seen()).toEqual(['400000', '-250000', '500000']);
  // A recorded balance is certain, but one that had later payments worked into it is an estimate.
  // The status says so, and the note names the sum.
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening).toMatchObject({
    status: 'tahmini',
    note: expect.stringContaining('600.000,00'),
  });

  // A part came with a promise, the rest with the item.
  saveWithHistory(
    collectionPromises,
    {
      companyId,
      counterpartyName: 'Ege',
      linkedCashflowItemId: invoice.id,
      promisedDate: '2026-01-15',
      originalPromisedDate: '2026-01-15',
      amountMinor: 70_000_00,
      stage: 'tahsil_edildi',
      collectedMinor: 70_000_00,
      collectedDate: '2026-01-15',
    },
    repo,
  );
  // 400.000 + 70.000. The invoice still is open with the remaining 50.000. The daily forecast
  // isn't compared at this step.
  expect((await seen()).slice(0, 2)).toEqual(['470000', '-250000']);
  const done = { companyId, version: 1 };
  // Settling the invoice of 120.000 may add only the 50.000 that the promise hadn't brought yet;
  // with the rent of 20.000 the opening becomes 470.000 + 50.000 − 20.000 = 500.000.
  await owner.call('cashflowItems.setStatus', { ...done, id: invoice.id, status: 'gerceklesti' });
  await owner.call('cashflowItems.setStatus', { ...done, id: rent.id, status: 'gerceklesti' });
  // The forecast knows a cheque only once it is cashed.
  expect(await seen()).toEqual(['500000', '-250000', '500000']);
  // Now the cheque's 50.000 leave the forecast as well, and both views meet at 450.000.
  await owner.call('cheques.setStatus', { ...done, id: written.id, status: 'odendi' });
  expect(await seen()).toEqual(['450000', '-250000', '450000']);

  // Today's balance knows of it all.
  core.setNow('2026-01-16T09:00:00.000Z');
  // A balance of today replaces all that was worked in, so the figure is certain again although
  // the value is the same.
  await balance(450_000_00, { balanceDate: '2026-01-16', bankId });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening).toMatchObject({
    value: '450000',
    status: 'kesin',
  });
});

// A balance of the payment's own day may or may not contain it. Only a fall by the paid amount
// proves that it does: from 1.100 to 900 is exactly the 200, so 900 stay. Without yesterday's
// balance, or where the two are equal, the payment comes off and leaves 700.
test.each<[what: string, balances: Record<string, number>, afterwards: string]>([
  ["the morning's balance alone", { '2026-01-15': 900_00 }, '700'],
  ['a balance that has not fallen since yesterday', { '2026-01-14': 900_00, '2026-01-15': 900_00 }, '700'],
  ['a balance that fell by as much', { '2026-01-14': 1_100_00, '2026-01-15': 900_00 }, '900'],
  ["yesterday's closing balance", { '2026-01-14': 900_00 }, '700'],
])('what is paid later in the day comes off %s', async (_, balances, afterwards) => {
  const { core, owner, companyId, bankId, balance, installment } = await testCash();
  for (const [balanceDate, minor] of Object.entries(balances)) await balance(minor, { balanceDate, bankId });
  const due = installment('2026-01-15', 200_00);
  // The balances were entered with the clock still at the start of the test; the payment is made
  // later on the same day.
  core.setNow('2026-01-15T13:00:00.000Z');
  const payment = { ...due, amountMinor: 200_00, paidDate: '2026-01-15', sourceVersion: 1 };
  await owner.call('payments.pay', payment);
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.projected.value).toBe(afterwards);
});

// The balance fell by 300 from January 15 to 22, which is the payment of January 15. If that fall
// were also used for the 100 paid on the afternoon of January 22, the opening would stay at 700
// instead of 600.
test('what was paid a week ago explains its own change of the balance, not a payment of today', async () => {
  const { core, owner, companyId, bankId, balance, installment } = await testCash();
  const pay = async (day: string, amountMinor: number) => {
    core.setNow(`${day}T13:00:00.000Z`);
    const payment = { ...installment(day, amountMinor), amountMinor, paidDate: day, sourceVersion: 1 };
    await owner.call('payments.pay', payment);
  };
  core.setNow('2026-01-15T09:00:00.000Z');
  await balance(1_000_00, { bankId });
  await pay('2026-01-15', 300_00);
  core.setNow('2026-01-22T09:00:00.000Z');
  await balance(700_00, { bankId, balanceDate: '2026-01-22' });
  await pay('2026-01-22', 100_00);
  core.setNow('2026-01-23T09:00:00.000Z');
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('600');
});

// The records don't name an account. The first one rose from 1.000 to 1.300, which is + 400 − 100,
// so these two are in its new balance. The payment of 70 is left for the other account: 1.300 +
// 500 − 70 = 1.730.
test('what one account changed by tells which payments and collections were its own', async () => {
  const { core, owner, companyId, bankId, balance, item } = await testCash();
  const other = await owner.call('banks.create', { name: 'Ege Bankası', shortName: 'Ege' });
  await balance(1_000_00, { bankId });
  await balance(500_00, { bankId: other.id });
  const records = [
    await item('tahsilat', '2026-01-15', 400_00),
    await item('odeme', '2026-01-15', 100_00),
    await item('odeme', '2026-01-15', 70_00),
  ];
  core.setNow('2026-01-15T13:00:00.000Z');
  // Settled in the afternoon, after both balances of that day, so all three count as later
  // movements until a newer balance explains them.
  for (const { id, version } of records)
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  core.setNow('2026-01-16T09:00:00.000Z');
  // The 70 left the other one.
  await balance(1_300_00, { bankId, balanceDate: '2026-01-16' });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('1730');
});

// At first 480 − 320 blocked leave 160 free, and with the other bank's 100 the plan has 260. The
// released card money adds 320, which makes 580. The next balance has 560 − 80 = 480 free, which
// already holds the 320.
test('card money that a bank released isn’t counted beside the balance that holds it', async () => {
  const { core, owner, companyId, bankId, balance, item } = await testCash();
  const other = await owner.call('banks.create', { name: 'Ege Bankası', shortName: 'Ege' });
  await balance(480_00, { bankId, blockedMinor: 320_00 });
  await balance(100_00, { bankId: other.id });
  core.setNow('2026-01-16T09:00:00.000Z');
  const { id, version } = await item('tahsilat', '2026-01-16', 320_00, { title: 'Kart satışları' });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  const opening = async () => (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value;
  expect(await opening()).toBe('580');
  // The total rose by only 80, far less than the collection. Comparing totals would therefore miss
  // that the money is in; it is the free part that grew by exactly 320.
  core.setNow('2026-01-17T09:00:00.000Z');
  // With new sales, whose money is still blocked.
  await balance(560_00, { bankId, balanceDate: '2026-01-17', blockedMinor: 80_00 });
  expect(await opening()).toBe('580');
});

// A debt of 50 can be recorded as a negative balance and as a loan at once, and with a maturity
// the plan would pay it on top of the overdrawn account. The issue names this, in the plan as well
// as in the daily view.
test('an overdraft that is a balance below zero and a loan is named until its loan has no maturity', async () => {
  const { owner, companyId, bankId, balance } = await testCash();
  await balance(-50_00, { bankId });
  const overdraft = {
    companyId,
    bankId,
    productType: 'Ticari KMH',
    currency: 'TRY',
    usedAmountMinor: 50_00,
    cashNoncash: 'nakit',
  } as const;
  const { id, version } = await owner.call('products.create', { ...overdraft, maturityDate: '2026-02-13' });
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  expect(await codes()).toEqual(['eksi_bakiye_iki_kez']);
  expect((await owner.call('dailyFinance.get', { companyId })).balanceIssues).toMatchObject([
    { code: 'eksi_bakiye_iki_kez' },
  ]);
  // A statement's balance can't be corrected.
  await owner.call('products.update', { ...overdraft, id, version, maturityDate: null });
  const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
  expect([issues, currencies[0]?.weeks.at(-1)?.closing.value]).toEqual([[], '-50']);
});

// The account's balance already tells what is owed, so the loan of 250.000 on it isn't paid again:
// 1.000.000 − 250.000 = 750.000, or 1.020.000 once the account is back above zero. A revolving
// loan counts as the account's own only if the amounts agree; with 90.000 overdrawn it is a second
// debt: 1.000.000 − 90.000 − 250.000 = 660.000.
test.each([
  ['overdrawn', 'Kredili mevduat hesabı', -250_000_00, '750000'],
  ['repaid since the loan was entered', 'Kredili mevduat hesabı', 20_000_00, '1020000'],
  ['a revolving loan that is an account, too', 'Rotatif kredi', -250_000_00, '750000'],
  ['a revolving loan beside another debt', 'Rotatif kredi', -90_000_00, '660000'],
])('what an account owes is paid once: %s', async (_, productType, totalMinor, left) => {
  const { owner, companyId, bankId, balance } = await testCash();
  const place = { companyId, bankId, currency: 'TRY' };
  const account = { ...place, label: 'KMH', accountType: 'kredili' } as const;
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  await balance(1_000_000_00);
  await balance(totalMinor, { bankId, bankAccountId });
  const loan = { ...place, productType, usedAmountMinor: 250_000_00 };
  await owner.call('products.create', { ...loan, usedDate: '2026-01-05', maturityDate: '2026-01-30' });
  const plan = await owner.call('cashPlan.get', { companyId, includeFinancing: false });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  // The plan's last week and the daily forecast must come to the same figure, and the plan's own
  // check of its first week has to agree, because each of them has to avoid the double by itself.
  expect([
    plan.currencies[0]?.weeks.at(-1)?.closing.value,
    forecast.byCurrency[0]?.projected.value,
    plan.weekOneCheck.matches,
  ]).toEqual([left, left, true]);
});

// Without this rule the 300.000 last seen on the closed account would stay in the opening beside
// the 500.000 to which they were moved.
test('closing an account counts as a balance of 0 on that day', async () => {
  const { core, owner, companyId, bankId, balance } = await testCash();
  const account = (label: string) =>
    owner.call('bankAccounts.create', { companyId, bankId, label, currency: 'TRY', accountType: 'vadesiz' });
  const [old, kept] = [await account('Eski'), await account('Yeni')];
  await balance(300_000_00, { bankAccountId: old.id });
  await balance(200_000_00, { bankAccountId: kept.id, balanceDate: '2026-01-14' });
  await owner.call('bankAccounts.setStatus', { ...old, status: 'kapali', reason: 'Kapatıldı' });
  await balance(500_000_00, { bankAccountId: kept.id });
  const opening = async () => (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value;
  expect(await opening()).toBe('500000');
  // The overview looks at one day. On January 14 only the kept account has a balance; on January
  // 15 the closed one counts 0 and the kept one 500.000.
  const day = (asOf: string) => owner.call('accountBalances.overview', { companyId, asOf });
  expect((await day('2026-01-14')).totals[0]?.total.value).toBe('200000');
  expect((await day('2026-01-15')).totals[0]?.total.value).toBe('500000');

  // What the bank still paid out to it.
  core.setNow('2026-01-20T09:00:00.000Z');
  // A later balance of a closed account still counts, since the closing is only a balance of 0 on
  // its day and a newer one replaces it: 500.000 + 40.
  await balance(40_00, { bankAccountId: old.id, balanceDate: '2026-01-20' });
  expect(await opening()).toBe('500040');
});

// The lira opening of 300 covers one account out of two, so the reader has to learn which is
// missing. The dollar account isn't named: there is no dollar balance and hence no dollar opening
// that would lack it.
test('an account without a balance is named beside an opening that lacks it', async () => {
  const { owner, companyId, bankId, balance } = await testCash();
  const fields = { companyId, bankId, currency: 'TRY', accountType: 'vadesiz' } as const;
  const { id: bankAccountId } = await owner.call('bankAccounts.create', { ...fields, label: 'Ana hesap' });
  await owner.call('bankAccounts.create', { ...fields, label: 'Maaş' });
  await owner.call('bankAccounts.create', { ...fields, label: 'Dolar', currency: 'USD' });
  await balance(300_00, { bankAccountId });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ message }) => message)).toEqual([expect.stringContaining('Ziraat · Maaş')]);
});

// The opening keeps just the 50 that were recorded without a bank. The overview of the day before
// shows no totals at all, as both balances begin on January 15.
test('closing a bank closes its accounts on that day, too', async () => {
  const { owner, companyId, bankId, balance } = await testCash();
  const fields = { companyId, bankId, label: 'Vadesiz', currency: 'TRY', accountType: 'vadesiz' } as const;
  const { id: bankAccountId } = await owner.call('bankAccounts.create', fields);
  await balance(300_000_00, { bankAccountId, balanceDate: '2026-01-15' });
  await balance(50_00);
  const bank = { id: bankId, version: 1, reason: 'Banka ile çalışılmıyor' };
  await owner.call('banks.setStatus', { ...bank, status: 'kapali' });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('50');
  const { totals } = await owner.call('accountBalances.overview', { companyId, asOf: '2026-01-14' });
  expect(totals).toEqual([]);
});

// 900.000 + 700.000 − 650.000 − 40.000 = 910.000 before the new balance. If Ziraat then shows
// 905.000, it hasn't borne the 650.000 yet: 905.000 + 700.000 − 690.000 = 915.000. If it shows
// 250.000, it fell by just that sum, and only the cheque is still to come off: 250.000 + 700.000 −
// 40.000 = 910.000.
test.each<[balance: number, opening: string, note: string]>([
  [905_000_00, '915000', 'ödenen 650.000,00'],
  // It fell by what was paid for the material; the cheque still comes off the other bank.
  [250_000_00, '910000', 'ödenen 40.000,00'],
])(
  "a payment comes off until a balance that fell by as much holds it: Ziraat's is %s kuruş",
  async (minor, value, note) => {
    const { core, owner, repo, companyId, bankId, balance, item, cheque } = await testCash();
    const garanti = saveWithHistory(banks, { name: 'Garanti BBVA', shortName: 'Garanti' }, repo).id;
    await balance(900_000_00, { bankId, balanceDate: '2026-01-13' });
    await balance(700_000_00, { bankId: garanti, balanceDate: '2026-01-13' });
    const material = await item('odeme', '2026-01-15', 650_000_00);
    // The cheque carries its bank as free text in capitals, not as a reference. It must still be
    // matched to the recorded bank, or the fall of Ziraat's balance could be credited to the wrong
    // payment.
    const written = await cheque({
      direction: 'yazilan',
      bankName: 'GARANTİ',
      dueDate: '2026-01-15',
      amountMinor: 40_000_00,
    });
    const done = { companyId, version: 1 };
    await owner.call('cashflowItems.setStatus', { ...done, id: material.id, status: 'gerceklesti' });
    await owner.call('cheques.setStatus', { ...done, id: written.id, status: 'odendi' });
    const opening = async () => (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening;
    expect(await opening()).toMatchObject({ value: '910000', status: 'tahmini' });
    core.setNow('2026-01-16T09:00:00.000Z');
    await balance(minor, { bankId, balanceDate: '2026-01-15' });
    expect(await opening()).toMatchObject({ value, status: 'tahmini', note: expect.stringContaining(note) });
  },
);

// January 17 and 18, 2026 are a Saturday and a Sunday. A debt that falls due then is payable on
// Monday the 19th, so it must be neither placed on the weekend nor taken for overdue on Monday.
test("what falls due on a weekend is paid on the working day after it, the company's own notes too", async () => {
  const { core, owner, companyId, balance, installment, cheque, item } = await testCash();
  installment('2026-01-17', 100_00);
  await item('tahsilat', '2026-01-18', 7_00);
  const wages = await item('odeme', '2026-01-18', 9_00);
  await cheque({ dueDate: '2026-01-17', amountMinor: 30_00 });
  const note = { companyId, noteNo: '7', counterparty: 'Ege', issueDate: '2026-01-05', currency: 'TRY' };
  // One note that the company owes and one that it is owed, otherwise equal. Only the first
  // appears among the lines that are expected below.
  for (const direction of ['borc', 'alacak'] as const)
    await owner.call('senet.create', { ...note, direction, dueDate: '2026-01-18', amountMinor: 5_00 });
  const placed = async () =>
    (await owner.call('cashPlan.get', { companyId })).lines
      .map(({ category, date }) => [category, date])
      .sort();
  const onMonday = [
    ['alinan_cek', '2026-01-19'],
    ['borc_senedi', '2026-01-19'],
    ['tahsilat', '2026-01-19'],
    ['taksit', '2026-01-19'],
  ];
  // They may be paid before the weekend.
  expect(await placed()).toEqual([...onMonday, ['manuel', '2026-01-18']].sort());
  // The wages would be overdue on Monday, as they keep their Sunday; cancelling them leaves only
  // the records that were moved.
  await owner.call('cashflowItems.setStatus', { companyId, id: wages.id, version: 1, status: 'iptal' });
  core.setNow('2026-01-19T09:00:00.000Z');
  await balance(1_000_00, { balanceDate: '2026-01-19' });
  expect(await placed()).toEqual(onMonday);
  // By their written dates the collection and the cheque are one or two days late. The exclusions
  // have to use the moved day, or both would drop out of the plan on the very day on which the
  // money is expected.
  const { exclusions } = await owner.call('cashPlan.get', { companyId });
  expect(exclusions).toMatchObject({ overdueCollections: 0, overdueReceivedCheques: 0 });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.collections.value).toBe('7');
  // The maturity calendar and the attention list derive the day on their own, so both are asked as
  // well: nothing may be overdue on Monday.
  const { overdue, events } = await owner.call('maturityCalendar.get', { companyId });
  expect([overdue.length, events.map(({ kind, sources }) => [kind, sources[0]?.table]).sort()]).toEqual([
    0,
    [
      ['borc_senedi', 'promissory_notes'],
      ['cek_alinan', 'cheques'],
      ['taksit', 'installments'],
    ],
  ]);
  const today = await owner.call('attention.get', { companyId });
  expect([today.dueToday.length, today.overdue.length]).toEqual([1, 0]);
  // One working day later the grace is over, and the cheque counts as overdue and is left out.
  core.setNow('2026-01-20T09:00:00.000Z');
  expect((await owner.call('cashPlan.get', { companyId })).exclusions.overdueReceivedCheques).toBe(1);
});

// The delay pushes the 500 of January 28 into week 3 and scales them to 400. Week 2 gets the loan
// less its fee: 653 − 370 + 300 − 3 = 580. Week 3 gives 580 + 400 − 900 − 41,50 = 38,50.
test('a scenario delays and scales collections, shocks only the lira series and adds its loan', async () => {
  const { plan, repo, companyId, balance, rate } = await tightQuarter();
  await balance(10_00, { currency: 'USD' });
  rate('USD', '40');
  // Saved straight into the table instead of through the call, so the stored result has a single
  // instalment that fits the weeks of the test.
  const trial = saveWithHistory(
    decisionTrials,
    {
      companyId,
      tool: 'kredi_denemesi',
      title: 'Köprü',
      inputsJson: JSON.stringify({
        currency: 'TRY',
        amountMinor: 300_00,
        startDate: '2026-01-22',
        upfrontFeeMinor: 3_00,
      }),
      resultJson: JSON.stringify({ rows: [{ dueDate: '2026-01-29', total: '41.50' }] }),
      basisJson: '{}',
    },
    repo,
  );
  const tried = await plan({
    scenario: { collectionDelayDays: 1, collectionRate: '0.8', fxShock: '0.1', loanTrialId: trial.id },
  });
  expect(closings(tried.currencies[0], 3)).toEqual(['653', '580', '38.5']);
  // The shock leaves the dollar series at 10, for it changes no dollar amount. It shows in the
  // lira equivalent: 653 + 10 × 40 × 1,1 = 1.093.
  expect(closings(tried.currencies[1], 1)).toEqual(['10']);
  expect(closings(tried.tryEquivalent, 1)).toEqual(['1093']);
  // The collection of April 15 moves to April 16, behind the last week. It is counted as left out,
  // so that the missing 61 don't go unnoticed.
  expect(tried.exclusions.delayedBeyondHorizon).toBe(1);
  // A loan alone is enough to mark the scenario as active, without any delay, rate or shock.
  expect((await plan({ scenario: { loanTrialId: trial.id } })).scenarioActive).toBe(true);
});

// Tax days depend on the company's own financial year. This one ends on January 31, so its yearly
// taxes come a month later than for a calendar year; the end of May is a Sunday, which moves the
// corporate tax to June 1.
test('the plan holds the taxes that a company owes, on its own days', async () => {
  const core = await testCore({ seeded: true, now: '2026-03-05T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'LTD',
  });
  const days = { year: 2025, interimMonths: 12, startDate: '2025-02-01', endDate: '2026-01-31' };
  await owner.call('periods.create', { companyId, ...days });
  const { lines } = await owner.call('cashPlan.get', { companyId });
  // Picks the yearly taxes by their labels, as the monthly ones would bury the two days that
  // matter here.
  const yearly = lines.filter(({ label }) => /Geçici|Kurumlar|Gelir/.test(label));
  expect(yearly.map(({ date, label }) => `${date} ${label.split(' ')[0]}`)).toEqual([
    '2026-03-17 Geçici',
    '2026-06-01 Kurumlar',
  ]);

  // A tax that nobody has recorded as paid doesn't leave in silence on the day after its own.
  core.setNow('2026-03-30T09:00:00.000Z');
  const vat = { companyId, kind: 'kdv1', periodLabel: '2026-02', filedAt: '2026-03-26' } as const;
  await owner.call('beyanname.kaydet', { ...vat, status: 'verildi', totals: { odenecekMinor: 1_234_50 } });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.map(({ message }) => message).join();
  // Only where somebody watches the cash.
  const rent = { companyId, kind: 'odeme', title: 'Kira', dueDate: '2026-04-01', amountMinor: 1_00 } as const;
  await owner.call('cashflowItems.create', rent);
  /** Of the forecast over thirty days. */
  const forecast = async () => {
    const day = await owner.call('dailyFinance.get', { companyId });
    return [day.forecast.tryEquivalent.payments.value, day.forecast.notes.join()];
  };
  // On the last day itself the tax is still expected as a payment: 1.234,50 and the rent of 1 make
  // 1.235,50. The warning belongs to the day after.
  expect(await told()).not.toContain('ödeme kaydı yok');
  expect(await forecast()).toEqual(['1235.5', expect.not.stringContaining('ödeme kaydı yok')]);
  // `unplannedTaxes` now finds the day in the past and moves the tax from the calendar to the late
  // ones. The forecast drops to the rent alone, so the note is the only trace of the missing
  // 1.234,50.
  core.setNow('2026-03-31T09:00:00.000Z');
  const late = 'ödenecek 1.234,50 ₺ tutarının ödeme kaydı yok';
  expect(await told()).toContain(late);
  expect(await forecast()).toEqual(['1', expect.stringContaining(late)]);
  // Nor is it told where the ledger alone shows the payment: what is overdue was merely moved.
  const booked = async (day: string, account: string) => {
    const lines = [`${day};360.01;KDV;1234,50;`, `${day};${account};KDV;;1234,50`];
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
    return told();
  };
  expect(await booked('31.03.2026', '368.01')).toContain(late);
  expect(await booked('30.03.2026', '102.01')).not.toContain('ödeme kaydı yok');
});

// Both months owe 1.234,50, and the ledger shows one payment of that size on April 28. It is the
// same payment as the recorded one for March. If it were matched by its amount alone it would
// count for February, and the forgotten tax would never be told.
test("March's recorded payment, which the ledger has too, hides no forgotten tax of February that is as much", async () => {
  const core = await testCore({ seeded: true, now: '2026-03-05T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const ada = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', ada);
  await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  core.setNow('2026-05-05T09:00:00.000Z');
  const vat = { companyId, kind: 'kdv1', status: 'verildi', totals: { odenecekMinor: 1_234_50 } } as const;
  await owner.call('beyanname.kaydet', { ...vat, periodLabel: '2026-02', filedAt: '2026-03-24' });
  await owner.call('beyanname.kaydet', { ...vat, periodLabel: '2026-03', filedAt: '2026-04-24' });
  const dueDate = '2026-04-28';
  const payment = { companyId, kind: 'odeme', source: 'vergi', title: 'KDV Mart 2026', dueDate } as const;
  // The title names March, and the due date is March's as well, which ties the record to that
  // period and leaves February without one.
  const { id } = await owner.call('cashflowItems.create', { ...payment, amountMinor: 1_234_50 });
  const settled = { companyId, id, version: 1, status: 'gerceklesti', settledOn: dueDate } as const;
  await owner.call('cashflowItems.setStatus', settled);
  const rent = { companyId, kind: 'odeme', title: 'Kira', dueDate: '2026-06-01', amountMinor: 1_00 } as const;
  await owner.call('cashflowItems.create', rent);
  const booked = ['28.04.2026;360.01;KDV;1234,50;', '28.04.2026;102.01;KDV;;1234,50'];
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...booked]);
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ message }) => message).join()).toContain('Şubat 2026 dönemi" için ödenecek 1.234,50');
});

// While the amount of a coming tax is unknown, the plan can't say that the cash suffices, so its
// verdict is `bilinmiyor`. A payment that covers the deadline turns it into `yok`, and cancelling
// that payment takes the cover away.
test('a tax date without a payment of its own leaves the plan unjudged; a cancelled payment covers none', async () => {
  const { owner, repo, companyId, balance, item } = await testCash();
  await balance(1_000_00);
  const deadline = (dueDate: string, taxType: string) =>
    ekleVadeTakvimiSatiri(repo.db, {
      dueDate,
      title: taxType,
      taxType,
      periodLabel: '2025-12',
      basis: null,
      note: null,
      fetchedAt: TEST_TIME,
    });
  const { id: vat } = deadline('2026-01-28', 'KDV');
  const verdict = async () => (await owner.call('cashPlan.get', { companyId })).currencies[0]?.negativeStatus;
  expect(await verdict()).toBe('bilinmiyor');
  // Names no deadline and falls three days after the VAT's day. It still covers it, because a
  // general tax payment may lie within a window around the day.
  const { id } = await item('odeme', '2026-01-31', 10_00, { source: 'vergi' });
  expect(await verdict()).toBe('yok');
  await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, status: 'iptal' });
  expect(await verdict()).toBe('bilinmiyor');

  const { id: otherTax } = deadline('2026-01-30', 'MUHTASAR');
  // This payment is tied to its own deadline by the calendar id. It therefore can't stand in for
  // the VAT two days earlier, whose payment was cancelled.
  await owner.call('uyum.takvimPlanaEkle', {
    companyId,
    calendarId: otherTax,
    dueDate: '2026-01-30',
    amountMinor: 10_00,
    currency: 'TRY',
  });
  expect(await verdict()).toBe('bilinmiyor');
  const nothingToPay = { calendarId: vat };
  // An amount of zero is refused for an ordinary payment. It is allowed only for a named deadline,
  // where it states that this tax leaves nothing to pay.
  await expect(item('odeme', '2026-01-28', 0, { source: 'vergi' })).rejects.toThrow('sıfırdan büyük');
  const nothing = await item('odeme', '2026-01-28', 0, nothingToPay);
  expect(await verdict()).toBe('yok');
  const corrected = { companyId, id: nothing.id, version: 1, title: 'KDV', dueDate: '2026-01-28' };
  await owner.call('cashflowItems.update', { ...corrected, amountMinor: 0 });
  expect(await verdict()).toBe('yok');
  // One deadline takes a single open payment, even if that is zero; a second one would count the
  // tax twice.
  await expect(item('odeme', '2026-01-28', 0, nothingToPay)).rejects.toThrow('planında zaten var');

  // The payment of a deadline that has passed covers none of those to come.
  const { id: passed } = deadline('2026-01-14', 'DAMGA');
  await item('odeme', '2026-01-16', 10_00, { calendarId: passed });
  deadline('2026-01-17', 'BSMV');
  expect(await verdict()).toBe('bilinmiyor');
});

// A deferred tax is paid in instalments on days close to those of later taxes. The three payments
// of 104.000 must not hide January's VAT of 90.000. Where the title names the month they replace
// its 300.000; where it doesn't, the return's amount stays beside them.
test.each([
  // They stand for the month that they name.
  ['KDV 12/2025 tecil taksiti', []],
  ['Vergi borcu yapılandırma taksiti', [300_000_00]],
])('instalments named "%s" take the place of no later tax', async (title, beside) => {
  const core = await testCore({ seeded: true, now: '2026-01-27T09:00:00.000Z' });
  const { call } = await core.signedIn('sahip');
  const ada = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await call('companies.create', ada);
  const file = (periodLabel: string, filedAt: string, odenecekMinor: number) => {
    const filed = { companyId, kind: 'kdv1', status: 'verildi', periodLabel, filedAt } as const;
    return call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  };
  // Collects only taxes that the plan took from returns. A line with an unknown amount drops out
  // here, as null falls through to the empty list.
  const ofReturns = async () =>
    (await call('cashPlan.get', { companyId })).lines.flatMap(
      ({ category, amountMinor }) => (category === 'vergi_takvimi' && amountMinor) || [],
    );
  await file('2025-12', '2026-01-26', 300_000_00);
  const instalment = { companyId, kind: 'odeme', source: 'vergi', title, amountMinor: 104_000_00 } as const;
  for (const dueDate of ['2026-02-27', '2026-03-27', '2026-04-30'])
    await call('cashflowItems.create', { ...instalment, dueDate });
  expect(await ofReturns()).toEqual(beside);
  core.setNow('2026-02-20T09:00:00.000Z');
  // Filed a week before the first instalment falls due. December's day has passed by now, so in
  // both rows just the 90.000 are left.
  await file('2026-01', '2026-02-20', 90_000_00);
  expect(await ofReturns()).toEqual([90_000_00]);
});

// The plan starts from the balance of October 24. What the office paid up to then is in it and
// comes off: 10.000 − 4.000 = 6.000, or 18.000 − 10.000 = 8.000 for a payment that covers several
// taxes. What was paid on the 25th is still expected whole, because the balance doesn't know of
// it. An offset moves no money and leaves nothing to expect.
test.each([
  ['whole', 10_000_00, '2025-10-24', [], 0, {}],
  ['in part', 4_000_00, '2025-10-24', [6_000_00], 0, {}],
  ['after the last balance', 10_000_00, '2025-10-25', [10_000_00], 0, {}],
  ['by offsetting a refund', 10_000_00, '2025-10-25', [], 0, { evidenceRef: 'KDV iadesinden mahsup' }],
  ['beside others', 10_000_00, '2025-10-24', [8_000_00], 18_000_00, {}],
  [
    'in part, the rest late with its surcharge,',
    4_000_00,
    '2025-10-24',
    [6_220_00],
    0,
    { dueDate: '2025-11-10', amountMinor: 6_220_00 },
  ],
])('a planned tax that the office has paid %s is expected once', async (...row) => {
  // The first column is only the row's title. `planned` is zero except where one payment stands
  // for more than this tax.
  const [, paidMinor, paidOn, expected, planned, late] = row;
  const core = await testCore({ seeded: true, now: '2025-10-25T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const ada = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', ada);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Katma Değer Vergisi' });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2025-10-31' });
  const [vat] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const bank = await owner.call('banks.create', { name: 'Banka', shortName: 'B' });
  const balance = { companyId, bankId: bank.id, balanceDate: '2025-10-24', currency: 'TRY' };
  await owner.call('accountBalances.create', { ...balance, totalMinor: 50_000_00 });
  const payment = { companyId, dueDate: '2025-10-28', currency: 'TRY' };
  const ofAll = { ...payment, kind: 'odeme', source: 'vergi', title: 'KDV ve muhtasar' } as const;
  const ofVat = { ...payment, calendarId: vat?.calendarId ?? '', amountMinor: 10_000_00, ...late };
  // Either a general payment that isn't tied to the deadline, or one that the calendar created for
  // it. Both ways must be reduced by the office's payment just once.
  if (planned) await owner.call('cashflowItems.create', { ...ofAll, amountMinor: planned });
  else await owner.call('uyum.takvimPlanaEkle', ofVat);
  // `late` comes last, so the row about the refund replaces the receipt's text here; that text is
  // all that tells an offset from a transfer.
  await owner.call('ofis.beyanKaydet', {
    companyId,
    workItemId: vat?.id ?? '',
    state: 'odendi',
    sentOn: '2025-10-20',
    officialRef: 'T-1',
    accrualMinor: 10_000_00,
    paidOn,
    paidMinor,
    evidenceRef: 'Dekont',
    ...late,
  });
  const { lines, issues } = await owner.call('cashPlan.get', { companyId });
  expect(lines.flatMap(({ label, amountMinor }) => (label.startsWith('KDV') && amountMinor) || [])).toEqual(
    expected,
  );
  // In none of the rows is the difference between plan and return something to report, not even
  // for the 6.220 that hold a surcharge.
  expect(issues).toEqual([]);
});

// The daily forecast does what the plan leaves to its opening: 4.000 paid since the balance lower
// the cash to 46.000, and 6.000 of the 10.000 are left to pay, which ends at 40.000. This must
// hold whether the tax was planned or is known from its return alone.
test.each([
  ['a declared tax', 0],
  ['a planned tax', 10_000_00],
])(
  'what the office has paid of %s since the last balance lowers it and is not left to pay',
  async (_, amountMinor) => {
    const core = await testCore({ seeded: true, now: '2025-10-25T09:00:00.000Z' });
    const { call } = await core.signedIn('sahip');
    const { id: companyId } = await call('companies.create', {
      code: 'ADA',
      name: 'Ada',
      companyType: 'LTD',
    });
    const { id: clientId } = await call('ofis.mukellefKaydet', { companyId });
    await call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Katma Değer Vergisi' });
    const { candidates } = await call('ofis.donemIsleri', { to: '2025-10-31' });
    const [vat] = (await call('ofis.takvimdenIsOlustur', { items: candidates })).items;
    const bank = await call('banks.create', { name: 'Banka', shortName: 'B' });
    const balance = { companyId, bankId: bank.id, currency: 'TRY', totalMinor: 50_000_00 };
    await call('accountBalances.create', { ...balance, balanceDate: '2025-10-24' });
    const { calendarId = '', dueDate = '' } = vat ?? {};
    const plan = { companyId, calendarId: calendarId ?? '', dueDate, amountMinor, currency: 'TRY' } as const;
    // With zero nothing is planned, and the amount comes from the office's accrual.
    if (amountMinor) await call('uyum.takvimPlanaEkle', plan);
    await call('ofis.beyanKaydet', {
      companyId,
      workItemId: vat?.id ?? '',
      state: 'odendi',
      sentOn: '2025-10-20',
      officialRef: 'T-1',
      accrualMinor: 10_000_00,
      paidOn: '2025-10-25',
      paidMinor: 4_000_00,
      evidenceRef: 'Dekont',
    });
    const { tryEquivalent } = (await call('dailyFinance.get', { companyId })).forecast;
    const { balance: left, payments, projected } = tryEquivalent;
    expect([left, payments, projected].map(({ value }) => Number(value))).toEqual([46_000, 6_000, 40_000]);
  },
);

// Does what the warning about late taxes advises for an offset tax: add it with 0 and mark it as
// done. Afterwards the declared 100 must not be reported as unpaid.
test('a tax that was planned with nothing to pay and then settled was offset, and is missed by nobody', async () => {
  const core = await testCore({ seeded: true, now: '2026-01-24T09:00:00.000Z' });
  const { call } = await core.signedIn('sahip');
  const ada = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await call('companies.create', ada);
  const filed = { companyId, kind: 'muhtasar', status: 'verildi', periodLabel: '2025-12' } as const;
  await call('beyanname.kaydet', { ...filed, filedAt: '2026-01-23', totals: { odenecekMinor: 100_00 } });
  const { items } = await call('uyum.takvim', { companyId });
  const due = items.find(({ title, dueDate }) => title.startsWith('Muhtasar') && dueDate === '2026-01-26');
  const planned = { companyId, calendarId: due?.id ?? '', dueDate: '2026-01-26', currency: 'TRY' };
  await call('uyum.takvimPlanaEkle', { ...planned, amountMinor: 0 });
  const [item] = await call('cashflowItems.list', { companyId });
  core.setNow('2026-01-28T09:00:00.000Z');
  // With the tax calendar switched off only the recorded payment could make a line, and a payment
  // of zero makes none.
  const { lines } = await call('cashPlan.get', { companyId, includeTaxCalendar: false });
  expect(lines).toEqual([]);
  const settled = { companyId, id: item?.id ?? '', version: 1, settledOn: '2026-01-26' };
  await call('cashflowItems.setStatus', { ...settled, status: 'gerceklesti' });
  expect((await call('cashPlan.get', { companyId })).issues).toEqual([]);
});

// The return asked for 38.000 and its correction for 36.900; the slip adds 939,70 of stamp duty.
// 36.900 + 939,70 = 37.839,70 is thus a correct plan, while 38.939,70 still holds the 38.000 of
// before and is told as different.
test.each([
  ['with its stamp duty before a correction has lowered it is told', 38_939_70, ['vergi_tutari_farkli']],
  ['with the stamp duty on the slip of its correction is right', 37_839_70, []],
])('a tax that is planned %s', async (_, amountMinor, codes) => {
  const core = await testCore({ seeded: true, now: '2026-01-24T09:00:00.000Z' });
  const { call } = await core.signedIn('sahip');
  const ada = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await call('companies.create', ada);
  const month = { companyId, periodLabel: '2025-12', acceptDoubts: true };
  const filed = { ...month, kind: 'muhtasar', status: 'verildi' } as const;
  await call('beyanname.kaydet', { ...filed, filedAt: '2026-01-23', totals: { odenecekMinor: 38_000_00 } });
  const { items } = await call('uyum.takvim', { companyId });
  const due = items.find(({ title, dueDate }) => title.startsWith('Muhtasar') && dueDate === '2026-01-26');
  const planned = { companyId, calendarId: due?.id ?? '', dueDate: '2026-01-26', currency: 'TRY' };
  // Planned before the correction is filed, so the first row is a plan that was right when it was
  // made and has gone stale since.
  await call('uyum.takvimPlanaEkle', { ...planned, amountMinor });
  await call('beyanname.kaydet', { ...filed, filedAt: '2026-01-24', totals: { odenecekMinor: 36_900_00 } });
  const { issues } = await call('cashPlan.get', { companyId });
  expect(issues.map(({ code }) => code)).toEqual(codes);
});

// Titles decide which deadline a payment covers. A named tax covers its own and leaves its
// neighbours alone, even `KDV 2` beside `KDV`, while a payment that speaks of taxes in general
// covers whatever is still open around it.
test('a payment that names its tax covers that one, in the plan and on the home screen', async () => {
  const { core, owner, repo, companyId, item } = await testCash();
  const days = {
    KDV: '2026-01-28',
    'KDV 2': '2026-01-26',
    Muhtasar: '2026-01-26',
    'SGK primi': '2026-01-30',
  };
  for (const [taxType, dueDate] of Object.entries(days))
    ekleVadeTakvimiSatiri(repo.db, {
      dueDate,
      taxType,
      title: taxType,
      periodLabel: '2025-12',
      basis: null,
      note: null,
      fetchedAt: TEST_TIME,
    });
  const open = async () => {
    const { lines } = await owner.call('cashPlan.get', { companyId });
    return lines.flatMap(({ category, label }) => (category === 'vergi_takvimi' ? label : [])).sort();
  };
  // What a partner pays for himself is no premium of the staff.
  await item('odeme', '2026-01-30', 100_00, { title: 'Bağ-Kur primi' });
  expect(await open()).toEqual(['KDV', 'KDV 2', 'Muhtasar', 'SGK primi']);
  // Whoever leaves its kind as the form offers it has planned the tax all the same.
  await item('odeme', '2026-01-28', 850_00, { title: 'KDV Aralık' });
  expect(await open()).toEqual(['KDV 2', 'Muhtasar', 'SGK primi']);
  core.setNow('2026-01-22T09:00:00.000Z');
  // Asked for one company and for all of them. The combined view may call a tax planned only if
  // every company that owes it has planned it, which is why the second company empties that list.
  const plannedOf = async (scope: string) => {
    const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId: scope });
    return vergiTakvimi.items.flatMap(({ planned, title }) => (planned ? title : []));
  };
  expect([await plannedOf(companyId), await plannedOf('all')]).toEqual([['KDV'], ['KDV']]);
  await owner.call('companies.create', { code: 'BRK', name: 'Burak' });
  expect([await plannedOf(companyId), await plannedOf('all')]).toEqual([['KDV'], []]);
  // A single lira is enough here. No return tells what these taxes ask for, so the amount can't
  // contradict the plan.
  await item('odeme', '2026-01-28', 1_00, { source: 'vergi', title: 'Ocak vergileri' });
  expect(await open()).toEqual([]);
});

// Payments entered by hand carry only a title, which may name a period, just the year or nothing.
// Each step checks that such a payment settles the tax nearest to it and leaves the taxes of other
// periods as they are.
test.each(['Geçici vergi', 'Geçici vergi 2025'])(
  'a tax that was paid late or early by hand as %s is paid, and lowers no other period’s',
  async (late) => {
    const core = await testCore({ seeded: true, now: '2026-02-12T09:00:00.000Z' });
    const { call } = await core.signedIn('sahip');
    const ada = { code: 'ADA', name: 'Ada', companyType: 'AS' } as const;
    const { id: companyId } = await call('companies.create', ada);
    const filed = { companyId, kind: 'gecici', status: 'verildi', periodLabel: '2025-Q4' } as const;
    await call('beyanname.kaydet', { ...filed, filedAt: '2026-02-12', totals: { odenecekMinor: 90_000_00 } });
    // Sets the clock to the payment's day before it is entered and settled, then reads the plan as
    // it looks right afterwards. The calls below must therefore stay in the order of their dates.
    const pay = async (title: string, dueDate: string, amountMinor: number) => {
      core.setNow(`${dueDate}T09:00:00.000Z`);
      const item = { companyId, kind: 'odeme', source: 'vergi', title, dueDate, amountMinor } as const;
      const { id, version } = await call('cashflowItems.create', item);
      await call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
      return call('cashPlan.get', { companyId });
    };
    // Falls on the day before the fourth quarter is due, but names the third period. The declared
    // 90.000 must not shrink to 40.000.
    const { lines } = await pay('Geçici vergi 3. dönem', '2026-02-16', 50_000_00);
    expect(lines.flatMap(({ amountMinor }) => amountMinor ?? [])).toEqual([90_000_00]);
    // Eight days after the fourth quarter's payment day, so by then the tax was late. The payment
    // has to end the warning under either title.
    const { issues } = await pay(late, '2026-02-25', 90_000_00);
    expect(issues.filter(({ code }) => code === 'vergi_odemesi_kayitsiz')).toEqual([]);
    core.setNow('2026-05-08T09:00:00.000Z');
    const next = { ...filed, periodLabel: '2026-Q1', filedAt: '2026-05-08' } as const;
    await call('beyanname.kaydet', { ...next, totals: { odenecekMinor: 30_000_00 } });
    // Paid on the day of filing, before the tax is due. Nothing with a known amount may remain in
    // the plan.
    const early = await pay('Geçici vergi', '2026-05-08', 30_000_00);
    expect(early.lines.flatMap(({ amountMinor }) => amountMinor ?? [])).toEqual([]);
    // The first instalment of the vehicle tax is paid in the very days in which the second falls
    // due; its title has to keep the second in the plan.
    const ofSecond = await pay('MTV 1. taksit', '2026-07-29', 5_000_00);
    expect(ofSecond.lines.map(({ label }) => label)).toContainEqual(
      expect.stringContaining('2026 2. taksit'),
    );
  },
);

// Of the item's 1.000 the open promise takes 300 and the collected one the 150 that really came,
// not the 200 that were promised. The broken 90 and the 40 whose day has passed stay with the
// item, which leaves 550.
test('promises take their amounts off their item, a broken one nothing, and a likely double is named', async () => {
  const { owner, repo, companyId, item, cheque } = await testCash();
  const { id } = await item('tahsilat', '2026-02-20', 1_000_00);
  await cheque({ counterparty: 'EGE GIDA A.Ş.', amountMinor: 17_00 });
  const promise = (amountMinor: number, values: Partial<typeof collectionPromises.$inferInsert>) =>
    saveWithHistory(
      collectionPromises,
      {
        companyId,
        counterpartyName: 'Ege Gıda',
        promisedDate: '2026-02-01',
        originalPromisedDate: '2026-02-01',
        linkedCashflowItemId: id,
        amountMinor,
        ...values,
      },
      repo,
    );
  promise(300_00, {});
  promise(200_00, { stage: 'tahsil_edildi', collectedMinor: 150_00 });
  promise(90_00, { stage: 'tutulmadi' });
  // Linked to no item, so it is a line of its own. It equals the cheque of 17 from the same
  // customer, whose name is written differently there, and is named as a likely double.
  promise(17_00, { linkedCashflowItemId: null, promisedDate: '2026-02-02' });
  // Its day has passed: the item is expected on its own.
  promise(40_00, { promisedDate: '2026-01-05' });
  const { lines, issues } = await owner.call('cashPlan.get', { companyId });
  expect(lines.map(({ category, amountMinor }) => [category, amountMinor])).toEqual([
    ['alinan_cek', 17_00],
    ['tahsilat_sozu', 300_00],
    ['tahsilat_sozu', 17_00],
    ['tahsilat', 550_00],
  ]);
  expect(issues).toMatchObject([{ code: 'tahsilat_sozu_olasi_cift' }]);
});

// A promise of 100 may have been kept with two cheques of 60 and 40. They are added up only if
// they were issued on one day; on two days neither alone comes to the amount, and no double is
// named.
test.each([
  ['that come to its amount', '2026-01-15', 1],
  ['of two days', '2026-01-14', 0],
])('a promise and a collection beside their customer’s two cheques %s', async (_, issueDate, named) => {
  const { owner, companyId, cheque, item } = await testCash();
  const tutarMinor = 100_00;
  await owner.call('tahsilatSozu.ekle', { companyId, unvan: 'Ege Gıda', tarih: '2026-01-30', tutarMinor });
  await item('tahsilat', '2026-01-20', tutarMinor, { counterparty: 'Can Yağ' });
  const given = { counterparty: 'EGE GIDA A.Ş.', dueDate: '2026-03-10' };
  await cheque({ ...given, chequeNo: '1', issueDate, amountMinor: 60_00 });
  await cheque({ ...given, chequeNo: '2', issueDate: '2026-01-15', amountMinor: 40_00 });
  const other = { ...given, counterparty: 'CAN YAĞ LTD. ŞTİ.' };
  await cheque({ ...other, chequeNo: '3', issueDate, amountMinor: 70_00 });
  await cheque({ ...other, chequeNo: '4', issueDate: '2026-01-15', amountMinor: 30_00 });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  // The same rule has to hold for the promise of one customer and for the plain collection of the
  // other, whose cheques are 70 and 30.
  for (const code of ['tahsilat_sozu_olasi_cift', 'tahsilat_cek_olasi_cift'])
    expect(issues.filter((issue) => issue.code === code)).toHaveLength(named);
});

// A collection of 31 beside a cheque of 30 is no double, one of 30 is. The differing legal suffix
// and capitals in the name must not prevent the match.
test('a cheque beside the collection for which it came is named', async () => {
  const { owner, companyId, item, cheque } = await testCash();
  const counterparty = 'Ege Gıda';
  await cheque({ counterparty: 'EGE GIDA A.Ş.', amountMinor: 30_00 });
  await item('tahsilat', '2026-01-20', 31_00, { counterparty });
  const issues = async () => (await owner.call('cashPlan.get', { companyId })).issues;
  expect(await issues()).toEqual([]);
  const { id: kalemId } = await item('tahsilat', '2026-01-20', 30_00, { counterparty });
  expect(await issues()).toMatchObject([{ code: 'tahsilat_cek_olasi_cift' }]);
  // A word that he had given for it before changes nothing.
  const word = { companyId, unvan: counterparty, kalemId, tarih: '2026-01-22' };
  // The promise turns part of the collection into a promised one. The double must still be found,
  // and reported once rather than for each of them.
  await owner.call('tahsilatSozu.ekle', { ...word, tutarMinor: 30_00 });
  expect(await issues()).toMatchObject([{ code: 'tahsilat_cek_olasi_cift' }]);
  // So is one that was given for a payment, though that is late.
  await cheque({ direction: 'yazilan', counterparty: 'Ay Çelik Ltd. Şti.', amountMinor: 70_00 });
  // Overdue by three days, so it is paid today in the plan, and the cheque written for it would
  // pay it again.
  await item('odeme', '2026-01-12', 70_00, { counterparty: 'AY ÇELİK' });
  expect(await issues()).toMatchObject([
    { code: 'tahsilat_cek_olasi_cift' },
    { code: 'odeme_cek_olasi_cift' },
  ]);
});

// `S-1` and `S001` are one number once signs and leading zeros are ignored; `S-10` is another, and
// so is `1/S`, where the parts stand the other way round. All else but the last one's due date is
// equal, so the number alone decides.
test('a note whose number was written in two ways is named', async () => {
  const { owner, companyId } = await testCash();
  const note = {
    companyId,
    direction: 'borc',
    issueDate: '2026-01-05',
    currency: 'TRY',
    amountMinor: 5_00,
  } as const;
  const write = (noteNo: string, dueDate = '2026-02-02') =>
    owner.call('senet.create', { ...note, noteNo, dueDate, counterparty: 'Ege' });
  const issues = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  await write('S-1');
  await write('S-10');
  await write('1/S', '2026-03-02');
  expect(await issues()).toEqual([]);
  await write('S001');
  expect(await issues()).toEqual(['cek_iki_kez']);
});

// First come records that look alike for good reason: two contracts, the same rent a month apart,
// and an insurance of the same amount and day. None may be named, as false alarms would bury the
// real doubles that follow.
test('a loan and a payment that two people entered are named, instalments and other contracts aren’t', async () => {
  const { owner, companyId, item, product, installment } = await testCash();
  const issues = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  const loan = { usedAmountMinor: 90_00, usedDate: '2026-01-05', maturityDate: '2026-02-13' };
  product({ ...loan, contractNo: '2026/07' });
  product({ ...loan, contractNo: '2026/08' });
  const rent = { title: 'Depo kirası', counterparty: 'Ay Emlak' };
  await item('odeme', '2026-01-20', 30_00, rent);
  await item('odeme', '2026-02-20', 30_00, rent);
  await item('odeme', '2026-01-20', 30_00, { title: 'Depo sigortası', counterparty: 'Ege Sigorta' });
  expect(await issues()).toEqual([]);
  // No contract number, a day of use two days off and a remaining debt of 80 instead of 90: the
  // way in which a second person would enter the same loan.
  product({ ...loan, cashNoncash: null, currentRiskMinor: 80_00, usedDate: '2026-01-07' });
  await item('odeme', '2026-01-21', 30_00, { title: 'Ocak ayı depo kira ödemesi' });
  // The payment is entered two days before the instalment's day. It is recognised by its amount
  // and by a title that speaks of an instalment.
  installment('2026-01-26', 25_00);
  await item('odeme', '2026-01-24', 25_00, { title: 'Ziraat ocak taksiti' });
  // Of what was paid already, too.
  const paid = installment('2026-01-15', 26_00);
  await owner.call('payments.pay', { ...paid, sourceVersion: 1, amountMinor: 26_00, paidDate: '2026-01-15' });
  await item('odeme', '2026-01-15', 26_00, { title: 'Kredi taksiti' });
  const power = { title: 'Elektrik faturası', counterparty: 'Ege Elektrik' };
  const { id, version } = await item('odeme', '2026-01-15', 27_00, power);
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  // The first bill has been paid already, while this one still is open under the supplier's longer
  // name. Looking at open payments alone would miss it.
  await item('odeme', '2026-01-15', 27_00, { ...power, counterparty: 'EGE ELEKTRİK PERAKENDE SATIŞ A.Ş.' });
  const found = [
    'urun_iki_kez',
    'kalem_iki_kez',
    'kalem_iki_kez',
    'odeme_kredi_olasi_cift',
    'odeme_kredi_olasi_cift',
  ];
  expect(await issues()).toEqual(found);
  // The attention list may hold further issues, so it is only asked to contain these.
  expect((await owner.call('attention.issues', { companyId })).map(({ code }) => code)).toEqual(
    expect.arrayContaining(found),
  );
});

// With a letter of credit or DBS the bank pays the seller, so an invoice that was also planned as
// a payment costs the money twice. The seller's name or the word in the title connects the two; an
// equal amount alone, as with the rent or the dues, isn't enough.
test('a seller’s payment that a letter of credit or DBS makes too is named, another one of the same amount isn’t', async () => {
  const { core, owner, companyId, balance, item, product } = await testCash();
  const letter = { productType: 'Akreditif', cashNoncash: 'gayrinakdi', maturityDate: '2026-02-16' } as const;
  const { id: productId } = product({ ...letter, currency: 'USD', usedAmountMinor: 75_00 });
  const invoice = await item('odeme', '2026-02-17', 75_00, {
    title: 'INV-9',
    counterparty: 'Hsinchu Co',
    currency: 'USD',
  });
  product({ ...letter, productType: 'DBS', usedAmountMinor: 40_00, counterparty: 'YILDIZ GIDA A.Ş.' });
  await item('odeme', '2026-02-16', 40_00, { title: 'Fatura 8', counterparty: 'Yıldız Gıda' });
  await item('odeme', '2026-02-16', 40_00, { title: 'Depo kirası', counterparty: 'Ay Emlak' });
  product({ ...letter, productType: 'DBS', usedAmountMinor: 30_00 });
  await item('odeme', '2026-02-16', 30_00, { title: 'Şubat DBS ödemesi' });
  await item('odeme', '2026-02-16', 30_00, { title: 'Aidat' });
  // Cuts each message at its first colon, which leaves the name of the payment that is in doubt.
  const doubted = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.map(({ code, message }) => [
      code,
      message.split(':')[0],
    ]);
  const doubles = [
    ['odeme_kredi_olasi_cift', 'Fatura 8 · Yıldız Gıda'],
    ['odeme_kredi_olasi_cift', 'Şubat DBS ödemesi'],
    ['odeme_kredi_olasi_cift', 'INV-9 · Hsinchu Co'],
  ];
  expect(await doubted()).toEqual(doubles);
  // After the letter of credit was paid the invoice still waits to be paid again, so the doubt
  // must outlive the loan's own line.
  core.setNow('2026-02-16T09:00:00.000Z');
  const paid = { amountMinor: 75_00, paidDate: '2026-02-16' };
  await owner.call('payments.pay', { companyId, productId, sourceVersion: 1, ...paid });
  expect(await doubted()).toEqual(doubles);
  // Both were marked as paid, one a week later: the opening lacks the money twice until the next balance.
  core.setNow('2026-02-25T09:00:00.000Z');
  await owner.call('cashflowItems.setStatus', { ...invoice, status: 'gerceklesti' });
  expect(await doubted()).toEqual(doubles);
  // From the dollar balance of that day on the opening no longer rests on the two notes, and the
  // invoice's doubt ends. The two in lira are untouched.
  await balance(1_00, { currency: 'USD', balanceDate: '2026-02-25' });
  expect(await doubted()).toEqual(doubles.slice(0, 2));
});

// A sum that may contain one loan twice can't be shown as certain. All four screens that add up
// loans have to agree on this, in doubt as well as after it has been cleared.
test('no sum that may hold one loan twice is sure, until both have the number of their contract', async () => {
  const { owner, companyId, product, item } = await testCash();
  const loan = { usedAmountMinor: 1_000_000_00, maturityDate: '2026-02-11' };
  const first = product({ ...loan, currentRiskMinor: 1_000_000_00, usedDate: '2026-01-05' });
  const statuses = async () => {
    const daily = await owner.call('dailyFinance.get', { companyId });
    const risk = await owner.call('bankRisk.analysis', { companyId });
    const file = await owner.call('gorusmeDosyasi.getir', { companyId });
    const home = await owner.call('genelbakis.ozet', { companyId });
    const sums = [
      daily.forecast.byCurrency[0]?.payments,
      risk.crossCheck.productRisk,
      file.productTotals[0]?.total,
      home.forecast?.forecast.byCurrency[0]?.payments,
    ];
    // Reduces the four statuses to the distinct ones, so the expected single entry also proves
    // that no screen differs from the others.
    return [...new Set(sums.map((figure) => figure?.status))];
  };
  expect(await statuses()).toEqual(['kesin']);
  // Another colleague rounds, and writes the business day.
  const second = product({
    ...loan,
    usedAmountMinor: null,
    currentRiskMinor: 999_850_00,
    usedDate: '2026-01-07',
  });
  expect(await statuses()).toEqual(['tahmini']);
  // Saves the same two records again with different contract numbers, which tells them to be two
  // loans in spite of their likeness.
  product({ ...first, contractNo: '7' });
  product({ ...second, contractNo: '8' });
  expect(await statuses()).toEqual(['kesin']);
  const power = { title: 'Elektrik faturası', counterparty: 'Ege Elektrik' };
  await item('odeme', '2026-01-20', 30_000_00, { ...power, title: 'Elektrik faturası 101' });
  await item('odeme', '2026-01-20', 30_000_00, { ...power, title: 'Elektrik faturası 102' });
  expect(await statuses()).toEqual(['kesin']);
  // The two bills before it differ by their numbers and are no doubles. This one has no number and
  // might be either of them, so the sum becomes an estimate and its note names the candidate.
  await item('odeme', '2026-01-21', 30_000_00, power);
  expect(
    (await owner.call('dailyFinance.get', { companyId })).forecast.byCurrency[0]?.payments,
  ).toMatchObject({
    status: 'tahmini',
    note: expect.stringContaining('Elektrik faturası 101'),
  });
});

// The saved plan keeps its first negative week 3. The new payment of 800 turns week 2 from 783
// into −17, so the current plan has week 2, and the comparison finds it earlier, with 800 more in
// payments.
test('a snapshot stays as it was, and a total without some weeks is partial', async () => {
  const { core, owner, companyId, item } = await tightQuarter();
  const saved = await owner.call('cashPlans.save', { companyId, title: 'Önce' });
  expect(saved.negatives).toMatchObject([{ status: 'var', firstNegativeWeek: 3 }]);
  await item('odeme', '2026-01-22', 800_00);
  const current = { kind: 'current', request: { companyId } } as const;
  const { series } = await owner.call('cashPlans.compare', {
    a: { kind: 'snapshot', id: saved.id },
    b: current,
  });
  expect(series).toMatchObject([
    { totals: { payments: { diff: { value: '800' } } }, firstNegativeWeek: { a: 3, b: 2, change: 'once' } },
  ]);

  // No rate for the euro is recorded, so the total in lira lacks the week of February 5 to 11, the
  // fourth. The difference is marked as partial and names that week instead of passing for a full
  // sum.
  await item('odeme', '2026-02-10', 5_00, { currency: 'EUR' });
  const unpriced = await owner.call('cashPlans.compare', { a: current, b: current });
  expect(unpriced.series[2]?.totals.payments.diff).toMatchObject({ status: 'kismi', missing: ['4. hafta'] });

  // The requests sit inside the comparison, where the router can't see their company.
  // `planFromRequest` has to refuse by itself, or a user without any company could read the plan
  // this way.
  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [] });
  await expect(stranger.call('cashPlans.compare', { a: current, b: current })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
});

// A negative third week is a warning, a negative second week is critical. The scan runs anew
// before each reading, because alerts are derived from the plan and not updated by the items.
test('the alert of a negative week grows critical as it nears, and closes with it', async () => {
  const { core, owner, companyId, item } = await tightQuarter();
  const severities = async () => {
    await core.yonetim.alerts.scan();
    return (await owner.call('attention.get', {})).alerts
      .filter(({ kind }) => kind === 'kpi')
      .map(({ severity }) => severity);
  };
  expect(await severities()).toEqual(['uyari']);
  await item('odeme', '2026-01-22', 800_00);
  expect(await severities()).toEqual(['kritik']);
  expect(await reportText(owner, BUGUN_DIKKAT_REPORT_CODE, { sirket: companyId })).toMatch(
    /Yüksek Ada: TL nakit planında 2\. hafta/,
  );
  // 917 is exactly what week 3 lacks: −117 − 800 + 917 = 0. A closing of zero isn't negative, so
  // the alert closes.
  await item('tahsilat', '2026-01-15', 917_00);
  expect(await severities()).toEqual([]);
});

// 80,5 % of the 500 expected are 402,50, hence 653 + 402,50 − 370 − 900 = −214,50 in week 3. The
// parameter is typed in Turkish notation, with the sign in front and a comma.
test('the report and its summary tell the negative week; a wrong number stops them', async () => {
  const { owner, companyId } = await tightQuarter();
  const report = (params: ReportParams) =>
    reportText(owner, NAKIT_PLANI_REPORT_CODE, { sirket: companyId, ...params });
  const text = await report({ oran: '%80,5' });
  expect(text).toContain(
    'TL: nakit 3. haftada (29.01.2026 – 04.02.2026) eksiye düşüyor; hafta kapanışı −214,50 ₺.',
  );
  expect(text).toContain('gerçekleşme oranı');
  // A shock outside the range stops the report with a message; a silently trimmed value would
  // print a plan for another question.
  await expect(report({ kur: '-60' })).rejects.toThrow('Kur şoku -50 ile 100 arasında olmalıdır.');
});

// The VAT return asks for nothing, so its planned 250.000 and the 7 beside them are left out and
// told. Withholding tax has a return but no payment, and its 310.000 come from the return:
// 2.000.000 − 310.000 = 1.690.000.
test("a return gives its tax's amount: what it asks for and nobody has planned, what a correction adds, nothing at all", async () => {
  const { core, owner, repo, companyId, balance, item } = await testCash();
  await balance(2_000_000_00);
  const deadline = (dueDate: string, taxType: string) =>
    ekleVadeTakvimiSatiri(repo.db, {
      dueDate,
      title: `${taxType} Beyannamesi`,
      taxType,
      periodLabel: '2025-12',
      basis: null,
      note: null,
      fetchedAt: TEST_TIME,
    }).id;
  const [vat, withholding] = [deadline('2026-01-21', 'KDV'), deadline('2026-01-20', 'Muhtasar')];
  const file = (kind: 'kdv1' | 'muhtasar', odenecekMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel: '2025-12',
      status: 'verildi',
      acceptDoubts: true,
      totals: { odenecekMinor },
    });
  // Reads the plan and the home screen together: a tax that the plan regards as paid must be shown
  // as settled there, too.
  const seen = async () => {
    const { currencies, issues, notes } = await owner.call('cashPlan.get', { companyId });
    const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId });
    return {
      closing: currencies[0]?.weeks.at(-1)?.closing.value,
      told: issues.filter(({ code }) => code.startsWith('vergi_')).map(({ message }) => message),
      isUnknown: notes.some((note) => note.includes('tutarları bilinmediği')),
      settled: vergiTakvimi.items.flatMap(({ taxType, settled }) => (settled ? taxType : [])),
    };
  };
  await item('odeme', '2026-01-21', 250_000_00, { calendarId: vat });
  await item('odeme', '2026-01-21', 7_00, { source: 'vergi', title: 'KDV farkı' });
  await file('kdv1', 0);
  await file('muhtasar', 310_000_00);
  expect(await seen()).toEqual({
    closing: '1690000',
    told: [expect.stringContaining('ödenecek vergi yok')],
    isUnknown: false,
    settled: ['KDV'],
  });

  // Creates the payment at once but hands back a function that settles it, so the plan can be read
  // in between, while the payment is still open.
  const pay = async (calendarId: string | undefined, amountMinor: number) => {
    const fields = calendarId ? { calendarId } : { source: 'vergi' as const, title: 'Muhtasar düzeltme' };
    const { id } = await item('odeme', '2026-01-20', amountMinor, fields);
    return () => owner.call('cashflowItems.setStatus', { companyId, id, version: 1, status: 'gerceklesti' });
  };
  const first = await pay(withholding, 310_000_00);
  // The correction raises the tax to 322.000 while 310.000 are planned. The missing 12.000 are
  // expected beside the payment: 2.000.000 − 310.000 − 12.000 = 1.678.000.
  await file('muhtasar', 322_000_00);
  expect(await seen()).toMatchObject({
    closing: '1678000',
    told: [expect.stringContaining('ödenecek vergi yok')],
  });
  // It is still planned, and still too little.
  core.setNow('2026-03-30T09:00:00.000Z');
  expect((await seen()).told).toContainEqual(expect.stringMatching(/310\.000,00.*322\.000,00/));
  core.setNow(TEST_TIME);
  await expect(pay(withholding, 12_000_00)).rejects.toThrow('planında zaten var');
  // Today's balance knows of what was paid.
  await first();
  expect(await seen()).toMatchObject({ closing: '1988000', settled: ['KDV'] });
  // 5.000 tied to the deadline and 7.000 that only name the tax in their title add up to the
  // 12.000, and both taxes are settled.
  await (await pay(withholding, 5_000_00))();
  await (await pay(undefined, 7_000_00))();
  expect(await seen()).toMatchObject({ closing: '2000000', settled: ['Muhtasar', 'KDV'] });
});

// Both payments name August's VAT and equal its 5.000. The first one settles the tax, and only
// with the second is the surplus of 5.000 told.
test('a tax that was paid twice is told also where no office looks after the company', async () => {
  const core = await testCore({ seeded: true, now: '2025-10-02T09:00:00.000Z' });
  const { call } = await core.signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const filed = { companyId, kind: 'kdv1', periodLabel: '2025-08', status: 'verildi' } as const;
  await call('beyanname.kaydet', { ...filed, filedAt: '2025-09-24', totals: { odenecekMinor: 5_000_00 } });
  const told = [];
  for (const day of ['2025-09-26', '2025-09-29']) {
    const payment = {
      companyId,
      kind: 'odeme',
      source: 'vergi',
      title: 'Ağustos KDV',
      dueDate: day,
    } as const;
    const item = await call('cashflowItems.create', { ...payment, amountMinor: 5_000_00 });
    await call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: day });
    const { issues } = await call('cashPlan.get', { companyId });
    told.push(issues.some(({ message }) => message.includes('iki kez ödenmiş görünüyor; 5.000,00')));
  }
  expect(told).toEqual([false, true]);
});

// Nobody can tell whether a tax of last July was paid, so the 10.000 are not reported. The
// correction of January 12 is recent, and `lateTaxOf` counts what it added: 17.500 − 10.000 =
// 7.500.
test('what a correction adds to a tax of long ago is told until it is paid', async () => {
  const { core, owner, repo, companyId, item } = await testCash();
  const { id: calendarId } = ekleVadeTakvimiSatiri(repo.db, {
    dueDate: '2025-07-28',
    title: 'KDV Beyannamesi',
    taxType: 'KDV',
    periodLabel: '2025-06',
    basis: null,
    note: null,
    fetchedAt: TEST_TIME,
  });
  const file = (filedAt: string, odenecekMinor: number) => {
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-06', status: 'verildi', filedAt } as const;
    return owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  };
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.flatMap(({ code, message }) =>
      code === 'vergi_odemesi_kayitsiz' ? (message.match(/[\d.]+,\d\d/) ?? []) : [],
    );
  await file('2025-07-20', 10_000_00);
  expect(await told()).toEqual([]);
  await file('2026-01-12', 17_500_00);
  expect(await told()).toEqual(['7.500,00']);
  // The correction is only told for a limited number of days. Setting the clock back afterwards
  // brings the message up again, so the payment below is what ends it.
  core.setNow('2026-03-01T09:00:00.000Z');
  expect(await told()).toEqual([]);
  core.setNow(TEST_TIME);
  // Settled after the correction was filed, so its 7.500 count against the added sum. A payment
  // from before the filing would belong to the first return.
  const { id } = await item('odeme', '2026-01-15', 7_500_00, { calendarId });
  await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, status: 'gerceklesti' });
  expect(await told()).toEqual([]);
  // The calendar begins later.
  const old = { companyId, kind: 'muhtasar', periodLabel: '2024-05', status: 'verildi' } as const;
  // For a period from before the calendar there is no deadline to attach the tax to. The added
  // 4.200 − 3.000 = 1.200 are told in a message of their own.
  for (const [filedAt, odenecekMinor] of [
    ['2024-06-20', 3_000_00],
    ['2026-01-12', 4_200_00],
  ] as const)
    await owner.call('beyanname.kaydet', { ...old, filedAt, totals: { odenecekMinor } });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ message }) => message).join()).toMatch(/2024-05 dönemi .* 1\.200,00 ₺ vergi ekledi/);
});

// 10.000 − 4.000 leave 6.000 euros. A further payment of 42.500 can't have come out of those, so
// it must have been paid from somewhere else; the opening stays and the note names the sum.
test('a euro payment that the euro account can’t have borne isn’t taken off it', async () => {
  const { owner, companyId, balance, item, rate } = await testCash();
  rate('EUR', '50');
  await balance(10_000_00, { currency: 'EUR', balanceDate: '2026-01-14' });
  const pay = async (amountMinor: number) => {
    const { id } = await item('odeme', '2026-01-15', amountMinor, { currency: 'EUR' });
    await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, status: 'gerceklesti' });
    return (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening;
  };
  expect(await pay(4_000_00)).toMatchObject({ value: '6000', status: 'tahmini' });
  expect(await pay(42_500_00)).toMatchObject({
    value: '6000',
    note: expect.stringContaining('42.500,00'),
  });
});

// Endorsed cheques of 70.000 and of 20.000 + 10.000 pay the bills of 70.000 and 30.000, so of
// these three only 5.000 move in money. The cheque written to Ay Çelik pays his 40.000; Ege Gıda's
// 40.000 have no cheque and are paid in money: 500.000 − 5.000 − 40.000 = 455.000.
test('what was settled with cheques leaves the balance as it was', async () => {
  const { core, owner, companyId, balance, item, cheque } = await testCash();
  await balance(500_000_00);
  core.setNow('2026-01-15T13:00:00.000Z');
  const endorse = async (amountMinor: number) => {
    const { id } = await cheque({ chequeNo: String(amountMinor), amountMinor });
    await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'ciro_edildi' });
  };
  const settle = async (kind: CashflowKind, amountMinor: number, counterparty?: string) => {
    const { id } = await item(kind, '2026-01-15', amountMinor, { counterparty });
    await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, status: 'gerceklesti' });
  };
  for (const amountMinor of [70_000_00, 20_000_00, 10_000_00]) await endorse(amountMinor);
  for (const amountMinor of [70_000_00, 30_000_00, 5_000_00]) await settle('odeme', amountMinor);
  const given = { direction: 'yazilan', issueDate: '2026-01-14', amountMinor: 40_000_00 } as const;
  await cheque({ ...given, counterparty: 'Ay Çelik Ltd. Şti.' });
  await settle('odeme', 40_000_00, 'AY ÇELİK');
  await settle('odeme', 40_000_00, 'Ege Gıda');
  // The promise is collected on the day on which the customer's cheque of the same amount was
  // issued. The 30.000 are paper, not money, and must not raise the opening; the note tells it.
  await cheque({ counterparty: 'Bal Ltd. Şti.', issueDate: '2026-01-15', amountMinor: 30_000_00 });
  const tutarMinor = 30_000_00;
  const promise = { companyId, unvan: 'BAL', tarih: '2026-01-15', tutarMinor };
  const { id } = await owner.call('tahsilatSozu.ekle', promise);
  const collected = { islem: 'tahsil_edildi', tarih: '2026-01-15', tutarMinor } as const;
  await owner.call('tahsilatSozu.durumIsle', { id, version: 1, ...collected });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening).toMatchObject({
    value: '455000',
    note: expect.stringContaining('tahsil edilen 30.000,00'),
  });
});

// A note of 60 was given in October and marked as paid in January. A cheque of the same payee and
// amount pays it only if it was issued on the day of payment. One from October was given along
// with the note, as the next in a series, so the 60 were paid in money: 500 − 60 = 440.
test.each([
  ['a cheque of that day', { issueDate: '2026-01-15', counterparty: 'Kaya Kalıp' }, '500'],
  [
    'a cheque of another sum',
    { issueDate: '2026-01-15', counterparty: 'Kaya Kalıp', amountMinor: 70_00 },
    '440',
  ],
  [
    'money, beside a cheque of its own series',
    { issueDate: '2025-10-15', counterparty: 'Kaya Kalıp' },
    '440',
  ],
])('the opening knows whether a note was paid with %s', async (_, given, opening) => {
  const { core, owner, companyId, balance, cheque } = await testCash();
  await balance(500_00, { balanceDate: '2026-01-14' });
  core.setNow('2026-01-15T13:00:00.000Z');
  await cheque({ direction: 'yazilan', dueDate: '2026-03-16', amountMinor: 60_00, ...given });
  const own = {
    companyId,
    direction: 'borc',
    noteNo: '7',
    counterparty: 'Kaya Kalıp',
    currency: 'TRY',
  } as const;
  const days = { issueDate: '2025-10-15', dueDate: '2026-01-12' };
  const { id, version } = await owner.call('senet.create', { ...own, ...days, amountMinor: 60_00 });
  const paid = { companyId, id, version, status: 'odendi', reason: 'Çek verildi' } as const;
  await owner.call('senet.setStatus', { ...paid, statusDate: '2026-01-15' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
});

// An endorsed cheque of 40 pays a bill of 35 entirely and leaves 20 of a bill of 60 to be paid in
// money. A bill of 5 is too small to explain the cheque, and a bill settled on another day has
// nothing to do with it.
test.each([
  ['a smaller bill', 35_00, '500'],
  ['most of a larger one', 60_00, '480'],
  ['none that is much smaller', 5_00, '495'],
  ['none of another day', 60_00, '440', '2026-01-19'],
])('an endorsed cheque pays %s', async (_, billMinor, opening, endorsedOn = '2026-01-16') => {
  const { core, owner, companyId, balance, item, cheque } = await testCash();
  await balance(500_00);
  core.setNow('2026-01-16T09:00:00.000Z');
  const { id } = await cheque({ amountMinor: 40_00 });
  const bill = await item('odeme', '2026-01-16', billMinor);
  await owner.call('cashflowItems.setStatus', { ...bill, status: 'gerceklesti' });
  // The day of the endorsement is the day on which its status is set, so the clock moves before
  // the call. In most rows it stays where it was.
  core.setNow(`${endorsedOn}T09:00:00.000Z`);
  await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'ciro_edildi' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
});

// From an invoice of 100 the cheques of the same party and day are subtracted, and only the rest
// is money: 100 − 60 = 40, or 100 − 75 = 25. A cheque of 130 leaves nothing. With an own cheque
// the company pays the rest: 500 − 40 = 460.
test.each<[string, 'alinan' | 'yazilan', string, string, number[], string, 'later'?]>([
  ['a customer’s cheque', 'alinan', 'Ege Cam', '2026-01-16', [60_00], '540'],
  ['his two cheques', 'alinan', 'Ege Cam', '2026-01-16', [35_00, 40_00], '525'],
  ['his cheque of more', 'alinan', 'Ege Cam', '2026-01-16', [130_00], '500'],
  ['an own cheque', 'yazilan', 'Ege Cam', '2026-01-16', [60_00], '460'],
  ['no cheque of another day', 'alinan', 'Ege Cam', '2026-01-15', [60_00], '600'],
  ['nor one of another firm', 'alinan', 'Ege Camcılık', '2026-01-16', [60_00], '600'],
  ['a cheque, where only the money was written', 'alinan', 'Ege Cam', '2026-01-16', [140_00], '600', 'later'],
])(
  'of an invoice that was settled with money and %s only the money moved',
  async (_, direction, counterparty, issueDate, cheques, opening, written) => {
    const { core, owner, companyId, balance, item, cheque } = await testCash();
    await balance(500_00);
    const kind = direction === 'alinan' ? 'tahsilat' : 'odeme';
    const write = () => item(kind, '2026-01-16', 100_00, { counterparty: 'Ege Cam Ltd. Şti.' });
    // In the last row the invoice is entered after the cheque and settled at once. Whoever does so
    // writes down the money that came, so its 100 count in full although a cheque of 140 exists.
    const planned = written ? null : await write();
    core.setNow('2026-01-16T09:00:00.000Z');
    for (const [index, amountMinor] of cheques.entries())
      await cheque({
        direction,
        counterparty,
        issueDate,
        amountMinor,
        chequeNo: `${index}`,
        dueDate: '2026-03-20',
      });
    const invoice = planned ?? (await write());
    await owner.call('cashflowItems.setStatus', { ...invoice, status: 'gerceklesti' });
    expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
  },
);

// The two cheques of 35 match two other open invoices exactly and belong to them, so the 100 came
// in money. Had those been cancelled before the cheques arrived, the cheques could only be for
// this one: 100 − 70 = 30.
test.each([
  ['pay no part of an invoice that was paid in money', 'bekliyor', '600'],
  ['do neither where those were cancelled since', 'iptal', '600'],
  ['pay most of it where those had been cancelled before', 'daha önce iptal', '530'],
])('two cheques for two other invoices %s', async (_, others, opening) => {
  const { core, owner, companyId, balance, item, cheque } = await testCash();
  await balance(500_00);
  const party = { counterparty: 'Ege Cam' };
  const paid = await item('tahsilat', '2026-01-16', 100_00, party);
  const planned = [
    await item('tahsilat', '2026-02-16', 35_00, party),
    await item('tahsilat', '2026-03-16', 35_00, party),
  ];
  const cancel = async () => {
    for (const one of planned) await owner.call('cashflowItems.setStatus', { ...one, status: 'iptal' });
  };
  // Whether the cancellation comes before the cheques or after the settlement is all that
  // separates the rows; a later one must not change what the cheques were for.
  if (others === 'daha önce iptal') await cancel();
  core.setNow('2026-01-16T09:00:00.000Z');
  for (const chequeNo of ['1', '2'])
    await cheque({ ...party, chequeNo, issueDate: '2026-01-16', amountMinor: 35_00, dueDate: '2026-03-20' });
  await owner.call('cashflowItems.setStatus', { ...paid, status: 'gerceklesti' });
  if (others === 'iptal') await cancel();
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
});

// One cheque may explain two settlements, one on each side. Coming in, it pays the invoice of 40,
// so no money is added; going out, it pays 40 of the 60, and only 20 leave the account.
test('a cheque that was taken for one invoice and endorsed pays most of a larger bill, too', async () => {
  const { core, owner, companyId, balance, item, cheque } = await testCash();
  await balance(500_00);
  core.setNow('2026-01-16T09:00:00.000Z');
  const party = { counterparty: 'Ege Cam', issueDate: '2026-01-16' };
  const { id } = await cheque({ ...party, amountMinor: 40_00 });
  const settle = async (kind: CashflowKind, amountMinor: number, counterparty: string) => {
    const settled = await item(kind, '2026-01-16', amountMinor, { counterparty });
    await owner.call('cashflowItems.setStatus', { ...settled, status: 'gerceklesti' });
  };
  await settle('tahsilat', 40_00, 'Ege Cam');
  await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'ciro_edildi' });
  await settle('odeme', 60_00, 'Demir');
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('480');
});

// The same customer and amount on the same day look like one receipt that was entered as a note
// and as a transfer, so 9 count once. A day apart they are two receipts: 500 + 9 + 9 = 518.
test.each([
  ['on two days are two sums', '2026-01-19', '518'],
  ['on one day are one', '2026-01-20', '509'],
])('a customer’s note and his transfer of the same amount %s', async (_, settledOn, opening) => {
  const { core, owner, companyId, balance, item } = await testCash();
  await balance(500_00);
  core.setNow('2026-01-21T09:00:00.000Z');
  const party = { counterparty: 'Ege Cam', amountMinor: 9_00 };
  const issued = { issueDate: '2025-10-20', dueDate: '2026-01-20', currency: 'TRY' } as const;
  const note = await owner.call('senet.create', {
    ...party,
    ...issued,
    companyId,
    direction: 'alacak',
    noteNo: '7',
  });
  const cashed = { status: 'tahsil_edildi', statusDate: '2026-01-20', reason: 'Tahsil' } as const;
  await owner.call('senet.setStatus', { companyId, id: note.id, version: 1, ...cashed });
  const sent = await item('tahsilat', '2026-01-19', party.amountMinor, party);
  await owner.call('cashflowItems.setStatus', { ...sent, status: 'gerceklesti', settledOn });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
});

// The cheque's 100 were noted as cashed on January 16. A balance of 600 on the 17th holds them, so
// after the bounce they come off. A balance of 500 never had them, and taking them off would count
// the loss twice.
test.each([
  ['a balance holds is taken off it', 600_00, ['karsiliksiz'], '500'],
  [
    'a balance holds is taken off it, also once the cheque was given back',
    600_00,
    ['karsiliksiz', 'iade'],
    '500',
  ],
  ['a balance holds stays, where that was noted by mistake', 600_00, ['portfoy', 'karsiliksiz'], '600'],
  ['never came to the balance is taken off nothing', 500_00, ['karsiliksiz'], '500'],
] as const)('what a bounced cheque had brought and %s', async (_, totalMinor, statuses, opening) => {
  const { core, owner, companyId, balance, cheque } = await testCash();
  await balance(500_00);
  const { id } = await cheque({ dueDate: '2026-01-16', amountMinor: 100_00 });
  core.setNow('2026-01-16T09:00:00.000Z');
  await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'tahsil_edildi' });
  core.setNow('2026-01-19T09:00:00.000Z');
  await balance(totalMinor, { balanceDate: '2026-01-17' });
  // Cashing the cheque has used version 1, so the first status here needs version 2. Passing
  // through `portfoy` revokes the cashing itself, so the 600 must have another source and stay.
  for (const [index, status] of statuses.entries())
    await owner.call('cheques.setStatus', { companyId, id, version: index + 2, status });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
});

// Whoever endorsed a cheque has to pay its holder if it bounces: 500 for the cheque and 200 for
// the protested note, beside the ordinary payment of 500, make 1.200. The cheque of 70 was never
// passed on, so nobody is owed anything for it.
test('an endorsed cheque or note that bounces is owed to its holder until a payment is entered', async () => {
  const { core, owner, repo, companyId, balance, item, cheque } = await testCash();
  await balance(1_000_00);
  await item('odeme', '2026-01-16', 500_00);
  core.setNow('2026-01-16T09:00:00.000Z');
  const { id } = await cheque({ amountMinor: 500_00 });
  await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'ciro_edildi' });
  await owner.call('cheques.setStatus', { companyId, id, version: 2, status: 'karsiliksiz' });
  const own = await cheque({ chequeNo: '2', amountMinor: 70_00 });
  await owner.call('cheques.setStatus', { companyId, id: own.id, version: 1, status: 'karsiliksiz' });
  const note = await owner.call('senet.create', {
    companyId,
    direction: 'alacak',
    noteNo: '3',
    counterparty: 'Ege',
    issueDate: '2025-12-01',
    dueDate: '2025-12-20',
    amountMinor: 200_00,
    currency: 'TRY',
  });
  const asked = { companyId, id: note.id, statusDate: '2026-01-16', reason: 'Ödenmedi' };
  await owner.call('senet.setStatus', { ...asked, version: 1, status: 'ciro_edildi' });
  await owner.call('senet.setStatus', { ...asked, version: 2, status: 'protesto' });
  const payments = async () =>
    (await owner.call('cashPlan.get', { companyId })).currencies[0]?.weeks[0]?.payments.value;
  expect(await payments()).toBe('1200');
  // Entered after the bounce and of the same amount, so it stands for the debt, which leaves the
  // first week. The equal payment that was planned before the bounce didn't do so.
  await item('odeme', '2026-02-20', 500_00);
  expect(await payments()).toBe('700');
  const paid = (description: string, amountMinor: number) =>
    addBankStatement(repo, companyId, 0, [{ rowNo: 1, txDate: '2025-12-30', description, amountMinor }]);
  // Both movements have the same amount, 200 and 3 of costs. The transfer to some firm proves
  // nothing; the text about a protested note does, and the 200 go away.
  paid('EFT Bal Ltd.', -203_00);
  expect(await payments()).toBe('700');
  paid('Protestolu senet bedeli ve masrafı', -203_00);
  expect(await payments()).toBe('500');
});

// Marking the bounced cheque as cashed is ambiguous: its holder may have got the money after all.
// So the debt of 10 vanishes, the opening isn't raised, and an issue says so.
test('an endorsed cheque that bounced and was paid after all counts as paid to its holder, until he is owed it', async () => {
  const { core, owner, companyId, balance, cheque, item } = await testCash();
  await balance(100_00);
  core.setNow('2026-01-20T09:00:00.000Z');
  const { id } = await cheque({ dueDate: '2026-01-19', amountMinor: 10_00 });
  const seen = [];
  const plan = async () => {
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    return [currencies[0]?.opening.value, closings(currencies[0], 1)?.[0], issues.length];
  };
  for (const [index, status] of (['ciro_edildi', 'karsiliksiz', 'tahsil_edildi'] as const).entries()) {
    await owner.call('cheques.setStatus', { companyId, id, version: index + 1, status });
    seen.push(await plan());
  }
  // A payment of 10 shows that the holder still has to be paid, hence the cashed money came to the
  // company: 100 + 10 = 110 at the opening, less 10 within the week.
  await item('odeme', '2026-01-22', 10_00);
  expect([...seen, await plan()]).toEqual([
    ['100', '100', 0],
    ['100', '90', 0],
    ['100', '100', 1],
    ['110', '100', 0],
  ]);
});

// 10 dollars at 43 are 430 lira, but the holder's own rate may differ a little. The rent of 432 is
// close by chance and must not count; the payment of 431 names the cheque's number and takes the
// debt's place.
test('an endorsed cheque in dollars that bounced is owed until its holder is paid in lira', async () => {
  const { owner, companyId, cheque, item, rate } = await testCash();
  rate('USD', '43');
  const { id } = await cheque({
    chequeNo: '7731',
    currency: 'USD',
    dueDate: '2026-01-12',
    amountMinor: 10_00,
  });
  await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'ciro_edildi' });
  await owner.call('cheques.setStatus', { companyId, id, version: 2, status: 'karsiliksiz' });
  const owed = async () =>
    (await owner.call('cashPlan.get', { companyId })).lines.map(({ amountMinor }) => amountMinor);
  await item('odeme', '2026-01-15', 432_00, { title: 'Kira' });
  expect(await owed()).toEqual([10_00, 432_00]);
  await item('odeme', '2026-01-15', 431_00, { title: '7731 bedeli' });
  expect(await owed()).toEqual([432_00, 431_00]);
});

// A payment due on January 7 and noted on the 12th may be in the typed balance of the 11th. A fall
// of exactly 100 proves it, and an unchanged balance rules it out. Falls of 105 or 30 leave it
// open, since other money may have moved as well: the 100 come off and `hareket_gunu_belirsiz`
// warns that they may count twice.
test.each([
  ['was due before a balance that was typed', '2026-01-07', 895_00, '795', ['hareket_gunu_belirsiz']],
  ['may hide behind what came since', '2026-01-07', 970_00, '870', ['hareket_gunu_belirsiz']],
  ['is just what that one fell by', '2026-01-07', 900_00, '900', []],
  ['was due after it', '2026-01-12', 900_00, '800', []],
  ['can’t be in a balance that stayed the same', '2026-01-07', 1_000_00, '900', []],
])(
  'what is noted as paid today and %s counts once, or is said to count twice',
  async (_, dueDate, last, opening, codes) => {
    const { core, owner, companyId, bankId, balance, item } = await testCash();
    core.setNow('2026-01-12T06:00:00.000Z');
    await balance(1_000_00, { balanceDate: '2026-01-02', bankId });
    await balance(last, { balanceDate: '2026-01-11', bankId });
    // The due date is the only hint at the real day of the payment. Where it lies after the
    // balance of January 11, that balance can't hold it, so the 100 come off without a warning.
    const { id, version } = await item('odeme', dueDate, 100_00);
    const paid = { status: 'gerceklesti', settledOn: '2026-01-12' } as const;
    await owner.call('cashflowItems.setStatus', { companyId, id, version, ...paid });
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    expect([currencies[0]?.opening.value, issues.map(({ code }) => code)]).toEqual([opening, codes]);
  },
);
