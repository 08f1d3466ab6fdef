/*
 * Follows a research topic from its wording to the documents it names, the search queries made of
 * its roots, and the list of documents that the store lacks.
 */
import { expect, test } from 'vitest';
import { eksikBelgeAdaylari } from './eksik-belgeler.ts';
import { arastirmaSorgulari, konuyuCozumle } from './konu.ts';

const named = (konu: string) => konuyuCozumle(konu).anilanBelgeler.map(({ tur, no }) => `${tur}:${no}`);

// A number with another number before the word for law isn't matched by the pattern, so 193 in the
// fourth case comes from the query parser and is appended after 5520.
test.each([
  ['193 sayılı Gelir Vergisi Kanunu istisna', ['kanun:193']],
  ['Kanun 5520 madde 10', ['kanun:5520']],
  ['0375 sayılı Kanun Hükmünde Kararname ile 1 sayılı Cumhurbaşkanlığı Kararnamesi', ['khk:375', 'cbk:1']],
  ['193 sayılı Gelir ve 5520 sayılı Kurumlar Vergisi Kanunları', ['kanun:5520', 'kanun:193']],
  ['213 ve 6183 sayılı Kanunlar', ['kanun:213', 'kanun:6183']],
  ['4/1/1961 tarihli ve 213 sayılı Kanunlar', ['kanun:213']],
  ['kira geliri', []],
])('the topic "%s" names %j', (konu, expected) => {
  expect(named(konu)).toEqual(expected);
});

// The lone letter "b" stays a root but is dropped from the queries, while the digit 7 is kept. A
// single term gets no loose query, as it would equal the strict one.
test('a topic is searched by the roots of its words, then more loosely', () => {
  const { konu, kokler } = konuyuCozumle('  Kanun’un  istisnası ve istisnalar, 7 b ');
  expect([konu, kokler]).toEqual(['Kanun’un istisnası ve istisnalar, 7 b', ['kanun', 'istisna', '7', 'b']]);
  expect(arastirmaSorgulari({ kokler }).map(({ kip, fts }) => [kip, fts])).toEqual([
    ['tam', '"kanun"* AND "istisna"* AND "7"*'],
    ['gevsek', '"kanun"* OR "istisna"* OR "7"*'],
  ]);
  expect(arastirmaSorgulari(konuyuCozumle('istisna')).map(({ kip }) => kip)).toEqual(['tam']);
  expect(arastirmaSorgulari(konuyuCozumle('ve ile'))).toEqual([]);
});

// 213 stands three times in two texts and counts 2. 5520 is stored, and 30992 belongs to the
// gazette. 31 comes before 193 because ties are settled by number, not as text.
test('of the missing documents those of the topic come first, then the most cited', () => {
  const metinler = [
    '193 sayılı Kanun, 31 sayılı Kanun, 30992 sayılı Resmî Gazetede yayımlanan Kanun',
    '213 sayılı Vergi Usul Kanunu ile 5520 sayılı Kanun ile 213 sayılı Kanun',
    '213 sayılı Kanun',
  ];
  const ask = (sinir?: number) =>
    eksikBelgeAdaylari({
      metinler,
      konuCozumu: konuyuCozumle('6183 sayılı Kanun'),
      mevcut: new Set(['kanun:5520']),
      ...(sinir && { sinir }),
    });
  expect(ask().map(({ no, kaynakSayisi }) => [no, kaynakSayisi])).toEqual([
    ['6183', 0],
    ['213', 2],
    ['31', 1],
    ['193', 1],
  ]);
  expect(ask(1)).toMatchObject([{ no: '6183', konudaAnildi: true }]);
});
