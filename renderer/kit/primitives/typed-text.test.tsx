/*
 * Checks that typedText lets Turkish entries be found after an English lowering, even across
 * nested elements.
 */
import { expect, test } from 'vitest';
import { typedText } from './typed-text.ts';

test.each([
  ['Işık Kırtasiye', 'ış'],
  [[<b key="ad">İstanbul</b>, ' şubesi'], 'istanbul ş'],
])('the entry %s is found by its Turkish letters', (entry, typed) => {
  expect(typedText(entry)?.toLowerCase().startsWith(typed)).toBe(true);
});
