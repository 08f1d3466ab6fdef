/*
 * Checks that TRADED, which is written in plain lower-case letters and so needs folded text,
 * matches trades but not valuation.
 */
import { expect, test } from 'vitest';
import { foldChars } from './folding.ts';
import { TRADED } from './revaluation.ts';

test.each([
  ['Döviz satış kur farkı', true],
  ['USD alış kur kârı', true],
  ['Döviz alış kuruyla değerleme', false],
  ['Satıcılar kur farkı', false],
])('“%s” is of money that was traded: %s', (text, is) => {
  expect(TRADED.test(foldChars(text))).toBe(is);
});
