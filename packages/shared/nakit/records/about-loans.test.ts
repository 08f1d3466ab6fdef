/*
 * Runs folded, lower-case titles through the pattern: lease, credit and revolving-loan wordings
 * must match, while a tax or an insurance paid by "taksit" must not.
 */
import { expect, test } from 'vitest';
import { ABOUT_LOANS } from './entered-twice.ts';

test.each([
  ['finansal kiralama odemesi', true],
  ['garanti kredi taksidi', true],
  ['fin. kiralama ocak', true],
  ['lizing odemesi', true],
  ['kredi karti odemesi', true],
  ['rotatif kapama', true],
  ['mtv 1. taksit', false],
  ['gelir vergisi 1. taksit', false],
  ['arac sigortasi taksidi', false],
])('a payment called “%s” pays a loan: %s', (title, is) => {
  expect(ABOUT_LOANS.test(title)).toBe(is);
});
