/*
 * Checks that an article's prefix and raw number end in one key, and that the label can be rebuilt
 * from that key alone.
 */
import { expect, test } from 'vitest';
import { anahtarOlustur, maddeAnahtarindanEtiket, maddeTuruOnekten, noTemizle } from './madde-anahtari.ts';

test.each([
  ['', '40', 'madde:40', 'Madde 40'],
  ['', '32 / c', 'madde:32/C', 'Madde 32/C'],
  ['', '5/i', 'madde:5/İ', 'Madde 5/İ'],
  ['GEÇİCİ', '17', 'gecici:17', 'Geçici madde 17'],
  ['Ek Geçici', '1', 'ek_gecici:1', 'Ek geçici madde 1'],
  ['mükerrer', '298', 'mukerrer:298', 'Mükerrer madde 298'],
])('an article named "%s %s" has one key and one label', (prefix, number, key, label) => {
  expect(anahtarOlustur(maddeTuruOnekten(prefix), noTemizle(number) ?? '')).toBe(key);
  expect(maddeAnahtarindanEtiket(key)).toBe(label);
});

test('what is no article number makes no key, and an empty key no label', () => {
  // Leading zeros are stripped before the digits are tested, so "0/A" leaves no number and its
  // letter doesn't save it.
  expect(['', '0', '0/A', 'birinci'].map(noTemizle)).toEqual([null, null, null, null]);
  expect([null, '', 'madde:'].map(maddeAnahtarindanEtiket)).toEqual([null, null, null]);
});
