/** An office's clients often name their records alike: what is said of such a record in a list of all begins with its company. */
export function ownerPrefix<One extends { companyName: string }>(
  all: readonly One[],
  nameOf: (one: One) => string,
): (one: One) => string {
  const owners = new Map<string, Set<string>>();
  for (const one of all) owners.set(nameOf(one), (owners.get(nameOf(one)) ?? new Set()).add(one.companyName));
  return (one) => ((owners.get(nameOf(one))?.size ?? 0) > 1 ? `${one.companyName} · ` : '');
}
