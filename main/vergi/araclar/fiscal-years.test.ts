// TEM keeps its books from July to June.
import { beforeAll, expect, test } from 'vitest';
import { vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import { VERGI_HESAP_UCLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';

/**
 * Sets the clock to 15 July 2026, two weeks after TEM's fiscal year has closed, and names that
 * year 2025, the calendar year in which it begins. The period needs the company's id, so the calls
 * follow one another.
 */
async function temCompany() {
  const core = await testCore({ seeded: true, now: '2026-07-15T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'TEM', name: 'Tem' });
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  const period = { companyId, year: 2025, interimMonths: 12, ...days };
  return { core, owner, companyId, periodId: (await owner.call('periods.create', period)).id };
}

/**
 * One core serves all the tests here. The first three write to TEM itself, the later ones create
 * companies of their own through the same owner, so a new record for TEM can change what a later
 * test reads.
 */
let tem: Awaited<ReturnType<typeof temCompany>>;
beforeAll(async () => {
  tem = await temCompany();
});

/**
 * The schema parses the raw input before the tool's endpoint gets it together with the company.
 * The default company is read at the moment of the call, when beforeAll has already filled it.
 * Figures become numbers by key and journal dates lose their duplicates; a tool without a journal
 * gives an empty list of days.
 */
async function run(arac: VergiAraci, girdi: unknown, companyId = tem.companyId) {
  const input = { companyId, ...vergiHesapIstegiSchema.parse({ arac, girdi }) };
  const { kalemler, journal = [] } = await tem.owner.call(VERGI_HESAP_UCLARI[arac], input);
  const values = Object.fromEntries(kalemler.map(({ key, figure }) => [key, Number(figure.value)]));
  return { values, days: [...new Set(journal.map(({ date }) => date))] };
}

test('a debt through the whole year bears a whole year’s interest', async () => {
  const { core, owner, companyId, periodId } = tem;
  // The debt opens on the first day of the fiscal year and is paid on its last, so it runs across
  // the turn of the calendar year.
  await importLedger(core, companyId, [
    'Tarih;Hesap Kodu;Cari Kodu;Borç;Alacak',
    '01.07.2025;131.01;O1;100000;',
    '30.06.2026;131.01;O1;;100000',
  ]);
  const input = { companyId, periodId, year: 2025, accountPrefix: '131', ratePercent: 40 };
  const { report } = await owner.call('musteri.adatReport', input);
  // From 1 July 2025 to 30 June 2026 there are 364 days, and 100,000 × 0.40 × 364 / 365 gives
  // 39,890.41. The array in the match also demands exactly one note.
  expect(report).toMatchObject({ totalInterest: { value: '39890.41' }, notes: [expect.any(String)] });
  // The tool must reach the same interest from the same ledger. Its rate is a fraction, 0.4, where
  // the report above takes 40 as a percentage.
  const { values } = await run('adat', {
    yon: 'ortaklardanAlacak',
    kaynak: 'muavin',
    emsalKaynagi: 'elle',
    yillikFaizOrani: '0.4',
    muavin: { yil: 2025, hesapGrubu: '131' },
  });
  expect(values.toplamFaiz).toBe(39_890.41);
  // 31 May 2026 lies in the fiscal year named 2025, though not in the calendar year 2025. The debt
  // is still open on that day, as its payment follows on 30 June.
  const aging = {
    companyId,
    periodId,
    asOf: '2026-05-31',
    direction: 'alacak',
    accountPrefix: '131',
  } as const;
  expect((await owner.call('musteri.agingReport', aging)).report?.totalBalance.status).toBe('kesin');
});

/**
 * Fields ending in Minor count hundredths, so 100_000_00 is 100,000.00.
 */
const machine = { ad: 'Makine', maliyetMinor: 100_000_00, iktisapTarihi: '2026-03-10' };

test('what was bought in March belongs to the year until June, and a car has four months of it', async () => {
  // A life of five years gives 100,000 / 5 = 20,000, a full year's share although the machine came
  // in the ninth month. The entry must bear the last day of the fiscal year, not 31 December.
  const varliklar = [{ ...machine, elleOmur: 5 }];
  expect(await run('amortisman', { yil: 2025, varliklar })).toMatchObject({
    values: { yilAmortismani: 20_000 },
    days: ['2026-06-30'],
  });
  // March to June are the four months: 20,000 × 4 / 12 = 6,666.67. The list number takes the place
  // of a typed life.
  const car = { yil: 2025, varliklar: [{ ...machine, listeSira: '6.1' }] };
  expect((await run('amortisman', car)).values.yilAmortismani).toBe(6_666.67);
  // Here the purchase is told as a year and a month. Its 2026 is a calendar year while yil names
  // the fiscal one, and the result must agree with the car above.
  const { values } = await run('binekOto', {
    yil: 2025,
    araclar: [{ edinme: 'sifir', iktisapBedeliVergisizMinor: 100_000_00, iktisapYili: 2026, iktisapAyi: 3 }],
  });
  expect(values.amortismanIndirilebilir).toBe(6_666.67);
});

test('a quarter of the next calendar year has the rates of its fiscal year, and the certificates of its days', async () => {
  const { owner, companyId } = tem;
  // In a year from July the third quarter runs from January to March, so it lies in the calendar
  // year after the one that names it.
  const third = { donem: 3, ticariKarMinor: 1_000_000_00 };
  // A call lays its own fields over the common quarter. Nothing was calculated before, so odenecek
  // is not lowered by earlier quarters: the first value, 240,000, is 24% of 1,000,000.
  const quarterOf = async (yil: number, donem: object) =>
    (await run('geciciVergi', { yil, oncekiHesaplananMinor: 0, donemler: [{ ...third, ...donem }] })).values;
  // Manufacturing has its own rate in the years that begin from 2027 on, the minimum tax holds in those from 2025 on.
  expect(await quarterOf(2026, { uretimKazanciMinor: 1_000_000_00 })).toMatchObject({ odenecek: 240_000 });
  // The quarter lies in 2025, but its fiscal year began in 2024, so the minimum tax must stay out.
  // Taking 900,000 from 1,000,000 leaves 100,000, and 25% of that is 25,000.
  expect(await quarterOf(2024, { asgaridenDusulemeyenMinor: 900_000_00 })).toMatchObject({
    odenecek: 25_000,
  });

  // Application, issue and the spending of 3 March fall between January and March 2026, the third
  // fiscal quarter. The spending is entered second because it needs the certificate's id.
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: 'B1',
    investmentMinor: 10_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    applicationDate: '2026-02-01',
    issueDate: '2026-02-10',
  });
  await owner.call('tesvik.spendingAdd', {
    companyId,
    certificateId,
    spentOn: '2026-03-03',
    amountMinor: 5_000_000_00,
    kind: 'makine',
    tags: ['vergi'],
  });
  // The three calls differ in donem alone. Where the certificate counts, 1,000,000 × 25% × 0.6
  // gives 150,000, well below the 5,000,000 × 0.3 = 1,500,000 that the spending would bear.
  const usedIn = async (donem: string) => {
    const reduced = {
      yil: 2025,
      donem,
      senaryo: 'gerceklesen',
      kurumlar: { ticariBilancoKariMinor: 2_000_000_00 },
      donemKazanci: { yatirimMinor: 1_000_000_00 },
      belgeler: [{ belgeId: certificateId }],
    };
    return (await run('indirimliKv', reduced)).values.kullanilanKatki;
  };
  // The second quarter ended on 31 December 2025, before the certificate was applied for, hence
  // the 0.
  expect([await usedIn('2025-Q2'), await usedIn('2025-Q3'), await usedIn('2025')]).toEqual([
    0, 150_000, 150_000,
  ]);
});

test('a fiscal year has the values of the year in which it began, also when it is named for the one in which it ends', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'SON', name: 'Son' });
  // This year is called 2025 but starts in 2024, the opposite of TEM's naming, so a lookup by name
  // alone would bring the values of the wrong year.
  const days = { startDate: '2024-07-01', endDate: '2025-06-30' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...days });
  const valuesOf = async (arac: VergiAraci, girdi: object) =>
    (await run(arac, { yil: 2025, ...girdi }, companyId)).values;
  // The minimum tax holds in the years that begin from 2025 on.
  const earned = { ticariBilancoKariMinor: 1_000_000_00, asgaridenDusulemeyenIstisnalarMinor: 900_000_00 };
  // (1,000,000 − 900,000) × 25% = 25,000, with no minimum tax to raise it.
  expect(await valuesOf('kurumlar', earned)).toMatchObject({ odenecekKv: 25_000 });
  const kiymetler = [{ ad: 'Makine', defterDegeriMinor: 100_000_00 }];
  // 0.4393 is the revaluation rate of 2024, the year of the first day.
  expect(await valuesOf('yenidenDegerleme', { tur: 'surekli', kiymetler })).toMatchObject({ oran: 0.4393 });
});

test('of two fiscal years with one name, the tools mean that of the chosen period', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'TASFIYE', name: 'Tasfiye' });
  const periodOf = (startDate: string, endDate: string) =>
    owner.call('periods.create', { companyId, year: 2026, interimMonths: 12, startDate, endDate });
  // The periods meet without a gap or an overlap. Their order here is the order of the expected
  // pairs below.
  const periods = [await periodOf('2026-01-01', '2026-05-31'), await periodOf('2026-06-01', '2026-12-31')];
  const girdi = { yil: 2026, donemler: [{ donem: 2, ticariKarMinor: 1_000_00 }] };
  // The endpoint is called without run, which takes no period and does not hand back asOf.
  const input = { companyId, ...vergiHesapIstegiSchema.parse({ arac: 'geciciVergi', girdi }) };
  const lastDays = periods.map(async ({ id: periodId }) => {
    const { asOf } = await owner.call(VERGI_HESAP_UCLARI.geciciVergi, { ...input, periodId });
    return asOf;
  });
  // The first period closes on 31 May and cuts the second quarter short; the other one reaches the
  // quarter's usual end.
  expect(await Promise.all(lastDays)).toEqual(['2026-05-31', '2026-06-30']);

  // What was paid for April and May is taken off once.
  const filed = { kind: 'gecici', periodLabel: '2026-Q2', status: 'verildi' } as const;
  // The return bears a quarter's label and no period. April to June touches both periods, so its
  // 100 could be counted in each.
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 100_00 } });
  // The range ends with the first period, which ties the deduction to it. The id and version
  // returned here are what the finalizing call needs.
  const { id, version } = await owner.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2026,
    periodFrom: '2026-01-01',
    periodTo: '2026-05-31',
    partialReason: 'Tasfiye',
    profitMinor: 900_00,
    priorSpendManualMinor: 0,
    carryInManualMinor: 500_00,
  });
  await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
  const asked = { companyId, arac: 'kurumlar', yil: 2026 } as const;
  const offered = periods.map(async ({ id: periodId }) => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { ...asked, periodId });
    return alanlar.map(({ key }) => key);
  });
  // This check must stay before the loss is declared below, since that adds a field to the second
  // period's list.
  expect(await Promise.all(offered)).toEqual([['asgaridenDusulebilirIstisnalar', 'odenenGeciciVergi'], []]);
  const quarterly = periods.map(async ({ id: periodId }) => {
    const { reason } = await owner.call('vergiHesap.oneriler', { ...asked, arac: 'geciciVergi', periodId });
    return reason?.includes('Tasfiyede geçici vergi ödenmez');
  });
  // A missing reason would give undefined, not false, so the first period must have a reason too,
  // just a different one.
  expect(await Promise.all(quarterly)).toEqual([false, true]);

  // The months before a liquidation leave it their loss.
  const declared = { companyId, kind: 'kurumlar', periodLabel: '2026', status: 'verildi' } as const;
  const totals = { ticariKarMinor: -118_781_84, kkegMinor: 0 };
  // Both periods share the label 2026, so this return has to name the one it belongs to.
  await owner.call('beyanname.kaydet', { ...declared, periodId: periods[0]?.id ?? null, totals });
  const losses = periods.map(async ({ id: periodId }) => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { ...asked, periodId });
    return alanlar.find(({ key }) => key === 'gecmisYilZararlari')?.figure.value;
  });
  // The period that made the loss is not offered it. The following one gets it without the minus
  // sign.
  expect(await Promise.all(losses)).toEqual([undefined, '118781.84']);
});

test('a year from February has provisional tax days of its own', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'SUBAT', name: 'Şubat' });
  const days = { startDate: '2025-02-01', endDate: '2026-01-31' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...days });
  const girdi = { yil: 2025, donemler: [{ donem: 1, ticariKarMinor: 1_000_00 }] };
  // The first quarter runs from February to April, and 17 June is the 17th of the second month
  // after it. A calendar quarter would end in March and give a day in May.
  const { ozet } = await owner.call('vergiHesap.geciciVergi', { companyId, girdi });
  expect(ozet).toContain('son gün 17.06.2025');
});

test('a client taken over in August still has the provisional tax that its former office declared', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'DEVIR', name: 'Devir' });
  const days = { startDate: '2025-08-01', endDate: '2025-12-31' };
  const period = { companyId, year: 2025, interimMonths: 5, ...days };
  const { id: periodId } = await owner.call('periods.create', period);
  // April to June lies wholly before the period's first day, so a search limited to the period's
  // own days would miss this return.
  const filed = { companyId, kind: 'gecici', periodLabel: '2025-Q2', status: 'verildi' } as const;
  const totals = { hesaplananMinor: 250_000_00, odenecekMinor: 150_000_00 };
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2025-08-10', totals });
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2025 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // It counts from the year's first day and had something to pay: the first quarter's may lack.
  const { figure } = alanlar.find(({ key }) => key === 'oncekiHesaplanan.3') ?? {};
  // The third quarter is offered the 250,000 that was calculated, not the 150,000 that was to be
  // paid.
  expect(figure).toMatchObject({ value: '250000', status: 'kesin' });
});

test('a return that tells only what was to be paid leaves open what was calculated before', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'ODENEN', name: 'Ödenen' });
  const period = { companyId, year: 2025, interimMonths: 9 };
  const { id: periodId } = await owner.call('periods.create', period);
  const filed = { companyId, kind: 'gecici', status: 'verildi' } as const;
  // The second return has no hesaplananMinor, which is the gap under test.
  const returns = [
    ['2025-Q1', { hesaplananMinor: 100_00, odenecekMinor: 100_00 }],
    ['2025-Q2', { odenecekMinor: 50_00 }],
  ] as const;
  for (const [periodLabel, totals] of returns)
    await owner.call('beyanname.kaydet', { ...filed, periodLabel, filedAt: '2025-08-10', totals });
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2025 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  const { figure } = alanlar.find(({ key }) => key === 'oncekiHesaplanan.3') ?? {};
  // The 100 comes from the first quarter. The 50 is an amount to pay and must not stand in for a
  // calculated one, so the figure is marked kismi instead of kesin.
  expect(figure).toMatchObject({ value: '100', status: 'kismi' });
});

test('a company founded in May is offered what its first returns have calculated, to its last quarter', async () => {
  const { owner } = tem;
  const { id: companyId } = await owner.call('companies.create', { code: 'MAYIS', name: 'Mayıs' });
  const days = { startDate: '2025-05-12', endDate: '2025-06-30' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 2, ...days });
  // Saves the return of one quarter, then reads the field of the next. The second call finds the
  // first one's return already there, so their order matters.
  const offered = async (quarter: number, hesaplananMinor: number) => {
    const filed = { companyId, kind: 'gecici', status: 'verildi', periodLabel: `2025-Q${quarter}` } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { hesaplananMinor, odenecekMinor: 0 } });
    const asked = { companyId, arac: 'geciciVergi', yil: 2025 } as const;
    const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
    return alanlar.find(({ key }) => key === `oncekiHesaplanan.${quarter + 1}`)?.figure.value;
  };
  expect(await offered(2, 300_00)).toBe('300');
  // The result is 700 and not 300 + 700, because a later return counts from the start of the year
  // and replaces the earlier. The fourth quarter gets its field although the period ends on 30
  // June.
  expect(await offered(3, 700_00)).toBe('700');
});
