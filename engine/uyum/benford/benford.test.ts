/*
 * Checks how the sample is drawn and how its digits are judged. The digit test feeds
 * analyzeBenford with made-up amounts; the other two run the generator benfordInputs to its end
 * with atOnce and look at the amounts that remain.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { atOnce } from '#shared/data/steps.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { analyzeBenford } from './benford.ts';
import { benfordInputs } from './sample.ts';

// The first two rows add up to 100 amounts and the third to 99, which is one too few to be judged.
test.each([
  [[30, 18, 12, 10, 8, 7, 6, 5, 4], 'YAKIN'],
  [[10, 10, 10, 10, 30, 10, 10, 5, 5], 'UYUMSUZ'],
  [[30, 18, 12, 10, 8, 7, 6, 5, 3], 'HESAPLANAMADI'],
])('first digits counted %j are %s', (counts, conformity) => {
  const values = counts.flatMap((count, index) =>
    Array.from({ length: count }, () => ({ id: '', label: '', amount: D(`-0.0${index + 1}7`) })),
  );
  const result = analyzeBenford(values);
  expect(result.conformity).toBe(conformity);
  // Digit 7 has 10 against 5.8 expected, but its z of about 1.80 stays under 1.96.
  if (conformity === 'UYUMSUZ')
    expect([result.chiSquare?.toFixed(2), result.excessDigits]).toEqual(['83.52', [5]]);
});

test('an account that was closed counts its turnover once', () => {
  const lines = trialBalance({ 120: 0, 320: 0 }).map((line) => ({
    ...line,
    id: '',
    debitTotal: D(70),
    creditTotal: D(line.accountCode === '120' ? 70 : 90),
  }));
  const { values } = atOnce(benfordInputs(lines, 'toplam'));
  expect(values.map(({ amount }) => amount.toNumber())).toEqual([70, 70, 90]);
});

test('a parent account stays out of the sample, a neighbour with the same start does not', () => {
  const lines = trialBalance({ 120: 5, '120.1': 2, '120.10': 3 }).map((line) => ({
    id: '',
    debitTotal: ZERO,
    creditTotal: ZERO,
    ...line,
  }));
  // Without turnovers the sample falls back to the balances; 120.1 is the start of 120.10 but not
  // its parent.
  const { values, note } = atOnce(benfordInputs(lines, ''));
  expect(values.map(({ amount }) => amount.toNumber())).toEqual([2, 3]);
  expect(note).toContain('1 üst hesap');
});
