/*
 * Runs whole analyses on small made-up trial balances and checks what comes out: blocking, stored
 * records, comparisons, tax sections and ratios. inputOf builds an input, analysed runs it and
 * fails on a blocked run, and readWith adds the facts of a file's reading. Balances are written as
 * one signed number per account, with debit positive and credit negative, so the numbers of a
 * sound set add up to zero. Most expected amounts can be worked out by hand from them.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import { checkRecords } from '#shared/belge/taninma/kontroller/records.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { markIncomeNotComparable } from '../analiz/comparison.ts';
import { type AnalysisContext, buildAnalysisRecords } from './records/analysis-records.ts';
import { type AnalysisInput, type AnalysisResult, runAnalysis } from './run-analysis.ts';

/** Cash 240, capital 200 and an open result of 40. */
const OPEN = { 100: 240, 500: -200, 600: -100, 621: 60 };
/**
 * Sales of 80 and costs of 80 leave no result. Against OPEN, cash rises by 40 and sales by 20,
 * which is 25%.
 */
const LAST_YEAR = { 100: 200, 500: -200, 600: -80, 621: 80 };

/**
 * CARI_ORAN is the one ratio with sector bands here, so a record can be checked for both the flag
 * and the sector code.
 */
const CONTEXT: AnalysisContext = {
  sectorRatios: ['CARI_ORAN'],
  sectorSet: null,
  naceCode: '62.01.01',
  previousRunId: null,
  previousLabel: '2024',
  comparativePeriodId: null,
  openingRunId: null,
  openingPeriodId: null,
  parameterSource: 'varsayilan',
  parameterCount: 0,
  parameterUnverified: 0,
};

/**
 * The changes are spread last and may replace the lines too. Tests that need turnovers or other
 * special lines therefore pass empty balances and give their own lines.
 */
const inputOf = (
  balances: Readonly<Record<string, number>>,
  changes: Partial<AnalysisInput> = {},
): AnalysisInput => ({
  lines: trialBalance(balances),
  periodLabel: '2025',
  companyName: 'Örnek',
  periodEnd: '2025-12-31',
  sourceType: 'XLSX',
  options: { acceptWarnings: false },
  ...changes,
});

/**
 * Throws with the reasons, so a test that is blocked by surprise shows why. It also narrows the
 * type: after it, callers can read the fields of a finished analysis. Inputs that raise warnings
 * need acceptWarnings to get through.
 */
function analysed(input: AnalysisInput): AnalysisResult {
  const result = runAnalysis(input);
  if (result.blocked) throw new Error(result.reasons.join(' | '));
  return result;
}

/**
 * Describes a trial balance that was read without trouble; each test overrides the one fact that
 * it is about.
 */
const readWith = (found: Partial<SourceInfo>): { sourceInfo: SourceInfo } => ({
  sourceInfo: {
    kind: 'MIZAN',
    statementSource: false,
    docNote: null,
    kaynakProgram: null,
    skippedRowCount: 0,
    skippedRows: [],
    unmatchedLabels: [],
    checksumWarnings: [],
    hierarchyApplied: false,
    hierarchyNote: null,
    totalDebit: ZERO,
    totalCredit: ZERO,
    parseErrors: [],
    ocr: false,
    ...found,
  },
});

// Null means that the run goes through. The same balances, 5 against 4, stand here twice: as a
// trial balance the difference can't be accepted, as a declaration it can, because the rules for
// statement sources apply. In the rows on negative equity, 5 of assets face 9 of debts, which
// leaves minus 4.
test.each<[string, AnalysisInput, { requiresAcceptance: boolean; reason: RegExp } | null]>([
  ['data that is in order', inputOf(OPEN), null],
  [
    'a trial balance that does not balance',
    inputOf({ 100: 5, 500: -4 }),
    { requiresAcceptance: false, reason: /denk değil/ },
  ],
  ['no lines', inputOf({}), { requiresAcceptance: false, reason: /0 satır/ }],
  ['negative equity', inputOf({ 100: 5, 320: -9, 580: 4 }), { requiresAcceptance: true, reason: /negatif/ }],
  [
    'negative equity that was accepted',
    inputOf({ 100: 5, 320: -9, 580: 4 }, { options: { acceptWarnings: true } }),
    null,
  ],
  [
    'a declaration that differs by an unread item',
    inputOf({ 100: 5, 500: -4 }, readWith({ statementSource: true })),
    { requiresAcceptance: true, reason: /Beyanname/ },
  ],
  [
    'a file that balances without its unreadable rows',
    inputOf({ 100: 5, 500: -5 }, readWith({ parseErrors: [{ rowNo: 7, message: '#REF!' }] })),
    { requiresAcceptance: true, reason: /satır 7: #REF!/ },
  ],
  [
    'a file whose main accounts may count twice',
    inputOf({ 100: 5, 500: -5 }, readWith({ hierarchyNote: 'Tutarlar tekrar sayılıyor olabilir.' })),
    { requiresAcceptance: true, reason: /tekrar/ },
  ],
])('%s', (_, input, expected) => {
  const result = runAnalysis(input);
  // Compares the kind of block alone; the wording is matched below, so a failure tells which of
  // the two went wrong.
  expect(result.blocked ? { requiresAcceptance: result.requiresAcceptance } : null).toEqual(
    expected && { requiresAcceptance: expected.requiresAcceptance },
  );
  if (result.blocked && expected) expect(result.reasons.join()).toMatch(expected.reason);
});

// The lines of the year before give the cash flow its opening, without which there would be no
// third statement.
test('a run stores its statements line by line, with the trial-balance lines behind them', () => {
  const previous = { previousLines: trialBalance(LAST_YEAR), previousPeriodLabel: '2024' };
  const records = buildAnalysisRecords(analysed(inputOf(OPEN, previous)), CONTEXT);
  const [balance, income, cashflow] = records.statements;
  expect(balance).toMatchObject({ totalAssets: '240', totalLiabEquity: '240', hasSyntheticPnl: true });
  expect(
    balance?.lines.map(({ orderNo, itemCode, parentKey, level }) => [orderNo, itemCode, parentKey, level]),
  ).toEqual([
    [1, 'AKTIF', null, 0],
    [2, 'AKTIF.DONEN', 'AKTIF', 1],
    [3, 'AKTIF.DONEN.10', 'AKTIF.DONEN', 2],
    [4, 'AKTIF.DURAN', 'AKTIF', 1],
    [5, 'PASIF', null, 0],
    [6, 'PASIF.KVYK', 'PASIF', 1],
    [7, 'PASIF.UVYK', 'PASIF', 1],
    [8, 'PASIF.OZKAYNAK', 'PASIF', 1],
    [9, 'PASIF.OZKAYNAK.50', 'PASIF.OZKAYNAK', 2],
    [10, 'PASIF.OZKAYNAK.59', 'PASIF.OZKAYNAK', 2],
  ]);
  // The tenth line is the result that no account holds yet. Sales of 100 less costs of 60 make 40,
  // and with the capital of 200 both sides reach 240. The sources carry the sign of their effect
  // on the result, so the cost is negative.
  expect(balance?.lines[9]).toMatchObject({
    isSynthetic: true,
    sourceGroup: '59',
    sources: [
      { lineId: 'satir-600', amount: '100' },
      { lineId: 'satir-621', amount: '-60' },
    ],
  });
  // The income statement has a fixed number of lines, whether or not accounts stand behind them.
  expect(income?.lines).toHaveLength(16);
  expect(cashflow?.lines[0]).toMatchObject({ key: 'NA.1', sourceGroup: 'BASLIK', amount: null });
  // Cash went from 200 to 240, so the closing total is 40.
  expect(cashflow?.lines.at(-1)).toMatchObject({ isTotal: true, level: 1, amount: '40' });

  const [current] = records.ratios;
  // A fixed count, to be changed together with the set of ratios.
  expect(records.ratios).toHaveLength(28);
  expect(current).toMatchObject({
    code: 'CARI_ORAN',
    orderNo: 1,
    detail: { sector: true, naceCode: '62.01.01' },
  });
  // OPEN has no stock account, so the days of inventory don't apply. The ratio is stored all the
  // same, with a band that says so.
  expect(records.ratios.find(({ code }) => code === 'DIO')?.band).toBe('UYGULANMAZ');
  // Reading the text back must yield a decimal of 40 and not the string, which proves the wire
  // form in both directions.
  expect(parseWireJson(records.resultJson)).toMatchObject({
    asOf: '2025-12-31',
    netProfitSource: 'ACIK_HESAPLAR',
    snapshot: { netProfit: D(40) },
    periodBasis: { openingLabel: '2024', comparable: true },
  });
});

// Account 590 already holds the profit of 1 and no income account has a balance, so the income
// statement exists but is empty. There is no opening either, hence no cash flow.
test('a closed trial balance stores an income statement without lines and no cash flow', () => {
  const records = buildAnalysisRecords(analysed(inputOf({ 100: 5, 500: -4, 590: -1 })), CONTEXT);
  expect(records.statements.map(({ type, lines }) => [type, lines.length > 0])).toEqual([
    ['bilanco', true],
    ['gelir_tablosu', false],
  ]);
  // Details of checks go through the same wire form as the JSON texts of the run.
  expect(
    checkRecords([{ checkCode: 'X', severity: 'INFO', passed: true, message: '', detail: D(1) }])[0]
      ?.detailJson,
  ).toBe('{"$d":"1"}');
});

test('a year whose costs never reached its result is compared by its sales only', () => {
  // Goods of 10 are still in stock and account 621 is missing, so the cost of last year's sales is
  // unknown. Sales can be compared, 80 against 100, and so can the operating expenses, which fell
  // from 60 to nothing. A gross profit of that year would be false.
  const comparativeLines = trialBalance({ 100: 210, 153: 10, 500: -200, 600: -80, 770: 60 });
  const { comparison, ratios } = analysed(inputOf(OPEN, { comparativeLines }));
  expect(comparison?.detail?.successes).toEqual([
    'Brüt Satışlar: 20,00 ₺ arttı (%25,0)',
    'Net Satışlar: 20,00 ₺ arttı (%25,0)',
    'Faaliyet Giderleri (-): 60,00 ₺ azaldı (%100,0)',
  ]);
  expect(comparison?.detail?.recipe).toEqual([]);
  // This year's margin is (100 - 60) / 100 = 0.4 and is judged; the one before stays null instead
  // of pretending to be 100%.
  expect(ratios.find(({ code }) => code === 'BRUT_MARJ')).toMatchObject({
    value: D('0.4'),
    prevValue: null,
    band: { band: 'KABUL' },
  });
});

test('a greater loss is no fall of a profit or loss', () => {
  // The result is 80 less the cost, and cash takes up the difference so that the books balance.
  // Costs of 90 and 100 give losses of 10 and 20; a cost of 70 gives a profit of 10.
  const lossOf = (cost: number) => trialBalance({ 100: 200 - cost, 500: -120, 600: -80, 632: cost });
  const recipe = (before: number, now: number) =>
    analysed({ ...inputOf(OPEN, { comparativeLines: lossOf(before) }), lines: lossOf(now) }).comparison
      ?.detail?.recipe;
  // From a loss of 10 to one of 20 the loss grew by 100%. A plain percentage of two negative
  // numbers could read as the opposite, so the text must name the loss. A change from profit to
  // loss is told with both amounts and no percentage.
  expect(recipe(90, 100)).toContain('Dönem Net Kârı veya Zararı: zarar 10,00 ₺ arttı (%100,0)');
  expect(recipe(70, 100)).toContain('Dönem Net Kârı veya Zararı: 10,00 ₺ kârdan 20,00 ₺ zarara geçildi');
});

// Six months of sales say nothing against a full year's, while balances are those of a day. Total
// assets therefore keep their change of 40, net sales get null, and no successes or advice are
// drawn from the income side.
test('periods of different length compare by their balances only', () => {
  const comparativeLines = trialBalance(LAST_YEAR);
  const { comparison } = analysed(inputOf(OPEN, { comparativeLines, comparativeMonths: 6 }));
  const changeOf = (label: string) => comparison?.rows.find((row) => row.label === label)?.change;
  expect(changeOf('Aktif toplamı')).toEqual(D(40));
  expect(changeOf('Net satışlar')).toBeNull();
  expect(comparison?.detail).toMatchObject({ recipe: [], successes: [] });

  // The same lines without the shorter length do compare, which shows that the months made the
  // difference.
  const same = analysed(inputOf(OPEN, { comparativeLines })).comparison;
  expect(same?.detail?.successes).toContain('Brüt Satışlar: 20,00 ₺ arttı (%25,0)');
  // Marking a comparison that has rows but no detail must not add the key.
  expect(same && markIncomeNotComparable({ rows: same.rows }, 'x')).not.toHaveProperty('detail');
});

/**
 * Debts to shareholders may reach three times the equity before they count as hidden capital.
 */
const PARAMETERS: ParameterSet = [
  { code: 'ORTULU_SERMAYE_KATI', value: '3', validFrom: '2006-01-01', basis: 'KVK md. 12', status: 'ONAYLI' },
];

const RATE = { validFrom: '2025-01-01', basis: 'KVK md. 32', status: 'ONAYLI' } as const;

/**
 * A corporate tax return for the year of the period that declares no amounts. Tests set the one
 * amount they need, and null means that the return doesn't tell it.
 */
const DECLARATION: BeyannameMeta = {
  tur: 'kurumlar',
  ceyrek: null,
  years: [2025],
  usedYear: 2025,
  ticariKar: null,
  ticariZarar: null,
  matrahIndirimeEsas: null,
  kkeg: null,
  kkegKalemleri: [],
  gecmisYilZarariMahsup: null,
  ortuluSermaye: null,
  yabanciPara: null,
  faaliyetKodu: null,
};

test.each([
  ['within the limit', -300, 'BILGI'],
  ['above it', -301, 'RISK'],
  ['that the shareholders owe', 900, 'BILGI'],
])('debts to shareholders %s', (_, debt, status) => {
  // Cash balances the debt, and equity stays 100, so the limit is 3 × 100 = 300. A debt of exactly
  // 300 is still within it and 301 is not. The 900 is a debit balance: the shareholders owe the
  // company, and however large, it is no debt to them.
  const lines = trialBalance({ 100: 100 - debt, 331: debt, 500: -100 });
  const { beyannameAnalysis } = analysed(
    inputOf(
      {},
      { lines, declaration: DECLARATION, parameters: PARAMETERS, options: { acceptWarnings: true } },
    ),
  );
  const section = beyannameAnalysis?.bolumler.find(({ kod }) => kod === 'ORTULU_SERMAYE');
  expect(section?.durum).toBe(status);
});

// Last year ended with 250 on account 590, and this year's result is 360. If the 250 never moved,
// the account shows 610 and mixes two years. If it was carried to 570 or became a debt on 331,
// account 590 has a debit turnover of 250 and keeps 610 - 250 = 360.
test.each([
  ['never left its account', { 590: -610 }, [0, 610], 1],
  ['was carried over', { 570: -250, 590: -360 }, [250, 610], 0],
  ['was paid out at once', { 331: -250, 590: -360 }, [250, 610], 0],
])('closed books tell when last year’s result %s', (_, equity, [debit = 0, credit = 0], warnings) => {
  // Only these two accounts get turnovers of their own; cash is 2000 - 690 = 1310 in each case.
  // The zeros as defaults in the parameters satisfy the types, since every row gives both numbers.
  const turnovers: Record<string, object> = {
    100: { debitTotal: D(2000), creditTotal: D(690) },
    590: { debitTotal: D(debit), creditTotal: D(credit) },
  };
  const { sheet, checks } = analysed(
    inputOf(
      {},
      {
        lines: trialBalance({ 100: 1310, 500: -700, ...equity }).map((line) => ({
          ...line,
          ...turnovers[line.accountCode],
        })),
        openingLines: trialBalance({ 100: 950, 500: -700, 590: -250 }),
        options: { acceptWarnings: true },
      },
    ),
  );
  expect(sheet.warnings).toHaveLength(warnings);
  // The warning must reach both the sheet and the checks, as users see the latter.
  expect(checks.filter(({ message }) => message.includes('250,00 ₺ sonucu duruyor'))).toHaveLength(warnings);
});

// Account 590 holds 100 and there are no income accounts. In January that is taken as last year's
// profit, as it is after a quarter whose turnovers show no closing. Without turnovers a quarter
// gets the benefit of the doubt, and a full year has closed its own books.
test.each([
  ['of January hold last year’s result, which judges nothing', 1, false, 0, false],
  ['of a quarter do so where turnovers tell that nothing was closed', 3, true, 0, false],
  ['of a quarter may else hold its own', 3, false, 100, true],
  ['of a year hold its own', 12, true, 100, true],
])('books without income accounts %s', (_, interimMonths, hasTurnovers, result, isJudged) => {
  // Turnovers equal to the balances mean that each account was moved in one direction only, so no
  // income account was closed into 590.
  const lines = trialBalance({ 100: 600, 500: -500, 590: -100 }).map((line) => ({
    ...line,
    ...(hasTurnovers && { debitTotal: line.debitBalance, creditTotal: line.creditBalance }),
  }));
  const year = { lines, interimMonths, closesYear: interimMonths === 12 };
  const { netResult, ratios } = analysed({ ...inputOf({}, year), ...readWith({}) });
  // Number turns null into 0 as well, so a result of 0 covers an unknown one. The second check
  // tells that the return on equity then has no value.
  expect(Number(netResult.value)).toBe(result);
  expect(ratios.find(({ code }) => code === 'ROE')?.value !== null).toBe(isJudged);
});

test('closed books without tax that hold a profit and a loss tell that one of them is last year’s', () => {
  // Assets of 1160 and the loss of 140 equal the capital of 700 and the profit of 600. One year
  // ends in a profit or in a loss, so two open balances must come from different years. Exactly
  // one warning is expected, without others on the same matter.
  const lines = trialBalance({ 100: 1160, 500: -700, 590: -600, 591: 140 });
  const { sheet } = analysed(inputOf({}, { lines, options: { acceptWarnings: true } }));
  expect(sheet.warnings.map(({ message }) => message)).toEqual([
    expect.stringContaining('590 ve 591 hesaplarının ikisi de bakiye veriyor'),
  ]);
});

// Founded in July, the company has six months behind it at the end of December. Two months are too
// short to measure its cash from operations against its debts.
test.each([
  [2, false],
  [6, true],
])('the cash of a company’s first %i months is weighed: %s', (interimMonths, isWeighed) => {
  const balances = { 100: 200, 120: 100, 320: -50, 500: -200, 600: -50 };
  const { ratios } = analysed(inputOf(balances, { interimMonths, foundedOn: '2025-07-01' }));
  // Boolean asks whether there is a value at all: a decimal is an object, so a ratio of zero would
  // count as weighed too.
  expect(Boolean(ratios.find(({ code }) => code === 'FAAL_NAKIT_KVYK')?.value)).toBe(isWeighed);
});

// Vehicles fall by 150 and their accumulated depreciation by 130, so assets were sold and took
// their depreciation along. What was charged for this year can't be read from the balances.
test('no ratio is measured by an operating cash flow that lacks the depreciation of sold assets', () => {
  const { ratios, cashflow } = analysed(
    inputOf(
      {},
      {
        lines: trialBalance({ 100: 450, 254: 100, 257: -20, 320: -30, 500: -400, 590: -100 }),
        openingLines: trialBalance({ 100: 300, 254: 250, 257: -150, 500: -400 }),
        options: { acceptWarnings: true },
      },
    ),
  );
  // The cash flow itself remains available; just the operating part is null, and the ratio that
  // rests on it must give the sale as its reason.
  expect(cashflow).toMatchObject({ available: true, faaliyetNakit: null });
  expect(ratios.find(({ code }) => code === 'NAKIT_KALITESI')).toMatchObject({
    status: 'NOT_CALCULABLE',
    missing: expect.stringContaining('satılan'),
  });
});

// The return declares a profit of 800. In the second row the books show 1000, since goods of 700
// are still in stock and no cost was booked.
test.each([
  ['closed books', { 100: 900, 500: -100, 590: -800 }],
  ['sales without their cost', { 100: 900, 153: 700, 320: -600, 600: -1000 }],
])('of %s the return alone tells the profit to be paid out', (_, balances) => {
  const { beyannameAnalysis } = analysed(
    inputOf(
      {},
      {
        lines: trialBalance(balances),
        declaration: { ...DECLARATION, ticariKar: D(800) },
        options: { acceptWarnings: true },
      },
    ),
  );
  // The amount of 1.000,00 ₺ must not appear in any row of the section, for it would invite paying
  // out a profit that the missing cost will reduce.
  expect(beyannameAnalysis?.bolumler.find(({ kod }) => kod === 'KAR_DAGITIM')).toMatchObject({
    satirlar: expect.not.arrayContaining([expect.objectContaining({ deger: '1.000,00 ₺' })]),
    yorum: [expect.stringContaining('Kâr dağıtılacaksa')],
  });
});

// The minimum is 10% of the profit, so 100 of 1000. A declared base of 1000 bears 25%, or 250,
// which is enough; a base of 100 bears 25, which is not. Without base or booked tax the section
// warns. Income on account 640 is dividends, for which no minimum is missed.
test.each([
  ['no tax of a profit', { 100: 1100, 500: -100, 600: -1000 }, null, 'DIKKAT'],
  ['dividends', { 100: 1100, 500: -100, 640: -1000 }, null, 'BILGI'],
  [
    'tax that the return declares and no account has yet',
    { 100: 1100, 500: -100, 600: -1000 },
    1000,
    'BILGI',
  ],
  ['too little of it', { 100: 1100, 500: -100, 600: -1000 }, 100, 'DIKKAT'],
])('the minimum corporate tax and %s', (_, balances, base, durum) => {
  const { beyannameAnalysis } = analysed(
    inputOf(
      {},
      {
        lines: trialBalance(balances),
        declaration: { ...DECLARATION, matrahIndirimeEsas: base === null ? null : D(base) },
        parameters: [
          { ...RATE, code: 'AKV_ORANI', value: '0.1' },
          { ...RATE, code: 'KV_ORANI', value: '0.25' },
        ],
        options: { acceptWarnings: true },
      },
    ),
  );
  expect(beyannameAnalysis?.bolumler.find(({ kod }) => kod === 'VERGI_YUKU')).toMatchObject({ durum });
});

// The year began with an equity of 50, so the limit is 3 × 50 = 150 and a debt of 200 is above it.
// Measured at the year's end, equity would be 50 + 150 = 200 and the limit 600, and the risk would
// go unseen.
test('a return’s debts to shareholders are measured by the equity with which the year began', () => {
  const { beyannameAnalysis, compliance } = analysed(
    inputOf(
      {},
      {
        lines: trialBalance({ 100: 400, 331: -200, 500: -50, 600: -150 }),
        openingLines: trialBalance({ 100: 50, 500: -50 }),
        declaration: DECLARATION,
        parameters: PARAMETERS,
        options: { acceptWarnings: true },
      },
    ),
  );
  const isRisk = ({ kod, durum }: { kod: string; durum: string }) =>
    kod === 'ORTULU_SERMAYE' && durum === 'RISK';
  // The section of the return and the compliance result name the same matter with different words,
  // and both must see the risk.
  expect(beyannameAnalysis?.bolumler.some(isRisk)).toBe(true);
  expect(compliance.find(({ code }) => code === 'ORTULU_SERMAYE')?.status).toBe('RISKLI');
});

// Movements alone balance as well, so the totals can't reveal the missing opening. The first two
// cases lack any capital account. In the third, an increase of 200 on top of the 50 from the year
// before stands there and could pass for the whole capital.
test.each([
  ['that the year before tells', trialBalance({ 102: 700, 500: -700 }), 0],
  ['that was never loaded', null, 0],
  ['of a company that raised its capital fivefold', trialBalance({ 102: 30, 255: 20, 500: -50 }), 200],
])('turnovers that were printed without the opening %s are no balance sheet', (_, openingLines, raised) => {
  const capital: Record<string, number> = raised ? { 500: -raised } : {};
  // Adding 20 to both sides leaves each balance unchanged but gives the lines turnovers that
  // differ from their balances, as real movements do.
  const lines = trialBalance({ 102: 60 + raised, 120: 40, ...capital, 600: -100 }).map((line) => ({
    ...line,
    debitTotal: line.debitBalance.plus(20),
    creditTotal: line.creditBalance.plus(20),
  }));
  const input = inputOf({}, { lines, openingLines });
  // A single reason is expected, so the missing opening isn't buried under its own consequences.
  expect(runAnalysis(input)).toMatchObject({
    requiresAcceptance: true,
    reasons: [expect.stringContaining('açılış fişi dahil')],
  });
  // Accepting the warning lets the run go on, but the total of the assets stays marked as partial.
  const { sheet } = analysed({ ...input, options: { acceptWarnings: true } });
  expect(sheet.totalAssetsFigure.status).toBe('kismi');
});

test('until a year’s inflation is recorded, the last known one judges the return on equity', () => {
  // Dates in ISO form sort as text, so comparing with "2027" keeps all that took effect before
  // that year. The period ends in 2027, for which no inflation is left in the set; the ratio must
  // still be judged and not lose its band.
  const parameters: ParameterSet = DEFAULT_LEGAL_PARAMETERS.filter(({ validFrom }) => validFrom < '2027');
  const { ratios } = analysed(inputOf(OPEN, { periodEnd: '2027-12-31', parameters }));
  expect(ratios.find(({ code }) => code === 'ROE')?.band?.meaning).toBe('Getiri enflasyonun altında');
});
