import { expect, test } from 'vitest';
import type { ImportedEntry } from '../imported-rows.ts';
import { chargedTwice } from './charged-twice.ts';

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
  const orders = [
    entryOf(2, 'emtia_satis', { description: 'Satış', amountMinor: 600_00 }),
    entryOf(2, 'gider', {}),
  ];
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
