/*
 * Rates typed as percentages become fractions, '12,5' giving '0.125'; '0,2' is taken as a fraction
 * already, and texts such as '150' give null.
 */
import { expect, test } from 'vitest';
import { rateFromText } from './rate-from-text.ts';

test.each([
  ['20', '0.2'],
  ['% 20', '0.2'],
  ['20,0', '0.2'],
  ['12,5', '0.125'],
  ['1', '0.01'],
  ['%1', '0.01'],
  ['0,5%', '0.005'],
  ['0,2', '0.2'],
  ['100', '1'],
  ['0', '0'],
  ['150', null],
  ['-5', null],
  ['1.000,5', null],
  ['%', null],
])('the rate %s is the fraction %s', (text, fraction) => {
  expect(rateFromText(text)).toBe(fraction);
});
