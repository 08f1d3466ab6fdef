/*
 * Checks that typed numbers are stored in plain decimal form and shown in Turkish form, and that
 * other text passes through unchanged.
 */
import { expect, test } from 'vitest';
import { saklananDeger, yazilanDeger } from './texts.ts';

test.each([
  ['150.000', '150000', '150.000'],
  ['1.250.000,5', '1250000.5', '1.250.000,5'],
  ['−1,125', '-1.125', '-1,125'],
  ['%8,5', '8.5', '8,5'],
  ['abc', 'abc', 'abc'],
  ['', '', ''],
])('the typed value "%s" is stored as "%s" and shown as "%s"', (typed, stored, shown) => {
  expect(saklananDeger(typed)).toBe(stored);
  // Either minus sign is accepted in the shown text.
  expect(yazilanDeger(stored).replace('−', '-')).toBe(shown);
});
