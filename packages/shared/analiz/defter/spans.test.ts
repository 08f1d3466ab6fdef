/*
 * Checks how bookParts cuts a fiscal year into parts that all begin with the year and end within a
 * period. Each row's text becomes a period, and the parts come back as short strings to compare.
 */
import { expect, test } from 'vitest';
import { fiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { bookParts } from './spans.ts';

// A "−" marks a part that ends with no provisional-tax period: up to 30 November the last quarter
// is not whole, so the part is named by its months and not "Yıllık".
test.each([
  ['2025-01-01..2025-12-31', ['3ay Ocak–Mart', '6ay Ocak–Haziran', '9ay Ocak–Eylül', 'yil Yıllık']],
  ['2025-01-01..2025-06-30', ['3ay Ocak–Mart', '6ay Ocak–Haziran']],
  ['2026-05-12..2026-12-31', ['6ay Mayıs–Haziran', '9ay Mayıs–Eylül', 'yil Yıllık']],
  ['2026-01-01..2026-10-31 closed', ['3ay Ocak–Mart', '6ay Ocak–Haziran', '9ay Ocak–Eylül', 'yil Yıllık']],
  ['2026-01-01..2026-11-30', ['3ay Ocak–Mart', '6ay Ocak–Haziran', '9ay Ocak–Eylül', 'yil Ocak–Kasım −']],
  ['2025-07-01..2026-06-30', ['3ay Temmuz–Eylül', '6ay Temmuz–Aralık', '9ay Temmuz–Mart', 'yil Yıllık']],
])('the book of %s is summed up to its last day', (text, expected) => {
  const [startDate = '', endDate = ''] = text.split(' ')[0]?.split('..') ?? [];
  // "closed" makes the period's last day the end of the fiscal year, so ten months can be a whole
  // year.
  const period = { startDate, endDate, fiscalYearEnd: text.endsWith('closed') ? endDate : null };
  const parts = bookParts(fiscalYears([period]), period);
  expect(parts.at(-1)?.endDate).toBe(endDate);
  expect(
    parts.map(({ span, label, provisionalPeriod }) =>
      [span, label, ...(provisionalPeriod === null ? ['−'] : [])].join(' '),
    ),
  ).toEqual(expected);
});
