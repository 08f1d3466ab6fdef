/*
 * Checks the chart of accounts against itself and the printed table templates against fixed row
 * counts and sample rows. The expected values are written out by hand, so a deliberate change to
 * the chart or a template has to be made here too.
 */
import { expect, test } from 'vitest';
import { TEKDUZEN_BALANCE_TEMPLATE } from '../templates/balance.ts';
import { MSUGT_CASHFLOW_TEMPLATE } from '../templates/cash-flow.ts';
import { MSUGT_COST_OF_SALES_TEMPLATE } from '../templates/cost-of-sales.ts';
import { MSUGT_FUND_FLOW_TEMPLATE } from '../templates/fund-flow.ts';
import { MSUGT_PROFIT_DISTRIBUTION_TEMPLATE } from '../templates/profit-distribution.ts';
import { TEKDUZEN_ACCOUNTS, tekduzenAccount } from './accounts.ts';
import { findGroup, THP_GROUPS } from './groups.ts';
import { normalSideOf } from './normal-side.ts';

// The two rows for 501 differ just in the spacing of the mark: "(-)" turns the account to the
// debit side, "( - )" isn't recognised and leaves it on the credit side. 690 is 'borc' because
// this function goes by group 69; `accountCharacter` would answer 'iki_yonlu' for it.
test.each([
  ['257', 'Birikmiş Amortismanlar (-)', 'alacak'],
  ['501', 'Ödenmemiş Sermaye (-)', 'borc'],
  ['501', 'Ödenmemiş Sermaye ( - )', 'alacak'],
  ['600', 'Yurt İçi Satışlar', 'alacak'],
  ['690', 'Dönem Kârı veya Zararı', 'borc'],
  ['770', 'Genel Yönetim Giderleri', 'borc'],
])('account %s "%s" carries its balance on the side %s', (code, label, side) => {
  expect(normalSideOf(code, label)).toBe(side);
});

test('every balance-sheet account of the chart stands in a group, and its contra accounts against it', () => {
  expect(findGroup('14')).toBeUndefined();
  expect(THP_GROUPS).toHaveLength(38);
  const codes = TEKDUZEN_ACCOUNTS.map(({ code }) => code);
  // One comparison proves two things: a duplicate code would make the set shorter, and a misplaced
  // one would differ from the sorted copy.
  expect(codes).toEqual([...new Set(codes)].sort());
  // Compared as strings, which matches numeric order for three-digit codes, so this picks classes
  // 1 to 5.
  const homeless = codes.filter((code) => code < '600' && !findGroup(code.slice(0, 2)));
  expect(homeless).toEqual([]);
  expect(tekduzenAccount('257')).toEqual({
    code: '257',
    name: 'Birikmiş Amortismanlar (-)',
    deduction: true,
  });
  expect(tekduzenAccount('174')?.name).toBe('Yıllara Yaygın İnşaat ve Onarım Maliyetleri');
});

test('the printed tables have the rows of the published forms, each under a key of its own', () => {
  const tables = {
    nakit: MSUGT_CASHFLOW_TEMPLATE,
    kar: MSUGT_PROFIT_DISTRIBUTION_TEMPLATE,
    smm: MSUGT_COST_OF_SALES_TEMPLATE,
    fon: MSUGT_FUND_FLOW_TEMPLATE,
  };
  // Counts distinct keys, not rows: a row that took over another's key would lower the number.
  const keyCounts = Object.entries(tables).map(([name, { value }]) => [
    name,
    new Set(value.map((row) => row.key)).size,
  ]);
  expect(Object.fromEntries(keyCounts)).toEqual({ nakit: 24, kar: 24, smm: 10, fon: 19 });
  // Rows are addressed by position, so one inserted above shifts these checks; `toMatchObject`
  // compares the listed fields alone.
  expect(MSUGT_PROFIT_DISTRIBUTION_TEMPLATE.value[3]).toMatchObject({ key: 'A.NET', code: '', depth: 1 });
  expect(MSUGT_PROFIT_DISTRIBUTION_TEMPLATE.value[13]).toMatchObject({ key: 'A.12', deduction: false });
  expect(MSUGT_CASHFLOW_TEMPLATE.value[12]).toMatchObject({ key: 'C.2', code: '2', deduction: true });
  expect(TEKDUZEN_BALANCE_TEMPLATE.value[4]?.groups.at(-1)).toEqual({
    letter: 'F',
    groupCode: '59',
    label: 'Dönem Net Kârı (Zararı)',
  });
});
