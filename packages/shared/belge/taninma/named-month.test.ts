/*
 * Runs namedMonthEnd over a table of file names with one company name and today fixed at 8
 * November 2026, so December without a year falls in 2025 and the company's own "Ekim" names no
 * month.
 */
import { expect, test } from 'vitest';
import { namedMonthEnd } from './named-month.ts';

test.each([
  ['Eylül 2026 mizan.csv', '2026-09-30'],
  ['EYLÜL MİZAN.xlsx', '2026-09-30'],
  ['2026 nakliye mizanı ocak-eylül.xlsx', '2026-09-30'],
  ['mizan 30.09.2026.csv', '2026-09-30'],
  ['NAKLIYE_mizan_2026_09.xlsx', '2026-09-30'],
  ['mizan 09-2026.xlsx', '2026-09-30'],
  ['mizan aralık.csv', '2025-12-31'],
  ['Ekim Gıda mizan.csv', null],
  ['Ekim Gıda mizan eylül.csv', '2026-09-30'],
  ['mizan 08.11.2026.csv', null],
  ['mizan 2026-11-08.csv', null],
  ['2026 mizan (2).csv', null],
])('on 8 November the books of “%s” end on %s', (fileName, end) => {
  expect(namedMonthEnd(fileName, 'Ekim Gıda Ltd. Şti.', '2026-11-08')).toBe(end);
});
