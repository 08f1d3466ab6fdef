/*
 * Checks when a selection of periods triggers the warning, looking only at whether there is a text
 * and not at its wording.
 */
import { expect, test } from 'vitest';
import { lastPeriodWarning } from './last-period-warning.ts';

const periods = [
  { id: 'a', status: 'acik' },
  { id: 'b', status: 'kapali' },
  { id: 'c', status: 'arsiv' },
] as const;

// Selecting a and b warns although c is left, because an archived period doesn't count as one in
// use.
test.each([
  [periods, ['a', 'b'], true],
  [periods, ['a'], false],
  [periods, [], false],
  [periods.slice(2), ['c'], true],
])('%j without %j warns: %s', (known, selected, warns) => {
  expect(lastPeriodWarning(known, new Set<string>(selected)) !== null).toBe(warns);
});
