/*
 * Exercises the factory reset on real temporary folders. A helper lays out an installation with a
 * database, an imported file and a freshly written token record, and returns an apply function
 * whose defaults stand for a plain start at NOW. The tests then vary the token, the clock, the
 * consent and the delete operations, and look at what is left on disk. The later ones check folder
 * validation, read-only files, the report text and link resolution on their own.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { join, parse } from 'node:path';
import { expect, test } from 'vitest';
import { holdFolder } from '#shell/folder-lock.ts';
import { computeDataPaths } from '../../runtime/data-paths.ts';
import { testFolder } from '../../testing/test-core.ts';
import { fabrikaSifirlamayiUygula, kalanOzeti, type SifirlamaGirdisi } from './apply.ts';
import { devamDosyaYolu } from './due.ts';
import { icerigiSil } from './empty-folder.ts';
import { gercekYoluCoz } from './folders.ts';
import { belirtecUret, belirtecYaz, RED_NEDENLERI } from './record.ts';
import { korunanYollariTopla, silinecekKokleriDogrula } from './roots.ts';

const NOW = new Date('2026-01-15T09:00:00.000Z');
const after = (ms: number) => new Date(NOW.getTime() + ms);
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

function installation(override?: string) {
  const appDataDir = testFolder();
  // Without an override the second argument stays undefined, so the data folder takes its default
  // place.
  const paths = computeDataPaths(appDataDir, override && join(appDataDir, override));
  const { dataDir, windowDir } = paths;
  const copies = join(dataDir, 'SqlKopya');
  const tools = join(dataDir, 'Araclar');
  for (const dir of [paths.filesDir, paths.backupDir, copies, tools, join(windowDir, 'Tarayici')])
    mkdirSync(dir, { recursive: true });
  writeFileSync(paths.dbPath, 'veri');
  writeFileSync(join(paths.filesDir, 'mizan.xlsx'), 'x');
  const ortam = {
    paths,
    appDataDir,
    override: override && paths.dataDir,
    korunanYollar: korunanYollariTopla(),
  };
  const token = belirtecUret();
  const tokenFile = belirtecYaz(paths, { token, yedekYolu: '/yedek', kullanici: 'ayse', simdi: NOW });
  // The defaults carry neither token nor consent; fields given by a test replace them.
  const apply = (input: Partial<SifirlamaGirdisi> = {}) =>
    fabrikaSifirlamayiUygula({ paths, ortam, simdi: NOW, devamOnaylandi: false, ...input });
  return { appDataDir, paths, ortam, token, tokenFile, apply };
}

test.each([undefined, 'Muhasebe'])(
  'a confirmed reset deletes what is the program’s own, once (data folder: %s)',
  (override) => {
    const { paths, token, apply } = installation(override);
    const foreign = join(paths.dataDir, 'butce.xlsx');
    writeFileSync(foreign, 'kullanıcının');
    // The update folder and the lock file belong to the window folder but must outlive the reset.
    mkdirSync(join(paths.windowDir, 'Guncelleme'));
    holdFolder(paths.windowDir);
    const elsewhere = testFolder();
    writeFileSync(join(elsewhere, 'belge.pdf'), 'x');
    // A link out of the data folder: the link has to go, its target must stay.
    symlinkSync(elsewhere, join(paths.filesDir, 'baglanti'));
    // Arrays are matched by full length, so the protected update folder and lock file must not be
    // listed as skipped.
    expect(apply({ belirtec: token })).toMatchObject({
      durum: 'tamam',
      yedekYolu: '/yedek',
      atlanan: [foreign],
      devam: false,
    });
    // With an override the window folder lies inside the data folder and stays because of the two
    // protected items in it.
    expect(readdirSync(paths.dataDir)).toEqual(override ? ['Pencere', 'butce.xlsx'] : ['butce.xlsx']);
    expect(readdirSync(paths.windowDir)).toEqual(['Guncelleme', 'kullanimda']);
    expect(existsSync(join(elsewhere, 'belge.pdf'))).toBe(true);
    // The first run consumed the token, so the same one finds no record.
    expect(apply({ belirtec: token })).toEqual({ durum: 'reddedildi', neden: RED_NEDENLERI.yok });
    expect(apply()).toEqual({ durum: 'yok' });
  },
);

test('a token that is wrong, old or written for other folders deletes nothing', () => {
  const { paths, token, tokenFile, apply } = installation();
  const record = readFileSync(tokenFile, 'utf8');
  expect(record).not.toContain(token);
  // Each change starts from the original record, so the alterations do not add up from case to
  // case.
  const change = (fields: object) =>
    writeFileSync(tokenFile, JSON.stringify({ ...JSON.parse(record), ...fields }));
  const reasonOf = (input: Partial<SifirlamaGirdisi>) => {
    const result = apply({ belirtec: token, ...input });
    return result.durum === 'reddedildi' && result.neden;
  };
  expect(reasonOf({ belirtec: belirtecUret() })).toBe(RED_NEDENLERI.eslesmiyor);
  expect(reasonOf({ simdi: after(DAY) })).toBe(RED_NEDENLERI.suresi_doldu);
  // A clock set back by 61 seconds is refused, while the 50 seconds at the end of this test are
  // tolerated.
  expect(reasonOf({ simdi: after(-61_000) })).toBe(RED_NEDENLERI.suresi_doldu);
  change({ dataDir: testFolder() });
  expect(reasonOf({})).toBe(RED_NEDENLERI.yol_farkli);
  change({ durum: 'bitti' });
  expect(reasonOf({})).toBe(RED_NEDENLERI.bitmis);
  change({ surum: 2 });
  expect(reasonOf({})).toBe(RED_NEDENLERI.bozuk);
  expect(existsSync(paths.dbPath)).toBe(true);
  writeFileSync(tokenFile, record);
  // The restored record still works, which shows that none of the refusals used up or deleted
  // anything.
  expect(apply({ belirtec: token, simdi: after(-50_000) }).durum).toBe('tamam');
});

test('what a locked file holds back is finished with the user’s consent, within a day', () => {
  const { paths, token, apply } = installation();
  const waits: number[] = [];
  const locked = () => {
    throw Object.assign(new Error('dolu'), { code: 'EBUSY' });
  };
  // The fake sleep only notes the requested milliseconds, so the retries take no real time; void
  // drops the number that push returns.
  const silme = { uyku: (ms: number) => void waits.push(ms), islemler: { unlink: locked, rmdir: locked } };
  const first = apply({ belirtec: token, silme });
  expect(first).toMatchObject({ durum: 'eksik', yedekYolu: '/yedek' });
  // reduce has no start value and throws on an empty array, so this also demands at least one
  // wait.
  expect(waits.reduce((sum, ms) => sum + ms)).toBeLessThanOrEqual(60_000);

  // Exactly one day later the continuation is still valid, but without consent it only asks and
  // deletes nothing.
  expect(apply({ simdi: after(DAY) })).toEqual({
    durum: 'onay_bekliyor',
    yedekYolu: '/yedek',
    olusturma: NOW.toISOString(),
  });
  expect(existsSync(paths.dbPath)).toBe(true);
  // Kept aside because the successful run removes this file; it is put back below to stand for a
  // stale record.
  const continuation = readFileSync(devamDosyaYolu(paths));
  // No silme is passed this time, so the real delete operations run and nothing is locked any
  // more.
  expect(apply({ devamOnaylandi: true })).toMatchObject({ durum: 'tamam', devam: true });
  expect(readdirSync(paths.dataDir)).toEqual([]);

  writeFileSync(devamDosyaYolu(paths), continuation);
  writeFileSync(paths.dbPath, 'yeni');
  // One millisecond past the day even consent does not help: the stale record is removed and the
  // new database stays.
  expect(apply({ simdi: after(DAY + 1), devamOnaylandi: true })).toMatchObject({ durum: 'reddedildi' });
  expect(readdirSync(paths.dataDir)).toEqual(['zevra.sqlite']);
});

test('no folder but the program’s own is ever emptied', () => {
  // Returns a function because the validation throws, and expect has to make the call itself. Each
  // call gets a fresh application folder unless one is given.
  const refusalOf = (override: string, appDataDir = testFolder()) => {
    const paths = computeDataPaths(appDataDir, override);
    const ortam = { paths, appDataDir, override, korunanYollar: korunanYollariTopla() };
    return () => silinecekKokleriDogrula(paths, ortam);
  };
  const [unrelated, home] = [testFolder(), join(testFolder(), 'ev')];
  writeFileSync(join(unrelated, 'butce.xlsx'), '');
  // A link to the home folder must be judged by where it leads, not by its own harmless path.
  symlinkSync(homedir(), home);
  expect(refusalOf(parse(unrelated).root)).toThrow('bir sürücü kökü');
  expect(refusalOf(join(homedir(), 'Documents'))).toThrow('korunan bir klasörü');
  expect(refusalOf(home)).toThrow('korunan bir klasörü');
  expect(refusalOf(unrelated)).toThrow('Zevra veri düzeni');
  // One folder name of the program's layout is enough to recognise the folder, even beside a
  // foreign file.
  mkdirSync(join(unrelated, 'Yedekler'));
  expect(refusalOf(unrelated)).not.toThrow();

  const { paths, ortam } = installation();
  // The data folder no longer agrees with the one described by ortam, and the mismatch alone is
  // refused.
  const elsewhere = { ...paths, dataDir: unrelated };
  expect(() => silinecekKokleriDogrula(elsewhere, ortam)).toThrow('düzeniyle aynı değil');
});

test('a read-only file is made writable and deleted', () => {
  const folder = testFolder();
  const file = join(folder, 'salt-okunur');
  writeFileSync(file, '');
  chmodSync(file, 0o444);
  let refused = false;
  // The first call fails as a read-only file does, and the second proves by writing that the file
  // was made writable in between. Nothing is really deleted; the count of 1 comes from the call
  // that succeeded.
  const unlink = () => {
    if (!refused) {
      refused = true;
      throw Object.assign(new Error('izin yok'), { code: 'EPERM' });
    }
    expect(() => writeFileSync(file, 'x')).not.toThrow();
  };
  const result = icerigiSil(folder, { uyku: () => {}, islemler: { unlink, rmdir: unlink } });
  expect(result).toEqual({ silinen: 1, kalan: [], atlanan: [] });
});

test('the report names fifteen items and counts the others', () => {
  const items = Array.from({ length: 20 }, (_, index) => ({ yol: `/veri/${index}`, kod: 'EBUSY' }));
  const lines = kalanOzeti(items, '/veri').split('\n');
  // One heading, 15 items, one line for the other 5 and one line of advice make 18, so index 16 is
  // the line that counts.
  expect(lines).toHaveLength(18);
  expect(lines[16]).toBe('... ve 5 öğe daha.');
});

test('a path resolves its links as far as it exists', () => {
  const [folder, target] = [testFolder(), testFolder()];
  symlinkSync(target, join(folder, 'Var'));
  // Var exists and is followed, the two missing names are appended as they are. The target is
  // resolved too, as the temporary folder may itself lie behind a link.
  expect(gercekYoluCoz(join(folder, 'Var', 'Yok1', 'Yok2'))).toBe(
    join(gercekYoluCoz(target), 'Yok1', 'Yok2'),
  );
});
