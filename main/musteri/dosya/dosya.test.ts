/*
 * Tests the customer file from access rights to reports, documents and notices, mostly by calling
 * routes as a signed-in user. Every test builds its own core with testCustomers, so none depends
 * on rows of another. Steps outside the routes are driven directly: pickLines supplies the file
 * that the next upload picks, setNow moves the clock, and the scheduler's runNow runs a job at
 * once.
 */
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { replaceUserModuleOverrides } from '../../db/stores/users/user-access.ts';
import { respondPreview } from '../../files/preview-tokens.ts';
import { testCustomers } from '../../testing/test-customers.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { reportText } from '../../testing/test-reports.ts';
import { customerAccessOf } from '../../users/customer-access.ts';

test('below a manager only a switch of one’s own opens the files', async () => {
  const { core, owner } = await testCustomers();
  const { db } = core.database;
  // The role is lowered on a copy of the user that is handed to customerAccessOf; the stored user
  // keeps its own role.
  const asker = { db, user: { ...owner.user, role: 'finans' as const } };
  // Emptying the overrides first leaves the role as the sole ground, so the refusal below can't
  // come from a leftover switch.
  replaceUserModuleOverrides(db, owner.user.id, []);
  expect(customerAccessOf(asker).allowed).toBe(false);
  replaceUserModuleOverrides(db, owner.user.id, [{ moduleId: 'musteri', enabled: true }]);
  expect(customerAccessOf(asker).basis).toBe('modul_anahtari');
});

test('a closed file keeps its tax number, and the history and the report tell what was written', async () => {
  const { owner, companyId, customerId } = await testCustomers();
  const opinion = { customerId, department: 'finans', decision: 'olumlu', at: '2026-01-10' } as const;
  await owner.call('musteri.opinionSave', opinion);
  // The second save names no version although this department already has an opinion, so it is
  // refused as a conflict instead of overwriting the first.
  await expect(owner.call('musteri.opinionSave', opinion)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  // Net profit of -3000 on net sales of 24000, both in minor units, is a margin of -12.5 %; the
  // report is searched for '12,5' below.
  await owner.call('musteri.financialSave', {
    customerId,
    periodLabel: '2025',
    items: { net_kar: -30_00, net_satislar: 240_00 },
  });
  // Version 1 still fits, because the opinion and the summary are rows of their own and leave the
  // customer's version as it was.
  await owner.call('musteri.customerStatus', {
    id: customerId,
    version: 1,
    status: 'kapali',
    reason: 'Çalışılmıyor',
  });
  await expect(
    owner.call('musteri.customerCreate', { companyId, title: 'Yeni', taxNo: '1234567890' }),
  ).rejects.toThrow('zaten açık (kapalı).');

  // Newest first. The refused second opinion must leave no line here.
  expect((await owner.call('musteri.historyList', { customerId })).map(({ event }) => event)).toEqual([
    'Müşteri dosyası kapatıldı',
    'Mali özet · 2025 eklendi',
    'Finans görüşü (Olumlu) eklendi',
    'Müşteri dosyası eklendi',
  ]);
  // The file was closed above, so without kapali the report would leave it out.
  const text = await reportText(owner, 'musteri.dosya', { musteri: '1234567890', kapali: true });
  for (const shown of ['Departman görüşleri', '12,5']) expect(text).toContain(shown);
});

test('a limit can’t be moved to another customer, nor stand twice under two spellings', async () => {
  const { owner, companyId, customerId } = await testCustomers();
  const other = await owner.call('musteri.customerCreate', { companyId, title: 'Demir' });
  const limit = { limitKind: 'dbs', label: 'İş Bankası', currency: 'TRY', limitMinor: 100_00 };
  const { id, version } = await owner.call('musteri.limitSave', { ...limit, customerId });
  // Id and version are right and the customer alone differs; editedRecord answers as if the record
  // didn't exist.
  await expect(
    owner.call('musteri.limitSave', { ...limit, id, version, customerId: other.id }),
  ).rejects.toMatchObject({ code: 'BULUNAMADI' });
  // Capitals and a doubled space are the sole differences. Without an id this is a new limit, so
  // it has to meet the existing one.
  const again = { ...limit, label: 'İŞ  BANKASI', customerId };
  await expect(owner.call('musteri.limitSave', again)).rejects.toThrow('zaten var');
});

test('who is beyond a limit is counted before the list, also past the files that it details', async () => {
  const { owner, companyId } = await testCustomers();
  // Customers 25, 26 and 27 get a risk of 101 against a limit of 100, which makes three beyond
  // their limit. With at least 27 files and details for 25, some customers have no detail section,
  // yet the count must still be three.
  for (let n = 1; n <= 27; n++) {
    const title = `Müşteri ${String(n).padStart(2, '0')}`;
    const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title });
    const limit = { customerId, limitKind: 'dbs', label: 'Banka', currency: 'TRY', limitMinor: 100 };
    if (n > 24) await owner.call('musteri.limitSave', { ...limit, riskMinor: 101 });
  }
  const text = await reportText(owner, 'musteri.dosya', { sirket: companyId });
  // The s flag lets the dot cross line breaks, so the match also proves that the warning stands
  // before the list.
  expect(text).toMatch(/3 müşteri limitini aşıyor.*Müşteri listesi/s);
  expect(text).not.toContain('müşteri limiti dolu');
});

test('a report over several companies tells whose file of one firm it shows', async () => {
  const { owner, companyId } = await testCustomers();
  const { id: sister } = await owner.call('companies.create', { code: 'BUR', name: 'Burç' });
  // A second company now holds a file too, which is what makes the report add company codes to the
  // titles.
  await owner.call('musteri.customerCreate', { companyId: sister, title: 'Çelik Yapı A.Ş.' });
  expect(await reportText(owner, 'musteri.dosya', {})).toMatch(/Çelik Yapı A\.Ş\. \(BUR\)/);
  // Narrowed to one company, the titles carry no code.
  expect(await reportText(owner, 'musteri.dosya', { sirket: companyId })).not.toContain('A.Ş. (');
});

test('a page is previewed as plain text, until its address expires or the user signs out', async () => {
  const { core, owner, customerId } = await testCustomers();
  // The content is markup and the name ends in html, so a type taken from either would let a
  // window run the script.
  pickLines(core, ['<script>alert(1)</script>'], 'sayfa.html');
  await owner.call('musteri.documentUpload', { customerId, docType: 'diger' });
  const [document] = await owner.call('musteri.documentList', { customerId });
  // Returns a function rather than a response, so that the same address can be requested again
  // after the clock or the session has changed.
  async function open() {
    const { url } = await owner.call('musteri.documentPreview', { id: document?.id ?? '' });
    return () => respondPreview(url ?? '', core.deps.previews, core.deps.files);
  }
  const first = await open();
  expect(first()).toMatchObject({ status: 200, headers: { 'Content-Type': 'text/plain; charset=utf-8' } });
  core.setNow('2026-01-15T09:10:00.000Z');
  expect(first()?.status).toBe(404);
  // A fresh address at the new time, so the 404 after signing out can't be the result of expiry.
  const second = await open();
  core.sessions.end('cikis');
  expect(second()?.status).toBe(404);
});

test('the same content under another customer keeps its own name and uploader', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const other = await owner.call('musteri.customerCreate', { companyId, title: 'Demir' });
  pickLines(core, ['bakiye'], 'Celik istihbarat.txt');
  await owner.call('musteri.documentUpload', { customerId, docType: 'diger' });
  const colleague = await core.signedIn('yonetici', { companyIds: [companyId] });
  // The same content as before under another name, uploaded by another user for another customer.
  pickLines(core, ['bakiye'], 'Demir bakiye.csv');
  await colleague.call('musteri.documentUpload', { customerId: other.id, docType: 'diger' });
  expect(await colleague.call('musteri.documentList', { customerId: other.id })).toMatchObject([
    { originalName: 'Demir bakiye.csv', uploadedByName: colleague.user.displayName },
  ]);
  // Two documents, one file on the disk: equal content is stored once, while name and uploader
  // belong to each upload.
  expect(readdirSync(core.paths.filesDir)).toHaveLength(1);
});

test('a document that is lost on the disk is told after a backup until it is whole again', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const upload = async (name: string) => {
    // The name doubles as content, so differently named uploads become separate files on the disk.
    pickLines(core, [name], name);
    await owner.call('musteri.documentUpload', { customerId, docType: 'diger' });
  };
  await upload('teklif.txt');
  await upload('sözleşme.txt');
  const { filesDir } = core.paths;
  // Which document is deleted and which is emptied depends on the directory's order; the test
  // holds either way, as both kinds of damage must be told.
  const [deleted = '', emptied = ''] = readdirSync(filesDir);
  rmSync(join(filesDir, deleted));
  writeFileSync(join(filesDir, emptied), '');
  await owner.call('yedek.createNow', {});
  const notices = async (user: typeof owner) =>
    (await user.call('bildirim.list', {})).items.filter(({ category }) => category === 'musteri_belgesi');
  // One notice names both documents.
  expect(await notices(owner)).toMatchObject([{ body: expect.stringMatching(/teklif\.txt.*sözleşme\.txt/) }]);
  // A user with another module alone gets no notice about customer documents.
  expect(
    await notices(await core.signedIn('finans', { companyIds: [companyId], modules: ['nakit'] })),
  ).toEqual([]);
  // Both downloads must fail, the emptied file as well as the missing one, and ask for a new
  // upload.
  for (const { id } of await owner.call('musteri.documentList', { customerId }))
    await expect(owner.call('musteri.documentDownload', { id })).rejects.toThrow('yeniden yükleyin');

  // Uploading the same content again makes the stored file whole, and the next scan drops that
  // name from the notice while the other one stays.
  await upload('teklif.txt');
  await core.yonetim.scheduler.runNow('alerts.scan');
  expect(await notices(owner)).toMatchObject([{ body: expect.not.stringContaining('teklif') }]);
  await upload('sözleşme.txt');
  await core.yonetim.scheduler.runNow('alerts.scan');
  expect(await notices(owner)).toEqual([]);
});
