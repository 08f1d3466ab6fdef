/*
 * Holds heldPolicies to its rule for the day of a handover, and isRenewed to the last start that
 * still leaves no day between.
 */
import { expect, test } from 'vitest';
import { heldPolicies, isRenewed } from './spans.ts';

const policy = (
  id: string,
  startDate: string,
  endDate: string,
  linkedCollateralId: string | null = null,
) => ({
  id,
  startDate,
  endDate,
  linkedCollateralId,
  policyNo: id,
  companyId: 'c',
  currency: 'TRY',
});

test('the day on which one policy ends and the next begins counts once', () => {
  // On 1 February 'new' could follow either policy that ends. No number matches, so the first in
  // the list, 'old', makes way and 'other' stays.
  const policies = [
    policy('old', '2025-02-01', '2026-02-01'),
    policy('new', '2026-02-01', '2027-02-01'),
    policy('other', '2025-02-01', '2026-02-01'),
  ];
  const held = (day: string) => heldPolicies(policies, day).map(({ id }) => id);
  expect([held('2026-01-31'), held('2026-02-01'), held('2026-02-02')]).toEqual([
    ['old', 'other'],
    ['new', 'other'],
    ['new'],
  ]);
});

test.each([
  ['2026-02-01', true],
  ['2026-02-02', true],
  ['2026-02-03', false],
])('a policy to 1 February is renewed by one from %s: %s', (start, expected) => {
  // The shared 'k' makes the two insure the same, though their numbers differ.
  const old = policy('old', '2025-02-01', '2026-02-01', 'k');
  expect(isRenewed(old, [old, policy('new', start, '2027-02-01', 'k')])).toBe(expected);
});
