/*
 * Pins the rounding to whole points, 1 of 8 being 12.5 and scoring 13, and the null without
 * checks.
 */
import { expect, test } from 'vitest';
import { decimalText } from '../../money/decimal.ts';
import { consistencyScore } from './scores.ts';

test.each([
  [2, 3, '67'],
  [1, 8, '13'],
  [0, 4, '0'],
  [0, 0, null],
])('%i of %i checks score %s', (matching, total, score) => {
  expect(decimalText(consistencyScore(matching, total, 'KDV beyannamesi').value)).toBe(score);
});
