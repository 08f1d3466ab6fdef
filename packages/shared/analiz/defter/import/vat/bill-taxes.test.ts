/*
 * Gives billTaxes the sum of a bill's taxes and its base, and checks how it parts them into VAT
 * and one other tax, or that it gives null where none is proven.
 */
import { expect, test } from 'vitest';
import { D } from '../../../../money/decimal.ts';
import type { BookEntryKind } from '../../entries.ts';
import { billTaxes } from './bill-taxes.ts';

// Electricity: 212 on 1,000 is over 20 % and under the full 26 %, so the name decides. VAT is 200,
// and the 12 left are 10 of tax with 2 of VAT on it.
test.each<[string, BookEntryKind, string, string | null, number, number, string]>([
  ['a night that its hotel sold', 'gelir', 'Ayşe Er', '55.10.02', 360, 3_000, 'konaklama 300 60'],
  ['a meal there', 'gelir', 'Ayşe Er', '55.10.02', 300, 3_000, 'null'],
  ['goods of two rates that a shop sold to a hotel', 'gelir', 'Grand Otel', '47.11.01', 360, 3_000, 'null'],
  ['such goods that it bought', 'gider', 'Ak Gıda', '47.11.01', 360, 3_000, 'null'],
  ['a factory’s electricity', 'gider', 'Toroslar EDAŞ', null, 212, 1_000, 'elektrik 200 10'],
  ['a telephone that came back', 'gider', 'Turkcell', null, -120, -400, 'iletisim -80 -40'],
  ['a car with a tax of its own', 'gider', 'Oto A.Ş.', null, 960, 1_000, 'null'],
])('another tax than VAT within %s', (_, kind, named, naceCode, taxes, base, parts) => {
  const bill = billTaxes(D(taxes), D(base), { kind, day: '2026-11-09', named, naceCode });
  // Before the day the rates start, even a provable bill gives null.
  expect(billTaxes(D(taxes), D(base), { kind, day: '2023-07-09', named, naceCode })).toBeNull();
  expect(bill ? `${bill.besides.tax} ${bill.vat} ${bill.besides.amount}` : 'null').toBe(parts);
});
