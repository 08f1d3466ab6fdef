/*
 * Runs the feed through the real service calls against a fake server, covering failed checks,
 * refused downloads, announcing, importing, retrying and the opening of source addresses. Each
 * test builds its own core with setUp, then swaps the server's two answers or calls publish to
 * sign and serve a new package. Results are read back through the user's calls, the open alerts
 * and the emitted events. The steps within a test build on each other, since stored state decides
 * what the next check does.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { TEST_TIME, testCore, testFolder } from '../../testing/test-core.ts';
import {
  packageEntry,
  packagePayload,
  signedDocument,
  TEST_PACKAGE_KEY,
} from '../../testing/test-packages.ts';
import { sha256Of } from '../packages/package-file.ts';
import { parameterFeedAlertScanner } from './alerts.ts';
import { PARAMETER_FEED, PARAMETER_FEED_URL } from './download.ts';

/**
 * Throws the kind of error that fetch gives for a network failure, so the transfer reports it as
 * offline.
 */
const offline = () => {
  throw new TypeError('fetch failed');
};

async function setUp() {
  // Both answers start offline. They are looked up at each request, so a test can replace them
  // after the core is built.
  const server: Record<'feed' | 'file', () => Response> = { feed: offline, file: offline };
  const opened: string[] = [];
  const core = await testCore({
    platform: {
      packageKey: TEST_PACKAGE_KEY,
      networkEnabled: true,
      // Just the exact feed address gets the feed; any other address that is let through gets the
      // package file.
      fetchImpl: async (url) => (url === PARAMETER_FEED_URL ? server.feed() : server.file()),
      openExternal: async (url) => void opened.push(url),
    },
  });
  // The record changes the announcement before it is signed and leaves the package file alone. The
  // signature therefore holds, and the mismatch reaches the later download checks.
  function publish(version: string, record: Record<string, unknown> = {}) {
    // The entry has no official source, so its version still waits for approval after the import,
    // which the alert tests rely on.
    const file = signedDocument(packagePayload(version, [packageEntry({ officialSource: null })]));
    const announced = {
      version,
      publishedAt: TEST_TIME,
      file: `../eski/${version}.zvparam`,
      sha256: sha256Of(file).toUpperCase(),
      sizeBytes: Buffer.byteLength(file),
      parameterCount: 1,
      calendarCount: 1,
      sources: [{ title: 'Tebliğ', url: 'https://www.gib.gov.tr/a', date: TEST_TIME }],
      ...record,
    };
    server.feed = () => new Response(signedDocument(announced, PARAMETER_FEED));
    // A response body can be read just once, so each request gets a new Response.
    server.file = () => new Response(file);
  }
  const { db } = core.database;
  return {
    core,
    server,
    publish,
    opened,
    owner: await core.signedIn('sahip'),
    job: async () => core.yonetim.paramsFeed?.run('zamanli'),
    alerts: () => listUnresolvedAlerts(db, ['parametre_paketi']).map(({ title }) => title),
    // Calls the scanner directly, so a test decides when settled alerts are looked at.
    scan: () => parameterFeedAlertScanner.scan(systemContext(db, TEST_TIME), new Date(TEST_TIME)),
  };
}

// The third case declares one byte more than the limit although its body is tiny, so the declared
// length is enough for a refusal. The last one changes the version after signing, which leaves
// readable JSON with a signature that no longer fits.
test.each([
  ['cevrimdisi', offline, 'ulaşılamadı'],
  ['hata', () => new Response('', { status: 404 }), '404 koduyla yanıt verdi; henüz başarılı denetim yok.'],
  [
    'reddedildi',
    () => new Response('{}', { headers: { 'Content-Length': String(PARAMETER_FEED.maxFeedBytes + 1) } }),
    'sınırını aştığı',
  ],
  [
    'reddedildi',
    () => new Response(signedDocument({ version: '1' }, PARAMETER_FEED).replace('"1"', '"2"')),
    'Besleme imzası doğrulanamadı.',
  ],
])('a check ends as %s and counts as no success (%#)', async (status, answer, words) => {
  const { owner, server } = await setUp();
  server.feed = answer;
  expect(await owner.call('uyum.parametreBeslemeDenetle', {})).toEqual({
    status,
    message: expect.stringContaining(words),
    pkg: null,
  });
  // The failure must also be stored, with the last success still empty, so that it does not
  // postpone the next check.
  expect(await owner.call('uyum.parametreBeslemeDurumu', {})).toMatchObject({
    lastStatus: status,
    lastSuccessAt: null,
  });
});

// Each record breaks one link between announcement and file: the digest, the size, the version
// inside the package and the host. Different sentences show that the intended check refused it,
// not an earlier one.
test.each([
  [{ sha256: 'a'.repeat(64) }, 'SHA-256 özeti beslemedeki özetle uyuşmuyor'],
  [{ sizeBytes: 7 }, 'beslemede yazan boyuttan (7 bayt) farklı'],
  [{ version: '1.5' }, 'sürüm (1.4) beslemedeki sürümle (1.5) uyuşmuyor'],
  [{ file: 'https://baska.example/p' }, 'Paket adresi izin listesinde olmadığı için indirilmedi.'],
])('a download that differs from its announcement in %o is refused', async (record, words) => {
  const { owner, publish } = await setUp();
  publish('1.4', record);
  await expect(owner.call('uyum.parametreBeslemeIceAktar', { step: 'onizle' })).rejects.toThrow(words);
});

test('a new package is announced once, previewed and imported; an older one is then refused', async () => {
  const { core, owner, publish, alerts, job } = await setUp();
  const check = () => owner.call('uyum.parametreBeslemeDenetle', {});
  publish('2026.1');
  // No check has succeeded yet, so the run is due as the first one. Automatic import has not been
  // switched on, so the package is just announced.
  expect((await job())?.message).toMatch(
    /^Resmî kaynak beslemesi \(ilk denetim\): Yeni yasal .* Otomatik içe aktarma kapalı/,
  );
  // The first run counted as a success, and with automatic import off a waiting package is no
  // reason to run again.
  expect(await job()).toMatchObject({ ran: false });
  publish('2026.2');
  // This check replaces the alert for 2026.1 with one for 2026.2; the one below finds the same
  // package and must open nothing.
  await check();
  expect((await check()).pkg?.sources).toMatchObject([{ official: true, date: '2026-01-15' }]);
  expect(alerts()).toEqual([expect.stringContaining('2026.2')]);
  // Three checks found a new package but gave two events: one from the job for 2026.1 and one from
  // the first check of 2026.2.
  expect(core.events.filter(({ event }) => event === 'alert.raised')).toHaveLength(2);

  const { preview } = await owner.call('uyum.parametreBeslemeIceAktar', { step: 'onizle' });
  await owner.call('uyum.parametreBeslemeIceAktar', { step: 'uygula', token: preview?.token ?? '' });
  // The import settles the ready alert within its own transaction, without waiting for a scan.
  expect(alerts()).toEqual([]);
  // The announced path began with "../eski/", so this shows that the copy keeps just the last
  // name. The package 2026.1 was announced but not downloaded.
  expect(readdirSync(join(core.paths.dataDir, 'parametre-paketleri'))).toEqual(['2026.2.zvparam']);
  expect(await owner.call('uyum.parametreBeslemeDurumu', {})).toMatchObject({
    installedVersion: '2026.2',
    updateAvailable: false,
    pendingApproval: 1,
  });

  // A trailing zero does not make a version newer, so 2026.2.0 counts as the installed 2026.2.
  publish('2026.2.0');
  await expect(owner.call('uyum.parametreBeslemeIceAktar', { step: 'onizle' })).rejects.toThrow(
    'içe aktarılacak yeni paket yok',
  );
  // This version was announced earlier but not imported, so it is compared with the installed
  // 2026.2 and refused.
  publish('2026.1');
  expect(await check()).toMatchObject({
    status: 'reddedildi',
    message: expect.stringContaining('geri giden'),
  });
});

test('an announced package that is imported from a file is no longer told as waiting', async () => {
  const { core, owner, server, publish } = await setUp();
  publish('2026.2');
  await owner.call('uyum.parametreBeslemeDenetle', {});
  const path = join(testFolder(), 'paket.zvparam');
  // Writes the same signed text that the server would have sent, so the file import takes in the
  // very package that was announced.
  writeFileSync(path, await server.file().text());
  core.shell.picks.push([path]);
  const chosen = await owner.call('uyum.paketSec', {});
  // Narrows the type, so that the preview can be used below.
  if (chosen.status !== 'ok') throw new Error('Paket seçilmedi.');
  await owner.call('uyum.paketIceAktar', { token: chosen.preview.token });
  // The last check had found a new package. The status must follow the file import without another
  // look at the feed.
  expect(await owner.call('uyum.parametreBeslemeDurumu', {})).toMatchObject({
    lastStatus: 'guncel',
    lastMessage: 'Yasal parametreler güncel: kurulu paket 2026.2.',
  });
  expect(await owner.call('uyum.parametreAyar', {})).toMatchObject({ lastOfficialCheckLabel: 'Güncel' });
});

test('the automatic import is tried again until it works; its alert stays until its versions are reviewed', async () => {
  const { owner, server, publish, alerts, job, scan } = await setUp();
  await owner.call('uyum.parametreBeslemeAyarKaydet', { autoImport: true, intervalDays: 30, version: 0 });
  publish('2026.1');
  // The feed still answers, so the check succeeds and only the download fails.
  server.file = offline;
  expect((await job())?.message).toContain('indirilemedi');
  expect(alerts()).toEqual([]);

  // Publishing the same version again brings the file answer back.
  publish('2026.1');
  // The earlier check succeeded and the interval is 30 days, so this run is not due. The label
  // "bekleyen paket" proves that the retry started it.
  expect((await job())?.message).toBe(
    'Resmî kaynak beslemesi (bekleyen paket): Yeni paket 2026.1 içe aktarıldı: 1 yeni sürüm, 1 takvim kalemi.',
  );
  expect(await owner.call('uyum.paketler', {})).toMatchObject([{ importedByName: 'Otomatik içe aktarma' }]);
  // The first scan must leave the alert open, because its version is not yet approved; the second,
  // after the approval, must close it.
  scan();
  expect(alerts()).toHaveLength(1);
  const ids = (await owner.call('uyum.parametreler', {})).map(({ id }) => id);
  await owner.call('uyum.parametreTopluOnayla', { ids, reason: 'Karşılaştırıldı' });
  scan();
  expect(alerts()).toEqual([]);
});

test('only official addresses are opened', async () => {
  const { owner, opened } = await setUp();
  // Near misses of an official address: plain http, the official name as the front of a longer
  // host, as the user part before the @, and as the end of another name without a dot between.
  for (const url of [
    'http://www.gib.gov.tr',
    'https://gib.gov.tr.example/',
    'https://gib.gov.tr@example.com',
    'https://sahtegib.gov.tr',
  ])
    await expect(owner.call('uyum.parametreKaynakAc', { url })).rejects.toThrow('resmî kaynak listesinde');
  await owner.call('uyum.parametreKaynakAc', { url: 'https://www.mevzuat.gov.tr/a?b' });
  // The accepted address is passed on unchanged, path and query included, and none of the refused
  // ones was opened.
  expect(opened).toEqual(['https://www.mevzuat.gov.tr/a?b']);
});
