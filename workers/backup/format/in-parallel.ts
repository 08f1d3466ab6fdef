/** Leaves the rest of the process one of the four threads that compress, hash and read files. */
const AT_ONCE = 3;

/** Runs the step for several items at a time; the results come in the items' order. */
export async function* inParallel<Item, Result>(
  items: AsyncIterable<Item>,
  step: (item: Item) => Promise<Result>,
): AsyncGenerator<Result> {
  const running: Promise<Result>[] = [];
  for await (const item of items) {
    const result = step(item);
    // When an earlier one fails, nobody waits for this one any more.
    result.catch(() => {});
    running.push(result);
    const oldest = running.length > AT_ONCE && running.shift();
    if (oldest) yield oldest;
  }
  yield* running;
}
