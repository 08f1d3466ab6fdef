/*
 * Reads payroll tables with columnsOfWages and checks that the columns explain payments which the
 * booked costs alone don't spell out. The columns travel inside the month's duties to the
 * functions that match premiums, taxes and sums kept back for others. The last test looks at
 * wagesRead and columnsOf directly, where a net cost or an equal cost could mislead them.
 */
import { expect, test } from 'vitest';
import type { ListedEntry } from '../book/listed-entries.ts';
import { paidByLists } from '../book/two-lists.ts';
import { premiumBySum } from './support-taken-off.ts';
import { taxesPaidOf } from './taxes-paid.ts';
import { costEntry, RULES_OF_2026 } from './testing/wage-costs.ts';
import { columnsOf, columnsOfWages } from './wages-columns.ts';
import { wagesRead } from './wages-read.ts';

const HEADINGS = 'Adı Soyadı;Gün;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret';
/**
 * After the net wage come the employer's two premiums and what the state pays of them; the cost is
 * appended in each test.
 */
const PAYROLL = [
  'Ece Ak;30;58200;8148;582;7741.80;191.04;41537.16;12658.50;1164;1164',
  'Can Ok;30;33030;4624.20;330.30;0;0;28075.50;7184.03;660.60;660.60',
  // A pensioner, of whose premium the state pays nothing.
  'Nur Er;30;36000;2700;0;1044.90;22.54;32232.56;8910;0;0',
];

// The premium is 45.137,03 less 30 days of support, the wages' taxes are 9.000,28.
test.each([
  ['Teşvik;Toplam Maliyet', [';70858.50', ';40214.03', ';44910'], 0],
  ['Hariç;Toplam Maliyet', [';72022.50', ';40874.63', ';44910'], 1824_60],
])('with “%s” a payroll’s columns explain what is paid for it', (last, costs, reliefMinor) => {
  const lines = [
    `${HEADINGS};SGK İşveren;İşsizlik İşveren;${last}`,
    ...PAYROLL.map((line, at) => `${line}${costs[at]}`),
  ].map((line) => line.split(';'));
  // Without a column for what the state pays.
  const rows = reliefMinor ? lines.map((row) => row.toSpliced(10, 1)) : lines;
  // The withholding here is the income tax alone; stamp tax of 191,04 and 22,54 stands only in the
  // columns.
  const payroll = costs.map((cost, at) => ({
    ...costEntry('2026-10-31', 'Brüt ücret ve işveren payı', Math.round(Number(cost.slice(1)) * 100)),
    withholdingMinor: [7741_80, 0, 1044_90][at] ?? 0,
  }));
  const duties = { '2026-10': { ...RULES_OF_2026, columns: columnsOfWages([rows]) } };
  const premium = costEntry('2026-11-30', 'SGK', 43_867_13);
  // All premiums come to 46.961,63. The state's 1.164 and 660,60 make 1.824,60, which is a relief
  // only where the cost still includes it; in the first case the cost is already less by it.
  expect(premiumBySum(premium, payroll, duties)).toMatchObject({ supportMinor: 1269_90, reliefMinor });
  const taxes = costEntry('2026-11-26', 'MUHSGK', 9_939_98);
  // 9.939,98 less the wages' 9.000,28 is the duty on the return.
  expect(taxesPaidOf([taxes], payroll, [], duties).get(taxes)?.dutyMinor).toBe(939_70);
});

// Name and sum must both fit: 1.402 and 1.065 make the pension firm's 2.467, so 2.468 fails, and
// 9.000 to a person isn't the enforcement office's. 55.570,49 is the sum of both workers'
// remaining pay.
test.each([
  ['GARANTİ EMEKLİLİK VE HAYAT A.Ş.', 2467, 1],
  ['ANKARA 5. İCRA MÜD. 2024/1234', 9000, 1],
  ['TOPLU ÖDEME', 55_570.49, 1],
  ['MEHMET USTA', 9000, 0],
  ['GARANTİ EMEKLİLİK VE HAYAT A.Ş.', 2468, 0],
])('what a payroll keeps back for others is its own, whoever got it: “%s” of %d', (text, lira, count) => {
  const rows = [
    `${HEADINGS};BES;İcra;Ödenecek;SGK İşveren;İşsizlik İşveren;Maliyet`,
    'Gül Diş;30;46750.25;6545.04;467.5;2332.44;104.13;37301.14;1402;9000;26899.14;9233.17;935.01;56918.43',
    'Hakan Kara;30;35500;4970;355;419.9;18.75;29736.35;1065;0;28671.35;7011.25;710;43221.25',
  ].map((line) => line.split(';'));
  const payroll = [56_918_43, 43_221_25].map((minor) =>
    costEntry('2026-10-31', 'Brüt ücret ve işveren payı', minor),
  );
  const duties = { '2026-10': { ...RULES_OF_2026, columns: columnsOfWages([rows]) } };
  // Rounding keeps the kuruş whole, as a product like 55570.49 times 100 may be slightly off.
  const paid = [costEntry('2026-11-06', text, Math.round(lira * 100))];
  expect(paidByLists<ListedEntry>(paid, payroll, false, new Set(), duties).ofPayroll.size).toBe(count);
});

test('a net cost is no net wage, and months that cost alike keep their own', () => {
  // The tax only moves money between the worker and the state, so the cost stays 53.935,86
  // whatever it is.
  const payrollOf = (tax: number) =>
    [
      'Adı Soyadı;Gün;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK İşveren;İşsizlik İşveren;Net Maliyet',
      `Ali Er;30;44300.5;6202.07;443.01;${tax};85.54;${37_569.88 - tax};8749.35;886.01;53935.86`,
    ].map((line) => line.split(';'));
  expect(wagesRead([payrollOf(1915.98)], { costMinor: 53_935_86, taxMinor: 1915_98 })?.text).toContain(
    'net ücret 35.653,90 ₺',
  );
  // Equal costs can't tell the two months apart; only the month put on each does. November's tax
  // of 2.910,66 leaves 34.659,22 of 37.569,88, October's 35.653,90.
  const known = ['2026-10', '2026-11'].flatMap((month, at) =>
    columnsOfWages([payrollOf(at ? 2910.66 : 1915.98)]).map((one) => ({ ...one, month })),
  );
  const november = [costEntry('2026-11-30', 'Brüt ücret ve işveren payı', 53_935_86)];
  expect(columnsOf(november, known)?.paidOutMinor).toContain(34_659_22);
});
