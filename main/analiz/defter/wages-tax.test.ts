/*
 * Feeds hand-made cost entries and payroll columns to wagesTaxUntold and checks when its warning
 * comes; the test core's database supplies the legal rates.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '#shared/money/decimal.ts';
import { testCore } from '../../testing/test-core.ts';
import { wagesTaxUntold } from './wages-tax.ts';

test('that a payroll tells no tax is said where some must have been withheld', async () => {
  const { database } = await testCore();
  const cost = (lira: number, withheld = 0) => ({
    date: '2026-10-31',
    description: 'Ali Er · Brüt ücret ve işveren payı',
    amount: D(lira),
    withholding: withheld ? D(withheld) : ZERO,
  });
  const columns = { month: '2026-10', costMinor: 53_570_00, premiumMinor: null, unrelievedMinor: 0 };
  const isTold = (...entries: ReturnType<typeof cost>[]) =>
    wagesTaxUntold(database.db, entries, () => [{ ...columns, stampMinor: null }]).length > 0;
  // One worker above the minimum wage's cost is enough; 40.874,63 lies at most one lira above it.
  expect(isTold(cost(40_874.63), cost(63_310.61))).toBe(true);
  // Of the minimum wage nothing is withheld.
  expect(isTold(cost(40_874.63))).toBe(false);
  // Tax on a single entry is enough to make the month told.
  expect(isTold(cost(40_874.63), cost(63_310.61, 5228.68))).toBe(false);
  // Hired in autumn, somebody owes none of 44.000, either.
  const told = wagesTaxUntold(database.db, [cost(53_570)], () => [{ ...columns, stampMinor: 83_26 }]);
  // The stamp duty of 83,26 alone turns the answer.
  expect([isTold(cost(53_570)), told]).toEqual([true, []]);
});
