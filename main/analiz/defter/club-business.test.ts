/*
 * Gives a foundation a single sale, so the note's length tells whether that sale was taken for a
 * business.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '#shared/money/decimal.ts';
import { clubsBusinessNote } from './club-business.ts';

test.each([
  ['Kantin satışı', 1],
  ['Gayrimenkul satışı', 0],
])('a foundation’s “%s” is told %i times to be a business', (description, told) => {
  // Kind, amount and zero VAT stay fixed: only the description differs.
  const sold = {
    kind: 'gelir',
    date: '2025-01-05',
    description,
    counterparty: null,
    amount: D(500),
    vat: ZERO,
    withholding: ZERO,
    expenseCategory: null,
  } as const;
  expect(clubsBusinessNote('VAKIF', [sold])).toHaveLength(told);
});
