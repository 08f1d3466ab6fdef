/*
 * Checks what the state's support takes off a premium payment, with three October wages of
 * 126,280.50 in all whose costs are put down in several ways. Most cases pay on 28 November, which
 * makes October the month whose wages are looked up. Daily support is 42.33, so 30 days for three
 * workers come to 3,809.70.
 */
import { expect, test } from 'vitest';
import { paidByLists, twoListsDoubts } from '../book/two-lists.ts';
import { isLessSupport, premiumOf, sumTakenOff, supportsIn } from './support-taken-off.ts';
import { costEntry as cost, RULES_OF_2026 as rules } from './testing/wage-costs.ts';

const whole = [33_030_00, 41_250_50, 52_000_00].map((wage) =>
  cost('2026-10-31', 'Brüt ücret ve işveren payı', Math.round(wage * 1.2175)),
);
/**
 * An employer's share of 23.75% instead of 21.75%: the two points on 126,280.50 are the 2,525.60
 * expected on top of 3,809.70.
 */
const unrelieved = [33_030_00, 41_250_50, 52_000_00].map((wage) =>
  cost('2026-10-31', 'Brüt ücret ve işveren payı', Math.round(wage * 1.2375)),
);
const parted = [
  cost('2026-10-31', 'Maaş gideri', 126_280_50),
  cost('2026-10-31', 'SGK işveren payı gideri', 27_466_01),
];
const alone = [cost('2026-10-31', 'Brüt ücret', 126_280_50)];
/**
 * The expected 4,846.67 is 25 days of support, 1,058.25, and three points of the wages, 3,788.42.
 */
const typed = [...alone, cost('2026-10-31', 'SGK işveren payı', 27_466_01)];
const apprentices = [9909_00, 9909_00].map((wage) => cost('2026-10-31', 'Brüt ücret ve işveren payı', wage));

// Due are 46.408,09.
test.each([
  ['90 days', whole, 42_598_39, 3809_70],
  ['90 days and the relief that its costs don’t have', unrelieved, 42_598_39, 6335_30],
  ['25 days of its only worker', parted, 45_349_84, 1058_25],
  ['nothing', whole, 46_408_09, 0],
  // By chance 69 days of support are missing to the kuruş.
  ['two apprentices', [...whole, ...apprentices], 46_408_09, 0],
  ['what wasn’t paid', whole, 23_204_05, 0],
  ['25 days, and the typed share that a manufacturer needn’t pay whole', typed, 41_561_42, 4846_67],
  ['what no gross wage tells', alone, 42_598_39, 0],
])('the state’s support for %s was taken off a premium', (_, payroll, paidMinor, expected) => {
  const paid = cost('2026-11-28', 'SGK PRİMİ', paidMinor);
  const supports = new Map(supportsIn([paid], payroll, { '2026-10': rules }));
  // Zero also stands for a payment that proves nothing: supportsIn leaves it out, and sumTakenOff
  // takes undefined as 0.
  expect(sumTakenOff(supports.get(paid))).toBe(expected);
});

test.each([
  [92_816_18, 0],
  [85_196_78, 7619_40],
  // With a surcharge.
  [93_916_18, 0],
])(
  'two months’ premium in one sum of %i kuruş is the payrolls’, less %i of support',
  (paidMinor, expected) => {
    // Twice 46,408.09 is 92,816.18, and 180 days of support are 7,619.40. October alone can't
    // explain such a sum, so the span has to grow by September.
    const september = whole.map((entry) => ({ ...entry, entryDate: '2026-09-30' }));
    const paid = cost('2026-11-28', 'SGK PRİMİ', paidMinor);
    const duties = { '2026-09': rules, '2026-10': rules };
    const { ofPayroll, supports } = paidByLists([paid], [...september, ...whole], false, new Set(), duties);
    expect([ofPayroll.has(paid), sumTakenOff(supports.get(paid))]).toEqual([true, expected]);
  },
);

test.each([
  ['PRİM 10/2026', 46_408_09, true],
  ['PRİM 10/2026', 46_500_00, false],
  ['BUZDOLABI', 46_408_09, false],
])('“%s” of %i is the payroll’s premium: %s', (title, paidMinor, expected) => {
  const paid = cost('2026-11-28', title, paidMinor);
  // A premium paid in full has zero support but isn't null. The refrigerator's sum fits to the
  // kuruş, yet its text rules it out before sums are compared.
  expect(premiumOf(paid, whole, { '2026-10': rules }) !== null).toBe(expected);
});

test('who cancels what paid a payroll that comes later is told of the support in it, also by the next month’s', () => {
  const paid = cost('2026-11-28', 'SGK PRİMİ', 42_598_39);
  const november = whole.map((entry) => ({ ...entry, entryDate: '2026-11-30' }));
  const duties = { '2026-10': rules, '2026-11': rules };
  const told = [
    twoListsDoubts([paid], whole, { duties }),
    twoListsDoubts([paid, ...whole], november, { duties }),
  ];
  expect(told).toEqual(told.map(() => [expect.stringContaining('asgari ücret desteği (3.809,70 ₺)')]));
});

test.each([
  ['the least wage', 28_075_50, 10_868_63, true],
  ['twenty days of it', 18_717_00, 7_245_75, true],
  ['a wage whose tax is missing', 32_343_51, 13_062_60, false],
])(
  'the premium that was really paid for %s proves that nothing was withheld: %s',
  (_, net, paid, isProven) => {
    // 28,075.50 is 85% of 33,030.00, whose 36.75% less 1,269.90 is 10,868.63. In the last case the
    // premium points to a gross wage of 39,000.00, but the net one only to 38,051.19.
    expect(isLessSupport(net, paid, { '2026-01': rules })).toBe(isProven);
  },
);

test('what a month’s staff was paid in one sum is its cost less the support', () => {
  const costMinor = whole.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  // Far more than the premium due, so only the comparison with the whole cost can match, and that
  // counts support in full months of 1,269.90 for each worker.
  const paid = cost('2026-11-30', 'Personel giderleri', costMinor - 3 * 1269_90);
  expect(sumTakenOff(premiumOf(paid, whole, { '2026-10': rules }) ?? undefined)).toBe(3 * 1269_90);
});
