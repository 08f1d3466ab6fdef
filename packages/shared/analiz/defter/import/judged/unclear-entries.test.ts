/*
 * Checks that a booked name answers for an entry of the same side only.
 */
import { expect, test } from 'vitest';
import { bookedReader } from './unclear-entries.ts';

test.each([
  ['emtia_satis', 'gelir', true],
  ['emtia_alis', 'gider', true],
  ['kkeg', 'gider', false],
  ['gider', 'gelir', false],
] as const)('what the book has as “%s” is known as “%s”: %s', (booked, kind, isKnown) => {
  // Equal amounts stay within the price limit, so the kinds alone decide.
  const name = { description: 'Yağ değişimi', amountMinor: 19_440_00 };
  expect(bookedReader([{ ...name, kind: booked }])({ ...name, kind })).toBe(isKnown);
});
