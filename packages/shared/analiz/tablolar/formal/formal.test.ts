/*
 * Checks the formal tables and the horizontal and vertical comparison against small trial balances
 * whose signed amounts add up to zero, debits positive and credits negative. storedOf runs the
 * real statement builders and reshapes their output into stored lines, which the table builders
 * then take as input. Expected amounts are therefore the result of both steps, so a change in the
 * statement builders can break a test here as well.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { figure, missing } from '../../../money/figure.ts';
import { buildBalanceSheet } from '../balance/build.ts';
import { buildHorizontalVertical } from '../horizontal-vertical.ts';
import { buildIncomeStatement } from '../income/build.ts';
import { trialBalance } from '../testing/trial-balance.ts';
import { buildTekduzenBalanceSheet } from './balance-sheet.ts';
import { buildTekduzenIncomeStatement, type FormalIncomeInput } from './income-statement.ts';
import {
  buildMsugtCashflow,
  buildMsugtCostOfSales,
  buildMsugtFundFlow,
  buildMsugtProfitDistribution,
} from './msugt-tables.ts';
import { TEKDUZEN_REASONS } from './reasons.ts';
import type { FormalTableRow, StoredStatementLine } from './row.ts';

type Balances = Readonly<Record<string, number>>;

/** The statements of a trial balance as a run stores them. */
function storedOf(balances: Balances): { balance: StoredStatementLine[]; income: StoredStatementLine[] } {
  const lines = trialBalance(balances);
  const sheet = buildBalanceSheet(lines);
  const total = { level: 0, isTotal: true, isSynthetic: false, sourceGroup: null };
  const sections = sheet.sections.flatMap(({ itemCode, label, figure, groups }) => [
    { ...total, itemCode, label, figure },
    ...groups.map((group) => ({ ...group, level: 2, isTotal: false, sourceGroup: group.groupCode })),
  ]);
  return {
    balance: [
      { ...total, itemCode: 'AKTIF', label: 'Aktif', figure: sheet.totalAssetsFigure },
      { ...total, itemCode: 'PASIF', label: 'Pasif', figure: sheet.totalLiabilitiesEquityFigure },
      ...sections,
    ],
    income: buildIncomeStatement(lines).lines.map((line) => ({ ...line, sourceGroup: null })),
  };
}

/**
 * Sales of 100 less costs of 40 and 20 leave a profit of 40 that is not booked, beside 100 already
 * on 590. Group 14 is outside the published form, and 791 gives the unreflected cost.
 */
const OPEN = { 100: 340, 141: 10, 500: -210, 590: -100, 600: -100, 621: 40, 791: 20 };
const OLD = { 102: 50, 257: -5, 500: -45, 600: 0 };

/**
 * Drops rows that are empty in both periods; a side without a figure or value becomes undefined.
 */
const amountsOf = (rows: readonly FormalTableRow[]) =>
  rows
    .filter(({ current, previous }) => current || previous)
    .map(({ key, current, previous }) => [key, current?.value?.toNumber(), previous?.value?.toNumber()]);

test('the detailed balance sheet lays the accounts of both periods under their groups', () => {
  const { aktif, pasif, notes } = buildTekduzenBalanceSheet(storedOf(OPEN).balance, storedOf(OLD).balance);
  // AKTIF.II is 0 and not undefined in the current period, since the section has a stored line
  // even without accounts; its group D has none there.
  expect(amountsOf(aktif)).toEqual([
    ['AKTIF.I', 350, 50],
    ['AKTIF.I.A', 340, 50],
    ['AKTIF.I.A.100', 340, undefined],
    ['AKTIF.I.A.102', undefined, 50],
    ['AKTIF.I.14', 10, undefined],
    ['AKTIF.I.14.141', 10, undefined],
    ['AKTIF.II', 0, -5],
    ['AKTIF.II.D', undefined, -5],
    ['AKTIF.II.D.257', undefined, -5],
    ['AKTIF.TOPLAM', 350, 45],
  ]);
  expect(amountsOf(pasif).slice(-5)).toEqual([
    ['PASIF.V.A.500', 210, 45],
    ['PASIF.V.F', 140, undefined],
    ['PASIF.V.F.590', 100, undefined],
    ['PASIF.V.F.TAHMINI', 40, undefined],
    ['PASIF.TOPLAM', 350, 45],
  ]);
  expect(notes).toHaveLength(1);
  expect(aktif.find(({ key }) => key === 'AKTIF.II.D.257')).toMatchObject({
    deduction: true,
    parentKey: 'AKTIF.II.D',
  });
});

const incomeTable = (changes: Partial<FormalIncomeInput>) =>
  buildTekduzenIncomeStatement({
    current: null,
    previous: null,
    hasPrevious: false,
    unavailableReason: null,
    balanceCurrent: null,
    balancePrevious: null,
    ...changes,
  });

test('the detailed income statement shows unreflected costs where they were counted in', () => {
  const { income } = storedOf(OPEN);
  const orderIn = (lines: StoredStatementLine[], previous: StoredStatementLine[] | null = null) => {
    const rows = incomeTable({ current: lines, previous, hasPrevious: previous !== null }).rows;
    // Takes the row right after the 791 account, which is the item that the unreflected block was
    // placed before.
    return rows[rows.findIndex(({ key }) => key === 'GT.YANSITILMAMIS.791') + 1]?.key;
  };
  expect(orderIn(income)).toBe('GT.FAAL_KAR');
  // The place is chosen from the current lines. Without the synthetic ones the block moves down
  // before GT.DONEM_KARI, although the previous period counts the cost earlier and still supplies
  // the rows.
  expect(
    orderIn(
      income.filter(({ isSynthetic }) => !isSynthetic),
      income,
    ),
  ).toBe('GT.DONEM_KARI');
  expect(amountsOf(incomeTable({ current: income }).rows).slice(0, 3)).toEqual([
    ['GT.BRUT_SATIS', 100, undefined],
    ['GT.BRUT_SATIS.600', 100, undefined],
    ['GT.SATIS_IND', 0, undefined],
  ]);
});

test('without an income statement the balance sheet still tells the net profit', () => {
  // Group 59 holds 10 in both periods. For the previous one netPrevious of 7 takes precedence over
  // it, while the current period has no net figure and falls back to 10.
  const closed = storedOf({ 100: 50, 500: -40, 590: -10 }).balance;
  const table = incomeTable({
    balanceCurrent: closed,
    balancePrevious: closed,
    hasPrevious: true,
    unavailableReason: 'Yok.',
    // Some of the account is of earlier years.
    netPrevious: figure(D(7), [], { unit: 'para' }),
  });
  expect(table).toMatchObject({ available: false, reason: 'Yok.', notes: ['Yok.'] });
  expect(table.rows[0]).toMatchObject({
    current: { status: 'eksik', note: 'Yok.' },
    previous: { note: TEKDUZEN_REASONS.previousIncomeUnavailable },
  });
  expect(table.rows.at(-1)).toMatchObject({
    bridge: 'PASIF.OZKAYNAK.59',
    current: { value: D(10), note: TEKDUZEN_REASONS.incomeNetFromBalance },
    previous: { value: D(7) },
  });
});

test('a profit on which no tax is booked yet is not offered for distribution', () => {
  const reasonOf = (balances: Balances) => buildMsugtProfitDistribution(storedOf(balances).income).reason;
  // A profit of 100 with a tax line of zero adds the warning to the reason; the 25 on 691 in the
  // next case removes it.
  expect(reasonOf({ 100: 100, 600: -100 })).toContain('vergi düşülmedi');
  expect(reasonOf({ 100: 100, 370: -25, 600: -100, 691: 25 })).toBe(TEKDUZEN_REASONS.profitDistribution);
});

// In the first case 690 gives 390 less 100 tax, so 290, and the 200 on 590 stays out as an earlier
// result. In the second the 1000 on 590 is this year's, less 250 tax, so 750.
test.each([
  [
    'last year’s result is not yet carried over and this one waits on 690',
    { 100: 1390, 370: -100, 500: -800, 590: -200, 690: -390, 691: 100 },
    290,
  ],
  [
    'only its tax is still open beside the result',
    { 100: 1750, 370: -250, 500: -750, 590: -1000, 691: 250 },
    750,
  ],
])('every table tells the same net profit when %s', (_, balances, profit) => {
  const { balance } = storedOf(balances);
  expect(incomeTable({ balanceCurrent: balance }).rows.at(-1)?.current?.value).toEqual(D(profit));
  const compared = buildHorizontalVertical({
    currentBalance: balance,
    currentIncome: [],
    previousBalance: null,
    previousIncome: null,
  });
  expect(compared.balance.find(({ itemCode }) => itemCode === 'PASIF.OZKAYNAK.59')?.current).toEqual(
    D(profit),
  );
});

test('the supplementary tables take what the statements give and say what the rest waits for', () => {
  const { balance, income } = storedOf(OPEN);
  const valueIn = ({ rows }: { rows: FormalTableRow[] }, key: string) =>
    rows.find((row) => row.key === key)?.current;

  const cashflow = buildMsugtCashflow(balance, storedOf(OLD).balance);
  // Opening cash of 50 and closing cash of 340 give a change of 290. The sources carry the opening
  // amount with a minus sign, so that they add up to the same 290.
  expect(['A', 'D', 'E'].map((key) => valueIn(cashflow, key)?.value?.toNumber())).toEqual([50, 340, 290]);
  expect(valueIn(cashflow, 'E')?.sources.map(({ amount }) => amount?.toNumber())).toEqual([340, -50]);
  expect(valueIn(cashflow, 'B.1')?.note).toBe(TEKDUZEN_REASONS.cashLine);
  expect(valueIn(buildMsugtCashflow(balance, null), 'E')?.note).toBe(TEKDUZEN_REASONS.previousMissing);
  // A previous balance sheet without a cash line shows no opening amount, yet counts as zero in
  // the change, hence 340. A line whose figure is missing makes the change unknown instead.
  const withoutCash = balance.filter(({ itemCode }) => itemCode !== 'AKTIF.DONEN.10');
  expect(valueIn(buildMsugtCashflow(balance, withoutCash), 'A')).toBeNull();
  expect(valueIn(buildMsugtCashflow(balance, withoutCash), 'E')?.value).toEqual(D(340));
  const unknown = balance.map((line) => ({ ...line, figure: missing('Okunamadı.') }));
  expect(valueIn(buildMsugtCashflow(balance, unknown), 'E')?.note).toMatch(/nakit değişimi yazılamadı/);

  // The single cost account is 621, so the production rows are null and not waiting, and the table
  // counts as available.
  const costs = buildMsugtCostOfSales(income);
  expect(['S.1', 'S.2', 'S'].map((key) => valueIn(costs, key)?.value?.toNumber())).toEqual([
    undefined,
    -40,
    -40,
  ]);
  expect(valueIn(costs, 'S.1')).toBeNull();
  expect([costs.available, valueIn(costs, 'A')]).toEqual([true, null]);
  // Costs taken from 710 and 730 are not those of a trader, so rows without an income bridge wait
  // and the reason names both accounts.
  const open = storedOf({ 100: 60, 600: -100, 710: 25, 730: 15 }).income;
  expect(buildMsugtCostOfSales(open).reason).toMatch(/ 710 ve 730 hesaplarından yazıldı\.$/);
  expect(valueIn(buildMsugtProfitDistribution(income), 'A.NET')?.value).toEqual(D(40));
  expect(valueIn(buildMsugtProfitDistribution([]), 'A.NET')?.note).toBe(
    TEKDUZEN_REASONS.incomeMissingForExtra,
  );
  expect(buildMsugtFundFlow()).toMatchObject({ available: false, reason: TEKDUZEN_REASONS.fundFlow });
});

test('items change against the previous period and share in the total of their side', () => {
  const now = storedOf({ 100: 50, 120: 150, 320: -100, 500: -250, 580: 150 });
  const before = storedOf({ 100: 200, 153: 200, 500: -500, 580: 100, 600: 0 });
  const input = {
    currentBalance: now.balance,
    currentIncome: [],
    previousBalance: before.balance,
    previousIncome: null,
  };
  const analysis = buildHorizontalVertical(input);
  const rowOf = (code: string) => analysis.balance.find(({ itemCode }) => itemCode === code);
  // Cash falls from 200 of 400 to 50 of 200: -150 is -0.75 of 200, and the share drops from 0.5 to
  // 0.25.
  expect(rowOf('AKTIF.DONEN.10')).toMatchObject({
    difference: D(-150),
    changePct: D('-0.75'),
    shareCurr: D('0.25'),
    sharePrev: D('0.5'),
    sharePts: D('-0.25'),
  });
  const loss = analysis.balance.find(({ itemCode }) => itemCode.endsWith('.58'));
  // A loss that grows from 100 to 150 is a change of -0.5, as the difference of -50 is divided by
  // 100 and not by -100.
  expect(loss).toMatchObject({ previous: D(-100), difference: D(-50), changePct: D('-0.5') });
  // An item absent from an existing previous balance sheet counts as 0, not as null.
  expect(rowOf('PASIF.KVYK.32')).toMatchObject({ shareCurr: D('0.5'), previous: D(0), difference: D(100) });
  // Group 15 exists only in the previous period and still appears, in the order of the codes.
  expect(analysis.balance.map(({ itemCode }) => itemCode).slice(3, 6)).toEqual([
    'AKTIF.DONEN.10',
    'AKTIF.DONEN.12',
    'AKTIF.DONEN.15',
  ]);
  expect(analysis.notes).toHaveLength(2);
  const { income } = storedOf({ 100: 70, 600: -70 });
  // An empty previous balance sheet means no comparison, even with a previous income statement at
  // hand.
  const alone = buildHorizontalVertical({
    ...input,
    currentIncome: income,
    previousBalance: [],
    previousIncome: income,
  });
  expect(alone).toMatchObject({ hasPrevious: false });
  expect(
    [...alone.balance, ...alone.income].every(
      ({ previous, sharePrev }) => previous === null && sharePrev === null,
    ),
  ).toBe(true);
  // Last year's result still stands on 590 beside this year's open one.
  const closed = storedOf({ 100: 700, 500: -500, 590: -200 }).balance;
  const open = storedOf({ 100: 1000, 500: -500, 590: -200, 600: -300 }).balance;
  const resultsOf = (sameLength: boolean) =>
    buildHorizontalVertical({ ...input, currentBalance: open, previousBalance: closed, sameLength })
      .balance.filter(({ itemCode }) => itemCode.includes('.59'))
      .map((row) => [row.previous, row.current, row.difference].map((value) => value?.toNumber()));
  // The open 300 is this year's result and is set against last year's 200. The 200 still on 590
  // moves to another item that had 0 before.
  expect(resultsOf(true)).toEqual(
    expect.arrayContaining([
      [200, 300, 100],
      [0, 200, 200],
    ]),
  );
  // Between periods of unequal length the result has no difference, though other balance sheet
  // items can still have one, as the last check shows.
  expect(resultsOf(false)).toContainEqual([200, 300, undefined]);
  const ofHalfYear = buildHorizontalVertical({
    ...input,
    currentIncome: storedOf({ 100: 140, 600: -140 }).income,
    previousIncome: income,
    sameLength: false,
  });
  expect(ofHalfYear.income[0]).toMatchObject({
    previous: D(70),
    current: D(140),
    difference: null,
    changePct: null,
  });
  expect(ofHalfYear.balance.some(({ difference }) => difference)).toBe(true);
});
