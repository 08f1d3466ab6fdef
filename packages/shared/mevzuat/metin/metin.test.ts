/*
 * Pins down how amendment notes are read from article text, how they add up per law, and how an
 * article is cut into title, paragraph, clause and sentence. The law summary is fed by the real
 * note parser, so a change in parsing shows up in its test as well. The cutting tests check exact
 * strings, because what they return must be the article's own wording, with its line breaks.
 */
import { expect, test } from 'vitest';
import { degistirenKanunlariTopla, yururlukIbareleri } from './ibareler.ts';
import { bentAyikla, fikraAyikla, ibareCumlesi, maddeIsaretiniSoy } from './madde-metni.ts';

/**
 * Joins six fields of each note with "|", an absent one as nothing: 'ek||2012-07-02|6352|3|' has
 * no scope and no in-force date. The fields `ham` and `turAdi` are not compared.
 */
const kisa = (article: string) =>
  yururlukIbareleri(article).map(({ tur, kapsam, tarih, kanunNo, maddeNo, yururlukTarihi }) =>
    [tur, kapsam, tarih, kanunNo, maddeNo, yururlukTarihi].map((value) => value ?? '').join('|'),
  );

// The day 31/4/2020 does not exist, so the date is empty while law and article remain. The
// "Yürürlük" piece gives no note of its own, but its date goes to both notes in the same
// parentheses. "(Ek-1" and "(ekonomik" are no notes because a space, colon or comma must follow
// the kind word.
test.each([
  [
    '(Değişik birinci fıkra: 4/12/2008-5813/1 md.; Ek: 2/7/2012-6352/3 md.) Madde metni',
    ['degisik|birinci fıkra|2008-12-04|5813|1|', 'ek||2012-07-02|6352|3|'],
  ],
  ['Madde 2 – (Değişik : 15/12/1999 - 4489/2 md.)', ['degisik||1999-12-15|4489|2|']],
  ['d) (Mülga: 2/7/2018-KHK-703/163 md.)', ['mulga||2018-07-02|KHK-703|163|']],
  ['(Ek cümle: 31/4/2020-7000/5 md.)', ['ek|cümle||7000|5|']],
  [
    '(Değişik: 1/2/2020-7000/5 md.; Ek: 3/2/2020-7001/6 md.; Yürürlük: 1/1/2021)',
    ['degisik||2020-02-01|7000|5|2021-01-01', 'ek||2020-02-03|7001|6|2021-01-01'],
  ],
  ['(İptal ikinci cümle: Anayasa Mahkemesinin E.: 2006/95 sayılı Kararı ile.)', ['iptal|ikinci cümle||||']],
  [
    'Ek Madde 13 – (Başlığı ile Birlikte Yeniden Düzenleme:28/7/2024-7524/15 md.)',
    ['yeniden||2024-07-28|7524|15|'],
  ],
  ['(Son fıkra mülga: 21/2/2001 - 4629/1 md.)', ['mulga|Son fıkra|2001-02-21|4629|1|']],
  ['(Değişik ibare:RG-31/10/2024-32708) (EK: 7C) (EK:11)', ['degisik|ibare|2024-10-31|||']],
  // As they are misprinted.
  [
    '(Değişik 30/12/1980-2365/26 md.) (Ek fıkra: 2 9 /1/201 6 - 6663 / 21 md.) (Ek: 8/8/2011-649-KHK/59 md.)',
    ['degisik||1980-12-30|2365|26|', 'ek|fıkra|2016-01-29|6663|21|', 'ek||2011-08-08|KHK-649|59|'],
  ],
  ['(Ek-1 sayılı liste: hariç) (ekonomik: önemsiz) (Bu oran: yüzde beş)', []],
])('the amendment notes of "%s"', (article, notes) => {
  expect(kisa(article)).toEqual(notes);
});

// Law 999 has four notes in two articles, so `etkilenenMadde` is 2, and its date is the earliest
// although a later one comes first in the text. Law 1000 shares that date and precedes 999 because
// numbers compare as text. Law 7 has no valid date and goes last; the note without a law number is
// dropped.
test('the laws that amended a text stand in order of their dates', () => {
  const note = (text: string) => yururlukIbareleri(text);
  expect(
    degistirenKanunlariTopla([
      {
        anahtar: 'madde:1',
        ibareler: note('(Ek: 1/2/2020-999/1 md.) (Ek: 3/1/2019-999/2 md.) (Mülga: 1/2/2020-999/3 md.)'),
      },
      {
        anahtar: 'madde:2',
        ibareler: note('(Ek: 1/2/2020-999/4 md.) (Değişik: 31/4/2020-7/1 md.) (İptal: karar)'),
      },
      { anahtar: 'madde:3', ibareler: note('(Ek: 3/1/2019-1000/4 md.)') },
    ]),
  ).toEqual([
    { kanunNo: '1000', tarih: '2019-01-03', etkilenenMadde: 1, turler: [{ tur: 'ek', adet: 1 }] },
    {
      kanunNo: '999',
      tarih: '2019-01-03',
      etkilenenMadde: 2,
      turler: [
        { tur: 'ek', adet: 3 },
        { tur: 'mulga', adet: 1 },
      ],
    },
    { kanunNo: '7', tarih: null, etkilenenMadde: 1, turler: [{ tur: 'degisik', adet: 1 }] },
  ]);
});

// A marker without its dash is recognised but not cut off, and one on the fourth line is past the
// three lines searched, so both texts come back unchanged.
test.each([
  ['Oran\nve matrah\nGeçici Madde 32/a – (1) Bir.\n(2) İki.', 'Oran ve matrah', '(1) Bir.\n(2) İki.'],
  ['MADDE 4 Çizgisiz', null, 'MADDE 4 Çizgisiz'],
  ['a\nb\nc\nMADDE 4 – Dördüncü satırda', null, 'a\nb\nc\nMADDE 4 – Dördüncü satırda'],
])('an article without its marker: %j', (article, baslik, govde) => {
  expect(maddeIsaretiniSoy(article)).toEqual({ baslik, govde });
});

/**
 * Mixes the marks that are easily confused: g and ğ, which folding would make equal, a number
 * inside a lettered clause and a letter inside a numbered one.
 */
const ARTICLE = `(1) Bir:
g) Ge,
devamı
ğ) Yumuşak ge,
1) alt,
h) He.
( 2 ) İki:
5. Beş,
a) beşin içinde,
6. Altı.`;

test('a paragraph or a clause is cut out whole', () => {
  expect(fikraAyikla(ARTICLE, 2)).toBe('( 2 ) İki:\n5. Beş,\na) beşin içinde,\n6. Altı.');
  // With `last` set the number is ignored, so null will do.
  expect(fikraAyikla(ARTICLE, null, true)).toBe(fikraAyikla(ARTICLE, 2));
  expect([fikraAyikla(ARTICLE, 3), fikraAyikla('Numarasız.', 1)]).toEqual([null, null]);
  // Clauses come in the order of the labels, not of the text. "1) alt," stays inside ğ, since a
  // bare number does not end a lettered clause.
  expect(bentAyikla(ARTICLE, ['Ğ', 'g'])).toBe('ğ) Yumuşak ge,\n1) alt,\ng) Ge,\ndevamı');
  expect(bentAyikla(ARTICLE, ['5'])).toBe('5. Beş,\na) beşin içinde,');
  expect(bentAyikla(ARTICLE, ['g', 'z'])).toBeNull();
});

test.each([
  ['ihracatta', 'Bu oran ihracatta %0 uygulanır;', 1],
  ['VERGİ ORANI', 'Vergi oranı %20 dir.', 1],
  ['%20 dir.', 'Vergi oranı %20 dir.', 1],
  ['oran', 'Vergi oranı %20 dir.', 2],
])('the sentence that holds "%s"', (phrase, sentence, adet) => {
  // The line break lies inside the second sentence: places count in the collapsed `tam`, not in
  // this text.
  const text = 'Vergi oranı %20 dir. Bu oran\n ihracatta %0 uygulanır; istisna saklıdır.';
  const found = ibareCumlesi(text, phrase);
  expect(found).toMatchObject({ adet, cumle: { metin: sentence } });
  expect(found?.tam.slice(found.cumle.bas, found.cumle.bitis)).toBe(sentence);
  expect([ibareCumlesi(text, ' '), ibareCumlesi(text, 'yok')]).toEqual([null, null]);
});
