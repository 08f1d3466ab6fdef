/*
 * Drives the report calls from request to file: preview, generate, table export, history and
 * opening the folder. `office` gives each test its own core, an owner, the companies ADA and BORA
 * and a folder to save in. Answers to the save dialog are queued with `choose` before the call
 * that asks for them; a dialog that finds none queued counts as cancelled. Tests about access save
 * files as the owner and then read the history as a clerk with fewer companies or modules.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { ModuleId } from '#shared/access/modules.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { REPORT_PREVIEW_ROW_LIMIT } from '#shared/rapor/limits.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { REPORT_SETTINGS_KEY } from '#shared/settings/setting-keys.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { generatedReports } from '../db/schema/index.ts';
import { listAuditEntries } from '../db/stores/audit-log.ts';
import { putSetting } from '../db/stores/settings.ts';
import { replaceUserModuleOverrides } from '../db/stores/users/user-access.ts';
import { testBooks } from '../testing/test-books.ts';
import { type TestUser, testCore, testFolder } from '../testing/test-core.ts';
import { offerReports } from './definitions/registry.ts';

type Table = OperationInput<'rapor.exportTable'>;

/**
 * It has the form of an id, so it gets past the input check and the refusal comes from the lookup.
 */
const NO_ID = '01ARZ3NDEKTSV4RRFFQ69G5FAV';
/**
 * The amount is in kuruş, so it prints as 12,50. Tests spread their own fields over this table.
 */
const TABLE: Table = {
  title: 'Krediler',
  format: 'html',
  columns: [{ key: 'tutar', label: 'Tutar', type: 'para' }],
  rows: [{ tutar: 1250 }],
};
/**
 * Each row holds its own index in kuruş, so the last of 1,000 rows prints as 9,99 and can be
 * looked for in the page.
 */
const manyRows = (length: number) => Array.from({ length }, (_, at) => ({ tutar: at }));

const code = 'deneme.rapor';
// Offered once as the module loads, before any test runs. It belongs to 'analiz', not to 'rapor',
// which lets the tests tell the two modules' rights apart.
offerReports({
  code,
  moduleId: 'analiz',
  title: 'Deneme',
  description: '',
  permission: 'export',
  params: [COMPANY_PARAM],
  // The text repeats the company's id, so a page shows which parameters reached the report.
  build: (params) => ({
    code,
    title: 'Deneme raporu',
    scope: [],
    sections: [{ type: 'paragraph', text: `Konu: ${textParam(params, 'sirket')}` }],
  }),
});

async function office() {
  const core = await testCore();
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip', { displayName: 'Ayşe' });
  const [ada, bora] = [books.company('ADA').id, books.company('BORA').id];
  const folder = testFolder();
  const choose = (name: string) => core.shell.picks.push([join(folder, name)]);
  const exported = async (table: Partial<Table>, user: TestUser = owner) => {
    // The number of files in the folder serves as the name: 0.html, then 1.html. Saving several
    // tables in one test therefore overwrites nothing.
    choose(`${readdirSync(folder).length}.html`);
    const outcome = await user.call('rapor.exportTable', { ...TABLE, ...table });
    // Narrows the outcome to one with a report, and makes a forgotten pick fail here instead of
    // further on.
    if (outcome.status !== 'ok') throw new Error('Tablo kaydedilmedi.');
    return outcome.report;
  };
  // A clerk who reaches ADA alone; BORA and what concerns all companies are beyond him.
  const ofAda = () => core.signedIn('finans', { allCompanies: false, companyIds: [ada] });
  return { core, books, owner, ada, bora, folder, choose, exported, ofAda };
}

test('a saved report holds what its preview showed; it is recorded, audited and opened', async () => {
  const { core, owner, ada, folder, choose } = await office();
  const report = { code, params: { sirket: ada } };
  const {
    html: [html = ''],
  } = await owner.call('rapor.preview', { tur: 'rapor', ...report });
  expect(html).toContain(`Konu: ${ada}`);

  // Chosen without an extension, which the service must add from the format.
  choose('uzantısız');
  const outcome = await owner.call('rapor.generate', { ...report, format: 'html', openAfter: true });
  const path = join(folder, 'uzantısız.html');
  // The whole file is compared with the preview's first part, so any difference between the two
  // ways of rendering shows.
  expect(readFileSync(path, 'utf8')).toBe(html);
  expect(core.shell.asked.files).toMatchObject([
    { title: 'Raporu kaydet', filters: [{ name: 'HTML dosyası', extensions: ['html'] }] },
  ]);
  expect(core.shell.asked.opened).toEqual([path]);

  const [saved] = await owner.call('rapor.history', { reportCode: code, companyId: ada });
  expect(outcome).toEqual({ status: 'ok', opened: true, report: saved });
  // The hash is taken from the previewed text; it matches only if the record was made from the
  // very content of the file.
  expect(saved).toMatchObject({
    moduleId: 'analiz',
    fileName: 'uzantısız.html',
    sha256: createHash('sha256').update(html).digest('hex'),
    filters: { sirket: ada },
    createdByName: 'Ayşe',
    fileExists: true,
  });
  expect(listAuditEntries(core.database.db, { action: 'rapor.generate' }).rows).toMatchObject([
    { entityTable: 'generated_reports', entityId: saved?.id, companyId: ada },
  ]);
});

test('a name that only with its extension is that of an existing file is asked about again', async () => {
  const { core, owner, folder, choose } = await office();
  const signed = join(folder, 'imzalı.html');
  writeFileSync(signed, 'eski');
  // Only once '.html' is added does this name hit the existing file, so the dialog itself had no
  // chance to ask. The service asks a second time, finds no pick and ends as cancelled.
  choose('imzalı');
  expect(await owner.call('rapor.exportTable', TABLE)).toEqual({ status: 'iptal' });
  // The second dialog proposes the full name, so the user sees which file is at stake.
  expect(core.shell.asked.files[1]).toMatchObject({ defaultPath: signed });
  expect(readFileSync(signed, 'utf8')).toBe('eski');

  // The first pick leads to the second question; the second, written with its extension, is taken
  // as consent to overwrite.
  choose('imzalı');
  choose('imzalı.html');
  expect(await owner.call('rapor.exportTable', TABLE)).toMatchObject({ status: 'ok' });
  expect(readFileSync(signed, 'utf8')).toContain('Krediler');
});

test('a cancelled dialog and a file that can’t be written leave no report behind', async () => {
  const { core, owner, folder, choose } = await office();
  // Nothing was queued, so the dialog is cancelled.
  expect(await owner.call('rapor.exportTable', TABLE)).toEqual({ status: 'iptal' });

  // A folder under the chosen name makes writing the file fail.
  mkdirSync(join(folder, 'dolu.html'));
  choose('dolu.html');
  await expect(owner.call('rapor.exportTable', TABLE)).rejects.toThrow('Rapor dosyası yazılamadı');
  // A failed write must come before any record: neither the history nor the audit log may tell of
  // a file that isn't there.
  expect(await owner.call('rapor.history', {})).toEqual([]);
  expect(listAuditEntries(core.database.db, { entityTable: 'generated_reports' }).rows).toEqual([]);
});

test('a file that no program opens is saved all the same', async () => {
  const { core, exported } = await office();
  core.shell.openPath = () => Promise.reject(new Error('program yok'));
  expect(await exported({ openAfter: true })).toMatchObject({ fileExists: true });
  // The answer doesn't wait for the file to open, so the warning may be logged only after the call
  // has returned.
  await vi.waitFor(() =>
    expect(core.log).toContainEqual(
      expect.objectContaining({ level: 'warn', message: 'Rapor dosyası açılamadı.' }),
    ),
  );
});

test('a table’s file names its only company and its period, outside and inside', async () => {
  const { core, owner, ada, bora } = await office();
  await owner.call('rapor.exportTable', { ...TABLE, companyIds: [ada], period: '2024' });
  expect(core.shell.asked.files.at(-1)?.defaultPath).toContain('ADA Krediler 2024_');

  const printed = async (table: Partial<Table>) => {
    const { format: _, ...rest } = { ...TABLE, ...table };
    const { html } = await owner.call('rapor.preview', { tur: 'tablo', ...rest });
    // Takes the text between 'Kapsam: ' and the next double space with a dot; undefined means that
    // no scope was printed.
    return /Kapsam: (.*?) {2}·/.exec(html.join(''))?.[1];
  };
  const ofAda = { companyIds: [ada], period: '2024' };
  // The label is code and name, both 'ADA' here, hence twice. Company and period are put before a
  // scope that lacks them, but not before the next one, which has them already.
  expect(await printed({ ...ofAda, scope: 'TRY' })).toBe('ADA · ADA · 2024 · TRY');
  expect(await printed({ ...ofAda, scope: 'ADA · 2024 · TRY' })).toBe('ADA · 2024 · TRY');
  // With two companies no single one can be named, so no scope is printed at all.
  expect(await printed({ companyIds: [ada, bora] })).toBeUndefined();
  expect(await printed({ companyIds: [ada], scope: 'Tüm şirketler' })).toBe('Tüm şirketler');
});

test('the dialog starts in the folder of the report settings for as long as that exists', async () => {
  const { core, books, owner } = await office();
  const defaultFolder = testFolder();
  putSetting(books.repo, REPORT_SETTINGS_KEY, { defaultFolder, fileNamePattern: 'ad_tarih' });
  await owner.call('rapor.exportTable', TABLE);
  // The setting still names the folder after it is gone; the second dialog must fall back to the
  // documents folder.
  rmSync(defaultFolder, { recursive: true });
  await owner.call('rapor.exportTable', TABLE);
  // The pattern 'ad_tarih' puts the title before the date, and the date comes from the test core's
  // fixed clock.
  expect(core.shell.asked.files.map(({ defaultPath }) => defaultPath)).toEqual(
    [defaultFolder, core.shell.documentsDir].map((folder) => join(folder, 'Krediler_2026-01-15.html')),
  );
});

// Each case lays one breach over `TABLE`. 5.001 rows are one more than a PDF takes; 12.5 and
// '12,50' aren't whole kuruş, which gives them away as lira.
test.each<[string, Partial<Table>, string]>([
  [
    'more rows than its format takes',
    { format: 'pdf', rows: manyRows(5_001) },
    'Tabloda 5.001 satır var; PDF çıktısı en fazla 5.000 satırı destekler.',
  ],
  [
    'a key used twice',
    { columns: [...TABLE.columns, ...TABLE.columns] },
    '"tutar" anahtarlı sütun iki kez tanımlanmış.',
  ],
  ['lira as a number', { rows: [{ tutar: 12.5 }] }, '"Tutar" sütunundaki tutarlar kuruş cinsinden'],
  [
    'lira as a text',
    { rows: [{ tutar: { value: '12,50' } }] },
    '"Tutar" sütunundaki tutarlar kuruş cinsinden',
  ],
  ['a company that is gone', { companyIds: [NO_ID] }, 'Tablodaki şirketlerden biri bulunamadı.'],
])('a table with %s is refused before any dialog', async (_, table, message) => {
  const { core, owner } = await office();
  await expect(owner.call('rapor.exportTable', { ...TABLE, ...table })).rejects.toThrow(message);
  // No dialog was shown, so the user isn't asked for a name only to be refused afterwards.
  expect(core.shell.asked.files).toEqual([]);
});

test('a table’s file has its columns only, and tells how sure each amount is', async () => {
  const { exported, folder } = await office();
  // '-1250' shows that whole kuruş are also taken as text. `gizli` has no column and must not
  // reach the file; the empty row must not stop the export.
  const { fileName } = await exported({
    title: 'Krediler',
    source: 'banka.kredi',
    scope: '2025 yılı',
    rows: [
      { tutar: '-1250', gizli: 'sır' },
      { tutar: { value: 700, status: 'tahmini' } },
      { tutar: { status: 'eksik', note: 'Ekstre gelmedi.' } },
      { tutar: { status: 'eksik', notCalculable: true } },
      {},
    ],
  });
  const page = readFileSync(join(folder, fileName), 'utf8');
  // `\D*` lets a currency sign or a space stand between the sign and the digits.
  for (const text of [
    /−\D*12,50/,
    /~\D*7,00/,
    /Bilgi bekleniyor/,
    /Hesaplanamaz/,
    /Ekstre gelmedi\./,
    /2025 yılı/,
  ])
    expect(page).toMatch(text);
  // The footer names the table by its title; the internal source 'banka.kredi' stays out of the
  // file.
  expect(page).toContain('Kaynak: Krediler tablosu; ekranda');
  expect(page).not.toMatch(/sır<|banka\.kredi/);
});

test('a saved table belongs to its module and its companies, and shows only to who reaches them all', async () => {
  const { core, owner, ada, bora, exported, ofAda } = await office();
  // ADA given twice still counts as one company, so the record belongs to it.
  const one = await exported({ source: 'analiz.bilanco', scope: '2025', companyIds: [ada, ada] });
  const both = await exported({ source: 'galeri.krediler', companyIds: [bora, ada] });
  const none = await exported({});
  // The module is read from the first part of the source; 'galeri' below gives none, and that
  // table falls to 'rapor'.
  expect(one).toMatchObject({
    moduleId: 'analiz',
    companyId: ada,
    filters: { kaynak: 'analiz.bilanco', kapsam: '2025' },
  });
  expect(both).toMatchObject({ moduleId: 'rapor', companyId: null });
  // The record of two companies has no `companyId`, yet filtering by either must find it.
  expect(await owner.call('rapor.history', { companyId: bora })).toEqual([both]);
  // The words may match in different fields, here the module and the title, and case is ignored
  // even for the Turkish İ.
  expect(await owner.call('rapor.history', { search: 'analİZ kredi', limit: 1 })).toEqual([one]);

  const clerk = await ofAda();
  const own = await exported({}, clerk);
  // Newest first. The clerk sees his own table that names no company, but not the owner's, which
  // may tell of companies beyond his reach.
  expect(await clerk.call('rapor.history', {})).toEqual([own, one]);
  const refusal = { code: 'YETKI_YOK' };
  for (const { id } of [both, none])
    await expect(clerk.call('rapor.showInFolder', { id })).rejects.toMatchObject(refusal);
  const foreign = { ...TABLE, companyIds: [bora] };
  await expect(clerk.call('rapor.exportTable', foreign)).rejects.toMatchObject(refusal);
  await expect(clerk.call('rapor.preview', { tur: 'tablo', ...foreign })).rejects.toMatchObject(refusal);
  expect(core.shell.asked.opened).toEqual([]);
  // The screen's claim to cover all companies is reworded for a user who doesn't reach them all.
  const shown = { tur: 'tablo' as const, ...TABLE, scope: 'Tüm şirketler' };
  expect((await clerk.call('rapor.preview', shown)).html.join('')).toContain('Yetkili olduğunuz şirketler');
});

test('a saved report is open only to who may produce it', async () => {
  const { core, owner, ada, choose } = await office();
  const save = async (reportCode: string) => {
    choose(`${reportCode}.html`);
    const order = { code: reportCode, params: { sirket: ada }, format: 'html' as const };
    const outcome = await owner.call('rapor.generate', order);
    if (outcome.status !== 'ok') throw new Error('Rapor kaydedilmedi.');
    return outcome.report.id;
  };
  // The customer file is saved first, so `ids.slice(1)` is the trial report alone.
  const ids = [await save('musteri.dosya'), await save(code)];
  // He has the module of the trial report but not that of the customers, so the first id is closed
  // to him for sharing as well.
  const clerk = await core.signedIn('finans', { companyIds: [ada], modules: ['rapor', 'analiz'] });
  expect((await clerk.call('rapor.history', {})).map(({ id }) => id)).toEqual(ids.slice(1));
  await expect(clerk.call('paylasim.taslak', { reportId: ids[0] ?? '' })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  // His role brings the module; the customers' data takes a switch of his own.
  replaceUserModuleOverrides(core.database.db, clerk.user.id, []);
  const again = await core.signedIn('finans');
  expect((await again.call('rapor.history', {})).map(({ id }) => id)).toEqual(ids.slice(1));
});

test('a file is open only to who has all that went into it', async () => {
  const { core, owner, ada, choose, exported } = await office();
  // 500 kuruş, so that the daily summary has a balance to tell of; it then asks for 'nakit'
  // besides 'rapor'.
  const balance = { companyId: ada, balanceDate: '2026-01-15', currency: 'TRY', totalMinor: 5_00 };
  await owner.call('accountBalances.create', balance);
  choose('gunluk.html');
  const day = { code: 'genelbakis.gunluk-ozet', params: { sirket: ada }, format: 'html' as const };
  // Made before the promise below is entered, so the summary can't contain the customer's name.
  await owner.call('rapor.generate', day);
  await exported({ title: 'Müşteriler', source: 'musteri.dosyalar', companyIds: [ada] });
  const unvan = 'Demir A.Ş.';
  await owner.call('tahsilatSozu.ekle', { companyId: ada, unvan, tarih: '2026-01-20', tutarMinor: 80_00 });
  const promises: Partial<Table> = {
    source: 'nakit.gunluk-tahsilatlar',
    companyIds: [ada],
    columns: [{ key: 'kalem', label: 'Kalem' }],
  };
  // The row names a customer, so the table needs the customers' module as well as that of its
  // source.
  await exported({ ...promises, title: 'Adlı', rows: [{ kalem: `Tahsilat sözü · ${unvan}` }] });
  const planned = { ...promises, source: 'analiz.nakit-plani-kalemleri' };
  // The same under another source and with a number in the text: the name must be noticed there
  // too.
  await exported({ ...planned, title: 'Planda adlı', rows: [{ kalem: `Tahsilat sözü (F-1) · ${unvan}` }] });
  // Only the general word stands in place of a name, so 'nakit' is enough.
  await exported({ ...promises, title: 'Adsız', rows: [{ kalem: 'Tahsilat sözü · Müşteri' }] });
  // Asks for a permission besides its module: the clerk with 'yonetim' below still doesn't see it.
  await exported({ title: 'Kullanıcılar', module: 'yonetim', permission: 'manageUsers', companyIds: [ada] });
  const seenWith = async (...modules: ModuleId[]) => {
    // The joined module names serve as the id, which gives each set of modules a user of its own.
    const clerk = await core.signedIn('finans', { id: modules.join(), companyIds: [ada], modules });
    return (await clerk.call('rapor.history', {})).map(({ title }) => title);
  };
  expect(await seenWith('rapor')).toEqual([]);
  // Neither named table appears, although he may see customers: the modules of their sources are
  // missing.
  expect(await seenWith('rapor', 'yonetim', 'musteri')).toEqual(['Müşteriler']);
  expect(await seenWith('rapor', 'nakit')).toEqual(['Adsız', 'Genel Bakış günlük özeti']);
  expect(await seenWith('rapor', 'analiz')).toEqual([]);
});

test('a preview cuts a long table until every row is asked for', async () => {
  const { owner } = await office();
  const table = { tur: 'tablo' as const, ...TABLE, rows: manyRows(1_000) };
  const cut = await owner.call('rapor.preview', table);
  const whole = await owner.call('rapor.preview', { ...table, tam: true });
  expect(cut).toMatchObject({ kesildi: true, gosterilenSatir: REPORT_PREVIEW_ROW_LIMIT, toplamSatir: 1_000 });
  expect(whole).toMatchObject({ kesildi: false, gosterilenSatir: 1_000 });
  // 9,99 is the last row, so it shows whether the end of the table was printed.
  expect([cut, whole].map(({ html }) => html.join('').includes('9,99'))).toEqual([false, true]);
});

test('no preview comes of an unknown report or of a module that is switched off', async () => {
  const { core, owner, ada } = await office();
  const report = { tur: 'rapor', code, params: { sirket: ada } } as const;
  await expect(owner.call('rapor.preview', { ...report, code: 'yok' })).rejects.toThrow('Rapor bulunamadı.');
  // The clerk may use reports as such, but the trial report belongs to 'analiz', which he lacks.
  const clerk = await core.signedIn('finans', { modules: ['rapor'] });
  await expect(clerk.call('rapor.preview', report)).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('the folder of a report opens only while a report’s file lies there', async () => {
  const { core, books, owner, folder, exported } = await office();
  const { id, fileName } = await exported({});
  await owner.call('rapor.showInFolder', { id });
  // The folder is opened, not the file in it.
  expect(core.shell.asked.opened).toEqual([folder]);

  rmSync(join(folder, fileName));
  // The record outlives its file; whether the file exists is looked up when the history is read.
  expect(await owner.call('rapor.history', {})).toMatchObject([{ fileExists: false }]);
  await expect(owner.call('rapor.showInFolder', { id })).rejects.toThrow('kaydedildiği yerde bulunamadı');
  await expect(owner.call('rapor.showInFolder', { id: NO_ID })).rejects.toThrow('Rapor kaydı bulunamadı.');

  const filePath = join(folder, 'rapor.exe');
  // The file must exist, or the call would fail for its absence and not for its type.
  writeFileSync(filePath, '');
  // The record is pointed at the other file behind the service's back. Version 1 is that of a
  // record not changed since it was made.
  saveWithHistory(generatedReports, { id, version: 1, filePath }, books.repo);
  await expect(owner.call('rapor.showInFolder', { id })).rejects.toThrow(
    'Bu dosya türü programdan açılamaz.',
  );
});

test('a user of few companies gets a report of the temporary company, which the books keep no record of', async () => {
  const { owner, choose, ofAda } = await office();
  const clerk = await ofAda();
  await clerk.call('gecici.ac', {});
  // The file is written as usual; only the record is left out, which is why the owner's history
  // below is empty.
  choose('geçici.html');
  const request = { code, params: { sirket: GECICI_SIRKET_ID }, format: 'html' } as const;
  expect(await clerk.call('rapor.generate', request)).toMatchObject({ report: { fileExists: true } });
  expect(await owner.call('rapor.history', {})).toEqual([]);
});
