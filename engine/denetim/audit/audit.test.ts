/*
 * Runs the audit scenarios on one invented company and holds their findings to figures that can be
 * worked out by hand. `FULL` holds a complete set of inputs; a test hands `evaluate` just the
 * inputs it changes and then looks up a finding by its code. Balances of the books are whole
 * liras, while fields ending in `Minor` are hundredths, so 7_000_000 there is 70.000. The level
 * `eksik` marks a finding that waits for data. The last tests turn to the scores and to books
 * without a trial balance.
 */
import { expect, test } from 'vitest';
import { ANSWER_SCHEMAS, relatedRowSchema, supplierRowSchema } from '#shared/denetim/audit/answers.ts';
import { KURGAN_QUESTIONS } from '#shared/denetim/audit/kurgan-questions.ts';
import type { AuditLevel } from '#shared/denetim/audit/labels.ts';
import { D } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { applyAuditApplicability } from './applicability.ts';
import { computeAuditRisk } from './compute.ts';
import type { AuditAnswers, AuditInput } from './input.ts';
import { computeComplianceScore, computeViewScore } from './scores.ts';

/** A credit balance is negative. */
const books = (balances: Record<string, number>) => ({
  label: 'Deneme',
  lines: Object.entries(balances).map(([accountCode, net], rowNo) => ({
    rowNo,
    accountCode,
    accountName: accountCode === '689' ? 'BAĞIŞ VE YARDIMLAR' : 'Hesap',
    debitBalance: D(Math.max(net, 0)),
    creditBalance: D(Math.max(-net, 0)),
    debitTotal: D(accountCode === '191' ? 1_000_000 : 0),
    creditTotal: D(accountCode === '391' ? 204_000 : 0),
  })),
});

/** Assets 938.000, profit 145.000; the year before ended with equity of 250.000. */
const current = books({
  '100.01': 90_000,
  '100.02': -2000,
  102: 310_000,
  131: 150_000,
  153: 240_000,
  191: 0,
  255: 200_000,
  257: -50_000,
  300: -120_000,
  320: -73_000,
  331: -400_000,
  391: 0,
  500: -200_000,
  600: -1_000_000,
  621: 700_000,
  632: 35_000,
  689: 10_000,
  770: 110_000,
});
/**
 * The result isn't closed to equity here: 800.000 of sales less 570.000 and 80.000 of costs leave
 * 150.000, which with the capital of 100.000 make the equity of 250.000 that `OS_KAT` divides by.
 */
const before = books({
  102: 95_000,
  153: 160_000,
  255: 200_000,
  257: -20_000,
  320: -185_000,
  500: -100_000,
  600: -800_000,
  621: 570_000,
  632: 80_000,
});

/**
 * One VAT return that ends with month `last` and covers `count` months. The base, the VAT on it
 * and the VAT paid grow with `count`, so the returns in `ANSWERS`, quarterly and monthly ones
 * mixed, add up to twelve equal months: a base of 840.000 and VAT of 168.000.
 */
const vat = (last: number, count = 1) => {
  // Counts up to the last month: `vat(6, 3)` gives 2025-04, 2025-05 and 2025-06.
  const covers = Array.from(
    { length: count },
    (_, index) => `2025-${String(last - count + index + 1).padStart(2, '0')}`,
  );
  // Returns after March carry 98.000 forward, which is 7 times the VAT of a month
  // (`KDV_DEVREDEN_TUTAR`) and lasts from April to December, 9 months (`HA_DEVREDEN_SURE`). Only a
  // return ending in December asks for a refund and has purchases with withheld VAT.
  return {
    month: covers.at(-1) ?? '',
    covers,
    matrahMinor: 7_000_000 * count,
    hesaplananMinor: 1_400_000 * count,
    indirilecekMinor: 0,
    devralinanMinor: last > 3 ? 0 : null,
    devredenMinor: last > 3 ? 9_800_000 : 0,
    odenecekMinor: 7000 * count,
    iadeMinor: last === 12 ? 500_000 : null,
    tevkifatliAlimMinor: last === 12 ? 30_000 : 0,
    kdv2: false,
  };
};
/**
 * The schema fills in whatever `marks` leaves out, so a row looks like one that was really
 * entered. The name serves as id and must differ between the suppliers of a test.
 */
const supplier = (name: string, purchaseMinor: number, marks = {}) => ({
  ...supplierRowSchema.parse({ name, purchaseMinor, ...marks }),
  id: name,
  fromSystem: true,
});
/**
 * The direction serves as id, so a list can hold one row of each direction. Money borrowed is
 * marked as standing in the partner accounts already: the 400.000 of `ANSWERS` are those of
 * account 331, and `OS_KAT` counts them once, as 400.000 / 250.000 = 1.6.
 */
const party = (direction: string, amountMinor: number, marks = {}) => ({
  ...relatedRowSchema.parse({ name: 'Ortak', relation: 'Ortak', direction, amountMinor, ...marks }),
  id: direction,
  fromSystem: true,
  inPartnerAccounts: direction === 'borc_alma',
});
/**
 * Only the kind and the last day for the answer vary. Counted from 2026-02-01, the two letters of
 * `ANSWERS` have 7 and 8 days left, which puts them on either side of the step from `yuksek` to
 * `orta`.
 */
const letter = (kind: string, dueOn: string) => ({
  ...ANSWER_SCHEMAS.yazi.parse({ kind, subject: 'Konu', receivedOn: '2026-01-02', dueOn }),
  id: kind,
});

/**
 * The amounts are chosen to give round shares. E-documents of 882.000 exceed the declared base of
 * 840.000 by 0.05; a yearly base of 170.000 lies 0.15 below the provisional one of 200.000; card
 * receipts of 504.000 are half of the declared sales with their VAT, 1.008.000. The suppliers'
 * purchases add up to 10.000 hundredths, so 6000, 3500 and 500 are shares of 0.6, 0.35 and 0.05.
 */
const ANSWERS: AuditAnswers = {
  kdv: [vat(3, 3), vat(6, 3), vat(9, 3), vat(10), vat(11), vat(12)],
  beyanUyum: ANSWER_SCHEMAS.beyan_uyum.parse({
    geciciMatrahMinor: 20_000_000,
    eBelgeSatisToplamMinor: 88_200_000,
    edefterBeratZamaninda: 'hayir',
    duzeltmeler: [
      { tur: 'kdv', yon: 'azaltan', donem: 'Mart' },
      { tur: 'kdv', yon: 'artiran', donem: 'Nisan' },
    ],
  }),
  bankaPos: {
    ticariTahsilatMinor: 150_500_000,
    posTahsilatMinor: 50_400_000,
    nakitSatisMinor: 31_000_000,
    alinanCekToplamMinor: null,
  },
  sgk: {
    averageEmployees: 0,
    premiumPaidMinor: 240_000,
    premiumBaseMinor: 900_000,
    serviceInvoicesMinor: 9_900_000,
  },
  profil: { foundedOn: '2025-01-05', sameOwnerCompanyCount: 4, previousIzahRejected: 'hayir' },
  uyum: {
    onTimeFilings: 'evet',
    finalizedAssessment: 'var',
    // A hundredth of the cap of the year in which the return for 2025 is filed.
    assessmentAmountMinor: 12_000_000,
    overdueDebtMinor: 100_001,
    art359: 'yok',
  },
  kurgan: { answers: Object.fromEntries(KURGAN_QUESTIONS.map(({ code }) => [code, 'evet'])), notes: {} },
  tedarikci: [
    supplier('A', 6000, { paidByBank: 'hayir' }),
    supplier('B', 3500, { newCompany: 'evet', deliveryDocs: 'evet' }),
    supplier('C', 500, { negativeFinding: 'evet' }),
  ],
  iliskili: [
    party('borc_alma', 40_000_000),
    party('borc_verme', 4_690_000, { interestCharged: 'hayir' }),
    party('satis', 26_000_000, { abroad: true, documented: 'hayir', priceDeviation: '-0.3' }),
  ],
  yazilar: [letter('izaha_davet', '2026-02-08'), letter('kurgan_bilgi_isteme', '2026-02-09')],
};

/**
 * The return contradicts the books on purpose: it tells a loss of 1450 where they show a profit of
 * 145.000, a gap of 1.01 times that profit. Its non-deductible expenses are 1 more than their
 * items. The bank reports 248.000 against 310.000 on account 102, and the difference of 62.000 is
 * 0.25 of what the bank reports. Of the years with a loss, 2020 lies outside the last five, so
 * `HA_ZARAR_5YIL` finds 3.
 */
const FULL: AuditInput = {
  today: '2026-02-01',
  period: {
    year: 2025,
    interimMonths: 12,
    opensYear: true,
    startDate: '2025-01-01',
    turnoversFrom: '2025-01-01',
    endDate: '2025-12-31',
    returnDue: '2026-04-30',
    taxDay: '2025-12-31',
    label: '2025',
    partLabel: null,
  },
  company: { name: 'Ada', naceCode: '46.90' },
  current,
  previous: { ...before, months: 12 },
  opening: before,
  answers: ANSWERS,
  answerSources: {},
  beyanname: {
    tur: 'kurumlar',
    ceyrek: null,
    years: [2025],
    usedYear: 2025,
    ticariKar: null,
    ticariZarar: D(1450),
    matrahIndirimeEsas: D(170_000),
    kkeg: D(801),
    kkegKalemleri: [{ ad: 'Yardımcı malzeme', tutar: D(800) }],
    gecmisYilZarariMahsup: D(2),
    ortuluSermaye: null,
    yabanciPara: { usdTl: D(5), eurTl: null, digerTl: null },
    faaliyetKodu: null,
  },
  history: [2025, 2024, 2023, 2021, 2020].map((year) => ({
    year,
    label: String(year),
    netResult: D(year === 2025 ? 9 : -year),
  })),
  sector: ['BRUT_MARJ', 'FAALIYET_MARJ', 'NET_MARJ', 'FIN_GIDER_SATIS'].map((metricCode) => ({
    id: metricCode,
    metricCode,
    year: 2024,
    average: null,
    median: D('0.29'),
    source: 'Oda',
  })),
  bankBalance: { total: D(248_000), date: '2025-12-31', accountCount: 2, sources: [] },
};

/**
 * The merge is shallow: a test that passes `answers` replaces all of them, so scenarios resting on
 * the other answers then wait for data. To change one answer and keep the rest, spread `ANSWERS`.
 * The day stays that of `FULL` even if `changes` holds another `today`.
 */
const evaluate = (changes: Partial<AuditInput> = {}) =>
  computeAuditRisk({ ...FULL, ...changes }, DEFAULT_LEGAL_PARAMETERS, FULL.today);
/**
 * Computed once for the tests that change no input; they only read it.
 */
const { findings } = evaluate();

// Some figures traced: a net margin of 0.145 against the sector's 0.29 gives -0.5, and a gross
// margin of 0.30 gives 0.034483. Overheads grew to 1.8125 times and sales to 1.25 times, so
// `GID_ARTIS` is 0.5625. `OK_ADAT_FAIZ` is 150.000 of 938.000 in assets. `KB_TAHSILAT_SATIS` sets
// receipts of 1.505.000 against sales with their booked VAT, 1.204.000. `KDV_391_BEYAN` divides
// the 36.000 booked beyond the returns by the declared 168.000.
test.each([
  ['SEK_NET_MARJ', '-0.5', 'yuksek'],
  ['SEK_BRUT_MARJ', '0.034483', 'dusuk'],
  ['GID_GYG', '0.145', 'dusuk'],
  ['GID_ARTIS', '0.5625', 'yuksek'],
  ['SAT_POS_BEYAN', '-0.5', 'dusuk'],
  ['SAT_NAKIT_PAYI', '0.31', 'orta'],
  ['OK_ADAT_FAIZ', '0.159915', 'yuksek'],
  ['OK_ILISKILI_FAIZSIZ', '0.05', 'orta'],
  ['OK_ILISKILI_BELGESIZ', '0.26', 'yuksek'],
  ['OK_ORTAK_CARI_ARTIS', '150000', 'orta'],
  ['OS_KAT', '1.6', 'dusuk'],
  ['HB_GECICI_YILLIK', '0.15', 'orta'],
  ['HB_TICARI_KAR', '1.01', 'yuksek'],
  ['HB_KKEG_DOKUM', '1', 'dusuk'],
  ['HB_ZARAR_MAHSUP', '2', 'yuksek'],
  ['HBL_EBELGE_BEYAN', '0.05', 'orta'],
  ['KB_TAHSILAT_SATIS', '0.25', 'orta'],
  ['HD_AMORTISMAN', '0.15', 'dusuk'],
  ['HD_STOK_SATIS', '0.2', 'dusuk'],
  ['HD_KUR_DEGERLEME', '1', 'orta'],
  ['DV_KDV_AZALTAN', '1', 'dusuk'],
  ['DV_MARJ_DUSUS', '-0.0425', 'dusuk'],
  ['HA_KASA_SATIS', '0.088', 'orta'],
  ['HA_KASA_TERS', '1', 'yuksek'],
  ['HA_NAKIT_KREDI', '0.127932', 'dusuk'],
  ['HA_DEVREDEN_SURE', '9', 'dusuk'],
  ['HA_SEMBOLIK_KDV', '0.005', 'yuksek'],
  ['HA_ZARAR_5YIL', '3', 'orta'],
  ['HA_BAGIS_KKEG', '1', 'orta'],
  ['HA_BANKA_FIILI', '0.25', 'yuksek'],
  ['KRG_S01', '0', 'dusuk'],
  ['KRG_S04', '1', 'yuksek'],
  ['KRG_TED_YOGUNLUK', '0.6', 'yuksek'],
  ['KRG_TED_YENI', '0.35', 'orta'],
  ['IZ_SAHTE_BELGE', '0.05', 'orta'],
  ['TF_EMSAL_SAPMA', '0.3', 'yuksek'],
  ['KDV_DEVREDEN_TUTAR', '7', 'orta'],
  ['KDV_MATRAH_HASILAT', '0.16', 'orta'],
  ['KDV_391_BEYAN', '0.214286', 'yuksek'],
  ['KDV_191_BEYAN', '1', 'yuksek'],
  ['KDV_KDV2', '1', 'orta'],
  ['IADE_YENI_SIRKET', '12', 'orta'],
  ['KSF_SGK_CIRO', '0.0024', 'yuksek'],
  ['KSF_HIZMET_PRIM', '11', 'yuksek'],
  ['KSF_CALISAN_CIRO', '1', 'yuksek'],
  ['IZ_ACIK_YAZI', '7', 'yuksek'],
  ['KRG_ACIK_YAZI', '8', 'orta'],
  ['UY_TARHIYAT', '0', 'dusuk'],
  ['UY_VADESI_GECMIS', '1', 'yuksek'],
])('%s is %s, %s', (code, value, level) =>
  expect(findings.find((finding) => finding.code === code)).toMatchObject({ value: { value }, level }),
);

test('the depreciation of leasehold improvements is set against them, too', () => {
  // The year's depreciation becomes 30.000 on 257 (50.000 less the 20.000 of the opening) and
  // 30.000 on 268, which the opening lacks. Over assets of 200.000 + 100.000 that makes 0.2, where
  // 255 alone gave 0.15.
  const { lines } = books({ 264: 100_000, 268: -30_000 });
  const withShop = { ...current, lines: [...current.lines, ...lines] };
  const found = evaluate({ current: withShop }).findings.find(({ code }) => code === 'HD_AMORTISMAN');
  expect(found?.value.value).toBe('0.2');
});

test('an income statement alone is no proof of stocks, cash or debts', () => {
  // With only accounts of class 6 left, a missing balance must count as unknown. Read as zero, it
  // would pass for a company without stocks, cash or debts and give a reassuring level. Overheads
  // can be judged still, as they stand in the income statement.
  const alone = { ...current, lines: current.lines.filter(({ accountCode }) => accountCode.startsWith('6')) };
  const codes = ['HD_STOK_SATIS', 'SAT_STOK_SATIS', 'SAT_108', 'HA_KASA_SATIS', 'OS_KAT', 'GID_GYG'];
  const found = evaluate({ current: alone }).findings.filter(({ code }) => codes.includes(code));
  expect(found.flatMap(({ code, level }) => (level === 'eksik' ? [] : code))).toEqual(['GID_GYG']);
  // The same holds for the year before: growth of a balance can't be told without its earlier
  // figure, while growth of expenses needs only the two income statements.
  const last = { ...before, lines: before.lines.filter(({ accountCode }) => accountCode.startsWith('6')) };
  const since = evaluate({ previous: { ...last, months: 12 } }).findings;
  const grown = ['OK_ORTAK_CARI_ARTIS', 'HD_STOK_SATIS', 'GID_ARTIS'];
  expect(grown.filter((code) => since.find((one) => one.code === code)?.level !== 'eksik')).toEqual([
    'GID_ARTIS',
  ]);
});

test('a share of the purchases on its limit has reached it', () => {
  // The amounts add up to 100, so the largest supplier has exactly 0.4. The limit is inclusive: a
  // comparison with "greater than" would let this one pass as `dusuk`.
  const tedarikci = [supplier('A', 40), supplier('B', 35), supplier('C', 25)];
  expect(
    evaluate({ answers: { tedarikci } }).findings.find(({ code }) => code === 'KRG_TED_YOGUNLUK'),
  ).toMatchObject({ value: { value: '0.4' }, level: 'orta' });
});

test('with every input, each scenario is evaluated and its reason is filled', () => {
  // The list names the scenarios that wait even with `FULL`. A new scenario that lacks an input in
  // `FULL` fails here until the input is added.
  expect(
    findings.filter(({ level, origin }) => level === 'eksik' && origin === 'senaryo').map(({ code }) => code),
  ).toEqual(['HBL_BA', 'HBL_BS', 'KB_CEK_ALIS']);
  // A brace left in a reason is a placeholder that got no value.
  expect(findings.filter(({ reason }) => /[{}]/.test(reason))).toEqual([]);
  expect(new Set(findings.map(({ code }) => code)).size).toBe(findings.length);
});

// Each case takes away or blurs one input. The finding must then have no value and tell the user
// what is missing: with returns for January to September and December, the reason names October
// and November. Supplier rows that stand for a whole collective account must not be read as one
// dominant supplier.
test.each<[string, Partial<AuditInput>, string]>([
  ['KDV_MATRAH_HASILAT', { answers: { kdv: [vat(9, 9), vat(12)] } }, '(2025-10, 2025-11)'],
  [
    'KDV_391_BEYAN',
    {
      current: {
        ...current,
        lines: current.lines.map((line) => ({
          ...line,
          debitTotal: line.debitBalance,
          creditTotal: line.creditBalance,
        })),
      },
    },
    'hareket toplamları',
  ],
  [
    'GID_GYG',
    { current: { ...current, lines: [...current.lines, ...books({ 791: 50_000 }).lines] } },
    'yansıtılmadığı',
  ],
  ['KSF_HACIM_ARTIS', { previous: { ...before, months: 6 } }, 'uzunluğu farklı'],
  ['HD_AMORTISMAN', { opening: null }, 'Önceki dönem mizanı'],
  [
    'OS_KAT',
    { opening: null, answers: {}, current: books({ 102: 800, 331: -400, 500: -100, 600: -300 }) },
    'bu dönemin kârı çıkarılınca',
  ],
  [
    'KRG_TED_OLUMSUZ',
    { answers: { tedarikci: [supplier('A', 1)] } },
    'olumsuz tespit bilgisi kayıtlarda yok',
  ],
  ['KRG_TED_YOGUNLUK', { answers: { tedarikci: [supplier('Yurt İçi Satıcılar', 1)] } }, 'tek hesapta'],
  [
    'KRG_TED_YOGUNLUK',
    { answers: { tedarikci: [supplier('Piyasa', 1, { ledgerKey: '320' })] } },
    'tek hesapta',
  ],
  ['VR_DEVREDEN_KDV', { current: null }, 'Cari dönem mizanı'],
  [
    'TF_ILISKILI_PAY',
    { period: { ...FULL.period, partLabel: '2025-01/2025-03' } },
    'yılın tamamı için girilir',
  ],
])('%s waits instead of guessing', (code, changes, reason) =>
  expect(evaluate(changes).findings.find((finding) => finding.code === code)).toMatchObject({
    level: 'eksik',
    value: { value: null },
    reason: expect.stringContaining(reason),
  }),
);

/** 250.000 are deducted a quarter, 100.000 more than owed. */
const carrying = (unknownFirst: boolean) =>
  [3, 6, 9, 12].map((last, index) => ({
    ...vat(last, 3),
    hesaplananMinor: 15_000_000,
    indirilecekMinor: 25_000_000 + index * 10_000_000,
    devralinanMinor: unknownFirst && !index ? null : index * 10_000_000,
  }));

test('turnovers of the last months alone are held against the returns of those', () => {
  // The VAT booked is that of the last quarter, 150.000. The four returns declare 600.000
  // together, so only the one for October to December may be compared, and the gap is 0.
  const lines = current.lines.map((line) =>
    line.accountCode === '391' ? { ...line, creditTotal: D(150_000) } : line,
  );
  const { findings } = evaluate({
    period: { ...FULL.period, turnoversFrom: '2025-10-01' },
    current: { ...current, lines },
    answers: { kdv: carrying(false) },
  });
  expect(findings.find(({ code }) => code === 'KDV_391_BEYAN')?.value.value).toBe('0');
});

test('last year’s VAT that stood in the opening is none of this year’s', () => {
  // The four returns declare 4 × 150.000 = 600.000. Both totals of 391 are 90 higher because they
  // include the opening balance and its settlement; without taking the 90 off, a gap would remain.
  const own = D(600_000);
  const lines = current.lines.map((line) =>
    line.accountCode === '391'
      ? { ...line, debitTotal: own.plus(90), creditTotal: own.plus(90), creditBalance: D(0) }
      : line,
  );
  const { findings } = evaluate({
    opening: books({ 391: -90 }),
    current: { ...current, lines },
    answers: { kdv: carrying(false) },
  });
  expect(findings.find(({ code }) => code === 'KDV_391_BEYAN')?.value.value).toBe('0');
});

/**
 * Unlike `books`, it takes the turnovers and derives the balance from them, for tests in which
 * both sides of an account matter.
 */
const account = (accountCode: string, accountName: string, debit: number, credit: number) => ({
  rowNo: 0,
  accountCode,
  accountName,
  debitBalance: D(Math.max(debit - credit, 0)),
  creditBalance: D(Math.max(credit - debit, 0)),
  debitTotal: D(debit),
  creditTotal: D(credit),
});

// Account 391 was credited with 690.000 and the returns declare 600.000. The 90.000 between them
// are explained if the buyers withheld them, which shows as a further debit on 391 or as a
// receivable. Booked as VAT payable, they are missing from the returns: 90.000 / 600.000 = 0.15.
test.each([
  ['on both sides of 391', 690_000, [], '0'],
  ['on a receivable', 690_000, [account('136.02', 'Tevkif edilen KDV', 90_000, 90_000)], '0'],
  ['nowhere: the returns lack it', 600_000, [account('360.02', 'Ödenecek KDV', 0, 90_000)], '0.15'],
])('VAT that buyers withheld is none of the returns: booked %s', (_case, netted, others, gap) => {
  const ofVat = [
    account('190', 'Devreden KDV', 400_000, 0),
    account('191', 'İndirilecek KDV', 1_000_000, 1_000_000),
    account('391', 'Hesaplanan KDV', netted, 690_000),
  ];
  // The accounts 191 and 391 of `current` must go first, or their turnovers would be added to the
  // new ones.
  const rest = current.lines.filter(({ accountCode }) => !/^[13]91$/.test(accountCode));
  const { findings } = evaluate({
    current: { ...current, lines: [...rest, ...ofVat, ...others] },
    answers: { kdv: carrying(false) },
  });
  expect(findings.find(({ code }) => code === 'KDV_391_BEYAN')?.value.value).toBe(gap);
});

/**
 * These books debit 191 again with what each quarter brought along: 0 + 100.000 + 200.000 +
 * 300.000 on top of the 1.000.000 of real purchases.
 */
const movedTo191 = {
  ...current,
  lines: current.lines.map((line) =>
    line.accountCode === '191' ? { ...line, debitTotal: D(1_600_000) } : line,
  ),
};

// The deductions of the four returns add up to 1.600.000, of which 600.000 were only carried on
// from one return to the next. The remaining 1.000.000 equal the debit of 191, hence no gap, and
// are 1.666667 times the 600.000 of VAT on sales. Where the first return doesn't tell what it took
// over, the result must stay the same; the last case has an opening balance of 190 that belongs to
// the start of the year and not to this period.
test.each([
  ['known', false, {}, '0', '1.666667'],
  ['moved to 191 each time', false, { current: movedTo191 }, '0', '1.666667'],
  ['told by account 190', true, { opening: null }, '0', '1.666667'],
  ['unknown', true, { opening: null, current: books({ 190: 1, 191: 0, 600: -2 }) }, '0', '1.666667'],
  [
    'not told by the year’s opening balance once the period begins later',
    true,
    {
      period: { ...FULL.period, opensYear: false },
      opening: books({ 190: 500_000 }),
      current: books({ 190: 1, 191: 0, 600: -2 }),
    },
    '0',
    '1.666667',
  ],
])('VAT that was carried on is deducted once: %s', (_case, unknownFirst, changes, gap, share) => {
  const { findings: found } = evaluate({ ...changes, answers: { kdv: carrying(unknownFirst) } });
  const figureOf = (wanted: string) => found.find(({ code }) => code === wanted)?.value.value;
  expect([figureOf('KDV_191_BEYAN'), figureOf('KDV_INDIRIM_ORANI')]).toEqual([gap, share]);
});

test('cash and loans of a quarter are set against a year of sales', () => {
  // Sales of 1.000.000 in three months count as 4.000.000 a year. Cash of 88.000 is 0.022 of that,
  // and the undocumented loan of 80.000 is 0.02; measured by the quarter alone, both would be four
  // times as high.
  const quarter = { ...FULL.period, interimMonths: 3, endDate: '2025-03-31' };
  const iliskili = [party('borc_verme', 8_000_000, { documented: 'hayir' })];
  const { findings: found } = evaluate({ period: quarter, answers: { iliskili } });
  const shareOf = (wanted: string) => found.find(({ code }) => code === wanted)?.value.value;
  expect([shareOf('HA_KASA_SATIS'), shareOf('OK_ILISKILI_BELGESIZ')]).toEqual(['0.022', '0.02']);
});

test('what one partner has lent hides nothing that another has drawn', () => {
  // The two partners cancel out on account 131, which nets to zero. The 50.000 drawn by the first
  // must be found on the subaccount: 50.000 of 500.000 in assets is 0.1.
  const drawn = books({ 102: 500_000, '131.01': 50_000, '131.02': -50_000, 500: -400_000, 600: -100_000 });
  const { findings: found } = evaluate({ current: drawn });
  expect(found.find(({ code }) => code === 'OK_ADAT_FAIZ')?.value.value).toBe('0.1');
});

test('thin capitalisation counts marked accounts, and concerns only those who pay corporate tax', () => {
  // Account 336 counts as debt to a partner only through its mark: (400.000 + 900.000) / 250.000 =
  // 5.2. The second check keeps the same debt and changes only the company type, so the result
  // there comes from the scope and not from a lower ratio.
  const { lines } = books({ 336: -900_000 });
  const owing = { ...current, lines: [...current.lines, ...lines] };
  const marks = [{ accountCode: '336', label: '', relation: 'ortak', expenseEffect: 'yok' } as const];
  const judged = (changes: Partial<AuditInput>) =>
    evaluate({ ...changes, current: owing }).findings.find(({ code }) => code === 'OS_KAT');
  expect(judged({ marks })).toMatchObject({ value: { value: '5.2' }, level: 'yuksek' });
  const company = { ...FULL.company, companyType: 'SAHIS' };
  expect(judged({ marks, company })).toMatchObject({ valueText: 'Kapsam dışı', level: 'dusuk' });
});

test('an assessment is measured by the cap of the year in which the return is due', () => {
  // Only the end and the due day change. The assessment of `ANSWERS`, 120.000, just meets the
  // tolerance for a return filed in 2026; for one due in 2025 the tolerance is 99.000.
  const period = { ...FULL.period, endDate: '2025-06-30', returnDue: '2025-10-31' };
  const { findings: found } = evaluate({ period });
  expect(found.find(({ code }) => code === 'UY_TARHIYAT')?.reason).toContain('tolerans 99.000,00');
});

test('exports are sales, but no base of VAT; returned goods stay in the base', () => {
  // Domestic sales of 840.000 match the declared base exactly. Adding the exports of 660.000, or
  // taking off the returned goods of 200.000, would open a gap.
  const exporting = books({ 120: 1_300_000, 600: -840_000, 601: -660_000, 610: 200_000 });
  const { findings: found } = evaluate({ current: exporting });
  expect(found.find(({ code }) => code === 'KDV_MATRAH_HASILAT')?.value.value).toBe('0');
});

test('what the state grants is no base of VAT either', () => {
  // The grant of 300.000 on 602 has to be left out to reach the declared 840.000. All the lines
  // get the grant's name here, yet the sales on 600 must still count.
  const { lines } = books({ 102: 300_000, 600: -840_000, 602: -300_000 });
  const granted = lines.map((line) => ({ ...line, accountName: 'SGK teşvik gelirleri' }));
  const { findings: found } = evaluate({ current: { ...current, lines: granted } });
  expect(found.find(({ code }) => code === 'KDV_MATRAH_HASILAT')?.value.value).toBe('0');
});

test('cheques that were carried into the year weren’t received in it', () => {
  // The balance grew from 800.000 to 900.000 while 100.000 went out, so 200.000 came in. Some
  // trial balances include the opening in their totals (1.000.000 on the debit side) and some
  // don't (200.000); the closing balance tells which, and both must give the same figure.
  const { lines } = books({ 101: 900_000 });
  const received = (debitTotal: number, creditTotal: number) =>
    evaluate({
      current: {
        ...current,
        lines: [
          ...current.lines,
          ...lines.map((line) => ({ ...line, debitTotal: D(debitTotal), creditTotal: D(creditTotal) })),
        ],
      },
      opening: books({ 101: 800_000 }),
    }).findings.find(({ code }) => code === 'KB_CEK_SATIS')?.reason;
  expect(received(1_000_000, 100_000)).toContain('alınan çekler 200.000,00');
  // These totals hold the year's own cheques only.
  expect(received(200_000, 100_000)).toContain('alınan çekler 200.000,00');
});

test('VAT whose accounts were left out of the print, having no balance, is unknown and not zero', () => {
  // Drops 391 and each account without a balance, as such a print would. The 5 added to both sides
  // keep the balances but make the totals differ from them, so the print still looks like one with
  // real turnovers.
  const lines = current.lines.flatMap((line) =>
    line.accountCode.startsWith('391') || line.debitBalance.equals(line.creditBalance)
      ? []
      : { ...line, debitTotal: line.debitBalance.plus(5), creditTotal: line.creditBalance.plus(5) },
  );
  const found = (more: Parameters<typeof books>[0]) =>
    evaluate({ current: { ...current, lines: [...lines, ...books(more).lines] } }).findings.find(
      ({ code }) => code === 'KDV_391_BEYAN',
    );
  const unknown = { level: 'eksik', reason: expect.stringContaining('Bütün hesapları gösteren mizanı') };
  expect(found({})).toMatchObject(unknown);
  // The VAT of one rate is left, that of another one was settled.
  expect(found({ '391.10': -4000 })).toMatchObject(unknown);
  // Whoever sells nothing taxed declares no VAT and has no account of it.
  const untaxed = (ANSWERS.kdv ?? []).map((month) => ({ ...month, matrahMinor: 0, hesaplananMinor: 0 }));
  const { findings: ofUntaxed } = evaluate({ current: { ...current, lines }, answers: { kdv: untaxed } });
  expect(
    ['KDV_391_BEYAN', 'KDV_MATRAH_HASILAT'].map((name) => ofUntaxed.find(({ code }) => code === name)?.level),
  ).toEqual(['dusuk', 'eksik']);
});

test('a machine that was sold is in the VAT base, but in no account of sales', () => {
  // The returns declare a base of 840.000 against sales of 500.000. Account 391 holds 204.000 of
  // VAT: if the returns declare the same amount, the excess base was booked somewhere and the
  // finding waits. If they declare 280.000, the books lack VAT as well, and it is an alarm.
  const sold = books({ 102: 500_000, 391: 0, 600: -500_000 });
  const levelAt = (hesaplananMinor: number) =>
    evaluate({
      current: sold,
      answers: {
        kdv: (ANSWERS.kdv ?? []).map((month, index) => ({
          ...month,
          hesaplananMinor: index ? 0 : hesaplananMinor,
        })),
      },
    }).findings.find(({ code }) => code === 'KDV_MATRAH_HASILAT')?.level;
  expect([levelAt(204_000_00), levelAt(280_000_00)]).toEqual(['eksik', 'yuksek']);
});

test.each([
  ['a part', 200_000, 40_000],
  ['all', 0, 0],
])(
  'software of a technopark bears no VAT and raises no alarm where it makes up %s of the sales',
  (_, base, tax) => {
    // Spreads the year's liras over four quarterly returns, in hundredths: a base of 200.000
    // becomes 5.000.000 in each.
    const monthly = { matrahMinor: (base * 100) / 4, hesaplananMinor: (tax * 100) / 4 };
    const kdv = [vat(3, 3), vat(6, 3), vat(9, 3), vat(12, 3)].map((month) => ({ ...month, ...monthly }));
    const { lines } = books({ 102: 1_000_000, 191: 0, 391: 0, 600: -1_000_000 });
    // `booked` is the VAT credited to 391, and `sold` is what both the e-documents and the card
    // receipts show. The levels come in the order of the findings, not in that of the pattern.
    const levelsWith = (booked: number, sold: number) =>
      evaluate({
        current: {
          ...current,
          lines: lines.map((line) => ({ ...line, creditTotal: D(line.accountCode === '391' ? booked : 0) })),
        },
        answers: {
          kdv,
          beyanUyum: ANSWER_SCHEMAS.beyan_uyum.parse({ eBelgeSatisToplamMinor: sold * 100 }),
          bankaPos: ANSWER_SCHEMAS.banka_pos.parse({ posTahsilatMinor: sold * 100 }),
        },
      })
        .findings.filter(({ code }) => /KDV_MATRAH_HASILAT|HBL_EBELGE_BEYAN|SAT_POS_BEYAN/.test(code))
        .map(({ level }) => level);
    // The booked VAT equals the declared VAT and the documents equal the booked sales of
    // 1.000.000, so untaxed sales may explain the low base. That is a question to the user, not an
    // alarm.
    expect(levelsWith(tax, 1_000_000)).toEqual(['eksik', 'eksik', 'eksik']);
    // Sales that stand in no book, and VAT that was booked and not declared.
    expect(levelsWith(tax, 2_000_000)).toEqual(
      base ? ['yuksek', 'yuksek', 'eksik'] : ['eksik', 'eksik', 'eksik'],
    );
    // Here 100.000 of VAT stand in the books beyond the returns, which untaxed sales can't
    // explain.
    expect(levelsWith(tax + 100_000, 1_000_000)).toContain('yuksek');
  },
);

test('what waits for data lowers the coverage, not the score', () => {
  const rated = (family: string, ...levels: [AuditLevel, number][]) =>
    levels.map(([level, weight]) => ({
      code: level,
      title: level,
      family,
      agencies: ['VDK' as const],
      level,
      weight,
    }));
  // High counts in full, medium by half and low not at all: (4 + 2 × 0.5) / 8 = 0.625. The waiting
  // weight of 3 stays out of the divisor and only makes the score partial.
  expect(
    computeViewScore(rated('kdv', ['yuksek', 4], ['orta', 2], ['dusuk', 2], ['eksik', 3]), 'VDK'),
  ).toMatchObject({ level: 'yuksek', score: { value: '62.5', status: 'kismi' } });
  // A single high finding lifts the level to `orta`, however little it weighs: the score itself is
  // only 1 of 100.
  expect(computeViewScore(rated('kdv', ['yuksek', 1], ['dusuk', 99]), 'VDK')).toMatchObject({
    level: 'orta',
    score: { value: '1' },
  });
  // A score needs at least 40 of 100 in weight to have been evaluated; at 39 the view itself
  // waits.
  expect(computeViewScore(rated('kdv', ['orta', 40], ['eksik', 60]), 'VDK').score.value).toBe('50');
  expect(computeViewScore(rated('kdv', ['orta', 39], ['eksik', 61]), 'VDK').level).toBe('eksik');
  expect(
    computeComplianceScore(rated('uyum_puani', ['dusuk', 1], ['yuksek', 1], ['eksik', 1])),
  ).toMatchObject({ level: 'orta', score: { value: '50' } });
});

test('single-entry books are scored without the scenarios of a trial balance', () => {
  // Without any trial balance many scenarios wait. Once those that can't apply to such books leave
  // the weight that coverage is measured by, the evaluated ones make up a larger share of it.
  const result = evaluate({ current: null, previous: null, opening: null, beyanname: null });
  const adjusted = applyAuditApplicability(result, 'isletme');
  expect(adjusted.findings.find(({ code }) => code === 'OS_KAT')?.applicability?.status).toBe('uygulanmaz');
  expect(Number(adjusted.scores.VDK.coverage)).toBeGreaterThan(Number(result.scores.VDK.coverage));
});

test('months with a refund tell nothing of how much VAT is paid, and deferred VAT was due', () => {
  // A month with a refund is skipped: alone it gives no value, and beside a paying month it
  // doesn't dilute the share, 1.400.000 / 1.400.000 = 1.
  const refunded = { ...vat(9), iadeMinor: 90_000, odenecekMinor: 0 };
  const paying = { ...vat(10), odenecekMinor: 1_400_000 };
  // Nothing is payable in this return, yet 1.400.000 - 1.330.000 = 70.000 were due, a share of
  // 0.05. Judged by the amount payable alone, the month would look like one that pays nothing.
  const deferring = { ...vat(11), indirilecekMinor: 1_330_000, devredenMinor: 0, odenecekMinor: 0 };
  // What was taken over is contained in the deductions already, so the share has to stay 0.05;
  // deducting it once more would leave nothing due.
  const carrying = { ...deferring, devralinanMinor: 1_000_000 };
  const shareOf = (kdv: AuditAnswers['kdv']) =>
    evaluate({ answers: { ...ANSWERS, kdv } }).findings.find(({ code }) => code === 'HA_SEMBOLIK_KDV')?.value
      .value;
  expect([[refunded], [refunded, paying], [deferring], [carrying]].map(shareOf)).toEqual([
    null,
    '1',
    '0.05',
    '0.05',
  ]);
});
