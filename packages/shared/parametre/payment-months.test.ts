/*
 * Checks which months, or which quarter's last month, a payment's title is taken to name. The rows
 * go through monthsPaidBy, which reads a title relative to the payment date, so the same words can
 * give another answer on another date. For 'gecicivergi' a quarter is looked for first, and month
 * names decide only when none is found.
 */
import { expect, test } from 'vitest';
import { monthsPaidBy } from './payment-months.ts';

// A lone month without a year gives nothing when it is the payment's own. A year written once
// serves its neighbours: in “Aralık-Ocak 2025” 12 is greater than 1, so December falls in 2025 - 1
// = 2024. A dash also fills the gap, which adds 2025-08 to “Temmuz-Eylül”.
test.each([
  ['KDV 11/2025', '2025-11'],
  ['KDV 2025/11', '2025-11'],
  ['KDV 11/25', '2025-11'],
  ['KDV 11. ay', '2025-11'],
  ['KDV 11. dönem', '2025-11'],
  ['KDV 202511', '2025-11'],
  ['KDV 01.11.2025-30.11.2025', '2025-11'],
  ['Kasım 2025 KDV', '2025-11'],
  ['Kas. 25 KDV', '2025-11'],
  ['Kasım KDV ödemesi', '2025-11'],
  ['Kdv Kas', '2025-11'],
  ['Muh Kas', '2025-11'],
  ['KDV 2 11/2025', '2025-11'],
  ['KDV-1, 11/2025', '2025-11'],
  ['2024 Aralık KDV', '2024-12'],
  // That of December, paid in January.
  ['Ocak KDV', ''],
  ['KDV 27.01.2026', ''],
  ['KDV 12.500 TL', ''],
  ['Kasım KDV (son gün 28 Ocak)', '2025-11'],
  ['KDV 2025', ''],
  ['KDV tecil 3/12', ''],
  ['Ekim ve Kasım KDV', '2025-10 2025-11'],
  ['KDV Ekim-Kasım 2025', '2025-10 2025-11'],
  ['KDV 10/2025 ve 11/2025', '2025-10 2025-11'],
  ['KDV 10-11/2025', '2025-10 2025-11'],
  ['KDV 2025/10-11', '2025-10 2025-11'],
  ['KDV 2025/10, 2025/11', '2025-10 2025-11'],
  ['KDV 10 ve 11. ay', '2025-10 2025-11'],
  ['Temmuz-Eylül muhtasar', '2025-07 2025-08 2025-09'],
  ['KDV 7,8,9/2025', '2025-07 2025-08 2025-09'],
  ['SGK Aralık-Ocak 2025', '2024-12 2025-01'],
])('"%s", paid in January 2026, is for %s', (title, months) => {
  expect(monthsPaidBy({ title, dueDate: '2026-01-27' }, 'kdv').join(' ')).toBe(months);
});

test('without a year a month is the last of its name before the payment', () => {
  // The twelve months before this payment run from 2024-12 to 2025-11. December is the payment's
  // own month, but counts here because a second month stands beside it.
  const payment = { title: 'Aralık ve Ocak SGK', dueDate: '2025-12-29' };
  expect(monthsPaidBy(payment, 'sgkprimi')).toEqual(['2024-12', '2025-01']);
});

// “2025/3” may end in 2025-09 or 2025-03, and the end that lies closest to two months before the
// payment wins. Paid in 2025-11, September fits exactly and March is six months off; paid in
// 2025-05 it is the other way round.
test.each([
  ['Geçici vergi 2025 3. dönem', '2026-02-16', '2025-09'],
  ['2025/3. dönem geçici vergi', '2026-02-16', '2025-09'],
  ['Geçici vergi Ç3', '2026-02-16', '2025-09'],
  ['III. Geçici vergi', '2026-02-16', '2025-09'],
  ['Geçici vergi Eylül 2025', '2026-02-16', '2025-09'],
  ['Geçici vergi 4. çeyrek', '2026-02-16', '2025-12'],
  ['Geçici vergi 2025/4', '2026-02-16', '2025-12'],
  ['Geçici vergi 4/2025', '2026-02-16', '2025-12'],
  ['Geçici vergi Ekim-Aralık', '2026-02-16', '2025-12'],
  ['Geçici vergi 2025/3', '2025-11-17', '2025-09'],
  ['Geçici vergi 2025/3', '2025-05-19', '2025-03'],
  ['Geçici vergi 2025', '2026-02-16', undefined],
])('"%s", paid on %s, is for the quarter until %s', (title, dueDate, last) => {
  expect(monthsPaidBy({ title, dueDate }, 'gecicivergi').at(-1)).toBe(last);
});

// A year may be the one in which the fiscal year begins: “2025 3. dönem” then counts from July
// 2025 and ends in 2026-03.
test.each([
  ['Geçici vergi 3. dönem', '2026-05-18', '2026-03'],
  ['Geçici vergi 2025 3. dönem', '2026-05-18', '2026-03'],
  ['Geçici vergi 2026 3. dönem', '2026-05-18', '2026-03'],
  ['Geçici vergi 2025/3', '2026-05-18', '2026-03'],
  ['Geçici vergi 2026/3', '2026-05-18', '2026-03'],
  ['Geçici vergi 1. dönem', '2025-11-17', '2025-09'],
  ['Geçici vergi 2025/1', '2025-11-17', '2025-09'],
  ['Geçici vergi 2. dönem', '2026-02-17', '2025-12'],
  // The calendar names the returns, and no third quarter of such a year is due in November.
  ['3. dönem geçici vergi', '2025-11-17', '2025-09'],
  ['Geçici vergi 2025-Q3', '2025-12-02', '2025-09'],
  ['Geçici vergi 2025/3', '2025-11-17', '2025-09'],
])('of a year from July, “%s”, paid on %s, is for the quarter until %s', (title, dueDate, last) => {
  // Months that end no quarter give undefined, which equals no quarter number.
  const quarterEndedBy = (month: string) => ({ '09': 1, '12': 2, '03': 3, '06': 4 })[month.slice(5)];
  expect(monthsPaidBy({ title, dueDate }, 'gecicivergi', quarterEndedBy).at(-1)).toBe(last);
});
