/*
 * Exercises the bank risk analysis, the monthly view, the home screen and the text reports by
 * calling them as a signed-in user on a test core. The usual path is to create a company and a
 * bank, enter products and a bank's limit report, and then compare figures, issue codes or report
 * sentences. Amounts go in as minor units and come back as decimal strings in whole units, so
 * 300_00 is read as '300'. Results depend on the core's current day, which the near and overdue
 * figures place at 2026-01-15. Tests that need another day move the clock before they write, since
 * creation dates count too.
 */
import { expect, test } from 'vitest';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import { dayOf } from '#shared/ozet/overview/day.ts';
import * as codes from '#shared/rapor/codes.ts';
import { testCash } from '../../testing/test-cash.ts';
import { testCore } from '../../testing/test-core.ts';
import { addPortfolio } from '../../testing/test-portfolio.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Builds a new core on each call, so what one test enters, such as an exchange rate, can't change
 * the figures of another. The ids that addPortfolio returns are spread beside the company's own.
 */
async function portfolio() {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  return { owner, call: owner.call, companyId, ...(await addPortfolio(owner.call, companyId)) };
}

test('the analysis tells usage, what is near and what is late; the foreign share waits for its rate', async () => {
  const { call, companyId } = await portfolio();
  const { findeks, near, overdue, cards, issues } = await call('bankRisk.analysis', { companyId });
  expect(
    findeks.banks.map(({ name, band, crossCheck }) => [name, band, crossCheck.difference.value]),
  ).toEqual([
    ['Kuzey Bankası', 'uyari', '0'],
    ['Liman Katılım', 'normal', '250000'],
  ]);
  // The same numbers return in the report sentences further down. 16,500,000 of limits less
  // 12,350,000 of risk leaves 4,150,000 available, and the near instalment of 391,245.60 with the
  // near products of 7,500,000 makes the February peak of 7,891,245.60.
  expect(
    [findeks.available, near.installments, near.products, overdue.installments].map(({ value }) => value),
  ).toEqual(['4150000', '391245.6', '7500000', '391245.6']);
  // The whole list is compared, so an additional issue or a changed order fails here as well as a
  // lost one.
  expect(issues.map(({ code }) => code)).toEqual(['findeks_urun_farki', 'findeks_eski', 'vadesi_gecmis']);
  // Without a rate for the dollar the share has to be null with a comment that says why; a zero
  // would claim that there is no foreign debt. The card is found by its position, so a card put
  // before it breaks this check.
  expect(cards[3]).toMatchObject({
    figure: { value: null },
    comment: expect.stringContaining('kur bekleniyor'),
  });
  expect((await call('bankRisk.monthly', { companyId })).currencies[1]).toMatchObject({
    currency: 'USD',
    missingRate: true,
    tryEquivalent: null,
  });

  // This rate is the only thing that changes between the two rounds of calls. At 40 lira the July
  // total of 7,200,000 stands for 180,000 dollars.
  await call('kur.manualEntry', { rateDate: '2026-01-15', currency: 'USD', forexSelling: '40' });
  const { figure } = (await call('bankRisk.analysis', { companyId })).cards[3] ?? {};
  // The share is 7.2 million of 19.3 million lira. The division has no short decimal form and is
  // done in floating point here, hence the comparison to ten places.
  expect(Number(figure?.value)).toBeCloseTo(7.2 / 19.3, 10);
  const { months, currencies } = await call('bankRisk.monthly', { companyId });
  expect([months.at(-1), currencies[1]?.tryEquivalent?.totals.at(-1)?.months['2026-07']]).toMatchObject([
    '2026-12',
    { value: '7200000', status: 'tahmini' },
  ]);
});

test('the debt service of a company without a recorded credit is unknown, not zero', async () => {
  const { owner, companyId, product } = await testCash();
  const service = async (currency = 'TRY') =>
    (await owner.call('bankRisk.analysis', { companyId, currency })).cards.find(
      ({ code }) => code === 'borc_servisi',
    )?.figure.value;
  // Nothing is recorded yet, so the service can't be told and stays null.
  expect(await service()).toBeNull();
  // One product is enough to make the figure known. It matures only in December, so the service is
  // '0', and dollars give '0' as well: what counts is that the company has a credit at all, not
  // one in the currency asked for.
  product({ currentRiskMinor: 100, maturityDate: '2026-12-01' });
  expect([await service(), await service('USD')]).toEqual(['0', '0']);
});

test('a loan unpaid after its maturity has an amount, and explains the difference to the report', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bankası', shortName: 'Kuzey' });
  const ofBank = { companyId, bankId, currency: 'TRY' };
  // Matured five days before the current day and still carries its balance of 1,000,000 lira,
  // which is also the whole risk that the bank reports below.
  const spot = { productType: 'Spot kredi', currentRiskMinor: 1_000_000_00, maturityDate: '2026-01-10' };
  await owner.call('products.create', { ...ofBank, ...spot });
  await owner.call('bankLimits.create', {
    ...ofBank,
    reportDate: '2026-01-15',
    totalLimitMinor: 2_000_000_00,
    totalRiskMinor: 1_000_000_00,
  });
  const { cards, issues } = await owner.call('bankRisk.analysis', { companyId });
  const service = cards.find(({ code }) => code === 'borc_servisi');
  expect(service?.extras.at(-1)).toMatchObject({ figure: { value: '1000000' } });
  // These dates sit on the edges of the two periods: the day before today is overdue, today itself
  // is near, 30 days ahead is still near, and 32 days ahead is neither.
  for (const maturityDate of ['2026-01-14', '2026-01-15', '2026-02-14', '2026-02-16'])
    await owner.call('products.create', { ...ofBank, ...spot, currentRiskMinor: 5_00, maturityDate });
  // A letter of guarantee past its date has expired but isn't a debt to be paid, so its 300 lira
  // must show up as an issue of its own and not in the overdue sum.
  const letter = { productType: 'Teminat mektubu', currentRiskMinor: 300_00, maturityDate: '2026-01-05' };
  await owner.call('products.create', { ...ofBank, ...letter });
  const { near, overdue, issues: later } = await owner.call('bankRisk.analysis', { companyId });
  // Matching against a list of one also checks the length: the unpaid loans must not raise this
  // code.
  expect(later.filter(({ code }) => code === 'suresi_dolmus')).toMatchObject([
    { message: expect.stringContaining('05.01.2026 gününde doldu') },
  ]);
  // Near holds the two loans of 5 that fall on 15 January and 14 February. Overdue holds the
  // 1,000,000 and the 5 from 14 January, without the 300 of the letter.
  expect([near.products.value, overdue.products.value]).toEqual(['10', '1000005']);
  // Reads the issues of the first analysis, taken before the small loans and the letter were
  // added, when the matured loan alone explained the gap to the report.
  expect(issues[0]?.message).toMatch(/1\.000\.000,00 ₺ bakiyesi ürün riskine katılmaz.*vadeyi düzeltin\.$/);
});

// Three ways to be over a limit. In the first, any risk exceeds a limit of zero. In the second,
// 900 reported and 150 drawn later make 1,050 against 1,000. In the third the total has room, 650
// of 1,000, but the cash limit is zero and one minor unit is owed on it.
test.each([
  ['was taken back', { totalLimitMinor: 0, totalRiskMinor: 100_00 }],
  ['is full since the report', { totalLimitMinor: 1_000_00, totalRiskMinor: 900_00 }],
  [
    'has no cash left',
    { totalLimitMinor: 1_000_00, totalRiskMinor: 500_00, cashLimitMinor: 0, cashRiskMinor: 1 },
  ],
])('the home screen tells, as the bank analysis, of a limit that %s', async (_, amounts) => {
  const { owner, companyId, bankId, product } = await testCash();
  const report = { companyId, bankId, currency: 'TRY', reportDate: '2026-01-10' };
  await owner.call('bankLimits.create', { ...report, ...amounts });
  // Both dates lie after the report of 10 January and not after the current day, so the limit
  // loader counts these 150 as drawn since the report.
  product({ currentRiskMinor: 150_00, usedDate: '2026-01-12', riskDate: '2026-01-12' });
  const { issues } = await owner.call('bankRisk.analysis', { companyId });
  expect(issues.map(({ code }) => code)).toContain('limit_asimi');
  // The home screen has codes of its own: the excess that the analysis calls limit_asimi arrives
  // here as risk_limiti_asiyor.
  const found = await owner.call('attention.issues', { companyId });
  expect(found.map(({ code }) => code)).toContain('risk_limiti_asiyor');
  const { dikkat } = dayOf(await owner.call('genelbakis.ozet', { companyId }));
  expect(dikkat.map(({ metin }) => metin)).toContain('1 banka limiti dolu.');
  // The excess differs from case to case, so the pattern leaves the amount open.
  expect(await reportText(owner, codes.BANK_LIMITS_REPORT_CODE, {})).toMatch(/limiti [\d,]+ ₺ aşıyor/);
});

test('the banks’ product risks add up to their total, also where a bank has no limit record', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  for (const [shortName, currentRiskMinor] of [
    ['Kuzey', 300_00],
    ['Ova', 45_00],
  ] as const) {
    const { id: bankId } = await owner.call('banks.create', { name: `${shortName} Bank`, shortName });
    const ofBank = { companyId, bankId, currency: 'TRY' };
    const loan = { productType: 'Spot kredi', currentRiskMinor, maturityDate: '2026-06-10' };
    await owner.call('products.create', { ...ofBank, ...loan });
    // Only the first bank gets a limit report. The second has a product and nothing else, which is
    // the case that a list built from limits alone would drop.
    if (shortName === 'Kuzey')
      await owner.call('bankLimits.create', {
        ...ofBank,
        reportDate: '2026-01-15',
        totalLimitMinor: 900_00,
        totalRiskMinor: 300_00,
      });
  }
  const { findeks, crossCheck, limitCount } = await owner.call('bankRisk.analysis', { companyId });
  // The second bank's limit must be null, not '0', while its product risk still counts: 300 and 45
  // add up to the 345 of the total, although limitCount is 1.
  const risks = findeks.banks.map((bank) => [bank.limit.value, bank.crossCheck.productRisk.value]);
  expect([...risks, crossCheck.productRisk.value, limitCount]).toEqual([
    ['900', '300'],
    [null, '45'],
    '345',
    1,
  ]);
});

test('a month in which nothing falls due is no gap in the data', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bankası', shortName: 'Kuzey' });
  const loan = { companyId, bankId, currency: 'TRY', productType: 'Spot kredi', maturityDate: '2026-03-10' };
  const comments = () => reportText(owner, codes.BANK_MONTHLY_REPORT_CODE, { sirket: companyId });
  // The amount and the maturity are both known, so the months around March are empty because
  // nothing is due in them, not because something is missing.
  await owner.call('products.create', { ...loan, currentRiskMinor: 5_00 });
  expect(await comments()).not.toContain('bilgi beklediği');
  // The same loan without any amount: now something falls due in March that can't be summed, and
  // the report has to say that it waits for information.
  await owner.call('products.create', loan);
  expect(await comments()).toContain('bilgi beklediği');
});

test('a step leads to the screen that it names, never back to its own', async () => {
  const { call, companyId } = await portfolio();
  const targets = async (code: string) => {
    const { degerlendirme } = await call('degerlendirme.getir', { code, params: { sirket: companyId } });
    // A step without a target becomes null instead of undefined, so that it keeps its place in the
    // compared list.
    return degerlendirme?.yol.map(({ hedef }) => hedef?.rota ?? null);
  };
  expect(await targets(codes.BANK_COVENANTS_REPORT_CODE)).toEqual([BANK_ROUTES.file]);
  // The step is still listed but has no target, since it would lead to the screen that the report
  // itself belongs to.
  expect(await targets(codes.BANK_LIMITS_REPORT_CODE)).toEqual([null]);
});

// The sentences are matched to the letter, with Turkish separators and signs, so a change in
// number formatting fails here even when the figures are right.
test.each([
  [codes.BANK_RISK_REPORT_CODE, 'Kuzey Bankası: limit kullanımı %85,6 ile uyarı eşiğinde (%80)'],
  [
    codes.BANK_MONTHLY_REPORT_CODE,
    'TRY: En yüksek vade yükü Şubat 2026 ayındadır (7.891.245,60 ₺). Vadeler seçilen dönemin ilk yarısında',
  ],
  [codes.BANK_LIMITS_REPORT_CODE, 'Liman Katılım TRY: rapor 56 günlük'],
  [codes.BANK_LIMITS_REPORT_CODE, 'Toplam risk TRY 16.500.000,00 ₺ 12.350.000,00 ₺'],
  [codes.BANK_COVENANTS_REPORT_CODE, 'Asgari cari oran: henüz ölçüm yok.'],
  [codes.BANK_OFFERS_REPORT_CODE, 'en düşük tahmini yıllık maliyet Ova Bank teklifinde'],
  [codes.BANK_COSTS_REPORT_CODE, 'anlaşılandan 3.750,00 ₺ fazla tahsil edilmiş'],
])('the report %s says "%s"', async (code, sentence) => {
  const { owner, companyId } = await portfolio();
  expect(await reportText(owner, code, { sirket: companyId })).toContain(sentence);
});

test('the report on bank costs keeps to the year that its screen is narrowed to', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bankası', shortName: 'Kuzey' });
  const cost = { companyId, bankId, currency: 'TRY', agreedMinor: 0 } as const;
  // The two costs lie on either side of the turn of the year, so a filter that is off by a day or
  // ignores the year lets the wrong one in.
  await owner.call('bankCosts.create', { ...cost, costDate: '2024-12-31', chargedMinor: 700_00 });
  await owner.call('bankCosts.create', { ...cost, costDate: '2025-01-02', chargedMinor: 50_00 });
  const textOf = (yil: string | null) =>
    reportText(owner, codes.BANK_COSTS_REPORT_CODE, { sirket: companyId, yil });
  expect(await textOf(null)).toContain('750,00');
  // Only the 50 belongs to 2025. Finding 700 would mean that the older cost is listed, and 750
  // that it is still in the total.
  expect(await textOf('2025')).not.toMatch(/700,00|750,00/);
});

test('a report on all companies names no archived one', async () => {
  const { owner } = await portfolio();
  const { id, version } = await owner.call('companies.create', { code: 'ESKI', name: 'Eski' });
  await owner.call('companies.archive', { id, version, reason: 'Ayrıldı' });
  // Empty parameters ask for all companies. The labeler also knows the names of archived ones, so
  // a known name is no reason for it to appear.
  expect(await reportText(owner, codes.BANK_LIMITS_REPORT_CODE, {})).not.toContain('ESKI');
});

test('an expired guarantee is no debt past due, and cash drawn beyond its own limit is named', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bankası', shortName: 'Kuzey' });
  const ofBank = { companyId, bankId, currency: 'TRY' };
  const letter = { productType: 'Teminat mektubu', currentRiskMinor: 50_000_00, maturityDate: '2026-01-10' };
  await owner.call('products.create', { ...ofBank, ...letter });
  // In total there is room for 100 more, but the cash risk of 400 is 100 above the cash limit of
  // 300. Only the separate cash check can find this.
  const limits = { totalLimitMinor: 500_00, totalRiskMinor: 400_00, cashLimitMinor: 300_00 };
  await owner.call('bankLimits.create', {
    ...ofBank,
    ...limits,
    reportDate: '2026-01-10',
    cashRiskMinor: 400_00,
  });
  const report = await reportText(owner, codes.BANK_MONTHLY_REPORT_CODE, { sirket: companyId });
  expect(report).toContain('Süresi dolmuş 50.000,00');
  expect(report).not.toContain('Vadesi geçmiş 50.000,00');
  // This letter would end within the next 30 days. It still adds no planned maturity and leaves
  // the near products at '0', because a guarantee that runs out is not a payment.
  await owner.call('products.create', { ...ofBank, ...letter, maturityDate: '2026-01-20' });
  expect(await reportText(owner, codes.BANK_MONTHLY_REPORT_CODE, { sirket: companyId })).toContain(
    'planlı vade görünmüyor',
  );
  const { issues, near } = await owner.call('bankRisk.analysis', { companyId });
  expect(near.products.value).toBe('0');
  expect(issues.find(({ code }) => code === 'limit_asimi')?.message).toContain('nakit limiti 100,00');
});

test('what was owed on an earlier day stays as it was when the risk is entered anew', async () => {
  const { core, owner, companyId, product } = await testCash();
  const { id, version } = product({
    usedAmountMinor: 500_00,
    usedDate: '2026-01-05',
    maturityDate: '2026-09-01',
  });
  await owner.call('payments.pay', {
    companyId,
    productId: id,
    sourceVersion: version,
    amountMinor: 100_00,
    paidDate: '2026-01-10',
  });
  // The clock must move before the update, so that the new risk is entered on the day it is dated.
  core.setNow('2026-02-02T09:00:00.000Z');
  // The payment came after the product was created, so the row is read again and the update starts
  // from what is stored now.
  const [stored] = await owner.call('products.list', { companyId });
  if (!stored) throw new Error('Ürün yok.');
  // Overwrites the row with a risk dated 2 February. For an earlier day withRiskOf then has to go
  // back through the history to the last version whose risk date isn't later than that day.
  await owner.call('products.update', {
    ...stored,
    dayBasis: null,
    currentRiskMinor: 700_00,
    riskDate: '2026-02-02',
  });
  const owed = async (asOf: string) =>
    (await owner.call('bankRisk.analysis', { companyId, asOf })).crossCheck.productRisk.value;
  // On 7 January the payment of the 10th doesn't count yet, so 500 is owed. By 31 January it does,
  // which leaves 400 as the newer risk is still ignored. From 2 February the entered 700 holds.
  expect([await owed('2026-01-07'), await owed('2026-01-31'), await owed('2026-02-02')]).toEqual([
    '500',
    '400',
    '700',
  ]);
});

test('a group’s reported risk isn’t held against the products of some of its companies', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bankası', shortName: 'Kuzey' });
  const companyIds: string[] = [];
  for (const code of ['ADA', 'BORA']) {
    const { id: companyId } = await owner.call('companies.create', { code, name: code });
    const ofBank = { companyId, bankId, currency: 'TRY' };
    // Both companies carry the same group figures. The group's risk of 200 is matched by the 100
    // that each of them owes, and must not be added up to 400.
    const group = { groupLimitMinor: 900_00, groupRiskMinor: 200_00 };
    await owner.call('bankLimits.create', { ...ofBank, ...group, reportDate: '2026-01-15' });
    await owner.call('products.create', { ...ofBank, productType: 'Spot kredi', currentRiskMinor: 100_00 });
    companyIds.push(companyId);
  }
  // This user may see just the first company. Its 100 against the group's 200 would look like a
  // difference of 100, so the comparison has to be given up instead.
  const some = await core.signedIn('yonetici', { allCompanies: false, companyIds: companyIds.slice(0, 1) });
  const statusFor = async ({ call }: typeof owner) =>
    (await call('bankRisk.analysis', {})).findeks.banks.map(({ crossCheck }) => crossCheck.status);
  expect([await statusFor(owner), await statusFor(some)]).toEqual([['uyumlu'], ['karsilastirilamadi']]);
});

test('without a company chosen the limits of the only one count as its own, those of several as a group’s', async () => {
  const { owner, companyId, bankId } = await testCash();
  await owner.call('bankLimits.create', {
    companyId,
    bankId,
    reportDate: '2026-01-15',
    currency: 'TRY',
    totalLimitMinor: 2_000_00,
    totalRiskMinor: 900_00,
  });
  // Asks two screens in their own way: the analysis gets no company at all, the home screen gets
  // 'all'. Both must come to the same owner of the limits.
  const limits = async () => [
    (await owner.call('bankRisk.analysis', {})).findeks.limit.value,
    (await owner.call('genelbakis.ozet', { companyId: 'all' })).limits.currencies[0]?.limit.value,
  ];
  expect(await limits()).toEqual(['2000', '2000']);
  // With a second open company limitOwner answers 'all', so only limits of a group would count.
  // None is recorded, and the 2,000 of one company must not pass for the group's, hence null.
  await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  expect(await limits()).toEqual([null, null]);
});

test('a limit whose renewal is overdue is no sure room on any screen, until it is renewed or the bank reports it anew', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey Bank', shortName: 'Kuzey' });
  const limit = { companyId, bankId, currency: 'TRY', totalLimitMinor: 900_00, totalRiskMinor: 300_00 };
  const { id } = await owner.call('bankLimits.create', { ...limit, reportDate: '2025-12-10' });
  const renewal = { companyId, bankId, title: 'Genel kredi limiti yenilemesi' };
  await owner.call('renewals.create', { ...renewal, renewalDate: '2026-01-14' });
  // Overdue for even longer, but its title has no word that starts with "limit", so the loader
  // passes over it and it can't make the limit lapse.
  await owner.call('renewals.create', { ...renewal, title: 'Kasko', renewalDate: '2026-01-02' });
  const told = async () => {
    const { findeks, issues } = await owner.call('bankRisk.analysis', { companyId });
    const { limits } = await owner.call('genelbakis.ozet', { companyId });
    const free = [findeks.available, findeks.banks[0]?.available, limits.currencies[0]?.available];
    return [
      ...free.map((figure) => `${figure?.value} ${figure?.status}`),
      issues.some(({ code }) => code === 'limit_suresi_gecti'),
    ];
  };
  // The amount stays 900 less 300; what the overdue renewal changes is the status, from kesin to
  // kismi.
  expect(await told()).toEqual(['600 kismi', '600 kismi', '600 kismi', true]);
  // The renewal of 14 January is still open. It stops counting because the report is now a day
  // newer, and a renewal only makes a limit lapse when it isn't older than the report.
  await owner.call('bankLimits.update', { ...limit, id, version: 1, reportDate: '2026-01-15' });
  expect(await told()).toEqual(['600 kesin', '600 kesin', '600 kesin', false]);
});

test('what was drawn after the bank’s report is no sure room, though a renewed loan takes up none', async () => {
  const { owner, companyId, bankId } = await testCash();
  const ofBank = { companyId, bankId, currency: 'TRY' };
  const loan = { ...ofBank, productType: 'Spot kredi', usedAmountMinor: 300_00 };
  const old = await owner.call('products.create', { ...loan, usedDate: '2025-12-01' });
  const limit = { ...ofBank, totalLimitMinor: 900_00, totalRiskMinor: 300_00 };
  await owner.call('bankLimits.create', { ...limit, reportDate: '2026-01-10' });
  const told = async () => {
    const { findeks, issues } = await owner.call('bankRisk.analysis', { companyId });
    const { limits } = await owner.call('genelbakis.ozet', { companyId });
    const free = [findeks.available, limits.currencies[0]?.banks[0]?.available];
    return [...free.map((figure) => `${figure?.value} ${figure?.status}`), ...issues.map(({ code }) => code)];
  };
  // Closing the old loan before the new one is entered makes it a renewal: 300 was owed on the
  // report's day and 300 is owed today, so nothing was drawn in between.
  const close = { companyId, id: old.id, version: 1, status: 'kapali', reason: 'Yenilendi' } as const;
  await owner.call('products.setStatus', close);
  await owner.call('products.create', { ...loan, usedDate: '2026-01-14' });
  expect(await told()).toEqual(['600 kesin', '600 kesin', 'urun_eksik']);
  // Now 1,000 is owed against 300 on the report's day, so 700 counts as drawn since. Together with
  // the reported 300 that exceeds the limit of 900.
  await owner.call('products.create', { ...loan, usedDate: '2026-01-15', usedAmountMinor: 700_00 });
  const over = ['600 kismi', '600 kismi', 'limit_asimi', 'findeks_urun_farki', 'urun_eksik', 'urun_eksik'];
  // The available amount still comes from the report, 900 less 300, and only its status tells that
  // the room isn't sure.
  expect(await told()).toEqual(over);
  // Another currency's loans are in the lira report, too.
  const euros = { ...loan, currency: 'EUR', usedDate: '2026-01-15' };
  await owner.call('products.create', euros);
  const { findeks } = await owner.call('bankRisk.analysis', { companyId });
  // Growth is kept apart by currency and not converted, so no exchange rate is needed to name it.
  // The bank has no report in euros, which is why these 300 are held against the lira one.
  expect(findeks.available.missing).toEqual([
    'Ziraat raporundan sonra kullanılan 700,00 ₺',
    'Ziraat raporundan sonra kullanılan 300,00 €',
  ]);
});

test('a letter of credit that a list brings after the bank’s report takes up room, too, though it names no day', async () => {
  const { core, owner, companyId, bankId } = await testCash();
  const ofBank = { companyId, bankId };
  const listed = async (day: string, contractNo: string, currentRiskMinor: number) => {
    // The clock has to be set before the letter is created: without a usedDate, the day on which
    // the row was recorded is all that tells whether it is new.
    core.setNow(`${day}T09:00:00.000Z`);
    const letter = { productType: 'Akreditif', currency: 'EUR', maturityDate: '2026-05-01', riskDate: day };
    await owner.call('products.create', { ...ofBank, ...letter, contractNo, currentRiskMinor });
    return (await owner.call('bankRisk.analysis', { companyId })).findeks.available.missing;
  };
  // The first letter shows that letters of this kind were already listed by the report's day.
  // Without it the second would be taken for an old one listed late, and would count as owed on
  // both days.
  await listed('2026-01-08', 'LC1', 500_00);
  const limit = { ...ofBank, currency: 'TRY', totalLimitMinor: 900_00, totalRiskMinor: 300_00 };
  await owner.call('bankLimits.create', { ...limit, reportDate: '2026-01-08' });
  // Today 700 is owed. For the report's day the new letter is left out, which gives 500, so 200
  // remains as drawn since.
  expect(await listed('2026-01-12', 'LC2', 200_00)).toEqual(['Ziraat raporundan sonra kullanılan 200,00 €']);
});
