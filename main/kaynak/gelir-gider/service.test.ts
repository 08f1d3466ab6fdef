/*
 * Runs the income and expense summary through the router, with a fake SQL driver in place of the
 * server that holds the copy. bookCore sets up a company, a period for 2025 and a restored copy; a
 * test then reads the copy, looks at what was stored, and changes the book, the copy or the
 * company to see what the next call makes of it. Such changes stay in force for the rest of the
 * test. Hooks on the driver halt or disturb a reading at a chosen step.
 */
import { expect, test } from 'vitest';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { gelirGiderOzeti } from '../../db/schema/index.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { listGelirGiderOzeti } from '../../db/stores/kaynak/gelir-gider.ts';
import { storeSecret } from '../../security/sealed-secrets.ts';
import { COPY_NAME, sampleBook, testCopies } from '../../testing/sql/book-copy.ts';
import { expenseTable, incomeTable } from '../../testing/sql/data-files.ts';
import { type FakeDatabase, FakeSqlDriver, type FakeTable } from '../../testing/sql/fake-server.ts';
import { openKeyProtector, testCore } from '../../testing/test-core.ts';
import { setKaynakTestHooks } from '../runtime.ts';

/**
 * No sqlcmd is found here, so the LocalDB copy is read through PowerShell. The restore with the
 * hash sha-1 is what lets a later call tell whether the copy is still the same file.
 */
async function bookCore(database: FakeDatabase = sampleBook()) {
  const core = await testCore({ platform: { keyProtector: openKeyProtector } });
  const driver = new FakeSqlDriver(database);
  setKaynakTestHooks(core.router, { driver, tools: { findSqlcmd: () => undefined } });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ELIF', name: 'Elif', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const copies = testCopies(core.database);
  const source = copies.restore(copies.source(companyId), 'sha-1');
  return {
    core,
    driver,
    owner,
    copies,
    source,
    companyId,
    periodId,
    read: (order: { sourceId?: string; periodId?: string; zorla?: boolean } = {}) =>
      owner.call('gelirGider.ozetle', { sourceId: source.id, periodId, jobId: 'is', ...order }),
    stored: () => owner.call('gelirGider.kayitli', { companyId, periodId }),
    rows: () => listGelirGiderOzeti(core.database.db, companyId, periodId),
  };
}

const summaryOf = async (...tables: FakeTable[]) => (await (await bookCore({ tables })).read()).ozet;

const values = (...figures: (FigureDto | undefined)[]) => figures.map((figure) => figure?.value);

/**
 * Columns are renamed, not removed, so that the cells of each row still line up with them.
 */
const without = (table: FakeTable, ...names: string[]): FakeTable => ({
  ...table,
  columns: table.columns.map((name, index) => (names.includes(name) ? `Baska${index}` : name)),
});

const sale = ['2025-01-10', 1, 100, 20, 120, 20];

test('the server adds the book up to the kuruş, and the summary is kept', async () => {
  const { read, stored, rows, driver, core } = await bookCore();
  expect(await stored()).toBeNull();
  const { ozet, kalici } = await read();

  const { yillik, aylar, stopaj } = ozet;
  // 3500.30 net and 650.06 VAT make 4150.36. Less the expenses of 750.50 net and 150.10 VAT, that
  // leaves 2749.80 and 499.96.
  expect(values(yillik.gelirAdet, yillik.gelirNet, yillik.gelirKdv, yillik.gelirToplam)).toEqual([
    '3',
    '3500.3',
    '650.06',
    '4150.36',
  ]);
  expect(values(yillik.giderNet, yillik.netSonuc, yillik.kdvFarki)).toEqual(['750.5', '2749.8', '499.96']);
  // February has no records and is a true zero; March is 500 − 750.5 = −250.5.
  expect(values(...aylar.slice(0, 3).map(({ netSonuc }) => netSonuc))).toEqual(['3000.3', '0', '-250.5']);
  expect(aylar[0]?.gelirNet.sources).toMatchObject([
    {
      id: 'zirve:gelir tablosu:2025-1',
      label: 'Zirve gelir tablosu · Ocak 2025 · 2 satır',
      amount: '3000.3',
    },
  ]);
  expect(values(stopaj.gelir, stopaj.gider)).toEqual(['300.02', null]);
  // The rates split the totals: 600.06 + 50 gives the 650.06 of VAT above, and 2 + 1 the three
  // records.
  expect(ozet.oranlar.map(({ tur, oran, adet, kdv }) => [tur, oran, ...values(adet, kdv)])).toEqual([
    ['gelir', '20', '2', '600.06'],
    ['gelir', '10', '1', '50'],
    ['gider', '20', '1', '150.1'],
  ]);
  expect(ozet.kodlar.map(({ kod }) => kod)).toEqual(['SMM', 'DIGER-GE', null]);
  expect(ozet).toMatchObject({ durum: 'hazir', uyarilar: [], mizan: { var: false, yevmiyeSatiri: 0 } });
  expect(ozet.degerlendirme).toMatchObject({
    duzey: 'iyi',
    yargi:
      '2025 yılında defter kayıtlarına göre KDV hariç gelir 3.500,30 ₺, gider 750,50 ₺; fark 2.749,80 ₺ (gelir fazlası).',
    dikkat: [expect.stringContaining('Mizan yok')],
  });

  // Thirteen rows: one for the year, which holds the whole summary as JSON, and one for each
  // month.
  expect(kalici).toMatchObject({
    kaynak: 'kopyadan_okundu',
    guncellik: 'guncel',
    yazilan: { olusturulan: 13 },
  });
  expect(await stored()).toMatchObject({ ozet, kalici: { kaynak: 'kalici_kayit', guncellik: 'guncel' } });
  // Index 0 is the year, so index 3 is March. Amounts are in kuruş: 750.50 + 150.10 = 900.60.
  expect(rows()[3]).toMatchObject({ month: 3, gelirMinor: 500_00, giderToplamMinor: 900_60, ozetJson: null });
  expect(driver.targets[0]).toMatchObject({
    driver: 'powershell',
    server: '(localdb)\\Zevra',
    database: COPY_NAME,
  });
  expect(driver.readStatements.join()).not.toContain('Sifre');
  const audit = core.database.db.statements.prepare(
    "SELECT * FROM audit_log WHERE action = 'gelirGider.ozetle'",
  );
  expect(JSON.stringify(audit.all())).toContain('gelir_aylik');
});

test('records that don’t fit are counted, and none is lost without a word', async () => {
  const ozet = await summaryOf(
    incomeTable([
      ['2025-02-01', 13, 100, 20.02, 120, 20],
      ['2025-04-01', 5, 100, 20, 120.03, 20, null, null, 'E', ' '],
      [null, null, 7, 0, 7],
      ['2025-06-01', 6, -10, -2, -12],
      ['2024-12-31', 12, 5000, 1000, 6000, 20],
    ]),
    expenseTable([]),
  );
  const months = ozet.aylar.map(({ gelirNet }) => Number(gelirNet.value));
  // A month from 1 to 12 decides, so the row dated April with month 5 counts in May. 13 is no
  // month, so that row falls back on its date, in February.
  expect(months).toEqual([0, 100, 0, 0, 100, -10, 0, 0, 0, 0, 0, 0]);
  // 100 + 100 + 7 − 10 = 197: the record without a month counts for the year though no month shows
  // it, and the one of 2024 is left out.
  expect(ozet.yillik.gelirNet.value).toBe('197');
  // The first number in each message is its count. In the check of totals a difference of 0.02
  // passes and one of 0.03 is counted; a VAT of 20.02 on 100 at 20 per cent is counted too.
  const found = ozet.kontroller.map(({ kod, durum, mesaj }) => `${kod} ${durum} ${/\d+/.exec(mesaj)}`);
  expect(found).toEqual([
    'toplam uyari 1',
    'kdv_orani uyari 1',
    'negatif bilgi 1',
    'aysiz uyari 1',
    'tarihsiz uyari 1',
    'baska_yil uyari 1',
    'onay bilgi 1',
    'gider_bos uyari null',
  ]);
  expect(ozet.degerlendirme).toMatchObject({
    duzey: 'dikkat',
    dikkat: expect.arrayContaining(ozet.uyarilar),
  });
  // The six findings marked uyari become warnings; the two marked bilgi don't.
  expect(ozet.uyarilar).toHaveLength(6);
});

test('a fiscal year from July takes the months up to June', async () => {
  const {
    core,
    owner,
    copies,
    companyId,
    periodId: id,
    read,
  } = await bookCore({
    tables: [
      incomeTable([sale, ['2025-07-01', 7, 1000, 200, 1200, 20], ['2026-01-31', 1, 500, 100, 600, 20]]),
      expenseTable([['2026-06-30', 6, 300, 60, 360, 20]]),
    ],
  });
  // The period now spans two calendar years, so a month number alone no longer places a record:
  // the sale of January 2025 lies outside, the one of January 2026 inside, as index 6.
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.update', {
    id,
    version: 1,
    year: 2025,
    ...days,
    label: null,
    fiscalYearEnd: null,
    reason: 'Mali yıl temmuzda başlar',
  });
  const { yillik, aylar } = (await read({ periodId: id })).ozet;
  expect(values(yillik.gelirNet, yillik.giderNet)).toEqual(['1500', '300']);
  expect([aylar[0]?.etiket, aylar[6]?.gelirNet.sources[0]?.label]).toEqual([
    'Temmuz',
    'Zirve gelir tablosu · Ocak 2026 · 1 satır',
  ]);

  const stored = () => owner.call('gelirGider.kayitli', { companyId, periodId: id });
  expect(await stored()).not.toBeNull();
  const [row] = listGelirGiderOzeti(core.database.db, companyId, id);
  if (!row) throw new Error('No summary');
  // A stored summary that doesn't say which months it spans can't be matched to the period, so it
  // counts as not stored.
  const { ilkAy: _, sonAy: __, ...earlier } = JSON.parse(row.ozetJson ?? '');
  const ofCalendarYear = { id: row.id, version: row.version, ozetJson: JSON.stringify(earlier) };
  saveWithHistory(gelirGiderOzeti, ofCalendarYear, copies.repo);
  expect(await stored()).toBeNull();
});

test('a short year takes its own months only', async () => {
  const { owner, companyId, read } = await bookCore({
    tables: [incomeTable([sale, ['2025-07-01', 7, 1000, 200, 1200, 20]]), expenseTable([])],
  });
  const [year] = await owner.call('periods.list', { companyId });
  if (!year) throw new Error('No period');
  await owner.call('periods.bulkArchive', { items: [year], reason: 'Hesap dönemi değişti' });
  const open = (startDate: string, endDate: string) =>
    owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, startDate, endDate });
  const short = await open('2025-01-01', '2025-06-30');
  // This period also bears the year 2025; only the dates keep its sale of 1000 in July out of the
  // short one.
  await open('2025-07-01', '2026-06-30');
  expect((await read({ periodId: short.id })).ozet.yillik.gelirNet.value).toBe('100');
});

test('a table with a month and no more is read; the side that is lacking is never zero', async () => {
  const bare = without(
    incomeTable([sale, [null, 13, 1, 0, 1]]),
    'İşlem_Tarihi',
    'Kdvorani',
    'Stopajtutari',
    'Kod',
  );
  const ozet = await summaryOf(bare, without(expenseTable([sale]), 'Tarih', 'Ay', 'Toplam'));
  const { gelirNet, giderNet, netSonuc, kdvFarki } = ozet.yillik;
  // Month 13 fits nowhere and there is no date to fall back on, so its 1 shows in the year's 101
  // but not in January's 100.
  expect(values(gelirNet, ozet.aylar[0]?.gelirNet)).toEqual(['101', '100']);
  // The expense table is there but can't be read. A zero would pass off the whole income as
  // profit, so the figures that need expenses are null; the withholding is null for want of its
  // column.
  expect(values(giderNet, netSonuc, kdvFarki, ozet.stopaj.gelir)).toEqual([null, null, null, null]);
  expect(ozet).toMatchObject({ durum: 'kismi', giderTablosuVar: false, oranlar: [], kodlar: [] });
  expect(ozet.kontroller).toContainEqual(expect.objectContaining({ kod: 'kdv_orani', durum: 'yapilamadi' }));
  expect(ozet.uyarilar.slice(0, 2)).toEqual([
    'Gider tablosu (gidertablosu) bulundu ama şu sütunlar eşlenemedi: toplam, ay ya da işlem tarihi. Bu tablo okunmadı.',
    'Gider tablosu bu kaynakta bulunamadığı için net sonuç ve KDV farkı hesaplanamadı.',
  ]);
  expect(ozet.degerlendirme.yargi).toContain('gelir 101,00 ₺, gider bilinmiyor; fark hesaplanamadı.');
});

// The last case also holds a record with a month and no date. That is no evidence for 2025, so the
// copy still gives no result.
test.each([
  ['no book', [], 'Bu kaynakta gelir ve gider defteri tabloları bulunamadı.'],
  ['an unreadable one', [without(incomeTable([sale]), 'Alinanucret')], 'eşlenemedi: KDV hariç tutar.'],
  ['an empty one', [incomeTable([]), expenseTable([])], '2025 yılı için gelir ya da gider tablosunda kayıt'],
  [
    'another year’s',
    [
      incomeTable([
        ['2024-01-10', 1, 5],
        [null, 2, 5],
      ]),
    ],
    '2025 yılı için gelir ya da gider',
  ],
])('a copy with %s gives no result', async (_, tables, reason) => {
  expect(await summaryOf(...tables)).toMatchObject({
    durum: 'eksik',
    degerlendirme: { duzey: 'eksik', yargi: expect.stringContaining(reason) },
  });
});

test('totals of a table whose groups were cut off don’t pass for exact', async () => {
  // 401 years with one January record each make 401 groups, more than a reading takes in.
  const years = Array.from({ length: 401 }, (_, index) => [`${2025 + index}-01-01`, 1, 1, 0, 1]);
  const { yillik, kontroller } = await summaryOf(incomeTable(years), expenseTable([sale]));
  // The net result needs both sides, so it is partial as soon as the income is, while the expenses
  // stay exact.
  expect([yillik.gelirNet, yillik.giderNet, yillik.netSonuc].map(({ status }) => status)).toEqual([
    'kismi',
    'kesin',
    'kismi',
  ]);
  expect(kontroller).toContainEqual(expect.objectContaining({ kod: 'kapsam', durum: 'uyari' }));
});

test('a company that is said to keep balance-sheet books is told what its copy holds', async () => {
  const { owner, copies, driver, read } = await bookCore();
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada', companyType: 'SAHIS' });
  const { id: companyId } = company;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // This copy was never restored with a hash, so it can't be known to be unchanged, and the second
  // read goes to the server without zorla.
  const order = { sourceId: copies.source(companyId).id, periodId };
  const { ozet } = await read(order);
  expect(ozet.defter.mesaj).toContain('“Bilanço esası”, ama bu firma-yılda muhasebe fişi yok');
  expect(ozet.degerlendirme.yolGosterme.at(-1)).toContain('defter türünü');

  driver.database.tables[2]?.rows.push([1], [2]);
  expect((await read(order)).ozet).toMatchObject({
    mizan: { var: true, yevmiyeSatiri: 2 },
    defter: { mesaj: expect.stringContaining('hem muhasebe fişi hem') },
  });

  // Correcting the company changes the stored answer without another reading: the remarks on the
  // book type follow the company as it is when the summary is fetched.
  await owner.call('companies.update', { ...company, bookType: 'isletme', bookTypeReason: 'Düzeltme' });
  const corrected = (await owner.call('gelirGider.kayitli', { companyId, periodId }))?.ozet;
  expect(corrected?.defter.mesaj).toContain('“İşletme hesabı” olarak kayıtlı');
  expect(corrected?.degerlendirme.yolGosterme.join()).not.toContain('defter türünü');
});

test('a name from the copy stays a name', async () => {
  // The bracket, the quote and the comment mark would end or alter a statement if the name were
  // put into it as it is. The record must still be found under this schema.
  const schema = "x]; DROP TABLE y --'@limit";
  expect((await summaryOf({ ...incomeTable([sale]), schema })).yillik.gelirNet.value).toBe('100');
  await expect(summaryOf({ ...incomeTable([sale]), schema: 'x\n!!calc\n' })).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
});

test('the copy is read again only when asked for, or when it is not known to be the same', async () => {
  const { read, stored, copies, source, companyId, rows } = await bookCore();
  await read();
  expect((await read()).kalici.kaynak).toBe('kalici_kayit');
  // Reading by force writes over the same thirteen rows; nothing is added or retired.
  expect((await read({ zorla: true })).kalici.yazilan).toEqual({
    olusturulan: 0,
    guncellenen: 13,
    eskiyeAlinan: 0,
  });

  // A new file in the same copy leaves the stored figures in place with their old hash and marks
  // them as out of date. The next read then goes to the copy unasked.
  copies.restore(source, 'sha-2');
  expect((await stored())?.kalici).toMatchObject({ guncellik: 'guncel_degil', kaynakSha256: 'sha-1' });
  expect((await read()).kalici).toMatchObject({ kaynak: 'kopyadan_okundu', guncellik: 'guncel' });

  const other = copies.source(companyId, { name: 'Diğer' });
  // One source's summary is in force for a period: the new source gets thirteen rows of its own,
  // and the earlier ones are retired.
  expect((await read({ sourceId: other.id })).kalici).toMatchObject({
    yazilan: { olusturulan: 13, eskiyeAlinan: 13 },
    mesaj: expect.stringContaining('doğrulanamayacak'),
  });
  expect(await stored()).toMatchObject({ kaynakAdi: 'Diğer', kalici: { guncellik: 'dogrulanamadi' } });
  // Going back takes up the first source's retired rows again, hence 13 updated and none created.
  expect((await read()).kalici.yazilan).toEqual({ olusturulan: 0, guncellenen: 13, eskiyeAlinan: 13 });

  const [{ id, version } = { id: '', version: 0 }] = rows();
  // JSON that parses but lacks the summary's parts is treated as no summary, not as an error.
  saveWithHistory(gelirGiderOzeti, { id, version, ozetJson: '{"yil":2025}' }, copies.repo);
  expect(await stored()).toBeNull();
});

test('figures of a copy that was replaced while it was read are not called current', async () => {
  const { read, stored, copies, source, driver } = await bookCore();
  // The copy changes after the reading has begun. The figures may stem from the earlier file, so
  // they must not be passed off as those of the new hash.
  driver.beforeQuery = (step) => step.endsWith(':yevmiye') && copies.restore(source, 'sha-2');
  expect((await read()).kalici.guncellik).toBe('guncel_degil');
  expect((await stored())?.kalici.guncellik).toBe('guncel_degil');
});

test('only a ready, read-only copy of the period’s own company is read', async () => {
  const { read, copies, companyId, driver, owner, rows } = await bookCore();
  const refusal = (message: string) => ({ code: 'DOGRULAMA', message: expect.stringContaining(message) });
  // Each case spoils one field of a copy that would otherwise do.
  for (const [fields, message] of [
    [{ accessMode: 'canli' }, 'salt okunur kopyasından'],
    [{ status: 'taslak' }, 'salt okunur kopyasından'],
    [{ status: 'arsiv' }, 'arşivde'],
    [{ databaseName: 'FIRMA_2025' }, 'Zevra’nın oluşturduğu bir kopya değil'],
  ] as const)
    await expect(read({ sourceId: copies.source(companyId, fields).id })).rejects.toMatchObject(
      refusal(message),
    );

  // A source of another company is answered as not found, unlike the refusals above, which give
  // their reason.
  const stranger = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  await expect(read({ sourceId: copies.source(stranger.id).id })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });

  // The stored record calls the copy read-only but the server reports it as writable. The server's
  // word counts, and the income table isn't queried.
  driver.database.probe = { updateability: 'read_write' };
  await expect(read()).rejects.toMatchObject({
    ...refusal('salt okunur değil'),
    details: { rejected: true },
  });
  expect(driver.readStatements.join()).not.toContain('GelirTablosu');
  expect(rows()).toEqual([]);
});

test('a copy on the program’s server is read with its sealed password, by a login that can’t write', async () => {
  const { read, copies, companyId, driver, owner, core } = await bookCore();
  const login = { auth: 'sql', username: 'zevra_okuyucu', secretRef: 'kaynak.parola' } as const;
  const { id } = copies.source(companyId, { accessMode: 'yedek_ornek', host: 'SUNUCU\\ZIRVE', ...login });
  storeSecret(copies.repo, openKeyProtector, login.secretRef, 'çok-gizli');
  const answer = await read({ sourceId: id });
  expect(driver.targets[0]).toMatchObject({ driver: 'tds', server: 'SUNUCU', password: 'çok-gizli' });
  const audit = core.database.db.statements.prepare('SELECT * FROM audit_log').all();
  const list = await owner.call('kaynak.liste', { companyId });
  expect(JSON.stringify([answer, audit, list, core.log])).not.toContain('çok-gizli');

  // Rights may come as a number or as text: 1 and '1' both count as held, 0 doesn't.
  driver.database.probe = { isDbOwner: 1, canInsert: '1', canUpdate: 0 };
  await expect(read({ sourceId: id })).rejects.toThrow(
    'Görülen yetkiler: db_owner rolü, kayıt ekleme (INSERT).',
  );
});

test('a failed reading leaves what was stored', async () => {
  const { read, driver, stored } = await bookCore();
  await read();
  const before = await stored();
  driver.beforeQuery = (step) => {
    if (step.endsWith('gider_aylik')) throw new SqlDriverError('LocalDB kapalı.', 'localdb_kapali');
  };
  // zorla is needed here: without it the stored summary would answer and the hook would never run.
  await expect(read({ zorla: true })).rejects.toMatchObject({
    code: 'DOGRULAMA',
    message: 'LocalDB kapalı.',
    details: { code: 'localdb_kapali', tool: 'localdb' },
  });
  expect(await stored()).toEqual(before);
});

test('its user watches and stops the reading, which meanwhile keeps companies from being deleted', async () => {
  const { read, driver, owner, core, rows, companyId } = await bookCore();
  // Two gates: reached opens when the expense step begins, and released holds the reading there,
  // so that its state can be looked at while it stands still.
  const [reached, released] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  driver.beforeQuery = (step) => {
    if (!step.endsWith('gider_aylik')) return;
    reached.resolve();
    return released.promise;
  };
  const reading = read();
  await reached.promise;
  const job = { jobId: 'is' };
  // A job belongs to its user: another user who names the same id finds none, and the reading goes
  // on.
  expect(await (await core.signedIn('yonetici')).call('kaynakIs.iptal', job)).toMatchObject({ state: 'yok' });
  // The second task begins at 0.5 and adds half its own progress: 0.5 + 0.5 / 2 = 0.75.
  expect(await owner.call('kaynakIs.durum', job)).toMatchObject({
    state: 'calisiyor',
    step: 'Gider defteri aylık toplamları okunuyor',
    progress: 0.75,
  });
  expect(JSON.stringify(await owner.call('companies.veriliSilOnizleme', { ids: [companyId] }))).toContain(
    'Veri kaynağı işlemlerinden 1 tanesi sürüyor',
  );

  // The cancellation has to precede the release; the other way round the reading might finish
  // first.
  await owner.call('kaynakIs.iptal', job);
  released.resolve();
  await expect(reading).rejects.toThrow('İşlem iptal edildi; kayıt yazılmadı.');
  // The held query stays the last one sent: once it returns, the cancellation takes effect and
  // nothing is stored.
  expect(driver.readStatements.at(-1)).toContain('GROUP BY YEAR([Tarih])');
  expect(rows()).toEqual([]);
});

test('a year that was read of the program stays a single-entry one when the company changes its books', async () => {
  const { core, owner, companyId, periodId, read } = await bookCore();
  await read();
  const card = { ...(await owner.call('companies.get', { id: companyId })), bookType: 'bilanco' } as const;
  await expect(owner.call('companies.update', card)).rejects.toThrow('gerekçe yazın');
  await owner.call('companies.update', { ...card, bookTypeReason: 'Hadler aşıldı' });
  // The reading made before the change holds this year to the single-entry book, although the
  // company itself now keeps balance-sheet ones.
  expect(bookTypeOfPeriod(core.database.db, companyId, periodId)).toBe('isletme');
});
