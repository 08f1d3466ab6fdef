import { expect, test } from 'vitest';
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
