/**
 * Puts every entry that names a predecessor right behind it. Entries that follow the same one keep their order,
 * and an entry that follows one of them stays next to it. Entries that follow each other in a circle end up last.
 */
export function placeAfterTargets<T>(
  list: readonly T[],
  pathOf: (entry: T) => string,
  afterOf: (entry: T) => string | undefined,
): T[] {
  const paths = new Set(list.map(pathOf));
  const follows = (entry: T, chain: ReadonlySet<string>) => chain.has(afterOf(entry) ?? '');
  const placed = list.filter((entry) => !paths.has(afterOf(entry) ?? ''));
  let waiting = list.filter((entry) => !placed.includes(entry));

  while (waiting.length) {
    const still: T[] = [];
    for (const entry of waiting) {
      const target = placed.findIndex((candidate) => pathOf(candidate) === afterOf(entry));
      if (target < 0) {
        still.push(entry);
        continue;
      }
      const chain = new Set([afterOf(entry) ?? '']);
      let end = target + 1;
      for (let next = placed[end]; next !== undefined && follows(next, chain); next = placed[end]) {
        chain.add(pathOf(next));
        end += 1;
      }
      placed.splice(end, 0, entry);
    }
    if (still.length === waiting.length) return [...placed, ...still];
    waiting = still;
  }
  return placed;
}
