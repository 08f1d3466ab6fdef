/*
 * Gives the amount and date parsers groups of cells that must all come to the same result,
 * unreadable ones included.
 */
import { expect, test } from 'vitest';
import { parseImportDate, parseImportMoney } from './cells.ts';

// The text “12.345” is twelve thousand, but the number 1.234 really has three decimals and gives
// null.
test.each([
  [1234_56, ['1.234,56 TL', 'TL 1.234,56', '1,234.56', '1 234,56', 1234.56]],
  [12345_00, ['12,345', '12.345']],
  [30, [0.1 + 0.2, '0,3']],
  [0, [0, '0']],
  [null, ['1500 2750', 0.125, 1.234, -5, '-5', '(5)', '5 USD more', '', true, 1e14]],
])('the amount %s', (minor, cells) => {
  expect(cells.map(parseImportMoney)).toEqual(cells.map(() => minor));
});

// Serial 61 is counted as 60 days after 1899-12-31, which is 1 March 1900; 59 needs no such
// correction.
test.each([
  ['1900-02-28', [59]],
  ['1900-03-01', [61]],
  ['2023-03-15', [45000.75, '15/3/2023', '15.03.2023 09:14', '2023-3-15T10:00']],
  ['', [60, -1, '31.02.2024', '05.03.24', '2024/03/05']],
])('the day "%s"', (date, cells) => {
  expect(cells.map(parseImportDate)).toEqual(cells.map(() => date));
});
