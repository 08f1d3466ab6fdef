/*
 * Checks both directions of citations on a small store of laws and one ruling: from a text to the
 * article it cites, and from an article to the texts citing it. The laws are stored step by step,
 * and the later lookups depend on all that was stored before them. Articles that look like
 * citations but aren't are mixed in on purpose.
 */
import { expect, test } from 'vitest';
import { metindenAtiflar } from '#shared/mevzuat/atif/in-text.ts';
import { systemContext } from '../../db/history/save.ts';
import { getMevzuatMaddeByAnahtar } from '../../db/stores/mevzuat/depo/articles.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { storeLaw, testRuling } from '../../testing/test-legislation.ts';
import { atifHedefiBul, atifVerenleriBul } from './citations.ts';
import { belgeyiAl } from './document-views.ts';

test('a citation leads to its article; an article knows who cites it', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  // Reads the document back after storing it, since the citation functions need the whole record
  // and not only its id.
  const store = (numara: string, maddeler: Record<string, string>) =>
    belgeyiAl(db, storeLaw(repo, numara, maddeler).belgeId);
  // Articles 41 and 42 both mention a 40th article, but 42 means that of law 213. Only 41 may turn
  // up as citing article 40 here.
  const gvk = store('193', {
    'madde:40': 'Giderler indirilir.',
    'madde:41': '40 ıncı maddede yazılı giderler.',
    'madde:42': '213 sayılı Kanunun 40 ıncı maddesi.',
  });
  const kvk = store('5520', {
    'madde:6': '193 sayılı Kanunun 40 ıncı maddesi; 99 uncu madde; 7 sayılı Kanunun 1 inci maddesi',
  });
  const ruling = belgeyiAl(
    db,
    kaydetMevzuatSurumu(repo, testRuling(1, { metin: '193 sayılı Kanunun 40 ıncı maddesi' }), 'Deneme')
      .belgeId,
  );

  const targets = (source: typeof gvk, metin: string) =>
    metindenAtiflar(metin).map((atif) => {
      const { hedef, neden } = atifHedefiBul(db, source, source.guncelSurumId ?? '', atif);
      return hedef ? `${hedef.belgeAdi}, ${hedef.maddeEtiketi}` : neden;
    });
  const text = '193 sayılı Kanunun 40 ıncı maddesi; 6 ncı madde; 7 sayılı Kanunun 1 inci maddesi';
  // The middle result is skipped because it depends on the source: a bare "6 ncı madde" means the
  // law's own article in a law, but nothing definite in a ruling.
  const [toLaw, , unknownLaw] = targets(kvk, text);
  expect(targets(kvk, text)).toEqual([
    '193 sayılı Kanun, Madde 40',
    '5520 sayılı Kanun, Madde 6',
    '7 sayılı belge yerel depoda yok; indirerek ekleyebilirsiniz.',
  ]);
  expect(targets(ruling, text)).toEqual([
    toLaw,
    'Atıfın hangi kanuna yapıldığı bu metinde yazılı değil.',
    unknownLaw,
  ]);

  // Ranges and long lists name it, too.
  const ttk = store('6102', {
    'madde:28': 'Şube tescil edilir.',
    'madde:31': '27 ilâ 30 uncu maddeleri uygulanır.',
    'madde:32':
      '28, 41, 42, 43, 44, 45, 46, 47, 48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58 ve 59 uncu maddeleri',
    'madde:33': '29 ilâ 30 uncu maddeleri ve 28 gün',
  });
  // Article 28 isn't written out here; it only lies within the range 27 to 30. The range word is
  // spelled without the circumflex, unlike in article 31 above.
  store('4857', { 'madde:4': '6102 sayılı Kanunun 27 ila 30 uncu maddeleri' });
  // Names the law by its title instead of its number, and must be found all the same.
  store('213', { 'madde:4': 'Türk Ticaret Kanununun 28 inci maddesi' });
  const branch = getMevzuatMaddeByAnahtar(db, ttk.guncelSurumId ?? '', 'madde:28');
  const citing = branch && atifVerenleriBul(db, ttk, ttk.guncelSurumId ?? '', branch).atifVerenler;
  // Article 33 is missing from the list although it contains "28": its range starts at 29, and "28
  // gün" is a number of days. The list is sorted because its order isn't the point here.
  expect(citing?.map(({ belgeAdi, anahtar }) => `${belgeAdi} ${anahtar}`).sort()).toEqual([
    '213 sayılı Kanun madde:4',
    '4857 sayılı Kanun madde:4',
    '6102 sayılı Kanun madde:31',
    '6102 sayılı Kanun madde:32',
  ]);

  const surumId = gvk.guncelSurumId ?? '';
  const madde = getMevzuatMaddeByAnahtar(db, surumId, 'madde:40');
  const { atifVerenler, sinirli } = atifVerenleriBul(
    db,
    gvk,
    surumId,
    madde ?? { id: '', anahtar: '', no: '' },
  );
  expect(sinirli).toBe(false);
  // Here the order counts: the law's own articles come first, marked "kendi", then the other
  // documents, which name the law and are marked "acik".
  expect(
    atifVerenler.map(({ belgeAdi, maddeEtiketi, kesinlik }) => [belgeAdi, maddeEtiketi, kesinlik]),
  ).toEqual([
    ['193 sayılı Kanun', 'Madde 41', 'kendi'],
    ['Özelge 1', 'Madde 1', 'acik'],
    ['5520 sayılı Kanun', 'Madde 6', 'acik'],
  ]);
});
