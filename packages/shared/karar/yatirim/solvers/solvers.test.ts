/*
 * Checks the rate solvers and the payback against short series with known answers. Each table
 * pairs a result with its reason, so that a missing rate or period is also tested for why it is
 * missing.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { modifiedIrr, solveIrr } from './irr.ts';
import { paybackOf } from './payback.ts';

test.each([
  [[-1000, 300, 400, 500], '0.088963', ['0.088963'], 'bulundu'],
  [[-100, 230, -132], '0.100000', ['0.100000', '0.200000'], 'bulundu'],
  [[100, 0, 50], undefined, [], 'isaret_yok'],
  [[-100, 250, -200], undefined, [], 'kok_yok'],
  // The root lies below the floor, which must not pass for it.
  [[-1_000_000, 1], undefined, [], 'kok_yok'],
])('the internal rate of %j', (flows, rate, roots, reason) => {
  // The second series is zero at both 0.1 and 0.2, so the test also fixes which root is chosen.
  // For -100, 250 and -200 the signs change twice, yet no real rate solves it.
  const found = solveIrr(flows.map(D));
  expect([found.rate?.toFixed(6), found.roots.map((root) => root.toFixed(6)), found.reason]).toEqual([
    rate,
    roots,
    reason,
  ]);
});

test('the modified rate finances outflows and reinvests inflows at their own rates', () => {
  const flows = [-120_000, 39_000, 30_000, 21_000, 37_000, 46_000].map(D);
  expect(modifiedIrr(flows, D(0.1), D(0.12))?.toFixed(6)).toBe('0.126094');
  // Without its first flow the series has no outflow left to finance.
  expect(modifiedIrr(flows.slice(1), D(0.1), D(0.12))).toBeNull();
});

test.each([
  [[-100, 60, 60, -50, 40], 3.75, 'bulundu'],
  [[-100, 30, 30], undefined, 'donmuyor'],
  [[0, 10, 20], undefined, 'cikis_yok'],
])('the payback of %j', (flows, periods, reason) => {
  const found = paybackOf(flows.map(D));
  expect([found.periods?.toNumber(), found.reason]).toEqual([periods, reason]);
});
