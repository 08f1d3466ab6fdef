/*
 * Sets a landlord's net rents beside payments to the tax office and sums the taxes that
 * taxesOfNetRents gives back. One payment that fits proves its landlord, and with him his rents of
 * the other months.
 */
import { expect, test } from 'vitest';
import { taxesOfNetRents } from './taxes-beside.ts';
import { costEntry as cost } from './testing/wage-costs.ts';

const rents = ['10', '11', '12'].map((month) => cost(`2026-${month}-02`, 'ALİ AK KİRA', 40_000_00));
/**
 * Its 3.000,00 would make October's tax 13.000,00, and no payment here has that.
 */
const ofCompany = cost('2026-10-02', 'MAVİ GYO KİRA', 12_000_00);

test.each([
  ['a payment of October’s tax', [cost('2026-11-26', 'Kira stopajı', 10_000_00)], 30_000_00],
  ['one with the return’s duty', [cost('2026-11-26', 'MUHSGK', 10_939_70)], 30_000_00],
  ['one of a quarter', [cost('2027-01-26', 'Muhtasar', 30_000_00)], 30_000_00],
  ['another tax', [cost('2026-11-26', 'MUHSGK', 4_000_00)], 0],
  ['nothing', [], 0],
])('%s proves what was withheld from net rents', (_, payments, expected) => {
  const taxes = taxesOfNetRents([...rents, ofCompany, ...payments], 939_70);
  expect([...taxes.values()].reduce((sum, minor) => sum + minor, 0)).toBe(expected);
});
