/*
 * Exercises the reset request as far as the restart it asks for, and the backup function on its
 * own with copies that fail on purpose. `scene` gives a signed-in owner and a `start` that sends
 * valid input, so a test overrides just the fields it is about. The restarts asked for are read
 * from `core.resets`, and the results are judged by what lies on disk and by whether a later write
 * is still accepted.
 */
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { openDatabase } from '../../db/connection.ts';
import { computeDataPaths } from '../../runtime/data-paths.ts';
import { hashPassword } from '../../security/passwords.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { bulutKlasoruMu } from './cloud-folder.ts';
import { tamYedekAl } from './full-backup.ts';
import { belirtecDogrula } from './record.ts';

const PASSWORD = 'uzun ve güvenli';

/**
 * The request checks the password again, so the owner needs a real hash of `PASSWORD`; a session
 * alone would not do.
 */
async function scene() {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip', { passwordHash: await hashPassword(PASSWORD) });
  const start = (input: Partial<OperationInput<'fabrikaSifirla.baslat'>> = {}) =>
    owner.call('fabrikaSifirla.baslat', {
      password: PASSWORD,
      confirm: 'SIFIRLA',
      yedekAl: true,
      yedekKlasoru: null,
      bulutOnay: false,
      ...input,
    });
  return { core, owner, start };
}

test('a confirmed reset backs all up, closes the data for writes and starts the program again', async () => {
  const { core, owner, start } = await scene();
  const { filesDir, dataDir } = core.paths;
  mkdirSync(filesDir, { recursive: true });
  writeFileSync(join(filesDir, 'mizan.xlsx'), 'x');
  // The backup's readme has to name this link by its full path, which the check on OKUBENI.txt
  // looks for.
  symlinkSync(testFolder(), join(filesDir, 'baglanti'));
  // A file of the user's own, directly in the data folder: the listing of `Veriler` below shows
  // that it is not copied there.
  writeFileSync(join(dataDir, 'butce.xlsx'), 'kullanıcının');
  const chosen = testFolder();
  const { yedekYolu } = await start({ yedekKlasoru: chosen });
  const backup = yedekYolu ?? '';
  expect(readdirSync(chosen)).toHaveLength(1);
  expect(readdirSync(join(backup, 'Veriler')).sort()).toEqual(['Dosyalar', 'zevra.sqlite']);
  expect(readFileSync(join(backup, 'OKUBENI.txt'), 'utf8')).toContain(`- ${join(filesDir, 'baglanti')}\r\n`);
  // The audit entry is committed before the snapshot is taken, so the copy must already hold it.
  const copy = openDatabase(join(backup, 'Veriler', 'zevra.sqlite'));
  expect(copy.sqlite.prepare('SELECT action FROM audit_log').all()).toEqual([
    { action: 'fabrikaSifirla.baslat' },
  ]);
  copy.close();

  const [reset] = core.resets;
  // The token handed to the restart has to match the record on disk, since the next start has
  // nothing else to go by in this check.
  expect(belirtecDogrula(core.paths, reset?.token ?? '', new Date())).toMatchObject({
    ok: true,
    kayit: { yedekYolu },
  });
  // The write lock outlasts a successful request: an ordinary write and a second reset are both
  // turned away, and just one restart is asked for.
  await expect(owner.call('companies.create', { code: 'ADA', name: 'Ada' })).rejects.toThrow('sıfırlama');
  await expect(start()).rejects.toThrow('sıfırlama');
  expect(core.resets).toHaveLength(1);
});

test('a refused or failed reset leaves everything as it was', async () => {
  const { core, owner, start } = await scene();
  const chosen = testFolder();
  await expect(start({ password: 'yanlış', yedekKlasoru: chosen })).rejects.toThrow('Parola hatalı.');
  // This folder is never created; its name in the path is enough to ask for the consent that
  // `start` leaves at false.
  const cloud = join(chosen, 'Dropbox');
  await expect(start({ yedekKlasoru: cloud })).rejects.toThrow('bulut');
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  await expect(
    manager.call('fabrikaSifirla.baslat', {
      password: PASSWORD,
      confirm: 'SIFIRLA',
      yedekAl: false,
      yedekKlasoru: null,
      bulutOnay: true,
    }),
  ).rejects.toThrow('tüm şirketlere erişimi');
  await expect(start({ yedekKlasoru: core.paths.dataDir })).rejects.toThrow('dışarıda olmalıdır');
  // A plain file where a folder is needed makes the backup fail after the database was closed for
  // writes, so this case goes through the undo path.
  const file = join(chosen, 'dosya');
  writeFileSync(file, '');
  await expect(start({ yedekKlasoru: file })).rejects.toThrow('Yedek alınamadı');
  expect([readdirSync(chosen), core.resets]).toEqual([['dosya'], []]);
  // No reset record may stay behind, or a later start could find it.
  expect(readdirSync(core.paths.dataDir).filter((name) => name.startsWith('fabrika'))).toEqual([]);
  // Succeeds only if the failed requests above have left the database open for writes.
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
});

test('a failed backup takes away what it made and nothing else', async () => {
  const [{ paths }, chosen] = [await testCore(), testFolder()];
  writeFileSync(join(chosen, 'eski'), '');
  // The database copy is passed in as a function, so each case below decides how that step ends.
  const backUp = (hedef: string, veritabaniAnlik: (file: string) => Promise<void>) =>
    tamYedekAl({ paths, hedef, veritabaniAnlik, simdi: new Date(), surum: '1.0.0' });
  const full = () => Promise.reject(Object.assign(new Error('dolu'), { code: 'ENOSPC' }));
  // Neither `yeni` nor `yedek` exists beforehand; the listings further down show that the parent
  // made on the way is removed as well.
  await expect(backUp(join(chosen, 'yeni', 'yedek'), full)).rejects.toThrow(
    'Yedek alınamadı: Hedef sürücüde yeterli boş yer yok.',
  );
  // These 9000 bytes are no SQLite database: a copy that was written without an error must still
  // fail the check.
  await expect(
    backUp(join(chosen, 'bozuk'), async (file) => writeFileSync(file, 'x'.repeat(9000))),
  ).rejects.toThrow('Yedeklenen veri tabanı doğrulanamadı');
  // Counted first, so that `closed` calls just the exit listeners that the backup added and not
  // those of the test runner.
  const atEnd = process.listeners('exit').length;
  // Plays a program that ends in the middle of a backup: the added listeners must clear the
  // half-made folder at once. It then returns without writing a database file, so the backup fails
  // too.
  const closed = async () => {
    for (const leave of process.listeners('exit').slice(atEnd)) leave(0);
    expect(readdirSync(chosen)).toEqual(['eski']);
  };
  await expect(backUp(join(chosen, 'yarim'), closed)).rejects.toThrow('Yedek alınamadı');
  expect(process.listeners('exit')).toHaveLength(atEnd);
  // A target that already exists is refused before anything is made in it, and `eski` survives the
  // clean-up.
  await expect(backUp(chosen, full)).rejects.toThrow('zaten var');
  expect(readdirSync(chosen)).toEqual(['eski']);
});

test('what a killed program left in its journal stands in the backup’s own database file', async () => {
  const [paths, hedef] = [computeDataPaths(testFolder()), join(testFolder(), 'yedek')];
  mkdirSync(paths.dataDir, { recursive: true });
  // This connection stays open during the backup, so its table may still stand in the journal
  // alone. No `veritabaniAnlik` is passed here, and the copy must come out as one file that holds
  // the table.
  const running = openDatabase(paths.dbPath);
  running.sqlite.exec('CREATE TABLE son (is_adi TEXT)');
  const { dosyaSayisi } = await tamYedekAl({ paths, hedef, simdi: new Date(), surum: '1.0.0' });
  running.close();
  expect([dosyaSayisi, readdirSync(join(hedef, 'Veriler'))]).toEqual([1, ['zevra.sqlite']]);
  const copy = openDatabase(join(hedef, 'Veriler', 'zevra.sqlite'));
  expect(copy.sqlite.prepare('SELECT name FROM sqlite_schema').all()).toEqual([{ name: 'son' }]);
  copy.close();
});

// A provider's name counts with a suffix such as " - Ada Ticaret", but not as the mere beginning
// of another word, as in `Dropboxsuz`. A variable that holds only blanks names no folder.
test.each([
  ['/ev/ayse/OneDrive - Ada Ticaret/Belgeler', {}, true],
  ['/ev/ayse/Library/CloudStorage/GoogleDrive-ayse@ada.example', {}, true],
  ['/ev/ayse/Belgeler', { OneDrive: '/ev/ayse/Belgeler' }, true],
  ['/ev/ayse/Belgeler', { OneDrive: '  ' }, false],
  ['/ev/ayse/Dropboxsuz', {}, false],
])('%s in a cloud: %o %s', (path, env, expected) => {
  expect(bulutKlasoruMu(path, env)).toBe(expected);
});
