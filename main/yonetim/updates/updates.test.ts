/*
 * Runs the update path against a loopback web server: a feed record signed with a key pair made
 * for the run is checked, its installer downloaded, verified and handed over. Early tests drive
 * the updater alone, later ones go through the program's calls and its scheduled job. A test
 * changes what the updater meets by replacing the answer for a path, even while a request is
 * running. The order is check, download, install: a download without an offer fails, and so does
 * an install after a failed download. The last test leaves the feed aside and follows the stored
 * last seen version.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { appendFileSync, existsSync, readFileSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { stringify } from 'yaml';
import { startLoopbackWeb, type WebAnswer } from '../../testing/loopback-web.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { createFeedUpdater } from './feed-updater.ts';
import { releaseSigningBytes, verifyDownloadedRelease } from './release-check.ts';
import { normalizeReleaseNotes } from './release-notes.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
/**
 * Spread into the updater's options and passed whole to verifyDownloadedRelease, so the field name
 * must fit both.
 */
const KEYS = { publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString() };
/**
 * 15 characters but 16 bytes in UTF-8, because "ı" takes two. Sizes are counted in bytes, hence
 * the 16 expected as sizeBytes.
 */
const INSTALLER = 'kurulum dosyası';

/** A release record as the maker publishes it; what is changed later no longer fits its signature. */
function release(version = '1.4.0', changedLater: object = {}) {
  const fileName = `Zevra Kurulum ${version}.exe`;
  const sha512 = createHash('sha512').update(INSTALLER).digest('base64');
  const size = Buffer.byteLength(INSTALLER);
  // Ed25519 takes no separate digest, so the algorithm is null. Version, name, hash and size are
  // signed; the notes are not, so changing them alone leaves the signature valid.
  const signature = sign(null, releaseSigningBytes({ version, fileName, sha512, size }), privateKey);
  return {
    version,
    path: fileName,
    files: [{ url: fileName, sha512, size }],
    releaseNotes: 'Yeni.',
    zvImza: `ZVREL|v1|${signature.toString('base64')}`,
    ...changedLater,
  };
}

const LATEST = '/guncelleme/latest.yml';
const FILE = '/guncelleme/Zevra%20Kurulum%201.4.0.exe';

/**
 * The updater believes it is version 1.3.0, so the default release 1.4.0 is newer. The installer
 * is served under the name for 1.4.0 whatever version the record carries.
 */
async function scene(record: object = release(), file: WebAnswer = INSTALLER) {
  const web = await startLoopbackWeb();
  web.answer(LATEST, stringify(record));
  web.answer(FILE, file);
  const log: [string, unknown][] = [];
  // All three levels write to one list, so tests can check the order and number of messages but
  // not their level.
  const line = (message: string, detail?: unknown) => void log.push([message, detail]);
  const folder = join(testFolder(), 'Guncelleme');
  let installer: (() => Promise<string | null>) | undefined;
  const updater = createFeedUpdater({
    appVersion: '1.3.0',
    folder,
    fetchImpl: web.fetchImpl,
    ...KEYS,
    logger: { dir: '', info: line, warn: line, error: line },
    // The step is only kept, not run; a test plays the end of the program by calling afterExit,
    // which gives undefined while nothing was handed over.
    installAfterExit: (step) => {
      installer = step;
    },
  });
  return { web, log, updater, folder, afterExit: () => installer?.() };
}

test('a signed release is offered, downloaded and handed over once the program has ended', async () => {
  const { updater, afterExit } = await scene();
  expect(await updater.check()).toMatchObject({
    status: 'yeni_surum',
    version: '1.4.0',
    releaseNotes: 'Yeni.',
    sizeBytes: 16,
    message: 'Yeni sürüm hazır: 1.4.0. İndirmek için onay verin.',
  });
  const percents: number[] = [];
  expect(await updater.download(({ percent }) => percents.push(percent))).toMatchObject({
    status: 'indirildi',
    version: '1.4.0',
  });
  expect(percents.at(-1)).toBe(100);
  expect(await updater.install()).toBe(true);
  const file = (await afterExit()) ?? '';
  expect(readFileSync(file, 'utf8')).toBe(INSTALLER);
  // The step checks the file each time it runs: one byte appended after the hand-over turns the
  // path it gave before into null.
  appendFileSync(file, 'x');
  expect(await afterExit()).toBeNull();
});

// The same version, an older one, and a pre-release that isn't offered although its number is
// higher.
test.each(['1.3.0', '1.2.9', '2.0.0-beta.1'])('%s is not offered to who has 1.3.0', async (version) => {
  const { updater } = await scene(release(version));
  expect(await updater.check()).toMatchObject({ status: 'guncel', version: '1.3.0' });
  expect(await updater.download()).toMatchObject({ status: 'hata' });
});

test.each<[string, object, WebAnswer, string]>([
  ['one byte more', release(), `${INSTALLER}.`, 'dosya'],
  ['one byte changed', release(), INSTALLER.replace('k', 'K'), 'dosya'],
  ['another name signed', release('1.4.0', { releaseNotes: '', version: '1.4.1' }), INSTALLER, 'imza'],
  ['no signature', release('1.4.0', { zvImza: undefined }), INSTALLER, 'yok'],
  ['another format', release('1.4.0', { zvImza: 'ZVREL|v2|AAAA' }), INSTALLER, 'bicim'],
  ['a short signature', release('1.4.0', { zvImza: 'ZVREL|v1|AAAA' }), INSTALLER, 'bicim'],
  ['a path for a name', release('1.4.0', { path: '../x.exe' }), INSTALLER, 'bicim'],
])('an installer with %s is never installed', async (_, record, file, kind) => {
  const { updater, log } = await scene(record, file);
  await updater.check();
  expect(await updater.download()).toMatchObject({
    status: 'hata',
    message: expect.stringContaining('yayın imzası doğrulamasından geçmedi'),
  });
  // toMatchObject also compares the length of arrays, so exactly one message may have been logged.
  expect(log).toMatchObject([[expect.stringContaining('kurulmayacak'), { kind }]]);
  expect(await updater.install()).toBe(false);
});

test('a download is cancelled and begun again; a file touched since is not installed', async () => {
  // The answer writes three bytes and never ends, which keeps the download open until the progress
  // callback cancels it.
  const { updater, web, folder, log } = await scene(release(), (_, response) => response.write('kur'));
  await updater.check();
  // Cancelling returns to the offer, so the next download needs no new check.
  expect(await updater.download(() => updater.cancelDownload())).toMatchObject({
    status: 'yeni_surum',
    version: '1.4.0',
    releaseNotes: 'Yeni.',
    message: 'İndirme iptal edildi. Dilerseniz yeniden başlatabilirsiniz.',
  });
  web.answer(FILE, INSTALLER);
  expect(await updater.download()).toMatchObject({ status: 'indirildi' });
  // Only the file's times change, not its content, and that is enough for install to refuse.
  utimesSync(join(folder, 'zevra-kurulum.exe'), 0, 0);
  expect(await updater.install()).toBe(false);
  expect(log.at(-1)).toEqual([expect.stringContaining('kurulumdan önce değişti'), '1.4.0']);

  // With 1.3.0 in the feed nothing is newer than the installed version, and the check removes the
  // download folder.
  web.answer(LATEST, stringify(release('1.3.0')));
  await updater.check();
  expect(existsSync(folder)).toBe(false);
});

test('a server that is away and one that answers nonsense are told apart', async () => {
  const { updater, web } = await scene();
  // A connection broken before any answer counts as offline; the text served next is valid YAML
  // but no release record, which is an error.
  web.answer(LATEST, (request) => request.socket.destroy());
  expect(await updater.check()).toMatchObject({ status: 'cevrimdisi' });
  web.answer(LATEST, 'bakımda');
  expect(await updater.check()).toMatchObject({ status: 'hata' });
});

test('a record published before its signature is read once more, but only for the same version', async () => {
  const unsigned = release('1.4.0', { zvImza: undefined });
  // The third argument reads the record again. No file is passed, so "dosya" for 1.4.0 shows that
  // the signature was found and accepted and only the file failed.
  const check = (version: string) =>
    verifyDownloadedRelease(unsigned, null, async () => stringify(release(version)), KEYS);
  expect(await check('1.4.0')).toMatchObject({ kind: 'dosya' });
  expect(await check('1.4.1')).toMatchObject({ kind: 'surum' });
  // A second reading that can't be parsed leaves the first finding, a missing signature.
  expect(await verifyDownloadedRelease(unsigned, null, async () => '{', KEYS)).toMatchObject({ kind: 'yok' });
});

test('release notes come as a text or by version', () => {
  expect(normalizeReleaseNotes(' Yeni\r\nsatır ')).toBe('Yeni\nsatır');
  // A version becomes a heading, a note without one stands alone, and a blank note is dropped.
  expect(normalizeReleaseNotes([{ version: '1.4.0', note: ' a ' }, { note: 'b' }, { note: ' ' }])).toBe(
    '## 1.4.0\n\na\n\nb',
  );
  expect(normalizeReleaseNotes(undefined)).toBeNull();
});

test('a new version stands in the notifications until it is installed', async () => {
  const { updater, web } = await scene();
  const core = await testCore({ platform: { updater } });
  const owner = await core.signedIn('sahip');
  const { scheduler } = core.yonetim;
  const notices = async () => (await owner.call('bildirim.list', {})).items.map(({ title }) => title);
  await scheduler.runNow('update.check');
  expect(await notices()).toContain('Zevra 1.4.0 sürümü yayımlandı');
  // The scheduled check leaves a notification but sends no event; the check a user asks for sends
  // it.
  expect(core.events.map(({ event }) => event)).not.toContain('update.available');
  await owner.call('guncelleme.check', {});
  expect(core.events.map(({ event }) => event)).toContain('update.available');

  expect(await owner.call('guncelleme.download', {})).toMatchObject({ status: 'indirildi' });
  expect(await owner.call('guncelleme.status', {})).toMatchObject({
    currentVersion: '1.0.0',
    ready: true,
    progress: null,
    offer: { version: '1.4.0' },
  });
  // afterExit isn't called, so nothing is installed and the next scheduled check finds the old
  // version still running.
  await owner.call('guncelleme.install', {});
  // The installer failed: the old version is there again.
  await scheduler.runNow('update.check');
  expect(await notices()).toContain('Zevra 1.4.0 kurulamadı');

  // The updater's own version in the feed withdraws the offer: its notification goes, and install
  // is rejected.
  web.answer(LATEST, stringify(release('1.3.0')));
  await owner.call('guncelleme.check', {});
  expect(await notices()).not.toContain('Zevra 1.4.0 sürümü yayımlandı');
  await expect(owner.call('guncelleme.install', {})).rejects.toMatchObject({ code: 'DOGRULAMA' });
  web.answer(LATEST, 'bozuk');
  expect(await scheduler.runNow('update.check')).toMatchObject({ status: 'hata' });
  await owner.call('guncelleme.updateSettings', { autoCheck: false });
  expect(await scheduler.runNow('update.check')).toMatchObject({ message: 'Otomatik güncelleme kapalı.' });
});

test('a download that a newer version has overtaken is not offered as that version', async () => {
  const { updater, web } = await scene();
  const core = await testCore({ platform: { updater } });
  const { call } = await core.signedIn('sahip');
  await call('guncelleme.check', {});
  // While 1.4.0 is still being sent, the feed moves to 1.5.0 and a check sees it; only then does
  // the body end. The finished file belongs to 1.4.0, so 1.5.0 isn't ready.
  web.answer(FILE, async (_, response) => {
    web.answer(LATEST, stringify(release('1.5.0')));
    await call('guncelleme.check', {});
    response.end(INSTALLER);
  });
  await call('guncelleme.download', {});
  expect(await call('guncelleme.status', {})).toMatchObject({ offer: { version: '1.5.0' }, ready: false });
});

test('news are shown after an update until one user has seen them, never after a first installation', async () => {
  const core = await testCore();
  const [ada, veli] = [await core.signedIn('sahip'), await core.signedIn('izleyici')];
  expect(await veli.call('surum.whatsNew', {})).toEqual({
    show: false,
    currentVersion: '1.0.0',
    lastSeenVersion: '1.0.0',
  });
  // Puts the program in the state after an update from 0.9.0 to 1.0.0. One user's markSeen then
  // hides the news from the other too.
  core.database.sqlite.exec(
    `UPDATE settings SET value_json = '{"lastSeenVersion":"0.9.0"}' WHERE key = 'whatsnew'`,
  );
  expect(await veli.call('surum.whatsNew', {})).toMatchObject({ show: true });
  await veli.call('surum.markSeen', {});
  expect(await ada.call('surum.whatsNew', {})).toMatchObject({ show: false });
});
