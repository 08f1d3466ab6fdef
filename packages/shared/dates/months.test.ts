/*
 * Checks that a period that ended before today opens with its last month, and otherwise today's
 * month is used.
 */
import { expect, test } from 'vitest';
import { openingMonth } from './months.ts';

test.each([
  ['2025-12-31', '2025-12'],
  ['2025-06-30', '2025-06'],
  ['2026-06-30', '2026-03'],
  [undefined, '2026-03'],
])('on 15 March 2026 a screen opens for a period that ends on %s with %s', (endDate, month) => {
  expect(openingMonth(endDate ? { endDate } : null, '2026-03-15')).toBe(month);
});
