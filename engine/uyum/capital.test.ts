/*
 * Tries buildCapitalBlock on small trial balances in which debits are positive and credits
 * negative. The cases cover the tax saving, periods whose balances can't be judged, and how sales
 * without a booked cost change the verdict on the loss of capital.
 */
import { expect, test } from 'vitest';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { D } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { buildCapitalBlock } from './capital.ts';

test.each([
  ['62.10', true],
  ['66.22', false],
])('a cash increase of capital saves tax under the activity code %s: %s', (naceCode, saves) => {
  const lines = trialBalance({ 102: 100, 500: -100 });
  const period = { lines, sheet: buildBalanceSheet(lines), companyType: 'LTD', naceCode };
  const { vergiAvantaji } = buildCapitalBlock(period, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  // The finance code gives a null amount, which Number turns into 0, so the comparison is false.
  expect(Number(vergiAvantaji?.tutar) > 0).toBe(saves);
});

test.each<[string, Record<number, number>, string | null]>([
  ['an income statement alone', { 600: -900, 621: 600, 690: 300 }, null],
  ['books that began without their balances', { 102: 900, 600: -900 }, 'Dönemin açılış kayıtları yok.'],
])('%s asks for no capital', (_, balances, withoutBalances) => {
  const lines = trialBalance(balances);
  const period = { lines, sheet: buildBalanceSheet(lines), companyType: 'AS', withoutBalances };
  const { senaryolar, testler } = buildCapitalBlock(period, DEFAULT_LEGAL_PARAMETERS, '2025-12-31');
  expect(senaryolar).toEqual([]);
  // The set folds the tests into their distinct statuses: none may reach a verdict.
  expect(new Set(testler.map(({ status }) => status))).toEqual(new Set(['HESAPLANAMADI']));
});

// A loss of −9,000 is a past profit, too large for the open cost of sales to change the verdict.
test.each([
  ['decides', 900, 0, /^HESAPLANAMADI Satışların/],
  ['may still decide', 400, 0, /^UYGUN .*yok\. Satışların maliyeti .*değişebilir\.$/],
  ['of the last months may still decide', 400, 50, /^UYGUN .*yok\. Şubat 2025 ayından sonraki satışların/],
  ['can’t decide', -9000, 0, /^UYGUN .*yok\.$/],
])(
  'where the cost of what was sold isn’t booked, the loss of capital says whether it %s',
  (_, lost, cost, told) => {
    // The balances add up to zero in each case: the cost moves between 153 and 621, the loss
    // between 320 and 580.
    const balances = {
      153: 1500 - cost,
      320: 400 - lost,
      500: -1000,
      580: lost,
      600: -1200,
      621: cost,
      632: 300,
    };
    const lines = trialBalance(balances);
    const uncosted = cost ? { costedUntil: '2025-02', sales: D(1100) } : null;
    const period = { lines, sheet: buildBalanceSheet(lines), companyType: 'AS', uncosted };
    // Relies on the capital loss test coming first in the block.
    const [test376] = buildCapitalBlock(period, DEFAULT_LEGAL_PARAMETERS, '2025-12-31').testler;
    expect(`${test376?.status} ${test376?.resultText}`).toMatch(told);
  },
);
