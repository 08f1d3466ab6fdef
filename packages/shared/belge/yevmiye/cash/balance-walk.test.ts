/*
 * Checks that a negative balance is counted by calendar day, between movements and after the last
 * one, and that months without movements get their share.
 */
import { expect, test } from 'vitest';
import { isNegativeDay, monthsOf, walkBalance } from './balance-walk.ts';

const day = (txDate: string, lira: number) => ({
  txDate,
  lines: 1,
  debitMinor: Math.max(lira, 0) * 100,
  creditMinor: Math.max(-lira, 0) * 100,
});

test('an account is short on each day until money comes in, at most until the last day of the journal', () => {
  const short = (...of: Parameters<typeof walkBalance>) =>
    walkBalance(of[0], of[1]).filter(isNegativeDay).length;
  const april = [day('2025-04-01', 10), day('2025-04-07', -30)];
  // The balance is -20 from 7 April; money comes on the 21st, so 7 to 20 April are 14 days.
  expect(short([...april, day('2025-04-21', 40)], '2025-12-31')).toBe(14);
  const open = walkBalance(april, '2025-06-02');
  expect(monthsOf(open).map(({ month, negativeDays }) => [month, negativeDays])).toEqual([
    ['2025-04', 24],
    ['2025-05', 31],
    ['2025-06', 2],
  ]);
});
