/*
 * Checks which texts count as followed and which change cards get a star, on a database filled
 * with one example of each kind: mappings in force, a rejected mapping, an active choice and a
 * dropped one.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { ekleMevzuatEsleme } from '../../db/stores/mevzuat/mappings.ts';
import {
  durumMevzuatIzlemeSecimi,
  ekleMevzuatIzlemeSecimi,
} from '../../db/stores/mevzuat/watch-selections.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { izlenenBelgeler, yildizliKartlariBul } from './followed-texts.ts';

test('mappings in force and chosen articles are followed, rejected and dropped ones are not', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  const map = (belgeNo: string, maddeAnahtari: string, durum: 'gecerli' | 'reddedildi') =>
    ekleMevzuatEsleme(
      repo,
      {
        kaynak: 'tohum',
        durum,
        belgeTur: 'kanun',
        belgeNo,
        maddeAnahtari,
        hedefTur: 'parametre',
        hedefKod: 'KOD',
        hedefAd: 'Ad',
        dayanak: 'Dayanak',
      },
      'Deneme',
    );
  const choose = (belgeNo: string) =>
    ekleMevzuatIzlemeSecimi(
      repo,
      { belgeTur: 'kanun', belgeNo, maddeAnahtari: '', maddeEtiketi: null, ad: belgeNo },
      'Deneme',
    );
  // Two articles of the same law must come out as a single followed text.
  map('193', 'madde:40', 'gecerli');
  map('193', 'madde:41', 'gecerli');
  map('5520', 'madde:32', 'reddedildi');
  choose('213');
  const dropped = choose('3065');
  durumMevzuatIzlemeSecimi(repo, dropped.id, dropped.version, 'pasif', 'Deneme');
  // Only 193 is stored, so 213 is still listed but with a null name.
  storeLaw(repo, '193', { 'madde:40': 'Giderler.' }, { ad: 'Gelir Vergisi Kanunu' });

  expect(izlenenBelgeler(db)).toEqual([
    { tur: 'kanun', no: '193', etiket: '193 sayılı Kanun', ad: 'Gelir Vergisi Kanunu' },
    { tur: 'kanun', no: '213', etiket: '213 sayılı Kanun', ad: null },
  ]);
  // All cards concern article 40. Law 193 matches through its mapping of that article, 213 because
  // it was chosen as a whole with an empty article key; 3065 was dropped and 5520 rejected.
  const cards = ['193', '213', '3065', '5520'].map((hedefNo) => ({
    id: hedefNo,
    hedefTur: 'kanun',
    hedefNo,
    maddeAnahtari: 'madde:40',
  }));
  expect([...yildizliKartlariBul(db, cards)]).toEqual([
    ['193', ['193 sayılı Kanun madde 40']],
    ['213', ['213 sayılı Kanun']],
  ]);
});
