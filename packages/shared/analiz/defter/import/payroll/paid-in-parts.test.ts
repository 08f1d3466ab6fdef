/*
 * Checks that taxes and premiums paid in several sums are recognised together, and that unrelated
 * payments of the same month don't disturb this. Both tables build November payments against the
 * same October wages and compare totals over all payments, so they don't show which part carries
 * the result.
 */
import { expect, test } from 'vitest';
import { sumTakenOff, supportsIn } from './support-taken-off.ts';
import { besideWages, taxesPaidOf } from './taxes-paid.ts';
import { costEntry as cost, RULES_OF_2026 as rules } from './testing/wage-costs.ts';

const wages = [
  { ...cost('2026-10-31', 'Brüt ücret ve işveren payı', 63_310_61), withholdingMinor: 5_228_68 },
  { ...cost('2026-10-31', 'Brüt ücret ve işveren payı', 40_214_03), withholdingMinor: 0 },
];
const rent = cost('2026-10-05', 'DÜKKAN KİRASI', 18_000_00);
const duties = { '2026-10': rules };
/**
 * Days run from the 25th within one month, since provenTogether joins parts only inside a month.
 * Five parts are the limit: a sixth would get the day 210.
 */
const paid = (text: string, parts: readonly number[]) =>
  parts.map((minor, at) => cost(`2026-11-2${at + 5}`, text, minor));

// Withheld are 5.372,67, the rent's tax is 4.500,00, and each return has a duty of 939,70.
test.each<[string, number[], number, string?]>([
  ['a return', [4_000_00, 6_812_37], 5_439_70],
  ['a return for each place of work', [10_812_37, 939_70], 6_379_40],
  ['a return for wages and one for a rent', [6_312_37, 5_439_70], 6_379_40, 'MUHSGK ÖDEMESİ'],
  ['a return and another tax', [4_000_00, 6_812_37, 3_123_45], 5_439_70],
  ['a return beside two other taxes', [10_812_37, 3_123_45, 1_200_00], 5_439_70],
  ['two other taxes', [3_123_45, 1_200_00], 0],
])(
  'the payments of %s have what is beside the wages’ taxes once',
  (_, parts, beside, text = 'VERGİ TAHSİLATI') => {
    // Summing over all payments catches a double count: 5.439,70 on both parts would give
    // 10.879,40.
    const taxes = taxesPaidOf(paid(text, parts), wages, [rent], duties);
    expect([...taxes.values()].reduce((sum, tax) => sum + besideWages(tax), 0)).toBe(beside);
  },
);

// 15.000,00 and 14.978,81 make the 29.978,81 that the second case pays at once beside a foreign
// sum.
test.each([
  [[15_000_00, 14_978_81], 1269_90],
  [[29_978_81, 11_376_25], 1269_90],
  [[15_000_00, 11_376_25], 0],
])('the premiums of %j kuruş are less %i of support', (parts, support) => {
  const supports = supportsIn(paid('SGK PRİM ÖDEMESİ', parts), wages, duties);
  expect(supports.reduce((sum, [, less]) => sum + sumTakenOff(less), 0)).toBe(support);
});
