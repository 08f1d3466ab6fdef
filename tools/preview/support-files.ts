/*
 * Builds one support programme and two project files under it, along a chain where later steps
 * need ids from earlier ones: programme, version, call, file, period, claim, claim lines and
 * payments. The projects and the one expense come from a test helper that is handed the database
 * itself; the rest goes through requests. Small shared objects carry the common ids, so that
 * records of one file can't point to different parents. Several sums agree across records, so a
 * changed amount can call for a change elsewhere.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';

/** A TÜBİTAK project under contract with its budget, a claim and payments, and an application beside it. */
export async function addSupportFiles({ request, database }: TestCore, companyId: string): Promise<void> {
  const { id: programId } = await request('destek.programKaydet', {
    code: '1501-D',
    name: 'Sanayi Ar-Ge Projeleri Destekleme Programı',
    institution: 'TÜBİTAK',
  });
  // The expense types are one string parted by semicolons, since one of the names contains commas
  // itself. The budget and the claim lines below spell their classes the same way.
  const { id: versionId } = await request('destek.surumKaydet', {
    programId,
    versionLabel: '2025 uygulama esasları',
    callNo: '2025-1',
    officialUrl: 'https://www.tubitak.gov.tr',
    documentVersion: '2025/3',
    documentHash: '4e'.repeat(32),
    checkedOn: '2026-01-08',
    expenseTypes: 'Personel; Alet, teçhizat ve yazılım; Malzeme ve sarf; Hizmet alımı',
    verification: 'dogrulandi',
  });
  const { id: callId } = await request('destek.cagriKaydet', {
    programId,
    versionId,
    title: '2025 yılı 1. çağrısı',
    callStatus: 'acik',
    opensOn: '2025-02-01',
    closesOn: '2026-04-30',
  });
  await request('destekKatalog.ekKaydet', {
    target: 'kademe',
    versionId,
    sourceRef: 'Uygulama esasları md. 9',
    documentVersion: '2025/3',
    accessedOn: '2026-01-08',
    verification: 'dogrulandi',
  });
  // Index 0 gives tier 1 for counts 1 to 2 at 0.75; index 1 gives tier 2 from 3 upwards at 0.6,
  // where null leaves the upper end open.
  for (const [index, rateText] of ['0.75', '0.6'].entries())
    await request('destekKatalog.ekKaydet', {
      target: 'kademe-satiri',
      versionId,
      tierNo: index + 1,
      fromCount: index * 2 + 1,
      toCount: index ? null : 2,
      rateText,
      capMinor: 3_500_000_00,
    });
  // The same day as the call's closesOn above; the two are written separately and have to be kept
  // equal.
  await request('destekKatalog.ekKaydet', {
    target: 'son-tarih',
    callId,
    kind: 'basvuru',
    dueOn: '2026-04-30',
  });
  await request('destekKatalog.ekKaydet', {
    target: 'belge',
    versionId,
    phase: 'donem_raporu',
    code: 'AGY300',
    label: 'Ar-Ge yardımı istek formu',
    templateVersion: '2025/2',
  });
  const programme = { companyId, programId, versionId, callId };
  // The whole helper result is kept, not just the id, because its expense method books the
  // bearings on this project later.
  const press = researchProject(database.db, companyId, 'TBK-1', 'Servo pres hattı için titreşim izleme');
  const { id: fileId } = await request('tkd.dosyaKaydet', {
    ...programme,
    projectId: press.project.id,
    stage: 'yurutme',
    submittedOn: '2025-03-14',
    submissionRef: '3250184',
    contractNo: '3250184-S',
    contractDate: '2025-09-22',
    decisionRef: 'KRR-2025/811',
    decisionDate: '2025-08-29',
  });
  // Given no stage, contract or decision, this file stays an application beside the one in
  // progress.
  await request('tkd.dosyaKaydet', {
    ...programme,
    projectId: researchProject(database.db, companyId, 'TBK-2', 'Atık ısıdan elektrik üreten modül').project
      .id,
  });
  const parent = { companyId, fileId };
  const reason = 'Sözleşme imzalandı';
  // The version is a literal and not read from the answer, so a step added before this one that
  // raises the file's version would have to change it too.
  await request('tkd.oranDondur', { companyId, id: fileId, version: 1, reason });
  const budget = [
    ['Personel', 1_840_000_00, 1_610_000_00],
    ['Malzeme ve sarf', 615_500_00, 540_250_00],
    ['Hizmet alımı', 220_000_00, 180_000_00],
  ] as const;
  // The three classes share revision 1, and the board accepted less than was budgeted in each:
  // 2,330,250.00 of 2,675,500.00 together.
  for (const [expenseClass, budgetedMinor, boardAcceptedMinor] of budget)
    await request('tkd.butceKaydet', {
      ...parent,
      revisionNo: 1,
      revisionDate: '2025-08-29',
      expenseClass,
      budgetedMinor,
      boardAcceptedMinor,
    });
  const half = { ...parent, startOn: '2025-07-01', endOn: '2025-12-31', reportDueOn: '2026-01-10' };
  const { id: periodId } = await request('tkd.donemKaydet', { ...half, periodNo: 1 });
  // The entitled 286,400.00 is what the payments below settle: 100,500.00 set off against the
  // advance plus 185,900.00 paid for the period.
  const claim = await request('tkd.talepKaydet', {
    ...parent,
    periodId,
    claimNo: 'AGY-1',
    claimStatus: 'karar_verildi',
    requestedOn: '2026-01-05',
    decisionRef: 'KRR-2026/044',
    entitledMinor: 286_400_00,
  });
  const bearings = press.expense(94_380_00, {
    description: 'Rulman ve algılayıcı',
    documentNo: 'A-2025/118',
  });
  const line = { companyId, claimId: claim.id };
  // Amount and invoice number repeat those of the linked expense and must stay equal to them.
  await request('tkd.talepSatiriKaydet', {
    ...line,
    expenseId: bearings.id,
    expenseClass: 'Malzeme ve sarf',
    description: 'Rulman ve algılayıcı',
    expensePeriod: '2025-10',
    amountMinor: 94_380_00,
    paidMinor: 94_380_00,
    invoiceNo: 'A-2025/118',
    bankEvidenceRef: 'DK-5521',
    reviewOutcome: 'kabul',
    reviewedOkMinor: 94_380_00,
  });
  // Accepted and rejected parts add up to the claim: 318,000.00 + 94,760.45 = 412,760.45. No
  // expense is linked here.
  await request('tkd.talepSatiriKaydet', {
    ...line,
    expenseClass: 'Personel',
    description: 'Temmuz – Aralık personel gideri',
    amountMinor: 412_760_45,
    paidMinor: 405_110_00,
    payrollRef: '2025/07-12',
    reviewOutcome: 'kismi_kabul',
    reviewedOkMinor: 318_000_00,
    rejectedMinor: 94_760_45,
  });
  // The set-off is a quarter of the 402,000.00 advance. The last two entries carry no state,
  // unlike the two that have taken place.
  const payments = [
    {
      kind: 'avans',
      label: 'Sözleşme avansı',
      amountMinor: 402_000_00,
      dueOn: '2025-10-20',
      state: 'gerceklesti',
    },
    { kind: 'avans_mahsubu', label: '1. dönem mahsubu', amountMinor: 100_500_00, state: 'gerceklesti' },
    {
      kind: 'donem_odemesi',
      label: '1. dönem',
      amountMinor: 185_900_00,
      dueOn: '2026-02-16',
      claimId: claim.id,
    },
    { kind: 'iade', label: 'Fazla avans', amountMinor: 12_300_00, dueOn: '2026-01-05' },
  ] as const;
  for (const payment of payments) await request('tkd.odemeKaydet', { ...parent, ...payment });
}
