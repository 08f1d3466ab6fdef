import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS as LAW } from '../../parametre/seeds/index.ts';
import type { StoredAnswer } from './answers.ts';
import { criteriaOf } from './catalog.ts';
import { evaluateWorkplaceMonth, type WorkplaceMonthInput } from './month.ts';
import type { EmployeeInput } from './options.ts';
import { type AccrualFacts, buildUsageAlerts, reconcileSgkAccrual } from './usage.ts';

const answer = (criterionId: string, rest: Partial<StoredAnswer> = {}): StoredAnswer => ({
  criterionId,
  periodKey: null,
  answer: 'saglandi',
  evidenceDoc: null,
  evidenceDate: null,
  ...rest,
});
const MET = ['05510', '06111', '14857', '02828', 'asgari-ucret-destegi']
  .flatMap((key) => criteriaOf({ key }))
  .map(({ id }) => answer(id));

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

const evaluate = (employees: EmployeeInput[], change: Partial<WorkplaceMonthInput['workplace']> = {}) =>
  evaluateWorkplaceMonth(LAW, {
    period: '2026-06',
    workplace: {
      manufacturing: false,
      hazardClass: null,
      baselineSixMonthAvgX100: 1050,
      baselinePriorYearAvgX100: null,
      insuredCount: 12,
      criteria: MET,
      ...change,
    },
    employees,
  });

test.each<[string, Partial<EmployeeInput>, string, string]>([
  ['06111', { hireDate: '2018-05-11' }, 'uygun', 'Tüm şartlar'],
  ['06111', { hireDate: '2018-05-10' }, 'uygun-degil', '18 yaşından'],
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
  expect([option?.outcome, option?.reasons[0]]).toEqual([outcome, expect.stringContaining(words)]);
});

test('the one quota place goes to whoever gains most; the others take their best free incentive', () => {
  const staff = [
    employee({ fullMonthWage: D(70_000), disabled: true }),
    employee(),
    employee({ days: 15 }),
    employee({ days: 15, realizedPek: D(40_000) }),
  ];
  const { employees, quotas } = evaluate(staff);
  expect(
    employees.map(({ chosenKey, totalSupport }) => `${chosenKey} ${totalSupport.value?.toFixed(2)}`),
  ).toEqual(['14857 7923.43', '06111 13050.00', '05510 600.00', '05510 800.00']);
  expect(quotas[0]).toMatchObject({ slots: 1, allocated: 1, note: expect.stringContaining('10,5;') });
  expect(employees[2]?.options[2]).toMatchObject({ key: '06111', outcome: 'uygun-degil' });
  expect(employees[1]?.warnings.at(-1)).toContain('Asgari ücret desteği (1.269,90');
  expect(evaluate(staff, { insuredCount: null }).employees[1]).toMatchObject({
    chosenKey: '05510',
    options: { 2: { outcome: 'bilgi-eksik' } },
  });
});

test('a part month is paid in whole kuruş, and the support is taken of that', () => {
  const [result] = evaluate([employee({ fullMonthWage: D('33035.48'), days: 26 })], {
    insuredCount: 0,
  }).employees;
  // 33.035,48 × 26 ÷ 30 = 28.630,749…, and 2 % of 28.630,75 is 572,615.
  expect([result?.chosenKey, result?.totalSupport.value?.toFixed(2)]).toEqual(['05510', '572.62']);
});

test.each<[Partial<AccrualFacts>, string, string]>([
  [{ accrued: D('1000.01') }, 'uyumlu', 'uyumlu'],
  [{ accrued: D('999.98') }, 'tutar-farki', '0.02 TL eksik'],
  [{ accrued: null }, 'bilgi-eksik', 'girerek'],
  [{ usedOutcome: 'uygun-degil' }, 'uygun-olmayan-kullanim', '"uygun değil" görünüyor'],
  [{ usedKey: '14857', usedOutcome: null }, 'farkli-tesvik', 'Engelli'],
  [{ usedKey: null }, 'bildirilmedi', 'hak kaybı olabilir'],
  [{ usedKey: null, recommendedKey: null }, 'bildirilmedi', 'teşvik de bulunmuyor'],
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

test.each([
  [2, 0, []],
  [12, 8, []],
  [12, 9, ['3 ay kaldı']],
  [12, 12, ['bu aydan itibaren', 'Önceki ay kullanılan']],
])('of %i months, %i used ones raise %j', (entitled, used, words) => {
  const [result] = evaluate([
    employee({ entitledMonths: { '06111': entitled }, usedMonths: { '06111': used } }),
  ]).employees;
  expect(buildUsageAlerts(result?.options ?? [], '06111').map(({ message }) => message)).toEqual(
    words.map((part) => expect.stringContaining(part)),
  );
});
