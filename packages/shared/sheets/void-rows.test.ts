/*
 * Holds isVoid to whole phrases: a remark behind the mark is allowed, but a denial or a fee for
 * cancelling voids nothing.
 */
import { expect, test } from 'vitest';
import { isVoid } from './void-rows.ts';

test.each([
  ['İptal edilmiştir', true],
  ['Fatura iptal', true],
  ['İPTAL FATURA', true],
  ['HÜKÜMSÜZ', true],
  ['Cancelled', true],
  ['İptal edildi - A2 ile düzeltildi', true],
  ['İptal: hayır', false],
  ['İptal edilmedi', false],
  ['Rezervasyon iptal ücreti', false],
])('“%s” voids its document: %s', (text, is) => {
  expect(isVoid(text)).toBe(is);
});
