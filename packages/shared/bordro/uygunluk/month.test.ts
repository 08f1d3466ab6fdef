/*
 * Checks a workplace's month from the judging of single incentives to the sharing of quota places,
 * and the comparison with what was declared and accrued. The builders below describe an employee
 * and a workplace for which 06111 is eligible and recommended, and each case changes only the
 * facts it is about. Most expectations are exact amounts, so they depend on the seeded legal
 * parameters for 2026 as well as on the code. Averages, accrual and usage alerts are also tested
 * through their own functions.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS as LAW } from '../../parametre/seeds/index.ts';
import type { StoredAnswer } from './answers.ts';
import { averageAt } from './averages.ts';
import { criteriaOf } from './catalog.ts';
import { evaluateWorkplaceMonth, type WorkplaceMonthInput } from './month.ts';
import type { EmployeeInput } from './options.ts';
import { type AccrualFacts, buildUsageAlerts, reconcileSgkAccrual } from './usage.ts';

/**
 * Met, for no particular month and with the oldest possible time of change, so that a case can
 * outrank it with a month or any later date.
 */
const answer = (criterionId: string, rest: Partial<StoredAnswer> = {}): StoredAnswer => ({
  criterionId,
  periodKey: null,
  answer: 'saglandi',
  evidenceDoc: null,
  evidenceDate: null,
  updatedAt: '',
  ...rest,
});
const MET = ['05510', '06111', '14857', '02828', 'asgari-ucret-destegi']
  .flatMap((key) => criteriaOf({ key }))
  .map(({ id }) => answer(id));

/**
 * Hired in January 2026, so June is the sixth month. The answers for 02828 are left out, and the
 * cases about that incentive put them back with MET.
 */
const employee = (change: Partial<EmployeeInput> = {}): EmployeeInput => ({
  id: 'a',
  code: 'A',
  birthDate: '2000-05-10',
  hireDate: '2026-01-05',
  exitDate: null,
  disabled: false,
  fullMonthWage: D(60_000),
  days: null,
  realizedPek: null,
  entitledMonths: { '06111': 24 },
  usedMonths: {},
  criteria: MET.filter(({ criterionId }) => !criterionId.startsWith('02828')),
  ...change,
});

/**
 * The average is kept in hundredths: 1050 is 10.5 insured, against which a count of 12 leaves one
 * whole place.
 */
const evaluate = (
  employees: EmployeeInput[],
  change: Partial<WorkplaceMonthInput['workplace']> = {},
  period = '2026-06',
) =>
  evaluateWorkplaceMonth(LAW, {
    period,
    workplace: {
      manufacturing: false,
      hazardClass: null,
      averages: [{ basis: 'son6ay', month: '2026-01', x100: 1050 }],
      insuredCount: 12,
      criteria: MET,
      ...change,
    },
    employees,
  });

// Pairs of rows mark the limits. Someone whose 18th birthday is the day of hire is still too
// young, and one day older is enough. Six months from January include June, while five end on 31
// May, even if only three of them were used. An exit on 1 June still leaves an insured day in
// June, one on 31 May none. An answer for May has no say in June, wherever it stands in the list.
test.each<[string, Partial<EmployeeInput>, string, string]>([
  ['06111', { birthDate: '2008-01-04' }, 'uygun', 'Tüm şartlar'],
  ['06111', { birthDate: '2008-01-05' }, 'uygun-degil', '18 yaşından'],
  ['06111', { entitledMonths: { '06111': 6 } }, 'uygun', 'Tüm şartlar'],
  [
    '06111',
    { entitledMonths: { '06111': 5 }, usedMonths: { '06111': 3 } },
    'uygun-degil',
    '31.05.2026 tarihinde bitti',
  ],
  ['asgari-ucret-destegi', { exitDate: '2026-06-30' }, 'uygun', 'Tüm şartlar'],
  ['06111', { entitledMonths: {} }, 'bilgi-eksik', 'Yararlanma süresi bilinmiyor'],
  [
    '06111',
    { criteria: [...MET, answer('06111#3', { periodKey: '2026-06', answer: 'saglanmadi' })] },
    'uygun-degil',
    'altı ayda işsiz',
  ],
  [
    '06111',
    { criteria: [answer('06111#3', { periodKey: '2026-05', answer: 'saglanmadi' }), ...MET] },
    'uygun',
    'Tüm şartlar',
  ],
  ['06111', { fullMonthWage: null }, 'bilgi-eksik', 'referans ücret girilmediği'],
  ['06111', { exitDate: '2026-05-31' }, 'uygun-degil', '31.05.2026 tarihinde işten ayrıldığı'],
  ['06111', { exitDate: '2026-06-01' }, 'uygun', 'Tüm şartlar'],
  ['02828', { criteria: MET, hireDate: '2014-02-19' }, 'uygun-degil', '19.02.2014’ten sonra'],
  ['02828', { criteria: MET, usedMonths: { '02828': 61 } }, 'uygun-degil', '60 aylık hakkın 61 ayı'],
  ['14857', { disabled: null }, 'bilgi-eksik', 'engellidir'],
  ['bagkur-5-puan', {}, 'resmi-teyit-bekliyor', 'hesap yapılmaz'],
])('%s is judged for each employee (%#)', (key, change, outcome, words) => {
  const option = evaluate([employee(change)]).employees[0]?.options.find(
    (candidate) => candidate.key === key,
  );
  // Only the first reason is compared, so the order of the reasons matters here.
  expect([option?.outcome, option?.reasons[0]]).toEqual([outcome, expect.stringContaining(words)]);
});

// At 21.75 % the first would get 15,225 from 06111, but gains only 7,301.57 over 14857, which
// needs no place. The second gains 13,050 − 1,200 = 11,850, more than anybody else, and so takes
// the place.
test('the one quota place goes to whoever gains most; the others take their best free incentive', () => {
  const staff = [
    employee({ fullMonthWage: D(70_000), disabled: true }),
    employee(),
    employee({ days: 15 }),
    employee({ days: 15, realizedPek: D(40_000) }),
  ];
  const { employees, quotas } = evaluate(staff);
  // 7,923.43 is 21.75 % of 33,030 plus 2 % of the remaining 36,970. The last two get 2 % of 30,000
  // for 15 days, and 2 % of the declared 40,000, which goes before the wage by days.
  expect(
    employees.map(({ chosenKey, totalSupport }) => `${chosenKey} ${totalSupport.value?.toFixed(2)}`),
  ).toEqual(['14857 7923.43', '06111 13050.00', '05510 600.00', '05510 800.00']);
  expect(quotas[0]).toMatchObject({ slots: 1, allocated: 1, note: expect.stringContaining('10,5;') });
  expect(employees[2]?.options[2]).toMatchObject({ key: '06111', outcome: 'uygun-degil' });
  // The amount to be set off appears only as a warning and is not part of the 13,050.
  expect(employees[1]?.warnings.at(-1)).toContain('en çok 1.269,90 ₺');
  // Without a count of insured the places are unknown, so 06111 stays open instead of being
  // refused. Index 2 relies on the order of the catalogue.
  expect(evaluate(staff, { insuredCount: null }).employees[1]).toMatchObject({
    chosenKey: '05510',
    options: { 2: { outcome: 'bilgi-eksik' } },
  });
});

// 20 to 31 January are 12 days: 60,000 × 12 ÷ 30 = 24,000, of which 21.75 % is 5,220. An exit on
// 31 March makes a whole month of 30 premium days, not 31. Days that were entered go before those
// counted from the dates: 5 instead of 10 halves the support.
test.each<[string, Partial<EmployeeInput>, string]>([
  ['2026-01', { hireDate: '2026-01-20' }, '06111 5220.00'],
  ['2026-03', { exitDate: '2026-03-10' }, '06111 4350.00'],
  ['2026-03', { exitDate: '2026-03-31' }, '06111 13050.00'],
  ['2026-03', { exitDate: '2026-03-10', days: 5 }, '06111 2175.00'],
])('in %s only the days between hire and leaving are supported (%#)', (period, change, expected) => {
  const [result] = evaluate([employee(change)], {}, period).employees;
  expect(`${result?.chosenKey} ${result?.totalSupport.value?.toFixed(2)}`).toBe(expected);
});

// The first refusal wins by its month although it has no date of change, the second by being newer
// than the answers in MET. In the last case the newer yes of March replaces the no of February,
// though it was given under another incentive.
test('a condition that several incentives share has one answer, for the month first, then the newest', () => {
  const late = (criterionId: string, rest: Partial<StoredAnswer>) =>
    answer(criterionId, { answer: 'saglanmadi', ...rest });
  const chosen = (...more: StoredAnswer[]) =>
    evaluate([employee()], { criteria: [...MET, ...more] }).employees[0]?.chosenKey;
  expect(chosen(late('05510#2', { periodKey: '2026-06' }))).toBe(null);
  expect(chosen(late('14857#3', { updatedAt: '2026-02-01' }))).toBe(null);
  expect(
    chosen(late('05510#2', { updatedAt: '2026-02-01' }), answer('06111#6', { updatedAt: '2026-03-01' })),
  ).toBe('06111');
});

test('a pensioner has neither the Treasury’s points nor an unemployment premium, wherever he was answered to be one', () => {
  // The condition is answered under 25510 alone and still has to exclude the incentives checked
  // below.
  const [pensioner] = evaluate([
    employee({ disabled: true, criteria: [answer('25510#8', { answer: 'saglanmadi' })] }),
  ]).employees;
  const excluded = pensioner?.options.filter(({ reasons }) => reasons[0]?.includes('destek primine tabi'));
  const keys = excluded?.map(({ key }) => key);
  expect(keys).toEqual(expect.arrayContaining(['05510', 'cok-tehlikeli-issizlik']));
  // 21,75 % of 33.030 without the two points
  expect([pensioner?.chosenKey, pensioner?.totalSupport.value?.toFixed(2)]).toEqual(['14857', '7184.03']);
});

// With 12 insured there are two places above 10 and one above 11. The later hire takes one of
// each, which leaves one above 10 for the earlier. With 11 there is none above 11, and with 10
// none at all.
test('each hire is measured by the average of his month, and takes a place above the lower ones, too', () => {
  const averages = [
    { basis: 'son6ay', month: '2025-10', x100: 1000 },
    { basis: 'son6ay', month: '2026-04', x100: 1100 },
  ] as const;
  const staff = [
    employee({ hireDate: '2025-10-01' }),
    employee({ hireDate: '2026-04-01', fullMonthWage: D(90_000) }),
  ];
  const chosen = (insuredCount: number) =>
    evaluate(staff, { averages, insuredCount }).employees.map(({ chosenKey }) => chosenKey);
  expect([chosen(12), chosen(11), chosen(10)]).toEqual([
    ['06111', '06111'],
    ['06111', '05510'],
    ['05510', '05510'],
  ]);
});

// The six-month average is the latest one not after the hire, or the earliest there is for a hire
// before all of them. That of the previous year holds for its own calendar year only, so 2026
// finds none.
test.each([
  ['son6ay', '2025-10', 1000],
  ['son6ay', '2026-03', 1000],
  ['son6ay', '2026-05', 1100],
  ['son6ay', '2025-01', 1000],
  ['oncekiYil', '2025-12', 900],
  ['oncekiYil', '2025-01', 900],
  ['oncekiYil', '2026-01', undefined],
] as const)('the average (%s) for a hire in %s is %s', (basis, month, expected) => {
  // The newer entry comes first, so a search that relied on ascending order would fail.
  const entries = [
    { basis: 'son6ay', month: '2026-04', x100: 1100 },
    { basis: 'son6ay', month: '2025-10', x100: 1000 },
    { basis: 'oncekiYil', month: '2025-10', x100: 900 },
  ] as const;
  expect(averageAt(entries, basis, month)?.x100).toBe(expected);
});

// Taken of the unrounded wage, 2 % would be 572.61498… and round to 572.61. The count of 0 insured
// leaves no place, which keeps 06111 from being chosen.
test('a part month is paid in whole kuruş, and the support is taken of that', () => {
  const [result] = evaluate([employee({ fullMonthWage: D('33035.48'), days: 26 })], {
    insuredCount: 0,
  }).employees;
  // 33.035,48 × 26 ÷ 30 = 28.630,749…, and 2 % of 28.630,75 is 572,615.
  expect([result?.chosenKey, result?.totalSupport.value?.toFixed(2)]).toEqual(['05510', '572.62']);
});

// A difference of one kuruş passes and two do not. The doubt is added only where more was accrued
// than calculated, as it explains a surplus and not a shortfall.
test.each<[Partial<AccrualFacts>, string, string]>([
  [{ accrued: D('1000.01') }, 'uyumlu', 'uyumlu'],
  [{ accrued: D('999.98') }, 'tutar-farki', '0,02 ₺ eksik'],
  [{ accrued: D(2000), doubt: 'Eski belgede fazladır.' }, 'tutar-farki', 'fazla. Eski belgede fazladır.'],
  [{ accrued: D(900), doubt: 'Eski belgede fazladır.' }, 'tutar-farki', 'eksik. Gün sayısı'],
  [{ accrued: null }, 'bilgi-eksik', 'girerek'],
  [{ usedOutcome: 'uygun-degil' }, 'uygun-olmayan-kullanim', '"uygun değil" görünüyor'],
  [{ usedKey: '14857', usedOutcome: null }, 'farkli-tesvik', 'Engelli'],
  [{ usedKey: null }, 'bildirilmedi', 'hak kaybı olabilir'],
  [{ usedKey: null, recommendedKey: null }, 'bildirilmedi', 'teşvik de bulunmuyor'],
  [{ usedKey: null, recommendedKey: null, calculated: null }, 'bildirilmedi', 'Bilgisi eksik şartlar'],
])('a declaration with %o is %s', (change, status, words) => {
  const facts = {
    recommendedKey: '06111',
    usedKey: '06111',
    usedOutcome: 'uygun',
    calculated: D(1000),
    accrued: D(1000),
  } as const;
  expect(reconcileSgkAccrual({ ...facts, ...change })).toMatchObject({
    status,
    message: expect.stringContaining(words),
  });
});

// The warning starts with three months left: 12 − 9 raises it and 12 − 8 does not. An entitlement
// of two months with none used raises nothing.
test.each([
  [2, 0, []],
  [12, 8, []],
  [12, 9, ['3 ay kaldı']],
  [12, 12, ['bu aydan itibaren', 'Önceki ay kullanılan']],
])('of %i months, %i used ones raise %j', (entitled, used, words) => {
  const [result] = evaluate([
    employee({
      hireDate: '2026-06-01',
      entitledMonths: { '06111': entitled },
      usedMonths: { '06111': used },
    }),
  ]).employees;
  expect(buildUsageAlerts(result?.options ?? [], '06111').map(({ message }) => message)).toEqual(
    words.map((part) => expect.stringContaining(part)),
  );
});
