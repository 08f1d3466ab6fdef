/*
 * Runs withoutCancelledSales on small trial balances and checks what it leaves on the credit side
 * of 391. Most rows change one or two accounts of NETTED, so that a row shows which booking makes
 * the function lower the VAT or hand back the lines as they were.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '../../money/decimal.ts';
import { withoutCancelledSales } from './cancelled-sales.ts';

type Turnovers = Record<string, [number, number]>;
/**
 * Sales of 1000 bear 200, which is 20 %. The 100 taken off them take 20 off 391, hence 180.
 */
const NETTED: Turnovers = { 191: [80, 80], 391: [200, 200], 600: [100, 1000] };

test.each<[string, Turnovers, number]>([
  ['cancelled with their VAT', NETTED, 180],
  ['cancelled before the month is netted', { ...NETTED, 191: [80, 0], 391: [20, 200] }, 180],
  ['moved to another account', { ...NETTED, 391: [180, 180] }, 180],
  ['invoiced for later months', { ...NETTED, 380: [0, 100] }, 200],
  ['of several rates', { ...NETTED, 391: [150, 150] }, 150],
  ['closed at the end of the year', { ...NETTED, 600: [1000, 1000] }, 200],
  ['cancelled on 191', { ...NETTED, '360.01': [0, 120] }, 200],
  ['cancelled on 191, and VAT carried on', { ...NETTED, 190: [50, 0], 191: [250, 250] }, 200],
  ['cancelled on 191, and VAT carried in', { ...NETTED, 190: [30, 30], '360.01': [0, 90] }, 200],
])('VAT reckoned of sales that were %s', (_, turnovers, reckoned) => {
  const lines = Object.entries(turnovers).map(([accountCode, [debit, credit]], rowNo) => ({
    rowNo,
    accountCode,
    accountName: accountCode === '360.01' ? 'Ödenecek KDV' : '',
    debitTotal: D(debit),
    creditTotal: D(credit),
    debitBalance: ZERO,
    creditBalance: ZERO,
  }));
  const own = withoutCancelledSales(lines, '2025-03-31').find(({ accountCode }) => accountCode === '391');
  expect(own?.creditTotal).toEqual(D(reckoned));
});
