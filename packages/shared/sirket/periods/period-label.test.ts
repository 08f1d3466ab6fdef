/*
 * Checks, against fixed values, how typed text becomes a period label, how a declaration kind
 * narrows the accepted forms, and which months a label covers.
 */
import { expect, test } from 'vitest';
import { monthsOfPeriod, normalizePeriodLabel } from './period-label.ts';

// Rows with null list refused texts: "2026-13" fits a spelling but is no month, while "2026 Q3"
// and "2026 09" lack the sign that those orders need between their parts.
test.each([
  [
    '2026-Q3',
    [
      '2026-q3',
      '2026/Q 3',
      'Q3 2026',
      'q3-2026',
      '2026 Ç3',
      '2026 3. çeyrek',
      '3.Çeyrek 2026',
      '3 çeyrek2026',
    ],
  ],
  ['2026-09', ['2026-9', '09/2026', '9.2026', 'EYLÜL  2026', '2026 eylül']],
  ['2026', [' 2026 ']],
  [null, ['2026 Q3', '2026 09', 'Eyl 2026', '2026-13', '2026-0', '1989', '2101-01', ' ']],
])('%s is what these texts say', (label, texts) => {
  expect(texts.map((text) => normalizePeriodLabel(null, text).label)).toEqual(texts.map(() => label));
});

test('a kind takes only its own forms, and a wrong year is told first', () => {
  expect(normalizePeriodLabel('kdv1', '2026').message).toContain(
    'ay (2026-09) veya çeyrek (2026-Q3) biçiminde',
  );
  expect(normalizePeriodLabel('kurumlar', '1989-01').message).toContain('1990 ile 2100');
});

test('a label covers its months', () => {
  expect(monthsOfPeriod('2026-Q4')).toEqual(['2026-10', '2026-11', '2026-12']);
  expect([monthsOfPeriod('2026').length, monthsOfPeriod('2026-13')]).toEqual([12, []]);
});
