/*
 * Writes whole reports through writeReport and reads the PDF back with pdf.js, so the tests judge
 * what stands on the pages and not which drawing calls were made. pagesOf gives each page's size,
 * placed texts, number of pictures and joined text. Most expectations rest on the order of that
 * text or on coordinates, so a change of sizes or margins can move the page ends they rely on.
 */
import { expect, test } from 'vitest';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { pdfJsYukle } from '../../parse/pdf/text-layer.ts';
import { amountTable, pictureOf, pngOf, renderContext } from '../testing/samples.ts';
import { testDocument } from '../testing/test-document.ts';
import { writeReport } from '../write-report.ts';

/**
 * Must equal the side margin in render-pdf.ts: the tests compare text edges with it.
 */
const MARGIN = 40;

/** Each page's size and its texts as they are placed. */
async function pagesOf(document: ReportDocument, rc = renderContext()) {
  const { getDocument, OPS } = await pdfJsYukle();
  const loading = getDocument({
    data: new Uint8Array(await writeReport(document, 'pdf', rc)),
    verbosity: 0,
  });
  const pdf = await loading.promise;
  const pages = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    const page = await pdf.getPage(number);
    const { width, height } = page.getViewport({ scale: 1 });
    // Blank items are dropped so that the joined text has one space between pieces. Positions come
    // from the text matrix, whose y grows upwards from the foot of the page, unlike the measures
    // the report is drawn with.
    const items = (await page.getTextContent()).items.flatMap((item) =>
      'str' in item && item.str.trim()
        ? [
            {
              text: item.str,
              left: Number(item.transform[4]),
              right: Number(item.transform[4]) + item.width,
              y: Number(item.transform[5]),
            },
          ]
        : [],
    );
    const { fnArray } = await page.getOperatorList();
    // Counts paint operations, so a picture drawn twice counts twice.
    const pictures = fnArray.filter((operation) => operation === OPS.paintImageXObject).length;
    pages.push({ width, height, items, pictures, text: items.map(({ text }) => text).join(' ') });
  }
  await loading.destroy();
  return pages;
}

/**
 * Amounts are in hundredths: 100 is printed as 1,00 ₺. The number in the name lets a test find a
 * lost or misplaced row.
 */
const numbered = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ ad: `Satır-${index}`, tutar: 100 }));

test('a report carries its title block, sections, footnotes, signatures and footer in Turkish letters', async () => {
  // The estimated value calls for the "~" mark and its footnote. The table has totals but no rows,
  // and the text expected below goes straight from the empty-table notice to the source: no total
  // is printed.
  const document = {
    ...testDocument(
      { type: 'warning', level: 'kritik', title: 'Özkaynak', messages: ['ğüşıöç ĞÜŞİÖÇ fiş'] },
      {
        type: 'keyValue',
        items: [{ label: 'Kâr', value: { value: -150, status: 'tahmini' }, type: 'para' }],
      },
      amountTable([], { totals: { tutar: 777 }, source: 'Mizan' }),
    ),
    scope: [{ label: 'Şirket', value: 'Örnek A.Ş.' }],
    kunye: { taxId: '1234567890', dataDate: null },
  };
  // The two empty names must come out as lines to be filled in by hand.
  const signature = { show: true, preparedBy: 'Can Işık', reviewedBy: '', approvedBy: '' };
  const [page, next] = await pagesOf(document, renderContext({ signature }));
  expect(next).toBeUndefined();
  // Several of these texts run across neighbouring parts, so they check the order of the parts as
  // well as their words.
  for (const text of [
    'Işık YMM Deneme Şirket: Örnek A.Ş. Vergi kimlik no: 1234567890',
    'Üretim: 05.03.2026 14:07',
    'Kritik: Özkaynak',
    'ğüşıöç ĞÜŞİÖÇ fiş',
    'Kâr ~ −1,50 ₺',
    'Kalem Tutar Bu tabloda gösterilecek kayıt yok. Kaynak: Mizan Dipnotlar ~ Tahmini değer',
    'Onay ve imza Hazırlayan Kontrol eden Onaylayan Ad soyad: Can Işık Ad soyad: ___',
    'Şişli / İstanbul Sayfa 1 / 1 Bu rapor',
  ])
    expect(page?.text).toContain(text);
});

test('a long table loses no row and repeats its head on every page, above the footer', async () => {
  const rows = numbered(130);
  const pages = await pagesOf(
    testDocument(amountTable(rows, { totals: { tutar: 13000 }, totalsLabel: 'Yekûn' })),
  );
  // Equal lists mean that no row is lost, repeated or out of order. A page without rows would put
  // a null into the list and fail too.
  expect(pages.flatMap(({ text }) => text.match(/Satır-\d+/g))).toEqual(rows.map(({ ad }) => ad));
  expect(pages.at(-1)?.text).toContain('Satır-129 1,00 ₺ Yekûn 130,00 ₺');
  for (const [index, { text, items }] of pages.entries()) {
    expect(text).toContain('Kalem Tutar Satır-');
    const footer = items.find((item) => item.text === `Sayfa ${index + 1} / ${pages.length}`);
    const lowest = items.findLast((item) => item.text.startsWith('Satır-'));
    // Higher on the page means a greater y, so the last row must lie more than 15 points above the
    // page number. A footer that isn't found gives NaN, and no comparison with NaN holds.
    expect(lowest?.y).toBeGreaterThan((footer?.y ?? Number.NaN) + 15);
  }
});

test('wherever a page ends, no heading is left behind and no total stands alone', async () => {
  const second = amountTable([{ ad: 'İlk' }], { heading: 'Pasif' });
  const lastPages = new Set<number>();
  // Each added row pushes what follows further down, so the page end falls at a different place in
  // each round.
  for (let count = 30; count < 40; count++) {
    const pages = await pagesOf(testDocument(amountTable(numbered(count), { totals: {} }), second));
    const pageOf = (words: string) => pages.findIndex(({ text }) => text.includes(words));
    expect(pageOf('Pasif')).toBe(pageOf('İlk'));
    expect(pageOf('Toplam')).toBe(pageOf(`Satır-${count - 1}`));
    // Page indexes added up: 0 when the total and the second table are both on the first page, 1
    // when only the second table has moved on, 2 when both have. The set at the end proves that
    // the row counts tried cover all three cases.
    lastPages.add(pageOf('Toplam') + pageOf('Pasif'));
  }
  expect(lastPages).toEqual(new Set([0, 1, 2]));
});

test('a wide table turns its page and keeps eleven-digit amounts whole, apart and inside the margins', async () => {
  const amount = { value: -98_765_432_109_87, bold: true };
  const wide = amountTable([{ a: amount }], {
    columns: Array(9).fill({ key: 'a', label: 'Ay', type: 'para' }),
  });
  const text = { type: 'paragraph', text: 'Metin' } as const;
  const pages = await pagesOf(testDocument(text, wide, text));
  // The wide table gets a landscape page of its own, and the paragraphs around it stay on upright
  // ones.
  expect(pages.map(({ width, height }) => width > height)).toEqual([false, true, false]);
  const amounts = pages[1]?.items.filter((item) => item.text === '−98.765.432.109,87 ₺') ?? [];
  expect(amounts).toHaveLength(9);
  // Left and right edges in reading order between the two margins. If two amounts overlapped or
  // one crossed a margin, the list would differ from its sorted copy.
  const edges = [
    MARGIN,
    ...amounts.flatMap(({ left, right }) => [left, right]),
    (pages[1]?.width ?? 0) - MARGIN,
  ];
  expect(edges).toEqual(edges.toSorted((a, b) => a - b));
});

test('columns that no page holds side by side continue below, led by the first; no amount is broken', async () => {
  const months = Array.from(
    { length: 13 },
    (_, month) => ({ key: `${month}`, label: 'Ay', type: 'para' }) as const,
  );
  // The amounts differ in their last two digits, from 10 to 22, so each month can be told apart in
  // the text.
  const amounts = Object.fromEntries(months.map(({ key }, month) => [key, 12_345_678_901_10 + month]));
  const table = amountTable([{ ad: 'Satışlar', ...amounts }], {
    columns: [{ key: 'ad', label: 'Kalem' }, ...months],
  });
  const [page] = await pagesOf(testDocument(table));
  expect(page?.text).toMatch(/Satışlar .* Tablonun diğer sütunları \(2 \/ 2\) Kalem .* Satışlar /);
  // Picks the two digits after the comma where the whole amount stands around them. An amount
  // broken over two lines wouldn't match, and its month would be missing.
  expect(page?.text.match(/(?<=12\.345\.678\.901,)\d\d(?= ₺)/g)).toEqual(
    months.map((_, month) => `${10 + month}`),
  );
});

// The numbered words show that no line is lost where the cell crosses a page. The run of 300
// letters has no blank to break at, so it must be split inside the word, and its letters are
// counted instead.
test('a cell taller than a page and a word longer than a line are printed whole', async () => {
  const words = Array.from({ length: 1500 }, (_, index) => `söz${index}`);
  const pages = await pagesOf(testDocument(amountTable([{ ad: words.join(' ') }, { ad: 'W'.repeat(300) }])));
  const text = pages.map((page) => page.text).join(' ');
  expect(text.match(/söz\d+/g)).toEqual(words);
  expect(text.match(/W/g)).toHaveLength(300);
  // The extra point allows for rounding in the measured widths.
  for (const { items, width } of pages)
    expect(Math.max(...items.map(({ right }) => right))).toBeLessThan(width - MARGIN + 1);
});

// The last two values are the number of pictures expected and whether the name starts away from
// the margin, which happens only beside a logo on the left. Bytes that are no picture must leave
// the header as if there were no logo.
test.each([
  ['on the left', 'sol', pngOf(600, 100), 1, true],
  ['on the right', 'sag', pngOf(600, 100), 1, false],
  ['switched off', 'yok', pngOf(600, 100), 0, false],
  ['that is no picture', 'sol', Buffer.from('yok'), 0, false],
] as const)('a logo %s', async (_name, logoPosition, data, pictures, movesName) => {
  const { brand, layout } = renderContext();
  const rc = renderContext({
    brand: { ...brand, logo: { data, format: 'png' } },
    layout: { ...layout, logoPosition },
  });
  const [page] = await pagesOf(testDocument(), rc);
  expect(page?.pictures).toBe(pictures);
  // The header's name is the first text drawn on the page, so the first item is the one to look
  // at.
  expect(page?.items[0]?.left !== MARGIN).toBe(movesName);
});

test('a picture too large for the page shrinks to it and keeps its caption', async () => {
  const pages = await pagesOf(testDocument({ ...pictureOf(pngOf(100, 900), 400), caption: 'Altyazı' }));
  // The picture is fitted to a page's full height less its caption, so it can't share the first
  // page with the title block and moves to the second along with its caption.
  expect(pages).toMatchObject([{ pictures: 0 }, { pictures: 1, text: expect.stringContaining('Altyazı') }]);
});
