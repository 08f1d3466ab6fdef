/*
 * Pins down how article citations are read, both from what a user types and from running legal
 * text. Typed queries go straight to the query parser, while filter input is first wrapped into
 * such a query for a known law. Running text is scanned for every article and the document it
 * belongs to, and the ruling variant then fills in a default law where none is named. The cases
 * share no state, so each can be run alone.
 */
import { expect, test } from 'vitest';
import { metindenAtiflar, ozelgeAtiflari } from './in-text.ts';
import { atifSorgusuCozumle, maddeIstegiAnahtari } from './query.ts';

// Each row holds the typed text, the expected article key and the expected summary. A letter
// behind the slash usually belongs to the article ("32/C"), but mükerrer 298/A comes out as plain
// 298, and a digit there is a paragraph, so "5510/4-a" is article 4. "KDV 20" finds nothing
// because a bare tax name counts as a law only before something that can only be an article.
test.each([
  ['Kanun 193 madde 40', 'madde:40', '193 sayılı belge, madde 40'],
  ['193/40', 'madde:40', '193 sayılı belge, madde 40'],
  ['5510 sayılı kanun geçici madde 17', 'gecici:17', '5510 sayılı belge, geçici madde 17'],
  ['5510 SAYILI KANUNUN GEÇİCİ 17 NCİ MADDESİ', 'gecici:17', '5510 sayılı belge, geçici madde 17'],
  ['193 sayılı kanun 40. madde 2. fıkra', 'madde:40', '193 sayılı belge, madde 40, 2. fıkra'],
  ['5520 sayılı kanun madde 10 ikinci fıkra', 'madde:10', '5520 sayılı belge, madde 10, 2. fıkra'],
  ['193 mükerrer madde 20/ç (3) fıkra', 'mukerrer:20/Ç', '193 sayılı belge, mükerrer madde 20/Ç, 3. fıkra'],
  ['KVK md. 32/C', 'madde:32/C', '5520 sayılı belge, madde 32/C'],
  ['gvk’nın geçici 67', 'gecici:67', '193 sayılı belge, geçici madde 67'],
  ['193 geçici 67', 'gecici:67', '193 sayılı belge, geçici madde 67'],
  ['KVK 10/1-ı', 'madde:10', '5520 sayılı belge, madde 10'],
  ['5510/4-a', 'madde:4', '5510 sayılı belge, madde 4'],
  ['GVK mük. md. 20/B', 'mukerrer:20/B', '193 sayılı belge, mükerrer madde 20/B'],
  ['VUK mük. 298/A', 'mukerrer:298', '213 sayılı belge, mükerrer madde 298'],
  ['VUK mük 298/A', 'mukerrer:298', '213 sayılı belge, mükerrer madde 298'],
  ['KVK geç md 8', 'gecici:8', '5520 sayılı belge, geçici madde 8'],
  ['GVK 89/1-15', 'madde:89', '193 sayılı belge, madde 89'],
  ['İş Kanunu 53', 'madde:53', '4857 sayılı belge, madde 53'],
  ['Deniz İş Kanunu', undefined, undefined],
  ['KDV Kanununun 13. maddesi', 'madde:13', '3065 sayılı belge, madde 13'],
  ['kvk madde 10 fıkra 1', 'madde:10', '5520 sayılı belge, madde 10, 1. fıkra'],
  ['KDV 17/4-r', 'madde:17', '3065 sayılı belge, madde 17'],
  ['KDV 20', undefined, undefined],
  ['gelir vergisi 94. md.', 'madde:94', '193 sayılı belge, madde 94'],
  ['213 VUK 359', 'madde:359', '213 sayılı belge, madde 359'],
  ['mükerrer 80 GVK', 'mukerrer:80', '193 sayılı belge, mükerrer madde 80'],
  ['5520 s.K. Madde: 10', 'madde:10', '5520 sayılı belge, madde 10'],
  ['375 sayılı KHK ek 9', 'ek:9', '375 sayılı belge, ek madde 9'],
  ['2012/3305 sayılı Karar', undefined, '2012/3305 sayılı belge'],
  ['kanun no: 193', undefined, '193 sayılı belge'],
  ['kanunun 40 inci maddesi', undefined, undefined],
  ['gelir vergisi', undefined, undefined],
])('typed "%s"', (typed, anahtar, ozet) => {
  // The two misses differ: without a document the whole result is null and both values are
  // undefined, while "2012/3305 sayılı Karar" has a null article and still gets a summary.
  const atif = atifSorgusuCozumle(typed);
  expect([atif?.madde?.anahtar, atif?.ozet]).toEqual([anahtar, ozet]);
});

test('a filter takes an article with or without the word for it', () => {
  // Without a word for the article, "madde" is put in behind any prefix, so "geçici 17" is parsed
  // as "193 sayılı kanun geçici madde 17". "kırk" holds no digits and the blank is empty once
  // trimmed, so both give null.
  const keys = ['40', 'geçici 17', '20/ç', 'ek madde 3', 'm. 4', 'geçici 17 nci madde', 'kırk', ' '].map(
    (istek) => maddeIstegiAnahtari('193', istek),
  );
  expect(keys).toEqual(['madde:40', 'gecici:17', 'madde:20/Ç', 'ek:3', 'madde:4', 'gecici:17', null, null]);
});

/**
 * Flattens a citation to "document key paragraph", with "kendi" for the text's own document. The
 * trim drops the blank left when no paragraph is named.
 */
const cited = (metin: string) =>
  metindenAtiflar(metin).map(({ belgeNo, anahtar, fikra }) =>
    `${belgeNo ?? 'kendi'} ${anahtar} ${fikra ?? ''}`.trim(),
  );

// In the long 506 row the repeated article fills 192 characters, more than the 140 a document's
// name reaches, so 72, 102 and 104 keep the law only as a series. The words before 7 break that
// series, which makes it the text's own. A law without a known number, like Çek Kanunu, yields no
// citation at all.
test.each([
  ['193 sayılı Kanunun 40 ıncı maddesi. Bu kanunun 3 üncü maddesi', ['193 madde:40', 'kendi madde:3']],
  ['(Değişik: 1/1/2020-7194/5 inci maddesi) 6 ncı maddenin onuncu fıkrası', ['kendi madde:6 10']],
  [
    '193 sayılı Gelir Vergisi Kanununun 40. maddesinin 2. fıkrası, 41 ve geçici 42 nci maddeleri',
    ['193 madde:40 2', '193 madde:41', '193 gecici:42'],
  ],
  ['Vergi Usul Kanununun 359 uncu maddesi ile Çek Kanununun 5 inci maddesi', ['213 madde:359']],
  ['2012/3305 sayılı Kararın 5 inci maddesi, 5 inci maddesi', ['2012/3305 madde:5']],
  ['193 sayılı Kanunun 5 inci maddesi ile bu Kanunun 5 inci maddesi', ['193 madde:5', 'kendi madde:5']],
  ['6102 sayılı Kanunun 1530’uncu maddesi', ['6102 madde:1530']],
  ['213 sayılı Kanunun mük. 298 inci maddesi', ['213 mukerrer:298']],
  [
    'KDV Kanununun 20 nci maddesi, (17/4-r) maddesi, 1/1 inci maddesi, 13/d maddesi',
    ['3065 madde:20', '3065 madde:17', '3065 madde:1', '3065 madde:13'],
  ],
  ['VUK mükerrer 298/Ç ve 32/A maddeleri', ['213 mukerrer:298', '213 madde:32/A']],
  [
    '3065 sayılı Kanunun 1 inci maddesi. GVK’nın 40 ıncı maddesi. Anılan Kanunun 41 inci maddesi',
    ['3065 madde:1', '193 madde:40', '193 madde:41'],
  ],
  [
    '4857 sayılı Kanunun 32 nci maddesi; bahsi geçen Kanunun 41 inci maddesi',
    ['4857 madde:32', '4857 madde:41'],
  ],
  ['Aynı Kanunun 5 inci maddesi', []],
  [
    `506 sayılı Kanunun ${'12 nci maddesi, '.repeat(12)}72 nci maddesinin birinci ve ikinci fıkraları, 102 nci maddesi ve 104 üncü maddesi ile bu hâllerde uygulanacak 7 nci madde`,
    ['506 madde:12', '506 madde:72 2', '506 madde:102', '506 madde:104', 'kendi madde:7'],
  ],
  [
    '213 sayılı Vergi Usul Kanununun; - 229 uncu maddesinde “Fatura bir vesikadır.”, - 230 uncu maddesinde “Faturada tarih bulunur.” yazılıdır. 11 inci maddede',
    ['213 madde:229', '213 madde:230', 'kendi madde:11'],
  ],
  [
    'Gelir Vergisi Kanununun 4842 sayılı Kanunla kaldırılan ek 1 inci maddesi, aynı Kanunun 94 üncü maddesi',
    ['193 ek:1', '193 madde:94'],
  ],
  [
    '6183 sayılı Kanuna göre hesaplanan faiz, 120 nci madde; 3996 sayılı Kanun kapsamındaki yatırımlar, 32 nci madde',
    ['kendi madde:120', 'kendi madde:32'],
  ],
  ['399 sayılı Kanun Hükmünde Kararnamenin 31 inci maddesi', ['399 madde:31']],
  ['0 ıncı madde', []],
])('"%s" cites %j', (metin, expected) => {
  // Compares whole lists, so an extra citation, a repeated one or a changed order fails too.
  expect(cited(metin)).toEqual(expected);
});

test('where a ruling names no law it means the one that it is about', () => {
  // The filler leaves 131 characters between "3065" and "13", just inside the reach of 140.
  const metin = `Kanunun 40 ıncı maddesi; 3065 sayılı Kanunun ${'uzun '.repeat(18)}adlı bölümünde geçen 13 üncü maddesi`;
  // The bare "Kanunun" names no document, so article 40 takes the law passed in and is marked
  // "kunye".
  expect(ozelgeAtiflari(metin, '193')).toMatchObject([
    { kanunNo: '193', anahtar: 'madde:40', kesinlik: 'kunye' },
    { kanunNo: '3065', anahtar: 'madde:13', kesinlik: 'acik' },
  ]);
  // With no law to fall back on, article 40 is dropped and the one from 3065 stays.
  expect(ozelgeAtiflari(metin, null)).toHaveLength(1);
});
