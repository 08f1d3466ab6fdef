/*
 * Runs buildCompanySummary on small made-up companies and checks the findings, gaps, diagnosis and
 * treatment that come out together. summaryOf supplies a nearly empty input, and each test adds
 * just the sections it is about. The small builders above the tests fill in the fields that a case
 * doesn't care about. The expected scores follow from the points and factors in rules.ts, so a
 * change there shows up here.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { estimated, figure, missing } from '../../money/figure.ts';
import type { StressTarget } from '../../oran/stres/break-even.ts';
import { buildCompanySummary } from './company-summary.ts';
import type { CompanySummaryInput, SummaryRatio } from './input.ts';

const lira = (value: number) => figure(value, [], { unit: 'para' });
const stated = (value: number) => ({ current: lira(value), previous: null });
/**
 * The const assertion keeps 'var' a literal type, which is what tells an available section from a
 * closed one.
 */
const present = <Data>(data: Data) => ({ state: 'var', data }) as const;

/**
 * The override is shallow: a test that passes statements must pass all of them. Sections left out
 * here, such as cash or limits, are undefined, which differs from closed.
 */
const summaryOf = (parts: Partial<CompanySummaryInput>) =>
  buildCompanySummary({
    companyType: 'LTD',
    lostCapital: null,
    standing: { health: null, longTermWork: false },
    ratios: [],
    statements: {
      workingCapital: stated(70),
      netProfit: stated(-30),
      netSales: stated(900),
      equity: stated(400),
      totalAssets: stated(1000),
      operatingCashflow: missing('Yok.'),
    },
    workingCapitalDays: { sales: lira(3), costs: lira(2) },
    quality: {
      unverifiedParameters: null,
      incomeEstimated: false,
      ratioNotes: [],
      warningsAccepted: false,
      warningReason: null,
      failedChecks: [],
    },
    plan: { topMoves: [], coverageNote: '', currentRatioTargets: {}, dso: null, financeExpense: null },
    incomeAvailable: true,
    health: null,
    confidence: null,
    contradictions: [],
    previousLabel: null,
    ...parts,
  });

/**
 * All weeks carry the same dates, so just the number can decide which is first.
 */
const week = (number: number, currency: string, closing: number) => ({
  week: number,
  currency,
  start: '2026-01-05',
  end: '2026-01-11',
  closing: lira(closing),
});
/**
 * The limit is fixed at 100, so a risk of 90 is a usage of 0.9: above the warning at 0.8, below
 * the breach at 1.
 */
const limit = (bankName: string | null, currency: string, band: string, risk: number) => ({
  bankName,
  currency,
  band,
  usage: figure(risk / 100),
  limit: lira(100),
  risk: lira(risk),
});
const covenant = (bankName: string) => ({
  name: 'Cari oran',
  bankName,
  rule: '≥ 1,2',
  result: 'ihlal',
  value: figure('0.9'),
});
const cell = (target: StressTarget, value: string) => ({
  driver: 'SATIS',
  driverLabel: 'Satış',
  target,
  targetLabel: target,
  status: 'bulundu',
  value: D(value),
  text: '.',
});

test('findings of all sections are scored by severity, certainty and money, and each has an id of its own', () => {
  const { findings, treatment, diagnosis } = summaryOf({
    cash: present({
      forecast30: lira(-900),
      horizonEnd: '2026-01-31',
      negativeWeeks: [week(9, 'USD', -5), week(6, 'USD', -7)],
    }),
    limits: present({
      warn: D('0.8'),
      breach: D(1),
      usage: [
        limit(null, 'TRY', 'uyari', 90),
        limit('A', 'TRY', 'uyari', 90),
        limit('A', 'EUR', 'uyari', 85),
      ],
    }),
    covenants: present({ items: [covenant('A'), covenant('B')] }),
    compliance: present([
      {
        code: 'FGK',
        name: 'FGK',
        status: 'DIKKAT',
        resultText: '',
        unverified: true,
        parameterRefs: [],
        sources: [],
      },
    ]),
    stress: present({
      presets: [
        { name: 'Birleşik', shock: { SATIS: '-0.5', KUR: '0.3' } },
        { name: 'Satış düşüşü', shock: { SATIS: '-0.1' } },
      ],
      breakEven: [
        cell('ZARAR', '-0.2'),
        cell('ZARAR', '-0.1'),
        cell('DSCR_KRITIK', '-0.2'),
        cell('CARI_KRITIK', '-0.21'),
      ],
      scenarios: [],
    }),
  });
  // The scores can be recomputed: the 30-day gap is 100 × 1.5, the loss under stress 50 × 0.7, and
  // the unverified test 20 × 0.7 × 0.8. Against the sales-only shock of -0.1, a break-even at -0.1
  // is high, one at -0.2 medium, and one at -0.21 drops out as beyond twice the shock. The limit
  // without a bank gives no finding, and the second covenant of the same name gets ":2".
  expect(findings.map(({ id, score }) => `${id} ${score}`)).toEqual([
    'nakit:30-gun 150',
    'banka:kovenant:Cari oran 50',
    'banka:kovenant:Cari oran:2 50',
    'stres:ZARAR 35',
    'banka:limit:TRY:A 20.4',
    'nakit:hafta:USD 20',
    'banka:limit:EUR:A 20',
    'stres:DSCR_KRITIK 14',
    'uyum:FGK 11.2',
  ]);
  // The weeks are passed as 9, then 6: the reason must name the earlier one with its own closing,
  // yet count both.
  expect(findings[5]?.reason).toBe(
    'USD kapanışı 6. haftada (05.01.2026 – 11.01.2026) −7,00 $ ile eksiye düşüyor; planda 2 hafta eksi.',
  );
  // Comparing the sorted lists proves that no finding is left without a step and none is solved
  // twice.
  expect(treatment.flatMap(({ solves }) => solves).sort()).toEqual(findings.map(({ id }) => id).sort());
  // The last three areas in the order of SUMMARY_AREAS: cash, tax and bank.
  expect(diagnosis.slice(4).map(({ status }) => status)).toEqual(['sorunlu', 'izlenmeli', 'sorunlu']);
});

test('a closed section is a gap, one that nobody reads is none, and neither makes its area good', () => {
  const { gaps, glance, diagnosis } = summaryOf({
    limits: { state: 'kilitli', reason: 'Kapalı.', where: null },
  });
  // Empty ratios and a null health are gaps too; the undefined cash and covenant sections are not.
  expect(gaps.map(({ section }) => section)).toEqual(['oranlar', 'saglik', 'limit']);
  // The closed section keeps its place at a glance, with the reason in place of a value.
  expect(glance.at(-1)).toMatchObject({ code: 'LIMIT_KULLANIM', figure: { value: null, note: 'Kapalı.' } });
  expect(diagnosis.at(-1)).toMatchObject({ status: 'bilgi_bekleniyor', note: 'Kapalı.' });
});

test('beside a critical ratio the plan does not say that all is within its band', () => {
  // A ratio in TL is explained from its own value, so its terms can stay empty.
  const term = { label: '', value: null, previous: null };
  const deficit: SummaryRatio = {
    code: 'NIS',
    name: 'Net İşletme Sermayesi',
    group: 'LIKIDITE',
    unit: 'TL',
    direction: 'yuksek_iyi',
    figure: lira(-250),
    bands: [],
    previous: null,
    band: null,
    bandLabel: null,
    action: null,
    extended: false,
    negativeIsCritical: true,
    numerator: term,
    denominator: term,
    sector: null,
  };
  const codes = (ratios: SummaryRatio[]) => summaryOf({ ratios }).treatment.map(({ code }) => code);
  expect(codes([])).toContain('plan:IZLEME');
  // The deficit has no band, yet its finding is enough to remove the monitoring step. Being
  // critical, it is due in 30 days and comes first.
  expect(codes([deficit])).toEqual(['bulgu:oran:NIS', 'plan:VERI_GUVEN', 'plan:SEKTOR_KALIBRASYON']);
  expect(summaryOf({ ratios: [deficit] }).treatment[0]?.impactText).toMatch(
    /^Net İşletme Sermayesi açığı 250,00 ₺; /,
  );
  // An estimated figure has to keep its "~" in the reason.
  const roughly = { ...deficit, figure: estimated(D(-250), []) };
  expect(summaryOf({ ratios: [roughly] }).findings[0]?.reason).toContain('Sermayesi ~−250,00 ₺');
});
