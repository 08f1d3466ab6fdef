/*
 * Checks the ratios from trial balances up to the evaluation of a whole snapshot. Most tests start
 * from one small company, change a few accounts, and let the real statement builders produce the
 * snapshot, so they cover the path from account to result and not just the division. `snapshotOf`
 * and `ratiosOf` do that work; later tests build sheets or extended snapshots directly. Expected
 * values can be recalculated by hand from the balances.
 */
import { expect, test } from 'vitest';
import { findBand, resolveBand } from '../analiz/bands.ts';
import {
  buildExtendedSnapshot,
  extendedSources,
  statementLineValues,
} from '../analiz/snapshot/extended-snapshot.ts';
import { snapshotFromStatements } from '../analiz/snapshot/ratio-snapshot.ts';
import { buildBalanceSheet } from '../analiz/tablolar/balance/build.ts';
import { buildIncomeStatement } from '../analiz/tablolar/income/build.ts';
import { trialBalance } from '../analiz/tablolar/testing/trial-balance.ts';
import { D, decimalText } from '../money/decimal.ts';
import { cashWarningsOf } from './advanced/cash-quality.ts';
import {
  analyseCurrentRatioExcess,
  computeCurrentRatio,
  currentRatioAsLibraryResult,
  currentRatioFromSnapshot,
} from './current-ratio.ts';
import { evaluateAll } from './evaluate-all.ts';
import { resultBandCode } from './evaluation/result.ts';
import {
  ALL_RATIO_DEFS,
  computeExtendedRatios,
  computeRatioLibrary,
  EXTENDED_RATIO_DEFS,
  type LibraryInput,
} from './library/library.ts';

/**
 * Account code to balance, debit positive and credit negative. The balances of a company add up to
 * zero, so a test that changes one account has to change another by the same amount.
 */
type Balances = Readonly<Record<string, number>>;

/** Net sales 3.650, costs 2.920: ten a day and eight a day. */
const COMPANY = {
  102: 200,
  120: 600,
  153: 400,
  253: 1050,
  257: -250,
  300: -200,
  320: -320,
  400: -480,
  500: -635,
  600: -3650,
  621: 2920,
  632: 265,
  660: 100,
};

/**
 * The net profit is handed over as null when there is no income statement, which keeps a missing
 * result apart from a profit of zero.
 */
function snapshotOf(balances: Balances, periodMonths = 12) {
  const lines = trialBalance(balances);
  const income = buildIncomeStatement(lines);
  return snapshotFromStatements(
    buildBalanceSheet(lines),
    income,
    income.available ? income.netProfit : null,
    {
      periodMonths,
      lines,
    },
  );
}

/**
 * Results by code. `months` is split off because it shapes the snapshot and is no input of the
 * library.
 */
function ratiosOf(
  balances: Balances,
  { months = 12, ...input }: Partial<LibraryInput> & { months?: number } = {},
) {
  const current = snapshotOf(balances, months);
  const flags = { previous: null, incomeAvailable: current.netSales !== null, estimated: false };
  // `input` is spread last, so a test can replace the flags and even the current snapshot.
  return new Map(computeRatioLibrary({ current, ...flags, ...input }).map((result) => [result.code, result]));
}

test('the ratios of a company', () => {
  // Rounded to three places for comparison; a null value stays null instead of becoming 0.
  const values = [...ratiosOf(COMPANY)].map(([code, { value }]) => [
    code,
    value && Number(decimalText(value.toDecimalPlaces(3))),
  ]);
  // Receivables of 600 at ten a day give 60 days, stock of 400 at eight a day 50, payables of 320
  // at eight a day 40, and the cash cycle is 60 + 50 − 40 = 70. Interest cover is 465 / 100. The
  // last five are null because no previous period and no cash flow were given.
  expect(Object.fromEntries(values)).toEqual({
    ASIT_TEST: 1.538,
    NAKIT_ORANI: 0.385,
    NIS: 680,
    BORC_AKTIF: 0.5,
    OZKAYNAK_ORANI: 0.5,
    BORC_OZKAYNAK: 1,
    KV_BORC_PAYI: 0.52,
    FIN_BORC_AKTIF: 0.34,
    DURAN_DEVAMLI_SERMAYE: 0.541,
    FAIZ_KARSILAMA: 4.65,
    DSO: 60,
    DIO: 50,
    DPO: 40,
    NAKIT_DONUSUM: 70,
    AKTIF_DEVIR: 1.825,
    OZKAYNAK_DEVIR: 3.65,
    DURAN_DEVIR: 4.563,
    BRUT_MARJ: 0.2,
    FAALIYET_MARJ: 0.127,
    NET_MARJ: 0.1,
    ROA: 0.183,
    ROE: 0.365,
    SATIS_BUYUME: null,
    AKTIF_BUYUME: null,
    OZKAYNAK_BUYUME: null,
    NAKIT_KALITESI: null,
    FAAL_NAKIT_KVYK: null,
  });
  // The set would be smaller than the sum if two ratios, core or extended, shared a code.
  expect(new Set([...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].map(({ code }) => code)).size).toBe(
    28 + EXTENDED_RATIO_DEFS.length,
  );
  expect(ALL_RATIO_DEFS).toHaveLength(28);
});

/**
 * The same balances, but as a period of six months; as the previous period it shows which
 * comparisons survive a different length.
 */
const half = snapshotOf(COMPANY, 6);

// Each row holds a title, a ratio code, the balances, extra input and the part of the result to
// check. Where `half` is the previous period, amounts of twelve and six months can't be compared,
// so margins get no previous value and sales growth gets a reason. Total assets are a balance and
// still compare: (3.000 − 2.000) / 2.000 = 0,5. In the loss row the net profit is 5 − 9 = −4, and
// that reason wins over the missing cash flow.
test.each<[string, string, Balances, Partial<LibraryInput>, object]>([
  [
    'no income statement',
    'AKTIF_DEVIR',
    { 100: 5, 500: -5 },
    {},
    { status: 'INSUFFICIENT_DATA', missing: 'gelir tablosu yok' },
  ],
  [
    'costs that never reached the cost of sales',
    'BRUT_MARJ',
    { 100: 5, 600: -5 },
    { netProfitReliable: false },
    { status: 'INSUFFICIENT_DATA', value: null },
  ],
  [
    'negative equity',
    'ROE',
    { 100: 5, 320: -20, 580: 20, 600: -5 },
    {},
    { status: 'NOT_CALCULABLE', missing: 'özkaynaklar sıfır veya negatif', figure: { notCalculable: true } },
  ],
  [
    'a loss without a cash flow',
    'NAKIT_KALITESI',
    { 100: 5, 500: -9, 600: -5, 632: 9 },
    {},
    { status: 'NOT_CALCULABLE', missing: 'dönem net kârı sıfır veya negatif' },
  ],
  [
    'no stock',
    'DIO',
    { 100: 5, 600: -5 },
    {},
    {
      notApplicable: { reason: 'İşletmede dönem sonu stok bulunmuyor.' },
      band: null,
      figure: {
        note: 'Stokta Kalma Süresi bu işletmede uygulanmaz: İşletmede dönem sonu stok bulunmuyor.',
        missing: [],
      },
    },
  ],
  [
    'interest that stands on a cost account by kind',
    'FAIZ_KARSILAMA',
    { 100: 5, 600: -9, 621: 3, 797: 1 },
    {},
    { status: 'INSUFFICIENT_DATA', missing: 'finansman giderleri eksik' },
  ],
  [
    'interest of which a part stands there',
    'FAIZ_KARSILAMA',
    { 100: 5, 600: -9, 621: 2, 661: 1, 797: 1 },
    {},
    { status: 'INSUFFICIENT_DATA', missing: 'finansman giderleri eksik' },
  ],
  [
    'sales out of stock without their cost',
    'BRUT_MARJ',
    { 100: 5, 153: 4, 600: -9 },
    { previous: half },
    { value: D(1), prevValue: null, band: { band: 'KABUL' } },
  ],
  [
    'a margin over a longer period',
    'BRUT_MARJ',
    COMPANY,
    { previous: half },
    { value: D('0.2'), prevValue: null, band: { band: 'KABUL' } },
  ],
  ['growth without a past', 'AKTIF_BUYUME', COMPANY, {}, { missing: 'önceki dönem verisi yok' }],
  [
    'growth of sales over a longer period',
    'SATIS_BUYUME',
    COMPANY,
    { previous: half },
    { missing: 'önceki dönemin uzunluğu bu dönemden farklı' },
  ],
  [
    'growth of a balance',
    'AKTIF_BUYUME',
    { ...COMPANY, 102: 1200, 500: -1635 },
    { previous: half },
    { value: D('0.5') },
  ],
])('%s: %s', (_, code, balances, input, expected) => {
  // Fields that a row doesn't name are not checked; a code without a result fails the match.
  expect(ratiosOf(balances, input).get(code)).toMatchObject(expected);
});

test('a derived result makes estimates only of the ratios that use it, open costs of those that use the costs', () => {
  const statusOf = (balances: Balances) => {
    const ratios = ratiosOf(balances, { estimated: true });
    return ['NAKIT_ORANI', 'NIS', 'DIO', 'OZKAYNAK_ORANI', 'BRUT_MARJ'].map(
      (code) => ratios.get(code)?.status,
    );
  };
  // Equity contains the period's result and the gross margin rests on the income statement, so
  // these two are estimates in both cases.
  const rest = ['ESTIMATED', 'ESTIMATED'];
  expect(statusOf(COMPANY)).toEqual(['CALCULATED', 'CALCULATED', 'CALCULATED', ...rest]);
  // Moves 20 of the cost of sales to a cost account that is still open. The total stays the same,
  // but the days of stock divide by those costs and become an estimate too.
  expect(statusOf({ ...COMPANY, 621: 2900, 730: 20 })).toEqual([
    'CALCULATED',
    'CALCULATED',
    'ESTIMATED',
    ...rest,
  ]);
});

test('an interim period counts for a year where the ratio needs one, and says so', () => {
  // Profit 365 × 12 / 6 = 730 over equity of 1.000 gives 0,73; `periodValue` keeps the 0,365 of
  // the half year.
  const ratios = ratiosOf(COMPANY, { months: 6 });
  expect(ratios.get('ROE')).toMatchObject({
    value: D('0.73'),
    annualized: true,
    periodValue: D('0.365'),
    numerator: { label: 'Dönem net kârı (yıllıklandırılmış, 6 aylık tutar × 12 / 6)', value: D(730) },
    figure: { status: 'tahmini' },
  });
  // The same sales in half the time are twenty a day, so receivables of 600 last 30 days.
  expect(ratios.get('DSO')?.value).toEqual(D(30));
  // The property must be absent, not just false.
  expect(ratios.get('NET_MARJ')).not.toHaveProperty('annualized');
});

test('days are estimated while the last month of their period goes on', () => {
  // The snapshot is replaced through `input` to mark its length as unfinished.
  const ratios = ratiosOf(COMPANY, { current: { ...snapshotOf(COMPANY, 6), open: { length: 'bitmedi' } } });
  const codes = ['DSO', 'NAKIT_DONUSUM', 'CARI_ORAN', 'NAKIT_ORANI'];
  // Undefined for `CARI_ORAN`, which the library doesn't compute. The cash ratio uses balances
  // alone and doesn't depend on the length of the period.
  expect(codes.map((code) => ratios.get(code)?.status)).toEqual([
    'ESTIMATED',
    'ESTIMATED',
    undefined,
    'CALCULATED',
  ]);
});

test('a value on a bound belongs to the band that starts there', () => {
  const [current] = ALL_RATIO_DEFS;
  if (!current) throw new Error('no current ratio');
  expect(resolveBand(current, D('1.5'))?.band).toBe('IYI');
  expect(resolveBand(current, D('1.499999'))?.band).toBe('KABUL');
  // Each band must begin where the one before it ends, and the first must be open below, so scales
  // have neither gaps nor overlaps. A ratio without bands passes with nothing to check.
  for (const { code, bands } of [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS])
    for (const [index, band] of bands.entries()) expect(band.min, code).toBe(bands[index - 1]?.max ?? null);
});

test('profitability without bands is measured against the previous period', () => {
  // The difference in sales is also put on account 102, which keeps the previous balance sheet in
  // balance.
  const bandAgainst = (previousSales: number, inflation?: string) => {
    const previous = snapshotOf({ ...COMPANY, 102: 200 + previousSales - 3650, 600: -previousSales });
    const result = ratiosOf(COMPANY, { previous, inflation: inflation ? D(inflation) : null }).get('ROE');
    return result && resultBandCode(result);
  };
  // The current ROE is 0,365. Previous sales of 3.600 mean 315 / 950 = 0,332, so it rose; 3.650
  // gives the same value; 3.700 means 415 / 1.050 = 0,395, so it fell.
  expect([bandAgainst(3600), bandAgainst(3650), bandAgainst(3700)]).toEqual(['IYI', 'KABUL', 'ZAYIF']);
  // A return of 36,5 percent stays below inflation of 40 percent, which turns the improvement into
  // `KRITIK`.
  expect(bandAgainst(3600, '0.4')).toBe('KRITIK');
});

test('the current ratio tells what separates it from its good band', () => {
  const sheet = buildBalanceSheet(trialBalance({ 102: 40, 120: 80, 320: -100, 500: -20 }));
  const ratio = computeCurrentRatio(sheet);
  // Current assets of 120 over debts of 100 give 1,2. To reach 1,5, the assets must grow to 150,
  // so by 30, or the debts shrink to 120 / 1,5 = 80, so by 20. There is no excess to release below
  // 2,5.
  expect(ratio).toMatchObject({
    value: D('1.2'),
    band: { band: 'KABUL' },
    netWorkingCapital: D(20),
    composition: [
      { groupCode: '10', amount: D(40) },
      { groupCode: '12', amount: D(80) },
    ],
    targets: {
      assetIncreaseToGood: '30',
      liabilityDecreaseToGood: '20',
      assetReleaseFromExcess: null,
      goodBandFloor: '1.5',
    },
  });
  // The second argument is the previous ratio: 1,2 − 1 = 0,2.
  expect(currentRatioAsLibraryResult(ratio, { value: D(1) })).toMatchObject({
    numerator: { value: D(120), sources: [{ id: 'AKTIF.DONEN' }] },
    change: D('0.2'),
  });
  // Debts of zero leave no ratio, yet the working capital of 50 and the floor of the good band are
  // still given.
  const debtFree = currentRatioFromSnapshot({ donen: D(50), kvyk: D(0) }, null, false);
  expect(debtFree).toMatchObject({
    status: 'NOT_CALCULABLE',
    netWorkingCapital: D(50),
    targets: { goodBandFloor: '1.5' },
  });
  expect(currentRatioAsLibraryResult(debtFree).missing).toBe('kısa vadeli yabancı kaynak sıfır veya negatif');
});

test.each([
  ['cash', { 102: 300, 153: 700 }, 'nakit_fazlasi'],
  ['stock and receivables', { 102: 5, 120: 500, 153: 495 }, 'donusum_kalitesi'],
  ['long-term money', { 102: 5, 191: 995 }, 'finansman_yapisi'],
])('an excess of current assets that comes from %s', (_, assets, driver) => {
  // Each case has assets of 1.000 against debts of 100, a ratio of 10 and far above 2,5. Just the
  // mix of assets differs, so that alone decides the driver.
  const sheet = buildBalanceSheet(trialBalance({ ...assets, 320: -100, 500: -900 }));
  expect(analyseCurrentRatioExcess(computeCurrentRatio(sheet)).driver).toBe(driver);
});

test('a snapshot is evaluated as a whole, with the amounts that only its lines and cash flow give', () => {
  const lines = trialBalance(COMPANY);
  const values = statementLineValues(buildBalanceSheet(lines), buildIncomeStatement(lines));
  const snapshot = buildExtendedSnapshot({
    base: snapshotOf(COMPANY),
    ...values,
    depreciation: { value: D(35), sources: [] },
    cashflow: {
      available: true,
      faaliyetNakit: D(292),
      yatirimNakit: D(-92),
      finansmanNakit: null,
      figures: { faaliyet: { sources: [] }, yatirim: { sources: [] }, finansman: { sources: [] } },
    },
  });
  expect(snapshot.extras).toMatchObject({
    grossSales: D(3650),
    tangibleFixedAssets: D(800),
    taxProvision: D(0),
  });
  // The last argument is the debt service. Each value checked below needs a different part of the
  // input: the base snapshot, the depreciation, or the cash flow.
  const evaluation = evaluateAll(
    snapshot,
    { previous: null, incomeAvailable: true, netProfitReliable: true, inflation: null },
    false,
    { value: D(250) },
  );
  const ratioValue = (code: string) => evaluation.ratios.get(code)?.value;
  expect([
    ratioValue('CARI_ORAN')?.toFixed(2),
    ratioValue('DSCR'),
    ratioValue('SERBEST_NAKIT_AKISI'),
    ratioValue('NAKIT_KALITESI'),
  ]).toEqual(['2.31', D(2), D(200), D('0.8')]);
  // The cash flow is derived, so a ratio that uses it is an estimate although `estimated` was
  // passed as false.
  expect(evaluation.ratios.get('NAKIT_KALITESI')?.status).toBe('ESTIMATED');
  expect(evaluation.health).toBeGreaterThan(70);
  // Asking for the same key twice must not list its sources twice.
  expect(
    extendedSources(snapshot, ['finansalBorc', 'shortFinancialDebt', 'finansalBorc']).map(({ id }) => id),
  ).toEqual(['PASIF.KVYK.30', 'PASIF.UVYK.40', '300']);
  // Without a reliable income statement the profit before tax is unknown, not zero.
  expect(
    buildExtendedSnapshot({ base: snapshot.base, ...values, incomeReliable: false }).extras.profitBeforeTax,
  ).toBeNull();
  // The fallback with empty bands lets the assertion fail with undefined should the ratio be
  // missing, instead of stopping on an error.
  expect(findBand(ALL_RATIO_DEFS.find(({ code }) => code === 'DPO') ?? { bands: [] }, 'ASIRI')?.label).toBe(
    'Aşırı uzun',
  );
});

test('cash flows of half a year and of a whole one are no change; the accruals count for a year', () => {
  const cashflow = (operating: number) => ({
    available: true,
    faaliyetNakit: D(operating),
    yatirimNakit: D(-92),
    finansmanNakit: null,
    figures: { faaliyet: { sources: [] }, yatirim: { sources: [] }, finansman: { sources: [] } },
  });
  const extendedOf = (balances: Balances, months: number, operating: number) =>
    buildExtendedSnapshot({
      base: snapshotOf(balances, months),
      incomeLines: [],
      balanceLines: [],
      cashflow: cashflow(operating),
    });
  const year = extendedOf(COMPANY, 12, 165);
  // Shadows the outer `half` on purpose of this test: profit is 315 and total assets are 2.050
  // here.
  const half = extendedOf({ ...COMPANY, 102: 250, 600: -3600 }, 6, 265);
  const flags = { incomeAvailable: true, estimated: false, debtService: null };
  const extended = computeExtendedRatios({ ...flags, current: year, previous: half });
  const ratioOf = (code: string) => extended.find((ratio) => ratio.code === code);
  // 165 − 92 = 73 for the year. The difference is not annualized, so a half year's amount is no
  // fair previous value and both comparison fields are null.
  expect(ratioOf('SERBEST_NAKIT_AKISI')).toMatchObject({ value: D(73), prevValue: null, change: null });
  // (365 − 165) / 2.000 against twice (315 − 265) / 2.050.
  expect(ratioOf('TAHAKKUK_ORANI')).toMatchObject({ value: D('0.1'), prevValue: D('0.04878') });
  const warnings = (previous: typeof year) => cashWarningsOf({ current: year, previous, extended });
  // Operating cash fell from 265 to 165 while profit rose, but the periods differ in length, so no
  // warning may appear.
  expect(warnings(half)).toEqual([]);
  // The same figures declared as twelve months become comparable, and the warning appears.
  expect(warnings({ ...half, base: { ...half.base, periodMonths: 12 } })).toMatchObject([{ no: 1 }]);
});
