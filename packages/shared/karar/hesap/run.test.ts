/*
 * Pins two behaviours: `runHesap` turns an enormous result into one readable error within bounded
 * time, and `diffSnapshots` compares figures by numeric value and status, not by how the value is
 * written.
 */
import { expect, test } from 'vitest';
import { diffSnapshots } from './kayit/snapshot-diff.ts';
import { runHesap } from './run.ts';

test('amounts of a hundred thousand digits are refused without being written out', () => {
  // 600 years at 365 compoundings a year make 219,000 periods, which is what drives the amount far
  // beyond the limit.
  const input = {
    currency: 'TRY',
    principalMinor: 10_000_00,
    rate: '1000',
    rateUnit: 'yillik',
    term: '600',
    termUnit: 'yil',
    compoundingsPerYear: 365,
    inflation: null,
    stopaj: null,
  } as const;
  const started = performance.now();
  const { errors } = runHesap(
    { kind: 'bilesik_faiz', input },
    { asOf: '2026-01-01', parameters: [], fxRates: [] },
  );
  expect(errors).toEqual([expect.stringContaining('gösterilemeyecek kadar büyük')]);
  expect(performance.now() - started).toBeLessThan(10_000);
});

test('an exact figure that has become an estimate is a change, the same one written otherwise is none', () => {
  const side = (value: string, status: 'kesin' | 'tahmini') => ({
    engineVersion: '1',
    asOf: '2026-01-01',
    figures: [{ key: 'faiz', label: 'Faiz', format: 'money' as const, currency: 'TRY', value, status }],
    parameters: [],
  });
  // Returns the number of changed figures against an exact '100', so '100.00' must count 0 and an
  // estimated '100' must count 1.
  const changes = (value: string, status: 'kesin' | 'tahmini') =>
    diffSnapshots(side('100', 'kesin'), side(value, status)).figures.length;
  expect([changes('100.00', 'kesin'), changes('100', 'tahmini')]).toEqual([0, 1]);
});
