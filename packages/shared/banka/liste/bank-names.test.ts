/*
 * Checks that differently written bank names lead to the recorded bank, and that merely similar
 * ones lead to none.
 */
import { expect, test } from 'vitest';
import { bankFinder } from './bank-names.ts';

// “Türkiye Finans” keeps its leading t, which is only removed before “… bankasi”, so it becomes
// “tfinans” and doesn't match the “finans” of “Finansbank”.
test.each([
  ['T. GARANTİ BANKASI A.Ş.', 'garanti'],
  ['Türkiye Cumhuriyeti Ziraat Bankası A.Ş.', 'ziraat'],
  ['ZİRAAT BANKASI', 'ziraat'],
  ['T. HALK BANKASI A.Ş.', 'halk'],
  ['Ziraat Katılım Bankası', null],
  ['Finansbank', null],
])('%s is the recorded bank, or none', (name, id) => {
  const banks = [
    { id: 'garanti', name: 'Türkiye Garanti Bankası A.Ş.', shortName: null },
    { id: 'ziraat', name: 'T.C. Ziraat Bankası A.Ş.', shortName: null },
    { id: 'halk', name: 'Halkbank', shortName: null },
    { id: 'finans', name: 'Türkiye Finans', shortName: null },
  ];
  expect(bankFinder(banks)(name)).toBe(id);
});
