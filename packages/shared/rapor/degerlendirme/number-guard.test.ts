/*
 * Pins that guardNumbers compares whole numbers: 234,56 is refused although 1.234,56 is allowed,
 * and 30, quoted twice, is reported once.
 */
import { expect, test } from 'vitest';
import { guardNumbers } from './number-guard.ts';

test.each([
  ['Tutar 1.234,56 liradır.', ['Toplam 1.234,56 ₺'], []],
  ['Tutar 234,56 liradır.', ['Toplam 1.234,56 ₺'], ['234,56']],
  ['Oran %25; süre 30 gün, yine 30 gün [2].', ['%25', '[1]'], ['30', '2']],
  ['Sayı yok.', [], []],
])('"%s" may quote only numbers of %j', (candidate, allowed, unknownNumbers) => {
  expect(guardNumbers(candidate, allowed)).toEqual({ ok: !unknownNumbers.length, unknownNumbers });
});
