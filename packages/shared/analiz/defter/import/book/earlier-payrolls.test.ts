/*
 * Holds `twoListsDoubts` to asking about a payment beside a new January payroll when the payment
 * is for January, and to staying silent when it is for December. Each case builds one bank
 * payment, passes it with the January payroll and an earlier one of November, and counts the
 * doubts.
 */
import { expect, test } from 'vitest';
import type { ListedEntry } from './listed-entries.ts';
import { twoListsDoubts } from './two-lists.ts';

const cost = (entryDate: string, description: string, lira: number, file: string): ListedEntry => ({
  entryDate,
  description,
  documentNo: null,
  documentType: 'diger',
  kind: 'gider',
  counterparty: null,
  amountMinor: lira * 100,
  vatMinor: 0,
  vatRate: '0',
  vatWithheldMinor: 0,
  withholdingMinor: 0,
  sourceRef: `${file}, satır 2`,
});
const payrollOf = (day: string, lira: number) => [
  cost(day, 'Ece Su · Brüt ücret ve işveren payı', lira, `bordro-${day}`),
];

// The sums follow the month paid for: 22.050 is about 30 % of November's 73.050, as 27.562 is of
// January's 91.312.
test.each<[string, string, string, number, number]>([
  ['the month before by its words', '2027-01-28', 'SGK e-Tahsilat 12.2026', 22_050, 0],
  ['the month before by its day', '2027-01-28', 'SGK PRİM TAHSİLATI', 22_050, 0],
  ['the month before in the first days', '2027-01-05', 'Ece Su maaş', 47_848, 0],
  ['the payroll’s own month', '2027-01-31', 'Ece Su maaş', 59_292, 1],
  ['the payroll’s own month by its words', '2027-01-31', 'SGK PRİMİ OCAK', 27_562, 1],
])('a payroll asks whether what was paid for %s is its own: %s %s', (_, day, words, lira, asked) => {
  // December has no payroll of its own here; one of November has to be enough for December's
  // payments to be recognised.
  const before = payrollOf('2026-11-30', 73_050);
  const paid = [cost(day, words, lira, 'banka')];
  expect(twoListsDoubts(paid, payrollOf('2027-01-31', 91_312), { before })).toHaveLength(asked);
});
