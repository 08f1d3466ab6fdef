/*
 * Runs both checks for a wrongly written year against tables of ISO days: the first for rows that
 * leap away from their neighbours, the second for a whole list that may bear last year's number.
 * The first compares the days as they must have been meant, the second a yes or no that hangs on
 * today, the document numbers and the days already booked.
 */
import { expect, test } from 'vitest';
import { mayBeOfThisYear, mistypedYears } from './mistyped-years.ts';

// With two days on each side the older year counts as wrong, so 2026-01-02 becomes 2027-01-02.
// Yearly rents stay: 2026-01-05 moved to 2025 would lie two years from 2027-01-05, beyond the 60
// days allowed.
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
  // Rows are sorted by rowNo first, so the index keeps the order of the table.
  const entries = days.map((entryDate, rowNo) => ({ rowNo, entryDate }));
  expect(mistypedYears(entries).map(({ day }) => day)).toEqual(meant);
});

test.each([
  ['beside a whole year', ['2026-01-05', '2026-01-29'], '', ['2026-01-03', '2026-12-30'], true],
  ['beside books that began later', ['2026-01-05'], '', ['2026-09-03'], true],
  ['as the first of all', ['2026-01-05'], '', [], false],
  ['after the year before', ['2026-01-05'], '', ['2025-12-30'], false],
  ['with that month’s other list', ['2026-01-05'], '', ['2026-01-30'], false],
  ['whose invoices are this year’s', ['2026-01-05'], 'GIB2027000000012', ['2025-12-30'], true],
  ['whose invoices are last year’s', ['2026-01-05'], 'GIB2026000000012', ['2026-12-30'], false],
  ['of months that are yet to come', ['2026-01-05', '2026-03-05'], '', ['2026-12-30'], false],
  ['of this year', ['2027-01-05'], '', ['2026-12-30'], false],
])('a whole list of last January may be this January’s: %s', (_, days, documentNo, booked, isAsked) => {
  const sale = { kind: 'gelir', description: 'Satış', amountMinor: 1, vatMinor: 0, vatRate: '0' } as const;
  const entries = days.map((entryDate) => ({ ...sale, entryDate, documentNo }));
  const books = booked.map((entryDate) => ({ ...sale, entryDate }));
  // All lists end after this start, so none is settled by lying before the period.
  const may = (startDate: string) => mayBeOfThisYear(entries, { startDate }, '2027-02-03', () => books);
  expect(may('2026-01-01')).toBe(isAsked);
});
