/*
 * Checks which handwritten cells give a sum in lira and which are refused with null, and that
 * cells without a readable sum are listed by row and text.
 */
import { expect, test } from 'vitest';
import { amountInWords, unreadAmounts } from './amounts-in-words.ts';

test.each([
  ['ekmek 50', 50],
  ['Ekmek: 50 TL, süt 40,50', 90.5],
  ['mazot 1.200 çay 90', 1290],
  ['50₺ ekmek + 1.500 mazot', 1550],
  ['pos 4.000 + nakit 2.100', 6100],
  // How many, or which day.
  ['2 ekmek 50', null],
  ['ekmek 2 adet 50', null],
  ['50 ekmek', null],
  ['29 Ekim', null],
  ['Ekim 2026', null],
  ['iade 50', null],
  ['100 dolar', null],
  ['1.200', null],
])('“%s” tells of %s lira', (cell, lira) => {
  expect(amountInWords(cell)?.amount.toNumber() ?? null).toBe(lira);
});

test('a cost without a readable amount is named by its cell, and who was away has none', () => {
  // The second check drops the last row, so no bare number is left under "Gider" while "Tutar"
  // holds the amounts.
  const rows = [
    ['Tarih', 'Ciro', 'Gider'],
    ['02.10.2026', '6.100', '2 ekmek 50'],
    ['03.10.2026', '5.000', 'yok'],
    ['04.10.2026', '5.000', '3 gün izinli'],
    ['05.10.2026', '5.000', 'mazot'],
    ['06.10.2026', '5.000', '100'],
  ];
  // The headings are row 1, so the first day is row 2 and "mazot" stands in row 5.
  expect(unreadAmounts(rows).map(({ rowNo, text }) => `${rowNo} ${text}`)).toEqual([
    '2 2 ekmek 50',
    '5 mazot',
  ]);
  // Before its amount it says for what.
  expect(
    unreadAmounts(
      rows
        .map(([day, taken, spent]) => [day, spent, taken])
        .with(0, ['Tarih', 'Gider', 'Tutar'])
        .slice(0, 5),
    ),
  ).toEqual([]);
});
