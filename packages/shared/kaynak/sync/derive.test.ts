/*
 * Checks the way from voucher lines to a trial balance and on to its comparison with a printed
 * one. The helper feeds lines into a tally and derives from it without a chart, so account names
 * are made up from codes; the last test sends printed rows through the real matrix parser before
 * it compares them.
 */
import { expect, test } from 'vitest';
import { parseMizanMatrix } from '../../belge/taninma/mizan/parse-matrix.ts';
import { kurusOf } from './amounts.ts';
import { deriveTrialBalance, matrixOf } from './derive.ts';
import { compareWithExcel } from './excel-comparison.ts';
import { JournalTally } from './tally.ts';

test('amount texts become kuruş, half up', () => {
  // A second separator or an exponent makes a text unreadable, which counts as 0. `-0.001` must
  // give a plain 0, as toEqual tells it from -0.
  const texts = ['12,345', '12.3449', '-0.005', '1.2', '0,999', '12', '', '1e3', '1.234,56', '-0.001'];
  expect(texts.map(kurusOf)).toEqual([1235, 1234, -1, 120, 100, 1200, 0, 0, 0, 0]);
});

function derive(...lines: [account: string, debit: string, credit: string][]) {
  const tally = new JournalTally({
    periodStart: '2026-01-01',
    periodEnd: '2026-12-31',
    openingRule: 'devir',
    closingRule: 'haric',
    openingValues: [],
    closingValues: ['K'],
  });
  for (const [a, dr, cr] of lines)
    tally.add({ d: '2026-03-01', v: '1', a, dr, cr, t: null, x: null, b: null });
  return deriveTrialBalance(tally, null);
}

test('postings on a parent get a code that no sub-account has, with or without dots', () => {
  const derived = derive(
    ['120', '1', '0'],
    ['120.0', '2', '0'],
    ['32001', '0', '-0.40'],
    ['3200105', '0', '3.40'],
  );
  expect(
    derived.lines.map(({ accountCode, level, isLeaf }) => `${accountCode} ${level}${isLeaf ? '' : ' üst'}`),
  ).toEqual(['120 1 üst', '120.00 2', '120.0 2', '320 1 üst', '32001 2 üst', '32001.0 3', '3200105 3']);
  // 32001 has a credit of -0.40, which becomes a debit balance of 40: 100 + 200 + 40 on the debit
  // side against 340 on the credit side.
  expect(derived.totals).toEqual({
    debitTotal: 300,
    creditTotal: 300,
    debitBalance: 340,
    creditBalance: 340,
  });
  expect(matrixOf(derived)[3]).toEqual([
    '32001.0',
    'Hesap 32001 (doğrudan hareket)',
    '0,00',
    '-0,40',
    '0,40',
    '0,00',
  ]);
});

test('what can’t be read or doesn’t balance is told', () => {
  expect(derive(['100', '5', '0'], ['', '0', '5'], ['600', '0', '1e3']).warnings).toEqual(
    ['eşit değil', '1 fiş satırının tarihi ya da hesap kodu', '1 fiş satırının tutarı'].map((part) =>
      expect.stringContaining(part),
    ),
  );
});

test.each<[string, string[], string[]]>([
  ['every level', ['120;10;3', '120 01;4;0', '120 02;5;3'], []],
  ['main accounts only', ['120;10;3'], []],
  ['a sub-account that it lacks', ['120;10;3', '120.01;4;0'], ['120 farkli 800', '120.02 yalniz_kaynak 800']],
  ['the same balance from other turnovers', ['120;11;4'], ['120 farkli 200']],
  ['turnovers that differ against each other', ['120;11;2'], ['120 farkli 200']],
])('an Excel trial balance with %s', (_case, printed, differing) => {
  // Account 120 comes to 10 debit and 3 credit with its sub-accounts, 1 and 0 without them. In the
  // third case the printed 120 keeps 10 - 4 = 6 and 3 - 0 = 3, which lies 5 + 3 away from its own
  // postings.
  const { lines } = derive(['120', '1', '0'], ['120.01', '4', '0'], ['120.02', '5', '3']);
  const rows = ['Hesap Kodu;Borç;Alacak', ...printed].map((row) => row.split(';'));
  const excel = parseMizanMatrix([{ name: 'CSV', rows }], { detectProgram: false }).lines;
  const comparison = compareWithExcel(lines, excel, true);
  expect(
    comparison.rows
      .filter(({ status }) => status !== 'esit')
      .map((row) => `${row.accountCode} ${row.status} ${row.totalsDiffMinor}`),
  ).toEqual(differing);
  expect(comparison.summary.zero).toBe(!differing.length);
});
