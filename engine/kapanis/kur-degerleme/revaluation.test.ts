/*
 * Runs `kurDegerlemesi` through `atOnce`, so each case gets the finished result of the stepwise
 * calculation. The cases feed it small trial balances with user entries and one euro rate, then
 * check single lines, the proposed journal or its assumptions. Balances are in lira and journal
 * amounts in kuruş, so 200 in a line is 20,000 in the entry.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { atOnce } from '#shared/data/steps.ts';
import { VARSAYILAN_KUR_SECENEKLERI } from '#shared/kapanis/revaluation.ts';
import { kurDegerlemesi } from './revaluation.ts';

/**
 * Shared by every case: 20 euros at 50 come to 1,000 lira. Only the rate's date is varied.
 */
const EURO = {
  id: 'kur',
  currency: 'EUR',
  unit: 1,
  rateDate: '2025-12-31',
  source: 'TCMB',
  sources: {},
  forexBuying: '50',
  forexSelling: null,
  banknoteBuying: null,
};

test('an account that stands on two lines is valued once, and the entry writes its code as the books do', () => {
  const valuationDate = '2025-12-31';
  const { lines, journal } = atOnce(
    kurDegerlemesi({
      valuationDate,
      lines: [...trialBalance({ '120-01 E': 300 }), ...trialBalance({ '120-01 E': 500 })],
      entries: [{ accountCode: '120-01 E', currency: 'EUR', foreignAmount: '20.00' }],
      rates: [EURO],
      options: VARSAYILAN_KUR_SECENEKLERI,
    }),
  );
  // Both lines add up to 800 booked, so 1,000 − 800 leaves one difference of 200. Valuing each
  // line separately would give two.
  expect(lines.map(({ difference }) => Number(difference.value))).toEqual([200]);
  expect(journal[0]?.lines).toMatchObject([
    { account: '120-01 E', debit: 20_000 },
    { account: '646', credit: 20_000 },
  ]);
});

// An older rate counts as final only if no working day lies between it and the valuation date.
// Friday's rate holds for Saturday, Thursday's doesn't.
test.each([
  ['2026-01-31', '2026-01-30', 'hesaplandi'], // a Saturday
  ['2026-01-31', '2026-01-29', 'tahmini'],
  ['2026-05-31', '2026-05-26', 'hesaplandi'], // a Sunday after four days of holiday
  ['2026-03-31', '2026-03-30', 'tahmini'],
])('on %s a rate of %s is "%s"', (valuationDate, rateDate, status) => {
  const { lines } = atOnce(
    kurDegerlemesi({
      valuationDate,
      lines: trialBalance({ '120.01': 300 }),
      entries: [{ accountCode: '120.01', currency: 'EUR', foreignAmount: '20.00' }],
      rates: [{ ...EURO, rateDate }],
      options: VARSAYILAN_KUR_SECENEKLERI,
    }),
  );
  expect(lines[0]?.status).toBe(status);
});

test.each([
  ['a loan beside a machine', { 253: 900, 300: -800 }, true],
  ['a loan without fixed assets', { 153: 900, 300: -800 }, false],
  ['a customer beside a machine', { 253: 900, 120: 800 }, false],
])('%s: the difference may be a part of the machine’s cost', (_, balances, isTold) => {
  // Both accounts get an entry in each case, though the books hold only one of them. The third
  // case thus also shows that an entered loan without a book line brings no remark.
  const { journal } = atOnce(
    kurDegerlemesi({
      valuationDate: '2025-12-31',
      lines: trialBalance(balances),
      entries: ['300', '120'].map((accountCode) => ({ accountCode, currency: 'EUR', foreignAmount: '20' })),
      rates: [EURO],
      options: VARSAYILAN_KUR_SECENEKLERI,
    }),
  );
  // Without a journal this would be undefined, so the false cases also require that an entry was
  // proposed.
  expect(journal[0]?.assumptions?.some((one) => one.includes('varlığın maliyetine'))).toBe(isTold);
});

test('the accounts of customers and suppliers abroad ask for their currency', () => {
  const names: Record<string, string> = {
    '120.01': 'Ege GmbH',
    '120.02': 'Almanya Mobilya Ltd. Şti.',
    '320.01': 'Yurt dışı satıcılar',
  };
  // Only two of these four come back: a country in a domestic firm's name and a tax account for
  // services from abroad don't ask for a currency. An entry in TRY settles the supplier as out of
  // scope.
  const books = trialBalance({ '120.01': 300, '120.02': 50, '320.01': -90, '360.01': -9 });
  const { lines } = atOnce(
    kurDegerlemesi({
      valuationDate: '2025-12-31',
      lines: books.map((line) => ({
        ...line,
        accountName: names[line.accountCode] ?? 'Yurt dışı hizmet KDV’si',
      })),
      entries: [{ accountCode: '320.01', currency: 'TRY', foreignAmount: null }],
      rates: [EURO],
      options: VARSAYILAN_KUR_SECENEKLERI,
    }),
  );
  expect(lines.map(({ accountCode, status }) => [accountCode, status])).toEqual([
    ['120.01', 'eksik'],
    ['320.01', 'kapsam_disi'],
  ]);
});
