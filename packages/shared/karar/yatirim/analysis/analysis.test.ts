/*
 * Pins the results of the investment analyses to known figures, from project, company and bond
 * values to journal entries and notes. Inputs pass through the schemas first, as samples or as
 * samples with a few fields replaced, so a case shows only what matters to it. Most expectations
 * match part of a result, which leaves other fields free to change. Amounts go in as kuruş and
 * figures come out as texts in lira.
 */
import { expect, test } from 'vitest';
import { computeScenarios, computeSensitivity, evaluateAnalysis } from './compute.ts';
import { feasibilityInputSchema, yatirimAnalysisSchema } from './inputs.ts';
import {
  YATIRIM_CARPAN_ORNEK as CARPAN,
  YATIRIM_DCF_ORNEK as DCF,
  YATIRIM_FIZIBILITE_ORNEK as PROJECT,
  YATIRIM_TAHVIL_ORNEK as TAHVIL,
  YATIRIM_TEMETTU_ORNEK as TEMETTU,
  YATIRIM_WACC_ORNEK as WACC,
} from './samples.ts';

const evaluate = (kind: string, input: object) =>
  evaluateAnalysis(yatirimAnalysisSchema.parse({ kind, input }));

/**
 * In lira, 970 goes out at the start, 70 of it working capital that returns at the end.
 * Depreciation of 300 a year makes the first year a loss of 250. If that shields other income,
 * 62.50 of tax is saved at once and the flows are 112.50, 562.50 and 835, worth 173.20 at 12 %.
 * Carried forward, it spares tax in the second year instead, giving 50, 625 and 835, or 167.23.
 */
const ITEMIZED = {
  currency: 'TRY',
  periodUnit: 'yil',
  periodCount: 3,
  discountRate: '0.12',
  mode: 'kalem',
  investments: [{ period: 0, amountMinor: 900_00 }],
  revenuesMinor: [200_00, 900_00, 1100_00],
  operatingCostsMinor: [150_00, 250_00, 300_00],
  workingCapital: { amountMinor: 70_00, period: 0, recover: true },
  salvageMinor: 120_00,
  depreciationYears: 3,
  taxRate: '0.25',
};

/**
 * The first amount falls in period 0, so three amounts make two periods. Arguments are lira and
 * are stored as kuruş.
 */
const netFlows = (...lira: number[]) => ({
  ...PROJECT,
  periodCount: lira.length - 1,
  netFlowsMinor: lira.map((one) => one * 100),
});

// Some figures can be followed by hand. Flows of 600 and 700 in today's prices grow to 720 and
// 1008 at 20 % inflation before 30 % is applied, leaving 150.30. Monthly flows are discounted by
// the twelfth root of 1.24, not by 2 % a month. With flows to equity the net debt of 18,000,000 is
// added to reach the enterprise value, where the other approach subtracts it from that. The bill
// is 100,000 divided by 1 + 0.4 × 91 / 365.
test.each<[string, string, object, Record<string, string | null>]>([
  ['the sample project', 'fizibilite', PROJECT, { npv: '59695.56', payback: '3.38', roi: '0.640053' }],
  ['a loss that shields other income', 'fizibilite', ITEMIZED, { npv: '173.2', irr: '0.19876' }],
  [
    'a loss carried forward',
    'fizibilite',
    { ...ITEMIZED, lossTreatment: 'devret' },
    { npv: '167.23', irr: '0.194408' },
  ],
  // Sold for 120 at a book value of 180: 25 % of the 60 lost come back after three years.
  [
    'a sale below the book value',
    'fizibilite',
    {
      ...ITEMIZED,
      investments: [{ period: 0, amountMinor: 450_00 }],
      depreciationYears: 5,
      lossTreatment: 'devret',
    },
    { npv: '528.18' },
  ],
  [
    'flows in today’s prices',
    'fizibilite',
    { ...netFlows(-1000, 600, 700), discountRate: '0.3', inflationRate: '0.2', flowBasis: 'reel' },
    { npv: '150.3' },
  ],
  [
    'months',
    'fizibilite',
    { ...netFlows(-1000, 400, 350, 300), periodUnit: 'ay', discountRate: '0.24' },
    { npv: '14.86', irr: '0.361719' },
  ],
  [
    'a project that earns its discount rate to the kuruş',
    'fizibilite',
    { ...netFlows(-1000, 400, 400, 400, 1400), discountRate: '0.4' },
    { npv: '0', discountedPayback: '4' },
  ],
  ['no outflow', 'fizibilite', netFlows(0, 10, 20), { irr: null, payback: null, profitabilityIndex: null }],
  [
    'perpetual growth',
    'dcf',
    DCF,
    { equityValue: '78330356.6', enterpriseValue: '96330356.6', perShare: '7.833' },
  ],
  [
    'an exit multiple',
    'dcf',
    { ...DCF, terminalMethod: 'carpan', exitMultiple: '6' },
    { equityValue: '124135781.05' },
  ],
  [
    'flows to equity',
    'dcf',
    { ...DCF, approach: 'fcfe' },
    { equityValue: '96330356.6', enterpriseValue: '114330356.6' },
  ],
  ['growth that reaches the rate', 'dcf', { ...DCF, terminalGrowth: '0.28' }, { equityValue: null }],
  ['a levered beta', 'wacc', WACC, { costOfEquity: '0.326', unleveredBeta: '0.7333', wacc: '0.2976' }],
  [
    'an unlevered beta',
    'wacc',
    { ...WACC, betaType: 'kaldiracsiz' },
    { leveredBeta: '1.65', wacc: '0.3174' },
  ],
  [
    'both dividend models',
    'temettu',
    TEMETTU,
    { gordonValue: '53.1', twoStage: '54.5665', historyCagr: '0.196817' },
  ],
  [
    'a bond between two coupons',
    'tahvil',
    TAHVIL,
    { ytm: '0.28867', dirtyPrice: '98785.71', macaulayDuration: '2.0715', convexity: '4.7495' },
  ],
  [
    'a bill',
    'tahvil',
    { ...TAHVIL, kind: 'iskontolu', daysToMaturity: 91, priceMinor: null, marketYield: '0.4' },
    { cleanPrice: '90931.74', ytm: null },
  ],
])('%s', (_, kind, input, values) => {
  // Wraps each expected text the way figures are returned. A null therefore demands a figure that
  // is present but has no value.
  const figures = Object.entries(values).map(([name, value]) => [name, { value }]);
  expect(evaluate(kind, input)).toMatchObject(Object.fromEntries(figures));
});

test('every problem of a project is named at once, and its figures are missing', () => {
  const result = evaluate('fizibilite', {
    ...ITEMIZED,
    taxRate: '1.5',
    flowBasis: 'reel',
    revenuesMinor: [1],
  });
  // The exact list fixes the order and shows that checking goes on after the first problem.
  expect(result.errors).toEqual([
    'Her dönemin geliri girilmelidir (3 tutar).',
    'Vergi oranı %0 ile %100 arasında olmalıdır.',
    'Enflasyon oranı girilmelidir.',
  ]);
  // The card is still built, so a reader gets an empty headline rather than an exception.
  expect(result.card).toMatchObject({ headline: { figure: { value: null } }, checks: [], risk: null });
});

test('a negative multiple and a loss stay out of the range', () => {
  const peers = ['8', '-3', '6'].map((evEbitda) => ({ name: 'A', source: 'KAP', evEbitda, pe: '10' }));
  // The multiple of -3 is dropped, leaving 6 and 8 with a median of 7. On an EBITDA of 100 less a
  // net debt of 200 that gives 400, 500 and 600. The loss of 5 leaves the price-earnings value
  // empty.
  expect(
    evaluate('carpan', {
      ...CARPAN,
      peers,
      netIncomeMinor: -5_00,
      ebitdaMinor: 100_00,
      netDebtMinor: 200_00,
    }),
  ).toMatchObject({
    implied: [{ byMedian: { value: null } }, { byMedian: { value: '500' } }],
    summary: [{ low: '400', mid: '500', high: '600' }, { kind: 'genel', mid: '500' }, { kind: 'piyasa' }],
    notes: [expect.stringContaining('FD/FAVÖK')],
  });
});

test('scenarios move their own variables and are weighed by their probabilities', () => {
  // The base is 1320 / 1.1 - 1000 = 200. In the bad case income falls to 1056 and the ten points
  // are added to the rate, so 1056 / 1.2 - 1000 = -120. Weighed at 0.25 and 0.75 this gives 120.
  // No good scenario is given, so only two are listed.
  const compare = (baz: string) =>
    computeScenarios(
      feasibilityInputSchema.parse({
        ...netFlows(-1000, 1320),
        discountRate: '0.1',
        scenario: {
          kotu: { revenueChange: '-0.2', discountPoints: '0.1' },
          weights: { kotu: '0.25', baz, iyi: '0' },
        },
      }),
    );
  expect(compare('0.75')).toMatchObject({
    scenarios: [
      { npv: { value: '-120' }, description: 'Baz senaryoya göre gelir −%20,00, iskonto oranı +10 puan.' },
      { npv: { value: '200' } },
    ],
    firstNegative: 'kotu',
    expectedNpv: { value: '120' },
  });
  expect(compare('0.65').errors).toEqual(['Senaryo olasılıklarının toplamı %100 olmalıdır; şu an %90,00.']);
});

test('a change of costs that the typed flows do not hold is told to move nothing', () => {
  const notesOf = (...flows: number[]) =>
    computeScenarios(
      feasibilityInputSchema.parse({
        ...netFlows(...flows),
        discountRate: '0.1',
        scenario: { kotu: { costChange: '0.2' } },
      }),
    ).notes;
  // All later flows are positive here, so there is no cost to raise. In the second case the -100
  // counts as one, and the note stays away.
  expect(notesOf(-1000, 900, 700)).toEqual([expect.stringContaining('gider değişimi sonucu etkilemedi')]);
  expect(notesOf(-1000, 2000, -100)).toEqual([]);
});

test('sensitivity ranks the variables, finds their thresholds and leaves impossible cells empty', () => {
  // The base value is 200,000. Ten per cent of the discounted income is 120,000 and of the
  // investment 100,000, hence swings of 240,000 and 200,000. Income may fall by a sixth or the
  // investment rise by a fifth before nothing is left. Twenty points off a rate of 10 % would make
  // it negative, so that row of the matrix is empty.
  const input = feasibilityInputSchema.parse({ ...netFlows(-1_000_000, 1_320_000), discountRate: '0.1' });
  expect(
    computeSensitivity(input, {
      matrix: { x: 'gelir', y: 'iskonto', xSteps: ['0', '0.1'], ySteps: ['-0.2', '0'] },
    }),
  ).toMatchObject({
    tornado: {
      rows: [
        { variable: 'gelir', swing: '240000' },
        { variable: 'yatirim', swing: '200000' },
        { variable: 'iskonto' },
      ],
    },
    matrix: {
      cells: [
        [null, null],
        ['200000', '320000'],
      ],
    },
    breakEven: {
      items: [{ change: { value: '-0.166667' } }, { change: { value: '0.2' } }],
      risk: { level: 'orta' },
    },
    discountThreshold: { value: '0.32' },
  });
});

test.each([
  ['a loss', [-1000, 400, 400, 600], '0.4', 'inerse net bugünkü değer sıfıra çıkar', 'İVO', false],
  ['money received first', [1000, -600, -600], '0.2', 'inerse net bugünkü değer sıfıra iner', 'MİVO', true],
  [
    'a loan that costs more',
    [1000, -600, -600],
    '0.05',
    'çıkarsa net bugünkü değer sıfıra çıkar',
    'MİVO',
    false,
  ],
])('the rate of %s is told by what it means there', (_, flows, discountRate, sentence, rateName, passed) => {
  // Whether a lower rate helps depends on which way the money moves first. Receiving 1000 and
  // paying 600 twice is worth about 83 at 20 % and about -116 at 5 %, so here a higher rate
  // improves the value. The second check must then reach the same verdict as the first.
  const input = { ...netFlows(...flows), discountRate, targetReturn: null };
  expect(computeSensitivity(feasibilityInputSchema.parse(input)).discountThreshold.note).toContain(sentence);
  const { checks } = evaluate('fizibilite', input).card;
  expect(checks).toMatchObject([{ passed }, { rule: expect.stringContaining(rateName), passed }]);
});

test('the interest bought with a bond is its cost, not income', () => {
  const result = evaluate('tahvil', { ...TAHVIL, couponRate: '0.3', daysSinceLastCoupon: 90 });
  const entries = result.kind === 'tahvil' ? (result.journal ?? []) : [];
  const linesOf = (key: string) => entries.find((entry) => entry.key === key)?.lines;
  // The half-year coupon is 15,000. Of it 7,417.58, or 90 / 182, was paid to the seller at
  // purchase and only clears account 112; the remaining 7,582.42 is income.
  expect(linesOf('tahvil-kupon')).toMatchObject([
    { account: '102', debit: 15_000_00 },
    { account: '112', credit: 7_417_58 },
    { account: '642', credit: 7_582_42 },
  ]);
  // An empty list, not undefined: the accrual entry must exist and have no lines.
  expect(linesOf('tahvil-tahakkuk')).toEqual([]);
  // Bought at 94,500 and redeemed at 100,000, so the difference of 5,500 is income.
  expect(linesOf('tahvil-itfa')).toMatchObject([
    { debit: 100_000_00 },
    { credit: 94_500_00 },
    { account: '642', credit: 5_500_00 },
  ]);
});

test('a bond bought above par is redeemed at a loss', () => {
  const result = evaluate('tahvil', { ...TAHVIL, daysSinceLastCoupon: 0, priceMinor: 104_000_00 });
  const entries = result.kind === 'tahvil' ? (result.journal ?? []) : [];
  // Coupon entries repeat, so keys are compared once each, in order of first appearance. No
  // accrual entry is expected here.
  expect([...new Set(entries.map(({ key }) => key))]).toEqual(['tahvil-alis', 'tahvil-kupon', 'tahvil-itfa']);
  // The 4,000 paid above the face value is debited to 655, where a purchase below it credits 642.
  expect(entries.find(({ key }) => key === 'tahvil-itfa')?.lines).toMatchObject([
    { account: '102', debit: 100_000_00 },
    { account: '112', credit: 104_000_00 },
    { account: '655', debit: 4_000_00 },
  ]);
});
