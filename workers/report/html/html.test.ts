/*
 * Passes whole sample documents to buildHtml and checks the page it returns as a string, without a
 * browser. The context `rc` is shared: tests that need another brand or layout spread its parts
 * into a new context and leave it unchanged. Fragments are compared character by character, so the
 * order of classes and attributes in the markup counts as well.
 */
import { expect, test } from 'vitest';
import { PARTIAL_FOOTNOTE } from '#shared/rapor/print/footnotes.ts';
import { amountTable, pictureOf, pngOf, renderContext } from '../testing/samples.ts';
import { testDocument } from '../testing/test-document.ts';
import { buildHtml } from './build-html.ts';

const rc = renderContext();

test('no text becomes markup, wherever it stands, and the page asks for nothing outside itself', () => {
  // Holds the five signs that escapeHtml replaces. Its start would end an attribute in either kind
  // of quotes and then the tag around it.
  const text = `"'><script>&`;
  // The same string stands in headings, cells, notes, the brand, its colour and the signature, so
  // one place that writes it raw is enough to fail the last check.
  const page = buildHtml(
    {
      code: text,
      title: text,
      subtitle: text,
      scope: [{ label: text, value: text }],
      kunye: { taxId: text, dataDate: text, dataDateLabel: text },
      footnotes: [text],
      disclaimer: text,
      sections: [
        {
          type: 'table',
          heading: text,
          columns: [{ key: 'a', label: text }],
          rows: [{ a: text }, { a: { value: text, status: 'kismi', note: text } }],
          totals: {},
          totalsLabel: text,
          source: text,
        },
        { type: 'keyValue', heading: text, items: [{ label: text, value: 1, type: 'para', currency: text }] },
        { type: 'warning', level: 'uyari', title: text, messages: [text] },
        { type: 'paragraph', heading: text, text },
        { ...pictureOf(pngOf(2, 2), 50), heading: text, alt: text, caption: text },
      ],
    },
    renderContext({
      brand: {
        ...rc.brand,
        name: text,
        color: text,
        footer: text,
        logo: { data: pngOf(2, 2), format: 'png' },
      },
      generatedBy: text,
      appVersion: text,
      engineVersion: text,
      signature: { show: true, preparedBy: text, reviewedBy: '', approvedBy: '' },
    }),
  );
  // The `s` flag lets the dot cross line breaks; without it a page of several lines could not
  // match.
  expect(page).toMatch(/^<!doctype html>\n.*<\/html>\n$/s);
  expect(page).toContain('<h1>&quot;&#39;&gt;&lt;script&gt;&amp;</h1>');
  expect(page).toContain(`content="default-src 'none';`);
  // A raw copy shows as a double quote directly followed by a single one; escaped, the pair reads
  // &quot;&#39; and doesn't match.
  expect(page).not.toMatch(/<script|"'|https?:/i);
});

test('cells tell their sign, certainty, weight and depth; totals are named', () => {
  // Amounts are in hundredths: -150 prints as −1,50 ₺. The name that begins with a hyphen is text
  // and must not be marked negative.
  const rows = [
    { ad: { value: '-Kasa', bold: true, indent: 2 }, tutar: -150 },
    { ad: { value: null, status: 'eksik' }, tutar: { value: 100, status: 'kismi' } },
  ] as const;
  const page = buildHtml(testDocument(amountTable(rows, { totals: { tutar: 50 }, landscape: true })), rc);
  for (const markup of [
    '<section class="tablo genis">',
    '<caption class="gizli">Deneme</caption>',
    '<th scope="col">Kalem</th><th scope="col" class="sag">Tutar</th>',
    '<td style="font-weight:600;--girinti:2">-Kasa</td><td class="sag sayi negatif">−1,50 ₺</td>',
    '<td><span class="eksik">Bilgi bekleniyor</span></td>',
    `<td class="sag sayi kismi"><span title="${PARTIAL_FOOTNOTE}">1,00 ₺*</span></td>`,
    '<tfoot><tr><td>Toplam</td>',
    `<li>${PARTIAL_FOOTNOTE}</li>`,
  ])
    expect(page).toContain(markup);
});

test('what is absent is left out; an empty table says so and has no totals', () => {
  // A logo is supplied, so only the position 'yok' can keep the image off the page.
  const brand = { ...rc.brand, logo: { data: pngOf(2, 2), format: 'png' } } as const;
  // The total is given on purpose: the missing rows alone must suppress it.
  const page = buildHtml(
    testDocument(amountTable([], { totals: { tutar: 1 } })),
    renderContext({ brand, layout: { ...rc.layout, logoPosition: 'yok' } }),
  );
  expect(page).toContain('<td class="bos" colspan="2">Bu tabloda gösterilecek kayıt yok.</td>');
  expect(page).not.toMatch(/<tfoot|<img|Dipnotlar|Onay ve imza/);
});

test('a picture is drawn between 10 and 400 mm wide', () => {
  const page = buildHtml(testDocument(pictureOf(pngOf(2, 2), 5), pictureOf(pngOf(2, 2), 600)), rc);
  // With the `g` flag match returns all widths in page order, so this also proves that there are
  // exactly two: 5 is raised to 10 and 600 lowered to 400.
  expect(page.match(/width:\d+mm/g)).toEqual(['width:10mm', 'width:400mm']);
});
