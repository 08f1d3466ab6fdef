/*
 * Checks currencies beside an amount, where lira yields null, in a column's cell, where it can
 * yield TRY, and across whole rows.
 */
import { expect, test } from 'vitest';
import { readNumber } from './list-cells.ts';
import { currencyColumn, foreignCurrencyIn, statedCurrency } from './money-cell.ts';

// “$1.250,00 USD” names USD on both sides, which a set merges into one.
test.each([
  ['€1.250,00', 'EUR'],
  ['1.250,00 EURO', 'EUR'],
  ['CHF 1.250,00', 'CHF'],
  ['1.250,00 ABD Doları', 'USD'],
  ['$1.250,00 USD', 'USD'],
  ['1.250-EUR', 'EUR'],
  ['1.250-TL', null],
  ['1.250 Lira', null],
  ['1.250,-TL', null],
])('%s is an amount in %s', (cell, currency) => {
  expect([readNumber(cell).value?.toNumber(), foreignCurrencyIn(cell)]).toEqual([1250, currency]);
});

test.each(['500 USD 300', '500 EUR TL', '5 adet'])('%s is no single amount', (cell) =>
  expect(readNumber(cell).error).toBeDefined(),
);

// “Yeni TL” leaves “yeni” over, and TRY isn't foreign, hence null.
test.each([
  ['Turkish Lira (TRY)', 'TRY'],
  ['Türk Parası', 'TRY'],
  ['--', null],
  ['Yok', null],
  ['PLN', 'PLN'],
  ['XAU', 'XAU'],
  ['Hong Kong Doları', 'Hong Kong Doları'],
  ['Gürcistan Larisi', 'Gürcistan Larisi'],
  ['Chinese Yuan', 'Chinese Yuan'],
  ['Döviz', 'Döviz'],
  ['EUR/TL', 'EUR/TL'],
  ['Yeni TL', null],
])('in a column of currencies “%s” says that the row is in %s', (cell, currency) =>
  expect(statedCurrency(cell)).toBe(currency),
);

// “Altın” doesn't rule its column out, but currencyCalled gives null for it, so nothing proposes
// column 1; one “Ali” rules it out despite “USD”.
test.each([
  [['TL', 'USD', 'Yok'], 1],
  [['USD', '--', 'Polonya Zlotisi'], 1],
  [['USD', 'Ali'], undefined],
  [['Altın', 'Altın'], undefined],
])('whether %j are currencies', (cells, column) =>
  expect(
    currencyColumn(
      cells.map((cell) => [500, cell]),
      { amount: 0 },
    ),
  ).toBe(column),
);
