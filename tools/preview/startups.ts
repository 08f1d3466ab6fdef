/*
 * Fills a test core with linked records by sending requests one after another, each awaited before
 * the next. A record that others refer to is saved first and the id from its answer is passed on:
 * the patent's to its incomes and its task, the obligation's to its investment, the older
 * support's to its successor. The export records sit in a second function that takes nothing from
 * the first but the core and the company. Amounts are whole numbers in the minor unit with the
 * last two digits set apart, so 750_000_00 means 750,000.00.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** A year of startup, patent and export records, some with something left to do. */
export async function addStartups(core: TestCore, companyId: string): Promise<void> {
  const { request } = core;
  // Of the 750,000.00 paid in, 610,400.00 counts as used, which leaves 139,600.00.
  await request('giris.finansmanKaydet', {
    companyId,
    dealKind: 'yatirimci_indirimi',
    label: 'Deniz Robotik A.Ş. sermaye desteği',
    counterparty: 'Deniz Robotik A.Ş.',
    phase: 'kapandi',
    closingDocs: 'Tescil gazetesi 12.05.2025',
    instrument: 'pay',
    sharePercent: '7.5',
    deductionRoute: 'teknogirisim_sermaye',
    investorTaxpayer: 'kurum',
    investorProfitMinor: 12_480_350_00,
    investorEquityMinor: 31_200_000_00,
    capitalPaidMinor: 750_000_00,
    capitalPaidOn: '2025-05-12',
    projectUsedMinor: 610_400_00,
  });
  // With 540,000.00 paid of 1,350,000.00 committed, 40 percent has arrived and 810,000.00 is open.
  await request('giris.finansmanKaydet', {
    companyId,
    dealKind: 'hibe',
    label: 'Çekirdek destek programı',
    phase: 'sozlesme',
    callRef: '2025-2. çağrı',
    instrument: 'hibe',
    committedMinor: 1_350_000_00,
    paidMinor: 540_000_00,
  });
  await request('giris.rozetKaydet', {
    companyId,
    name: 'Atlas Görüntü İşleme',
    phase: 'verildi',
    badgeRef: 'TR-2024-0187',
    issuedOn: '2024-11-04',
    validTo: '2027-11-04',
    criteriaChangedOn: '2025-09-01',
  });
  // The first row has no date, so soldOn is undefined: the phase becomes 'iktisap' and the last
  // spread adds nothing, which leaves saleProceedsMinor out altogether. The second row has one and
  // becomes 'satildi' with its proceeds.
  for (const [personRef, soldOn] of [['P-014'], ['P-027', '2026-02-10']])
    await request('giris.payKaydet', {
      companyId,
      personRef: personRef ?? '',
      phase: soldOn ? 'satildi' : 'iktisap',
      grantedOn: '2025-01-15',
      acquiredOn: '2025-03-03',
      soldOn,
      shares: '1250',
      acquisitionValueMinor: 1_875_000_00,
      valuationBasis: 'Bağımsız değerleme raporu',
      annualWageMinor: 1_140_000_00,
      ...(soldOn && { saleProceedsMinor: 2_010_000_00 }),
    });

  // The answer is kept because the incomes and the fee task below need the patent's id as their
  // assetId.
  const patent = await request('giris.fikriHakKaydet', {
    companyId,
    title: 'Titreşim sönümleyici bağlantı elemanı',
    ipType: 'patent',
    stage: 'tescilli',
    holder: 'sirket',
    officeRef: '2021/008842',
    applicationOn: '2021-06-01',
    registeredOn: '2023-02-21',
    protectionEndsOn: '2041-06-01',
    argeInTurkey: 'evet',
    tgbOverlap: 'hayir',
  });
  await request('giris.fikriHakKaydet', {
    companyId,
    title: 'Atlas Vizyon',
    ipType: 'marka',
    stage: 'basvuruldu',
  });
  // The null leaves the second income without an attributed amount, which is not the same as
  // attributing zero to it.
  for (const [incomeOn, amountMinor, attributedMinor] of [
    ['2025-04-30', 860_000_00, 612_500_00],
    ['2025-10-31', 415_250_00, null],
  ] as const)
    await request('giris.ipGelirKaydet', {
      companyId,
      assetId: patent.id,
      incomeOn,
      kind: 'lisans',
      counterpartySide: 'yurt_disi',
      counterpartyName: 'Nordwind GmbH',
      amountMinor,
      attributedMinor,
      attributionBasis: 'Lisans sözleşmesi ve maliyet tablosu',
    });
  // The due date is five years to the day after the patent's applicationOn, 2021-06-01, in step
  // with the title; move them together.
  await request('giris.ipGorevKaydet', {
    companyId,
    assetId: patent.id,
    kind: 'yillik_ucret',
    title: '5. yıl ücretinin ödenmesi',
    dueOn: '2026-06-01',
    feeMinor: 4_850_00,
  });

  const duty = await request('giris.yukumlulukKaydet', {
    companyId,
    regime: 'tgb_4691',
    label: '2024 teknokent istisnası',
    incomeYear: 2024,
    declarationYear: 2025,
    fundYear: 2025,
    sourceAmountMinor: 18_640_000_00,
  });
  // Paying 400,000.00 of a commitment of 600,000.00 leaves 200,000.00 open on this obligation.
  await request('giris.yatirimKaydet', {
    companyId,
    obligationId: duty.id,
    label: 'Ufuk GSYF katılma payı',
    instrument: 'fon',
    eligibility: 'uygun',
    commitmentMinor: 600_000_00,
    paidMinor: 400_000_00,
    paidOn: '2025-12-18',
  });
  // Unlike the obligation above, this one has no declaration year, no source amount and no
  // investment.
  await request('giris.yukumlulukKaydet', {
    companyId,
    regime: 'arge_5746',
    label: '2025 Ar-Ge indirimi',
    incomeYear: 2025,
    fundYear: 2026,
  });
  await addExports(core, companyId);
}

async function addExports({ request }: TestCore, companyId: string): Promise<void> {
  // Both services spread these fields first, so a field written after the spread would win over
  // the shared one.
  const service = {
    companyId,
    taxYear: 2025,
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    currency: 'EUR',
    earningBasis: 'Proje kârlılık tablosu',
    transferDeadline: '2026-04-30',
  } as const;
  await request('ihrac.hizmetKaydet', {
    ...service,
    label: 'Nordwind bakım modülü',
    invoiceOn: '2025-03-14',
    customerName: 'Nordwind GmbH',
    customerCountry: 'Almanya',
    amountMinor: 48_000_00,
    earningMinor: 1_126_400_00,
    transferredMinor: 1_126_400_00,
    transferredOn: '2025-04-02',
  });
  // Only 300,000.00 of the 642,900.00 earned is transferred, so 342,900.00 remains, while the
  // service above is transferred in full. The customer's country and the invoice amount are left
  // out here.
  await request('ihrac.hizmetKaydet', {
    ...service,
    label: 'Sahil rezervasyon arayüzü',
    invoiceOn: '2025-08-20',
    customerName: 'Costa Verde SL',
    earningMinor: 642_900_00,
    transferredMinor: 300_000_00,
    transferredOn: '2025-11-05',
  });
  // Must be saved before the 2025 support, which names it as previousSupportId.
  const earlier = await request('ihrac.destekKaydet', {
    companyId,
    label: 'Yurt dışı fuar desteği 2023',
    scheme: 'fuar',
    regime: 'onceki',
    limitMinor: 900_000_00,
    startOn: '2023-01-01',
    endOn: '2024-12-31',
  });
  const current = await request('ihrac.destekKaydet', {
    companyId,
    label: 'Yurt dışı fuar desteği 2025',
    scheme: 'fuar',
    regime: 'hizmet',
    decisionRef: 'E-4471',
    limitMinor: 2_400_000_00,
    limitBasis: 'Onay yazısı',
    startOn: '2025-01-01',
    endOn: '2027-12-31',
    previousSupportId: earlier.id,
  });
  // Each use falls within its own support's dates and limit: 184,700.00 of the first stays unused,
  // and 1,913,250.00 of the second.
  for (const [supportId, usedOn, amountMinor] of [
    [earlier.id, '2024-05-20', 715_300_00],
    [current.id, '2025-06-11', 486_750_00],
  ] as const)
    await request('ihrac.kullanimKaydet', {
      companyId,
      supportId,
      usedOn,
      amountMinor,
      description: 'Stant kirası',
    });
  await request('ihrac.uluslararasiKaydet', {
    companyId,
    label: 'Akıllı liman sensörleri',
    program: 'eureka',
    role: 'ortak',
    internationalStatus: 'secildi',
    nationalStatus: 'basvuruldu',
    eligibleCostMinor: 315_000_00,
    coFinancingMinor: 94_500_00,
    rate: '48.35',
    rateOn: '2026-01-15',
  });
  await request('ihrac.profilKaydet', {
    companyId,
    label: 'Bölgesel yazılım merkezi',
    kind: 'nitelikli_hizmet',
    eligibility: 'dogrulanmali',
    countryCount: 4,
    foreignRelatedRevenuePercent: '82.5',
  });
}
