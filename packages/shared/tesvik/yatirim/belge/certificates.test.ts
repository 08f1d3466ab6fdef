/*
 * Checks the figures and warning levels of investment certificates and of export permits (DİİB).
 * Most cases start from one complete base record, change a few fields and compare only the fields
 * named in the expectation. Every evaluation is given its own date, 1 June 2026, so the results
 * don't depend on the day the tests run. The remaining tests cover the pieces in between: which
 * spendings count, how they are listed as sources and how days are counted.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '../../../money/decimal.ts';
import { certificateLife } from '../../../vergi/tesvik/certificate-life.ts';
import { daysLeftFigure } from '../deadline.ts';
import { type DiibEvaluationInput, evaluateDiib } from './diib.ts';
import { type CertificateEvaluationInput, evaluateCertificate } from './evaluate.ts';
import { effectiveTags, type SpendingRecord, spendingSources } from './spendings.ts';

/**
 * The id is the amount as text, so spendings in one list need different amounts to keep distinct
 * ids. Without tags the list is empty, which makes a spending that counts for no support.
 */
const spending = (amount: number, ...tags: SpendingRecord['tags']): SpendingRecord => ({
  id: String(amount),
  spentOn: '2026-03-01',
  amount: D(amount),
  description: null,
  tags,
});

/**
 * The base plans 1,000,000 at a rate of 0.3, a contribution of 300,000, with nothing spent or
 * used. The changes are spread last so that they win.
 */
const evaluate = (changes: Partial<CertificateEvaluationInput>) =>
  evaluateCertificate({
    id: 'c',
    certificateNo: 'B1',
    startDate: null,
    endDate: '2028-01-01',
    status: 'aktif',
    investment: D(1_000_000),
    contributionRate: D('0.3'),
    discountRate: D('0.6'),
    carriedUse: ZERO,
    ledgerUse: ZERO,
    spendings: [],
    asOf: '2026-06-01',
    ...changes,
  });

// In the first case only the 400,000 tagged `vergi` earns a contribution, 400,000 × 0.3 = 120,000,
// while realisation counts both spendings: 490,000 of 1,000,000 is 0.49. With only a `kdv`
// spending the pool stays the planned 300,000. Use adds up from both sources, 70,000 + 31,000 =
// 101,000, and leaves 199,000; using 300,001 of 300,000 leaves zero, not minus one.
test.each<[string, Partial<CertificateEvaluationInput>, object]>([
  [
    'of what was spent',
    { spendings: [spending(400_000, 'vergi'), spending(90_000, 'kdv')] },
    {
      poolBasis: 'hak_edilen',
      contributionPool: { value: D(120_000), status: 'kesin' },
      realization: { value: D('0.49') },
    },
  ],
  [
    'as planned until then',
    { spendings: [spending(90_000, 'kdv')] },
    { poolBasis: 'planlanan', contributionPool: { value: D(300_000), status: 'tahmini' } },
  ],
  [
    'unknown without an amount',
    { investment: ZERO },
    { poolBasis: 'bilinmiyor', contributionPool: { value: null }, remaining: { value: null } },
  ],
  [
    'less all that was used',
    { carriedUse: D(70_000), ledgerUse: D(31_000) },
    { used: { value: D(101_000) }, remaining: { value: D(199_000) }, level: 'iyi' },
  ],
  ['never below zero', { carriedUse: D(300_001) }, { remaining: { value: ZERO }, level: 'risk' }],
])('the contribution is %s', (_, changes, expected) => {
  expect(evaluate(changes)).toMatchObject(expected);
});

test('a spending counts from the day of the application to that of the completion', () => {
  // The completion visa comes before the end date, so the test shows that the visa closes the
  // period.
  const life = certificateLife({
    certificate: {
      status: 'aktif',
      issueDate: null,
      revisionDate: null,
      endDate: '2027-12-31',
      completionVisaDate: '2027-03-01',
    },
    appliedOn: '2026-02-01',
    transferDate: null,
    events: [],
  });
  // The days on either side of both limits, so that a shift by one day at either end would show.
  const counted = ['2026-01-31', '2026-02-01', '2027-03-01', '2027-03-02'].map(
    (day) => effectiveTags(day, ['vergi'], life).length,
  );
  expect(counted).toEqual([0, 1, 1, 0]);
  // The untagged 5 is reported as excluded but still belongs to the total: 5 + 7 = 12.
  const { excludedSpending, spendingTotal } = evaluate({ spendings: [spending(5), spending(7, 'kdv')] });
  expect([excludedSpending.value, spendingTotal.value]).toEqual([D(5), D(12)]);
});

test('a long list of spendings ends in one source for the rest', () => {
  const sources = (spendings: SpendingRecord[]) =>
    spendingSources(spendings).map(({ label, amount }) => [label, amount?.toNumber()]);
  // Amounts 1 to 12, so each line can be recognised by its amount.
  const twelve = Array.from({ length: 12 }, (_, index) => spending(index + 1, 'vergi'));
  // Ten spendings keep a line of their own; the slice shows the tenth and the closing line, which
  // adds up 11 + 12 = 23.
  expect(sources(twelve).slice(9)).toEqual([
    ['Harcama 01.03.2026', 10],
    ['… ve 2 harcama kaydı daha', 23],
  ]);
  // A record that already sums 40 spendings has no single date to show. It joins the closing line
  // even in a short list, and counts there as 40, not as one.
  const addedUp = { ...spending(500, 'vergi'), count: 40 };
  expect(sources([addedUp, spending(7)])).toEqual([
    ['Harcama 01.03.2026', 7],
    ['… ve 40 harcama kaydı daha', 500],
  ]);
});

test('the days left are counted past the end, and missing without one', () => {
  const days = (endDate: string | null) => daysLeftFigure(endDate, '2026-06-01', 'DİİB').value?.toNumber();
  // The end day itself is 0 and the day after it −1. An impossible date such as month 13 is
  // treated like a missing one.
  expect([
    days('2026-06-02'),
    days('2026-06-01'),
    days('2026-05-31'),
    days(null),
    days('2026-13-01'),
  ]).toEqual([1, 0, -1, undefined, undefined]);
  // The same passed end date is a risk for an active certificate and harmless for a completed one.
  expect(evaluate({ endDate: '2026-05-31' }).level).toBe('risk');
  expect(evaluate({ endDate: '2026-05-31', status: 'tamamlandi' }).level).toBe('iyi');
});

// The base case: 1,000 − 400 leaves 600 over the 30 days to 1 July, so 20 a day; 400 of 1,000 is
// 0.4 and 300 of 400 is 0.75. The other cases each move one or two fields to reach another branch.
test.each<[string, Partial<DiibEvaluationInput>, object]>([
  [
    'the rest is spread over the days left',
    {},
    {
      remainingExport: { value: D(600) },
      requiredDailyExport: { value: D(20) },
      exportRealization: { value: D('0.4') },
      importUsage: { value: D('0.75') },
      level: 'risk',
    },
  ],
  [
    'a fulfilled one is calm to its last day',
    { exportActual: D(1_200), endDate: '2026-06-01' },
    { remainingExport: { value: ZERO }, requiredDailyExport: { value: ZERO }, level: 'iyi' },
  ],
  [
    'an unknown commitment has no remainder',
    { exportCommitment: ZERO },
    { remainingExport: { value: null }, exportRealization: { value: null }, level: 'dikkat' },
  ],
  [
    'its last day needs all of the rest',
    { endDate: '2026-06-01' },
    { requiredDailyExport: { value: D(600) } },
  ],
  [
    'after its end there is no day left',
    { endDate: '2026-05-31' },
    { requiredDailyExport: { notCalculable: true }, level: 'risk' },
  ],
  ['a cancelled one leaves its imports to be taxed', { status: 'iptal' }, { level: 'risk' }],
  [
    'a cancelled one without imports leaves nothing',
    { status: 'iptal', importActual: ZERO },
    { level: 'iyi' },
  ],
  [
    'one that was closed before all of it says what may be taxed',
    { status: 'kapatildi' },
    { level: 'dikkat' },
  ],
  [
    'one that was closed after all of it is over',
    { status: 'kapatildi', exportActual: D(1_000) },
    { level: 'iyi' },
  ],
])('of an export commitment, %s', (_, changes, expected) => {
  // Open, with an unfulfilled commitment and imports already made, so that a change of status
  // alone is enough to reach the tax warnings.
  const permit: DiibEvaluationInput = {
    id: 'd',
    certificateNo: 'D1',
    currency: 'USD',
    importCommitment: D(400),
    importActual: D(300),
    exportCommitment: D(1_000),
    exportActual: D(400),
    startDate: null,
    endDate: '2026-07-01',
    status: 'acik',
    asOf: '2026-06-01',
  };
  expect(evaluateDiib({ ...permit, ...changes })).toMatchObject(expected);
});
