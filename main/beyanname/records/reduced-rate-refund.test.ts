/*
 * Checks when the VAT form's suggestion speaks of a yearly refund, and which one. Each case files
 * the returns of a seeded company, asks for the suggestion of one month and looks at its reason.
 * The first table covers sales at a reduced rate, the second adds books with exports.
 */
import { expect, test } from 'vitest';
import { testAnalyses } from '../../testing/test-analyses.ts';

// Carried VAT starts at 120.000, so 320.000 means 200.000 more and 280.000 only 160.000. On a base
// of 200.000, 2.000 of tax is 1 %, far below three quarters of the 40.000 due at 20 %.
test.each<[what: string, tax: number, carried: number, month: string, askedBack: number, isTold: boolean]>([
  ['sold at 1 % and left 200.000 more', 2_000, 320_000, '2027-02', 0, true],
  ['sold at 20 %', 40_000, 320_000, '2027-02', 0, false],
  ['left less than the law leaves out', 2_000, 280_000, '2027-02', 0, false],
  ['can ask for it no more', 2_000, 320_000, '2027-12', 0, false],
  ['has asked for it', 2_000, 320_000, '2027-02', 40_000, false],
])('a month’s VAT form tells of a yearly refund to who %s', async (...row) => {
  const [, tax, carried, donem, askedBack, isTold] = row;
  const { owner, companyId } = await testAnalyses({ seeded: true, now: '2027-12-30T09:00:00.000Z' });
  const file = (periodLabel: string, devreden: number, iade = 0) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      acceptDoubts: true,
      totals: {
        matrahMinor: 200_000_00,
        hesaplananMinor: tax * 100,
        devredenMinor: devreden * 100,
        iadeMinor: iade * 100,
      },
    });
  await file('2025-12', 120_000);
  await file('2026-12', carried);
  // A refund asked for in January ends the notice for February, and lowers what is carried on by
  // as much.
  await file('2027-01', carried - askedBack, askedBack);
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem });
  expect(reason?.includes('en az 200.000,00 ₺ arttı') ?? false).toBe(isTold);
});

// The base of 2.200.000 includes the exports of 2.000.000, that of 200.000 leaves them out. Both
// must come to 20 % on the same 200.000 of domestic sales.
test.each<[what: string, taxed: number, tax: number, month: string, told: RegExp]>([
  [
    'sold the rest at 20 %',
    2_200_000,
    40_000,
    '2027-02',
    /arttı ve yurt dışı satış var: .*2028 sonuna kadar/,
  ],
  ['names the exports beside the base', 200_000, 40_000, '2027-02', /arttı ve yurt dışı satış var/],
  ['asks in December', 2_200_000, 40_000, '2027-12', /arttı ve yurt dışı satış var/],
  ['sold the rest at 1 %', 2_200_000, 2_000, '2027-02', /indirimli oran görünüyor.*ihracatın yüklendiği/],
])('VAT that exports have borne is given back whole to who %s', async (_, taxed, tax, donem, told) => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true, now: '2027-12-30T09:00:00.000Z' });
  // The exports are known only from analysed books, here as the credit of account 601.
  await run(2026, [
    ['102', '2200000'],
    ['600', '', '200000'],
    ['601', '', '2000000'],
  ]);
  const file = (periodLabel: string, devreden: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      acceptDoubts: true,
      totals: { matrahMinor: taxed * 100, hesaplananMinor: tax * 100, devredenMinor: devreden * 100 },
    });
  await file('2025-12', 120_000);
  await file('2026-12', 480_000);
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem });
  expect(reason).toMatch(told);
});
