/*
 * Checks the tax risk signals and, for the restriction on financing expense, also the compliance
 * test that judges the same books. Small trial balances are built as maps from account code to
 * balance, debits positive and credits negative, and they sum to zero. They go straight into the
 * run, or first into a balance sheet where the compliance tests need one. Expectations look at
 * levels, statuses and fragments of the Turkish messages, so rewording a message can break a test
 * here.
 */
import { expect, test } from 'vitest';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { runComplianceTests } from '../compliance.ts';
import { runTaxRisk } from './run.ts';

test('a trial balance of zeros raises no risk', () => {
  // The accounts exist but hold nothing, so assets, debts and equity are all zero. Ratios over
  // such totals must not end up as a high or middling risk.
  const lines = ['102', '320', '500'].map((accountCode, rowNo) => ({
    rowNo,
    accountCode,
    accountName: '',
    debitBalance: ZERO,
    creditBalance: ZERO,
  }));
  const { items } = runTaxRisk({ lines }, [], '2026-01-01');
  expect(items.filter(({ riskLevel }) => riskLevel === 'YUKSEK' || riskLevel === 'ORTA')).toEqual([]);
});

test('without an expense of finance nothing is restricted', () => {
  // Gives the financing signal's level for a base set of balances plus the ones under test. No
  // parameters are passed, so the level must come out without a rate.
  const levelWith = (balances: Record<string, number>) =>
    runTaxRisk(
      { lines: trialBalance({ 102: 900, 320: -700, 500: -100, ...balances }) },
      [],
      '2026-01-01',
    ).items.find(({ code }) => code === 'FINANSMAN_GIDER_KISITI')?.riskLevel;
  // Both cases end in a profit of 100, so equity is 200 against debts of 700 in each. Only the 10
  // on account 660 differs, which shows that the expense and not the ratio raises the level.
  expect([levelWith({ 600: -100 }), levelWith({ 600: -110, 660: 10 })]).toEqual(['DUSUK', 'YUKSEK']);
});

test('closed accounts don’t say that nothing was spent on finance', () => {
  const { items } = runTaxRisk({ lines: trialBalance({ 102: 900, 320: -700, 590: -200 }) }, [], '2026-01-01');
  const signal = items.find(({ code }) => code === 'FINANSMAN_GIDER_KISITI');
  // The lookahead refuses a " 0,00" anywhere in the text. With the profit already on 590, a zero
  // expense would be a claim the books can't support, so the text must ask for the trial balance
  // from before the closing entries.
  expect(signal?.recommendation).toMatch(/^(?!.* 0,00).*kapanış kayıtlarından önceki mizan/);
});

/**
 * Sales of 900 with 1200 still in stock and no cost of sales. The apparent profit is 900 − 120 −
 * 80 = 700, which lifts equity to 1100, above debts of 1000. The restriction would seem not to
 * apply only because the costs are missing.
 */
const TRADER = {
  102: 300,
  120: 400,
  153: 1200,
  190: 200,
  632: 120,
  660: 80,
  320: -1000,
  500: -400,
  600: -900,
};
/**
 * Drops both expenses so that a case can put the same 200 back on other accounts and still
 * balance.
 */
const { 632: _, 660: __, ...WITHOUT_EXPENSES } = TRADER;

// Once 600 moves from stock to cost of sales, profit falls to 100 and equity to 500, so debts of
// 1000 exceed it for certain. In the last case the capital of 1400 covers the debts without any
// profit, so the compliance test can answer although the signal stays an estimate.
test.each([
  ['before the cost of sales is booked', TRADER, 'HESAPLANAMADI', 'tahmini'],
  ['with costs that wait on class 7', { ...WITHOUT_EXPENSES, 770: 120, 660: 80 }, 'HESAPLANAMADI', 'tahmini'],
  ['with the cost of sales', { ...TRADER, 153: 600, 621: 600 }, 'DIKKAT', 'kesin'],
  ['of an income statement alone', { 600: -900, 621: 600, 660: 80, 690: 220 }, 'HESAPLANAMADI', 'eksik'],
  ['with an equity that needs no profit', { ...TRADER, 102: 1300, 500: -1400 }, 'UYGUN', 'tahmini'],
])('the restriction on financing %s', (_name, balances, status, certainty) => {
  const lines = trialBalance(balances);
  const period = { lines, sheet: buildBalanceSheet(lines) };
  const tests = runComplianceTests(period, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
  expect(tests.find(({ code }) => code === 'FGK')?.status).toBe(status);
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
  const signal = items.find(({ code }) => code === 'FINANSMAN_GIDER_KISITI');
  expect(signal?.figure.status).toBe(certainty);
  // The remark on missing costs must appear with estimates and stay away from the other
  // certainties.
  expect(signal?.message.includes('henüz kaydedilmemiş')).toBe(certainty === 'tahmini');
});

// Equity is −100 against debts of 800 in both cases, so the restriction could apply. Open accounts
// prove that no financing expense was booked; after closing, the loss sits on 591 and a zero
// proves nothing.
test.each([
  ['open', { 102: 700, 320: -800, 500: -100, 600: -200, 621: 400 }, 'UYGUN'],
  ['closed', { 102: 700, 320: -800, 500: -100, 591: 200 }, 'DIKKAT'],
])(
  'without an expense for finance nothing is restricted where the accounts are %s',
  (_, balances, status) => {
    const lines = trialBalance(balances);
    const period = { lines, sheet: buildBalanceSheet(lines) };
    const tests = runComplianceTests(period, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
    expect(tests.find(({ code }) => code === 'FGK')?.status).toBe(status);
  },
);

test('what closed books had spent on finance is restricted as before their closing', () => {
  // Accounts with a zero balance but 60 on both sides are what closing entries leave behind. The
  // expense has to be read from these turnovers, not from the balances.
  const closed = trialBalance({ 660: 0, 690: 0 }).map((line) => ({
    ...line,
    debitTotal: D(60),
    creditTotal: D(60),
  }));
  const lines = [...trialBalance({ 102: 700, 320: -800, 500: -100, 591: 200 }), ...closed];
  const period = { lines, sheet: buildBalanceSheet(lines) };
  const tests = runComplianceTests(period, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
  // Debts of 800 against equity of −100 give a share capped at 100%, so the expected 6,00 is a
  // tenth of the whole 60.
  expect(tests.find(({ code }) => code === 'FGK')?.resultText).toContain('finansman gideri 6,00');
});

test('interest on thin capital is refused once', () => {
  // Income of 400 less 340 and 60 leaves no profit, so equity is 100 while the partner has lent
  // 700. Part of the 60 interest is refused in full as interest on thin capital.
  const lines = trialBalance({ 102: 800, 331: -700, 500: -100, 600: -400, 621: 340, 661: 60 });
  const period = { lines, sheet: buildBalanceSheet(lines) };
  const found = runComplianceTests(period, DEFAULT_LEGAL_PARAMETERS, '2025-06-30').find(
    ({ code }) => code === 'FGK',
  );
  // The figure becomes an upper bound, and the last detail line tells the reader to take the
  // refused interest out first.
  expect(found?.resultText).toContain('en çok');
  expect(found?.detailLines.at(-1)).toContain('11/1-b');
});

test('a capital that only a profit without its costs makes good is not certain', () => {
  // Equity is 500 − 300 + 700 = 900 with the uncosted profit, but only 200 of the 500 capital
  // without it. The absence of a loss therefore hangs on a profit that may vanish once the 900 of
  // stock is costed.
  const lines = trialBalance({ 102: 400, 120: 100, 153: 900, 320: -500, 500: -500, 580: 300, 600: -700 });
  const loss = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-06-30').items.find(
    ({ code }) => code === 'SERMAYE_KAYBI',
  );
  expect(loss).toMatchObject({
    figure: { status: 'tahmini' },
    message: expect.stringContaining('henüz kaydedilmemiş'),
  });
});

// The affiliate owes 100 in both cases, on 232 or on 133. The first has no claim on partners, and
// its level must still not hide the loan in the message.
test.each([
  [{ 102: 400, 232: 100, 500: -500 }, 'VERI_YOK'],
  [{ 102: 200, 131: 200, 133: 100, 500: -500 }, 'YUKSEK'],
])('a loan to an affiliate is told, whether partners owe or not: %j', (balances, riskLevel) => {
  const { items } = runTaxRisk({ lines: trialBalance(balances) }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(items.find(({ code }) => code === 'ORTAKLARDAN_ALACAKLAR')).toMatchObject({
    riskLevel,
    message: expect.stringContaining('bağlı ortaklıklardan alacak 100,00 ₺'),
  });
});

test('what an owner draws from his own firm bears no interest', () => {
  // The same 500 on account 131 would count as a partner's debt in a company; the company type
  // alone takes it out of scope.
  const lines = trialBalance({ 131: 500, 500: -500 });
  const { items } = runTaxRisk({ lines, companyType: 'SAHIS' }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(items.find(({ code }) => code === 'ORTAKLARDAN_ALACAKLAR')?.valueText).toBe('Kapsam dışı');
});

test('a result that lacks its costs is none, and says so', () => {
  // The 200 waits on 770 while 1200 of stock has no cost of sales against it, so no result may be
  // shown as a profit or a loss.
  const lines = trialBalance({ ...WITHOUT_EXPENSES, 770: 200 });
  const loss = runTaxRisk({ lines }, [], '2025-06-30').items.find(({ code }) => code === 'ZARAR_BEYANI');
  expect(loss).toMatchObject({ riskLevel: 'VERI_YOK', message: expect.stringContaining('maliyet aktarımı') });
});

test.each([
  [false, 'DUSUK', /kapanmadığı/],
  [true, 'ORTA', /üst üste/],
])('only a year’s loss is declared: %s', (closesYear, riskLevel, message) => {
  // Income of 100 against 200 of spending is a loss of 100 in both cases. Only the flag for the
  // end of the fiscal year changes the level and the wording.
  const lines = trialBalance({ 102: 400, 500: -500, 600: -100, 770: 200 });
  const loss = runTaxRisk({ lines, closesYear }, [], '2027-01-31').items.find(
    ({ code }) => code === 'ZARAR_BEYANI',
  );
  expect(loss).toMatchObject({ riskLevel, message: expect.stringMatching(message) });
});

test('what a builder spends on his one long job is no loss, and restricts no interest that he hasn’t paid', () => {
  // Costs on 170 and progress payments on 350 belong to a job that runs on, and no income is
  // booked yet. The 200 on 770 must not read as a loss, and debts of 1300 over equity of 200
  // restrict nothing without a financing expense.
  const lines = trialBalance({ 102: 400, 170: 900, 350: -1300, 500: -200, 770: 200 });
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2026-12-31');
  const found = ['ZARAR_BEYANI', 'FINANSMAN_GIDER_KISITI'].map((code) =>
    items.find((one) => one.code === code),
  );
  expect(found).toMatchObject([
    { riskLevel: 'DUSUK', message: expect.stringContaining('zarar değildir') },
    { valueText: 'Kapsam dışı' },
  ]);
});

/**
 * A positive amount is drawn by the partner and becomes a debit, a negative one is paid back and
 * becomes a credit. Amounts are turned into hundredths of a lira.
 */
const movement = (txDate: string, lira: number) => ({
  accountCode: '131.01',
  accountName: 'Ortak',
  txDate,
  debitMinor: Math.max(lira, 0) * 100,
  creditMinor: Math.max(-lira, 0) * 100,
});
/**
 * The partner holds 700,000 for 305 days and repays it on the last day. The closing balance is
 * zero, so only dated movements reveal the interest due.
 */
const REPAID = {
  startDate: '2025-01-01',
  endDate: '2025-12-31',
  movements: [movement('2025-03-01', 700_000), movement('2025-12-31', -700_000)],
};

/**
 * `moved` becomes the turnover on both sides of the partner's account, `owed` its closing balance,
 * and `interest` the income booked on 642.
 */
interface Drawn {
  moved: number;
  owed?: number;
  interest: number;
  ledger: typeof REPAID | null;
  /** The trial balance tells them of its other accounts. */
  turnovers?: boolean;
}
// Zero turnover on the partner's account proves nothing unless other accounts do show turnovers.
// Without a ledger, a sum repaid within the year can't be dated, hence the missing data. Booked
// interest of 9000 against 254.948,63 due doesn't lower the level, while 200,000 does although it
// falls short of the full amount.
test.each<[name: string, drawn: Drawn, level: string, text: RegExp]>([
  ['untouched', { moved: 0, interest: 0, ledger: null, turnovers: true }, 'DUSUK', /bulgu yok/],
  ['repaid without a ledger', { moved: 700_000, interest: 0, ledger: null }, 'VERI_YOK', /anlaşılmaz/],
  ['named by balances alone', { moved: 0, interest: 0, ledger: null }, 'VERI_YOK', /anlaşılmaz/],
  ['repaid', { moved: 700_000, interest: 0, ledger: REPAID }, 'ORTA', /01\.03\.2025.*254\.948,63/],
  ['repaid with a token', { moved: 700_000, interest: 9000, ledger: REPAID }, 'ORTA', /254\.948,63/],
  [
    'repaid with interest',
    { moved: 700_000, interest: 200_000, ledger: REPAID },
    'DUSUK',
    /200\.000,00.*kaydedilmiş/,
  ],
  [
    'owed with interest',
    { moved: 0, owed: 700_000, interest: 200_000, ledger: null },
    'DUSUK',
    /kaydedilmiş/,
  ],
  ['owed with a token', { moved: 0, owed: 700_000, interest: 9000, ledger: null }, 'ORTA', /adat faizi/],
])(
  'what partners drew is measured: %s',
  (_name, { moved, owed = 0, interest, ledger, turnovers }, level, text) => {
    // Cash absorbs the interest and the debt, so the books balance in each case. One lira of sales
    // and one of cost cancel out, and an interest of zero adds no 642 line at all.
    const lines = trialBalance({
      102: 4_000_000 + interest - owed,
      '131.01': owed,
      500: -4_000_000,
      ...(interest && { 642: -interest }),
      600: -1,
      621: 1,
    }).map((line) => ({
      ...line,
      ...(line.accountCode === '642' && { accountName: 'Ortaklardan adat faizi' }),
      ...(turnovers && line.accountCode === '102' && { debitTotal: D(5_000_000), creditTotal: D(1_000_000) }),
      ...(line.accountCode === '131.01' && { debitTotal: D(moved), creditTotal: D(moved) }),
    }));
    // A null ledger stands for a firm whose partner movements aren't known, so the signal has only
    // the trial balance to go by.
    const { items } = runTaxRisk({ lines, partnerYear: ledger }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
    const item = items.find(({ code }) => code === 'ORTAKLARDAN_ALACAKLAR');
    expect([item?.riskLevel, item?.message]).toEqual([level, expect.stringMatching(text)]);
  },
);

test('what one partner has lent hides nothing that another has drawn', () => {
  // The two sub-accounts cancel to zero at the level of 131, so netting them would hide the 50
  // drawn.
  const lines = trialBalance({ 102: 100, '131.01': 50, '131.02': -50, 500: -100 });
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  // Reading the first item also checks the order, as graver signals come first.
  expect(items[0]).toMatchObject({ code: 'ORTAKLARDAN_ALACAKLAR', detail: { tutar: '50.00' } });
});

test('a partner who has drawn more than he lent is told, though his account is one of debts', () => {
  // Account 331 normally carries a credit; its debit of 50 means that the partner owes the firm.
  const lines = trialBalance({ 102: 100, '331.01': 50, 500: -150 });
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(items[0]).toMatchObject({ code: 'ORTAKLARDAN_ALACAKLAR', detail: { tutar: '50.00' } });
});

test('VAT that the last month has not netted yet is carried on, too', () => {
  // The carried 100 plus input VAT of 300 less output VAT of 50 gives 350, though account 190
  // alone shows only 100.
  const lines = trialBalance({ 102: 1000, 190: 100, 191: 300, 391: -50, 500: -1350 });
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(items.find(({ code }) => code === 'DEVREDEN_KDV')?.valueText).toContain('350,00 ₺');
});
