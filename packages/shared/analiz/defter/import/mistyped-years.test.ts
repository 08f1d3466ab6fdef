/*
 * Checks which entry dates get another year proposed because their neighbours' years disagree with
 * them, and which lists must stay untouched.
 */
import { expect, test } from 'vitest';
import { mistypedYears } from './mistyped-years.ts';

// Each case holds a label, the dates in row order and the corrected days: 2027-11-08 between
// 2026-10-04 and 2026-12-12 becomes 2026-11-08. An empty last list guards real year changes and
// yearly repeats from being corrected.
test.each([
  ['amid January', ['2027-01-04', '2026-01-08', '2027-01-12'], ['2027-01-08']],
  ['first of January', ['2026-01-05', '2027-01-08', '2027-01-12'], ['2027-01-05']],
  [
    'as many as the others',
    ['2026-01-02', '2026-01-04', '2027-01-05', '2027-01-06'],
    ['2027-01-02', '2027-01-04'],
  ],
  ['newest first', ['2027-01-22', '2027-01-14', '2026-01-04'], ['2027-01-04']],
  ['a year ahead', ['2026-10-04', '2027-11-08', '2026-12-12'], ['2026-11-08']],
  ['December’s in January', ['2026-12-31', '2027-01-04', '2027-01-12'], []],
  ['last year’s list goes on', ['2026-01-05', '2026-05-05', '2026-10-05', '2027-01-04', '2027-01-12'], []],
  ['a summer’s trade', ['2025-08-20', '2025-08-30', '2026-06-10', '2026-06-20'], []],
  ['yearly rents', ['2025-01-05', '2026-01-05', '2027-01-05'], []],
  ['yearly rents of two fields', ['2026-01-05', '2026-01-07', '2027-01-05', '2027-01-07'], []],
])('a day with another year than those around it: %s', (_, days, meant) => {
  const entries = days.map((entryDate, rowNo) => ({ rowNo, entryDate }));
  // Compares corrected days only, in the order returned; a wrong row number would still pass.
  expect(mistypedYears(entries).map(({ day }) => day)).toEqual(meant);
});
