import type { RedirectTarget, SearchParams } from './definitions.ts';

/** What becomes of the search parameters of a former address. Those of the caller win over the target's own. */
export function redirectSearch(
  { search: fixed, mapSearch = {}, dropUnmapped = [] }: RedirectTarget,
  current: SearchParams,
): SearchParams {
  const search: Record<string, unknown> = { ...current };
  const replacementOf = (name: string) => {
    const value = search[name];
    const values = mapSearch[name] ?? {};
    return typeof value === 'string' && Object.hasOwn(values, value) ? values[value] : undefined;
  };
  for (const name of dropUnmapped) if (!replacementOf(name)) delete search[name];
  for (const name of Object.keys(mapSearch)) {
    const replacement = replacementOf(name);
    if (!replacement) continue;
    delete search[name];
    Object.assign(search, replacement);
  }
  return { ...fixed, ...search };
}
