import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS as LAW } from '../../parametre/seeds/index.ts';
import { calculateSgkIncentives, type IncentiveInput } from './amounts.ts';

const calculate = (change: Partial<IncentiveInput> = {}) =>
  calculateSgkIncentives(LAW, { period: '2026-06', earnings: D(60_000), manufacturing: false, ...change });

// The floor is 33.030, the employer's share 21,75 % and the points 2.
test.each<[string, Partial<IncentiveInput>, string | undefined, string | undefined]>([
  ['05510', {}, '1200.00', '1200.00'],
  ['05510', { manufacturing: true, earnings: D(400_000) }, '14863.50', '14863.50'],
  ['05510', { days: 31, earnings: D(1) }, '660.60', '660.60'],
  ['06111', {}, '13050.00', '13050.00'],
  ['05746', {}, '6525.00', '7125.00'],
  ['05746', { pointApplies: false }, '6525.00', '6525.00'],
  ['14857', {}, '7184.03', '7723.43'],
  ['14857', { days: 10 }, '2394.68', '3374.48'],
  ['03294', {}, '7184.03', '7184.03'],
  ['25510', {}, '3592.01', '4461.71'],
  ['02828', {}, '12799.13', '12799.13'],
  ['15921', {}, '11395.35', '11395.35'],
  ['asgari-ucret-destegi', { days: 20 }, '846.60', '2046.60'],
  ['55225', {}, '6525.00', '7125.00'],
  ['55225-isletme', {}, '3262.50', '4162.50'],
  ['06486', {}, '3000.00', '3000.00'],
  ['06486', { earnings: D(150_000) }, '4954.50', '4954.50'],
  ['cok-tehlikeli-issizlik', {}, '600.00', '1800.00'],
  ['turizm-ucret-destegi', {}, '3500.10', '4700.10'],
  ['turizm-ucret-destegi', { period: '2026-04' }, undefined, undefined],
])('%s with %o gives %s alone and %s with the points', (key, change, ...expected) => {
  const item = calculate(change).items.find((candidate) => candidate.key === key);
  expect([item?.support.value?.toFixed(2), item?.withPoints.value?.toFixed(2)]).toEqual(expected);
});

test('the highest total stands first, and a month without its minimum wage has no items', () => {
  expect(calculate().items[0]?.key).toBe('06111');
  expect(calculate({ period: '2027-01' })).toMatchObject({
    ok: false,
    items: [],
    pointReduction: { value: null },
  });
});

test('the support of the minimum wage names the law of its year', () => {
  const lawIn = (period: string) =>
    calculate({ period }).items.find(({ key }) => key === 'asgari-ucret-destegi')?.legalBasis;
  expect([lawIn('2025-06'), lawIn('2026-06')]).toEqual([
    expect.stringContaining('md. 109'),
    expect.stringContaining('md. 112'),
  ]);
});
