/*
 * Drives the mapping service through a signed-in user's calls, while cards, laws and parameters
 * are written straight to the database. Each test builds its own core, records changes of the law,
 * ties them to targets by mappings, and reads back impacts, marks, findings or calendar rows.
 * Calls within a test build on each other: versions returned by one are handed to the next, so
 * their order can't be changed freely.
 */
import { expect, test } from 'vitest';
import { TASDIK_TEBLIGI } from '#shared/mevzuat/kayit/karar-adlari.ts';
import { type RepoContext, saveWithHistory, systemContext } from '../../db/history/save.ts';
import { findings, legalParameters, mevzuatEslemeleri, taxCalendar } from '../../db/schema/index.ts';
import { olusturMevzuatAnaliz } from '../../db/stores/mevzuat/analyses.ts';
import { ekleMevzuatKartlari, type YeniMevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { taxDeadlinesBetween } from '../../db/stores/takvim/tax-calendar.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { tohumuYukle } from './seed.ts';

/**
 * Without an article a mapping or choice concerns the law as a whole.
 */
const LAW = { belgeTur: 'kanun', belgeNo: '5520', maddeTuru: null, maddeNo: null } as const;
/**
 * Blanks and the small letter are part of the case: the stored key is expected to be “madde:32/C”.
 */
const ARTICLE = { ...LAW, maddeTuru: 'madde', maddeNo: '32 / c' } as const;
const GEREKCE = 'Deneme eşlemesi';

/**
 * Two codes begin with AKV_ and rest on article 32/C; KV_ORANI rests on 32/1 and lies outside the
 * pattern AKV_*. The counts in the tests follow from this.
 */
async function world() {
  const core = await testCore();
  const { db } = core.database;
  const repo = systemContext(db, TEST_TIME);
  const user = await core.signedIn('sahip');
  for (const code of ['AKV_ORANI', 'AKV_MUAF_DONEM', 'KV_ORANI'])
    addParameter(repo, code, code === 'KV_ORANI' ? 'KVK md. 32/1' : 'KVK md. 32/C');
  return { core, db, repo, user };
}

/**
 * The first day, 2026-01-01, matters to tests that enter later values: it decides which value was
 * in force when a change was found.
 */
const addParameter = (repo: RepoContext, code: string, basis: string) =>
  saveWithHistory(
    legalParameters,
    {
      code,
      basis,
      name: `${code} adı`,
      value: '0.1',
      validFrom: '2026-01-01',
      category: 'kurumlar_vergisi',
      valueType: 'oran',
      enteredBy: '',
      status: 'onayli',
    },
    repo,
  );

/**
 * Each call makes an analysis of its own and numbers its cards from 1. The given fields are spread
 * last, so a test states just what differs from a plain change of law 5520.
 */
function addCards(repo: RepoContext, ...cards: Partial<YeniMevzuatKarti>[]) {
  const { analiz } = olusturMevzuatAnaliz(
    repo,
    {
      kaynakTuru: 'fihrist',
      baslik: 'Sayı',
      gazeteTarihi: '2026-01-15',
      erisimTarihi: TEST_TIME,
      girdiJson: '{}',
      ayristiriciSurumu: '1',
      programSurumu: '1',
      parcalar: [],
    },
    GEREKCE,
  );
  const known = { bolumBasligi: 'Kanun', bolumTuru: 'kanun', atif: 'MADDE 1', kaynakMetin: 'Metin' };
  return ekleMevzuatKartlari(
    repo,
    cards.map((card, index) => ({
      ...known,
      analizId: analiz.id,
      sira: index + 1,
      tur: 'degisiklik',
      hedefTur: 'kanun',
      hedefNo: '5520',
      hedefAd: 'Kurumlar Vergisi Kanunu',
      islem: 'ibare_degistirme',
      ...card,
    })),
    GEREKCE,
  );
}

// Only two of the four cards count here. The first names the mapped article, and the last names
// none and so is matched by document; article 32 isn't 32/C, and the third card was judged
// irrelevant.
test('a change of a mapped article reaches each value once, with its finding, its mark and its day', async () => {
  const { core, db, repo, user } = await world();
  addCards(
    repo,
    { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2026-03-01' },
    { maddeAnahtari: 'madde:32' },
    { maddeAnahtari: 'madde:32/C', incelemeDurumu: 'ilgisiz' },
    { maddeAnahtari: null, tur: 'elle', islem: null },
  );
  // The pattern is tied to the article at once and finds the cards recorded before it, without a
  // separate scan.
  const added = await user.call('mevzuat.eslemeEkle', {
    ...ARTICLE,
    hedefTur: 'parametre',
    hedefKod: ' AKV_* ',
    gerekce: GEREKCE,
  });
  expect(added).toMatchObject({
    maddeAnahtari: 'madde:32/C',
    maddeEtiketi: 'Madde 32/C',
    durum: 'gecerli',
    hedefAd: 'AKV_* yasal parametreleri (2 kod)',
    hedefKodlari: ['AKV_MUAF_DONEM', 'AKV_ORANI'],
  });

  const { etkiler } = await user.call('mevzuat.eslemeEtki', { etkiDurumu: 'bekleyen' });
  const seen = etkiler.map(({ hedefKod, eslesmeDuzeyi, islemAdi }) => [hedefKod, eslesmeDuzeyi, islemAdi]);
  // Two codes times two cards give four impacts. The rows are sorted on both sides because their
  // order isn't what is tested.
  expect(seen.sort()).toEqual([
    ['AKV_MUAF_DONEM', 'belge', 'Elle incelenecek'],
    ['AKV_MUAF_DONEM', 'madde', 'İbare değiştirme'],
    ['AKV_ORANI', 'belge', 'Elle incelenecek'],
    ['AKV_ORANI', 'madde', 'İbare değiştirme'],
  ]);
  // Leaves the two impacts of the card dated 2026-03-01, one for each code.
  const dated = etkiler.filter(({ yururlukTarihi }) => yururlukTarihi);
  expect(dated.find(({ hedefKod }) => hedefKod === 'AKV_ORANI')).toMatchObject({
    ozet: '5520 sayılı Kanun madde 32/C değişti (ibare değiştirme); bu değişiklik yasal parametre “AKV_ORANI” öğesini etkileyebilir. Değer kendiliğinden değişmedi; resmî metni okuyup doğrulayın.',
    hedefAd: 'AKV_ORANI adı',
  });
  const open = () =>
    db
      .select()
      .from(findings)
      .all()
      .filter(({ status }) => status === 'acik').length;
  // One open finding for each of the four impacts.
  expect(open()).toBe(4);

  // A scan over the same changes adds nothing; a new code of the family gets its own.
  expect(await user.call('mevzuat.etkiTara', {})).toMatchObject({
    yeniEtki: 0,
    taranan: { kart: 4, belge: 0 },
  });
  // The pattern is resolved anew in each scan, so the added code is covered without touching the
  // mapping. Both matching cards reach it, which makes two new impacts and six open findings.
  addParameter(repo, 'AKV_YENI', 'KVK md. 32/C');
  expect(await user.call('mevzuat.etkiTara', {})).toMatchObject({ yeniEtki: 2 });

  const chosen = dated.map(({ id: etkiId, surum }) => ({ etkiId, surum }));
  const all = etkiler.map(({ id: etkiId, surum }) => ({ etkiId, surum }));
  // These four come from two cards, and a reminder can stand for only one change.
  await expect(user.call('mevzuat.etkiTakvimeEkle', { etkiler: all })).rejects.toThrow(
    'Takvime tek seferde aynı değişikliğin etkileri eklenebilir.',
  );
  // Both remaining impacts belong to the card without a date, so they pass the check for a single
  // change and fail at the missing day.
  const dateless = all.filter(({ etkiId }) => !chosen.some((one) => one.etkiId === etkiId));
  await expect(user.call('mevzuat.etkiTakvimeEkle', { etkiler: dateless })).rejects.toThrow(
    'yürürlük tarihi kartta yazılı değil',
  );
  const due = await user.call('mevzuat.etkiTakvimeEkle', { etkiler: chosen });
  expect(due).toMatchObject({ tarih: '2026-03-01', yeniSatir: true });
  expect(db.select().from(taxCalendar).all()).toMatchObject([
    { id: due.takvimId, title: 'Yürürlük: 5520 sayılı Kanun madde 32/C', source: 'manuel' },
  ]);
  // Entered for a wrong day it moves.
  const again = chosen.map(({ etkiId, surum }) => ({ etkiId, surum: surum + 1 }));
  // The versions are one higher because the first entry wrote each impact once. The row keeps its
  // id, so the reminder was moved and not added a second time.
  await user.call('mevzuat.etkiTakvimeEkle', { etkiler: again, tarih: '2026-03-11' });
  expect(db.select().from(taxCalendar).all()).toMatchObject([{ id: due.takvimId, dueDate: '2026-03-11' }]);
  // Nothing is to be paid on that day.
  expect(taxDeadlinesBetween(db, '2026-02-01', '2026-03-31').deadlines).toEqual([]);

  const marks = () => user.call('mevzuat.parametreIsaretleri', {});
  // The count is of changes, not of impacts: each code is reached by the dated card and by the
  // undated one.
  expect((await marks()).isaretler.map(({ kod, etkiSayisi }) => [kod, etkiSayisi])).toEqual([
    ['AKV_MUAF_DONEM', 2],
    ['AKV_ORANI', 2],
    ['AKV_YENI', 2],
  ]);
  // A user's new value settles what the law changed about it.
  await user.call('uyum.parametreDuzenle', {
    code: 'AKV_ORANI',
    value: '0,12',
    validFrom: '2026-03-01',
    reason: 'Kanun değişti',
  });
  // The dated change begins on the new value's first day, which is enough to settle it; the
  // undated one is judged by the day it was found.
  expect((await marks()).isaretler.map(({ kod }) => kod)).toEqual(['AKV_MUAF_DONEM', 'AKV_YENI']);
  // Six were open, and the two of AKV_ORANI are closed.
  expect(open()).toBe(4);

  // A review whose second record is stale leaves the first one as it was.
  const [first, second] = (await user.call('mevzuat.eslemeEtki', { etkiDurumu: 'bekleyen' })).etkiler;
  // Takes the version just read and can shift it by one, to send one that doesn't match.
  const pick = (impact = first, by = 0) => ({ etkiId: impact?.id ?? '', surum: (impact?.surum ?? 0) + by });
  // The first impact has the right version and would be written before the second fails, so the
  // unchanged count below shows that its write was undone.
  await expect(
    user.call('mevzuat.etkiGuncelle', { etkiler: [pick(), pick(second, 1)], durum: 'ilgisiz' }),
  ).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  expect(open()).toBe(4);
  await user.call('mevzuat.etkiGuncelle', { etkiler: [pick()], durum: 'ilgisiz', kullaniciNotu: 'Okundu' });
  expect(open()).toBe(3);
  await user.call('uyum.parametreEkle', {
    code: 'AKV_MUAF_DONEM',
    name: 'Muaf dönem',
    category: 'vergi',
    valueType: 'oran',
    value: '0,2',
    validFrom: '2026-03-01',
    basis: 'KVK md. 32/C',
  });
  // Adding a further value under a known code settles its changes in the same way as editing one,
  // so only the code without a new value keeps its mark.
  expect((await marks()).isaretler.map(({ kod }) => kod)).toEqual(['AKV_YENI']);
  const { scheduler } = core.yonetim;
  expect(await scheduler.runNow('mevzuat.etki-tarama')).toMatchObject({ status: 'atlandi' });
});

// A law stored twice with different texts is a source of impacts as well, without any card.
test('a new version of a stored law names the articles that it changed', async () => {
  const { repo, user } = await world();
  // Article 1 reads the same in both versions; the other seven differ.
  const articles = (text: string) =>
    Object.fromEntries(
      Array.from({ length: 8 }, (_, index) => [`madde:${index + 1}`, index ? text : 'Aynı']),
    );
  storeLaw(repo, '5520', articles('Eski'), { ad: 'Kurumlar Vergisi Kanunu' });
  const target = { hedefTur: 'ekran', hedefKod: '/uyum/hesap', gerekce: GEREKCE } as const;
  // Three mappings to one screen: the whole law, an article that changes and one that doesn't.
  await user.call('mevzuat.eslemeEkle', { ...LAW, ...target });
  await user.call('mevzuat.eslemeEkle', { ...LAW, ...target, maddeTuru: 'madde', maddeNo: '3' });
  await user.call('mevzuat.eslemeEkle', { ...LAW, ...target, maddeTuru: 'madde', maddeNo: '1' });
  // A first version has nothing to be compared with.
  expect((await user.call('mevzuat.eslemeEtki', {})).etkiler).toEqual([]);

  storeLaw(repo, '5520', articles('Yeni'), { ad: 'Kurumlar Vergisi Kanunu' });
  // The mapping of article 1 stays without an impact, so three mappings give two.
  expect(await user.call('mevzuat.etkiTara', {})).toMatchObject({ yeniEtki: 2, taranan: { belge: 1 } });
  const { etkiler } = await user.call('mevzuat.eslemeEtki', {});
  // The label for the whole law names five of the seven changed articles and counts the remaining
  // two. Having several articles, it has no key.
  expect(etkiler.map(({ maddeAnahtari, maddeEtiketi }) => [maddeAnahtari, maddeEtiketi]).sort()).toEqual([
    [null, 'Madde 2, Madde 3, Madde 4, Madde 5, Madde 6 ve 2 madde daha'],
    ['madde:3', 'Madde 3'],
  ]);
});

test('a suggestion works only once it is approved, and a rejected one is not made again', async () => {
  const { db, repo, user } = await world();
  addCards(repo, { maddeAnahtari: 'madde:32' });
  // One suggestion for each of the three parameters, since each basis cites an article.
  expect(await user.call('mevzuat.eslemeOneriUret', {})).toMatchObject({ eklenen: 3, toplamOneri: 3 });
  const list = async () => (await user.call('mevzuat.eslemeEtki', {})).eslemeler;
  // Reads the list anew each time, so that a decision carries the mapping's current version.
  const decide = async (hedefKod: string, karar: 'onayla' | 'reddet' | 'pasifle' | 'etkinlestir') => {
    const found = (await list()).find((mapping) => mapping.hedefKod === hedefKod);
    return user.call('mevzuat.eslemeKarar', { eslemeId: found?.id ?? '', surum: found?.surum ?? 1, karar });
  };
  expect((await user.call('mevzuat.eslemeEtki', {})).etkiler).toHaveLength(0);
  await decide('KV_ORANI', 'onayla');
  // The approval itself runs the scan. KV_ORANI rests on 32/1, a paragraph of article 32, and so
  // meets the card, which names that article.
  expect((await user.call('mevzuat.eslemeEtki', {})).etkiler).toHaveLength(1);
  await decide('AKV_ORANI', 'reddet');
  await expect(decide('AKV_ORANI', 'onayla')).rejects.toThrow('Bu eşlemenin durumu “Reddedildi”.');
  expect(await user.call('mevzuat.eslemeOneriUret', {})).toMatchObject({ eklenen: 0 });
  const again = { hedefTur: 'parametre', hedefKod: 'AKV_ORANI', gerekce: GEREKCE } as const;
  // The typed article and code come to the same identity as the rejected suggestion, so a manual
  // entry is no way around the rejection.
  await expect(user.call('mevzuat.eslemeEkle', { ...ARTICLE, ...again })).rejects.toThrow(
    'Bu eşleme zaten var (durumu: Reddedildi).',
  );
  expect(db.select().from(mevzuatEslemeleri).all()).toHaveLength(3);
});

// Each row spoils one part of an otherwise valid entry: a number without a kind of article, a
// letter as number, a pattern cut before the underscore, a pattern that covers no known code, an
// unknown target, and a screen without the leading slash.
test.each([
  [{ maddeNo: '32' }, 'maddeNo'],
  [{ maddeTuru: 'madde', maddeNo: 'c' }, 'maddeNo'],
  [{ hedefKod: 'AK*' }, 'hedefKod'],
  [{ hedefKod: 'XYZ_*' }, 'hedefKod'],
  [{ hedefTur: 'teblig49', hedefKod: 'zz' }, 'hedefKod'],
  [{ hedefTur: 'ekran', hedefKod: 'uyum' }, 'hedefKod'],
] as const)('a mapping to %o is refused at its field', async (given, path) => {
  const { user } = await world();
  // The given part is spread last, so it replaces the valid one.
  const input = { ...LAW, hedefTur: 'parametre', hedefKod: 'KV_ORANI', gerekce: GEREKCE, ...given } as const;
  await expect(user.call('mevzuat.eslemeEkle', input)).rejects.toMatchObject({
    details: { issues: [expect.objectContaining({ path })] },
  });
});

// Article 32/C is both mapped and followed, yet appears as one row whose source is “ikisi”.
test('mappings and choices of one article are one row; what is taken off the list can return', async () => {
  const { repo, user } = await world();
  addCards(repo, { maddeAnahtari: 'madde:32/C' }, { maddeAnahtari: 'madde:9' });
  await user.call('mevzuat.eslemeEkle', {
    ...ARTICLE,
    hedefTur: 'parametre',
    hedefKod: 'AKV_ORANI',
    gerekce: GEREKCE,
  });
  await user.call('mevzuat.izlemeEkle', ARTICLE);
  await user.call('mevzuat.izlemeEkle', LAW);
  expect((await user.call('mevzuat.izlemeEkle', LAW)).ileti).toBe(
    '5520 sayılı Kanun zaten izleme listenizde.',
  );
  const rows = async (pasifleriGoster = false) =>
    (await user.call('mevzuat.izleme', { pasifleriGoster })).satirlar;
  const [law, article] = await rows();
  // The law's row takes in the cards of all its articles, hence 2, while the row of the article
  // counts only its own. The open impact appears in both.
  expect([law, article]).toMatchObject([
    { ad: '5520 sayılı Kanun', kaynak: 'kullanici', kartSayisi: 2, acikEtki: 1, sonKartTarihi: '2026-01-15' },
    { ad: '5520 sayılı Kanun madde 32/C', kaynak: 'ikisi', kartSayisi: 1, acikEtki: 1, hedefSayisi: 1 },
  ]);
  const { id: secimId = '', surum = 0 } = law?.secim ?? {};
  // Taking the law off the list hides its row but keeps the choice, which the next two reads tell
  // apart.
  await user.call('mevzuat.izlemeDurum', { secimId, surum, durum: 'pasif' });
  expect(await rows()).toHaveLength(1);
  expect(await rows(true)).toHaveLength(2);
  expect((await user.call('mevzuat.izlemeEkle', LAW)).ileti).toContain('yeniden izleme listenize alındı');
  // The same id shows that the old choice was revived instead of a second one being written.
  expect((await rows())[0]?.secim?.id).toBe(secimId);
});

test('a built-in mapping that was deactivated stays so at later starts', async () => {
  const { core, user } = await world();
  const first = tohumuYukle(core.database, TEST_TIME);
  // Holds only if the list names no pair twice, as the table has no mappings yet.
  expect(first.eklenen).toBe(first.toplam);
  const [mapping] = (await user.call('mevzuat.eslemeEtki', {})).eslemeler;
  const { id: eslemeId = '', surum = 0 } = mapping ?? {};
  await user.call('mevzuat.eslemeKarar', { eslemeId, surum, karar: 'pasifle' });
  // The deactivated mapping's key still counts as known, so nothing is added and its state isn't
  // touched.
  expect(tohumuYukle(core.database, TEST_TIME)).toEqual({ ...first, eklenen: 0 });
  const after = (await user.call('mevzuat.eslemeEtki', {})).eslemeler;
  expect(after.find(({ id }) => id === eslemeId)?.durum).toBe('pasif');
});

// Two things can close an impact here, the judgement of the card and the state of the mapping. It
// opens again only when neither stands against it.
test('an irrelevant change and a mapping that is off close their impacts until that is taken back', async () => {
  const { db, repo, user } = await world();
  const [card] = addCards(repo, { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2026-03-01' });
  const mapping = await user.call('mevzuat.eslemeEkle', {
    ...ARTICLE,
    hedefTur: 'parametre',
    hedefKod: 'AKV_*',
    gerekce: GEREKCE,
  });
  // Scans before it counts, so the numbers also show that a scan doesn't reopen what was closed.
  // It returns marked codes first, then open findings.
  const open = async () => {
    await user.call('mevzuat.etkiTara', {});
    const { isaretler } = await user.call('mevzuat.parametreIsaretleri', {});
    const told = db.select().from(findings).all();
    return [isaretler.length, told.filter(({ status }) => status === 'acik').length];
  };
  const judge = async (incelemeDurumu: 'ilgisiz' | 'yeni', surum: number) =>
    user.call('mevzuat.kartIncele', { kartId: card?.id ?? '', surum, incelemeDurumu });
  // One card and a pattern that covers two codes.
  expect(await open()).toEqual([2, 2]);
  // What a user has settled himself stays so.
  const [settled] = (await user.call('mevzuat.eslemeEtki', {})).etkiler;
  const seen = [{ etkiId: settled?.id ?? '', surum: settled?.surum ?? 0 }];
  // One of the two is settled by hand, which leaves one that can come back later.
  await user.call('mevzuat.etkiGuncelle', { etkiler: seen, durum: 'parametre_guncellendi' });
  await judge('ilgisiz', 1);
  expect(await open()).toEqual([0, 0]);
  expect((await user.call('mevzuat.izleme', { pasifleriGoster: false })).sayilar.yildizli).toBe(0);
  const off = await user.call('mevzuat.eslemeKarar', {
    eslemeId: mapping.id,
    surum: mapping.surum,
    karar: 'pasifle',
  });
  // The card counts again, but the mapping was switched off meanwhile, so both numbers stay at 0.
  // The card's version is 2 after the first judgement.
  await judge('yeni', 2);
  expect(await open()).toEqual([0, 0]);
  await user.call('mevzuat.eslemeKarar', { eslemeId: off.id, surum: off.surum, karar: 'etkinlestir' });
  // One and not two: the impact that the user settled isn't opened again.
  expect(await open()).toEqual([1, 1]);
});

// The mappings come from the built-in list here, so a change to that list can break this test.
test('a decision that sets rates marks the values that rest on it', async () => {
  const { core, repo, user } = await world();
  for (const code of [
    'TEBLIG49_ESIK_KALEM',
    'KDV_ORANI_GENEL',
    'STOPAJ_KIRA',
    'STOPAJ_KAR_PAYI',
    'STOPAJ_MEVDUAT_TL_6AY',
  ])
    addParameter(repo, code, '');
  tohumuYukle(core.database, TEST_TIME);
  // Three texts: one names its article, one is left for manual reading without an article, and the
  // last is a communiqué.
  addCards(repo, { hedefTur: 'diger', hedefNo: '2007/13033', maddeAnahtari: 'madde:1' });
  addCards(repo, { hedefTur: 'diger', hedefNo: '2009/14592', maddeAnahtari: null, tur: 'elle' });
  addCards(repo, { hedefTur: 'teblig', hedefNo: TASDIK_TEBLIGI, maddeAnahtari: 'madde:8' });
  await user.call('mevzuat.etkiTara', {});
  const { isaretler } = await user.call('mevzuat.parametreIsaretleri', {});
  // Allows further codes, which is why the one that must not be marked needs a check of its own.
  expect(isaretler.map(({ kod }) => kod).sort()).toEqual(
    expect.arrayContaining(['KDV_ORANI_GENEL', 'STOPAJ_KAR_PAYI', 'STOPAJ_KIRA', 'TEBLIG49_ESIK_KALEM']),
  );
  // The code shares its prefix with two that are marked, so a target as wide as STOPAJ_* for these
  // texts would fail here.
  expect(isaretler.map(({ kod }) => kod)).not.toContain('STOPAJ_MEVDUAT_TL_6AY');
});

// The last two cards take effect on 2025-06-01, but their notes apply them to the whole of 2025,
// once by a date and once by naming the year. For them the first day is therefore 2025-01-01.
test('a new value settles only what the law had changed by its first day', async () => {
  const { repo, user } = await world();
  addCards(
    repo,
    { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2026-03-01' },
    { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2027-01-01' },
    { maddeAnahtari: 'madde:32/C' },
    ...[
      '1/1/2025 tarihinden itibaren elde edilen kazançlara uygulanmak üzere yayımı tarihinde',
      '2025 yılı vergilendirme dönemi kazançlarına uygulanmak üzere yayımı tarihinde',
    ].map((yururlukNotu) => ({ maddeAnahtari: 'madde:32/C', yururlukTarihi: '2025-06-01', yururlukNotu })),
  );
  await user.call('mevzuat.eslemeEkle', {
    ...ARTICLE,
    hedefTur: 'parametre',
    hedefKod: 'AKV_ORANI',
    gerekce: GEREKCE,
  });
  // The steps add up, since what one value settles stays settled for the next; they run from the
  // earliest day to the latest for that reason. Sorting compares as text, which puts null after
  // the dates.
  const openAfter = async (validFrom: string) => {
    await user.call('uyum.parametreDuzenle', {
      code: 'AKV_ORANI',
      value: '0,12',
      validFrom,
      reason: GEREKCE,
    });
    const { etkiler } = await user.call('mevzuat.eslemeEtki', { etkiDurumu: 'bekleyen' });
    return etkiler.map(({ yururlukTarihi }) => yururlukTarihi).sort();
  };
  // A value of former years has nothing to do with what was found changed today.
  const later = ['2026-03-01', '2027-01-01', null];
  // Nothing is settled: every known first day is after 2020-01-01, and on the day the undated
  // change was found another value was in force.
  expect(await openAfter('2020-01-01')).toEqual(['2025-06-01', '2025-06-01', ...later]);
  // Both changes that reach back to 2025-01-01 are settled, although they took effect only in
  // June.
  expect(await openAfter('2025-01-01')).toEqual(later);
  // The change of that very day and the undated one go; the one of 2027-01-01 is still to come for
  // this value.
  expect(await openAfter('2026-03-01')).toEqual(['2027-01-01']);
});

// A letter after the number may belong to the article or to a part of it. In law 3065, 20/A is
// stored as an article of its own, so “20/a” means that; there is no 13/D, so “13/d” falls back to
// article 13.
test.each([
  ['213', 'mukerrer', '298/A', 'mukerrer:298'],
  ['3065', 'madde', '13/d', 'madde:13'],
  ['3065', 'madde', '20/a', 'madde:20/A'],
  ['5520', 'madde', '32A', 'madde:32/A'],
] as const)('to follow %s %s %s is to follow %s', async (belgeNo, maddeTuru, maddeNo, key) => {
  const { repo, user } = await world();
  storeLaw(repo, '3065', { 'madde:13': 'Metin', 'madde:20': 'Metin', 'madde:20/A': 'Metin' });
  addCards(repo, { hedefNo: belgeNo, maddeAnahtari: key });
  await user.call('mevzuat.izlemeEkle', { belgeTur: 'kanun', belgeNo, maddeTuru, maddeNo });
  const { satirlar } = await user.call('mevzuat.izleme', { pasifleriGoster: false });
  // The card was recorded under the expected key, so a count of 1 shows that the choice and the
  // change meet.
  expect(satirlar).toMatchObject([{ maddeAnahtari: key, kartSayisi: 1, yildizli: true }]);
});

// The clock is set to the end of 2026, while the calculation is as of 2026-03-02. Whether a new
// value touches it depends on that day, not on the clock.
test('a recomputation names no change of the law that begins after the value that it explains', async () => {
  const core = await testCore({ seeded: true, now: '2026-12-28T09:00:00.000Z' });
  const user = await core.signedIn('sahip');
  const reason = 'Oran değişti';
  const stopaj = { mode: 'defter', bucket: 'tl_6ay' };
  const input = {
    principalMinor: 100_000_00,
    rate: '0.4',
    rateUnit: 'yillik',
    term: '1',
    termUnit: 'yil',
    stopaj,
  };
  const { id: calculationId } = await user.call('hesap.kaydet', {
    title: 'Mevduat',
    asOf: '2026-03-02',
    request: { kind: 'basit_faiz', input },
  });
  const hedefKod = 'STOPAJ_MEVDUAT_TL_6AY';
  const repo = systemContext(core.database.db, TEST_TIME);
  await user.call('mevzuat.eslemeEkle', { ...ARTICLE, hedefTur: 'parametre', hedefKod, gerekce: GEREKCE });
  // Enters a value, recomputes the saved calculation and lists, for each parameter that differs,
  // the day of the change of law that is given as its reason.
  const explainedBy = async (validFrom: string, value: string) => {
    await user.call('uyum.parametreDuzenle', { code: hedefKod, value, validFrom, reason });
    const { diff } = await user.call('uyum.hesapYenidenHesapla', { calculationId, reason });
    return diff.parameters.map(({ kind, mevzuatGerekcesi }) => [kind, mevzuatGerekcesi?.yururlukTarihi]);
  };
  addCards(repo, { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2027-01-01' });
  await user.call('mevzuat.etkiTara', {});
  // A value that starts in 2027 isn't used as of 2026-03-02, so no parameter differs.
  expect(await explainedBy('2027-01-01', '0,25')).toEqual([]);
  // The replaced value drops out and the new one comes in. The only recorded change begins on
  // 2027-01-01, after 2026-02-01, and so isn't offered as a reason.
  expect(await explainedBy('2026-02-01', '0,2')).toEqual([
    ['kalkti', undefined],
    ['eklendi', undefined],
  ]);
  addCards(repo, { maddeAnahtari: 'madde:32/C', yururlukTarihi: '2026-03-01' });
  await user.call('mevzuat.etkiTara', {});
  // Now a change begins on the value's own first day, which is just early enough. Only the added
  // value carries it; the one that dropped out began before it.
  expect(await explainedBy('2026-03-01', '0,15')).toEqual([
    ['kalkti', undefined],
    ['eklendi', '2026-03-01'],
  ]);
});
