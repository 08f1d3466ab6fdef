/*
 * Checks the check-digit rules for both kinds of tax number, the warning for a mistyped one and
 * the comparison of a card's number with a return's.
 */
import { expect, test } from 'vitest';
import { otherTaxpayerWarning, vergiKimlikSaglamasiGecerli, vknSaglamaUyarisi } from './tax-number.ts';

// In 1234567890 each of the nine digits shifts to 0, so the check digit is 0. In 10000000146 the
// odd places sum to 2 and the even to 0: 7 × 2 gives 4, and the first ten digits sum to 6.
test.each([
  ['1234567890', true],
  ['1234567891', false],
  // Its first digit weighs a multiple of nine, which counts as nine.
  ['0234567891', true],
  ['10000000146', true],
  ['10000000147', false],
  ['01234567890', false],
  ['123456789', false],
  ['12345678a0', false],
])('the check digits of %s hold: %s', (number, valid) => {
  expect(vergiKimlikSaglamasiGecerli(number)).toBe(valid);
});

test('only a number of full length is warned of, by its kind', () => {
  expect(['123456789', '1234567890', '123 456 78-91 ', '01234567890'].map(vknSaglamaUyarisi)).toEqual([
    null,
    null,
    'Vergi kimlik numarasının sağlama basamağı tutmuyor; yine de kaydedebilirsiniz.',
    'T.C. kimlik numarasının sağlama basamağı tutmuyor; yine de kaydedebilirsiniz.',
  ]);
});

// Numbers of 11 and 10 digits are never compared, so that pair gives no warning.
test.each([
  ['123 456 7890', '1234567890', false],
  ['1234567890', '1234567891', true],
  ['10000000146', '1234567890', false],
  [null, '1234567890', false],
])('a card with %s and a return of %s: another taxpayer %s', (taxNo, onReturn, isOther) =>
  expect(otherTaxpayerWarning({ taxNo }, onReturn) !== null).toBe(isOther),
);
