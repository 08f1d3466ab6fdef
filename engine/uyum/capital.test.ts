import { expect, test } from 'vitest';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { buildCapitalBlock } from './capital.ts';

test.each([
  ['62.10', true],
  ['66.22', false],
])('a cash increase of capital saves tax under the activity code %s: %s', (naceCode, saves) => {
  const lines = trialBalance({ 102: 100, 500: -100 });
  const period = { lines, sheet: buildBalanceSheet(lines), companyType: 'LTD', naceCode };
  const { vergiAvantaji } = buildCapitalBlock(period, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(Number(vergiAvantaji?.tutar) > 0).toBe(saves);
});

test('an income statement alone asks for no capital', () => {
  const lines = trialBalance({ 600: -900, 621: 600, 690: 300 });
  const period = { lines, sheet: buildBalanceSheet(lines), companyType: 'AS' };
  const { senaryolar, testler } = buildCapitalBlock(period, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(senaryolar).toEqual([]);
  expect(new Set(testler.map(({ status }) => status))).toEqual(new Set(['HESAPLANAMADI']));
});
