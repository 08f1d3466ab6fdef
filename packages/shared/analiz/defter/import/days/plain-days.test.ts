/*
 * Each case puts one day below one heading and gives the heading and the day that withDaysPlain
 * should return, where the last two stay as they were.
 */
import { expect, test } from 'vitest';
import { withDaysPlain } from './plain-days.ts';

test.each([
  ['Gün', '1 Ekim Perşembe', 'Gün', '1 ekim'],
  ['Tarih', 'Perşembe 01.10.2026', 'Tarih', '01.10.2026'],
  ['Tarih', '1.10 Perş.', 'Tarih', '1.10'],
  ['Tarih', '01102026', 'Tarih', '01.10.2026'],
  ['Hafta', '28 Eylül - 4 Ekim 2026', 'Tarih', '4 ekim 2026'],
  ['Hafta', 'Ocak 1. hafta', 'Tarih', '7 ocak'],
  ['Hafta Bitiş', '07.10.2026', 'Tarih', '07.10.2026'],
  // Of a month its last day counts, which others find.
  ['Dönem', '01.10.2026 - 31.10.2026', 'Dönem', '01.10.2026 - 31.10.2026'],
  ['Fatura No', '01102026', 'Fatura No', '01102026'],
])('“%s” with “%s” is read as “%s” with “%s”', (heading, day, named, plain) => {
  // The second column is needed: a row with fewer than two filled cells is never taken for the
  // headings.
  const sheet = {
    name: 'Liste',
    rows: [
      [heading, 'Gelen'],
      [day, '6.000,00'],
    ],
  };
  expect(withDaysPlain(sheet).rows).toEqual([
    [named, 'Gelen'],
    [plain, '6.000,00'],
  ]);
});
