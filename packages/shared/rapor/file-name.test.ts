/*
 * Pins how a title is cleaned and dated for a file, and how company and label are set around it.
 */
import { expect, test } from 'vitest';
import { reportFileName, reportName } from './file-name.ts';

// Nothing of "???" survives the cleaning, so "Rapor" stands in.
test.each([
  ['Bilanço', undefined, 'Bilanço_2025-03-05_0907.pdf'],
  ['Bilanço', 'ad_tarih', 'Bilanço_2025-03-05.pdf'],
  ['Bilanço', 'tarih_ad', '2025-03-05_0907_Bilanço.pdf'],
  ['..\\../Mizan: 2025/3\n"A.Ş."', 'tarih_ad', '2025-03-05_0907_Mizan 2025 3 A.Ş.pdf'],
  ['???', 'ad_tarih', 'Rapor_2025-03-05.pdf'],
  ['ş'.repeat(300), 'ad_tarih', `${'ş'.repeat(100)}_2025-03-05.pdf`],
] as const)('the file of %j under %s', (title, pattern, name) => {
  expect(reportFileName(title, 'pdf', new Date(2025, 2, 5, 9, 7), pattern)).toBe(name);
});

// For ADA and MM-1 the title keeps 100 - 3 - 4 - 2 = 91 letters. "M" is still put before "Mali
// tablolar", since only a whole first word counts as the company.
test.each([
  ['Mali tablolar', { company: 'CAGLAYAN', label: '2025' }, 'CAGLAYAN Mali tablolar 2025'],
  ['Mali tablolar 2025', { company: 'A', label: '2025' }, 'A Mali tablolar 2025'],
  ['Mali tablolar', { company: 'M' }, 'M Mali tablolar'],
  ['Müşteriler', { company: null }, 'Müşteriler'],
  ['ş'.repeat(300), { company: 'ADA', label: 'MM-1' }, `ADA ${'ş'.repeat(91)} MM-1`],
])('the name of %j says whose it is and of when', (title, subject, name) => {
  expect(reportName(title, subject)).toBe(name);
});
