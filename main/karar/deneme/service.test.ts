/*
 * Runs the trial tools through the same named calls that a client makes, on a fresh set of cash
 * data for each test. The tests create loans, payments or saved trials first and then check how
 * these show up in the settlement, the monthly load and the saved decision. Most expected amounts
 * follow from the round inputs by hand. Within a test the order counts, since later steps build on
 * the records of the earlier ones.
 */
import { expect, test } from 'vitest';
import { testCash } from '../../testing/test-cash.ts';

test('what was paid on a loan counts in its early settlement and in the load beside a trial', async () => {
  const {
    owner: { call },
    companyId,
  } = await testCash();
  const { id: bankId } = await call('banks.create', {
    name: 'Deneme Bankası',
    shortName: 'Deneme',
    branch: 'Merkez',
  });
  // No interest rate is given on purpose: the settlement below must then refuse a verdict instead
  // of taking the interest as zero.
  const { id: productId } = await call('products.create', {
    companyId,
    bankId,
    currency: 'TRY',
    productType: 'Spot kredi',
    usedAmountMinor: 1_000_000_00,
    maturityDate: '2026-03-20',
  });
  await call('payments.pay', {
    companyId,
    productId,
    sourceVersion: 1,
    amountMinor: 400_000_00,
    paidDate: '2026-01-15',
  });

  // Of the 1,000,000 borrowed 400,000 is paid, so 600,000 remains. The principal is still listed
  // although the comparison as a whole can't be computed.
  const settlement = await call('karar.earlySettlement', {
    companyId,
    productId,
    quoteMinor: 615_000_00,
    feeMinor: 5000_00,
    validUntil: '2026-01-15',
  });
  // Nobody knows what its interest would cost.
  expect(settlement).toMatchObject({
    verdict: 'hesaplanamadi',
    offerExpired: false,
    remainingItems: [{ remaining: '600000.00' }],
    remainingContractual: { note: expect.stringContaining('Faiz oranı girilmediği') },
  });

  const inputs = {
    currency: 'TRY',
    amountMinor: 90_000_00,
    startDate: '2026-01-15',
    annualRate: '0',
    termMonths: 2,
    principalMethod: 'esit_anapara',
    upfrontFeeMinor: 0,
    taxRate: '0',
  } as const;
  // 90,000 in two equal parts without interest makes 45,000 a month. The old loan falls due on 20
  // March, so February carries the new part alone and March 600,000 + 45,000 = 645,000.
  expect((await call('karar.creditTrial', { companyId, ...inputs })).load).toMatchObject([
    { month: '2026-02', existing: '0.00', combined: '45000.00' },
    { month: '2026-03', existing: '600000.00', combined: '645000.00' },
  ]);
  await call('decisionTrials.save', {
    companyId,
    title: 'Yeni kredi',
    trial: { tool: 'kredi_denemesi', inputs },
  });
  // Saving the trial is enough for the cash plan to offer it, with its two instalments.
  expect(await call('cashPlan.loanOptions', { companyId })).toMatchObject([
    { usable: true, installmentCount: 2 },
  ]);
});

test('kept to its maturity a spot loan costs its interest, an overdraft what is left of it', async () => {
  const {
    owner: { call },
    companyId,
    product,
  } = await testCash();
  const terms = {
    currentRiskMinor: 1_000_000_00,
    interestStartDate: '2025-12-01',
    maturityDate: '2026-03-02',
    interestRate: '0.48',
    ratePeriod: 'yillik',
    dayBasis: 360,
  } as const;
  // Each call creates another product and leaves it in place; the load checked at the end of the
  // test counts both.
  const settle = async (productType: string) => {
    const { id: productId } = product({ ...terms, productType });
    const quote = { quoteMinor: 1_060_000_00, feeMinor: 0 };
    const result = await call('karar.earlySettlement', { companyId, productId, ...quote });
    expect(result.notes.at(-1)).toContain('BSMV ve KKDF dahil değildir');
    return [result.verdict, result.difference.status, result.difference.value];
  };
  // The whole 91 days, or the 61 from January on.
  expect(await settle('Spot kredi')).toEqual(['nominal_tasarruf', 'tahmini', '61333.33']);
  // Interest is 1,000,000 × 0.48 × days / 360. For 91 days that is 121,333.33, and less the 60,000
  // by which the quote exceeds the principal it leaves 61,333.33. For 61 days it is 81,333.33,
  // which leaves 21,333.33.
  expect(await settle('Rotatif kredi')).toEqual(['nominal_tasarruf', 'tahmini', '21333.33']);
  // The smallest possible loan, since only the existing payments matter here.
  const trial = {
    currency: 'TRY',
    amountMinor: 1,
    startDate: '2026-02-15',
    annualRate: '0',
    termMonths: 1,
  } as const;
  // Without a maturity its principal has no month to fall in, so the load must leave it out and
  // name it in a note.
  product({ ...terms, productType: 'Rotatif kredi', maturityDate: null });
  const { load, loadNotes } = await call('karar.creditTrial', {
    companyId,
    ...trial,
    principalMethod: 'esit_anapara',
    upfrontFeeMinor: 0,
    taxRate: '0',
  });
  // Two principals of 1,000,000 plus 124,000 of interest. That equals 93 days at these terms: 91
  // for the spot loan and 2 for the overdraft.
  expect(load).toMatchObject([{ month: '2026-03', existing: '2124000.00' }]);
  expect(loadNotes.at(-1)).toContain('birleşik yükte yer almaz: Ziraat · Rotatif kredi.');
});

test('a sale on credit pays interest on its cost', async () => {
  const { owner } = await testCash();
  const sale = {
    currency: 'TRY',
    saleAmountMinor: 1_200_000_00,
    costMinor: 1_000_000_00,
    annualRate: '0.36',
    days: 30,
    dayBasis: 360,
    extraFeeMinor: 5000_00,
  } as const;
  // The margin is 200,000. Interest on the cost takes 1,000,000 × 0.36 × 30 / 360 = 30,000 and the
  // fee 5,000, leaving 165,000. Interest on the sale amount would have been 36,000.
  expect(Number((await owner.call('karar.saleFinancing', sale)).remainingProfit.value)).toBe(165_000);
  // Both bad inputs are reported together; the call returns them as errors and doesn't throw at
  // the first.
  expect(
    (await owner.call('karar.saleFinancing', { ...sale, annualRate: '-0.1', extraFeeMinor: -1 })).errors,
  ).toHaveLength(2);
});

test('a saved early settlement hears of a payment on its loan, and of the end of its offer', async () => {
  const {
    core,
    owner: { call },
    companyId,
  } = await testCash();
  const names = { name: 'Deneme Bankası', shortName: 'Deneme', branch: 'Merkez' };
  const { id: bankId } = await call('banks.create', names);
  const { id: productId } = await call('products.create', {
    companyId,
    bankId,
    currency: 'TRY',
    productType: 'Spot kredi',
    usedAmountMinor: 1_000_000_00,
    interestRate: '0',
    maturityDate: '2026-03-20',
  });
  const inputs = { productId, quoteMinor: 900_000_00, feeMinor: 0, validUntil: '2026-01-16' };
  await call('decisionTrials.save', { companyId, title: 'Teklif', trial: { tool: 'erken_kapama', inputs } });
  // A function and not a stored value, because the list has to be read again after each change to
  // the clock or the loan.
  const trial = async () => (await call('decisionTrials.list', { companyId, tool: 'erken_kapama' }))[0];
  const changed = expect.stringContaining('1.000.000,00 ₺ idi, bugün 750.000,00 ₺');
  expect(await trial()).not.toMatchObject({ result: { difference: { note: changed } } });
  // One day past the end of the offer, which was valid until the 16th.
  core.setNow('2026-01-17T09:00:00.000Z');
  expect(await trial()).toMatchObject({
    result: { difference: { note: expect.stringContaining('16.01.2026 gününe kadar') } },
  });
  const payment = { companyId, productId, sourceVersion: 1, paidDate: '2026-01-15' };
  await call('payments.pay', { ...payment, amountMinor: 250_000_00 });
  // The saved difference stays at 1,000,000 − 900,000 = 100,000 after the payment. Only the note
  // tells that the debt has changed, to 750,000.
  expect(await trial()).toMatchObject({ result: { difference: { value: '100000', note: changed } } });
  // Once the loan is closed, the decision about it is history.
  const closing = { id: productId, status: 'kapali', reason: 'Erken kapatıldı' } as const;
  // The version is read afresh, as the payment in between may have raised it.
  const { version = 0 } = (await call('products.list', { companyId }))[0] ?? {};
  await call('products.setStatus', { ...closing, companyId, version });
  expect(await trial()).not.toMatchObject({
    result: { difference: { note: expect.stringContaining('idi, bugün') } },
  });
});
