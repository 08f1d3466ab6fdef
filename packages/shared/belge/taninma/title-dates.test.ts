/*
 * Checks what is read from the title rows above a statement: the covered days in one table, the
 * bare fiscal year in the other. Each case hands over small rows and compares the whole answer,
 * with null where the title settles nothing.
 */
import { expect, test } from 'vitest';
import type { Row } from '../../sheets/sheet.ts';
import { readTitleDates, readTitleYear } from './title-dates.ts';

// Expected spans are written as "from to", with the same day twice for a statement as of one day.
// Null covers lone dates without a meaning, printout dates and days that do not exist, such as
// 31.02.2025.
test.each<[Row[], string | null]>([
  [[['Mizan 01.01.2025 - 31.12.2025'], ['Rapor tarihi:', '15.03.2026']], '2025-01-01 2025-12-31'],
  [[['15.03.2026'], ['Dönem', '1/1/2025', '30/6/2025']], '2025-01-01 2025-06-30'],
  [
    [
      ['Başlangıç', '2025-01-01'],
      ['Bitiş', '2025-09-30'],
    ],
    '2025-01-01 2025-09-30',
  ],
  [[['31.12.2024 TARİHLİ BİLANÇO', 'Döküm Tarihi: 02.02.2025']], '2024-12-31 2024-12-31'],
  [[['AKTİF', '31.12.2024', '31.12.2025']], '2025-12-31 2025-12-31'],
  [[['BİLANÇO'], ['31.12.2025'], ['05.01.2026 14:30']], null],
  [[['Ada A.Ş.', '15.03.2026'], ['31.02.2025']], null],
  [
    [
      ['Dönem :', '01/01/2025-31/12/2025'],
      ['Tarih Aralığı :', '01/01/2025-30/09/2025'],
    ],
    '2025-01-01 2025-09-30',
  ],
  [[['Dönem : 01/01/2025-31/12/2025'], ['Bitiş Tarihi', '30.09.2025']], '2025-01-01 2025-09-30'],
  [[['Mizan Tarihi: 31.12.2025']], '2025-12-31 2025-12-31'],
  [[['31 ARALIK 2025 KESİN MİZAN']], '2025-12-31 2025-12-31'],
  [[['Mizan Tarihi: 14.01.2026']], null],
  [[['OCAK 2025 - ARALIK 2025 MİZANI']], '2025-01-01 2025-12-31'],
  [[['Ocak-Kasım 2026 Mizanı', 'Rapor Tarihi: 05.12.2026']], '2026-01-01 2026-11-30'],
  [[['Dönem: 01/2025 - 12/2025']], '2025-01-01 2025-12-31'],
  [[['01 Ocak 2025 - 31 Aralık 2025']], '2025-01-01 2025-12-31'],
  [[['01.01.25-31.12.25']], '2025-01-01 2025-12-31'],
  [[['01-01-2025 / 31-12-2025']], '2025-01-01 2025-12-31'],
  [[['2025 YILI GENEL MİZANI']], null],
])('%j', (rows, dates) => {
  const found = readTitleDates(rows);
  // A null result passes through unformatted, so it can be compared with the expected null.
  expect(found && `${found.from} ${found.to}`).toBe(dates);
});

// The last title holds a year only inside a printout date, which must not count as a fiscal year.
test.each([
  ['2025 YILI GENEL MİZANI', 2025],
  ['Dönem: 2025', 2025],
  ['Rapor Tarihi: 14.01.2026', null],
])('the year of %s', (title, year) => {
  expect(readTitleYear([[title]])).toBe(year);
});
