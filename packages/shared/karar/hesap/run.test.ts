import { expect, test } from 'vitest';
import { runHesap } from './run.ts';

test('amounts of a hundred thousand digits are refused without being written out', () => {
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
