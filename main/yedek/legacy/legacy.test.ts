/*
 * Tests the import through the calls that the screens use: pick a file, open it, preview, then
 * apply. One small backup serves all the tests; it mixes rows that can be taken with rows that
 * have to be refused, so its totals check both paths. pick puts the text on disk and gives the
 * token that the later calls need. Each test starts a core of its own, so nothing carries over
 * between them.
 */
import { createCipheriv, createHash, pbkdf2Sync, randomBytes } from 'node:crypto';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { accountBalances, banks, tasks } from '../../db/schema/index.ts';
import { type TestCore, testCore } from '../../testing/test-core.ts';
import { listStoredReports } from './reports.ts';

/**
 * A closed month. Its company stands both in the row and in the payload.
 */
const closing = (company: string, month: string) => ({
  kind: 'period',
  company,
  payload: JSON.stringify({
    company,
    updatedAt: '2026-08-01T10:00:00.000Z',
    data: { month, closed: true, reason: 'Aylık kapanış' },
  }),
});

/**
 * The kind serves as the id too, so a second entry of the same kind in one backup would count as
 * the same record. Its bank 'b1' is the one among the records below.
 */
const entry = (kind: string, fields: object) => ({
  kind,
  company: 'Firma 1',
  payload: JSON.stringify({
    id: kind,
    company: 'Firma 1',
    bankId: 'b1',
    currency: 'TRY',
    date: '2026-09-30',
    title: 'Evrak topla',
    data: fields,
  }),
});

/**
 * Holds ten rows: two records, six finance entries, one user and one customer card. 'Firma 3', the
 * kind 'other' and the payload '{' are there to be refused.
 */
function snapshot(): string {
  const content = {
    format: 'orvane',
    version: 1,
    createdAt: '2026-08-02T10:00:00.000Z',
    tables: {
      records: [
        { kind: 'bank', id: 'b1', title: 'Garanti' },
        { kind: 'other', company: 'Firma 1' },
      ],
      finance_entries: [
        entry('account', { balance: 2_500_000.505, blocked: 100_000 }),
        entry('task', { owner: 'SAHIP', due: '2026-10-25', done: true }),
        closing('Firma 1', '2026-07'),
        closing('Firma 2', '2026-07'),
        closing('Firma 3', '2026-07'),
        { ...closing('Firma 1', '2026-06'), payload: '{' },
      ],
      users: [{ id: 'u1', username: 'MUHASEBE' }],
      intel_customers: [
        {
          id: 'm1',
          name: 'Ege Gıda',
          companies: '["Firma 1","Firma 2"]',
          created_at: '2026-01-02',
          updated_at: '2026-06-01',
          company_age: 12,
          finance_opinion: '{"decision":"Şartlı olumlu","updated_at":"2026-06-02T10:00:00.000Z"}',
        },
      ],
    },
  };
  // The checksum covers the content without itself, in exactly this order of keys; a change to the
  // text afterwards makes the two disagree.
  const checksum = createHash('sha256').update(JSON.stringify(content)).digest('hex');
  return JSON.stringify({ ...content, checksum });
}

/**
 * Wraps a backup as an encrypted one: a key derived from the password, AES-256-GCM, and all that
 * is needed to open it in base64 beside the data.
 */
function encrypted(text: string, password: string): string {
  const [salt, iv] = [randomBytes(16), randomBytes(12)];
  const cipher = createCipheriv('aes-256-gcm', pbkdf2Sync(password, salt, 1000, 32, 'sha256'), iv);
  const data = Buffer.concat([cipher.update(text), cipher.final()]);
  // The tag exists only after cipher.final(), so this has to follow the line above.
  const fields = Object.entries({ salt, iv, tag: cipher.getAuthTag(), data });
  return JSON.stringify({
    iterations: 1000,
    ...Object.fromEntries(fields.map(([name, bytes]) => [name, bytes.toString('base64')])),
  });
}

/**
 * The path is queued first, because the shell's file dialog takes its answer from there during the
 * call.
 */
async function pick(core: TestCore, content: string): Promise<string> {
  const path = join(core.paths.dataDir, 'eski.json');
  writeFileSync(path, content);
  core.shell.picks.push([path]);
  const picked = await (await core.signedIn('sahip')).call('aktarim.sec', {});
  return picked.status === 'ok' ? picked.fileToken : '';
}

test('the preview changes nothing; the import brings each record once, after a safety copy', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'firma 1' });
  const fileToken = await pick(core, snapshot());
  // 'Firma 1' has six rows: the record of kind 'other', the balance, the task, two closed months
  // and the card. The card counts for 'Firma 2' as well. The company is suggested although its
  // name is written in small letters.
  expect(await owner.call('aktarim.ac', { fileToken })).toMatchObject({
    summary: {
      totalRows: 10,
      companies: [
        { name: 'Firma 1', rows: 6, suggestedCompanyId: companyId },
        { name: 'Firma 2', rows: 2, suggestedCompanyId: null },
        { name: 'Firma 3' },
      ],
    },
  });
  const options = {
    conflict: 'atla',
    companies: {
      'Firma 1': { mode: 'mevcut', companyId },
      'Firma 2': { mode: 'yeni', code: 'iki', name: 'İkinci Ltd.' },
    },
  } as const;
  const preview = await owner.call('aktarim.onizle', { fileToken, options });
  // The user's row isn't read, but the company to be opened counts, which makes ten again. Created
  // are that company, the bank, the balance, the task, two closed months and the card; the card
  // counts once despite its two files.
  expect(preview.totals).toEqual({ read: 10, created: 7, updated: 0, existing: 0, failed: 3 });
  expect(preview.lines.map(({ message }) => message)).toEqual([
    '"Firma 3" şirketi eşleştirilmediği için aktarılmadı.',
    'Kaydın içeriği beklenen biçimde değil.',
    'Bu kayıt türü aktarılamıyor.',
  ]);
  // The preview counted a new company, yet there is still just the one from the start.
  expect(await owner.call('companies.list', {})).toHaveLength(1);

  const run = { fileToken, options, reason: 'Eski programdan geçiş', confirm: 'AKTAR' } as const;
  const { report } = await owner.call('aktarim.uygula', run);
  expect(report.totals).toEqual(preview.totals);
  const file = {
    title: 'Ege Gıda',
    establishedYear: 2014,
    opinions: { finans: { decision: 'sartli_olumlu' } },
  };
  // One file for each mapped company. An age of 12 on a card updated in 2026 gives 2014.
  expect(await owner.call('musteri.customerList', {})).toMatchObject([file, file]);
  expect(existsSync(join(core.paths.backupDir, report.safetyCopy ?? ''))).toBe(true);
  const { db } = core.database;
  // 2,500,000.505 lira are 250,000,050.5 kuruş, and the half is rounded up. The bank was taken
  // over in the same import.
  expect(db.select().from(accountBalances).all()).toMatchObject([
    {
      companyId,
      bankId: db.select().from(banks).get()?.id,
      totalMinor: 250_000_051,
      blockedMinor: 10_000_000,
    },
  ]);
  // 'SAHIP' is no user id of the backup, so it is tried as a sign-in name and finds the owner.
  expect(db.select().from(tasks).all()).toMatchObject([{ assigneeUserId: 'sahip', status: 'tamamlandi' }]);
  const again = await owner.call('aktarim.uygula', run);
  // All seven are found again, the opened company by its code and name and the others by their
  // derived ids.
  expect(again.report.totals).toMatchObject({ created: 0, updated: 0, existing: 7 });
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [companyId] });
  // A user limited to one company gets no reports, although two are stored, as the next check
  // shows.
  expect(await manager.call('aktarim.raporlar', {})).toEqual([]);
  expect(listStoredReports(core.database.db)).toMatchObject([
    { id: again.report.id, created: 0 },
    { id: report.id, created: 7, fileName: 'eski.json' },
  ]);
});

test('a user taken over may only read and chooses a password; a chosen bank gets the records', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Garanti BBVA', shortName: 'GBBVA' });
  const fileToken = await pick(core, snapshot());
  expect(await owner.call('aktarim.ac', { fileToken })).toMatchObject({
    summary: { newUsers: ['MUHASEBE'], banks: [{ id: 'b1', suggestedBankId: null }] },
  });
  // The bank's names differ too much for a suggestion, so it is chosen by hand.
  const options = {
    conflict: 'atla',
    companies: { 'Firma 1': { mode: 'mevcut', companyId } },
    banks: { b1: bankId },
    users: { import: true, temporaryPassword: 'geçici parola' },
  } as const;
  await owner.call('aktarim.uygula', { fileToken, options, reason: 'Geçiş', confirm: 'AKTAR' });
  const users = await owner.call('users.list', {});
  // The sign-in name is found in small letters, and the account starts without any company.
  expect(users.find(({ username }) => username === 'muhasebe')).toMatchObject({
    role: 'izleyici',
    permissions: ['read'],
    mustChangePassword: true,
    allCompanies: false,
    companyIds: [],
  });
  // The balance went to the chosen bank, not to a new one.
  expect(core.database.db.select().from(accountBalances).all()).toMatchObject([{ bankId }]);
});

test('an encrypted backup needs its password; a changed one is refused', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const fileToken = await pick(core, encrypted(snapshot(), 'eski parola'));
  // Without a password the call asks for one; with a wrong one it answers with an error instead of
  // throwing.
  const open = (password?: string) => owner.call('aktarim.ac', { fileToken, password });
  expect(await open()).toMatchObject({ status: 'parola_gerekli' });
  expect(await open('yanlış')).toMatchObject({ status: 'hata', message: expect.stringContaining('parola') });
  expect(await open('eski parola')).toMatchObject({ status: 'ok' });
  // One changed name is enough, since the checksum still belongs to the old text.
  const changed = await pick(core, snapshot().replace('Firma 3', 'Firma 4'));
  expect(await owner.call('aktarim.ac', { fileToken: changed })).toMatchObject({ status: 'hata' });
});

test('a new company never joins another by its code; a second import finds the one that the first opened', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'DENIZ', name: 'Deniz Gıda' });
  const fileToken = await pick(core, snapshot());
  await owner.call('aktarim.ac', { fileToken });
  // The first pair stands for 'Firma 1', the second for 'Firma 2'; companies that aren't named
  // have their rows refused.
  const importAs = (...named: (readonly [code: string, name: string])[]) =>
    owner.call('aktarim.uygula', {
      fileToken,
      options: {
        conflict: 'atla',
        companies: Object.fromEntries(
          named.map(([code, name], index) => [`Firma ${index + 1}`, { mode: 'yeni', code, name }]),
        ),
      },
      reason: 'Geçiş',
      confirm: 'AKTAR',
    });
  // The code is taken by a company of another name, so the import stops instead of filling that
  // one.
  await expect(importAs(['DENIZ', 'Deniz Tekstil'])).rejects.toThrow('başka bir şirkette');
  // Even the same name doesn't help here: two targets of one import may not share a code.
  await expect(importAs(['TEKSTIL', 'Deniz'], ['TEKSTIL', 'Deniz'])).rejects.toThrow('aynı kod');
  await importAs(['TEKSTIL', 'Deniz Tekstil']);
  await importAs(['TEKSTIL', 'Deniz Tekstil']);
  const opened = await owner.call('companies.list', {});
  // One company was opened by the two successful imports together, and the refused ones left none
  // behind.
  expect(opened.map(({ name }) => name)).toEqual(['Deniz Gıda', 'Deniz Tekstil']);
  const { id, version } = opened[1] ?? { id: '', version: 0 };
  await owner.call('companies.setStatus', { id, version, status: 'kapali', reason: 'Tasfiye' });
  // The code and name still fit, but a closed company takes no records, not even from a repeated
  // import.
  await expect(importAs(['TEKSTIL', 'Deniz Tekstil'])).rejects.toThrow('kapalı olduğu için');
});
