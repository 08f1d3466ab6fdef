/*
 * Checks what paidByLists reports for a single payment against October's payroll: the excess over
 * what is owed, in kuruş, and the duty noted with its taxes.
 */
import { expect, test } from 'vitest';
import { paidByLists } from '../book/two-lists.ts';
import { costEntry as cost, RULES_OF_2026 } from './testing/wage-costs.ts';

// 2.001,52 of taxes and 28.418,97 of premiums.
const wages = [
  { ...cost('2026-10-31', 'Brüt ücret ve işveren payı', 94_149_89), withholdingMinor: 1_915_98 },
];
const columns = [{ costMinor: 94_149_89, stampMinor: 85_54, premiumMinor: 28_418_97, unrelievedMinor: 0 }];

// Premiums alone: 38.525,32 − 28.418,97 = 10.106,35; with taxes: 34.590,29 − 30.420,49 = 4.169,80.
// The payment of December reaches October by the 2026/10 in its title; the others fall back to the
// month before their own.
test.each([
  ['SGK ÖDEMELERİ', 38_525_32, 10_106_35, undefined],
  ['SGK PRİM ÖDEMESİ', 27_149_07, undefined, undefined],
  // Taxes and premiums in one sum, less the support; then with the accountant's fee.
  ['VERGİ SGK ÖDEMELERİ', 30_090_29, undefined, 939_70],
  ['SMMM VERGİ SGK ÜCRET', 34_590_29, 4_169_80, undefined],
  ['SGK PRİM ÖDEMESİ 2026/10 GECİKMELİ', 30_418_97, 2_000_00, undefined, '2026-12-19'],
])(
  '“%s” of %i kuruş has %s more than its payroll, and a duty of %s',
  (title, minor, more, duty, day = '2026-11-30') => {
    const payment = cost(day, title, minor);
    const duties = { '2026-10': { ...RULES_OF_2026, columns } };
    const found = paidByLists([payment], wages, false, new Set(), duties);
    expect([found.more.get(payment), found.taxes.get(payment)?.dutyMinor]).toEqual([more, duty]);
  },
);
