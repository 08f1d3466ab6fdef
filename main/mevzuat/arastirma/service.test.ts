/*
 * Drives the research, ruling archive and note calls through the router of a test core, while laws
 * and rulings are written straight to the store. Every test builds a core of its own through
 * office(), so no stored text carries over between tests. Within a test the order matters: later
 * expectations rely on the laws, searches and note versions that earlier lines left behind.
 */
import { expect, test } from 'vitest';
import type { Ozelge } from '#shared/mevzuat/kayit/parsed.ts';
import { systemContext } from '../../db/history/save.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { storeLaw, testLaw, testRuling } from '../../testing/test-legislation.ts';

/**
 * The caller is signed in as 'sahip' and goes through the router; repo writes past it, in a system
 * context fixed at TEST_TIME.
 */
async function office() {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const repo = systemContext(core.database.db, TEST_TIME);
  // Hands back just the belgeId, which is what the calls below take to name a ruling.
  const addRuling = (id: number, ozelge: Partial<Ozelge> = {}) =>
    kaydetMevzuatSurumu(repo, testRuling(id, ozelge), '').belgeId;
  return { call, repo, addRuling };
}

/**
 * The word kira stands in article 21 alone. Article 40 cites law 213, so a search that wrongly
 * took it in would also list 213 as a missing document.
 */
const GVK = {
  'madde:21': 'Mesken kira gelirlerinin 47.000 lirası istisnadır.',
  'madde:40': 'Safi kazancın tespitinde indirilecek giderler, 213 sayılı Kanuna göre yazılır.',
};

test('a research keeps its sources as they read, and tells what changed since', async () => {
  const { call, repo, addRuling } = await office();
  storeLaw(repo, '193', GVK, { ad: 'GELİR VERGİSİ KANUNU' });
  addRuling(1, {
    kanunNo: '5520',
    metin: '193 sayılı Kanuna göre kira istisnası; 6183 sayılı Kanun saklıdır.',
  });
  const search = (konu: string, more = {}) => call('mevzuat.arastirmaYap', { konu, ...more });
  const detail = (arastirmaId: string) => call('mevzuat.arastirmaGetir', { arastirmaId });

  const { arastirmaId, ileti } = await search('193 sayılı Kanun kira istisnası');
  // The two are article 21 and the ruling. The one missing document is 6183, cited in the ruling's
  // text; 5520, which stands in its head, is not counted.
  expect(ileti).toBe('2 madde bulundu ve kaydedildi. Depoda olmayan 1 belge listelendi.');
  // A second version that changes article 21 alone, from 47.000 to 58.000. The saved research must
  // still show version 1, and report that version 2 is now current.
  storeLaw(repo, '193', { ...GVK, 'madde:21': 'Mesken kira gelirlerinin 58.000 lirası istisnadır.' });
  const found = await detail(arastirmaId);
  // The law doesn't name itself: its own article is found all the same, and comes first.
  expect(found.kaynaklar).toMatchObject([
    { maddeEtiketi: 'Madde 21', surumDegisti: true, guncelSurumNo: 2, kunye: { surumNo: 1 } },
    { belgeTuru: 'ozelge', surumDegisti: false },
  ]);
  // The excerpt comes in pieces, so the matched word is a piece of its own with vurgu set.
  expect(found.kaynaklar[0]?.alinti).toContainEqual({ metin: 'kira', vurgu: true });
  // depodaSimdi is worked out when the research is opened: it turns true below once law 6183 is
  // stored, without a new search.
  expect(found.eksikBelgeler).toMatchObject([{ no: '6183', depodaSimdi: false }]);
  expect(found.ozelgeOnerileri.map(({ kanunNo }) => kanunNo)).toEqual(['193']);
  storeLaw(repo, '6183', { 'madde:1': 'Metin' });
  expect((await detail(arastirmaId)).eksikBelgeler).toMatchObject([{ depodaSimdi: true }]);

  // A topic that cites an article puts that article first.
  const cited = await detail((await search('193 sayılı Kanun madde 40')).arastirmaId);
  expect(cited.kaynaklar[0]?.maddeEtiketi).toBe('Madde 40');
  // No stored text holds gümrük, so a search for both words would find nothing. It is loosened to
  // at least one of them, and turler keeps the ruling out, which leaves article 21.
  const loose = await detail((await search('kira gümrük', { turler: ['kanun'] })).arastirmaId);
  expect(loose.arastirma.sorguAciklamasi).toContain('en az birini');
  expect(loose.kaynaklar).toHaveLength(1);
  // A topic made of filler words is refused and leaves no record, so the list below counts the
  // three searches that succeeded.
  await expect(search('ve ile')).rejects.toThrow('anlamlı sözcük yok');
  expect((await call('mevzuat.arastirmaListe', {})).toplam).toBe(3);
});

test('a topic may abbreviate what the law writes out, and cite its article before what is asked of it', async () => {
  const { call, repo, addRuling } = await office();
  // The law writes the tax out in full and the ruling below writes KDV; one topic has to find
  // both.
  storeLaw(repo, '3065', { 'madde:32': 'Katma değer vergisi iade olunur.', 'madde:9': 'Tevkifat.' });
  // Article 344 holds the word hapis and article 359 does not, so 359 can come first only through
  // its citation.
  storeLaw(repo, '213', { 'madde:344': 'Hapis.', 'madde:359': 'Defterleri yok edenler.' }, { ad: 'VUK' });
  addRuling(1, { metin: 'KDV iadesi hk.' });
  // Returns the labels of all the sources, in the order in which the research keeps them.
  const first = async (konu: string) => {
    const { arastirmaId } = await call('mevzuat.arastirmaYap', { konu });
    const { kaynaklar } = await call('mevzuat.arastirmaGetir', { arastirmaId });
    return kaynaklar.map(({ numara, maddeEtiketi }) => `${numara} ${maddeEtiketi}`);
  };
  // Sorted, because this search is checked for what it finds and not for its order.
  expect((await first('KDV iadesi')).sort()).toEqual(['3065 Madde 32', 'E-1 Madde 1']);
  expect((await first('VUK 359 hapis'))[0]).toBe('213 Madde 359');
  // KDVK stands for law 3065 itself, so neither article 32 nor the ruling that says KDV may
  // appear.
  expect(await first('KDVK tevkifat')).toEqual(['3065 Madde 9']);
});

test('a note belongs to a source of the research or to the ruling itself', async () => {
  const { call, repo, addRuling } = await office();
  const { belgeId: law } = storeLaw(repo, '193', GVK);
  const ruling = addRuling(1);
  const { arastirmaId } = await call('mevzuat.arastirmaYap', { konu: 'kira' });
  const { kaynaklar } = await call('mevzuat.arastirmaGetir', { arastirmaId });
  const anahtar = kaynaklar[0]?.anahtar ?? '';
  // The default text is blank and the default status is gorev; more overrides either of them and
  // carries the version.
  const save = (hedefTuru: 'arastirma' | 'ozelge', hedefId: string, satirRef: string, more = {}) =>
    call('mevzuat.notKaydet', { hedefTuru, hedefId, satirRef, metin: '  ', durum: 'gorev', ...more });

  // A blank text is stored as null, and the first save gives version 1.
  expect(await save('arastirma', arastirmaId, anahtar)).toMatchObject({
    metin: null,
    durumAdi: 'Görev',
    surum: 1,
  });
  // This save names version 1 and moves the note on, so the next one, which still names version 1,
  // meets a conflict.
  await save('arastirma', arastirmaId, anahtar, { metin: 'Sor', surum: 1 });
  await expect(save('arastirma', arastirmaId, anahtar, { surum: 1 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await expect(save('arastirma', arastirmaId, 'başka')).rejects.toThrow('kaynak listesinde yok');
  await save('ozelge', ruling, 'ozelge', { metin: 'Oku' });
  await expect(save('ozelge', ruling, 'başka')).rejects.toThrow('yalnız özelgenin kendisine');
  // The id exists but belongs to a law, which must read as a ruling that was not found.
  await expect(save('ozelge', law, 'ozelge')).rejects.toThrow('Özelge bulunamadı');

  const { satirlar } = await call('mevzuat.ozelgeListe', {});
  expect(satirlar[0]?.not?.metin).toBe('Oku');
  // The question matches the name of the status, not the note's text: the answer line joins both.
  const answer = await call('mevzuat.raporSorusu', {
    kaynak: 'arastirma',
    kimlik: arastirmaId,
    soru: 'görev',
  });
  expect(answer.satirlar.map(({ metin }) => metin)).toContain('Not: Görev: Sor');
});

test('the archive is filtered by topic, day, law and article, and comes in pages', async () => {
  const { call, repo, addRuling } = await office();
  storeLaw(repo, '193', { 'gecici:17': 'Metin' });
  const list = (input = {}) => call('mevzuat.ozelgeListe', input);
  // An empty archive still has one page, so a pager never has to show zero pages.
  expect(await list()).toMatchObject({
    sayfaSayisi: 1,
    ileti: expect.stringContaining('Yerel depoda özelge yok'),
    secenekler: { kanunlar: [], enEskiTarih: null },
  });
  // The three differ in one thing each: the first names no law in its text, the second names 5520
  // there but has no date, the third has 5520 in its head.
  const cites = addRuling(1, { tarih: '2025-01-01', metin: 'Geçici 17 nci madde uyarınca kira geliri.' });
  addRuling(2, { tarih: null, metin: '5520 sayılı Kanunun geçici 17 nci maddesi' });
  addRuling(3, { tarih: '2025-03-01', kanunNo: '5520', metin: 'Geçici 17 nci madde, kiralar' });

  const names = async (input: object) => (await list(input)).satirlar.map(({ baslik }) => baslik);
  // Newest first, with the undated ruling last.
  expect(await names({})).toEqual(['Özelge 3', 'Özelge 1', 'Özelge 2']);
  // Three rulings at two a page make two pages; page 9 falls back to the second, which holds one
  // ruling.
  expect(await names({ sayfa: 9, sayfaBoyutu: 2 })).toEqual(['Özelge 2']);
  // The inflected kiraların finds both kira and kiralar.
  expect(await names({ konu: 'kiraların' })).toEqual(['Özelge 3', 'Özelge 1']);
  // The first day counts as inside the range, and a ruling without a date falls outside it.
  expect(await names({ baslangic: '2025-01-01', bitis: '2025-02-01' })).toEqual(['Özelge 1']);
  expect(await names({ kanunNo: '193' })).toEqual(['Özelge 1', 'Özelge 2']);
  // Where the text names no law, it means the one in the ruling's head.
  expect(await names({ kanunNo: '193', madde: 'geçici 17' })).toEqual(['Özelge 1']);
  // An article without its law and a topic of filler words cannot filter. Both are dropped with a
  // warning each, so all three rulings come back.
  expect(await list({ madde: '40', konu: 've' })).toMatchObject({
    toplam: 3,
    uyarilar: [expect.stringContaining('konu süzgeci'), expect.stringContaining('önce ilgili kanunu')],
  });
  expect((await list({ kanunNo: '193', madde: 'x' })).uyarilar).toMatchObject([
    expect.stringContaining('“x” madde numarası'),
  ]);
  await expect(list({ baslangic: '2025-02-01', bitis: '2025-01-01' })).rejects.toThrow('sonra olamaz');

  // kesinlik is 'kunye' because the law was taken from the ruling's head; depoda points to the
  // stored temporary article 17.
  expect((await call('mevzuat.ozelgeGetir', { belgeId: cites })).atiflar).toMatchObject([
    {
      kanunNo: '193',
      maddeEtiketi: 'Geçici madde 17',
      kesinlik: 'kunye',
      depoda: { maddeId: expect.any(String) },
    },
  ]);
});

test("a ruling's citations are found as it writes them, and open the copy that the search takes", async () => {
  const { call, repo, addRuling } = await office();
  // Stores law 3065 once per source kind, under separate source keys, so that two copies of
  // article 17 compete.
  const store = (kaynakTuru: 'eski-panel' | 'mevzuat-gov') => {
    const law = testLaw('3065', { 'madde:17': kaynakTuru });
    const belge = { ...law.belge, kaynakTuru, kaynakAnahtari: kaynakTuru };
    return kaydetMevzuatSurumu(repo, { ...law, belge }, '').belgeId;
  };
  store('eski-panel');
  const official = store('mevzuat-gov');
  const ruling = addRuling(1, {
    kanunNo: '3065',
    metin: 'KDV Kanununun 20 nci maddesi ile (17/4-r) maddesi. GVK’nın 40 ıncı maddesi. 13/d maddesi.',
  });
  const found = async (kanunNo: string, madde: string) =>
    (await call('mevzuat.ozelgeListe', { kanunNo, madde })).toplam;
  // 17/4-r is found both as article 17 and in full. 13/d belongs to the head's law 3065 even
  // though GVK was named just before it, while article 40 belongs to GVK and so gives 0 here.
  expect(await Promise.all(['20', '17', '17/4-r', '13/d', '40'].map((no) => found('3065', no)))).toEqual([
    1, 1, 1, 1, 0,
  ]);
  const { atiflar } = await call('mevzuat.ozelgeGetir', { belgeId: ruling });
  // Both copies hold article 17; the citation must open the one from mevzuat-gov.
  expect(atiflar.find(({ anahtar }) => anahtar === 'madde:17')?.depoda?.belgeId).toBe(official);
});
