import { expect, test } from 'vitest';
import { namesWages } from './paid-wages.ts';

test.each([
  ['Ücretler', true],
  ['Aralık avans ve ücretler', true],
  ['Ücret ödemesi', true],
  ['Nakliye ücretleri', false],
  ['Noter ücreti', false],
  ['Ücretler ve komisyonlar', false],
])('“%s” are wages: %s', (title, areWages) => {
  expect(namesWages(title)).toBe(areWages);
});
