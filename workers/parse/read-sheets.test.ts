/*
 * Checks how workbooks, old and new, and texts in several encodings and markups become sheets of
 * plain rows. Files are built in memory, by a spreadsheet library or by hand from XML parts and
 * binary records, because the odd cases can't be had from a well-behaved writer. Most cases go
 * through sheetsOf and compare names, rows and hidden rows; the rest ask readMatrixSheets,
 * limitSheetsResult or decodeTextBytes directly. The same rules hold across the formats: empty
 * cells before a value are null, trailing ones are dropped, and damaged or oversized input is
 * refused with a Turkish message.
 */
import { zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { detectFileFormat } from './file-format.ts';
import { limitSheetsResult, readMatrixSheets, SHEETS_MAX_ROWS_PER_SHEET, sheetsOf } from './read-sheets.ts';
import {
  compoundFile,
  handmadeWorkbook,
  recordsFile,
  recordsStream,
  workbookFile,
} from './testing/sample-files.ts';
import { workbookStream } from './xls/container.ts';

/**
 * The first sheet only; undefined if the file gives none.
 */
const rowsOf = async (bytes: Uint8Array) => (await sheetsOf(bytes))[0]?.rows;

test.each(['xlsx', 'biff8'] as const)('a workbook of a spreadsheet program: %s', async (bookType) => {
  const day = new Date('2024-12-31T00:00:00Z');
  // The empty first row must survive as [], or the rows below would move up. The date comes back
  // as text without a time, whereas numbers and booleans keep their type.
  const file = workbookFile(
    { Kapak: [['ÖRNEK A.Ş.']], 'Mizan Şubat': [[], ['İlk', 1.25, day, true], [null, -3]] },
    bookType,
  );
  expect(detectFileFormat(file)).toBe(bookType === 'xlsx' ? 'xlsx' : 'xls');
  expect(await sheetsOf(file)).toEqual([
    { name: 'Kapak', rows: [['ÖRNEK A.Ş.']] },
    { name: 'Mizan Şubat', rows: [[], ['İlk', 1.25, '2024-12-31', true], [null, -3]] },
  ]);
});

test('an amount names the currency that only its format shows', async () => {
  // Lira is no foreign currency, so the third amount stays a number. So does the fifth: an
  // underscore in a format leaves a gap as wide as the next sign, and the euro sign is never
  // shown.
  const formats = ['[$€-407] #,##0.00', '#,##0.00 "USD"', '#,##0.00\\ "₺"', '0.00 [$CHF]', '#,##0.00\\ _€_-'];
  const styles = formats.map((code, at) => [
    `<numFmt numFmtId="${200 + at}" formatCode="${code.replaceAll('"', '&quot;')}"/>`,
    `<xf numFmtId="${200 + at}"/>`,
  ]);
  const file = handmadeWorkbook({
    styles: `<styleSheet><numFmts>${styles.map(([format]) => format).join('')}</numFmts><cellXfs>${styles.map(([, style]) => style).join('')}</cellXfs></styleSheet>`,
    sheet: `<row>${formats.map((_, at) => `<c s="${at}"><v>-1250.5</v></c>`).join('')}<c s="0"><v>0</v></c></row>`,
  });
  // An amount with a foreign currency turns into text with a decimal comma. The last cell has the
  // euro format too, but a zero stays a number.
  expect(await rowsOf(file)).toEqual([['-1250,5 EUR', '-1250,5 USD', -1250.5, '-1250,5 CHF', -1250.5, 0]]);
});

test('rows that a spreadsheet hides are named', async () => {
  const sheet =
    '<row r="1"><c><v>1</v></c></row><row r="2" hidden="1"><c><v>2</v></c></row><row r="3" hidden="1"/>';
  // Indexes count from 0, so row 2 is named as 1. Row 3 is hidden as well but has no cells and
  // isn't named.
  expect((await sheetsOf(handmadeWorkbook({ sheet })))[0]).toMatchObject({ hiddenRows: [1] });
  // In a hidden sheet the rows count as hidden too, including row 1, which has no mark of its own.
  const [hidden] = await sheetsOf(handmadeWorkbook({ sheet, listed: 'state="veryHidden"' }));
  expect(hidden).toMatchObject({ hiddenRows: [0, 1] });
});

describe('new workbooks', () => {
  test('cells as other writers write them', async () => {
    // Cells without an address follow one another, and the missing row 2 has to appear as []. The
    // lone xf under cellStyleXfs must not be counted, or s="1" would point at the wrong format.
    // With the 1904 calendar day 0 is 1 January, so 1 becomes 1904-01-02. The letters of "adet"
    // are quoted and make no date. A formula without a stored value and the empty AA9 leave
    // nothing behind.
    const file = handmadeWorkbook({
      workbook: '<workbookPr date1904="1"/>',
      strings:
        '<x:sst><x:si><x:t>Kasa &lt;TL&gt;_x000A_</x:t></x:si><x:si><x:r><x:t>Ban</x:t></x:r><x:r><x:t>ka</x:t></x:r><x:rPh><x:t>?</x:t></x:rPh></x:si></x:sst>',
      styles:
        '<styleSheet><numFmts><numFmt numFmtId="164" formatCode="[$-41F]d\\ mmmm"/><numFmt numFmtId="165" formatCode="0 &quot;adet&quot;"/></numFmts><cellStyleXfs><xf numFmtId="14"/></cellStyleXfs><cellXfs><xf numFmtId="0"/><xf numFmtId="164"/><xf numFmtId="165"/></cellXfs></styleSheet>',
      sheet: `<x:worksheet><!-- > --><x:sheetData>
        <x:row><x:c t="s"><x:v>0</x:v></x:c><x:c t="s"><x:v>1</x:v></x:c><x:c t="inlineStr"><x:is><x:t><![CDATA[a&b]]></x:t></x:is></x:c></x:row>
        <x:row r="3"><x:c r="C3" s="1"><x:v>1</x:v></x:c><x:c r="D3" s="2"><x:v>1</x:v></x:c><x:c r="E3" t="e"><x:v>#N/A</x:v></x:c></x:row>
        <x:row r="4"><x:c r="A4" t="str"><x:f>A1&amp;"x"</x:f><x:v>1,5</x:v></x:c><x:c r="B4"><x:f>1/3</x:f></x:c></x:row>
        <x:row r="9"><x:c r="AA9" s="1"/></x:row></x:sheetData></x:worksheet>`,
    });
    expect(await sheetsOf(file)).toEqual([
      {
        name: 'Borç & Alacak',
        rows: [['Kasa <TL>\n', 'Banka', 'a&b'], [], [null, null, '1904-01-02', 1, '#N/A'], ['1,5']],
      },
    ]);
  });

  // The large cases are small as files and grow only when read: XFD is column 16,384, so 2,000
  // rows padded up to it would hold over 32 million cells, and one text of 32,000 letters used
  // 6,300 times makes some 200 million. A workbook with a password is no zip archive but a
  // compound file with an EncryptedPackage stream.
  test.each([
    ['cut off', workbookFile({ Mizan: [['Kasa']] }).subarray(0, 900), 'bozuk'],
    ['another archive', zipSync({ 'mizan.txt': new Uint8Array(5) }), 'Excel çalışma kitabı değil'],
    [
      'one cell far out in each row',
      handmadeWorkbook({ sheet: '<row><c r="XFD1"><v>1</v></c></row>'.repeat(2000) }),
      'büyük',
    ],
    [
      'one long text in many cells',
      handmadeWorkbook({
        strings: `<sst><si><t>${'a'.repeat(32_000)}</t></si></sst>`,
        sheet: '<row><c t="s"><v>0</v></c></row>'.repeat(6300),
      }),
      'büyük',
    ],
    ['a text without end', handmadeWorkbook({ sheet: ' '.repeat(11_000_000) }), 'büyük'],
    ['with a password', compoundFile({ EncryptedPackage: Buffer.alloc(9) }), 'parola'],
  ])('%s', async (_, file, message) => {
    await expect(sheetsOf(file)).rejects.toThrow(message);
  });
});

describe('old workbooks', () => {
  const u16 = (...numbers: number[]) => Buffer.from(Uint16Array.from(numbers).buffer);
  const u32 = (...numbers: number[]) => Buffer.from(Uint32Array.from(numbers).buffer);
  const begin = [0x809, u16(0x600, 5, 0, 0)] as const;
  const end = [0x0a] as const;
  // The offset is where the sheet's own begin record stands, counted from the start of the stream.
  const sheetAt = (offset: number) =>
    [0x85, u32(offset), Buffer.from([0, 0, 1, 0]), Buffer.from('M')] as const;

  test('texts that change their width between records, with formatting to skip', async () => {
    // The first text has four letters, two here as single bytes and two in the next record as
    // UTF-16, which the leading 1 there announces. Its 3 formatting runs of 4 bytes and 10 further
    // bytes make the 22 that must be skipped before the text TL begins.
    const texts = [0xfc, u32(2, 2), u16(4), Buffer.from([0x0c]), u16(3), u32(10), Buffer.from('Ka')] as const;
    const rest = [
      0x3c,
      Buffer.from([1]),
      Buffer.from('şa', 'utf16le'),
      Buffer.alloc(22),
      u16(2),
      Buffer.from([0]),
      Buffer.from('TL'),
    ] as const;
    const globals = [begin, [0x42, u16(1254)], texts, rest] as const;
    // The sheet begins right after these records, each with a head of 4 bytes. sheetAt(0) stands
    // in for the real record, which is just as long whatever its offset.
    const length = [...globals, sheetAt(0), end].reduce(
      (sum, [, ...content]) => sum + 4 + Buffer.concat(content).length,
      0,
    );
    const cell = (row: number, column: number) => u16(row, column, 0);
    const file = recordsFile([
      ...globals,
      sheetAt(length),
      end,
      begin,
      [0xfd, cell(0, 0), u32(0)],
      [0xfd, cell(0, 1), u32(1)],
      // A chart within the sheet has cells of its own.
      begin,
      [0xfd, cell(0, 0), u32(1)],
      end,
      // Three short numbers: 1.5, 100 hundredths and -2.
      [0xbd, u16(1, 0, 0), u32(0x3ff80000), u16(0), u32((100 << 2) | 3), u16(0), u32((-2 << 2) | 2), u16(2)],
      // A formula that gives a text, and one that gives an error.
      [0x06, cell(2, 0), Buffer.from([0, 0, 0, 0, 0, 0, 0xff, 0xff])],
      [0x207, u16(1), Buffer.from([0, 0xfe])],
      [0x06, cell(2, 1), Buffer.from([2, 0, 7, 0, 0, 0, 0xff, 0xff])],
      end,
    ]);
    // Had the chart's cell been taken, TL would stand in place of Kaşa. Of a short number the two
    // lowest bits are flags: 2 marks an integer, 1 a division by 100, so (100 << 2) | 3 gives 1.
    // The byte 0xfe comes back as ş, its letter in code page 1254.
    expect(await sheetsOf(file)).toEqual([
      {
        name: 'M',
        rows: [
          ['Kaşa', 'TL'],
          [1.5, 1, -2],
          ['ş', '#DIV/0!'],
        ],
      },
    ]);
  });

  test('the first version, which has no container', async () => {
    const rows = [
      ['Hesap', 'Tutar'],
      ['100', 1234.5, 3, true],
    ];
    const file = workbookFile({ Mizan: rows }, 'biff2');
    expect(detectFileFormat(file)).toBe('xls');
    expect(await rowsOf(file)).toEqual(rows);
    // Without its last 9 bytes the stream ends too early, and that must be an error, not a shorter
    // table.
    await expect(sheetsOf(file.subarray(0, -9))).rejects.toThrow('bozuk');
  });

  test('sheets as small programs write them: nothing but cells', async () => {
    // No record lists the sheets here, so the name Sayfa1 has to come from the reader. 0xe7 is ç
    // in Turkish Windows.
    const file = recordsStream([
      [0x809, u16(0, 0x10, 0, 0)],
      [0x204, u16(0, 0, 0, 4), Buffer.from([0x42, 0x6f, 0x72, 0xe7])],
      [0x203, u16(1, 0, 0), Buffer.from(Float64Array.of(-2.5).buffer)],
      end,
    ]);
    expect([detectFileFormat(file), await sheetsOf(file)]).toEqual([
      'xls',
      [{ name: 'Sayfa1', rows: [['Borç'], [-2.5]] }],
    ]);
  });

  test('rows that the spreadsheet hides are named', async () => {
    const file = recordsStream([
      [0x809, u16(0, 0x10, 0, 0)],
      [0x208, u16(1, 0, 1, 0, 0, 0, 0x20, 0)],
      [0x203, u16(0, 0, 0), Buffer.from(Float64Array.of(1).buffer)],
      [0x203, u16(1, 0, 0), Buffer.from(Float64Array.of(2).buffer)],
      end,
    ]);
    expect((await sheetsOf(file))[0]).toMatchObject({ hiddenRows: [1] });
  });

  test('other names of the workbook, and a last sector that isn’t filled up', async () => {
    const rows = Array.from({ length: 300 }, (_, row) => [`Hesap ${row}`, row]);
    const stream = workbookStream(workbookFile({ Mizan: rows }, 'biff8'));
    const file = compoundFile({ WORKBOOK: stream });
    // Cuts the file right behind the last byte of the stream, so that the final sector is shorter
    // than the others.
    const end = Buffer.from(file).lastIndexOf(stream.subarray(-20)) + 20;
    expect(await rowsOf(file.subarray(0, end))).toEqual(rows);
  });

  const workbook = workbookFile({ Mizan: [['Kasa']] }, 'biff8');
  const changed = (offset: number, value: Buffer) => {
    // A copy, because the cases below share one workbook.
    const copy = Buffer.from(workbook);
    value.copy(copy, offset);
    return copy;
  };
  // The head holds the number of the first sector of the allocation table at 76 and that of the
  // directory at 48. Sector 0 follows the head of 512 bytes, hence the + 1.
  const fatAt = (Buffer.from(workbook).readUInt32LE(76) + 1) * 512;
  const directory = Buffer.from(workbook).readUInt32LE(48);

  // The sector size is stored as a power of two, so 6 means 64 bytes. In the allocation table each
  // entry of 4 bytes names the next sector; an entry that names itself would keep a careless
  // reader going round forever.
  test.each([
    ['sectors of 64 bytes', changed(30, u16(6)), 'sektör boyu geçersiz'],
    ['a sector that follows itself', changed(fatAt + directory * 4, u32(directory)), 'bozuk sektör zinciri'],
    ['cut off', workbook.subarray(0, 1024), 'eksik ya da bozuk'],
    ['another document', compoundFile({ WordDocument: Buffer.alloc(9) }), 'çalışma kitabı akışı bulunamadı'],
    ['with a password', recordsFile([begin, [0x2f, u16(0)], end]), 'parola'],
    ['a record without its content', recordsFile([begin, [0x85], end]), 'bozuk'],
  ])('%s', async (_, file, message) => {
    await expect(sheetsOf(file)).rejects.toThrow(message);
  });
});

describe('texts', () => {
  test.each([
    ['UTF-8', Buffer.from('\ufeffHesap;Borç')],
    ['Turkish Windows', Buffer.from([...Buffer.from('Hesap;Bor'), 0xe7])],
    ['Unicode text of a spreadsheet program', Buffer.from('\ufeffHesap;Borç', 'utf16le')],
  ])('%s', async (_, file) => {
    expect(decodeTextBytes(file)).toBe('Hesap;Borç');
    expect(await rowsOf(file)).toEqual([['Hesap', 'Borç']]);
  });

  // One bad byte must not push the whole text into another encoding: it alone becomes the
  // replacement sign. Þ is read as Ş in Þube, but stays in a text that already has a Ş of its own.
  test.each([
    [
      'a damaged sign',
      Buffer.from([...Buffer.from('Şube;Borç ve alacağı '), 0xa0]),
      'Şube;Borç ve alacağı \ufffd',
    ],
    ['letters of Western Europe', Buffer.from('Þube;Açýklama'), 'Şube;Açıklama'],
    ['a foreign name', Buffer.from('Şube;Þórður'), 'Şube;Þórður'],
  ])('UTF-8 with %s', (_, file, text) => {
    expect(decodeTextBytes(file)).toBe(text);
  });

  test('Turkish Windows stays so where capitals stand before hard blanks', () => {
    // 0xdd followed by 0xa0 would also pass as one UTF-8 letter. The 0xfe at the end can't occur
    // in UTF-8 and settles the matter.
    expect(decodeTextBytes(Buffer.from('TARIH\xdd\xa0;SAYI\xdd\xa0;\xfe', 'latin1'))).toBe(
      'TARIHİ\xa0;SAYIİ\xa0;ş',
    );
  });

  test('a spreadsheet program’s "CSV (MS-DOS)"', async () => {
    // In the Turkish code page of DOS 0x8d is ı, 0x87 is ç and 0xa7 is ğ; Turkish Windows has
    // other signs or none there.
    const file = Buffer.from('Hesap Ad\x8d;Bor\x87\r\nBa\xa7lant\x8d;1,50', 'latin1');
    expect(await rowsOf(file)).toEqual([
      ['Hesap Adı', 'Borç'],
      ['Bağlantı', '1,50'],
    ]);
  });

  test.each([
    [
      'a page',
      '<html><table><TR><TD colspan=2><b>Hesap</b> Kodu<td>Bor&#231;&nbsp;</TR><tr><td>100</td><td/><td>1.234,50</td></tr></table>',
    ],
    [
      'an XML text',
      `<?xml version="1.0"?><Workbook><Row><Cell ss:MergeAcross="1"><Data ss:Type="String">Hesap Kodu</Data></Cell>
       <Cell><Data>Borç</Data></Cell></Row><Row><Cell><Data>100</Data></Cell><Cell ss:Index="3"><Data>1.234,50</Data><Comment><ss:Data>kontrol <B>edildi</B></ss:Data></Comment></Cell></Row></Workbook>`,
    ],
  ])('%s that is called a spreadsheet', async (_, markup) => {
    const [headings, row] = (await rowsOf(Buffer.from(markup))) ?? [];
    // A merged heading fills its first column and leaves null in the next, so Borç stays above its
    // amounts. MergeAcross counts the additional cells, colspan all of them.
    expect(headings).toEqual(['Hesap Kodu', null, 'Borç']);
    // The amount must not be replaced by the text of the comment in the same cell. The middle cell
    // isn't compared.
    expect([row?.[0], row?.[2]]).toEqual(['100', '1.234,50']);
  });
});

test('cells below a heading over two rows keep their columns', async () => {
  const page = `<table><tr><td rowspan=2>Kalemler</td><td colspan=2>Dönem</td><td rowspan=2>Not</td></tr>
    <tr><td>Önceki</td><td>Cari</td></tr><tr><td>Kasa</td><td>1</td><td>2</td></tr></table>`;
  // Kalemler still covers column 0 in the second row, so Önceki moves to column 1 and stands above
  // the 1.
  expect(await rowsOf(Buffer.from(page))).toEqual([
    ['Kalemler', 'Dönem', null, 'Not'],
    [null, 'Önceki', 'Cari'],
    ['Kasa', '1', '2'],
  ]);
});

test('a list in the code page of Windows has lost its lira signs, but no other question mark', async () => {
  const text = 'Ad;Brüt;Net\r\nAyşe?;?45.000,00;36.789,26 ?\r\nBora;45000 ?;"-?1,50"';
  // Each sign becomes one byte. Only ş needs a mapping, since its character code is above 255.
  const bytes = Uint8Array.from(text, (sign) => ({ ş: 0xfe })[sign] ?? sign.charCodeAt(0));
  // A question mark becomes ₺ right before a number or after an amount with kuruş. After a name or
  // the plain 45000 it may be a real one and stays.
  expect(await rowsOf(bytes)).toEqual([
    ['Ad', 'Brüt', 'Net'],
    ['Ayşe?', '₺45.000,00', '36.789,26 ₺'],
    ['Bora', '45000 ?', '-₺1,50'],
  ]);
});

test('an XML workbook keeps its sheets apart', async () => {
  const sheet = (name: string) =>
    `<Worksheet ss:Name="${name}"><Table><Row><Cell><Data>${name}</Data></Cell></Row></Table></Worksheet>`;
  const bytes = Buffer.from(`<?xml version="1.0"?><Workbook>${sheet('2024')}${sheet('2025')}</Workbook>`);
  // The sheets carry their own names, so csvSheetName isn't used, although the format is given as
  // csv.
  expect(await readMatrixSheets({ bytes, format: 'csv', csvSheetName: 'CSV' })).toEqual([
    { name: '2024', rows: [['2024']] },
    { name: '2025', rows: [['2025']] },
  ]);
});

test('callers get as many sheets and rows as they ask for, and hear how many there are', async () => {
  const long = Array.from({ length: SHEETS_MAX_ROWS_PER_SHEET + 1 }, (_, row) => [row]);
  const sheets = [
    { name: 'A', rows: long },
    { name: 'B', rows: [] },
  ];
  // Sheet A is one row over the limit, yet a caller that names its own maxRows gets it shortened.
  // totalSheets and totalRows still count everything.
  expect(limitSheetsResult(sheets, { maxSheets: 1, maxRows: 2 })).toEqual({
    totalSheets: 2,
    sheets: [{ name: 'A', rows: [[0], [1]], totalRows: long.length }],
  });
  // Without maxRows nothing is cut silently: the call fails and names the sheet that is too long.
  expect(() => limitSheetsResult(sheets, {})).toThrow(expect.objectContaining({ details: { sheet: 'A' } }));
  const named = await readMatrixSheets({ bytes: Buffer.from('1;2'), format: 'csv', csvSheetName: 'CSV' });
  expect(named).toEqual([{ name: 'CSV', rows: [['1', '2']] }]);
});

// 20,000 semicolons make 20,001 columns where a worksheet has 16,384, and 1,100,000 rows exceed
// its 1,048,576. The title shows the number of the case, as the texts are too long to print.
test.each([';'.repeat(20_000), '1\n'.repeat(1_100_000), `<table>${'<tr>'.repeat(1_100_000)}`])(
  'a text larger than any worksheet is refused: %#',
  async (text) => {
    await expect(sheetsOf(Buffer.from(text))).rejects.toThrow('okunamayacak kadar büyük');
  },
);
