import { expect, test } from 'vitest';
import { reportFileName } from './file-name.ts';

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
