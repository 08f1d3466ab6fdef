/*
 * Checks the contribution ledger from planning a use to the table for the return, along with the
 * order of periods and the dates that decide the regime. The cases share one certificate with a
 * pool of 900.000, and two small builders supply records and plans with defaults that a case
 * overrides. No ledger is kept between tests: existing records are passed in with each call. Only
 * the first test builds one up step by step, writing each accepted use back before it plans the
 * next, and compares it with the separate calculation of the reduced corporate tax.
 */
import { expect, test } from 'vitest';
import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { figure } from '../../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../../parametre/seeds/index.ts';
import { CALENDAR_YEARS, fiscalYears } from '../../../sirket/periods/fiscal-year.ts';
import { inLira } from '../../../vergi/hesap/inputs.ts';
import { indirimliKvInputSchema } from '../../../vergi/indirimli-kv-input.ts';
import { hesaplaIndirimliKvDonemi } from '../../../vergi/tesvik/indirimli-kv.ts';
import { rejimiTuret } from '../../../vergi/tesvik/regime.ts';
import { resolveIncentiveParameters } from '../parameters.ts';
import type { ContributionSource } from '../records.ts';
import type { LedgerCertificate, LedgerUse } from './entitlement.ts';
import { buildDeclarationGuide } from './guide.ts';
import { comparePeriods, periodEndDate, periodLawDate } from './periods.ts';
import { planContributionUse, type UsePlanInput } from './planner.ts';
import { summarizeLedger } from './summary.ts';

const ID = '01HZX3V5J8Q2K4M6N7P8R9S0TA';
/**
 * With a discount of 60 % each lira of base is worth 15 kuruş of contribution in these cases,
 * which is where most expected amounts come from: 100 × 0,15 = 15.
 */
const RATES = { contributionRate: D('0.3'), discountRate: D('0.6') };
/**
 * Both dates lie after the change of regime, so the limits on years and on other income apply.
 * `early` and `old` below change the dates to get around them.
 */
const certificate: LedgerCertificate = {
  id: ID,
  certificateNo: 'B1',
  discountRate: RATES.discountRate,
  pool: figure(900_000),
  carriedUse: ZERO,
  rejim: { basvuruTarihi: '2025-12-01', belgeTarihi: '2026-02-10' },
  firstPeriodYear: null,
};

/**
 * The period doubles as the id, so two records of one period share it. `used` is not derived from
 * the base; many cases pass arbitrary small amounts because only the period or the base matters
 * there.
 */
const use = (period: string, taxableBase: number, used: number, changes: Partial<LedgerUse> = {}) => ({
  id: period,
  certificateId: ID,
  certificateNo: 'B1',
  period,
  source: 'yatirim' as const,
  taxableBase: D(taxableBase),
  used: D(used),
  ...changes,
});

/**
 * Parameters are those in force at the calendar end of the period, which is why a plan for 1999
 * finds none.
 */
const plan = (period: string, taxableBase: number, changes: Partial<UsePlanInput> = {}) =>
  planContributionUse(
    {
      period,
      source: 'yatirim',
      taxableBase: D(taxableBase),
      periodEarning: null,
      investmentPeriod: false,
      certificate,
      existing: [],
      otherCertificates: [],
      ...changes,
    },
    resolveIncentiveParameters([], periodEndDate(period, CALENDAR_YEARS)),
  );

test('the records of a year add up to what the reduced corporate tax of its last period uses', () => {
  // Bases run from the start of the year, so each line includes the one before it. The odd kuruş
  // are there to expose rounding that drifts between the quarters.
  const earnings = [
    ['2026-Q1', 1_200_000.55, 700_000],
    ['2026-Q2', 2_333_333.33, 1_999_999.99],
    ['2026', 3_100_000, 4_000_000],
  ] as const;
  // Grows during the loop and is what the next plan sees as `existing`; a period planned out of
  // order would be refused.
  const ledger: LedgerUse[] = [];
  const totalOf = (source: ContributionSource) =>
    ledger.filter((entry) => entry.source === source).reduce((sum, { used }) => sum.plus(used), ZERO);

  for (const [period, yatirim, diger] of earnings) {
    // The investment's own earnings must come first. At the end of the year they use 3.100.000 ×
    // 0,15 = 465.000 and leave 435.000 for other income, less than the half of 450.000.
    for (const [source, base] of Object.entries({ yatirim, diger }) as [ContributionSource, number][]) {
      const { ok, used, baseDelta } = plan(period, base, {
        source,
        investmentPeriod: true,
        existing: ledger,
      });
      // The planner takes the base of the year so far, but the record stores only the increase, so
      // that the records of a year can be added up.
      if (ok && used.value && baseDelta.value)
        ledger.push(use(period, baseDelta.value.toNumber(), used.value.toNumber(), { source }));
    }
    // The schema takes kuruş. `Math.round` removes the fraction that multiplying a floating-point
    // number by 100 can leave. The profit of 9.000.000 exceeds the 7.100.000 of both bases
    // together, so it does not become the limit.
    const input = indirimliKvInputSchema.parse({
      yil: 2026,
      donem: period,
      senaryo: 'gerceklesen',
      kurumlar: { ticariBilancoKariMinor: 9_000_000_00 },
      donemKazanci: {},
      belgeler: [
        {
          belgeId: ID,
          yatirimDonemi: true,
          yatirimKazanciMinor: Math.round(yatirim * 100),
          digerKazanciMinor: Math.round(diger * 100),
        },
      ],
    });
    const lira = inLira(input);
    // Nothing was used in earlier years or chains, so the year's total from this calculation can
    // be set against the ledger's sum.
    const { indirimliKv } = hesaplaIndirimliKvDonemi(
      {
        ...lira,
        donemSonu: periodEndDate(period, CALENDAR_YEARS),
        degerGunu: periodLawDate(period, CALENDAR_YEARS),
        belgeler: lira.belgeler.map((girdi) => ({
          girdi,
          no: 'B1',
          durum: 'aktif',
          havuz: certificate.pool.value,
          havuzTuru: 'hak_edilen',
          vergiIndirimOrani: certificate.discountRate,
          oncekiYillar: { yatirim: ZERO, diger: ZERO },
          zincir: { yatirim: ZERO, diger: ZERO },
          ilkKullanimYili: null,
          rejim: certificate.rejim,
        })),
      },
      { defter: DEFAULT_LEGAL_PARAMETERS },
    );
    // Compared after every period and not just at the end, so a quarter's error cannot be hidden
    // by a later correction.
    expect([totalOf('yatirim'), totalOf('diger')].map((total) => total.times(100).toNumber())).toEqual([
      indirimliKv.belgeler[0]?.yatirimKullanimMinor,
      indirimliKv.belgeler[0]?.digerKullanimMinor,
    ]);
  }
  // Half of the contribution at most goes to other income, and no more than the investment's own earnings leave.
  expect(totalOf('yatirim').plus(totalOf('diger')).toNumber()).toBe(900_000);
});

/**
 * Another certificate that has already taken 600.000 of the shared earnings.
 */
const others = [use('2026-Q1', 600_000, 90_000, { certificateId: 'C2' })];
/**
 * One lira of earlier use without a known first year: harmless under the older rules, but enough
 * to refuse other income under the newer ones.
 */
const early = { ...certificate, rejim: { belgeTarihi: '2025-06-15' }, carriedUse: D(1) };
const old = { ...certificate, rejim: { belgeTarihi: '2023-04-03' } };

test('another investment’s loss is no part of the earnings that the certificates share', () => {
  // The base exceeds the period's earnings by 400.000 with no other certificate involved, so the
  // message has to explain which total is wanted.
  const { block } = plan('2026', 2_400_000, { periodEarning: D(2_000_000) });
  expect(block?.message).toContain('zararı düşmeden kazanç edenlerin toplamını yazın');
});

// Several cases sit right at a limit: 99 falls below the 60 + 40 already recorded, and 400.001 +
// 600.000 passes 1.000.000 by one lira. The Q4 case fits its own period but breaks the annual
// earnings, 500.000 + 600.000. 2036 is the eleventh year counted from 2026, and 2030 the fifth.
// The plans run while the table is built, so an exception there would stop the whole file, not one
// case.
test.each<[string, ReturnType<typeof plan>]>([
  ['donem_kayitli', plan('2026-Q1', 5, { existing: [use('2026-Q1', 1, 1)] })],
  ['sonraki_donem_var', plan('2026-Q4', 5, { existing: [use('2026', 1, 1)] })],
  ['matrah_azaldi', plan('2026', 99, { existing: [use('2026-Q1', 60, 9), use('2026-Q2', 40, 6)] })],
  ['kazanc_asildi', plan('2026-Q2', 400_001, { periodEarning: D(1_000_000), otherCertificates: others })],
  [
    'kazanc_asildi',
    plan('2026-Q4', 500_000, {
      periodEarning: D(1_000_000),
      otherCertificates: [use('2026', 600_000, 90_000, { certificateId: 'C2' })],
      laterEarnings: [{ period: '2026', earning: D(1_000_000) }],
    }),
  ],
  ['sure_doldu', plan('2036', 5, { existing: [use('2026', 1, 1)] })],
  ['belge_tarihi_eksik', plan('2026', 5, { certificate: { ...certificate, rejim: {} } })],
  ['yatirim_donemi_degil', plan('2026', 5, { source: 'diger', certificate: early })],
  [
    'diger_suresi_doldu',
    plan('2030', 5, { source: 'diger', investmentPeriod: true, existing: [use('2026', 1, 1)] }),
  ],
  [
    'ilk_yil_bilinmiyor',
    plan('2026', 5, {
      source: 'diger',
      investmentPeriod: true,
      certificate: { ...certificate, carriedUse: D(1) },
    }),
  ],
  ['diger_payi_bilinmiyor', plan('2026', 5, { source: 'diger', investmentPeriod: true, certificate: old })],
  ['kullanim_yok', plan('2026', 5, { certificate: { ...certificate, carriedUse: D(900_000) } })],
  ['parametre_eksik', plan('1999', 5)],
])('a use is refused with %s', (code, { ok, block, used }) => {
  expect([ok, block?.code, used.value]).toEqual([false, code, null]);
});

test('the other records leave a use alone: another source, another year, an old certificate’s age', () => {
  // The third quarter comes later than the planned one and would block it if it had the same
  // source; the record of 2027 would do so if it were of the same year.
  const otherChains = [use('2026-Q3', 9, 9, { source: 'diger' }), use('2027-Q1', 9, 9)];
  expect(plan('2026-Q2', 100, { existing: otherChains })).toMatchObject({
    kind: 'ilk',
    used: { value: D(15) },
  });
  // The same year and the same first use are refused above for a certificate of the new regime.
  expect(plan('2036', 100, { certificate: old, existing: [use('2026', 1, 1)] }).ok).toBe(true);
  // Before law 7555 other income had no number of periods, so nobody needs to know the first.
  expect(plan('2026', 100, { source: 'diger', investmentPeriod: true, certificate: early }).ok).toBe(true);
  // Since then it has four periods, whether the investment goes on or not.
  expect(plan('2026', 100, { source: 'diger' }).ok).toBe(true);
  // Counterpart of the refused 400.001: 400.000 + 600.000 meets the earnings exactly, and equality
  // is allowed.
  const exact = { periodEarning: D(1_000_000), otherCertificates: others };
  expect(plan('2026-Q2', 400_000, exact).earningsCheck).toBe('uygun');
});

test('a quarter counts from the start of the fiscal year, and a year comes after its quarters', () => {
  const july = fiscalYears([{ startDate: '2025-07-01', endDate: '2026-06-30' }]);
  // Pairs the last day of each period with the day whose law applies to it.
  const ends = (years: typeof CALENDAR_YEARS) =>
    ['2025-Q1', '2025-Q3', '2025'].map((period) => [
      periodEndDate(period, years),
      periodLawDate(period, years),
    ]);
  expect(ends(CALENDAR_YEARS).flat()).toEqual([
    '2025-03-31',
    '2025-03-31',
    '2025-09-30',
    '2025-09-30',
    '2025-12-31',
    '2025-12-31',
  ]);
  // The third quarter ends in March 2026, yet its law date stays at 31 December 2025, as does that
  // of the full year. Only the first quarter, ending before that day, keeps its own end.
  expect(ends(july).flat()).toEqual([
    '2025-09-30',
    '2025-09-30',
    '2026-03-31',
    '2025-12-31',
    '2026-06-30',
    '2025-12-31',
  ]);
  expect(['2026-Q1', '2025', '2025-Q4'].sort(comparePeriods)).toEqual(['2025-Q4', '2025', '2026-Q1']);
});

test('the summary lists the periods by their text and tells the sources apart', () => {
  const periods = summarizeLedger([
    use('2025', 30, 4),
    use('2026-Q1', 70, 11),
    use('2025-Q4', 50, 8, { source: 'diger' }),
    use('2025-Q4', 20, 3, { source: 'diger' }),
  ]);
  // Newest first by text puts '2025-Q4' ahead of '2025', the reverse of what `comparePeriods`
  // would give, where the year is later than its quarters.
  expect(periods.map(({ period, count }) => [period, count])).toEqual([
    ['2026-Q1', 1],
    ['2025-Q4', 2],
    ['2025', 1],
  ]);
  const amounts = (figures: { value: Decimal | null }[]) => figures.map(({ value }) => value?.toNumber());
  const fourth = periods[1];
  // Both records of the quarter are other income: 8 + 3 = 11 used on a base of 50 + 20 = 70, and a
  // zero without sources for the investment's share.
  expect(
    fourth && amounts([fourth.investmentUsed, fourth.otherUsed, fourth.total, fourth.taxableBase]),
  ).toEqual([0, 11, 11, 70]);
  expect(fourth?.investmentUsed.sources).toEqual([]);
});

test('the return’s table takes the typed base, else what the ledger holds of the year', () => {
  // `source` changes the record of 2026-Q1 alone; a typed base counts as the investment's own
  // because `investmentPeriod` is false. The spending of 2.000.000 earns 600.000, and the shared
  // certificate's pool of 900.000 plays no part.
  const guide = (
    period: string | null,
    taxableBase: number | null,
    carriedUse = 100_000,
    source: ContributionSource = 'yatirim',
  ) =>
    buildDeclarationGuide(
      {
        certificate: {
          ...certificate,
          ...RATES,
          date: '2026-02-10',
          investment: D(5_000_000),
          carriedUse: D(carriedUse),
        },
        spendings: [
          { id: 's', spentOn: '2026-03-01', amount: D(2_000_000), description: null, tags: ['vergi'] },
        ],
        uses: [use('2026-Q1', 400_000, 60_000, { source }), use('2025', 200_000, 30_000)],
        period,
        taxableBase: taxableBase === null ? null : D(taxableBase),
        investmentPeriod: false,
      },
      resolveIncentiveParameters([], '2026-12-31'),
    );
  const summary = ({ summary: found }: ReturnType<typeof guide>) => [
    found.remainingAtStart.value?.toNumber(),
    found.currentUse.value?.toNumber(),
    found.carryForward.value?.toNumber(),
    found.reducedBase.value?.toNumber(),
  ];
  // Of 600.000 earned, 130.000 went before 2026.
  expect(summary(guide('2026', null))).toEqual([470_000, 60_000, 410_000, 400_000]);
  // The typed base replaces the 60.000 of the first quarter, which has the same source: 3.000.000
  // × 0,15 = 450.000, leaving 20.000.
  expect(summary(guide('2026', 3_000_000))).toEqual([470_000, 450_000, 20_000, 3_000_000]);
  // Now the recorded use has another source and stays: 300.000 + 60.000 of contribution, on
  // 2.000.000 + 400.000 of base.
  const added = guide('2026', 2_000_000, 100_000, 'diger');
  expect(summary(added)).toEqual([470_000, 360_000, 110_000, 2_400_000]);
  expect(added.steps.join()).toContain('sınırlı: 300.000,00 ₺');
  expect(added.warnings.join()).toContain('öbür kaynaktan kullanılan 60.000,00 ₺');
  // The year has a record for its first quarter but none for '2026' itself, hence the warning.
  expect(guide('2026', null).warnings.at(-1)).toContain('yılın önceki kayıtlarından');
  // 700.000 carried in and 30.000 from 2025 exceed the 600.000 earned by 130.000.
  expect(guide('2026', null, 700_000).warnings[0]).toContain('hak edileni 130.000,00 ₺ aşıyor');
  expect(guide(null, 5)).toMatchObject({ computed: false, summary: { currentUse: { value: null } } });
  expect(guide('2027', null).warnings[0]).toContain('defterde kullanım kaydı yok');
});

// An application up to 15 June 2025 keeps the old regime even when the certificate comes in
// September. Without an application date, an issue by 23 July settles it, but a later one leaves
// the answer open, so null is expected and not a guess; the same holds for a late application
// without an issue date.
test.each([
  ['2025-06-10', '2025-07-23', false],
  ['2025-06-15', '2025-09-01', false],
  ['2025-06-16', '2025-07-24', true],
  [null, '2025-07-23', false],
  [null, '2025-07-24', null],
  ['2025-09-01', null, null],
])(
  'applied for on %s and issued on %s, a certificate is under the new regime: %s',
  (basvuruTarihi, belgeTarihi, yeniRejim) => {
    expect(rejimiTuret({ basvuruTarihi, belgeTarihi }).yeniRejim).toBe(yeniRejim);
  },
);
