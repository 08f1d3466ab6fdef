/*
 * Reads small drawn lists from headings to booked sums, and compares income, cost and VAT in
 * kuruş. The cases differ in what a second money column is: part of the fee, money laid out for a
 * client, or a platform's deduction. The row's own arithmetic tells which.
 */
import { expect, test } from 'vitest';
import { readDrawn } from '../testing/read-drawn.ts';

/**
 * Two parts of the fee, VAT and total: 1500 + 200 + 340 = 2040. The four rows come to 6950 before
 * VAT and 1390 of VAT.
 */
const JOBS = ['1500;200;340;2040', '2700;;540;3240', '900;150;210;1260', '1200;300;300;1800'];
const PLUMBER = '43.22';

/**
 * Days start at 02 with a fixed leading zero, so a list holds eight rows at most.
 */
const listOf = (headings: string, rows: readonly string[]) =>
  [`Tarih;Müşteri;${headings}`, ...rows.map((row, at) => `0${at + 2}.11.2026;Ali ${at};${row}`)].map((row) =>
    row.split(';'),
  );

test.each<[string, readonly string[], number?]>([
  ['İşçilik;Malzeme;KDV;Toplam', JOBS],
  ['Aylık bakım;Parça;KDV;Toplam', JOBS],
  ['Satış;Nakliye;KDV;Toplam', JOBS],
  ['Servis bedeli;Montaj;KDV;Fatura tutarı', JOBS],
  ['Fiyat;Masraf;KDV;Toplam', JOBS],
  ['İşçilik;Malzeme;KDV %10;KDV %20;Toplam', ['1500;200;20;300;2020', '5050;200;20;1010;6280'], 1350],
  ['İşçilik;Malzeme;KDV;Toplam', ['1500;200;320;2020', '5050;200;1030;6280'], 1350],
  ['İşçilik;Malzeme;KDV', ['1500;200;320', '5050;200;1030'], 1350],
  // What was paid of a bill is no part of it.
  ['İşçilik;Malzeme;KDV;Toplam;Tahsilat', JOBS.map((row) => `${row};1000`)],
  ['İşçilik;Malzeme;İskonto;KDV;Toplam', ['1500;300;100;340;2040', '5250;;;1050;6300']],
])('all that a bill’s total has beside its VAT was earned: %s', (headings, jobs, vat = 1390) => {
  const rows = listOf(headings, jobs);
  const { got, skipped } = readDrawn({ rows, kind: 'gelir', bookType: 'isletme', naceCode: PLUMBER });
  expect([got, skipped]).toEqual([{ income: 6950_00, cost: 0, vat: vat * 100 }, []]);
});

test('what was laid out for a client bears no VAT and isn’t earned with his fee', () => {
  // The VAT of 300 is 20 % of 1500 alone, so the 200 is booked as cost though the total holds it.
  const rows = listOf('Ücret;Masraf;KDV;Toplam', ['1500;200;300;2000', '2700;;540;3240']);
  const { got } = readDrawn({ rows, kind: 'gelir', bookType: 'isletme', naceCode: PLUMBER });
  expect(got).toEqual({ income: 4200_00, cost: 200_00, vat: 840_00 });
});

test('what a platform keeps of a sale bears VAT, too, and was not billed', () => {
  // 34 is 20 % of 50 + 120, not of the sale, so VAT belongs to the deductions: 34 + 58 = 92.
  const rows = listOf('Satış;Kargo;Komisyon;KDV;Net', ['1200;50;120;34;996', '2400;50;240;58;2052']);
  const { got } = readDrawn({ rows, kind: null, bookType: 'isletme' });
  expect(got).toEqual({ income: 3600_00, cost: 460_00, vat: 92_00 });
});
