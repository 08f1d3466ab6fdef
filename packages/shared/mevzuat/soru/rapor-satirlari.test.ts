/*
 * Checks that report sections become rows with a citation, and that a long text is cut around a
 * searched term.
 */
import { expect, test } from 'vitest';
import type { ReportDocument } from '../../rapor/document.ts';
import { kesit, raporSatirlari } from './rapor-satirlari.ts';

// The picture gives no row but still counts, hence "Bölüm 3" for the table. Cells follow the order
// of the columns, not of the row's keys, and the amount 1250 reads as 12,50.
test('every row of a report says where it stands', () => {
  const document: ReportDocument = {
    code: 'a',
    title: 'A',
    scope: [],
    sections: [
      { type: 'keyValue', heading: 'Kaynak', items: [{ label: 'Tutar', value: 1250, type: 'para' }] },
      { type: 'image', data: new Uint8Array(), imageFormat: 'png', alt: '', widthMm: 1 },
      {
        type: 'table',
        columns: [
          { key: 'b', label: 'Yer' },
          { key: 'a', label: 'Tarih', type: 'tarih' },
        ],
        rows: [{ a: '2026-03-19', b: 'Madde 5' }],
      },
      { type: 'warning', level: 'bilgi', messages: ['Bir.', 'İki.'] },
    ],
  };
  expect(raporSatirlari(document)).toEqual([
    { atif: 'Kaynak · Tutar', bolum: 'Kaynak', metin: expect.stringMatching(/^Tutar: 12,50/) },
    { atif: 'Bölüm 3, satır 1', bolum: 'Bölüm 3', metin: 'Yer: Madde 5 · Tarih: 19.03.2026' },
    { atif: 'Uyarı', bolum: 'Uyarı', metin: 'Bir. İki.' },
  ]);
});

/**
 * 269 characters, with "istisnası" at 200. A limit of 150 reaches exactly to the end, so no
 * ellipsis follows; an absent term cuts from the beginning.
 */
const LONG = `${'önce '.repeat(40)}istisnası ${'sonra '.repeat(10)}`.trim();
test.each([
  [['istisnalar'], 150, /^… önce .*istisnası.*sonra$/],
  [['gümrük'], 20, /^önce önce önce önce …$/],
  [['gümrük'], LONG.length, /^önce .* sonra$/],
])('a long text is cut around %j', (terms, limit, expected) => {
  expect(kesit(LONG, terms, limit)).toMatch(expected);
});
