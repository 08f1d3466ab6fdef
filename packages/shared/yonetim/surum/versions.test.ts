/*
 * Checks the order of program versions, previews included, and that swapping the two texts flips
 * the sign.
 */
import { expect, test } from 'vitest';
import { compareVersions } from './versions.ts';

test.each([
  ['1.2.0-beta.2', '1.2.0-beta.11', -1],
  ['1.2.0-rc.1', '1.2.0', -1],
  ['1.10.0', '1.9.3', 1],
  ['1.0.0-alpha', '1.0.0-alpha.1', -1],
  ['1.0.0-alpha.beta', '1.0.0-alpha.1', 1],
  ['1.0.0-beta', '1.0.0-alpha.1', 1],
  ['v2.0.0', '2.0.0+yapim', 0],
  ['1.0', '1.0.0', null],
])('%s compared with %s is %s', (a, b, expected) => {
  expect(compareVersions(a, b)).toBe(expected);
  // Results 0 and null skip the swap: negating either gives -0, which `toBe` tells apart from 0.
  if (expected) expect(compareVersions(b, a)).toBe(-expected);
});
