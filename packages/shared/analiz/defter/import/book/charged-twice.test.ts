/*
 * Follows a commission that both a list of orders and the marketplace's invoice contain. First
 * chargedTwice is called directly, with either side already in the book; then a whole import runs
 * in which the user has earlier refused such a charge.
 */
import { expect, test } from 'vitest';
import type { ImportedEntry } from '../imported-rows.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { chargedTwice } from './charged-twice.ts';

// The defaults describe a kept charge: no document number, no counterparty and no VAT. With any of
// the first two set, keptCharges would pass over it.
test('of a marketplace’s commission its invoice can be left out, or what the orders tell of it, whichever comes later', () => {
  const entryOf = (
    rowNo: number,
    kind: 'gider' | 'emtia_satis',
    more: Partial<ImportedEntry>,
  ): ImportedEntry => ({
    rowNo,
    kind,
    entryDate: '2026-10-28',
    documentNo: null,
    documentType: 'diger',
    expenseCategory: null,
    counterparty: null,
    description: 'Komisyon Tutarı',
    amountMinor: 90_00,
    vatRate: '0',
    vatMinor: 0,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
    ...more,
  });
  // Both entries need row 2, because a charge counts only beside a sale on its own row. 90 of 600
  // is 15%, well above the 4% under which a commission is taken for a bank's.
  const orders = [
    entryOf(2, 'emtia_satis', { description: 'Satış', amountMinor: 600_00 }),
    entryOf(2, 'gider', {}),
  ];
  // Its description merely repeats the seller, so it can match by sum alone: 75 + 15 VAT = 90.
  const invoice = entryOf(7, 'gider', {
    counterparty: 'Pazar A.Ş.',
    description: 'Pazar A.Ş.',
    amountMinor: 75_00,
    vatMinor: 15_00,
  });
  const charge = { month: '2026-10', description: 'Komisyon Tutarı', sumMinor: 90_00, soldMinor: 600_00 };
  expect(chargedTwice([invoice], [charge], []).map(({ rows }) => rows)).toEqual([['7']]);
  expect(chargedTwice(orders, [], [invoice]).map(({ rows }) => rows)).toEqual([['2']]);
});

test.each([
  ['Komisyon Tutarı', 90_00, 1],
  ['Komisyon Tutarı', 70_00, 0],
  ['Kargo', 90_00, 0],
])(
  'a commission that its invoice has goes by itself once its user has left such out: “%s”, %i kuruş billed, %i times',
  (description, billedMinor, times) => {
    // The billed sum includes 15 lira of VAT. Billed at 70, it is 20 lira short of the 90 kept,
    // far beyond the tolerance of 1 lira.
    const invoice = {
      entryDate: '2026-10-30',
      documentNo: 'B1',
      kind: 'emtia_alis' as const,
      counterparty: 'Pazar A.Ş.',
      description: 'Pazar A.Ş.',
      amountMinor: billedMinor - 15_00,
      vatMinor: 15_00,
      vatWithheldMinor: 0,
      withholdingMinor: 0,
      collected: true,
      collectedOn: null,
    };
    // The refusal's amount of 1 kuruş equals neither the charge nor the bill, so a count of 1
    // can't come from equal amounts.
    const { refused } = parseBookImportRows(
      [
        ['Sipariş Tarihi', 'Satış Tutarı', 'Komisyon Tutarı'],
        ['05.10.2026', 600, 90],
      ],
      {
        headerRow: 0,
        mapping: { date: 0, amount: 1, expenseAmount: 2 },
        defaultKind: null,
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        invoices: [invoice],
        refused: [{ kind: 'gider', description, amountMinor: 1, isElse: true }],
      },
    );
    expect(refused.byItself).toBe(times);
  },
);
