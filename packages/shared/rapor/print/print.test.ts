/*
 * Pins down what the print helpers give to the writers: the text of a cell, the footnotes, the
 * column widths, the identity block and the sheet names. Cells and footnotes are checked against
 * literal Turkish output, so a change in the shared number or date formatting shows up here too.
 * The tables of cases hold mostly edge cases, and the tests share nothing but two constants.
 */
import { describe, expect, test } from 'vitest';
import type { ReportCell, ReportDocument, TableSection, ValueFormat } from '../document.ts';
import { formatReportCell, MAX_INDENT } from './cell-format.ts';
import { collectFootnotes, ESTIMATED_FOOTNOTE, MISSING_FOOTNOTE, PARTIAL_FOOTNOTE } from './footnotes.ts';
import { kunyeEntries } from './kunye.ts';
import { sheetName } from './sheet-name.ts';
import { distributeWidths, isQuantity, prepareTable } from './table-measure.ts';

const MONEY: ValueFormat = { type: 'para' };
/**
 * The least that a ReportDocument needs; tests spread it and add only the part they are about.
 */
const BARE: ReportDocument = { code: 'deneme', title: 'Deneme', scope: [], sections: [] };

describe('a cell', () => {
  // The first amount lies far above Number.MAX_SAFE_INTEGER and would lose digits if it ever
  // passed through a number. The rows on currency show that the cell's own comes before the
  // column's.
  test.each<[ReportCell, ValueFormat, string]>([
    [9_999_999_999_999_999_99n, MONEY, '9.999.999.999.999.999,99 ₺'],
    [' -1500 ', MONEY, '−15,00 ₺'],
    [{ value: -1500, parens: true, status: 'tahmini' }, MONEY, '~(15,00 ₺)'],
    [{ value: 150000, parens: true, status: 'kismi' }, MONEY, '1.500,00 ₺*'],
    [100, { type: 'para', currency: 'USD' }, '1,00 $'],
    [{ value: 100, currency: 'EUR' }, { type: 'para', currency: 'USD' }, '1,00 €'],
    [{ value: 1234, status: 'eksik' }, MONEY, 'Bilgi bekleniyor'],
    [undefined, MONEY, '—'],
    [{ value: null, status: 'kismi' }, MONEY, '—'],
    [{ value: '', status: 'tahmini' }, MONEY, ''],
    [0, MONEY, '0,00 ₺'],
    ['1234.5678', { type: 'sayi', decimals: 3 }, '1.234,568'],
    [12345n, { type: 'tamsayi' }, '12.345'],
    ['0.125', { type: 'yuzde' }, '%12,5'],
    [1.256, { type: 'oran' }, '1,26'],
    [Number.POSITIVE_INFINITY, { type: 'oran' }, '—'],
    [45.4, { type: 'gun' }, '45 gün'],
    ['2025-03-07', { type: 'tarih' }, '07.03.2025'],
    ['2025-03-07T14:05:00', { type: 'tarihsaat' }, '07.03.2025 14:05'],
    ['2025-03', { type: 'ay' }, 'Mart 2025'],
    [false, {}, 'Hayır'],
  ])('%o as %o prints "%s"', (cell, spec, text) => {
    expect(formatReportCell(cell, spec).text).toBe(text);
  });

  test('keeps its status and weight, and no more indentation than a page has room for', () => {
    // 99.5 is cut to 99 and then held at MAX_INDENT. The value 1 gives way to the waiting text
    // because the status is "eksik".
    expect(formatReportCell({ value: 1, status: 'eksik', bold: true, indent: 99.5 }, {})).toEqual({
      text: 'Bilgi bekleniyor',
      mark: '',
      status: 'eksik',
      missing: true,
      bold: true,
      indent: MAX_INDENT,
    });
    // A negative indent becomes 0, and an indent of 0 isn't passed on.
    expect(formatReportCell({ value: 'a', status: 'kismi', indent: -1 }, {})).toEqual({
      text: 'a*',
      mark: '*',
      status: 'kismi',
      missing: false,
    });
  });

  // The two money rows fail in toMinorBigInt, each in its own branch. The last one fails while the
  // decimal is parsed, and its expected message is just the offending text, since toThrow accepts
  // a part of the message.
  test.each<[ReportCell, ValueFormat, string]>([
    [12.5, MONEY, 'Kuruş değeri güvenli bir tam sayı olmalıdır.'],
    ['12,50', MONEY, 'Para değeri kuruş cinsinden tam sayı olmalıdır.'],
    ['12,50', { type: 'sayi' }, '12,50'],
  ])('%o as %o fails instead of printing something else', (cell, spec, message) => {
    expect(() => formatReportCell(cell, spec)).toThrow(message);
  });
});

test('footnotes: the document’s own, the marks that occur, then the cells’ notes, each once', () => {
  // The estimated value sits under a key that no column has, so its legend must not appear. The
  // second row's note belongs to an exact value and must not appear either, and the first note
  // occurs twice but is expected once.
  const table: TableSection = {
    type: 'table',
    columns: [{ key: 'a', label: 'A' }],
    rows: [
      { a: { value: null, status: 'eksik', note: 'Mizan yok.' }, unseen: { value: 1, status: 'tahmini' } },
      { a: { value: 1, note: 'Kesin değerin notu.' } },
      { a: { value: null, status: 'eksik', note: 'Mizan yok.' } },
    ],
    totals: { a: { value: 1, status: 'kismi', note: 'İki satır eksik.' } },
  };
  const document = { ...BARE, footnotes: ['Kendi notu.', 'Kendi notu.'], sections: [table] };
  // The partial legend precedes the missing one although the missing cells come first in the
  // table: legends keep a fixed order, notes the order of the cells.
  expect(collectFootnotes(document)).toEqual([
    'Kendi notu.',
    PARTIAL_FOOTNOTE,
    MISSING_FOOTNOTE,
    'Mizan yok.',
    '* İki satır eksik.',
  ]);
  // The ISO day must come out in the readable form, behind the mark of the estimated value.
  const note = '2025-12-30 tarihli kurla.';
  const items = [{ label: 'B', value: { value: 1, status: 'tahmini', note } }] as const;
  expect(collectFootnotes({ ...BARE, sections: [{ type: 'keyValue', items }] })).toEqual([
    ESTIMATED_FOOTNOTE,
    '~ 30.12.2025 tarihli kurla.',
  ]);
});

test('a table is measured by whole numbers and by single words', () => {
  const table = prepareTable({
    type: 'table',
    columns: [
      { key: 'name', label: 'Açıklaması', weight: 2 },
      { key: 'amount', label: 'Tutar', type: 'para' },
      { key: 'flag', label: 'E', align: 'center' },
    ],
    rows: [{ name: 'kısa söz '.repeat(10), amount: 100000 }],
    totals: { amount: 1000000 },
  });
  // The name column's text is 90 long, capped at 48 and doubled by its weight to 96; its 10-letter
  // label, widened by a tenth, needs 11. The total "10.000,00 ₺" has 11 characters and, being
  // bold, needs 12.32, rounded up to 13. The flag column falls back on the least values, 4 and 3.
  expect(table).toMatchObject({
    aligns: ['left', 'right', 'center'],
    charWidths: [96, 11, 4],
    minChars: [11, 13, 3],
  });
});

// A unit may have up to five characters after the space, so "puan" passes, while an account number
// followed by its name doesn't.
test.each([
  ['~−4.799.219,99 ₺', true],
  ['−1,7 puan', true],
  ['76 / 100', true],
  ['120 Alıcılar ve borçlular', false],
  ['Kabul edilebilir', false],
])('%j is a number with its unit: %s', (text, expected) => {
  expect(isQuantity(text)).toBe(expected);
});

// First, minimums of 90 don't fit in 60, so each shrinks to 30 × 60 / 90 = 20. Last, the shares
// 10, 30 and 60 leave the first column short; it gets 40, the other 60 split into 20 and 40, the
// second is short in turn and gets 25, and 35 remain.
test.each([
  [[1, 1, 1], [30, 30, 30], 60, [20, 20, 20]],
  [[1, 1, 10], [10, 10, 10], 100, [10, 10, 80]],
  [[1, 3, 6], [40, 25, 5], 100, [40, 25, 35]],
])('widths %j with at least %j share %d as %j', (preferred, minimums, total, widths) => {
  expect(distributeWidths(preferred, minimums, total)).toEqual(widths);
});

test('the identity block names a date by its own label only when there is a date', () => {
  // The blank date counts as none once trimmed, so its own label gives way to the general one.
  const kunye = { taxId: ' 1234567890 ', dataDate: ' ', dataDateLabel: 'Dönem sonu' };
  expect(kunyeEntries(BARE)).toEqual([]);
  expect(kunyeEntries({ ...BARE, kunye })).toEqual([
    { label: 'Vergi kimlik no', value: '1234567890' },
    { label: 'Veri tarihi', value: 'Belirtilmedi' },
  ]);
  expect(kunyeEntries({ ...BARE, kunye: { ...kunye, taxId: null, dataDate: '31.12.2025' } })).toEqual([
    { label: 'Vergi kimlik no', value: 'Belirtilmedi' },
    { label: 'Dönem sonu', value: '31.12.2025' },
  ]);
});

test('sheet names are ones that Excel accepts, and no two are alike to it', () => {
  // Shared by all the names below, so their order matters: each number 2 depends on the name taken
  // just before it.
  const used = new Set<string>();
  const names = [
    ['Bilanço: Aktif/Pasif', 'Bilanço Aktif Pasif'],
    ['BİLANÇO AKTİF PASİF', 'BİLANÇO AKTİF PASİF 2'],
    ['x'.repeat(40), 'x'.repeat(31)],
    ['x'.repeat(40), `${'x'.repeat(29)} 2`],
    ['[?]', 'Sayfa'],
    ['Gider', 'Gider'],
    ['GIDER', 'GIDER 2'],
    ["'Ali'nin payı'", "Ali'nin payı"],
  ] as const;
  // "BİLANÇO" meets "Bilanço" only under Turkish lowercasing, "GIDER" meets "Gider" only under the
  // plain one. The second long name is cut to 29 characters so that " 2" still fits into 31.
  expect(names.map(([wished]) => sheetName(wished, used))).toEqual(names.map(([, name]) => name));
});
