import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { ZERO } from '#shared/money/decimal.ts';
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
