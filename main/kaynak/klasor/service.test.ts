/*
 * Tests the folder calls from picking a folder to a synchronised year, through the router and as a
 * signed-in user. Folders are written to disk from a list of paths and contents, while a fake
 * server takes the restored databases, so tests can check which copies remain and which statements
 * were sent. Most tests start with scanned(), which opens a first scan, and go on with its job.
 * Order matters within a test: rows() shows file contents only after icerikOku, and a changed file
 * is noticed only by a new scan.
 */
import { renameSync, utimesSync } from 'node:fs';
import { join, relative } from 'node:path';
import { expect, test } from 'vitest';
import { gmsBackupBytes, zipBytes } from '../../testing/gms-backup.ts';
import { cardTable, dataFile, FOLDER_SECRET, firmFile, yearTables } from '../../testing/sql/data-files.ts';
import { WRITER_PERMISSIONS } from '../../testing/sql/fixture-server.ts';
import { folderOf, offerFolder } from '../../testing/sql/program-folder.ts';
import { testCore } from '../../testing/test-core.ts';
import { setKaynakTestHooks } from '../runtime.ts';
import { cozKok } from './root.ts';

const jobId = 'is';
/**
 * The first row's exit date of 1899-12-30 must come out as no exit. The second left on 2024-01-01,
 * before being hired on 2025-03-15, and must be refused with a warning.
 */
const STAFF = {
  table: 'personel',
  columns: ['Sicilno', 'Adi', 'Soyadi', 'TcKimlikNo', 'Isegiristarihi', 'Istencikis', 'Engelli'],
  rows: [
    ['001', 'Ayşe', 'Kaya', '99999999999', '2024-02-01', '1899-12-30', '1'],
    ['002', 'Can', 'Er', '88888888888', '2025-03-15', '2024-01-01', '0'],
  ],
};
/**
 * ALFA has a filled information file and a data file without a card; BETA is the reverse, known
 * just by the card in its data file. The backup folder adds a file in no known format and a broken
 * archive, which must not stop the others.
 */
const FILES = {
  'zirvenet/zirvedata/ALFA/SirketBilgileri.ini': firmFile(
    'Edit2=Alfa Gıda Ltd. Şti.',
    'vergino=1234567890',
    'gmorid=G',
    'il=Bursa',
    'email=bozuk',
  ),
  'zirvenet/zirvedata/ALFA/2025/2025.MDF': dataFile(...yearTables(2025)),
  'zirvenet/zirvedata/BETA/SirketBilgileri.ini': firmFile(),
  'zirvenet/zirvedata/BETA/defter.mdf': dataFile(
    ...yearTables(2024),
    cardTable('Beta A.Ş.', '9876543210'),
    STAFF,
  ),
  'zirvenet/Yedek/eski.yed': 'tanınmayan biçim',
  'zirvenet/Yedek/SirketBilgileri_1.zip': 'PK bozuk',
};

/**
 * Starts a core with an owner, writes the folder and scans it once. The returned job carries the
 * id of that first scan; a later scan() makes a new one, whose id the test must pass on itself.
 */
async function scanned(files: Parameters<typeof folderOf>[0] = FILES) {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const root = folderOf(files);
  const fake = offerFolder(core.router, root);
  async function scan() {
    // Set before each scan, since the hook answers the next folder prompt.
    setKaynakTestHooks(core.router, { nextPickedFolder: root });
    const { tarama } = await owner.call('zirveKls.klasorSec', { jobId });
    if (!tarama) throw new Error('No scan');
    return tarama;
  }
  const job = { scanId: (await scan()).scanId, jobId };
  return {
    core,
    owner,
    root,
    ...fake,
    scan,
    job,
    // A function and not a value, because the rows change as files are read, typed over or brought
    // in.
    rows: async () => (await owner.call('zirveKls.kunyeOku', job)).satirlar,
  };
}

// Covers the search below, the data folder picked directly, the climb from a year to its firm, and
// the backup folder. All four must find the same program folder.
test.each([
  ['', 'zirvenet', 'asagi-program'],
  ['zirvenet/zirvedata', 'zirvenet/zirvedata', 'oldugu-gibi'],
  ['zirvenet/zirvedata/ALFA/2025', 'zirvenet/zirvedata/ALFA', 'yukari-firma'],
  ['zirvenet/Yedek', 'zirvenet/Yedek', 'oldugu-gibi'],
])('picking "%s" scans %s', async (picked, kok, tur) => {
  const root = folderOf(FILES);
  const found = await cozKok(join(root, picked));
  expect({ ...found, kok: relative(root, found.kok) }).toMatchObject({
    kok,
    tur,
    programKoku: join(root, 'zirvenet'),
  });
});

test('files are read through copies that are dropped, once, and without their secrets', async () => {
  const { owner, job, server, driver, scan, root } = await scanned();
  const read = await owner.call('zirveKls.icerikOku', job);
  // The two data files are read; the backup of unknown format counts as unreadable but no longer
  // waits.
  expect(read).toMatchObject({ okunan: 2, okunamayan: 1, bekleyen: 0, yasakSutunSayisi: 2 });
  expect(read.firmalar).toMatchObject([
    {
      ad: 'Beta A.Ş.',
      vkn: '9876543210',
      yillar: [{ yil: 2024, fisSatiri: 4, sonTarih: '2024-03-10', bordro: 'var' }],
    },
    { ad: null, yillar: [{ yil: 2025 }] },
  ]);
  // The firm's key is "v:" and its tax number. One of the two employees remains, and the other is
  // named in the warning by its row number.
  expect(await owner.call('zirveKls.sgkOku', { ...job, firmaKey: 'v:9876543210', yil: 2024 })).toMatchObject({
    satirlar: [
      { code: '001', displayName: 'Ayşe Kaya', hireDate: '2024-02-01', exitDate: null, disabled: true },
    ],
    uyarilar: [expect.stringContaining('2. satır alınmadı')],
  });
  expect(server.databases).toEqual([]);
  // Checks the statements sent and not just the answers: the secret columns must not even be asked
  // for.
  expect(driver.readStatements.join()).not.toMatch(/Sifre|KullaniciAdi|TcKimlikNo/);

  // A new modification time makes the cached summary outdated. The other two still come from the
  // cache, the unreadable backup among them.
  utimesSync(join(root, 'zirvenet/zirvedata/BETA/defter.mdf'), 1, 1);
  expect(await scan()).toMatchObject({ onbellektenGelen: 2, bekleyen: 1 });
});

test('a file that can’t be opened stops no other, and is tried again after the next scan', async () => {
  const { owner, job, scan, root } = await scanned();
  const file = join(root, 'zirvenet/zirvedata/ALFA/2025/2025.MDF');
  // Moved away after the scan, so the pass meets a file that was listed but is gone.
  renameSync(file, `${file}.x`);
  expect(await owner.call('zirveKls.icerikOku', job)).toMatchObject({
    okunan: 1,
    okunamayan: 2,
    bekleyen: 0,
  });
  renameSync(`${file}.x`, file);
  // The missing file's summary wasn't kept in the cache, so it waits again, while the backup of
  // unknown format does not.
  expect(await scan()).toMatchObject({ bekleyen: 1 });
});

test('a firm comes in with its card and a year that can be synchronised, and never twice', async () => {
  const { owner, job, server, rows, root, scan } = await scanned();
  const [alfa, beta] = await rows();
  expect(JSON.stringify([alfa, beta])).not.toContain(FOLDER_SECRET);
  const year = { ...job, kunyeKey: alfa?.key, dosyaId: alfa?.yillar[0]?.dosyaId, yil: 2025 };
  // No company has this tax number yet, and the order doesn't allow a new one to be opened.
  await expect(owner.call('zirveKls.hazirla', year)).rejects.toThrow('kayıtlı değil');

  // The same key twice shows that the second finds the card the first has made. BETA fails because
  // its data file hasn't been read, so it has neither title nor number. The failure doesn't undo
  // the others.
  const keys = [alfa, alfa, beta].map((row) => row?.key ?? '');
  expect((await owner.call('zirveKls.kunyeAktar', { ...job, keys })).satirlar).toMatchObject([
    { durum: 'olusturuldu', mesaj: expect.stringContaining('E-posta') },
    { durum: 'mevcut' },
    { durum: 'hata' },
  ]);
  expect(await owner.call('companies.list', {})).toMatchObject([
    { code: 'ALFA', taxNo: '1234567890', city: 'Bursa', companyType: 'LTD' },
  ]);

  // The file holds 2025, so asking for 2024 with the same file must not be accepted.
  await expect(owner.call('zirveKls.hazirla', { ...year, yil: 2024 })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });
  const { sourceId, periodId } = await owner.call('zirveKls.hazirla', year);
  // The file's content is unchanged, so the earlier copy is found by its hash: same source, same
  // period, and still one database on the server.
  expect(await owner.call('zirveKls.hazirla', year)).toMatchObject({
    sourceId,
    periodId,
    donemEklendi: false,
  });
  expect(server.databases).toHaveLength(1);
  await owner.call('kaynak.kesif', { sourceId, jobId });
  const { trialBalanceId } = await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  const reached = async () => (await rows())[0]?.yillar[0]?.aktarim;
  expect(await reached()).toEqual({ mizanId: trialBalanceId ?? 'none', analiz: false, defter: false });
  // The day of a copied data file doesn't tell how old its books are.
  server.databases[0]?.tables[0]?.rows.splice(2);
  // The copy was cut to fewer rows than the first synchronisation had taken in, so it must not
  // replace the newer books.
  const older = owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await expect(older).rejects.toThrow('2 fiş, son kayıt 10.03.2025 duruyor');
  // A later time on the file makes it count as changed after the import. A second scan is needed,
  // as the first keeps the times it found.
  const [file, now] = [join(root, 'zirvenet/zirvedata/ALFA/2025/2025.MDF'), new Date('2026-02-01')];
  utimesSync(file, now, now);
  const changed = await owner.call('zirveKls.kunyeOku', { ...job, scanId: (await scan()).scanId });
  expect(changed.satirlar[0]?.yillar[0]?.aktarim).toMatchObject({ dosyaDegisti: true });
  const rejected = { trialBalanceId: trialBalanceId ?? '', version: 1, reason: 'Eski veri' };
  // Once the trial balance is rejected, the year must no longer show as brought in.
  await owner.call('analizYukleme.reddet', rejected);
  expect(await reached()).toMatchObject({ mizanId: null });
});

test('two firms with one tax number never take each other’s place in a year', async () => {
  const card = (name: string) => firmFile(`Edit2=${name}`, 'vergino=1234567890');
  const fuller = yearTables(2025);
  // One more voucher line gives the branch five against four, so the merged list prefers its file.
  fuller[0]?.rows.push(['2025-04-01', '3', '102', 1, 0]);
  const { owner, job, rows } = await scanned({
    'zirvedata/MERKEZ/SirketBilgileri.ini': card('Ada'),
    'zirvedata/MERKEZ/2025/a.mdf': dataFile(...yearTables(2025), cardTable('Ada', '1234567890')),
    'zirvedata/SUBE/SirketBilgileri.ini': card('Ada Şube'),
    'zirvedata/SUBE/2025/a.mdf': dataFile(...fuller, cardTable('Ada', '1234567890')),
  });
  const [main, branch] = (await rows()).map(({ key, yillar }) => ({
    ...job,
    kunyeKey: key,
    dosyaId: yillar[0]?.dosyaId,
    yil: 2025,
    yeniSirketAc: true,
  }));
  if (!main || !branch) throw new Error('No rows');
  const prepared = await owner.call('zirveKls.hazirla', main);
  // Nothing has been synchronised yet, so the period holds no firm's books and the branch isn't
  // refused. It shares company and period but gets its own source.
  const second = await owner.call('zirveKls.hazirla', branch);
  expect(second).toMatchObject({ companyId: prepared.companyId, periodId: prepared.periodId });
  expect(second.sourceId).not.toBe(prepared.sourceId);
  async function synced({ sourceId, periodId }: typeof prepared) {
    await owner.call('kaynak.kesif', { sourceId, jobId });
    return owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  }
  // From here on the period holds the head office's books, and both synchronising and preparing
  // the branch must fail.
  expect(await synced(prepared)).toMatchObject({ unchanged: false });
  await expect(synced(second)).rejects.toThrow('aynı vergi numaralı başka bir firmanın (MERKEZ)');
  await expect(owner.call('zirveKls.hazirla', branch)).rejects.toThrow('aynı vergi numaralı');
  // The list by tax numbers shows both as one firm with the fuller file, the branch's; the head office is renewed all the same.
  const { firmalar } = await owner.call('zirveKls.icerikOku', job);
  expect(firmalar[0]?.yillar[0]?.fisSatiri).toBe(5);
  // Ordered by firmaKey, the listed file is the branch's. fileToGoOn must switch to the head
  // office's, whose earlier copy then gives back the first source.
  const listed = { ...job, firmaKey: firmalar[0]?.key, yil: 2025 };
  expect(await owner.call('zirveKls.hazirla', listed)).toMatchObject({ sourceId: prepared.sourceId });
});

// The information file carries a tax number and an identity number, the data file just the latter,
// and the company is registered under it. All must lead to one card.
test('a sole trader whose card carries his identity number gets no second card', async () => {
  const { owner, job, rows } = await scanned({
    'zirvedata/KAYA/SirketBilgileri.ini': firmFile(
      'Edit2=Ali Kaya',
      'vergino=1234567890',
      'tckimlikno=10000000146',
    ),
    'zirvedata/KAYA/2025/a.mdf': dataFile(...yearTables(2025), {
      table: 'bilgifirma',
      columns: ['Adi', 'Vergino', 'TcKimlikNo'],
      rows: [['Ali Kaya', '', '10000000146']],
    }),
    'zirvedata/BOS/SirketBilgileri.ini': firmFile('Edit2=Numarasız', 'vergino=0000000000'),
  });
  // Created before the import, so a match by the tax number alone would open a second company.
  const { id } = await owner.call('companies.create', { code: 'K', name: 'Ali Kaya', taxNo: '10000000146' });
  expect((await owner.call('zirveKls.icerikOku', job)).firmalar).toMatchObject([
    { vkn: '10000000146', kayitli: { companyId: id } },
  ]);
  const [unknown, kaya] = await rows();
  expect(unknown?.durum).toBe('okunamadi');
  expect(kaya).toMatchObject({ mukellefTuru: 'gercek', kayit: { companyId: id } });
  const imported = { ...job, keys: [kaya?.key ?? ''], guncellemeGerekcesi: 'Bilgiler yenilendi' };
  expect((await owner.call('zirveKls.kunyeAktar', imported)).satirlar).toMatchObject([{ companyId: id }]);
  // One company is left, and it keeps the identity number it was opened with.
  expect(await owner.call('companies.list', {})).toMatchObject([{ taxNo: '10000000146' }]);
});

// The 2024 card has another number in both cases, first under the same title and then under
// another person's.
test.each([
  ['still carries its old number', 'Ada Ltd. Şti.'],
  ['is of the trader who kept the folder before', 'Ali Kaya'],
])('a firm is listed once, also when an earlier year’s card %s', async (_, title) => {
  const { owner, job, rows } = await scanned({
    'zirvedata/ADA/SirketBilgileri.ini': firmFile('Edit2=Ada Ltd. Şti.', 'vergino=1234567890'),
    'zirvedata/ADA/2024/a.mdf': dataFile(...yearTables(2024), cardTable(title, '9876543210')),
    'zirvedata/ADA/2025/a.mdf': dataFile(...yearTables(2025), cardTable('Ada Ltd. Şti.', '1234567890')),
  });
  await owner.call('zirveKls.icerikOku', job);
  // Filtered by title, since the other number may rightly have a row of its own; the firm itself
  // must appear once, with the number of its information file.
  const named = (await rows()).filter(({ unvan }) => unvan === 'Ada Ltd. Şti.');
  expect(named.map(({ kimlikNo }) => kimlikNo)).toEqual(['1234567890']);
});

test('a firm without a title is completed by its data file or by hand', async () => {
  const { owner, job, rows } = await scanned();
  await owner.call('zirveKls.icerikOku', job);
  // Reading the contents completes BETA's row and must not add a third.
  const [, beta, ...others] = await rows();
  expect(others).toEqual([]);
  expect(beta).toMatchObject({
    unvan: 'Beta A.Ş.',
    tamamlama: 'icerik',
    yillar: [{ yil: 2024, yilKaynagi: 'icerik' }],
  });
  // The spaces around and within the title must be tidied, as the row below shows.
  const typed = { ...job, key: beta?.key ?? '', unvan: ' Veli  Can ' };
  await expect(owner.call('zirveKls.kunyeDuzelt', { ...typed, kimlikNo: '123456789' })).rejects.toThrow(
    '10 haneli',
  );
  // Eleven digits make an identity number, which belongs to a person, so it can't go with a
  // limited company.
  const managers = { ...typed, unvan: 'Veli Ltd. Şti.', kimlikNo: '12345678901' };
  await expect(owner.call('zirveKls.kunyeDuzelt', managers)).rejects.toThrow('bir kişinindir');
  await owner.call('zirveKls.kunyeDuzelt', { ...typed, kimlikNo: '12345678901' });
  expect((await rows())[1]).toMatchObject({ unvan: 'Veli Can', kimlikTuru: 'TCKN', tamamlama: 'elle' });
  // What was typed by hand, and not the card in the data file, must reach the new company,
  // together with the chosen kind of books.
  await owner.call('zirveKls.hazirla', {
    ...job,
    kunyeKey: beta?.key,
    dosyaId: beta?.yillar[0]?.dosyaId,
    yil: 2024,
    yeniSirketAc: true,
    defterTuru: 'isletme',
  });
  expect(await owner.call('companies.list', {})).toMatchObject([
    { name: 'Veli Can', companyType: 'SAHIS', bookType: 'isletme' },
  ]);
});

test('a copy that could be written to is dropped, and leaves no company', async () => {
  const { owner, job, server, rows } = await scanned();
  const [alfa] = await rows();
  const attach = server.contentFor;
  // Keeps the usual tables and replaces just the answer on permissions; probe comes last so that
  // it wins over the original's.
  server.contentFor = (sql, name) => ({
    tables: [],
    ...attach?.(sql, name),
    probe: { ...WRITER_PERMISSIONS, updateability: 'READ_WRITE' },
  });
  await expect(
    owner.call('zirveKls.hazirla', {
      ...job,
      kunyeKey: alfa?.key,
      dosyaId: alfa?.yillar[0]?.dosyaId,
      yil: 2025,
      yeniSirketAc: true,
    }),
  ).rejects.toThrow('salt okunur doğrulanamadı');
  // The read-only test fails before recordYear is reached, so neither a database nor a company may
  // be left, although opening one was allowed.
  expect([server.databases, await owner.call('companies.list', {})]).toEqual([[], []]);
});

test("a scan is its user's own, and opening a card needs the right to", async () => {
  const { core, job, root } = await scanned();
  const other = await core.signedIn('finans', { modules: ['analiz'] });
  // The id is valid but belongs to the owner, and the answer is the same as for an expired scan.
  await expect(other.call('zirveKls.tarama', job)).rejects.toThrow('süresi doldu');
  setKaynakTestHooks(core.router, { nextPickedFolder: root });
  const scanId = (await other.call('zirveKls.klasorSec', { jobId })).tarama?.scanId ?? '';
  const [alfa] = (await other.call('zirveKls.kunyeOku', { scanId, jobId })).satirlar;
  // The missing right is reported in the firm's row, and the call itself succeeds.
  expect(
    (await other.call('zirveKls.kunyeAktar', { scanId, keys: [alfa?.key ?? ''] })).satirlar,
  ).toMatchObject([{ durum: 'hata', mesaj: expect.stringContaining('yetkiniz yok') }]);
});

// The data files are written when the test runs, so the backup dated 2000 is older than they are
// and the one dated 2099 newer: 2024 stays with its file and 2025 goes to the backup.
test('an archive mends a firm file, and a backup newer than the data file takes its year', async () => {
  const good = firmFile('Edit2=Beta', 'vergino=9876543210');
  // The archive also holds an entry whose path leads out of its folder; it must add no firm.
  const { rows } = await scanned({
    'zirvedata/BETA/SirketBilgileri.ini': firmFile(),
    'zirvedata/BETA/2024/a.mdf': '',
    'zirvedata/BETA/2025/a.mdf': '',
    'Yedek/SirketBilgileri_2.zip': zipBytes({
      'BETA/SirketBilgileri.ini': good,
      '../SirketBilgileri.ini': good,
    }),
    'Yedek/BETA_2024_01.01.2000.yed': '',
    'Yedek/BETA_2025_01.01.2099.yed': '',
  });
  expect(await rows()).toMatchObject([
    {
      unvan: 'Beta',
      yillar: [
        { yil: 2025, yedekten: true },
        { yil: 2024, kaynakDosya: 'a.mdf' },
      ],
    },
  ]);
});

test('data files without a card belong to the firm whose folder holds them, also beside a newer backup', async () => {
  const { owner, job, rows } = await scanned({
    'zirvedata/ADA/SirketBilgileri.ini': firmFile('Edit2=Ada', 'vergino=1234567890'),
    'zirvedata/ADA/2023/a.mdf': dataFile(...yearTables(2023)),
    'zirvedata/ADA/2024/a.mdf': dataFile(...yearTables(2024)),
    'zirvedata/ADA/2025/a.mdf': dataFile(...yearTables(2025)),
    'Yedek/ADA_2025_01.01.2099.yed': '',
  });
  await owner.call('zirveKls.icerikOku', job);
  const found = (await rows()).map(({ yillar }) => yillar.map(({ yil, fisSatiri }) => [yil, fisSatiri]));
  // The backup takes 2025 and hasn't been read as books, so its count is null. The two other years
  // show four voucher lines each, under one firm.
  expect(found).toEqual([
    [
      [2025, null],
      [2024, 4],
      [2023, 4],
    ],
  ]);
});

// The payroll files have 50 rows against four voucher lines, so choosing by size alone would pick
// the wrong file.
test('of a year’s files the one that holds its vouchers is offered, in a folder of any name', async () => {
  const { owner, job, rows } = await scanned({
    'zirvedata/ADA/SirketBilgileri.ini': firmFile('Edit2=Ada', 'vergino=1234567890'),
    'zirvedata/ADA/2025/a.mdf': dataFile(...yearTables(2025)),
    'zirvedata/ADA/2025/b.mdf': dataFile({ ...STAFF, rows: Array(50).fill(STAFF.rows[0]) }),
    'zirvedata/ADA/2024 YILI/c.mdf': dataFile(...yearTables(2024)),
    'zirvedata/ADA/2023/BORDRO.mdf': dataFile({ ...STAFF, rows: Array(50).fill(STAFF.rows[0]) }),
    'zirvedata/ADA/2023/MUHASEBE.mdf': '',
  });
  // Checked before anything is read, when there are just the names to go by.
  expect((await rows())[0]?.yillar).toContainEqual(
    expect.objectContaining({ yil: 2023, kaynakDosya: 'MUHASEBE.mdf' }),
  );
  await owner.call('zirveKls.icerikOku', job);
  const found = (await rows()).map(({ yillar }) => yillar.map(({ yil, kaynakDosya }) => [yil, kaynakDosya]));
  // Holds after reading too: MUHASEBE.mdf is empty and can't be read, yet it isn't replaced by the
  // payroll file. The year 2024 is found in a folder called "2024 YILI".
  expect(found).toEqual([
    [
      [2025, 'a.mdf'],
      [2024, 'c.mdf'],
      [2023, 'MUHASEBE.mdf'],
    ],
  ]);
});

// The same backup lies in two places and must give one firm; the broken archive beside it must not
// stop the listing.
test('the firms of a folder of GMS.NET backups are listed once', async () => {
  const { owner, job } = await scanned({
    'a.zip': gmsBackupBytes(),
    'Yedek/b.zip': gmsBackupBytes(),
    'c.zip': 'bozuk',
  });
  const { program, satirlar } = await owner.call('zirveKls.kunyeOku', job);
  expect(program.tur).toBe('gms');
  // Rows without a number are left out, so the check is on the firm that was read.
  expect(satirlar.filter(({ kimlikNo }) => kimlikNo)).toMatchObject([{ kaynak: 'zip', durum: 'okundu' }]);
});
