/*
 * Gives mistypedTotals small lists whose first line is the heading, and expects either one message
 * with the row and both sums, or nothing. Rows are counted from the heading as 1, so the third
 * day's 1200 + 700 against 1090 is told as row 4.
 */
import { expect, test } from 'vitest';
import { mistypedTotals } from './mistyped-totals.ts';

test.each<[string, string | null]>([
  [
    'Tarih;Nakit;Kart;Toplam\n1;1000;500;1500\n2;900;750;1650\n3;1200;700;1090',
    '4. satırda 1.090,00 ₺ yazıyor, 1.900,00 ₺',
  ],
  ['Tarih;Ciro;Nakit;Kart\n1;1500;1000;500\n2;155;850;700', '3. satırda 155,00 ₺ yazıyor, 1.550,00 ₺'],
  ['Tarih;Nakit;Kart;Toplam\n1;1000;500;1500\n2;900;750;1650\nToplam;1900;1250;3000', null],
  // A part of the day's sales was taken on credit, or given away.
  ['Tarih;Ciro;Nakit;Kart\n1;1500;1000;500\n2;1800;850;700', null],
  ['Tarih;Nakit;Kart;İkram;Toplam\n1;1000;500;;1500\n2;900;750;50;1700', null],
  ['Tarih;Nakit;Kart;Toplam\n1;1000;500;3500\n2;900;750;4650', null],
])('a total that its parts contradict is told with its row: %s', (list, told) => {
  const rows = list.split('\n').map((line) => line.split(';'));
  expect(mistypedTotals(rows, 0)).toEqual(told ? [expect.stringContaining(told)] : []);
});
