/** All selections of as many are tried. */
const MOST_COMBINED = 12;

/** The fewest that add up to the amount; none when no selection does. */
export function fewestThatAddUp<One extends { amountMinor: bigint }>(
  some: readonly One[],
  totalMinor: bigint,
): readonly One[] {
  let bySum = new Map<bigint, readonly One[]>([[0n, []]]);
  for (const one of some.slice(0, MOST_COMBINED)) {
    const withOne = new Map(bySum);
    for (const [sum, parts] of bySum) {
      const next = sum + one.amountMinor;
      if ((withOne.get(next)?.length ?? Infinity) > parts.length + 1) withOne.set(next, [...parts, one]);
    }
    bySum = withOne;
  }
  return bySum.get(totalMinor) ?? [];
}
