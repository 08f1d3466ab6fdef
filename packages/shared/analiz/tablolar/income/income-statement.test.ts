/*
 * Feeds small trial balances through buildIncomeStatement and the functions that read the same
 * accounts, and checks amounts, certainty and the notes shown to the user. Balances are written by
 * account code, a debit as a positive and a credit as a negative number, while the statement shows
 * income as positive and costs as negative. A figure is 'kesin' as long as nothing casts doubt on
 * it and 'tahmini' once it carries a note. Many expectations are exact Turkish wording, so a
 * change of a message breaks them as surely as a change of a rule.
 */
import { expect, test } from 'vitest';
import { D, decimalText } from '../../../money/decimal.ts';
import { buildBalanceSheet } from '../balance/build.ts';
import { netResultFromBalance } from '../balance/net-result.ts';
import { trialBalance } from '../testing/trial-balance.ts';
import { buildIncomeStatement, incomeLine, salesAndCostOfSales } from './build.ts';
import { checkIncomeBalanceConsistency } from './consistency.ts';
import { ebitOf } from './ebit.ts';
import { finansmanGideri } from './finance-expense.ts';

type Balances = Readonly<Record<string, number | string>>;

/**
 * Drops the three characters of 'GT.' from each code and turns decimals into plain numbers, so
 * that a whole statement compares with one literal. Zero rows stay in.
 */
const amountsOf = (balances: Balances) =>
  Object.fromEntries(
    buildIncomeStatement(trialBalance(balances)).lines.map(({ itemCode, amount }) => [
      itemCode.slice(3),
      Number(decimalText(amount)),
    ]),
  );

test('a whole income statement from its accounts', () => {
  const balances = {
    600: -1000,
    610: 50,
    621: 600,
    632: 100,
    642: -30,
    656: 20,
    660: 40,
    679: -15,
    689: 5,
    691: 46,
  };
  // The totals run down the rows: 1000 − 50 = 950, − 600 = 350, − 100 = 250, + 30 − 20 − 40 = 220,
  // + 15 − 5 = 230, − 46 = 184.
  expect(amountsOf(balances)).toEqual({
    BRUT_SATIS: 1000,
    SATIS_IND: -50,
    NET_SATIS: 950,
    SMM: -600,
    BRUT_KAR: 350,
    FAAL_GID: -100,
    FAAL_KAR: 250,
    DIGER_GELIR: 30,
    DIGER_GIDER: -20,
    FIN_GIDER: -40,
    OLAGAN_KAR: 220,
    OD_GELIR: 15,
    OD_GIDER: -5,
    DONEM_KARI: 230,
    VERGI: -46,
    NET_KAR: 184,
  });
  // Finance expense and tax provision are positive here, though their rows hold −40 and −46.
  const statement = buildIncomeStatement(trialBalance(balances));
  expect(statement).toMatchObject({
    available: true,
    financeExpense: D(40),
    taxProvision: D(46),
    netProfit: D(184),
    estimated: false,
    netProfitReliable: true,
    warnings: [],
  });
  expect(statement.lines.every(({ figure }) => figure.status === 'kesin')).toBe(true);
  // A total cites the rows that it adds up, in statement order, not the accounts beneath them: 250
  // + 30 − 20 − 40 = 220.
  expect(incomeLine(statement, 'GT.OLAGAN_KAR')?.figure.sources).toMatchObject([
    { kind: 'tablo', id: 'GT.FAAL_KAR', amount: D(250) },
    { id: 'GT.DIGER_GELIR' },
    { id: 'GT.DIGER_GIDER' },
    { id: 'GT.FIN_GIDER', amount: D(-40) },
  ]);
});

test('a profit is an estimate while an adjustment for inflation waits on 698', () => {
  const statement = buildIncomeStatement(trialBalance({ 600: -1000, 621: 600, 698: 250 }));
  expect(statement.profitEstimateNote).toContain('698 250,00 ₺ borç');
  // The open 250 on 698 has no row of its own. Operating profit comes before the place where it
  // could matter and stays certain; the profit of the period doesn't.
  const statuses = ['GT.FAAL_KAR', 'GT.DONEM_KARI'].map((code) => incomeLine(statement, code)?.figure.status);
  expect(statuses).toEqual(['kesin', 'tahmini']);
});

// Closing accounts can be caught halfway. With 1000 already on 690 and 621 still open, class 6
// alone would show a loss of 600, so no statement is better than that one. In the case of
// unfinished works 770 and 771 cancel out, which leaves no cost to show either.
test.each<[string, Balances, string]>([
  ['closed', { 100: 5, 600: 0, 621: 0, 590: -5 }, 'kapatılmış'],
  ['closed but for its tax provision', { 100: 139, 690: -185, 691: 46 }, 'kapatılmış'],
  ['closed on the side of its income', { 100: 400, 690: -1000, 621: 600 }, 'kapatılmış'],
  ['closed as far as 692', { 100: 5, 600: 0, 692: -5 }, 'kapatılmış'],
  ['that of a company before its first sale', { 100: 60, 770: 40, 500: -100 }, 'bilançoda dönem zararıdır'],
  [
    'that of unfinished works which took all costs',
    { 170: 60, 350: -100, 102: 40, 770: 40, 771: -40 },
    'giderler de süren işlere',
  ],
  ['without income accounts', { 100: 5, 500: -5 }, 'gelir ve gider hesabı (6. sınıf) yok'],
])('a trial balance that is %s gives no income statement', (_, balances, reason) => {
  const statement = buildIncomeStatement(trialBalance(balances));
  expect(statement).toMatchObject({ available: false, lines: [], reason: expect.stringContaining(reason) });
});

test('open cost accounts count where they belong, and all that follows is an estimate', () => {
  // 740 gives 10 to the cost of sales, 760 with 770 and 771 gives 50 + 5 − 5 = 50 to operating
  // expenses, 780 gives 10 to finance, and 791 tells no purpose, so its 20 gets a row of its own.
  // Profit is 1000 − 10 − 50 − 20 − 10 = 910, the same as cash of 1010 less capital of 100.
  const balances = {
    100: 1010,
    500: -100,
    600: -1000,
    621: 0,
    740: 10,
    760: 50,
    770: 5,
    771: -5,
    780: 10,
    791: 20,
  };
  const lines = trialBalance(balances);
  const statement = buildIncomeStatement(lines);
  const shown = statement.lines.filter(({ amount, isTotal }) => !isTotal && !amount.isZero());
  expect(shown.map(({ itemCode, amount, figure }) => [itemCode, Number(amount), figure.status])).toEqual([
    ['GT.BRUT_SATIS', 1000, 'kesin'],
    ['GT.SMM', -10, 'tahmini'],
    ['GT.FAAL_GID', -50, 'tahmini'],
    ['GT.YANSITILMAMIS', -20, 'tahmini'],
    ['GT.FIN_GIDER', -10, 'tahmini'],
  ]);
  // The range 750–772 is the fixed label of the target, not the span of the accounts found, which
  // are 760, 770 and 771.
  expect(incomeLine(statement, 'GT.FAAL_GID')?.figure.note).toBe(
    'Tutarın 50,00 ₺ kısmı yansıtılmamış 750–772 faaliyet gideri bakiyesinden dağıtıldı (tahmini).',
  );
  expect(incomeLine(statement, 'GT.YANSITILMAMIS')?.figure.note).toMatch(/^Yansıtılmamış 791 bakiyesinden/);
  // Net sales stand above the first row with an open cost, and a total is only in doubt through
  // rows before it.
  expect(incomeLine(statement, 'GT.NET_SATIS')?.figure.status).toBe('kesin');
  expect(statement).toMatchObject({ estimated: true, unreflectedCosts: D(20), netProfit: D(910) });
  expect(salesAndCostOfSales(lines)).toEqual({ netSales: D(1000), costOfSales: D(10) });
  // The balance sheet must reach the same result from the same lines, with class 7 still open.
  expect(netResultFromBalance(buildBalanceSheet(lines), lines).value).toEqual(statement.netProfit);
});

/**
 * Repeats the wording that totalNote gives a broken cost chain; both have to change together.
 */
const NOT_CARRIED = 'Dönem sonu maliyet aktarımı yapılmadığı için bu kâr büyüklüğü gerçeği yansıtmaz.';

// Flags left out mean false, and a missing note means that gross profit is certain. An open 770
// leaves gross profit alone because it enters further down, whereas an open 740 is part of the
// cost of sales. Accounts 791 and 797 add up to the 450 that gross profit is said to lack.
test.each<[string, Balances, { broken?: boolean; periodic?: boolean; note?: string | RegExp }]>([
  [
    'costs were never carried to the cost of sales',
    { 600: -1000, 710: 800 },
    { broken: true, note: NOT_CARRIED },
  ],
  [
    'periodic inventory lacks its closing entry',
    { 600: -1000, 153: 300 },
    { periodic: true, note: /1\.000,00 ₺ net satış ve stok hesaplarında \(150–153\) 300,00 ₺ bakiye/ },
  ],
  ['a returned cost is a cost of sales', { 600: -1000, 620: -5, 153: 300 }, {}],
  ['a service company has neither costs nor stock', { 600: -1000 }, {}],
  ['an office has yet to carry over its costs, which changes no profit', { 600: -1000, 770: 400 }, {}],
  [
    'a cleaning firm has yet to carry over its wages',
    { 600: -1000, 740: 400, 770: 50 },
    { note: /dağıtımı içerdiği/ },
  ],
  [
    'an office keeps its costs by their kind',
    { 600: -1000, 791: 400, 797: 50 },
    { note: /450,00 ₺ giderin/ },
  ],
  ['a producer does so, too', { 600: -1000, 790: 300, 791: 400 }, { broken: true, note: NOT_CARRIED }],
  [
    'what a work over several years costs isn’t carried to it yet',
    { 600: -1000, 740: 400, 350: -900 },
    { broken: true, note: NOT_CARRIED },
  ],
  [
    'a builder of several years repairs something beside',
    { 600: -1000, 770: 400, 740: 900, 741: -900, 170: 900, 350: -1200 },
    {},
  ],
  [
    'flats are sold while their cost still stands in the building',
    { 600: -1000, 770: 400, 170: 900 },
    { broken: true, note: NOT_CARRIED },
  ],
])('profit is marked where %s', (_, balances, { broken = false, periodic = false, note }) => {
  const statement = buildIncomeStatement(trialBalance(balances));
  expect(statement).toMatchObject({
    maliyetZinciriKopuk: broken,
    netProfitReliable: !broken,
    periodicInventory: periodic,
  });
  // The note on the whole statement belongs to these two states alone. Costs that are merely
  // spread or of unknown purpose mark the rows, not the statement.
  expect(statement.profitEstimateNote !== null).toBe(broken || periodic);
  const profit = incomeLine(statement, 'GT.BRUT_KAR')?.figure;
  expect(profit?.status).toBe(note ? 'tahmini' : 'kesin');
  expect(profit?.note ?? '').toMatch(note ?? '');
});

test.each([
  [
    'a restaurant’s food waits to be carried over',
    { 600: -6500, 153: 240, 740: 3900, 770: 900 },
    2460,
    false,
  ],
  [
    'a repairer’s goods are uncounted, but for some that he gave back',
    { 600: -6500, 153: 2460, 740: 90 },
    60,
    true,
  ],
  ['what a kitchen makes may still be there', { 600: -6500, 150: 240, 710: 2460, 720: 900 }, 2460, true],
])('where %s, is the profit in doubt', (_, balances, issued, inDoubt) => {
  // Balances alone don't tell what left the stock, so each 15x account gets the issued amount as
  // its credit turnover, and the debit turnover is set to keep the balance. With 240 left and 2460
  // issued, 2700 was received. By the rule of issuedToCosts, 2460 is above a quarter of that and
  // fits into the open 3900, but 60 out of 2520 is too little to prove an issue.
  const lines = trialBalance(balances).map((line) => {
    const creditTotal = line.accountCode.startsWith('15') ? D(issued) : line.creditBalance;
    return {
      ...line,
      creditTotal,
      debitTotal: line.debitBalance.minus(line.creditBalance).plus(creditTotal),
    };
  });
  expect(buildIncomeStatement(lines).profitEstimateNote !== null).toBe(inDoubt);
});

test('a shop is told to count its goods, not to carry over what it never made', () => {
  const noteOf = (balances: Balances) => buildIncomeStatement(trialBalance(balances)).profitEstimateNote;
  // The lookahead fails if 710 occurs anywhere in the text: a shop without production costs
  // mustn't be sent through the production accounts.
  expect(noteOf({ 600: -1000, 153: 300, 770: 50 })).toMatch(/^(?!.*710).*153'ten 621'e/);
  expect(noteOf({ 600: -1000, 153: 300, 710: 50 })).toContain('710 → 151/152 → 620');
});

test.each<[string, Balances, number, string]>([
  [
    '7/B',
    { 660: 40, 797: 100 },
    40,
    'Finansman gideri = 660 + 661 (7/B: gider çeşitleri 79x ile izlenir, 797 eklenmez).',
  ],
  [
    '7/A, carried over',
    { 660: 40, 780: 100, 781: -100 },
    40,
    'Finansman gideri = 660 + 661 + (780 − 781) (7/A: yansıtılan tutar bir kez sayılır).',
  ],
  [
    '7/A, still open',
    { 660: 40, 780: 100 },
    140,
    'Finansman gideri = 660 + 661 + (780 − 781) (7/A: yansıtılan tutar bir kez sayılır); 780 hesabında 66 grubuna henüz yansıtılmamış tutar da dahildir.',
  ],
  ['no cost accounts', { 661: 7 }, 7, 'Finansman gideri = 660 + 661.'],
])('finance expense under %s', (_, balances, value, note) => {
  // An amount carried from 780 to 66x counts once: 40 + (100 − 100) = 40, but 40 + 100 = 140 while
  // it is open. Under 7/B the 100 on 797 stays out.
  expect(finansmanGideri(trialBalance(balances)).figure).toMatchObject({ value: D(value), note });
});

test('earnings before interest and tax need both parts', () => {
  const base = { profitBeforeTax: D(10), financeExpense: D(5) };
  expect(ebitOf(base)).toEqual(D(15));
  expect(ebitOf({ base, extras: { profitBeforeTax: D(20) } })).toEqual(D(25));
  // A null in the extras doesn't erase the base: 10 + 5 is still 15. Only a part that is missing
  // altogether gives null.
  expect(ebitOf({ base, extras: { profitBeforeTax: null } })).toEqual(D(15));
  expect(ebitOf({ financeExpense: D(5) })).toBeNull();
});

test('the net profit is compared with the result in the balance sheet', () => {
  const statement = buildIncomeStatement(trialBalance({ 600: -1000 }));
  const compare = (result: string) => checkIncomeBalanceConsistency(statement, D(result));
  // A difference of 0.40 is let pass, one of 100 isn't.
  expect(compare('1000.40')?.consistent).toBe(true);
  expect(compare('900')).toEqual({
    consistent: false,
    message:
      'Gelir tablosu net kârı 1.000,00 ₺ ile bilançodaki dönem sonucu 900,00 ₺ uyuşmuyor (fark 100,00 ₺; gelir tablosu tarafı daha büyük); 590/591 ve 6-7’li hesapları kontrol edin.',
  });
  expect(compare('2000')?.message).toContain('bilanço tarafı daha büyük');
  expect(checkIncomeBalanceConsistency(statement, null)).toBeNull();
  // Without a statement there is nothing to compare, so the answer is null rather than a mismatch
  // between zero and 5.
  expect(checkIncomeBalanceConsistency(buildIncomeStatement([]), D(5))).toBeNull();
});
