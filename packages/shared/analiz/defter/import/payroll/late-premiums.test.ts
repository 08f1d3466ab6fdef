/*
 * Checks which premium payments count as late for the year that has the wages and for the year
 * that pays. Single descriptions go through `latePremiumIn`; whole sets of payments go through
 * `premiumIn` and `latePremiumsOf` with small books built from `cost`. The year turns from 2026 to
 * 2027 throughout, so a late payment falls in the second year.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { latePremiumIn, latePremiumsOf, premiumIn } from './late-premiums.ts';
import { costEntry } from './testing/wage-costs.ts';

const cost = (entryDate: string, description: string, kind: BookEntryKind = 'gider') => ({
  ...costEntry(entryDate, description, 54_022_50),
  kind,
  expenseCategory: 'sgk',
});

// November's premium is due at the end of December, so 14 January is past it. Where the text has
// no year, as in “KASIM”, it follows from the day of payment.
test.each([
  ['SGK PRİM TAHSİLATI 2026/11 GECİKME ZAMLI', '2026-11'],
  ['SSK PRİMİ KASIM', '2026-11'],
  // Due in January.
  ['SGK PRİM TAHSİLATI 2026/12', undefined],
  ['BAĞKUR PRİMİ 2026/11', undefined],
])('“%s” of January pays the premium of %s after its year’s end', (description, month) => {
  expect(latePremiumIn(cost('2027-01-14', description))?.month).toBe(month);
});

test('a premium that was paid after the year’s end is told in both years until it stands apart from the wages', () => {
  const leftOut = [latePremiumIn(cost('2027-01-14', 'SGK PRİMİ 2026/11')) ?? []].flat();
  const wages = cost('2026-11-30', 'Ali Kaya · Brüt ücret');
  // The same entries are the own book seen from 2026 and the book before seen from 2027. No dues
  // are given, so the month rests on the description alone.
  const toldWith = (...of2026: ReturnType<typeof cost>[]) =>
    [
      latePremiumsOf(
        leftOut,
        { before: () => [], own: of2026, after: [] },
        { startDate: '2026-01-01', endDate: '2026-12-31' },
        () => [],
      ).owed,
      latePremiumsOf(
        leftOut,
        { before: () => of2026, own: [], after: [] },
        { startDate: '2027-01-01', endDate: '2027-12-31' },
        () => [],
      ).paid,
    ].map(({ length }) => length);
  expect(toldWith(wages)).toEqual([1, 1]);
  expect(toldWith(wages, cost('2026-11-30', 'Ödenmeyen SGK primi', 'kkeg'))).toEqual([0, 0]);
  // Without a payroll of November nothing was deducted, so neither year is told.
  expect(toldWith()).toEqual([0, 0]);
});

test.each<[string, string, number?, boolean?]>([
  // Due are 310, 300 and 290.
  ['15.01 310', '11 15.01'],
  ['14.01 300; 29.01 300', ''],
  ['14.01 310; 29.01 300', '11 14.01'],
  // With its surcharge, beside December's own.
  ['14.01 322; 29.01 300', '11 14.01'],
  ['31.12 310; 29.01 300', ''],
  ['31.12 310; 29.01 300; 15.01 310', ''],
  ['01.02 300', ''],
  ['15.02 300', '12 15.02'],
  // Two months in one sum, and three with a surcharge.
  ['29.01 610', '11 29.01'],
  ['15.02 940', '11 15.02,12 15.02'],
  // Of equal ones a month without any tells it, where the bank's list has that month.
  ['14.10 299; 14.11 299; 14.01 299; 14.02 299', '11 14.01,12 14.02', 299],
  ['14.10 299; 14.11 299; 14.01 299; 14.02 299', '', 299, false],
  ['14.10 299; 14.11 299; 14.12 299; 14.01 299; 14.02 299', '', 299],
])('of the premiums since November “%s” pays late: %s', (paid, late, each = 0, isShown = true) => {
  // In lira, as are the payments. November's 310 with a surcharge for one month late may be 313.10
  // to 347.20, so 322 fits it.
  const due: Record<string, number> = each
    ? { '2026-11': each, '2026-12': each, '2027-01': each }
    : { '2026-11': 310, '2026-12': 300, '2027-01': 290 };
  const wages = cost('2026-11-30', 'Ali Kaya · Brüt ücret');
  // A month is owed only where the own book has its payroll, so November and December each need
  // one.
  const own = [wages, { ...wages, entryDate: '2026-12-31' }];
  const payments = paid.split('; ').map((one) => {
    const [day = '', month = ''] = one.slice(0, 5).split('.');
    // October to December fall in 2026, the other months in 2027.
    const entryDate = `${Number(month) > 9 ? 2026 : 2027}-${month}-${day}`;
    return premiumIn({ ...cost(entryDate, 'SGK PRİM ÖDEMESİ'), amountMinor: Number(one.slice(6)) * 100_00 });
  });
  const { owed } = latePremiumsOf(
    payments.flatMap((one) => one ?? []),
    { before: () => [], own, after: [] },
    { startDate: '2026-01-01', endDate: '2026-12-31' },
    (month) => [(due[month] ?? 0) * 100_00],
    () => isShown,
  );
  expect(
    owed.map(({ month, paidOn }) => `${month.slice(5)} ${paidOn.slice(8)}.${paidOn.slice(5, 7)}`).join(),
  ).toBe(late);
});
