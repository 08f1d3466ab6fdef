/*
 * Checks the company summary from end to end: the tests enter balances and records through the
 * same calls that a user's screen makes, then read the summary, its reports and the screens that
 * should agree with it. Most expected values follow from the small round numbers entered in the
 * test, so a changed rule shows up as a changed amount or status. Where the clock matters, dates
 * are taken from the test time or the clock is moved by hand.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { GENEL_OZET_REPORT_CODE, SAGLIK_SKORU_REPORT_CODE } from '#shared/rapor/codes.ts';
import { incentiveCertificates } from '../../db/schema/index.ts';
import { ekleVadeTakvimiSatiri } from '../../db/stores/takvim/tax-calendar.ts';
import { createBuildContext } from '../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../rapor/definitions/registry.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { FIRST_YEAR, SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';

// Walks through a whole summary: the ranking, the diagnosis by area, the treatment plan and the
// glance figures.
test('a weak year gives ranked findings with what they cost, their causes and a step for each', async () => {
  const { owner, runId } = await testTwoYears();
  const { findings, findingCount, diagnosis, treatment, glance } = await owner.call('ozet.getir', { runId });
  // The list is cut at ten while the count goes on past it, which shows that the count is taken
  // before the cut.
  expect(findings).toHaveLength(10);
  expect(findingCount).toBeGreaterThan(10);
  // 175,2 days against the band's edge of 120, at 1.500.000 / 365 a day.
  expect(findings.find(({ id }) => id === 'oran:DSO')).toMatchObject({
    id: 'oran:DSO',
    severity: 'kritik',
    moneyImpact: { value: '230137.04' },
    screenParams: { satir: 'DSO' },
  });
  expect(findings.find(({ id }) => id === 'oran:DPO')?.severity).toBe('kritik');

  const area = (code: string) => diagnosis.find((one) => one.area === code);
  // A cause must name both amounts, the earlier and the present one, and not just say that
  // receivables grew.
  expect(area('faaliyet')?.causes.map(({ text }) => text)).toContainEqual(
    expect.stringContaining('200.000,00 ₺ iken 720.000,00 ₺ oldu'),
  );
  // This test enters no bank limit, so the bank area waits for information instead of being judged
  // good or bad.
  expect([area('faaliyet')?.status, area('vergi')?.status, area('banka')?.status]).toEqual([
    'sorunlu',
    'izlenmeli',
    'bilgi_bekleniyor',
  ]);
  expect(area('vergi')?.findingIds).toContainEqual(expect.stringMatching(/^vergi:/));
  // Comparing the whole list proves two things at once: payables have exactly one step, and it is
  // due in 30 days.
  expect(treatment.filter(({ solves }) => solves.includes('oran:DPO')).map(({ horizon }) => horizon)).toEqual(
    [30],
  );
  // The tone follows what the change means for the company, so a fall in net profit is 'olumsuz';
  // a figure without a judgement has null. The order of the three is checked as well.
  expect(glance.filter(({ code }) => code.startsWith('NET_')).map(({ code, tone }) => [code, tone])).toEqual([
    ['NET_SATIS', 'olumlu'],
    ['NET_KAR', 'olumsuz'],
    ['NET_BORC_FAVOK', null],
  ]);
  // Both years' results still await their closing entries.
  for (const resting of ['NET_KAR', 'OZKAYNAK']) {
    const value = glance.find(({ code }) => code === resting);
    expect([value?.figure.status, value?.previous?.status]).toEqual(['tahmini', 'tahmini']);
  }
  // The tilde marks an estimated amount in running text, in line with the 'tahmini' status checked
  // above. The area is searched as JSON because the sentence may stand in any of its parts.
  expect(JSON.stringify(area('karlilik'))).toContain('Dönem net kârı ~60.000,00 ₺');
  expect(JSON.stringify(area('karlilik'))).toContain('(önceki dönem ~90.000,00 ₺ net kâr');
});

// Covers a company whose losses have used up its capital, and the sentence on legal parameters
// that are still to be verified.
test('a company over its head in debt has steps for that too, and is told of the parameters that its tests used', async () => {
  const { owner, run } = await testAnalyses();
  await run(2024, FIRST_YEAR);
  // Equity is negative here: the year loses 800000 - 790000 - 120000 - 85000 = -195000, capital
  // less past losses is 100000 - 60000 = 40000, and together they give -155000.
  const { id: runId } = await run(2025, [
    ['100', '15000'],
    ['120', '210000'],
    ['153', '330000'],
    ['255', '90000'],
    ['300', '', '420000'],
    ['320', '', '380000'],
    ['500', '', '100000'],
    ['580', '60000'],
    ['600', '', '800000'],
    ['621', '790000'],
    ['632', '120000'],
    ['660', '85000'],
  ]);
  const { treatment, quality, findings } = await owner.call('ozet.getir', { runId });
  // The impact is the size of the negative equity, 155000 without its sign, and the finding must
  // rank first.
  expect(findings[0]).toMatchObject({
    id: 'uyum:TTK376',
    severity: 'kritik',
    moneyImpact: { value: '155000' },
  });
  // The first step answers the first finding, so the plan follows the urgency of the findings.
  expect(treatment[0]).toMatchObject({ solves: ['uyum:TTK376'], horizon: 30 });
  const solved = treatment.flatMap(({ solves }) => solves);
  // The capital loss is found by both the legal test and the tax risk signals; the plan must cover
  // both identifiers.
  expect(solved).toEqual(expect.arrayContaining(['uyum:TTK376', 'vergi:SERMAYE_KAYBI']));
  const { items } = await owner.call('uyum.testler', { runId });
  const refs = items.flatMap(({ parameterRefs }) => parameterRefs);
  // A set, because several tests may lean on the same parameter, and the summary counts each code
  // once.
  const open = new Set(refs.flatMap(({ code, status }) => (status === 'DOGRULANMALI' ? code : [])));
  expect(quality.unverifiedParameters).toMatch(new RegExp(`^Analizde ${open.size} yasal parametre`));
});

// Checks the cap on sources, then which tables of the report are not marked as commentary.
test('the summary names a few of many customers, and the report leaves out its advice on request', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  // Thirty accounts from 1200 to 1229 with 2000 each make 60000, which balances 50000 of capital
  // and 10000 of profit.
  const customers = Array.from({ length: 30 }, (_, index): TestBalance => [`${1200 + index}`, '2000']);
  const { id: runId } = await run(2025, [
    ...customers,
    ['500', '', '50000'],
    ['600', '', '100000'],
    ['621', '90000'],
  ]);
  const { findings } = await owner.call('ozet.getir', { runId });
  const sources = findings.find(({ id }) => id === 'oran:DSO')?.sources;
  // The 26 entries are 25 kept sources and one closing line that stands for the other 6, so the
  // finding had 31 behind it.
  expect([sources?.length, sources?.at(-1)?.label]).toEqual([26, '6 kaynak daha; tamamı ilgili ekrandadır']);

  const ctx = createBuildContext(core.database.db, owner.user, new Date(0), '1.0.0');
  const document = await reportRegistry
    .get(GENEL_OZET_REPORT_CODE)
    ?.build({ sirket: companyId, calistirma: runId }, ctx);
  // Diagnosis and treatment carry the 'yorum' tag and drop out here, as do paragraphs and
  // warnings, which are not tables.
  const headings = document?.sections.flatMap((section) =>
    section.type === 'table' && section.tag !== 'yorum' ? section.heading : [],
  );
  expect(headings).toEqual(['Veri durumu', 'Tek bakışta', 'En önemli bulgular']);
});

// Runs over two reports, because both word the same ratio and neither may call a profit below
// inflation a loss.
test('a positive return on equity below inflation is not called negative', async () => {
  const { owner, runId, companyId } = await testTwoYears();
  for (const code of ['analiz.oranlar', 'analiz.genel-degerlendirme']) {
    const text = await reportText(owner, code, { sirket: companyId, calistirma: runId });
    expect(text).toContain('Getiri enflasyonun altında');
    expect(text).not.toContain('Kârlılık negatif');
  }
});

// Covers the sum of what remains of the certificates, and the warning for one that ends on the day
// of the test.
test('what is left of the certificates and their ends stand in the summary', async () => {
  const { core, owner, companyId, firstRunId: runId } = await testTwoYears();
  // Minor units are hundredths, so the investment is 900.000 lira and the used part 50.000 lira.
  const certificate = {
    companyId,
    certificateNo: '512',
    investmentMinor: 900_000_00,
    endDate: localDateIso(new Date(TEST_TIME)),
    contributionRate: '0.400000',
    discountRate: '0.600000',
    usedContributionMinor: 50_000_00,
  };
  await owner.call('tesvik.certificateAdd', certificate);
  // Dollars are no part of a sum in lira.
  const { id } = await owner.call('tesvik.certificateAdd', {
    ...certificate,
    certificateNo: '513',
    endDate: null,
  });
  // The currency is set straight in the table, after the call has stored the certificate with the
  // same amounts as the first one.
  core.database.db
    .update(incentiveCertificates)
    .set({ currency: 'USD' })
    .where(eq(incentiveCertificates.id, id))
    .run();
  // Who wants no notices of them still reads the whole summary.
  const muted = { enabled: false, channelInapp: false, channelDesktop: false, version: null };
  // Muting a category stops its notices; the finding below must still appear, so the summary
  // cannot depend on what the user chose to hear.
  await owner.call('bildirim.tercihGuncelle', { ...muted, category: 'tesvik' });
  await core.yonetim.alerts.scan();
  const { glance, findings, treatment } = await owner.call('ozet.getir', { runId });
  // 900000 x 0.4 = 360000 of contribution, less the 50000 used, leaves 310000. Had the dollar
  // certificate been added, the sum would be twice that.
  expect(glance.find(({ code }) => code === 'KALAN_KATKI')?.figure.value).toBe('310000');
  const ending = findings.find(({ category }) => category === 'tesvik');
  // The end date is the test day itself, so 0 days are left and the title says that it ends today;
  // the certificate without an end date cannot give this finding.
  expect(ending).toMatchObject({
    title: '512: teşvik belgesi süresi bugün bitiyor',
    severity: 'yuksek',
    screen: 'tesvik-yasam',
    figure: { value: '0', unit: 'gun' },
  });
  expect(treatment.some(({ solves }) => solves.includes(ending?.id ?? ''))).toBe(true);
});

// Joins three records into one finding: a bank balance, a due date and a tax return.
test('a tax that the cash cannot pay is a gap in the cash plan', async () => {
  const { core, owner, companyId, firstRunId: runId } = await testTwoYears();
  const balanceDate = localDateIso(new Date(TEST_TIME));
  // The balance is 100 lira and the tax below is 150 lira, so the week of payment closes at -50.
  await owner.call('accountBalances.create', { companyId, balanceDate, currency: 'TRY', totalMinor: 100_00 });
  // The calendar row holds the due date but no amount, the return below holds the amount but no
  // date; the kind of tax and the period 2025-12 are what they have in common.
  ekleVadeTakvimiSatiri(core.database.db, {
    dueDate: '2026-01-26',
    taxType: 'Muhtasar',
    title: 'Muhtasar Beyannamesi',
    periodLabel: '2025-12',
    basis: null,
    note: null,
    fetchedAt: TEST_TIME,
  });
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'muhtasar',
    periodLabel: '2025-12',
    status: 'verildi',
    totals: { odenecekMinor: 150_00 },
  });
  const { diagnosis } = await owner.call('ozet.getir', { runId });
  // The identifier ends in the currency, so this also shows that the gap was found in lira.
  expect(diagnosis.find(({ area }) => area === 'nakit')?.findingIds).toContain('nakit:hafta:TRY');
});

// An outdated report still gives a figure, but one marked as partial, with the bank and the date
// in its note.
test('the use of a limit by an old report is partial, and its area says so', async () => {
  const { owner, companyId, firstRunId: runId } = await testTwoYears();
  const { id: bankId } = await owner.call('banks.create', { name: 'Deniz Bankası', shortName: 'Deniz' });
  // The use is 100 / 1000 = 0.1, as expected below.
  const amounts = { totalLimitMinor: 1_000_00, totalRiskMinor: 100_00 };
  await owner.call('bankLimits.create', {
    companyId,
    bankId,
    reportDate: '2025-06-10',
    currency: 'TRY',
    ...amounts,
  });
  const { glance, diagnosis } = await owner.call('ozet.getir', { runId });
  const note = 'Findeks verisi eski: Deniz 10.06.2025.';
  expect(glance.find(({ code }) => code === 'LIMIT_KULLANIM')?.figure).toMatchObject({
    value: '0.1',
    status: 'kismi',
    note,
  });
  // A low use is good even if its source is old: the status stays 'iyi' and the same note carries
  // the doubt.
  expect(diagnosis.find(({ area }) => area === 'banka')).toMatchObject({ status: 'iyi', note });
});

// The ratio of short-term debt should be told only if there are loans, on the summary, the
// findings list and the health score alike.
test('debts that are due soon are no finding of a company that owes no loan', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // Loans and trade debts always add up to 500 against assets of 900 and equity of 400, so the two
  // runs differ only in who is owed.
  const told = async (loans: string) => {
    const { id: runId } = await run(2025, [
      ['102', '900'],
      ['300', '', loans],
      ['320', '', String(500 - Number(loans))],
      ['500', '', '400'],
    ]);
    const { findings } = await owner.call('ozet.getir', { runId });
    const { items } = await owner.call('bulgu.liste', { sourceTypes: ['oran'] });
    const params = { sirket: companyId, calistirma: runId };
    const { degerlendirme } = await owner.call('degerlendirme.getir', {
      code: SAGLIK_SKORU_REPORT_CODE,
      params,
    });
    // One answer for each of the three places, in the order summary, findings list, health score
    // report.
    return [
      findings.some(({ id }) => id === 'oran:KV_BORC_PAYI'),
      items.some(({ sourceRef }) => sourceRef === 'analysis_findings:KV_BORC_PAYI'),
      JSON.stringify(degerlendirme).includes('Kısa Vadeli Borç Payı'),
    ];
  };
  // The runs go one after the other. The second must also clear the ratio that the first left in
  // the findings list, which is read without naming a run.
  expect([await told('200'), await told('0')]).toEqual([
    [true, true, true],
    [false, false, false],
  ]);
});

// Three screens read the same analysis, so all must lose their certainty together once newer data
// has arrived.
test('neither the summary, the home screen nor the findings are sure of an analysis while a newer trial balance awaits its own', async () => {
  const { core, owner, companyId, runId } = await testTwoYears();
  const period = (await owner.call('periods.list', { companyId })).find(({ year }) => year === 2025);
  const periodId = period?.id ?? '';
  const read = async () => {
    const { glance, quality } = await owner.call('ozet.getir', { runId });
    const { analysis } = await owner.call('genelbakis.ozet', { companyId });
    const { items } = await owner.call('bulgu.liste', { companyId, periodId, sourceTypes: ['oran'] });
    // Six values: the home screen's health, the figure in the findings list, three glance figures,
    // and how many estimate messages speak of a newer trial balance.
    return [
      analysis.items[0]?.health.status,
      items[0]?.figures[0]?.figure.status,
      ...['SAGLIK', 'CARI_ORAN', 'NIS'].map(
        (wanted) => glance.find(({ code }) => code === wanted)?.figure.status,
      ),
      quality.estimatedItems.filter((item) => item.includes('daha yeni bir mizan')).length,
    ];
  };
  expect(await read()).toEqual(['kesin', 'kesin', 'kesin', 'kesin', 'kesin', 0]);
  // The clock moves on before the entry, so that the new trial balance is later than the analysis.
  core.setNow('2026-02-02T09:00:00.000Z');
  // Enters the rows without running an analysis, and runId keeps pointing to the old run. Rows
  // with a debit alone have no third element, hence the empty default for credit.
  await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId,
    rows: SECOND_YEAR.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit })),
  });
  // The amounts entered are those of the second year again, so the loss of certainty comes from
  // the waiting trial balance and not from different numbers.
  expect(await read()).toEqual(['kismi', 'kismi', 'kismi', 'kismi', 'kismi', 1]);
  expect(await reportText(owner, 'analiz.oranlar', { sirket: companyId, calistirma: runId })).toContain(
    'daha yeni bir mizanı analizini bekliyor',
  );
});
