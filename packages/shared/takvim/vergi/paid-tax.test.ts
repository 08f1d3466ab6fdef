import { expect, test } from 'vitest';
import { paidOfTax, withoutEarlierDuties } from './paid-tax.ts';

const ASKED = { minor: 10_000_00, slipMinor: 10_791_00, atOnceMinor: 10_000_00, beforeMinor: [] };

test.each<[string, [number, string][], number, number]>([
  ['the rest of what the client paid', [[6_000_00, '2025-10-27']], 4_000_00, 10_000_00],
  ['the rest with the stamp duties', [[4_000_00, '2025-10-20']], 6_791_00, 10_791_00],
  ['a part beside a larger one', [[5_000_00, '2025-10-20']], 4_000_00, 9_000_00],
  ['a part before a smaller one', [[3_000_00, '2025-10-28']], 4_000_00, 7_000_00],
  ['the same part', [[4_000_00, '2025-10-28']], 4_000_00, 4_000_00],
  ['the same part without its stamp duties', [[4_791_00, '2025-10-27']], 4_000_00, 4_791_00],
  ['all until then', [[3_000_00, '2025-10-20']], 4_000_00, 4_000_00],
  ['the other half, of another day', [[5_000_00, '2025-10-24']], 5_000_00, 10_000_00],
  ['the same half', [[5_000_00, '2025-10-27']], 5_000_00, 5_000_00],
  ['what the client paid whole', [[10_791_00, '2025-10-27']], 4_000_00, 10_791_00],
])('the office’s payment is %s', (_, inPlan, inOffice, paid) => {
  const payments = inPlan.map(([minor, on]) => ({ minor, on }));
  expect(paidOfTax(payments, { minor: inOffice, on: '2025-10-27' }, ASKED).minor).toBe(paid);
});

test.each([
  ['with the earlier slip', [10_665_00, '2025-11-28'], 10_000_00],
  ['with the earlier slip, on the day of the correction,', [10_400_00, '2026-01-15'], 10_000_00],
  ['with the slip of the correction', [10_665_00, '2026-01-15'], 10_665_00],
  [
    'with an earlier slip that was higher, on the day of the correction,',
    [12_791_00, '2026-01-15'],
    12_000_00,
  ],
  ['in part', [9_000_00, '2025-11-28'], 9_000_00],
] as const)('what was paid %s before a return was corrected', (_, [minor, on], tax) => {
  const asked = {
    ...ASKED,
    minor: 10_500_00,
    slipMinor: 11_291_00,
    atOnceMinor: 10_500_00,
    beforeMinor: [9_900_00, 10_000_00, 12_000_00],
  };
  expect(withoutEarlierDuties([{ minor, on }], '2026-01-15', asked)).toEqual([{ minor: tax, on }]);
});
