import { expect, test } from 'vitest';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { runComplianceTests } from '../compliance.ts';
import { runTaxRisk } from './run.ts';

test('a trial balance of zeros raises no risk', () => {
  const lines = ['102', '320', '500'].map((accountCode, rowNo) => ({
    rowNo,
    accountCode,
    accountName: '',
    debitBalance: ZERO,
    creditBalance: ZERO,
  }));
  const { items } = runTaxRisk({ lines }, [], '2026-01-01');
  expect(items.filter(({ riskLevel }) => riskLevel === 'YUKSEK' || riskLevel === 'ORTA')).toEqual([]);
});

test('without an expense of finance nothing is restricted', () => {
  const levelWith = (balances: Record<string, number>) =>
    runTaxRisk(
      { lines: trialBalance({ 102: 900, 320: -700, 500: -100, ...balances }) },
      [],
      '2026-01-01',
    ).items.find(({ code }) => code === 'FINANSMAN_GIDER_KISITI')?.riskLevel;
  expect([levelWith({ 600: -100 }), levelWith({ 600: -110, 660: 10 })]).toEqual(['DUSUK', 'YUKSEK']);
});

const TRADER = {
  102: 300,
  120: 400,
  153: 1200,
  190: 200,
  632: 120,
  660: 80,
  320: -1000,
  500: -400,
  600: -900,
};
const { 632: _, 660: __, ...WITHOUT_EXPENSES } = TRADER;

test.each([
  ['before the cost of sales is booked', TRADER, 'HESAPLANAMADI', 'tahmini'],
  ['with costs that wait on class 7', { ...WITHOUT_EXPENSES, 770: 120, 660: 80 }, 'HESAPLANAMADI', 'tahmini'],
  ['with the cost of sales', { ...TRADER, 153: 600, 621: 600 }, 'DIKKAT', 'kesin'],
  ['with an equity that needs no profit', { ...TRADER, 102: 1300, 500: -1400 }, 'UYGUN', 'tahmini'],
])('the restriction on financing %s', (_name, balances, status, certainty) => {
  const lines = trialBalance(balances);
  const period = { lines, sheet: buildBalanceSheet(lines) };
  const tests = runComplianceTests(period, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
  expect(tests.find(({ code }) => code === 'FGK')?.status).toBe(status);
  const { items } = runTaxRisk({ lines }, DEFAULT_LEGAL_PARAMETERS, '2025-06-30');
  const signal = items.find(({ code }) => code === 'FINANSMAN_GIDER_KISITI');
  expect(signal?.figure.status).toBe(certainty);
  expect(signal?.message.includes('henüz kaydedilmemiş')).toBe(certainty === 'tahmini');
});

test('a result that lacks its costs is none, and says so', () => {
  const lines = trialBalance({ ...WITHOUT_EXPENSES, 770: 200 });
  const loss = runTaxRisk({ lines }, [], '2025-06-30').items.find(({ code }) => code === 'ZARAR_BEYANI');
  expect(loss).toMatchObject({ riskLevel: 'VERI_YOK', message: expect.stringContaining('maliyet aktarımı') });
});
