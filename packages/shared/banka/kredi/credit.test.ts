/*
 * Checks what a product still owes beside what counts as its current risk, which parts of a
 * repayment plan are left, and which complaint costsError raises first. The same payments go into
 * the first two, so that their effect on a plain product and on a plan can be compared. The cost
 * cases need no payments, since they look at the terms alone.
 */
import { expect, test } from 'vitest';
import { currentRisk } from '../risk/current-risk.ts';
import { costsError } from './cost-terms.ts';
import { PLAIN_LABELER } from './labeler.ts';
import type { EngineProduct, ProductPayment } from './records.ts';
import { remaining, remainingPayments, unknownPayment } from './remaining.ts';
import { testInstallment, testProduct } from './test-records.ts';

const TODAY = '2026-01-15';
/**
 * Only the first two lower the plain product's amount: 1000 - 110 - 230 = 660. The third is
 * cancelled, the fourth belongs to another product, and the fifth is tied to an instalment.
 */
const PAYMENTS: ProductPayment[] = [
  { id: '1', productId: 'p', paidDate: '2025-12-01', amountMinor: 110_00n, status: 'gecerli' },
  { id: '2', productId: 'p', paidDate: '2026-01-05', amountMinor: 230_00n, status: 'gecerli' },
  { id: '3', productId: 'p', paidDate: '2026-01-06', amountMinor: 70_00n, status: 'iptal' },
  { id: '4', productId: 'other', paidDate: '2026-01-06', amountMinor: 19_00n, status: 'gecerli' },
  {
    id: '5',
    productId: 'p',
    installmentId: 'i',
    paidDate: '2026-01-06',
    amountMinor: 41_00n,
    status: 'gecerli',
  },
];

// The last two columns are what remains and the current risk, each with its status. With a risk
// date of 5 January the payment of that same day still counts, so 1000 - 230 = 770; the used
// amount takes off both payments, 900 - 340 = 560.
test.each<[string, Partial<EngineProduct>, string, string]>([
  ['all payments lower a risk without a date', { currentRiskMinor: 1000_00n }, '660 kesin', '660 kesin'],
  [
    'those before the risk date are in it already',
    { currentRiskMinor: 1000_00n, riskDate: '2026-01-05' },
    '770 kesin',
    '770 kesin',
  ],
  [
    'the used amount stands in, whatever the risk date',
    { usedAmountMinor: 900_00n, riskDate: '2026-01-10' },
    '560 tahmini',
    '560 tahmini',
  ],
  ['nothing remains below zero', { usedAmountMinor: 300_00n }, '0 kesin', '0 tahmini'],
  [
    'a maturity of today is not past',
    { currentRiskMinor: 1000_00n, maturityDate: TODAY },
    '660 kesin',
    '660 kesin',
  ],
  [
    'past its maturity it is owed, but no current risk',
    { currentRiskMinor: 1000_00n, maturityDate: '2026-01-14' },
    '660 kesin',
    '0 kesin',
  ],
  ['without an amount nothing is zero', {}, 'null eksik', 'null eksik'],
  [
    'a plan that is lacking, after payments on the loan itself',
    { currentRiskMinor: 1000_00n, installmentFrequency: 'aylik' },
    'null eksik',
    '660 kesin',
  ],
])('%s', (_, fields, rest, risk) => {
  const product = testProduct(fields);
  const figures = [remaining(product, [], PAYMENTS, PLAIN_LABELER), currentRisk(product, TODAY, PAYMENTS)];
  expect(figures.map(({ value, status }) => `${value} ${status}`)).toEqual([rest, risk]);
  // unknownPayment has something to say exactly where remaining finds no value.
  expect(unknownPayment(product, [], PLAIN_LABELER) !== null).toBe(rest === 'null eksik');
});

test('a plan leaves the unpaid parts of its instalments, in the order of their dates', () => {
  // Out of order on purpose, as the result must be sorted by date.
  const plan = [
    testInstallment(3, '2026-03-31', 430_00n),
    testInstallment(1, '2026-01-31', 410_00n, 410_00n),
    testInstallment(2, '2026-02-28', 420_00n, 150_25n),
  ];
  const items = remainingPayments(
    testProduct({ installmentFrequency: 'aylik' }),
    plan,
    PAYMENTS,
    PLAIN_LABELER,
  );
  // 420 - 150.25 leaves 269.75, so the payments passed in take nothing more off. The settled first
  // instalment is gone from the list but still in the count of 3.
  expect(items.map((item) => [item.seqNo, item.count, String(item.remaining), item.partiallyPaid])).toEqual([
    [2, 3, '269.75', true],
    [3, 3, '430', false],
  ]);
});

/**
 * A case that names maturityDate after spreading this overrides it: 2026-01-01 then equals the
 * interest start, which is refused.
 */
const DATED = { interestStartDate: '2026-01-01', maturityDate: '2026-07-01' };

// Each case must get past the earlier checks for its own complaint to be the one returned. The
// second has no commission start and passes because the date of use stands in.
test.each<[Partial<EngineProduct>, string]>([
  [{ interestRate: '1000', ratePeriod: 'aylik', ...DATED }, ''],
  [
    { commissionRate: '2', commissionPeriod: 'aylik', usedDate: '2026-01-01', maturityDate: '2026-07-01' },
    '',
  ],
  [{ interestRate: 'kırk' }, 'geçerli bir sayı'],
  [{ interestRate: '1000.01' }, '0–1000'],
  [{ commissionRate: '0', commissionAmountMinor: 0n }, 'birlikte girilemez'],
  [{ commissionRate: '100.5' }, 'en fazla %100'],
  [{ interestRate: '40' }, 'aylık mı yıllık mı'],
  [{ commissionRate: '1', commissionPeriod: 'yillik', ...DATED }, '(360 veya 365)'],
  [{ commissionAmountMinor: 500_00n }, 'Komisyon dönemini'],
  [
    { interestRate: '40', ratePeriod: 'yillik', dayBasis: 365, ...DATED, maturityDate: '2026-01-01' },
    'Faiz başlangıcı vade',
  ],
  [{ commissionAmountMinor: 500_00n, commissionPeriod: 'tek_sefer' }, 'Tek seferlik'],
  [
    { commissionRate: '1', commissionPeriod: 'tek_sefer', commissionDate: '2026-07-02', ...DATED },
    'vadesinden sonra olamaz',
  ],
])('cost terms, case %#', (fields, complaint) => {
  const error = costsError(testProduct(fields));
  // Any string includes an empty one, so a case without a complaint compares the whole error with
  // ''; otherwise it would pass whatever was returned.
  expect(complaint ? error.includes(complaint) : error).toBe(complaint ? true : '');
});
