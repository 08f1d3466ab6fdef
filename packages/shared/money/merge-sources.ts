import type { SourceRef } from './source-ref.ts';

/**
 * One reference for each source, in the order in which they first occur. The amounts of one source add up, but for
 * an exchange rate's: used for twelve items, it is still the same rate.
 */
export function mergeSources(sources: readonly SourceRef[]): SourceRef[] {
  const merged = new Map<string, SourceRef>();
  for (const source of sources) {
    const key = `${source.kind}:${source.id}`;
    const first = merged.get(key);
    if (!first) merged.set(key, source);
    else if (first.amount && source.amount && source.kind !== 'kur')
      merged.set(key, { ...first, amount: first.amount.plus(source.amount) });
  }
  return [...merged.values()];
}
