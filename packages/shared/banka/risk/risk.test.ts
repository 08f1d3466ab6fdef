/*
 * Checks the monthly spread of recorded products and the comparison of Findeks limits and risks
 * with the records. Products and installments come from shared test records and limits from the
 * local "limit" helper, so a case states just the fields it is about. Amounts go in as bigint
 * kuruş, 5000_00n being 5000 lira, and come out as figures in lira with a status. Each day of
 * reference is fixed, which keeps the results free of the clock.
 */
import { expect, test } from 'vitest';
import { figure, partial } from '../../money/figure.ts';
import { PLAIN_LABELER } from '../kredi/labeler.ts';
import type { EngineLimit } from '../kredi/records.ts';
import { testInstallment, testProduct } from '../kredi/test-records.ts';
import { crossCheckOf } from '../limit/concentration.ts';
import { findeksAge, findeksBalances } from '../limit/findeks.ts';
import { analyzeBankRisk } from './analysis.ts';
import { monthlyRiskReport, type RiskGroup } from './monthly-report.ts';

/**
 * The position in the list is what the expectation relies on. The months take as many places as
 * have amounts, and a null value reads as 0, so a missing figure can't be told from zero here.
 */
const sums = ({ current, expired, before, months, after, pending, scheduled }: RiskGroup) =>
  [current, expired, before, ...Object.values(months), after, pending, scheduled].map(({ value }) =>
    Number(value),
  );

// The window is February and March, seen from 15 January. The plan leaves 0, 1050, 1300 and 1400
// unpaid. Its second installment falls due on the very day, which counts as before the window and
// not as past due.
test('what remains is spread around the window, and what is unknown marks its rows', () => {
  const { totals, total, issues } = monthlyRiskReport({
    currency: 'TRY',
    asOf: '2026-01-15',
    startMonth: '2026-02',
    endMonth: '2026-03',
    products: [
      testProduct({ installmentFrequency: 'aylik', currentRiskMinor: 5000_00n }),
      testProduct({ id: 'late', currentRiskMinor: 70_00n, maturityDate: '2026-01-14' }),
      testProduct({ id: 'undated', currentRiskMinor: 900_00n }),
      testProduct({ id: 'letter', productType: 'Teminat mektubu', cashNoncash: 'gayrinakdi' }),
      testProduct({ id: 'closed', currentRiskMinor: 1_00n, status: 'kapali' }),
    ],
    installments: [
      testInstallment(1, '2025-12-15', 1100_00n, 1100_00n),
      testInstallment(2, '2026-01-15', 1200_00n, 150_00n),
      testInstallment(3, '2026-03-31', 1300_00n),
      testInstallment(4, '2026-04-01', 1400_00n),
    ],
  });
  // Current is 5000 + 900: the 70 that matured the day before stands under expired alone, and the
  // closed product's 1 nowhere. February has no entry, so 1300 is March. Scheduled is 1050 + 1300
  // + 1400 + 900 = 4650.
  expect(sums(total)).toEqual([5900, 70, 1050, 1300, 1400, 900, 4650]);
  // The letter has no amount, which makes its own total and the overall one partial but leaves the
  // cash total exact. Each product has a risk type, so there is no fourth row.
  expect(totals.map(({ name, current }) => `${name}: ${current.status}`)).toEqual([
    'Gayrinakdi toplam: kismi',
    'Nakit toplam: kesin',
    'Genel toplam: kismi',
  ]);
  // The overdue product isn't among them: its date is known, though past.
  expect(issues.map(({ product }) => product.id)).toEqual(['undated', 'letter']);
});

/**
 * The fields come last so that they override the nulls. The id joins company and bank, which keeps
 * two companies' records at one bank apart.
 */
const limit = (companyId: string, bankId: string, fields: Partial<EngineLimit>): EngineLimit => ({
  id: companyId + bankId,
  companyId,
  bankId,
  reportDate: '2025-12-16',
  currency: 'TRY',
  source: 'findeks',
  status: 'aktif',
  version: 1,
  groupLimitMinor: null,
  groupRiskMinor: null,
  totalLimitMinor: null,
  totalRiskMinor: null,
  cashLimitMinor: null,
  cashRiskMinor: null,
  noncashLimitMinor: null,
  noncashRiskMinor: null,
  ...fields,
});

// The bounds belong to the higher band: 799.99 of 1000 is still normal, 800 warns and 1000 is
// over. A zero limit or an unknown risk gives no band.
test.each([
  [1000_00n, 799_99n, 'normal'],
  [1000_00n, 800_00n, 'uyari'],
  [1000_00n, 1000_00n, 'asim'],
  [0n, 50_00n, null],
  [1000_00n, null, null],
])('a limit of %s with a risk of %s is %s', (totalLimitMinor, totalRiskMinor, band) => {
  expect(findeksBalances([limit('a', 'x', { totalLimitMinor, totalRiskMinor })], 'a', 'TRY').band).toBe(band);
});

test('a group figure is not added up over the companies, and one that they state differently is none', () => {
  const records = [
    limit('a', 'x', { groupLimitMinor: 900_00n, groupRiskMinor: 400_00n }),
    limit('b', 'x', { groupLimitMinor: 950_00n, groupRiskMinor: 400_00n, reportDate: '2025-12-15' }),
  ];
  // Both state a group risk of 400, which stays 400 and doesn't become 800. The limits of 900 and
  // 950 contradict each other, so there is no value but one conflict.
  const { risk, limit: total, banks } = findeksBalances(records, 'all', 'TRY');
  expect([String(risk.value), total.value, banks[0]?.conflicts.length]).toEqual(['400', null, 1]);
  // The report of a is 30 days old and still fresh; that of b is 31 days old and makes the bank
  // stale in the view of all.
  expect(['a', 'all'].map((companyId) => findeksAge(records, '2026-01-15', { companyId })[0]?.stale)).toEqual(
    [false, true],
  );
});

test.each<[string, Partial<EngineLimit>, string | null, string[]]>([
  ['without group figures', {}, null, []],
  ['with those of one company', { groupLimitMinor: 5000_00n, groupRiskMinor: 900_00n }, '5000', ['b']],
])('a company’s own full limit is named in the view of all %s', (_, group, value, lacking) => {
  const own = (totalRiskMinor: bigint) => ({ totalLimitMinor: 1000_00n, totalRiskMinor });
  const records = [limit('a', 'x', { ...own(200_00n), ...group }), limit('b', 'x', own(1000_00n))];
  const { usage, limit: total, banks } = findeksBalances(records, 'all', 'TRY');
  expect([total.value && String(total.value), total.value ? total.missing : []]).toEqual([value, lacking]);
  for (const note of [usage.note, banks[0]?.usage.note, banks[0]?.fullLimits.join()])
    expect(note).toMatch(/b şirketinin kendi limiti dolu/);
  expect(usage.note).not.toContain('a şirketinin');
});

test('reported and recorded risk agree to a kuruş, and a partial sum is not compared', () => {
  // A difference of 0.01 still agrees and 0.02 doesn't. The partial figure equals the reported
  // 1000, yet its status rules out a comparison.
  const products = [figure('1000.01'), figure('1000.02'), partial('1000', [], ['Güncel risk'])];
  expect(products.map((risk) => crossCheckOf(figure(1000), risk).status)).toEqual([
    'uyumlu',
    'farkli',
    'karsilastirilamadi',
  ]);
});

// The records hold 500. A report of 700 therefore points to an unrecorded product and one of 300
// to an unrecorded payment.
test.each([
  ['what the records lack is to be entered', {}, 700_00n, 'farkli', 'Eksik ürünü girin'],
  ['what they have too much was paid', {}, 300_00n, 'farkli', 'Ödenen tutarı kaydedin'],
  ['a lira report says nothing of a loan in euros', { currency: 'EUR' }, 700_00n, 'karsilastirilamadi', null],
])('%s', (_, fields, totalRiskMinor, status, advice) => {
  const product = testProduct({
    productType: 'Spot kredi',
    maturityDate: '2026-06-01',
    currentRiskMinor: 500_00n,
    ...fields,
  });
  const { crossCheck, issues } = analyzeBankRisk({
    products: [product],
    installments: [],
    payments: [],
    limits: [limit(product.companyId, product.bankId, { totalLimitMinor: 1000_00n, totalRiskMinor })],
    labeler: PLAIN_LABELER,
    companyId: product.companyId,
    currency: 'TRY',
    asOf: '2026-01-15',
  });
  const found = issues.find(({ code }) => code === 'findeks_urun_farki');
  // Without such an issue the message becomes null, which is what the case in euros expects.
  expect([crossCheck.status, found?.message ?? null]).toEqual([
    status,
    advice && expect.stringContaining(advice),
  ]);
});
