/*
 * Checks the payroll of one month against worked amounts, then the layers built on it: the search
 * from net to gross, the year and the staff list. Most cases run on the seeded legal parameters; a
 * few drop or shorten one parameter to see a month fail without leaving a figure. Results are
 * compared as text with two decimals, so a rounding that moves by one kuruş breaks a case. The
 * later tests follow what passes between months or rows: the cumulative tax base, the part of a
 * bonus above the premium ceiling, and the one minimum wage exemption of a person.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS as LAW } from '../../parametre/seeds/index.ts';
import { bordroTopluYevmiyesi } from '../yevmiye.ts';
import { calculateBulkPayroll } from './bulk.ts';
import { netToGross } from './net-to-gross.ts';
import type { PayrollOptions } from './parameters.ts';
import { calculatePayroll } from './payroll.ts';
import { calculatePayrollYear } from './yearly.ts';

/**
 * A figure without a value gives undefined here, not "0.00", so a failed amount can't pass for
 * zero in a comparison.
 */
const texts = (...figures: Figure[]) => figures.map(({ value }) => value?.toFixed(2));
/**
 * Takes out every version of the code, whatever its dates, so that no older version can stand in
 * for it.
 */
const without = (code: string) => LAW.filter((version) => version.code !== code);

test.each([
  [2024, '20002.50', '17002.12', '150018.90'],
  [2025, '26005.50', '22104.67', '195041.40'],
  [2026, '33030.00', '28075.50', '297270.00'],
])(
  'in %i the minimum wage of %s nets %s in every month, under a ceiling of %s',
  (year, gross, net, ceiling) => {
    // The ceilings fit a daily one that is rounded first: 20,002.50 / 30 × 7.5 = 5,000.625,
    // rounded to 5,000.63, × 30 = 150,018.90, where 7.5 times the month's wage would give
    // 150,018.75. For 2026 it is 1,101 × 9 × 30 = 297,270.
    const { months, unverified } = calculatePayrollYear(LAW, { year, gross: D(gross) });
    // Twelve equal months show that the exemption still covers the whole tax after the cumulative
    // base of the minimum wage has reached a higher bracket.
    expect(months.map((month) => texts(month.net, month.pekCeiling))).toEqual(Array(12).fill([net, ceiling]));
    expect(unverified).toBe(false);
    // The way back starts from the rounded net and must end at the minimum wage itself, to the
    // kuruş.
    const found = netToGross(LAW, D(net), { period: `${year}-01` });
    // The warnings are spread into the same array as the gross, so a single warning makes it
    // longer than [gross] and fails the case.
    expect([...texts(found.gross), ...found.payroll.warnings]).toEqual([gross]);
  },
);

/**
 * Spread into the options of a case, so that a case without it has no cumulativeBase key at all:
 * an unknown base, which differs from one of zero.
 */
const base = (amount: number) => ({ cumulativeBase: D(amount) });

test.each<[string, string, string, PayrollOptions, string[]]>([
  ['an ordinary January', '01', '50000', {}, ['2163.67', '40207.53', '61875.00']],
  [
    'the third bracket',
    '10',
    '100000',
    { ...base(765_000), treasuryDiscount: 'genel' },
    ['17334.90', '67156.80', '121750.00'],
  ],
  [
    'above the ceiling',
    '07',
    '400000',
    { ...base(1_400_000), treasuryDiscount: 'imalat' },
    ['111855.58', '240768.62', '455738.13'],
  ],
  [
    'half a month, disabled',
    '03',
    '21000.55',
    { ...base(30_000), days: 15, disabilityDegree: 2, exemptExtras: D('1234.56') },
    ['0.00', '19085.02', '27222.74'],
  ],
  [
    'a pensioner',
    '02',
    '60000',
    { ...base(55_500), sgdp: true, treasuryDiscount: 'imalat' },
    ['4113.67', '51181.63', '74850.00'],
  ],
  ['half a month with the whole exemption', '01', '30000', { days: 15 }, ['0.00', '25500.00', '37125.00']],
  ['below the floor', '01', '3000', {}, ['0.00', '2550.00', '15349.13']],
  ['an exemption above the tax', '01', '40000', { disabilityDegree: 1 }, ['0.00', '33947.10', '49500.00']],
  [
    'no exemption',
    '05',
    '45000',
    { ...base(153_000), applyMinimumWageExemption: false },
    ['5800.00', '32108.45', '55687.50'],
  ],
  ['a doorman of flats', '05', '45000', { exemptWork: 'konut' }, ['0.00', '38250.00', '55687.50']],
  [
    'a household’s help on six days, insured against accidents alone',
    '05',
    '8000',
    { exemptWork: 'ev', days: 6 },
    ['0.00', '8000.00', '8132.12'],
  ],
])('%s: tax, net and cost, and back from the net', (_what, month, gross, options, expected) => {
  const input = { ...options, period: `2026-${month}` };
  // For 50,000 in January: premiums of 7,500 leave a base of 42,500, 15 % of it is 6,375, and less
  // the exemption of 4,211.33 the tax is 2,163.67. With 128.80 of stamp duty the net is 40,207.53.
  const result = calculatePayroll(LAW, { ...input, gross: D(gross) });
  // Below the floor the employer also bears the employee's share of what is missing. For 3,000
  // that is 7,844.63 on the floor of 33,030 plus 15 % of 30,030, which is 4,504.50, and so a cost
  // of 15,349.13.
  expect(texts(result.payableTax, result.net, result.employerCost)).toEqual(expected);

  // The same options go in again, because days, base and exemptions shape the net as much as the
  // gross does.
  const found = netToGross(LAW, result.net.value ?? D(0), input);
  // The net must be met to the kuruş, while the gross may differ a little, as several grosses
  // round to one net.
  expect([found.converged, ...texts(found.payroll.net)]).toEqual([true, expected[1]]);
  // The gross found is never above the given one and at most four kuruş below it, so the search
  // settles at the lower end of the grosses that share this net.
  expect(
    D(gross)
      .minus(found.gross.value ?? 0)
      .toNumber(),
  ).toSatisfy((gap: number) => gap >= 0 && gap <= 0.04);
});

test.each([
  ['2026-02', 28, '297270.00'],
  ['2026-02', 27, '267543.00'],
  ['2026-03', 30, '297270.00'],
])('in %s, %i days have the ceiling of %s', (period, days, ceiling) => {
  // The 28 days of February make a full month of 30 for the ceiling. One day fewer counts as it
  // stands: 27 × 9,909 = 267,543. The gross of 400,000 lies above each of these ceilings.
  expect(texts(calculatePayroll(LAW, { period, days, gross: D(400_000) }).pekCeiling)).toEqual([ceiling]);
});

test.each([
  ['a new year', LAW, { period: '2027-01' }, 'ASGARI_UCRET_BRUT parametresinin 01.01.2027 tarihinde'],
  ['32 days', LAW, { days: 32 }, 'Prim ödeme gün sayısı 1 ile 31 arasında'],
  ['a pensioner without his rate', without('SGDP_ISCI_ORANI'), { sgdp: true }, 'SGDP_ISCI_ORANI'],
  [
    'a manufacturer whose discount may have ended',
    without('SGK_HAZINE_INDIRIMI_IMALAT'),
    { treasuryDiscount: 'imalat' as const },
    'genel indirimden yararlanır',
  ],
  [
    'limits that fall',
    [
      ...LAW,
      {
        code: 'GV_TARIFE_DILIM_2',
        value: '1',
        validFrom: '2026-02-01',
        basis: '',
        status: 'ONAYLI',
      } as const,
    ],
    {},
    'artan sırada değil',
  ],
])('%s fails the month, and leaves no figure', (_what, set, change, words) => {
  // The change is spread last, so that a case can replace the period itself. Only the first error
  // is read, and the net must be null, since a zero would be taken for an amount.
  const { ok, errors, net } = calculatePayroll(set, { period: '2026-03', gross: D(50_000), ...change });
  expect([ok, errors[0], net.value]).toEqual([false, expect.stringContaining(words), null]);
});

// The raise makes 50,000 of 40,000 from July on, so the year's gross is 6 × 40,000 + 6 × 50,000 +
// 25,000 = 565,000. The base grows by 34,000 a month and passes 190,000 in June, with 204,000;
// then by 42,500, and passes 400,000 in November, with 416,500.
test('a year carries its base through a raise and a bonus, and stops at a month that fails', () => {
  const months = Array.from({ length: 12 }, (_, index) => ({
    extraPayments: index === 11 ? D(25_000) : null,
  }));
  const input = { year: 2026, gross: D(40_000), raiseMonth: 7, raiseRate: D('0.25'), months };
  const year = calculatePayrollYear(LAW, input);
  expect([texts(year.totals.grossTotal, year.totals.net), year.bracketChangeMonths]).toEqual([
    ['565000.00', '444683.78'],
    [6, 11],
  ]);

  // Ends the minimum wage of 2026 with June, so that July is the first month without one.
  const untilJune = LAW.map((version) =>
    version.code === 'ASGARI_UCRET_BRUT' && version.validTo === '2026-12-31'
      ? { ...version, validTo: '2026-06-30' }
      : version,
  );
  const broken = calculatePayrollYear(untilJune, input);
  // The six months before stay valid, yet the total is null and not a half-year's sum that could
  // be read as the year's.
  expect([broken.months.filter(({ ok }) => ok).length, broken.totals.net.value]).toEqual([6, null]);
  // July names the missing parameter, August the month before it: without July's base no later
  // month can know its bracket.
  expect(broken.errors.slice(0, 2)).toEqual([
    expect.stringContaining('01.07.2026'),
    expect.stringMatching(/^2026-07 dönemi hesaplanamadığı için 2026-08/),
  ]);
});

test.each<[string, Record<number, number>, number, string[]]>([
  ['a bonus', { 3: 300_000 }, 0, ['150000.00', '150000.00', '297270.00', '297270.00', '155460.00']],
  ['what is left after two months', { 1: 600_000 }, 0, ['297270.00', '297270.00', '297270.00', '150000.00']],
  ['the older of two bonuses first', { 1: 300_000, 2: 150_000 }, 0, ['297270.00', '297270.00', '297270.00']],
  ['December’s', {}, 150_000, ['297270.00', '152730.00', '150000.00']],
])(
  '%s above the ceiling joins the next two months’ premium bases',
  (_what, bonuses, carriedExtras, expected) => {
    // In the first case March has 450,000 and leaves 152,730 above the ceiling. April has room for
    // 147,270 of it, and the last 5,460 come to May: 155,460. In the second, January leaves
    // 452,730; two months take up 147,270 each, and the rest lapses, so April is back at 150,000.
    const { months } = calculatePayrollYear(LAW, {
      year: 2026,
      gross: D(150_000),
      carriedExtras: D(carriedExtras),
      months: Array.from({ length: 12 }, (_, index) => ({ extraPayments: D(bonuses[index + 1] ?? 0) })),
    });
    // Only as many months are compared as a case lists, counted from January.
    expect(texts(...months.slice(0, expected.length).map(({ pek }) => pek))).toEqual(expected);
  },
);

test('a staff list marks who lacks a cumulative base, and one kind’s missing rate fails only that kind', () => {
  const staff = [
    { name: 'Ada', gross: D(100_000), ...base(765_000) },
    { name: ' ', gross: D(100_000) },
    { name: 'Boş', gross: null, extraPayments: D(5) },
    { name: 'Emekli', gross: D(60_000), sgdp: true, ...base(1) },
  ];
  // The third row has no gross, so it is skipped and its result is empty, even though it has an
  // extra payment.
  const whole = calculateBulkPayroll(LAW, '2026-10', staff.slice(0, 3));
  // Without a base the 85,000 are taxed from the first bracket: 12,750 less October's exemption of
  // 5,615.10 gives 7,134.90, against 17,334.90 for the same wage with its base. So the net is
  // 77,356.80, marked as an estimate. A blank name gives way to the row's number.
  expect(
    whole.rows.map(({ name, result }) => [name, result?.net.value?.toFixed(2), result?.net.status]),
  ).toEqual([
    ['Ada', '67156.80', 'kesin'],
    ['2. satır', '77356.80', 'tahmini'],
    ['Boş', undefined, undefined],
  ]);
  // One estimated row makes the total of the nets an estimate. The gross and the premiums don't
  // rest on the base and stay exact: 2 × 15,000 = 30,000.
  expect([
    whole.totals.net.status,
    whole.totals.grossTotal.status,
    ...texts(whole.totals.employeeDeductions),
  ]).toEqual(['tahmini', 'kesin', '30000.00']);
  // The list is reversed so that the row that fails comes first and the others must still be
  // computed after it.
  expect(calculateBulkPayroll(without('SGDP_ISCI_ORANI'), '2026-10', staff.toReversed())).toMatchObject({
    computedCount: 2,
    failedCount: 1,
    totals: { net: { status: 'kismi', missing: ['SGDP_ISCI_ORANI'] } },
  });
  // The fifth person fails by her days, not by a parameter, so here the total's note names her
  // instead of a code.
  const wrongDays = calculateBulkPayroll(LAW, '2026-10', [...staff, { name: 'Ece', gross: D(1), days: 32 }]);
  expect(wrongDays.totals.net.note).toBe('Kısmi toplam: Ece eksik.');
  // A payroll with a failed row gets no journal lines at all, because a partial entry would
  // balance and look complete.
  const [entry] = bordroTopluYevmiyesi(wrongDays);
  expect([entry?.lines, entry?.warnings?.[0]]).toEqual([
    [],
    expect.stringContaining('1 personel satırı hesaplanamadı'),
  ]);
});

test.each([
  ['who retires amid it and goes on working', 'Ada Ak', [15, 15], '2026-01', ['25500.00', '23769.13']],
  ['of another name', 'Can Ak', [15, 15], '2026-01', ['25500.00', '27750.00']],
  ['who works more than one month', 'Ada Ak', [30, 30], '2026-01', ['25500.00', '27750.00']],
])('a month has one exemption for one person: %s', (_, name, [first, second], period, nets) => {
  // The first 30,000 use 3,825 of the 4,211.33 exemption. A second row of the same person gets
  // only what is left: 4,162.50 − 386.33 = 3,776.17 of tax and 204.70 of stamp duty, so 27,750
  // become 23,769.13. Two rows of 30 days can't be one person's month, so there both have the
  // whole exemption.
  const { rows } = calculateBulkPayroll(LAW, period, [
    { name: 'Ada Ak', gross: D(30_000), days: first ?? null },
    { name, gross: D(30_000), sgdp: true, days: second ?? null },
  ]);
  expect(rows.map(({ result }) => result?.net.value?.toFixed(2))).toEqual(nets);
});

test.each<[string, PayrollOptions & { period: string; gross: string }, RegExp | null]>([
  ['a wage below the minimum', { period: '2026-01', gross: '26005.50' }, /asgari ücretinin.*Stajyer/],
  ['one below it for 30 of 31 days', { period: '2026-01', gross: '31900', days: 30 }, /asgari ücretinin/],
  ['the minimum wage without a missed day of 31', { period: '2026-01', gross: '31929', days: 30 }, null],
  [
    'a pensioner’s discount',
    { period: '2026-01', gross: '40000', sgdp: true, treasuryDiscount: 'genel' },
    null,
  ],
  ['a known base of zero', { period: '2026-02', gross: '40000', ...base(0) }, null],
  [
    'a base in January',
    { period: '2026-01', gross: '60000', ...base(561_000) },
    /561\.000,00 ₺ önceki yıldan/,
  ],
  [
    'what the second month takes up of a bonus',
    { period: '2026-02', gross: '250000', ...base(0), carriedExtras: D(52_730) },
    /Devreden ek ödemenin 5\.460,00 ₺/,
  ],
])('%s is warned of only where it matters', (_what, { gross, ...options }, warning) => {
  // For 30 days in a month of 31 the limit is the minimum wage less one day: 33,030 − 1,101 =
  // 31,929. So 31,900 is warned of and 31,929 is not.
  const { rows, totals } = calculateBulkPayroll(LAW, options.period, [
    { name: 'Ada', gross: D(gross), ...options },
  ]);
  // Where a case expects no warning the list must be empty, which also catches a warning of
  // another kind.
  const told = rows.flatMap(({ result }) => result?.warnings ?? []);
  if (warning) expect(told).toContainEqual(expect.stringMatching(warning));
  else expect(told).toEqual([]);
  // A warning alone leaves the amounts exact; only a missing input turns them into estimates.
  expect(totals.net.status).toBe('kesin');
});

test('a month of 31 days is a full one, and a year names what it leaves to the next', () => {
  // Both results come from a wage above the ceiling, where a 31st day would raise the premiums if
  // it counted.
  const [whole, longest] = [30, 31].map((days) =>
    calculatePayroll(LAW, { period: '2026-01', gross: D(400_000), days }),
  );
  expect(longest?.net.value).toEqual(whole?.net.value);
  const months = Array.from({ length: 12 }, (_, index) => ({
    extraPayments: index === 10 ? D(150_000) : null,
  }));
  // November's 400,000 leave 102,730 above the ceiling. December has room for 47,270 of it, and
  // 55,460 pass into a year that this calculation doesn't reach, so the last month must name them.
  const december = calculatePayrollYear(LAW, { year: 2026, gross: D(250_000), months }).months.at(-1);
  expect(december?.warnings).toContainEqual(expect.stringContaining('55.460,00 ₺'));
});
