/*
 * Checks the estimated interest and commission, and their conversion into lira, against amounts
 * that can be worked out on paper. Most cases lay a few changed fields over a test product, run a
 * report for January to March 2026 and compare the entries as "date amount" strings. The tables go
 * from a single set of terms to repayments, then to earlier versions of a loan or letter; the last
 * tests add manual commissions and exchange rates.
 */
import { expect, test } from 'vitest';
import type { EngineProduct } from '../kredi/records.ts';
import { testProduct, testRate } from '../kredi/test-records.ts';
import { financingChargesReport } from './financing-charges.ts';
import { financingCostReport } from './financing-cost.ts';
import { manualCommissionReport } from './manual-commissions.ts';
import { paymentDetails, paymentMatrix } from './payment-matrix.ts';

/**
 * The day of the report lies inside the first month, so a product whose first use is later than 15
 * January yields no entries. Tests that need another end month or day override it after the
 * spread.
 */
const WINDOW = { earlierTerms: new Map(), asOf: '2026-01-15', startMonth: '2026-01', endMonth: '2026-03' };
/**
 * The start day bears no interest and the maturity does, so the loan has 11 days in January (21 to
 * 31), 28 in February and 10 in March.
 */
const LOAN = { currentRiskMinor: 360_000_00n, interestStartDate: '2026-01-20', maturityDate: '2026-03-10' };
/**
 * 360,000 at 50 per cent over 360 days is 500 a day, hence 5,500, 14,000 and 5,000 for the three
 * months.
 */
const YEARLY = { ...LOAN, interestRate: '50', ratePeriod: 'yillik', dayBasis: 360 } as const;
/**
 * Being non-cash, it raises no issue for a missing interest rate. A commission of 0.25 per cent on
 * its 200,000 is 500.
 */
const LETTER = { cashNoncash: 'gayrinakdi', currentRiskMinor: 200_000_00n } as const;

// The 3 per cent monthly rate gives 360,000 × 0.03 / 30 = 360 a day, so 11 days make 3,960.
// Monthly commissions that start on the 31st are clamped to 28 February, and none falls on the
// maturity itself. For the shortened year, 1 February to 2 May is 90 days, and 3,600 × 90 / 360 =
// 900.
test.each<[string, Partial<EngineProduct>, string[]]>([
  [
    'yearly interest runs from the day after its start',
    YEARLY,
    ['2026-01-31 5500', '2026-02-28 14000', '2026-03-10 5000'],
  ],
  [
    'a monthly rate counts thirty days',
    { ...LOAN, interestRate: '3', ratePeriod: 'aylik' },
    ['2026-01-31 3960', '2026-02-28 10080', '2026-03-10 3600'],
  ],
  [
    'an overdraft without an end bears interest until it is closed',
    {
      ...YEARLY,
      productType: 'Kredili mevduat hesabı',
      maturityDate: null,
      status: 'kapali',
      closedFrom: '2026-03-10',
    },
    ['2026-01-31 5500', '2026-02-28 14000', '2026-03-10 5000'],
  ],
  [
    'a loan that was closed on the first of a month bears interest for that day',
    { ...YEARLY, interestStartDate: '2025-12-20', status: 'kapali', closedFrom: '2026-01-01' },
    ['2026-01-01 500'],
  ],
  ['an invoice that the bank pays for its buyer lacks no commission', { ...LETTER, productType: 'DBS' }, []],
  ['a plan holds its own interest', { ...YEARLY, installmentFrequency: 'aylik' }, []],
  [
    'a monthly commission falls at each start before the maturity',
    {
      ...LETTER,
      commissionRate: '0.25',
      commissionPeriod: 'aylik',
      usedDate: '2025-12-31',
      maturityDate: '2026-03-31',
    },
    ['2026-01-31 500', '2026-02-28 500'],
  ],
  [
    'a last year that is cut short counts by its days',
    {
      ...LETTER,
      commissionAmountMinor: 3600_00n,
      commissionPeriod: 'yillik',
      dayBasis: 360,
      usedDate: '2025-02-01',
      maturityDate: '2026-05-02',
    },
    ['2026-02-01 900'],
  ],
  [
    'a letter without an end is charged for until it is closed',
    {
      ...LETTER,
      commissionRate: '3',
      commissionPeriod: 'aylik',
      commissionStartDate: '2025-03-10',
      status: 'kapali',
      closedFrom: '2026-03-10',
    },
    ['2026-01-10 6000', '2026-02-10 6000'],
  ],
  [
    'a loan that was closed cost its interest until then',
    { ...YEARLY, status: 'kapali', closedFrom: '2026-02-10' },
    ['2026-01-31 5500', '2026-02-10 5000'],
  ],
  ['one that is still to be used costs nothing yet', { ...YEARLY, usedDate: '2026-01-20' }, []],
  ['a loan without a rate', LOAN, ['faiz_orani_eksik']],
  ['a company card without one', { ...LOAN, productType: 'Şirket kredi kartı' }, []],
  ['a rate without an amount', { ...YEARLY, currentRiskMinor: null }, ['maliyet_tutari_eksik']],
])('%s', (_, fields, expected) => {
  // Entries and issue codes are compared as one list, so a case that expects just a code also
  // proves that nothing was charged, and a case that expects just amounts proves that no issue was
  // raised.
  const { entries, issues } = financingCostReport({ ...WINDOW, products: [testProduct(fields)] });
  expect([
    ...entries.map(({ dueDate, amount }) => `${dueDate} ${amount}`),
    ...issues.map(({ code }) => code),
  ]).toEqual(expected);
});

// After 120,000 is paid back, 240,000 bears 333.33 a day. February then has 10 days at 500 and 18
// at the lower amount, 5,000 + 6,000 = 11,000. The day of payment still counts at the old debt.
test.each<[bigint, string[], string?]>([
  [120_000_00n, ['2026-01-31 5500', '2026-02-28 11000', '2026-03-10 3333.33']],
  [360_000_00n, ['2026-01-31 5500', '2026-02-10 5000']],
  // It stays open, and its bank takes the month's interest at the month's end.
  [360_000_00n, ['2026-01-31 5500', '2026-02-28 5000'], 'Rotatif kredi'],
])('what was paid back, %s kuruş on 10 February, bears no more interest', (amountMinor, expected, type) => {
  // The payment is matched by product id, so "p" has to be the id that testProduct gives by
  // default.
  const payments = [
    { id: '1', productId: 'p', paidDate: '2026-02-10', amountMinor, status: 'gecerli' },
  ] as const;
  const { entries } = financingCostReport({
    ...WINDOW,
    products: [testProduct({ ...YEARLY, ...(type && { productType: type }) })],
    payments,
  });
  expect(entries.map(({ dueDate, amount }) => `${dueDate} ${amount}`)).toEqual(expected);
});

// The extended loan costs 500 a day up to 10 March and 250 for the ten days after it, together
// 7,500. The correction brings no new date, so 180,000 at 25 per cent, 125 a day, replaces the old
// terms from the start.
test.each<[string, Partial<EngineProduct>, string[]]>([
  [
    'a new risk and a new rate count from their dates',
    {
      currentRiskMinor: 180_000_00n,
      riskDate: '2026-02-10',
      interestRate: '25',
      interestStartDate: '2026-02-20',
    },
    // Ten days of 500, ten of 250 and eight of 125.
    ['2026-01-31 5500', '2026-02-28 8500', '2026-03-10 1250'],
  ],
  [
    'a loan that is extended at another rate keeps the old one until its old maturity',
    { interestRate: '25', maturityDate: '2026-03-20', updatedAt: '2026-03-10T09:00:00Z' },
    ['2026-01-31 5500', '2026-02-28 14000', '2026-03-20 7500'],
  ],
  [
    'one whose record names the day of its renewal cost its interest before it',
    {
      interestRate: '25',
      interestStartDate: '2026-03-10',
      usedDate: '2026-03-10',
      maturityDate: '2026-03-20',
      updatedAt: '2026-03-10T09:00:00Z',
    },
    ['2026-01-31 5500', '2026-02-28 14000', '2026-03-20 7500'],
  ],
  [
    'a correction holds for the whole time',
    { currentRiskMinor: 180_000_00n, interestRate: '25' },
    ['2026-01-31 1375', '2026-02-28 3500', '2026-03-10 1250'],
  ],
])('%s', (_, change, expected) => {
  // The map holds the earlier versions under the product's id, while the product itself is the
  // newest one.
  const before = testProduct({ ...YEARLY, riskDate: '2026-01-20' });
  const { entries } = financingCostReport({
    ...WINDOW,
    products: [{ ...before, ...change }],
    earlierTerms: new Map([['p', [before]]]),
  });
  expect(entries.map(({ dueDate, amount }) => `${dueDate} ${amount}`)).toEqual(expected);
});

// The first term, 1 January to 2 March, has 60 days: 3,600 × 60 / 360 = 600. The 31 days to 2
// April cost 310, or 210 for 21 days when the renewal starts on 12 March.
test.each<[string, Partial<EngineProduct>, Partial<EngineProduct>, string[]]>([
  [
    'a year begins anew',
    { commissionAmountMinor: 3600_00n, commissionPeriod: 'yillik', dayBasis: 360 },
    {},
    ['2026-01-01 600', '2026-03-02 310'],
  ],
  [
    'months go on at their new rate',
    { commissionRate: '0.25', commissionPeriod: 'aylik' },
    { commissionRate: '0.3' },
    ['2026-01-01 500', '2026-02-01 500', '2026-03-01 500', '2026-04-01 600'],
  ],
  [
    'a renewal that begins later is charged from its own day',
    { commissionAmountMinor: 3600_00n, commissionPeriod: 'yillik', dayBasis: 360 },
    { usedDate: '2026-03-12' },
    ['2026-01-01 600', '2026-03-12 210'],
  ],
])('a letter that is extended keeps the commission that it paid: %s', (_, terms, change, expected) => {
  const before = testProduct({ ...LETTER, ...terms, usedDate: '2026-01-01', maturityDate: '2026-03-02' });
  // The record changes on the old maturity, which makes this an extension and not a correction of
  // the first term.
  const product = { ...before, ...change, maturityDate: '2026-04-02', updatedAt: '2026-03-02T09:00:00Z' };
  // The window reaches past the new maturity, so that maturity and not the last month ends the
  // charges.
  const { entries } = financingCostReport({
    ...WINDOW,
    endMonth: '2026-05',
    products: [product],
    earlierTerms: new Map([['p', [before]]]),
  });
  expect(entries.map(({ dueDate, amount }) => `${dueDate} ${amount}`)).toEqual(expected);
});

/**
 * Amounts are in minor units: 75_50n is 75.50. Company, bank and year are the same for all rows.
 */
const commission = (id: string, currency: string, month: number, amountMinor: bigint) => ({
  id,
  currency,
  month,
  amountMinor,
  companyId: 'c',
  bankId: 'b',
  year: 2026,
  description: null,
});
const rateTable = [testRate('USD', '2026-01-15', '40')];

// The second loan has no interest rate, so it adds an issue and no entry; this is what turns the
// totals partial. The dollar loan gives 24,500 × 40 = 980,000 lira, and the commission adds 75.50.
test('a rate that serves many entries stays one rate; what is left out makes the totals partial', () => {
  const products = [testProduct({ ...YEARLY, currency: 'USD' }), testProduct({ ...LOAN, id: 'rateless' })];
  const { totals, entries, months } = financingChargesReport({
    ...WINDOW,
    products,
    rateTable,
    manualCommissions: [commission('m', 'TRY', 2, 75_50n)],
  });
  expect(
    [totals.total, totals.converted, totals.commission].map(({ value, status }) => `${value} ${status}`),
  ).toEqual(['980075.5 kismi', '980000 kismi', '75.5 kismi']);
  expect(
    totals.total.sources.filter(({ kind }) => kind === 'kur').map(({ amount }) => String(amount)),
  ).toEqual(['40']);
  // February joins both kinds of charge: 14,000 × 40 + 75.50.
  expect(paymentMatrix(entries, ['c'], months).totalTry.map(({ value }) => String(value))).toEqual([
    '220000',
    '560075.5',
    '200000',
  ]);
  // The capitals, with their dotted İ, must still find the title "Manuel komisyon", and the
  // interest entry of that month must not match.
  expect(
    paymentDetails(entries, products, { month: '2026-02', query: 'MANUEL KOMİSYON' }, {}).items,
  ).toHaveLength(1);
});

test('one missing rate leaves no lira series at all, but a zero needs none', () => {
  // April lies after the window, so the dollar amount counts in "after": 12 × 40 = 480.
  const report = (amountMinor: bigint) =>
    manualCommissionReport({
      ...WINDOW,
      rateTable,
      rows: [commission('a', 'USD', 4, 12_00n), commission('b', 'EUR', 1, amountMinor)],
    });
  expect(report(5_00n)).toMatchObject({
    missingCurrencies: ['EUR'],
    tryEquivalent: { months: {}, after: { value: null } },
  });
  expect(String(report(0n).tryEquivalent.after.value)).toBe('480');
});

// The rate row is dated with the report day in both runs, so the value stays 2,000 × 51 = 102,000
// and just its status changes once January is past.
test('what an earlier month cost in dollars is an estimate at today’s rate', () => {
  const lira = (asOf: string) => {
    const rows = [commission('a', 'USD', 1, 2_000_00n)];
    const report = manualCommissionReport({
      ...WINDOW,
      asOf,
      rateTable: [testRate('USD', asOf, '51')],
      rows,
    });
    return `${report.tryEquivalent.total.value} ${report.tryEquivalent.total.status}`;
  };
  expect([lira('2026-01-20'), lira('2026-07-20')]).toEqual(['102000 kesin', '102000 tahmini']);
});
