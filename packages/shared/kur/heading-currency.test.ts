/*
 * Checks how currencies are read from column headings and table titles, and how the amount columns
 * of a table get theirs. The first tables cover single texts, where two different currencies or an
 * unclear word give null. The last one covers whole tables, in which a rate column can settle by
 * arithmetic what the headings leave open.
 */
import { expect, test } from 'vitest';
import { columnCurrencies, currencyOfHeading, currencyOfTitles, liraDoubt } from './heading-currency.ts';
import { currencyOfTitle } from './title-currency.ts';

test.each([
  ['Tutar (TL)', 'TRY'],
  ['$ Borç', 'USD'],
  ['Borç €', 'EUR'],
  ['Sterlin Tutar', 'GBP'],
  ['Bakiye (ABD Doları)', 'USD'],
  ['Kanada Doları Tutar', 'CAD'],
  ['Dvz.Borç', null],
  ['USD / TL Kuru', null],
])('"%s" names %s', (heading, currency) => expect(currencyOfHeading(heading)).toBe(currency));

// "Limit: 5.000.000 TL" does not compete with USD, because a part that contains a sum is left out.
test.each([
  [['DBS Fatura Listesi (TL)'], 'TRY'],
  [['USD DBS Faturaları', 'Limit: 5.000.000 TL'], 'USD'],
  [['Para Birimi', 'ABD Doları'], 'USD'],
  [['Tutarlar Türk Lirası’dır'], 'TRY'],
  [['Euro Cam San. A.Ş.', 'DBS Fatura Listesi'], null],
  [['Kanada Doları Akreditifleri'], 'CAD'],
  [['TL ve USD Faturalar'], null],
])('the titles %j name %s', (titles, currency) => expect(currencyOfTitles(titles)).toBe(currency));

// TRL and YOK have the three letters of a code and still have to give null.
test.each([
  [['Para Birimi: PLN'], 'PLN'],
  [['PARA BİRİMİ:', 'PLN'], 'PLN'],
  [['Tutarlar EUR'], 'EUR'],
  [['Tutarlar: USD'], 'USD'],
  [['Para Birimi: TRL'], null],
  [['DÖVİZ: YOK'], null],
  [['Para Birimi: Tümü'], null],
])('the title %j says that all amounts below it are in %s', (row, currency) =>
  expect(currencyOfTitle([row])).toBe(currency),
);

test('the lira’s equivalent is in lira', () => {
  expect(['TL Karşılığı', 'Tutar', 'Döviz Karşılığı'].map(liraDoubt)).toEqual([0, 1, 2]);
});

const SIDES = ['Borç', 'Alacak'];

// In the rate cases 9600 × 49 = 470,400 proves the pair. The row 50, 50, 1 proves nothing, as a
// rate of 1 fits either direction.
test.each<[string, string[], (number | string)[][], (string | null)[]]>([
  ['a word names the currency’s column', ['Borç', 'Dvz.Borç'], [], ['TRY', 'doviz']],
  ['a sign does', ['₺ Borç', '$ Borç'], [], ['TRY', 'USD']],
  ['nothing tells', SIDES, [], [null, null]],
  ['beside one in lira a plain one stays open', ['Tutar', 'TL Tutarı'], [], [null, 'TRY']],
  [
    'the rate proves which is which',
    ['Tutar', 'Karşılık', 'Kur'],
    [
      [9600, 470_400, 49],
      [50, 50, 1],
    ],
    ['doviz', 'TRY'],
  ],
  [
    'the other plain ones go with the proven one',
    ['Matrah', 'KDV', 'Toplam', 'TL Toplam', 'Döviz Kuru'],
    [['8.000,00', '1.600,00', '9.600,00', '470.400,00', '49,0000']],
    ['doviz', 'doviz', 'doviz', 'TRY'],
  ],
  [
    'arithmetic goes before a heading',
    ['Matrah', 'Toplam', 'Döviz Tutarı', 'Döviz Kuru'],
    [[392_000, 470_400, 9600, 49]],
    ['TRY', 'TRY', 'doviz'],
  ],
])('in which currency a column is: %s', (_, headings, rows, expected) => {
  // Amount columns are as many as the expected values, so a rate column at the end is passed as a
  // heading but not as an amount.
  const amounts = expected.map((_, column) => column);
  expect([...columnCurrencies(headings, amounts, rows).values()]).toEqual(expected);
});
