/*
 * Runs `standingDeposits` on signed movements and checks how many stay unpaired.
 */
import { expect, test } from 'vitest';
import { standingDeposits } from './deposit.ts';

// In the first case neither put explains 1,545,000 alone, but both together leave 3 % interest; in
// the last, the return precedes the only put, so both stand.
test.each<[string, [string, number][], number]>([
  [
    'two that came back in one sum',
    [
      ['2025-03-01', -1_000_000],
      ['2025-03-03', -500_000],
      ['2025-04-03', 1_545_000],
    ],
    0,
  ],
  [
    'one that came back in parts',
    [
      ['2025-03-01', -1_000_000],
      ['2025-04-01', 500_000],
      ['2025-04-03', 530_000],
    ],
    0,
  ],
  [
    'one of last year and one that is still open',
    [
      ['2025-01-10', 800_000],
      ['2025-03-01', -1_000_000],
    ],
    2,
  ],
])('%s: their interest counts, and what stands over the year only changed its account', (_, rows, count) => {
  const movements = rows.map(([txDate, amountMinor]) => ({ txDate, amountMinor }));
  expect(standingDeposits(movements).size).toBe(count);
});
