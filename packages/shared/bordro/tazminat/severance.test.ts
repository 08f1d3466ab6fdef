import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS as LAW } from '../../parametre/seeds/index.ts';
import { calculateLaborClaims, type LaborClaimsInput } from './labor-claims.ts';
import { serviceText } from './service-length.ts';
import { calculateSeverance } from './severance.ts';

const texts = (...figures: (Figure | undefined)[]) => figures.map((figure) => figure?.value?.toFixed(2));
const LEAVER = {
  dressedGross: D(100_000),
  hireDate: '2016-08-01',
  exitDate: '2026-08-13',
  contractNoticeWeeks: null,
};

test.each([
  ['2016-08-01', '2026-08-13', 45, null, '10 yıl 0 ay 13 gün (3665 gün)', 8, 20],
  ['2026-03-05', '2026-03-05', 17, 1, '0 yıl 0 ay 1 gün (1 gün)', 2, 0],
  ['2024-01-31', '2024-02-28', 30, 5, '0 yıl 1 ay 0 gün (29 gün)', 5, 0],
  ['2025-01-01', '2026-06-30', 50, null, '1 yıl 6 ay 0 gün (546 gün)', 6, 20],
  ['2023-03-01', '2026-02-28', 30, null, '3 yıl 0 ay 0 gün (1096 gün)', 6, 14],
  ['2023-03-01', '2026-03-01', 30, null, '3 yıl 0 ay 1 gün (1097 gün)', 8, 14],
  ['2021-01-01', '2025-12-31', 30, null, '5 yıl 0 ay 0 gün (1826 gün)', 8, 14],
  ['2021-06-01', '2026-09-15', 30, null, '5 yıl 3 ay 15 gün (1933 gün)', 8, 14],
  ['2020-01-01', '2025-12-31', 30, null, '6 yıl 0 ay 0 gün (2192 gün)', 8, 20],
  ['2011-01-01', '2025-12-31', 55, null, '15 yıl 0 ay 0 gün (5479 gün)', 8, 26],
])(
  'from %s to %s at %i, contract %s: %s, %i weeks of notice, %i days of leave',
  (hireDate, exitDate, age, contractNoticeWeeks, ...expected) => {
    const { service, notice, annualLeaveDays } = calculateSeverance(LAW, {
      ...LEAVER,
      hireDate,
      exitDate,
      age,
      contractNoticeWeeks,
    });
    expect([serviceText(service), notice.weeks, annualLeaveDays]).toEqual(expected);
  },
);

test('severance is capped and bears stamp duty only; notice pay is taxed from the cumulative base', () => {
  const { severance, notice, totals } = calculateSeverance(LAW, { ...LEAVER, cumulativeBase: D(700_000) });
  expect(texts(severance.baseUsed, severance.gross, severance.stamp)).toEqual([
    '73729.87',
    '739924.70',
    '5616.03',
  ]);
  expect(texts(notice.gross, notice.incomeTax, notice.net, totals.net)).toEqual([
    '186666.67',
    '50400.00',
    '134849.87',
    '869158.54',
  ]);
  expect(totals.net.status).toBe('kesin');

  const fullYear = calculateSeverance(LAW, { ...LEAVER, hireDate: '2025-08-14' });
  expect(texts(fullYear.severance.gross)).toEqual(['73729.87']);
  const guessed = calculateSeverance(LAW, { ...LEAVER, hireDate: '2025-08-15' });
  expect([guessed.severance.eligible, ...texts(guessed.severance.gross), guessed.totals.net.status]).toEqual([
    false,
    '0.00',
    'tahmini',
  ]);
  expect(calculateSeverance(LAW, { ...LEAVER, exitDate: '2027-01-05' })).toMatchObject({
    severance: { available: false },
    totals: { gross: { value: null } },
  });
});

const CLAIMS: LaborClaimsInput = {
  asOf: '2026-10-17',
  monthlyGross: D(22_500),
  contractWeeklyHours: null,
  overtimeHours: 10,
  extraHours: 20,
  nightExcessHours: 5,
  weeklyRestDays: 4,
  holidayDays: 3,
  unusedLeaveDays: 14,
  severance: null,
  interest: null,
};

test('each claim is its own line; a shorter week of the contract has a dearer hour', () => {
  const { claims, grandTotal } = calculateLaborClaims(LAW, CLAIMS);
  expect(texts(...claims.map(({ amount }) => amount), grandTotal)).toEqual([
    '1500.00',
    '2500.00',
    '750.00',
    '4500.00',
    '2250.00',
    '10500.00',
    '22000.00',
  ]);
  const part = { ...CLAIMS, monthlyGross: D(39_600), contractWeeklyHours: 40 };
  expect(texts(...calculateLaborClaims(LAW, part).claims.map(({ amount }) => amount)).slice(0, 4)).toEqual([
    '2970.00',
    '4950.00',
    '1485.00',
    '7920.00',
  ]);
  expect(calculateLaborClaims(LAW, { ...CLAIMS, overtimeHours: 270.5 }).warnings[0]).toContain(
    '270 saat sınırını aşıyor',
  );
  const full = { ...CLAIMS, contractWeeklyHours: 45 };
  const asked = expect.stringContaining('sözleşmeyi kontrol edin');
  expect(calculateLaborClaims(LAW, full).warnings).toContainEqual(asked);
  expect(calculateLaborClaims(LAW, { ...full, extraHours: 0 }).warnings).not.toContainEqual(asked);
});

test.each([
  ['yasal', '2026-07-01', '2026-10-17', ['414.25', '1391.18'], 'kesin'],
  ['yasal', '2026-12-01', '2027-02-01', ['552.90'], 'kismi'],
  ['yasal', '2027-01-01', '2027-02-01', [], 'eksik'],
  ['mevduat', '2025-01-01', '2026-01-01', ['9450.00'], 'kesin'],
] as const)('%s interest from %s to %s runs as %j and is %s', (kind, startDate, endDate, amounts, status) => {
  const input = {
    ...CLAIMS,
    asOf: startDate,
    extraHours: 12,
    interest: { kind, startDate, endDate, annualRate: D('0.45') },
  };
  const { interest, grandTotal, missingParameters } = calculateLaborClaims(LAW, input);
  expect(texts(...(interest?.periods ?? []).map(({ amount }) => amount))).toEqual(amounts);
  expect([grandTotal.status, missingParameters.length]).toEqual([status, status === 'kesin' ? 0 : 1]);
});

test('without an exit the day of the calculation is the one from which leave is owed', () => {
  const { interest } = calculateLaborClaims(LAW, {
    ...CLAIMS,
    asOf: '2026-03-31',
    monthlyGross: D(60_000),
    overtimeHours: 0,
    extraHours: 0,
    nightExcessHours: 0,
    weeklyRestDays: 0,
    holidayDays: 0,
    interest: { kind: 'yasal', startDate: '2025-01-01', endDate: '2026-06-30', annualRate: null },
  });
  // 28.000 × 24 % × 91 ÷ 365
  expect(interest?.total).toMatchObject({ value: D('1675.40'), status: 'kesin' });
});

test('each claim can bear the rate that its law gives it; one rate for all names those that have another', () => {
  const severance = {
    ...LEAVER,
    hireDate: '2020-02-01',
    exitDate: '2026-03-01',
    dressedGross: D(60_000),
  };
  const run = (kind: 'kanuni' | 'yasal' | 'mevduat') =>
    calculateLaborClaims(LAW, {
      ...CLAIMS,
      severance,
      interest: { kind, startDate: '2026-07-01', endDate: '2026-10-17', annualRate: D('0.45') },
    });
  // Deposit rate on 11.500 of wages and 365.164,38 of severance; legal interest on 10.500 of leave and 112.000 of notice.
  const { interest } = run('kanuni');
  expect(interest?.periods.map(({ kind, amount }) => `${kind} ${amount.value?.toFixed(2)}`)).toEqual([
    'mevduat 50153.12',
    'yasal 2416.44',
    'yasal 8115.21',
  ]);
  // Until he left, only his wages bore interest; and leave, severance and notice pay none before they were owed.
  const early = (endDate: string) =>
    calculateLaborClaims(LAW, {
      ...CLAIMS,
      severance,
      interest: { kind: 'mevduat', startDate: '2026-01-01', endDate, annualRate: D('0.45') },
    });
  expect(early('2026-03-01').interest).toMatchObject({
    principal: { value: D(11_500) },
    total: { value: D('836.51') },
  });
  const both = early('2026-10-17');
  expect(both.interest?.periods.map(({ from, amount }) => `${from} ${amount.value?.toFixed(2)}`)).toEqual([
    '2026-01-01 4097.47',
    '2026-03-01 138282.91',
  ]);
  expect(both.warnings).toContainEqual(expect.stringContaining('ancak işten çıkışta (01.03.2026)'));
  const differing = (kind: 'yasal' | 'mevduat') =>
    run(kind).warnings.find((text) => text.includes('tek faiz'));
  expect(differing('yasal')).toMatch(/4857 md. 34\): Fazla çalışma, .*, Kıdem tazminatı\.$/);
  expect(differing('mevduat')).toMatch(/: Kullanılmayan yıllık izin, İhbar tazminatı\.$/);
});
