/*
 * Checks that a November tax payment is split into return duty, rent tax and state support when
 * the October payroll gives only its total cost. Each case passes the payment, the other payments
 * and the listed costs through paidByLists, then joins the three sums in kuruş; an empty string
 * means that no split was proven.
 */
import { expect, test } from 'vitest';
import { paidByLists } from '../book/two-lists.ts';
import { costEntry as cost, RULES_OF_2026 } from './testing/wage-costs.ts';

// Of 154.099,89 the workers get 99.590,58; 46.514,76 are premiums and 7.994,55 withheld taxes.
const whole = cost('2026-10-31', 'Ekim personel gideri', 154_099_89);
const rent = cost('2026-10-05', 'DÜKKAN KİRASI', 20_000_00);
const wages = cost('2026-11-05', 'MAAŞ ÖDEMESİ', 99_590_58);
const premium = (minor: number) => cost('2026-11-30', 'SGK PRİM ÖDEMESİ', minor);

// With wages and premiums, 13.934,25 comes to 160.039,59, which is 5.939,70 above the cost: 939,70
// of duty and 5.000,00 for the rent.
test.each([
  ['this list’s wages', 13_934_25, [wages, premium(46_514_76)], [], '93970 500000 0'],
  [
    'wages that were left out in October',
    13_934_25,
    [premium(46_514_76)],
    [{ ...wages, entryDate: '2026-10-31' }],
    '93970 500000 0',
  ],
  ['a premium less the state’s support', 8_934_25, [wages, premium(45_244_86)], [], '93970 0 126990'],
  [
    'an advance that stands in it',
    15_934_25,
    [{ ...wages, amountMinor: 97_590_58 }, premium(46_514_76)],
    [],
    '93970 500000 0',
  ],
  ['the premiums in the same sum', 60_449_01, [wages], [], '93970 500000 0', 'VERGİ SGK ÖDEMELERİ'],
  ['a surcharge', 14_500_00, [wages, premium(46_514_76)], [], ''],
])(
  'a cost without its parts tells what its taxes’ payment has beside them, with %s',
  (_, minor, others, leftOut, told, title = 'MUHSGK ÖDEMESİ') => {
    const payment = cost('2026-11-26', title, minor);
    // Keyed by October because paidBeyond looks up the month before the payment and gives null
    // without its rules.
    const duties = { '2026-10': { ...RULES_OF_2026, leftOut } };
    const { taxes, supports } = paidByLists([payment, ...others], [whole, rent], false, new Set(), duties);
    const tax = taxes.get(payment);
    const support = supports.get(payment)?.supportMinor ?? 0;
    expect(tax ? [tax.dutyMinor, tax.rentTaxMinor, support].join(' ') : '').toBe(told);
  },
);
