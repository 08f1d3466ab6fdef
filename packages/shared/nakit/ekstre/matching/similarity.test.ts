/*
 * Checks that numbersIn strips leading zeros, so 0012345 and 12345 compare equal.
 */
import { expect, test } from 'vitest';
import { numbersIn } from './similarity.ts';

test('a cheque’s number is the same with the zeros that programs fill it up with', () => {
  expect(numbersIn('ÇEK 0012345 TAKAS')).toEqual(numbersIn('Çek no 12345'));
});
