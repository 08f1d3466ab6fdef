/*
 * Fills one company with a KOSGEB programme, its rules, two application files and the money that
 * belongs to the first of them, all through request calls. Each step needs ids returned by an
 * earlier one: the programme leads to the version, both lead to the call, all three go into the
 * files, and the first file's id goes into its credits and support lines. Fields ending in Minor
 * hold hundredths, so 250_000_00 means 250,000.00.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** A running KOSGEB support with its credit, and an application that is still being judged. */
export async function addKosgebFiles({ request }: TestCore, companyId: string): Promise<void> {
  const { id: programId } = await request('destek.programKaydet', {
    code: 'KBG',
    name: 'KOBİ Gelişim Destek Programı',
    institution: 'KOSGEB',
  });
  const { id: versionId } = await request('destek.surumKaydet', {
    programId,
    versionLabel: '2025 uygulama esasları',
    callNo: '2025-02',
    officialUrl: 'https://www.kosgeb.gov.tr',
    documentVersion: '2025/2',
    documentHash: '7b'.repeat(32),
    checkedOn: '2026-01-09',
    verification: 'dogrulandi',
  });
  const { id: callId } = await request('destek.cagriKaydet', {
    programId,
    versionId,
    title: '2026 yılı 1. çağrısı',
    callStatus: 'acik',
    opensOn: '2026-01-05',
    closesOn: '2026-05-29',
  });
  // Spread into the five criteria and the credit condition, so that each of them cites the same
  // version and article as its source.
  const source = { versionId, sourceRef: 'Uygulama esasları md. 6', verification: 'dogrulandi' } as const;
  // The age rule names yasSartiMuaf as its exception fact. The second application sets the same
  // key in extraFacts, so the two spellings must stay equal.
  const criteria = [
    { code: 'kobi_sinifi', label: 'İşletme KOBİ olmalı', paramText: 'Mikro, Küçük, Orta' },
    { code: 'nace_kodu', label: 'İmalat sektöründe olmalı', paramText: 'C' },
    { code: 'kosgeb_kaydi', label: 'KOSGEB kaydı aktif olmalı' },
    {
      code: 'isletme_yasi_en_az',
      label: 'En az üç yıllık işletme',
      paramText: '3',
      exceptionFact: 'yasSartiMuaf',
      exceptionText: 'teknogirişim işletmeleri',
    },
    { code: 'juri_puani', label: 'Kurul puanı', paramText: '60' },
  ];
  // The criterion is spread last, so a field of its own would win over a shared one.
  for (const criterion of criteria)
    await request('destekKatalog.ekKaydet', { ...source, target: 'olcut', kind: 'isletme', ...criterion });
  await request('destekKatalog.ekKaydet', {
    ...source,
    target: 'kosul',
    element: 'Kredi faiz desteği',
    supportKind: 'faiz_kar_payi',
    lowerLimitMinor: 250_000_00,
    capMinor: 4_000_000_00,
    termMonths: 36,
  });
  const application = { companyId, programId, versionId, callId, subprogram: 'kobigel' } as const;
  // The data fit the criteria: founded in 2014, it is eleven years old when it applies, and it has
  // 78 points where 60 are asked.
  const { id: fileId } = await request('kos.dosyaKaydet', {
    ...application,
    title: 'Kaynak hattının robotlaştırılması',
    stage: 'izleme',
    appliedOn: '2025-06-18',
    decisionOn: '2025-09-03',
    decisionRef: '2025/147-12',
    endsOn: '2027-09-03',
    foundedOn: '2014-04-11',
    kobiClass: 'orta',
    naceCode: '25.62',
    naceVerified: true,
    kosgebRecordActive: true,
    industryRegistry: true,
    jurorScore: 78,
  });
  // This file has no stage, decision or jurorScore. Founded on 2024-02-19, it is still under three
  // years old when the call closes on 2026-05-29, so the age rule depends on the exemption in
  // extraFacts.
  await request('kos.dosyaKaydet', {
    ...application,
    title: 'Kestirimci bakım yazılımı',
    foundedOn: '2024-02-19',
    kobiClass: 'mikro',
    naceCode: '62.01',
    naceVerified: true,
    entrepreneurWomanOrYoung: true,
    partnershipPercent: '42.5',
    trainingLevel: 'yuksek_lisans',
    extraFacts: { yasSartiMuaf: true },
  });
  const parent = { companyId, fileId };
  // The result is kept because the interest line below refers to this credit by its id.
  const credit = await request('kos.krediKaydet', {
    ...parent,
    bankName: 'Vakıf Katılım',
    kosgebBasisMinor: 3_150_000_00,
    requestedMinor: 3_600_000_00,
    bankAllocatedMinor: 2_875_000_00,
    bankStatus: 'kullandirildi',
    termMonths: 36,
    firstUseOn: '2025-11-04',
  });
  await request('kos.krediKaydet', {
    ...parent,
    bankName: 'Halkbank',
    kosgebBasisMinor: 900_000_00,
    requestedMinor: 900_000_00,
    termMonths: 24,
  });
  // The first two amounts are 60 percent of their base: 2,240,000.00 gives 1,344,000.00. The
  // interest line is 15 percent of the 2,875,000.00 that the bank allocated, which is 431,250.00.
  const lines = [
    {
      element: 'Robotlu kaynak hücresi',
      baseMinor: 2_240_000_00,
      officialAmountMinor: 1_344_000_00,
      dueOn: '2026-03-16',
    },
    {
      element: 'Yazılım lisansı',
      baseMinor: 186_500_00,
      officialAmountMinor: 111_900_00,
      paidMinor: 111_900_00,
      paidOn: '2025-12-19',
      state: 'odendi',
    },
    {
      element: 'Makine kredisi',
      supportKind: 'geri_odemeli',
      officialAmountMinor: 620_000_00,
      dueOn: '2026-01-12',
    },
    {
      element: 'Kredi faizi',
      supportKind: 'faiz_kar_payi',
      creditId: credit.id,
      officialAmountMinor: 431_250_00,
      scoreText: '%15',
      dueOn: '2026-06-30',
    },
    {
      element: 'Personel desteği',
      state: 'iade_edilecek',
      officialAmountMinor: 94_200_00,
      paidMinor: 31_400_00,
      paidOn: '2025-10-21',
      dueOn: '2026-02-27',
    },
  ] as const;
  for (const line of lines) await request('kos.destekSatiriKaydet', { ...parent, ...line });
}
