/*
 * Drives the gazette check through the router's calls, with a fake fetch in place of the network
 * and a clock that the tests move by hand. Each test builds its own core through `program`, so
 * nothing carries over from one to the next. The answers lie in a mutable `world` object: a test
 * swaps a page, runs a check and then reads what the list of changes or the overview reports. The
 * watch list starts empty, so tests that expect a finding call `follow` first.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { ekleMevzuatIzlemeSecimi } from '../../db/stores/mevzuat/watch-selections.ts';
import { type Answer, gazettePage, listAnswer, sourceFetch } from '../../testing/legislation-sources.ts';
import { testCore } from '../../testing/test-core.ts';
import { createMevzuatRuntime, setMevzuatKancalari } from '../runtime.ts';
import { gunlukDenetim } from './daily-check.ts';

/**
 * The default gazette page repeats this date in words and in its file names, so a change here must
 * be made there too. Being the last day but one of the year, it lets later steps cross into 2027.
 */
const DAY = '2026-12-30';
/**
 * The match comes from the number 193 in this text; the other heading on the default page has no
 * law number.
 */
const TITLE = '193 sayılı Gelir Vergisi Kanunu Genel Tebliği';

/**
 * `clock` is local time: the string has no zone, so Date reads it as local and toISOString turns
 * it into UTC.
 */
async function program(clock = '10:00') {
  const core = await testCore({ now: new Date(`${DAY}T${clock}:00`).toISOString() });
  const user = await core.signedIn('sahip');
  // `follow` writes the watch entry straight to the store with this fixed time, without a router
  // call.
  const repo = systemContext(core.database.db, `${DAY}T05:00:00.000Z`);
  const follow = () =>
    ekleMevzuatIzlemeSecimi(
      repo,
      { belgeTur: 'kanun', belgeNo: '193', maddeAnahtari: '', maddeEtiketi: null, ad: 'GVK' },
      'Deneme',
    );
  // The fetch below reads these at each request, so an assignment in a test counts from the next
  // check on. A number stands for an HTTP status; `repeated` has no answer until a test gives one.
  const world: { page: Answer; law: Answer; repeated?: Answer } = {
    page: gazettePage('30 Aralık 2026', 33477, { '20261230-1.htm': TITLE, '20261230-2.htm': 'Başka Tebliğ' }),
    law: 404,
  };
  // The front page is compared as a whole and the rest by a part of the address, so the first test
  // that fits decides. What fits none gets 404.
  const { fetchImpl } = sourceFetch((address) => {
    if (address === 'https://www.resmigazete.gov.tr/') return world.page;
    if (address.includes('mukerrer=1')) return world.repeated;
    if (address.includes('/kanun/')) return listAnswer([{ id: 433, kanunNo: '193', title: 'GVK' }]);
    if (address.includes('/ozelge/')) return listAnswer([], { last: true });
    return address.endsWith('.doc') ? world.law : 404;
  });
  setMevzuatKancalari(core.router, { fetchImpl });
  return { core, user, follow, world, changes: () => user.call('mevzuat.degisiklikler', {}) };
}

test('a manual check brings the headings that may concern a followed law; an unread day is no quiet day', async () => {
  const { core, user, follow, changes } = await program();
  expect((await changes()).ileti).toContain('İzleme listesi boş');
  follow();
  const before = await changes();
  expect([before.ileti, before.gunler[0]?.okundu]).toEqual([
    'Resmî Gazete ve özelgeler henüz hiç taranmadı.',
    false,
  ]);

  // Two headings are on the page and one names 193, hence one match.
  const { durum, izleme } = await user.call('mevzuat.simdiDenetle', {});
  expect([durum, izleme.eslesen, izleme.tarandi]).toEqual(['yeni_sayi', 1, true]);
  const { ileti, bugunSayisi, tarama, gunler } = await changes();
  expect([bugunSayisi, tarama.bugunTarandi]).toEqual([1, true]);
  expect(ileti).toMatch(/^Bugün izlediğiniz kanunlarla ilgili olabilecek 1 /);
  expect(gunler[0]?.basliklar).toMatchObject([
    { baslik: TITLE, izlenen: '193 sayılı Kanun', neden: 'Başlıkta numarası geçiyor.' },
  ]);
  // Days come newest first. The new day has not been scanned, so it must say that its news is
  // unknown instead of looking like a day without news.
  core.setNow('2026-12-31T10:00:00.000Z');
  expect((await changes()).gunler).toMatchObject([
    { okundu: false, ileti: expect.stringContaining('bilinmiyor') },
    { tarih: DAY, okundu: true },
  ]);
});

test('a holiday on which no issue appeared is no unread day', async () => {
  const { core, user, follow, world, changes } = await program();
  follow();
  await user.call('mevzuat.simdiDenetle', {});
  // The issue of 2 January names 30 December as the one before it. That link shows that 31
  // December and 1 January had no issue, so neither may raise a warning.
  const before = '<a title="Önceki Sayı" href="/30.12.2026">x</a>';
  world.page = gazettePage('2 Ocak 2027', 33478, { '20270102-1.htm': 'Karar' }, before);
  core.setNow('2027-01-02T10:00:00.000Z');
  await user.call('mevzuat.simdiDenetle', {});
  const { gunler, uyarilar } = await changes();
  expect(uyarilar).toEqual([]);
  // Index 0 is 2 January, the current day, so index 1 is the day before.
  expect(gunler[1]).toMatchObject({ tarih: '2027-01-01', ileti: 'Bu gün Resmî Gazete yayımlanmadı.' });
});

test('what appeared after the last scan of a day is news on the next one', async () => {
  const { core, user, follow, world, changes } = await program();
  follow();
  world.page = gazettePage('30 Aralık 2026', 33477, { '20261230-1.htm': 'Karar' });
  await user.call('mevzuat.simdiDenetle', {});
  // The next day's page links back both to the last issue and to a repeated issue of 30 December,
  // which was not there at the first check.
  const links = `<a title="Önceki Sayı" href="/30.12.2026">x</a>
    <a title="Son Mükerrer Gazete" href="/fihrist?tarih=${DAY}&amp;mukerrer=1">x</a>`;
  world.page = gazettePage('31 Aralık 2026', 33478, { '20261231-1.htm': 'Karar' }, links);
  world.repeated = gazettePage('30 Aralık 2026', 33477, { '20261230M1-1.htm': TITLE });
  // The clock has to move before the check, since the check takes its day from it. The result
  // pairs the count in the list with the labels in the overview, which must agree.
  const newsOn = async (day: string) => {
    core.setNow(`${day}T10:00:00.000Z`);
    await user.call('mevzuat.simdiDenetle', {});
    const { mevzuatBugun } = await user.call('genelbakis.ozet', {});
    return [(await changes()).bugunSayisi, mevzuatBugun.items.map(({ belgeEtiketi }) => belgeEtiketi)];
  };
  // The finding keeps its own date, 30.12.2026, but counts as news on the 31st, when it was first
  // seen. A day later the same links are still served and it must not count again.
  expect(await newsOn('2026-12-31')).toEqual([1, [expect.stringContaining('193 sayılı Kanun · 30.12.2026')]]);
  expect(await newsOn('2027-01-01')).toEqual([0, []]);
});

test('a law that amends many others is news for who follows some law, whatever its heading names', async () => {
  const { core, user, follow, world, changes } = await program();
  // The heading holds 7580 and not 193, so a match cannot come from the followed number.
  const heading = '7580 Bazı Kanunlarda Değişiklik Yapılmasına Dair Kanun';
  // Renaming the section puts the heading among the laws instead of the communiqués.
  world.page = gazettePage('30 Aralık 2026', 33477, { '20261230-1.htm': heading }).replace(
    'TEBLİĞLER',
    'KANUN',
  );
  follow();
  expect((await user.call('mevzuat.simdiDenetle', {})).izleme.eslesen).toBe(1);
  expect((await changes()).gunler[0]?.basliklar).toMatchObject([{ baslik: heading, turAdi: 'Kanun' }]);
  // A second user who ran no check sees the same count.
  const reader = await core.signedIn('izleyici');
  expect((await reader.call('genelbakis.ozet', {})).mevzuatBugun.degisiklikSayisi).toBe(1);
});

test('who may only look checks too; the program itself still has the day to do', async () => {
  const { core, user, follow, changes } = await program();
  follow();
  const runtime = createMevzuatRuntime(core.router, core.deps);
  const reader = await core.signedIn('izleyici');
  // Without the right to edit, the handler passes `izinli` as false and the answer reports no scan
  // of the watch list.
  expect((await reader.call('mevzuat.simdiDenetle', {})).izleme.tarandi).toBe(false);
  expect((await changes()).tarama.bugunTarandi).toBe(true);
  expect((await user.call('genelbakis.ozet', {})).mevzuatBugun.tarandi).toBe(true);
  // A message instead of a skipped outcome shows that the scheduled run still did its work after
  // the reader's check.
  expect(await gunlukDenetim(runtime, 'zamanli')).toMatch(/^Değişiklik yok: /);
});

test('the program scans by itself once a day from the set time on, unless it is switched off', async () => {
  const { core, user, follow, changes } = await program('07:00');
  follow();
  const runtime = createMevzuatRuntime(core.router, core.deps);
  /** A text is the message of a scan. */
  const run = async (clock: string) => {
    core.setNow(new Date(`${DAY}T${clock}:00`).toISOString());
    const outcome = await gunlukDenetim(runtime, 'zamanli');
    return typeof outcome === 'string' ? 'basarili' : outcome && 'status' in outcome ? outcome.status : null;
  };
  // No setting is stored yet, so this is judged by the defaults.
  expect(await run('07:29')).toBe('atlandi');
  // The version read from the list goes in, and the one that comes back is needed for the next
  // change.
  const { surum } = await user.call('mevzuat.denetimAyarla', {
    kip: 'sabah',
    saat: '07:30',
    surum: (await changes()).ayar.surum,
  });
  // The elements run from left to right: the first scan takes the day, so the one at 09:00 is
  // skipped.
  expect([await run('07:30'), await run('09:00')]).toEqual(['basarili', 'atlandi']);
  await user.call('mevzuat.denetimAyarla', { kip: 'kapali', saat: '07:30', surum });
  // The hour needs two digits: '07:30' was accepted above, '7:30' is not.
  await expect(
    user.call('mevzuat.denetimAyarla', { kip: 'sabah', saat: '7:30', surum }),
  ).rejects.toMatchObject({ code: 'DOGRULAMA' });
  expect(await run('23:59')).toBe('atlandi');
});

test('a law is downloaded once; a failure stays noted at its source', async () => {
  const { user, world } = await program();
  const download = () => user.call('mevzuat.belgeIndir', { tur: 'kanun', no: '3095' });
  // `world.law` is still 404 here, so the download fails at the source.
  await expect(download()).rejects.toMatchObject({ code: 'DOGRULAMA' });
  await expect(user.call('mevzuat.belgeIndir', { tur: 'kanun', no: '../1' })).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
  // The number line agrees with the 3095 asked for, and the single `Madde` gives the "1 madde" of
  // the message.
  world.law = `<html><body>${['KANUNİ FAİZ KANUNU', 'Kanun Numarası : 3095', `Madde 1 - ${'Faiz oranı yıllık yüzde dokuzdur. '.repeat(9)}`].map((line) => `<p>${line}</p>`).join('')}</body></html>`;
  expect(await download()).toMatchObject({
    sonuc: 'yeni_belge',
    ileti: 'KANUNİ FAİZ KANUNU (3095) depoya eklendi: 1 madde.',
  });
  expect((await download()).ileti).toContain('depodakiyle aynı');
});
