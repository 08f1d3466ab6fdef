import { expect, test } from 'vitest';
import type { Row } from '../../sheets/sheet.ts';
import { readTitleDates } from './title-dates.ts';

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
])('%j', (rows, dates) => {
  const found = readTitleDates(rows);
  expect(found && `${found.from} ${found.to}`).toBe(dates);
});
