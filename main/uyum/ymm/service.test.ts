/*
 * Drives the adviser's files through the same named calls that the application answers, against a
 * core with its own data and a clock that the tests set. Each test starts from office, which signs
 * in an owner and creates one company, and then registers records in the incentive modules before
 * it looks at the file's items. The statements are about what a user sees: results, differences,
 * field errors, reports and what still waits. Amounts are in kuruş, written so that the last two
 * digits stand apart.
 */
import { expect, test } from 'vitest';
import { ANLIK_GORUNTU_REPORT_CODE } from '#shared/rapor/codes.ts';
import { YMM_NOTE_KODU } from '#shared/uyum/ymm/files.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { researchProject } from '../../testing/test-research.ts';
import { countsTwice } from '../../tesvik/teknokent/exemption/file-days.ts';

/**
 * The clock stands in May 2026, so a file for 2025 concerns the year before.
 */
async function office() {
  const core = await testCore({ now: '2026-05-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // The extra values come last and win. Passing a saved row brings its id and version along, which
  // turns the call into an update.
  const file = (more: object = {}) =>
    owner.call('ymm.dosyaKaydet', {
      companyId,
      title: '2025 dosyası',
      taxKind: 'KV',
      year: 2025,
      phase: 'hazirlik',
      ...more,
    });
  // By default the document is pending and no amount is declared, so a plain item counts as open.
  const item = (fileId: string, kalemId: string, more: object = {}) =>
    owner.call('ymm.kalemKaydet', { companyId, fileId, kalemId, docState: 'bekliyor', ...more });
  const detail = (id: string) => owner.call('ymm.dosyaDetay', { companyId, id });
  // Also finds lines that aren't in the file yet; those have a result but no evaluation.
  const itemOf = async (id: string, kalemId: string) =>
    (await detail(id)).items.find((one) => one.kalemId === kalemId);
  // Archives unless told otherwise. The version must be the current one of the record, so the
  // tests pass what the last save returned.
  const setStatus = (
    target: 'dosya' | 'kalem',
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) => owner.call('ymm.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  return { core, owner, companyId, file, item, detail, itemOf, setStatus };
}

/**
 * The array has to match in length, so the error must have exactly one issue, and that on the
 * given field.
 */
const atField = (path: string) => ({ details: { issues: [expect.objectContaining({ path })] } });

test('what was declared is held against the registered result, and the file freezes as it stands', async () => {
  const { owner, companyId, file, item, itemOf, detail } = await office();
  const { id: fileId } = await file();
  // All of the earnings were transferred before the deadline, so the whole 1.000,00 counts.
  await owner.call('ihrac.hizmetKaydet', {
    companyId,
    label: 'Fatura 7',
    taxYear: 2025,
    invoiceOn: '2025-03-01',
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 1_000_00,
    transferredMinor: 1_000_00,
    transferredOn: '2025-06-01',
    transferDeadline: '2026-04-30',
  });
  // 80 % of the earnings, in lira there and in kuruş here.
  const saved = await item(fileId, 'b3', { declaredMinor: 800_01 });
  // The difference is the declared amount less the result: 80001 - 80000 = 1. A single kuruş is
  // enough for the verdict to change.
  expect(await itemOf(fileId, 'b3')).toMatchObject({
    result: { amountMinor: 800_00, recordCount: 1 },
    evaluation: { verdict: 'tutar_farkli', differenceMinor: 1 },
  });
  const paper = { docState: 'var', docRef: 'Dekont 4' };
  // Neither id nor version is sent. The record is found by its line, so the id stays and the
  // version rises to 2.
  const again = await item(fileId, 'b3', { declaredMinor: 800_00, ...paper });
  expect(again).toMatchObject({ id: saved.id, version: 2 });
  expect(await detail(fileId)).toMatchObject({ total: 1, ready: 1, tasdik: { reportDueDate: '2026-06-30' } });
  // A line outside the file is resolved as well, and without records its amount is null, not zero.
  expect(await itemOf(fileId, 'a7')).toMatchObject({
    evaluation: null,
    result: { status: 'kayit_yok', amountMinor: null },
  });

  const freeze = () => owner.call('ymm.dondur', { companyId, fileId, reason: 'İnceleme için' });
  const first = await freeze();
  expect(first).toMatchObject({ revision: 1, documentCount: 1 });
  // Nothing changed in between: the copy gets a new number, but the hash of its results is the
  // same.
  const second = await freeze();
  expect(second).toMatchObject({ revision: 2, resultHash: first.resultHash });
  const { snapshots } = await owner.call('ymm.anlikGoruntuler', { companyId, fileId });
  // The newest copy comes first.
  expect(snapshots).toEqual([second, first]);
  const report = await reportText(owner, YMM_NOTE_KODU, { sirket: companyId });
  for (const part of ['800,00', 'Dekont 4']) expect(report).toContain(part);
  const { files } = await owner.call('ymm.dosyalar', {});
  expect(files).toMatchObject([{ itemCount: 1, ready: 1, open: 0, lastSnapshot: second }]);
});

test('a frozen copy can be saved as it was handed over, whatever was corrected since', async () => {
  const { core, owner, companyId, file, item } = await office();
  const saved = await file();
  const paper = { docState: 'var', docRef: 'Rapor 7' };
  await item(saved.id, 'b1', { declaredMinor: 700_000_00, ...paper });
  // Both copies are taken before the corrections below, one of the file and one of the whole
  // report.
  const ofFile = await owner.call('ymm.dondur', { companyId, fileId: saved.id, reason: 'İnceleme için' });
  const ofReport = await owner.call('ymm.raporDondur', { companyId, kind: 'denetim-ymm' });
  await item(saved.id, 'b1', { declaredMinor: 650_000_00, ...paper });
  // The saved row carries its id, so this renames the file instead of adding another.
  await file({ ...saved, title: 'Yeni ad' });
  for (const { id } of [ofFile, ofReport]) {
    const text = await reportText(owner, ANLIK_GORUNTU_REPORT_CODE, { kayit: id });
    // The s flag lets the dot cross line breaks, because the title and the amount may stand on
    // different lines of the report.
    expect(text).toMatch(/2025 dosyası.*700\.000,00/s);
    expect(text).not.toMatch(/650\.000|Yeni ad/);
  }
  const frozen = await reportText(owner, ANLIK_GORUNTU_REPORT_CODE, { kayit: ofFile.id });
  // The legal values are kept in the copy as well, so the figures can be followed later.
  expect(frozen).toContain('ARGE_ARTIS_INDIRIM_ORANI %50');
  const catalog = await owner.call('rapor.catalog', {});
  const offered = catalog.find(({ code }) => code === ANLIK_GORUNTU_REPORT_CODE)?.params[0]?.options;
  // The list to choose from goes by the file's present title, even though the copy itself still
  // shows the old one. Sorting leaves the order out of the statement.
  expect(offered?.map(({ label }) => label.split(' · ')[0]).sort()).toEqual([
    'Denetim ve YMM dosyası',
    'Yeni ad',
  ]);
  // The modules would let this user open the report; what stops him is that he has no access to
  // the company.
  const stranger = await core.signedIn('finans', { allCompanies: false, modules: ['rapor', 'tesvik'] });
  await expect(reportText(stranger, ANLIK_GORUNTU_REPORT_CODE, { kayit: ofFile.id })).rejects.toThrow(
    'Bu şirketin kayıtlarına',
  );
});

test('a year counts once: neither its provisional periods nor its quarters add to it', async () => {
  const { owner, companyId, file, itemOf } = await office();
  const { id: fileId } = await file();
  // Without a periodKind the period is an annual one. The dates cover the whole of 2025 unless a
  // call narrows them.
  const period = (values: object) =>
    owner.call('argeInd.donemKaydet', {
      companyId,
      deductionKind: 'arge',
      fiscalYear: 2025,
      periodFrom: '2025-01-01',
      periodTo: '2025-12-31',
      profitMinor: 500_00,
      carryInManualMinor: 0,
      priorSpendManualMinor: 0,
      ...values,
    });
  // The last of them holds the whole year as long as that has no calculation of its own.
  await period({ periodKind: 'gecici' });
  // A provisional period up to December stands in for the year, but only as a partial result.
  expect(await itemOf(fileId, 'b2')).toMatchObject({ result: { status: 'kismi', recordCount: 1 } });
  await period({});
  await period({ periodKind: 'gecici', periodTo: '2025-03-31' });
  // Three periods are on record by now, and only the annual one counts. Adding up the others would
  // take the same expenses again.
  expect(await itemOf(fileId, 'b2')).toMatchObject({ result: { recordCount: 1 } });
  const calculation = (periodFrom: string, periodTo: string) =>
    owner.call('teknokent.hesapKaydet', { companyId, title: periodFrom, periodFrom, periodTo });
  await calculation('2025-01-01', '2025-12-31');
  // This quarter lies within the year's calculation above, so its days are already counted there.
  await calculation('2025-04-01', '2025-06-30');
  expect(await itemOf(fileId, 'a10')).toMatchObject({ result: { recordCount: 1 } });
});

test('research and design deduct no more than the earnings together, also before either is finalised', async () => {
  const { core, owner, companyId, file, itemOf } = await office();
  const { id: fileId } = await file();
  // Research and design each get a project, an expense of 200,00 and an annual period, both with
  // the same earnings of 300,00.
  for (const activityKind of ['arge', 'tasarim'] as const) {
    // The project and its expenses are written through the database; what follows goes through the
    // calls.
    const { project, expense } = researchProject(core.database.db, companyId, activityKind);
    const path = { projectId: project.id, beneficiaryPath: 'destekli_proje', activityKind } as const;
    await owner.call('argeInd.projeBagiKaydet', { companyId, ...path });
    const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
    await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId: expense(200_00).id, ...basis });
    await owner.call('argeInd.donemKaydet', {
      companyId,
      deductionKind: activityKind,
      fiscalYear: 2025,
      periodFrom: '2025-01-01',
      periodTo: '2025-12-31',
      profitMinor: 300_00,
      carryInManualMinor: 0,
    });
  }
  // Two expenses of 200,00 would make 400,00, but the shared earnings stop them at 300,00. Both
  // periods are still open, so the second has to know what the first has used.
  expect(await itemOf(fileId, 'b2')).toMatchObject({ result: { amountMinor: 300_00, recordCount: 2 } });
});

test('a zone’s file counts no day of another file or another year', () => {
  const file = (title: string, periodFrom: string, periodTo: string) => ({
    id: title,
    title,
    periodFrom,
    periodTo,
  });
  // The two files share the whole of June.
  const [half, late] = [file('Yarı', '2025-01-01', '2025-06-30'), file('Geç', '2025-06-01', '2025-09-30')];
  const year = { from: '2025-01-01', to: '2025-12-31' };
  // The list contains the file itself, which must not count as its own double.
  expect(countsTwice(half, [half], year)).toBeNull();
  expect(countsTwice(half, [half, late], year)).toContain('iki kez düşülür');
  // With a fiscal year that ends in March, the days from April to June belong to another year.
  expect(countsTwice(half, [half], { ...year, to: '2025-03-31' })).toContain('hesap dönemini aşıyor');
});

test('the reduced rate’s line has its base from the ledger, and the amount of the saved check', async () => {
  const { owner, companyId, file, item, itemOf } = await office();
  // The saved check says 600.000,00 for this line. The ledger below arrives at other amounts,
  // which shows that the two aren't mixed.
  await owner.call('teblig49.kaydet', {
    girdi: { companyId, yil: 2025, vergiTuru: 'KV', tutarlar: { u2: 600_000_00 } },
    kaynak: 'elle',
  });
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 1_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    applicationDate: '2024-02-01',
    issueDate: '2024-03-01',
  });
  await owner.call('tesvik.spendingAdd', {
    companyId,
    certificateId,
    spentOn: '2024-06-03',
    amountMinor: 500_000_00,
    kind: 'makine',
    tags: ['vergi'],
  });
  // The period decides what an entry stands for: '2025-Q3' is a quarter, '2025' the whole year.
  const use = (period: string, taxableBaseMinor: number) =>
    owner.call('tesvik.useAdd', { companyId, certificateId, period, source: 'yatirim', taxableBaseMinor });
  const { id: fileId } = await file();
  await use('2025-Q3', 400_000_00);
  // With only a quarter on record the amount is there, but it is partial.
  expect((await itemOf(fileId, 'u2'))?.result).toMatchObject({ status: 'kismi', amountMinor: 400_000_00 });
  const declared = { declaredMinor: 400_000_00, docState: 'var', docRef: 'Belge 512' };
  await item(fileId, 'u2', declared);
  // Amount and document both fit, yet the item isn't ready while the year itself is missing from
  // the ledger.
  expect((await itemOf(fileId, 'u2'))?.evaluation?.verdict).toBe('belge_bekliyor');
  // The last quarter has added nothing.
  const { id, version } = (await use('2025', 400_000_00)).use;
  // The annual entry repeats the 400.000,00 of the quarter. Were both added up, the result would
  // be 800.000,00 and the item wouldn't match.
  expect((await itemOf(fileId, 'u2'))?.evaluation?.verdict).toBe('hazir');
  // The year's entry is cancelled first so that it can be entered again with the higher base.
  await owner.call('tesvik.useStatus', { companyId, id, version, status: 'iptal', reason: 'Kazanç arttı' });
  await use('2025', 500_000_00);
  // The quarter's 400.000,00 and the year's 500.000,00 come to 500.000,00, no longer partial. The
  // amount of the check stands beside it unchanged.
  expect(await itemOf(fileId, 'u2')).toMatchObject({
    checkedMinor: 600_000_00,
    result: { status: 'hesaplandi', amountMinor: 500_000_00 },
  });
});

test('a return that is checked anew with another amount opens the item that was ready', async () => {
  const { owner, companyId, file, item, itemOf } = await office();
  const { id: fileId } = await file();
  // Line a9 keeps its amount in each check, also in the last one, where b1 falls to zero.
  const check = (b1: number) =>
    owner.call('teblig49.kaydet', {
      girdi: { companyId, yil: 2025, vergiTuru: 'KV', tutarlar: { b1, a9: 1 } },
      kaynak: 'elle',
    });
  const declare = (declaredMinor: number) =>
    item(fileId, 'b1', { declaredMinor, docState: 'var', docRef: 'Rapor 7' });
  const ready = async () => (await owner.call('ymm.dosyalar', {})).files[0]?.ready;
  // The check comes before the declaration, so the item is saved together with the 900.000,00 that
  // it differs from.
  await check(900_000_00);
  await declare(800_000_00);
  // It was known when the user typed his amount.
  expect(await ready()).toBe(1);
  await check(650_000_00);
  // The item itself wasn't touched. Only the check has moved away from the amount that was stored
  // with it.
  expect(await ready()).toBe(0);
  const { evaluation } = (await itemOf(fileId, 'b1')) ?? {};
  // The message names the declared amount first and the one of the new check after it.
  expect(evaluation?.message).toMatch(/800\.000.*650\.000/);
  await declare(650_000_00);
  expect(await ready()).toBe(1);
  // Zero is a checked amount like any other, so the whole 650.000,00 is the difference. Treated as
  // missing, it would leave the item ready.
  await check(0);
  expect((await itemOf(fileId, 'b1'))?.evaluation).toMatchObject({ differenceMinor: 650_000_00 });
});

test('an item of a return that was corrected since waits for the amount of the correction', async () => {
  const { core, owner, companyId, file, item } = await office();
  const filed = { companyId, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  const { id: fileId } = await file();
  const declare = () => item(fileId, 'b1', { declaredMinor: 800_00, docState: 'var', docRef: 'Rapor 7' });
  const ready = async () => (await owner.call('ymm.dosyalar', {})).files[0]?.ready;
  // The return was filed in April, before the item is saved on the day of the clock.
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-04-20', totals: { matrahMinor: 1 } });
  await declare();
  expect(await ready()).toBe(1);
  // The correction needs a later day than the item, because the order in time decides whether the
  // item still holds.
  core.setNow('2026-05-21T09:00:00.000Z');
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-05-21', totals: { matrahMinor: 2 } });
  expect(await ready()).toBe(0);
  core.setNow('2026-05-22T09:00:00.000Z');
  // The amount is the same as before; saving it again after the correction is what makes the item
  // ready.
  await declare();
  expect(await ready()).toBe(1);
});

test("only the company's own capital in startups is its deduction", async () => {
  const { core, owner, companyId, file, itemOf } = await office();
  const { id: fileId } = await file();
  // Both deals get the same figures, so only their kind can make a difference.
  const deal = (dealKind: 'yatirim' | 'yatirimci_indirimi') =>
    owner.call('giris.finansmanKaydet', {
      companyId,
      dealKind,
      label: dealKind,
      phase: 'kapandi',
      deductionRoute: 'teknogirisim_sermaye',
      investorTaxpayer: 'kurum',
      investorProfitMinor: 10_000_000_00,
      investorEquityMinor: 10_000_000_00,
      capitalPaidMinor: 900_000_00,
      projectUsedMinor: 300_000_00,
      capitalPaidOn: '2025-03-01',
    });
  await deal('yatirim');
  // The first deal has the right route and a payment within the year, but its kind means that the
  // deduction belongs to another investor.
  expect((await itemOf(fileId, 'b5'))?.result.recordCount).toBe(0);
  await deal('yatirimci_indirimi');
  // What the other investor deducts takes nothing from the company's own limits.
  const ofYear = { recordCount: 1, amountMinor: 500_000_00 };
  expect((await itemOf(fileId, 'b5'))?.result).toMatchObject(ofYear);
  // The tax on what the startup left unused is collected by itself; the year's return stays as it was.
  core.setNow('2027-03-02T09:00:00.000Z');
  // The deals are viewed as of the end of the file's range, so moving the clock to 2027 changes
  // neither the count nor the amount.
  expect((await itemOf(fileId, 'b5'))?.result).toMatchObject(ofYear);
});

test('an income of a right whose conditions are open is unknown, not absent', async () => {
  const { owner, companyId, file, itemOf } = await office();
  const { id: fileId } = await file();
  const right = { companyId, title: 'Motor', ipType: 'patent', stage: 'tescilli' } as const;
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', right);
  const income = { companyId, assetId, incomeOn: '2025-05-02', kind: 'lisans', amountMinor: 900_00 } as const;
  // No decision on the scope is recorded for the right or its income, so no exemption can be
  // worked out.
  await owner.call('giris.ipGelirKaydet', income);
  // The income is still counted as a record. Leaving it out would make the line look as if the
  // company had no such income.
  expect((await itemOf(fileId, 'a7'))?.result).toMatchObject({ status: 'hesaplanamadi', recordCount: 1 });
});

test('a file keeps to its year and its return', async () => {
  const { owner, companyId, file, item, setStatus } = await office();
  const half = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 6 });
  // The period fails two rules here, being only half a year as well, but the year is compared
  // first and gives the error.
  await expect(file({ periodId: half.id, year: 2024 })).rejects.toMatchObject(atField('year'));
  // The default year 2025 fits the period, so this call gets as far as the rule about the end of
  // the fiscal year.
  await expect(file({ periodId: half.id })).rejects.toMatchObject(atField('periodId'));

  const saved = await file();
  // This line and the next are refused on the same field, whether the line is unknown or belongs
  // to the other tax.
  await expect(item(saved.id, 'g4')).rejects.toMatchObject(atField('kalemId'));
  await expect(item(saved.id, 'x1')).rejects.toMatchObject(atField('kalemId'));
  await expect(item(saved.id, 'a7', { docState: 'var' })).rejects.toMatchObject(atField('docRef'));
  const patent = await item(saved.id, 'a7');
  const other = await file({ title: 'Öbür dosya' });
  // The line is right but the record belongs to the first file; accepting the id would move it or
  // overwrite it from outside.
  await expect(item(other.id, 'a7', { id: patent.id })).rejects.toMatchObject(atField('id'));
  // Its lines don't exist on the other return.
  await expect(file({ ...saved, taxKind: 'GV' })).rejects.toMatchObject(atField('taxKind'));

  await setStatus('kalem', patent);
  // The archived record is found by its line even without an id, so no second one is created
  // beside it.
  await expect(item(saved.id, 'a7')).rejects.toMatchObject(atField('id'));
  await setStatus('dosya', saved);
  // Archiving raised the item's version from 1 to 2. The return is refused because the file is in
  // the archive as well.
  await expect(setStatus('kalem', { id: patent.id, version: 2 }, 'aktif')).rejects.toThrow(
    'Önce dosyayı yeniden etkinleştirin',
  );
});

test('of two clients whose files are named alike, the list says whose waits', async () => {
  const { owner, file, item } = await office();
  await item((await file()).id, 'a7');
  const { id: companyId } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // The title is the default one again, so only the company tells the two files apart. This one
  // has no items and therefore nothing open.
  await file({ companyId });
  const { attention, next } = await owner.call('ymm.dosyalar', {});
  // The company's name comes in front here; the next test, with a single client, shows the same
  // lines without it.
  expect(attention).toEqual([expect.stringMatching(/^Ada · 2025 dosyası: Sınai/)]);
  expect(next).toEqual(['Ada · 2025 dosyası: açık 1 kalemi tamamlayın.']);
});

test('a closed file asks for nothing more', async () => {
  const { owner, file, item } = await office();
  const open = await file();
  await item(open.id, 'a7');
  const view = () => owner.call('ymm.dosyalar', {});
  // The item was saved without an amount, which is the point that the list asks for.
  expect(await view()).toMatchObject({
    headline: '1 YMM dosyası hazırlık ya da inceleme aşamasında.',
    attention: [expect.stringContaining('2025 dosyası: Sınai mülkiyet haklarında istisna: Beyan tutarı')],
    next: ['2025 dosyası: açık 1 kalemi tamamlayın.'],
  });
  await file({ ...open, phase: 'kapandi' });
  // The open item is still counted on the file. Closing only stops it from being brought up.
  expect(await view()).toMatchObject({ attention: [], next: [], files: [{ open: 1 }] });
});

// The first row has no separate end of the fiscal year and closes in December; the second closes
// at the end of October. The return falls due at the end of the fourth month after the close, and
// the report two months later: October leads to 28 February and 30 April.
test.each([
  ['the eight months after its founding', '2026-05-12', '2026-12-31', null, ['2027-04-30', '2027-06-30']],
  ['the months until it closed', '2026-01-01', '2026-10-31', '2026-10-31', ['2027-02-28', '2027-04-30']],
])(
  "a company's file may be of %s",
  async (_, startDate, endDate, fiscalYearEnd, [dueDate, reportDueDate]) => {
    const { owner, companyId, file, detail } = await office();
    const days = { year: 2026, interimMonths: 1, startDate, endDate, fiscalYearEnd };
    const { id: periodId } = await owner.call('periods.create', { companyId, ...days });
    // That the file is saved at all shows that such a short period counts as the one that closes
    // its year.
    const { id } = await file({ year: 2026, periodId });
    expect((await detail(id)).tasdik).toMatchObject({ declarationDueDate: dueDate, reportDueDate });
  },
);

test('the report for the adviser shows the legal values of the files’ years', async () => {
  const { companyId, owner, file } = await office();
  const values = async () => {
    const text = await reportText(owner, 'destek-rapor.denetim-ymm', { sirket: companyId });
    // The year in brackets is optional in the pattern. Each match gives the amount and, where
    // there is one, the year after it.
    return [...text.matchAll(/yükümlülüğünün başladığı tutar( \(\d+\))? ([\d.]+),00/g)].map(
      ([, year, value]) => `${value}${year ?? ''}`,
    );
  };
  // Without any file the report falls back on the year of the clock, 2026.
  expect(await values()).toEqual(['5.000.000']);
  await file();
  // With a file for 2025 only that year's value appears, and as it is the only one it needs no
  // year beside it.
  expect(await values()).toEqual(['2.000.000']);
  await file({ title: '2026 dosyası', year: 2026 });
  // Two years bring two values, and now each has to say which year it belongs to.
  expect((await values()).toSorted()).toEqual(['2.000.000 (2025)', '5.000.000 (2026)']);
});

test('whoever opens an adviser’s file or report is told what is open in it, and what of the return it lacks', async () => {
  const { owner, companyId, file, item, detail } = await office();
  const { id: other } = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  // The return has amounts on three lines. The files below hold only one of them at first.
  await owner.call('teblig49.kaydet', {
    girdi: {
      companyId,
      yil: 2025,
      vergiTuru: 'KV',
      tutarlar: { a5: 4_000_000_00, b1: 900_000_00, b2: 800_000_00 },
    },
    kaynak: 'elle',
  });
  const { id } = await file();
  await item(id, 'b1', { declaredMinor: 900_000_00, docState: 'var', docRef: 'Rapor 7' });
  const { id: second } = await file({ title: 'Ar-Ge dosyası' });
  const missing = (await detail(id)).attention;
  // Line b2 could be added and is reported as not yet in a file, while a5 has no line in these
  // files at all and can only be pointed out.
  expect(missing).toEqual([
    expect.stringMatching(/eklenmemiş: Ar-Ge ve tasarım indirimleri\./),
    expect.stringMatching(/satırı yoktur: Taşınmaz.*satış kazancı istisnası\./),
  ]);
  // Another file of the same return holds the line.
  await item(second, 'b2', { docState: 'var', docRef: 'Rapor 8' });
  // The second file now holds b2, even without a declared amount, so the first one stops asking
  // for it. The note about a5 remains.
  expect((await detail(id)).attention).toEqual(missing.slice(1));
  await owner.call('ymm.dosyaKaydet', {
    companyId: other,
    title: 'Bora 2025',
    taxKind: 'KV',
    year: 2025,
    phase: 'hazirlik',
  });
  // No company is named, so the report covers the files of both clients.
  const report = await reportText(owner, YMM_NOTE_KODU, {});
  expect(report).toMatch(/Ada · Ar-Ge dosyası: Ar-Ge ve tasarım indirimleri: Beyan tutarı girilmedi/);
  // Some cells of a row may have no value, such as the difference of an item without a declared
  // amount; they must not show up as a word in the text.
  expect(report).not.toContain('undefined');
});
