/*
 * Checks which days of a period a reading holds, both after the period is over and while it still
 * runs.
 */
import { expect, test } from 'vitest';
import { heldDays } from './held-days.ts';

const YEAR = { startDate: '2026-01-01', endDate: '2026-12-31' };

// The last two columns are the expected `endDate` and `until`; `until` is null once the end lies
// before the day of reading.
test.each([
  ['books until March, read in April', '2026-03-30', '2026-04-10', '2026-03-31', null],
  ['an entry of the month that still runs', '2026-04-08', '2026-04-10', '2026-04-30', '2026-04-08'],
  ['vouchers that are dated ahead', '2026-12-31', '2026-04-10', '2026-04-30', '2026-04-10'],
  ['the last day itself', '2026-12-30', '2026-12-31', '2026-12-31', '2026-12-30'],
  ['a year that is over, without entries at its end', '2026-10-02', '2027-01-01', '2026-12-31', null],
  ['an opening that is dated before a year to come', '2025-12-31', '2025-12-28', '2026-01-31', '2026-01-01'],
])('%s', (_case, lastEntry, readOn, endDate, until) => {
  expect(heldDays(YEAR, lastEntry, readOn)).toEqual({ endDate, until });
});
