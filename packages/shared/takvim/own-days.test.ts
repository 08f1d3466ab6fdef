import { expect, test } from 'vitest';
import { fiscalYears } from '../sirket/periods/fiscal-year.ts';
import { onOwnDay } from './own-days.ts';

test.each([
  ['a year from July', { startDate: '2026-07-01', endDate: '2027-06-30' }, '2027-11-01'],
  [
    'business given up in October',
    { startDate: '2026-01-01', endDate: '2026-10-31', fiscalYearEnd: '2026-10-31' },
    '2027-03-01',
  ],
  ['the year of founding', { startDate: '2026-05-12', endDate: '2026-12-31' }, '2027-04-30'],
])('the corporate return of %s', (_, period, dueDate) => {
  const years = fiscalYears([{ ...period, year: 2026 }]);
  const row = { taxType: 'Kurumlar vergisi', periodLabel: '2026', dueDate: '2027-04-30' };
  expect(onOwnDay(row, years).dueDate).toBe(dueDate);
  const vat = { ...row, taxType: 'KDV' };
  expect(onOwnDay(vat, years)).toBe(vat);
});
