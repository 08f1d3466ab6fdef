/*
 * Tests comparing versions of a stored law, and the address of its official page. The first test
 * stores three versions in a row, the first of them with more articles than the list may show, and
 * then checks the counts, the cut, the summary sentence and the refusals. The second runs one
 * check for each kind of stored address.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { FARK_LISTE_SINIRI, karsilastir } from './compare.ts';
import { kaynakAdresi } from './document-views.ts';

test('two versions of a document are compared; the counts are of all articles, the list is cut', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  // Makes 201 articles, one more than the list shows, so that a change to all of them has to be
  // cut.
  const many = (metin: string) =>
    Object.fromEntries(
      Array.from({ length: FARK_LISTE_SINIRI + 1 }, (_, index) => [`madde:${index + 1}`, metin]),
    );
  const { belgeId } = storeLaw(repo, '193', {
    ...many('Oran ondur.'),
    'ek:1': 'Aynı kalan.',
    'ek:2': 'Giden.',
  });
  // Against the first version this changes 201 articles, keeps "ek:1" and drops "ek:2".
  storeLaw(repo, '193', { ...many('Oran yirmidir.'), 'ek:1': 'Aynı kalan.' });
  // Only a title is added here; the text of each article stays the same.
  storeLaw(repo, '193', { ...many('Oran yirmidir.'), 'ek:1': { metin: 'Aynı kalan.', baslik: 'Başlık' } });
  const other = storeLaw(repo, '213', { 'madde:1': 'Başka.' });
  // The versions are listed newest first, hence the reversed names.
  const [third = '', second = '', first = ''] = listMevzuatSurumleri(db, belgeId).map(({ id }) => id);
  const compare = (oncekiSurumId: string, yeniSurumId: string) =>
    karsilastir(db, { belgeId, oncekiSurumId, yeniSurumId });

  const changed = compare(first, second);
  // The total includes the removed article: 201 changed, 1 the same and 1 removed make 203.
  expect(changed).toMatchObject({
    sinirli: true,
    ozet: { toplam: 203, degisti: 201, ayni: 1, cikarildi: 1 },
  });
  expect(changed.farklar).toHaveLength(FARK_LISTE_SINIRI);
  // Each changed article swaps one word, which gives 201 words on both sides. The one word of the
  // removed "ek:2" makes it 202 removed.
  expect(changed.ileti).toBe(
    'Sürüm 1 → sürüm 2: 201 madde değişti, 0 madde eklendi, 1 madde çıkarıldı; 201 kelime eklendi, 202 kelime çıkarıldı.',
  );
  // A new title alone is enough for an article to count as changed.
  expect(compare(second, third).farklar).toMatchObject([
    { etiket: 'Ek madde 1', oncekiBaslik: null, baslik: 'Başlık' },
  ]);
  // With unchanged articles included there are 202 to show, and the limit still holds.
  expect(
    karsilastir(db, { belgeId, oncekiSurumId: second, yeniSurumId: third, yalnizDegisenler: false }).farklar,
  ).toHaveLength(200);

  const [foreign = ''] = listMevzuatSurumleri(db, other.belgeId).map(({ id }) => id);
  expect(() => compare(first, first)).toThrow('Karşılaştırmak için iki farklı sürüm seçin.');
  expect(() => compare(first, foreign)).toThrow('Seçilen sürümlerden biri bu belgede bulunamadı.');
});

test.each([
  [null, 'kayıtlı bir resmî kaynak bağlantısı yok'],
  ['http://www.mevzuat.gov.tr/x', 'HTTPS değil; açılmadı'],
  ['https://mevzuat.gov.tr.example.com/x', 'HTTPS değil; açılmadı'],
  ['https://www.mevzuat.gov.tr/x', null],
])('the official page %s', (resmiUrl, refusal) => {
  // Each case gets a database of its own with a single document, so the update below needs no
  // condition.
  const { db } = testDatabase();
  const { belgeId } = storeLaw(systemContext(db, TEST_TIME), '193', { 'madde:1': 'Metin' });
  db.statements.prepare('UPDATE mevzuat_belgeleri SET resmi_url = ?').run(resmiUrl);
  if (refusal) expect(() => kaynakAdresi(db, belgeId)).toThrow(refusal);
  else expect(kaynakAdresi(db, belgeId)).toBe(resmiUrl);
});
