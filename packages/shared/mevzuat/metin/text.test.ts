/*
 * Checks the search from both ends: the query written for the index, and the found text as it is
 * shown, with its words marked, cut to a snippet or freed of HTML.
 */
import { expect, test } from 'vitest';
import { baglamParcasi, vurgula } from './highlight.ts';
import { decodeHtmlEntities, htmlToText, inlineText } from './html-text.ts';
import { ftsSorgusu } from './search-words.ts';

const marked = (metin: string, sorgu: string) =>
  vurgula(metin, sorgu)
    .map(({ metin: piece, vurgu }) => (vurgu ? `[${piece}]` : piece))
    .join('');

// A word counts only from its beginning, so "gelirvergisi" stays unmarked. If folding leaves é as
// it is, both a's of "aéa" widen to the same range, and the second must be skipped or the text
// would double.
test.each([
  ['Gelir Vergisi ve VERGİLERİ, gelirvergisi', 'vergi', 'Gelir [Vergisi] ve [VERGİLERİ], gelirvergisi'],
  ['Kârı, café’yi ve İŞİ', 'kar caf iş', '[Kârı], [café]’yi ve [İŞİ]'],
  ['aéa b', 'a', '[aéa] b'],
  ['Metin', '…', 'Metin'],
  ['', 'a', ''],
])('%s: words that begin with those of "%s" are marked whole', (metin, sorgu, expected) => {
  expect(marked(metin, sorgu)).toBe(expected);
});

// The hit is at 500 and a third of 280 is 93, so the snippet starts at 407. The next space is 92
// characters on, beyond the 30 allowed, and the start stays inside the x's.
test('a snippet begins before the first hit and ends with a word', () => {
  const long = `${'x'.repeat(499)} vergi${' sözcük'.repeat(100)}`;
  const cut = baglamParcasi(long, 'VERGİ', 280);
  const text = cut.parcalar.map(({ metin }) => metin).join('');
  // The next word begins too far away to skip what stands before it.
  expect(text.startsWith(`${'x'.repeat(92)} vergi`)).toBe(true);
  expect(text.endsWith(' sözcük')).toBe(true);
  expect(text.length).toBeLessThanOrEqual(280);
  expect(cut).toMatchObject({ basKesik: true, sonKesik: true, eslesti: true });

  // A third of 60 is more than the 8 characters before the hit, so the start stops at 0 and
  // nothing is cut there.
  const near = baglamParcasi(`Bir\n iki vergi ${'ve '.repeat(200)}`, 'vergi', 60);
  expect(near.parcalar.slice(0, 2)).toEqual([
    { metin: 'Bir iki ', vurgu: false },
    { metin: 'vergi', vurgu: true },
  ]);
  expect(near.basKesik).toBe(false);
  expect(baglamParcasi('Kısa metin', 'yok')).toEqual({
    parcalar: [{ metin: 'Kısa metin', vurgu: false }],
    basKesik: false,
    sonKesik: false,
    eslesti: false,
  });
});

// "&lt;b&gt;" survives as "<b>" because tags are removed before references are decoded. The second
// paragraph is never closed and ends at the table.
test('a page becomes its text: wrapped lines joined, what nobody sees left out', () => {
  const page = `<head><title>Ad</title></head><!-- <p>yok</p> --><script>if (a<b) x()</script>
    <p class="a">MADDE
    2- Oran&nbsp;% 5 &lt;b&gt;</p>


    <p>İkinci<br/>satır<table><tr><td>a</td><td>b</td></tr></table>`;
  expect(htmlToText(page)).toBe('MADDE 2- Oran % 5 <b>\n\nİkinci\nsatır\na b');
  expect(inlineText('<b>Gelir</b>\n Vergisi&#x131;')).toBe('Gelir Vergisiı');
  expect([htmlToText('<p>ver&shy;gi&#8203;si</p>'), inlineText('deg\u0306er')]).toEqual(['vergisi', 'değer']);
  // Decoding runs once: "&amp;lt;" becomes "&lt;", not "<".
  expect(decodeHtmlEntities('&Uuml;&#146;&amp &#0; &#x110000; &yok; &amp;lt;')).toBe(
    'Ü’&amp &#0; &#x110000; &yok; &lt;',
  );
});

// The typed quote and OR end up as plain quoted words, not as syntax of the index. The single "5"
// gets no star.
test.each([
  ['GELİR, vergisi!', 'maddede', '"gelir" "vergisi"*'],
  ['gelir vergisi', 'ifade', '"gelir vergisi" *'],
  ['gelir" OR xy', 'herhangi', '"gelir" OR "or" OR "xy"*'],
  ['madde 5', 'ifade', '"madde 5"'],
  ['?!', 'maddede', null],
] as const)('%s searched by %s', (metin, yontem, expected) => {
  expect(ftsSorgusu(metin, yontem)).toBe(expected);
});
