/*
 * Checks that an older open version takes over again once a newer, limited one has run out.
 */
import { expect, test } from 'vitest';
import { ledgerRateEntries } from './legal-accrual.ts';

test('after a rate that held for a month the older one counts again', () => {
  const version = (value: string, validFrom: string, validTo: string | null = null) => ({
    code: 'ORAN',
    value,
    validFrom,
    validTo,
    basis: '',
    status: 'ONAYLI' as const,
  });
  // validTo is the last day that counts, so the older rate returns on 1 April.
  const versions = [version('0.24', '2025-01-01'), version('0.30', '2026-03-01', '2026-03-31')];
  const entries = ledgerRateEntries(versions, 'ORAN', 'yillik');
  // The decimal drops the trailing zero of 0.30.
  expect(entries.map(({ entry }) => `${entry.rate} ${entry.effectiveFrom} ${entry.effectiveTo}`)).toEqual([
    '0.24 2025-01-01 2026-03-01',
    '0.3 2026-03-01 2026-04-01',
    '0.24 2026-04-01 null',
  ]);
});
