/*
 * Pins the rules of the venture modules with tables of small cases, most of which change a few
 * fields of one complete base record. Every check passes its day in as a fixed string, so no
 * result depends on when the tests run. Sums are worked out from the default legal parameters,
 * except in the badge assessments, which enter their own. Many cases sit in pairs on either side
 * of a boundary: the last day and the day after, the threshold and one kuruş below it. An unknown
 * result is expected as null and never as zero.
 */
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { assessBadge, type BadgeInput, lacksBadgeOn } from './badge.ts';
import { type DealInput, investorDeductions } from './deal.ts';
import { assessIpAsset, assessIpIncome, type IpAssetInput, type IpIncomeInput } from './ip.ts';
import { collectAttention, entriesOf, girisIssue } from './issue.ts';
import { computeVcObligation, type VcInvestmentInput, type VcObligationInput } from './obligation.ts';
import { girisAddMonths } from './parameters.ts';
import { assessShare, assessShares, type ShareInput } from './share.ts';

/**
 * Expected sums in the cases below follow from these seeds, so a changed rate, cap or threshold
 * there changes the results here.
 */
const law = DEFAULT_LEGAL_PARAMETERS;
/**
 * Turns a figure into comparable text and keeps null for a missing value, so that an unknown sum
 * can't pass for '0'.
 */
const textOf = ({ value }: { value: { toString(): string } | null }) => value?.toString() ?? null;
/**
 * Keeps the order of the issues, and the comparisons with toEqual therefore check that order too.
 */
const codesOf = (issues: readonly { code: string }[]) => issues.map(({ code }) => code);

// A day that the target month lacks falls back to that month's last day: 31 January plus one month
// is 29 February in a leap year. Counting back thirteen months crosses two year ends. A date that
// doesn't exist, such as 30 February, gives null instead of rolling over into March.
test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-01-15', -13, '2022-12-15'],
  ['2024-02-30', 1, null],
])('%s and %i months give %s', (date, months, expected) => {
  // The function takes and returns ISO date text, so the comparison involves no time zone.
  expect(girisAddMonths(date, months)).toBe(expected);
});

/**
 * Amounts are in kuruş, and the last group of two digits holds them: 250_000_00 is 250,000 lira.
 * The payment falls on the last day of 2026, which lets a case move today by one day to put it
 * before or after the deadline.
 */
const investment: VcInvestmentInput = {
  id: 'a',
  label: 'Fon',
  instrument: 'fon',
  eligibility: 'uygun',
  commitmentMinor: 900_000_00,
  paidMinor: 250_000_00,
  paidOn: '2026-12-31',
  marketValueMinor: 700_000_00,
  fulfilledMinor: null,
  fulfilledBasis: null,
};
/**
 * With no deadline and no amount from a document, both come from the law. The source of 10,000,000
 * lira at 3 percent requires 300,000, while 250,000 was paid, so the base case ends 50,000 short.
 */
const obligation: VcObligationInput = {
  label: '2025 istisnası',
  regime: 'tgb_4691',
  incomeYear: 2025,
  declarationYear: 2026,
  fundYear: 2026,
  sourceAmountMinor: 10_000_000_00,
  investDeadline: null,
  requiredManualMinor: null,
  requiredManualBasis: null,
  investments: [investment],
};

// A payment dated after today doesn't count yet, hence counted is 0 on 30 December. Once the
// deadline has passed, the shortfall is 50,000 and the correction base 2,000,000, a fifth of the
// source. The threshold itself already obliges: 5,000,000 requires 150,000, but one kuruş less
// requires nothing. A source of 9,000,000,000 would give 270,000,000 and is held at the cap of
// 100,000,000. A deadline from a document replaces the derived one, so a payment made after it
// counts as 0.
test.each<[string, Partial<VcObligationInput>, string, object]>([
  [
    'still open',
    {},
    '2026-12-30',
    { status: 'bekliyor', required: '300000', counted: '0', correctionBase: '0' },
  ],
  [
    'short after the deadline',
    {},
    '2027-01-01',
    { status: 'eksik_yerine_getirildi', counted: '250000', shortfall: '50000', correctionBase: '2000000' },
  ],
  [
    'the document lets less count than was paid',
    {
      investments: [
        { ...investment, paidMinor: 400_000_00, fulfilledMinor: 290_000_00, fulfilledBasis: 'F-1' },
      ],
    },
    '2027-01-01',
    { counted: '290000', shortfall: '10000' },
  ],
  [
    'below the threshold',
    { sourceAmountMinor: 4_999_999_99 },
    '2027-01-01',
    { status: 'yukumluluk_yok', required: '0' },
  ],
  [
    'at the threshold',
    { sourceAmountMinor: 5_000_000_00 },
    '2027-01-01',
    { status: 'tamamlandi', required: '150000' },
  ],
  ['above the yearly cap', { sourceAmountMinor: 9_000_000_000_00 }, '2026-06-01', { required: '100000000' }],
  [
    'an unknown source is not zero',
    { sourceAmountMinor: null },
    '2027-01-01',
    { status: 'hesaplanamiyor', required: null, correctionBase: null },
  ],
  [
    'the law of the fund year, not of the income year',
    { fundYear: 2025, investments: [] },
    '2025-06-01',
    { required: '300000', threshold: '2000000', deadline: '2025-12-31' },
  ],
  [
    'an amount from the declaration beats the law',
    { sourceAmountMinor: null, requiredManualMinor: 200_000_00, requiredManualBasis: 'Beyanname' },
    '2027-01-01',
    { status: 'tamamlandi', required: '200000' },
  ],
  [
    'paid after the date in the document',
    { investDeadline: '2026-10-31' },
    '2026-12-31',
    { status: 'eksik_yerine_getirildi', counted: '0', deadlineDerived: false },
  ],
])('a fund obligation: %s', (_name, changes, today, expected) => {
  // Changes replace whole fields, so a case that gives investments must list the complete array.
  const result = computeVcObligation({ ...obligation, ...changes }, law, today);
  const { required, counted, shortfall, correctionBase } = result;
  // Only the figures need turning into text. The match is partial: a case names the fields it is
  // about and leaves the rest unchecked.
  expect({
    ...result,
    required: textOf(required),
    counted: textOf(counted),
    shortfall: textOf(shortfall),
    correctionBase: textOf(correctionBase),
  }).toMatchObject(expected);
});

// Checks the status of the counted sum and not its amount. Today is the day of the payment itself,
// which shows that a payment counts from its own day on.
test('what was invested is no sure sum while a payment has no day, an early one, or its eligibility is open', () => {
  const statusOf = (changes: Partial<VcInvestmentInput>) => {
    const investments = [{ ...investment, ...changes }];
    return computeVcObligation({ ...obligation, investments }, law, '2026-12-31').counted.status;
  };
  // The second change dates the payment one day before the fund year 2026 begins.
  const open = [{ paidOn: null }, { paidOn: '2025-12-31' }, { eligibility: 'dogrulanmali' as const }];
  // The empty change comes first as a control: it proves that the base record is certain and that
  // each single change alone makes it an estimate.
  expect([{}, ...open].map(statusOf)).toEqual(['kesin', 'tahmini', 'tahmini', 'tahmini']);
});

/**
 * Three limits meet here: the capital of 350,000, a tenth of the profit (900,000) and a fifth of
 * the equity (800,000). The capital is the lowest, so the base case deducts it in full, and a case
 * must push another limit below 350,000 to see it work.
 */
const deal: DealInput & { id: string } = {
  id: 'a',
  kind: 'yatirimci_indirimi',
  phase: 'kapandi',
  label: 'Ada Robotik',
  counterparty: null,
  callRef: null,
  instrument: 'pay',
  sharePercent: '5',
  convertibleTerms: null,
  closingDocs: 'Tescil',
  committedMinor: null,
  paidMinor: null,
  deductionRoute: 'teknogirisim_sermaye',
  investorTaxpayer: 'kurum',
  investorProfitMinor: 9_000_000_00,
  investorEquityMinor: 4_000_000_00,
  capitalPaidMinor: 350_000_00,
  capitalPaidOn: '2025-05-10',
  projectUsedMinor: 350_000_00,
  exitedOn: null,
};

// The yearly cap is 500,000. In the case on payment order, the deal paid in May takes 350,000
// although it is listed second, which leaves 150,000 for the one of December; the payment of
// January 2026 starts a new year. Names of investors match despite case and a trailing space, so
// 'DENİZ A.Ş. ' gets what 'Deniz A.Ş.' left over. In the last case the first payment is two years
// and a day old and counts only the 100,000 used, while the younger one still counts in full.
test.each<[string, Partial<typeof deal>[], (string | null)[]]>([
  ['the capital itself', [{}], ['350000']],
  ['a tenth of the profit', [{ investorProfitMinor: 1_200_000_00 }], ['120000']],
  ['a fifth of the equity', [{ investorEquityMinor: 700_000_00 }], ['140000']],
  ['nothing of a loss', [{ investorProfitMinor: -5_00 }], ['0']],
  ['nothing without tax', [{ investorTaxpayer: 'mukellef_degil' }], ['0']],
  [
    'one cap for a year, in order of payment',
    [{ capitalPaidOn: '2025-12-01' }, { id: 'b' }, { id: 'c', capitalPaidOn: '2026-01-02' }],
    ['150000', '350000', '350000'],
  ],
  [
    'limits of his own, apart from another investor’s',
    [
      { kind: 'yatirim', counterparty: 'Deniz A.Ş.' },
      { kind: 'yatirim', id: 'b', counterparty: 'Çınar A.Ş.', investorEquityMinor: 1_500_000_00 },
      { kind: 'yatirim', id: 'c', counterparty: 'DENİZ A.Ş. ', investorProfitMinor: 8_000_000_00 },
      { kind: 'yatirim', id: 'd', counterparty: 'Yeni Girişim' },
    ],
    ['350000', '300000', '150000', '0'],
  ],
  [
    'one cap as a company, whatever profit it expected at each payment',
    [
      { counterparty: 'Deniz A.Ş.' },
      { id: 'b', counterparty: 'Çınar A.Ş.', investorProfitMinor: 8_000_000_00 },
    ],
    ['350000', '150000'],
  ],
  ['missing without the profit', [{ investorProfitMinor: null }], [null]],
  ['nothing of a loan', [{ instrument: 'kredi' }, { id: 'b', instrument: 'donusturulebilir' }], ['0', '0']],
  [
    'only what the project has used in two years',
    [{ projectUsedMinor: 100_000_00 }, { id: 'b', capitalPaidOn: '2026-05-10', projectUsedMinor: 0 }],
    ['100000', '350000'],
  ],
])('an investor deducts %s', (_name, changes, expected) => {
  // Deals without an id of their own keep 'a', so a case with several deals must name the others,
  // or their results would share one key in the map.
  const deals = changes.map((change) => ({ ...deal, ...change }));
  const results = investorDeductions(deals, law, '2027-05-11');
  // Results are read back in the order of the deals in the case, not in the order of payment.
  expect(deals.map(({ id }) => textOf(results.get(id)?.deduction ?? { value: null }))).toEqual(expected);
});

// Both deals were paid on the same day and the unknown one is listed first. What it used of the
// cap can't be told, so the second deal's deduction is only partly known even though its own
// inputs are complete.
test('an unknown deduction leaves the rest of the year’s cap in doubt', () => {
  const unknown = { ...deal, id: '0', investorEquityMinor: null };
  expect(investorDeductions([unknown, deal], law, '2025-06-01').get('a')?.deduction.status).toBe('kismi');
});

/**
 * The shares are worth 1,000,000 and the yearly wage is 600,000, so a limit of one wage leaves
 * 400,000 taxable, while two wages (1,200,000) cover everything.
 */
const share: ShareInput = {
  personRef: 'P-7',
  phase: 'iktisap',
  grantedOn: '2025-01-10',
  acquiredOn: '2025-03-31',
  soldOn: null,
  shares: '400',
  acquisitionValueMinor: 1_000_000_00,
  valuationBasis: 'Rapor',
  saleProceedsMinor: null,
  annualWageMinor: 600_000_00,
};

// The day of acquisition picks the limit, and the time from then to the sale picks the share of
// the tax to be repaid. The third anniversary still repays all of it, the next day three quarters,
// and a day past twelve years nothing. An acquisition before the law took effect has no known
// exemption, which is null and not 0.
test.each<[string, Partial<ShareInput>, object]>([
  ['one wage until June 2026', {}, { exempt: '600000', taxable: '400000', repaidShare: null }],
  ['two wages since', { acquiredOn: '2026-06-04' }, { exempt: '1000000', taxable: '0' }],
  ['sold on the third anniversary', { soldOn: '2028-03-31' }, { repaidShare: '1' }],
  ['sold a day later', { soldOn: '2028-04-01' }, { repaidShare: '0.75' }],
  ['sold after twelve years', { soldOn: '2037-04-01' }, { repaidShare: '0', repaidTax: '0' }],
  ['before the law', { acquiredOn: '2024-08-01' }, { exempt: null }],
])('an employee’s shares: %s', (_name, changes, expected) => {
  const { exempt, taxable, repaidShare, repaidTax } = assessShare({ ...share, ...changes }, law);
  // The repaid figures are null themselves while nothing was sold, unlike the others, which are
  // figures that may hold no value. The guard keeps textOf from reading into null.
  expect({
    exempt: textOf(exempt),
    taxable: textOf(taxable),
    repaidShare: repaidShare && textOf(repaidShare),
    repaidTax: repaidTax && textOf(repaidTax),
  }).toMatchObject(expected);
});

/**
 * Meets every condition of the exemption, so each case below breaks or blurs one of them. The
 * unknown state of public support is left in on purpose of the rule: it doesn't touch the
 * decision.
 */
const patent: IpAssetInput = {
  id: 'p',
  title: 'Motor',
  ipType: 'patent',
  stage: 'tescilli',
  holder: 'sirket',
  applicationOn: '2020-01-02',
  registeredOn: '2022-01-02',
  protectionEndsOn: '2026-03-01',
  argeInTurkey: 'evet',
  supportState: 'bilinmiyor',
  tgbOverlap: 'hayir',
};
/**
 * The odd kuruş tests the rounding: half of 701.01 is 350.505, which becomes 350.51.
 */
const income: IpIncomeInput = {
  incomeOn: '2025-06-30',
  kind: 'lisans',
  amountMinor: 900_00,
  attributedMinor: 701_01,
  attributionBasis: 'Rapor',
};

// A failed condition gives a known exemption of 0, an open one gives null. The first and last days
// of protection belong to it, so the cases step one day outside: 1 January 2022 and 2 March 2026.
// A right marked as ended is in doubt only if the record was written before the entered end of
// protection. Income from after a sale is in doubt as well, unless it comes from the sale itself
// or the company holds an exclusive licence.
test.each<[Partial<IpAssetInput>, Partial<IpIncomeInput>, string, string | null]>([
  [{}, {}, 'kapsam_icinde', '350.51'],
  [{}, { attributedMinor: null }, 'kapsam_icinde', null],
  [{ ipType: 'marka' }, {}, 'kapsam_disi', '0'],
  [{ stage: 'basvuruldu' }, {}, 'kapsam_disi', '0'],
  [{}, { incomeOn: '2026-03-02' }, 'kapsam_disi', '0'],
  [{}, { incomeOn: '2022-01-01' }, 'kapsam_disi', '0'],
  [{ tgbOverlap: 'evet' }, {}, 'kapsam_disi', '0'],
  [{ tgbOverlap: 'belirsiz' }, {}, 'dogrulanmali', null],
  [{ argeInTurkey: 'belirsiz' }, {}, 'dogrulanmali', null],
  [{ protectionEndsOn: null }, {}, 'dogrulanmali', null],
  [{ holder: 'belirsiz' }, {}, 'dogrulanmali', null],
  [{ stage: 'sona_erdi', updatedAt: '2026-03-01T09:00:00.000Z' }, {}, 'kapsam_icinde', '350.51'],
  [{ stage: 'sona_erdi', updatedAt: '2025-05-02T09:00:00.000Z' }, {}, 'dogrulanmali', null],
  [{}, { soldOn: '2025-06-29' }, 'dogrulanmali', null],
  [{}, { soldOn: '2025-06-30' }, 'kapsam_icinde', '350.51'],
  [{}, { soldOn: '2025-06-29', kind: 'devir' }, 'kapsam_icinde', '350.51'],
  [{ holder: 'tekel_lisans' }, { soldOn: '2025-06-29' }, 'kapsam_icinde', '350.51'],
])('income of a right %o, %o is %s: %s', (assetChange, incomeChange, decision, exempt) => {
  const result = assessIpIncome({ ...patent, ...assetChange }, { ...income, ...incomeChange }, law);
  expect([result.decision, textOf(result.exemption)]).toEqual([decision, exempt]);
});

// On the last day of protection zero days remain, which warns; the next day it is over. A
// trademark gets no remark on its research link, since it can't be exempt anyway. A right still in
// preparation gets none on its term, though the entered end has passed.
test.each<[Partial<IpAssetInput>, string, string[]]>([
  [{}, '2026-03-01', ['koruma_bitiyor']],
  [{}, '2026-03-02', ['koruma_bitti']],
  [{ ipType: 'marka', argeInTurkey: 'hayir' }, '2025-01-01', ['istisna_turu_disi']],
  [{ stage: 'hazirlaniyor', tgbOverlap: 'evet' }, '2026-03-02', ['tgb_cakisma']],
  [{ registeredOn: null, argeInTurkey: 'belirsiz' }, '2025-01-01', ['tescil_tarihi', 'arge_bagi']],
])('a right %o on %s tells %j', (changes, today, codes) => {
  expect(codesOf(assessIpAsset({ ...patent, ...changes }, today))).toEqual(codes);
});

/**
 * No end date is entered, so validity has to be derived from the day of issue. 31 January is
 * chosen because thirteen months later there is no 31st.
 */
const badge: BadgeInput = {
  name: 'Ada',
  phase: 'verildi',
  applicationOn: null,
  issuedOn: '2025-01-31',
  validTo: null,
  renewalDueOn: null,
  decisionOn: null,
  cancelledOn: null,
  criteriaChangedOn: null,
  ownershipChangedOn: null,
  ownershipChangePercent: null,
  changeNotifiedOn: null,
};
/**
 * Valid from the start of 2025, before the days that the badge cases ask about.
 */
const entered = (code: string, value: string): ParameterVersion => ({
  code,
  value,
  validFrom: '2025-01-01',
  basis: 'Tebliğ',
  status: 'ONAYLI',
});
/**
 * The order matters: a later test cuts off the first two entries to be left with the ownership
 * threshold alone.
 */
const badgeLaw = [
  entered('GIRISIM_ROZET_GECERLILIK_AY', '13'),
  entered('GIRISIM_ROZET_BILDIRIM_GUN', '30'),
  entered('GIRISIM_ROZET_ORTAKLIK_ESIGI', '10'),
];

// Thirteen months after 31 January 2025 is 28 February 2026, and an entered end date overrides
// that. A change on 1 May must be notified within 30 days, by 31 May; that day still counts as
// waiting, and 1 June is late. A notice that came late clears the due date but leaves a remark. A
// change of ownership must exceed the threshold: 10 percent asks for nothing, 10.5 does.
test.each<[Partial<BadgeInput>, string, object, string[]]>([
  [{}, '2025-06-01', { state: 'gecerli', validityEnd: '2026-02-28', validityDerived: true }, []],
  [{}, '2026-02-28', { state: 'gecerli' }, ['rozet_bitiyor']],
  [
    { validTo: '2026-01-15' },
    '2026-02-01',
    { state: 'suresi_doldu', validityDerived: false },
    ['rozet_bitti'],
  ],
  [{ criteriaChangedOn: '2025-05-01' }, '2025-05-31', { changeDueOn: '2025-05-31' }, ['bildirim_bekliyor']],
  [{ criteriaChangedOn: '2025-05-01' }, '2025-06-01', {}, ['bildirim_gecikti']],
  [
    { criteriaChangedOn: '2025-05-01', changeNotifiedOn: '2025-06-01' },
    '2025-06-02',
    { changeDueOn: null },
    ['bildirim_gec'],
  ],
  [{ ownershipChangedOn: '2025-05-01', ownershipChangePercent: '10' }, '2025-07-01', {}, []],
  [
    { ownershipChangedOn: '2025-05-01', ownershipChangePercent: '10.5' },
    '2025-07-01',
    {},
    ['bildirim_gecikti'],
  ],
])('a badge %o on %s', (changes, today, expected, codes) => {
  const result = assessBadge({ ...badge, ...changes }, badgeLaw, today);
  expect(result).toMatchObject(expected);
  // Compares the full list, so an unexpected extra issue fails the case too.
  expect(codesOf(result.issues)).toEqual(codes);
});

// Of the parameters only the ownership threshold is left. The end date is entered, so validity
// needs no parameter, and each of the two changes must report the missing period for itself. The
// size of the ownership change stays unknown, which doesn't silence it.
test('without the legal notice period each change says what to enter', () => {
  const changed = {
    ...badge,
    validTo: '2027-01-01',
    criteriaChangedOn: '2025-05-01',
    ownershipChangedOn: '2025-05-02',
  };
  const { issues } = assessBadge(changed, badgeLaw.slice(2), '2025-06-01');
  expect(codesOf(issues).filter((code) => code === 'bildirim_parametresi')).toHaveLength(2);
});

// There are 23 different texts here: one critical, 21 warnings and one piece of information.
test('what needs attention: critical first, each text once, at most twelve, with the company where there are several', () => {
  const entries = [
    ...entriesOf('a', [girisIssue('x', 'uyari', 'A: uyarı.'), girisIssue('y', 'bilgi', 'A: bilgi.')]),
    ...entriesOf('b', [girisIssue('z', 'kritik', 'B: kritik.'), girisIssue('z', 'kritik', 'B: kritik.')]),
    ...entriesOf(
      'a',
      Array.from({ length: 20 }, (_, index) => girisIssue('w', 'uyari', `W${index}: uyarı.`)),
    ),
  ];
  // Company 'b' has no name in the map and therefore appears as 'Şirket'. Warnings keep the order
  // in which they were entered, so the first of 'a' stands before W0.
  const several = collectAttention(entries, new Map([['a', 'Ada']]), true);
  expect(several.slice(0, 3)).toEqual(['Şirket: B: kritik.', 'Ada: A: uyarı.', 'Ada: W0: uyarı.']);
  expect(several).toHaveLength(12);
});

// Two yearly wages give P-7 a limit of 1,200,000 for 2026.
test('a person’s shares of a year share one limit, and none is exempt without a badge', () => {
  const given = (id: string, acquiredOn: string, lira: number, more: object = {}) => ({
    ...share,
    id,
    status: 'aktif',
    acquiredOn,
    acquisitionValueMinor: lira * 100,
    ...more,
  });
  // 'b' is listed before 'a' but was acquired later, so 'a' takes 1,000,000 first and 'b' gets the
  // remaining 200,000 of its 900,000. P-8 has a limit of his own. The archived 'e' is the earliest
  // and would use up 800,000 if it counted.
  const shares = [
    given('b', '2026-10-05', 900_000),
    given('a', '2026-07-01', 1_000_000),
    given('c', '2026-10-05', 300_000, { personRef: 'P-8' }),
    given('d', '2027-01-04', 300_000),
    given('e', '2026-06-05', 800_000, { status: 'arsiv' }),
  ];
  // The callback answers for a day with the reason why no badge covers it, or with null if one
  // does. Here this hits 'd' alone.
  const found = assessShares(shares, law, (day) => (day > '2027-01-01' ? '"A" rozeti sona ermiş' : null));
  expect(['a', 'b', 'c', 'd'].map((id) => found.get(id)?.exempt.value?.toNumber())).toEqual([
    1_000_000,
    200_000,
    300_000,
    undefined,
  ]);
  expect(found.get('b')?.taxable.value?.toNumber()).toBe(700_000);
  expect(found.get('d')?.issues[0]?.message).toContain('"A" rozeti');
});

// An end date on the day asked about still covers it. A cancellation the day before ends the badge
// despite a later end date, and an application alone is no badge.
test.each<[Partial<BadgeInput>, string | null]>([
  [{ issuedOn: '2025-01-02', validTo: '2026-07-01' }, null],
  [{ issuedOn: '2025-01-02', validTo: '2025-09-01' }, '01.09.2025 tarihinde sona ermiş'],
  [{ issuedOn: '2026-07-02' }, '02.07.2026 tarihinde verilmiş'],
  [{ issuedOn: '2025-01-02', validTo: '2027-01-01', cancelledOn: '2026-06-30' }, '30.06.2026'],
  [{ phase: 'basvuruldu' }, 'kayıtlı değil'],
])('on 1 July 2026 a badge with %o lacks: %s', (changes, reason) => {
  const lacks = lacksBadgeOn([{ ...badge, ...changes }], law, '2026-07-01');
  // Null means that nothing is lacking, so that case needs an exact check; the others look for the
  // telling part of the sentence.
  if (reason) expect(lacks).toContain(reason);
  else expect(lacks).toBeNull();
});
