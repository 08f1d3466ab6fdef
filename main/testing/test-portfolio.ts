/*
 * Fills a company with a linked set of bank dealings through the operations, as the user behind
 * `call`. The calls run one after another because later records need the ids of earlier ones: the
 * plan needs its loan, the policy its mortgage, the renewal its process. The dates are chosen
 * around mid-January 2026, so some deadlines have just passed and others are close.
 */
import type { TestUser } from './test-core.ts';

type Call = TestUser['call'];

/** A company's dealings with three banks, as they stand in the middle of January 2026. */
export async function addPortfolio(call: Call, companyId: string) {
  const bank = async (shortName: string) =>
    (await call('banks.create', { name: `${shortName} A.Ş.`, shortName, branch: 'Merkez' })).id;
  const banks = {
    kuzey: await bank('Kuzey Bankası'),
    liman: await bank('Liman Katılım'),
    ova: await bank('Ova Bank'),
  };
  const at = (bankId: string, currency = 'TRY') => ({ companyId, bankId, currency });

  await call('bankAccounts.create', { ...at(banks.kuzey), label: 'Vadesiz TL', ibanLast4: '4417' });
  // Amounts are in minor units, with the last two digits set apart: `12_500_000_00` is
  // 12,500,000.00.
  const limit = (bankId: string, reportDate: string, totalLimitMinor: number, totalRiskMinor: number) =>
    call('bankLimits.create', { ...at(bankId), reportDate, totalLimitMinor, totalRiskMinor });
  // The risk of 10.7 million is the sum of the spot credit's 7.5 million and the loan's 3.2
  // million below; change them together.
  await limit(banks.kuzey, '2026-01-05', 12_500_000_00, 10_700_000_00);
  await limit(banks.liman, '2025-11-20', 4_000_000_00, 1_650_000_00);

  const spot = await call('products.create', {
    ...at(banks.kuzey),
    productType: 'Spot kredi',
    contractNo: '2025/1184',
    currentRiskMinor: 7_500_000_00,
    maturityDate: '2026-02-10',
    interestRate: '0.465',
    ratePeriod: 'yillik',
    dayBasis: 360,
    interestStartDate: '2025-11-10',
  });
  const loan = await call('products.create', {
    ...at(banks.kuzey),
    productType: 'Taksitli ticari kredi',
    contractNo: '2025/0731',
    installmentFrequency: 'aylik',
    usedAmountMinor: 4_000_000_00,
    currentRiskMinor: 3_200_000_00,
  });
  // Ten instalments of 391,245.60 come to 3,912,456.00. The first is due on 12 January, so by the
  // middle of the month it is already past.
  const { lines } = await call('installments.generate', {
    firstDueDate: '2026-01-12',
    count: 10,
    frequency: 'aylik',
    installmentAmountMinor: 391_245_60,
  });
  // The version is written as a fixed 1 for the product just created; a change to the loan placed
  // before this call would make it out of date.
  const { installments } = await call('installments.replacePlan', {
    companyId,
    productId: loan.id,
    productVersion: 1,
    lines,
  });
  await call('products.create', {
    ...at(banks.liman),
    productType: 'Teminat mektubu',
    currentRiskMinor: 1_400_000_00,
    maturityDate: '2027-06-30',
  });
  await call('products.create', {
    ...at(banks.ova, 'USD'),
    productType: 'İhracat kredisi',
    usedAmountMinor: 180_000_00,
    maturityDate: '2026-07-15',
  });

  // Secures the loan, and its id is needed by the policy that follows. The insured 20 million lies
  // between the mortgage of 15 million and the appraisal of 22.4 million.
  const mortgage = await call('collaterals.create', {
    ...at(banks.kuzey),
    collateralType: 'ipotek',
    amountMinor: 15_000_000_00,
    appraisalMinor: 22_400_000_00,
    mortgageDegree: 1,
    propertyDesc: 'Gebze deposu',
    startDate: '2023-04-18',
    linkedProductId: loan.id,
  });
  await call('insurances.create', {
    ...at(banks.kuzey),
    insurer: 'Pusula Sigorta',
    policyNo: '88-120457',
    insuredMinor: 20_000_000_00,
    premiumMinor: 96_350_00,
    startDate: '2025-02-01',
    endDate: '2026-02-01',
    linkedCollateralId: mortgage.id,
  });
  await call('guarantees.create', {
    companyId,
    productId: spot.id,
    guarantor: 'Kemal Ada',
    amountMinor: 7_500_000_00,
    currency: 'TRY',
  });
  await call('merchants.create', {
    ...at(banks.ova),
    merchantNo: '700412',
    commissionPct: '0.0289',
    valueDays: 1,
  });
  await call('bankCosts.create', {
    ...at(banks.kuzey),
    costDate: '2025-11-10',
    agreedMinor: 37_500_00,
    chargedMinor: 41_250_00,
  });
  const process = await call('bankProcesses.create', {
    ...at(banks.ova),
    subject: 'Rotatif limit talebi',
    stage: 'Tahsis',
    requestedLimitMinor: 6_000_000_00,
    nextAction: 'Mizanı gönder',
  });
  const renewal = await call('renewals.create', {
    companyId,
    title: 'Genel kredi limiti',
    renewalDate: '2026-01-12',
    processId: process.id,
  });
  // Both offers share amount, term and tax rate, so they differ only in price: 0.44 with a fee of
  // 55,000.00 up front against 0.452 without one.
  const offer = { amountMinor: 5_000_000_00, termMonths: 12, taxRate: '0.05' };
  await call('offers.create', {
    ...at(banks.kuzey),
    ...offer,
    nominalRate: '0.44',
    upfrontFeeMinor: 55_000_00,
  });
  await call('offers.create', { ...at(banks.ova), ...offer, nominalRate: '0.452' });
  const covenant = await call('covenants.create', {
    companyId,
    bankId: banks.kuzey,
    name: 'Asgari cari oran',
    metricCode: 'CARI_ORAN',
    operator: '>=',
    threshold: '1.2',
  });
  return { banks, spot, loan, installments, process, renewal, covenant };
}
