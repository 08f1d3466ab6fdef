/*
 * Checks the Word output from the outside: each test writes a whole report, unzips it and looks at
 * the XML inside. partsOf does the writing and unpacking, and textsOf joins the text pieces with
 * '|', so the expected strings show where one run ends and the next begins. Page setup, tables,
 * odd characters and picture sizes are covered in turn.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { amountTable, pictureOf, pngOf, renderContext } from '../testing/samples.ts';
import { testDocument } from '../testing/test-document.ts';
import { writeReport } from '../write-report.ts';

/**
 * Drawings are measured in EMU, 914400 to the inch; at 96 pixels to the inch that is 9525 for one
 * pixel.
 */
const EMU_PER_PIXEL = 9525;

async function partsOf(document: ReportDocument, rc = renderContext()) {
  const files = unzipSync(await writeReport(document, 'docx', rc));
  // A missing part reads as an empty text, so a test fails at its own expectation and not while
  // unpacking.
  const part = (name: string) => strFromU8(files[name] ?? new Uint8Array());
  return {
    body: part('word/document.xml'),
    footer: part('word/footer1.xml'),
    core: part('docProps/core.xml'),
  };
}

const captures = (xml: string, pattern: RegExp) => [...xml.matchAll(pattern)].map(([, found]) => found);
/**
 * The pattern wants '>' or a space right after 'w:t', which keeps out w:tbl, w:tr and w:tc.
 * Entities stay encoded in the result.
 */
const textsOf = (xml: string) => captures(xml, /<w:t(?: [^>]*)?>([^<]*)</g).join('|');

test('each turn of the page opens a page section; the title is on the first, notes and signatures on the last', async () => {
  const text = { type: 'paragraph', text: 'Metin' } as const;
  const document = {
    ...testDocument(text, amountTable([], { landscape: true }), text, text),
    footnotes: ['Not.'],
  };
  const signature = { show: true, preparedBy: 'Can Işık', reviewedBy: '', approvedBy: '' };
  const { body, footer, core } = await partsOf(document, renderContext({ signature }));
  // The middle width is the long side of the page, which shows that the sideways section was
  // really turned.
  expect(captures(body, /<w:pgSz w:w="(\d+)"/g)).toEqual(['11906', '16838', '11906']);
  // A page section ends with the paragraph that holds its settings.
  const [first, second, third] = (body.match(/.*?<\/w:sectPr>.*?<\/w:(?:p|body)>/gs) ?? []).map(textsOf);
  expect(first).toMatch(/^Işık YMM\|Deneme\|Üretim: 05.03.2026 14:07.*\|Metin$/);
  expect(second).toBe('Kalem|Tutar|Bu tabloda gösterilecek kayıt yok.');
  expect(third).toMatch(
    /^Metin\|Metin\|Dipnotlar\|Not.\|Onay ve imza\|Hazırlayan\|Ad soyad: Can Işık\|.*Ad soyad: _/,
  );
  expect(textsOf(footer)).toMatch(/^Şişli \/ İstanbul\|Bu rapor.*\|Sayfa \| \/ $/);
  expect(captures(footer, /<w:instrText[^>]*>(\w+)/g)).toEqual(['PAGE', 'NUMPAGES']);
  expect(core).toContain('<dc:description>Deneme — Zevra 1.2.3<');
});

test('a table repeats its head, indents and names its totals; Word can’t join it with the next', async () => {
  // Amounts are whole hundredths: -150 prints as 1,50 in parentheses. An indent of 2 must come out
  // as 360 twips, or 18 points.
  const table = amountTable([{ ad: { value: 'Kasa', indent: 2 }, tutar: { value: -150, parens: true } }], {
    totals: { tutar: 12_345_678_901_23 },
  });
  const { body } = await partsOf(testDocument(table, table, { type: 'keyValue', heading: 'Boş', items: [] }));
  expect(textsOf(body)).toMatch(/Kalem\|Tutar\|Kasa\|\(1,50 ₺\)\|Toplam\|12.345.678.901,23 ₺\|Boş$/);
  expect(body.match(/<w:tblHeader\/>/g)).toHaveLength(2);
  expect(body).toContain('<w:ind w:left="360"/>');
  expect(body).not.toContain('</w:tbl><w:tbl>');
});

test('texts stay texts: markup is escaped, lines are kept, and what would spoil the file is dropped', async () => {
  // Holds a closing tag, three characters to be replaced by spaces, a line break, and the word the
  // library uses for its page number field. That word must stay text, hence the check for
  // instrText.
  const text = '</w:t>&\u0000\u000b\uffff\r\nCURRENT';
  const { body, core } = await partsOf({ ...testDocument(amountTable([{ ad: text }])), title: text });
  expect(textsOf(body)).toContain('|&lt;/w:t&gt;&amp;   |CURRENT|—');
  expect(body).toContain('<w:br/>');
  expect(body).not.toContain('instrText');
  // The double negative matches any control character except a newline.
  expect(body + core).not.toMatch(/[^\P{Cc}\n]|\uffff/u);
});

test('pictures keep their proportions and the page’s width; an unreadable one gets a 16:9 box', async () => {
  const { brand } = renderContext();
  const { body } = await partsOf(
    testDocument(
      pictureOf(pngOf(200, 100), 100),
      pictureOf(Buffer.from('yok'), 100),
      pictureOf(pngOf(200, 100), 400),
    ),
    renderContext({ brand: { ...brand, logo: { data: pngOf(600, 100), format: 'png' } } }),
  );
  const sizes = [...body.matchAll(/<wp:extent cx="(\d+)" cy="(\d+)"/g)].map((sides) =>
    sides.slice(1).map((side) => Number(side) / EMU_PER_PIXEL),
  );
  // In page order: the logo, then 100 mm at 96 pixels per inch (378 wide), the same width at 16:9
  // for unreadable data, and 400 mm cut down to the page's 680.
  expect(sizes).toEqual([
    [120, 20],
    [378, 189],
    [378, 213],
    [680, 340],
  ]);
});
