/*
 * Turns sheets with `sheetWithDaysFirst` and reads them back with `readDate`, so the ISO days show
 * which number was taken for the day.
 */
import { expect, test } from 'vitest';
import { sheetWithDaysFirst } from './day-order.ts';
import { readDate } from './list-cells.ts';
import type { Row } from './sheet.ts';

// 17/3 and 3/17 contradict each other within one column, so nothing there is turned, and
// "3/17/2025" gives null for want of a month 17.
test.each<[string, Row[], (string | null)[]]>([
  [
    'a day above 12 proves the whole column',
    [['1/3/2025'], ['1/17/2025 09:30']],
    ['2025-01-03', '2025-01-17'],
  ],
  ['also for the columns beside it', [['2/1/2025', '1/31/2025']], ['2025-02-01', '2025-01-31']],
  ['the day comes first without a proof', [['1/3/2025'], ['2/3/2025']], ['2025-03-01', '2025-03-02']],
  ['and with another one', [['1/3/2025'], ['17/3/2025'], ['3/17/2025']], ['2025-03-01', '2025-03-17', null]],
  ['and with points', [['1.3.2025', '1/17/2025']], ['2025-03-01', '2025-01-17']],
])('%s', (_, rows, days) => {
  expect(sheetWithDaysFirst({ name: '', rows }).rows.flat().map(readDate)).toEqual(days);
});
