/*
 * Checks how a bank limit list is read, with small tables written as arrays of rows. Most tests
 * pass a table through `detectLimitMapping` and hand the result to `extractLimitLines`, so they
 * cover both steps together. The others check the mapping alone or compare amounts with stored
 * ones in `outdatedAmounts`. Amounts are expected in minor units, so a cell of 50 comes out as
 * 5000. The last argument stands in for the bank finder and mostly knows no bank.
 */
import { expect, test } from 'vitest';
import {
  detectLimitMapping,
  extractLimitLines,
  limitLineErrors,
  outdatedAmounts,
  pastLimits,
} from './limit-list.ts';

// The lower row is the header. "Nakdi" spans the empty cell to its right and makes "nakdi limit"
// and "nakdi risk" of the two below, while "Banka Adı", "PB" and "Grup Limiti" come down into
// empty cells. On the second page both heading rows must be skipped, the lower one although its
// bank cell is empty.
test('headings of one and of two rows stand side by side, and return on the next page', () => {
  const headings = [
    ['Banka Adı', 'PB', 'Nakdi', null, 'Gayri nakdi', null, 'Grup Limiti'],
    [null, null, 'Limit', 'Risk', 'Limit', 'Risk'],
  ];
  const rows = [...headings, ['Ova', 'USD', 5, 4, 3, 2, 1], ...headings, ['Ada', 'TL', null, null, null, 7]];
  const mapping = detectLimitMapping(rows);
  expect(mapping).toMatchObject({
    header: 1,
    bank: 0,
    currency: 1,
    cashLimit: 2,
    cashRisk: 3,
    noncashLimit: 4,
    noncashRisk: 5,
    groupLimit: 6,
  });
  const { lines } = extractLimitLines({ name: 'S', rows }, mapping, '', () => null);
  expect(lines.map(({ bank, currency }) => `${bank} ${currency}`)).toEqual(['Ova USD', 'Ada TRY']);
});

// Only the fields named in a case are compared. In the second, the joined headings and the plain
// ones both score 1 + 2 = 3, so the joined reading has to win the tie; `totalLimit: -1` makes sure
// that it did.
test.each<[string, (string | null)[][], object]>([
  ['a bare limit is the total', [['Banka', 'Limit', 'Risk']], { totalLimit: 1, totalRisk: 2 }],
  [
    'unless a word above says otherwise',
    [
      [null, 'Nakdi', null],
      ['Banka', 'Limit', 'Risk'],
    ],
    { cashLimit: 1, cashRisk: 2, totalLimit: -1 },
  ],
  [
    'or the kinds stand below their measure',
    [
      [null, 'Limit', null, 'Risk', null],
      ['Banka', 'Nakdi', 'Gayrinakdi', 'Nakdi', 'Gayrinakdi'],
    ],
    { cashLimit: 1, noncashLimit: 2, cashRisk: 3, noncashRisk: 4 },
  ],
  [
    'what is used of each kind',
    [['Banka', 'Toplam Limit', 'Nakit Kullanım', 'Toplam Kullanım']],
    { totalLimit: 1, cashRisk: 2, totalRisk: 3 },
  ],
  [
    'what was granted and drawn, with the currency in the headings',
    [['Banka', 'Tahsis Edilen Limit (TL)', 'Kullanılan Risk (TL)', 'G.Nakdi Limit (TL)']],
    { totalLimit: 1, totalRisk: 2, noncashLimit: 3 },
  ],
])('%s', (_, rows, mapping) => {
  expect(detectLimitMapping(rows)).toMatchObject(mapping);
});

// The second row of "Ova" fills other fields than the first and is merged into its line. "Toplam"
// has no kind of limit, so it must be left out before the column of kinds is sought: that column
// has to name a kind in all the rows looked at.
test('a row for each kind of limit makes one line of a bank', () => {
  const rows = [
    ['Banka', 'Limit Türü', 'Limit', 'Risk'],
    ['Ova', 'Nakdi', 50, 12],
    ['Ova', 'Gayri Nakdi', 30, 5],
    ['Ada', 'Nakdi', 7, 0],
    ['Toplam', '', 87, 17],
  ];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(lines.map(({ bank, values }) => [bank, values])).toEqual([
    ['Ova', { cashLimitMinor: 5000, cashRiskMinor: 1200, noncashLimitMinor: 3000, noncashRiskMinor: 500 }],
    ['Ada', { cashLimitMinor: 700, cashRiskMinor: 0 }],
  ]);
});

// "1.500" is 1500, or 150000 in minor units; "Bin" multiplies that by 1000 to 150000000. The
// heading's USD prevails over the default TRY.
test.each([
  ['Nakdi Limit (Bin TL)', 'TRY 150000000'],
  ['Nakdi Limit (USD)', 'USD 150000'],
])('amounts under "%s" are read in their unit and currency', (heading, expected) => {
  const rows = [
    ['Banka', heading],
    ['Ova', '1.500'],
  ];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(lines.map(({ currency, values }) => `${currency} ${values.cashLimitMinor}`)).toEqual([expected]);
});

// The rest parameter gathers one or two heading rows, as vitest spreads a case into arguments.
// "Ada" has no USD line because both of its amounts there are 0.
test.each([
  [
    ['', 'TL', '', 'USD', ''],
    ['Banka', 'Limit', 'Risk', 'Limit', 'Risk'],
  ],
  [['Banka', 'Limit (TL)', 'Risk (TL)', 'Limit (USD)', 'Risk (USD)']],
])('limits in two currencies side by side are a line for each', (...headings) => {
  const rows = [...headings, ['Ova', 50, 12, 5, 1], ['Ada', 7, 0, 0, 0]];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(lines.map(({ bank, currency, values }) => [bank, currency, values])).toEqual([
    ['Ova', 'TRY', { totalLimitMinor: 5000, totalRiskMinor: 1200 }],
    ['Ova', 'USD', { totalLimitMinor: 500, totalRiskMinor: 100 }],
    ['Ada', 'TRY', { totalLimitMinor: 700, totalRiskMinor: 0 }],
  ]);
});

// The months are no currencies, so the second "Limit" can't become a line of its own. It is
// reported because amounts stand below it.
test('limits of two months side by side are named', () => {
  const rows = [
    ['', 'Aralık', 'Ocak'],
    ['Banka', 'Limit', 'Limit'],
    ['Ova', 50, 60],
  ];
  const { warnings } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(warnings).toEqual([expect.stringContaining('“Limit” birden çok')]);
});

// The colon before "Ova" and the full stop after its date show that "Ada", whose term still runs,
// isn't in the message.
test('a limit whose last day is over is named', () => {
  const rows = [
    ['Banka', 'Limit Vadesi', 'Limit'],
    ['Ova', '31.12.2025', 50],
    ['Ada', '31.12.2026', 60],
  ];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(pastLimits(lines, '2026-01-15')).toEqual([expect.stringContaining(': Ova (31.12.2025).')]);
});

test('a title names the currency before the user’s choice does', () => {
  const rows = [['Banka Limitleri (USD)'], ['Banka', 'Limit'], ['Ova', 5]];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => null);
  expect(lines).toMatchObject([{ currency: 'USD' }]);
});

// Stored risks agree: 3 + 2 = 5. A cash risk of 7 makes 9 and disproves the total of 5, while a
// new total of 9 disproves both parts. In the fourth case 7 + 2 = 9 fits again, so nothing is
// cleared. In the last, 7 + 2 isn't 7, and of the amounts in doubt only the non-cash one isn't
// given by the newer list.
test.each([
  [{ cashRiskMinor: 7 }, { totalRiskMinor: null }],
  [{ totalRiskMinor: 9 }, { cashRiskMinor: null, noncashRiskMinor: null }],
  [{ cashRiskMinor: 3, totalLimitMinor: 20 }, {}],
  [{ cashRiskMinor: 7, totalRiskMinor: 9 }, {}],
  [{ cashRiskMinor: 7, totalRiskMinor: 7 }, { noncashRiskMinor: null }],
])('a newer list with %j leaves no total beside other parts', (values, outdated) => {
  const stored = { totalLimitMinor: 20, totalRiskMinor: 5, cashRiskMinor: 3, noncashRiskMinor: 2 };
  expect(outdatedAmounts(values, stored)).toEqual(outdated);
});

// The finder knows any name here, so a missing bank can't add an error and the ended state stands
// alone. A dash is read as 0 and not as unreadable.
test('a merged cell names the bank of all its kinds, and limits that ended are asked about', () => {
  const rows = [
    ['Banka', 'Limit Türü', 'Limit', 'Risk', 'Durum'],
    ['Ova', 'Nakdi', 50, '-', 'Aktif'],
    ['', 'Gayri Nakdi', 30, 5, ''],
    ['Özel Bankalar Toplamı', '', 80, 5, ''],
    ['Ada', 'Nakdi', 7, 0, 'İptal'],
  ];
  const { lines } = extractLimitLines({ name: 'S', rows }, detectLimitMapping(rows), 'TRY', () => 'z');
  expect(lines.map((line) => [line.bank, line.values, limitLineErrors(line, '')])).toEqual([
    ['Ova', { cashLimitMinor: 5000, cashRiskMinor: 0, noncashLimitMinor: 3000, noncashRiskMinor: 500 }, []],
    ['Ada', { cashLimitMinor: 700, cashRiskMinor: 0 }, [expect.stringContaining('“İptal”')]],
  ]);
});
