import { expect, test } from 'vitest';
import type { Row } from '../../sheets/sheet.ts';
import { extractPlanLines } from './plan-file.ts';
import { detectPlanMapping } from './plan-headers.ts';

test.each<[Row, Row]>([
  // "Taksit" counts them here, and is what is paid in the next one.
  [
    ['Taksit', 'Vade', 'Anapara', 'Toplam Tutar', 'Ödendi mi'],
    [1, '15.02.2026', 900, 1_005, 'Evet'],
  ],
  [
    ['No', 'Vade', 'Anapara', 'Taksit', 'Durum'],
    [1, '15.02.2026', 900, 1_005, 'Ödendi'],
  ],
])('a plan under %j has its amounts', (headings, instalment) => {
  const rows = [headings, instalment, [2, '15.03.2026', 910, 1_005, null]];
  expect(extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows))).toMatchObject([
    { due: '2026-02-15', amountMinor: 1_005_00, paid: true },
    { due: '2026-03-15', amountMinor: 1_005_00, paid: false },
  ]);
});

test('without headings a plan’s days aren’t its numbers', () => {
  expect(detectPlanMapping([[1, '15.02.2026', 900]])).toEqual({ header: -1, date: 1 });
});
