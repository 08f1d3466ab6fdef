/*
 * Checks the direct cash flow table from the reading of single statements up to the finished
 * result. Small builders make movements, statements, accounts and ledger lines for January 2025,
 * with defaults that leave out periods and balances, so each test states only what it depends on.
 * The first tests call the statement helpers directly; the others build a whole table and look at
 * its coverage, figures and warnings.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { figure } from '../../../money/figure.ts';
import type { CashFlowClassCode } from '../cash-flow-classes.ts';
import {
  type BankMovement,
  type BankStatement,
  balanceAtStartOf,
  reportedBalanceAtEndOf,
  statementRange,
} from './bank-statement.ts';
import { buildDirectCashflow } from './build.ts';
import type { StatementAccount } from './coverage.ts';
import type { DirectCashflowInput } from './direct-cash-flow.ts';

/**
 * Without further arguments the movement has no printed balance and is unclassified, which is
 * enough to raise the warning about unclassified lines.
 */
const move = (
  day: number,
  amount: number,
  balance: number | null = null,
  flowClass: CashFlowClassCode = 'DIGER',
): BankMovement => ({
  txDate: `2025-01-${String(day).padStart(2, '0')}`,
  amount: D(amount),
  balanceAfter: balance === null ? null : D(balance),
  flowClass,
});
/**
 * With no period or balances given, the range has to come from the lines.
 */
const statement = (lines: BankMovement[], fields: Partial<BankStatement> = {}): BankStatement => ({
  id: 's',
  label: 'A',
  periodStart: null,
  periodEnd: null,
  opening: null,
  closing: null,
  lines,
  ...fields,
});
const MONTH = { periodStart: '2025-01-01', periodEnd: '2025-01-31' };
/**
 * The label doubles as the id, so labels must differ within one test.
 */
const account = (label: string, statements: BankStatement[], currency = 'TRY'): StatementAccount => ({
  id: label,
  label,
  currency,
  statements,
});
/**
 * The default code has a leading space and still has to be found under the bank accounts.
 */
const bank = (balance: number, accountCode = ' 102.01') => [
  { rowNo: 1, accountCode, accountName: 'Banka', debitBalance: D(balance), creditBalance: D(0) },
];
/**
 * By default there are no ledger lines, so the books can't raise the coverage unless a test passes
 * some.
 */
const table = (accounts: StatementAccount[], input: Partial<DirectCashflowInput> = {}) =>
  buildDirectCashflow({
    periodLabel: 'Ocak',
    ...MONTH,
    accounts,
    currentLines: [],
    openingLines: [],
    indirect: null,
    ...input,
  });

test('a statement without a period covers the span of its readable dates', () => {
  const unreadable = { ...move(1, 1), txDate: '31.12' };
  expect(statementRange(statement([move(9, 1), unreadable, move(3, 1)]))).toEqual({
    from: '2025-01-03',
    to: '2025-01-09',
  });
  expect(statementRange(statement([unreadable]))).toBeNull();
  // A period that ends before it starts gives no range either.
  expect(statementRange(statement([], { periodStart: '2025-02-01', periodEnd: '2025-01-01' }))).toBeNull();
});

test('balances come from the opening balance, the printed ones or the closing balance, whatever the order of lines', () => {
  const range = { from: '2025-01-03', to: '2025-01-09' };
  // The last line has no printed balance, so the balance after it has to be derived from the one
  // before.
  const printed = [move(3, 10, 110), move(5, 20, 130), move(5, -5, 125), move(9, 7)];
  const [plain, newestFirst] = [statement(printed), statement(printed.toReversed())];
  // The given opening balance wins over the printed ones: 50 plus the 10 moved on the 3rd is 60,
  // not the printed 110.
  expect(balanceAtStartOf(statement(printed, { opening: D(50) }), range, '2025-01-05')).toEqual(D(60));
  // Banks may list the newest line first; both orders must give the same answers.
  for (const one of [plain, newestFirst]) {
    expect(balanceAtStartOf(one, range, '2025-01-05')).toEqual(D(110));
    expect(balanceAtStartOf(one, range, '2025-01-09')).toBeNull();
    // The last printed balance of 125 plus the 7 that follow it.
    expect(reportedBalanceAtEndOf(one, range, '2025-01-09')).toEqual(D(132));
    expect(reportedBalanceAtEndOf(one, range, '2025-01-02')).toBeNull();
  }
  const closing = statement([move(3, 1)], { closing: D(9) });
  // A closing balance holds for the end of the range only, so the day before stays unknown.
  expect(reportedBalanceAtEndOf(closing, range, '2025-01-08')).toBeNull();
  expect(reportedBalanceAtEndOf(closing, range, '2025-01-09')).toEqual(D(9));
});

// The statement ends at 10 and its lines pay out 9. Only when the ledger shows both numbers does
// the span from the 3rd to the 28th count as the whole month and the unused account B drop out.
test.each([
  ['as booked', 10, 9, 'kesin'],
  ['with less than booked', 12, 9, 'kismi'],
  ['after more was paid than they tell', 10, 12, 'kismi'],
])('statements without a period that end %s, beside an unused account', (_, booked, paid, status) => {
  const accounts = [account('A', [statement([move(3, 14, 19), move(28, -9, 10)])]), account('B', [])];
  // No opening lines are passed, so the comparison of payments is what decides here.
  const currentLines = bank(booked).map((line) => ({ ...line, creditTotal: D(paid) }));
  expect(table(accounts, { currentLines })).toMatchObject({ status });
});

test('a fully covered period adds up and agrees with the balances of its statements', () => {
  // The lines add up to 55, which takes the opening balance of 10 to the closing one of 65.
  const lines = [
    move(2, 100, null, 'MUSTERI_TAHSILAT'),
    move(3, -30, null, 'KIRA'),
    move(3, 0, null, 'KIRA'),
    move(4, -20, null, 'YATIRIM'),
    move(5, 5),
  ];
  const whole = statement(lines, { ...MONTH, opening: D(10), closing: D(65) });
  const known = (value: number) => figure(value, [], { unit: 'para' });
  const result = table([account('A', [whole])], {
    currentLines: bank(70),
    indirect: {
      available: true,
      reason: null,
      figures: { faaliyet: known(70), yatirim: known(-20), finansman: known(0) },
    },
  });
  expect(result).toMatchObject({ available: true, status: 'kesin', coverage: { full: true } });
  const { isletme, yatirim, netDegisim } = result.activities;
  // Operating is 100 − 30 + 5, as the unclassified 5 counts there; with the investment of −20 the
  // net change is 55.
  expect([isletme, yatirim, netDegisim].map(({ value }) => Number(value))).toEqual([75, -20, 55]);
  const rent = result.classes.find(({ code }) => code === 'KIRA');
  // The payment of zero counts as a line without changing either sum.
  expect([rent?.inflow, rent?.outflow, rent?.lineCount]).toEqual([D(0), D(-30), 2]);
  expect(result.cash.outsideClosing.value).toEqual(D(5));
  expect(result.cash.ledgerOpening.note).toBe(
    'Dönem başı 102 Bankalar bakiyesi (açılış bilançosu) için mizan yok.',
  );
  // Direct minus indirect: 75 against 70 for operating, and no difference in the other two.
  expect(result.bridge.rows.map(({ difference }) => Number(difference.value))).toEqual([5, 0, 0]);
  // A single warning also proves that neither partial coverage nor a gap between balances was
  // reported.
  expect(result.warnings).toEqual(['1 ekstre satırı sınıflandırılamadı ve "Diğer" sınıfında gösterildi.']);
});

test('a statement that goes on past the period tells the balance at its end by the opening one', () => {
  const later = { ...move(1, 900), txDate: '2025-02-03' };
  // The closing balance of 980 belongs to the end of February. The one for 31 January is derived
  // from the opening balance: 10 + 100 − 30 = 80, without the 900 of February.
  const whole = statement([move(2, 100), move(31, -30), later], {
    periodStart: '2025-01-01',
    periodEnd: '2025-02-28',
    opening: D(10),
    closing: D(980),
  });
  expect(table([account('A', [whole])]).cash.statementClosing).toMatchObject({
    value: D(80),
    status: 'kesin',
  });
});

test('movements in overlapping statements count once, and a missing one shows between the balances', () => {
  // The two movements of 5 on the 10th differ in their printed balance, so both count. The second
  // statement repeats just the latter.
  const first = statement([move(1, 5, 5), move(10, 5, 10), move(10, 5, 15)], { opening: D(0) });
  const second = statement([move(10, 5, 15), move(10, 1, 16), move(31, 4, 21)], { id: 't' });
  // Passed in reverse, so the result depends on the sorting by start.
  const result = table([account('A', [second, first])]);
  // 15 from the first statement, and 1 and 4 from the second.
  expect(result.activities.netDegisim.value).toEqual(D(20));
  expect(result.coverage).toMatchObject({ full: true, coveredAccountDays: 31 });
  // The balances rise from 0 to 21 but the lines tell of 20 only, so 1 is missing.
  expect(result.warnings.at(-1)).toContain('1,00');
});

// The first statement ends on the 10th with 15 and the second begins on the 21st. An equal opening
// balance fills the ten days between; another one leaves 10 + 11 days.
test.each([
  ['the same balance', 15, 31],
  ['another balance', 16, 21],
])('days between two statements with %s', (_, opening, coveredAccountDays) => {
  const first = statement([move(1, 5, 5), move(10, 10, 15)]);
  const second = statement([move(21, 1), move(31, 1)], { id: 't', opening: D(opening) });
  expect(table([account('A', [first, second])]).coverage).toMatchObject({ coveredAccountDays });
});

test('accounts without a balance, without statements or in another currency make the table partial', () => {
  const half = { periodStart: '2025-01-01', periodEnd: '2025-01-15' };
  const result = table([
    account('A', [statement([move(2, 1)], { ...half, opening: D(7) })]),
    account('B', [statement([move(2, 1)], half)]),
    account('C', []),
    account('D', [statement([move(2, 1000)], half)], 'USD'),
  ]);
  expect(result.coverage.accounts.map(({ state }) => state)).toEqual(['kismi', 'kismi', 'yok', 'doviz']);
  // Two accounts with 15 days each, out of four with 31.
  expect(result.coverage).toMatchObject({ coveredAccountDays: 30, totalAccountDays: 124, full: false });
  // The 1000 in dollars must not enter the sum.
  expect(result.activities.netDegisim).toMatchObject({ value: D(2), status: 'kismi' });
  // A balance missing for B leaves the sum of the others as a partial one and names the account.
  expect(result.cash.statementOpening).toMatchObject({
    value: D(7),
    status: 'kismi',
    note: 'Kısmi toplam: B hesabının ekstresinde bakiye bilgisi yok.',
  });
});

test('without statements only the ledger tells of the cash', () => {
  // The opening ledger has a line, but not under the bank accounts, so its bank balance is a known
  // zero and not a missing one.
  const result = table([account('A', [])], {
    currentLines: bank(70),
    openingLines: bank(1, '100'),
  });
  expect(result).toMatchObject({
    available: false,
    status: 'eksik',
    lines: [],
    bridge: { available: false },
  });
  expect(result.activities.isletme.note).toMatch(
    /^İşletme faaliyetlerinden net nakit hesaplanamadı: Bu dönem/,
  );
  expect([result.cash.ledgerOpening.value, result.cash.ledgerClosing.value]).toEqual([D(0), D(70)]);
});
