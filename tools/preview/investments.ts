/*
 * Adds two investment certificates and an export permit for one company. The first certificate is
 * filled out with spendings, tax uses, events, machines, employment and support, which hang on the
 * id returned when it was added. The second certificate and the permit stand alone, so their ids
 * aren't kept. Amounts are in hundredths of their currency, while rates are decimal strings, and
 * the dates are fixed.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** Two investments: one well under way, one whose certificate is about to run out; and a permit for exporters. */
export async function addInvestments({ request }: TestCore, companyId: string): Promise<void> {
  const { id: certificateId } = await request('tesvik.certificateAdd', {
    companyId,
    certificateNo: '541287',
    subject: 'Alüminyum enjeksiyon hattı ve kalıphane',
    region: 2,
    investmentMinor: 184_750_000_00,
    contributionRate: '0.300000',
    discountRate: '0.600000',
    applicationDate: '2025-08-11',
    issueDate: '2025-10-06',
    startDate: '2025-08-11',
    endDate: '2028-08-10',
  });
  const here = { companyId, certificateId };
  // The first spending is dated 2025-07-30, twelve days before the certificate's start on
  // 2025-08-11; the other three fall after it. The loop unpacks the tuples by position, so the
  // order of the fields counts.
  const spendings = [
    ['2025-07-30', 412_500_00, 'Zemin etüdü', 'diger'],
    ['2025-11-18', 38_640_000_00, 'Enjeksiyon presi (800 ton)', 'makine'],
    ['2026-02-09', 21_305_750_40, 'Kalıp işleme merkezi', 'makine'],
    ['2026-03-27', 9_870_300_00, 'Üretim binası hakedişi 1', 'bina'],
  ] as const;
  // Machines get three tags, the other kinds just "vergi".
  for (const [spentOn, amountMinor, description, kind] of spendings)
    await request('tesvik.spendingAdd', {
      ...here,
      spentOn,
      amountMinor,
      description,
      kind,
      tags: kind === 'makine' ? ['vergi', 'kdv', 'gumruk'] : ['vergi'],
    });
  // A period is either a whole year or a quarter written as "2026-Q1".
  for (const [period, taxableBaseMinor] of [
    ['2025', 14_200_000_00],
    ['2026-Q1', 6_480_000_00],
    ['2026-Q2', 15_935_420_50],
  ] as const)
    await request('tesvik.useAdd', { ...here, period, taxableBaseMinor, source: 'yatirim' });

  // The official reference belongs to the first event; the second is added without one.
  const approved = { officialRef: 'STB-2025/88412', officialDate: '2025-10-06' };
  await request('tesvikYasam.eventAdd', {
    ...here,
    kind: 'belge_verildi',
    eventDate: '2025-10-06',
    ...approved,
  });
  await request('tesvikYasam.eventAdd', { ...here, kind: 'makine_listesi_onayi', eventDate: '2025-11-03' });
  // The lira amount and the invoice date repeat the press among the spendings above, while
  // amountMinor holds the price in EUR. Keep both records in step.
  await request('tesvikYasam.machineSave', {
    ...here,
    description: 'Enjeksiyon presi (800 ton)',
    origin: 'ithal',
    gtip: '8454.30',
    quantity: 1,
    amountMinor: 795_000_00,
    currency: 'EUR',
    amountTryMinor: 38_640_000_00,
    invoiceNo: 'DE-20251118',
    invoiceDate: '2025-11-18',
    paymentDate: '2025-12-02',
  });
  // Matches the spending of 2026-02-09 in amount and date; no currency is named here.
  await request('tesvikYasam.machineSave', {
    ...here,
    description: 'Kalıp işleme merkezi',
    quantity: 2,
    amountMinor: 21_305_750_40,
    invoiceNo: 'ABC2026000000418',
    invoiceDate: '2026-02-09',
  });
  // 51 of the 64 promised jobs are filled, which leaves 13 to go.
  await request('tesvikYasam.employmentSave', {
    ...here,
    asOfDate: '2026-05-31',
    committedCount: 64,
    actualCount: 51,
    sourceNote: 'Mayıs 2026 SGK hizmet listesi',
  });
  // What was earned has been used in full, yet it is well below the estimate of 6,120,000.00.
  await request('tesvikYasam.supportSave', {
    ...here,
    supportType: 'sgk_isveren',
    estimatedMinor: 6_120_000_00,
    earnedMinor: 1_240_380_25,
    usedMinor: 1_240_380_25,
  });
  // Belongs to the company and not to a certificate, hence no spread of "here".
  await request('tesvikYasam.assessmentSave', {
    companyId,
    title: 'İkinci hat için depo otomasyonu',
    province: 'Kocaeli',
    investmentMinor: 42_000_000_00,
    naceCode: '28.22',
  });

  await request('tesvik.certificateAdd', {
    companyId,
    certificateNo: '498120',
    subject: 'Paketleme tesisi modernizasyonu',
    region: 1,
    investmentMinor: 27_300_000_00,
    contributionRate: '0.150000',
    discountRate: '0.500000',
    regime: '3305',
    applicationDate: '2023-02-20',
    issueDate: '2023-04-03',
    endDate: '2026-12-31',
    usedContributionMinor: 1_846_200_00,
  });
  // Imports stand at about 88% of the commitment (1,104,300.00 of 1,250,000.00) and exports at
  // about 55%, so the export side is the one lagging.
  await request('tesvik.diibAdd', {
    companyId,
    certificateNo: '2026/D1-03187',
    currency: 'EUR',
    startDate: '2026-01-15',
    endDate: '2027-01-14',
    importCommitmentMinor: 1_250_000_00,
    exportCommitmentMinor: 2_480_000_00,
    importActualMinor: 1_104_300_00,
    exportActualMinor: 1_367_925_00,
  });
}
