/*
 * Puts the one wider row last, so widthOf must reach it.
 */
import { expect, test } from 'vitest';
import { widthOf } from './sheet.ts';

test('a list may have more rows than a call takes arguments', () => {
  expect(widthOf([...Array<string[]>(300_000).fill(['a']), ['a', 'b']])).toBe(2);
});
