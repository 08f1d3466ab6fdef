/*
 * Checks what storing a text does to the rest of the store: versions, articles, search rows,
 * access times and the comparison with the former version. The first test is one long sequence in
 * which each storeLaw call builds on the state left by the one before, so its steps can't be
 * reordered. The other two cover repeated article numbers and daily gazette issues, each with a
 * database of its own.
 */
import { expect, test } from 'vitest';
import { aramaKatla, ftsSorgusu } from '#shared/mevzuat/metin/search-words.ts';
import { findById, systemContext } from '../../db/history/save.ts';
import { mevzuatBelgeleri } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { listMevzuatMaddeleri } from '../../db/stores/mevzuat/depo/articles.ts';
import { kaydetMevzuatGazeteSayisi } from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { araMevzuat, yenidenKurMevzuatAramasi } from '../../db/stores/mevzuat/depo/search.ts';
import { mevzuatDepoOzeti } from '../../db/stores/mevzuat/depo/store-summary.ts';
import { listMevzuatGecmisi, listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { sonSurumDegisikligi } from './last-change.ts';

const LATER = '2026-03-01T08:00:00.000Z';

test('a text is stored once; a changed one becomes the version that is searched, and the former stays readable', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  const find = (words: string) =>
    araMevzuat(db, ftsSorgusu(words) ?? '').map(({ maddeTuru, maddeNo }) => `${maddeTuru}:${maddeNo}`);
  const first = {
    'madde:1': 'Kira geliri beyan edilir.',
    'madde:2': 'Ücret tevkifata tabidir.',
    'gecici:1': 'Kalktı.',
  };
  const second = {
    'madde:1': 'Kira geliri beyan edilmez.',
    // Broken elsewhere, as another form of the source has it.
    'madde:2': first['madde:2'].replace(' ', '\n'),
    'ek:1': 'Yeni hüküm.',
  };

  const { belgeId, ...stored } = storeLaw(repo, '193', first);
  expect(stored).toEqual({ sonuc: 'yeni_belge', surumNo: 1, maddeSayisi: 3 });
  expect(storeLaw(repo, '193', first, { erisimTarihi: LATER })).toEqual({
    ...stored,
    sonuc: 'degismedi',
    belgeId,
  });
  // Seeing the same text again moves the access date but leaves the record's version at 1.
  expect(findById({ db }, mevzuatBelgeleri, belgeId)).toMatchObject({ erisimTarihi: LATER, version: 1 });
  // A single version has nothing to be compared with.
  expect(sonSurumDegisikligi(db, belgeId)).toBeNull();

  expect(storeLaw(repo, '193', second, { erisimTarihi: LATER })).toMatchObject({
    sonuc: 'yeni_surum',
    surumNo: 2,
  });
  // The word “kalktı” was only in the first version, so finding nothing proves that its rows are
  // no longer searched. “beyan edil” still finds article 1 through the beginning of “edilmez”.
  expect([find('beyan edil'), find('kalktı'), find('YENİ HÜKÜM')]).toEqual([['madde:1'], [], ['ek:1']]);
  // Article 2 is absent from the list although a line break replaced its first space: a change of
  // white space alone does not count.
  expect(sonSurumDegisikligi(db, belgeId)).toMatchObject({
    yeniSurumNo: 2,
    degisenMaddeler: [
      { etiket: 'Madde 1', tur: 'degisti' },
      { etiket: 'Ek madde 1', tur: 'eklendi' },
      { etiket: 'Geçici madde 1', tur: 'cikarildi' },
    ],
  });
  const [, former] = listMevzuatSurumleri(db, belgeId);
  expect(listMevzuatMaddeleri(db, former?.id ?? '').map(({ metin }) => metin)).toEqual(Object.values(first));

  // Going back to the first text makes a third version, even though version 1 had the same words.
  expect(storeLaw(repo, '193', first)).toMatchObject({ sonuc: 'yeni_surum', surumNo: 3 });
  expect(listMevzuatGecmisi(db)).toMatchObject({
    satirlar: [{ surumSayisi: 3, ilkErisim: TEST_TIME, sonErisim: LATER }],
    toplam: 1,
  });
  expect(yenidenKurMevzuatAramasi(db, aramaKatla)).toBe(3);
  // Three versions of three articles make nine, but only the three articles of the current version
  // have search rows.
  expect(mevzuatDepoOzeti(db)).toMatchObject({
    belgeSayisi: 1,
    surumSayisi: 3,
    maddeSayisi: 9,
    aramaSatiri: 3,
  });

  // The third text was an older copy: since the second one nothing has changed.
  storeLaw(repo, '193', second, { erisimTarihi: LATER });
  // The list is empty, not null: the comparison is made with version 2, passing over version 3,
  // and the two texts are equal.
  expect(sonSurumDegisikligi(db, belgeId)).toMatchObject({ oncekiSurumNo: 2, degisenMaddeler: [] });
});

test('an article whose number a text repeats gets a key of its own', () => {
  const { db } = testDatabase();
  // The property names below only have to differ within the literal; anahtar overrides them, so
  // the same key arrives three times. The first keeps it, and the others get 2 and 3 as a suffix.
  const repeated = { anahtar: 'madde:5', no: '5' };
  const { belgeId } = storeLaw(systemContext(db, TEST_TIME), '6', {
    'madde:5': 'Birinci',
    'madde:5x': { ...repeated, metin: 'İkinci' },
    'madde:5y': { ...repeated, metin: 'Üçüncü' },
  });
  const keys = listMevzuatMaddeleri(db, findById({ db }, mevzuatBelgeleri, belgeId)?.guncelSurumId ?? '').map(
    ({ anahtar }) => anahtar,
  );
  expect(keys).toEqual(['madde:5', 'madde:5:2', 'madde:5:3']);
});

test("a day's repeated issue doesn't take the place of the issue; a changed index does, and is kept in the history", () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  const save = (sha256: string, mukerrer = 0) =>
    kaydetMevzuatGazeteSayisi(
      repo,
      {
        tarih: '2025-12-31',
        sayi: 33124,
        mukerrer,
        kaynakUrl: 'https://www.resmigazete.gov.tr',
        sha256,
        ogeSayisi: 1,
        fihristJson: `{"ogeler":["${sha256}"]}`,
        erisimTarihi: TEST_TIME,
      },
      'Tarama',
    );
  const { id } = save('a');
  // The calls run in this order. An equal hash changes nothing, mukerrer 1 is a separate issue of
  // the same day, and a new hash updates the first record under its old id.
  expect([save('a'), save('b', 1).sonuc, save('c')]).toEqual([
    { sonuc: 'degismedi', id },
    'yeni',
    { sonuc: 'guncellendi', id },
  ]);
  // The newest entry comes first, and the unchanged save left none.
  expect(listRecordHistory(db, 'mevzuat_gazete_sayilari', id).map(({ reason }) => reason)).toEqual([
    'Fihrist değişti; önceki hali sürüm geçmişinde',
    'Tarama',
  ]);
});
