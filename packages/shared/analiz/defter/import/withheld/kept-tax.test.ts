/*
 * Checks that the heading becomes "Stopaj" only where the withheld sum is a fifth of the fee.
 */
import { expect, test } from 'vitest';
import { withFeesTaxNamed } from './kept-tax.ts';

// 400 is a fifth of the VAT of 2000, but a KDV column never counts as the fee.
test.each([
  ['a fifth of the fee', '10000;2000;2000', 'Stopaj'],
  ['more than the VAT', '10000;1000;2000', 'Stopaj'],
  ['nine tenths of the VAT', '10000;2000;1800', 'Tevkifat'],
  ['a fifth of the VAT', '10000;2000;400', 'Tevkifat'],
])('“Tevkifat” of a fee is told by its share: %s', (_, row, heading) => {
  // The second row has no withheld figure, so its share isn't tested.
  const rows = ['Tarih;Ücret;KDV;Tevkifat', `01.10.2026;${row}`, '02.10.2026;3000;600;'].map((line) =>
    line.split(';'),
  );
  expect(withFeesTaxNamed({ name: '', rows }).rows[0]?.at(-1)).toBe(heading);
});
