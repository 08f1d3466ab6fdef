/*
 * Runs small drawn-up lists through the whole reader and compares totals, so a change in how
 * columns with a rate are sorted into income and cost shows up as a wrong sum. Lists are written
 * as semicolon-separated text, split into cells and handed to `readDrawn`. Most cases check
 * income, cost and VAT of the list as a whole; the last looks at single entries, because right
 * totals could hide VAT put together across rates.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { readDrawn } from '../testing/read-drawn.ts';

/**
 * Rows are parted by "|" and dated from 02.11.2026 on. The fixed "0" before the day allows at most
 * eight rows: a ninth would be dated "010".
 */
const listOf = (headings: string, rows: string) =>
  [`Tarih;${headings}`, ...rows.split('|').map((row, at) => `0${at + 2}.11.2026;${row}`)].map((row) =>
    row.split(';'),
  );

// After the kind, null where a list has both sides, come income and cost without VAT, then the VAT
// of both sides together, in lira. VAT is rounded in each row: 84,99 with 20% inside holds 14,17,
// so three such rows give 42,51 and not 42,50.
test.each<[string, string, BookEntryKind | null, number, number, number]>([
  [
    'Nakit;Kredi Kartı;Yemek Kartı;Günlük Ciro (KDV %10 dahil)',
    '6.000;15.000;2.000;23.000|7.000;16.500;3.100;26.600|6.400;18.000;2.250;26.650',
    'gelir',
    69_318.18,
    0,
    6931.82,
  ],
  [
    'Nakit;Kart;Toplam Ciro (KDV %20 dahil);Masraf;Masraf Açıklama',
    '4.050;8.200;12.250;;|2.150;8.750;10.900;;|4.300;6.150;10.450;;|3.650;6.350;10.000;;|4.050;5.950;10.000;3.000;avans|2.000;5.150;7.150;1.500;havlu',
    null,
    50_624.98,
    4500,
    10_125.02,
  ],
  [
    'Ürün;Satış Tutarı (KDV %10 dahil);Komisyon (KDV %20 dahil);Kargo Bedeli (KDV %20 dahil);Hakediş',
    'Kazak;1.100;209;84,99;806,01|Elbise;2.200;418;84,99;1.697,01|Gömlek;900;171;84,99;644,01',
    null,
    3818.18,
    877.46,
    381.82 + 175.51,
  ],
  [
    'Nakit;Kart;Toplam (%20 KDV dahil);Masraf;Kasa',
    '6.000;15.000;21.000;2.000;19.000|7.000;16.500;23.500;3.000;20.500',
    null,
    37_083.33,
    5000,
    7416.67,
  ],
  [
    '%1 KDV’li Satış;%10 KDV’li Satış;Günlük Toplam',
    '1.010;550;1.560|2.020;1.100;3.120',
    'gelir',
    4500,
    0,
    180,
  ],
  ['%1’lik Satış;%10’luk Satış;Günlük Toplam', '1.010;550;1.560|2.020;1.100;3.120', 'gelir', 4500, 0, 180],
  // A shop that sells at one rate.
  ['Z No;%1;%10;%20;Toplam', '71;0;0;2.400;2.400|72;0;0;3.600;3.600', 'gelir', 5000, 0, 1000],
  ['Z No;%1;%10;%20;Toplam', '71;;;2.400;2.400|72;;;3.600;3.600', 'gelir', 5000, 0, 1000],
  // A day's takings hold their VAT, whatever they are called.
  [
    "%1 KDV'li Satış;%20 KDV'li Satış;Günlük Toplam",
    '1.010;240;1.250|2.020;360;2.380',
    'gelir',
    3500,
    0,
    130,
  ],
  ['Gıda %1;Temizlik (%20);Toplam', '1.010;240;1.250|2.020;360;2.380', 'gelir', 3500, 0, 130],
  ['Ekmek (KDV %1);Diğer (KDV %20);Toplam', '1.010;240;1.250|2.020;360;2.380', 'gelir', 3500, 0, 130],
  [
    'Gıda %1;Temizlik %20;Toplam;Masraf;Açıklama',
    '1.010;240;1.250;100;mazot|2.020;360;2.380;50;çay',
    null,
    3500,
    150,
    130,
  ],
  ['Satış %1;Satış %20;Ciro;Masraf', '1.010;240;1.250;100|2.020;360;2.380;50', null, 3500, 150, 130],
])('a rate in a heading moves no column to another side: %s', (headings, rows, kind, income, cost, vat) => {
  const { got } = readDrawn({ rows: listOf(headings, rows), kind, bookType: 'isletme' });
  // Read sums are in minor units. Rounding also clears the float remainders of products such as
  // 381.82 + 175.51 times 100.
  expect([got?.income, got?.cost, got?.vat]).toEqual(
    [income, cost, vat].map((amount) => Math.round(amount * 100)),
  );
});

test('a table of months whose sales tell their rate has all of its costs', () => {
  const rows = [
    'Ay;Satış (KDV %10 dahil);Maaşlar;SGK;Mal Alımı',
    'Ekim 2026;330.000;84.226,50;36.414,99;150.000',
    'Kasım 2026;308.000;84.226,50;36.414,99;139.000',
  ].map((row) => row.split(';'));
  const { got } = readDrawn({ rows, kind: null, bookType: 'isletme' });
  // Sales of 638.000 hold 58.000 of VAT, which leaves 580.000. The three cost columns tell no
  // rate, so they count whole: 530.282,98.
  expect([got?.income, got?.cost, got?.vat]).toEqual([58_000_000, 53_028_298, 5_800_000]);
});

test('beside costs the sales at each rate keep their own VAT', () => {
  const rows = listOf('Satış %1;Satış %20;Ciro;Masraf', '1.010;240;1.250;100|2.020;360;2.380;50');
  const { entries } = readDrawn({ rows, kind: null, bookType: 'isletme' });
  // Costs carry no VAT here and drop out through `|| []`. Order matters: 1.010 at 1% holds 10 and
  // 240 at 20% holds 40, then the next day's 20 and 60.
  expect(entries.flatMap(({ vatMinor }) => vatMinor || [])).toEqual([1000, 4000, 2000, 6000]);
});
