/*
 * Runs the backup handlers end to end, from picking a file through restoring it, dropping the copy
 * and refreshing from a watched folder, against a fake SQL server and a test core whose clock
 * stands still. A test gets its helpers from `backupCore`: `pick` writes a file and opens a
 * session on it, `restore` spends that session's token, and `copies`, `files` and
 * `adminStatements` show what was left behind. State is shared through `driver.server`, so a
 * header or version changed there shapes the restores that follow in the same test. The clock
 * matters too, because copies are named by its minute and picks expire by it.
 */
import { mkdirSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { gmsBackupBytes, zipBytes } from '../../testing/gms-backup.ts';
import { FakeSqlDriver } from '../../testing/sql/fake-server.ts';
import { fakeBakBytes, fakeTools } from '../../testing/sql/fake-tools.ts';
import { fixtureServer } from '../../testing/sql/fixture-server.ts';
import { openKeyProtector, testCore } from '../../testing/test-core.ts';
import { kaynakRuntimeOf, setKaynakTestHooks } from '../runtime.ts';
import { sourceLabelOf } from '../sync/write.ts';
import { dropAbandonedCopies } from './copies.ts';
import { refreshFromWatchFolder } from './watch-folder.ts';

const jobId = 'is-yedek-0001';
const BAK = fakeBakBytes('bir');
const MDF = Buffer.from('\x01\x0fveri');

/**
 * Builds a new core, company, server and folder for each caller, so tests share no state. The
 * clock moves only when a test sets it, which is why names such as `..._202612211830` can be
 * written out in the expectations.
 */
async function backupCore() {
  const core = await testCore({ platform: { keyProtector: openKeyProtector } });
  core.setNow('2026-12-21T18:30:45.123Z');
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const driver = new FakeSqlDriver(fixtureServer());
  setKaynakTestHooks(core.router, { driver, tools: fakeTools() });
  const folder = join(core.paths.dataDir, 'Yedekleri');
  mkdirSync(folder, { recursive: true });
  let written = 0;
  function write(name: string, bytes: Buffer | string) {
    writeFileSync(join(folder, name), bytes);
    // Sets both file times to a counter in seconds (1, 2, 3 ...) instead of the real time. A file
    // written later is therefore newer by its date even when two writes fall in the same instant,
    // and the watch folder tests depend on that order.
    utimesSync(join(folder, name), ++written, written);
    return join(folder, name);
  }
  async function pick(name: string, bytes: Buffer | string) {
    // The hook answers the file dialog in advance, so it must be set right before the call that
    // would open it.
    setKaynakTestHooks(core.router, { nextPickedFiles: [write(name, bytes)] });
    const picked = await owner.call('kaynak.yedekSec', { companyId, jobId });
    if (picked.status !== 'ok') throw new Error('Seçilmedi.');
    return picked.session;
  }
  // Picks the file anew on each call, so a refusal at the pick also rejects here. `more` is spread
  // last and can override the local mode, for example with `mode: 'ornek'` or a `sourceId`.
  const restore = async (
    name: string,
    bytes: Buffer,
    more: Partial<OperationInput<'kaynak.yedekGeriYukle'>> = {},
  ) =>
    owner.call('kaynak.yedekGeriYukle', {
      companyId,
      jobId,
      token: (await pick(name, bytes)).token,
      name: 'Şirket Yedeği',
      ...({ mode: 'yerel', program: 'zirve' } as const),
      ...more,
    });
  return {
    core,
    owner,
    companyId,
    driver,
    folder,
    write,
    pick,
    restore,
    // The first database belongs to the fixture server itself; what comes after it was put there
    // by restores or by the test.
    copies: () => driver.server.databases.slice(1).map(({ name }) => name),
    files: () => readdirSync(join(core.paths.dataDir, 'SqlKopya')),
    // Makes statements fail from now on. The pattern is tried on the query's id, a space and its
    // text, so a step can be named by either. A second call replaces the first, and since the
    // tested string holds at least that space, `failAt(/^$/)` matches nothing and ends the
    // failures.
    failAt(step: RegExp, message = 'Olmadı.') {
      driver.beforeQuery = (id, sql) => {
        if (step.test(`${id} ${sql}`)) throw new SqlDriverError(message, 'localdb');
      };
    },
  };
}

test('files are told by their content first, archives by what they hold', async () => {
  const { pick } = await backupCore();
  // Name, content, expected format, whether it can be restored, and a part of the note. The names
  // mislead on purpose: `a.ldf` holds a zip and is told as one. Equal bytes under `a.mdf` and
  // `a.dat` show where the name does count: the second stays unknown, and its note gives the first
  // bytes in hex, `01 0f` and then `veri`. In `a.zip`, `a.TXT` and `b.txt` count as one extension.
  const cases: [string, Buffer | string, string, boolean, string?][] = [
    ['a.yed', BAK, 'mtf_bak', true],
    ['sikistirilmis.bak', 'MSSQLBAK\x02', 'mtf_bak', true],
    ['a.ldf', zipBytes({ 'alt/a.BAK': BAK }), 'zip', true],
    ['y.zip', zipBytes({ 'ADA_2026_01.03.2026.yed': BAK }), 'zip', true],
    ['a.zip', zipBytes({ 'a.TXT': '', 'b.txt': '', 'c.pdf': '' }), 'zip', false, 'uzantılar: txt, pdf)'],
    ['b.zip', zipBytes({ 'x/YedekBilgi.xml': '', 'a.xml': '' }), 'zip', false, ' 2 adet tablo'],
    ['c.zip', gmsBackupBytes(), 'gms_xml', true],
    ['d.zip', 'PK\x03\x04yarım', 'zip', true],
    ['a.7z', Buffer.from('377abcaf271c', 'hex'), '7z', true],
    ['a.mdf', MDF, 'mdf', true],
    ['a.dat', MDF, 'bilinmiyor', false, '010f76657269'],
    ['a.db', '\0\0\0\0Standard ACE DB', 'access', false],
  ];
  // The name given to `expect` tells which row failed, as all rows run in one test.
  for (const [name, bytes, format, supported, note = ''] of cases)
    expect((await pick(name, bytes)).format, name).toMatchObject({
      format,
      supported,
      note: expect.stringContaining(note),
    });
  await expect(pick('bos.bak', '')).rejects.toThrow('Seçilen dosya boş.');
});

test('a backup is restored once, under a free name, until its copy is dropped', async () => {
  const { owner, companyId, driver, restore, pick, copies } = await backupCore();
  const { source, backup } = await restore('a.bak', BAK);
  expect(source).toMatchObject({ status: 'hazir', accessMode: 'yedek_yerel', backup: { id: backup.id } });
  expect(backup.sourceDatabaseName).toBe('ZIRVE_DENEME_2026');
  // A second database in the same backup file, at position 3. Being the last in the header it is
  // the one restored, hence `FILE = 3` in the statements below.
  driver.server.backupHeader?.push({ Position: 3, DatabaseName: 'UCUNCU' });
  const several = await restore('b.zip', zipBytes({ 'b.yed': BAK, 'c.bak': BAK }));
  expect(several.warnings).toEqual([
    expect.stringContaining('2 yedek var; yalnız b.yed'),
    expect.stringContaining(
      '2 veri tabanının yedeği var (ZIRVE_DENEME_2026, UCUNCU); yalnız en son alınan UCUNCU',
    ),
  ]);
  // The clock has not moved between the two restores, so both would be called `..._1830`. The
  // second takes the next minute, `..._1831`, as its free name.
  expect(copies()).toEqual([
    'ZEVRA_KOPYA_SIRKET_YEDEGI_202612211830',
    'ZEVRA_KOPYA_SIRKET_YEDEGI_202612211831',
  ]);
  // The file list has to be read first, because the restore moves each listed file to a name of
  // the copy: `1831_0.mdf` for the data and `1831_1.ldf` for the log.
  expect(driver.adminStatements.filter((sql) => sql.includes('FILE = 3'))).toEqual([
    expect.stringMatching(/^RESTORE FILELISTONLY/),
    expect.stringMatching(/^RESTORE DATABASE .*1831_0\.mdf'.*1831_1\.ldf', RECOVERY$/),
  ]);

  // The name is new but the bytes are those of `a.bak`; a repeat is known by content.
  await expect(restore('aynisi.bak', BAK)).rejects.toThrow('zaten geri yüklendi');
  const drop = (version: number) =>
    owner.call('kaynak.kopyaSil', { backupId: backup.id, version, reason: 'Gerekmiyor', jobId });
  // A stale version is refused before the server is touched, so both copies still stand
  // afterwards.
  await expect(drop(9)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  expect(copies()).toHaveLength(2);
  expect(await drop(1)).toMatchObject({ status: 'silindi' });
  // The state is checked ahead of the version, so a second drop says that the copy is gone and not
  // that versions clash.
  await expect(drop(2)).rejects.toThrow('Kopya zaten silinmiş.');
  expect(copies()).toEqual([several.backup.databaseName]);
  expect(await owner.call('kaynak.liste', { companyId })).toContainEqual(
    expect.objectContaining({ id: source.id, status: 'taslak', backup: null }),
  );
  // Once the copy is dropped its content no longer counts as restored, and the same file can go
  // back into the same source.
  expect((await pick('a.bak', BAK)).alreadyRestored).toBeNull();
  expect((await restore('a.bak', BAK, { sourceId: source.id })).source).toMatchObject({
    id: source.id,
    status: 'hazir',
  });
});

test('a source that has read one firm takes no other one’s backup, but that of a new year', async () => {
  const { driver, restore, copies } = await backupCore();
  const [header] = driver.server.backupHeader ?? [];
  const { source } = await restore('a.bak', BAK);
  // The bytes are made from the database name, so that each backup has its own content. With equal
  // bytes the refusal would be for a repeated file, and the firm would never be compared.
  const next = (DatabaseName: string) => {
    driver.server.backupHeader = [{ ...header, DatabaseName }];
    return restore(`${DatabaseName}.bak`, fakeBakBytes(DatabaseName), { sourceId: source.id });
  };
  await expect(next('BORA_2026')).rejects.toThrow('Bu yedek BORA firmasının');
  expect(copies()).toHaveLength(1);
  // `ZIRVE_DENEME_2027` differs from the first backup's `ZIRVE_DENEME_2026` in its year alone, so
  // it counts as the same firm.
  expect((await next('ZIRVE_DENEME_2027')).source.id).toBe(source.id);
});

test('of a file only a full backup is restored, and what came after it is told', async () => {
  const { driver, restore } = await backupCore();
  const [full] = driver.server.backupHeader ?? [];
  // The same header entry turned into a differential backup at position 2; the full one stays
  // ahead of it in the file.
  const differential = { ...full, BackupType: '5', Position: '2' };
  driver.server.backupHeader = [{ ...full }, differential];
  const { warnings } = await restore('a.bak', BAK);
  expect(warnings).toEqual([expect.stringContaining('tam yedekten sonra')]);
  expect(driver.adminStatements.join()).not.toContain('FILE = 2');
  // Now the file holds no full backup at all, so there is nothing that a differential could build
  // on and the restore is refused.
  driver.server.backupHeader = [differential];
  await expect(restore('b.bak', fakeBakBytes('iki'))).rejects.toThrow('yalnız fark ya da günlük yedeği');
});

// Both times must give 2 January. In Istanbul, three hours ahead of UTC, 00:30 turned into UTC
// would fall on the 1st, and 22:30Z turned into local time would be 01:30 on the 3rd. The day is
// thus taken as written, without any conversion.
test.each([
  ['after midnight', '2027-01-02 00:30:00'],
  ['in the evening, as the network driver tells it,', '2027-01-02T22:30:00.000Z'],
])('a backup finished %s is named by the day that the clock showed', async (_, BackupFinishDate) => {
  // Without a fixed zone the result would depend on the machine, and on one running in UTC a wrong
  // conversion would pass unnoticed.
  vi.stubEnv('TZ', 'Europe/Istanbul');
  onTestFinished(() => void vi.unstubAllEnvs());
  const { core, driver, restore } = await backupCore();
  // Changes the header entry in place, so it has to come before the restore that reads it.
  Object.assign(driver.server.backupHeader?.at(-1) ?? {}, { BackupFinishDate });
  const { source } = await restore('a.bak', BAK);
  const row = findById(core.database, dataSources, source.id);
  expect(row && sourceLabelOf(core.database.db, row, '2026', '2027-01-02T09:00:00.000Z')).toContain(
    'a.bak · 02.01.2027 · 2026',
  );
});

test('an archive that holds only a data file is attached with its log', async () => {
  const { driver, restore } = await backupCore();
  // The log lies beside the data file inside the archive and is unpacked with it. That is why the
  // statement ends in a plain `FOR ATTACH`, not in a rebuilt log.
  await restore('a.zip', zipBytes({ 'Veri/A.MDF': MDF, 'Veri/A_log.ldf': 'günlük' }));
  expect(driver.adminStatements.filter((sql) => sql.startsWith('CREATE'))).toEqual([
    expect.stringMatching(/_log\.ldf'\) FOR ATTACH$/),
  ]);
});

test('a data file is attached as a copy, with its log when there is one', async () => {
  const { core, owner, driver, restore, write, files, folder } = await backupCore();
  // No log lies beside `a.mdf`, so the server is told to build a new one.
  const { backup } = await restore('a.mdf', MDF);
  write('b_Log.ldf', 'günlük');
  // Doubling the bytes keeps the start by which a data file is known but changes the content, so
  // this is not refused as a repeat. Its log is found although `b_Log.ldf` is written with a
  // capital.
  await restore('b.mdf', Buffer.concat([MDF, MDF]));
  const attached = driver.adminStatements.filter((sql) => sql.startsWith('CREATE'));
  expect(attached).toEqual([
    expect.stringMatching(/REBUILD_LOG$/),
    expect.stringMatching(/_log\.ldf'\) FOR ATTACH$/),
  ]);
  // The folder of the picked files appears in no attach statement: the server gets copies, and the
  // user's own files stay out of its hands.
  expect(attached.join()).not.toContain(folder);
  await owner.call('kaynak.kopyaSil', { backupId: backup.id, version: 1, reason: 'Gerekmiyor', jobId });
  // Cuts off `ZEVRA_KOPYA_SIRKET_YEDEGI_`, which is 26 characters long. Only the second copy's
  // files remain, as dropping the first removed its own.
  expect(files().map((name) => name.slice(26))).toEqual(['202612211831.mdf', '202612211831_log.ldf']);
  const note = async () => (await owner.call('kaynak.kopyalar', {}))[0]?.message;
  expect(await note()).toBeNull();
  // Takes the files away behind the program's back. The record still says that the copy stands, so
  // the list has to look at the disk to notice it.
  rmSync(join(core.paths.dataDir, 'SqlKopya'), { recursive: true });
  expect(await note()).toContain('dosyaları bu bilgisayarda yok');
});

// The steps come in the order of a restore: the restore itself, the switch to read-only, and the
// check of permissions by query id. Incompatible versions are recognised in an English and a
// Turkish server message and get a text of their own; other messages are passed on as they are.
test.each([
  [/RESTORE DATABASE/, 'That version is incompatible', 'daha yeni bir SQL Server'],
  [/RESTORE DATABASE/, 'Bu sürüm, bu sunucuyla uyumlu değil', 'daha yeni bir SQL Server'],
  [/READ_ONLY WITH/, 'Kilitli.', 'Kilitli.'],
  [new RegExp(`^${QUERY_IDS.permissions}`), 'Koptu.', 'Koptu.'],
])('a failure at %s leaves no copy, no file and no record', async (step, raised, shown) => {
  const { owner, companyId, restore, failAt, copies, files } = await backupCore();
  failAt(step, raised);
  await expect(restore('a.zip', zipBytes({ 'a.bak': BAK }))).rejects.toThrow(shown);
  // The backup came out of an archive, so an empty folder also means that what was unpacked is
  // gone.
  expect([copies(), files(), await owner.call('kaynak.liste', { companyId })]).toEqual([[], [], []]);
});

test('a copy that the program was making or reading when it ended is dropped at its next start', async () => {
  const { core, driver, restore, copies, files } = await backupCore();
  const { backup } = await restore('a.bak', BAK);
  // Two cases side by side: a copy that has a record, and `lost`, which has a database and files
  // but no record.
  const [folder, lost] = [join(core.paths.dataDir, 'SqlKopya'), 'ZEVRA_KOPYA_BORA_202612211700'];
  for (const name of [`${backup.databaseName}.mdf`, `${backup.databaseName}.yarim`, `${lost}.mdf`])
    writeFileSync(join(folder, name), '');
  writeFileSync(join(folder, `${lost}.yarim`), '');
  mkdirSync(join(folder, 'gecici-1'));
  driver.server.databases.push({ name: lost, tables: [] });
  const runtime = kaynakRuntimeOf(core.router);
  if (runtime) await dropAbandonedCopies(runtime);
  // The record decides. The recorded copy loses only its `.yarim` file and keeps its database and
  // `.mdf`, while `lost` goes entirely, and the temporary folder with it.
  expect([copies(), files()]).toEqual([[backup.databaseName], [`${backup.databaseName}.mdf`]]);
});

test('a copy on the server needs the confirmation, and keeps the reader’s password only', async () => {
  const { core, owner, companyId, driver, restore, copies } = await backupCore();
  const admin = { auth: 'sql', username: 'sa', password: 'yonetici-gizli' } as const;
  const server = { host: 'localhost', username: 'zevra_okuyucu', password: 'okur' };
  // The confirmation is asked for before anything is restored. Below, `kopya` in small letters is
  // accepted as well.
  await expect(restore('a.bak', BAK, { mode: 'ornek', server, admin })).rejects.toThrow('KOPYA yazın');
  // A server this old is given `sp_addrolemember` to put the reader into its role.
  driver.server.productVersion = '10.50.1600.1';
  const { source, backup } = await restore('a.bak', BAK, { mode: 'ornek', server, admin, confirm: 'kopya' });
  expect(source).toMatchObject({ accessMode: 'yedek_ornek', status: 'hazir', hasSecret: true });
  // The order counts: the reader must be added while the database can still be written, and the
  // connection moves to `master` before the database is made read-only. The `s` flag lets the
  // pattern run across statements.
  expect(driver.adminStatements.join('\n')).toMatch(
    /TO N'C:\\ZirveData\\ZEVRA_OKUMA_.*sp_addrolemember.*USE \[master\].*READ_ONLY/s,
  );
  // Searches the whole database file as bytes, so the password would be found in whichever table,
  // history or audit row it had ended up.
  expect(Buffer.from(core.database.sqlite.serialize()).includes(admin.password)).toBe(false);
  const order = { backupId: backup.id, version: 1, reason: 'Gerekmiyor', jobId };
  // A copy on a separate server cannot be dropped with the reader's login; without `admin` the
  // order stops before any connection.
  await expect(owner.call('kaynak.kopyaSil', order)).rejects.toThrow('dbcreator');
  const moveTo = async (host: string) => {
    // Each move changes the source, so its present version is read from the list first.
    const [{ id, version } = source] = await owner.call('kaynak.liste', { companyId });
    const connection = { ...server, host, database: backup.databaseName };
    await owner.call('kaynak.guncelle', { id, version, name: 'Yedek', program: 'zirve', connection });
  };
  await moveTo('YENI');
  // Takes the copy off the fake server, as if `YENI` were another machine. Once it is put back,
  // the same order succeeds although the host's name still differs, because the copy is found
  // there.
  const databases = driver.server.databases.splice(1);
  await expect(owner.call('kaynak.kopyaSil', { ...order, admin })).rejects.toThrow('localhost sunucusunda');
  driver.server.databases.push(...databases);
  await owner.call('kaynak.kopyaSil', { ...order, admin });
  expect(copies()).toEqual([]);
});

test('a pick serves only its user and its company, and not for long', async () => {
  const { core, owner, companyId, pick } = await backupCore();
  const order = {
    companyId,
    jobId,
    token: (await pick('a.bak', BAK)).token,
    name: 'a',
    mode: 'yerel',
    program: 'zirve',
  } as const;
  const other = await owner.call('companies.create', { code: 'B', name: 'Bora' });
  await expect(owner.call('kaynak.yedekGeriYukle', { ...order, companyId: other.id })).rejects.toThrow(
    'başka bir şirket',
  );
  // Access to all companies does not help: the pick belongs to the user who made it, and another
  // user gets the same answer as for an expired one.
  const colleague = await core.signedIn('yonetici', { allCompanies: true });
  await expect(colleague.call('kaynak.yedekGeriYukle', order)).rejects.toThrow('süresi doldu');
  // The pick was made at 18:30:45, so this is two hours and fifteen seconds later.
  core.setNow('2026-12-21T20:31:00.000Z');
  await expect(owner.call('kaynak.yedekGeriYukle', order)).rejects.toThrow('süresi doldu');
});

test('a watched folder replaces the copy only with a good backup of the same database', async () => {
  const { core, owner, driver, folder, restore, write, failAt, copies } = await backupCore();
  const { source, backup } = await restore('a.bak', BAK);
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });
  await owner.call('kaynak.klasorSec', { sourceId: source.id, version: source.version });
  // Reads the row anew each time, since choosing the folder and each successful refresh change the
  // source.
  const stored = () => findById(core.database, dataSources, source.id);
  async function refresh() {
    const [runtime, row] = [kaynakRuntimeOf(core.router), stored()];
    return runtime && row && refreshFromWatchFolder(runtime, row, core.yonetim.clock);
  }
  // The one file in the folder is `a.bak`, which the source already reads, so there is nothing to
  // do.
  expect(await refresh()).toBeNull();
  write('faturalar.zip', zipBytes({ 'a.pdf': '' }));
  expect(await refresh()).toContain('tanınmadı');

  write('yeni.bak', fakeBakBytes('iki'));
  // The last header entry is the one restored, so this makes the new file look like another
  // firm's. It is taken out again before the next case.
  driver.server.backupHeader?.push({ DatabaseName: 'BASKA_FIRMA' });
  expect(await refresh()).toContain('başka bir veri tabanına ait (BASKA_FIRMA');
  driver.server.backupHeader?.pop();
  // The restore succeeds but the copy turns out to be writable. It fails its test, and the source
  // must not be moved to it.
  driver.server.backupContent = { tables: [], probe: { updateability: 'READ_WRITE' } };
  await expect(refresh()).rejects.toThrow('salt okunur değil');
  driver.server.backupContent = { tables: [] };
  failAt(/AUTO_CLOSE/);
  await expect(refresh()).rejects.toThrow('Olmadı.');
  // After all the failed attempts the source still points to its first copy, and none of theirs is
  // left on the server.
  expect([copies(), stored()?.backupId]).toEqual([[backup.databaseName], backup.id]);

  failAt(/^$/);
  expect(await refresh()).toBe('Yeni yedek geri yüklendi: yeni.bak.');
  // The old copy is dropped only now that the new one has taken its place.
  expect(copies()).toEqual([stored()?.databaseName]);
  expect(await owner.call('kaynak.kopyalar', {})).toMatchObject([{ fileName: 'yeni.bak' }]);
  rmSync(folder, { recursive: true });
  expect(await refresh()).toContain('ulaşılamadı');
});

test('a folder of all firms’ backups gives a source the newest of its own, and never an older one', async () => {
  const { core, owner, driver, folder, restore, write } = await backupCore();
  const { source } = await restore('ADA_LTD_2026_2026_12_20_18_00.bak', BAK);
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });
  await owner.call('kaynak.klasorSec', { sourceId: source.id, version: source.version });
  async function refresh() {
    const [runtime, row] = [kaynakRuntimeOf(core.router), findById(core.database, dataSources, source.id)];
    return runtime && row && refreshFromWatchFolder(runtime, row, core.yonetim.clock);
  }
  write('ADA_LTD_2026_2026_12_21_18_00.bak', fakeBakBytes('iki'));
  // This file is the newest by date and by name, yet it is another firm's and must be passed over
  // without an error.
  write('BORA_AS_2026_2026_12_21_18_05.bak', fakeBakBytes('üç'));
  expect(await refresh()).toBe('Yeni yedek geri yüklendi: ADA_LTD_2026_2026_12_21_18_00.bak.');
  expect(await refresh()).toBeNull();

  const [header] = driver.server.backupHeader ?? [];
  // The next file is written last and so is the newest on disk, but its header says January 2026,
  // before the copy being read. The time of the backup decides, not that of the file.
  driver.server.backupHeader = [{ ...header, BackupFinishDate: '2026-01-01 10:00:00' }];
  write('ADA_LTD_2026_2026_01_01_10_00.bak', fakeBakBytes('eski'));
  expect(await refresh()).toContain('okunan kopyadan eski; geri yüklenmedi');
});

test('a source that reads a backup of the program’s own kind is given newer ones of it', async () => {
  const { core, owner, folder, restore, write } = await backupCore();
  const { source } = await restore('ADA_2026_20122026.yed', BAK);
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });
  await owner.call('kaynak.klasorSec', { sourceId: source.id, version: source.version });
  // Here the name carries day, month and year without separators: 20.12.2026 is followed by
  // 21.12.2026.
  write('ADA_2026_21122026.yed', fakeBakBytes('iki'));
  const [runtime, row] = [kaynakRuntimeOf(core.router), findById(core.database, dataSources, source.id)];
  expect(runtime && row && (await refreshFromWatchFolder(runtime, row, core.yonetim.clock))).toBe(
    'Yeni yedek geri yüklendi: ADA_2026_21122026.yed.',
  );
});

test('once the next year is backed up into the folder too, a source still gets the newest of its own year', async () => {
  const { core, owner, driver, folder, restore, write } = await backupCore();
  const { source } = await restore('ZIRVE_DENEME_2026_backup_2026_12_31_020000.bak', BAK);
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });
  await owner.call('kaynak.klasorSec', { sourceId: source.id, version: source.version });
  // The first year in the name belongs to the database and the second to the backup, so a 2026
  // database backed up in January 2027 is still this source's own.
  const newest = 'ZIRVE_DENEME_2026_backup_2027_01_05_020000.bak';
  write(newest, fakeBakBytes('iki'));
  write('ZIRVE_DENEME_2027_backup_2027_01_05_020001.bak', fakeBakBytes('üç'));
  write('faturalar.zip', zipBytes({ 'a.pdf': '' }));
  const [header] = driver.server.backupHeader ?? [];
  // Lets the header follow the file that a statement names: a path with
  // `ZIRVE_DENEME_2026_backup_2027...` answers as `ZIRVE_DENEME_2026`. Statements that name no
  // such file leave the header as it was.
  driver.beforeQuery = (_id, sql) => {
    const [DatabaseName] = /ZIRVE_DENEME_\d{4}(?=_backup)/.exec(sql) ?? [];
    if (DatabaseName) driver.server.backupHeader = [{ ...header, DatabaseName }];
  };
  const [runtime, row] = [kaynakRuntimeOf(core.router), findById(core.database, dataSources, source.id)];
  expect(runtime && row && (await refreshFromWatchFolder(runtime, row, core.yonetim.clock))).toBe(
    `Yeni yedek geri yüklendi: ${newest}.`,
  );
});

test('among many files one is told as restored unless only an archived company has it', async () => {
  const { core, owner, companyId, folder, restore } = await backupCore();
  await restore('a.bak', BAK);
  async function restored() {
    // Picks the file already lying in the folder without writing it again, so both calls see the
    // same content.
    setKaynakTestHooks(core.router, { nextPickedFiles: [join(folder, 'a.bak')] });
    const picked = await owner.call('kaynak.yedeklerSec', { jobId });
    return picked.status === 'ok' && picked.sessions.map(({ alreadyRestored }) => alreadyRestored !== null);
  }
  expect(await restored()).toEqual([true]);
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Müşteri ayrıldı' });
  expect(await restored()).toEqual([false]);
});
