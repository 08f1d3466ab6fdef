/** A long calculation that yields wherever its caller may let others have their turn. */
export type Steps<Result> = Generator<void, Result>;

/** About as many light items as are worked through within one frame. */
const ITEMS_AT_ONCE = 2000;

export function* forEachInSteps<Item>(items: Iterable<Item>, work: (item: Item) => void): Steps<void> {
  let done = 0;
  for (const item of items) {
    work(item);
    if (++done % ITEMS_AT_ONCE === 0) yield;
  }
}

/** As `toSorted`: equal items keep their order. */
export function* sortedInSteps<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Steps<Item[]> {
  let runs: Item[][] = [];
  for (let start = 0; start < items.length; start += ITEMS_AT_ONCE) {
    runs.push(items.slice(start, start + ITEMS_AT_ONCE).sort(compare));
    yield;
  }
  while (runs.length > 1) {
    const merged: Item[][] = [];
    for (let index = 0; index < runs.length; index += 2)
      merged.push(yield* mergedInSteps(runs[index] ?? [], runs[index + 1] ?? [], compare));
    runs = merged;
  }
  return runs[0] ?? [];
}

function* mergedInSteps<Item>(
  left: readonly Item[],
  right: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Steps<Item[]> {
  const merged: Item[] = [];
  let next = 0;
  yield* forEachInSteps(left, (item) => {
    for (let other = right[next]; other !== undefined && compare(item, other) > 0; other = right[next]) {
      merged.push(other);
      next++;
    }
    merged.push(item);
  });
  return merged.concat(right.slice(next));
}

export async function withPauses<Result>(
  steps: Steps<Result>,
  pause: () => Promise<unknown>,
): Promise<Result> {
  for (let step = steps.next(); ; step = steps.next()) {
    if (step.done) return step.value;
    await pause();
  }
}

/** For a caller that can't wait, such as one inside a transaction. */
export function atOnce<Result>(steps: Steps<Result>): Result {
  for (let step = steps.next(); ; step = steps.next()) if (step.done) return step.value;
}
