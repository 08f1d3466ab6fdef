const WHOLE = 100;

/** Shares the whole out among the active parts by weight; what rounding leaves goes to the largest remainders. */
export function distributeWeights(weights: readonly number[], active: readonly boolean[]): number[] {
  const shares = weights.map((weight, index) => ({ index, scaled: active[index] ? weight * WHOLE : 0 }));
  const total = shares.reduce((sum, { scaled }) => sum + scaled, 0) / WHOLE;
  if (total === 0) return weights.map(() => 0);
  const result = shares.map(({ scaled }) => Math.floor(scaled / total));
  const left = WHOLE - result.reduce((sum, share) => sum + share, 0);
  const byRemainder = shares
    .filter(({ index }) => active[index])
    .sort((a, b) => (b.scaled % total) - (a.scaled % total));
  for (const { index } of byRemainder.slice(0, left)) result[index] = (result[index] ?? 0) + 1;
  return result;
}
