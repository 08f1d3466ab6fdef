/** All selections of as many are tried. */
const MOST_COMBINED = 12;

/** For each sum that some of them make, the fewest that do. */
export function selectionsBySum<One extends { amountMinor: bigint }>(
  some: readonly One[],
): ReadonlyMap<bigint, readonly One[]> {
  let bySum = new Map<bigint, readonly One[]>([[0n, []]]);
  for (const one of some.slice(0, MOST_COMBINED)) {
    const withOne = new Map(bySum);
    for (const [sum, parts] of bySum) {
      const next = sum + one.amountMinor;
      if ((withOne.get(next)?.length ?? Infinity) > parts.length + 1) withOne.set(next, [...parts, one]);
    }
    bySum = withOne;
  }
  return bySum;
}

/** The fewest that add up to the amount; none when no selection does. */
export const fewestThatAddUp = <One extends { amountMinor: bigint }>(
  some: readonly One[],
  totalMinor: bigint,
): readonly One[] => selectionsBySum(some).get(totalMinor) ?? [];
