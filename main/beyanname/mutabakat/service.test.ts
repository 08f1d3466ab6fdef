/*
 * Follows an invoice list through the router's calls, from picking a file to preview, saving and
 * archiving, along with the refusals on the way. Each test starts from office(), which gives it a
 * core, a signed-in owner and a company of its own. There, offer writes a file and queues it as
 * the dialog's next answer, and pick goes on to choose it and turn the suggestion into input for
 * preview and save. The token in that input ties the steps together: it outlives a refused save
 * but not a successful one.
 */
import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { BOS_ESLEME, MUTABAKAT_LIMITLERI } from '#shared/beyanname/mutabakat/columns.ts';
import { handmadeWorkbook, textPdf, workbookFile } from '#workers/parse/testing/sample-files.ts';
import { findById } from '../../db/history/save.ts';
import { comparisonResults, reconciliationFiles } from '../../db/schema/index.ts';
import { listRowPages } from '../../db/stores/beyanname/reconciliation-files.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';

const CSV = 'Tarih,Fatura No,Toplam\n07.03.2025,A1,120';

async function office() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const offer = (name: string, content: string | Uint8Array) => {
    const path = join(testFolder(), name);
    writeFileSync(path, content);
    // One entry answers one opening of the dialog; with the queue empty, the dialog counts as
    // cancelled, as the last test shows.
    core.shell.picks.push([path]);
    return path;
  };
  const pick = async (name: string, content: string | Uint8Array) => {
    offer(name, content);
    const picked = await owner.call('mutabakat.dosyaSec', { companyId });
    // Stops here when no layout was suggested, so a bad sample fails in the set-up and not in a
    // later, less telling assertion.
    if (picked.status !== 'ok' || !picked.suggestion) throw new Error('Liste tanınmadı.');
    // Sheet and heading row come from the suggestion, while the kind of list is set by hand.
    const input = { companyId, token: picked.token, ...picked.suggestion, kind: 'efatura_alis' } as const;
    return { picked, input };
  };
  return { core, owner, companyId, offer, pick };
}

test('rows that a filter hides are asked about', async () => {
  const { owner, pick } = await office();
  // The text sits in the cell itself, so the handmade sheet needs no shared string table.
  const text = (cell: string) => `<c t="str"><v>${cell}</v></c>`;
  const row = (no: string, marks = '') =>
    `<row${marks}>${text('07.03.2025')}${text(no)}<c><v>120</v></c></row>`;
  const headings = `<row>${['Tarih', 'Fatura No', 'Toplam'].map(text).join('')}</row>`;
  const sheet = headings + row('A1') + row('A2', ' hidden="1"');
  const { input } = await pick('gelen.xlsx', handmadeWorkbook({ sheet }));
  // The hidden row is counted, not dropped: both rows are in rowCount, and the doubt names the one
  // that is hidden.
  expect(await owner.call('mutabakat.onizle', input)).toMatchObject({
    rowCount: 2,
    doubts: [expect.stringContaining('gizlenmiş 1 satır')],
  });
});

test('a workbook’s list is found, previewed and saved with its rows', async () => {
  const { core, owner, companyId, pick } = await office();
  const { picked, input } = await pick(
    'gelen.xlsx',
    workbookFile({
      Özet: [['Tarih', 'Tutar']],
      Liste: [
        ['Gelen faturalar'],
        ['Fatura Tarihi', 'Fatura No', 'Matrah', 'KDV', 'Ödenecek Tutar'],
        [new Date('2025-03-07'), 'A1', 100, 20, 120],
        ['09.01.2025', 'A2', 50.5, 10.1, 60.6],
        ['Toplam', null, 150.5, 30.1, 180.6],
      ],
    }),
  );
  // Both indexes count from zero: the list is on the second sheet, with its headings below a title
  // line. The first sheet has date and amount headings too, but no rows under them.
  expect(picked).toMatchObject({
    format: 'xlsx',
    suggestion: { sheetIndex: 1, headerRow: 1 },
    duplicateOf: null,
  });
  expect(picked.sampleRows[0]?.[0]).toBe('Gelen faturalar');
  // Sums of the two invoices in minor units: 100 + 50.5 is 150_50, 20 + 10.1 is 30_10 and 120 +
  // 60.6 is 180_60. Had the Toplam row been taken for an invoice, each would be doubled. The
  // period starts at the earliest date, which stands in the second invoice.
  const totals = {
    rowCount: 2,
    periodStart: '2025-01-09',
    baseMinor: 150_50,
    vatMinor: 30_10,
    totalMinor: 180_60,
  };
  expect(await owner.call('mutabakat.onizle', input)).toMatchObject({ ...totals, skipped: 1 });
  // A preview leaves nothing behind in the company's lists.
  expect(await owner.call('mutabakat.dosyalar', { companyId })).toEqual([]);

  const saved = await owner.call('mutabakat.dosyaKaydet', { ...input, note: 'Mart' });
  expect(saved).toMatchObject({ ...totals, kind: 'efatura_alis', fileName: 'gelen.xlsx', note: 'Mart' });
  expect(await owner.call('mutabakat.dosyalar', { companyId })).toEqual([saved]);
  const stored = findById(core.database, reconciliationFiles, saved.id);
  // Row numbers are those of the sheet, counted from one: the title is 1 and the headings 2, so
  // the invoices are 3 and 4. The skipped total, row 5, is kept as a warning below.
  expect([...listRowPages(core.database.db, saved.id)].flat()).toMatchObject([
    { rowNo: 3, belgeNo: 'A1', tarih: '2025-03-07', toplamMinor: 120_00 },
    { rowNo: 4 },
  ]);
  expect(JSON.parse(stored?.warningsJson ?? '')).toMatchObject([{ rowNo: 5 }]);
  // The successful save has used up the token, so the same input no longer finds its pick.
  await expect(owner.call('mutabakat.onizle', input)).rejects.toMatchObject({ code: 'BULUNAMADI' });
});

test('a file is saved once, until its list is archived; a refusal keeps the pick', async () => {
  const { core, owner, companyId, pick } = await office();
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const { id, version } = await owner.call('mutabakat.dosyaKaydet', (await pick('ilk.txt', CSV)).input);
  // The same content under another name and extension is still recognised as the saved list.
  const { picked, input } = await pick('kopya.csv', CSV);
  expect(picked.duplicateOf).toMatchObject({ id, fileName: 'ilk.txt' });
  const save = (change = {}) => owner.call('mutabakat.dosyaKaydet', { ...input, ...change });
  // This and the next three refusals all use one token, and the plain save() further down succeeds
  // with it.
  await expect(save()).rejects.toThrow('Bu dosya ilk.txt adıyla zaten kayıtlı.');
  await expect(save({ mapping: BOS_ESLEME })).rejects.toThrow('sütununu seçin. "Toplam tutar" veya');
  // Heading row 1 is the sample's single invoice, which leaves no rows below it to read.
  await expect(save({ headerRow: 1 })).rejects.toThrow('okunabilen fatura satırı bulunamadı');
  await expect(save({ sheetIndex: 1 })).rejects.toThrow('Seçilen sayfa dosyada bulunamadı.');

  // Reads the reason on the first comparison result. It moves from a missing ledger to a missing
  // list, which shows that archiving the list had the comparison worked out again.
  const lacking = () => core.database.db.select().from(comparisonResults).get()?.neden;
  expect(lacking()).toMatch('muavin yok');
  await owner.call('mutabakat.dosyaArsivle', { id, version, status: 'arsiv', reason: 'Yanlış tür' });
  expect(lacking()).toMatch('e-Fatura listesi yok');
  await save();
  const names = async (includeArchived: boolean) =>
    (await owner.call('mutabakat.dosyalar', { companyId, includeArchived })).map(({ fileName }) => fileName);
  expect([await names(false), await names(true)]).toEqual([['kopya.csv'], ['kopya.csv', 'ilk.txt']]);
});

test('a pick serves its own user and its own company, while that takes records', async () => {
  const { core, owner, companyId, pick } = await office();
  const { input } = await pick('a.csv', CSV);
  const bora = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // The owner created both companies, so it is the pick's tie to its company that refuses this,
  // not a lack of access.
  await expect(owner.call('mutabakat.dosyaKaydet', { ...input, companyId: bora.id })).rejects.toThrow(
    'Dosya başka bir şirket için seçilmiş.',
  );
  const other = await core.signedIn('yonetici', { allCompanies: true });
  // Access to all companies doesn't help: for another user, the pick is simply not found.
  await expect(other.call('mutabakat.onizle', input)).rejects.toMatchObject({ code: 'BULUNAMADI' });
  // Archived after the pick was made, so the save itself must look at the company's state again.
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Faaliyeti bitti' });
  await expect(owner.call('mutabakat.dosyaKaydet', input)).rejects.toThrow(
    'Arşivdeki şirkete kayıt eklenemez.',
  );
});

test('what is no list is refused with what to do; a closed dialog is no failure', async () => {
  const { owner, companyId, offer } = await office();
  const pick = () => owner.call('mutabakat.dosyaSec', { companyId });
  expect(await pick()).toEqual({ status: 'iptal' });
  // PDF content under an Excel extension.
  offer('a.xlsx', textPdf([]));
  await expect(pick()).rejects.toThrow('Dosyanın içeriği uzantısıyla uyuşmuyor.');
  // Cut to its first 200 bytes, the workbook gets past the check of content against extension but
  // can't be read.
  offer('a.xlsx', workbookFile({ A: [[1]] }).slice(0, 200));
  await expect(pick()).rejects.toThrow(/\. GİB portalından indirdiğiniz Excel/);
  // Here truncateSync lengthens the file, filling it up to one byte over the limit without the
  // test having to build that much content.
  truncateSync(offer('a.csv', CSV), MUTABAKAT_LIMITLERI.maxBytes.value + 1);
  await expect(pick()).rejects.toThrow('Dosya boyutu 10 MB sınırını aşıyor.');
});
