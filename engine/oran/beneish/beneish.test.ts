/*
 * Checks the score, its indices, the accruals and the zones on small round amounts that can be
 * worked out by hand. Each case starts from two equal years and changes only what it is about, so
 * a changed result can be traced to one amount.
 */
import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { computeBeneish, zoneOf } from './compute.ts';
import type { BeneishPeriod } from './period.ts';
import { indexOf } from './variables.ts';

/**
 * The base year: a gross margin of 40%, debts of 30% of assets, and a profit equal to the default
 * cash flow, so that accruals are zero.
 */
const period = (fields: Partial<BeneishPeriod> = {}): BeneishPeriod => ({
  label: '2025',
  months: 12,
  estimated: false,
  depreciationNote: null,
  sources: {},
  receivables: D(100),
  sales: D(1000),
  cogs: D(600),
  currentAssets: D(500),
  ppe: D(300),
  totalAssets: D(1000),
  depreciation: D(30),
  sga: D(100),
  currentLiabilities: D(200),
  longTermDebt: D(100),
  netProfit: D(50),
  ...fields,
});
const score = (current: Partial<BeneishPeriod>, operatingCashflow: number | null = 50, before = {}) =>
  computeBeneish({
    current: period(current),
    comparative: period(before),
    comparativeReason: '',
    operatingCashflow: operatingCashflow === null ? null : D(operatingCashflow),
    operatingCashflowSources: [],
    operatingCashflowNote: null,
    operatingCashflowEstimated: false,
  });

// Every index is 1 and the accruals are 0, which leaves the baseline alone and nothing to name as
// a driver.
test('a company without change has the neutral score of the published model', () => {
  const { score: figure, neutralBaseline, drivers } = score({});
  expect([figure.value, figure.status, neutralBaseline, drivers]).toEqual([
    D('-2.48'),
    'kesin',
    D('-2.48'),
    [],
  ]);
});

// Both years bring the same source with 1000; it must appear once and without the amount.
test('the sources of the score name no amount that two years or several indices add up to', () => {
  const sources = { sales: [{ kind: 'tablo', id: 'NET_SATIS', label: 'Net Satışlar', amount: D(1000) }] };
  expect(score({ sources }, 50, { sources }).score.sources).toEqual([
    { kind: 'tablo', id: 'NET_SATIS', label: 'Net Satışlar' },
  ]);
});

// By row: 0.2 / 0.1, 5 / 2.5, 31 / 11 and 0.6 / 0.3.
test.each([
  ['receivables grow', { receivables: D(200) }, 'DSRI', '2'],
  ['the margin falls', { cogs: D(800) }, 'GMI', '2'],
  ['depreciation slows', { depreciation: D(10), ppe: D(300) }, 'DEPI', '2.818182'],
  ['debt grows', { currentLiabilities: D(500) }, 'LVGI', '2'],
])('an index rises when %s', (_, current, code, value) => {
  expect(score(current).variables.find((one) => one.code === code)?.value).toEqual(D(value));
});

// A profit of 50 without cash is 0.05 of assets in six months, so 0.1 in twelve, and only an
// estimate.
test('half a year’s accruals count for a year; without a cash flow there is no score', () => {
  expect(score({ months: 6 }, 0).accrual.figure).toMatchObject({ value: D('0.1'), status: 'tahmini' });
  expect(score({}, 80).accrual.text).toContain('faaliyet nakdi net kârı karşılıyor');
  expect(score({ netProfit: D(-50) }, 80).accrual.text).toContain('dönem zararına karşın faaliyetler 80');
  expect(score({}, null)).toMatchObject({ available: false, zone: null });
});

// Zero after zero counts as no change, while a rise from zero has no index.
test('a ratio that was zero is never divided by, and thresholds belong to the lower zone', () => {
  expect(indexOf(D(0), D(0), '')).toMatchObject({ value: D(1) });
  expect(indexOf(D(1), D(0), '').value).toBeNull();
  expect(['-1.77', '-1.78', '-2.22'].map((value) => zoneOf(D(value)))).toEqual([
    'YUKSEK',
    'SINIRDA',
    'DUSUK',
  ]);
});
