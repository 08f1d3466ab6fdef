/*
 * Sets up one project's whole path through a zone: registration and its events, an activity and a
 * right, sales and expenses, a calculation for 2025 and a quarterly report. Sales and expenses are
 * booked through the helper's project object and then classified by requests that refer to their
 * ids. The registration and the report carry a version that goes back with the next request, so
 * those calls must stay in sequence.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';

/** A software project in a technology development zone, with its exemption of 2025 and a report to the zone. */
export async function addTechnopark({ request, database }: TestCore, companyId: string): Promise<void> {
  const project = researchProject(database.db, companyId, 'TGB-1', 'Depo otomasyonu yazılımı');
  const projectId = project.project.id;
  // Used by both the registration and the report template, which have only this name in common.
  const zoneName = 'Gebze Teknoloji Geliştirme Bölgesi';
  let registration = await request('teknokent.kabulKaydet', {
    companyId,
    projectId,
    zoneName,
    managerCompany: 'Gebze TGB Yönetici A.Ş.',
    managerRef: 'G-214',
    startDate: '2024-09-01',
    plannedEndDate: '2026-08-31',
  });
  // Sends the id and version of the latest registration and then replaces it with the one
  // returned. Calls must therefore be awaited one by one; two at once would send the same version.
  const happens = async (kind: 'basvuru' | 'hakem_sonucu' | 'kabul', eventDate: string, ref: string) => {
    const { id: registrationId, version } = registration;
    const event = { companyId, registrationId, version, kind, eventDate, ref };
    const refereeResult = kind === 'hakem_sonucu' ? ('olumlu' as const) : null;
    // The outer parentheses are required: a statement that starts with a brace would be read as a
    // block, not as an assignment.
    ({ registration } = await request('teknokent.olayEkle', { ...event, refereeResult }));
  };
  // The three dates rise and all lie before the registration's startDate, 2024-09-01.
  await happens('basvuru', '2024-06-12', 'B-884');
  await happens('hakem_sonucu', '2024-07-30', 'H-19');
  await happens('kabul', '2024-08-21', 'K-2024/57');
  const activity = await request('teknokent.faaliyetKaydet', {
    companyId,
    projectId,
    name: 'Depo yönetim yazılımı lisansı',
    kind: 'yazilim',
    basisRef: 'Kabul belgesi, md. 3',
  });
  const right = await request('teknokent.fikriHakKaydet', {
    companyId,
    projectId,
    title: 'Raf yerleşim algoritması',
    rightType: 'yazilim_telifi',
    ipStatus: 'tescilli',
    registrationNo: 'BP-2024/771',
    notificationDate: '2024-12-02',
    qualifiedExpenseMinor: 1_840_000_00,
    totalExpenseMinor: 2_100_000_00,
  });
  // Amounts grow by 42,750.50 a step: 385,000.00, 427,750.50, 470,501.00 and 513,251.50. Index 2,
  // July, is the licence sale and the only one tied to the right.
  for (const [index, month] of ['02', '04', '07', '10'].entries()) {
    const sale = project.revenue(385_000_00 + index * 42_750_50, {
      description: 'Yazılım lisansı',
      documentNo: `S-${month}`,
      kind: index === 2 ? 'lisans' : 'urun_satisi',
      revenueDate: `2025-${month}-18`,
    });
    // The October sale stays booked but unclassified.
    if (month === '10') continue;
    await request('teknokent.gelirDegerlendir', {
      companyId,
      revenueId: sale.id,
      activityId: activity.id,
      ipRightId: index === 2 ? right.id : null,
      incomeClass: index === 2 ? 'fikri_hak' : 'faaliyet',
      place: 'bolgede',
      nature: 'yazilim',
      approvedScope: 'icinde',
      basisRef: 'Kabul belgesi, md. 3',
      relatedPartyPurchase: 'hayir',
      purchasedIp: 'hayir',
      rightsTransfer: 'hayir',
    });
  }
  // Serves the September expense and the pool below. 180 over 640 is a share of 28.125 percent.
  const shared = {
    treatment: 'ortak',
    keyKind: 'alan',
    keyNumerator: '180',
    keyDenominator: '640',
    keyRationale: 'Bölgedeki ofisin şirketin toplam alanındaki payı',
  } as const;
  // Day 30 is fixed in the date, so a month added here must have one; February would not.
  for (const month of ['03', '06', '09']) {
    const { id: expenseId } = project.expense(96_400_25, {
      description: 'Yazılım personeli',
      documentNo: `M-${month}`,
      expenseDate: `2025-${month}-30`,
      kind: 'personel',
    });
    const whole = { treatment: 'dogrudan_istisnali' } as const;
    await request('teknokent.giderAtfet', {
      companyId,
      expenseId,
      costClass: month === '09' ? 'ortak_gider' : 'dogrudan_gider',
      ...(month === '09' ? shared : whole),
    });
  }
  const { id: calculationId } = await request('teknokent.hesapKaydet', {
    companyId,
    title: '2025 istisna hesabı',
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    bookProfitMinor: 3_260_000_00,
    kkegMinor: 74_300_00,
  });
  await request('teknokent.havuzKaydet', {
    companyId,
    calculationId,
    description: 'Merkez ofis kirası',
    costClass: 'ortak_gider',
    amountMinor: 540_000_00,
    ...shared,
  });
  const template = await request('teknokent.sablonKaydet', {
    zoneName,
    name: 'Faaliyet raporu',
    versionLabel: '2025/1',
    periodicity: 'uc_aylik',
    dueDay: 20,
  });
  // This quarter takes in the July sale and the September expense, while the October sale falls
  // outside.
  const period = { periodFrom: '2025-07-01', periodTo: '2025-09-30' };
  const report = await request('teknokent.raporOlustur', { companyId, templateId: template.id, ...period });
  // Uses the version just returned, so nothing may change the report in between.
  await request('teknokent.raporTaslak', { companyId, reportId: report.id, version: report.version });
}
