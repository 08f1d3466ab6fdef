/*
 * Runs Gazette analyses through the router of a test core, from the start of a run to the
 * bulletin, the review of cards and the assessment. Page downloads and PDF text come from hooks.
 * The shared setup stores one issue of 15 January 2026 with an item for each given page, and
 * returns helpers that start an analysis and wait until none is open. Pages are looked up at each
 * request, so a test can exchange one between two runs. Retries, repeated changes, earlier
 * wordings, interruptions and picked files are all checked through what a user would get back.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MEVZUAT_ANALIZ_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { systemContext } from '../../db/history/save.ts';
import { kaydetMevzuatGazeteSayisi } from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { resumeBackgroundWork, stopBackgroundWork } from '../../runtime/background-work.ts';
import { type Answer, sourceFetch } from '../../testing/legislation-sources.ts';
import { TEST_TIME, testCore, testFolder } from '../../testing/test-core.ts';
import { storeLaw, testLaw } from '../../testing/test-legislation.ts';
import { bultenKur } from '../bulten/bulletin.ts';
import { setMevzuatKancalari } from '../runtime.ts';

/**
 * The issue's folder; the keys of the pages given to gazette are file names inside it.
 */
const SITE = 'https://www.resmigazete.gov.tr/eskiler/2026/01';
/** A law whose provisions are given, as an item of the Gazette. */
const page = (no: number, ...provisions: string[]) =>
  [
    '15 Ocak 2026 PERŞEMBE',
    'Resmî Gazete',
    'Sayı : 33139',
    'KANUN',
    'BAZI KANUNLARDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN',
    `Kanun No. ${no} Kabul Tarihi: 13/1/2026`,
    ...provisions.map((text, index) => `MADDE ${index + 1}- ${text}`),
    `MADDE ${provisions.length + 1}- Bu Kanun yayımı tarihinde yürürlüğe girer.`,
  ]
    .map((line) => `<p>${line}</p>`)
    .join('');
/**
 * Changes %25 to %30 in article 32 of law 5520. The stored wordings and the explanations further
 * down depend on these two numbers.
 */
const RATE =
  '5520 sayılı Kurumlar Vergisi Kanununun 32 nci maddesinin birinci fıkrasında yer alan “%25” ibaresi “%30” şeklinde değiştirilmiştir.';
/**
 * Tests exchange the 21 to repeal another article. It occurs once in the sentence, so replace hits
 * the article number.
 */
const REPEAL = '193 sayılı Gelir Vergisi Kanununun 21 inci maddesi yürürlükten kaldırılmıştır.';

async function gazette(pages: Record<string, Answer>) {
  const core = await testCore();
  const { db } = core.database;
  const user = await core.signedIn('sahip');
  const repo = systemContext(db, TEST_TIME);
  // Cutting off the folder and its slash leaves the file name as the key. The lookup happens at
  // each request, so a later assignment to pages changes the next answer; a page given as 503
  // makes its heading fail.
  const { fetchImpl, asked } = sourceFetch((address) => pages[address.slice(SITE.length + 1)]);
  setMevzuatKancalari(core.router, { fetchImpl });
  // Keys such as these keep the order in which they were written, so the first page becomes item
  // 1. The numbers passed to start count from 1 in the same way.
  const ogeler = Object.keys(pages).map((file, index) => ({
    sira: index + 1,
    bolum: 'YASAMA BÖLÜMÜ',
    altBaslik: 'KANUN',
    tur: 'kanun',
    baslik: `Kanun ${index + 1}`,
    url: `${SITE}/${file}`,
  }));
  const issue = { tarih: '2026-01-15', sayi: 33139 };
  kaydetMevzuatGazeteSayisi(
    repo,
    {
      ...issue,
      mukerrer: 0,
      kaynakUrl: SITE,
      sha256: 'a',
      ogeSayisi: ogeler.length,
      fihristJson: JSON.stringify({ ogeler }),
      erisimTarihi: TEST_TIME,
    },
    'Deneme',
  );
  // Waits until no analysis at all is open, not just the named one, so a run queued earlier has
  // ended as well. Yielding through setImmediate between the calls lets the background work
  // advance.
  async function ended(analizId: string | null) {
    while ((await user.call('mevzuat.analizIlerleme', {})).acikAnalizler.length)
      await new Promise(setImmediate);
    return user.call('mevzuat.analizDetay', { analizId: analizId ?? '' });
  }
  // Answers as soon as the analysis is queued; a test that needs the cards has to wait with ended.
  const start = (...ogeSirasi: number[]) =>
    user.call('mevzuat.analizBaslat', { kaynak: 'fihrist', ...issue, ogeSirasi });
  return { core, db, user, repo, pages, asked, ended, start };
}

test('headings of a day become cards; one that could not be read is tried again', async () => {
  const { user, pages, ended, start, asked } = await gazette({
    '20260115-1.htm': page(7600, RATE),
    '20260115-2.htm': 503,
    '20260115-3.htm': page(7601, REPEAL, 'Bu hüküm hiçbir kalıba uymaz ve elle okunur, değişiklik getirir.'),
  });
  const { analizId, ileti } = await start(1, 2, 3);
  expect(ileti).toMatch(/^Analiz kuyruğa alındı \(Günün fihristi\)\./);
  // Asking for the same headings while the run is open gives back its id instead of a second
  // analysis.
  expect(await start(1, 2, 3)).toMatchObject({ analizId, ileti: expect.stringContaining('zaten sürüyor') });

  const first = await ended(analizId);
  // One unreadable heading does not fail the run: it ends as 'tamam' at 100 percent, with a failed
  // part and a warning.
  expect(first.analiz).toMatchObject({ durum: 'tamam', ilerleme: 100, gazeteSayisi: '33139', yeniSayisi: 3 });
  expect(first.parcalar.map(({ durum }) => durum)).toEqual(['tamam', 'hata', 'tamam']);
  expect(first.uyarilar).toEqual([expect.stringMatching(/^Okunamayan başlık — Kanun 2: Kaynak site/)]);
  // Numbers run on across headings: card 1 comes from the first page, cards 2 and 3 from the
  // third. The last provision names no law itself, yet its card points to 193, the law of the
  // provision before it.
  expect(first.kartlar.map(({ sira, tur, hedef }) => [sira, tur, hedef?.no])).toEqual([
    [1, 'degisiklik', '5520'],
    [2, 'degisiklik', '193'],
    [3, 'elle', '193'],
  ]);
  expect(first.eksikBelgeler.map(({ no }) => no)).toEqual(['5520', '193']);
  const { sayi } = await user.call('mevzuat.bugun', {});
  // The failed heading carries no analysis id, unlike its two neighbours.
  expect(sayi?.ogeler.map((item) => item.analizId)).toEqual([analizId, null, analizId]);

  // The page can be read from now on. Emptying asked makes the later count cover the retry alone,
  // which must download one page and leave the finished headings be.
  pages['20260115-2.htm'] = page(7602, REPEAL.replace('21', '22'));
  asked.length = 0;
  expect(await user.call('mevzuat.analizSurdur', { analizId: analizId ?? '' })).toEqual({
    ileti: 'Analiz kaldığı yerden sürdürülüyor; hata veren 1 parça yeniden denenecek.',
  });
  const second = await ended(analizId);
  expect(asked).toHaveLength(1);
  expect(second.uyarilar).toEqual([]);
  // The new card is numbered after the existing ones although its heading is the second, so cards
  // made earlier keep their numbers.
  expect(second.kartlar.map(({ sira, konumEtiketi }) => [sira, konumEtiketi]).at(-1)).toEqual([
    4,
    'Madde 22',
  ]);
  expect(second.bolumler.map(({ sira }) => sira)).toEqual([1, 2, 3]);
  // The digest covers the parts that were read, so a part gained by the retry has to change it.
  expect(second.kunye.belgeSha256).not.toBe(first.kunye.belgeSha256);
  await expect(user.call('mevzuat.analizSurdur', { analizId: analizId ?? '' })).rejects.toThrow(
    'zaten tamamlanmış',
  );
});

test('a bulletin names the heading whose analysis could read nothing, until another one has read it', async () => {
  const { db, pages, ended, start } = await gazette({
    '20260115-1.htm': 503,
    '20260115-2.htm': page(7601, REPEAL),
  });
  await ended((await start(1)).analizId);
  await ended((await start(2)).analizId);
  // The two runs belong to one issue, so the bulletin counts one Gazette and one card, and names
  // the heading that gave nothing.
  expect(bultenKur(db, '2026-01')).toMatchObject({
    sayilar: { gazete: 1, kart: 1 },
    okunamayanlar: ['15.01.2026: Kanun 1'],
  });
  // This is a fresh analysis, not a resumed one. Once it has read the heading, the failure of the
  // earlier run no longer counts.
  pages['20260115-1.htm'] = page(7600, RATE);
  await ended((await start(1)).analizId);
  expect(bultenKur(db, '2026-01')).toMatchObject({ sayilar: { kart: 2 }, okunamayanlar: [] });
});

test('a heading that was read to the end is not read again into the same changes', async () => {
  const { db, ended, start } = await gazette({
    '20260115-1.htm': page(7600, RATE),
    '20260115-2.htm': page(7601, REPEAL),
  });
  const { analizId } = await start(1);
  await ended(analizId);
  // The answer carries the id of the finished analysis, so no second one stands beside it.
  expect(await start(1)).toMatchObject({ analizId, ileti: expect.stringContaining('daha önce çözümlendi') });
  // Only heading 2 is new here, so this analysis gets a single part and the bulletin holds 1 + 1
  // cards.
  const second = await start(1, 2);
  expect(second.ileti).toMatch(/Daha önce çözümlenen 1 başlık yeniden okunmaz\.$/);
  expect((await ended(second.analizId)).parcalar.map(({ baslik }) => baslik)).toEqual(['Kanun 2']);
  expect(bultenKur(db, '2026-01').sayilar.kart).toBe(2);
});

test('changes that a queued analysis or the whole issue repeats count once', async () => {
  const { core, db, user, ended, start } = await gazette({
    '20260115-1.htm': page(7600, RATE),
    '20260115-2.htm': page(7601, REPEAL),
    '20260115-3.htm': page(7602, REPEAL.replace('21', '22')),
  });
  // The first run is deliberately not awaited, so the second is requested while heading 1 may
  // still be in the queue. Laws 7600, 7601 and 7602 bring one change each, which makes 3 although
  // heading 1 was asked for twice.
  await start(1, 2);
  await ended((await start(1, 3)).analizId);
  expect(bultenKur(db, '2026-01').sayilar.kart).toBe(3);
  // The text of a whole issue: law 7600 again, and a new law that repeals article 23. Paragraph
  // tags become line breaks, so it reads like text taken from a PDF.
  const whole = [page(7600, RATE), page(7603, REPEAL.replace('21', '23'))].join('').replace(/<\/?p>/g, '\n');
  const path = join(testFolder(), '20260115.pdf');
  // The file only has to begin like a PDF, because the hook supplies its text.
  writeFileSync(path, '%PDF-1.7');
  setMevzuatKancalari(core.router, {
    // Splits a word with a hyphen at the end of a line. The change must still be recognised as the
    // one read from the web page, or it would count again.
    pdfMetniCikar: async () => whole.replaceAll('maddesinin', 'madde-\nsinin'),
  });
  core.shell.picks.push([path]);
  const { kartlar, uyarilar } = await ended(
    (await user.call('mevzuat.analizBaslat', { kaynak: 'pdf' })).analizId,
  );
  // The repeated change ends up in a warning and only article 23 becomes a card, so the bulletin
  // goes from 3 to 4.
  expect(kartlar.map(({ konumEtiketi }) => konumEtiketi)).toEqual(['Madde 23']);
  expect(uyarilar).toEqual([expect.stringMatching(/^1 değişiklik bu günün önceki/)]);
  expect(bultenKur(db, '2026-01').sayilar.kart).toBe(4);
});

test('two communiqués of a day that amend their like in the same words both count', async () => {
  // The provisions are the same word for word and only the titles differ. Comparing provisions
  // alone would drop the second communiqué as a repeat of the first.
  const amending = (ad: string) =>
    [
      `${ad} TEBLİĞİNDE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ`,
      'MADDE 1- Aynı Tebliğin 5 inci maddesi yürürlükten kaldırılmıştır.',
      'MADDE 2- Bu Tebliğ, yayımı tarihinden itibaren geçerli olmak üzere yürürlüğe girer.',
    ]
      .map((line) => `<p>${line}</p>`)
      .join('');
  const { db, ended, start } = await gazette({
    '20260115-1.htm': amending('ELMA'),
    '20260115-2.htm': amending('ARMUT'),
  });
  await ended((await start(1)).analizId);
  await ended((await start(2)).analizId);
  expect(bultenKur(db, '2026-01').sayilar.kart).toBe(2);
});

test('a card keeps the wording from before its change, also when the law is downloaded anew', async () => {
  const { user, repo, ended, start } = await gazette({ '20260115-1.htm': page(7600, RATE) });
  const { analizId } = await start(1);
  const [card] = (await ended(analizId)).kartlar;
  // Law 5520 is not stored yet, so there is no earlier wording to show. The effective date is the
  // issue's own, since the law takes effect when published.
  expect(card).toMatchObject({ oncekiDurum: 'belge_yok', yururlukTarihi: '2026-01-15' });
  const refresh = () => user.call('mevzuat.kartOncekiYenile', { analizId: analizId ?? '' });
  const texts = async () => (await ended(analizId)).kartlar[0];
  expect((await refresh()).ileti).toMatch(/^Önceki hali depoda olmayan 1 kart var/);

  // The former panel's old copy of the law doesn't count, although it is imported later.
  const old = testLaw('5520', { 'madde:32': '(1) Oran %20.' }, { erisimTarihi: '2030-01-01T00:00:00.000Z' });
  const belge = { ...old.belge, kaynakAnahtari: 'eski-panel:5520', kaynakTuru: 'eski-panel' as const };
  // If this copy counted, the card would give %20 as the earlier rate.
  kaydetMevzuatSurumu(repo, { ...old, belge }, 'Deneme');
  storeLaw(repo, '5520', { 'madde:32': '(1) Kurumlar vergisi %25 oranında alınır.' });
  expect(await refresh()).toMatchObject({ guncellenen: 1, depodaYok: 0 });
  const found = await texts();
  // The new wording is worked out from the stored article by carrying out the change in it: %25
  // becomes %30 and the rest of the sentence stays.
  expect(found).toMatchObject({
    oncekiDurum: 'depoda',
    onceki: '(1) Kurumlar vergisi %25 oranında alınır.',
    yeniHali: '(1) Kurumlar vergisi %30 oranında alınır.',
    oncekiSurumNo: 1,
    hedef: { ad: 'Kurumlar Vergisi Kanunu' },
  });

  // The store now holds the law as amended. Taking this as the earlier text would show %30 on both
  // sides, so the card must keep what it found before.
  storeLaw(repo, '5520', { 'madde:32': '(1) Kurumlar vergisi %30 oranında alınır.' });
  expect((await refresh()).ileti).toBe('Kartların önceki halleri zaten güncel.');
  expect(await texts()).toEqual(found);
  // A later copy without article 32 must not take the found wording away either.
  storeLaw(repo, '5520', { 'madde:33': '(1) Madde kaldırıldı; bu sonraki maddedir.' });
  await refresh();
  expect(await texts()).toEqual(found);
});

test('an amended decision is found in the store like a law', async () => {
  const amends =
    '9903 sayılı Cumhurbaşkanı Kararına ekli (II) sayılı listenin (3) numaralı sırası yürürlükten kaldırılmıştır.';
  const rate =
    '9903 sayılı Cumhurbaşkanı Kararının 13 üncü maddesinde yer alan “%20” ibaresi “%25” şeklinde değiştirilmiştir.';
  const { repo, ended, start } = await gazette({ '20260115-1.htm': page(7600, rate, amends) });
  storeLaw(repo, '9903', { 'madde:13': 'Oran %20’dir.' }, { tur: 'cb_karari' });
  const { kartlar } = await ended((await start(1)).analizId);
  // Article 13 is in the store, so its new wording can be worked out. The repealed row of the
  // annexed list gets a place label but no new wording.
  expect(kartlar.map(({ konumEtiketi, yeniHali }) => [konumEtiketi, yeniHali])).toEqual([
    ['Madde 13', 'Oran %25’dir.'],
    ['Ekli (II) sayılı liste — (3) numaralı sıra', null],
  ]);
});

test('of two laws with one title, each card is compared with the notes of its own', async () => {
  const { user, repo, ended, start } = await gazette({
    '20260115-1.htm': page(7600, RATE),
    '20260115-2.htm': page(7601, REPEAL),
  });
  const { analizId } = await start(1, 2);
  await ended(analizId);
  // The note inside the article names law 7600, article 1, which is the very change on the first
  // card, so the stored text is already the amended one. It is shown as the new wording, the
  // earlier one stays null, and the %25 that remains must not be replaced. Law 7601 has the same
  // title, so the title alone cannot tell which notes belong to a card.
  const amended = '(1) Oran %30 (Değişik ibare:13/1/2026-7600/1 md.) olur; %25 tevkif edilir.';
  storeLaw(repo, '5520', { 'madde:32': amended });
  await user.call('mevzuat.kartOncekiYenile', { analizId: analizId ?? '' });
  expect((await ended(analizId)).kartlar[0]).toMatchObject({ onceki: null, yeniHali: amended });
});

test('an analysis that was cut off goes on without doubling a card; a user stops one for good', async () => {
  const { core, db, user, pages, ended, start } = await gazette({
    '20260115-1.htm': page(7600, RATE),
    '20260115-2.htm': page(7601, REPEAL),
  });
  const { fetchImpl } = sourceFetch((address) => pages[address.slice(SITE.length + 1)]);
  /** Answers everything but the second page, which it leaves open. */
  const untilSecond = () =>
    new Promise<void>((reached) => {
      // The promise resolves once the second page is requested, which tells the test that the
      // first heading is done and the run is in the middle of the next.
      const waiting: typeof fetch = (address, options) =>
        String(address).endsWith('-2.htm')
          ? new Promise((_, reject) => {
              // Rejects on abort as fetch does; otherwise the stopped run would wait for an answer
              // that never comes.
              options?.signal?.addEventListener('abort', () => reject(options.signal?.reason));
              reached();
            })
          : fetchImpl(address, options);
      setMevzuatKancalari(core.router, { fetchImpl: waiting });
    });
  // The hook has to be in place before the start, or the second page could be answered at once.
  let halfway = untilSecond();
  const { analizId } = await start(1, 2);
  const id = { analizId: analizId ?? '' };
  await halfway;
  // Stopping the background work leaves the analysis as 'calisiyor' with its first card, so that
  // it can be taken up again.
  expect(await stopBackgroundWork(db, 5000)).toBe(true);
  const { analiz, kartlar } = await user.call('mevzuat.analizDetay', id);
  expect([analiz.durum, analiz.asama, kartlar.length]).toEqual([
    'calisiyor',
    '2/2 · Başlık sayfası indiriliyor',
    1,
  ]);

  // A new promise is needed, as the first has already resolved and would not wait for the second
  // attempt.
  halfway = untilSecond();
  resumeBackgroundWork(db);
  await halfway;
  // A stop by the user ends in 'iptal' instead, and the card made so far is kept.
  await user.call('mevzuat.analizDurdur', id);
  const stopped = await ended(analizId);
  expect([stopped.analiz.durum, stopped.kartlar.length]).toEqual(['iptal', 1]);

  setMevzuatKancalari(core.router, { fetchImpl });
  // Even a cancelled analysis can be resumed. The first card appears once, and the second takes
  // the next number.
  await user.call('mevzuat.analizSurdur', id);
  expect((await ended(analizId)).kartlar.map(({ sira, hedef }) => [sira, hedef?.no])).toEqual([
    [1, '5520'],
    [2, '193'],
  ]);
});

test('a text that is analysed again asks for no second decision, and stands in the bulletin once', async () => {
  const { user, ended, start } = await gazette({ '20260115-1.htm': page(7600, RATE) });
  const target = { hedefTur: 'ekran', hedefKod: '/uyum/hesap/kurumlar-vergisi' } as const;
  // The mapping names the law without an article, and ties it to one calculation screen.
  const law = { belgeTur: 'kanun', belgeNo: '5520', maddeTuru: null, maddeNo: null } as const;
  await user.call('mevzuat.eslemeEkle', { ...law, ...target, gerekce: 'Deneme eşlemesi' });
  await ended((await start(1)).analizId);
  // The same heading is asked for a second time; one effect and one bulletin entry must be all
  // that comes of it.
  const { analiz } = await ended((await start(1)).analizId);
  await user.call('mevzuat.etkiTara', {});
  expect((await user.call('mevzuat.eslemeEtki', {})).sayilar.etkiToplam).toBe(1);
  const { analizler, sayilar } = await user.call('mevzuat.bultenOnizle', { ay: '2026-01' });
  expect([analizler.map(({ analizId }) => analizId), sayilar.kart]).toEqual([[analiz.id], 1]);
});

test('a picked PDF is read where it lies, as long as it is the same file', async () => {
  const { core, user, ended } = await gazette({});
  const path = join(testFolder(), '20260115.pdf');
  const text = page(7600, RATE).replace(/<\/?p>/g, '\n');
  // With the automatic start off, the first analysis stays unread while its file is overwritten
  // below.
  setMevzuatKancalari(core.router, { pdfMetniCikar: async () => text, analizOtomatikBasla: false });
  const pick = (...paths: string[]) => {
    core.shell.picks.push(paths);
    return user.call('mevzuat.analizBaslat', { kaynak: 'pdf' });
  };
  // Picking nothing counts as cancelling, so no analysis is created.
  expect(await pick()).toMatchObject({ durum: 'iptal', analizId: null });
  writeFileSync(path, 'not a pdf');
  await expect(pick(path)).rejects.toThrow('bir PDF değil');
  writeFileSync(path, '%PDF-1.7 one');
  const { analizId } = await pick(path);
  // The new content has the same length as the old, so the change cannot be noticed by size alone.
  writeFileSync(path, '%PDF-1.7 two');

  setMevzuatKancalari(core.router, { analizOtomatikBasla: true });
  // Picked again, the changed file gets an analysis of its own that succeeds. The older one, once
  // resumed, has to fail, because it would otherwise read content other than what was picked for
  // it.
  const second = await pick(path);
  expect((await ended(second.analizId)).analiz).toMatchObject({ durum: 'tamam', gazeteTarihi: '2026-01-15' });
  await user.call('mevzuat.analizSurdur', { analizId: analizId ?? '' });
  expect((await ended(analizId)).analiz).toMatchObject({
    durum: 'hata',
    hataIletisi: expect.stringContaining('yüklendikten sonra değişmiş (20260115.pdf)'),
  });
});

test('a card is reviewed, and explained only with its own numbers', async () => {
  const { core, user, ended, start } = await gazette({ '20260115-1.htm': page(7600, RATE) });
  const [card] = (await ended((await start(1)).analizId)).kartlar;
  const kartId = card?.id ?? '';
  await expect(user.call('mevzuat.kartIncele', { kartId, surum: 1 })).rejects.toThrow(
    'Güncellenecek bir durum',
  );
  const noted = await user.call('mevzuat.kartIncele', {
    kartId,
    surum: 1,
    incelemeDurumu: 'gorev',
    kullaniciNotu: 'Oku',
  });
  expect(noted).toMatchObject({ incelemeDurumAdi: 'Görev', kullaniciNotu: 'Oku', surum: 2 });
  // Each save raises the card's version by one, so the numbers passed below run from 2 to 6 and
  // leave version 7 for the explanation.
  const mark = (surum: number, incelemeDurumu: 'yeni' | 'gorev' | 'ilgisiz') =>
    user.call('mevzuat.kartIncele', { kartId, surum, incelemeDurumu });
  const openTasks = async () => (await user.call('gorev.liste', {})).items;
  const tasks = async () => (await openTasks()).map(({ title }) => title);
  expect(await tasks()).toEqual([expect.stringContaining('değişikliğini değerlendirin')]);
  // Going back to 'yeni' leaves the task open, so the next marking finds it and adds none.
  await mark(2, 'yeni');
  await mark(3, 'gorev');
  const [first, ...others] = await openTasks();
  expect(others).toEqual([]);
  // Marking the card did not touch the task itself, which is why its version is still 1.
  const done = { id: first?.task?.id ?? '', version: 1, status: 'tamamlandi', reason: 'Okundu' } as const;
  await user.call('tasks.setStatus', done);
  // With the first task completed, marking the card again opens a new one, and 'ilgisiz' then
  // cancels it.
  await mark(4, 'yeni');
  await mark(5, 'gorev');
  expect(await tasks()).toHaveLength(1);
  await mark(6, 'ilgisiz');
  expect(await tasks()).toEqual([]);
  // The card has moved on from version 1, so even clearing the note is refused as a conflict.
  await expect(
    user.call('mevzuat.kartIncele', { kartId, surum: 1, kullaniciNotu: '' }),
  ).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });

  const explain = () => user.call('mevzuat.kartAciklamaUret', { kartId, surum: 7 });
  // No writer has been set up to this point, so the answer is 'kapali' and the card keeps its
  // version.
  expect((await explain()).durum).toBe('kapali');
  const write = (text: string) => setMevzuatKancalari(core.router, { aciklamaUretici: async () => text });
  // The 10 stands nowhere in the card, so it is the number reported; the bracketed 1 is not held
  // against the text.
  write('Oran %10 artar [1].');
  expect(await explain()).toMatchObject({
    durum: 'reddedildi',
    ileti: expect.stringContaining('(10)'),
    kart: null,
  });
  // Here 30 is the new rate and the date is the one on which the change takes effect, so the text
  // passes and is stored without its outer spaces. The refused attempt saved nothing, so version 7
  // still fits.
  write(' 15.01.2026’dan sonra oran %30 olur [1]. ');
  expect((await explain()).kart?.aciklama).toBe('15.01.2026’dan sonra oran %30 olur [1].');
});

test('the temporary company sees the same analyses, and their reports', async () => {
  const { core, user, ended, start } = await gazette({ '20260115-1.htm': page(7600, RATE) });
  await ended((await start(1)).analizId);
  await user.call('gecici.ac', {});
  // The analysis was made before the temporary company was opened, and a request made for that
  // company must still list it.
  const answer = await core.router.dispatch('mevzuat.analizListe', {}, { gecici: true });
  expect(answer).toMatchObject({ ok: true, data: { toplam: 1 } });
  const code = MEVZUAT_ANALIZ_REPORT_CODE;
  // No analysis is named, so the summary falls back to the last one, whose single card appears in
  // its scope.
  expect(
    await core.router.dispatch('degerlendirme.getir', { code, params: {} }, { gecici: true }),
  ).toMatchObject({
    data: { available: true, degerlendirme: { kapsam: '1 değişiklik kartı.' } },
  });
});
