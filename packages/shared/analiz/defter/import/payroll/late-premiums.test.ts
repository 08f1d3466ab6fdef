import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { latePremiumIn, latePremiumsOf } from './late-premiums.ts';

const cost = (entryDate: string, description: string, kind: BookEntryKind = 'gider') => ({
  entryDate,
  kind,
  description,
  amountMinor: 54_022_50,
  vatMinor: 0,
  vatRate: '0',
  documentNo: null,
  counterparty: null,
  documentType: 'diger' as const,
  vatWithheldMinor: 0,
  withholdingMinor: 0,
  expenseCategory: 'sgk',
});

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
  const toldWith = (...of2026: ReturnType<typeof cost>[]) =>
    [
      latePremiumsOf(
        leftOut,
        { before: () => [], own: of2026, after: [] },
        { startDate: '2026-01-01', endDate: '2026-12-31' },
      ).owed,
      latePremiumsOf(
        leftOut,
        { before: () => of2026, own: [], after: [] },
        { startDate: '2027-01-01', endDate: '2027-12-31' },
      ).paid,
    ].map(({ length }) => length);
  expect(toldWith(wages)).toEqual([1, 1]);
  expect(toldWith(wages, cost('2026-11-30', 'Ödenmeyen SGK primi', 'kkeg'))).toEqual([0, 0]);
  expect(toldWith()).toEqual([0, 0]);
});
