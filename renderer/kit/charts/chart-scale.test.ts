/*
 * Checks the axis steps for positive and mixed values, a lone negative and a lone zero.
 */
import { expect, test } from 'vitest';
import { axisTicks } from './chart-scale.ts';

// For 12 and 37 the rough step is 37 / 4 = 9.25, which goes up to 10.
test.each([
  [
    [12, 37],
    [0, 10, 20, 30, 40],
  ],
  [
    [-3_200_000, 6_000_000],
    [-5_000_000, -2_500_000, 0, 2_500_000, 5_000_000, 7_500_000],
  ],
  [[-5], [-6, -4, -2, 0]],
  [[0], [0, 0.25]],
])('the axis of %j counts %j', (values, ticks) => {
  expect(axisTicks(values)).toEqual(ticks);
});
