/*
 * Writes a catalogue first and the company's own supports after it. The catalogue part needs no
 * project: programmes, then versions, then a call, tiers, conditions and a rule that hang on their
 * ids or codes. The second part looks up a project that must already exist in the core, gives it
 * two grants from different programmes and charges both to one expense. Without a project it ends
 * early, and without an unallocated expense only the allocations are skipped.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/**
 * Spread into just one of the two versions, so the other one has no source details at all.
 */
const SOURCED = {
  officialUrl: 'https://example.org/esaslar',
  documentVersion: '2026/1',
  documentHash: 'ab'.repeat(32),
  checkedOn: '2026-01-09',
} as const;

/** A small catalogue of programmes, and supports of the company that share an expense. */
export async function addSupports({ request }: TestCore, companyId: string): Promise<void> {
  const program = (code: string, name: string, institution: string) =>
    request('destek.programKaydet', { code, name, institution });
  const industry = await program('1501', 'Sanayi Ar-Ge Projeleri Destekleme Programı', 'TÜBİTAK');
  const research = await program('KOS-ARGE', 'Ar-Ge, Ür-Ge ve İnovasyon Destek Programı', 'KOSGEB');
  // Its id isn't needed, but its code is: the tiers below list '1507' among the excluded
  // programmes.
  await program('1507', 'KOBİ Ar-Ge Başlangıç Destek Programı', 'TÜBİTAK');
  const version = await request('destek.surumKaydet', {
    ...SOURCED,
    programId: industry.id,
    versionLabel: '2026 uygulama esasları',
    communiqueRef: 'Uygulama esasları',
    effectiveFrom: '2026-01-01',
    beneficiaryTypes: 'KOBİ, Büyük işletme',
    verification: 'dogrulandi',
  });
  await request('destek.surumKaydet', {
    programId: research.id,
    versionLabel: '2025',
    beneficiaryTypes: 'KOBİ',
  });
  const call = await request('destek.cagriKaydet', {
    programId: industry.id,
    versionId: version.id,
    callNo: '2026/1',
    title: '2026 birinci çağrı',
    callStatus: 'acik',
    opensOn: '2026-01-05',
    closesOn: '2026-03-31',
  });
  // The constant assertion keeps 'dogrudandi' a literal type; as a plain string it might not fit
  // the request's input.
  const entry = { versionId: version.id, sourceRef: 'Esaslar md. 9', verification: 'dogrulandi' } as const;
  await request('destekKatalog.ekKaydet', {
    ...entry,
    target: 'kademe',
    countFromDate: '2015-01-01',
    excludedProgramCodes: '1507',
    documentVersion: '2026/1',
    accessedOn: '2026-01-09',
  });
  // Counts 1 to 5 get the rate 0.75 and those from 6 on 0.6, with null as the open end. The ranges
  // join without gap or overlap, so moving one border means moving the other.
  for (const [tierNo, fromCount, toCount, rateText] of [
    [1, 1, 5, '0.75'],
    [2, 6, null, '0.6'],
  ] as const)
    await request('destekKatalog.ekKaydet', {
      target: 'kademe-satiri',
      versionId: version.id,
      tierNo,
      fromCount,
      toCount,
      rateText,
      capMinor: 15_000_000_00,
    });
  await request('destekKatalog.ekKaydet', {
    ...entry,
    target: 'kosul',
    element: 'Makine, teçhizat ve yazılım alımı',
    supportKind: 'geri_odemesiz',
  });
  await request('destekKatalog.ekKaydet', {
    ...entry,
    target: 'olcut',
    code: 'isletme_yasi_en_az',
    kind: 'isletme',
    label: 'İşletme en az bir yıllık olmalı',
    paramText: '1',
  });
  await request('destekKatalog.ekKaydet', {
    target: 'belge',
    versionId: version.id,
    phase: 'basvuru',
    code: 'AGY101',
    label: 'Proje öneri formu',
  });
  await request('destekKatalog.ekKaydet', {
    target: 'son-tarih',
    callId: call.id,
    kind: 'basvuru',
    dueOn: '2026-03-31',
  });
  // The rule names programmes by code, not by id, so both codes must match those given at the top.
  // The two grants below come from exactly this pair and share one project.
  await request('destek.kuralKaydet', {
    programACode: '1501',
    programBCode: 'KOS-ARGE',
    relation: 'birlikte_kullanilamaz',
    sourceRef: 'Destek programı md. 14',
  });

  // Takes the first project of the company. If there is none, the catalogue is already written and
  // the rest is left out.
  const [project] = (await request('destek.projeler', { companyId })).projects;
  if (!project) return;
  const inProject = { companyId, projectId: project.id };
  await request('destek.tarafKaydet', { ...inProject, name: 'Atlas Makina', role: 'yurutucu', isOwn: true });
  await request('destek.zamanKaydet', {
    ...inProject,
    personRef: 'AR-1',
    workDate: '2025-11-18',
    minutes: 480,
    costMinor: 3_450_00,
  });
  const support = (title: string, programId: string, amountMinor: number) =>
    request('destek.destekKaydet', {
      ...inProject,
      title,
      programId,
      amountMinor,
      benefitKind: 'hibe',
      decision: 'onaylandi',
      amountState: 'kesin',
    });
  // The awaits inside the list run in order, so the second grant is sent only after the first is
  // saved.
  const grants = [
    await support('Sensör hibesi', industry.id, 640_000_00),
    await support('Ar-Ge gider desteği', research.id, 175_500_00),
  ];
  // Stands outside the project: no projectId, programme or decision is given.
  await request('destek.destekKaydet', {
    companyId,
    title: 'Yatırım kredisi',
    benefitKind: 'kredi',
    amountMinor: 2_400_000_00,
    amountState: 'on_hesap',
  });
  const { sources } = await request('destek.tahsisKaynaklari', { companyId, kind: 'gider' });
  // An allocated amount of zero or a missing one both count as free, so the expense starts with no
  // other share on it.
  const free = sources.find(({ allocatedMinor }) => !allocatedMinor);
  // Each grant takes 40 percent of the same expense, 80 percent in all, which leaves 20 percent
  // uncovered.
  if (free)
    for (const { id: supportId } of grants)
      await request('destek.tahsisKaydet', {
        companyId,
        supportId,
        sourceKind: 'gider',
        sourceId: free.id,
        mode: 'yuzde',
        percent: '40',
      });
}
