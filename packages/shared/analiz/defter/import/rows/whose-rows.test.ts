/*
 * Checks which headings name the party of an entry, and how a flat's number from its own column
 * gets into the description, depending on what was written before.
 */
import { expect, test } from 'vitest';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';

test.each([
  ['Tedarikçi', 1],
  ['Tedarikçi Adı', 1],
  ['Firma Adı', 1],
  ['Kiracı Adı', 1],
  ['Firma Kodu', undefined],
])('a list’s “%s” names the party', (heading, counterparty) => {
  const { mapping } = detectBookImportLayout([['Tarih', heading, 'Tutar']]) ?? {};
  expect(mapping?.counterparty).toBe(counterparty);
});

test.each([
  ['Tutar', 'Gelir · Daire 1', '2025-12-05 true gelir 120000', 'Gelir'],
  ['Kira', 'Kira · Daire 1', '2025-12-05 true kira 120000', 'Kira'],
])(
  'a list under "%s" that an earlier import wrote without its flats is known again',
  (heading, named, content, former) => {
    const rows = [
      ['Tarih', 'Daire', heading],
      ['05.12.2025', 1, 1200],
    ];
    // Column 1 stays out of the mapping, since whoseNamer passes over columns that a field already
    // uses.
    const rules = {
      headerRow: 0,
      mapping: { date: 0, amount: 2 },
      defaultKind: 'gelir',
      bookType: 'isletme',
      startDate: '2025-01-01',
      endDate: '2025-12-31',
      today: '2026-01-01',
    } as const;
    // The 1 below "Daire" becomes "Daire 1" and follows the description after " · ", unless the
    // entry's content without it is among those written.
    const namesWith = (...written: string[]) =>
      parseBookImportRows(rows, { ...rules, written: new Set(written) }).entries.map(
        ({ description }) => description,
      );
    expect([namesWith(), namesWith(content)]).toEqual([[named], [former]]);
  },
);
