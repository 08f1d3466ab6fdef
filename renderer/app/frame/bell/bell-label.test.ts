/*
 * Pins the label's exact wording in two opposite cases: a class is passed with a count of 0 and
 * must stay unmentioned.
 */
import { expect, test } from 'vitest';
import { bellLabel } from './bell-label.ts';

test.each([
  [0, 'kritik', 2, 'okunmamış bildirim yok, 2 çözülmemiş sistem bildirimi'],
  [3, 'uyari', 0, '3 okunmamış bildirim, en yüksek sınıf: Uyarı'],
] as const)('the bell tells %i unread of class %s and %i pinned', (count, klass, pinned, told) => {
  expect(bellLabel(count, klass, pinned)).toBe(`Bildirimler: ${told}`);
});
