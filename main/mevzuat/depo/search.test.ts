/*
 * Runs the search against a small store that holds one law, a former copy of it and one ruling.
 * The table checks which articles a query and its filters find; the second test checks the direct
 * citation, the named documents and the message. Each case builds its own store, so none depends
 * on another.
 */
import { expect, test } from 'vitest';
import { aramaGirdisiOf } from '#shared/mevzuat/metin/search-input.ts';
import { systemContext } from '../../db/history/save.ts';
import { araMevzuatBelgeKimlikleri } from '../../db/stores/mevzuat/depo/search.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { storeLaw, testLaw, testRuling } from '../../testing/test-legislation.ts';
import { aramaYap } from './search.ts';

/**
 * The texts differ in word order, word endings, repeal, date and abbreviation, so that each of
 * these changes a result. The ruling has no date and writes ÖTV, while the law writes the tax out.
 */
function searchedStore() {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  storeLaw(
    repo,
    '193',
    {
      'madde:40': 'Safi kazancın tespitinde GELİR VERGİSİ indirilir.',
      'madde:41': { metin: 'Vergi kazançtan, gelir iratttan alınır.', yururluk: 'mulga' },
      'gecici:1': 'Gelirler yıllıktır; özel tüketim vergisi matrahı.',
    },
    { ad: 'Gelir Vergisi Kanunu', kabulTarihi: '1960-12-31' },
  );
  // The former panel's copy of the same law is found nowhere.
  const kopya = testLaw('193', { 'madde:40': 'Gelir vergisi yıllıktır; vergi, gelir, istisna.' });
  const belge = { ...kopya.belge, kaynakAnahtari: 'eski-panel:gvk_193', kaynakTuru: 'eski-panel' as const };
  kaydetMevzuatSurumu(repo, { ...kopya, belge }, 'Deneme');
  kaydetMevzuatSurumu(repo, testRuling(1, { metin: 'Gelir vergisi istisnası, ÖTV', tarih: null }), 'Deneme');
  return { db, repo };
}

// The first two rows show that only the last word matches as a beginning: “gelir vergi” reaches
// “vergisi”, but “VERGİ gelir” needs the full word “vergi”, which only Madde 41 has. Madde 1 is
// the ruling's text; it is absent from the row with an end date because it has no date.
test.each([
  [{ q: 'gelir vergi' }, ['Madde 1', 'Madde 40', 'Madde 41']],
  [{ q: 'VERGİ gelir' }, ['Madde 41']],
  [{ q: 'gelir vergisi', yontem: 'ifade' }, ['Madde 1', 'Madde 40']],
  [{ q: 'yıllıktır istisna', yontem: 'herhangi' }, ['Geçici madde 1', 'Madde 1']],
  [{ q: 'gelir', yururluk: 'mulga' }, ['Madde 41']],
  [{ q: 'gelir', tur: 'ozelge' }, ['Madde 1']],
  [{ q: 'gelir', kurum: 'Gelir İdaresi Başkanlığı' }, ['Madde 1']],
  [{ q: 'gelir', bit: '2025-12-31' }, ['Geçici madde 1', 'Madde 40', 'Madde 41']],
  // Laws write out what rulings abbreviate.
  [{ q: 'ÖTV' }, ['Geçici madde 1', 'Madde 1']],
  [{ q: '!?' }, []],
])('%j finds %j', (parametreler, expected) => {
  // Labels are sorted before the comparison, so the ranking is not tested here.
  const { sonuclar, toplam, ileti } = aramaYap(searchedStore().db, aramaGirdisiOf(parametreler));
  expect(sonuclar.map(({ maddeEtiketi }) => maddeEtiketi).sort()).toEqual(expected);
  expect(toplam).toBe(expected.length);
  expect(ileti).toContain(parametreler.q);
});

test('a query that names an article leads to it, or says why not', () => {
  const { db } = searchedStore();
  const ask = (q: string) => aramaYap(db, aramaGirdisiOf({ q }));
  expect(ask('Kanun 193 madde 40')).toMatchObject({
    atif: { bulundu: true, belge: { ad: 'Gelir Vergisi Kanunu' }, madde: { maddeEtiketi: 'Madde 40' } },
    belgeler: [{ numara: '193', maddeSayisi: 3, surumNo: 1 }],
  });
  expect(ask('Kanun 193 madde 40').ileti).toMatch(/^Gelir Vergisi Kanunu, Madde 40 bulundu\./);
  expect(ask('GVK 41').ileti).toMatch(/^Gelir Vergisi Kanunu, Madde 41 \(mülga\) bulundu\./);
  // A small letter may name a clause.
  expect(ask('GVK 40/b').atif?.madde?.maddeEtiketi).toBe('Madde 40');
  // A stored document without the article and a document that is not stored give different
  // reasons.
  expect(ask('193/50').atif).toMatchObject({
    bulundu: false,
    ileti: 'Gelir Vergisi Kanunu belgesinin depodaki sürümünde Madde 50 bulunamadı.',
  });
  expect(ask('5520/10').atif?.ileti).toBe('5520 sayılı belge yerel depoda yok; indirerek ekleyebilirsiniz.');
  expect(ask('vergi kanun')).toMatchObject({ atif: null, belgeler: [{ numara: '193' }] });
  // An empty list of ids means no document at all, not an absent filter.
  expect(araMevzuatBelgeKimlikleri(db, 'gelir', { belgeIdler: [] })).toEqual([]);
});
