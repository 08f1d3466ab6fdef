/*
 * Renders sample documents to xlsx through `writeReport` and checks what a different library reads
 * back from the bytes. `workbookOf` does the writing and parsing for nearly every test and offers
 * a workbook in three views: parsed cells, rows as arrays, and the raw XML of a part for what the
 * parser doesn't show. `cellOf` narrows this to the single value of a one-column table. Amounts go
 * in as minor units, so 100 in a sample is 1 in the sheet. Time zone and clock are stubbed by
 * single tests and restored after each.
 */
import * as XLSX from '@e965/xlsx';
import { strFromU8, unzipSync } from 'fflate';
import { afterEach, expect, test, vi } from 'vitest';
import type { ReportCell, ReportColumn, ReportDocument, ValueFormat } from '#shared/rapor/document.ts';
import { amountTable, pictureOf, pngOf, renderContext } from '../testing/samples.ts';
import { testDocument } from '../testing/test-document.ts';
import { writeReport } from '../write-report.ts';

/**
 * With this context the workbook ends with one more sheet, `Hesap`, that holds a row of formulas
 * for each numeric column.
 */
const WITH_FORMULAS = renderContext({ excelFormulas: true });

/** Read by another library than the one that wrote it. */
async function workbookOf(document: ReportDocument, rc = renderContext()) {
  const bytes = await writeReport(document, 'xlsx', rc);
  // `cellNF` keeps a cell's number format in `z`, and `cellStyles` brings the row heights in
  // `!rows`; tests below read both.
  const { Sheets, SheetNames } = XLSX.read(bytes, { cellNF: true, cellStyles: true });
  const sheet = (name: string) => Sheets[name] ?? {};
  return {
    names: SheetNames,
    sheet,
    // `header: 1` gives each row as an array of stored values, not formatted texts; a formula cell
    // gives the result stored beside its formula.
    rows: (name: string) => XLSX.utils.sheet_to_json<unknown[]>(sheet(name), { header: 1 }),
    // The file is a zip, so a part can be read as plain XML. A part that doesn't exist gives an
    // empty text, on which the expectations fail.
    xml: (part: string) => strFromU8(unzipSync(bytes)[`xl/${part}.xml`] ?? new Uint8Array()),
  };
}

/**
 * Row 1 holds the column's label, so the value stands in A2. The table has no heading, hence the
 * sheet name `Tablo 1`.
 */
async function cellOf(value: ReportCell, format: Partial<ReportColumn>) {
  const table = amountTable([{ a: value }], { columns: [{ key: 'a', label: 'A', ...format }] });
  return (await workbookOf(testDocument(table))).sheet('Tablo 1').A2;
}

// Runs after failed tests too, so that a stubbed zone or clock can't reach the next one.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

const MONEY: ValueFormat = { type: 'para' };

// Each row gives the value, the column's format, the stored value `v` and the shown text `w`.
// "%18,6" is stored as 18.6 / 100 = 0.186 with one decimal, and its estimate mark comes from the
// format, not the value. "120,01" stays a text because its column isn't aligned right and it may
// be a code; "12,5 ₺" stays one because formatting the number again doesn't give the same text.
test.each<[ReportCell, Partial<ReportColumn>, number | string, string]>([
  [98_765_432_109_87n, MONEY, 98_765_432_109.87, '98,765,432,109.87 ₺'],
  [{ value: -150, status: 'tahmini' }, MONEY, -1.5, '~  -1.50 ₺'],
  [{ value: '150', status: 'kismi', currency: 'USD' }, MONEY, 1.5, '1.50 USD*'],
  [{ value: -150, parens: true }, MONEY, -1.5, '(1.50 ₺)'],
  [{ value: -150, currency: 'C";H' }, MONEY, -1.5, '-1.50 CH'],
  [{ value: 5, status: 'eksik' }, MONEY, 'Bilgi bekleniyor', 'Bilgi bekleniyor'],
  [null, MONEY, '—', '—'],
  ['0.126', { type: 'yuzde', decimals: 0 }, 0.126, '13%'],
  ['1.256', { type: 'oran' }, 1.256, '1.26 kat'],
  [45, { type: 'gun' }, 45, '45 gün'],
  ['2025-03', { type: 'ay' }, 'Mart 2025', 'Mart 2025'],
  ['dün', { type: 'tarih' }, '—', '—'],
  ['=HYPERLINK("x")', {}, '=HYPERLINK("x")', '=HYPERLINK("x")'],
  ['0012', {}, '0012', '0012'],
  // Where the rows of a column differ in their unit.
  ['−1.250.000,50 ₺', {}, -1_250_000.5, '-1,250,000.50 ₺'],
  [{ value: '%18,6', status: 'tahmini' }, {}, 0.186, '~  18.6%'],
  ['1,33', { align: 'right' }, 1.33, '1.33'],
  ['120,01', {}, '120,01', '120,01'],
  ['12,5 ₺', {}, '12,5 ₺', '12,5 ₺'],
  ['a\ufffeb', {}, 'a b', 'a b'],
  ['  _x0041_', {}, '  _x0041_', '  _x0041_'],
  ['1900-02-28', { type: 'tarih' }, '28.02.1900', '28.02.1900'],
])('%o as %o is stored as %o and reads "%s"', async (value, format, stored, shown) => {
  const cell = await cellOf(value, format);
  expect(cell).toMatchObject({ v: stored, w: shown });
  // A text that begins with "=" has to stay a text: as a formula, Excel would run it.
  expect(cell.f).toBeUndefined();
});

test('a text longer than Excel takes is cut', async () => {
  // 32,766 characters and the ellipsis make 32,767, the most a cell can hold.
  expect((await cellOf('x'.repeat(40_000), {}))?.v).toBe(`${'x'.repeat(32_766)}…`);
});

// 45723 is 7 March 2025. A bare date keeps its day in every zone: read as midnight UTC and shifted
// to Los Angeles, it would become 6 March. A moment does move: 22:00 UTC on 6 March is 01:00 on
// the 7th in Istanbul, and 09:00 UTC is noon there, hence the .5.
test.each([
  ['America/Los_Angeles', '2025-03-07', 'tarih', 45723],
  ['Europe/Istanbul', '2025-03-07', 'tarih', 45723],
  ['Europe/Istanbul', '2025-03-06T22:00:00Z', 'tarih', 45723],
  ['Europe/Istanbul', '2025-03-07T09:00:00Z', 'tarihsaat', 45723.5],
] as const)('in %s, %s as %s is the local day and hour', async (zone, text, type, serial) => {
  vi.stubEnv('TZ', zone);
  expect(await cellOf(text, { type })).toMatchObject({
    v: serial,
    z: expect.stringMatching(/^dd\.mm\.yyyy/),
  });
});

test('every table gets a sheet under a name that Excel takes, and the cover names it', async () => {
  // Each heading but the last runs into a rule: a repeated name, the cover's own `Rapor`, the
  // formula sheet's `Hesap`, and `History`, which Excel reserves. Tables are named before the
  // formula sheet, so that one gives way and becomes `Hesap 2`.
  const headings = ['Özet', 'Özet', 'Rapor', 'Hesap', 'History', "2025'in kârı"];
  const book = await workbookOf(
    testDocument(...headings.map((heading) => amountTable([], { heading }))),
    WITH_FORMULAS,
  );
  expect(book.names).toEqual([
    'Rapor',
    'Özet',
    'Özet 2',
    'Rapor 2',
    'Hesap',
    'History 2',
    "2025'in kârı",
    'Hesap 2',
  ]);
  // The cover has to cite the final sheet name, not the heading, or both tables would be announced
  // as "Özet".
  expect(book.rows('Rapor')).toContainEqual(['Tablo "Özet 2" sayfasındadır (0 satır).']);
  expect(book.rows('Özet')[1]).toEqual(['Bu tabloda gösterilecek kayıt yok.']);
  expect(book.rows('Hesap 2')[1]).toEqual(['Bu raporda formül hesaplanacak sayısal sütun yok.']);
});

test('Excel finds every element where it expects it, and each sheet under its quoted name', async () => {
  // The apostrophe in the heading is there for the references below: within a quoted sheet name it
  // has to be doubled.
  const table = amountTable([{ ad: 'Kasa', tutar: 100 }], { heading: "2025'in kârı", source: 'Mizan' });
  const book = await workbookOf(testDocument(table, pictureOf(pngOf(40, 20), 50)), WITH_FORMULAS);
  // Lists the direct children of a part's root element in order. The format prescribes this order,
  // and Excel reports a workbook that breaks it as damaged.
  const elements = (part: string) => {
    const inner = book.xml(part).replace(/^.*?<(?:worksheet|workbook) [^>]*>/s, '');
    const names: (string | undefined)[] = [];
    // Ends at the root's closing tag, since "</" doesn't match.
    for (let rest = inner; /^<\w/.test(rest); ) {
      const [start, name, isEmpty] = /^<(\w+)[^>]*?(\/?)>/.exec(rest) ?? [''];
      names.push(name);
      // Skips an empty element by its own tag and any other up to its first closing tag, which
      // works as long as no element holds another of the same name.
      rest = rest.slice(isEmpty ? start.length : rest.indexOf(`</${name}>`) + `</${name}>`.length);
    }
    return names.join(' ');
  };
  const start = 'sheetPr sheetViews sheetFormatPr cols sheetData';
  const end = 'pageMargins pageSetup headerFooter';
  expect(elements('worksheets/sheet1')).toBe(`${start} mergeCells ${end} drawing`);
  expect(elements('worksheets/sheet2')).toBe(`${start} autoFilter mergeCells ${end}`);
  expect(elements('worksheets/sheet3')).toBe(`${start} ${end}`);
  expect(elements('workbook')).toBe('fileVersion workbookPr bookViews sheets definedNames calcPr');
  // Takes the texts that begin with an apostrophe right after a tag, which are the references of
  // the defined names.
  expect(book.xml('workbook').match(/(?<=>)'[^<]*/g)).toEqual([
    "'2025''in kârı'!$A$1:$B$2",
    "'2025''in kârı'!$1:$1",
    "'Hesap'!$1:$1",
  ]);
  expect(book.sheet('Hesap').C2.f).toBe("COUNT('2025''in kârı'!B2:B2)");
});

test('the same report is the same file on another day', async () => {
  // Only `Date` is faked: with faked timers as well, awaiting the writer could hang.
  vi.useFakeTimers({ toFake: ['Date'] });
  const files: Buffer[] = [];
  for (const day of ['2026-03-05', '2027-01-01']) {
    vi.setSystemTime(day);
    files.push(await writeReport(testDocument(amountTable([{ ad: 'Kasa' }])), 'xlsx', renderContext()));
  }
  expect(files[0]).toEqual(files[1]);
});

test('a table’s sheet has its totals and source, and prints with its head and the firm’s footer', async () => {
  const table = amountTable([{ ad: 'Kasa', tutar: 100 }], {
    totals: { tutar: 100 },
    source: 'Mizan',
    landscape: true,
  });
  const { brand } = renderContext();
  // In a footer "&" starts a code, so a literal one is doubled and then escaped for XML. The space
  // after the font size 8 keeps the leading "1" of the text from being read as size 81.
  const book = await workbookOf(testDocument(table), renderContext({ brand: { ...brand, footer: '1 A&P' } }));
  expect(book.names).toEqual(['Rapor', 'Tablo 1']);
  expect(book.rows('Tablo 1')).toEqual([
    ['Kalem', 'Tutar'],
    ['Kasa', 1],
    ['Toplam', 1],
    [],
    ['Kaynak: Mizan'],
  ]);
  expect(book.xml('worksheets/sheet2')).toContain('<mergeCell ref="A5:B5"/>');
  expect(book.xml('worksheets/sheet2')).toMatch(/<oddHeader>.*&amp;R&amp;8 \S/);
  expect(book.xml('workbook')).toMatch(/Print_Titles[^>]*>'Tablo 1'!\$1:\$1</);
  // The filter ends at B2, above the totals in row 3, so sorting or filtering leaves them in
  // place.
  for (const setting of [
    'state="frozen"',
    'autoFilter ref="A1:B2"',
    'orientation="landscape"',
    '8 1 A&amp;&amp;P',
  ])
    expect(book.xml('worksheets/sheet2')).toContain(setting);
});

test('the cover holds all that isn’t a table, with room for long texts', async () => {
  const message = 'x'.repeat(300);
  const document = {
    ...testDocument(
      { type: 'warning', level: 'uyari', title: 'Denklik', messages: [message] },
      { type: 'keyValue', items: [{ label: 'Kâr', value: { value: 150, status: 'kismi' }, type: 'para' }] },
    ),
    kunye: { taxId: '0123456789', dataDate: null },
    disclaimer: 'Çekince.',
  };
  const signature = { show: true, preparedBy: '', reviewedBy: '', approvedBy: 'Can Işık' };
  const book = await workbookOf(document, renderContext({ signature }));
  const rows = book.rows('Rapor');
  expect(rows).toEqual(
    expect.arrayContaining([
      ['Işık YMM'],
      ['Deneme'],
      ['Vergi kimlik no', '0123456789'],
      ['Uyarı: Denklik'],
      ['Kâr', 1.5],
      [expect.stringMatching(/^\* Kısmi değer/)],
      ['Onaylayan\nAd soyad: Can Işık', expect.stringMatching(/^Tarih/), expect.stringMatching(/^İmza/)],
    ]),
  );
  expect(rows.slice(-2)).toEqual([['Şişli / İstanbul'], ['Çekince.']]);
  // The row is found by its text, since its position depends on the blocks before it; `hpt` is its
  // height in points.
  expect(book.sheet('Rapor')['!rows']?.[rows.findIndex(([text]) => text === `• ${message}`)]?.hpt).toBe(45);
});

test('formulas cover the rows without the totals, count nothing missing as zero and add no unlike things', async () => {
  const table = amountTable(
    [
      { a: 10, b: '0.1', c: { value: 100, currency: 'USD' } },
      { a: { value: 20, status: 'kismi' }, b: '0.3', c: 100 },
      { a: { value: 999, status: 'eksik' } },
    ],
    {
      heading: 'Aktif',
      columns: [
        { key: 'ad', label: 'Kalem' },
        { key: 'a', label: 'Tutar', type: 'para' },
        { key: 'b', label: 'Pay', type: 'yuzde' },
        { key: 'c', label: 'Döviz', type: 'para' },
        { key: 'd', label: 'Boş', type: 'sayi' },
      ],
      totals: { a: 30 },
    },
  );
  const book = await workbookOf(testDocument(table), WITH_FORMULAS);
  const none = undefined;
  // After table and column come count, sum, average, minimum, maximum and a note. For "Tutar" the
  // missing 999 is left out: 0.1 + 0.2 = 0.3 over 2 cells, average 0.15. Percentages get no sum,
  // and mixed currencies only a count.
  expect(book.rows('Hesap').slice(1)).toEqual([
    ['Aktif', 'Tutar', 2, 0.3, 0.15, 0.1, 0.2, expect.stringMatching(/^Kısmi, tahmini veya eksik/)],
    ['Aktif', 'Pay', 2, none, 0.2, 0.1, 0.3],
    ['Aktif', 'Döviz', 2, none, none, none, none, expect.stringMatching(/^Farklı para birimlerinde/)],
    ['Aktif', 'Boş', 0, 0],
  ]);
  // Rows 2 to 4 hold the data; the total in row 5 would double the sum.
  expect(book.sheet('Hesap').D2.f).toBe("SUM('Aktif'!B2:B4)");
  // Makes Excel calculate all formulas on opening instead of relying on the stored results.
  expect(book.xml('workbook')).toContain('fullCalcOnLoad="1"');
});

test('a text beside an amount keeps its distance', async () => {
  const columns = [
    { key: 'aktif', label: 'Aktif' },
    { key: 'tutar', label: 'Tutar', type: 'para' as const },
    { key: 'pasif', label: 'Pasif' },
  ];
  const rows = [{ aktif: 'Kasa', tutar: 825_800_371_345, pasif: 'Krediler' }];
  const book = await workbookOf(testDocument(amountTable(rows, { columns })));
  // Counts styles, not cells: cells that look alike share one entry in this part.
  expect(book.xml('styles').match(/indent="1"/g)).toHaveLength(2);
});

test('a row is as high as its wrapped text, also where a program doesn’t measure it', async () => {
  const rows = [{ a: 'Kasa' }, { a: 'Vadesi geçen alacakları müşteri müşteri izleyin. '.repeat(6) }];
  const book = await workbookOf(testDocument(amountTable(rows, { columns: [{ key: 'a', label: 'A' }] })));
  // Row 2 is short and carries no height of its own; row 3 wraps and must have one from 60 to 199
  // points, a range that leaves room for changes in the estimate.
  const heights = book.xml('worksheets/sheet2').match(/<row r="[23]"[^>]*>/g);
  expect(heights).toEqual([
    expect.not.stringContaining('ht='),
    expect.stringMatching(/ht="(?:[6-9]\d|1\d\d)"/),
  ]);
});

test.each([
  ['a sum in bold', { ad: { value: 'Toplam', bold: true }, tutar: 100 }],
  ['a part set further in', { ad: { value: 'Merkez kasa', indent: 1 }, tutar: 100 }],
])('rows with %s among them are counted but not added', async (_name, row) => {
  const kasa = { ad: 'Kasa', tutar: 100 };
  const book = await workbookOf(
    testDocument(amountTable([kasa, row]), amountTable([kasa, kasa])),
    WITH_FORMULAS,
  );
  const none = undefined;
  // A bold or indented row may repeat amounts of its neighbours, so adding 1 and 1 could count the
  // same money twice. The second table, with plain rows only, shows that the sum then returns.
  expect(book.rows('Hesap').slice(1)).toEqual([
    ['Tablo 1', 'Tutar', 2, none, none, none, none, expect.stringMatching(/^Ara toplam/)],
    ['Tablo 2', 'Tutar', 2, 2, 1, 1, 1],
  ]);
});
