/*
 * Checks that amounts worked out from a typed profit are flagged when the period's books are
 * loaded again with another profit, and stay quiet when the difference changes nothing. Both tests
 * follow the same path: load balanced books, save the typed figures, move the clock on, load the
 * books again and read the answer. The clock has to move between typing and reloading, because the
 * two loads are told apart by when the figures were written.
 */
import { expect, test } from 'vitest';
import { testAnalyses } from '../testing/test-analyses.ts';
import { researchProject } from '../testing/test-research.ts';

// A tenth of 2,000,000 is 200,000 and of 1,500,000 is 150,000, the two amounts in the expected
// message. In the second case a tenth of either profit, 900,000 or 800,000, lies above the 400,000
// paid in, and the deal keeps its status.
test.each([
  ['fell', 2_000_000, 1_500_000, true],
  ['leave the limits where they are', 9_000_000, 8_000_000, false],
])('a startup’s investor hears that the profit of his corrected books %s', async (_, then, now, isTold) => {
  const { core, owner, companyId, run } = await testAnalyses({
    seeded: true,
    now: '2026-02-02T09:00:00.000Z',
  });
  // The two credits add up to the one debit: a profit of 500 gives 1,500 against 1,000 and 500.
  const earned = (profit: number) =>
    run(2025, [
      ['100', String(1000 + profit)],
      ['500', '', '1000'],
      ['600', '', String(profit)],
    ]);
  await earned(then);
  await owner.call('giris.finansmanKaydet', {
    companyId,
    dealKind: 'yatirimci_indirimi',
    label: 'Robotik',
    phase: 'sozlesme',
    deductionRoute: 'teknogirisim_sermaye',
    investorTaxpayer: 'kurum',
    investorProfitMinor: then * 100,
    investorEquityMinor: 40_000_000_00,
    capitalPaidMinor: 400_000_00,
    capitalPaidOn: '2025-06-03',
  });
  const found = async () => {
    const { attention, deals } = await owner.call('giris.girisimler', { companyId });
    return [deals[0]?.deduction?.deduction.status, attention.join()];
  };
  expect(await found()).toEqual(['kesin', '']);
  core.setNow('2026-04-02T09:00:00.000Z');
  await earned(now);
  expect(await found()).toEqual(
    isTold ? ['kismi', expect.stringContaining('200.000,00 ₺ yerine 150.000,00 ₺')] : ['kesin', ''],
  );
});

// The second case loads the books again too, yet with the profit unchanged at 500: a new run alone
// must not raise the notice.
test.each([
  ['another profit', 300, true],
  ['the same profit', 500, false],
])('a technopark’s tax effect hears of books that were loaded again with %s', async (_, now, isTold) => {
  const { core, owner, companyId, run } = await testAnalyses({
    seeded: true,
    now: '2026-02-02T09:00:00.000Z',
  });
  const earned = (profit: number) =>
    run(2025, [
      ['100', String(1000 + profit)],
      ['500', '', '1000'],
      ['600', '', String(profit)],
    ]);
  await earned(500);
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  const file = { companyId, title: '2025', ...days, bookProfitMinor: 500_00 };
  await owner.call('teknokent.hesapKaydet', file);
  const { project, revenue } = researchProject(core.database.db, companyId);
  const ofProject = { companyId, projectId: project.id };
  const zone = {
    zoneName: 'Vadi',
    managerCompany: 'Vadi A.Ş.',
    startDate: '2025-01-01',
    plannedEndDate: '2025-12-31',
  };
  let registration = await owner.call('teknokent.kabulKaydet', { ...ofProject, ...zone });
  // Each event is sent with the version that the reply before it returned, so the two can't be
  // sent at once.
  for (const kind of ['basvuru', 'kabul'] as const) {
    const { id: registrationId, version } = registration;
    const event = { companyId, registrationId, version, kind, eventDate: '2025-01-01', ref: 'K-1' };
    ({ registration } = await owner.call('teknokent.olayEkle', event));
  }
  const { id: activityId } = await owner.call('teknokent.faaliyetKaydet', { ...ofProject, name: 'Motor' });
  await owner.call('teknokent.gelirDegerlendir', {
    companyId,
    revenueId: revenue(100_00).id,
    activityId,
    incomeClass: 'faaliyet',
    place: 'bolgede',
    nature: 'yazilim',
    approvedScope: 'icinde',
    basisRef: 'Kabul belgesi',
    relatedPartyPurchase: 'hayir',
    purchasedIp: 'hayir',
    rightsTransfer: 'hayir',
  });
  core.setNow('2026-04-02T09:00:00.000Z');
  await earned(now);
  const { attention } = await owner.call('teknokent.istisna', { companyId });
  expect(attention.some((text) => text.includes('düzeltilen defterlere uymuyor'))).toBe(isTold);
});
