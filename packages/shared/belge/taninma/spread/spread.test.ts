/*
 * Reads one small template from sheet to typed rows, then checks headings and amounts cell by
 * cell. The variants reuse `TEMPLATE`, so a change to its rows shifts the expected cell names,
 * counts and warnings of the first test.
 */
import { expect, test } from 'vitest';
import { parseManualEntry } from '../manual-entry.ts';
import { readAmount, yearOf } from './cells.ts';
import { readSpreadTemplate } from './read-template.ts';

/**
 * Holds the hard cases: a date above the years, codes that look like amounts, a text in place of
 * an amount, an unknown item and a year without figures.
 */
const TEMPLATE = {
  name: 'Spread',
  rows: [
    ['ÖRNEK A.Ş.', null, 'Hazırlandığı tarih', '01.02.2025'],
    ['Kod', 'Kalem', '2023', '2024/9', 2025],
    [null, 'DÖNEN VARLIKLAR', 1000, 1300],
    [100, 'Kasa', 400, '500,00'],
    [120, 'Alıcılar', 700, 'bilinmiyor'],
    [129, 'Şüpheli Ticari Alacaklar Karşılığı (-)', 100, 200],
    [null, 'Alınacak Paylar', 5],
    [null, 'KISA VADELİ YABANCI KAYNAKLAR'],
    [320, 'Satıcılar', 600, 800],
    [null, 'ÖZ KAYNAKLAR'],
    [500, 'Sermaye', 400, 500],
  ],
};

test('each period of the template becomes typed rows', () => {
  // "Kapak" names a year but has no amounts below it, so it yields no template.
  const reading = readSpreadTemplate([{ name: 'Kapak', rows: [['2024']] }, TEMPLATE]);
  expect(reading).toMatchObject({
    ok: true,
    sheetName: 'Spread',
    warnings: ['D5 hücresindeki tutar okunamadı.', 'Tanınamayan kalem: "Alınacak Paylar"'],
  });
  // C holds seven amounts; without the section total of 1000 and the unknown item's 5, five are
  // left.
  expect(reading.periods.map(({ rows, ...period }) => period)).toEqual([
    { column: 'C', label: '2023', year: 2023, interimMonths: null, filledCount: 5 },
    { column: 'D', label: '2024/9', year: 2024, interimMonths: 9, filledCount: 4 },
    { column: 'E', label: '2025', year: 2025, interimMonths: null, filledCount: 0 },
  ]);
  // The rows must pass as a manual entry, too; 129 is a deduction, so its 100 stands on the credit
  // side.
  const { ok, result } = parseManualEntry(reading.periods[0]?.rows ?? []);
  expect(ok).toBe(true);
  expect(
    result?.lines.map((line) => `${line.accountCode} ${line.debitBalance}/${line.creditBalance}`),
  ).toEqual(['100 400/0', '120 700/0', '129 0/100', '320 0/600', '500 0/400']);
});

test('a template in another currency says so', () => {
  const [first, ...rows] = TEMPLATE.rows;
  // The new first row lies above the heading, where the currency is looked for, and its warning
  // precedes those of the rows.
  const { warnings } = readSpreadTemplate([
    { ...TEMPLATE, rows: [['ÖRNEK A.Ş. (Bin EUR)'], first ?? [], ...rows] },
  ]);
  expect(warnings[0]).toContain('tutarlar EUR cinsinden');
});

test('other tables are no template', () => {
  expect(
    readSpreadTemplate([
      {
        name: 'Mizan',
        rows: [
          ['Hesap Kodu', 'Borç'],
          ['100', 5],
        ],
      },
    ]),
  ).toMatchObject({
    ok: false,
    periods: [],
  });
});

test.each([
  ['2024 / 6', 2024, 6],
  ['2024/13', 2024, null],
  ['31.12.2024', 2024, null],
  ['30.09.2024', 2024, 9],
  ['Kalem', null, null],
  [null, null, null],
])('the heading %j', (cell, year, interimMonths) => {
  expect(yearOf(cell)).toEqual({ year, interimMonths });
});

test('an empty cell is no error, a tick is one', () => {
  expect([null, ' ', true, 'x'].map((cell) => readAmount(cell).isError)).toEqual([false, false, true, true]);
});
