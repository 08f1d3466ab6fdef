/*
 * Times the search for rents on a book of 24,000 entries, half receipts and half costs, in which
 * there is no rent to find.
 */
import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { rentsOf } from './rent-note.ts';

test('thousands of a trader’s receipts aren’t each held against all of his costs', () => {
  // Amounts all differ but only 50 descriptions recur, so grouping by name keeps the work small.
  const entries = Array.from({ length: 24_000 }, (_, at) => ({
    kind: at % 2 ? ('gelir' as const) : ('gider' as const),
    date: '2025-05-05',
    description: `HAVALE MÜŞTERİ ${at % 50}`,
    counterparty: null,
    amount: D(100 + at),
    vat: D(0),
    withholding: D(0),
    expenseCategory: null,
  }));
  const year = { startDate: '2025-01-01', endDate: '2025-12-31' };
  const before = performance.now();
  expect(rentsOf({ companyType: 'SAHIS', naceCode: null }, entries, year, () => [])).toBeNull();
  expect(performance.now() - before).toBeLessThan(10_000);
});
