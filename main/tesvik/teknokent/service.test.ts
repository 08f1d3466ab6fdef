/*
 * Runs the technopark features end to end through the calls a signed-in user makes: registrations,
 * exemption files, zone reports, and what they change in tax forms, returns, research deductions
 * and alerts. Each test starts from technopark(), which gives a fresh core, one company and one
 * project, and then adds records in the order the program demands: registration, application,
 * acceptance, activity, assessment. Amounts ending in Minor are in kuruş, written as 600_00 for
 * 600 lira, while computed figures come back as strings in lira. A status of kesin means that
 * nothing was left open, kismi that something was.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { TEKNOKENT_RAPOR_REPORT_CODE, type TgbTarget } from '#shared/tesvik/teknokent/records.ts';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { companies, companyProfile } from '../../db/schema/index.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { estimatedQuarter } from '../../testing/test-provisional-tax.ts';
import { reportText } from '../../testing/test-reports.ts';
import { researchProject } from '../../testing/test-research.ts';
import { scanZoneReports } from './scanner.ts';

/**
 * The clock stands at 20 March 2026, so that the year 2025, in which the tests play, is already
 * over. With turetme the core also derives returns from the books.
 */
async function technopark(options: { turetme?: boolean } = {}) {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true, ...options });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const records = researchProject(core.database.db, companyId);
  const projectId = records.project.id;
  // Saves a registration only; the project counts as accepted after the events for application and
  // acceptance. Calling it twice for the same project is refused.
  const register = (startDate = '2025-01-01') =>
    owner.call('teknokent.kabulKaydet', {
      companyId,
      projectId,
      zoneName: 'Bilişim Vadisi',
      managerCompany: 'Vadi A.Ş.',
      startDate,
      plannedEndDate: '2025-12-31',
    });
  // Every event is written against a version of the registration and gives back the new one. A
  // test that records several events has to chain them, or the second is refused as out of date.
  const happens = (
    registration: { id: string; version: number },
    kind: 'basvuru' | 'kabul' | 'kapanis' | 'cikis',
    eventDate: string,
  ) =>
    owner.call('teknokent.olayEkle', {
      companyId,
      registrationId: registration.id,
      version: registration.version,
      kind,
      eventDate,
      ref: 'K-1',
    });
  /** The project with its acceptance and one approved activity. */
  const accepted = async (startDate?: string) => {
    // The order matters: application, then acceptance on the version that the application left,
    // then the activity, which can't be saved without a registration. Both events are dated before
    // the default start of 1 January 2025.
    const registration = await register(startDate);
    const applied = await happens(registration, 'basvuru', '2024-11-01');
    const { registration: current } = await happens(applied.registration, 'kabul', '2024-12-20');
    const activity = await owner.call('teknokent.faaliyetKaydet', { companyId, projectId, name: 'Motor' });
    return { registration: current, activity };
  };
  // The default answers put a revenue inside the exemption. The values come last in the object, so
  // a test changes a single answer, such as the place, without repeating the others.
  const assess = (revenueId: string, activityId: string, values: object = {}) =>
    owner.call('teknokent.gelirDegerlendir', {
      companyId,
      revenueId,
      activityId,
      incomeClass: 'faaliyet',
      place: 'bolgede',
      nature: 'yazilim',
      approvedScope: 'icinde',
      basisRef: 'Kabul belgesi',
      relatedPartyPurchase: 'hayir',
      purchasedIp: 'hayir',
      rightsTransfer: 'hayir',
      ...values,
    });
  // Serves all kinds of technopark records; archiving is the default. Each change raises the
  // version by one, so bringing a record back needs the version after the archiving.
  const setStatus = (
    target: TgbTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) =>
    owner.call('teknokent.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  // The spread adds what researchProject returned, among it the project and the functions revenue
  // and expense, which enter lines for that project.
  return { core, owner, companyId, projectId, register, happens, accepted, assess, setStatus, ...records };
}

test('a project moves through its stages by events only, each read from the latest version', async () => {
  const { core, owner, companyId, register, happens } = await technopark();
  const registration = await register();
  await expect(register()).rejects.toThrow('zaten bir TGB kaydı var');
  const applied = await happens(registration, 'basvuru', '2024-11-01');
  // The old registration object still has the version from before the application, so this
  // acceptance must fail with a version conflict instead of overwriting the event.
  await expect(happens(registration, 'kabul', '2024-12-20')).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  const accepted = await happens(applied.registration, 'kabul', '2024-12-20');
  expect(accepted.warnings).toEqual([expect.stringContaining('Hakem')]);
  // Reads the same fact in two places, the headline of the projects and the count on the home
  // page. A count that is missing there stands for 0, which keeps the two comparable.
  const running = async () => {
    const { headline } = await owner.call('teknokent.projeler', { companyId });
    const { tesvik } = await owner.call('genelbakis.ozet', { companyId });
    const atHome = tesvik.counts.find(({ label }) => label === 'Teknokent projesi')?.count ?? 0;
    return [headline.split('; ')[1], atHome];
  };
  // Its term ends with 2025.
  expect(await running()).toEqual(['0 tanesi kabul edilmiş ve sürüyor.', 0]);
  // On the last planned day the project still runs, so the end of the term is inclusive; by March
  // 2026 it no longer does.
  core.setNow('2025-12-31T09:00:00.000Z');
  expect(await running()).toEqual(['1 tanesi kabul edilmiş ve sürüyor.', 1]);
  // Closing and leaving are separate events with their own dates, and both stay on the
  // registration.
  const closed = await happens(accepted.registration, 'kapanis', '2025-09-30');
  const left = await happens(closed.registration, 'cikis', '2025-10-15');
  expect(left.registration).toMatchObject({
    stage: 'cikti',
    applicationRef: 'K-1',
    acceptanceDate: '2024-12-20',
    closeDate: '2025-09-30',
    exitDate: '2025-10-15',
  });
  const [project] = (await owner.call('teknokent.projeler', { companyId })).projects;
  // The window ends with the closing on 30 September, not with the exit on 15 October nor with the
  // planned end in December.
  expect(project).toMatchObject({ window: { from: '2025-01-01', to: '2025-09-30' } });
  expect(project?.events.map(({ kind }) => kind)).toEqual(['basvuru', 'kabul', 'kapanis', 'cikis']);
});

test('exempt income bears no provisional tax in the return that is estimated from the books', async () => {
  const { core, owner, companyId, projectId, accepted, assess, revenue } = await technopark({
    turetme: true,
  });
  // An approved activity and an assessed revenue of 600 lira are there, but no exemption file yet;
  // the estimate mustn't guess the exemption from them.
  const { activity } = await accepted();
  await assess(revenue(600_00, { revenueDate: '2025-02-01' }).id, activity.id);
  const estimated = await estimatedQuarter(core, owner, companyId, 2025);
  const notes = async () => {
    const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return estimate?.turetme?.notlar.join();
  };
  // Before the file exists the whole profit is taxed, and the note says why nothing was taken off.
  expect(await estimated()).toBe(250_00);
  expect(await notes()).toContain('istisna hesabı yok');
  const days = { periodFrom: '2025-01-01', periodTo: '2025-03-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Çeyrek', ...days });
  // The file exempts 600 lira, and 25 % of that is 150, so the tax falls from 250 to 100.
  expect(await estimated()).toBe(100_00);
  // What leaves the exemption open leaves the tax open, too.
  revenue(90_00, { revenueDate: '2025-02-02' });
  // The new revenue of 90 lira has no assessment. The tax stays at 100 instead of falling further,
  // and the note counts the open line.
  await owner.call('teknokent.faaliyetKaydet', { companyId, projectId, name: 'Fren' });
  expect(await estimated()).toBe(100_00);
  expect(await notes()).toContain('1 değerlendirilmemiş gelir');
});

test('what a technopark’s first projects cost before they earn lowers no estimated provisional tax', async () => {
  const { core, owner, companyId, accepted, expense } = await technopark({ turetme: true });
  await accepted();
  // The 400 lira belong wholly to the exempt activity, which has no income in the quarter, so the
  // activity ends with a loss of 400.
  const spent = expense(400_00, { expenseDate: '2025-02-01' });
  const treatment = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: spent.id, ...treatment });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 3 });
  // The books balance at 1,000 lira: 600 in the bank and 400 of cost against 1,000 of sales, which
  // leaves a profit of 600.
  const rows = [
    { accountCode: '102', debit: '600' },
    { accountCode: '750', debit: '400' },
    { accountCode: '600', credit: '1000' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-03-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Çeyrek', ...days });
  // The return is derived in the background; without waiting until the queue is empty, the list
  // could be read before the estimate is there.
  await turetmeKuyruguOf(core.database.db)?.bosta();
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
  // 25 % of 1,000 is 250. If the exempt loss lowered the taxed profit to 600, the tax would be
  // 150.
  expect(estimate?.totals.hesaplananMinor).toBe(250_00);
});

test('a research deduction that the earnings cut short is told of what the technopark has lost', async () => {
  const { core, owner, companyId, accepted, expense } = await technopark();
  await accepted();
  const treatment = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  // A cost of 200 lira without any income gives the technopark a loss of 200, the amount that the
  // sentence below is searched for.
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(200_00).id, ...treatment });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Yıl', ...days });
  // The research deduction comes from a second project, which has no registration in a zone, so
  // that its 500 lira aren't mixed up with the exempt activity.
  const other = researchProject(core.database.db, companyId, 'P-2');
  const path = {
    projectId: other.project.id,
    beneficiaryPath: 'destekli_proje',
    activityKind: 'arge',
  } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, ...path });
  const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
  await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId: other.expense(500_00).id, ...basis });
  // Each try saves a period, reads its attention and archives the period again, because the next
  // try saves another one for the same year.
  const told = async (earnings: object) => {
    const period = { companyId, deductionKind: 'arge', fiscalYear: 2025, ...days, ...earnings } as const;
    const { id: periodId, version } = await owner.call('argeInd.donemKaydet', {
      ...period,
      carryInManualMinor: 0,
    });
    const { attention } = await owner.call('argeInd.hesap', { companyId, periodId });
    const archived = { target: 'donem', id: periodId, version, status: 'arsiv', reason: 'Deneme' } as const;
    await owner.call('argeInd.durumDegistir', { companyId, ...archived });
    return attention.some((text) => text.includes('200,00 ₺ zararı'));
  };
  // A profit of 400 can't hold a deduction of 500, so the loss matters: added back, it would make
  // room for 600. With a profit of 600 the deduction fits and nothing need be said.
  expect(await told({ profitMinor: 400_00 })).toBe(true);
  expect(await told({ profitMinor: 600_00 })).toBe(false);
  // The whole year's loss is larger.
  expect(await told({ taxInput: { ticariBilancoKariMinor: -400_00 } })).toBe(false);
});

test('what was exempt in the fiscal year before bears on no quarter of one that is named by its end', async () => {
  const { core, owner, companyId, accepted, assess, revenue } = await technopark({ turetme: true });
  const { activity } = await accepted();
  // The revenue is dated in February 2025, which here lies in the fiscal year 2025 that runs from
  // July 2024 to June 2025.
  await assess(revenue(600_00, { revenueDate: '2025-02-01' }).id, activity.id);
  const before = { year: 2025, interimMonths: 12, startDate: '2024-07-01', endDate: '2025-06-30' };
  await owner.call('periods.create', { companyId, ...before });
  // The first quarter of the fiscal year 2026 begins in July 2025. Calendar year 2025 touches both
  // fiscal years, so matching by the calendar year would carry the exemption over.
  const quarter = { year: 2026, interimMonths: 3, startDate: '2025-07-01', endDate: '2025-09-30' };
  const { id: periodId } = await owner.call('periods.create', { companyId, ...quarter });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-03-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Çeyrek', ...days });
  const rows = [
    { accountCode: '102', debit: '1000' },
    { accountCode: '600', credit: '1000' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await turetmeKuyruguOf(core.database.db)?.bosta();
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
  // The quarter has sales of 1,000 and nothing exempt, so the tax is the full 25 %, that is 250;
  // taking off the 600 of the earlier fiscal year would give 100.
  expect(estimate?.totals.hesaplananMinor).toBe(250_00);
});

test('the report tells of the income of the fiscal year that it is about, also where that is named by its end', async () => {
  const { core, owner, companyId, accepted, revenue } = await technopark();
  await accepted();
  // This revenue is left without an assessment on purpose: the report has to count it under the
  // right year.
  revenue(77_00, { revenueDate: '2025-08-01' });
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12, ...days });
  const file = { title: 'Çeyrek', periodFrom: '2025-07-01', periodTo: '2025-09-30' };
  await owner.call('teknokent.hesapKaydet', { companyId, ...file });
  const report = await reportText(owner, TEKNOKENT_RAPOR_REPORT_CODE, { sirket: companyId });
  // No year is asked for, so the report takes the file that ends on 30 September 2025 and names
  // its fiscal year, 2026, by the company's own periods.
  expect(report).toContain('2026 yılının 1 gelirini değerlendirin');
  // On 1 October 2025 the calendar says 2025, yet the project view opens with 2026, since the day
  // lies in the fiscal year that began in July.
  core.setNow('2025-10-01T08:00:00.000Z');
  expect((await owner.call('teknokent.projeler', { companyId })).year).toBe(2026);
});

test('a period’s exempt income and its tax effect follow from the decisions about its lines', async () => {
  const { core, owner, companyId, projectId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  // The lines test the edges of the period: 70 lira from the last day of 2024 stay outside, while
  // the rent from the last day of 2025 counts. The service of 300 lira is in the period but not
  // assessed yet.
  const sale = revenue(1_000_00);
  revenue(70_00, { revenueDate: '2024-12-31' });
  const service = revenue(300_00, { kind: 'hizmet', revenueDate: '2025-05-02' });
  const direct = expense(200_00);
  const rent = expense(80_00, { expenseDate: '2025-12-31' });
  expect((await assess(sale.id, activity.id)).result.outcome).toBe('kapsamda');
  // Costs default to a direct cost of the exempt activity; a test passes only what differs.
  const attribute = (expenseId: string, values: object) =>
    owner.call('teknokent.giderAtfet', {
      companyId,
      expenseId,
      costClass: 'dogrudan_gider',
      treatment: 'dogrudan_istisnali',
      ...values,
    });
  // The key gives one quarter by floor area. It is used twice, for the rent of the project and
  // later for the rent of the whole company.
  const key = {
    treatment: 'ortak',
    keyKind: 'alan',
    keyNumerator: '1',
    keyDenominator: '4',
    keyRationale: 'Kullanılan alana göre',
  } as const;
  // A direct cost needs no key, so the key that was sent along is dropped and comes back as null.
  expect(await attribute(direct.id, { ...key, treatment: 'dogrudan_istisnali' })).toMatchObject({
    keyNumerator: null,
    keyRationale: null,
  });
  // A denominator of zero would make the share a division by zero, hence the refusal on saving.
  await expect(attribute(rent.id, { ...key, keyDenominator: '0' })).rejects.toThrow('sıfırdan büyük');
  await attribute(rent.id, key);
  const file = await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2025',
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    bookProfitMinor: 2_000_00,
    kkegMinor: 0,
  });
  // The pooled rent is saved without an amount; it is counted as open instead of being taken as 0.
  const pool = await owner.call('teknokent.havuzKaydet', {
    ...key,
    companyId,
    calculationId: file.id,
    description: 'Kira',
    costClass: 'ortak_gider',
  });

  // 1000 − 200 − 80 / 4; the service and the rent of the whole company are open.
  const open = await owner.call('teknokent.istisna', { companyId });
  // The effect is 25 % of 780, that is 195. It is partial because the exemption is, while the tax
  // without the exemption rests on the entered profit and is sure.
  expect(open).toMatchObject({
    exemption: { exemptIncome: { value: '780', status: 'kismi' } },
    taxEffect: { normalTax: { status: 'kesin' }, effect: { value: '195', status: 'kismi' } },
  });
  expect(open.exemption?.open).toEqual([
    '1 değerlendirilmemiş gelir',
    '1 tutarı yazılmamış ortak gider kalemi',
  ]);

  // Work outside the zone earns no exemption, so the service adds nothing, but it is no longer
  // open.
  await assess(service.id, activity.id, { place: 'bolge_disi' });
  // A quarter of 40 lira is 10, which lowers 780 to 770. With both open items settled the status
  // turns to kesin, and the effect is 25 % of 770, that is 192.50.
  await owner.call('teknokent.havuzKaydet', { ...pool, amountMinor: 40_00 });
  expect(await owner.call('teknokent.istisna', { companyId, calculationId: file.id })).toMatchObject({
    exemption: { exemptIncome: { value: '770', status: 'kesin' } },
    taxEffect: { effect: { value: '192.5', status: 'kesin' } },
  });
  const report = await reportText(owner, TEKNOKENT_RAPOR_REPORT_CODE, { sirket: companyId });
  expect(report).toContain('770');

  // Staff time is no expense; only a staff expense says what the income has to bear.
  await owner.call('destek.zamanKaydet', {
    companyId,
    projectId,
    personRef: 'P-7',
    workDate: '2025-04-01',
    minutes: 480,
    costMinor: 90_00,
  });
  const income = async () => {
    const { exemption } = await owner.call('teknokent.istisna', { companyId });
    return exemption?.exemptIncome;
  };
  // Time worth 90 lira was recorded but no staff expense, so the income stays unsure and the
  // missing amount is named.
  expect(await income()).toMatchObject({ status: 'kismi', missing: [expect.stringContaining('90,00 ₺')] });
  // The staff expense of 90 lira is borne in full: 770 becomes 680, and the doubt about wages is
  // gone.
  await attribute(expense(90_00, { kind: 'personel', expenseDate: '2025-04-30' }).id, {});
  expect(await income()).toMatchObject({ status: 'kesin' });

  // 3 % of 10,000,680.
  await assess(revenue(10_000_000_00).id, activity.id);
  const { attention } = await owner.call('teknokent.istisna', { companyId });
  // The exempt income is now 680 + 10,000,000 = 10,000,680 lira; the duty to invest is 300,020.40,
  // with its deadline at the end of the following year.
  const told = expect.stringMatching(/2025 teknokent istisnası: 300\.020,40 ₺ .*31\.12\.2026/);
  expect(attention).toContainEqual(told);
  // The same sentence has to appear in the alert and in the overview of the company, so the
  // expectation is written once and used for all three places.
  await core.yonetim.alerts.scan();
  expect(listUnresolvedAlerts(core.database.db, ['tesvik_sure'])).toMatchObject([{ body: told }]);
  const { satirlar } = await owner.call('merkez.durum', { companyId });
  expect(satirlar.find(({ kod }) => kod === 'girisim_sermayesi')).toMatchObject({ aciklama: told });

  // Each partner owes for the own share, if that is large enough.
  core.database.db.update(companies).set({ companyType: 'ADI_ORTAKLIK' }).run();
  const { attention: ofPartners } = await owner.call('teknokent.istisna', { companyId });
  // For an ordinary partnership no sum is told as owed by the company; the sentence names the
  // threshold of 5,000,000 lira for a partner's share instead.
  expect(ofPartners).toContainEqual(expect.stringContaining('payına 5.000.000,00 ₺ ya da fazlası'));
});

test('a sales return lowers the exempt income of the year that is looked at', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  // A return is entered as a revenue with a negative amount and is assessed like the sale,
  // otherwise it would stand open.
  const values = { kind: 'urun_satisi', revenueDate: '2025-05-02', description: 'İade' } as const;
  const returned = await owner.call('destek.gelirKaydet', {
    companyId,
    projectId,
    ...values,
    amountMinor: -300_00,
  });
  await assess(returned.id, activity.id);
  const days = { title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, ...days });
  // This later file would be the latest one; it is there to show that endedBy picks the file of
  // 2025 all the same.
  const next = { title: 'Çeyrek', periodFrom: '2026-01-01', periodTo: '2026-03-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, ...next });
  const { exemption } = await owner.call('teknokent.istisna', { companyId, endedBy: '2025-12-31' });
  // 1,000 less the return of 300 leaves 700, and nothing is open.
  expect(exemption?.exemptIncome).toMatchObject({ value: '700', status: 'kesin' });
});

test('a company in its first three years owes no minimum tax beside the exemption', async () => {
  const { core, owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const days = { title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // The profit is 5,000 lira, and 4,000 of other exemptions lower the ordinary tax base but not
  // the base of the minimum tax.
  const amounts = { bookProfitMinor: 5_000_00, otherNonDeductibleMinor: 4_000_00 };
  await owner.call('teknokent.hesapKaydet', { companyId, ...days, ...amounts });
  const girdi = {
    yil: 2025,
    ticariBilancoKariMinor: 5_000_00,
    asgaridenDusulemeyenIstisnalarMinor: 4_000_00,
  };
  // Asks the technopark file and the corporate tax calculator in one go, so that both follow the
  // same rule about young companies.
  const told = async () => {
    const { taxEffect } = await owner.call('teknokent.istisna', { companyId });
    const { uyarilar } = await owner.call('vergiHesap.kurumlar', { companyId, girdi });
    return [taxEffect?.effect.value, uyarilar.some((text) => text.includes('md. 32/C-5'))];
  };
  // 10 % of 5.000 less 10 % of 4.000; without the minimum 25 % of 1.000.
  expect(await told()).toEqual(['100', false]);
  // Founded in May 2023, the company is in its third year in 2025. The minimum falls away, the
  // exemption saves the full 250, and the calculator tells which rule it applied.
  saveWithHistory(
    companyProfile,
    { companyId, foundedOn: '2023-05-08' },
    systemContext(core.database.db, TEST_TIME),
  );
  expect(await told()).toEqual(['250', true]);
});

test('a grant that may stand in the profit is missed among the income of its project', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  // Looks for sentences about a grant alone, as the attention of the file may hold others.
  const told = async () =>
    (await owner.call('teknokent.istisna', { companyId })).attention.filter((text) =>
      text.includes('hibesi'),
    );
  const grant = { benefitKind: 'hibe', decision: 'onaylandi' } as const;
  // The approved grant has no income beside it yet; the revenue of 1,000 lira comes from the
  // activity and doesn't answer for it.
  await owner.call('destek.destekKaydet', { companyId, projectId, title: '1501', ...grant });
  expect(await told()).toEqual([expect.stringContaining('P-1: "1501" hibesi')]);
  // Income of the kind diger is what a grant is entered as. Once there is some in the project, the
  // question goes away, though the grant itself states no amount.
  await assess(revenue(300_00, { kind: 'diger' }).id, activity.id);
  expect(await told()).toEqual([]);
});

test('the grant of a project that has only costs so far is missed once money was granted', async () => {
  const { owner, companyId, projectId, accepted, expense } = await technopark();
  await accepted();
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  // The project has a cost of 900 lira and no income at all, so the grant has to be missed without
  // any revenue to compare it with.
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(900_00).id, ...cost });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const letter = { decisionRef: 'K-1', decisionDate: '2025-01-02', contractDate: '2025-01-02' };
  const file = { companyId, projectId, stage: 'yurutme', ...letter } as const;
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', file);
  // Copies the file to a support record, which ties the grant to the project that the exemption
  // looks at.
  await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  // Adds one decided claim of 600 lira and returns how many sentences about a grant are then told.
  const toldAfter = async (claimNo: string, decisionOn: string) => {
    const decided = {
      claimStatus: 'karar_verildi',
      decisionOn,
      decisionRef: 'Y',
      entitledMinor: 600_00,
    } as const;
    await owner.call('tkd.talepKaydet', { companyId, fileId, claimNo, ...decided });
    const { attention } = await owner.call('teknokent.istisna', { companyId });
    return attention.filter((text) => text.includes('hibesi')).length;
  };
  // The awaits run from left to right. The claim decided in February 2026 bears nothing on 2025
  // and tells nothing; the second, decided in November 2025, does.
  expect([await toldAfter('T-2', '2026-02-17'), await toldAfter('T-1', '2025-11-20')]).toEqual([0, 1]);
});

// Each row gives the first day in the zone, the last day or null, the wages as pairs of payment
// date and lira, and the months that have to be asked about. Leaving on 20 June with wages dated
// 30 June asks for the share of June; wages dated 31 July belong wholly to the time after and ask
// nothing. Wages already split, 40 on the day of leaving and 50 at the end of the month, ask
// nothing either. Where wages are paid early in a month, the pattern of payment dates tells which
// month they are for.
test.each<[string, string, string | null, [string, number][], string[]]>([
  ['of the month after it has left', '2025-01-01', '2025-06-20', [['2025-07-31', 90]], []],
  [
    'dated at the end of the month in which it leaves',
    '2025-01-01',
    '2025-06-20',
    [['2025-06-30', 90]],
    ['Haziran 2025 ücretlerinden bölgede'],
  ],
  [
    'paid after it has left',
    '2025-01-01',
    '2025-06-20',
    [
      ['2025-05-31', 80],
      ['2025-07-04', 90],
    ],
    ['Haziran 2025 ücretlerinden bölgede'],
  ],
  [
    'paid after the year with whose end it has left',
    '2025-01-01',
    '2025-12-31',
    [
      ['2025-11-30', 80],
      ['2026-01-05', 90],
    ],
    ['Aralık 2025 ücretleri ('],
  ],
  [
    'paid on the same day of each month',
    '2024-12-01',
    '2025-06-20',
    [
      ['2025-06-05', 80],
      ['2025-07-04', 90],
    ],
    [],
  ],
  [
    'paid on the same day of each month since it came in the same year',
    '2025-01-01',
    '2025-06-20',
    [
      ['2025-06-05', 80],
      ['2025-07-04', 90],
    ],
    ['Haziran 2025 ücretlerinden bölgede'],
  ],
  [
    'split on the day of leaving',
    '2025-01-01',
    '2025-06-12',
    [
      ['2025-06-12', 40],
      ['2025-06-30', 50],
    ],
    [],
  ],
  [
    'of the whole month in which it comes',
    '2025-06-19',
    null,
    [
      ['2025-06-30', 90],
      ['2025-07-31', 92],
    ],
    ['Haziran 2025 ücretlerinden çıkarılacak'],
  ],
  [
    'paid for the month before it comes',
    '2025-06-02',
    null,
    [
      ['2025-06-05', 90],
      ['2025-07-04', 92],
    ],
    ['Mayıs 2025 ücretlerinden çıkarılacak'],
  ],
  [
    'of the days since it has come',
    '2025-06-19',
    null,
    [
      ['2025-06-30', 36],
      ['2025-07-31', 92],
    ],
    [],
  ],
])('a technopark’s exemption asks for its part of the wages %s', async (_, from, left, wages, told) => {
  const { owner, companyId, accepted, assess, revenue, expense, happens } = await technopark();
  const { activity, registration } = await accepted(from);
  // The sale is dated on the last day in the zone, or in August for a project that stays, so that
  // it is inside the project's time in every row.
  await assess(revenue(1_000_00, { revenueDate: left ?? '2025-08-10' }).id, activity.id);
  if (left) await happens(registration, 'cikis', left);
  // The wages are entered as project expenses without being attributed; the amounts of the table
  // are in lira, hence the factor 100.
  for (const [expenseDate, lira] of wages) expense(lira * 100, { kind: 'personel', expenseDate });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const { exemption } = await owner.call('teknokent.istisna', { companyId });
  // Other open items may exist; only those about wages are compared, and their number and order
  // have to match the row.
  expect(exemption?.open.filter((name) => name.includes('ücretleri'))).toEqual(
    told.map((text) => expect.stringContaining(text)),
  );
});

test('a second payment of TÜBİTAK is missed beside the first among the income of its project', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, stage: 'yurutme' });
  // A payment counts as money received through its state and its day, paidOn, not through an
  // approval.
  const payment = { companyId, fileId, kind: 'donem_odemesi', state: 'gerceklesti', label: 'Ödeme' } as const;
  // pay records what the funder transferred and enter what the company booked as assessed income;
  // the test lets the two drift apart and meet again.
  const pay = (amountMinor: number, paidOn: string) =>
    owner.call('tkd.odemeKaydet', { ...payment, amountMinor, paidOn });
  const enter = async (amountMinor: number, revenueDate: string) =>
    assess(revenue(amountMinor, { kind: 'diger', revenueDate }).id, activity.id);
  const told = async () =>
    (await owner.call('teknokent.istisna', { companyId })).attention.filter((text) =>
      text.includes('TÜBİTAK'),
    );
  // Entered when it was decided, the money came in the next year.
  await enter(200_00, '2024-12-20');
  await pay(200_00, '2025-01-15');
  await pay(300_50, '2025-04-15');
  // 300.50 lira were paid and 300 booked. With the 200 entered in December 2024 only half a lira
  // is lacking, which is too little to be told.
  await enter(300_00, '2025-04-15');
  expect(await told()).toEqual([]);
  await pay(400_00, '2025-11-12');
  // Paid are 200 + 300.50 + 400 = 900.50, booked are 500, so 400.50 are missed. The sentence
  // states the sum for the whole project, not for the last payment.
  expect(await told()).toEqual([expect.stringContaining('900,50 ₺ desteğin 400,50 ₺ kadarı')]);
  await enter(400_00, '2025-11-12');
  expect(await told()).toEqual([]);
});

test('a research grant of KOSGEB without a project is missed until it is income of one', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const told = async () => {
    const { attention } = await owner.call('teknokent.istisna', { companyId });
    return attention.filter((text) => text.includes('KOSGEB')).length;
  };
  // The line is already paid in December 2025, inside the year of the file.
  const line = {
    companyId,
    element: 'Personel',
    state: 'odendi',
    paidMinor: 400_00,
    paidOn: '2025-12-24',
  } as const;
  // Each programme gets a repayable support and a second one without that mark. The check at the
  // start of each round shows that neither the empty state nor the first programme, kobigel, tells
  // anything.
  for (const subprogram of ['kobigel', 'arge_urge'] as const) {
    expect(await told()).toBe(0);
    const file = { companyId, title: subprogram, subprogram, stage: 'izleme' } as const;
    const { id: fileId } = await owner.call('kos.dosyaKaydet', file);
    await owner.call('kos.destekSatiriKaydet', { ...line, fileId, supportKind: 'geri_odemeli' });
    await owner.call('kos.destekSatiriKaydet', { ...line, fileId });
  }
  // Only the support of arge_urge that needn't be repaid is missed, so one sentence comes out of
  // four lines.
  expect(await told()).toBe(1);
  // What TÜBİTAK has paid is another grant's.
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, stage: 'yurutme' });
  const payment = { companyId, fileId, kind: 'donem_odemesi', state: 'gerceklesti', label: 'Ödeme' } as const;
  await owner.call('tkd.odemeKaydet', { ...payment, amountMinor: 900_00, paidOn: '2025-11-13' });
  // The 900 lira of income match the payment of the other funder. They may not be used up a second
  // time for the 400 lira of KOSGEB, so that sentence stays.
  await assess(revenue(900_00, { kind: 'diger' }).id, activity.id);
  expect(await told()).toBe(1);
  // With a further 400 lira of such income both grants are covered.
  await assess(revenue(400_00, { kind: 'diger' }).id, activity.id);
  expect(await told()).toBe(0);
});

test('a grant for which KOSGEB has paid nothing yet is not missed among the income of its project', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const own = { companyId, title: 'Ar-Ge', stage: 'izleme', decisionOn: '2025-11-25' } as const;
  const { id: fileId } = await owner.call('kos.dosyaKaydet', { ...own, subprogram: 'arge_urge' });
  // 600 lira are granted, but the line has neither a paid amount nor a payment date yet.
  const line = { companyId, fileId, element: 'Personel', officialAmountMinor: 600_00 };
  const { id: lineId } = await owner.call('kos.destekSatiriKaydet', line);
  const { supportId } = await owner.call('kos.destekKaydiEsitle', { companyId, lineId });
  const { supports } = await owner.call('destek.destekler', { companyId });
  // The defaults come first, so the values of the found record win; they only satisfy the types in
  // case nothing is found. The save then puts the support under the project.
  const record = { title: '', benefitKind: 'hibe', ...supports.find(({ id }) => id === supportId) } as const;
  await owner.call('destek.destekKaydet', { ...record, companyId, projectId, reason: 'Projesi seçildi' });
  const told = async () => {
    const { attention } = await owner.call('teknokent.istisna', { companyId });
    return attention.filter((text) => text.includes('hibesi')).length;
  };
  // A decision in November 2025 isn't enough here: as long as nothing was paid, no income can be
  // lacking.
  expect(await told()).toBe(0);
  const paid = { state: 'odendi', paidMinor: 600_00, paidOn: '2025-12-20' } as const;
  // The line is read again for its current version, which the update has to carry.
  const { supports: lines } = await owner.call('kos.dosyaDetay', { companyId, fileId });
  await owner.call('kos.destekSatiriKaydet', {
    ...line,
    ...paid,
    id: lineId,
    version: lines[0]?.line.version,
  });
  // The same line, now paid in December 2025, makes the grant missed, as the project has no income
  // for it.
  expect(await told()).toBe(1);
});

test('files of parts of a year exempt together what one for the whole year does, and oblige to invest like it', async () => {
  const { owner, companyId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  // The first half year has 2,000,000 lira of income and 3,000,000 of cost, a loss of 1,000,000
  // that the second half has to make up for.
  const lost = expense(3_000_000_00, { expenseDate: '2025-03-31' });
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: lost.id, ...cost });
  const file = (periodFrom: string, periodTo: string) =>
    owner.call('teknokent.hesapKaydet', { companyId, title: periodTo, periodFrom, periodTo });
  await assess(revenue(2_000_000_00, { revenueDate: '2025-03-31' }).id, activity.id);
  await assess(revenue(9_100_000_00, { revenueDate: '2025-12-31' }).id, activity.id);
  await file('2025-01-01', '2025-06-30');
  const { id: calculationId } = await file('2025-07-01', '2025-12-31');
  // The rent of 100,000 is pooled in the file of the second half, not tied to a project expense,
  // so a file for the whole year doesn't know it by itself.
  const rent = { companyId, calculationId, description: 'Kira', amountMinor: 100_000_00, ...cost };
  await owner.call('teknokent.havuzKaydet', rent);
  const offered = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    return alanlar.map(({ figure: { value, status } }) => `${value} ${status}`);
  };
  // The second half earns 9,100,000 − 100,000 = 9,000,000; less the loss of 1,000,000 the year
  // exempts 8,000,000.
  expect(await offered()).toEqual(['8000000 kesin']);
  // 3 % of 8,000,000 is 240,000. Taking the second half alone would give 270,000.
  const told = expect.stringMatching(/2025 teknokent istisnası: 240\.000,00 ₺ .*31\.12\.2026/);
  expect((await owner.call('giris.yukumluluk', { companyId })).attention).toEqual([told]);
  expect((await owner.call('teknokent.istisna', { companyId })).attention).toContainEqual(told);

  // The whole year has at least the costs of its half.
  const year = await file('2025-01-01', '2025-12-31');
  // The file for the year sees 11,100,000 − 3,000,000 = 8,100,000. It lacks the rent that the half
  // year has, so the figure is only partial.
  expect(await offered()).toEqual(['8100000 kismi']);
  // With the rent entered in the year's file as well, both ways lead to 8,000,000.
  await owner.call('teknokent.havuzKaydet', { ...rent, calculationId: year.id });
  expect(await offered()).toEqual(['8000000 kesin']);
});

test('a quarter’s tax is offered its part of a year’s file, or told why not', async () => {
  const { core, owner, companyId, accepted, assess, revenue } = await technopark();
  // A sole trader with simple books is set directly in the database; the tax of the quarter is
  // then based on the ledger summary for three months.
  core.database.db.update(companies).set({ companyType: 'SAHIS', bookType: 'isletme' }).run();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const sums = { salesMinor: 900_00, purchasesMinor: 0, expensesMinor: 0, otherIncomeMinor: 0 };
  const stock = { openingStockMinor: 0, closingStockMinor: 0 };
  await owner.call('defter.ozetKaydet', { companyId, periodId, span: '3ay', ...sums, ...stock });
  const { activity } = await accepted();
  // 700 lira fall in the first quarter and 200 on the first day of the second, so a quarter cut
  // from the year must stop at 700.
  await assess(revenue(700_00).id, activity.id);
  await assess(revenue(200_00, { revenueDate: '2025-04-01' }).id, activity.id);
  const year = { companyId, title: 'Yıl', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  const { id: calculationId } = await owner.call('teknokent.hesapKaydet', year);
  const offered = async () => {
    const asked = { companyId, arac: 'geciciVergi', yil: 2025 } as const;
    const { alanlar, reason } = await owner.call('vergiHesap.oneriler', asked);
    const figure = alanlar.find(({ key }) => key === 'teknokent')?.figure;
    return [figure?.value, figure?.status, reason?.includes('“Yıl” hesabı daha uzun')];
  };
  // Lines with a date can be divided, so the file for the year is enough for a sure figure of the
  // quarter.
  expect(await offered()).toEqual(['700', 'kesin', false]);
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  const rent = { companyId, description: 'Kira', amountMinor: 120_00, ...cost };
  await owner.call('teknokent.havuzKaydet', { ...rent, calculationId });
  // The pooled rent of 120 lira has no day. Nobody can tell which part the quarter bears, so no
  // figure is offered and the reason names the longer file.
  expect(await offered()).toEqual([undefined, undefined, true]);
  // A file of the quarter's own settles it: the rent belongs to the other file, and 700 is offered
  // again.
  await owner.call('teknokent.hesapKaydet', { ...year, title: 'Çeyrek', periodTo: '2025-03-31' });
  expect(await offered()).toEqual(['700', 'kesin', false]);
});

test('a year’s corporate tax is offered the technopark’s exemption, alone and with the research deduction', async () => {
  const { owner, companyId, accepted, assess, revenue, setStatus } = await technopark();
  const { activity } = await accepted();
  const { assessment } = await assess(revenue(1_000_00).id, activity.id);
  const year = { companyId, periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // One question gives both the offered amounts and the reason why something is lacking; the test
  // reads them in turn as the records change.
  const ask = () => owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  const offered = async () => (await ask()).alanlar.map(({ key, figure }) => `${key} ${figure.value}`);
  // What can't be offered yet is told.
  expect((await ask()).reason).toContain('teknokent projelerinin geliri var, ama istisna hesabı yok');
  await owner.call('teknokent.hesapKaydet', { ...year, title: '2025' });
  expect(await offered()).toEqual(['asgaridenDusulebilirIstisnalar 1000']);
  const exported = { yil: 2025, ticariBilancoKariMinor: 3_000_00, ihracatKazanciMinor: 1_000_00 };
  const { uyarilar } = await owner.call('vergiHesap.kurumlar', { companyId, girdi: exported });
  // Exempt income and the reduced rate for exports meet in one return; the calculator has to warn
  // that the reduced rate isn't applied.
  expect(uyarilar).toContainEqual(expect.stringContaining('indirimli oran uygulanmaz'));
  // With its only assessment archived, the file can't give an exemption, and the form is told so
  // instead of being offered 0.
  await setStatus('degerlendirme', assessment);
  expect((await ask()).reason).toContain('teknokent istisnası hesaplanamadı');
  // Archiving raised the version from 1 to 2, so the way back has to name 2.
  await setStatus('degerlendirme', { ...assessment, version: 2 }, 'aktif');
  const research = await owner.call('argeInd.donemKaydet', {
    ...year,
    deductionKind: 'arge',
    fiscalYear: 2025,
    profitMinor: 900_00,
    carryInManualMinor: 100_00,
    priorSpendManualMinor: 0,
  });
  const { id, version } = research;
  // An open research period may still change, so its deduction isn't offered before it is
  // finalised.
  expect((await ask()).reason).toContain('Ar-Ge indirimi hesabı kesinleştirilmedi');
  await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
  expect((await ask()).reason).not.toMatch(/Ar-Ge|teknokent/);
  // The carry-in of 100 lira is revalued to 125.49. The form gets it alone and together with the
  // exemption of 1,000, that is 1,125.49, as both go into the same field.
  expect(await offered()).toEqual([
    'asgaridenDusulebilirIstisnalar 125.49',
    'asgaridenDusulebilirIstisnalar 1125.49',
  ]);
});

test.each([
  ['SAHIS', 'kazancIndirimleri 1000', null],
  ['ADI_ORTAKLIK', undefined, 'her ortak payına düşeni'],
] as const)(
  'the income tax of a %s is offered what the technopark exempts, and no saving of corporate tax is told',
  async (companyType, offered, told) => {
    const { core, owner, companyId, accepted, assess, revenue } = await technopark();
    core.database.db.update(companies).set({ companyType, bookType: 'isletme' }).run();
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const none = { otherIncomeMinor: 0, openingStockMinor: 0, closingStockMinor: 0, purchasesMinor: 0 };
    const sums = { ...none, salesMinor: 1_500_00, expensesMinor: 0 };
    await owner.call('defter.ozetKaydet', { companyId, periodId, span: 'yil', ...sums });
    const { activity } = await accepted();
    await assess(revenue(1_000_00).id, activity.id);
    const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
    await owner.call('teknokent.hesapKaydet', { ...year, bookProfitMinor: 1_500_00 });
    const ask = (arac: 'gelir' | 'geciciVergi') =>
      owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2025 });
    const { alanlar, reason } = await ask('gelir');
    // The partnership gets no amount, since its partners are taxed for their shares; the reason
    // says so. Indexing an empty list gives undefined, which is what the row expects.
    expect(alanlar.map(({ key, figure }) => `${key} ${figure.value}`)[0]).toBe(offered);
    expect(reason).toContain(told ?? '2025');
    const ofQuarter = (await ask('geciciVergi')).alanlar.find(({ key }) => key === 'teknokent');
    // For the partnership offered is undefined and so is the whole expectation; for the sole
    // trader the quarter gets the same 1,000.
    expect(ofQuarter?.figure.value).toBe(offered && '1000');
    const { taxEffect } = await owner.call('teknokent.istisna', { companyId });
    // The comparison is strict: for the sole trader the effect exists with the value null, as no
    // corporate tax is saved.
    expect(taxEffect?.effect.value === null).toBe(companyType === 'SAHIS');
  },
);

test('a profit that the technopark exempts uses up no loss of an earlier year', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(700_00).id, activity.id);
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // Files a corporate tax return with only the two totals from which losses carried forward are
  // worked out.
  const file = (periodLabel: string, ticariKarMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kurumlar',
      periodLabel,
      status: 'verildi',
      totals: { ticariKarMinor, matrahMinor: 0 },
    });
  await file('2024', -500_00);
  // A profit of 800 without a tax base follows the loss of 500 in 2024.
  await file('2025', 800_00);
  const left = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
    return alanlar.find(({ key }) => key === 'gecmisYilZararlari')?.figure.value;
  };
  // Without an exemption file the profit of 800 uses up the whole loss of 500, and nothing is left
  // to offer.
  expect(await left()).toBeUndefined();
  await owner.call('teknokent.hesapKaydet', year);
  // The exemption explains 700 of the 800, so only 100 were set against the loss, and 500 − 100 =
  // 400 remain.
  expect(await left()).toBe('400');
});

test('what the exempt activity lost isn’t taken off a later year', async () => {
  const { owner, companyId, accepted, expense } = await technopark();
  await accepted();
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(700_00).id, ...cost });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  // Of the loss of 800 in the return, 700 came from the exempt activity.
  const totals = { ticariKarMinor: -800_00, matrahMinor: 0 };
  const filed = { kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  // Only the remaining 100 lira may be carried into 2026.
  expect(alanlar.find(({ key }) => key === 'gecmisYilZararlari')?.figure.value).toBe('100');
});

test('a research deduction has only the earnings that the technopark’s exemption leaves', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(600_00).id, activity.id);
  const year = { companyId, periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // The later values override the defaults, so the same function creates the period and, with an
  // id and version, changes it.
  const save = (values: object) => {
    const more = { deductionKind: 'arge', fiscalYear: 2025, priorSpendManualMinor: 0 } as const;
    return owner.call('argeInd.donemKaydet', { ...year, ...more, carryInManualMinor: 557_78, ...values });
  };
  // A reason stands for opening a finalised period again: finalize is then false. Without a reason
  // the period is closed.
  const finalize = ({ id, version }: { id: string; version: number }, reason?: string) =>
    owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: !reason, reason });
  // Returns the deduction used, its status, whether the remaining earnings of 400 are told, and
  // whether the result differs from the one that was saved.
  const seen = async (periodId: string) => {
    const { totalUsed, attention, changedSinceSaved } = await owner.call('argeInd.hesap', {
      companyId,
      periodId,
    });
    const isTold = attention.some((text) => text.includes('400,00 ₺ kazan'));
    return [totalUsed.value, totalUsed.status, isTold, changedSinceSaved];
  };
  const taxInput = { ticariBilancoKariMinor: 1_000_00 };
  const closed = await finalize(await save({ taxInput }));
  const { id } = closed;
  expect(await seen(id)).toEqual(['699.96', 'kesin', false, false]);
  // 557.78 × 1.2549 = 699.96 of 1000, of which the technopark exempts 600.
  await owner.call('teknokent.hesapKaydet', { ...year, title: '2025' });
  // The saved profit of 1,000 doesn't know the exemption of 600. The deduction stays at its amount
  // but becomes partial, and the closed period is marked as changed.
  expect(await seen(id)).toEqual(['699.96', 'kismi', true, true]);
  const open = await finalize(closed, 'İstisna eklendi');
  const { version } = await save({ id, version: open.version, profitMinor: 1_000_00 });
  // A profit typed in by the user is taken at its word, so the figure is sure again; the sentence
  // about 400 stays as a hint.
  expect(await seen(id)).toEqual(['699.96', 'kesin', true, false]);
  const exempted = await save({ id, version, taxInput: { ...taxInput, dusulebilirMinor: 600_00 } });
  // Once the tax input itself takes off the 600, only 400 are left, which is less than 699.96 and
  // so caps the deduction.
  expect(await seen(id)).toEqual(['400', 'kesin', false, false]);
  // Whoever adds up before he halves has some kuruş less.
  const rounded = { ...taxInput, dusulebilirMinor: 599_97 };
  await save({ id, version: exempted.version, taxInput: rounded });
  // 599.97 instead of 600 leaves 400.03. The three kuruş count as rounding and raise no doubt.
  expect(await seen(id)).toEqual(['400.03', 'kesin', false, false]);
  // Income that nobody has assessed may be exempt as well.
  revenue(50_00);
  // The unassessed 50 lira leave the amount as it is but take away its certainty.
  expect(await seen(id)).toEqual(['400.03', 'kismi', false, false]);
});

test('a year of which a part with income has no calculation yet is partial in the adviser’s file', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  // The file ends in September, so a revenue of the last quarter lies beyond it.
  const days = { periodFrom: '2025-01-01', periodTo: '2025-09-30' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Dokuz ay', ...days });
  const { id } = await owner.call('ymm.dosyaKaydet', {
    companyId,
    title: '2025 dosyası',
    taxKind: 'KV',
    year: 2025,
    phase: 'hazirlik',
  });
  const status = async () =>
    (await owner.call('ymm.dosyaDetay', { companyId, id })).items.find(({ kalemId }) => kalemId === 'a10')
      ?.result.status;
  expect(await status()).toBe('hesaplandi');
  revenue(500_00, { revenueDate: '2025-11-03' });
  // The revenue of November is in the year but in no file. The item of the adviser's file mustn't
  // pass for complete any longer.
  expect(await status()).toBe('kismi');
});

test('a loss of the exempt activity is added back, and an archived project’s income is gone', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_000_00).id, activity.id);
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { ...year, bookProfitMinor: 1_500_000_00 });
  const read = () => owner.call('teknokent.istisna', { companyId });
  // 1,500,000 less the exempt 1,000,000 leaves 500,000, and 25 % of it is 125,000.
  expect((await read()).taxEffect).toMatchObject({ exemptTax: { value: '125000' } });
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(1_300_000_00).id, ...cost });
  // The cost of 1,300,000 turns the exempt income into a loss of 300,000. Added back to the profit
  // of 1,500,000 it makes 1,800,000, taxed with 450,000, and the effect of the exemption is 0.
  expect(await read()).toMatchObject({
    taxEffect: { exemptTax: { value: '450000' }, effect: { value: '0' } },
    next: [expect.stringContaining('300.000,00 ₺ zararını')],
  });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  // The tax form is offered the loss as an amount to add, under a key of its own, instead of an
  // exemption.
  expect(alanlar).toMatchObject([{ key: 'kkeg4691', figure: { value: '300000', status: 'kesin' } }]);
  const { project } = await owner.call('destek.projeAyrinti', { companyId, projectId });
  const archive = { companyId, target: 'proje', id: projectId, status: 'arsiv', reason: 'Yanlış' } as const;
  // The version is read just before, because archiving a project goes through the same version
  // check as any other change.
  await owner.call('destek.durumDegistir', { ...archive, version: project.version });
  const { exemption, attention: lost } = await read();
  // With the project put away the file has no revenue, and the exempt income is unknown, null,
  // instead of a negative sum. The attention names the 1,000,000 that dropped out.
  expect(exemption).toMatchObject({ exemptIncome: { value: null }, revenue: { value: '0' } });
  expect(lost).toContainEqual(expect.stringContaining('1.000.000,00 ₺ geliri istisnaya girmedi'));
  const { projects, attention } = await owner.call('teknokent.projeler', { companyId });
  expect([projects, attention]).toEqual([[], []]);
});

test('a tax form is told what projects without any income have cost', async () => {
  const { owner, companyId, accepted, expense } = await technopark();
  await accepted();
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(200_00).id, ...cost });
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', year);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  // The 200 lira have to be added back although no project has earned anything; the status stays
  // partial.
  expect(alanlar).toMatchObject([{ key: 'kkeg4691', figure: { value: '200', status: 'kismi' } }]);
});

test('what a project costs before its acceptance, and after it has left its zone, lowers no exempt income', async () => {
  const { owner, companyId, accepted, happens, assess, revenue, expense } = await technopark();
  const { registration, activity } = await accepted();
  await assess(revenue(1_000_00, { revenueDate: '2025-06-30' }).id, activity.id);
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  // The file covers all three days. The first is before the acceptance, the second is the day of
  // the exit and the third the day after it.
  for (const expenseDate of ['2024-12-15', '2025-06-30', '2025-07-01'])
    await owner.call('teknokent.giderAtfet', {
      companyId,
      expenseId: expense(200_00, { expenseDate }).id,
      ...cost,
    });
  await happens(registration, 'cikis', '2025-06-30');
  const year = { companyId, title: '2025', periodFrom: '2024-12-01', periodTo: '2025-11-30' };
  await owner.call('teknokent.hesapKaydet', year);
  // Only the cost on the day of the exit counts, so 1,000 − 200 = 800; with all three it would be
  // 400.
  expect((await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome).toMatchObject({
    value: '800',
    status: 'kesin',
  });
});

test.each([
  ['leave out what the whole company spends', 100, {}, '300,00 ₺'],
  ['name it as a project’s share', 100, { costClass: 'ortak_gider' }, null],
  ['lack no more than some fees', 390, {}, null],
] as const)('exempt income is sure unless its costs %s', async (_, spent, values, told) => {
  const { owner, companyId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  // The row's values come last and may turn the direct cost into a shared one.
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali', ...values } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId: expense(spent * 100).id, ...cost });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // The books show 400 lira of general expenses on account 632, beside sales of 1,000 that all
  // come from the project.
  const rows = [
    { accountCode: '102', debit: '600' },
    { accountCode: '632', debit: '400' },
    { accountCode: '600', credit: '1000' },
  ];
  const books = await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  await owner.call('analiz.baslat', { trialBalanceId: books.id, jobId: 'analiz' });
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  const { id: calculationId } = await owner.call('teknokent.hesapKaydet', year);
  const missing = async () =>
    (await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome.missing?.join() ?? null;
  // With 100 attributed, 300 of the 400 are unexplained and get told. As a shared cost the same
  // 100 shows that the company's expenses were thought of, and with 390 a rest of 10 is too small
  // to matter.
  expect(await missing()).toEqual(told && expect.stringContaining(told));
  const rent = { description: 'Kira', costClass: 'ortak_gider', treatment: 'vergiye_tabi' } as const;
  // The missing 300 are entered as a cost of taxed work. They lower no exempt income, but they are
  // accounted for, and the doubt ends.
  await owner.call('teknokent.havuzKaydet', { companyId, calculationId, amountMinor: 300_00, ...rent });
  expect(await missing()).toBeNull();
});

test.each([
  [1_000_00, null],
  [1_200_00, 'gelirden 200,00 ₺ fazla'],
])(
  'a technopark project that has sold for %s kuruş where the books hold 1.000 lira of income',
  async (sold, told) => {
    const { owner, companyId, accepted, assess, revenue } = await technopark();
    const { activity } = await accepted();
    await assess(revenue(sold).id, activity.id);
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    // Of the 1,200 lira received, the books leave 200 for later periods on account 380 and show
    // 1,000 as income.
    const rows = [
      { accountCode: '102', debit: '1200' },
      { accountCode: '380', credit: '200' },
      { accountCode: '600', credit: '1000' },
    ];
    const books = await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
    await owner.call('analiz.baslat', { trialBalanceId: books.id, jobId: 'analiz' });
    const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
    await owner.call('teknokent.hesapKaydet', year);
    const { exemption } = await owner.call('teknokent.istisna', { companyId });
    // join gives an empty string for an empty list, which || turns into null to match the row.
    // Selling for 1,200 exceeds the booked 1,000 by the 200 that the sentence names.
    expect(exemption?.open.join() || null).toEqual(told && expect.stringContaining(told));
    // Beside other sales nothing else tells that an invoice was entered with its later months.
    expect(exemption?.steps).toContainEqual(expect.stringContaining('sonraki dönemlere bırakılan 200,00 ₺'));
  },
);

test('an invoice that was entered twice is no sure exempt income, equal parts of one are', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  // Same number, day and amount in each call; the description alone tells two parts of one invoice
  // from a second entry.
  const sell = (description: string) => revenue(1_000_00, { documentNo: 'ADA2025000000007', description });
  for (const { id } of [sell('Lisans'), sell('Bakım')]) await assess(id, activity.id);
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', year);
  const exempt = async () => (await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome;
  expect(await exempt()).toMatchObject({ value: '2000', status: 'kesin' });
  // The third line repeats the first in all respects, so the invoice may have been entered twice.
  // The income becomes partial, and the number of the invoice is named.
  await assess(sell('Lisans').id, activity.id);
  expect(await exempt()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('ADA2025000000007')],
  });
});

test('projects share a rent invoice by their keys, and it is entered twice only beyond its whole', async () => {
  const { core, owner, companyId, accepted, assess, revenue, expense, happens } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  // Both projects need an acceptance of their own in the zone, or the cost of the second wouldn't
  // count towards the exemption.
  const other = researchProject(core.database.db, companyId, 'P-2');
  const registration = await owner.call('teknokent.kabulKaydet', {
    companyId,
    projectId: other.project.id,
    zoneName: 'Bilişim Vadisi',
    managerCompany: 'Vadi A.Ş.',
    startDate: '2025-01-01',
    plannedEndDate: '2025-12-31',
  });
  await happens((await happens(registration, 'basvuru', '2024-11-01')).registration, 'kabul', '2024-12-20');
  await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2025',
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
  });
  const rent = { documentNo: 'KIRA 7', description: 'Kira' };
  // The saved id and version turn the call into a change of an existing attribution; without them
  // it creates one.
  const share = (expenseId: string, keyNumerator: string, saved: object = {}) =>
    owner.call('teknokent.giderAtfet', {
      ...saved,
      companyId,
      expenseId,
      costClass: 'ortak_gider',
      treatment: 'ortak',
      keyKind: 'alan',
      keyNumerator,
      keyDenominator: '100',
      keyRationale: 'Kullanılan alana göre',
    });
  const exempt = async () => (await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome;
  await share(expense(400_00, rent).id, '25');
  const second = other.expense(400_00, rent).id;
  const { id, version } = await share(second, '30');
  // 25 % and 30 % of 400 are 100 and 120, so 1,000 − 220 = 780. Together the keys take 55 % of the
  // invoice, less than the whole, so it was rightly entered for both projects.
  expect(await exempt()).toMatchObject({ value: '780', status: 'kesin' });
  // Now the keys add up to 105 %, more than the invoice holds. That can't be a split, so the
  // number is told as a possible double entry.
  await share(second, '80', { id, version });
  expect(await exempt()).toMatchObject({ status: 'kismi', missing: [expect.stringContaining('KIRA 7')] });
});

// Each row gives the day on which the new zone accepts, whether the exit from the old one is
// recorded, and what becomes of the sale on 15 July, between the two stays.
test.each([
  ['2025-08-01', 'its exit', 'kapsam_disi'],
  // The new zone says yes while the project still runs in the first.
  ['2025-06-16', 'its exit', 'kapsam_disi'],
  ['2025-08-01', 'no exit', 'kapsamda'],
] as const)(
  'a project that moves to another zone, accepted there on %s, keeps its exempt income of the first with %s recorded',
  async (acceptedOn, exit, between) => {
    const { owner, companyId, projectId, accepted, happens, assess, setStatus, revenue } = await technopark();
    const { registration, activity } = await accepted();
    const sales = ['2025-06-30', '2025-07-15', '2025-09-01'].map((revenueDate) =>
      revenue(1_000_00, { revenueDate }),
    );
    for (const sale of sales) await assess(sale.id, activity.id);
    const next = {
      companyId,
      projectId,
      zoneName: 'ODTÜ Teknokent',
      managerCompany: 'Teknokent A.Ş.',
      startDate: '2025-08-01',
      plannedEndDate: '2026-12-31',
    };
    const { id, version } = registration;
    const overwritten = owner.call('teknokent.kabulKaydet', { ...next, id, version });
    // Writing the new zone over the old registration would lose the time there, so the save
    // demands an exit and a record of its own.
    await expect(overwritten).rejects.toThrow('çıkış olayını ekleyip');
    const left =
      exit === 'no exit' ? registration : (await happens(registration, 'cikis', '2025-06-30')).registration;
    // The old registration is archived, yet it must still count for the sale of 30 June. It takes
    // the version after the exit, if there was one.
    await setStatus('kabul', left);
    const moved = await owner.call('teknokent.kabulKaydet', next);
    const applied = await happens(moved, 'basvuru', '2025-06-02');
    await happens(applied.registration, 'kabul', acceptedOn);
    const { revenues } = await owner.call('teknokent.projeler', { companyId, year: 2025 });
    // The new stay starts on 1 August even when the zone accepted in June, so 15 July is in
    // neither. Without an exit the first stay runs on and covers that day. The rows come newest
    // first.
    expect(revenues.rows.map(({ revenueDate, result }) => [revenueDate, result?.outcome])).toEqual([
      ['2025-09-01', 'kapsamda'],
      ['2025-07-15', between],
      ['2025-06-30', 'kapsamda'],
    ]);
  },
);

test('what is exempt in the technopark counts for no other relief, whatever was answered', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  // The number is written with a space here and without one in the export record; the two have to
  // be recognised as the same invoice.
  const sale = revenue(3_000_000_00, { documentNo: 'IHR 2025-1' });
  const service = {
    companyId,
    projectId,
    label: 'Yazılım',
    taxYear: 2025,
    invoiceOn: '2025-03-11',
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 3_000_000_00,
    transferredMinor: 3_000_000_00,
    transferredOn: '2025-06-01',
    transferDeadline: '2026-04-30',
  } as const;
  await owner.call('ihrac.hizmetKaydet', { ...service, invoiceNo: 'IHR2025-1' });
  const exported = () => owner.call('ihrac.hizmet', { companyId, year: 2025, corporateEarningsMinor: null });
  // As long as the sale isn't assessed, nobody knows whether the technopark exempts it, so the
  // export has to be checked first.
  expect((await exported()).rows).toMatchObject([{ decision: 'dogrulanmali' }]);
  await assess(sale.id, activity.id);
  // After the assessment the invoice is exempt in the technopark and gives no second relief,
  // though each answer of the export record speaks for it.
  expect(await exported()).toMatchObject({
    rows: [{ decision: 'kapsam_disi', reasons: [expect.stringContaining('teknokentte')] }],
    deduction: { value: '0' },
  });

  const right = {
    title: 'Motor',
    ipType: 'patent',
    stage: 'tescilli',
    holder: 'sirket',
    registeredOn: '2022-01-02',
    protectionEndsOn: '2042-01-02',
    argeInTurkey: 'evet',
    tgbOverlap: 'hayir',
  } as const;
  // The right is answered as not overlapping with the technopark, and its project is the one in
  // the zone; the records have to outweigh that answer.
  const patent = await owner.call('giris.fikriHakKaydet', { companyId, projectId, ...right });
  const amount = { amountMinor: 3_000_000_00, attributedMinor: 3_000_000_00 };
  const income = {
    companyId,
    assetId: patent.id,
    incomeOn: '2025-03-11',
    kind: 'lisans',
    ...amount,
  } as const;
  await owner.call('giris.ipGelirKaydet', income);
  const { assets } = await owner.call('giris.fikriHaklar', { companyId });
  expect(assets[0]?.incomes).toMatchObject([{ decision: 'kapsam_disi', exemption: { value: '0' } }]);
  // The invoice is the same where the right came out of another project.
  const first = await owner.call('destek.projeKaydet', { companyId, code: 'P-0', title: 'İlk motor' });
  const earlier = { ...right, companyId, projectId: first.id, title: 'Piston' };
  const piston = await owner.call('giris.fikriHakKaydet', earlier);
  await owner.call('giris.ipGelirKaydet', { ...income, assetId: piston.id, documentRef: 'IHR 2025-1' });
  const rights = (await owner.call('giris.fikriHaklar', { companyId })).assets;
  expect(rights.find(({ asset }) => asset.id === piston.id)?.incomes).toMatchObject([
    { decision: 'kapsam_disi' },
  ]);
  // Another company's invoice may bear the same number and day.
  const other = await owner.call('companies.create', { code: 'EGE', name: 'Ege' });
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', { companyId: other.id, ...right });
  const documentRef = 'IHR 2025-1';
  await owner.call('giris.ipGelirKaydet', { ...income, companyId: other.id, assetId, documentRef });
  const all = await owner.call('giris.fikriHaklar', {});
  const theirs = all.assets.find(({ asset }) => asset.id === assetId);
  // The match has to stay within one company, so the same number and day elsewhere rule nothing
  // out.
  expect(theirs?.incomes).not.toMatchObject([{ decision: 'kapsam_disi' }]);

  // Another invoice is deducted, until the project's spending is.
  await owner.call('ihrac.hizmetKaydet', { ...service, invoiceNo: 'IHR2025-2', invoiceOn: '2025-04-01' });
  // 2,400,000 is 80 % of the second invoice's 3,000,000; the first still adds nothing.
  expect((await exported()).deduction.value).toBe('2400000');
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, projectId, ...path });
  const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
  await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId: expense(500_00).id, ...basis });
  // Once the project's spending goes into the research deduction, the export deduction for its
  // service falls to 0.
  expect((await exported()).deduction.value).toBe('0');
  const year = { companyId, title: '2025', periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', year);
  const { attention } = await owner.call('teknokent.istisna', { companyId });
  // The expense is in the research deduction while its project is in the zone, so the file asks
  // about the double use.
  expect(attention).toContainEqual(expect.stringContaining('Ar-Ge indiriminde de var'));
});

// The export record names no project, so the match rests on number, day and amount. An equal
// e-invoice number settles it even on another day; a different number rules it out even on the
// same day. Without a number, the same day and amount only raise a question, and another day none.
test.each([
  ['of the same day and amount', null, 'ABC2025000000007', '2025-03-11', 'dogrulanmali'],
  ['with the same e-invoice number', 'ABC2025000000007', 'ABC2025000000007', '2025-03-14', 'kapsam_disi'],
  ['with another number', 'ABC2025000000006', 'ABC2025000000007', '2025-03-11', 'uygun'],
  ['of another day', null, 'ABC2025000000007', '2025-03-14', 'uygun'],
] as const)(
  'an exported service without a project, %s as what the technopark exempts',
  async (_, documentNo, invoiceNo, invoiceOn, decision) => {
    const { owner, companyId, accepted, assess, revenue } = await technopark();
    const { activity } = await accepted();
    await assess(revenue(3_000_00, { documentNo }).id, activity.id);
    await owner.call('ihrac.hizmetKaydet', {
      companyId,
      label: 'Yazılım',
      taxYear: 2025,
      invoiceNo,
      invoiceOn,
      serviceKind: 'yazilim',
      scopeDecision: 'evet',
      foreignCustomer: 'evet',
      benefitPlace: 'yurt_disi',
      invoiceToForeign: 'evet',
      amountMinor: 3_000_00,
      earningMinor: 2_000_00,
      transferredMinor: 3_000_00,
      transferredOn: '2025-06-01',
    });
    const { rows } = await owner.call('ihrac.hizmet', {
      companyId,
      year: 2025,
      corporateEarningsMinor: null,
    });
    expect(rows).toMatchObject([{ decision }]);
  },
);

test('an expense is deducted for research or lowers exempt income, each project in its own time', async () => {
  const { owner, companyId, projectId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, projectId, ...path });
  // Enters 200 lira and classifies them for the research deduction, but attributes nothing to the
  // technopark.
  const spend = async (expenseDate: string) => {
    const { id: expenseId } = expense(200_00, { expenseDate });
    const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
    await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId, ...basis });
    return expenseId;
  };
  // This expense is inside the file, which starts on 1 December, but before the project came into
  // the zone, so the research deduction may have it without a conflict.
  await spend('2024-12-15');
  await assess(revenue(1_000_00).id, activity.id);
  const days = { periodFrom: '2024-12-01', periodTo: '2025-11-30' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const doubts = async () => (await owner.call('teknokent.istisna', { companyId })).attention.join();
  expect(await doubts()).not.toContain('birini seçin');

  const expenseId = await spend('2025-03-01');
  // In March the project is in the zone; the same treatment now needs a choice between the two
  // reliefs.
  expect(await doubts()).toContain('birini seçin');
  const base = async () =>
    (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).summary.base;
  // The year 2025 has the 200 lira of March only, and the deduction keeps them until the user
  // decides otherwise.
  expect(await base()).toMatchObject({ value: '200', status: 'kesin' });
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId, ...cost });
  // Attributing the expense to the exempt activity is that decision. The research base loses its
  // only item and says by which rule.
  expect(await base()).toMatchObject({ value: null, note: expect.stringContaining('md. 4/5') });
});

test('what a technopark’s project spends leaves no doubt in the research deduction', async () => {
  const { owner, companyId, projectId, accepted, expense } = await technopark();
  const { id: expenseId } = expense(500_00);
  const base = async () => {
    const ofYear = { companyId, year: 2025, kind: 'arge' } as const;
    return (await owner.call('argeInd.harcama', ofYear)).summary.base;
  };
  // The 500 lira have no classification, so the base is unknown instead of 0.
  expect(await base()).toMatchObject({ value: null });
  await accepted();
  // The acceptance answers for the expense: a project in the zone owes the research deduction
  // nothing, and the base is a sure 0.
  expect(await base()).toMatchObject({ value: '0', status: 'kesin' });
  // One that was in a centre before keeps its path there.
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, projectId, ...path });
  // With a path of its own the project is expected in the deduction again, and its unclassified
  // expense is lacking.
  expect((await base()).status).toBe('eksik');
  const cost = { costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  await owner.call('teknokent.giderAtfet', { companyId, expenseId, ...cost });
  // The attribution to the technopark says where the expense went, which settles it despite the
  // path.
  expect(await base()).toMatchObject({ value: '0', status: 'kesin' });
});

test('a fiscal year that began before the minimum tax knows none', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  const [startDate, endDate] = ['2024-07-01', '2025-06-30'];
  await owner.call('periods.create', { companyId, year: 2024, interimMonths: 12, startDate, endDate });
  await assess(revenue(50_000_00).id, activity.id);
  await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2024',
    periodFrom: startDate,
    periodTo: endDate,
    bookProfitMinor: 1_000_000_00,
    otherNonDeductibleMinor: 900_000_00,
  });
  const { taxEffect } = await owner.call('teknokent.istisna', { companyId });
  // 1,000,000 less 900,000 leaves 100,000, taxed with 25,000; the exempt 50,000 save half of that.
  // A minimum of 10 % of 1,000,000 would have been 100,000 and would show here at once.
  expect(taxEffect).toMatchObject({ normalTax: { value: '25000' }, effect: { value: '12500' } });
  // The file ends in June 2025, but its fiscal year is named 2024 after its start, and that name
  // has to find it.
  const params = { sirket: companyId, yil: '2024' };
  expect(await reportText(owner, TEKNOKENT_RAPOR_REPORT_CODE, params)).toContain('12.500,00');
});

test('the duty to invest bears the name of its fiscal year, by which it is recorded', async () => {
  const { owner, companyId, accepted, assess, revenue } = await technopark();
  const { activity } = await accepted();
  const [startDate, endDate] = ['2024-07-01', '2025-06-30'];
  // The same days as a year named 2024 elsewhere bear the name 2025 here; the company's period
  // decides, not the calendar.
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, startDate, endDate });
  await assess(revenue(50_000_000_00).id, activity.id);
  const days = { periodFrom: startDate, periodTo: endDate };
  await owner.call('teknokent.hesapKaydet', { companyId, title: 'Yıl', ...days });
  const { attention } = await owner.call('teknokent.istisna', { companyId });
  expect(attention).toContainEqual(expect.stringContaining('2025 teknokent istisnası'));
  const duty = { regime: 'tgb_4691', label: 'İstisna', incomeYear: 2025, fundYear: 2026 } as const;
  // The duty is recorded with 60,000,000 under the income year 2025. Only if both sides use that
  // name can the calculated 50,000,000 be set beside it and the difference told.
  await owner.call('giris.yukumlulukKaydet', { companyId, ...duty, sourceAmountMinor: 60_000_000_00 });
  expect((await owner.call('giris.yukumluluk', { companyId })).attention).toContainEqual(
    expect.stringMatching(/hesapta 50\.000\.000,00 ₺, yükümlülük kaydında 60\.000\.000,00 ₺/),
  );
});

test('the exempt income has to bear the depreciation of earlier years’ assets, too', async () => {
  const { owner, companyId, accepted, assess, setStatus, revenue, expense } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const depreciation = { costClass: 'amortisman', treatment: 'dogrudan_istisnali' } as const;
  const attribute = (expenseId: string) =>
    owner.call('teknokent.giderAtfet', { companyId, expenseId, ...depreciation });
  // The asset was bought two days before the file begins. Its price isn't a cost of 2025, but its
  // depreciation is.
  await attribute(expense(500_00, { kind: 'varlik', expenseDate: '2024-12-30' }).id);
  const file = await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2025',
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
  });
  const income = async () => (await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome;
  // The price of 500 isn't taken off. The income stays at 1,000 and partial until somebody says
  // how much depreciation the year bears.
  expect(await income()).toMatchObject({ value: '1000', status: 'kismi' });
  const shared = await owner.call('teknokent.havuzKaydet', {
    ...depreciation,
    companyId,
    calculationId: file.id,
    description: 'Pres',
    amountMinor: 100_00,
  });
  // 100 lira of depreciation in the pool give 900 and answer the question.
  expect(await income()).toMatchObject({ value: '900', status: 'kesin' });
  // It may as well stand among the project's expenses.
  await setStatus('havuz', shared);
  // The pooled line was archived first, otherwise the 100 would be borne twice. As a project
  // expense of the class amortisman it leads to the same 900.
  await attribute(expense(100_00, { kind: 'diger' }).id);
  expect(await income()).toMatchObject({ value: '900', status: 'kesin' });
});

test('what a project has developed to keep is borne with its depreciation, once it is in use', async () => {
  const { owner, companyId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const { id: expenseId } = expense(500_00);
  const attribution = {
    companyId,
    expenseId,
    costClass: 'dogrudan_gider',
    treatment: 'dogrudan_istisnali',
  } as const;
  await owner.call('teknokent.giderAtfet', attribution);
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  await owner.call('teknokent.hesapKaydet', { companyId, title: '2025', ...days });
  const income = async () => (await owner.call('teknokent.istisna', { companyId })).exemption?.exemptIncome;
  // Treated as a direct cost, the 500 lower the income of 1,000 to 500.
  expect(await income()).toMatchObject({ value: '500', status: 'kesin' });
  const developed = {
    companyId,
    expenseId,
    expenseClass: 'dis_hizmet',
    deductionBasis: 'esas_degil',
    deductionReason: 'Teknokent',
    capitalized: true,
  } as const;
  // The development is capitalised and comes into use in January 2026. The cost leaves the year
  // 2025, and no depreciation is due in it yet, so 1,000 is sure.
  const saved = await owner.call('argeInd.giderSinifiKaydet', { ...developed, capitalizedOn: '2026-01-15' });
  expect(await income()).toMatchObject({ value: '1000', status: 'kesin' });
  // The saved id and version make this a change, and the new day comes last to replace the old. In
  // use since 31 December 2025, the asset has depreciation in that year, which nobody has entered.
  await owner.call('argeInd.giderSinifiKaydet', { ...developed, ...saved, capitalizedOn: '2025-12-31' });
  expect(await income()).toMatchObject({ value: '1000', status: 'kismi' });
});

test('a record comes back only where its save would pass', async () => {
  const { owner, companyId, projectId, register, accepted, assess, setStatus, revenue } = await technopark();
  const { registration, activity } = await accepted();
  const sale = revenue(10_00);
  const { assessment } = await assess(sale.id, activity.id);
  await expect(assess(sale.id, activity.id)).rejects.toThrow('zaten değerlendirilmiş');
  // The assessment goes first and the activity after it, so that on the way back the assessment
  // would point to an archived activity.
  await setStatus('degerlendirme', assessment);
  await setStatus('faaliyet', activity);
  const archived = { ...assessment, version: assessment.version + 1 };
  await expect(setStatus('degerlendirme', archived, 'aktif')).rejects.toThrow('arşivde');
  // Archiving what is archived is refused as well, even with the right version.
  await expect(setStatus('degerlendirme', archived)).rejects.toThrow('zaten bu durumda');

  // Without an active registration no new activity can be saved; the registration is what ties a
  // project to the zone.
  await setStatus('kabul', registration);
  const save = () => owner.call('teknokent.faaliyetKaydet', { companyId, projectId, name: 'Yeni' });
  await expect(save()).rejects.toThrow('TGB kaydı yok');
  // A new registration takes the place of the archived one. Bringing the old one back would give
  // the project two at once, so it is refused.
  await register();
  await expect(
    setStatus('kabul', { ...registration, version: registration.version + 1 }, 'aktif'),
  ).rejects.toThrow('etkin bir TGB kaydı var');
});

/**
 * The zone is written in small letters, unlike in the registration, so the tests also show that
 * names are matched regardless of case.
 */
const TEMPLATE = {
  zoneName: 'bilişim vadisi',
  name: 'Faaliyet raporu',
  versionLabel: '2025/1',
  periodicity: 'aylik',
  dueDay: 20,
} as const;

/**
 * A number with a digit in it points to one document; a bare word such as Dekont may stand on many
 * slips, so two equal lines of it raise no doubt.
 */
const INSURANCE = { documentNo: 'P-9', amountMinor: 30_00 };
const DUES = { documentNo: 'Dekont', amountMinor: 30_00 };

// The project has the invoice A-1 over 200 lira. Each row adds lines to the company's own costs,
// and the status tells whether an invoice seems to be borne twice: it takes the same number and
// amount, both on the exempt side.
test.each([
  ['again', [{ documentNo: 'A-1', amountMinor: 200_00 }], 'kismi'],
  ['with another amount', [{ documentNo: 'A-1', amountMinor: 90_00 }], 'kesin'],
  ['under another number', [{ documentNo: 'A-2', amountMinor: 200_00 }], 'kesin'],
  [
    'as a cost of taxed work',
    [{ documentNo: 'A-1', amountMinor: 200_00, treatment: 'vergiye_tabi' }],
    'kesin',
  ],
  ['beside one that was entered twice', [INSURANCE, INSURANCE], 'kismi'],
  ['beside two months’ dues', [DUES, DUES], 'kesin'],
  ['beside one in equal parts', [INSURANCE, { ...INSURANCE, description: 'Yangın' }], 'kesin'],
] as const)('a project’s invoice that stands among the company’s own costs %s', async (_, lines, status) => {
  const { owner, companyId, accepted, assess, revenue, expense } = await technopark();
  const { activity } = await accepted();
  await assess(revenue(1_000_00).id, activity.id);
  const exempt = { companyId, costClass: 'dogrudan_gider', treatment: 'dogrudan_istisnali' } as const;
  const { id: expenseId } = expense(200_00, { documentNo: 'A-1' });
  await owner.call('teknokent.giderAtfet', { ...exempt, expenseId });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  const { id: calculationId } = await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2025',
    ...days,
  });
  // The line comes last and may replace the description or the treatment.
  for (const line of lines)
    await owner.call('teknokent.havuzKaydet', { ...exempt, calculationId, description: 'Sarf', ...line });
  const { exemption } = await owner.call('teknokent.istisna', { companyId, calculationId });
  expect(exemption?.exemptIncome.status).toBe(status);
});

test('a zone report is drafted from the period’s records, kept, and sent by the user', async () => {
  const { core, owner, companyId, accepted, happens, revenue, expense, setStatus } = await technopark();
  const { registration } = await accepted();
  // The revenue falls in March, while the expense is dated one day after the month, so the draft
  // must have an income row and no expense row.
  revenue(1_234_00, { documentNo: 'F-7' });
  expense(56_00, { expenseDate: '2025-04-01' });
  const template = await owner.call('teknokent.sablonKaydet', TEMPLATE);
  const period = { companyId, templateId: template.id, periodFrom: '2025-03-01', periodTo: '2025-03-31' };
  const report = await owner.call('teknokent.raporOlustur', period);
  // The due day 20 of the template lies in the month after the period: March is due on 20 April.
  expect(report).toMatchObject({ dueDate: '2025-04-20', reportStatus: 'hazirlaniyor' });
  await expect(owner.call('teknokent.raporOlustur', period)).rejects.toThrow('zaten bir rapor kaydı var');

  // Months that are over and that nobody has opened are missed.
  expect((await owner.call('teknokent.raporlar', { companyId })).attention[0]).toContain(
    '01.04.2025 – 30.04.2025 ve sonraki 10 dönemin rapor kaydı açılmamış; son teslim 20.05.2025',
  );

  const ofReport = { companyId, reportId: report.id };
  // Drafting needs the version of the report and raises it; later calls go on with the version
  // that comes back.
  const drafted = await owner.call('teknokent.raporTaslak', { ...ofReport, version: report.version });
  const rows = Object.fromEntries(drafted.draft.sections.map((section) => [section.key, section.rows]));
  expect(rows).toMatchObject({ projeler: [{ c0: 'P-1' }], gelirler: [{ c4: 'F-7' }], giderler: [] });
  const { selected } = await owner.call('teknokent.raporlar', ofReport);
  // The stored draft has to equal the returned one, since later changes are found by comparing
  // with it.
  expect(selected?.draft).toEqual(drafted.draft);
  // What was recorded since makes the draft old until it is made anew.
  const told = async () => {
    const { attention, next } = await owner.call('teknokent.raporlar', { companyId });
    return [attention.filter((text) => text.includes('Giderler')).length, next[0]];
  };
  const upload = '1 taslağı portala yükleyip gönderim kaydını girin.';
  expect(await told()).toEqual([0, upload]);
  // The expense is dated in the drafted month, so the kept draft no longer fits.
  expense(900_000_00, { expenseDate: '2025-03-20' });
  expect(await told()).toEqual([1, expect.stringContaining('taslağını yeniden hazırlayın')]);
  const file = join(core.shell.documentsDir, 'taslak.csv');
  // Two choices are queued because the draft is saved twice, once while it is outdated and once
  // after it was made anew.
  core.shell.picks.push([file], [file]);
  // An outdated draft can still be saved to a file, but the answer carries the reason.
  expect((await owner.call('teknokent.taslakIndir', ofReport)).outdated).toContain('kayıtlar değişti');
  const { version } = drafted.report;
  const again = await owner.call('teknokent.raporTaslak', { ...ofReport, version });
  expect(await told()).toEqual([0, upload]);
  expect(await owner.call('teknokent.taslakIndir', ofReport)).toMatchObject({
    fileName: 'taslak.csv',
    outdated: null,
  });
  // The file begins with a byte order mark, by which spreadsheet programs recognise UTF-8, and
  // must hold the second draft, not the first.
  expect(readFileSync(file, 'utf8')).toBe(`\uFEFF${again.csv}`);

  // Five days before the due date the scan creates one alert; the second run finds it and creates
  // none.
  const scan = () => scanZoneReports(systemContext(core.database.db, TEST_TIME), '2025-04-15').created;
  expect([scan(), scan()]).toEqual([1, 0]);
  const sent = await owner.call('teknokent.raporOlay', {
    ...ofReport,
    version: again.report.version,
    kind: 'gonderim',
    eventDate: '2025-04-18',
    portalRef: 'P-1',
  });
  expect(sent.report.reportStatus).toBe('gonderildi');
  // The manager company has to hear of a correction, but not of how the project went on.
  await happens(registration, 'kapanis', '2025-06-30');
  expect((await told())[0]).toBe(0);
  expense(50_00, { expenseDate: '2025-03-21' });
  // A late expense of the reported month does call for a correction, even though the report was
  // sent.
  expect(await told()).toEqual([1, expect.stringContaining('taslağını yeniden hazırlayın')]);
  await setStatus('rapor', sent.report);
  // The archived report makes room for another of the same period, which in turn keeps the first
  // from coming back.
  await owner.call('teknokent.raporOlustur', period);
  await expect(
    setStatus('rapor', { ...sent.report, version: sent.report.version + 1 }, 'aktif'),
  ).rejects.toThrow('etkin bir rapor kaydı var');
});

test('a project that had left the zone is in a later report only with what it still did', async () => {
  const { owner, companyId, accepted, happens, revenue } = await technopark();
  const { registration } = await accepted();
  // The project leaves on the last day of February, just before the reported month begins.
  await happens(registration, 'cikis', '2025-02-28');
  const { id: templateId } = await owner.call('teknokent.sablonKaydet', TEMPLATE);
  const days = { periodFrom: '2025-03-01', periodTo: '2025-03-31' };
  const { id: reportId } = await owner.call('teknokent.raporOlustur', { companyId, templateId, ...days });
  // The versions 1 and 2 follow from the drafting itself, as each new draft raises the version of
  // the report by one.
  const projects = async (version: number) => {
    const { draft } = await owner.call('teknokent.raporTaslak', { companyId, reportId, version });
    return draft.sections.find(({ key }) => key === 'projeler')?.rows.length;
  };
  expect(await projects(1)).toBe(0);
  revenue(1_000_00);
  // A revenue in March brings the project back into the report, because the zone would otherwise
  // see income without its project.
  expect(await projects(2)).toBe(1);
});

test('a project that was put away once it was over is missed in the report of its last year', async () => {
  const { owner, companyId, project, accepted } = await technopark();
  await accepted();
  const { id, version } = project;
  // The project is archived with its registration still in place, so the report can notice that
  // something is lacking.
  const away = { companyId, target: 'proje', id, version, status: 'arsiv', reason: 'Bitti' } as const;
  await owner.call('destek.durumDegistir', away);
  const { id: templateId } = await owner.call('teknokent.sablonKaydet', TEMPLATE);
  const missed = async (year: number) => {
    const days = { periodFrom: `${year}-01-01`, periodTo: `${year}-12-31` };
    const { id: reportId } = await owner.call('teknokent.raporOlustur', { companyId, templateId, ...days });
    const { draft } = await owner.call('teknokent.raporTaslak', { companyId, reportId, version: 1 });
    return draft.warnings.some((text) => text.startsWith('P-1: proje arşivde'));
  };
  // The planned term ends with 2025, so the archived project is missed in that year's report and
  // not in the one for 2026.
  expect([await missed(2025), await missed(2026)]).toEqual([true, false]);
});

test('of a project that moved within the period each zone’s report has its own time there', async () => {
  const { owner, companyId, projectId, accepted, happens, setStatus, revenue } = await technopark();
  const { registration } = await accepted();
  // The new zone accepts the project before it has left the old one.
  for (const day of ['2025-03-10', '2025-03-14']) {
    revenue(1_000_00, { revenueDate: day, documentNo: day });
    const work = {
      companyId,
      projectId,
      personRef: 'P1',
      workDate: day,
      minutes: day.endsWith('10') ? 60 : 120,
    };
    // One hour on 10 March and two on 14 March, each day with an invoice named after it, make it
    // visible which zone's report took which day.
    await owner.call('destek.zamanKaydet', work);
  }
  const left = await happens(registration, 'cikis', '2025-03-15');
  await setStatus('kabul', left.registration);
  // No start date is given, so the acceptance on 12 March decides when the new stay begins.
  const zone = { companyId, projectId, zoneName: 'ODTÜ Teknokent', managerCompany: 'Teknokent A.Ş.' };
  const moved = await owner.call('teknokent.kabulKaydet', zone);
  const applied = await happens(moved, 'basvuru', '2025-03-01');
  await happens(applied.registration, 'kabul', '2025-03-12');
  const days = { periodFrom: '2025-03-01', periodTo: '2025-03-31' };
  // Builds a template, a report and a draft for one zone over the whole month and returns the
  // number of projects, the hours and the invoice numbers.
  const reported = async (zoneName: string) => {
    const { id: templateId } = await owner.call('teknokent.sablonKaydet', { ...TEMPLATE, zoneName });
    const { id: reportId } = await owner.call('teknokent.raporOlustur', { companyId, templateId, ...days });
    const { draft } = await owner.call('teknokent.raporTaslak', { companyId, reportId, version: 1 });
    const rowsOf = (key: string) => draft.sections.find((section) => section.key === key)?.rows ?? [];
    return [
      rowsOf('projeler').length,
      rowsOf('personel').map(({ c3 }) => c3),
      rowsOf('gelirler').map(({ c4 }) => c4),
    ];
  };
  expect(await reported('Bilişim Vadisi')).toEqual([1, ['1,00'], ['2025-03-10']]);
  // Both registrations cover 14 March, as the exit is on the 15th. From the acceptance on, the day
  // belongs to the new zone alone, so nothing is reported twice.
  expect(await reported('ODTÜ Teknokent')).toEqual([1, ['2,00'], ['2025-03-14']]);
});

test('a zone’s report names support staff whose days belong to no project', async () => {
  const { owner, companyId, accepted } = await technopark();
  await accepted();
  const work = { workDate: '2025-03-10', category: 'merkez_ici', minutes: 480 } as const;
  // Only D-1 fits: D-2 is support staff under another pathway, and D-3 has the right pathway but a
  // role outside the scope.
  for (const [personRef, pathway, role] of [
    ['D-1', '4691', 'destek_personeli'],
    ['D-2', '5746', 'destek_personeli'],
    ['D-3', '4691', 'kapsam_disi'],
  ] as const) {
    const { id } = await owner.call('argeBordro.personelKaydet', { companyId, personRef, pathway });
    const ofPerson = { companyId, personnelId: id };
    await owner.call('argeBordro.durumKaydet', { ...ofPerson, validFrom: '2025-01-01', role });
    await owner.call('argeBordro.gunKaydet', { ...ofPerson, ...work });
  }
  const { id: templateId } = await owner.call('teknokent.sablonKaydet', TEMPLATE);
  const days = { periodFrom: '2025-03-01', periodTo: '2025-03-31' };
  const { id: reportId } = await owner.call('teknokent.raporOlustur', { companyId, templateId, ...days });
  const { draft } = await owner.call('teknokent.raporTaslak', { companyId, reportId, version: 1 });
  // The column for the project stays empty, since the day was recorded for none, and 480 minutes
  // show as 8,00 hours.
  expect(draft.sections.find(({ key }) => key === 'personel')?.rows).toEqual([
    { c0: 'D-1', c1: 'Destek personeli', c2: '', c3: '8,00' },
  ]);
});

test('archiving a template takes the right to archive', async () => {
  const { core, owner } = await technopark();
  const template = await owner.call('teknokent.sablonKaydet', TEMPLATE);
  await expect(owner.call('teknokent.sablonKaydet', TEMPLATE)).rejects.toThrow('etkin bir şablon zaten var');
  // The clerk may create and edit but has no right to archive. The save could otherwise be used to
  // archive by merely sending another status.
  const clerk = await core.signedIn('personel', { permissions: ['read', 'create', 'edit'] });
  await expect(clerk.call('teknokent.sablonKaydet', { ...template, status: 'arsiv' })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  const archived = await owner.call('teknokent.sablonKaydet', { ...template, status: 'arsiv' });
  // The owner may archive and bring back; the second save builds on the version that the archiving
  // returned.
  await owner.call('teknokent.sablonKaydet', { ...archived, status: 'aktif' });
});
