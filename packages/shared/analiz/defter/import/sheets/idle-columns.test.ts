/*
 * Reads a list whose empty commission leaves payout equal to sale: counted once, 100 + 200 is
 * 30_000 in hundredths, not 60_000.
 */
import { expect, test } from 'vitest';
import { readDrawn } from '../testing/read-drawn.ts';

test('what a platform pays out without keeping anything is the sale itself, not another one', () => {
  const rows = [
    'Tarih;Sipariş No;Satış;Komisyon;Hakediş',
    '02.11.2026;71;100;;100',
    '03.11.2026;72;200;;200',
  ];
  const { got } = readDrawn({ rows: rows.map((row) => row.split(';')), kind: null, bookType: 'isletme' });
  expect(got).toEqual({ income: 30_000, cost: 0, vat: 0 });
});
