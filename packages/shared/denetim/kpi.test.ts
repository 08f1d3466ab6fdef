/*
 * Checks how typed thresholds are stored as six-place decimals and shown again with a comma,
 * including signs, percentages and rejected input.
 */
import { expect, test } from 'vitest';
import { storedToText, thresholdToStored } from './kpi.ts';

test.each([
  ['kat', '1.234,5', '1234.500000', '1234,5'],
  ['kat', '1.5', '1.500000', '1,5'],
  ['kat', '1.25,50', null, null],
  ['TL', '-500.000', '-500000.000000', '-500000'],
  ['%', '%36,5', '0.365000', '36,5'],
  ['%', '−5', '-0.050000', '-5'],
  ['%', '-0', '0.000000', '0'],
  ['%', '1,23456', null, null],
  ['kat', '', null, null],
])('a threshold in %s typed as "%s" is stored as %s', (unit, typed, stored, shown) => {
  expect(thresholdToStored(unit, typed)).toBe(stored);
  // A null from rejected input passes through, so its shown text is null too.
  expect(stored && storedToText(unit, stored)).toBe(shown);
});
