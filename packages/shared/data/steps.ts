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
