/*
 * Checks which parts of a payroll's payments still become entries when the payments themselves are
 * left out. The cases share a tax payment holding a duty and a rent tax, and a premium payment
 * holding a support. `isTaken` answers false throughout, because a payment that is taken yields no
 * parts. What varies is the places left out and what another list has told.
 */
import { expect, test } from 'vitest';
import { isLeftOut, placeOf } from '../doubts.ts';
import { besidePayments } from './beside-payments.ts';
import { costEntry } from './testing/wage-costs.ts';

const paid = (rowNo: number, amountMinor: number) => ({
  ...costEntry('2027-01-26', 'VERGİ', amountMinor),
  rowNo,
  expenseCategory: null,
  collected: true,
  collectedOn: null,
});
const [tax, premium] = [paid(2, 10_028_68), paid(3, 26_413_97)];
const taxes = new Map([[tax, { isOfWages: true, dutyMinor: 1_180_00, rentTaxMinor: 5_000_00 }]]);
/**
 * A part of zero gives no entry, so both payments together yield three at most.
 */
const supports = new Map([[premium, { supportMinor: 1_269_90, reliefMinor: 0 }]]);

test.each([
  [
    ['2', '3'],
    [1_180_00, 5_000_00, 1_269_90],
  ],
  // December's parts belong to its own year.
  [['2', '3', '2.2', '3.1'], [1_180_00]],
])('of payments that are left out as %j the parts %j count', (leftOut, expected) => {
  const told = { asBooked: [tax, premium], ofLists: { taxes, supports } };
  const { entries } = besidePayments(told, () => false, { leftOut });
  // The order matters here: parts of taxes come before supports.
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual(expected);
});

test('what payments have in them is left out without the income of their row', () => {
  const sales = { rowNo: 2, part: '1' };
  const asBooked = [
    { ...tax, part: '2.1' },
    { ...premium, rowNo: 2, part: '2.2' },
  ] as const;
  const ofLists = {
    taxes: new Map([[asBooked[0], { isOfWages: true, dutyMinor: 1_180_00, rentTaxMinor: 5_000_00 }]]),
    supports: new Map([[asBooked[1], { supportMinor: 1_269_90, reliefMinor: 100_00 }]]),
  };
  const places = besidePayments({ asBooked, ofLists }, () => false, {}).entries.map(placeOf);
  // Duty, rent tax, support and relief all stem from row 2, so only their parts keep the four
  // places distinct.
  expect(new Set(places).size).toBe(4);
  expect(isLeftOut(sales, new Set(places))).toBe(false);
  expect(besidePayments({ asBooked, ofLists }, () => false, { leftOut: places }).entries).toEqual([]);
});

// Counted from 26 January, 2 February is 7 days off, within the 10 allowed; 26 February is 31 days
// off and a month later, so the support still counts.
test.each([
  ['the same month', '2027-01-30', 2],
  ['its own day some days later', '2027-02-02', 2],
  ['the next month', '2027-02-26', 3],
])('what another list has told of a payroll in %s counts once', (_, day, count) => {
  const support = { ...costEntry(day, 'Asgari ücret desteği', 1_269_90), kind: 'gelir' as const };
  const told = { asBooked: [tax, premium], ofLists: { taxes, supports } };
  expect(besidePayments(told, () => false, { listed: [support] }).entries).toHaveLength(count);
});
