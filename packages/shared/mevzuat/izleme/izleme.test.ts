/*
 * Checks how followed texts are found in Gazette headings and how cards are starred. The heading
 * table runs each title against one shared list of followed texts and compares the law number with
 * the reason for the match, while the last test pairs cards with followed keys.
 */
import { expect, test } from 'vitest';
import { gazeteEslesmeleriniSay, gazeteOgesiIzlenenle, yildizliKartlar } from './izleme.ts';

const law = (no: string, ad: string | null = null) => ({
  tur: 'kanun',
  no,
  etiket: `${no} sayılı Kanun`,
  ad,
});
/**
 * Law 193 stands twice to show that a text is reported once. Laws without a name can still match
 * by a known one, as 3065 does. The six digits of 123456 are more than the "sayılı" check accepts,
 * and the communiqué keeps its serial number in the compared name, so number 12 doesn't match
 * number 1.
 */
const FOLLOWED = [
  law('193', 'Gelir Vergisi Kanunu'),
  law('193'),
  law('4857', 'İş Kanunu'),
  law(
    '4447',
    'İşsizlik Sigortası Kanunu (Sosyal Sigortalar Kanunu, İş Kanununun Bir Maddesi Hakkında Kanun)',
  ),
  law('3065'),
  law('6183'),
  law('3568'),
  law('7999'),
  law('123456'),
  { tur: 'teblig', no: '', etiket: '', ad: 'Kurumlar Vergisi Genel Tebliği (Seri No: 1)' },
];

test.each<[string, string | null, string[]]>([
  ['7999 Deneme Kanunu', '7999', ['7999 kanun-no']],
  ['193 sayılı Gelir Vergisi Kanunu Uygulama Tebliği', null, ['193 sayili']],
  ['GELİR VERGİSİ GENEL TEBLİĞİ (SERİ NO: 335)', null, ['193 ad']],
  ['Kurumlar Vergisi Genel Tebliği (Seri No: 1)’nde Değişiklik Yapılmasına Dair Tebliğ', null, [' ad']],
  ['İşsizlik Sigortası Kanunu Uygulama Tebliği', null, ['4447 ad']],
  // Known before it is stored
  ['Katma Değer Vergisi Genel Uygulama Tebliğinde Değişiklik Yapılmasına Dair Tebliğ', null, ['3065 ad']],
  // What is published under a law may name its subject only.
  ['Gecikme Zammı Oranının Belirlenmesine İlişkin Karar (Karar Sayısı: 10556)', null, ['6183 konu']],
  ['Yeminli Mali Müşavirlerin Tasdik Edecekleri Belgeler Hakkında Yönetmelik', null, ['3568 konu']],
  // Neither a longer number nor a part of a word.
  ['1193 sayılı Karar ile 2020/193 sayılı Karar', null, []],
  ['Geliş Kanunu, İşletme Kanunu, Kurumlar Vergisi Genel Tebliği (Seri No: 12)', null, []],
  ['123456 sayılı Karar', null, []],
])('the heading "%s" may concern %j', (baslik, kanunNo, expected) => {
  const item = { tur: 'teblig', baslik, kanunNo };
  const found = gazeteOgesiIzlenenle(item, FOLLOWED);
  expect(found.map(({ belge, neden }) => `${belge.no} ${neden}`)).toEqual(expected);
  // The count is of headings, not of matches, hence 1 at most for a single item.
  expect(gazeteEslesmeleriniSay([item], FOLLOWED)).toBe(expected.length ? 1 : 0);
});

test('a card is starred for the followed text and for its article', () => {
  const card = (id: string, hedefNo: string | null, maddeAnahtari: string | null) => ({
    id,
    hedefTur: 'kanun',
    hedefNo,
    maddeAnahtari,
  });
  const key = (belgeNo: string, maddeAnahtari: string | null) => ({
    belgeTur: 'kanun',
    belgeNo,
    maddeAnahtari,
  });
  const cards = [
    card('a', '193', 'madde:40'),
    card('b', '193', 'madde:41'),
    card('c', null, null),
    card('d', '213', null),
  ];
  const starred = yildizliKartlar(cards, [key('193', 'madde:40'), key('193', ''), key('213', 'gecici:1')]);
  // Card c gets no entry at all instead of an empty list. Card d names no article, so following
  // just one article of law 213 is enough to star it.
  expect([...starred]).toEqual([
    ['a', ['193 sayılı Kanun madde 40', '193 sayılı Kanun']],
    ['b', ['193 sayılı Kanun']],
    ['d', ['213 sayılı Kanun geçici madde 1']],
  ]);
});
