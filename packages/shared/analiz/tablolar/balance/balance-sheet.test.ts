/*
 * Builds small trial balances from account codes and signed numbers, turns them into balance
 * sheets and checks the totals, the warnings and the period result read from them. The first tests
 * cover the sheet itself: open and closed books, off-balance accounts, estimates and codes without
 * a place. The later ones cover closed books whose 590 or 591 may still hold an earlier year's
 * result. For these the turnovers are laid over the lines by hand, because a closed account has no
 * balance left and tells what it earned by its turnovers alone. Where opening lines or a printed
 * income statement are given, they serve as further evidence.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { buildIncomeStatement } from '../income/build.ts';
import { trialBalance } from '../testing/trial-balance.ts';
import { buildBalanceSheet } from './build.ts';
import { earlierResultDoubt, earnedOtherwise } from './earlier-result.ts';
import { netResultFromBalance } from './net-result.ts';
import { groupAmount, sectionTotal } from './read.ts';

/**
 * Balance by account code: a debit is positive, a credit negative. A set that adds up to zero has
 * equal debits and credits.
 */
type Balances = Readonly<Record<string, number>>;

/**
 * Contra accounts keep their own sign: 257 lowers the assets to 300 + 200 - 50 = 450, and 501
 * lowers equity to 200 - 100 + 100 = 200, which with the debt of 250 makes 450 again.
 */
const CLOSED = { 100: 300, 255: 200, 257: -50, 320: -250, 500: -200, 501: 100, 590: -100 };
const LOSS = { 100: 100, 500: -140, 591: 40 };
/**
 * Income of 100 less costs of 60 leaves an open profit of 40, just what the sources of 200 lack
 * beside assets of 240.
 */
const OPEN = { 100: 240, 500: -200, 600: -100, 770: 60 };
/** Last year's profit was not yet carried to 570 when this year's accounts were opened. */
const OPEN_WITH_LAST_YEARS_RESULT = { 100: 340, 500: -200, 590: -100, 600: -100, 770: 60 };
/** A declaration: the result stands in equity, and the income statement is closed by an entry of its own. */
const DECLARATION = { 100: 300, 500: -200, 590: -100, 600: -500, 621: 400, 690: 100 };
/**
 * The 75 has no counterpart, so debits and credits differ. The profit is still derived, since
 * assets less sources are 40 without class 9.
 */
const ONE_SIDED_OFF_BALANCE = { ...OPEN, 900: 75 };
/**
 * Balanced only with 900 counted in: assets of 250 stand against sources of 240, and the missing
 * 10 is the credit on 900.
 */
const ENTRY_AGAINST_OFF_BALANCE = { 100: 250, 500: -200, 590: -40, 900: -10 };
/**
 * Assets exceed sources by 50 while the open profit is 40, so the first check in
 * `equityLacksOpenResult` fails. The whole list adds up to zero, and that is what lets the result
 * be derived.
 */
const OPEN_AGAINST_OFF_BALANCE = { 100: 250, 500: -200, 600: -40, 900: -10 };
/**
 * Neither check holds: the gap is 50 against an open profit of 40, and the list adds up to 10. So
 * no result is put into equity and the sources stay at 190.
 */
const INCOMPLETE = { 100: 240, 500: -190, 600: -100, 770: 60 };

test.each<
  [string, Balances, { assets: number; sources: number; result: number | null; from: string; off?: boolean }]
>([
  ['a closed trial balance', CLOSED, { assets: 450, sources: 450, result: 100, from: 'KESIN_MIZAN' }],
  ['a loss', LOSS, { assets: 100, sources: 100, result: -40, from: 'KESIN_MIZAN' }],
  [
    'no profit at all',
    { 100: 5, 500: -5, 590: 0 },
    { assets: 5, sources: 5, result: 0, from: 'KESIN_MIZAN' },
  ],
  ['no result accounts', { 100: 5, 500: -5 }, { assets: 5, sources: 5, result: null, from: 'YOK' }],
  ['an empty one', {}, { assets: 0, sources: 0, result: null, from: 'YOK' }],
  ['open income accounts', OPEN, { assets: 240, sources: 240, result: 40, from: 'ACIK_HESAPLAR' }],
  [
    'open income accounts beside the result of last year',
    OPEN_WITH_LAST_YEARS_RESULT,
    { assets: 340, sources: 340, result: 40, from: 'ACIK_HESAPLAR' },
  ],
  [
    'a tax provision open beside the result before tax',
    { 100: 1750, 370: -250, 500: -750, 590: -1000, 600: 0, 691: 250 },
    { assets: 1750, sources: 1750, result: 750, from: 'ACIK_HESAPLAR' },
  ],
  [
    "this year's profit still on 690 beside the result of last year",
    { 100: 1390, 370: -100, 500: -800, 590: -200, 690: -390, 691: 100 },
    { assets: 1390, sources: 1390, result: 290, from: 'ACIK_HESAPLAR' },
  ],
  [
    "this year's loss still on 690 beside the loss of last year",
    { 100: 400, 500: -800, 591: 100, 690: 300 },
    { assets: 400, sources: 400, result: -300, from: 'ACIK_HESAPLAR' },
  ],
  ['a declaration', DECLARATION, { assets: 300, sources: 300, result: 100, from: 'KESIN_MIZAN' }],
  [
    'off-balance accounts kept on one side',
    ONE_SIDED_OFF_BALANCE,
    { assets: 240, sources: 240, result: 40, from: 'ACIK_HESAPLAR' },
  ],
  [
    'an entry between the balance and the off-balance accounts',
    ENTRY_AGAINST_OFF_BALANCE,
    { assets: 250, sources: 240, result: 40, from: 'KESIN_MIZAN', off: true },
  ],
  [
    'the same with open accounts',
    OPEN_AGAINST_OFF_BALANCE,
    { assets: 250, sources: 240, result: 40, from: 'ACIK_HESAPLAR', off: true },
  ],
  ['a trial balance that lacks a line', INCOMPLETE, { assets: 240, sources: 190, result: null, from: 'YOK' }],
])('%s', (_, balances, { assets, sources, result, from, off = false }) => {
  const lines = trialBalance(balances);
  const sheet = buildBalanceSheet(lines);
  // `hasSyntheticPnl` has to agree with the source of the result: only open accounts lead to a
  // derived group. The empty `warnings` also prove that classes 6, 7 and 9 aren't reported as left
  // out.
  expect(sheet).toMatchObject({
    totalAssets: D(assets),
    totalLiabilitiesEquity: D(sources),
    balanced: assets === sources,
    imbalanceFromOffBalance: off,
    hasSyntheticPnl: from === 'ACIK_HESAPLAR',
    warnings: [],
  });
  const net = netResultFromBalance(sheet, lines);
  expect(net).toMatchObject({ value: result === null ? null : D(result), source: from });
  // The figure has to carry the same value, null included, or the shown number could differ from
  // the computed one.
  expect(net.figure.value).toEqual(net.value);
});

test('every amount names what it is made of, and an estimate stays one up to the total', () => {
  const sheet = buildBalanceSheet(trialBalance(CLOSED));
  const fixedAssets = sheet.sections[1]?.groups[0];
  expect(fixedAssets).toMatchObject({ itemCode: 'AKTIF.DURAN.25', amount: D(150) });
  // The contra account is listed with its negative amount, so the sources add up to the group: 200
  // - 50 = 150.
  expect(fixedAssets?.figure.sources).toMatchObject([
    { kind: 'mizan', id: '255', label: '255 Demirbaşlar', amount: D(200) },
    { kind: 'mizan', id: '257', amount: D(-50) },
  ]);
  expect(sectionTotal(sheet, 'OZKAYNAK')).toEqual(D(200));

  const open = buildBalanceSheet(trialBalance(OPEN_WITH_LAST_YEARS_RESULT));
  // Group 59 occurs twice here, once with last year's 100 from 590 and once with the derived 40.
  // Reading it by its code has to add both.
  expect(groupAmount(open, 'OZKAYNAK', '59')).toEqual(D(140));
  // The order is 50, 59 and the derived 59, which `balanceSheetInSteps` appends after the sorted
  // groups.
  expect(open.sections[4]?.groups.map(({ isSynthetic, figure }) => [isSynthetic, figure.status])).toEqual([
    [false, 'kesin'],
    [false, 'kesin'],
    [true, 'tahmini'],
  ]);
  // One estimated group marks its section and then the total of the sources. The assets contain
  // none and stay certain.
  expect(open.totalLiabilitiesEquityFigure.status).toBe('tahmini');
  expect(open.totalAssetsFigure).toMatchObject({ status: 'kesin', value: D(340) });
});

test('an account that the chart does not know stays in its class, one without a class is named', () => {
  // `8` is too short for a group code and `X1` has no leading digits, so both are left out. 850
  // isn't named, because a zero balance is skipped before its place is checked. Group 14 is
  // unknown but still counts in its class.
  const sheet = buildBalanceSheet(trialBalance({ 141: 30, 500: -50, X1: 15, 8: 5, 850: 0 }));
  expect(sheet.sections[0]?.groups).toMatchObject([{ itemCode: 'AKTIF.DONEN.14', amount: D(30) }]);
  expect(sheet.balanced).toBe(false);
  expect(sheet.warnings).toMatchObject([
    { code: 'BILANCO_DISI_SATIR', detail: { codes: ['8', 'X1'] } },
    { code: 'TANIMSIZ_GRUP', detail: { codes: ['14'] } },
  ]);
});

test.each<[string, number, Balances, number, number?]>([
  ['is the whole balance', 440, { 590: -440 }, 440],
  ['stands beside the profit of the year before', 440, { 590: -1370 }, 440],
  ['is a loss beside that of the year before', 60, { 591: 160 }, -60],
  ['is a profit beside the loss of the year before', 440, { 590: -440, 591: 150 }, 440],
  ['is a loss beside the profit of the year before', 60, { 590: -600, 591: 60 }, -60],
  ['was passed on with its tax, beside a loss', 590, { 590: -440, 591: 150, 691: 0 }, 440],
  ['was moved for each quarter and back', 700, { 590: -440 }, 440],
  ['was passed on with its tax, beside a profit', 590, { 590: -1370, 600: 0, 691: 0 }, 440],
  ['stands beside an earlier profit and corrected costs', 440, { 590: -1370, 600: 0, 621: 0, 691: 0 }, 440],
  ['was moved without 692 beside a loss', 0, { 590: -440, 591: 150, 691: 0 }, 440],
  ['was moved without 692', 0, { 590: -1370 }, 1370],
  ['was moved without 692 or tax beside a loss', 0, { 590: -490, 591: 150, 600: 0, 621: 0 }, 490],
  [
    'was moved at once from 690 beside an earlier profit',
    0,
    { 590: -1270, 600: 0, 621: 0, 690: 0, 691: 0 },
    340,
  ],
  [
    'was moved from 690, income and costs apart, beside an earlier profit',
    0,
    { 590: -1270, 600: 0, 621: 0, 690: 0, 691: 0 },
    340,
    590,
  ],
])('the result of closed books %s', (_, passedOn, result, value, closing = 490) => {
  // These reach only the accounts that a row lists, since the map below runs over existing lines.
  // So `600: 0` or `691: 0` in a row matters: it prints the closed account with its turnover.
  // Without it, the code sees neither the earnings nor the tax.
  const turnovers: Record<string, number> = { 600: 590, 621: 100, 690: closing, 691: 150, 692: passedOn };
  // Equal turnovers on both sides leave the balance as it is. Take 590 passed on beside a balance
  // of 1370: the income of 590 matches it, so the tax of 150 comes off, 440 is the year's own and
  // 930 is earlier.
  const lines = trialBalance({ 100: 2000, 500: -500, 692: 0, ...result }).map((line) => {
    const turnover = D(turnovers[line.accountCode] ?? 0);
    return turnover.isZero() ? line : { ...line, debitTotal: turnover, creditTotal: turnover };
  });
  expect(netResultFromBalance(buildBalanceSheet(lines), lines).value).toEqual(D(value));
});

test.each([
  ['that of the year before', -930, 530],
  ['another amount', -700, 1460],
])('beside a printed profit of 530 an account of the result holds %s', (_, before, value) => {
  // The printed profit is 1000 - 470 = 530, and 1460 - 530 leaves 930. That is an earlier result
  // only if the opening balance was 930 too; with 700 it proves nothing and the whole 1460 counts.
  const lines = trialBalance({ 100: 2000, 500: -540, 590: -1460, 600: -1000, 632: 470, 690: 530 });
  const openingLines = trialBalance({ 100: 1470, 500: -540, 590: before });
  const printed = { income: buildIncomeStatement(lines), openingLines };
  expect(netResultFromBalance(buildBalanceSheet(lines), lines, printed).value).toEqual(D(value));
});

test.each([
  ['still holds last year’s', -930, 0, 440],
  ['still holds what its tax has left of last year’s', -1130, 200, 440],
  ['holds another amount', -700, 0, 1370],
])('of a year that was closed without 692 an account %s', (_, before, taken, value) => {
  // The year earned 690 - 100 = 590 and 440 after tax of 150, so 1370 holds 930 beyond it. An
  // opening of 930 matches directly; one of 1130 matches once the 200 taken off is deducted.
  const turnovers: Record<string, number> = { 590: taken, 600: 690, 621: 100, 691: 150 };
  const lines = trialBalance({ 100: 1870, 500: -500, 590: -1370, 600: 0, 621: 0, 691: 0 }).map((line) => {
    const turnover = D(turnovers[line.accountCode] ?? 0);
    // The credit turnover includes the balance, so what was put on 590 and taken off again is the
    // smaller side: 200 in the second row.
    return { ...line, debitTotal: turnover, creditTotal: turnover.plus(line.creditBalance) };
  });
  const openingLines = trialBalance({ 100: 1430, 500: -500, 590: before });
  const printed = { income: buildIncomeStatement(lines), openingLines };
  expect(netResultFromBalance(buildBalanceSheet(lines), lines, printed).value).toEqual(D(value));
});

test.each<[string, Balances, Balances, number, boolean?]>([
  ['a loss that stands there still', { 591: 150, 580: 20 }, { 591: 190, 580: 20 }, -40],
  ['a loss that was moved', { 591: 150, 580: 20 }, { 591: 190, 580: 170 }, -190],
  ['a profit that may have gone to the owners', { 590: -150 }, { 590: -190 }, 190],
  ['nothing earned since they only took over the balances', { 100: 500, 590: -200 }, { 590: -200 }, 0],
  [
    'nothing earned since they took over those of a year without its closing',
    { 600: -130 },
    { 590: -130 },
    0,
    true,
  ],
  ['the same where its tax was provided for', { 600: -130 }, { 370: -30, 590: -100 }, 0, true],
  ['a loss beside what is left of a profit', { 590: -150 }, { 590: -110, 591: 300 }, -300, true],
  ['a profit that nobody took off', { 590: -150 }, { 590: -190 }, 40, true],
  [
    'a profit beside the tax that is still open',
    { 590: -150 },
    { 100: 490, 370: -10, 590: -190, 691: 10 },
    30,
    true,
  ],
])('books without their closed accounts tell %s', (_, before, now, value, isMoved = false) => {
  // `now` may replace the cash of 500. Equal turnovers of 5 on 100 show that the list prints
  // movements, without changing a balance. Then an untouched 590 proves that last year's profit is
  // still there; a bare list of balances can't.
  const lines = trialBalance({ 100: 500, 500: -300, ...now }).map((line) => ({
    ...line,
    debitTotal: line.debitBalance.plus(line.accountCode === '100' && isMoved ? 5 : 0),
    creditTotal: line.creditBalance.plus(line.accountCode === '100' && isMoved ? 5 : 0),
  }));
  // Cash opens at 430 against 500 now, which shows that the books have moved. Only the row that
  // sets it to 500 beforehand counts as just opened, and there the whole result is an earlier one.
  const openingLines = trialBalance({ 100: 430, 500: -300, ...before });
  const printed = { income: buildIncomeStatement(lines), openingLines };
  expect(netResultFromBalance(buildBalanceSheet(lines), lines, printed).value).toEqual(D(value));
});

test.each([
  ['nobody took anything off', 0, 590],
  ['last year’s tax was taken off', 200, 590],
  ['last year’s result was taken off', 930, null],
])('closed accounts tell that they earned otherwise where %s', (_, taken, earned) => {
  // The accounts earned 590 while the result says 1370, a gap of 780. Taking off 200 doesn't
  // explain it, so 590 is reported; taking off 930 does, and the answer is null.
  const lines = trialBalance({ 590: -1370, 600: 0 }).map((line) => {
    const turnover = D(line.accountCode === '590' ? taken : 590);
    return { ...line, debitTotal: turnover, creditTotal: turnover.plus(line.creditBalance) };
  });
  expect(earnedOtherwise(lines, D(1370))).toEqual(earned && D(earned));
});

test.each([
  ['holds just what was earned', 590, 0, -590, false],
  ['holds what 692 passed on', 700, 590, -590, false],
  ['holds more', 590, 0, -930, true],
  ['stands alone', 0, 0, -590, true],
])(
  'closed books whose result %s may hold an earlier one: %s %s %s %s',
  (_, earned, passedOn, result, isDoubted) => {
    const turnovers: Record<string, number> = { 600: earned, 692: passedOn };
    const lines = trialBalance({ 100: 1500, 590: result, 600: 0, 692: 0 }).map((line) => {
      const turnover = D(turnovers[line.accountCode] ?? 0);
      return { ...line, debitTotal: turnover, creditTotal: turnover };
    });
    // The empty opening lines are needed: with any given, `earlierResultDoubt` returns null at
    // once. In the row that stands alone, nothing was earned or passed on, so there is nothing to
    // prove the balance by.
    expect(earlierResultDoubt(lines, []) !== null).toBe(isDoubted);
  },
);
