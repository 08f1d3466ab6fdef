/*
 * Runs the thin-capitalisation assessment on small trial balances, in which a negative number is a
 * credit balance. With equity of 100 and a coefficient of 3, most cases work around a limit of
 * 300. They cover which accounts a mark reaches, what counts as debt, and when missing books leave
 * the result open.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { D } from '#shared/money/decimal.ts';
import { ortuluSermayeDegerlendir } from './thin-cap.ts';

/**
 * The turnover is added to both sides' totals while the balances stay, so a case can move money
 * through an account without changing what is owed at the end.
 */
const judge = (
  balances: Record<string, number>,
  { marked, turnover = 0 }: { marked?: string; turnover?: number } = {},
) =>
  ortuluSermayeDegerlendir({
    coefficient: D(3),
    periodEndEquity: D(100),
    lines: trialBalance(balances).map((line) => ({
      ...line,
      debitTotal: line.debitBalance.plus(turnover),
      creditTotal: line.creditBalance.plus(turnover),
    })),
    marks: marked
      ? [{ accountCode: marked, label: 'Kardeş', relation: 'iliskili_kisi', expenseEffect: 'var' }]
      : [],
  });

// Account 336 counts through its mark alone, so the debt shows whether the codes matched. The last
// row has equal digits, 33611, but different segments.
test.each([
  ['336.01', '336 01', '600'],
  ['336 01', '336.01.005', '600'],
  ['33601', '336-01', '600'],
  ['336.01', '33601', '600'],
  ['336.1', '336.10', '0'],
  ['336.11', '336.1.1', '0'],
])('a mark on %s beside the account %s finds %s', (marked, account, debt) => {
  const { amounts, resultText } = judge({ [account]: -600 }, { marked });
  expect(amounts.debt.toString()).toBe(debt);
  expect(resultText.includes(`hesabı bulunmayan işaret: ${marked} Kardeş`)).toBe(debt === '0');
});

// 250 + 100 = 350 passes 300, and without a mark nothing tells whether interest was expensed.
test('loans from affiliates count without a mark', () => {
  expect(judge({ '332.01': -250, 433: -100 })).toMatchObject({
    outcome: 'KAPSAMDA_ETKI_BILINMIYOR',
    amounts: { debt: D(350) },
  });
});

test('what a partner has lent counts on his account of receivables, too, but not what was paid back there', () => {
  expect(judge({ '131.01': -250 }, { turnover: 9000 })).toMatchObject({
    outcome: 'KAPSAM_DISI',
    amounts: { debt: D(250) },
  });
});

test('without a ledger a turnover above the limit leaves it open whether a day exceeded it', () => {
  expect(judge({ 331: 0 }, { turnover: 299 }).status).toBe('UYGUN');
  expect(judge({ 331: 0, 500: -100 }).resultText).toContain('yalnız bakiyeler var');
  expect(judge({ 331: 0 }, { turnover: 301 })).toMatchObject({
    status: 'HESAPLANAMADI',
    resultText: expect.stringContaining('muavini'),
  });
});

test.each([
  [{ 100: 140, 500: -100, 600: -40 }, 'tahmini'],
  [{ 100: 140, 370: -10, 500: -100, 600: -40, 691: 10 }, 'kesin'],
])('the limit by last year’s books %j is %s: a profit owes its tax', (balances, status) => {
  const { limit } = ortuluSermayeDegerlendir({
    coefficient: D(3),
    periodEndEquity: D(100),
    lines: trialBalance({ 331: -50 }),
    openingLines: trialBalance(balances),
  });
  expect(limit.status).toBe(status);
});

// Paid-in capital is 400 − 300 = 100, so the limit is 300 and the debt of 600 exceeds it by 300.
test('a company’s first year begins with what was paid in of its capital, however much it has earned since', () => {
  const { equity, amounts } = ortuluSermayeDegerlendir({
    coefficient: D(3),
    periodEndEquity: D(400),
    foundedOn: '2025-05-12',
    lines: trialBalance({ 102: 1000, 331: -600, 500: -400, 501: 300, 600: -300 }),
  });
  expect([equity.status, amounts.limit, amounts.excess]).toEqual(['tahmini', D(300), D(300)]);
});

// Against a debt of 400, equity without the profit allows 100 × 3 = 300 in the first row and 350 ×
// 3 = 1,050 in the second.
test.each([
  ['the year’s own profit', { 102: 800, 331: -400, 500: -100, 600: -300 }, 'HESAPLANAMADI'],
  ['what it began with', { 102: 800, 331: -400, 500: -350, 600: -50 }, 'UYGUN'],
])('where last year’s books are unknown, a limit that holds only by %s', (_, balances, status) => {
  const lines = trialBalance(balances);
  const judged = ortuluSermayeDegerlendir({ coefficient: D(3), periodEndEquity: D(400), lines });
  expect(judged.status).toBe(status);
});
