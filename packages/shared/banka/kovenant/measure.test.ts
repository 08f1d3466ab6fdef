/*
 * Pins down where a covenant's result changes, at the threshold and at the end of its buffer, and
 * which bound leads to the next better band.
 */
import { expect, test } from 'vitest';
import { bandScale } from '../../analiz/bands.ts';
import { D } from '../../money/decimal.ts';
import { nextThreshold, statusOf } from './measure.ts';

// A tenth of 1.2 is 0.12, so 1.32 is just clear of the buffer. For -1 the buffer is 0.1, taken
// from the magnitude; for 0 it is nothing.
test.each([
  ['1.19', '>=', '1.2', 'ihlal'],
  ['1.2', '>=', '1.2', 'sinirda'],
  ['1.32', '>=', '1.2', 'uygun'],
  ['2.01', '<=', '2', 'ihlal'],
  ['1.81', '<=', '2', 'sinirda'],
  ['1.8', '<=', '2', 'uygun'],
  ['-0.95', '>=', '-1', 'sinirda'],
  ['0', '>=', '0', 'uygun'],
] as const)('%s against %s %s with a tenth as buffer is %s', (value, operator, threshold, result) => {
  expect(statusOf(D(value), operator, D(threshold), D('0.1'))).toBe(result);
});

test('the next band lies above a ratio that should rise, and below one that should fall', () => {
  const rising = bandScale(
    ['KRITIK', ''],
    '1',
    ['ZAYIF', ''],
    '1.2',
    ['KABUL', ''],
    '1.5',
    ['IYI', ''],
    '3',
    ['ASIRI', ''],
  );
  const falling = bandScale(['IYI', ''], '1', ['KABUL', ''], '2', ['ZAYIF', ''], '4', ['KRITIK', '']);
  const targets = (bands: typeof rising) =>
    bands.map(({ band }) => nextThreshold(bands, band)?.threshold.toNumber());
  // KRITIK skips ZAYIF and aims at KABUL; ASIRI must fall back to 3, the top of IYI.
  expect(targets(rising)).toEqual([1.2, 1.2, 1.5, undefined, 3]);
  expect(targets(falling)).toEqual([undefined, 1, 2, 2]);
});
