/** So many columns between a wage and its total may be tried one by one. */
const MOST_PARTS = 7;

/** All of them first, then fewer, none at last. */
export function someOf<Item>(items: readonly Item[]): Item[][] {
  const parts = items.reduce<Item[][]>(
    (found, item) => found.flatMap((part) => [[...part, item], part]),
    [[]],
  );
  return parts.sort((a, b) => b.length - a.length);
}

/** Of too many only all. */
export const someOfFew = <Item>(items: readonly Item[]): Item[][] =>
  items.length > MOST_PARTS ? [[...items]] : someOf(items);
