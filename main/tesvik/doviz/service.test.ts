/*
 * Runs the currency conversion support through its operations against a test core, from preparing
 * a sale to payments, documents, tasks, snapshots and reports. The tests start from office(),
 * which fixes the clock at 10 December 2026, signs in an owner, opens one file and hands back
 * helpers bound to that company and file. Records are versioned, so a helper that changes one
 * needs the version returned by the previous write. Amounts are in minor units: 10_000_00 is
 * 10.000,00. The expected figures follow from the default sale, 10.000 USD at 40,5, which is
 * 405.000 TL.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { DD_KODLARI, destekOraniKodu } from '#shared/parametre/doviz/parametreler.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { DOVIZ_DONUSUM_REPORT_CODE } from '#shared/tesvik/doviz/yerler.ts';
import { calcSnapshots } from '../../db/schema/index.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { attentionOf, stepsOf } from './next-steps.ts';

const REASON = 'Belgeye göre';

/**
 * Builds a fresh core for each test, so that parameters, limits and sales of one test don't leak
 * into the next. No support rate or limit is entered here; a test that needs them calls parameter
 * and confirm itself.
 */
async function office() {
  const core = await testCore({ now: '2026-12-10T09:00:00.000Z' });
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip');
  const companyId = books.company('ADA').id;

  // The default start, 26 October, lies before the default sale date of 1 December, so a parameter
  // added without a date already applies to the default sale.
  const parameter = (code: string, value: string, validFrom = '2026-10-26') =>
    owner.call('uyum.parametreEkle', {
      code,
      value,
      validFrom,
      name: code,
      category: 'doviz_donusum',
      valueType: 'katsayi',
      basis: 'TCMB talimatı',
    });
  const file = (fields: Partial<OperationInput<'dovizDonusum.dosyaKaydet'>> = {}) =>
    owner.call('dovizDonusum.dosyaKaydet', {
      companyId,
      label: 'Aralık satışları',
      formDate: '2026-11-01',
      netSalesMinor: 900_000_00,
      denominatorMinor: 1_000_000_00,
      noItemsConfirmed: true,
      ...fields,
    });
  // The file must exist before the helpers below are used: sale, confirm and state close over its
  // id. Its version is 1 at this point, which the archive test relies on.
  const { id: fileId } = await file();
  // Without an id this enters a new sale on each call; with id, version and reason it corrects the
  // stored one. Fields given by the test override the defaults because they are spread last.
  const sale = (fields: Partial<OperationInput<'dovizDonusum.islemKaydet'>> = {}) =>
    owner.call('dovizDonusum.islemKaydet', {
      companyId,
      fileId,
      kind: 'ihracat',
      saleDate: '2026-12-01',
      currency: 'USD',
      amountMinor: 10_000_00,
      rate: '40.5',
      ...fields,
    });
  // Takes the version together with the id, so the result of the latest sale or move has to be
  // passed on. The reason is filled in here, while the other details of the change come through
  // fields.
  const move = (
    { id, version }: { id: string; version: number },
    target: OperationInput<'dovizDonusum.islemDurum'>['target'],
    fields: Partial<OperationInput<'dovizDonusum.islemDurum'>> = {},
  ) => owner.call('dovizDonusum.islemDurum', { companyId, id, version, target, reason: REASON, ...fields });
  // Enters a confirmed amount for the sales limit or the support cap, dated 2 December. Realising
  // a sale takes from both, which is why the tests mostly confirm them in pairs.
  const confirm = (limitType: 'satis' | 'destek', amountMinor: number) =>
    owner.call('dovizDonusum.limitKaydet', {
      companyId,
      fileId,
      limitType,
      entryKind: 'teyit',
      amountMinor,
      entryDate: '2026-12-02',
    });
  // Reads the file anew on each call, so limits and sales reflect the writes made just before. It
  // throws when no file is selected, which also spares the callers a null check.
  const state = async () => {
    const { selected } = await owner.call('dovizDonusum.durum', { companyId, fileId });
    if (!selected) throw new Error('Dosya açılmadı.');
    return selected;
  };
  return { core, books, owner, companyId, fileId, parameter, file, sale, move, confirm, state };
}

test('a realised sale keeps its figures when the rate changes, and takes from the limits', async () => {
  const { owner, companyId, parameter, sale, move, confirm, state } = await office();
  // No support rate is entered yet, so the sale is still accepted but its calculation warns with
  // the code of the parameter it lacks. This sale stays in preparation and is the second row
  // compared further down.
  expect((await sale()).calculation.warnings.join()).toContain(destekOraniKodu('ihracat'));
  await parameter(destekOraniKodu('ihracat'), '0.03');
  await parameter(DD_KODLARI.komisyonOrani, '0');
  await parameter(DD_KODLARI.azamiPozisyonOrani, '0.1', '2026-01-01');

  const prepared = await sale({ reference: 'D-17' });
  // Parameters alone don't suffice: with neither limit confirmed, realising is refused unless
  // confirmWithoutLimit is given, as the later tests do.
  await expect(move(prepared, 'gerceklesti')).rejects.toThrow('satış limiti ve destek tavanı teyidi');
  await confirm('satis', 700_000_00);
  await confirm('destek', 20_000_00);
  // 10.000 USD × 40,5 = 405.000 TL is taken from the sales limit, and 405.000 × 0,03 = 12.150 TL
  // from the support cap, with a commission of 0.
  const realised = await move(prepared, 'gerceklesti');
  expect(realised).toMatchObject({
    state: 'gerceklesti',
    usedSalesMinor: 405_000_00,
    usedSupportMinor: 12_150_00,
    calculationFrozen: true,
  });

  // The new rate starts on the very day of both sales. The realised one keeps 12.150 and merely
  // reports that today's result would be 405.000 × 0,02 = 8.100; the one in preparation is
  // recalculated to 8.100.
  await parameter(destekOraniKodu('ihracat'), '0.02', '2026-12-01');
  const { transactions, limits } = await state();
  expect(
    transactions.map(({ id, expectedSupportMinor, calculation, outdated }) => [
      id === realised.id,
      expectedSupportMinor,
      calculation.limitState,
      outdated,
    ]),
  ).toEqual([
    [true, 12_150_00, 'yeterli', expect.stringContaining('net destek 12.150,00 ₺ idi, bugün 8.100,00 ₺')],
    // The other sale of the same size no longer fits.
    [false, 8_100_00, 'asiyor', null],
  ]);
  // 700.000 − 405.000 = 295.000 is left for sales and 20.000 − 12.150 = 7.850 for support. The
  // prepared sale needs 405.000 and 8.100, so it exceeds both, and it takes nothing itself while
  // it is in preparation.
  expect(limits.map(({ remaining }) => remaining.value)).toEqual(['295000', '7850']);

  // Cancelling a realised sale doesn't give its amounts back: the remaining limits are the same
  // before and after.
  const cancelled = await move(realised, 'iptal');
  expect((await state()).limits.map(({ remaining }) => remaining.value)).toEqual(['295000', '7850']);
  // Carries the id of the existing sale, so this is a correction and not a new entry. It is
  // refused even after the cancellation, because the sale had been realised; it first has to
  // return to preparation.
  const corrected = { id: cancelled.id, reason: REASON, amountMinor: 1_000_00, reference: 'D-17' };
  await expect(sale({ ...corrected, version: cancelled.version })).rejects.toThrow(
    'Gerçekleşmiş işlem düzeltilemez',
  );
  // Entered with a wrong amount, it is prepared anew and counts only as it is realised then.
  const { version } = await move(cancelled, 'hazirlik');
  // Back in preparation the sale no longer counts, and both limits are whole again.
  expect((await state()).limits.map(({ remaining }) => remaining.value)).toEqual(['700000', '20000']);
  // The order matters: the correction raises the version, and the move has to use the version it
  // returns. The new amount gives 1.000 × 40,5 = 40.500 TL.
  const again = await move(await sale({ ...corrected, version }), 'gerceklesti');
  expect(again.usedSalesMinor).toBe(40_500_00);

  // 810 TL is the support on the corrected sale at the rate now in force: 40.500 × 0,02.
  const payment = { companyId, transactionId: again.id, amountMinor: 810_00, paymentDate: '2026-12-05' };
  await owner.call('dovizDonusum.odemeKaydet', { ...payment, kind: 'odendi' });
  await move(again, 'iade');
  const owed = async () =>
    attentionOf(await state()).filter(({ metin }) => metin.includes('810,00 ₺ desteğin geri ödemesi')).length;
  // The support was paid and the sale then returned, so the 810 TL is owed back. Recording a
  // payment of kind iade for the same amount settles it, and the notice disappears.
  expect(await owed()).toBe(1);
  await owner.call('dovizDonusum.odemeKaydet', { ...payment, kind: 'iade' });
  expect(await owed()).toBe(0);
});

test('what would be frozen wrong is not realised', async () => {
  const { sale, move, confirm, parameter, state } = await office();
  const known = { confirmWithoutLimit: true, reference: 'D 17' };
  // A third argument replaces known as a whole, so the cases below that change the reference
  // spread known again to keep confirmWithoutLimit.
  const realise = async (fields: Parameters<typeof sale>[0], change = known) =>
    move(await sale(fields), 'gerceklesti', change);
  await expect(realise({ rate: null })).rejects.toThrow('TL karşılığı bilinmeden');
  // The date is one day after the fixed clock. A sale may be prepared for a future day, as the
  // December test below does, but not realised before that day comes.
  await expect(realise({ saleDate: '2026-12-11' })).rejects.toThrow('henüz gelmedi');
  // A reference made of blanks counts as none.
  await expect(realise({}, { ...known, reference: ' ' })).rejects.toThrow('dekont ya da referans');
  // Without a rate of support the sale is real all the same; the rest of the cap is then known in part only.
  expect(await realise({})).toMatchObject({ usedSalesMinor: 405_000_00, usedSupportMinor: null });
  // The rate arrives after the sale was realised with its support unknown. The frozen figure isn't
  // filled in afterwards; the file advises cancelling the sale and returning it to preparation
  // instead.
  await parameter(destekOraniKodu('ihracat'), '0.03');
  await parameter(DD_KODLARI.komisyonOrani, '0');
  expect(attentionOf(await state()).map(({ metin }) => metin)).toContainEqual(
    expect.stringContaining('satışı iptal edip hazırlığa döndürün'),
  );
  // References are compared without regard to case and spaces: d17 is taken for the D 17 of the
  // sale realised above.
  await expect(realise({}, { ...known, reference: 'd17' })).rejects.toThrow(
    '01.12.2026 tarihli satışta kullanılmış',
  );
  // The realised sale already uses 405.000 of this 500.000, which leaves 95.000 for another sale
  // of 405.000. confirmWithoutLimit covers a limit that isn't known, not one that is known to be
  // exceeded.
  await confirm('satis', 500_000_00);
  await expect(realise({}, { ...known, reference: 'D-18' })).rejects.toThrow('Satış limiti aşılıyor');
  await confirm('destek', 9_000_00);
  // One dollar would fit easily, yet the state is unknown: the realised sale has no support
  // figure, so what is left of the 9.000 can't be told.
  const { calculation } = await sale({ amountMinor: 1_00 });
  expect(calculation.limitState).toBe('bilinmiyor');
});

test('a sale of December is held against December’s limit in January, too', async () => {
  const { core, sale, move, confirm } = await office();
  await confirm('satis', 500_000_00);
  await confirm('destek', 50_000_00);
  // 40.000 × 40,5 = 1.620.000 TL is far above the 500.000 confirmed for December. The sale can be
  // prepared on 10 December although its date is still to come.
  const late = await sale({ saleDate: '2026-12-30', amountMinor: 40_000_00, reference: 'D-30' });
  // Moves the clock past the sale date and into the next year. The refusal has to name 31.12.2026,
  // which shows that the limit of the sale's own month is applied and not January's.
  core.setNow('2027-01-04T09:00:00.000Z');
  await expect(move(late, 'gerceklesti')).rejects.toThrow(/Satış limiti aşılıyor.* en geç 31\.12\.2026/);
});

test('an archived file takes no writes; leaving the archive repeats the checks', async () => {
  const { owner, core, companyId, fileId, sale, move, books } = await office();
  const prepared = await sale();
  // Serves for archiving and, with status aktif, for bringing a record back; both go through the
  // same operation and need the record's current version.
  const archive = (
    table: OperationInput<'dovizDonusum.arsivle'>['table'],
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) => owner.call('dovizDonusum.arsivle', { companyId, table, id, version, status, reason: REASON });
  // A payment belongs to a realised sale, and this one is still being prepared.
  await expect(
    owner.call('dovizDonusum.odemeKaydet', {
      companyId,
      transactionId: prepared.id,
      kind: 'odendi',
      amountMinor: 5,
      paymentDate: '2026-12-05',
    }),
  ).rejects.toThrow('yalnız gerçekleşmiş');

  // Archiving raises the file's version from 1 to 2 and reactivating it to 3, hence the numbers in
  // the calls below. While the file is archived, neither the state of its sale nor the sale's own
  // archiving can be changed.
  await archive('dosya', { id: fileId, version: 1 });
  await expect(move(prepared, 'iptal')).rejects.toThrow('Arşivdeki dosyaya');
  await expect(archive('islem', prepared)).rejects.toThrow('Arşivdeki dosyaya');
  await archive('dosya', { id: fileId, version: 2 }, 'aktif');
  const realised = await move(prepared, 'gerceklesti', { confirmWithoutLimit: true, reference: 'D1' });
  // A realised sale has used limits, so it stays out of the archive even though its file is active
  // again.
  await expect(archive('islem', realised)).rejects.toThrow('limit kullanım geçmişi korunur');

  // Read and edit permissions with access to each company still don't allow archiving. Version 3
  // is the current one, so the refusal can't come from a stale version.
  const clerk = await core.signedIn('personel', { permissions: ['read', 'edit'], allCompanies: true });
  await expect(
    clerk.call('dovizDonusum.arsivle', {
      companyId,
      table: 'dosya',
      id: fileId,
      version: 3,
      status: 'arsiv',
      reason: REASON,
    }),
  ).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // The id of ADA's file asked for under BORA finds nothing: the file is looked up among the
  // company's own files, and it isn't revealed that it exists elsewhere.
  const other = books.company('BORA').id;
  expect(await owner.call('dovizDonusum.durum', { companyId: other, fileId })).toMatchObject({
    files: [],
    selected: null,
  });
});

test('documents: a draft stays a draft, a file counts once, and open ones become tasks once', async () => {
  const { owner, core, companyId, fileId, sale, parameter } = await office();
  await parameter(DD_KODLARI.pesinBelgeSuresiAy, '3');
  const { id: transactionId } = await sale({ kind: 'ihracat_pesin', saleDate: '2026-09-05' });
  const { id: later } = await sale({ kind: 'ihracat_pesin', saleDate: '2026-11-05' });
  const document = (belge: string, state: 'taslak_hazir' | 'kayitli', fields: object = {}) =>
    owner.call('dovizDonusum.belgeKaydet', { companyId, transactionId, belge, state, ...fields });
  // A draft is kept with its reference but doesn't count as recorded. The calls after it cover the
  // refusals: a document that has no draft form, one outside the checklist of this sale, a second
  // entry without the version of the first, and a recorded document without a number.
  const draft = await document('pozisyon_formu', 'taslak_hazir', { reference: 'Taslak: a.pdf' });
  expect(draft).toMatchObject({ state: 'taslak_hazir', dueDate: null, reference: 'Taslak: a.pdf' });
  await expect(document('gumruk_beyannamesi', 'taslak_hazir')).rejects.toThrow('taslak üretmez');
  await expect(document('fatura', 'kayitli')).rejects.toThrow('kontrol listesinde yok');
  await expect(document('pozisyon_formu', 'kayitli', { reference: 'F-1' })).rejects.toThrow(
    'kayıt zaten var',
  );
  await expect(document('gumruk_beyannamesi', 'kayitli')).rejects.toThrow('belge numarasını');

  const path = join(core.shell.documentsDir, 'Beyanname.PDF');
  // The picked path is queued before the call, since the operation asks the shell for a file while
  // it prepares.
  const upload = (id: string, picked = path) => {
    core.shell.picks.push([picked]);
    return owner.call('dovizDonusum.belgeYukle', {
      companyId,
      transactionId: id,
      belge: 'gumruk_beyannamesi',
    });
  };
  // The name ends in PDF but the content is plain text, so the upload is refused: the type is
  // judged by the bytes. With a PDF header the same path passes, upper-case extension included.
  writeFileSync(path, 'düz metin');
  await expect(upload(transactionId)).rejects.toThrow('beklenen türde değil');
  writeFileSync(path, '%PDF-1.7');
  // The second sale gets the same file twice, which must neither fail nor change the result.
  for (const id of [transactionId, later, later])
    expect(await upload(id)).toMatchObject({
      status: 'ok',
      document: { state: 'kayitli', reference: 'Beyanname.PDF', uploadedFileName: 'Beyanname.PDF' },
    });
  // The same paper under another name keeps that name.
  const renamed = join(core.shell.documentsDir, 'GB kopyası.pdf');
  writeFileSync(renamed, '%PDF-1.7');
  expect(await upload(later, renamed)).toMatchObject({
    document: { reference: 'GB kopyası.pdf', uploadedFileName: 'GB kopyası.pdf' },
  });
  // A recorded number outlives the scan that is added to it.
  await document('gumruk_beyannamesi', 'kayitli', {
    reference: '26340100EX001',
    version: 1,
    reason: 'Numarası yazıldı',
  });
  // The typed number stays as the reference, whereas an upload without one takes the file's name.
  expect(await upload(transactionId)).toMatchObject({ document: { reference: '26340100EX001' } });

  const copy = join(core.shell.documentsDir, 'kopya.pdf');
  // This time the queued path is where the download is to be written.
  core.shell.picks.push([copy]);
  await owner.call('dovizDonusum.belgeIndir', {
    companyId,
    transactionId: later,
    belge: 'gumruk_beyannamesi',
  });
  expect(readFileSync(copy, 'utf8')).toBe('%PDF-1.7');
  // Five accepted uploads, over two sales and two file names, had identical bytes and share one
  // stored file.
  expect(
    core.database.db.statements.prepare('SELECT count(DISTINCT storage_key) AS n FROM uploaded_files').get()
      ?.n,
  ).toBe(1);

  const create = () => owner.call('dovizDonusum.gorevOlustur', { companyId, fileId });
  // One of the two tasks has no legal date and gets a suggested one. The second run finds both by
  // their keys; its last count is 0 because it covers new tasks alone.
  expect(await create()).toEqual({ created: 2, existing: 0, withoutLegalDueDate: 1 });
  expect(await create()).toEqual({ created: 0, existing: 2, withoutLegalDueDate: 0 });
  // By 1 March both due dates have passed. Recording the form then takes one task off the overdue
  // count while the number of tasks stays at 2.
  core.setNow('2027-03-01T09:00:00.000Z');
  const late = async () => (await owner.call('gorev.liste', {})).counts;
  expect(await late()).toMatchObject({ gorev: 2, gecikmis: 2 });
  await document('pozisyon_formu', 'kayitli', { reference: 'F-1', version: 1, reason: REASON });
  expect(await late()).toMatchObject({ gorev: 2, gecikmis: 1 });
});

test('snapshots of an unchanged file agree; the report holds its records and next steps', async () => {
  const { owner, core, companyId, fileId, sale } = await office();
  await sale({ reference: 'D-5' });
  const freeze = () => owner.call('dovizDonusum.dondur', { companyId, fileId, reason: REASON });
  // Each freeze gets a revision of its own, but nothing changed in between, so the hashes are
  // equal. The state can't be calculated because no rates were entered.
  const [first, second] = [await freeze(), await freeze()];
  expect(first).toMatchObject({ revision: 1, state: 'Hesaplanamıyor' });
  expect(second).toMatchObject({ revision: 2, resultHash: first.resultHash });
  // Breaks the stored result of both snapshots. The list must still open, newest first, with a
  // null state in place of an error.
  core.database.db.update(calcSnapshots).set({ resultJson: '{' }).run();
  expect(
    (await owner.call('dovizDonusum.anliklar', { companyId, fileId })).map(({ revision, state }) => [
      revision,
      state,
    ]),
  ).toEqual([
    [2, null],
    [1, null],
  ]);

  const text = (params: ReportParams) => reportText(owner, DOVIZ_DONUSUM_REPORT_CODE, params);
  const report = await text({ sirket: companyId });
  expect(report).toContain('Sonraki adımlar');
  expect(report).toMatch(
    /01\.12\.2026 Mal ihracatı Başvuru hazırlığı 10\.000,00 .{0,4} 40,5 \(1 USD\) 405\.000,00/,
  );
  // A company without a file gets the same message whether it names no file or one of another
  // company.
  const { id: other } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await expect(text({ sirket: other })).rejects.toThrow('hazırlık dosyası bulunamadı');
  await expect(text({ sirket: other, dosya: fileId })).rejects.toThrow('hazırlık dosyası bulunamadı');
});

test('a file without a sale asks for one, and one whose position is too high for none', async () => {
  const { owner, companyId, fileId, parameter, confirm, state } = await office();
  await parameter(DD_KODLARI.azamiPozisyonOrani, '0.1', '2026-01-01');
  await confirm('satis', 700_000_00);
  await confirm('destek', 20_000_00);
  const steps = async () => stepsOf(await state()).map(({ adim }) => adim);
  expect(await steps()).toEqual([expect.stringContaining('başvuru hazırlığı olarak ekleyin')]);
  // 10.000 USD × 40 = 400.000 TL, at least 40 % of either total of the file and so well above the
  // permitted 0,1. The advice not to apply then replaces the request to add a sale; toEqual
  // demands that it is the sole step.
  const item = { kind: 'bankalar', description: 'USD hesabı', currency: 'USD', amountMinor: 10_000_00 };
  await owner.call('dovizDonusum.kalemKaydet', {
    companyId,
    fileId,
    ...item,
    rate: '40',
    valuationDate: '2026-01-02',
  });
  expect(await steps()).toEqual([expect.stringContaining('bu pozisyonla başvurmayın')]);
});

test('a closed notice of missing papers comes back once another sale lacks its own', async () => {
  const { core, owner, parameter, sale } = await office();
  await parameter(DD_KODLARI.pesinBelgeSuresiAy, '1');
  // Scans before each reading, so a closed notice has the chance to reappear. It must stay away
  // while the same sale is the cause and return with the second one.
  const notices = async () => {
    await core.yonetim.alerts.scan();
    return (await owner.call('bildirim.list', {})).items.filter(({ category }) => category === 'tesvik');
  };
  await sale({ kind: 'ihracat_pesin' });
  const [notice] = await notices();
  await owner.call('bildirim.close', { id: notice?.id ?? '', version: notice?.version ?? 0 });
  expect(await notices()).toEqual([]);
  await sale({ kind: 'ihracat_pesin', saleDate: '2026-12-02' });
  expect(await notices()).toHaveLength(1);
});
