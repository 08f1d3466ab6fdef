/*
 * Checks through `parseRows` which period is read from statements that print several. Small tables
 * go in as rows or as named sheets, and the tests compare account codes, balances, title dates,
 * sheets read or questions asked. The shared `table` gives earlier and current amounts different
 * values, so reading the wrong column shows up at once.
 */
import { expect, test } from 'vitest';
import type { Row } from '../../../sheets/sheet.ts';
import { parseRows } from '../parse-rows.ts';

/**
 * Writes each line as "code debit/credit", so one string checks both the account and its side.
 * Without a result it gives undefined, which fails the comparison.
 */
const linesOf = (rows: readonly Row[]) =>
  parseRows(rows, { format: 'xlsx' }).result?.lines.map(
    ({ accountCode, debitBalance, creditBalance }) => `${accountCode} ${debitBalance}/${creditBalance}`,
  );

/** Stock stands in the earlier period only. */
const table = (headings: Row, isCurrentFirst: boolean): Row[] => [
  ['ÖRNEK A.Ş. BİLANÇO'],
  headings,
  ...(
    [
      ['Kasa', 10, 25],
      ['Alıcılar', 30, 60],
      ['Ticari Mallar', 4, null],
      ['Satıcılar', 15, 52],
      ['Sermaye', 29, 33],
    ] as const
  ).map(([label, earlier, current]) =>
    isCurrentFirst ? [label, current, earlier] : [label, earlier, current],
  ),
];
/**
 * No line for "Ticari Mallar": its current cell is empty, so an extra line would mean that the
 * earlier column was read. Both sides come to 85 (25 + 60 and 52 + 33).
 */
const CURRENT = ['100 25/0', '120 60/0', '320 0/52', '500 0/33'];

// The flag tells `table` which column gets the current amounts. It has to fit the headings, as the
// expected lines are the same in each case.
test.each<[Row, boolean]>([
  [[null, 'Önceki Dönem', 'Cari Dönem'], false],
  [[null, '31.12.2024', '31.12.2025'], false],
  [[null, '2025/06', '2024/12'], true],
  [['BİLANÇO', 2025, 2024, 'Değişim'], true],
  [[null, '01.01.2025-31.12.2025', '01.01.2024-31.12.2024'], true],
  [[null, '2025 Gerçekleşen', '2026 Bütçe'], true],
  [[null, 'Pay (%)', 'Tutar'], false],
])('the current period is read below %j', (headings, isCurrentFirst) => {
  expect(linesOf(table(headings, isCurrentFirst))).toEqual(CURRENT);
});

// A heading with a bare year stands for its last day, and headings without a date give no period.
test.each<[Row, string | undefined]>([
  [[null, '31.12.2022', '30.06.2023'], '2023-06-30'],
  [[null, 2022, 2023], '2023-12-31'],
  [[null, 'Önceki Dönem', 'Cari Dönem'], undefined],
])('the period of the file, by which the upload proposes one: %j', (headings, lastDay) => {
  expect(parseRows(table(headings, false), { format: 'xlsx' }).titleDates?.to).toBe(lastDay);
});

test('the first and last day of one period, or the day of the printout, part no columns', () => {
  // Cuts the table to the label and the current amounts, so the two dates put above it span one
  // column more than there are amounts. If the first were taken for an earlier period, the only
  // amounts would be lost.
  const rows = table([null, '31.12.2025'], true).map((row) => row.slice(0, 2));
  expect(linesOf([['Dönem', '01.01.2025', '31.12.2025'], ...rows])).toEqual(CURRENT);
  expect(linesOf([['Tarih', '31.12.2025', '15.02.2026'], ...rows])).toEqual(CURRENT);
});

// Liabilities are expected first because the right half is read before the left. "Banka Kredileri"
// appears twice and becomes 300 or 400 by the section above it. No row prints 690: its 21 is what
// sales of 91 leave after costs of 70, the same as the 590 of the balance sheet.
test('the official form: two periods of assets beside two of liabilities, the income statement below', () => {
  expect(
    linesOf([
      ['AKTİF (VARLIKLAR)', null, null, 'PASİF (KAYNAKLAR)'],
      [null, 'Önceki Dönem', 'Cari Dönem', null, 'Önceki Dönem', 'Cari Dönem'],
      ['I. DÖNEN VARLIKLAR', 50, 85, 'III. KISA VADELİ YABANCI KAYNAKLAR', 20, 38],
      ['1. Kasa', 20, 25, '1. Banka Kredileri', 20, 38],
      ['1. Alıcılar', 30, 60, 'IV. UZUN VADELİ YABANCI KAYNAKLAR', 0, 12],
      ['Demirbaşlar', 7, 6, '1. Banka Kredileri', 0, 12],
      [null, null, null, 'Sermaye', 37, 20],
      ['AKTİF TOPLAMI', 57, 91, 'Dönem Net Karı (Zararı)', 0, 21],
      ['GELİR TABLOSU'],
      ['Yurtiçi Satışlar', 80, 91],
      ['Genel Yönetim Giderleri (-)', 80, 70],
    ]),
  ).toEqual([
    '300 0/38',
    '400 0/12',
    '500 0/20',
    '590 0/21',
    '100 25/0',
    '120 60/0',
    '255 6/0',
    '600 0/91',
    '632 70/0',
    '690 21/0',
  ]);
});

// There is no "AKTİF" or "PASİF" here, so the section names have to show that the third column
// starts the other side. "Sermaye" still becomes 500 although it stands under the short-term
// debts.
test('two sides that only their sections name', () => {
  expect(
    linesOf([
      ['DÖNEN VARLIKLAR', 70, 'KISA VADELİ YABANCI KAYNAKLAR', 40],
      ['Kasa', 30, 'Satıcılar', 40],
      ['Alıcılar', 41, 'Sermaye', 31],
    ]),
  ).toEqual(['320 0/40', '500 0/31', '100 30/0', '120 41/0']);
});

test('a sheet for each year: the latest is read, not their sum', () => {
  // Drops the title and the heading row, which leaves the sheet's name as the only mention of the
  // year. Column 1 holds the earlier amounts and column 2 the current ones.
  const sheet = (name: string, column: number) => ({
    name,
    rows: table([], false)
      .slice(2)
      .map((row) => [row[0], row[column]]),
  });
  const sheets = [sheet('Bilanço 2024', 1), sheet('Bilanço 2025', 2)];
  const lines = parseRows(sheets, { format: 'xlsx' }).result?.lines;
  expect(lines?.map(({ accountCode }) => accountCode)).toEqual(['100', '120', '320', '500']);
  // 25 is the later year alone; the earlier one would give 10 and the sum of both 35.
  expect(lines?.[0]?.debitBalance.toNumber()).toBe(25);
});

test('beside the two statements other sheets change nothing', () => {
  const sheet = (name: string, ...rows: Row[]) => ({ name, rows });
  const balance: Row[] = [
    ['Kasa', 500],
    ['Alıcılar', 1000],
    ['Satıcılar', 400],
    ['Sermaye', 600],
    ['Dönem Net Karı (Zararı)', 500],
  ];
  const income: Row[] = [
    ['Yurtiçi Satışlar', 5000],
    ['Satılan Ticari Mallar Maliyeti (-)', 3500],
    ['Genel Yönetim Giderleri (-)', 1000],
  ];
  // These sheets have labels and amounts that resemble statement items, such as the cost of sales
  // with the same 3500, so reading them could repeat or add accounts.
  const others = [
    sheet('Kâr Dağıtım', ['12. Olağanüstü Yedekler', 475]),
    sheet('Maliyet', ['SATIŞLARIN MALİYETİ', 3500]),
    sheet('Oranlar', ['Ticari Alacaklar Devir Hızı', 4]),
    sheet(
      'Nakit Akış',
      ['İşletme Faaliyetleri', 1],
      ['Yatırım Faaliyetleri', 2],
      ['Finansman Faaliyetleri', 3],
    ),
  ];
  const read = (...sheets: { name: string; rows: Row[] }[]) => {
    const { result, readSheets } = parseRows(sheets, { format: 'xlsx' });
    return [readSheets, result?.lines.map(({ accountCode }) => accountCode)];
  };
  // 690 comes from no row: 5000 − 3500 − 1000 leaves 500, which equals the result printed in the
  // balance sheet.
  const codes = ['100', '120', '320', '500', '590', '600', '621', '632', '690'];
  expect(read(sheet('B', ...balance), ...others, sheet('G', ...income))).toEqual([['B', 'G'], codes]);
  // The same balance sheet split over two sheets has to give the same codes, with both halves
  // listed as read.
  const [assets, liabilities] = [balance.slice(0, 2), balance.slice(2)];
  expect(read(sheet('A', ...assets), sheet('P', ...liabilities), ...others, sheet('G', ...income))).toEqual([
    ['A', 'P', 'G'],
    codes,
  ]);
});

test('the months of an income statement are no earlier periods of its last one', () => {
  const rows = (sales: readonly number[], costs: readonly number[]): Row[] => [
    [null, '10.2025', '11.2025', '12.2025'],
    ['Yurt İçi Satışlar', ...sales],
    ['Satılan Ticari Mallar Maliyeti (-)', ...costs],
    ['Genel Yönetim Giderleri (-)', 1, 2, 3],
    ['Faiz Gelirleri', 1, 2, 3],
  ];
  const questions = (table: Row[]) => parseRows(table, { format: 'xlsx' }).questions.map(({ key }) => key);
  // Sales and costs fall in the second month, so no column can hold running sums. Nor is the last
  // one a total: 1 + 2 = 3 fits the small rows, but 50 + 40 is not 60.
  expect(questions(rows([50, 40, 60], [30, 20, 40]))).toEqual(['sutun']);
  // Here every row rises from month to month, and no question is expected.
  expect(questions(rows([50, 90, 150], [30, 50, 90]))).toEqual([]);
});
