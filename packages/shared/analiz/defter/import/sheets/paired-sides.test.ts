/*
 * Reads days whose takings and cost share a row, with the columns in varying order.
 */
import { expect, test } from 'vitest';
import { readDrawn } from '../testing/read-drawn.ts';

test.each([
  ['Tarih;Hasılat;Açıklama;Tutar', '02.11.2026;7.810;Çay;1.750', '03.11.2026;3.060;;'],
  ['Tarih;Hasılat;Tutar;Açıklama', '02.11.2026;7.810;1.750;Çay', '03.11.2026;3.060;;'],
  ['Tarih;Masraf;Tutar;Ciro', '02.11.2026;Çay;1.750;7.810', '03.11.2026;;;3.060'],
  ['Tarih;Gider Adı;Satış;Tutarı', '02.11.2026;Çay;7.810;1.750', '03.11.2026;;3.060;'],
])('what was paid beside a day’s takings is a cost, wherever its text stands: %s', (...list) => {
  const { got, doubts } = readDrawn({
    rows: list.map((row) => row.split(';')),
    kind: null,
    bookType: 'isletme',
  });
  // Dots part thousands: 7.810 + 3.060 is 10.870, or 1_087_000 in hundredths, and the second day
  // adds no cost to 1.750.
  expect([got, doubts]).toEqual([{ income: 1_087_000, cost: 175_000, vat: 0 }, []]);
});
