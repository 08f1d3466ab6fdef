/*
 * Pins how payments from two records of the same tax, the client's plan and the office's own
 * entry, are put together without counting money twice. One group of cases asks for the total
 * paid, another for the plan's payments that the office's entry doesn't already hold, and a third
 * for payments cleared of the stamp duties of slips filed before a correction. Amounts are in
 * hundredths, so 10_000_00 is 10,000.00. Payments are told apart by amount and day alone, which is
 * why the cases differ by small sums and few days.
 */
import { expect, test } from 'vitest';
import { paidOfTax, withoutEarlierDuties, withoutNoted } from './paid-tax.ts';

/**
 * The slip is 791.00 above the tax: the stamp duties. Several cases turn on that difference.
 */
const ASKED = { minor: 10_000_00, slipMinor: 10_791_00, atOnceMinor: 10_000_00, beforeMinor: [] };

// Columns: the plan's payments, the office's amount on 27 October, and the total expected. Amounts
// that complete the tax or the slip are added up: 6,000 + 4,000 = 10,000 and 4,000 + 6,791 =
// 10,791. Equal halves count twice on different days but once on the same day. An earlier 3,000 is
// taken as held in the office's 4,000, while an earlier 4,500 is added to it.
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
  ['a part after one that is larger by less than the duties', [[4_500_00, '2025-10-20']], 4_000_00, 8_500_00],
  ['what the client paid whole', [[10_791_00, '2025-10-27']], 4_000_00, 10_791_00],
])('the office’s payment is %s', (_, inPlan, inOffice, paid) => {
  const payments = inPlan.map(([minor, on]) => ({ minor, on }));
  expect(paidOfTax(payments, { minor: inOffice, on: '2025-10-27' }, ASKED).minor).toBe(paid);
});

// The tax rose from 10,000 to 15,000. The fourth column is what the office's entry said before,
// and the new entry replaces it: 3,000 + 8,700 = 11,700, with the former 7,000 inside the 8,700.
// In the last case the plan's 3,000 and 7,000 are the office's 10,000, so nothing is added.
test.each<[string, [string, number][], [string, number], [string, number][], number]>([
  [
    'adds to its record',
    [['2025-10-20', 3_000_00]],
    ['2025-11-12', 8_700_00],
    [['2025-10-27', 7_000_00]],
    11_700_00,
  ],
  [
    'leaves a part of it to the client',
    [
      ['2025-10-20', 3_000_00],
      ['2025-11-12', 1_700_00],
    ],
    ['2025-10-27', 7_000_00],
    [],
    11_700_00,
  ],
  // Each payment stands in both.
  [
    'notes what the client pays',
    [
      ['2025-10-20', 3_000_00],
      ['2025-10-28', 7_000_00],
    ],
    ['2025-10-27', 10_000_00],
    [['2025-10-20', 3_000_00]],
    10_000_00,
  ],
])('of a tax that a correction raised the office %s', (_, inPlan, inOffice, wasInOffice, paid) => {
  const asked = { minor: 15_000_00, slipMinor: 15_791_00, atOnceMinor: 15_000_00, beforeMinor: [10_000_00] };
  const made = ([on, minor]: [string, number]) => ({ minor, on });
  const { minor } = paidOfTax(inPlan.map(made), made(inOffice), asked, wasInOffice.map(made));
  expect(minor).toBe(paid);
});

test('parts that a correction has left above the tax are still parts', () => {
  const inPlan = [
    { minor: 6_600_00, on: '2025-10-20' },
    { minor: 2_200_00, on: '2025-10-24' },
  ];
  const asked = { ...ASKED, beforeMinor: [16_000_00] };
  // 6,600 + 2,200 + 6,000 = 14,800: more than the present tax of 10,000, but within the 16,000
  // asked before, so all three count.
  expect(paidOfTax(inPlan, { minor: 6_000_00, on: '2025-10-19' }, asked).minor).toBe(14_800_00);
});

// The office's two entries are its former and its new total, and the last column is how many plan
// payments remain. A rise from 4,000 to 7,000 covers a payment of 3,000; a rise of 3,500 covers
// 2,000 and 1,500 together and leaves the earlier 1,000. With 8,000 the rise is 3,000 too, but
// 8,000 + 3,000 makes exactly the tax of 11,000, so the payment stays.
test.each<[string, [string, number][], [string, number][], number]>([
  [
    'a payment of the plan that the office has added is no other',
    [['2025-10-28', 3_000_00]],
    [
      ['2025-10-20', 4_000_00],
      ['2025-10-28', 7_000_00],
    ],
    0,
  ],
  [
    'nor are two that it has added at once, beside an earlier one',
    [
      ['2025-10-10', 1_000_00],
      ['2025-10-26', 2_000_00],
      ['2025-10-28', 1_500_00],
    ],
    [
      ['2025-10-20', 4_000_00],
      ['2025-10-28', 7_500_00],
    ],
    1,
  ],
  [
    'nor are both of two that it has noted on their days',
    [
      ['2025-10-20', 4_000_00],
      ['2025-10-28', 3_000_00],
    ],
    [
      ['2025-10-20', 4_000_00],
      ['2025-10-28', 7_000_00],
    ],
    0,
  ],
  [
    'one that makes the tax with the office’s is',
    [['2025-10-28', 3_000_00]],
    [
      ['2025-10-20', 5_000_00],
      ['2025-10-28', 8_000_00],
    ],
    1,
  ],
  [
    'and so is one of another month',
    [['2025-12-01', 3_000_00]],
    [
      ['2025-10-20', 4_000_00],
      ['2025-10-28', 7_000_00],
    ],
    1,
  ],
])('%s', (_, inPlan, inOffice, left) => {
  const made = ([on, minor]: [string, number]) => ({ minor, on });
  const [was, now] = inOffice.map(made);
  // Narrows both entries for the type checker; each case gives two.
  if (!was || !now) throw new Error('İki kayıt bekleniyordu.');
  const asked = { ...ASKED, minor: 11_000_00, atOnceMinor: 11_000_00 };
  expect(withoutNoted(inPlan.map(made), now, asked, [was])).toHaveLength(left);
});

test('a first instalment that the client paid in parts and the office noted whole isn’t the year', () => {
  const inPlan = [
    { minor: 2_000_00, on: '2026-03-30' },
    { minor: 3_000_00, on: '2026-03-31' },
  ];
  const asked = { minor: 5_000_00, slipMinor: 5_000_00, atOnceMinor: 10_000_00, beforeMinor: [] };
  // Adding both records would give 10,000, which is just the sum payable at once for the year; the
  // plan's 2,000 + 3,000 must be recognised as the office's 5,000.
  expect(paidOfTax(inPlan, { minor: 5_000_00, on: '2026-03-31' }, asked).minor).toBe(5_000_00);
});

test('an earlier part that counts as held in the office’s payment is told', () => {
  const inOffice = { minor: 4_000_00, on: '2025-10-27' };
  const heldOf = (minor: number) => paidOfTax([{ minor, on: '2025-10-20' }], inOffice, ASKED).heldMinor;
  // Only a smaller earlier part can be held in the office's 4,000; an equal or larger one is a
  // payment of its own, so nothing is reported as held.
  expect([3_000_00, 4_000_00, 5_000_00].map(heldOf)).toEqual([3_000_00, 0, 0]);
});

// Columns: the amount paid, its day, the tax expected to remain, and the slips before the
// correction of 15 January. From 10,665 the 665 above the first slip's tax goes as duties,
// although the slip had 791. On the day of the correction 10,400 still belongs to the old slip,
// being less than the new 10,500, whereas 10,665 covers the new one and stays whole. A payment
// below the tax, such as 9,000, loses nothing.
test.each<[string, number, string, number, [string, number][]]>([
  ['with the earlier slip', 10_665_00, '2025-11-28', 10_000_00, [['2025-11-20', 10_000_00]]],
  [
    'with the earlier slip, on the day of the correction,',
    10_400_00,
    '2026-01-15',
    10_000_00,
    [['2025-11-20', 10_000_00]],
  ],
  ['with an earlier slip that had no tax', 791_00, '2025-11-28', 0, [['2025-11-20', 0]]],
  ['with the slip of the correction', 10_665_00, '2026-01-15', 10_665_00, [['2025-11-20', 10_000_00]]],
  [
    'with an earlier slip that was higher, on the day of the correction,',
    12_791_00,
    '2026-01-15',
    12_000_00,
    [['2025-11-20', 12_000_00]],
  ],
  ['in part', 9_000_00, '2025-11-28', 9_000_00, [['2025-11-20', 10_000_00]]],
  [
    'before a first correction lowered it',
    10_300_00,
    '2025-11-28',
    10_300_00,
    [
      ['2025-11-20', 10_300_00],
      ['2025-12-10', 9_900_00],
    ],
  ],
])('what was paid %s before a return was corrected', (_, minor, on, tax, earlier) => {
  // The correction comes last, after the earlier slips in order of filing. A slip without tax gets
  // an empty list, not a zero.
  const slips = [...earlier, ['2026-01-15', 10_500_00] as const].map(([filedAt, asked]) => ({
    filedAt,
    taxesMinor: asked ? [asked] : [],
    dutiesMinor: 791_00,
  }));
  expect(withoutEarlierDuties([{ minor, on }], slips)).toEqual([{ minor: tax, on }]);
});

test('a part of what a first correction added is no stamp duty of the first slip', () => {
  const slips = [
    { filedAt: '2025-11-10', taxesMinor: [10_000_00], dutiesMinor: 791_00 },
    { filedAt: '2025-11-22', taxesMinor: [12_000_00], dutiesMinor: 1_582_00 },
    { filedAt: '2025-12-07', taxesMinor: [13_000_00], dutiesMinor: 2_373_00 },
  ];
  const payments = [
    { minor: 10_000_00, on: '2025-11-16' },
    { minor: 1_400_00, on: '2025-12-01' },
  ];
  // The 1,400 was paid after the second slip had added 2,000 of tax, and it is more than the first
  // slip's duties of 791, so both payments stay whole.
  expect(withoutEarlierDuties(payments, slips)).toEqual(payments);
});

test('who paid just the corrected tax a day before that was filed paid nothing beside it', () => {
  const slips = [
    { filedAt: '2025-11-10', taxesMinor: [10_000_00], dutiesMinor: 1_241_00 },
    { filedAt: '2025-12-07', taxesMinor: [10_300_00], dutiesMinor: 2_032_00 },
  ];
  const payments = [{ minor: 10_300_00, on: '2025-12-06' }];
  // The 300 above the first tax would fit within its duties of 1,241, but the payment equals the
  // corrected tax exactly, so nothing is taken off.
  expect(withoutEarlierDuties(payments, slips)).toEqual(payments);
});
