/*
 * Checks two ways in which neighbouring years count one thing twice: money paid shortly before its
 * invoice, and an invoice listed again under its number.
 */
import { expect, test } from 'vitest';
import { numberedAgain, paidBeforeDocument } from './both-years.ts';

const cost = (entryDate: string, counterparty: string, lira: number, vat = 0, documentNo = '') => ({
  entryDate,
  kind: 'gider' as const,
  counterparty,
  description: counterparty,
  amountMinor: lira * 100,
  vatMinor: vat * 100,
  vatRate: '0.2',
  documentNo,
  collected: true,
});

test.each([
  ['to a firm that it shortens', 'BAUHAUS İSTANBUL', 'Bauhaus Yapı Market A.Ş.', [], 1],
  ['to a namesake', 'MEHMET DEMİR', 'Mehmet Kaya', [], 0],
  [
    'to a firm with an earlier invoice of that sum',
    'KOÇTAŞ',
    'Koçtaş',
    [cost('2026-12-10', 'Koçtaş', 3500, 700)],
    0,
  ],
])('money of 28 December %s is held against its invoice of January', (_, payer, party, earlier, paid) => {
  // Carries no VAT, since paidBeforeDocument passes over money that has any.
  const money = cost('2026-12-28', payer, 4200);
  // It has two rates.
  const invoice = [cost('2027-01-03', party, 2500, 500, 'F1'), cost('2027-01-03', party, 1000, 200, 'F1')];
  // Sharing F1, both rates make one document: 2,500 + 500 + 1,000 + 200 = 4,200. The earlier
  // Koçtaş invoice, 3,500 + 700, comes to the same and claims the money first.
  expect(paidBeforeDocument([money, ...earlier], invoice)).toHaveLength(paid);
});

test.each([
  ['2027-01-02', 1],
  // A customer's number stands on each month's bill.
  ['2027-01-30', 0],
])('an invoice of 30 December with the number of one of %s is that %i times', (day, again) => {
  // The days between are 3 and 31, and fewer than 25 are needed unless LONG_NUMBER matches the
  // number.
  const bill = (one: string) => [cost(one, 'Enerjisa', 1250, 250, 'ENJ77')];
  expect(numberedAgain(bill(day), bill('2026-12-30'))).toHaveLength(again);
});
