/*
 * Runs ucSoruBolumleri on small documents and checks the answers by their position: changes,
 * missing values, waiting work. The helpers `table` and `answers` build the input, so each test
 * states only the cells that matter. toMatchObject ignores fields that aren't named but compares
 * the length of arrays, so a surplus row fails a test.
 */
import { expect, test } from 'vitest';
import type { ReportCell, ReportColumn, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { testDocument } from '../../../testing/test-reports.ts';
import { ucSoruBolumleri } from './sections.ts';
import { kapsamSatiri } from './tables.ts';

/**
 * The label makes this a change column; the key `v` alone would not match.
 */
const MONEY: ReportColumn = { key: 'v', label: 'Fark', type: 'para' };
/**
 * Turkish capitals show that the label is folded before it is matched.
 */
const PERCENT: ReportColumn = { key: 'v', label: 'DEĞİŞİM', type: 'yuzde', decimals: 2 };
const MISSING: ReportCell = { value: null, status: 'eksik' };

/**
 * The code comes from the cell's position, so the third cell belongs to the row "102 Hesap".
 */
const table = (column: ReportColumn, ...cells: ReportCell[]): TableSection => ({
  type: 'table',
  heading: 'Kasa',
  columns: [{ key: 'kod', label: 'Kod' }, { key: 'ad', label: 'Ad' }, column],
  rows: cells.map((v, index) => ({ kod: `10${index}`, ad: 'Hesap', v })),
});
const answers = (...sections: ReportSection[]) => ucSoruBolumleri(testDocument(...sections));

test('the largest changes come first, whatever their sign; zeros, texts and missing values are none', () => {
  // Only 300 and -500n survive: 0 is no change, '900' is text and 800 is marked missing. Number
  // and bigint are ranked together by absolute value.
  const [changes] = answers(table(MONEY, 0, 300, -500n, '900', { value: 800, status: 'eksik' }));
  expect(changes).toMatchObject({
    rows: [
      { no: 1, kalem: '102 Hesap', olcu: 'Fark', degisim: -500n, kaynak: 'Kasa' },
      { no: 2, degisim: 300 },
    ],
    source: expect.not.stringContaining('Farklı birimdeki'),
  });
});

// Each case gives the tables, the expected settings of the change column and the expected cells in
// order. In the last one the TRY cell overrides its column's USD and forms a group of its own,
// which loses to the two USD cells although 9 is larger.
test.each<[string, TableSection[], Partial<ReportColumn>, ReportCell[]]>([
  [
    'the unit with the most changes',
    [table(MONEY, 9), table(PERCENT, 0.1, 0.2)],
    { type: 'yuzde', decimals: 2 },
    [0.2, 0.1],
  ],
  ['money before percent', [table(PERCENT, 50), table(MONEY, 9)], { type: 'para', currency: 'TRY' }, [9]],
  [
    'one currency',
    [table({ ...MONEY, currency: 'USD' }, 1, 2, { value: 9, currency: 'TRY' })],
    { currency: 'USD' },
    [2, 1],
  ],
])('units are never mixed: %s', (_, tables, column, cells) => {
  expect(answers(...tables)[0]).toMatchObject({
    columns: expect.arrayContaining([expect.objectContaining({ label: 'Değişim', ...column })]),
    rows: cells.map((degisim) => ({ degisim })),
    source: expect.stringContaining('Farklı birimdeki kalemler karıştırılmadı.'),
  });
});

test('warnings, missing values and inexact values are what waits for the reader', () => {
  // The missing total makes the second missing cell, and the warning of level 'bilgi' must leave
  // no trace in the work list.
  const [, watch, work] = answers(
    { ...table(MONEY, MISSING, { value: 1, status: 'tahmini' }), totals: { v: MISSING } },
    { type: 'warning', level: 'bilgi', messages: ['Yalnız bilgi'] },
    { type: 'warning', level: 'kritik', title: 'Kasa eksi', messages: ['Ocak', 'Şubat', 'Mart'] },
  );
  expect(watch).toMatchObject({
    heading: 'Neye dikkat etmeli? (2 hücre, 1 bölüm)',
    rows: [{ bolum: 'Kasa', eksik: 2, sutunlar: 'Fark' }],
  });
  expect(work).toMatchObject({
    rows: [
      { is: 'Uyarıyı gözden geçirin. Kritik — Kasa eksi: Ocak (+2 madde daha)' },
      { is: 'Eksik veriyi tamamlayın (2 hücre: Fark).' },
      { is: 'Kısmi ya da tahmini 1 değeri kaynak belgeyle doğrulayın.' },
    ],
  });
  // Nine tables with one gap each give nine entries, one more than an answer lists.
  const many = answers(...Array.from({ length: 9 }, () => table(MONEY, MISSING)));
  expect(many[2]).toMatchObject({ heading: 'Sizi ne bekliyor? (ilk 8 / 9)', rows: { length: 8 } });
});

test('tables that give no cause are answered in words, and without tables nothing is asked', () => {
  // "Tutar" names no change, and the value 5 is exact, so none of the three questions finds
  // anything to put in a table.
  const plain = table({ ...MONEY, label: 'Tutar' }, 5);
  expect(answers(plain).map(({ type }) => type)).toEqual(['paragraph', 'paragraph', 'paragraph']);
  expect(answers({ type: 'paragraph', text: 'Yazı' })).toEqual([]);
  // Called without cells, `table` has no rows, which tests the wording for tables that list
  // nothing.
  expect(kapsamSatiri(testDocument(table(MONEY), table(MONEY)))).toBe('2 tablo; listelenecek kayıt yok');
  expect(kapsamSatiri(testDocument())).toBeNull();
});
