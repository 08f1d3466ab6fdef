/*
 * Checks that a backup's file name leads back to its database's name, and that a source's years
 * are read without the backup's date.
 */
import { expect, test } from 'vitest';
import { yearsNamed } from '../firms/database-names.ts';
import { backupBaseName } from './base-name.ts';

// 'ADA_2026_11122026' loses 11122026 as day, month and year, while 'KOOP_2023_2026' holds no full
// date and keeps both years.
test.each([
  ['ADA_LTD_2026_2027_01_15_18_00.bak', 'ADA_LTD_2026'],
  ['ADA_2026_11122026.yed', 'ADA_2026'],
  ['ADA_2026_backup_2027_01_05_020000_1234567.bak', 'ADA_2026'],
  ['ADA_2026 (1).bak', 'ADA_2026'],
  ['ADA_2026.bak.zip', 'ADA_2026'],
  ['KOOP_2023_2026.mdf', 'KOOP_2023_2026'],
  ['muhasebe-20270105T0200.zip', 'muhasebe'],
  ['.bak', '.bak'],
])('%s is a backup of %s', (fileName, database) => {
  expect(backupBaseName(fileName)).toBe(database);
});

test('a source that is called after its backup holds the books of the firm’s year, not of the backup’s day', () => {
  const names = ['Yedek · ADA_2026_2027_01_15_18_00.bak', 'Ada 2025', 'Zirve · ADA_2024', 'Ada 1202456789'];
  expect(names.map(yearsNamed)).toEqual([[2026], [2025], [2024], []]);
});
