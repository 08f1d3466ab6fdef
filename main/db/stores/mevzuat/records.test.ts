/*
 * Runs the stores of analyses, cards, row notes, bulletin recipients, rulings, mappings and
 * impacts through their own functions, on a test database. Each test takes one context from
 * `repoAt` and uses it for all its writes and reads. The expected values pin down order, version
 * numbers, and what is counted or left out. Several steps build on the ones before them, so moving
 * a write changes the versions and counts that later lines expect.
 */
import { expect, test } from 'vitest';
import { TEST_TIME, testDatabase } from '../../../testing/test-core.ts';
import { testRuling } from '../../../testing/test-legislation.ts';
import { type RepoContext, systemContext } from '../../history/save.ts';
import { listRecordHistory } from '../history.ts';
import * as analyses from './analyses.ts';
import { kaydetMevzuatBultenAlicisi, listMevzuatBultenAlicilari } from './bulletin-recipients.ts';
import * as cards from './cards.ts';
import { getMevzuatOzelgeMetinleri, listMevzuatOzelgeleri, listOzelgeKanunlari } from './depo/rulings.ts';
import { kaydetMevzuatSurumu } from './depo/write-text.ts';
import { ekleMevzuatEtki, guncelleMevzuatEtki, mevzuatEtkiSayilari } from './impacts.ts';
import { ekleMevzuatEsleme, kararMevzuatEsleme, listMevzuatEslemeleri } from './mappings.ts';
import { kaydetMevzuatSatirNotu } from './row-notes.ts';

const WHY = 'Deneme';

/**
 * Asks `testDatabase` for a database at each call, so a test calls it once and passes the same
 * `repo` on.
 */
const repoAt = (now = TEST_TIME): RepoContext => systemContext(testDatabase().db, now);

/**
 * Has two parts unless `input` replaces them, and only the first has an address. The address test
 * below relies on that.
 */
const addAnalysis = (
  repo: RepoContext,
  input: Partial<Parameters<typeof analyses.olusturMevzuatAnaliz>[1]> = {},
) =>
  analyses.olusturMevzuatAnaliz(
    repo,
    {
      kaynakTuru: 'fihrist',
      baslik: 'Sayı',
      erisimTarihi: TEST_TIME,
      girdiJson: '{}',
      ayristiriciSurumu: 'gazete-analiz-1.0.0',
      programSurumu: '1.0.0',
      parcalar: [{ baslik: 'Kanun', url: 'https://a' }, { baslik: 'Dosya' }],
      ...input,
    },
    WHY,
  );

test('an analysis waits with its parts; their texts stay out of the history, and read addresses are known', () => {
  const repo = repoAt();
  const { analiz, parcalar } = addAnalysis(repo);
  expect(analiz).toMatchObject({ durum: 'kuyrukta', asama: 'Kuyruğa alındı', ilerleme: 0 });
  const [first, second] = parcalar;
  const adresler = () => analyses.listMevzuatCozumlenenAdresler(repo.db, ['https://a', 'https://b']);
  // A part that is still waiting doesn't make its address known.
  expect(adresler()).toEqual([]);
  // `part ?? []` drops a missing part and narrows the type, since taking an array apart may give
  // undefined.
  for (const { id } of [first, second].flatMap((part) => part ?? []))
    analyses.guncelleMevzuatParca(repo, id, { durum: 'tamam', metin: 'Çok uzun metin' }, WHY);
  expect(adresler()).toEqual([{ url: 'https://a', analizId: analiz.id }]);
  expect(analyses.listMevzuatAnalizParcalari(repo.db, analiz.id).map(({ metin }) => metin)).toEqual([
    'Çok uzun metin',
    'Çok uzun metin',
  ]);
  // 'Çok uzun metin' has 14 characters; the history holds that length in place of the text.
  const [newest] = listRecordHistory(repo.db, 'mevzuat_analiz_parcalari', first?.id ?? '');
  expect(newest).toMatchObject({ action: 'status', payloadJson: expect.stringContaining('[14 karakter]') });

  // Progress is written with the bare `db` and doesn't raise the version: the analysis starts at
  // 1, and the change of state after it makes 2.
  analyses.yazMevzuatAnalizIlerleme(repo.db, analiz.id, 'Okunuyor', 40.5);
  const done = analyses.guncelleMevzuatAnaliz(repo, analiz.id, { durum: 'tamam' }, WHY);
  expect(done).toMatchObject({ version: 2, ilerleme: 40.5, asama: 'Okunuyor' });
  expect(() => analyses.guncelleMevzuatAnaliz(repo, 'yok', {}, WHY)).toThrow('Analiz kaydı bulunamadı.');
});

test('the bulletin of a month has its finished analyses, by the Gazette’s day or else the day of access', () => {
  const repo = repoAt();
  const add = (baslik: string, gazeteTarihi: string | null, erisimTarihi: string, finished = true) => {
    const { analiz } = addAnalysis(repo, { baslik, gazeteTarihi, erisimTarihi });
    if (finished) analyses.guncelleMevzuatAnaliz(repo, analiz.id, { durum: 'tamam' }, WHY);
  };
  // By the user's clock: in Istanbul the night's first hours still belong to the day before by UTC.
  add('b', null, new Date(2026, 2, 31, 23, 30).toISOString());
  // Months count from 0 in `Date`, so this is 1 April, 00:30 local time. Three hours ahead of UTC
  // that is 31 March, 21:30 in the stored text, and a comparison of the bare text would wrongly
  // put it into March.
  add('nisanın ilk gecesi', null, new Date(2026, 3, 1, 0, 30).toISOString());
  // Read in April but published in March: the Gazette's day wins. The next row is the reverse and
  // must stay out.
  add('a', '2026-03-02', '2026-04-05T00:00:00.000Z');
  add('nisan', '2026-04-01', '2026-03-31T00:00:00.000Z');
  // Its day lies within the month, so only its unfinished state can keep it out.
  add('bekleyen', '2026-03-02', TEST_TIME, false);
  expect(
    analyses
      .listMevzuatBultenAnalizleri(repo.db, '2026-03-01', '2026-03-31')
      .map(({ baslik, bultenTarihi }) => [baslik, bultenTarihi]),
  ).toEqual([
    ['a', '2026-03-02'],
    ['b', '2026-03-31'],
  ]);
});

test('cards are counted by what users made of them; one that changed meanwhile is refused', () => {
  const repo = repoAt();
  const { analiz } = addAnalysis(repo);
  const card = (sira: number, tur: 'degisiklik' | 'elle', hedefNo: string | null) => ({
    analizId: analiz.id,
    sira,
    tur,
    bolumBasligi: '',
    bolumTuru: 'kanun' as const,
    atif: 'MADDE 1',
    kaynakMetin: '',
    hedefTur: 'kanun' as const,
    hedefNo,
  });
  const [first] = cards.ekleMevzuatKartlari(
    repo,
    [card(1, 'degisiklik', '193'), card(2, 'elle', null), card(3, 'degisiklik', '213')],
    WHY,
  );
  // Sends version 1 each time. The first call raises the card to 2, so the second one is refused.
  const review = () =>
    cards.incelenMevzuatKart(repo, first?.id ?? '', 1, { incelemeDurumu: 'not_alindi' }, WHY);
  expect(review().version).toBe(2);
  expect(review).toThrow(expect.objectContaining({ code: 'SURUM_CAKISMASI' }));
  const none = { toplam: 0, elle: 0, yeni: 0, incelendi: 0, notAlindi: 0, ilgisiz: 0, gorev: 0 };
  // `elle` is counted beside the states, not as one of them: the states give 2 new + 1 noted = 3,
  // and the card made by hand is also among the 2 new ones.
  expect(cards.mevzuatKartSayilari(repo.db, analiz.id)).toEqual({
    ...none,
    toplam: 3,
    elle: 1,
    yeni: 2,
    notAlindi: 1,
  });
  expect(cards.mevzuatKartSayilari(repo.db, 'yok')).toEqual(none);
  const [counted] = cards.maddeKartSayilari(repo.db);
  const onDay = (day = '') => cards.maddeKartSayilari(repo.db, day).map(({ hedefNo }) => hedefNo);
  // The card without a `hedefNo` is missing here, as there is no law to count it under.
  expect([onDay(counted?.sonTarih), onDay('2000-01-01')]).toEqual([['193', '213'], []]);
  // The later card comes first, and the one already reviewed is still listed.
  expect(cards.listMevzuatKartlariEtkiTaramasi(repo.db).map(({ hedefNo }) => hedefNo)).toEqual([
    '213',
    '193',
  ]);
});

test('a note belongs to its row; a recipient can be left out', () => {
  const repo = repoAt();
  const note = {
    hedefTuru: 'ozelge',
    hedefId: 'a',
    satirRef: 'r',
    metin: 'Bir',
    durum: 'not_alindi',
  } as const;
  const saved = kaydetMevzuatSatirNotu(repo, note, WHY);
  // Emptying a note keeps its row: the same id goes on to version 2 with a null text.
  const again = kaydetMevzuatSatirNotu(repo, { ...note, metin: null, durum: 'yok' }, WHY);
  expect(again).toMatchObject({ id: saved.id, version: 2, metin: null, durum: 'yok' });
  expect(() => kaydetMevzuatSatirNotu(repo, { ...note, beklenenSurum: 1 }, WHY)).toThrow(
    'Bu not siz açtıktan sonra değişti.',
  );

  const recipient = { ad: 'Deniz', eposta: 'a@example.com' };
  const { id } = kaydetMevzuatBultenAlicisi(repo, { ...recipient, aktif: true }, WHY);
  // Without an `id` this adds a second recipient, even with the same address; the next call has
  // the `id` and changes the first one.
  kaydetMevzuatBultenAlicisi(repo, { ...recipient, ad: 'Çınar', aktif: true }, WHY);
  kaydetMevzuatBultenAlicisi(repo, { ...recipient, id, aktif: false }, WHY);
  const names = (...options: [boolean?]) =>
    listMevzuatBultenAlicilari(repo.db, ...options).map(({ ad }) => ad);
  // Inactive recipients are listed by default; `false` leaves them out.
  expect([names(), names(false)]).toEqual([['Çınar', 'Deniz'], ['Çınar']]);
});

test('rulings are listed the newest first, those without a date last, and by their law', () => {
  const repo = repoAt();
  const facts = [
    { tarih: null },
    { tarih: '2024-01-01', kanunNo: '3065', kanunAdi: null },
    { tarih: '2025-01-01', kanunNo: '30', kanunAdi: 'OTUZ' },
    { tarih: '2023-01-01', kanunNo: '3065', kanunAdi: 'KDV KANUNU' },
  ];
  // The index becomes the number in the name, so 'Özelge 2' is the ruling of 2025.
  for (const [index, ruling] of facts.entries()) kaydetMevzuatSurumu(repo, testRuling(index, ruling), WHY);
  const names = (...filter: [Parameters<typeof listMevzuatOzelgeleri>[1]?]) =>
    listMevzuatOzelgeleri(repo.db, ...filter).map(({ ad }) => ad);
  expect(names()).toEqual(['Özelge 2', 'Özelge 1', 'Özelge 3', 'Özelge 0']);
  expect(names({ limit: 2, offset: 1 })).toEqual(['Özelge 1', 'Özelge 3']);
  // An end date also leaves out the ruling that has no date.
  expect(names({ bitis: '2024-12-31' })).toEqual(['Özelge 1', 'Özelge 3']);
  // A law number is matched whole: '30' doesn't bring the rulings of 3065. The text search then
  // narrows the two of 3065 down to one.
  expect([names({ kanunNo: '30' }), names({ kanunNo: '3065', fts: '"3"' })]).toEqual([
    ['Özelge 2'],
    ['Özelge 3'],
  ]);
  // Laws are sorted by value, as text would put '193' before '30'. The ruling given no law counts
  // under 193, which `testRuling` fills in. For 3065 the name comes from the older ruling, since
  // the newer one has none.
  expect(listOzelgeKanunlari(repo.db)).toEqual([
    { kanunNo: '30', kanunAdi: 'OTUZ', adet: 1 },
    { kanunNo: '193', kanunAdi: 'GELİR VERGİSİ KANUNU', adet: 1 },
    { kanunNo: '3065', kanunAdi: 'KDV KANUNU', adet: 2 },
  ]);
  const [newest] = listMevzuatOzelgeleri(repo.db);
  // An unknown version id is skipped, without an error or an empty entry.
  expect([...getMevzuatOzelgeMetinleri(repo.db, [newest?.surumId ?? '', 'yok']).values()]).toEqual([
    'Özelge 2 metni',
  ]);
});

test('a ruling that its source moved to another law is found there, though its text stayed', () => {
  const repo = repoAt();
  const read = (kanunNo: string, day: string) =>
    kaydetMevzuatSurumu(repo, testRuling(1, { kanunNo }, `${day}T08:00:00.000Z`), WHY).sonuc;
  const laws = () => listOzelgeKanunlari(repo.db).map(({ kanunNo }) => kanunNo);
  // The items of the array run from left to right, so `laws()` sees both reads. The second read
  // reports no change of text, yet the law moves from 213 to 193.
  expect([read('213', '2026-05-01'), read('193', '2026-06-01'), laws()]).toEqual([
    'yeni_belge',
    'degismedi',
    ['193'],
  ]);
  // An older copy says nothing of today.
  expect([read('213', '2026-05-02'), laws()]).toEqual(['degismedi', ['193']]);
});

test('a mapping is decided on when it comes into force; an impact moves on from new', () => {
  const repo = repoAt();
  const add = (hedefKod: string, durum: 'oneri' | 'gecerli') =>
    ekleMevzuatEsleme(
      repo,
      {
        kaynak: 'kullanici',
        durum,
        belgeTur: 'kanun',
        belgeNo: '193',
        maddeAnahtari: 'madde:40',
        hedefTur: 'parametre',
        hedefKod,
        hedefAd: hedefKod,
        dayanak: '',
      },
      WHY,
    );
  // Added as B, then A, so that the sorted list below can't pass by order of insertion.
  const [b, a] = [add('B', 'oneri'), add('A', 'gecerli')];
  expect([b.kararZamani, a.kararZamani]).toEqual([null, TEST_TIME]);
  const codes = (...states: [Parameters<typeof listMevzuatEslemeleri>[1]?]) =>
    listMevzuatEslemeleri(repo.db, ...states).map(({ hedefKod }) => hedefKod);
  expect([codes([]), codes(['gecerli'])]).toEqual([['A', 'B'], ['A']]);
  // B had no time of decision as a proposal and gets one now. Its version is 1, as nothing has
  // changed it since it was added.
  expect(kararMevzuatEsleme(repo, b.id, 1, 'gecerli', WHY).kararZamani).toBe(TEST_TIME);

  expect(mevzuatEtkiSayilari(repo.db).toplam).toBe(0);
  const { belgeTur, belgeNo, hedefTur, hedefKod, hedefAd } = a;
  const impact = ekleMevzuatEtki(
    repo,
    {
      etkiAnahtari: 'kart:1',
      eslemeId: a.id,
      kaynakTuru: 'kart',
      kaynakKimligi: '1',
      belgeTur,
      belgeNo,
      hedefTur,
      hedefKod,
      hedefAd,
      eslesmeDuzeyi: 'madde',
      ozet: '',
    },
    WHY,
  );
  // The one impact leaves `yeni` and is counted under its new state, so the total stays at 1.
  guncelleMevzuatEtki(repo, impact, 1, { durum: 'parametre_guncellendi' }, WHY);
  expect(mevzuatEtkiSayilari(repo.db)).toEqual({
    toplam: 1,
    yeni: 0,
    incelendi: 0,
    ilgisiz: 0,
    parametreGuncellendi: 1,
  });
});
