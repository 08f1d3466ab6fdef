/*
 * Runs the advanced ratio views, the income plan and the evaluations on small trial balances and
 * compares the results with amounts that can be worked out by hand. testTwoYears supplies a
 * company with two analysed years, the second ending on 31 December 2025; testAnalyses lets a test
 * bring balances of its own, written as account, debit and credit. Loans are entered after the
 * analysis, through calls or straight into the tables, so debt service has to be read anew when a
 * view is asked for. Fields ending in Minor count kuruş: 50_000_00 is 50.000 ₺.
 */
import { expect, test } from 'vitest';
import {
  GENEL_DEGERLENDIRME_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { banks, installments, payments, products } from '../../db/schema/index.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { FIRST_YEAR, SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';
import { debtServiceTrace } from './debt-service.ts';

const valuesOf = (figures: readonly (FigureDto | null | undefined)[]) => figures.map((one) => one?.value);

test('DuPont multiplies up to the stored return on equity, and both bridges add up to its change', async () => {
  const { owner, runId } = await testTwoYears();
  const { dupont, workingCapital, ratios } = await owner.call('analizGelismis.oranlar', { runId });
  const stored = (await owner.call('analiz.oranlar', { runId })).ratios.find(({ code }) => code === 'ROE');
  expect(valuesOf([dupont.current3.roe, dupont.current5.roe, stored?.value])).toEqual([
    '0.130435',
    '0.130435',
    '0.130435',
  ]);
  // The first three factors are the net margin taken apart: 0,8 × 0,416667 × 0,12 = 0,04. Times
  // 1,086957 and 3 that gives the 0,130435 above.
  expect(valuesOf(dupont.current5.factors.map(({ value }) => value))).toEqual([
    '0.8',
    '0.416667',
    '0.12',
    '1.086957',
    '3',
  ]);
  // 0,09 × 1,25 × 2 becomes 0,04 × 1,086957 × 3, factor by factor.
  expect(valuesOf(dupont.bridge3?.steps.map(({ effect }) => effect) ?? [])).toEqual([
    '-0.125',
    '-0.013043',
    '0.043478',
  ]);
  // A factor's effect is its change times the new values of the factors before it and the old
  // values of those after it. The first three, 0,015 − 0,106667 − 0,033333, make up the −0,125 of
  // the margin in the shorter bridge; the last two are the same in both. Together they give
  // −0,094565, the fall from 0,225 to 0,130435.
  expect(valuesOf(dupont.bridge5?.steps.map(({ effect }) => effect) ?? [])).toEqual([
    '0.015',
    '-0.106667',
    '-0.033333',
    '-0.013043',
    '0.043478',
  ]);
  expect(dupont.comments[1]).toBe(
    'ROE önceki döneme göre 9,5 puan geriledi; en büyük etki net kâr marjı bileşeninden geldi (−12,5 puan).',
  );

  const added = workingCapital.items.filter(({ reused }) => !reused);
  expect(valuesOf(added.map(({ value }) => value))).toEqual(['605000', '4109.59', '3013.7', '3013.7']);
  expect(added[0]?.change?.value).toBe('475000');
  // A tax rate that falls from 25 % to 20 % is no weakness.
  expect(ratios.find(({ code }) => code === 'EFEKTIF_VERGI')).toMatchObject({
    prevValue: '0.25',
    band: null,
  });
});

test('a half year counts its own days, and negative equity has no DuPont', async () => {
  const { owner, run } = await testAnalyses();
  const { id: runId } = await run(
    2025,
    [
      ['120', '400000'],
      ['320', '', '450000'],
      ['580', '150000'],
      ['600', '', '1000000'],
      ['621', '900000'],
    ],
    6,
  );
  // Six months count as 182,5 days. Receivables of 45 days would be 1.000.000 × 45 / 182,5 =
  // 246.575,34, so 153.424,66 of the 400.000 are too much. Over 365 days the excess would come out
  // as 276.712,33.
  const { evidence } = await owner.call('analiz.oranBilgi', { code: 'DSO', runId });
  expect(evidence).toMatchObject({ hedef: '45', hedef_fark: '153.424,66 ₺' });
  // Equity is the carried loss of −150.000 plus the profit of 100.000, so −50.000, and a return on
  // that would mean nothing.
  const { dupont } = await owner.call('analizGelismis.oranlar', { runId });
  expect(dupont.current3).toMatchObject({
    available: false,
    reason: expect.stringMatching(/^Özkaynak sıfır veya negatif/),
  });
});

// Two kinds of gap are kept apart: a value that the amounts themselves rule out, and one that
// lacks data somebody could still enter. The first must not turn up as an open request.
test('what negative equity or a sold vehicle allows no value for isn’t awaited from anybody', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // Equity is 10 − 110 = −100 here and −120 after the next year's loss of 20.
  const opening: TestBalance[] = [
    ['102', '50'],
    ['254', '100'],
    ['257', '', '60'],
    ['320', '', '190'],
    ['500', '', '10'],
    ['580', '110'],
  ];
  await run(2024, opening);
  // Accounts 254 and 257 are gone, so the accumulated 60 no longer tells how much was written off
  // during the year, and figures built on that depreciation have no value.
  const { id: runId } = await run(2025, [
    ['102', '70'],
    ['320', '', '190'],
    ['500', '', '10'],
    ['580', '110'],
    ['600', '', '90'],
    ['621', '110'],
  ]);
  const { debtService } = await owner.call('analizGelismis.borcNakit', { runId });
  expect(debtService.ebitda).toMatchObject({
    notCalculable: true,
    note: expect.stringContaining('satılan veya kayıttan çıkarılan kıymetler'),
  });
  const { variables } = await owner.call('analiz.beneish', { runId });
  expect(variables.find(({ code }) => code === 'DEPI')?.reason).toContain('satılan');
  const { scenarios } = await owner.call('analizGelismis.stres', { runId });
  const ebitda = scenarios.flatMap(({ metrics }) => metrics.filter(({ code }) => code === 'FAVOK'));
  // A set with the single value true proves that both sides of every scenario are marked, and also
  // that there was an EBITDA metric at all, since an empty list would fail.
  expect(new Set(ebitda.flatMap(({ before, after }) => [before.notCalculable, after.notCalculable]))).toEqual(
    new Set([true]),
  );

  const params = { sirket: companyId, calistirma: runId };
  expect(await reportText(owner, ORANLAR_REPORT_CODE, params)).toContain(
    'Borç / Özkaynak Oranı Hesaplanamaz',
  );
  // The first year has no sales, so their growth lacks data and is counted. The debt to equity
  // ratio, ruled out by negative equity, isn't.
  const { degerlendirme } = await owner.call('degerlendirme.getir', { code: ORANLAR_REPORT_CODE, params });
  expect(degerlendirme?.dikkat.at(-1)?.metin).toBe('1 oran hesaplanamadı (veri eksik): Satış Büyümesi.');
});

test('what was lent to a sister company is told apart from what the free cash flow lacks for investments', async () => {
  const { owner, run } = await testAnalyses();
  await run(2024, FIRST_YEAR);
  // The 30.000 lent are booked on account 133, and cash is set to 20.000. Free cash flow is
  // −480.000 with the loan and −450.000 without it; the comment has to name the second figure.
  const lent = SECOND_YEAR.map((line): TestBalance => (line[0] === '102' ? ['102', '20000'] : line));
  const { id: runId } = await run(2025, [...lent, ['133', '30000']]);
  const { freeCashflow, comments } = (await owner.call('analizGelismis.borcNakit', { runId })).cashQuality;
  expect([freeCashflow.value, comments.join()]).toEqual([
    '-480000',
    expect.stringContaining('o olmadan −450.000,00 ₺'),
  ]);
});

// No loan is recorded, yet the balance sheet shows 480.000 of financial debt. Treating that as
// nothing due would flatter the coverage, so the ratio has no value and its note names the debt.
test('without instalments the coverage of debt service is missing with its reason; profit that used cash is a warning', async () => {
  const { owner, companyId, runId } = await testTwoYears();
  const { debtService, cashQuality } = await owner.call('analizGelismis.borcNakit', { runId });
  expect(debtService.ebitda.value).toBe('230000');
  expect(debtService.dscr.value).toMatchObject({
    value: null,
    note: expect.stringContaining('480.000,00 ₺ mali borç var'),
  });
  expect(cashQuality.warnings).toContainEqual(expect.stringMatching(/^Dönem kârlı olduğu hâlde/));
  const params = { sirket: companyId, calistirma: runId };
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: GENEL_DEGERLENDIRME_REPORT_CODE,
    params,
  });
  expect(degerlendirme?.dikkat.filter(({ metin }) => metin.startsWith('Dönem kârlı'))).toHaveLength(1);
});

test('a refinanced loan is due only as far as it was paid', async () => {
  const { owner, companyId, runId, core } = await testTwoYears();
  const repo = systemContext(core.database.db, TEST_TIME);
  const bankId = saveWithHistory(banks, { name: 'Ziraat Bankası', shortName: 'Ziraat' }, repo).id;
  // Builds a loan with two instalments of 50.000, in March and April 2026. firstPaidMinor is
  // entered as paid on the first, nothing on the second.
  const loan = (status: 'aktif' | 'kapali', firstPaidMinor: number, closedFrom?: string) => {
    const fields = { companyId, bankId, productType: 'Taksitli kredi', currency: 'TRY', status, closedFrom };
    const productId = saveWithHistory(products, fields, repo).id;
    for (const [index, dueDate] of ['2026-03-15', '2026-04-15'].entries()) {
      const paidMinor = index ? 0 : firstPaidMinor;
      const amounts = {
        totalMinor: 50_000_00,
        principalMinor: 40_000_00,
        interestMinor: 10_000_00,
        paidMinor,
      };
      saveWithHistory(installments, { productId, seqNo: index + 1, dueDate, ...amounts }, repo);
    }
    return productId;
  };
  // The closed loan counts with the 15.000 that were paid on it, the active one with both its
  // instalments, 100.000.
  loan('kapali', 15_000_00);
  loan('aktif', 0);
  // Both were repaid before the period ended; the second one's card was left open.
  loan('kapali', 50_000_00, '2025-12-20');
  const productId = loan('aktif', 50_000_00);
  const paid = {
    companyId,
    bankId,
    productId,
    currency: 'TRY',
    paidDate: '2025-12-20',
    amountMinor: 50_000_00,
  };
  // Both instalments get a payment dated before the period ends and so ask for nothing afterwards.
  // The payments decide this: the second row itself still says that nothing was paid.
  for (const { id } of listInstallments(core.database.db, { productIds: [productId] }))
    saveWithHistory(payments, { ...paid, installmentId: id }, repo);
  const { debtService } = await owner.call('analizGelismis.borcNakit', { runId });
  // EBITDA of 230.000 over 15.000 + 100.000 = 115.000. Counting either of the repaid loans would
  // lower the result.
  expect(debtService.dscr.value.value).toBe('2');
  // March holds the principal of 40.000 of the active loan. How the 15.000 split into principal
  // and interest isn't known, which makes the month partial.
  expect(debtService.months[2]?.principal).toMatchObject({ value: '40000', status: 'kismi' });
});

test('what a loan owed too late at the period’s end is told, though it was repaid and closed since', async () => {
  const { owner, companyId, runId, core } = await testTwoYears();
  const repo = systemContext(core.database.db, TEST_TIME);
  const bankId = saveWithHistory(banks, { name: 'Ziraat Bankası', shortName: 'Ziraat' }, repo).id;
  const loan = {
    companyId,
    bankId,
    productType: 'Taksitli kredi',
    currency: 'TRY',
    status: 'kapali',
  } as const;
  const productId = saveWithHistory(products, { ...loan, closedFrom: '2026-02-10' }, repo).id;
  const due = { productId, seqNo: 1, dueDate: '2025-11-15', totalMinor: 70_000_00, paidMinor: 70_000_00 };
  const installmentId = saveWithHistory(installments, due, repo).id;
  const paid = { companyId, bankId, productId, installmentId, currency: 'TRY', amountMinor: 70_000_00 };
  // The row says paid in full and the loan is closed, but the money came on 9 February. On 31
  // December the 70.000 were still open, and the payment's date shows it.
  saveWithHistory(payments, { ...paid, paidDate: '2026-02-09' }, repo);
  const { debtService } = await owner.call('analizGelismis.borcNakit', { runId });
  expect(debtService.dscr.value.note).toContain('70.000,00');
});

test.each([
  ['the same bank', 50_000_00],
  ['another bank', 200_000_00],
])('of a loan that is repaid on the day on which %s lends anew %i are debt service', async (lender, owed) => {
  const { owner, companyId, runId } = await testTwoYears();
  const bank = async (name: string) => (await owner.call('banks.create', { name, shortName: name })).id;
  const bankId = await bank('Ziraat');
  const loan = { companyId, bankId, productType: 'Spot kredi', currency: 'TRY', interestRate: '0' };
  const { id: productId } = await owner.call('products.create', {
    ...loan,
    usedAmountMinor: 200_000_00,
    usedDate: '2025-10-15',
    maturityDate: '2026-01-15',
  });
  const paid = { companyId, productId, sourceVersion: 1, amountMinor: 200_000_00, paidDate: '2026-01-15' };
  await owner.call('payments.pay', paid);
  const next = await owner.call('products.create', {
    ...loan,
    bankId: lender === 'the same bank' ? bankId : await bank('Akbank'),
    productType: 'Taksitli ticari kredi',
    installmentFrequency: 'aylik',
    usedAmountMinor: 150_000_00,
    usedDate: '2026-01-15',
  });
  const lines = ['2026-02-16', '2026-03-16'].map((dueDate) => ({ dueDate, totalMinor: 80_000_00 }));
  await owner.call('installments.replacePlan', { companyId, productId: next.id, productVersion: 1, lines });
  const { months } = (await owner.call('analizGelismis.borcNakit', { runId })).debtService;
  expect(months.slice(0, 3).map(({ total }) => Number(total.value) * 100)).toEqual([
    owed,
    80_000_00,
    80_000_00,
  ]);
  const plan = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
  // The income plan is a second view of the same January and must arrive at the same amount.
  expect(Number(plan.months[0]?.payment.value) * 100).toBe(owed);
});

test('a loan that is turned into instalments when it is due pays the interest of its first term in the debt service, too', async () => {
  const { core, owner, companyId, runId } = await testTwoYears();
  const { id: bankId } = await owner.call('banks.create', { name: 'Ziraat', shortName: 'Ziraat' });
  const loan = {
    companyId,
    bankId,
    currency: 'TRY',
    usedAmountMinor: 360_000_00,
    usedDate: '2025-10-22',
    interestStartDate: '2025-10-22',
    interestRate: '0.5',
    ratePeriod: 'yillik',
    dayBasis: 360,
  } as const;
  const spot = { ...loan, productType: 'Spot kredi', maturityDate: '2026-01-20' };
  const { id, version } = await owner.call('products.create', spot);
  // The clock moves to the due date before the loan is changed, so that its first term has run out
  // when it becomes an instalment loan.
  core.setNow('2026-01-20T09:00:00.000Z');
  const plan = { productType: 'Taksitli ticari kredi', installmentFrequency: 'aylik' } as const;
  // With id and version this changes the loan in place instead of adding another. January then
  // asks for 45.000 of interest, while the 360.000 themselves move into the new plan.
  const turned = { ...loan, ...plan, id, version, maturityDate: '2026-03-16' };
  const { version: productVersion } = await owner.call('products.update', turned);
  const lines = ['2026-02-16', '2026-03-16'].map((dueDate) => ({ dueDate, totalMinor: 190_000_00 }));
  await owner.call('installments.replacePlan', { companyId, productId: id, productVersion, lines });
  const { months } = (await owner.call('analizGelismis.borcNakit', { runId })).debtService;
  // Ninety days of half the loan a year.
  expect(months.slice(0, 3).map(({ total }) => total.value)).toEqual(['45000', '190000', '190000']);
});

test('no month of the income plan is free of loans while the books owe them and none is recorded', async () => {
  const { owner, companyId } = await testTwoYears();
  const { months, paymentNote } = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
  // An empty loan list doesn't prove that nothing is due: the month is partial, and the note names
  // the 480.000 in the books.
  expect([months[0]?.payment.status, paymentNote]).toEqual(['kismi', expect.stringContaining('480.000,00')]);
});

test('a loan that is repaid at once is debt service, too, with its interest', async () => {
  const { owner, companyId, runId, core } = await testTwoYears();
  const repo = systemContext(core.database.db, TEST_TIME);
  const bankId = saveWithHistory(banks, { name: 'Ziraat Bankası', shortName: 'Ziraat' }, repo).id;
  // The loan has a balance and an end date but no rate, so its principal is known and its interest
  // isn't.
  const spot = {
    companyId,
    bankId,
    productType: 'Spot kredi',
    cashNoncash: 'nakit',
    currency: 'TRY',
    currentRiskMinor: 400_000_00,
    maturityDate: '2026-06-10',
  } as const;
  const { id, version } = saveWithHistory(products, spot, repo);
  const service = async () => (await owner.call('analizGelismis.borcNakit', { runId })).debtService;
  const ratio = async () => (await service()).dscr.value;
  const load = async () => {
    const { months } = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
    return [months[5]?.payment.value, months[5]?.payment.status];
  };
  const trace = () => JSON.stringify(debtServiceTrace(core.database.db, companyId, '2025-12-31', 12));
  const withoutTerms = trace();
  expect(await ratio()).toMatchObject({
    value: null,
    note: expect.stringContaining('Ziraat · Spot kredi faiz koşulları'),
  });
  expect((await service()).months[5]?.total).toMatchObject({ value: '400000', status: 'kismi' });
  expect(await load()).toEqual(['400000', 'kismi']);
  // 180 days at 30 % are 60.000.
  const terms = {
    interestRate: '0.3',
    ratePeriod: 'yillik',
    dayBasis: 360,
    interestStartDate: '2025-12-12',
  } as const;
  saveWithHistory(products, { id, version, ...terms }, repo);
  // 230.000 over 400.000 + 60.000. The interest is worked out from the loan's terms, hence an
  // estimate.
  expect(await ratio()).toMatchObject({ value: '0.5', status: 'tahmini' });
  expect(await load()).toEqual(['460000', 'tahmini']);
  // The trace has to react to the interest terms, or a comparison of traces would miss that the
  // debt service changed.
  expect(trace()).not.toBe(withoutTerms);
  // Overdue, it stays in its month. A credit without an end pays for the thirty days of June 3.000.
  core.setNow('2026-07-20T09:00:00.000Z');
  // Dropping maturityDate makes this a credit without an end: 90.000 × 0,4 × 30 / 360 = 3.000 on
  // top of June's 460.000.
  const { maturityDate: _, ...endless } = { ...spot, ...terms, productType: 'Rotatif kredi' };
  saveWithHistory(
    products,
    { ...endless, currentRiskMinor: 90_000_00, usedDate: '2026-01-02', interestRate: '0.4' },
    repo,
  );
  expect(await load()).toEqual(['463000', 'tahmini']);
});

test.each([
  [12, true],
  [6, false],
])('a profit above that of %i months is a rise: %s', async (months, rose) => {
  const { owner, run } = await testAnalyses();
  // The accounts balance for any profit and cash, because stock takes what is left of the capital
  // of 500 plus the profit. Cash falls from 210 to 190 while profit goes from 70 to 110.
  const year = (profit: number, cash: number): TestBalance[] => [
    ['102', String(cash)],
    ['153', String(profit + 500 - cash)],
    ['500', '', '500'],
    ['600', '', String(profit + 300)],
    ['621', '300'],
  ];
  // A profit of 70 in twelve months is below 110, so there is a rise. Made in six months it stands
  // for 140 a year, and 110 is no rise.
  await run(2024, year(70, 210), months);
  const { id: runId } = await run(2025, year(110, 190));
  const { warnings } = (await owner.call('analizGelismis.borcNakit', { runId })).cashQuality;
  expect(warnings.some((text) => text.includes('önceki döneme göre arttı'))).toBe(rose);
});

test("a ratio is compared with the latest active entry that isn't of a later year", async () => {
  const { owner, companyId, runId } = await testTwoYears();
  const fields = { companyId, metricCode: 'DSO', source: 'Oda raporu' };
  const add = (year: number, values: object) =>
    owner.call('analizGelismis.sektorEkle', { ...fields, year, ...values });
  const compared = async () =>
    (await owner.call('analizGelismis.sektor', { runId })).rows.map((row) => [
      row.year,
      row.difference.value,
      row.assessment,
    ]);
  // The run is of 2025 and its ratio is 175,2 days. The entry of 2026 is of a later year and drops
  // out; of the other two, 2024 is the latest. Its median of 60 goes before its average of 300:
  // 175,2 − 60 = 115,2.
  await add(2023, { average: '200' });
  await add(2026, { median: '10' });
  const { id, version } = await add(2024, { median: '60', average: '300' });
  expect(await compared()).toEqual([[2024, '115.2', 'olumsuz']]);

  await owner.call('analizGelismis.sektorDurum', {
    companyId,
    id,
    version,
    status: 'arsiv',
    reason: 'Eski rapor',
  });
  // With 2024 archived the entry of 2023 is next: 175,2 − 200 = −24,8, and collecting faster than
  // the sector is judged favourable.
  expect(await compared()).toEqual([[2023, '-24.8', 'olumlu']]);
  const update = (seen: number) =>
    owner.call('analizGelismis.sektorGuncelle', { ...fields, year: 2024, id, version: seen });
  // Archiving raised the version by one. The old number is a conflict; the new one gets past that
  // check and is refused because the entry is archived.
  await expect(update(version)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(update(version + 1)).rejects.toThrow('Arşivdeki sektör kaydı düzenlenemez');
  await expect(add(2025, { lowerQuartile: '0.3', upperQuartile: '0.2' })).rejects.toThrow(
    'Alt çeyrek üst çeyrekten büyük olamaz.',
  );
  await expect(add(2025, { source: ' a ' })).rejects.toThrow('kaynaksız sektör verisi');
});

test('very late payment is critical in the evaluations of ratios, health and the whole', async () => {
  const { owner, companyId, runId } = await testTwoYears();
  // Three reports have to judge the same ratio alike. Passing code as the message tells which of
  // them failed.
  for (const code of [ORANLAR_REPORT_CODE, SAGLIK_SKORU_REPORT_CODE, GENEL_DEGERLENDIRME_REPORT_CODE]) {
    const { degerlendirme } = await owner.call('degerlendirme.getir', {
      code,
      params: { sirket: companyId, calistirma: runId },
    });
    expect(degerlendirme?.dikkat.find(({ hedef }) => hedef?.satir === 'DPO')?.oncelik, code).toBe('kritik');
  }
  const { risks } = await owner.call('analiz.degerlendirme', { runId });
  expect(risks).toContainEqual(expect.stringMatching(/^Borç Ödeme Süresi/));
});

test('the health report awaits nothing where the amounts allow no value', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // Equity is 10 − 60 = −50 and there is no long-term debt, so ratios over equity or permanent
  // capital can't have a value. Sales are absent as well, but those could still be entered, so the
  // net margin is awaited.
  const { id } = await run(2025, [
    ['102', '40'],
    ['320', '', '90'],
    ['500', '', '10'],
    ['580', '60'],
  ]);
  const text = await reportText(owner, SAGLIK_SKORU_REPORT_CODE, { sirket: companyId, calistirma: id });
  expect(text).toMatch(/Duran Varlık \/ Devamlı Sermaye Oranı Hesaplanamaz/);
  expect(text).toMatch(/Özkaynak Kârlılığı \(ROE\) Hesaplanamaz/);
  expect(text).toMatch(/Net Kâr Marjı Bilgi bekleniyor/);
  // Two of its ratios are critical, so neither weighs most.
  expect(text).toContain('Likidite puanını aşağı çeken oranlardan biri');
});
