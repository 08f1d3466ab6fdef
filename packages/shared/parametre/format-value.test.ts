/*
 * Checks how stored values read for each value type, including a fraction that can't be calculated
 * and so stays as written.
 */
import { expect, test } from 'vitest';
import { formatParameterValue } from './format-value.ts';

test.each([
  ['oran', '0.00948', null, '0,00948 (%0,948)'],
  ['oran', '1/4', null, '1/4 (%25)'],
  ['oran', '1/0', null, '1/0'],
  ['katsayi', '7.5', 'saat', '7,5 saat'],
  ['tutar', '37000', 'TL', '37.000,00 ₺'],
  ['tutar', '12.5', 'USD', '12,50 $'],
  ['tarih', '2026-12-31', null, '31.12.2026'],
  ['metin', '400000', null, '400000'],
] as const)('%s %s %s reads %s', (type, value, unit, text) => {
  // Turns every kind of white space into a plain space, so a no-break space doesn't fail the
  // comparison.
  expect(formatParameterValue(type, value, unit).replace(/\s/g, ' ')).toBe(text);
});
