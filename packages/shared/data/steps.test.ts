/*
 * Checks sorting in steps against `toSorted`.
 */
import { expect, test } from 'vitest';
import { atOnce, sortedInSteps } from './steps.ts';

test('a long list is sorted as at once: what is equal keeps its order', () => {
  // 9001 items make five runs, merged to three, two and one; with only 101 ranks many are equal.
  const items = Array.from({ length: 9001 }, (_, place) => ({ rank: (place * 7919) % 101, place }));
  const byRank = (a: { rank: number }, b: { rank: number }) => a.rank - b.rank;
  expect(atOnce(sortedInSteps(items, byRank))).toEqual(items.toSorted(byRank));
  expect(atOnce(sortedInSteps([], byRank))).toEqual([]);
});
