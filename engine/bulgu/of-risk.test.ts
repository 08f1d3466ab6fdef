/*
 * Checks how account risk hits become findings: grouping of company-wide ratios, the weight of
 * reverse balances, and figures for closed accounts. The tests run against the real rule catalog,
 * so a change to what a rule measures can alter their results.
 */
import { expect, test } from 'vitest';
import type { HesapRiskScan } from '#shared/contracts/denetim/hesap-risk.ts';
import { hesapRiskCatalog } from '../denetim/hesap-risk/catalog.ts';
import { hesapRiskBulgulari } from './of-risk.ts';

/**
 * Balance is given in whole units and stored in minor ones: 4 becomes 400, with an exposure share
 * of 0.000004.
 */
const account = (
  code: string,
  balance: number,
  ...hits: [rule: string, severity: 'KRITIK' | 'YUKSEK' | 'ORTA'][]
) =>
  ({
    code,
    name: '',
    mainCode: code.slice(0, 3),
    balanceMinor: balance * 100,
    // Of assets of a million.
    exposureShare: String(balance / 1_000_000),
    missingRules: [] as string[],
    hits: hits.map(([rule, severity]) => ({ code: rule, name: rule, severity })),
  }) as HesapRiskScan['accounts'][number];

/**
 * The empty summary is still truthy, so the scan counts as done. Items come from a generator,
 * which the spread runs to its end.
 */
const findingsOf = (...accounts: HesapRiskScan['accounts']) => [
  ...(hesapRiskBulgulari({ summary: {}, accounts, catalog: hesapRiskCatalog() } as HesapRiskScan)?.items ??
    []),
];

test('one ratio of the whole company is one finding with its accounts', () => {
  const late = Array.from({ length: 320 }, (_, index) =>
    account(`120.${index}`, index + 1, ['ALICILAR_TAHSIL', 'ORTA']),
  );
  const [finding, ...others] = findingsOf(...late);
  expect(others).toEqual([]);
  expect(finding?.title).toContain('320 hesap');
  // Total, count, then the largest account: 1 + 2 + … + 320 = 320 × 321 / 2 = 51360, over 320
  // accounts, the largest of which holds 320.
  expect(finding?.figures?.slice(0, 3).map(({ figure }) => figure.value)).toEqual(['51360', '320', '320']);
});

test('a reverse balance weighs by its size, but for that of a till', () => {
  const severities = findingsOf(
    account('120.1', 4, ['TERS_BAKIYE', 'YUKSEK']),
    account('120.2', 1000, ['TERS_BAKIYE', 'YUKSEK']),
    account('100', 4, ['TERS_BAKIYE', 'KRITIK']),
  ).map(({ severity }) => severity);
  // 4 of a million is below the 0.001 share and drops to 'dusuk'; 1000 of a million is exactly
  // 0.001, which isn't below it; KRITIK is never lowered.
  expect(severities).toEqual(['dusuk', 'yuksek', 'kritik']);
});

test('a cost that was carried on names no balance of nothing', () => {
  const [closed, open] = findingsOf(
    account('770.1', 0, ['GIDER_YOGUNLASMASI', 'ORTA']),
    account('770.2', 9, ['GIDER_YOGUNLASMASI', 'ORTA']),
  );
  expect([closed?.figures?.length, open?.figures?.length]).toEqual([0, 1]);
});
