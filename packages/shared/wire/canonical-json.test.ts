/*
 * Pins the exact text of canonicalJson, because a change in field order or in the writing of
 * absent values would alter hashes and signatures made from it.
 */
import { expect, test } from 'vitest';
import { canonicalJson } from './canonical-json.ts';

test.each([
  ['field order', { b: 1, Z: { d: 'ş', c: [] }, a: true }, '{"Z":{"c":[],"d":"ş"},"a":true,"b":1}'],
  ['absent and impossible values', { b: 1, a: undefined, c: Number.NaN, d: () => 1 }, '{"b":1,"c":null}'],
  ['an absent list item', [1, undefined, 2], '[1,null,2]'],
  ['a big integer', { tutar: 12345678901234567890n }, '{"tutar":"12345678901234567890"}'],
])('the canonical text with %s', (_, value, text) => {
  expect(canonicalJson(value)).toBe(text);
});
