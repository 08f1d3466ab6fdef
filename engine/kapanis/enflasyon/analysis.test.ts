/*
 * Checks the inflation adjustment analysis from the legal status of a period to the estimated
 * effect, the ratios and the traces of an adjustment already booked. Trial balances are written as
 * account code to balance, debits positive and credits negative. Most figures rest on an index
 * that goes from 200 to 300, so the expected amounts can be worked out by hand with a factor of
 * 0.5. The legal status is tested directly through its own function, the rest through the full
 * analysis.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { D } from '#shared/money/decimal.ts';
import type { ParameterVersion } from '#shared/parametre/versions.ts';
import { periodRange } from '#shared/sirket/periods/periods.ts';
import { enflasyonEtkiAnalizi } from './analysis.ts';
import { applicationOf } from './application.ts';
import type { InflationInput } from './records.ts';

/**
 * The fiscal year stays the full twelve months even for an interim period, because the law is
 * judged by the year the period belongs to.
 */
const periodOf = (year: number, months = 12) => ({
  ...periodRange({ year, interimMonths: months }),
  fiscalYear: periodRange({ year, interimMonths: 12 }),
  closesYear: months === 12,
});

const version = (code: string, value: string, validFrom: string): ParameterVersion => ({
  code,
  value,
  validFrom,
  basis: 'Deneme',
  status: 'DOGRULANMALI',
});
const suspended = (years: string) => [version('ENFLASYON_DUZELTMESI_ASKI_YILLARI', years, '2020-01-01')];
const BASE_INDEX = version('YI_UFE', '200', '2024-12-01');
/** Prices rise by half in 2025. */
const INDICES = [BASE_INDEX, version('YI_UFE', '300', '2025-12-01')];

/**
 * Without totals from the caller, the ratios are computed from the lines themselves. Any field can
 * be overridden, as the spread comes last.
 */
const analyse = (balances: Record<string, number>, input: Partial<InflationInput> = {}) =>
  enflasyonEtkiAnalizi({
    lines: trialBalance(balances),
    openingLines: null,
    period: periodOf(2025),
    parameters: INDICES,
    totals: null,
    ...input,
  });

/** Its machines are paid for with a loan. */
const INDEBTED = {
  102: 100,
  153: 200,
  253: 900,
  257: -200,
  320: -200,
  380: -100,
  400: -300,
  500: -300,
  600: -100,
};

// The rows walk through the limits: the first adjustment falls on the end of 2023, the first
// quarter of 2024 is exempt, and its half-year is not. Suspended years may be separated by
// semicolons, commas or spaces. A parameter without a usable year, "1999, abc", leaves 2025 to
// 2027 in force, whereas "2025" replaces them, so 2027 is no longer covered.
test.each([
  [2022, 12, [], 'kapsam_disi', 'ilk düzeltme 31.12.2023'],
  [2023, 9, [], 'kapsam_disi', 'ilk düzeltme 31.12.2023'],
  [2023, 12, [], 'uygulama', '31.12.2023 tarihli bilanço'],
  [2024, 3, [], 'kapsam_disi', 'ilk geçici vergi dönemi düzeltilmez'],
  [2024, 6, [], 'uygulama', 'geçici vergi dönemleri dahil'],
  [2024, 12, suspended('2024; 2025 2026'), 'aski', 'askı yılları: 2024, 2025, 2026'],
  [2027, 12, suspended('1999, abc'), 'aski', 'askı yılları: 2025, 2026, 2027'],
  [2027, 12, suspended('2025'), 'kapsam_disi', 'tanımlı değil'],
])('the law for %i, %i months', (year, months, parameters, status, words) => {
  expect(applicationOf(periodOf(year, months), parameters)).toMatchObject({
    status,
    message: expect.stringContaining(words),
  });
});

test('who deals in gold and silver is told that the suspension may not hold for him', () => {
  const messageFor = (naceCode: string) => applicationOf(periodOf(2025), [], naceCode).message;
  expect([messageFor('47.77.01'), messageFor('47.11.01')].map((text) => text.includes('altın'))).toEqual([
    true,
    false,
  ]);
});

// A year that does not follow the calendar is judged by the year it starts in: July 2024 to June
// 2025 is still adjusted although it ends in 2025, and the suspension begins with July 2025.
test.each([
  [2023, 'uygulama', '30.06.2024 tarihli bilanço'],
  [2024, 'uygulama', '07/2024–06/2025 hesap dönemi'],
  [2025, 'aski', '07/2025–06/2026 hesap dönemi'],
  [2027, 'aski', '07/2027–06/2028 hesap dönemi'],
  [2028, 'kapsam_disi', 'tanımlı değil'],
])('the law for the year from July %i', (year, status, words) => {
  const days = { startDate: `${year}-07-01`, endDate: `${year + 1}-06-30` };
  expect(applicationOf({ ...days, fiscalYear: days, closesYear: true }, [])).toMatchObject({
    status,
    message: expect.stringContaining(words),
  });
});

// A short first year does not show by its start which accounting calendar the company keeps; the
// end of the next year does. With the next one ending in June 2026, the year to June 2025 counts
// with those begun in July 2024 and is adjusted. With the next one ending in December 2025, the
// calendar year 2025 applies, which is suspended.
test.each([
  ['2025-06-30', '2026-06-30', 'uygulama'],
  ['2025-09-15', '2025-12-31', 'aski'], // a liquidation began
])(
  'of a company founded in February 2025 the year to %s, before one to %s',
  (endDate, nextYearEnd, status) => {
    const days = { startDate: '2025-02-15', endDate };
    expect(applicationOf({ ...days, fiscalYear: days, nextYearEnd, closesYear: true }, []).status).toBe(
      status,
    );
  },
);

test('a net debtor gains: its non-monetary items grow by the coefficient and equity takes the rest', () => {
  const { coefficient, netMonetaryPosition, estimatedEffect, recordedEffect, ratios } = analyse(INDEBTED);
  expect(coefficient).toMatchObject({
    value: { value: D(1.5) },
    baseMonth: 'Aralık 2024',
    endMonth: 'Aralık 2025',
  });
  // Cash of 100 less trade payables of 200 and the loan of 300.
  expect(netMonetaryPosition).toMatchObject({ value: D(-400), status: 'kesin' });
  // (900 of assets − 100 of deferred income − 300 of capital) × 0.5
  expect(estimatedEffect).toMatchObject({ value: D(250), status: 'tahmini' });
  expect(recordedEffect).toBeNull();
  // Inventory of 200 and net machines of 700 grow by half, so total assets go from 1000 to 1450.
  // Debt goes from 600 to 650, since only the deferred income of 100 grows. Equity is the
  // remainder, 800, which gives 650 / 800 = 0.8125. The current ratio becomes 400 / 350. The net
  // monetary position stays at −400 and only its divisor changes.
  expect(
    ratios.map(({ code, reported, adjusted }) => [code, `${reported.value}`, `${adjusted.value}`]),
  ).toEqual([
    ['CARI_ORAN', '1', '1.142857'],
    ['BORC_AKTIF', '0.6', '0.448276'],
    ['OZKAYNAK_ORANI', '0.4', '0.551724'],
    ['BORC_OZKAYNAK', '1.5', '0.8125'],
    ['NET_PARASAL_AKTIF', '-0.4', '-0.275862'],
  ]);
});

// An index of zero has to be treated like a missing one. The five ratios lose their adjusted
// value, and each names the index it lacks.
test.each([
  ['an earlier month that was never ended', [BASE_INDEX]],
  ['zero', [BASE_INDEX, version('YI_UFE', '0', '2025-12-01')]],
])('%s is no index: nothing is estimated', (_, parameters) => {
  const { coefficient, estimatedEffect, ratios } = analyse(INDEBTED, { parameters });
  expect(coefficient.state).toBe('endeks_yok');
  expect(estimatedEffect).toMatchObject({ value: null, unit: 'para', missing: ['YI_UFE Aralık 2025'] });
  expect(ratios.map(({ adjusted }) => adjusted.missing)).toEqual(Array(5).fill(['YI_UFE']));
});

// Equity is −200 here. The other ratios divide by short-term debt of 300 or assets of 100 and keep
// their values.
test('negative equity leaves only the ratio that divides by it missing', () => {
  const { ratios } = analyse({ 102: 100, 320: -300, 580: 200 });
  expect(ratios.filter(({ reported }) => !reported.value).map(({ code }) => code)).toEqual(['BORC_OZKAYNAK']);
});

// Nine of the ten accounts are expected back: 900, which has no balance, is not among the
// classified lines.
test('accounts are classed by their code; where the content decides, someone has to confirm', () => {
  const { lines, netMonetaryPosition } = analyse({
    110: 1,
    126: 1,
    140: 1,
    159: 1,
    180: 1,
    181: 1,
    472: -1,
    522: -1,
    590: -4,
    900: 0,
  });
  expect(
    lines.map(({ code, monetaryClass, verification }) => `${code} ${monetaryClass} ${verification}`),
  ).toEqual([
    '110 parasal_olmayan DAYANAKLI',
    '126 parasal DOGRULANMALI',
    '140 parasal DOGRULANMALI',
    '159 parasal_olmayan DOGRULANMALI',
    '180 parasal_olmayan DAYANAKLI',
    '181 parasal DAYANAKLI',
    '472 parasal DAYANAKLI',
    '522 ozkaynak DOGRULANMALI',
    '590 donem_sonucu DAYANAKLI',
  ]);
  // 126, 140 and 159 make the position an estimate. 522 also awaits confirmation but could not do
  // so alone, because equity accounts are left out of that test.
  expect(netMonetaryPosition.status).toBe('tahmini');
});

// In the second case 600 is still open, so 590 cannot hold this period's result and counts as
// equity: (100 − 100) × 0.5 = 0. In the third, 170 and 350 are left out and only the advance of 40
// grows; with them it would be (140 − 60) × 0.5 = 40.
test.each([
  ["this period's result is not adjusted", { 253: 100, 590: -100 }, 50],
  ["last year's, not yet carried forward, is", { 253: 100, 102: 30, 590: -100, 600: -30 }, 0],
  ['unfinished construction waits for its end', { 170: 100, 179: 40, 350: -60, 320: -80 }, 20],
])('%s', (_, balances, effect) => {
  expect(`${analyse(balances).estimatedEffect.value}`).toBe(`${effect}`);
});

const OPEN = { 500: -100, 600: -50 };
const CLOSED = { 500: -100, 502: -40, 590: -50 };

// A balance on 658 is enough to prove the adjustment, while 698 should be closed, so a balance
// left there is a warning. Account 502 is compared with its opening: from 10 to 40 counts as done,
// unchanged at 40 as not done. Without opening lines its balance alone decides nothing. Once the
// result sits in 590, an empty 648 and 658 no longer tell anything. In a suspended year a balance
// on 648 still marks the books as adjusted.
test.each([
  // The checks are those of 698, 648 / 658 and 502.
  [2024, 12, { ...OPEN, 502: -40, 658: 9 }, null, true, 'yapilmis yapilmis yapilmis'],
  [2024, 12, { ...OPEN, 698: 9 }, null, true, 'uyari yapilmamis uyari'],
  [2024, 12, { ...OPEN, 502: -40 }, null, false, 'belirlenemedi yapilmamis belirlenemedi'],
  [2024, 6, OPEN, null, false, 'belirlenemedi belirlenemedi belirlenemedi'],
  [2024, 12, CLOSED, { 502: -10 }, true, 'yapilmis belirlenemedi yapilmis'],
  [2024, 12, CLOSED, { 502: -40 }, false, 'belirlenemedi belirlenemedi yapilmamis'],
  [2023, 12, { ...OPEN, 502: -40 }, null, true, 'yapilmis uygulanmaz yapilmis'],
  [2023, 12, { ...OPEN, 502: -40, 648: -9 }, null, true, 'yapilmis uyari yapilmis'],
  [2025, 12, CLOSED, null, false, 'uygulanmaz uygulanmaz uygulanmaz'],
  [2025, 12, { ...OPEN, 648: -9 }, null, true, 'uygulanmaz uyari belirlenemedi'],
])('traces in %i, %i months: %j', (year, months, balances, opening, adjusted, statuses) => {
  const { alreadyAdjusted, checks } = analyse(balances, {
    period: periodOf(year, months),
    openingLines: opening && trialBalance(opening),
  });
  expect([alreadyAdjusted, checks.map(({ status }) => status).join(' ')]).toEqual([adjusted, statuses]);
});

test('what is adjusted is not adjusted again; an adjustment that was taken back does not count', () => {
  const adjusted = analyse({ ...INDEBTED, 648: -30, 658: 10 });
  // 30 of gain on 648 less 10 of loss on 658.
  expect(adjusted.recordedEffect?.value).toEqual(D(20));
  expect(
    [adjusted.estimatedEffect, ...adjusted.ratios.map((ratio) => ratio.adjusted)].map(({ value }) => value),
  ).toEqual(Array(6).fill(null));

  // Equal debit and credit turnover with no balance: the entry was booked and reversed.
  const reversed = trialBalance({ 648: 0 }).map((line) => ({
    ...line,
    debitTotal: D(30),
    creditTotal: D(30),
  }));
  // The lines given as override replace those built from the empty balances.
  expect(analyse({}, { lines: [...trialBalance(INDEBTED), ...reversed] }).alreadyAdjusted).toBe(false);
});
