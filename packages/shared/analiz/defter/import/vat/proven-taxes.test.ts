/*
 * Feeds small semicolon-drawn lists through readDrawn and checks what the reader books as amount,
 * VAT and withheld tax. The lists carry no flag for where their VAT lies, so the expected net sums
 * hold only if the reader works that out from headings and figures. Row strings are shared between
 * cases with different headings, and listOf turns them into dated sheets. Expected values are
 * worked out by hand, in lira in the tables or in minor units where compared directly.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { readDrawn } from '../testing/read-drawn.ts';

/**
 * Cash and card add up to the third figure, which holds the VAT: 18.502 in all less 948,88 leaves
 * 17.553,12.
 */
const TILL = '2.600;3.900,50;6.500,50;317,29|2.500;3.750,50;6.250,50;320,48|2.000;3.751;5.751;311,11';
/**
 * The VAT is a tenth of the discounted figure without it: 678,15 less 61,65 is 616,50.
 */
const DISCOUNTED = '844;0;844;76,73|753,50;75,35;678,15;61,65|1.000;100;900;81,82';
const BY_RATES = '1.010;10;2.200;200|505;5;1.100;100';
/**
 * Here each VAT is on top of the amount before it, 10% for the first two pairs and 20% for the
 * last.
 */
const OWN_VATS =
  '184.810;18.481;55.044;5.504,40;14.776;2.955,20|111.373;11.137,30;56.833;5.683,30;13.586;2.717,20';

/**
 * Dates start on the 2nd, and the fixed leading zero allows at most eight rows. An empty cell
 * stays as an empty string, so columns keep their places.
 */
const listOf = (headings: string, rows: string) =>
  [`Tarih;${headings}`, ...rows.split('|').map((row, at) => `0${at + 2}.11.2026;${row}`)].map((row) =>
    row.split(';'),
  );

// The two "İptal" cases share one result: 2.460 still has its 60 cancelled in it, while 2.400 is
// already without it. VAT of 400 fits 2.400 in both.
test.each<[string, string, number, number, BookEntryKind?]>([
  ['Nakit;Kredi Kartı;Ciro;KDV', TILL, 17_553.12, 948.88],
  ['Sıra No;Günlük Satış;KDV', '1;6.512,37;317,29|2;6.251,48;320,48', 12_126.08, 637.77],
  ['Tutar;İndirim;Net Tutar;KDV', DISCOUNTED, 2201.95, 220.2],
  ['Brüt;İndirim;Net;KDV', DISCOUNTED, 2201.95, 220.2],
  ['Ciro;İptal;KDV', '1.200;0;200|2.460;60;400|720;120;100', 3500, 700],
  ['Ciro;İptal;KDV', '1.200;0;200|2.400;60;400|600;120;100', 3500, 700],
  ['Net satış;KDV;Brüt', '1.200;200;1.300|2.400;400;2.460|600;100;600', 3500, 700],
  ['Net satış;KDV;Brüt', '6.500,50;317,29;6.600|6.250,50;320,48;6.300|5.751;311,11;5.751', 17_553.12, 948.88],
  ['Satış %1;Vergi %1;Satış %10;Vergi %10', BY_RATES, 4500, 315],
  ['1% Satış;1% KDV;10% Satış;10% KDV', BY_RATES, 4500, 315],
  ['Toplam;Vergi %1;Vergi %10', '3.210;10;200|1.605;5;100', 4500, 315],
  ['Net %0;Net %10;KDV %10;Ciro', '500;1.000;100;1.600|300;2.000;200;2.500', 3800, 300],
  ['Açıklama;Ciro;KDV', TILL.replace(/(^|\|)[\d.,]+;[\d.,]+/g, '$1Z raporu'), 17_553.12, 948.88],
  ['Unvan;Tutar;K.D.V.;Toplam', 'Kaya;1.000;200;1.200|Can;2.400;480;2.880', 3400, 680, 'gider'],
  // By each invoice's rate the VAT is on top of it.
  ['Alıcı;Satır Toplamı;İskonto;Matrah;KDV', 'Kaya;1.000;0;1.000;200|Can;1.050;50;1.000;200', 2000, 400],
  [
    'Gönderen;Mal Hizmet Tutarı;İskonto;ÖTV;KDV Matrahı;KDV;Ödenecek',
    'İçki Ltd.;10.000;500;5.700;15.200;3.040;18.240|Tütün A.Ş.;8.000;400;0;7.600;1.520;9.120',
    22_800,
    4560,
    'emtia_alis',
  ],
])('the figures of a list tell where its VAT is: %s', (headings, rows, amount, vat, kind = 'emtia_satis') => {
  // Income and cost are added because a case's kind decides which one is filled.
  const { got, doubts } = readDrawn({ rows: listOf(headings, rows), kind, bookType: 'isletme' });
  expect([((got?.income ?? 0) + (got?.cost ?? 0)) / 100, (got?.vat ?? 0) / 100]).toEqual([amount, vat]);
  expect(doubts).toEqual([]);
});

// 1.000 and 200 make 1.200, so the 200 was added to the fee; a withheld tax would have been taken
// off it.
test.each(['KDV TL', 'Vergi'])('%s that makes a total with its fee is no withheld tax', (vat) => {
  const rows = listOf(`Müşteri;Tutar;${vat};Toplam`, 'Kemal;1.000;200;1.200|Ece;2.400;480;2.880');
  const { entries } = readDrawn({ rows, kind: 'gelir', bookType: 'serbest_meslek' });
  expect(entries).toMatchObject([
    { amountMinor: 1000_00, vatMinor: 200_00, withholdingMinor: 0 },
    { amountMinor: 2400_00, vatMinor: 480_00, withholdingMinor: 0 },
  ]);
});

test('goods and costs with a column for the VAT of each keep their own', () => {
  const rows = listOf('Satış;Satış KDV;Alış;Alış KDV;Gider;Gider KDV', OWN_VATS);
  const { entries } = readDrawn({ rows, kind: null, bookType: 'isletme' });
  const vatOf = (kind: BookEntryKind) =>
    entries.reduce((sum, one) => sum + (one.kind === kind ? one.vatMinor : 0), 0) / 100;
  expect([vatOf('emtia_satis'), vatOf('emtia_alis'), vatOf('gider')]).toEqual([29_618.3, 11_187.7, 5672.4]);
});

const CHEMISTS =
  '2.505;15.050;17.555;1.595,91;1.002;3.761;12.792;100|2.265;15.205;17.470;1.588,18;906;3.640;12.924;|4.660;9.325;13.985;1.271,36;1.864;4.195;7.926;40';

test.each([
  ['', 0],
  [';Masraf', 140],
])('what an insurer owes is a part of the day’s sales, which count once%s', (ofCosts, cost) => {
  const headings = `Perakende Satış;Reçeteli Satış;Toplam Satış;KDV;Nakit;Kredi Kartı;SGK Alacağı${ofCosts}`;
  // Cuts the last cell of each row, even an empty one, so that rows match the headings without
  // "Masraf".
  const rows = ofCosts ? CHEMISTS : CHEMISTS.replace(/;\d*(?=\||$)/g, '');
  const { got } = readDrawn({ rows: listOf(headings, rows), kind: null, bookType: 'isletme' });
  expect(got).toEqual({ income: 44_554_55, cost: cost * 100, vat: 4455_45 });
});

// In the last case 20 on 100 and 8 on 40 are on top, so costs stay 140 and only the VAT grows by
// 28.
test.each([
  ['Ciro;KDV;Gider', '6.500,50;317,29;100|6.250,50;320,48;|5.751;311,11;40', 0],
  [
    'Ciro;KDV;Masraf;Kalan',
    '6.500,50;317,29;100;6.400,50|6.250,50;320,48;;6.250,50|5.751;311,11;40;5.711',
    0,
  ],
  ['Ciro;KDV;Elektrik;Kira', '6.500,50;317,29;100;|6.250,50;320,48;;|5.751;311,11;;40', 0],
  ['Ciro;KDV;Alış;Alış KDV', '6.500,50;317,29;100;20|6.250,50;320,48;;|5.751;311,11;40;8', 28],
])('costs beside a day’s takings and their VAT leave both as they are: %s', (headings, rows, vat) => {
  const { got } = readDrawn({ rows: listOf(headings, rows), kind: 'emtia_satis', bookType: 'isletme' });
  expect(got).toEqual({ income: 17_553_12, cost: 140_00, vat: 948_88 + vat * 100 });
});

// 3.120,44 is about 10,2% of 30.692,06, so no single rate proves it. "Net" does: 33.812,50 less
// 3.120,44 and 2.100 is 28.592,06.
test.each([
  ['Ciro (KDV dahil);KDV;Gider', ''],
  ['Ciro;KDV;Gider;Net', ';28.592,06|;26.510,13'],
])('the VAT of a month is in its sales where a heading or what is left tells it: %s', (headings, left) => {
  const months = ['Ekim;33.812,50;3.120,44;2.100', 'Kasım;31.200,25;2.890,12;1.800'];
  const rows = [`Ay;${headings}`, ...months.map((month, at) => month + (left.split('|')[at] ?? ''))];
  const { got } = readDrawn({ rows: rows.map((row) => row.split(';')), kind: null, bookType: 'isletme' });
  expect(got).toEqual({ income: 59_002_19, cost: 3900_00, vat: 6010_56 });
});

// Without such a heading or remainder the same sales stay whole at 65.012,75, with the VAT beside
// them.
test('the VAT of a month’s sales is none of its smaller costs', () => {
  const rows = [
    ['Ay', 'Ciro', 'KDV', 'Gider'],
    ['Ekim', '33.812,50', '3.120,44', '2.100'],
    ['Kasım', '31.200,25', '2.890,12', '1.800'],
  ];
  const { got } = readDrawn({ rows, kind: null, bookType: 'isletme' });
  expect(got).toEqual({ income: 65_012_75, cost: 3900_00, vat: 6010_56 });
});
