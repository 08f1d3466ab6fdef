/*
 * Checks that covenant breaches open and close as findings when analyses, covenants, loans or
 * periods change. Tests act through the owner's calls or run an analysis, then read open findings
 * straight from the database or the last measurement from the covenant list. Trial balance rows
 * hold account, debit and credit, in whole lira, while loan amounts are in kuruş. Each test builds
 * its own company, but the steps within one build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { findings } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import type { TestCore } from '../../testing/test-core.ts';
import { SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';

test('each run settles the breaches that it sees mended, though another covenant waits for its measure', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  // The third covenant, on debt service, has no loans to be measured with and never shows up in
  // the expected lists. It is there to prove that it doesn't keep the other two from closing.
  const covenant = (name: string, metricCode: string, operator: '>=' | '<=', threshold: string) =>
    owner.call('covenants.create', { companyId, name, metricCode, operator, threshold });
  await covenant('Likidite', 'CARI_ORAN', '>=', '1.5');
  await covenant('Vade yapısı', 'KV_FIN_BORC_PAYI', '<=', '0.5');
  await covenant('Borç servisi', 'DSCR', '>=', '1.2');
  const breachesAfter = async (cash: string, shortLoan: string, longLoan: string) => {
    await run(2025, [
      ['102', cash],
      ['300', '', shortLoan],
      ['400', '', longLoan],
    ]);
    return core.database.db
      .select()
      .from(findings)
      .all()
      .filter(({ sourceType, status }) => sourceType === 'kovenant' && status === 'acik')
      .map(({ title }) => title.split(':')[0]);
  };
  // 500 / 400 gives a current ratio of 1.25, below 1.5, and short loans are 400 of 500, or 0.8,
  // above 0.5: both are broken.
  expect(await breachesAfter('500', '400', '100')).toEqual(['Likidite', 'Vade yapısı']);
  // The same year is run again: 700 / 300 is about 2.33 and 300 of 700 about 0.43, so both
  // breaches must close.
  expect(await breachesAfter('700', '300', '400')).toEqual([]);
});

test('a limit on debt is breached once equity is negative, though the ratio has no value', async () => {
  const { owner, companyId, run } = await testAnalyses();
  const fields = { companyId, name: 'Borçluluk', metricCode: 'BORC_OZKAYNAK', operator: '<=' } as const;
  await owner.call('covenants.create', { ...fields, threshold: '3' });
  // The loss of 900,000 in account 580 outweighs the capital of 100,000, leaving equity at
  // -800,000 against a debt of 900,000. Divided plainly, that would be -1.125, which is below 3
  // and would look like a kept covenant.
  await run(2025, [
    ['102', '100000'],
    ['300', '', '900000'],
    ['500', '', '100000'],
    ['580', '900000'],
  ]);
  const [covenant] = await owner.call('covenants.list', { companyId });
  expect(covenant?.lastMeasurement).toMatchObject({ value: null, result: 'ihlal' });
});

test('debt service names what was overdue at the end of the period and is no part of it', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // The year before is needed for its balance of account 257: its growth from 100 to 200 counts as
  // depreciation of 2025.
  await run(2024, [
    ['257', '', '100'],
    ['500', '100'],
  ]);
  const bankId = (await owner.call('banks.create', { name: 'Ziraat Bankası', shortName: 'Ziraat' })).id;
  const product = { companyId, bankId, currency: 'TRY' };
  await owner.call('products.create', {
    ...product,
    productType: 'Spot kredi',
    usedAmountMinor: 3_000_00,
    usedDate: '2025-06-01',
    maturityDate: '2025-12-15',
  });
  // One instalment falls before the end of 2025 and one after it, so the same loan has an overdue
  // part and a part that belongs to the coming year's service.
  const loan = await owner.call('products.create', {
    ...product,
    productType: 'Taksitli kredi',
    installmentFrequency: 'aylik',
  });
  await owner.call('installments.replacePlan', {
    companyId,
    productId: loan.id,
    productVersion: loan.version,
    lines: ['2025-12-10', '2026-02-10'].map((dueDate) => ({ dueDate, totalMinor: 200_00 })),
  });
  await run(2025, [
    ['102', '900'],
    ['257', '', '200'],
    ['300', '', '300'],
    ['500', '100'],
    ['600', '', '500'],
  ]);
  const fields = { companyId, name: 'Borç servisi', metricCode: 'DSCR', operator: '>=' } as const;
  await owner.call('covenants.create', { ...fields, threshold: '1.2' });
  const [covenant] = await owner.call('covenants.list', { companyId });
  // Sales of 500 and depreciation of 100 make 600, and the instalment of February 2026 is the
  // whole service: 600 / 200 = 3. The spot loan of 3,000 and the December instalment of 200 were
  // due by the year's end and appear as the 3,200 left out.
  expect(covenant?.lastMeasurement).toMatchObject({
    value: '3.000000',
    result: 'uygun',
    leftOut: expect.stringContaining('31.12.2025 gününe kadar dolmuş ve o gün ödenmemiş 3.200,00 ₺'),
  });
});

test('a covenant that is entered, corrected or archived is measured anew on the latest analysis', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  await run(2025, [
    ['102', '500'],
    ['300', '', '400'],
  ]);
  const breaches = () =>
    core.database.db
      .select()
      .from(findings)
      .all()
      .filter(({ sourceType, status }) => sourceType === 'kovenant' && status === 'acik')
      .map(({ description }) => description);
  const fields = { companyId, name: 'Likidite', metricCode: 'CARI_ORAN', operator: '>=' } as const;
  const { id } = await owner.call('covenants.create', { ...fields, threshold: '1.251' });
  // 500 / 400 is 1.25, which misses 1.251 by a thousandth. The threshold is written with all its
  // decimals; cut to two, the sentence would say that 1.25 breaks a minimum of 1.25.
  expect(breaches()).toEqual(['Ölçülen değer 1,25; sözleşme koşulu en az 1,251.']);
  // No analysis is run from here on, so every change in the findings comes from the covenant
  // calls. Each update raises the version by one, and the next call has to name it.
  await owner.call('covenants.update', { ...fields, id, version: 1, threshold: '1.1' });
  expect(breaches()).toEqual([]);
  await owner.call('covenants.update', { ...fields, id, version: 2, threshold: '2' });
  expect(breaches()).toHaveLength(1);
  // What an archived period says when it is restored follows, too.
  const [period] = await owner.call('periods.list', { companyId });
  const items = [{ id: period?.id ?? '', version: period?.version ?? 0 }];
  await owner.call('periods.bulkArchive', { items, reason: 'Yanlış açıldı' });
  // By now the company's only period is archived, yet the breach found on it must close with the
  // covenant, or it would be back when the period is restored.
  await owner.call('covenants.setStatus', {
    companyId,
    id,
    version: 3,
    status: 'arsiv',
    reason: 'Kredi kapandı',
  });
  expect(breaches()).toEqual([]);
});

/**
 * Gives just the covenant's name, the part of the title before the colon.
 */
const openBreaches = ({ database: { db } }: TestCore) =>
  db
    .select()
    .from(findings)
    .all()
    .flatMap(({ sourceType, status, title }) =>
      sourceType === 'kovenant' && status === 'acik' ? title.split(':')[0] : [],
    );

test('a later period that keeps a covenant closes what an earlier one said', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  const fields = { companyId, operator: '>=', threshold: '2' } as const;
  await owner.call('covenants.create', { ...fields, name: 'Likidite', metricCode: 'CARI_ORAN' });
  const afterYear = async (year: number, cash: string) => {
    await run(year, [
      ['102', cash],
      ['320', '', '400'],
    ]);
    const [covenant] = await owner.call('covenants.list', { companyId });
    return [covenant?.lastMeasurement?.result, ...openBreaches(core)];
  };
  // 500 / 400 is 1.25, under the required 2; a year later 2000 / 400 is 5. The empty rest of the
  // second list shows that the finding of 2024 has closed as well.
  expect(await afterYear(2024, '500')).toEqual(['ihlal', 'Likidite']);
  expect(await afterYear(2025, '2000')).toEqual(['uygun']);
});

test('the period before speaks again once the last one is archived, until that comes back', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  const fields = { companyId, operator: '>=', threshold: '2' } as const;
  await owner.call('covenants.create', { ...fields, name: 'Likidite', metricCode: 'CARI_ORAN' });
  await run(2024, [
    ['102', '500'],
    ['320', '', '400'],
  ]);
  await run(2025, [
    ['102', '2000'],
    ['320', '', '400'],
  ]);
  // The first period listed has to be the latest, 2025. Its ratio of 5 hides the 1.25 of 2024,
  // which is why nothing is open until it is archived.
  const [{ id = '', version = 1 } = {}] = await owner.call('periods.list', { companyId });
  const reason = 'Yanlış mizan';
  expect(openBreaches(core)).toEqual([]);
  await owner.call('periods.bulkArchive', { items: [{ id, version }], reason });
  expect(openBreaches(core)).toEqual(['Likidite']);
  // Archiving raised the period's version by one, so the restore names the next number.
  await owner.call('periods.bulkRestore', { items: [{ id, version: version + 1 }], reason });
  expect(openBreaches(core)).toEqual([]);
});

test('a loan that is entered later breaks a covenant in its list, on the home screen and as a finding', async () => {
  const { core, owner, companyId, runId } = await testTwoYears();
  const fields = { companyId, operator: '>=', threshold: '1.2' } as const;
  await owner.call('covenants.create', { ...fields, name: 'Borç servisi', metricCode: 'DSCR' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Ziraat Bankası', shortName: 'Ziraat' });
  // Loans add up over the two calls: 50,000 lira fall due in 2026 after the first and 450,000
  // after the second. With interest at 0, the principal alone moves the ratio.
  const afterLoan = async (usedAmountMinor: number) => {
    await owner.call('products.create', {
      companyId,
      bankId,
      currency: 'TRY',
      productType: 'Spot kredi',
      usedAmountMinor,
      interestRate: '0',
      maturityDate: '2026-06-30',
    });
    const [covenant] = await owner.call('covenants.list', { companyId });
    const { covenants } = await owner.call('genelbakis.ozet', { companyId });
    const { saved } = await owner.call('gorusmeDosyasi.olcumKaydet', { companyId, runId });
    // The covenant list, the home screen and the open findings must agree after each loan; `saved`
    // shows that one measurement was stored each time.
    return [covenant?.lastMeasurement?.result, covenants.items[0]?.result, saved, ...openBreaches(core)];
  };
  expect(await afterLoan(50_000_00)).toEqual(['uygun', 'uygun', 1]);
  expect(await afterLoan(400_000_00)).toEqual(['ihlal', 'ihlal', 1, 'Borç servisi']);
});

test('a loan that is repaid early saves its interest, and a covenant hears of it', async () => {
  const { core, owner, companyId } = await testTwoYears();
  const fields = { companyId, operator: '>=', threshold: '1' } as const;
  await owner.call('covenants.create', { ...fields, name: 'Borç servisi', metricCode: 'DSCR' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Ziraat Bankası', shortName: 'Ziraat' });
  // From 31 December 2025 to 26 December 2026 is 360 days, so on a 360-day basis a yearly 0.6 on
  // 200,000 costs 120,000 in interest. Paid back on 15 January, after 15 days, it costs 5,000.
  // That difference carries the ratio over 1, and reversing the payment brings the breach back.
  const { id: productId } = await owner.call('products.create', {
    companyId,
    bankId,
    currency: 'TRY',
    productType: 'Spot kredi',
    usedAmountMinor: 200_000_00,
    interestRate: '0.6',
    ratePeriod: 'yillik',
    dayBasis: 360,
    interestStartDate: '2025-12-31',
    maturityDate: '2026-12-26',
  });
  expect(openBreaches(core)).toEqual(['Borç servisi']);
  const paid = { companyId, productId, sourceVersion: 1, amountMinor: 200_000_00, paidDate: '2026-01-15' };
  const { payment } = await owner.call('payments.pay', paid);
  expect(openBreaches(core)).toEqual([]);
  const { id, version } = payment;
  await owner.call('payments.reverse', { companyId, id, version, reason: 'Yanlış kredi' });
  expect(openBreaches(core)).toEqual(['Borç servisi']);
  // This credit is closed and owes nothing. It stays on file to show that a loan no longer active
  // isn't counted as debt once the other one is archived.
  const earlier = { companyId, bankId, currency: 'TRY', productType: 'Rotatif kredi', usedAmountMinor: 0 };
  const repaid = await owner.call('products.create', earlier);
  const closed = { companyId, id: repaid.id, version: repaid.version, status: 'kapali' } as const;
  await owner.call('products.setStatus', { ...closed, reason: 'Kapandı' });
  // Read again because the payment and its reversal came after the loan was created; its first
  // version may no longer hold.
  const loan = (await owner.call('products.list', { companyId })).find((one) => one.id === productId);
  const archived = { companyId, id: productId, version: loan?.version ?? 0, status: 'arsiv' } as const;
  await owner.call('products.setStatus', { ...archived, reason: 'Yanlış girildi' });
  // With no active loan left, debt service can't be measured, but the old breach must not stay
  // open for that.
  expect(openBreaches(core)).toEqual([]);
});

test('a covenant is not surely kept while a newer trial balance awaits its analysis', async () => {
  const { core, owner, companyId } = await testTwoYears();
  const fields = { companyId, operator: '>=', threshold: '0.1' } as const;
  await owner.call('covenants.create', { ...fields, name: 'Likidite', metricCode: 'CARI_ORAN' });
  const told = async () => {
    const [covenant] = await owner.call('covenants.list', { companyId });
    const { covenants } = await owner.call('genelbakis.ozet', { companyId });
    return [covenant?.lastMeasurement?.leftOut, covenants.items[0]?.value.status];
  };
  // The threshold of 0.1 is low enough to be kept, so what changes below is how sure the result
  // is.
  expect(await told()).toEqual([null, 'kesin']);
  // The clock moves on so that the trial balance entered next is later than the analysis.
  core.setNow('2026-02-02T09:00:00.000Z');
  const period = (await owner.call('periods.list', { companyId })).find(({ year }) => year === 2025);
  // The figures are those already analysed: the newer entry alone, without a new run, is enough to
  // make the value partial.
  const rows = SECOND_YEAR.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit }));
  await owner.call('analizYukleme.elleGiris', { companyId, periodId: period?.id ?? '', rows });
  expect(await told()).toEqual([expect.stringContaining('daha yeni bir mizan'), 'kismi']);
});
