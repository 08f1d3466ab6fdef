/*
 * Checks that premiums owed to the state and those of private insurers land in different cost
 * categories, however a bank abbreviates them.
 */
import { expect, test } from 'vitest';
import { costCategoryOf } from './cells.ts';

// “SİGORTA PRİM” and “AKSİGORTA PRİM” both match just the synonym “sigorta”; `taxesNamedIn` then
// makes only the first “sgk”.
test.each([
  ['SSK PRİM ÖDEMESİ', 'sgk'],
  ['S.S.K. PRİM ÖDEMESİ', 'sgk'],
  ['SİGORTA PRİM ÖDEMESİ', 'sgk'],
  ['İŞSİZLİK SİGORTASI PRİMİ', 'sgk'],
  ['AKSİGORTA PRİM TAHSİLATI', 'sigorta'],
  ['KASKO SİGORTASI', 'sigorta'],
  // A cooperative's "sınırlı sorumlu"
  ['S.S. KOOPERATİF TAMİR PAYI', 'bakim_onarim'],
])('“%s” of a bank is a cost of the kind “%s”', (description, category) => {
  expect(costCategoryOf({ description, vatMinor: 0 })).toBe(category);
});
