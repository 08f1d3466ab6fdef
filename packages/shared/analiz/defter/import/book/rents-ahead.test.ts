/*
 * Checks that the bank's money pays December's rent only where it comes late in November, from the
 * same payer, beside November's own rent.
 */
import { expect, test } from 'vitest';
import { rentsPaidAhead } from './rents-ahead.ts';

const income = (file: string, entryDate: string, description: string, amountMinor = 15_000_00) => ({
  entryDate,
  kind: 'gelir' as const,
  description,
  amountMinor,
  vatMinor: 0,
  vatRate: '0',
  sourceRef: `${file}, satır 2`,
});
/**
 * Fifteen days before December's rent of the 5th is 20 November: the 30th is late enough, the 5th
 * and 6th are not.
 */
const [OWN, LATE] = ['2026-11-05', '2026-11-30'];

test.each([
  ['what came late beside the month’s own rent', [OWN, LATE], 'NURİ ASLAN', 1],
  ['what came late for the month itself', [LATE], 'NURİ ASLAN', 0],
  ['another tenant’s', [OWN, LATE], 'SEDA GÜL', 0],
  ['the month’s own payment', [OWN, '2026-11-06'], 'NURİ ASLAN', 0],
])('of the bank’s money %s has paid December’s rent', (_, days, payer, paid) => {
  const inBook = days.map((day) =>
    day === OWN ? income('kira', day, 'Nuri Aslan · Kira') : income('banka', day, payer),
  );
  const december = [income('kira', '2026-12-05', 'Nuri Aslan · Kira')];
  expect(rentsPaidAhead(december, inBook)).toHaveLength(paid);
});
