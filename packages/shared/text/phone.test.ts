/*
 * Pins the spellings of a telephone number that normalizePhone brings down to digits with a
 * country code, and the error code it throws for the rest.
 */
import { expect, test } from 'vitest';
import { normalizePhone } from './phone.ts';

test.each([
  ['+90 (532) 123-45-67', '905321234567'],
  ['0532 123 45 67', '905321234567'],
  ['(0212) 555 44 33', '902125554433'],
  ['00905321234567', '905321234567'],
  ['5321234567', '905321234567'],
  ['+44 20 7946 0958', '442079460958'],
  ['+90 (0212) 555 44 33', '902125554433'],
  ['+44 (0)20 7946 0958', '442079460958'],
])('%s is %s', (typed, digits) => {
  expect(normalizePhone(typed)).toBe(digits);
});

// "532 12" and "+" pass the character check and fail on length, with 5 and 0 digits; the slash
// fails the character check.
test.each(['532 12', '0532/123 45 67', '+'])('%s is no telephone number', (typed) => {
  expect(() => normalizePhone(typed)).toThrow(expect.objectContaining({ code: 'DOGRULAMA' }));
});
