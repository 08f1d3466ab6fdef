/*
 * Checks which day of taking effect each card gets from the wording of a text's closing article. A
 * table row holds the article, the keys of the amending articles and the expected days; the helper
 * turns the keys into fresh cards, has the rules read from the article and applied to them, and
 * reads the days back in the same order. A null stands for a day that the wording leaves open or
 * that can't be tied to the card.
 */
import { expect, test } from 'vitest';
import { bosKart } from './kart/kart.ts';
import { yururlukKurallari, yururlukUygula } from './yururluk.ts';

/**
 * Relative wordings count from this day, which is not itself counted: 15 days are left in March,
 * so the thirtieth day after it is 15 April, the 90th 14 June and the 120th 14 July.
 */
const PUBLISHED = '2026-03-16';

/** The dates that the cards of some articles get; those of law 193 stand behind "193:". */
function dates(article: string, ...articles: string[]): (string | null)[] {
  const cards = articles.map((name) => {
    // The number matters only to rules that name an amended law without one of the text's own
    // articles. No sentence in the table names 5510, so such cards can match by article key or
    // fall to the general rule.
    const no = name.startsWith('193:') ? '193' : '5510';
    return bosKart({ sira: 1, baslik: '', tur: 'kanun' }, name.replace('193:', ''), {
      tur: 'degisiklik',
      kaynakMetin: '',
      hedef: { tur: 'kanun', no, ad: null, tarih: null, rgTarihi: null, rgSayisi: null },
    });
  });
  // Returns nothing: it sets yururluk on the cards themselves, so they are read only afterwards.
  // The publication day goes in twice, first to work out relative days, then to word the note on a
  // postponed day, which isn't compared here.
  yururlukUygula(cards, yururlukKurallari(article, PUBLISHED), PUBLISHED, ({ atif }) => atif);
  return cards.map(({ yururluk }) => yururluk.tarih);
}

// Counted days are worked out, but "altı ay sonra" and "üçüncü ayın başında" stay null. A day from
// which a text is merely applied doesn't replace the day of taking effect. Two articles and two
// days in one unsplit part, as in "1/3/2027 tarihinde 1 inci maddesi, 1/1/2028 tarihinde 2 nci
// maddesi", give null for both. An excepted article falls to the general rule, unless that rule is
// the one excepting it: then it gets null.
test.each<[string, string[], (string | null)[]]>([
  ['Bu Kanun yayımı tarihinde yürürlüğe girer.', ['madde:1'], [PUBLISHED]],
  ['Bu Kanun yayımını izleyen ayın başında yürürlüğe girer.', ['madde:1'], ['2026-04-01']],
  ['Bu Kanun yayımını izleyen ayın ilk günü yürürlüğe girer.', ['madde:1'], ['2026-04-01']],
  ['Bu Kanun yayımını takip eden yıl başında yürürlüğe girer.', ['madde:1'], ['2027-01-01']],
  ['Bu Kanun yayımı tarihinden itibaren altı ay sonra yürürlüğe girer.', ['madde:1'], [null]],
  ['Bu Tebliğ yayımı tarihini takip eden gün yürürlüğe girer.', ['madde:1'], ['2026-03-17']],
  ['Bu Tebliğ yayımı tarihini takip eden otuzuncu gün yürürlüğe girer.', ['madde:1'], ['2026-04-15']],
  ['Bu Tebliğ yayımını izleyen 30 uncu günde yürürlüğe girer.', ['madde:1'], ['2026-04-15']],
  ['Bu Tebliğ yayımından 90 (doksan) gün sonra yürürlüğe girer.', ['madde:1'], ['2026-06-14']],
  ['Bu Tebliğ yayımı tarihinden itibaren yüz yirmi gün sonra yürürlüğe girer.', ['madde:1'], ['2026-07-14']],
  ['Bu Tebliğ 1 Ocak 2027 tarihinde yürürlüğe girer.', ['madde:1'], ['2027-01-01']],
  [
    'Bu Kanunun 1 inci maddesi 1.3.2027 tarihinden itibaren, 2 nci maddesi 1/1/2028 tarihinden itibaren ve diğer maddeleri yayımı tarihinde yürürlüğe girer.',
    ['madde:1', 'madde:2', 'madde:3'],
    ['2027-03-01', '2028-01-01', PUBLISHED],
  ],
  ['Bu Kanun yayımını izleyen üçüncü ayın başında yürürlüğe girer.', ['madde:1'], [null]],
  [
    'Bu Kanunun;\na) 3 üncü ve 7 ila 9 uncu maddeleri 1/1/2027 tarihinde,\nb) 4 üncü maddesi 1/1/2025 tarihinden itibaren uygulanmak üzere yayımı tarihinde,\nc) Diğer hükümleri yayımını izleyen ayın başında,\nyürürlüğe girer.',
    ['madde:3', 'madde:8', 'madde:4', 'madde:1'],
    ['2027-01-01', '2027-01-01', PUBLISHED, '2026-04-01'],
  ],
  [
    'Bu Kanunun 3 üncü maddesi 1/1/2027 tarihinde, diğer hükümleri yayımı tarihinde yürürlüğe girer.',
    ['madde:3', 'madde:1'],
    ['2027-01-01', PUBLISHED],
  ],
  [
    'a) Geçici 1 inci maddesi 1/1/2027 tarihinde, b) diğer maddeleri yayımı tarihinde yürürlüğe girer.',
    ['gecici:1', 'madde:1'],
    ['2027-01-01', PUBLISHED],
  ],
  [
    'Bu Kanunun 1 inci maddesi 1/3/2027 tarihinde, 2 nci maddesi 1/1/2028 tarihinde, 3 üncü maddesi yayımından altı ay sonra ve diğer maddeleri yayımı tarihinde yürürlüğe girer.',
    ['madde:1', 'madde:2', 'madde:3', 'madde:4'],
    ['2027-03-01', '2028-01-01', null, PUBLISHED],
  ],
  [
    'Bu Kanunun 1 inci maddesi 1/3/2027, 2 nci maddesi 1/1/2028 tarihinde, diğerleri yayımı tarihinde yürürlüğe girer.',
    ['madde:1', 'madde:2', 'madde:3'],
    ['2027-03-01', '2028-01-01', PUBLISHED],
  ],
  [
    'Bu Kanunun 1/3/2027 tarihinde 1 inci maddesi, 1/1/2028 tarihinde 2 nci maddesi yürürlüğe girer.',
    ['madde:1', 'madde:2'],
    [null, null],
  ],
  ['Bu Tebliğ 1.1.2027 tarihinde yürürlüğe girer.', ['madde:1'], ['2027-01-01']],
  ['Bu Tebliğ 1 Ocak 2027 tarihinden itibaren yürürlüğe girer.', ['madde:1'], ['2027-01-01']],
  [
    'Bu Tebliğ 1/1/2027 tarihinden itibaren geçerli olmak üzere yayımı tarihinde yürürlüğe girer.',
    ['madde:1'],
    [PUBLISHED],
  ],
  [
    'Bu Kanunun 10 uncu maddesi hariç diğer maddeleri yayımı tarihinde, 10 uncu maddesi 1/6/2027 tarihinde yürürlüğe girer.',
    ['madde:10', 'madde:1'],
    ['2027-06-01', PUBLISHED],
  ],
  [
    'Bu Kanunun 1 ila 5 inci maddeleri (3 üncü maddesi hariç) 1/3/2027 tarihinde, diğer maddeleri yayımı tarihinde yürürlüğe girer.',
    ['madde:1', 'madde:3', 'madde:6'],
    ['2027-03-01', PUBLISHED, PUBLISHED],
  ],
  [
    'Bu Tebliğin 5 inci maddesi dışındaki hükümleri yayımı tarihinde yürürlüğe girer.',
    ['madde:5', 'madde:1'],
    [null, PUBLISHED],
  ],
  // An amended law's article 40 is none of the amending law's.
  [
    'a) 3 üncü maddesiyle 193 sayılı Kanunun 40 ıncı maddesinde yapılan değişiklik 1/1/2027 tarihinde, b) diğer hükümleri yayımı tarihinde yürürlüğe girer.',
    ['madde:3', 'madde:40'],
    ['2027-01-01', PUBLISHED],
  ],
  // Which cards these speak of can't be told.
  [
    'a) 193 sayılı Kanunun 40 ıncı maddesinde yapılan değişiklik 1/1/2027 tarihinde, b) diğer hükümleri yayımı tarihinde yürürlüğe girer.',
    ['193:madde:2', 'madde:2'],
    [null, PUBLISHED],
  ],
  [
    'a) 3 üncü maddesinin ikinci fıkrası 1/1/2027 tarihinde, b) diğer hükümleri yayımı tarihinde yürürlüğe girer.',
    ['madde:3', 'madde:2'],
    [null, PUBLISHED],
  ],
])('%s', (article, articles, expected) => {
  expect(dates(article, ...articles)).toEqual(expected);
});
