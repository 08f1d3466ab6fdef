/*
 * Tests the capital-loss levels at and around their thresholds, and the cases that can't be
 * judged.
 */
import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { ttk376Degerlendir } from './ttk376.ts';

// With reserves of 20,000 the base is 120,000, so equity of 60,000 is exactly half lost and 40,000
// two thirds. A negative unpaid amount counts as zero.
test.each([
  // capital, unpaid, equity, second threshold known → level, status
  [100_000, 0, '60000.01', true, 0, 'UYGUN'],
  [100_000, 0, '60000', true, 1, 'DIKKAT'],
  [100_000, 0, '40000', true, 2, 'RISKLI'],
  [100_000, 30_000, '40000', true, 0, 'UYGUN'],
  [100_000, -30_000, '-1', true, 3, 'RISKLI'],
  [100_000, 0, '-1', false, 3, 'HESAPLANAMADI'],
  [0, 0, '-1', true, 0, 'HESAPLANAMADI'],
])('capital %d, unpaid %d, equity %s', (capital, unpaid, equity, known, level, status) => {
  const result = ttk376Degerlendir({
    capital: D(capital),
    unpaidCapital: D(unpaid),
    legalReserves: D(20_000),
    equity: D(equity),
    half: D('0.5'),
    twoThirds: known ? D(2).div(3) : null,
  });
  expect(result).toMatchObject({ level, status });
});
