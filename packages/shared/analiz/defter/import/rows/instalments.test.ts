/*
 * Pins down how parts of one purchase are told apart when a card's statement repeats its day, name
 * and amount each month. The first test takes the texts through instalmentNamer into the checks
 * for repeated, already paid and gone entries. The others cover when a first part makes the whole
 * price matter, first on begunPurchases alone and then through parseBookImportRows.
 */
import { expect, test } from 'vitest';
import { findGone } from '../again/gone-entries.ts';
import { findRepeatedOfList } from '../book/duplicates.ts';
import { paidByLists } from '../book/two-lists.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { begunPurchases, instalmentIn, instalmentNamer } from './instalments.ts';

const row = (rowNo: number, entryDate: string, description: string, amountMinor: number) =>
  ({
    rowNo,
    entryDate,
    description,
    amountMinor,
    kind: 'gider',
    vatMinor: 0,
    vatRate: '0',
    withholdingMinor: 0,
    counterparty: null,
  }) as ImportedEntry;

test('the next month’s part of a purchase is neither the last one again nor a sign that other costs are gone', () => {
  const told = ['TEKNOSA 2/6', 'TEKNOSA 6 TAKSİTİN 2.Sİ', 'TEKNOSA 2. TAKSİT', 'MİGROS 05.11'];
  expect(told.map((text) => instalmentIn(text)?.part)).toEqual([2, 2, 2, undefined]);
  const listOf = (part: string, fuel: string) => {
    // Entry row numbers count from one, so row 2 reads the part from the second line, while row 3
    // meets an empty line and keeps its name.
    const name = instalmentNamer([['Tarih', 'Açıklama', 'Taksit'], [null, null, part], []], 0);
    return [row(2, '2026-11-05', 'TEKNOSA', 520_000), row(3, fuel, 'SHELL', 124_075)].map(name);
  };
  const inBook = listOf('1/6', '2026-11-09').map((entry) => ({
    ...entry,
    createdAt: '2026-12-01',
    source: 'dbs_excel' as const,
    sourceRef: 'kart.csv, satır 2',
  }));
  // TEKNOSA keeps its day and amount from the month before, so only "2/6" against "1/6" sets the
  // two apart; the fuel is a new cost by its day.
  const next = listOf('2/6', '2026-12-10');
  expect(next.map(({ description }) => description)).toEqual(['TEKNOSA 2/6', 'SHELL']);
  expect(findRepeatedOfList(next, inBook)).toEqual([]);
  expect(paidByLists(next, inBook).rows.size).toBe(0);
  expect(findGone(next, inBook, [], () => true, false)).toEqual([]);
  // The same month's list once more.
  expect(findRepeatedOfList(listOf('1/6', '2026-11-09'), inBook)).toHaveLength(2);
});

// "14/11" alone makes the fourth list one of days, as 14 is more than 11. Halves and quarters
// count only beside "taksit" or another denominator such as 6.
test.each([
  [['Buzdolabı 1/6', 'TEKNOSA 2/3'], ['Buzdolabı 1/6']],
  [['Vana 1/2', 'Boru 3/4'], []],
  [['Klima 1/2 taksit'], ['Klima 1/2 taksit']],
  [['01/11 mazot', '05/11 toptancı', '14/11 toptancı'], []],
  [['Dükkan kirası No 1/5', 'Muhasebe ücreti 1/12'], []],
])(
  'the whole price of a purchase is told with its first part, and not of what is none: %j',
  (texts, begun) => {
    const entries = texts.map((text, at) => row(at + 2, `2026-11-0${at + 3}`, text, 900_000));
    // With no rows there is no column of instalments, so the texts alone decide.
    const list = { rows: [], headerRow: 0, directLimitMinor: 1_200_000, endDate: '2026-12-31' };
    const found = begunPurchases(list as unknown as BookList, entries);
    expect(found.map(({ entry }) => entry.description)).toEqual(begun);
  },
);

// Six times 7,000 is 42,000, above the limit of 12,000; six times 1,000 is not, and parts from
// June end in November, within the year.
test.each([
  ['serbest_meslek', 7000_00, 1],
  // It is a cost as it is paid.
  ['serbest_meslek', 1000_00, 0],
  ['isletme', 7000_00, 1],
] as const)('in the book of %s six instalments of %i are asked about %i times', (bookType, minor, times) => {
  const { ofRows } = parseBookImportRows(
    [
      ['Tarih', 'Açıklama', 'Tutar'],
      ['15.06.2026', 'VATAN NOTEBOOK 1/6', minor / 100],
    ],
    {
      headerRow: 0,
      mapping: { date: 0, description: 1, amount: 2 },
      defaultKind: 'gider',
      bookType,
      startDate: '2026-01-01',
      endDate: '2026-12-31',
      today: '2026-12-01',
      directLimitMinor: 12_000_00,
    },
  );
  expect(ofRows.filter(({ text }) => text.includes('taksitli'))).toHaveLength(times);
});
